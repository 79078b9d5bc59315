/*
 * Puts a choice to the user: go on with setup, or start the bonus installer from the medium and
 * leave. OnInitDialog fills in the texts and starts a timer that plays the medium's sound once.
 * OnOK and OnCancel turn the choice into the value that DoModal hands back.
 */
#include "suite/setup/_setup/init_dialog.h"

#include "suite/basekit/basekit.h"
#include "suite/setup/_setup/app.h"
#include "suite/setup/_setup/resource.h"

static constexpr UINT_PTR soundTimer = 200;
enum Answer : int { setupEnds = 0, setupGoesOn = 1 };

CInitDlg::CInitDlg(const CString& medium)
    : CEDialog(IDD_BONUS), m_strMedium(medium), m_strSound(pathJoin(medium, "media\\Setup.wav")) {}

CString CInitDlg::BonusInstaller(const CString& medium) {
  return pathJoin(medium, "ACCESS\\Qvabonus.exe");
}

BOOL CInitDlg::OnInitDialog() {
  CEDialog::OnInitDialog();
  SetIcon(AfxGetApp()->LoadIcon(IDI_SETUP), TRUE);
  SetWindowText(CString(MAKEINTRESOURCE(IDS_CAPTION)));
  CString text;
  text.Format(IDS_BONUS_QUESTION, product);
  SetDlgItemText(IDC_BONUS_QUESTION, text);
  text.Format(IDS_CONTINUE, product);
  SetDlgItemText(IDC_CONTINUE, text);
  SetDlgItemText(IDC_LAUNCH_BONUS, CString(MAKEINTRESOURCE(IDS_LAUNCH_BONUS)));
  CheckRadioButton(IDC_CONTINUE, IDC_LAUNCH_BONUS, IDC_CONTINUE);
  // The clip starts from a timer message, so OnInitDialog can return first and the dialog isn't
  // held up.
  SetTimer(soundTimer, 100, nullptr);
  return TRUE;
}

void CInitDlg::OnTimer(UINT_PTR timer) {
  if (timer != soundTimer) return CEDialog::OnTimer(timer);
  // A timer repeats until it is killed; without this the clip would be opened anew every 100 ms.
  KillTimer(soundTimer);
  if (!FileExists(m_strSound)) return;
  _MEDIASTRUCT clip{};
  clip.hwndOwner = m_hWnd;
  clip.dwPlaceholderId = IDC_PLAY_BAR;
  clip.dwFlags = mediaPlay | mediaNeedsSound;
  lstrcpyn(clip.szPath, m_strSound, sizeof clip.szPath);
  m_media.MediaOpen(&clip);
}

void CInitDlg::OnOK() {
  if (IsDlgButtonChecked(IDC_CONTINUE)) {
    EndDialog(setupGoesOn);
  } else if (IsDlgButtonChecked(IDC_LAUNCH_BONUS)) {
    CreateOHProcess(BonusInstaller(m_strMedium));
    EndDialog(setupEnds);
  } else {
    ::EMessageBox(this, CString(MAKEINTRESOURCE(IDS_NOTHING_SELECTED)),
                  CString(MAKEINTRESOURCE(IDS_CAPTION)));
  }
}

void CInitDlg::OnCancel() { EndDialog(setupEnds); }
