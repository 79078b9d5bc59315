// The window of the update tray program. It is never seen: it hears what the other programs tell.
#pragma once

#include "suite/update/patchcore/patchcore.h"
#include "suite/update/patchtray/tray_icon.h"

class CChannelsDlg;

class CMainFrame : public CFrameWnd {
  DECLARE_DYNCREATE(CMainFrame)
 protected:
  int OnCreate(LPCREATESTRUCT description) override;
  void OnClose() override;
  void OnDestroy() override;
  void OnTimer(UINT_PTR timer) override;
  void OnProperties();
  void OnAbout();
  void OnExit();
  LRESULT OnTray(WPARAM icon, LPARAM mouse);
  LRESULT OnExitNow(WPARAM level, LPARAM reason);
  LRESULT OnConnectionManager(WPARAM notice, LPARAM value);
  DECLARE_MESSAGE_MAP()

 private:
  void TakeConnection(LPARAM state);

  CTrayIcon m_icon;
  std::unique_ptr<CUpdateMng> m_pManager;
  CChannelsDlg* m_pDialog = nullptr;  // while it is open
  BOOL m_bExiting = FALSE;
  BOOL m_bLostConnection = FALSE;
};
