/*
 * Shows a profile's theme with a preview, and ties check boxes to profile flags. The profile
 * stores a theme's file while the list box holds names; m_themes joins the two, so it has to be
 * filled before Show or Take looks anything up. Show ends in OnThemeChosen, which loads the
 * preview, and Take goes the other way and also switches the running program when the theme
 * differs.
 */
#include "suite/dialprefs/profiles/miscellaneous_page.h"

#include "suite/basekit/basekit.h"

BEGIN_MESSAGE_MAP(CMiscellaneousPage, CAccountPage)
ON_CBN_SELCHANGE(IDC_THEMES, &CMiscellaneousPage::OnThemeChosen)
ON_BN_CLICKED(IDC_RESTORE_DEFAULTS, &CMiscellaneousPage::OnRestoreDefaults)
END_MESSAGE_MAP()

namespace {

// Show and Take both walk the table of these, so a further check box needs just one more row.
struct Switch {
  int id;
  CProfile::ProfileBoolEnum value;
};
constexpr Switch switches[] = {{IDC_TIP_OF_DAY, CProfile::StartupTips},
                               {IDC_HINTS, CProfile::FirsttimeTips},
                               {IDC_TOOL_TIPS, CProfile::ShowTooltips},
                               {IDC_DEVICE_PROMPT, CProfile::PromptBeforeUsingActiveDevice}};

}  // namespace

BOOL CMiscellaneousPage::OnInitDialog() {
  CAccountPage::OnInitDialog();
  SetIcon(AfxGetApp()->LoadIcon(IDI_SETUP_WIZARD), FALSE);
  m_preview.SubclassDlgItem(IDC_FRAME, this);
  m_themes = dialprefs::installedThemes();
  for (const dialprefs::Theme& theme : m_themes) GetList().AddString(theme.name);
  // The theme is shown here, not chosen.
  Enable({IDC_THEMES_GROUP, IDC_THEMES_LABEL, IDC_THEMES}, false);
  // Another firm's library shows the hints.
  if (!LoadOHLibraryEx("tipshow.dll")) GetDlgItem(IDC_HINTS)->ShowWindow(SW_HIDE);
  EnableToolTips();
  return TRUE;
}

const dialprefs::Theme* CMiscellaneousPage::GetChosen() {
  const int selected = GetList().GetCurSel();
  if (selected < 0) return nullptr;
  CString name;
  GetList().GetLBText(selected, name);
  // Looked up by name, because a row's number is no index into m_themes once the box sorts its
  // entries.
  const auto theme = std::ranges::find(m_themes, name, &dialprefs::Theme::name);
  return theme == m_themes.end() ? nullptr : &*theme;
}

void CMiscellaneousPage::Show(const CProfile& profile) {
  const CString file = profile.GetSTR(CProfile::Theme);
  // A theme that isn't installed clears the selection. GetChosen then returns null, and Take
  // leaves the stored theme alone.
  const auto theme = std::ranges::find_if(
      m_themes, [&](const dialprefs::Theme& each) { return each.file.CompareNoCase(file) == 0; });
  GetList().SetCurSel(theme == m_themes.end() ? -1 : GetList().FindStringExact(-1, theme->name));
  for (const Switch& each : switches) CheckDlgButton(each.id, profile.GetBOOL(each.value) != 0);
  OnThemeChosen();
}

void CMiscellaneousPage::OnThemeChosen() {
  const dialprefs::Theme* const theme = GetChosen();
  if (!theme || theme->name == m_strShown) return;
  m_strShown = theme->name;
  SetDlgItemText(IDC_FRAME, theme->name);
  CString file = theme->file;
  m_preview.Reload(file);
}

void CMiscellaneousPage::OnRestoreDefaults() {
  CProfile defaults;
  ShowInstead(defaults);
}

BOOL CMiscellaneousPage::OnKillActive(BOOL) {
  // The page can be left whatever OnApply returns.
  if (m_bInitialized) OnApply();
  return TRUE;
}

BOOL CMiscellaneousPage::Take(CProfile& profile) {
  for (const Switch& each : switches) profile.SetBOOL(each.value, IsDlgButtonChecked(each.id) != 0);
  const dialprefs::Theme* const theme = GetChosen();
  if (theme && theme->file.CompareNoCase(profile.GetSTR(CProfile::Theme)) != 0) {
    profile.SetSTR(CProfile::Theme, theme->file);
    UseTheme(theme->file);
  }
  return TRUE;
}

void CMiscellaneousPage::UseTheme(const CString& file) {
  // The theme in use is noted before the switch, as the way back when the new one can't be loaded.
  CString theme = file, before = GetCurrentTheme();
  SetCurrentTheme(theme);
  // Programs that start later need one that works.
  if (!InitGuiData(GetCurrentTheme(), themeSwitch, TRUE)) SetCurrentTheme(before);
  // Sent after the fallback, so the dialog refreshes with the theme that is finally set.
  GetSettingsDlg()->SendMessage(WM_REFRESHTHEME);
}
