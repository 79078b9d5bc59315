/*
 * Lets other programs drive the helper through COM and ties the life of its dialog to theirs. A
 * script asks GetIDsOfNames for a number and hands it to Invoke, which checks the arguments and
 * calls Initialize or Open; Open leads on to CheckMail. The dialog's m_pAutoProxy is the shared
 * state: the object sets it when made and clears it when destroyed, and while it is set the dialog
 * hides instead of ending.
 */
#include "suite/helperapp/automation.h"

#include "suite/helperapp/launching.h"
#include "suite/helperapp/resource.h"
#include "suite/installdata/installdata.h"

namespace {
constexpr UINT commandAbout = 16;

struct Method {
  const char* name;
  UINT texts;  // that it takes
};
// A method's place here gives its number, and Invoke picks the call by that number, so the order
// must stay in step with it.
constexpr Method methods[] = {{"Initialize", 2}, {"Open", 1}};  // their numbers begin with 1

// Null while there is no main window or when it is of another class, so callers have to test it.
CQvahelperDlg* mainDialog() { return dynamic_cast<CQvahelperDlg*>(AfxGetMainWnd()); }
}  // namespace

// ---- The object --------------------------------------------------------------------------------

CQvahelperDlgAutoProxy::CQvahelperDlgAutoProxy() {
  // Keeps the application running as long as this object exists; the destructor gives the lock
  // back.
  AfxOleLockApp();
  if (CQvahelperDlg* const dialog = mainDialog()) dialog->m_pAutoProxy = this;
}

CQvahelperDlgAutoProxy::~CQvahelperDlgAutoProxy() {
  CQvahelperDlg* const dialog = mainDialog();
  if (dialog && dialog->m_pAutoProxy == this) {
    // Must be cleared before WM_CLOSE is handled, or CanExit would still see a client and merely
    // hide the window.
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
  // An address without the word does nothing. The caller gets S_OK either way, even if no mail
  // program could be started.
  if (text.Find("CHECKMAIL") >= 0) CheckMail(GetApplicationTitle(title, nullptr));
  return S_OK;
}

HRESULT CQvahelperDlgAutoProxy::GetIDsOfNames(REFIID, LPOLESTR* names, UINT count, LCID,
                                              DISPID* ids) {
  // Takes one name per call, so names of arguments can't be looked up.
  if (!names || !ids || count != 1) return E_INVALIDARG;
  const CString name(CComBSTR(*names).text().c_str());
  const auto found = std::find_if(std::begin(methods), std::end(methods), [&](const Method& each) {
    return name.CompareNoCase(each.name) == 0;
  });
  *ids = found == std::end(methods) ? DISPID_UNKNOWN : DISPID(found - methods) + 1;
  return found == std::end(methods) ? DISP_E_UNKNOWNNAME : S_OK;
}

// Arguments must be real BSTRs, as nothing is converted. On a mismatch badArgument receives the
// index in rgvarg.
HRESULT CQvahelperDlgAutoProxy::Invoke(DISPID method, REFIID, LCID, WORD flags, DISPPARAMS* given,
                                       VARIANT* result, EXCEPINFO*, UINT* badArgument) {
  if (method < 1 || method > DISPID(std::size(methods)) || !(flags & DISPATCH_METHOD))
    return DISP_E_MEMBERNOTFOUND;
  const UINT texts = methods[method - 1].texts;
  if (!given || given->cArgs != texts) return DISP_E_BADPARAMCOUNT;
  for (UINT i = 0; i < texts; ++i) {
    if (given->rgvarg[i].vt == VT_BSTR) continue;
    if (badArgument) *badArgument = i;
    return DISP_E_TYPEMISMATCH;
  }
  if (method == 2) return Open(given->rgvarg[0].bstrVal);
  VARIANT answer;
  answer.vt = VT_I2;
  // Automation passes arguments last to first, so the first text is in rgvarg[1] and the second in
  // rgvarg[0].
  const HRESULT done = Initialize(given->rgvarg[1].bstrVal, given->rgvarg[0].bstrVal, &answer.iVal);
  if (result) *result = answer;
  return done;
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
  // Windows uses the low four bits of a system command itself, so they are masked off; 16 has none
  // of them set and survives the mask.
  if ((command & 0xFFF0) == commandAbout)
    CEDialog(IDD_ABOUT, this).DoModal();
  else
    CEDialog::OnSysCommand(command, lParam);
}

bool CQvahelperDlg::CanExit() {
  // A client still holds the object: the window disappears, but the dialog goes on until the
  // destructor posts WM_CLOSE.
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
