// What the user wants when the program is to end, or when the connection is gone.
#pragma once

#include "suite/skinframe/dialogs/dialog.h"

// One of several choices. The last one is remembered in the default profile and stands there the
// next time.
class CChoiceDlg : public CEDialog {
 public:
  int GetChoice() const { return m_nChoice; }

 protected:
  // The choices have the numbers from `firstButton` on.
  CChoiceDlg(UINT templateId, UINT titleId, UINT firstButton, int count, LPCSTR setting,
             CWnd* parent);
  BOOL OnInitDialog() override;
  void OnOK() override;
  void Disable(int choice, int instead);

  int m_nChoice;

 private:
  const UINT m_nFirstButton;
  const int m_nCount;
  const LPCSTR m_lpszSetting;
};

class CLogoutDlg : public CChoiceDlg {
 public:
  enum Choice { exitAndDisconnect, exit, signOnAsOther, workOffline };

  // Offline: there is no dialed connection to end.
  CLogoutDlg(int choice, BOOL offline, CWnd* parent);
  static int GetRemembered();

 protected:
  BOOL OnInitDialog() override;

 private:
  const BOOL m_bOffline;
};

// Can only be answered.
class CConnectionNADlg : public CChoiceDlg {
 public:
  enum Choice { connect, exit, stayOffline };

  CConnectionNADlg(BOOL canConnect, CWnd* parent);

 protected:
  BOOL OnInitDialog() override;
  void OnCancel() override {}

 private:
  const BOOL m_bCanConnect;
};
