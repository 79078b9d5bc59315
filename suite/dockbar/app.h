// The program: the desktop toolbar, one at a time.
#pragma once

#include "suite/dockbar/bar/bar_window.h"

class CDockBarApp : public CWinApp {
 public:
  CDockBarApp();
  ~CDockBarApp() override;
  static CDockBarApp& instance();

  BOOL InitInstance() override;
  int ExitInstance() override;
  // From then on another toolbar may start.
  void ReleaseInstance();

 private:
  bool IsReady() const;
  bool IsFirst();
  bool IsOpenedByPerson() const;

  HANDLE m_instanceMutex;
  CABarStatus m_status;
  std::unique_ptr<CABarWndRoot> m_bar;
};
