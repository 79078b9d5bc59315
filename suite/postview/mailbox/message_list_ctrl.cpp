/*
 * Shows the messages of one folder in a list control that knows only how many rows there are and
 * which are selected; the messages themselves are kept here, in order. SetFolder starts a loader,
 * which may finish at once or report later, and OnLoaded takes over its rows; a click on a column
 * title starts one that sorts. Notices from the folder pass through Apply, which holds them back
 * while a loader runs and otherwise gathers arrivals and deletions for UpdateRows. m_rows owns the
 * messages and m_records finds them by ID, so both must change together.
 */
#include "suite/postview/mailbox/message_list_ctrl.h"

#include <algorithm>
#include <functional>

#include "suite/basekit/basekit.h"
#include "suite/mfcplus/empty_text.h"
#include "suite/postview/mailbox/mailbox_messages.h"
#include "suite/postview/mailbox/message_columns.h"
#include "suite/postview/mailbox/test_mail.h"
#include "suite/postview/module/mail_client.h"
#include "suite/postview/widgets/app_message_box.h"
#include "suite/postview/widgets/date_text.h"
#include "suite/postview/widgets/find_dialog.h"
#include "suite/postview/widgets/picture_ids.h"
#include "suite/postview/widgets/text_drawing.h"

BEGIN_MESSAGE_MAP(CMessageListCtrl, CListCtrl)
ON_WM_CREATE()
ON_WM_DESTROY()
ON_WM_TIMER()
ON_WM_PAINT()
ON_WM_SIZE()
ON_WM_KEYDOWN()
ON_WM_MEASUREITEM_REFLECT()
ON_NOTIFY_REFLECT(LVN_COLUMNCLICK, &CMessageListCtrl::OnColumnClick)
ON_NOTIFY_REFLECT(LVN_BEGINDRAG, &CMessageListCtrl::OnBeginDrag)
ON_NOTIFY_REFLECT(LVN_ODFINDITEM, &CMessageListCtrl::OnFindByLetters)
ON_NOTIFY_REFLECT(LVN_GETDISPINFO, &CMessageListCtrl::OnGetDispInfo)
ON_MESSAGE(WM_LIST_LOADED, &CMessageListCtrl::OnLoaded)
ON_MESSAGE(WM_LIST_SEARCHED, &CMessageListCtrl::OnSearched)
ON_MESSAGE(WM_LIST_UPDATE_ROWS, &CMessageListCtrl::OnUpdateRows)
ON_MESSAGE(WM_LIST_HEARS_FOLDER, &CMessageListCtrl::OnHearsFolder)
ON_MESSAGE(WM_MAIL_INSERT_MESSAGE, &CMessageListCtrl::OnMessageInserted)
ON_MESSAGE(WM_MAIL_DELETE_MESSAGE, &CMessageListCtrl::OnMessageDeleted)
ON_MESSAGE(WM_MAIL_MESSAGE_TYPE_CHANGED, &CMessageListCtrl::OnTypeChanged)
ON_MESSAGE(WM_MAIL_MESSAGE_READ_STATE_CHANGED, &CMessageListCtrl::OnReadStateChanged)
END_MESSAGE_MAP()

static constexpr int columnCount = static_cast<int>(messageColumns.size());
static constexpr int scrollBarWidth = 16;
static constexpr UINT_PTR updateRowsTimer = 671;
static constexpr DWORD removingPause = 300;
static constexpr UINT selectedAndFocused = LVIS_SELECTED | LVIS_FOCUSED;

// --- The window ---

CMessageListCtrl::~CMessageListCtrl() = default;

BOOL CMessageListCtrl::Create(CWnd* parent, UINT id) {
  // LVS_OWNERDATA leaves the rows to this class: the control has to be told of each change in
  // their number, and it keeps its selection by row, not by message.
  constexpr DWORD style = WS_CHILD | WS_VISIBLE | WS_TABSTOP | LVS_REPORT | LVS_SHOWSELALWAYS |
                          LVS_OWNERDRAWFIXED | LVS_OWNERDATA;
  return CListCtrl::Create(style, CRect(0, 0, 0, 0), parent, id);
}

int CMessageListCtrl::OnCreate(LPCREATESTRUCT description) {
  if (CListCtrl::OnCreate(description) == -1) return -1;
  createGuiFont(m_font, FALSE);
  createGuiFont(m_boldFont, TRUE);
  SetFont(&m_font);
  SetExtendedStyle(GetExtendedStyle() & ~LVS_EX_FULLROWSELECT);
  // The header that a list control makes for itself has the control ID 0.
  if (!m_header.SubclassDlgItem(0, this)) return -1;
  m_header.FlatHeader(FALSE);
  // The pictures are 16 pixels wide, and what is pure green in them is transparent.
  m_messageImages.Create(GetMessageIconsBitmapID(), 16, 1, RGB(0, 255, 0));
  m_stateImages.Create(GetMessageStateIconsBitmapID(), 16, 1, RGB(0, 255, 0));
  SetImageList(&m_messageImages, LVSIL_SMALL);
  SetImageList(&m_stateImages, LVSIL_STATE);
  LoadSortOrder();
  RegisterDropTarget(this);
  return 0;
}

