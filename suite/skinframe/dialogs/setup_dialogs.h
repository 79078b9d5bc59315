// Plain dialogs of an installation. They work without a theme.
#pragma once

#include "platform/windows/framework/framework.h"

// Asks whether to leave an installation that isn't complete: IDOK goes on, IDCANCEL leaves.
class EXPORTED CExitDlg : public CDialog {
 public:
  explicit CExitDlg(const char* appName, CWnd* parent = nullptr);

 protected:
  BOOL OnInitDialog() override;

 private:
  CString m_strAppName;
};

// Asks whether to restart the system: IDOK is now, IDCANCEL later.
class EXPORTED CRestartDlg : public CDialog {
 public:
  explicit CRestartDlg(CWnd* parent = nullptr);

 protected:
  void DoDataExchange(CDataExchange* exchange) override;
  BOOL OnInitDialog() override;

 private:
  void AllowOnlyNow();

  CString m_strNeeded;
  CString m_strSuccess;
};
