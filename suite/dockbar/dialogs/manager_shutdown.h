// Ending the connection manager.
#pragma once

#include "suite/skinframe/skinframe.h"

// Tells it to close and stays until it has.
class CManagerShutdownDlg : public CEDialog {
 public:
  explicit CManagerShutdownDlg(CWnd* owner);

 protected:
  BOOL OnInitDialog() override;
  void OnTimer(UINT_PTR id) override;
  DECLARE_MESSAGE_MAP()
};
