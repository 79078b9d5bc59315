/*
 * Asks for a password in a modal dialog and lets other code on the same thread take the question
 * back. While DoModal runs its message loop, openQuestion points to the dialog; a
 * CNoPasswordQuestions created in that time ends it with IDCANCEL, and the waiting askForPassword
 * returns false.
 */
#include "suite/postview/transfer/password_dialog.h"

#include "suite/postview/resource.h"
#include "suite/postview/widgets/app_message_box.h"

BEGIN_MESSAGE_MAP(CPasswordFailureDlg, CEDialog)
ON_EN_CHANGE(IDC_PASSWORD, &CPasswordFailureDlg::OnPasswordChanged)
END_MESSAGE_MAP()

CPasswordFailureDlg::CPasswordFailureDlg(const CString& userName, const CString& serverName,
                                         CWnd* parent)
    : CEDialog(IDD_PASSWORD, parent), m_strUserName(userName), m_strServerName(serverName) {
  m_strHelpFile = "MAILBOX.HLP";
  m_nHelpID = IDD_PASSWORD;
}

BOOL CPasswordFailureDlg::OnInitDialog() {
  CEDialog::OnInitDialog();
  CString prompt;
  prompt.Format(LoadResourceString(IDS_ENTER_PASSWORD), m_strUserName, m_strServerName);
  SetDlgItemText(IDC_PASSWORD_PROMPT, prompt);
  // Run once by hand, so that OK matches the field before the first edit.
  OnPasswordChanged();
  GetDlgItem(IDC_PASSWORD)->SetFocus();
  // FALSE keeps the focus set above; after TRUE Windows would choose the control.
  return FALSE;
}

void CPasswordFailureDlg::OnPasswordChanged() {
  GetDlgItem(IDOK)->EnableWindow(GetDlgItem(IDC_PASSWORD)->GetWindowTextLength() > 0);
}

void CPasswordFailureDlg::OnOK() {
  GetDlgItemText(IDC_PASSWORD, m_strPassword);
  EndDialog(IDOK);
}

// --- For transfers; all on the thread of the windows ---

static int refusals = 0;
static CPasswordFailureDlg* openQuestion = nullptr;

bool askForPassword(const CString& userName, const CString& serverName, CString& password) {
  // refusals is a count, so CNoPasswordQuestions objects may overlap; questions are possible again
  // when the last one is gone.
  if (refusals > 0 || openQuestion) return false;
  CPasswordFailureDlg dialog(userName, serverName, AfxGetMainWnd());
  openQuestion = &dialog;
  const INT_PTR answer = dialog.DoModal();
  openQuestion = nullptr;
  if (answer == IDOK) password = dialog.GetPassword();
  return answer == IDOK;
}

bool isAskingForPassword() { return openQuestion != nullptr; }

CNoPasswordQuestions::CNoPasswordQuestions() {
  ++refusals;
  // openQuestion is set before DoModal creates the window, hence the check of the handle.
  if (openQuestion && openQuestion->m_hWnd) openQuestion->EndDialog(IDCANCEL);
}
CNoPasswordQuestions::~CNoPasswordQuestions() { --refusals; }