void CMessageListCtrl::OnDestroy() {
  StopSearching();
  if (m_pLoader) m_pLoader->Cancel();
  if (m_dwFolderID != noFolder) GetMessageMgr().RemoveNotificationWnd(m_dwFolderID, this);
  // The columns must still exist here, as their widths are read from the control.
  SaveSettings();
  RevokeDropTarget();
  ClearRows();
  CListCtrl::OnDestroy();
}

void CMessageListCtrl::OnPaint() {
  CListCtrl::OnPaint();
  // While a folder is loading, a list without rows doesn't yet mean an empty folder, so nothing is
  // written into it.
  if (!m_rows.empty() || IsLoading() || m_dwFolderID == noFolder) return;
  const BOOL isRoot = m_dwFolderID == GetMailFolderTree().GetRootFolderID();
  drawEmptyListText(*this, LoadResourceString(isRoot ? IDS_CHOOSE_FOLDER : IDS_EMPTY_FOLDER));
}

void CMessageListCtrl::MeasureItem(LPMEASUREITEMSTRUCT item) {
  // At least 18, which leaves room for the 16 pixel pictures: a font height of 13 gives 18, one of
  // 20 gives 24.
  item->itemHeight = static_cast<UINT>(std::max(GetFontHeight(m_boldFont) + 4, 18));
}

// --- The folder ---

static bool hasOutgoingMail(DWORD folder) {
  TFolderInfo* info = nullptr;
  // A folder that can't be found counts as one of received mail.
  if (!GetMailFolderTree().GetFolderInfo(folder, info)) return false;
  return info->m_eType == folderOutbox || info->m_eType == folderSent ||
         info->m_eType == folderDrafts;
}

void CMessageListCtrl::SetFolder(DWORD folder) {
  const CWaitCursor wait;
  StopSearching();
  if (m_pLoader) m_pLoader->Cancel();
  // The control's count goes to 0 before the rows are freed, so that it doesn't ask for the text
  // of a message that is gone.
  SetItemCountEx(0, 0);
  ClearRows();
  m_news.clear();
  if (m_dwFolderID != noFolder) GetMessageMgr().RemoveNotificationWnd(m_dwFolderID, this);
  // Has to come before MakeColumns, which deletes the columns whose widths are saved here and then
  // reads widths and order back.
  SaveSettings();
  m_dwFolderID = folder;
  m_bOutgoing = hasOutgoingMail(folder);
  // As long as this isn't 0, TakeMessage discards what comes in as news from before the change. It
  // is a count because the folder may change again before the first WM_LIST_HEARS_FOLDER has
  // arrived.
  ++m_nOldNews;
  GetMailEngine().GetWmProducer().ProduceMessage(m_hWnd, WM_LIST_HEARS_FOLDER, 0, 0);
  // Asked for before the loader starts, so that no change falls between the two; what is reported
  // during loading waits in m_news.
  GetMessageMgr().AddNotificationWnd(folder, this);
  MakeColumns();
  m_pLoader = std::make_shared<CMessageLoader>(folder, m_order);
  // When Start returns true the result is there already, and OnLoaded is called directly with the
  // number it expects.
  if (m_pLoader->Start(m_hWnd, ++m_nLoader)) OnLoaded(m_nLoader, 0);
}

void CMessageListCtrl::ClearRows() {
  m_inserted.clear();
  m_deleted.clear();
  // Both members are emptied before the messages are freed, so neither is left with pointers to
  // them.
  freeMessages(std::exchange(m_rows, {}), std::exchange(m_records, {}));
}

