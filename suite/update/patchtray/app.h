// The update tray program: keeps the update engine at work for the whole session.
#pragma once

#include "platform/windows/framework/framework.h"

class CPatchTrayApp : public CWinApp {
 public:
  BOOL InitInstance() override;
  int ExitInstance() override;

 private:
  bool IsWanted();

  HANDLE m_hMutex;  // only one such program runs
};
