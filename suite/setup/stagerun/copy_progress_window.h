// The window that shows how far the copying is.
#pragma once

#include "suite/skinframe/controls/shockwave_flash.h"
#include "suite/skinframe/skinframe.h"

// Exists while the files of one script are copied.
class CCopyProgressDlg : public CEDialog {
 public:
  explicit CCopyProgressDlg(CWnd* parent);
  ~CCopyProgressDlg() override;

  // Its owner is disabled while the window exists.
  BOOL Create();
  void SetPosition(int percent);  // lets the thread's windows live first
  void PlayAnimation();
  void StopAnimation();
  // Both shortened to fit.
  void SetFiles(const char* source, const char* target, bool compressed);
  // Whether Cancel was pressed since the last call.
  bool IsCancelled();

 protected:
  BOOL OnInitDialog() override;
  void OnCancel() override { m_bCancelled = true; }
  void OnOK() override {}

 private:
  bool OpenClip();
  bool OpenMovie(const CString& path, const CRect& area);
  void SetLine(UINT id, UINT textId, CString path);

  CShockwaveFlash m_movie;  // without a window unless there is one to show
  bool m_bCancelled = false;
};
