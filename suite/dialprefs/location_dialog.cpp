#include "suite/dialprefs/location_dialog.h"

#include "suite/basekit/basekit.h"
#include "suite/dialprefs/resource.h"
#include "suite/installdata/setup_cfg.h"

BEGIN_MESSAGE_MAP(CLocationDialog, CEDialog)
ON_WM_TIMER()
ON_WM_DESTROY()
ON_COMMAND(IDHELP, &CLocationDialog::OnHelp)
END_MESSAGE_MAP()

namespace {
constexpr UINT_PTR playTimer = 100;
constexpr UINT playDelay = 1500;  // milliseconds, until the page has been seen
}  // namespace

CLocationDialog::CLocationDialog(UINT templateId, CWnd* parent) : CEDialog(templateId, parent) {
  m_strHelpFile = "QUORVANTA.HLP";
  m_nHelpID = templateId;
}

CLocationDialog::~CLocationDialog() = default;

void CLocationDialog::SetTitle(const char* title) { SetWindowText(title); }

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
  const HWND sender(lParam);
  if (sender && (sender == m_hwndPlay || sender == m_hwndStop)) {
    SetAutoPlay(sender == m_hwndPlay);  // from now on
    return TRUE;
  }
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
  KillTimer(playTimer);
  if (!m_pMedia) m_pMedia = std::make_unique<CMedia>();
  m_pMedia->MediaStop();
  _MEDIASTRUCT clip{};
  clip.hwndOwner = m_hWnd;
  if (const CWnd* const back = GetDlgItem(ID_WIZBACK)) clip.hwndTabOrder = *back;
  clip.dwPlaceholderId = IDC_WIZARD_PLAY_BAR;
  clip.dwFlags = mediaNeedsSound;
  CString(entry.GetFile()).view().copy(clip.szPath, sizeof clip.szPath - 1);
  if (m_pMedia->MediaOpen(&clip) < 0) return CloseMedia();
  m_hwndPlay = clip.hwndPlay;
  m_hwndStop = clip.hwndStop;
  if (GetAutoPlay() && !played) SetTimer(playTimer, playDelay, nullptr);
}

void CLocationDialog::CloseMedia() {
  if (m_pMedia) m_pMedia->MediaClose();
  m_hwndPlay = m_hwndStop = HWND();
  m_strMediaPlace.Empty();
}

void CLocationDialog::OnTimer(UINT_PTR timer) {
  if (timer != playTimer) return CEDialog::OnTimer(timer);
  KillTimer(playTimer);
  if (m_pMedia) m_pMedia->MediaPlay();
}

void CLocationDialog::OnDestroy() {
  CloseMedia();
  m_pMedia.reset();
  CEDialog::OnDestroy();
}
