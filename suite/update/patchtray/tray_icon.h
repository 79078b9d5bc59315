// The program's icon in the notification area.
#pragma once

#include "platform/windows/framework/framework.h"

// Sends the commands of its menu to the window.
class CTrayIcon {
 public:
  CTrayIcon() = default;
  ~CTrayIcon();
  CTrayIcon(const CTrayIcon&) = delete;
  CTrayIcon& operator=(const CTrayIcon&) = delete;

  void Create(CWnd& window, UINT message);
  // For the window's message.
  void OnMouse(LPARAM mouse);

 private:
  void ShowMenu();

  NOTIFYICONDATA m_data{};
};