LRESULT CMessageListCtrl::OnLoaded(WPARAM number, LPARAM) {
  // If loader 5 is the current one, a late message from loader 4 is ignored.
  if (number != m_nLoader || !m_pLoader) return 0;
  // Must be empty before the news is applied below, or Postpone would put it all back into m_news.
  const auto loader = std::exchange(m_pLoader, nullptr);
  if (loader->IsSorting()) {
    // The control would keep the same row numbers selected, although other messages stand there
    // after sorting. So the marks are noted by message first and set again afterwards.
    TMarks marks = GetMarks();
    m_order = loader->GetOrder();
    m_rows = loader->TakeRows();
    SetMarks(std::move(marks));
    if (const int row = GetNextItem(-1, LVNI_FOCUSED); row >= 0) EnsureVisible(row, FALSE);
  } else {
    m_rows = loader->TakeRows();
    m_records = loader->TakeRecords();
    SetItemCountEx(GetItemCount(), 0);
    Invalidate();
  }
  // What was reported while the loader ran, in the order in which it came. If the loader brought a
  // message that is also reported as new, InsertRows leaves out the second one.
  const std::vector<TNews> news = std::exchange(m_news, {});
  for (const TNews& each : news) Apply(each.m_notice, each.m_wParam, each.m_dwMessageID);
  // The same messages in another order are no new list: the selection stays, and the parent isn't
  // told.
  if (loader->IsSorting()) return 0;
  if (m_rows.empty())
    GetParent()->SendMessage(WM_LIST_EMPTY);
  else
    SelectItem(0, TRUE);
  GetParent()->SendMessage(WM_MBX_LIST_FILLED);
  return 0;
}

// --- Columns and order ---

static int subjectColumn() { return findMessageColumn(TMessageOrder::bySubject); }

static CString getWidthEntry(int column) {
  CString entry;
  // Column 1 has the entry MessageListCtrl_Col1Width. Under another name the widths that people
  // have stored would no longer be found.
  entry.Format("MessageListCtrl_Col%dWidth", column);
  return entry;
}

void CMessageListCtrl::MakeColumns() {
  while (m_header.GetItemCount() > 0) DeleteColumn(0);
  CRect area;
  GetClientRect(area);
  // Room for a scroll bar is kept free even if none shows. A client area of 616 leaves 600 to
  // share out, and a column without a stored width gets its tenths of that.
  const int width = std::max(area.Width() - scrollBarWidth, 0);
  CProfileReg settings;
  for (int column = 0; const TMessageColumn& each : messageColumns) {
    const DWORD usual = static_cast<DWORD>(width * each.m_nTenths / 10);
    const DWORD stored = settings.GetProfileInt("postview", getWidthEntry(column), usual);
    InsertColumn(column++, LoadResourceString(each.In(m_bOutgoing).m_titleID), LVCFMT_LEFT,
                 static_cast<int>(stored));
  }
  // The window may have been wider when they were stored.
  SetColumnWidth(subjectColumn(), GetRoomForSubject(m_nWidth));
  // Read again for each folder, because a stored column stands for another key in folders of
  // outgoing mail: the first is by sender in one kind, by recipients in the other.
  LoadSortOrder();
}

// What the other columns leave.
int CMessageListCtrl::GetRoomForSubject(int width) const {
  constexpr int least = 100;
  // The subject's own width is added because the loop takes it off again. For a width of 616 and
  // columns of 180, 240 and 180 this gives 616 - 16 + 240 - 600 = 240.
  int room = width - scrollBarWidth + GetColumnWidth(subjectColumn());
  for (int column = 0; column < columnCount; ++column) room -= GetColumnWidth(column);
  return std::max(room, least);
}

// Columns that fill the list go on filling it; the subject has most to say.
void CMessageListCtrl::OnSize(UINT kind, int width, int height) {
  CListCtrl::OnSize(kind, width, height);
  CRect place;
  // The whole window is measured, not the client area, so that a scroll bar that comes or goes
  // doesn't pass for a new width.
  GetWindowRect(place);
  const int before = std::exchange(m_nWidth, place.Width());
  if (before == m_nWidth || m_header.GetItemCount() != columnCount) return;
  constexpr int rounding = 3;
  // Only a subject column that filled its room before is fitted again. At 616 wide with 180 on
  // either side it fills 240, and growing to 716 makes it 340; if the person had drawn it to 150,
  // it would stay so.
  if (std::abs(GetColumnWidth(subjectColumn()) - GetRoomForSubject(before)) < rounding)
    SetColumnWidth(subjectColumn(), GetRoomForSubject(m_nWidth));
}

void CMessageListCtrl::LoadSortOrder() {
  CProfileReg settings;
  const DWORD byDate = static_cast<DWORD>(findMessageColumn(TMessageOrder::byReceivedDate));
  const DWORD column = settings.GetProfileInt("postview", "MessageListCtrl_SortField", byDate);
  const DWORD ascending = settings.GetProfileInt("postview", "MessageListCtrl_SortAscending", 0);
  // A stored number that fits no column falls back to the received date; GetOrderBy would
  // otherwise read beyond the table. With nothing stored the latest come first.
  m_order = GetOrderBy(column < messageColumns.size() ? column : byDate, ascending != 0);
  ShowOrder(m_order);
}

