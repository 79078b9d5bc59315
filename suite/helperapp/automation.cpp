#include "suite/helperapp/automation.h"

#include "suite/helperapp/launching.h"
#include "suite/helperapp/resource.h"
#include "suite/installdata/installdata.h"

namespace {
constexpr UINT commandAbout = 16;
CQvahelperDlg* mainDialog() { return dynamic_cast<CQvahelperDlg*>(AfxGetMainWnd()); }
}  // namespace

// ---- The object --------------------------------------------------------------------------------

CQvahelperDlgAutoProxy::CQvahelperDlgAutoProxy() {
  AfxOleLockApp();
  if (CQvahelperDlg* const dialog = mainDialog()) dialog->m_pAutoProxy = this;
}

CQvahelperDlgAutoProxy::~CQvahelperDlgAutoProxy() {
  CQvahelperDlg* const dialog = mainDialog();
  if (dialog && dialog->m_pAutoProxy == this) {
    dialog->m_pAutoProxy = nullptr;
    dialog->PostMessage(WM_CLOSE);  // the last client has gone
  }
  AfxOleUnlockApp();
}

HRESULT CQvahelperDlgAutoProxy::Initialize(BSTR, BSTR, SHORT* result) {
  if (!result) return E_POINTER;
  *result = 1;
  return S_OK;
}

HRESULT CQvahelperDlgAutoProxy::Open(BSTR address) {
  const CString text = CString(std::string_view(platform::bstrText(address))).MakeUpper();
  CString title;
  if (text.Find("CHECKMAIL") >= 0) CheckMail(GetApplicationTitle(title, nullptr));
  return S_OK;
}

// ---- The window --------------------------------------------------------------------------------

BEGIN_MESSAGE_MAP(CQvahelperDlg, CEDialog)
ON_WM_SYSCOMMAND()
ON_WM_CLOSE()
END_MESSAGE_MAP()

CQvahelperDlg::CQvahelperDlg() : CEDialog(IDD_HELPER), m_hIcon(AfxGetApp()->LoadIcon(IDI_HELPER)) {}

BOOL CQvahelperDlg::OnInitDialog() {
  CEDialog::OnInitDialog();
  CString about;
  CMenu* const menu = GetSystemMenu(FALSE);
  if (menu && about.LoadString(IDS_ABOUT)) {
    menu->AppendMenu(MF_SEPARATOR);
    menu->AppendMenu(MF_STRING, commandAbout, about);
  }
  SetIcon(m_hIcon, TRUE);
  SetIcon(m_hIcon, FALSE);
  return TRUE;
}

void CQvahelperDlg::OnSysCommand(UINT command, LPARAM lParam) {
  if ((command & 0xFFF0) == commandAbout)
    CEDialog(IDD_ABOUT, this).DoModal();
  else
    CEDialog::OnSysCommand(command, lParam);
}

BOOL CQvahelperDlg::CanExit() {
  if (m_pAutoProxy) ShowWindow(SW_HIDE);
  return !m_pAutoProxy;
}

void CQvahelperDlg::OnClose() {
  if (CanExit()) EndDialog(IDCANCEL);
}
void CQvahelperDlg::OnOK() {
  if (CanExit()) CEDialog::OnOK();
}
void CQvahelperDlg::OnCancel() {
  if (CanExit()) CEDialog::OnCancel();
}
