#include "suite/webprefs/general_page.h"

#include "suite/basekit/basekit.h"
#include "suite/profilestore/profile.h"

BEGIN_MESSAGE_MAP(CBrowserGeneralPage, CBrowserPage)
ON_WM_DESTROY()
ON_CBN_SELCHANGE(IDC_CLIENT, &CBrowserGeneralPage::UpdateControls)
ON_BN_CLICKED(IDC_SHOW_TOOLBAR, &CBrowserGeneralPage::UpdateControls)
ON_BN_CLICKED(IDC_BROWSE_CLIENT, &CBrowserGeneralPage::OnBrowseClient)
ON_BN_CLICKED(IDC_RESTORE_DEFAULTS, &CBrowserGeneralPage::OnRestoreDefaults)
END_MESSAGE_MAP()

namespace {

constexpr char otherBrowser[] = "* Other Browser";
constexpr char currentDefault[] = "Current Default Browser";

constexpr TickBox<CBrowser> boxes[] = {
    {IDC_LAUNCH, &CBrowser::GetLaunchDefBrowser, &CBrowser::SetLaunchDefBrowser},
    {IDC_CHECK_DEFAULT, &CBrowser::GetCheckDefaultBrowser, &CBrowser::SetCheckDefaultBrowser},
    {IDC_SHOW_TOOLBAR, &CBrowser::GetShowToolbar, &CBrowser::SetShowToolbar},
    {IDC_TOOLBAR_TEXT, &CBrowser::GetShowToolbarText, &CBrowser::SetShowToolbarText},
    {IDC_SHOW_PICTURES, &CBrowser::GetShowPictures, &CBrowser::SetShowPictures},
    {IDC_PLAY_SOUNDS, &CBrowser::GetPlaySounds, &CBrowser::SetPlaySounds},
    {IDC_RESTRICT, &CBrowser::GetRestrictBrowse, &CBrowser::SetRestrictBrowse},
};

struct KnownBrowser {
  const char* name;
  const char* file;
};
constexpr KnownBrowser knownBrowsers[] = {{"Quorvanta Browser", "BROWSER.EXE"},
                                          {"Internet Explorer", "IEXPLORE.EXE"},
                                          {"Netscape", "NETSCAPE.EXE"}};

CString programOf(const KnownBrowser& browser) {
  if (&browser != knownBrowsers) return GetAppPath(browser.file);
  CString own = GetInstallDir();  // it isn't registered before it has run
  QvaPathAppend(own, browser.file);
  return own;
}

// Empty when it is none of the known ones.
CString programOfDefault() {
  const char* const name = CBrowser::GetDefaultBrowserName();
  for (const KnownBrowser& known : knownBrowsers)
    if (name && CString(name) == known.name) return programOf(known);
  return CString();
}

}  // namespace

BOOL CBrowserGeneralPage::OnInitDialog() {
  CBrowserPage::OnInitDialog();
  m_browsers.Attach(*GetDlgItem(IDC_CLIENT));
  for (const KnownBrowser& known : knownBrowsers) m_browsers.Add(known.name, programOf(known));
  m_browsers.AddAlways(currentDefault, programOfDefault());
  m_browsers.AddAlways(otherBrowser);
  for (const char* const size : {"Small", "Medium", "Large"})
    SendDlgItemMessage(IDC_FONT_SIZE, CB_ADDSTRING, 0, reinterpret_cast<LPARAM>(size));
  basekit::showTips(m_hWnd, "BrowserSettings");
  return TRUE;
}

void CBrowserGeneralPage::OnDestroy() {
  basekit::endTips(m_hWnd);
  CBrowserPage::OnDestroy();
}

void CBrowserGeneralPage::Show(const CBrowser& browser) {
  m_browsers.Select(browser.GetClient(TRUE));
  SetDlgItemText(IDC_OTHER_CLIENT, browser.GetOtherClientPath());
  ShowValues(browser, boxes);
  const CBrowser::FontSize size = browser.GetFontSize();
  const bool known = size >= CBrowser::fontSmall && size <= CBrowser::fontLarge;
  SendDlgItemMessage(IDC_FONT_SIZE, CB_SETCURSEL, (known ? size : CBrowser::fontMedium) - 1);
  UpdateControls();
}

void CBrowserGeneralPage::UpdateControls() {
  const CString selected = m_browsers.GetSelected();
  CBrowser chosen;
  chosen.SetClient(selected);
  const bool suite = chosen.IsQuorvantaClientUsed();
  m_pTabs->EnableTab(1, suite);
  Enable({IDC_FONT_SIZE, IDC_SHOW_PICTURES, IDC_CHECK_DEFAULT, IDC_PLAY_SOUNDS, IDC_SHOW_TOOLBAR},
         suite);
  Enable({IDC_TOOLBAR_TEXT}, suite && IsDlgButtonChecked(IDC_SHOW_TOOLBAR));
  Enable({IDC_RESTRICT}, suite && mayChangeRestriction(IsDlgButtonChecked(IDC_RESTRICT) != 0));
  const int command = selected == otherBrowser ? SW_SHOW : SW_HIDE;
  for (const int id : {IDC_OTHER_CLIENT_LABEL, IDC_OTHER_CLIENT, IDC_BROWSE_CLIENT})
    GetDlgItem(id)->ShowWindow(command);
  Enable({IDC_CLIENT, IDC_OTHER_CLIENT, IDC_BROWSE_CLIENT}, HasAccessRights(TRUE));
}

void CBrowserGeneralPage::OnBrowseClient() {
  browseForProgram(*this, IDC_OTHER_CLIENT, IDS_PROGRAM_FILES);
}

void CBrowserGeneralPage::OnRestoreDefaults() {
  CBrowser defaults;
  defaults.SetOtherClientPath(GetText(IDC_OTHER_CLIENT));
  ShowInstead(defaults);
}

BOOL CBrowserGeneralPage::Take(CBrowser& browser) {
  const CString selected = m_browsers.GetSelected();
  if (selected == otherBrowser && !namesProgram(*this, IDC_OTHER_CLIENT)) {
    ShowWarning(IDS_NO_CLIENT, IDC_OTHER_CLIENT);
    return FALSE;
  }
  browser.SetClient(selected);
  browser.SetOtherClientPath(GetText(IDC_OTHER_CLIENT));
  TakeValues(browser, boxes);
  browser.SetFontSize(static_cast<CBrowser::FontSize>(
      SendDlgItemMessage(IDC_FONT_SIZE, CB_GETCURSEL) + CBrowser::fontSmall));
  return TRUE;
}