void CMessageListCtrl::SaveSettings() {
  if (m_header.GetItemCount() != columnCount) return;  // no folder was shown yet
  CProfileReg settings;
  // The column is stored and not the key, so that an order by received date becomes one by sent
  // date in a folder of outgoing mail.
  settings.WriteProfileInt("postview", "MessageListCtrl_SortField",
                           static_cast<DWORD>(findMessageColumn(m_order.m_eKey)));
  settings.WriteProfileInt("postview", "MessageListCtrl_SortAscending", !m_order.m_bDescending);
  for (int column = 0; column < columnCount; ++column) {
    settings.WriteProfileInt("postview", getWidthEntry(column),
                             static_cast<DWORD>(GetColumnWidth(column)));
  }
}

TMessageOrder CMessageListCtrl::GetOrderBy(DWORD column, BOOL ascending) const {
  return {messageColumns[column].In(m_bOutgoing).m_eKey, !ascending};
}

void CMessageListCtrl::ShowOrder(const TMessageOrder& order) {
  if (m_header.GetItemCount() == columnCount)
    m_header.SetSortImage(findMessageColumn(order.m_eKey), !order.m_bDescending);
}

void CMessageListCtrl::OnColumnClick(NMHDR* notice, LRESULT* result) {
  *result = 0;
  if (IsLoading()) return;  // there is nothing to see yet
  const int column = reinterpret_cast<const NMLISTVIEW*>(notice)->iSubItem;
  // A sort that is still running counts as the present order, so that two quick clicks on one
  // title turn the direction twice. Clicking another column starts ascending.
  const TMessageOrder before = m_pLoader ? m_pLoader->GetOrder() : m_order;
  const TMessageOrder order =
      GetOrderBy(static_cast<DWORD>(column),
                 column != findMessageColumn(before.m_eKey) || before.m_bDescending);
  ShowOrder(order);
  if (m_pLoader) m_pLoader->Cancel();
  // m_order keeps its old value until OnLoaded takes the sorted rows, since FindMessage relies on
  // m_rows being in that order.
  m_pLoader = std::make_shared<CMessageLoader>(m_rows, order);
  if (m_pLoader->Start(m_hWnd, ++m_nLoader)) OnLoaded(m_nLoader, 0);
}

CMessageListCtrl::TMarks CMessageListCtrl::GetMarks() const {
  TMarks marks;
  const int focused = GetNextItem(-1, LVNI_FOCUSED);
  if (focused >= 0) marks.m_dwFocused = GetMessage(focused).m_dwMessageID;
  // Then the single messages aren't noted, and SetMarks leaves the selection alone: all rows stay
  // selected, however they are ordered.
  marks.m_bAllSelected = GetSelectedCount() == m_rows.size();
  if (!marks.m_bAllSelected)
    for (const int row : GetSelectedRows()) marks.m_selected.insert(&GetMessage(row));
  return marks;
}

void CMessageListCtrl::SetMarks(TMarks marks) {
  // There is nothing to do if no row is selected now and none is to be.
  if (!marks.m_bAllSelected && GetSelectedCount() + marks.m_selected.size() > 0) {
    SetRedraw(FALSE);
    DeselectAll();
    // Stops as soon as the last marked message is found, which spares going through the rest of a
    // long list.
    for (int row = 0; row < GetItemCount() && !marks.m_selected.empty(); ++row)
      if (marks.m_selected.erase(&GetMessage(row))) SetItemState(row, LVIS_SELECTED, LVIS_SELECTED);
    SetRedraw(TRUE);
  }
  const int row = FindMessage(marks.m_dwFocused);
  if (row >= 0) SetItemState(row, LVIS_FOCUSED, LVIS_FOCUSED);
  // The rows in view may hold other messages than before, even where their state hasn't changed.
  RedrawItems(GetTopIndex(), GetTopIndex() + GetCountPerPage());
}

// --- Rows and selection ---

int CMessageListCtrl::FindMessage(DWORD message) const {
  // Finds the row through the message's place in the order, so m_rows must be sorted by m_order
  // whenever this is called. An unknown ID gives -1.
  const CMessageInfo* const record = GetRecord(message);
  if (!record) return -1;
  // Of several that stand equal, the one that is meant.
  for (std::size_t row = m_order.FindPlaceFor(*record, m_rows); row < m_rows.size(); ++row)
    if (m_rows[row].get() == record) return static_cast<int>(row);
  return -1;
}

CMessageInfo* CMessageListCtrl::GetRecord(DWORD message) const {
  const auto found = m_records.find(message);
  return found == m_records.end() ? nullptr : found->second;
}

