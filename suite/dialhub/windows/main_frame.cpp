#include "suite/dialhub/windows/main_frame.h"

#include "platform/desktop/objects.h"
#include "suite/dialhub/app.h"
#include "suite/dialhub/devices/collections.h"
#include "suite/dialhub/dialing/dialer.h"
#include "suite/dialhub/dialing/pace.h"
#include "suite/dialhub/dialing/ras_entry.h"
#include "suite/dialhub/resource.h"
#include "suite/dialhub/settings.h"
#include "suite/interfaces/connection_manager.h"

namespace {

constexpr UINT_PTR checkTimer = 2;
constexpr UINT_PTR startTimer = 4;
constexpr UINT checkInterval = 10000;
constexpr UINT startDelay = 5000;
constexpr DWORD stateUnknown = 0xFFFFFFFF;
constexpr WPARAM quitLevel = 3;
constexpr UINT installedDevicesList = 8240;

void tell(ConnectionNotice notice, LPARAM value) {
  broadcastNotice(BSF_POSTMESSAGE | BSF_IGNORECURRENTTASK, notice, value);
}

void writeConnected(DWORD state) { settings::write("Watch", "Connected", state); }

bool hasDialUpAdapter() {
  static const bool found = [] {
    CDeviceList adapters;
    collectNetworkAdapters(adapters);
    return adapters.IsDialUpAdapterInstalled();
  }();
  return found;
}

}  // namespace

IMPLEMENT_DYNCREATE(CMainFrame, CFrameWnd)

BEGIN_MESSAGE_MAP(CMainFrame, CFrameWnd)
ON_WM_CREATE()
ON_WM_DESTROY()
ON_WM_TIMER()
ON_WM_SIZE()
ON_WM_SETFOCUS()
ON_WM_SYSCOMMAND()
ON_WM_CLOSE()
ON_WM_POWERBROADCAST()
ON_MESSAGE(messageTrace, &CMainFrame::OnTrace)
ON_MESSAGE(messageDialFinished, &CMainFrame::OnDialFinished)
ON_REGISTERED_MESSAGE(messageConnectionManager, &CMainFrame::OnConnectionManager)
ON_REGISTERED_MESSAGE(messageExitNow, &CMainFrame::OnExitNow)
ON_REGISTERED_MESSAGE(messageNotifyAll, &CMainFrame::OnNotifyAll)
ON_NOTIFY(NM_DBLCLK, installedDevicesList, &CMainFrame::OnDeviceClicked)
END_MESSAGE_MAP()

CMainFrame::CMainFrame() : m_view(*this), m_showsView(settings::number("", "ShowUI") != 0) {}

BOOL CMainFrame::PreCreateWindow(CREATESTRUCT& description) {
  if (!CFrameWnd::PreCreateWindow(description)) return FALSE;
  description.dwExStyle &= ~WS_EX_CLIENTEDGE;
  return TRUE;
}

int CMainFrame::OnCreate(LPCREATESTRUCT description) {
  if (CFrameWnd::OnCreate(description) == -1) return -1;
  platform::acceptFromPrograms(messageTrace);
  if (m_showsView) m_view.Create();
  m_mutex = CreateMutex(nullptr, FALSE, "Q50_ConnMngr_Mutex");
  CRasEntry guest;
  if (guest.FindByName(guestEntryName) == S_OK) guest.Delete();
  m_wasLeftConnected = settings::number("Watch", "Connected") == 1;
  if (m_wasLeftConnected) PostMessage(WM_TIMER, checkTimer);
  writeConnected(stateUnknown);
  SetTimer(checkTimer, pacedTimer(checkInterval), nullptr);
  SetTimer(startTimer, pacedTimer(startDelay), nullptr);
  return 0;
}

void CMainFrame::OnDestroy() {
  m_status.Refresh();
  if (!m_status.IsConnected()) ChangeState(false, false);
  tell(noticeExits, 0);
  CloseHandle(m_mutex);
  CFrameWnd::OnDestroy();
}

// --- The connection ---

void CMainFrame::OnTimer(UINT_PTR id) {
  if (id == startTimer) {
    KillTimer(id);
    tell(noticeStarted, 0);
  } else if (id == checkTimer) {
    Check();
  }
}

void CMainFrame::Check() {
  if (m_isClosing) {
    DestroyWindow();
    return;
  }
  if (m_isSuspended) return;
  const bool changed = m_status.Refresh();
  if (m_showsView && changed) m_view.ShowConnections(m_status.GetConnections());
  const bool connected = m_status.IsConnected();
  ChangeState(connected, false);
  CDialHubApp::instance().m_isWatching = true;
  bool& throughAdapter = CDialHubApp::instance().m_throughDialUpAdapter;
  if (!connected) {
    throughAdapter = false;
  } else if (dialState() != DialState::connected && hasDialUpAdapter()) {
    throughAdapter = true;
  }
}

