/*
 * Lists the message headers that lie on an account's server and deletes the selected ones there. A
 * download is given the dialog's window handle; headers arrive one at a time as window messages,
 * and a last message brings the dialog back to idle. Deletion runs in the background on copies and
 * posts its result. The dialog owns the headers in m_headers while the rows hold bare pointers to
 * them, so a row has to go before its header does. ShowState sets which controls can be used in
 * each state.
 */
#include "suite/postview/transfer/server_messages_dialog.h"

#include "platform/windows/controls/lists/sorting.h"
#include "suite/basekit/basekit.h"
#include "suite/postview/module/background_work.h"
#include "suite/postview/module/mail_client.h"
#include "suite/postview/resource.h"
#include "suite/postview/widgets/app_message_box.h"

// --- The list ---

BEGIN_MESSAGE_MAP(CMessageHeadersListCtrl, CListCtrl)
ON_NOTIFY_REFLECT(LVN_COLUMNCLICK, &CMessageHeadersListCtrl::OnColumnClick)
END_MESSAGE_MAP()

namespace {

enum EColumn { numberColumn, fromColumn, subjectColumn, sizeColumn, dateColumn };

CString textOf(const CMessageHeader& header, int column) {
  CString text;
  switch (column) {
    case numberColumn:
      text.Format("%ld", header.m_nNumber);
      return text;
    case fromColumn:
      return header.m_strSender;
    case subjectColumn:
      return header.m_strSubject;
    case sizeColumn:
      text.Format("%ld", header.m_dwSize);
      return text;
    default:
      // A time of zero or less counts as no date and leaves the cell empty.
      return header.m_serverDate > CTime(0) ? header.m_serverDate.Format("%m/%d/%y %H:%M:%S")
                                            : CString();
  }
}

}  // namespace

bool CMessageHeadersListCtrl::Initialize() {
  const struct {
    UINT title;
    int width;
  } columns[] = {{IDS_SERVER_NUMBER, 64},
                 {IDS_SERVER_FROM, 110},
                 {IDS_SERVER_SUBJECT, 186},
                 {IDS_SERVER_SIZE, 60},
                 {IDS_SERVER_DATE, 120}};
  int index = 0;
  for (const auto& column : columns)
    InsertColumn(index++, LoadResourceString(column.title), LVCFMT_LEFT, column.width);
  SetExtendedStyle(GetExtendedStyle() | LVS_EX_FULLROWSELECT);
  // The header is a child window of the list view with the control ID 0.
  if (!m_header.SubclassDlgItem(0, this)) return false;
  m_header.FlatHeader(FALSE);
  m_header.SetSortImage(m_nSortColumn, m_bAscending);
  return true;
}

void CMessageHeadersListCtrl::AddHeader(CMessageHeader* header) {
  // Message number 3 asks for row 2; a list view puts an index beyond its end at the end. The
  // header's address becomes the row's data, which GetHeader and the sorting read back, so the
  // header must outlive the row.
  const int row = InsertItem(LVIF_TEXT | LVIF_PARAM, header->m_nNumber - 1, textOf(*header, 0), 0,
                             0, 0, reinterpret_cast<LPARAM>(header));
  for (int column = 1; column <= dateColumn; ++column)
    SetItemText(row, column, textOf(*header, column));
}

const CMessageHeader& CMessageHeadersListCtrl::GetHeader(int row) const {
  return *reinterpret_cast<const CMessageHeader*>(GetItemData(row));
}

int CMessageHeadersListCtrl::CompareItems(const CString& first, const CString& second,
                                          const CMessageHeader* firstHeader,
                                          const CMessageHeader* secondHeader, int column) const {
  // Gives -1, 0 or 1. A plain difference could get the wrong sign as an int: 3000000000 - 1 would
  // come out negative.
  const auto compare = [](DWORD a, DWORD b) { return (a > b) - (a < b); };
  // Numbers and sizes are compared by value, so that 9 stands before 10 whatever the order of
  // their texts. A call without both headers falls back to the texts.
  if (firstHeader && secondHeader && column == numberColumn)
    return compare(static_cast<DWORD>(firstHeader->m_nNumber),
                   static_cast<DWORD>(secondHeader->m_nNumber));
  if (firstHeader && secondHeader && column == sizeColumn)
    return compare(firstHeader->m_dwSize, secondHeader->m_dwSize);
  return platform::compareForSorting(first.view(), second.view());
}

void CMessageHeadersListCtrl::SortByColumn(int column, BOOL ascending) {
  const CWaitCursor wait;
  m_nSortColumn = column;
  m_bAscending = ascending;
  m_header.SetSortImage(column, ascending);
  // SortItems hands over the data of two rows, not their indexes, so both are header pointers. The
  // lambda has to be free of captures to become a callback, and gets the list through the third
  // parameter.
  const PFNLVCOMPARE compare = [](LPARAM first, LPARAM second, LPARAM list) {
    const auto& self = *reinterpret_cast<const CMessageHeadersListCtrl*>(list);
    const auto* const a = reinterpret_cast<const CMessageHeader*>(first);
    const auto* const b = reinterpret_cast<const CMessageHeader*>(second);
    const int result = self.CompareItems(textOf(*a, self.m_nSortColumn),
                                         textOf(*b, self.m_nSortColumn), a, b, self.m_nSortColumn);
    return self.m_bAscending ? result : -result;
  };
  SortItems(compare, reinterpret_cast<DWORD_PTR>(this));
}

