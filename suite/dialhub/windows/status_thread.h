// The thread that owns a dial's windows.
#pragma once

#include <atomic>
#include <memory>

#include "platform/windows/framework/framework.h"

class COHDialer;
class CStatusDialog;

// To the status window
inline constexpr UINT messageShowConnected = 0x1400;
inline constexpr UINT messageStartDial = 0x1401;
inline constexpr UINT messageCloseStatus = 0x1402;

// Lives from the beginning of the dial to the end of the connection; it ends with its window.
class CStatusThread : public CWinThread {
 public:
  explicit CStatusThread(COHDialer& dialer);
  ~CStatusThread() override;

  // False when the window couldn't be made; then the thread has ended.
  bool WaitForWindow();
  void PostToWindow(UINT message) {
    if (m_window != 0) ::PostMessage(HWND(m_window.load()), message, 0, 0);
  }

  BOOL InitInstance() override;
  int ExitInstance() override;

 private:
  COHDialer& m_dialer;
  HANDLE m_ready;
  std::atomic<DWORD> m_window = 0;  // its number; 0 before there is one
  std::unique_ptr<CStatusDialog> m_dialog;
};
