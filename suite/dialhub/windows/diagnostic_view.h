// What the connection manager's window shows to those who look for a fault: the trace lines of all
// programs, and the devices and connections that were found.
#pragma once

#include "platform/windows/framework/framework.h"
#include "suite/dialhub/devices/connection_status.h"

class CDiagnosticView {
 public:
  explicit CDiagnosticView(CFrameWnd& frame) : m_frame(frame) {}
  CDiagnosticView(const CDiagnosticView&) = delete;
  CDiagnosticView& operator=(const CDiagnosticView&) = delete;

  void Create();
  void Arrange(int width, int height);
  void SetFocus() { m_trace.SetFocus(); }

  void ShowConnections(const std::vector<CCxnStatus::Connection>& connections);
  // Adds those that aren't listed yet.
  void ShowDevices();
  // With a device chosen, traces its properties.
  void OnDeviceClicked();

  // --- Trace lines; `thread` 0: this program's own
  void Clear() { m_trace.ResetContent(); }
  void ReadTrace(DWORD thread);
  // A source's item in the system menu.
  bool ToggleSource(UINT command);

 private:
  static constexpr UINT firstSource = 0x6000;

  void AddLine(const CString& line);
  bool IsEnabled(const CString& source);
  void AddForeignLine(DWORD thread);

  CFrameWnd& m_frame;
  CListBox m_trace;
  CListCtrl m_connections;
  CListCtrl m_devices;
  CStringArray m_sources;
  CStringArray m_deviceNames;
  int m_traceWidth = 0;
};
