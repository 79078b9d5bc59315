#pragma once

#include "suite/skinframe/skinframe.h"

// Says what is printed while more waits, and lets the person give up what waits.
class CPrintProgressDlg : public CEDialog {
 public:
  bool Create(CWnd* owner);  // hidden

  void SetTitleLine(const CString& text);
  void SetQueueLine(const CString& text);
  void Reset();
  bool IsCancelRequested() const { return m_bCancelRequested; }

 protected:
  void OnCancel() override;
  void OnOK() override {}

 private:
  BOOL m_bCancelRequested = FALSE;
};
