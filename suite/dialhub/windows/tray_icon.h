// The connection's icon in the notification area.
#pragma once

#include "platform/windows/framework/framework.h"

// Shown as long as the object lives. The owner gets `message` with what the mouse does.
class CTrayIcon {
 public:
  // The first three are the steps of the moving picture.
  enum Picture { quiet, sending, receiving, dialing, ending, count };

  CTrayIcon(HWND owner, UINT message, Picture picture, const CString& tip);
  ~CTrayIcon();
  CTrayIcon(const CTrayIcon&) = delete;
  CTrayIcon& operator=(const CTrayIcon&) = delete;

  void Show(Picture picture);
  void Step();
  void SetTip(const CString& tip);

 private:
  static constexpr int steps = 3;

  NOTIFYICONDATA m_data{};
  HICON m_icons[count];
  Picture m_picture;
};