std::vector<int> CMessageListCtrl::GetSelectedRows() const {
  std::vector<int> rows;
  rows.reserve(GetSelectedCount());
  // With everything selected the rows are simply counted out, without asking the control for each.
  // Either way they come in ascending order.
  if (GetSelectedCount() == m_rows.size()) {
    for (int row = 0; row < GetItemCount(); ++row) rows.push_back(row);
    return rows;
  }
  for (int row = -1; (row = GetNextItem(row, LVNI_SELECTED)) >= 0;) rows.push_back(row);
  return rows;
}

void CMessageListCtrl::SelectItem(int row, BOOL scroll) {
  if (m_rows.empty()) {
    // Called for an empty list, this tells the parent so; a row outside a list that has rows is
    // ignored.
    GetParent()->SendMessage(WM_LIST_EMPTY);
    return;
  }
  if (row < 0 || row >= GetItemCount()) return;
  const BOOL isSelectedAlone =
      GetSelectedCount() == 1 && GetItemState(row, LVIS_SELECTED) == LVIS_SELECTED;
  // A row that is already the only one selected isn't dropped and selected again, so the parent
  // doesn't see the selection go and return.
  if (!isSelectedAlone) DeselectAll();
  SetItemState(row, selectedAndFocused, selectedAndFocused);
  // The mark is where a later selection with Shift begins.
  SetSelectionMark(row);
  if (scroll) EnsureVisible(row, FALSE);
}

// For the control, row -1 stands for all rows.
void CMessageListCtrl::SelectAll() { SetItemState(-1, LVIS_SELECTED, LVIS_SELECTED); }
void CMessageListCtrl::DeselectAll() {
  if (GetSelectedCount() > 0) SetItemState(-1, 0, LVIS_SELECTED);
}

CString CMessageListCtrl::GetCellText(const CMessageInfo& message, int column) const {
  return messageColumns[static_cast<std::size_t>(column)].In(m_bOutgoing).m_getText(message);
}

// For those who ask the control what it shows.
void CMessageListCtrl::OnGetDispInfo(NMHDR* notice, LRESULT* result) {
  LVITEM& item = reinterpret_cast<NMLVDISPINFO*>(notice)->item;
  *result = 0;
  // The control may ask for a row that has just gone. Longer text is cut to the buffer by
  // lstrcpyn, with its end mark.
  if (!(item.mask & LVIF_TEXT) || item.iItem >= GetItemCount() || item.cchTextMax <= 0) return;
  lstrcpyn(item.pszText, GetCellText(GetMessage(item.iItem), item.iSubItem), item.cchTextMax);
}

// A row is found by the letters that its first column begins with.
void CMessageListCtrl::OnFindByLetters(NMHDR* notice, LRESULT* result) {
  const auto& ask = *reinterpret_cast<const NMLVFINDITEM*>(notice);
  *result = -1;
  if (!(ask.lvfi.flags & (LVFI_STRING | LVFI_PARTIAL))) return;
  const CString wanted = ask.lvfi.psz;
  for (int i = 0; i < GetItemCount(); ++i) {
    // Goes once round the list: of 5 rows, starting at 3, it tries 3, 4, 0, 1 and 2. In an empty
    // list the loop doesn't run, so there is no division by zero.
    const int row = (std::max(ask.iStart, 0) + i) % GetItemCount();
    if (GetCellText(GetMessage(row), 0).Left(wanted.GetLength()).CompareNoCase(wanted)) continue;
    *result = row;
    return;
  }
}

// --- What happens in the folder ---

DWORD CMessageListCtrl::TakeMessage(LPARAM key) const {
  // Takes over the key that came with the notice and frees it on return, also when the notice is
  // discarded. So each handler must call this exactly once, and the key is of no use afterwards.
  const std::unique_ptr<const TMessageKey> message(reinterpret_cast<const TMessageKey*>(key));
  const BOOL isNews = m_nOldNews == 0 && message->m_dwFolderID == m_dwFolderID;
  return isNews ? message->m_dwMessageID : noMessage;
}

bool CMessageListCtrl::Postpone(UINT notice, WPARAM wParam, DWORD message) {
  // Returns true if the notice was put aside; the caller then has to leave it alone, as OnLoaded
  // will apply it.
  if (m_pLoader) m_news.push_back({notice, wParam, message});
  return m_pLoader != nullptr;
}

void CMessageListCtrl::Apply(UINT notice, WPARAM wParam, DWORD message) {
  if (message == noMessage || Postpone(notice, wParam, message)) return;
  if (notice == WM_MAIL_INSERT_MESSAGE || notice == WM_MAIL_DELETE_MESSAGE) {
    // Only the first of a batch asks for an update; a hundred notices that come before UpdateRows
    // runs are worked in together.
    if (m_inserted.empty() && m_deleted.empty()) UpdateRowsSoon();
    (notice == WM_MAIL_INSERT_MESSAGE ? m_inserted : m_deleted).push_back(message);
    return;
  }
  CMessageInfo* const record = GetRecord(message);
  // A message that still waits in m_inserted has no record to change; its data is fetched when its
  // row is made.
  if (!record) return;
  if (notice == WM_MAIL_MESSAGE_TYPE_CHANGED)
    record->m_eType = static_cast<EMessageType>(wParam);
  else
    record->m_bUnread = wParam != 0;
  RedrawMessage(message);
}

