// The window that shows a connection: speed, time and traffic, and how to end it.
#pragma once

#include <memory>

#include "platform/windows/framework/framework.h"
#include "suite/dialhub/windows/tray_icon.h"

class CIdleDialog;
class COHDialer;

// Hidden while the client shows the progress of the dial; its icon stands in the notification area
// from the start. Closing the window hides it. The connection ends with it, and it with the
// connection.
class CStatusDialog : public CDialog {
 public:
  explicit CStatusDialog(COHDialer& dialer);
  ~CStatusDialog() override;
  BOOL OnInitDialog() override;

 protected:
  LRESULT OnStartDial(WPARAM, LPARAM);
  LRESULT OnShowConnected(WPARAM, LPARAM);
  LRESULT OnCloseStatus(WPARAM, LPARAM);
  LRESULT OnTray(WPARAM, LPARAM mouseMessage);
  void OnTimer(UINT_PTR id) override;
  UINT OnPowerBroadcast(UINT event, LPARAM data) override;
  void OnOK() override { ShowWindow(SW_HIDE); }
  void OnCancel() override { ShowWindow(SW_HIDE); }
  void OnShowStatus();
  void OnDisconnect();
  void OnDetails();
  DECLARE_MESSAGE_MAP()

 private:
  bool MayDisconnect();
  void End(bool suspended);
  void Play(UINT sound) const;
  void ShowDetails(bool show);
  void FillDetails();
  void ShowStatistics();
  void CheckIdle();
  void ShowMenu();

  COHDialer& m_dialer;
  std::unique_ptr<CTrayIcon> m_tray;
  CIdleDialog* m_idleDialog = nullptr;
  CSize m_fullSize;
  bool m_showsDetails = false;
  bool m_isConnected = false;
  bool m_playsSounds = false;
  bool m_isAsking = false;
  bool m_showsMenu = false;
  bool m_wasSuspended = false;  // since the line was last seen
  bool m_isSuspended = false;
  DWORD m_idleTime = 0;  // milliseconds; 0: it may be idle for ever
  LONGLONG m_milliseconds = 0;  // since it stands
  LONGLONG m_received = 0;      // bytes
  LONGLONG m_sent = 0;
  LONGLONG m_lastTraffic = 0;
  DWORD m_lastActivity = 0;
};
