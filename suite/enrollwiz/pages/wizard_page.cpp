/*
 * Gives the wizard's pages their shared looks, help and checks on leaving. OnSetActive notes the
 * time, and both Next and Back refuse a click that follows too soon. Next then looks for entries
 * over their limit and, if there are none, calls the page's own ValidatePage. Either gives the id
 * of the wrong control, which gets the focus, or 0 to let the member go on.
 */
#include "suite/enrollwiz/pages/wizard_page.h"

#include "platform/kernel/windows1252.h"
#include "suite/skinframe/dialogs/page_fonts.h"

IMPLEMENT_DYNCREATE(CWizardPage, CETabPage)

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
  // Title and icon are optional: a page without them is left as it is.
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
  int control = FindTooLong(message);
  if (!control) control = ValidatePage(message);
  if (!control) return TRUE;
  if (!message.IsEmpty()) MessageBox(message, theApp.m_strTitle, MB_OK | MB_ICONINFORMATION);
  if (CWnd* const wrong = GetDlgItem(control)) GotoDlgCtrl(wrong);
  return FALSE;
}

BOOL CWizardPage::OnWizardBack() { return !isTooSoon(); }

void CWizardPage::SetWizardButtons(int keep) {
  CETabPage::SetWizardButtons(keep);
  // Makes the Enter key press Next.
  GetParent()->SendMessage(DM_SETDEFID, ID_WIZNEXT);
}

// Measures entries in Windows-1252 bytes and gives the first that is too long, or 0. Disabled and
// hidden fields are passed over, since the member couldn't correct them. The style is tested
// because IsWindowVisible would also depend on the parent windows.
int CWizardPage::FindTooLong(CString& message) const {
  for (const auto& [id, letters] : m_limits) {
    const CWnd* const field = GetDlgItem(id);
    if (!field->IsWindowEnabled() || !(field->GetStyle() & WS_VISIBLE)) continue;
    if (platform::toWindows1252(GetText(id).view()).size() <= static_cast<std::size_t>(letters))
      continue;
    message.Format(IDS_ENTRY_TOO_LONG, letters);
    return id;
  }
  return 0;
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
