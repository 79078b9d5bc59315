#include "suite/update/patchcore/dialogs/download_dialog.h"

#include "suite/update/patchcore/resource.h"

static constexpr UINT_PTR secondTimer = 1;

BEGIN_MESSAGE_MAP(CDownloadDlg, CWorkerDlg)
ON_WM_TIMER()
END_MESSAGE_MAP()

static double now() { return GetTickCount() / 1000.0; }

bool CDownloadDlg::Open(const CString& title) {
  if (!Create(IDD_DOWNLOAD)) return false;
  SetWindowText(title);
  SendDlgItemMessage(IDC_DOWNLOAD_PROGRESS, PBM_SETRANGE, 0, MAKELPARAM(0, 100));
  SendDlgItemMessage(IDC_DOWNLOAD_PROGRESS, PBM_SETSTEP, 1);
  m_estimator.SetPosition(0, now());
  SetTimer(secondTimer, 1000);
  return true;
}

void CDownloadDlg::SetFile(const CString& name) {
  CString text;
  text.Format(IDS_FILE, name);
  SetText(IDC_DOWNLOAD_FILE, text);
}

void CDownloadDlg::SetBytes(const CString& done, const CString& all) {
  CString text;
  text.Format(IDS_BYTES, done, all);
  SetText(IDC_DOWNLOAD_BYTES, text);
}

void CDownloadDlg::SetPercent(int percent) {
  SendDlgItemMessage(IDC_DOWNLOAD_PROGRESS, PBM_SETPOS, static_cast<WPARAM>(percent));
  m_estimator.SetPosition(percent, now());
}

void CDownloadDlg::OnTimer(UINT_PTR) {
  SetDlgItemText(IDC_DOWNLOAD_TIME, m_estimator.GetText());
  m_estimator.CountDown();
}