LRESULT CMessageListCtrl::OnMessageInserted(WPARAM wParam, LPARAM key) {
  return Apply(WM_MAIL_INSERT_MESSAGE, wParam, TakeMessage(key)), 0;
}
LRESULT CMessageListCtrl::OnMessageDeleted(WPARAM wParam, LPARAM key) {
  return Apply(WM_MAIL_DELETE_MESSAGE, wParam, TakeMessage(key)), 0;
}
LRESULT CMessageListCtrl::OnTypeChanged(WPARAM type, LPARAM key) {
  return Apply(WM_MAIL_MESSAGE_TYPE_CHANGED, type, TakeMessage(key)), 0;
}
LRESULT CMessageListCtrl::OnReadStateChanged(WPARAM unread, LPARAM key) {
  return Apply(WM_MAIL_MESSAGE_READ_STATE_CHANGED, unread, TakeMessage(key)), 0;
}

void CMessageListCtrl::ScrollTo(int top) {
  CRect line;
  if (top != GetTopIndex() && GetItemRect(0, line, LVIR_BOUNDS))
    Scroll(CSize(0, (top - GetTopIndex()) * line.Height()));
}

// While thousands are being deleted their rows go a few times a second: the window has more to do.
void CMessageListCtrl::UpdateRowsSoon() {
  // The difference is unsigned and stays right when the tick count wraps round to 0.
  if (GetTickCount() - m_dwManyRemovedAt < removingPause)
    SetTimer(updateRowsTimer, removingPause, nullptr);
  else
    PostMessage(WM_LIST_UPDATE_ROWS);
}

void CMessageListCtrl::OnTimer(UINT_PTR id) {
  if (id != updateRowsTimer) return CListCtrl::OnTimer(id);
  // A window timer goes on firing until it is killed, and one update is all that is wanted.
  KillTimer(updateRowsTimer);
  UpdateRows();
}

void CMessageListCtrl::UpdateRows() {
  constexpr std::size_t few = 10, manyAtOnce = 250;
  // Emptied first, so that the next notice finds nothing waiting and asks for a new update.
  std::vector<DWORD> inserted = std::exchange(m_inserted, {});
  const std::vector<DWORD> deleted = std::exchange(m_deleted, {});
  if (m_pLoader) {  // the rows are being sorted
    // As a loader is there, Postpone puts these into m_news, and OnLoaded applies them to the
    // sorted rows.
    for (const DWORD message : inserted) Postpone(WM_MAIL_INSERT_MESSAGE, 0, message);
    for (const DWORD message : deleted) Postpone(WM_MAIL_DELETE_MESSAGE, 0, message);
    return;
  }
  if (inserted.size() > manyAtOnce) {
    // 600 new messages come in as 250, 250 and 100, so that the window can respond in between. The
    // rest waiting in m_inserted keeps Apply from asking for an update, so the timer has to bring
    // it.
    m_inserted.assign(inserted.begin() + manyAtOnce, inserted.end());
    inserted.resize(manyAtOnce);
    SetTimer(updateRowsTimer, 1, nullptr);
  }
  // Insertion comes before removal: for a message in both lists RemoveRow would otherwise find no
  // row yet, and the message would be inserted afterwards and stay.
  if (!inserted.empty()) InsertRows(GetMessageMgr().GetMessageInfos(m_dwFolderID, inserted));
  // Read after the insertion, which moves rows down, and before the removal, which may take the
  // selected one away.
  const int selected = GetFirstSelectedRow();
  if (deleted.size() > few)
    RemoveManyRows(deleted);
  else
    for (const DWORD message : deleted) RemoveRow(message);
  // Another window deleted what was selected here.
  if (selected >= 0 && GetSelectedCount() == 0 && !m_rows.empty())
    SelectItem(std::min(selected, GetItemCount() - 1), FALSE);
  if (m_rows.empty()) GetParent()->SendMessage(WM_LIST_EMPTY);
}

