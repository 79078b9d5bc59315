#include "suite/dialprefs/locations/event_log_page.h"

#include "suite/dialprefs/resource.h"
#include "suite/dialprefs/small_images.h"

BEGIN_MESSAGE_MAP(CEventLogPage, CEditedPage)
ON_BN_CLICKED(IDC_CLEAR_LOG, &CEventLogPage::OnClearLog)
ON_NOTIFY(NM_DBLCLK, IDC_LOG, &CEventLogPage::OnDoubleClick)
ON_NOTIFY(LVN_KEYDOWN, IDC_LOG, &CEventLogPage::OnKeyDown)
END_MESSAGE_MAP()

namespace {

// Pictures of a failed connection; those of a successful one follow.
enum LogImage { single = 0, closedGroup = 1, openGroup = 2, earlierAttempt = 3, succeeded = 4 };
enum Column { time, user, number, seconds, description, error };
constexpr UINT headings[] = {IDS_LOG_TIME,    IDS_LOG_USER,        IDS_LOG_NUMBER,
                             IDS_LOG_SECONDS, IDS_LOG_DESCRIPTION, IDS_LOG_ERROR};
constexpr LONG cancelledByUser = 631;

CString timeOf(const CLogEntry& entry) {
  return entry.GetDateString("%B %d, %Y", TRUE) + " " + entry.GetTimeString("%I:%M.%S %p", TRUE);
}

CString userOf(const CLogEntry& entry) {
  constexpr std::string_view providerPrefix = "Qva/";
  const CString name = entry.GetUserName();
  return name.view().starts_with(providerPrefix) ? name.Mid(static_cast<int>(providerPrefix.size()))
                                                 : name;
}

CString descriptionOf(const CLogEntry& entry) {
  CString text;
  switch (entry.GetError()) {
    case 0:
      text.LoadString(IDS_LOG_CONNECTED);
      return text;
    case cancelledByUser:
      text.LoadString(IDS_LOG_CANCELLED);
      return text;
    default:
      return entry.GetErrorMessage();
  }
}

CString asText(LONG value) {
  CString text;
  text.Format("%ld", value);
  return text;
}

int imageFor(const CLogEntry& entry, LogImage kind) {
  return kind + (entry.GetError() == 0 ? succeeded : 0);
}

}  // namespace

CEventLogPage::CEventLogPage() : CEditedPage(IDD_EVENT_LOG) {}

BOOL CEventLogPage::OnInitDialog() {
  CEditedPage::OnInitDialog();
  m_list.SubclassDlgItem(IDC_LOG, this);
  m_list.SetExtendedStyle(LVS_EX_FULLROWSELECT);
  if (!GetSendLogEnabled()) {
    CRect list, note;
    m_list.GetWindowRect(&list);
    GetDlgItem(IDC_SEND_NOTE_2)->GetWindowRect(&note);
    list.bottom = note.bottom;
    ScreenToClient(&list);
    m_list.MoveWindow(&list);
    for (const int id : {IDC_SEND_LOG, IDC_SEND_NOTE_1, IDC_SEND_NOTE_2})
      GetDlgItem(id)->ShowWindow(SW_HIDE);
  }
  loadSmallImages(m_images, IDB_LOG_IMAGES);
  m_list.SetImageList(&m_images, LVSIL_SMALL);
  for (int column = 0; column < static_cast<int>(std::size(headings)); ++column) {
    CString heading;
    heading.LoadString(headings[column]);
    m_list.InsertColumn(column, heading);
  }
  m_list.SetEmptyText(CString(MAKEINTRESOURCE(IDS_NO_CALLS)));
  FillList();
  EnableToolTips();
  return TRUE;
}

// ---- The list ----------------------------------------------------------------------------------

void CEventLogPage::FillList() {
  const CWaitCursor wait;
  m_list.SetRedraw(FALSE);
  m_list.DeleteAllItems();
  CLogFile log;
  CLogEntry entry, next;
  bool isGroup = false;
  for (BOOL more = log.Read(entry); more; entry = next) {
    more = log.Read(next);
    if (more && next.GetItemNo() == entry.GetItemNo()) {
      isGroup = true;
      continue;
    }
    InsertRow(0, entry, imageFor(entry, isGroup ? closedGroup : single));
    isGroup = false;
  }
  for (int column = 0; column < static_cast<int>(std::size(headings)); ++column)
    m_list.AutoSizeColumn(column);
  m_list.SetItemState(0, LVIS_SELECTED | LVIS_FOCUSED, LVIS_SELECTED | LVIS_FOCUSED);
  m_list.SetRedraw(TRUE);
}

