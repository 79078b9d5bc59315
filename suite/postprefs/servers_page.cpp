#include "suite/postprefs/servers_page.h"

#include "suite/postprefs/server_dialog.h"

BEGIN_MESSAGE_MAP(CMailServersPage, CMailPage)
ON_BN_CLICKED(IDC_NEW_SERVER, &CMailServersPage::OnNewServer)
ON_BN_CLICKED(IDC_EDIT_SERVER, &CMailServersPage::OnEditServer)
ON_BN_CLICKED(IDC_REMOVE_SERVER, &CMailServersPage::OnRemoveServer)
ON_NOTIFY(LVN_ITEMCHANGED, IDC_SERVER_LIST, &CMailServersPage::OnListChanged)
ON_NOTIFY(NM_DBLCLK, IDC_SERVER_LIST, &CMailServersPage::OnListDoubleClick)
END_MESSAGE_MAP()

namespace {
enum Column { accountName, incomingServer };
constexpr COLORREF magenta = RGB(255, 0, 255);
constexpr int iconWidth = 16;
}  // namespace

BOOL CMailServersPage::OnInitDialog() {
  CMailPage::OnInitDialog();
  m_list.SubclassDlgItem(IDC_SERVER_LIST, this);
  m_list.SetExtendedStyle(LVS_EX_FULLROWSELECT);
  m_icons.Create(IDB_SERVER, iconWidth, 1, magenta);
  m_list.SetImageList(&m_icons, LVSIL_SMALL);
  m_list.SetEmptyText(CString(MAKEINTRESOURCE(IDS_NO_SERVERS)));
  for (const auto& [column, title] :
       {std::pair(accountName, IDS_ACCOUNT_NAME), {incomingServer, IDS_INCOMING_SERVER}}) {
    CString text;
    text.LoadString(title);
    m_list.InsertColumn(column, text);
  }
  return TRUE;
}

void CMailServersPage::Show(const CMail& mail) {
  m_servers = mail.GetServers();
  m_list.DeleteAllItems();
  for (int i = 0; i < m_servers.GetSize(); ++i) InsertRow(i);
  for (const int column : {accountName, incomingServer}) m_list.AutoSizeColumn(column);
  Select(0);
}

BOOL CMailServersPage::Take(CMail& mail) {
  mail.GetServers() = m_servers;
  return TRUE;
}

// ---- The list ----------------------------------------------------------------------------------

int CMailServersPage::GetSelected() const { return m_list.GetNextItem(-1, LVNI_SELECTED); }

void CMailServersPage::Select(int row) {
  constexpr UINT state = LVIS_SELECTED | LVIS_FOCUSED;
  if (row >= 0) m_list.SetItemState(row, state, state);
  Enable({IDC_EDIT_SERVER, IDC_REMOVE_SERVER}, GetSelected() >= 0);
}

void CMailServersPage::InsertRow(int row) {
  m_list.InsertItem(row, m_servers[row].GetAccountName(), 0);
  m_list.SetItemText(row, incomingServer, m_servers[row].GetIncomingServer());
}

void CMailServersPage::OnListChanged(NMHDR*, LRESULT*) {
  Enable({IDC_EDIT_SERVER, IDC_REMOVE_SERVER}, GetSelected() >= 0);
}

void CMailServersPage::OnListDoubleClick(NMHDR*, LRESULT*) { OnEditServer(); }

// ---- Accounts ----------------------------------------------------------------------------------

bool CMailServersPage::IsKnown(const CMailServer& server) const {
  return std::ranges::any_of(m_servers, [&server](const CMailServer& known) {
    return known.GetAccountName() == server.GetAccountName() &&
           known.GetIncomingServer() == server.GetIncomingServer() &&
           known.GetAccountPassword() == server.GetAccountPassword();
  });
}

int CMailServersPage::Ask(UINT textId, const CString& insert, UINT type) {
  CString text, title;
  AfxFormatString1(text, textId, insert);
  GetWindowText(title);
  return MessageBox(text, title, type);
}

void CMailServersPage::OnNewServer() {
  CMailServerDlg dialog(this);
  while (dialog.DoModal() == IDOK) {
    if (IsKnown(dialog.GetServer())) {
      MessageBeep(MB_ICONINFORMATION);
      Ask(IDS_SERVER_EXISTS, "", MB_OK | MB_ICONINFORMATION);
      continue;  // with what was entered
    }
    const int row = static_cast<int>(m_servers.Add(dialog.GetServer()));
    InsertRow(row);
    Select(row);
    SetModified();
    return;
  }
}

void CMailServersPage::OnEditServer() {
  const int row = GetSelected();
  if (row < 0) return;
  CMailServerDlg dialog(this, &m_servers[row]);
  if (dialog.DoModal() != IDOK) return;
  m_servers[row] = dialog.GetServer();
  m_list.DeleteItem(row);
  InsertRow(row);
  Select(row);
  SetModified();
}

void CMailServersPage::OnRemoveServer() {
  const int row = GetSelected();
  if (row < 0 ||
      Ask(IDS_DELETE_SERVER, m_servers[row].GetAccountName(), MB_YESNO | MB_ICONQUESTION) != IDYES)
    return;
  m_servers.RemoveAt(row);
  m_list.DeleteItem(row);
  Select(std::min(row, m_list.GetItemCount() - 1));
  SetModified();
}
