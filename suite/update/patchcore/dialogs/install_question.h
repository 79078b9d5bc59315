// Library-internal: whether to install an update now.
#pragma once

#include "suite/skinframe/skinframe.h"

// DoModal gives IDOK, IDCANCEL or IDC_REMIND_LATER; anything else when nobody answered.
class CInstallDlg : public CEDialog {
 public:
  explicit CInstallDlg(const CString& text);

 protected:
  BOOL OnInitDialog() override;
  BOOL PreTranslateMessage(MSG* message) override;
  void OnRemindLater();
  DECLARE_MESSAGE_MAP()

 private:
  const CString m_strText;
  CToolTipCtrl m_tips;
};
