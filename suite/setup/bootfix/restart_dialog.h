// Asks for the restart that is still needed.
#pragma once

#include "platform/windows/framework/framework.h"

class CRestartDlg : public CDialog {
 public:
  enum Mode { choice = 0, onlyNow = 3 };

  // `text` tells why.
  CRestartDlg(const CString& text, Mode mode);

 protected:
  BOOL OnInitDialog() override;
  void OnCancel() override;

 private:
  void LeaveOnlyOneButton();

  const CString m_strText;
  const Mode m_nMode;
};
