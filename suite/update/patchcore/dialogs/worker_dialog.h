// Library-internal: a window that a worker shows while it works.
#pragma once

#include "suite/skinframe/skinframe.h"

// Modeless. Its owner, a window of another thread, takes no input meanwhile.
class CWorkerDlg : public CEDialog {
 public:
  ~CWorkerDlg() override;

 protected:
  explicit CWorkerDlg(HWND owner) : m_owner(owner) {}
  bool Create(UINT templateId);
  void SetText(int control, const CString& text);  // shows at once

 private:
  CWnd m_owner;  // only names it
};