void CMainFrame::ChangeState(bool connected, bool suspended) {
  auto& known = CDialHubApp::instance().m_connected;
  const bool wasLeft = std::exchange(m_wasLeftConnected, false);
  if (connected) {
    if (!known) {
      known = true;
      writeConnected(1);
      StartWatchPrograms();
      tell(noticeState, stateConnected);
    } else if (std::exchange(m_isInterrupted, false)) {
      tell(noticeState, stateResumed);
    }
    return;
  }
  if ((!known && !wasLeft) || dialState() == DialState::connected) return;
  if (suspended) {
    m_isInterrupted = true;
    tell(noticeState, stateSuspended);
    return;
  }
  known = false;
  m_isInterrupted = false;
  writeConnected(0);
  tell(noticeState, stateDisconnected);
}

// Programs that wait for a connection, as their command lines.
void CMainFrame::StartWatchPrograms() {
  for (const CString& command : settings::names("Watch\\Processes")) {
    STARTUPINFO startup{};
    startup.cb = sizeof startup;
    PROCESS_INFORMATION process{};
    if (!CreateProcess(nullptr, command, nullptr, nullptr, FALSE, 0, nullptr, nullptr, &startup,
                       &process)) {
      continue;
    }
    CloseHandle(process.hThread);
    CloseHandle(process.hProcess);
  }
}

// A line that goes is no loss while a network card connects the computer: what runs over the card
// goes on.
LRESULT CMainFrame::OnNotifyAll(WPARAM connected, LPARAM suspended) {
  if (connected || suspended) {
    ChangeState(connected != 0, suspended != 0);
  } else if (dialState() != DialState::connected) {
    m_isInterrupted = CDialHubApp::instance().m_connected;
    PostMessage(WM_TIMER, checkTimer);
  }
  return Default();
}

UINT CMainFrame::OnPowerBroadcast(UINT event, LPARAM data) {
  if (event == PBT_APMSUSPEND) m_isSuspended = true;
  if (event == PBT_APMRESUMESUSPEND) m_isSuspended = false;
  return CFrameWnd::OnPowerBroadcast(event, data);
}

// --- The end ---

LRESULT CMainFrame::OnConnectionManager(WPARAM notice, LPARAM value) {
  if (notice == noticeRequest && value == requestCheckNow) PostMessage(WM_TIMER, checkTimer);
  if (notice == noticeRequest && value == requestClose) PostMessage(WM_SYSCOMMAND, SC_CLOSE);
  return Default();
}

LRESULT CMainFrame::OnExitNow(WPARAM level, LPARAM) {
  if (level >= quitLevel) PostQuitMessage(0);
  return Default();
}

void CMainFrame::OnSysCommand(UINT id, LPARAM lParam) {
  if (id == ID_TRACE_CLEAR) {
    PostMessage(messageTrace, 0);
  } else if ((id & 0xFFF0) == SC_CLOSE) {
    Close();
  } else if (!m_view.ToggleSource(id)) {
    CFrameWnd::OnSysCommand(id, lParam);
  }
}

// Stays while clients use it. A connection that nobody else needs is ended first, so that the
// programs hear of it.
void CMainFrame::Close() {
  COHDialer* const dialer = CDialHubApp::instance().GetDialer();
  const int clients = _Module.GetLockCount() - (dialer ? 1 : 0);
  if (dialer && (clients == 0 || dialState() == DialState::connected)) {
    m_closesAfterDial = true;
    dialer->Stop();
  }
  if (dialer || clients > 0) return;
  m_isClosing = true;
  Check();
}

LRESULT CMainFrame::OnDialFinished(WPARAM, LPARAM) {
  CDialHubApp::instance().FreeFinishedDialer();
  return 0;
}

void CMainFrame::DialerFreed() {
  if (std::exchange(m_closesAfterDial, false)) PostMessage(WM_SYSCOMMAND, SC_CLOSE);
}

// --- The diagnostic view ---

LRESULT CMainFrame::OnTrace(WPARAM what, LPARAM thread) {
  if (!m_showsView) return 0;
  if (what == 0) {
    m_view.Clear();
  } else {
    m_view.ReadTrace(static_cast<DWORD>(thread));
  }
  return 0;
}

void CMainFrame::OnSize(UINT type, int width, int height) {
  CFrameWnd::OnSize(type, width, height);
  m_view.Arrange(width, height);
}

void CMainFrame::OnSetFocus(CWnd* before) {
  if (m_showsView) {
    m_view.SetFocus();
  } else {
    CFrameWnd::OnSetFocus(before);
  }
}

void CMainFrame::OnDeviceClicked(NMHDR*, LRESULT* result) {
  m_view.OnDeviceClicked();
  *result = 0;
}