// What the person looks at stays where it is, unless the first row shows.
void CMessageListCtrl::InsertRows(std::vector<std::unique_ptr<CMessageInfo>> messages) {
  CMessageRows added;
  for (auto& message : messages)
    if (m_records.try_emplace(message->m_dwMessageID, message.get()).second)
      added.push_back(std::move(message));
  // This holds only as long as Sort leaves equal ones in the order in which it gets them.
  std::ranges::reverse(added);  // of equal ones the latest comes first
  m_order.Sort(added);
  const int top = GetTopIndex();
  int newTop = top;
  std::vector<int> places;
  for (const auto& message : added) {
    // Places in the rows as they are before the insertion. Since `added` is sorted they ascend,
    // which the merging below needs.
    places.push_back(static_cast<int>(m_order.FindPlaceFor(*message, m_rows)));
    // Counts the rows that come in at or above the first one in view: with 20 on top and places 3,
    // 20 and 35 the new top is 22. At 0 nothing is added, so new messages at the head come into
    // view.
    newTop += top > 0 && places.back() <= top;
  }
  CMessageRows rows;
  // Old and new rows are merged in one pass, instead of moving the rest for each new one. A C E
  // with B and D at the old places 1 and 2 become A B C D E, and `places` then holds the new ones,
  // 1 and 3.
  rows.reserve(m_rows.size() + added.size());
  auto next = std::make_move_iterator(m_rows.begin());
  for (std::size_t i = 0; i < added.size(); ++i) {
    const auto place = std::make_move_iterator(m_rows.begin() + places[i]);
    rows.insert(rows.end(), next, place);
    next = place;
    places[i] = static_cast<int>(rows.size());
    rows.push_back(std::move(added[i]));
  }
  rows.insert(rows.end(), next, std::make_move_iterator(m_rows.end()));
  m_rows = std::move(rows);
  // From the top down each place is already the final one, as the new rows above it are in. m_rows
  // is complete by now, so whatever the control asks for can be answered.
  for (const int place : places) InsertItem(place, "");
  if (newTop > top) ScrollTo(newTop);
}

void CMessageListCtrl::RemoveRow(DWORD message) {
  // Has to come first, as FindMessage needs the record that is erased next. A message that has no
  // row is ignored.
  const int row = FindMessage(message);
  if (row < 0) return;
  m_records.erase(message);
  m_rows.erase(m_rows.begin() + row);
  DeleteItem(row);
}

// One after the other each would move all rows below it.
void CMessageListCtrl::RemoveManyRows(const std::vector<DWORD>& messages) {
  const std::unordered_set<DWORD> gone(messages.begin(), messages.end());
  const auto isGone = [&gone](const auto& row) { return gone.contains(row->m_dwMessageID); };
  const auto top = m_rows.begin() + std::clamp(GetTopIndex(), 0, GetItemCount());
  // The rows that go from above the view are taken off: with row 50 on top and 20 of those before
  // it gone, 30 is the new top.
  const auto newTop = top - m_rows.begin() - std::count_if(m_rows.begin(), top, isGone);
  // Taken while the control's row numbers still fit m_rows.
  TMarks marks = GetMarks();
  // Stable, so the rows that stay remain in order and FindMessage goes on working.
  const auto removed = std::stable_partition(m_rows.begin(), m_rows.end(), std::not_fn(isGone));
  CMessageRows rows(std::make_move_iterator(removed), std::make_move_iterator(m_rows.end()));
  m_rows.erase(removed, m_rows.end());
  for (const auto& row : rows) {
    m_records.erase(row->m_dwMessageID);
    // The messages are freed below, so their addresses mustn't stay in the marks. SetMarks would
    // also search for them down to the last row.
    marks.m_selected.erase(row.get());
  }
  SetItemCountEx(GetItemCount(), 0);
  SetMarks(std::move(marks));
  ScrollTo(static_cast<int>(newTop));
  // Freed last, when neither records nor marks nor the control refer to them.
  freeMessages(std::move(rows), {});
  // Noted after the work, so that the pause in UpdateRowsSoon counts from its end, however long it
  // took.
  m_dwManyRemovedAt = GetTickCount();
}

void CMessageListCtrl::RedrawMessage(DWORD message) {
  const int row = FindMessage(message);
  if (row >= 0) RedrawItems(row, row);
}

// --- Keys ---

void CMessageListCtrl::OnKeyDown(UINT key, UINT repeat, UINT flags) {
  const BOOL isShift = GetKeyState(VK_SHIFT) < 0;
  const BOOL isControlAlt = GetKeyState(VK_CONTROL) < 0 && GetKeyState(VK_MENU) < 0;
  // Keys that are dealt with here don't reach the control, which would otherwise use Space for its
  // own selection.
  switch (key) {
    case VK_RETURN:
      GetParent()->SendMessage(WM_LIST_ENTER);
      return;
    case VK_SPACE:
      GetParent()->SendMessage(isShift ? WM_LIST_SHIFT_SPACE : WM_LIST_SPACE);
      return;
    case VK_DELETE:
      GetParent()->SendMessage(WM_LIST_DELETE);
      return;
    case VK_ESCAPE:
      StopSearching();
      return;
    case VK_F11:
      if (isControlAlt && GetFirstSelectedRow() >= 0)
        saveTestAttachments(m_dwFolderID, GetMessage(GetFirstSelectedRow()).m_dwMessageID);
      return;
    case VK_F12:
      if (isControlAlt) GetParent()->SendMessage(WM_LIST_IMPORT);
      return;
    default:
      CListCtrl::OnKeyDown(key, repeat, flags);
  }
}

