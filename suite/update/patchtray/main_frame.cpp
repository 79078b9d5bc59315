#include "suite/update/patchtray/main_frame.h"

#include "suite/connclient/connclient.h"
#include "suite/skinframe/skinframe.h"
#include "suite/update/patchtray/channels_dialog.h"
#include "suite/update/patchtray/resource.h"

namespace {

constexpr UINT messageTray = WM_USER;
constexpr UINT_PTR reminderTimer = 1;
constexpr UINT reminderInterval = 120'000;
constexpr LPARAM disconnects = 1;  // nobody objected

UINT messageExitNow = 0;
UINT messageConnectionManager = 0;

}  // namespace

IMPLEMENT_DYNCREATE(CMainFrame, CFrameWnd)

BEGIN_MESSAGE_MAP(CMainFrame, CFrameWnd)
ON_WM_CREATE()
ON_WM_CLOSE()
ON_WM_DESTROY()
ON_WM_TIMER()
ON_COMMAND(ID_SHOW_CHANNELS, &CMainFrame::OnProperties)
ON_COMMAND(ID_ABOUT_UPDATER, &CMainFrame::OnAbout)
ON_COMMAND(ID_EXIT_UPDATER, &CMainFrame::OnExit)
ON_MESSAGE(messageTray, &CMainFrame::OnTray)
ON_REGISTERED_MESSAGE(messageExitNow, &CMainFrame::OnExitNow)
ON_REGISTERED_MESSAGE(messageConnectionManager, &CMainFrame::OnConnectionManager)
END_MESSAGE_MAP()

int CMainFrame::OnCreate(LPCREATESTRUCT description) {
  if (CFrameWnd::OnCreate(description) == -1) return -1;
  m_icon.Create(*this, messageTray);
  messageExitNow = RegisterWindowMessage("OHExitNow");
  messageConnectionManager = RegisterWindowMessage("QuorvantaConnectionManager");
  CUpdateMng::SetConnected(CConnectionHelper::IsConnectedToNetwork(TRUE) == TRUE);
  m_pManager = std::make_unique<CUpdateMng>();
  m_pManager->SetFrameWnd(this);
  m_pManager->Start();
  SetTimer(reminderTimer, reminderInterval);
  return 0;
}

void CMainFrame::OnTimer(UINT_PTR) { m_pManager->RemindOfSnoozed(); }

// --- Commands ---

LRESULT CMainFrame::OnTray(WPARAM, LPARAM mouse) {
  m_icon.OnMouse(mouse);
  return 0;
}

void CMainFrame::OnProperties() {
  if (m_bExiting) return;
  if (m_pDialog) {
    m_pDialog->SetForegroundWindow();
    return;
  }
  CChannelsDlg dialog(*m_pManager, this);
  m_pDialog = &dialog;
  dialog.DoModal();
  m_pDialog = nullptr;
}

void CMainFrame::OnAbout() {
  COHAboutBox(AfxGetApp()->LoadIcon(IDR_MAINFRAME), "Quorvanta Update Manager 5.0", this).DoModal();
}

// --- The end ---

void CMainFrame::OnExit() {
  if (std::exchange(m_bExiting, TRUE)) return;
  if (m_pDialog) m_pDialog->EndDialog(IDCANCEL);
  m_pManager->Exit();
  PostMessage(WM_CLOSE);
}

void CMainFrame::OnClose() {
  if (!m_bExiting) return;
  m_pManager->RemoveFrameWnd();
  DestroyWindow();
}

void CMainFrame::OnDestroy() {
  // The end of the program takes what its workers still use.
  if (!m_pManager->HasEnded()) static_cast<void>(m_pManager.release());
  CFrameWnd::OnDestroy();
}

// Installations ask all others to end, but this program carries them out.
LRESULT CMainFrame::OnExitNow(WPARAM level, LPARAM reason) {
  constexpr WPARAM urgent = 2;
  constexpr LPARAM forUpdate = 0x8888;
  if (level < urgent && reason != forUpdate) PostMessage(WM_COMMAND, ID_EXIT_UPDATER);
  return Default();
}

// --- The connection ---

LRESULT CMainFrame::OnConnectionManager(WPARAM notice, LPARAM value) {
  if (notice == noticeState) TakeConnection(value);
  if (notice == noticeDisconnectAnswer && value == disconnects) {
    m_bLostConnection = TRUE;
    m_pManager->StopThreadsOnLostConnection();
  }
  return Default();
}

void CMainFrame::TakeConnection(LPARAM state) {
  const bool isConnected = state == stateConnected || state == stateResumed;
  CUpdateMng::SetConnected(isConnected);
  if (isConnected && std::exchange(m_bLostConnection, FALSE))
    m_pManager->StarThreadsAfterLostConnection();
}
