// The sign-on program: picks an account and connects, then lets its tools start.
#pragma once

#include "suite/signon/command_line.h"
#include "suite/signon/sign_on_dialog.h"

// All its work is done inside InitInstance; the exit code tells how it went. Meanwhile it serves
// the object through which the connection manager reports a dial.
class CProfileMgrApp : public CWinApp {
 public:
  enum Result : int { signedOn = 1, cancelled = 2 };

  BOOL InitInstance() override;
  int ExitInstance() override;

 private:
  bool FindsOtherWindow();
  bool ServeProgress();
  bool StartLibraries();
  bool CheckNetComponents();
  int RunSignOn();
  int ShowDialog(const SignOnWish& wish);
  SignOnWish FindWish();
  bool WasJustClosed() const;
  void FollowUp(const CProfileMgrDlg& dialog);
  int Cancel();
  void Broadcast(LPCSTR message, WPARAM wParam) const;

  CProfileMgrCommandLineInfo m_info;
  BOOL m_bArgumentIsDefault = FALSE;    // nobody gave it
  std::vector<CString> m_furtherLines;  // that other shells were to open
  HANDLE m_hMutex;
  CImageList m_images;
  int m_nExitCode = signedOn;
  BOOL m_bServing = FALSE;
};