// --- Dragging ---

void CMessageListCtrl::OnBeginDrag(NMHDR* notice, LRESULT* result) {
  *result = 0;
  const int row = reinterpret_cast<const NMLISTVIEW*>(notice)->iItem;
  if (row < 0 || row >= GetItemCount()) return;
  // Dragging a row outside the selection selects it alone, so that what is dragged is what the
  // mouse took hold of.
  if (!(GetItemState(row, LVIS_SELECTED) & LVIS_SELECTED)) SelectItem(row, FALSE);
  const auto messages = std::make_shared<CMessageIDs>();
  for (const int each : GetSelectedRows()) messages->AddTail(GetMessage(each).m_dwMessageID);
  dragMail({TDraggedMail::messages, m_dwFolderID, messages});
}

BOOL CMessageListCtrl::CanDrop(const TDraggedMail&, BOOL, CPoint) { return FALSE; }

// --- Searching ---

void CMessageListCtrl::Find() {
  if (m_rows.empty()) {
    AppMessageBox(this, IDS_NOTHING_TO_SEARCH, MB_OK | MB_ICONINFORMATION);
    return;
  }
  CFindDlg dialog(m_strSearch, this);
  if (dialog.DoModal() != IDOK) return;
  m_strSearch = dialog.GetText();
  // Begins below the first selected row. If that is the last one the search starts at the top
  // without asking, unlike in FindNext.
  const int row = GetFirstSelectedRow() + 1;
  SearchFrom(row < GetItemCount() ? row : 0);
}

void CMessageListCtrl::FindNext() {
  // Without a text from an earlier search the dialog has to ask for one.
  if (!HasSearchText()) return Find();
  if (m_rows.empty()) return;
  const int row = GetFirstSelectedRow() + 1;
  if (row < GetItemCount())
    SearchFrom(row);
  else if (WantsToSearchFromStart())
    SearchFrom(0);
}

bool CMessageListCtrl::WantsToSearchFromStart() {
  return AppMessageBox(this, IDS_SEARCH_FROM_START, MB_YESNO | MB_ICONQUESTION) == IDYES;
}

void CMessageListCtrl::SearchFrom(int row) {
  // Kept as a message and not as a row, since rows may come and go during the search. From the top
  // there is nothing left to go back for, so it is noMessage.
  m_dwSearchStart = row > 0 ? GetMessage(row).m_dwMessageID : noMessage;
  SearchRows(row, GetItemCount());
}

void CMessageListCtrl::SearchRows(int from, int to) {
  StopSearching();
  std::vector<CMessageSearch::TCandidate> candidates;
  // IDs and subjects are copied, so the search doesn't depend on rows that may change while it
  // runs.
  for (int row = from; row < to; ++row)
    candidates.push_back({GetMessage(row).m_dwMessageID, GetMessage(row).m_strSubject});
  m_pSearch = std::make_shared<CMessageSearch>(m_dwFolderID, m_strSearch, std::move(candidates));
  m_pSearch->Start(m_hWnd, ++m_nSearch);
}

void CMessageListCtrl::StopSearching() {
  if (m_pSearch) m_pSearch->Cancel();
  m_pSearch = nullptr;
}

// At the end it may go on from the top to where it began.
LRESULT CMessageListCtrl::OnSearched(WPARAM number, LPARAM) {
  if (number != m_nSearch || !m_pSearch) return 0;
  // Also -1 if the message was found but has left the list meanwhile. m_pSearch is empty from here
  // on, so a second message with this number does nothing.
  const int row = FindMessage(std::exchange(m_pSearch, nullptr)->GetFound());
  if (row >= 0) {
    SelectItem(row, TRUE);
  } else if (m_dwSearchStart == noMessage) {
    AppMessageBox(this, IDS_NOTHING_FOUND, MB_OK | MB_ICONINFORMATION);
  } else if (WantsToSearchFromStart()) {
    // A search that began at row 30 now covers rows 0 to 29, or the whole list if that message is
    // gone. Setting the start to noMessage makes a second failure end with the notice instead of
    // the same question.
    const int end = FindMessage(std::exchange(m_dwSearchStart, noMessage));
    SearchRows(0, end < 0 ? GetItemCount() : end);
  }
  return 0;
}
