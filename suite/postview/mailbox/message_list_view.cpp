/*
 * Fills its window with the message list and links that list to the rest of the mail window.
 * Notices from the list mark the known selection as out of date, and a single newly selected
 * message or a double click is passed on to the owner with SendMessage. The counts by type are
 * only made again when GetSelected is next asked, and the context menu takes its enabled entries
 * from them. SetOwner has to come first: without an owner nothing is passed on, and without a
 * handler no context menu opens.
 */
#include "suite/postview/mailbox/message_list_view.h"

#include "suite/postview/mailbox/test_mail.h"
#include "suite/postview/module/mail_client.h"
#include "suite/postview/resource.h"
#include "suite/postview/widgets/app_message_box.h"

IMPLEMENT_DYNCREATE(CMessageListView, CBaseView)

BEGIN_MESSAGE_MAP(CMessageListView, CBaseView)
ON_WM_CREATE()
ON_WM_SIZE()
ON_WM_SETFOCUS()
ON_WM_ERASEBKGND()
ON_WM_CONTEXTMENU()
ON_NOTIFY(LVN_ITEMCHANGED, IDC_MESSAGE_LIST, &CMessageListView::OnItemChanged)
ON_NOTIFY(LVN_ODSTATECHANGED, IDC_MESSAGE_LIST, &CMessageListView::OnRangeChanged)
ON_NOTIFY(NM_DBLCLK, IDC_MESSAGE_LIST, &CMessageListView::OnDoubleClick)
ON_MESSAGE(WM_LIST_EMPTY, &CMessageListView::OnListEmpty)
ON_MESSAGE(WM_MBX_LIST_FILLED, &CMessageListView::OnListFilled)
ON_MESSAGE(WM_LIST_ENTER, &CMessageListView::OnEnter)
ON_MESSAGE(WM_LIST_DELETE, &CMessageListView::OnDeleteKey)
ON_MESSAGE(WM_LIST_IMPORT, &CMessageListView::OnImport)
ON_MESSAGE(WM_LIST_SPACE, &CMessageListView::OnSpace)
ON_MESSAGE(WM_LIST_SHIFT_SPACE, &CMessageListView::OnShiftSpace)
ON_COMMAND(ID_LIST_READ, &CMessageListView::OpenSelected)
ON_COMMAND(ID_LIST_PRINT, &CMessageListView::PrintSelected)
ON_COMMAND(ID_LIST_REPLY, &CMessageListView::Reply)
ON_COMMAND(ID_LIST_REPLY_ALL, &CMessageListView::ReplyToAll)
ON_COMMAND(ID_LIST_FORWARD, &CMessageListView::Forward)
ON_COMMAND(ID_LIST_JUNK, &CMessageListView::Junk)
ON_COMMAND(ID_MAIL_UNJUNK, &CMessageListView::Unjunk)
ON_COMMAND(ID_LIST_MARK_READ, &CMessageListView::MarkRead)
ON_COMMAND(ID_LIST_MARK_UNREAD, &CMessageListView::MarkUnread)
ON_COMMAND(ID_LIST_COPY, &CMessageListView::CopyTo)
ON_COMMAND(ID_LIST_MOVE, &CMessageListView::MoveTo)
ON_COMMAND(ID_LIST_DELETE, &CMessageListView::DeleteSelected)
ON_COMMAND(ID_LIST_VIEW_SOURCE, &CMessageListView::ViewSource)
ON_COMMAND(ID_ADD_SENDERS, &CMessageListView::AddSenders)
END_MESSAGE_MAP()

void CMessageListView::SetOwner(CWnd* owner, CMessageListViewOperationHandler* handler) {
  m_pOwner = owner;
  m_pHandler = handler;
}

// Gives 0 when there is no owner or its window doesn't exist, which a caller can't tell from an
// owner that answers 0.
LRESULT CMessageListView::TellOwner(UINT message, WPARAM wParam, LPARAM lParam) {
  return m_pOwner && m_pOwner->m_hWnd ? m_pOwner->SendMessage(message, wParam, lParam) : 0;
}

int CMessageListView::OnCreate(LPCREATESTRUCT description) {
  if (CBaseView::OnCreate(description) == -1) return -1;
  return m_list.Create(this, IDC_MESSAGE_LIST) ? 0 : -1;
}

void CMessageListView::OnSize(UINT kind, int width, int height) {
  CBaseView::OnSize(kind, width, height);
  // A size can arrive while the list has no window yet.
  if (m_list.m_hWnd) m_list.MoveWindow(0, 0, width, height);
}