void CEventLogPage::InsertRow(int row, const CLogEntry& entry, int image) {
  m_list.InsertItem(row, timeOf(entry), image);
  m_list.SetItemData(row, static_cast<DWORD_PTR>(entry.GetItemNo()));
  m_list.SetItemText(row, user, userOf(entry));
  m_list.SetItemText(row, number, entry.GetPhoneNumber());
  m_list.SetItemText(row, seconds, asText(entry.GetSecondsToConnect()));
  m_list.SetItemText(row, description, descriptionOf(entry));
  m_list.SetItemText(row, error, asText(entry.GetError()));
}

int CEventLogPage::GetImage(int row) const {
  LVITEM item{};
  item.mask = LVIF_IMAGE;
  item.iItem = row;
  m_list.GetItem(&item);
  return item.iImage;
}

void CEventLogPage::OnDoubleClick(NMHDR*, LRESULT* result) {
  *result = 0;
  CPoint point(GetMessagePos());
  m_list.ScreenToClient(&point);
  UINT place = 0;
  const int row = m_list.HitTest(point, &place);
  if (row >= 0 && place & LVHT_ONITEMICON) TurnGroup(row);
}

void CEventLogPage::OnKeyDown(NMHDR* notice, LRESULT* result) {
  *result = 0;
  const int row = m_list.GetNextItem(-1, LVNI_SELECTED);
  if (reinterpret_cast<NMLVKEYDOWN*>(notice)->wVKey == VK_SPACE && row >= 0) TurnGroup(row);
}

void CEventLogPage::TurnGroup(int row) {
  switch (GetImage(row) % succeeded) {
    case closedGroup:
      return OpenGroup(row);
    case openGroup:
      return CloseGroup(row);
  }
}

void CEventLogPage::OpenGroup(int row) {
  const CWaitCursor wait;
  const int image = GetImage(row) - closedGroup;
  std::vector<CLogEntry> attempts;
  CLogFile log;
  for (CLogEntry entry; log.Read(entry);)
    if (static_cast<DWORD_PTR>(entry.GetItemNo()) == m_list.GetItemData(row))
      attempts.push_back(entry);
  if (attempts.empty()) return;  // the log was cleared elsewhere
  attempts.pop_back();           // the group's own row
  m_list.SetItem(row, 0, LVIF_IMAGE, nullptr, image + openGroup, 0, 0, 0);
  for (const CLogEntry& attempt : attempts) InsertRow(row + 1, attempt, image + earlierAttempt);
}

void CEventLogPage::CloseGroup(int row) {
  m_list.SetItem(row, 0, LVIF_IMAGE, nullptr, GetImage(row) - openGroup + closedGroup, 0, 0, 0);
  while (row + 1 < m_list.GetItemCount() && m_list.GetItemData(row + 1) == m_list.GetItemData(row))
    m_list.DeleteItem(row + 1);
}

// ---- Settings ----------------------------------------------------------------------------------

BOOL CEventLogPage::OnSetActive(void* data) {
  if (!CEditedPage::OnSetActive(data)) return FALSE;
  m_bInitialized = FALSE;
  if (!m_bChanged) CheckDlgButton(IDC_SEND_LOG, GetLogEvents() != 0);
  Enable({IDC_CLEAR_LOG}, m_list.GetItemCount() > 0);
  m_bInitialized = TRUE;
  return TRUE;
}

BOOL CEventLogPage::OnApply() {
  if (std::exchange(m_bChanged, FALSE)) SetLogEvents(IsDlgButtonChecked(IDC_SEND_LOG) != 0);
  return TRUE;
}

void CEventLogPage::OnClearLog() {
  CString question, title;
  question.LoadString(IDS_CLEAR_LOG_QUESTION);
  GetSettingsDlg()->GetWindowText(title);
  if (MessageBox(question, title, MB_YESNO | MB_ICONQUESTION) != IDYES) return;
  if (CLogFile().Reset() != 0) return;  // it is still there to be seen
  Enable({IDC_CLEAR_LOG}, false);
  m_list.DeleteAllItems();
  m_list.SetFocus();
}
