#include "suite/postprefs/server_dialog.h"

#include "suite/postprefs/resource.h"

BEGIN_MESSAGE_MAP(CMailServerDlg, CEDialog)
ON_EN_CHANGE(IDC_SERVER_ACCOUNT, &CMailServerDlg::OnFieldChanged)
ON_EN_CHANGE(IDC_SERVER_PASSWORD, &CMailServerDlg::OnFieldChanged)
ON_EN_CHANGE(IDC_SERVER_ADDRESS, &CMailServerDlg::OnFieldChanged)
ON_EN_CHANGE(IDC_SERVER_IN, &CMailServerDlg::OnFieldChanged)
ON_EN_CHANGE(IDC_SERVER_IN_PORT, &CMailServerDlg::OnFieldChanged)
ON_EN_CHANGE(IDC_SERVER_OUT, &CMailServerDlg::OnFieldChanged)
ON_EN_CHANGE(IDC_SERVER_OUT_PORT, &CMailServerDlg::OnFieldChanged)
ON_BN_CLICKED(IDC_SERVER_LEAVE, &CMailServerDlg::OnFieldChanged)
END_MESSAGE_MAP()

namespace {

struct Field {
  int id;
  CString (CMailServer::*get)() const;
  void (CMailServer::*set)(const char*);
};
constexpr Field fields[] = {
    {IDC_SERVER_ACCOUNT, &CMailServer::GetAccountName, &CMailServer::SetAccountName},
    {IDC_SERVER_PASSWORD, &CMailServer::GetAccountPassword, &CMailServer::SetAccountPassword},
    {IDC_SERVER_ADDRESS, &CMailServer::GetEmailAddress, &CMailServer::SetEmailAddress},
    {IDC_SERVER_IN, &CMailServer::GetIncomingServer, &CMailServer::SetIncomingServer},
    {IDC_SERVER_OUT, &CMailServer::GetOutgoingServer, &CMailServer::SetOutgoingServer},
};

CMailServer emptyServer() {
  CMailServer server;
  server.SetIncomingServer("");
  server.SetOutgoingServer("");
  return server;
}

}  // namespace

CMailServerDlg::CMailServerDlg(CWnd* parent, const CMailServer* server)
    : CEDialog(IDD_SERVER, parent),
      m_bNew(!server),
      m_server(server ? *server : emptyServer()),
      m_nInPort(static_cast<int>(m_server.GetPortNumber())),
      m_nOutPort(static_cast<int>(m_server.GetSMTPPortNumber())) {
  m_strTitle.LoadString(m_bNew ? IDS_NEW_SERVER : IDS_EDIT_SERVER);
  m_strHelpFile = "QUORVANTA.HLP";
  m_nHelpID = m_bNew ? TOPIC_NEW_SERVER : TOPIC_EDIT_SERVER;
}

BOOL CMailServerDlg::OnInitDialog() {
  CEDialog::OnInitDialog();
  SetWindowText(m_strTitle);
  for (const Field& field : fields) SetDlgItemText(field.id, (m_server.*field.get)());
  CheckDlgButton(IDC_SERVER_LEAVE, m_server.GetLeaveMessagesOnServer() != 0);
  m_bChanged = FALSE;
  GetDlgItem(IDOK)->EnableWindow(IsComplete());
  return TRUE;
}

void CMailServerDlg::DoDataExchange(CDataExchange* exchange) {
  CEDialog::DoDataExchange(exchange);
  DDX_Text(exchange, IDC_SERVER_IN_PORT, m_nInPort);
  DDV_MinMaxInt(exchange, m_nInPort, 1, largestPort);
  DDX_Text(exchange, IDC_SERVER_OUT_PORT, m_nOutPort);
  DDV_MinMaxInt(exchange, m_nOutPort, 1, largestPort);
}

BOOL CMailServerDlg::IsComplete() const {
  return std::ranges::all_of(fields, [this](const Field& field) {
    CString text;
    GetDlgItemText(field.id, text);
    return !text.Trim().IsEmpty();
  });
}

void CMailServerDlg::OnFieldChanged() {
  m_bChanged = TRUE;
  GetDlgItem(IDOK)->EnableWindow(IsComplete());
}

void CMailServerDlg::OnOK() {
  if (!m_bNew && !m_bChanged) return CEDialog::OnCancel();
  if (!UpdateData(TRUE)) return;
  for (const Field& field : fields) {
    CString text;
    GetDlgItemText(field.id, text);
    if (field.id != IDC_SERVER_PASSWORD) text.Trim();
    (m_server.*field.set)(text);
  }
  m_server.SetPortNumber(static_cast<DWORD>(m_nInPort));
  m_server.SetSMTPPortNumber(static_cast<DWORD>(m_nOutPort));
  m_server.SetLeaveMessagesOnServer(IsDlgButtonChecked(IDC_SERVER_LEAVE) != 0);
  EndDialog(IDOK);
}