// Its control has the focus already, or gets it from the frame.
void CMessageListView::OnActivateView(BOOL, CView*, CView*) {}

// --- What is selected ---

const TSelectedMessages& CMessageListView::GetSelected() const {
  // The flag alone isn't relied on: a different number of selected rows also leads to a new count.
  // Another selection of the same size is only noticed through the notices that clear the flag.
  // The result is a reference to the member, so a later call can change what a caller holds.
  if (m_bSelectedKnown && m_selected.GetCount() == GetSelectedCount()) return m_selected;
  m_selected = {};
  for (const int row : m_list.GetSelectedRows()) {
    switch (m_list.GetMessage(row).m_eType) {
      case messageReceived:
        ++m_selected.m_nReceived;
        break;
      case messageDraft:
        ++m_selected.m_nDrafts;
        break;
      case messageSent:
        ++m_selected.m_nSent;
        break;
      case messageReadyToSend:
        ++m_selected.m_nReadyToSend;
        break;
    }
  }
  m_bSelectedKnown = TRUE;
  return m_selected;
}

const CMessageInfo* CMessageListView::GetOnlySelectedMessage() const {
  return GetSelectedCount() == 1 ? &m_list.GetMessage(m_list.GetFirstSelectedRow()) : nullptr;
}

// The pointers lead to the list's own records, not to copies, so they are no use once a message
// has left the list.
std::vector<const CMessageInfo*> CMessageListView::GetSelectedMessages() const {
  std::vector<const CMessageInfo*> messages;
  for (const int row : m_list.GetSelectedRows()) messages.push_back(&m_list.GetMessage(row));
  return messages;
}

void CMessageListView::OnItemChanged(NMHDR* notice, LRESULT* result) {
  *result = 0;
  const auto& change = *reinterpret_cast<const NMLISTVIEW*>(notice);
  if (!(change.uChanged & LVIF_STATE)) return;
  // Cleared before the tests below, since deselecting a row changes the counts too.
  m_bSelectedKnown = FALSE;
  // Only a bit that was off and is now on counts. A selected row that merely gets the focus has
  // LVIS_SELECTED in both states, which gives 0.
  const BOOL isNewlySelected = (change.uNewState & ~change.uOldState & LVIS_SELECTED) != 0;
  // An index of -1 stands for all items at once. While several are selected the owner isn't told,
  // so extending a selection doesn't change the message it was given.
  if (!isNewlySelected || change.iItem < 0 || GetSelectedCount() != 1) return;
  TellOwner(WM_MBX_MESSAGE_SELECTED, static_cast<WPARAM>(change.iItem),
            reinterpret_cast<LPARAM>(&m_list.GetMessage(change.iItem)));
}

// A list that keeps no items of its own reports a range selected with Shift this way, without a
// notice for each row.
void CMessageListView::OnRangeChanged(NMHDR*, LRESULT* result) {
  *result = 0;
  m_bSelectedKnown = FALSE;
}

void CMessageListView::SelectNext() {
  const std::vector<int> rows = m_list.GetSelectedRows();
  if (rows.empty()) return;
  // Looks for the first row below the topmost unbroken block, which needs the rows in ascending
  // order. Of 3, 4 and 7 it takes 5. If 3 and 4 are the last rows, it takes 2, and if everything
  // is selected it ends at -1 and nothing stays selected.
  int next = rows.front() + 1;
  for (std::size_t i = 1; i < rows.size() && rows[i] == next; ++i) ++next;
  if (next >= m_list.GetItemCount()) next = rows.front() - 1;
  if (next >= 0)
    m_list.SelectItem(next, TRUE);
  else
    m_list.DeselectAll();
}

// --- Mouse and keys ---

void CMessageListView::OnDoubleClick(NMHDR* notice, LRESULT* result) {
  if (reinterpret_cast<const NMITEMACTIVATE*>(notice)->iItem >= 0) TellOwner(WM_MBX_OPEN_SELECTED);
  *result = 0;
}

// Space reads on, first in the message and then with the next one.
LRESULT CMessageListView::MoveOn(BOOL forward) {
  // The handler is asked first, and the selection stays where it is when it answers that it used
  // the key.
  if (m_pHandler && (forward ? m_pHandler->OnSpaceForward() : m_pHandler->OnSpaceBackward()))
    return 0;
  const int row = m_list.GetFirstSelectedRow();
  const int next = forward ? row + 1 : row - 1;
  // With nothing selected row is -1 and next would be 0, so row needs its own test. At either end
  // of the list the selection stays.
  if (row >= 0 && next >= 0 && next < m_list.GetItemCount()) m_list.SelectItem(next, TRUE);
  return 0;
}