void CMessageHeadersListCtrl::OnColumnClick(NMHDR* notice, LRESULT* result) {
  const int column = reinterpret_cast<const NMLISTVIEW*>(notice)->iSubItem;
  // Another column starts ascending, and a click on the current one turns the direction round:
  // column 3, already sorted ascending, becomes descending.
  SortByColumn(column, column != m_nSortColumn || !m_bAscending);
  *result = 0;
}

// --- The dialog ---

static constexpr UINT WM_SERVER_MESSAGES_DELETED = 13592;  // wParam: all of them

BEGIN_MESSAGE_MAP(CShowMessagesOnServerDlg, CEDialog)
ON_COMMAND(IDC_START_DOWNLOAD, &CShowMessagesOnServerDlg::OnStartDownload)
ON_COMMAND(IDC_STOP_DOWNLOAD, &CShowMessagesOnServerDlg::OnStopDownload)
ON_COMMAND(IDC_DELETE_ON_SERVER, &CShowMessagesOnServerDlg::OnDeleteSelected)
ON_MESSAGE(WM_MAIL_SERVER_HEADER, &CShowMessagesOnServerDlg::OnServerHeader)
ON_MESSAGE(WM_MAIL_SERVER_HEADERS_DONE, &CShowMessagesOnServerDlg::OnHeadersDone)
ON_MESSAGE(WM_SERVER_MESSAGES_DELETED, &CShowMessagesOnServerDlg::OnDeleted)
END_MESSAGE_MAP()

CShowMessagesOnServerDlg::CShowMessagesOnServerDlg(CWnd* parent)
    : CEDialog(IDD_SERVER_MESSAGES, parent) {
  m_strHelpFile = "MAILBOX.HLP";
  m_nHelpID = IDD_SERVER_MESSAGES;
}
CShowMessagesOnServerDlg::~CShowMessagesOnServerDlg() = default;

BOOL CShowMessagesOnServerDlg::OnInitDialog() {
  CEDialog::OnInitDialog();
  m_list.SubclassDlgItem(IDC_SERVER_LIST, this);
  m_list.Initialize();
  FillAccounts();
  ShowState(idle);
  return TRUE;
}

void CShowMessagesOnServerDlg::FillAccounts() {
  CMail mail;
  mail.Load(CProfileReg::GetDefaultProfileName());
  // The profile's own account comes first, then its further servers. The combo box has to keep
  // this order, because GetAccount uses the selected position as an index into m_accounts.
  m_accounts.push_back({mail.GetSTR(CProfile::EmailAddress), mail.GetInServer(),
                        static_cast<LONG>(mail.GetInServerPort()),
                        mail.GetSTR(CProfile::PrimEmailID), mail.GetSTR(CProfile::PW2, TRUE)});
  for (int i = 0; i < mail.GetServers().GetSize(); ++i) {
    const CMailServer& server = mail.GetServers()[i];
    m_accounts.push_back({server.GetEmailAddress(), server.GetIncomingServer(),
                          static_cast<LONG>(server.GetPortNumber()), server.GetAccountName(),
                          server.GetAccountPassword()});
  }
  for (const TMailAccount& account : m_accounts)
    SendDlgItemMessage(IDC_SERVER_ACCOUNT, CB_ADDSTRING, 0,
                       reinterpret_cast<LPARAM>(account.m_strEmailAddress.GetString()));
  // The parameter left out is 0, which selects the first account.
  SendDlgItemMessage(IDC_SERVER_ACCOUNT, CB_SETCURSEL);
}

const TMailAccount* CShowMessagesOnServerDlg::GetAccount() const {
  // Without a selection the answer is CB_ERR, -1, which becomes the largest size_t and so fails
  // the range check below.
  const auto chosen =
      static_cast<std::size_t>(const_cast<CShowMessagesOnServerDlg*>(this)->SendDlgItemMessage(
          IDC_SERVER_ACCOUNT, CB_GETCURSEL));
  return chosen < m_accounts.size() ? &m_accounts[chosen] : nullptr;
}

void CShowMessagesOnServerDlg::ClearHeaders() {
  // Rows first, since they point to the headers that are freed next.
  m_list.DeleteAllItems();
  m_headers.clear();
}

void CShowMessagesOnServerDlg::ShowState(EState state) {
  m_eState = state;
  const BOOL isIdle = state == idle;
  for (const int control : {int{IDOK}, IDC_START_DOWNLOAD, IDC_SERVER_ACCOUNT})
    GetDlgItem(control)->EnableWindow(isIdle);
  GetDlgItem(IDC_STOP_DOWNLOAD)->EnableWindow(state == downloading);
  // The rows are counted at the time of the call, so a change to the list has to come before
  // ShowState.
  GetDlgItem(IDC_DELETE_ON_SERVER)->EnableWindow(isIdle && m_list.GetItemCount() > 0);
  m_list.EnableHeader(isIdle);
}

