#include "suite/dialprefs/location_dialog.h"

#include "suite/basekit/basekit.h"
#include "suite/dialprefs/location_page.h"
#include "suite/dialprefs/resource.h"
#include "suite/installdata/setup_cfg.h"

BEGIN_MESSAGE_MAP(CLocationDialog, CEDialog)
ON_WM_TIMER()
ON_WM_DESTROY()
ON_COMMAND(IDHELP, &CLocationDialog::OnHelp)
END_MESSAGE_MAP()

CLocationDialog::CLocationDialog(UINT templateId, CWnd* parent) : CEDialog(templateId, parent) {
  m_strHelpFile = "QUORVANTA.HLP";
  m_nHelpID = templateId;
}

CLocationDialog::~CLocationDialog() = default;

void CLocationDialog::SetTitle(const char* title) { SetWindowText(title); }

void CLocationDialog::ShowOnlyPage(CLocationPage* page) {
  CString format, title;
  GetWindowText(format);
  title.Format(format, m_location.m_entry.m_strName.GetString());
  SetTitle(title);
  m_tabs.Init(this, IDC_FRAME, CETabCtrl::withoutTabs);
  page->SetLocation(&m_location, CLocationPage::inProperties);
  m_tabs.AddPage(page, "");
  m_tabs.ActivatePage(0);
}

CETabPage* CLocationDialog::GetActivePage() { return m_tabs.GetPage(m_tabs.GetSelTab()); }

void CLocationDialog::OnHelp() {
  CETabPage* const page = GetActivePage();
  if (page && page->GetHelpID()) m_nHelpID = static_cast<DWORD>(page->GetHelpID());
  CEDialog::OnHelp();
}

// ---- From page to page -------------------------------------------------------------------------

BOOL CLocationDialog::OnNext() {
  CETabPage* const page = GetActivePage();
  if (!page || !page->OnWizardNext()) return FALSE;
  if (m_tabs.ActivatePage(CETabCtrl::nextPage) != ERROR_NO_MORE_ITEMS) return TRUE;
  if (!page->OnKillActive(TRUE) || !OnFinish()) return FALSE;
  EndDialog(ID_WIZNEXT);
  return TRUE;
}

BOOL CLocationDialog::OnBack() {
  CETabPage* const page = GetActivePage();
  return page && page->OnWizardBack() && m_tabs.ActivatePage(CETabCtrl::previousPage) == 0;
}

BOOL CLocationDialog::OnFinish() { return TRUE; }

BOOL CLocationDialog::OnCommand(WPARAM wParam, LPARAM lParam) {
  if (m_narration.OnCommand(HWND(lParam))) return TRUE;
  switch (LOWORD(wParam)) {
    case ID_WIZNEXT:
      OnNext();
      return TRUE;
    case ID_WIZBACK:
      OnBack();
      return TRUE;
  }
  return CEDialog::OnCommand(wParam, lParam);
}

// ---- Clips -------------------------------------------------------------------------------------

void CLocationDialog::PlayMedia(const char* place, BOOL played) {
  CString script;
  GetModulePath(script);
  QvaPathAppend(script, "SETUP.CFG");
  CSetupCfg configuration;
  CMediaEntry entry;
  if (!*place || configuration.SetFile(script) != 0 ||
      configuration.GetMediaEntry(place, entry) != 0)
    return CloseMedia();
  if (m_strMediaPlace == place) return;
  m_strMediaPlace = place;
  m_narration.Init(this, IDC_WIZARD_PLAY_BAR, ID_WIZBACK);
  m_narration.Play(entry, played != 0);
}

void CLocationDialog::CloseMedia() {
  m_narration.Close();
  m_strMediaPlace.Empty();
}

void CLocationDialog::OnTimer(UINT_PTR timer) {
  if (timer == CNarration::timer)
    m_narration.OnTimer();
  else
    CEDialog::OnTimer(timer);
}

void CLocationDialog::OnDestroy() {
  CloseMedia();
  CEDialog::OnDestroy();
}