LRESULT CMessageListView::OnImport(WPARAM, LPARAM) {
  importTestMail(GetFolderID(), m_list);
  return 0;
}

namespace {

// The places of a context menu that was asked for by a key.
CPoint placeBelow(CMessageListCtrl& list, int row) {
  CRect area;
  list.GetItemRect(row, area, LVIR_BOUNDS);
  CPoint place(area.left + 40, area.bottom);
  list.ClientToScreen(&place);
  return place;
}

}  // namespace

void CMessageListView::OnContextMenu(CWnd*, CPoint point) {
  if (!m_pHandler) return;
  // Windows gives -1, -1 when the menu was asked for with the keyboard.
  if (point.x == -1 && point.y == -1) {
    const int row = m_list.GetFirstSelectedRow();
    if (row < 0) return;
    // Has to come before placeBelow, or the menu could open at a row that is scrolled out of
    // sight.
    m_list.EnsureVisible(row, FALSE);
    point = placeBelow(m_list, row);
  } else {
    // HitTest wants client coordinates and TrackPopupMenu those of the screen, so point itself
    // stays as it is.
    CPoint client = point;
    m_list.ScreenToClient(&client);
    if (m_list.HitTest(client) < 0) return;
  }
  CMenu menu;
  menu.CreatePopupMenu();
  FillMenu(menu);
  menu.TrackPopupMenu(TPM_RIGHTBUTTON, point.x, point.y, this);
}

void CMessageListView::FillMenu(CMenu& menu) const {
  const TSelectedMessages& selected = GetSelected();
  // One message that is ready to send is enough to grey the entries that depend on this, even
  // among many others.
  const BOOL isFree = selected.m_nReadyToSend == 0;
  const BOOL isOneReceived = selected.m_nReceived == 1 && selected.GetCount() == 1;
  // Decides which of the two junk entries is shown; there is always exactly one.
  const BOOL canJunk = GetMessageMgr().CanJunkMessagesInFolder(GetFolderID());
  constexpr UINT line = 0;
  // Entries that give no fourth value are shown. The last separator has the same condition as the
  // source entry, so they come and go together.
  const struct {
    UINT command;
    UINT text;
    BOOL isEnabled;
    BOOL isShown = TRUE;
  } items[] = {
      {ID_LIST_READ, IDS_LIST_READ, isFree},
      {ID_LIST_PRINT, IDS_LIST_PRINT, isFree},
      {line, 0, TRUE},
      {ID_LIST_REPLY, IDS_LIST_REPLY, isOneReceived},
      {ID_LIST_REPLY_ALL, IDS_LIST_REPLY_ALL, isOneReceived},
      {ID_LIST_FORWARD, IDS_LIST_FORWARD, isFree},
      {ID_LIST_JUNK, IDS_LIST_JUNK, selected.m_nReceived == selected.GetCount(), canJunk},
      {ID_MAIL_UNJUNK, IDS_TOOL_UNJUNK, TRUE, !canJunk},
      {line, 0, TRUE},
      {ID_LIST_MARK_READ, IDS_LIST_MARK_READ, isFree},
      {ID_LIST_MARK_UNREAD, IDS_LIST_MARK_UNREAD, isFree},
      {line, 0, TRUE},
      {ID_LIST_COPY, IDS_LIST_COPY, isFree},
      {ID_LIST_MOVE, IDS_LIST_MOVE, isFree},
      {ID_LIST_DELETE, IDS_LIST_DELETE, isFree},
      {line, 0, TRUE, isOneReceived},
      {ID_LIST_VIEW_SOURCE, IDS_LIST_VIEW_SOURCE, TRUE, isOneReceived},
      {ID_ADD_SENDERS, IDS_LIST_ADD_SENDERS, selected.m_nReceived > 0},
  };
  for (const auto& item : items) {
    if (!item.isShown) continue;
    if (item.command == line)
      menu.AppendMenu(MF_SEPARATOR);
    else
      menu.AppendMenu(MF_STRING | (item.isEnabled ? MF_ENABLED : MF_GRAYED), item.command,
                      LoadResourceString(item.text));
  }
}
