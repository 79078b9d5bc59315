#include "suite/enrollwiz/pages/access_info_page.h"

#include "platform/shell/help.h"
#include "suite/basekit/basekit.h"
#include "suite/enrollwiz/account/domains.h"
#include "suite/enrollwiz/account/service_urls.h"
#include "suite/provider/provider.h"

IMPLEMENT_DYNCREATE(CAccessInfoPage, CWizardPage)

BEGIN_MESSAGE_MAP(CAccessInfoPage, CNewAddressPage)
ON_WM_RBUTTONDBLCLK()
ON_WM_CONTEXTMENU()
END_MESSAGE_MAP()

namespace {
constexpr int longestDomain = 50;
constexpr int bypassBias = 8;
}  // namespace

BOOL CAccessInfoPage::OnInitDialog() {
  CWizardPage::OnInitDialog();
  m_bRetrieves = theApp.IsAction(IDS_RETRIEVE_ORDER);
  fillDomains(*this, IDC_DOMAIN, m_bRetrieves);
  LimitText(IDC_DOMAIN, longestDomain);
  SetText(IDC_DESCRIPTION, m_bRetrieves ? IDS_EXISTING_ACCOUNT : IDS_NEW_ACCOUNT);
  if (m_bRetrieves) {
    GetEdit(IDC_USER_NAME).ModifyStyle(ES_LOWERCASE, 0);
    GetEdit(IDC_PASSWORD).SetPasswordChar('*');
  }
  for (const int id : {IDC_USER_NAME_LABEL, IDC_PASSWORD_LABEL})
    GetDlgItem(id)->SetFont(&GetBoldFont());
  if (theApp.GetConfiguration().GetRegistrationBias() & bypassBias) theApp.m_bBypassDialing = TRUE;
  ShowProfile();
  return TRUE;
}

void CAccessInfoPage::ShowProfile() {
  SetDlgItemText(IDC_USER_NAME, Profile().GetSTR(CProfile::PrimEmailID));
  setDomain(*this, IDC_DOMAIN, Profile().GetSTR(CProfile::Domain));
  SetDlgItemText(IDC_PASSWORD, Profile().GetSTR(CProfile::PW2, TRUE));
  UpdatePreview();
}

// Only the provider's own domains have these addresses.
void CAccessInfoPage::UpdatePreview() {
  Show({IDC_EMAIL_PREVIEW, IDC_HOMEPAGE_PREVIEW}, GetText(IDC_DOMAIN).Find(provider::domain) >= 0);
  CNewAddressPage::UpdatePreview();
}

int CAccessInfoPage::FindGap(CString& message) {
  CString whyNot;
  const int gap = GetTrimmed(IDC_USER_NAME).IsEmpty()             ? IDC_USER_NAME
                  : CheckDomain(GetText(IDC_DOMAIN), whyNot) != 0 ? IDC_DOMAIN
                  : GetTrimmed(IDC_PASSWORD).IsEmpty()            ? IDC_PASSWORD
                                                                  : 0;
  if (gap) return Refuse(message, IDS_ACCESS_INFO_INVALID, gap);
  for (const int id : {IDC_USER_NAME, IDC_PASSWORD})
    if (!isKnownToProvider(GetText(id), message)) return id;
  return 0;
}

int CAccessInfoPage::FindFault(CString& message) {
  if (IsValidUsername(GetText(IDC_USER_NAME), message) != 0) return IDC_USER_NAME;
  if (CheckDomain(GetText(IDC_DOMAIN), message) != 0) return IDC_DOMAIN;
  return IsValidPassword(GetText(IDC_PASSWORD), message) != 0 ? IDC_PASSWORD : 0;
}

int CAccessInfoPage::ValidatePage(CString& message) {
  if (const int wrong = m_bRetrieves ? FindGap(message) : FindFault(message)) return wrong;
  CProfile& profile = Profile();
  profile.SetSTR(CProfile::PrimEmailID, GetText(IDC_USER_NAME));
  profile.SetSTR(CProfile::Domain, GetText(IDC_DOMAIN));
  profile.SetSTR(CProfile::PW2, GetText(IDC_PASSWORD), TRUE);
  FillServiceUrls(profile);
  profile.SerializeEx(0);
  return 0;
}

// For those who try the wizard out; with Ctrl nothing is called and all pages show.
void CAccessInfoPage::OnRButtonDblClk(UINT flags, CPoint) {
  if (!m_bRetrieves) return;
  if (theApp.m_bBypassDialing) {
    theApp.m_bBypassDialing = theApp.m_bDemo = FALSE;
    MessageBeep(MB_ICONINFORMATION);
    return;
  }
  const bool isDemo = flags & MK_CONTROL;
  if (tellUser(this, isDemo ? IDS_DEMO_MODE : IDS_BYPASS_DIALING, MB_YESNO | MB_ICONQUESTION) !=
      IDYES)
    return;
  theApp.m_bBypassDialing = TRUE;
  theApp.m_bDemo = isDemo;
}

void CAccessInfoPage::OnContextMenu(CWnd* control, CPoint point) {
  const int id = control ? control->GetDlgCtrlID() : 0;
  if (id != IDC_PASSWORD_LABEL && id != IDC_PASSWORD) {
    // A second click may make it a double click, which means something else.
    if (control == this) {
      const DWORD start = GetTickCount();
      while (GetTickCount() - start < GetDoubleClickTime() * 3 / 4) {
        MSG click;
        if (PeekMessage(&click, m_hWnd, WM_RBUTTONDBLCLK, WM_RBUTTONDBLCLK, PM_NOREMOVE)) return;
        SleepAndDispatch(10);
      }
    }
    return CWizardPage::OnContextMenu(control, point);
  }
  const bool isExisting = m_bRetrieves || theApp.IsAction(IDS_UPDATE_ORDER);
  ::WinHelp(m_hWnd, m_strHelpFile, HELP_CONTEXTPOPUP,
            GetCtrlHelpId(isExisting ? IDC_CURRENT_PASSWORD : IDC_PASSWORD));
}
