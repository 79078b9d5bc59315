/*
 * Builds a tabbed dialog of three pages and passes its commands on to them. OnInitDialog settles
 * the first location before a page is activated, so that a page can ask GetFirstLocation for a
 * usable name. Apply visits the pages in tab order, and help goes by the page in front. OnDestroy
 * ends the tips and cleans up the tabs before the base class destroys its part.
 */
#include "suite/dialprefs/locations/manage_locations_dialog.h"

#include "suite/accessbook/location.h"
#include "suite/basekit/tips.h"
#include "suite/dialprefs/focus.h"
#include "suite/dialprefs/locations/dialup_page.h"
#include "suite/dialprefs/locations/event_log_page.h"
#include "suite/dialprefs/locations/locations_page.h"
#include "suite/dialprefs/resource.h"

BEGIN_MESSAGE_MAP(CManageLocationsDlg, CSettingsDlg)
ON_WM_DESTROY()
ON_BN_CLICKED(IDC_APPLY, &CManageLocationsDlg::Apply)
ON_COMMAND(IDHELP, &CManageLocationsDlg::OnHelp)
END_MESSAGE_MAP()

CManageLocationsDlg::CManageLocationsDlg(const char* location, CWnd* parent)
    : CSettingsDlg(IDD_MANAGE_LOCATIONS, parent), m_strLocation(location) {
  m_strHelpFile = "QUORVANTA.HLP";
  m_nHelpID = IDD_MANAGE_LOCATIONS;
}

BOOL CManageLocationsDlg::OnInitDialog() {
  CSettingsDlg::OnInitDialog();
  if (m_strLocation.IsEmpty()) m_strLocation = CLocation::GetDefault();
  m_tabs.Init(this, IDC_FRAME, CETabCtrl::tabsOnTop);
  const auto add = [this](CETabPage* page, UINT titleId) {
    CString title;
    title.LoadString(titleId);
    m_tabs.AddPage(page, title);
  };
  add(new CLocationsPage, IDS_HOW_TO_CONNECT);
  add(new CDialupPage, IDS_DIALUP);
  add(new CEventLogPage, IDS_EVENT_LOG);
  m_tabs.ShowHeader(SW_SHOW);
  m_tabs.ActivatePage(0);
  basekit::showTips(m_hWnd, "ManageLocations");
  EnableToolTips();
  return TRUE;
}

void CManageLocationsDlg::OnDestroy() {
  basekit::endTips(m_hWnd);
  m_tabs.CleanUp();
  CSettingsDlg::OnDestroy();
}

CETabPage* CManageLocationsDlg::GetActivePage() { return m_tabs.GetPage(m_tabs.GetSelTab()); }

void CManageLocationsDlg::SetPageTitle(const char* title) {
  CString caption;
  caption.Format(IDS_LOCATIONS_TITLE, "", title);
  SetWindowText(caption);
}

// Pages that were never shown have nothing to save.
void CManageLocationsDlg::Apply() {
  // A page that answers FALSE ends the loop at once: pages before it have been applied, later ones
  // have not, and the dialog still counts as modified.
  for (int index = 0; index < m_tabs.GetSize(); ++index) {
    CETabPage* const page = m_tabs.GetPage(index);
    if (page->GetSafeHwnd() && !page->OnApply()) return;
  }
  SetModified(FALSE);
  leaveDisabledControl(*this);
  m_bApplied = TRUE;
}

void CManageLocationsDlg::OnHelp() {
  // Looked up on every call, since the tab may have changed since the last one.
  if (CETabPage* const page = GetActivePage()) m_nHelpID = static_cast<DWORD>(page->GetHelpID());
  CSettingsDlg::OnHelp();
}
