#include "suite/enrollwiz/pages/wizard_page.h"

#include "platform/kernel/characters.h"
#include "suite/skinframe/dialogs/page_fonts.h"

IMPLEMENT_DYNCREATE(CWizardPage, CETabPage)

BEGIN_MESSAGE_MAP(CWizardPage, CETabPage)
ON_EN_CHANGE(IDC_PASSWORD, &CWizardPage::OnPasswordChanged)
END_MESSAGE_MAP()

namespace {

// When a page was activated last.
DWORD activationTime = 0;
constexpr DWORD shortestStay = 500;  // milliseconds

// Right across the counter's return to 0.
bool isTooSoon() { return GetTickCount() - activationTime <= shortestStay; }

}  // namespace

CWizardPage::CWizardPage(UINT templateId) : CETabPage(templateId) {
  m_strHelpFile = "QUORVANTA.HLP";
  m_nHelpID = static_cast<int>(templateId);
}

BOOL CWizardPage::OnInitDialog() {
  CETabPage::OnInitDialog();
  if (CWnd* const title = GetDlgItem(IDC_TITLE)) title->SetFont(&PageFonts::Of(*this).title);
  if (CWnd* const icon = GetDlgItem(IDI_PAGE))
    static_cast<CStatic*>(icon)->SetIcon(theApp.LoadIcon(IDI_PAGE));
  EnableToolTips();
  return TRUE;
}

CFont& CWizardPage::GetBoldFont() { return PageFonts::Of(*this).bold; }

BOOL CWizardPage::OnSetActive(void*) {
  activationTime = GetTickCount();
  return TRUE;
}

int CWizardPage::ValidatePage(CString&) { return 0; }

BOOL CWizardPage::OnWizardNext() {
  if (isTooSoon()) return FALSE;
  CString message;
  const int control = ValidatePage(message);
  if (!control) return TRUE;
  if (!message.IsEmpty()) MessageBox(message, theApp.m_strTitle, MB_OK | MB_ICONINFORMATION);
  if (CWnd* const wrong = GetDlgItem(control)) GotoDlgCtrl(wrong);
  return FALSE;
}

BOOL CWizardPage::OnWizardBack() { return !isTooSoon(); }

void CWizardPage::SetWizardButtons(int keep) {
  CETabPage::SetWizardButtons(keep);
  GetParent()->SendMessage(DM_SETDEFID, ID_WIZNEXT);
}

void CWizardPage::LimitPassword() {
  m_bLimitsPassword = true;
  OnPasswordChanged();
}

// The limit counts bytes, and the last letters of "Müller12" would be cut off unseen.
void CWizardPage::OnPasswordChanged() {
  if (!m_bLimitsPassword) return;
  constexpr int longestPassword = 8, longestLetter = 3;
  const CString password = GetText(IDC_PASSWORD);
  int lettersLeft = longestPassword;
  for (std::size_t place = 0; place < password.view().size() && lettersLeft > 0; --lettersLeft)
    place = platform::nextCharacter(password.view(), place);
  LimitText(IDC_PASSWORD, password.GetLength() + lettersLeft * longestLetter);
}

CString CWizardPage::GetText(int id) const {
  CString text;
  GetDlgItemText(id, text);
  return text;
}

void CWizardPage::Enable(std::initializer_list<int> controls, bool enable) {
  for (const int id : controls) GetDlgItem(id)->EnableWindow(enable);
}

void CWizardPage::Show(std::initializer_list<int> controls, bool show) {
  for (const int id : controls) GetDlgItem(id)->ShowWindow(show ? SW_SHOW : SW_HIDE);
}
