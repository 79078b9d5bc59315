// Library-internal: how far a download is.
#pragma once

#include "suite/update/patchcore/dialogs/time_estimator.h"
#include "suite/update/patchcore/dialogs/worker_dialog.h"

class CDownloadDlg : public CWorkerDlg {
 public:
  explicit CDownloadDlg(HWND owner) : CWorkerDlg(owner) {}

  bool Open(const CString& title);
  void SetFile(const CString& name);
  void SetBytes(const CString& done, const CString& all);
  void SetPercent(int percent);
  bool IsCancelled() const { return m_bCancelled; }

 protected:
  void OnOK() override {}
  void OnCancel() override { m_bCancelled = TRUE; }
  void OnTimer(UINT_PTR timer) override;
  DECLARE_MESSAGE_MAP()

 private:
  TimeEstimator m_estimator;
  BOOL m_bCancelled = FALSE;
};