void CShowMessagesOnServerDlg::OnStartDownload() {
  CMailCommunicator& communicator = GetMailCommunicator();
  // Asked before the old list is cleared, so a busy communicator leaves it on view.
  BOOL isStarted = communicator.CanGetMessageHeadersOnServerNow();
  if (isStarted) {
    ClearHeaders();
    // The list is empty now; this turns off the delete button even if there is no account or the
    // start fails below.
    ShowState(idle);
    const TMailAccount* const account = GetAccount();
    if (!account) return;
    isStarted = communicator.GetMessageHeadersOnServer(
        account->m_strEmailAddress, account->m_strServer, account->m_nPort, account->m_strAccount,
        account->m_strPassword, m_hWnd);
  }
  if (isStarted)
    ShowState(downloading);
  else
    EMessageBox(IDS_SERVER_BUSY);
}

void CShowMessagesOnServerDlg::OnStopDownload() { GetMailCommunicator().CancelCommunication(); }

LRESULT CShowMessagesOnServerDlg::OnServerHeader(WPARAM header, LPARAM) {
  // The message carries a bare pointer, and the dialog becomes its owner here. The vector may grow
  // later without moving the headers themselves, so the pointers in the rows stay valid.
  m_headers.emplace_back(reinterpret_cast<CMessageHeader*>(header));
  m_list.AddHeader(m_headers.back().get());
  return 0;
}

LRESULT CShowMessagesOnServerDlg::OnHeadersDone(WPARAM isFailed, LPARAM) {
  ShowState(idle);
  ReplyMessage(0);  // the transfer needn't wait for the person
  if (isFailed) EMessageBox(IDS_SERVER_LIST_FAILED);
  return 0;
}

// In the background, since a server may take its time.
void CShowMessagesOnServerDlg::OnDeleteSelected() {
  if (m_list.GetSelectedCount() == 0) {
    EMessageBox(IDS_SERVER_NOTHING_SELECTED);
    return;
  }
  const TMailAccount* const account = GetAccount();
  if (EMessageBox(IDS_SERVER_DELETE, MB_YESNO | MB_ICONQUESTION) != IDYES || !account) return;
  // From here on communication is off until the worker turns it on again. A return added between
  // here and Start would leave it off.
  if (!GetMailCommunicator().DisableCommunication()) {
    EMessageBox(IDS_SERVER_BUSY);
    return;
  }
  // Copies, so that the worker doesn't depend on m_headers. The vector must not grow once the
  // worker has put the addresses of its elements into the list.
  auto chosen = std::make_shared<std::vector<CMessageHeader>>();
  for (int row = -1; (row = m_list.GetNextItem(row, LVNI_SELECTED)) >= 0;)
    chosen->push_back(m_list.GetHeader(row));
  ShowState(deleting);
  // Captures the account by value and the window by handle, but not this: OnCancel can close the
  // dialog while the deletion is still running.
  getBackgroundWork().Start([chosen, server = *account, window = m_hWnd] {
    CMessageHeaders headers;
    for (CMessageHeader& header : *chosen) headers.AddTail(&header);
    const BOOL isDone = GetMailCommunicator().DeleteMessagesOnServer(
        server.m_strEmailAddress, server.m_strServer, server.m_nPort, server.m_strAccount,
        server.m_strPassword, headers);
    // Comes before the message, so that communication is enabled again when OnDeleted makes the
    // dialog idle.
    GetMailCommunicator().EnableCommunication();
    ::PostMessage(window, WM_SERVER_MESSAGES_DELETED, isDone != 0, 0);
  });
}

LRESULT CShowMessagesOnServerDlg::OnDeleted(WPARAM isDone, LPARAM) {
  // Goes from the last row up, because deleting a row shifts those below it: after deleting row 2
  // on the way down, the old row 3 would be skipped. After a failure no row is removed.
  for (int row = m_list.GetItemCount() - 1; isDone && row >= 0; --row) {
    if (!(m_list.GetItemState(row, LVIS_SELECTED) & LVIS_SELECTED)) continue;
    // Fetched before the row is deleted, since the same index may then belong to another row. The
    // erase below frees the header.
    const CMessageHeader* const header = &m_list.GetHeader(row);
    m_list.DeleteItem(row);
    std::erase_if(m_headers, [header](const auto& each) { return each.get() == header; });
  }
  ShowState(idle);
  if (!isDone) EMessageBox(IDS_SERVER_DELETE_FAILED);
  return 0;
}

void CShowMessagesOnServerDlg::OnCancel() {
  // Only a download is cancelled; a deletion goes on in the worker.
  if (m_eState == downloading) GetMailCommunicator().CancelCommunication();
  CEDialog::OnCancel();
}
