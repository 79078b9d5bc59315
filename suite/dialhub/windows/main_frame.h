// The connection manager's main window, normally hidden: it watches the connection and tells the
// other programs about it.
#pragma once

#include "platform/windows/framework/framework.h"
#include "suite/dialhub/devices/connection_status.h"
#include "suite/dialhub/windows/diagnostic_view.h"

class CMainFrame : public CFrameWnd {
  DECLARE_DYNCREATE(CMainFrame)
 public:
  CMainFrame();
  // A finished dial may have been what kept the program from closing.
  void DialerFreed();

 protected:
  BOOL PreCreateWindow(CREATESTRUCT& description) override;
  int OnCreate(LPCREATESTRUCT description) override;
  void OnDestroy() override;
  void OnTimer(UINT_PTR id) override;
  void OnSize(UINT type, int width, int height) override;
  void OnSetFocus(CWnd* before) override;
  void OnSysCommand(UINT id, LPARAM lParam) override;
  void OnClose() override { Close(); }
  UINT OnPowerBroadcast(UINT event, LPARAM data) override;
  LRESULT OnTrace(WPARAM what, LPARAM thread);
  LRESULT OnDialFinished(WPARAM, LPARAM);
  LRESULT OnConnectionManager(WPARAM notice, LPARAM value);
  LRESULT OnExitNow(WPARAM level, LPARAM);
  LRESULT OnNotifyAll(WPARAM connected, LPARAM suspended);
  void OnDeviceClicked(NMHDR*, LRESULT* result);
  DECLARE_MESSAGE_MAP()

 private:
  void Check();
  void ChangeState(bool connected, bool suspended);
  void Close();
  static void StartWatchPrograms();

  CCxnStatus m_status;
  CDiagnosticView m_view;
  bool m_showsView;
  HANDLE m_mutex;  // tells the other programs that this one runs
  bool m_isClosing = false;
  bool m_closesAfterDial = false;
  bool m_isSuspended = false;
  bool m_isInterrupted = false;  // a line has gone, and the programs don't know yet what is left
  // The last word of one that was ended; the programs still believe it.
  bool m_wasLeftConnected = false;
};
