#include "suite/prefskit/settings_dialog.h"

#include "suite/basekit/basekit.h"
#include "suite/installdata/setup_cfg.h"

IMPLEMENT_DYNAMIC(CSettingsDlg, CEDialog)

BEGIN_MESSAGE_MAP(CSettingsDlg, CEDialog)
ON_WM_TIMER()
END_MESSAGE_MAP()

namespace {
constexpr UINT_PTR playTimer = 100;
constexpr UINT playDelay = 1500;  // milliseconds, until the page has been seen
constexpr UINT wakeUpMessage = 0x471;
}  // namespace

CSettingsDlg::CSettingsDlg(UINT templateId, CWnd* parent) : CEDialog(templateId, parent) {}

CSettingsDlg::~CSettingsDlg() {
  if (m_pMedia) m_pMedia->MediaClose();
}

void CSettingsDlg::SetModified(BOOL modified) {
  if (CWnd* const button = GetDlgItem(IDC_APPLY)) button->EnableWindow(modified);
}

BOOL CSettingsDlg::IsModified() {
  const CWnd* const button = GetDlgItem(IDC_APPLY);
  return button && button->IsWindowEnabled();
}

void CSettingsDlg::PlayMedia(const char* entryName, BOOL noAutoplay) {
  CString script;
  GetModulePath(script);
  QvaPathAppend(script, "PM.CFG");
  CSetupCfg configuration;
  CMediaEntry entry;
  if (configuration.SetFile(script) != 0 || configuration.GetMediaEntry(entryName, entry) != 0)
    return;
  if (!m_pMedia) m_pMedia = std::make_unique<CMedia>();
  _MEDIASTRUCT clip{};
  clip.hwndOwner = m_hWnd;
  clip.dwPlaceholderId = IDC_PLAY_BAR;
  clip.dwFlags = mediaNeedsSound;
  CString(entry.GetFile()).view().copy(clip.szPath, sizeof clip.szPath - 1);
  m_pMedia->MediaOpen(&clip);
  m_hwndPlay = clip.hwndPlay;
  m_hwndStop = clip.hwndStop;
  if (GetAutoPlay() && !noAutoplay) SetTimer(playTimer, playDelay, nullptr);
}

void CSettingsDlg::OnTimer(UINT_PTR timer) {
  if (timer != playTimer) return CEDialog::OnTimer(timer);
  KillTimer(playTimer);
  if (!m_pMedia) return;
  m_pMedia->MediaPause();
  m_pMedia->MediaPlay();
}

// The play bar's buttons also choose whether clips play by themselves from now on.
BOOL CSettingsDlg::OnCommand(WPARAM wParam, LPARAM lParam) {
  const HWND button(lParam);
  if (button && (button == m_hwndPlay || button == m_hwndStop)) {
    SetAutoPlay(button == m_hwndPlay);
    return TRUE;
  }
  return CEDialog::OnCommand(wParam, lParam);
}

void CSettingsDlg::CloseDialog(int result) {
  EndDialog(result);
  PostMessage(wakeUpMessage, 5);
}

void CSettingsDlg::OnOK() {
  if (m_pMedia) m_pMedia->MediaStop();
  m_bApplied = FALSE;
  Apply();
  if (m_bApplied) EndDialog(IDOK);
}

void CSettingsDlg::OnCancel() {
  if (m_pMedia) m_pMedia->MediaStop();
  CEDialog::OnCancel();
}
