// What other programs and the components tell and ask the shell: the state of the connection, a
// change of the profile, and its end.
#include "platform/html/web_browser.h"
#include "platform/internet/lost_connections.h"
#include "platform/messages/send.h"
#include "suite/basekit/basekit.h"
#include "suite/basekit/registry/stored_value.h"
#include "suite/browser/app.h"
#include "suite/browser/exit_dialogs.h"
#include "suite/browser/handed_lines.h"
#include "suite/browser/main_frame.h"
#include "suite/browser/resource.h"
#include "suite/connclient/connclient.h"
#include "suite/pathkit/pathkit.h"
#include "suite/skinframe/dialogs/message_box.h"
#include "suite/skinframe/frames/base_doc_template.h"
#include "suite/webprefs/component_ids.h"

namespace {

// Set when the frame is made.
UINT messageConnectionManager, messageQueryChangeProfile, messageChangeProfile, messageReconnect,
    messageTerminate, messageExitNow, messageConnectRequest, messageShowButton, messageExitShell,
    messageNewBrowserWindow;

// Windows gives the same number to each program that registers the same name, which is how the
// senders and the shell agree. The message map holds the addresses of these variables, so it is
// enough that they are filled before the window exists.
void registerMessages() {
  const std::pair<UINT*, LPCSTR> messages[] = {
      {&messageConnectionManager, "QuorvantaConnectionManager"},
      {&messageQueryChangeProfile, "OHQueryChangeProfile"},
      {&messageChangeProfile, "OHChangeProfile"},
      {&messageReconnect, "OHReconnect"},
      {&messageTerminate, "OHTerminateBramble"},
      {&messageExitNow, "OHExitNow"},
      {&messageConnectRequest, shell::message::connectRequest},
      {&messageShowButton, shell::message::showToolBarButton},
      {&messageExitShell, shell::message::exitShell},
      {&messageNewBrowserWindow, shell::message::newBrowserWindow}};
  for (const auto& [number, name] : messages) *number = RegisterWindowMessage(name);
}

constexpr UINT_PTR signOnTimer = 1;
constexpr UINT_PTR managerTimer = 2;

void trace(const char* text) { CLogTrace::Trace(1, text); }

}  // namespace

// Some entries share a handler on purpose: the exit command does the same as signing off, and two
// registered messages both lead to OnExitNow. The ranges for the view items leave out the docking
// item, which has an entry of its own.
BEGIN_MESSAGE_MAP(CMainFrame, CBaseMDIFrameWnd)
ON_WM_CREATE()
ON_WM_DESTROY()
ON_WM_CLOSE()
ON_WM_TIMER()
ON_WM_ACTIVATE()
ON_WM_GETMINMAXINFO()
ON_WM_QUERYNEWPALETTE()
ON_WM_PALETTECHANGED()
ON_WM_SETTINGCHANGE()
ON_COMMAND_RANGE(shell::firstComponentCommand, shell::lastComponentCommand,
                 &CMainFrame::OnComponentCommand)
ON_UPDATE_COMMAND_UI_RANGE(shell::firstComponentCommand, shell::lastComponentCommand,
                           &CMainFrame::OnUpdateComponentCommand)
ON_COMMAND(ID_SHELL_CHAT, &CMainFrame::OnChat)
ON_COMMAND(ID_SHELL_CONFIGURE, &CMainFrame::OnConfigure)
ON_UPDATE_COMMAND_UI(ID_SHELL_CONFIGURE, &CMainFrame::OnUpdateConfigure)
ON_COMMAND(ID_SHELL_TEXT_LABELS, &CMainFrame::OnTextLabels)
ON_COMMAND_RANGE(ID_SHELL_SMALL_TOOL_BAR, ID_SHELL_LARGE_TOOL_BAR, &CMainFrame::OnToolBarSize)
ON_COMMAND(ID_SHELL_SIDE_BAR, &CMainFrame::OnSideBar)
ON_COMMAND(ID_SHELL_DOCK_SIDE_BAR, &CMainFrame::OnDockSideBar)
ON_COMMAND(ID_SHELL_TAB_BAR, &CMainFrame::OnTabBar)
ON_UPDATE_COMMAND_UI_RANGE(ID_SHELL_TEXT_LABELS, ID_SHELL_TEXT_LABELS,
                           &CMainFrame::OnUpdateViewItem)
ON_UPDATE_COMMAND_UI_RANGE(ID_SHELL_SIDE_BAR, ID_SHELL_LARGE_TOOL_BAR,
                           &CMainFrame::OnUpdateViewItem)
ON_UPDATE_COMMAND_UI(ID_SHELL_DOCK_SIDE_BAR, &CMainFrame::OnUpdateViewItem)
ON_COMMAND(ID_SHELL_SUPPORT, &CMainFrame::OnSupport)
ON_UPDATE_COMMAND_UI(ID_SHELL_SUPPORT, &CMainFrame::OnUpdateComponentCommand)
ON_COMMAND(ID_SHELL_CLOSE_ALL, &CMainFrame::OnCloseAll)
ON_UPDATE_COMMAND_UI(ID_SHELL_CLOSE_ALL, &CMainFrame::OnUpdateMDIWindowCmd)
ON_COMMAND(ID_FILE_NEW, &CMainFrame::OnFileNew)
ON_UPDATE_COMMAND_UI(ID_FILE_OPEN, &CMainFrame::OnUpdateDisabled)
ON_UPDATE_COMMAND_UI(ID_FILE_SAVE, &CMainFrame::OnUpdateDisabled)
ON_COMMAND(ID_HELP_INDEX, &CMainFrame::OnHelpContents)
ON_COMMAND(ID_APP_ABOUT, &CMainFrame::OnAbout)
ON_COMMAND(ID_SHELL_SIGN_ON, &CMainFrame::OnSignOn)
ON_COMMAND(ID_SHELL_SIGN_OFF, &CMainFrame::OnSignOff)
ON_COMMAND(ID_APP_EXIT, &CMainFrame::OnSignOff)
ON_UPDATE_COMMAND_UI(ID_SHELL_SIGN_ON, &CMainFrame::OnUpdateSignOn)
ON_UPDATE_COMMAND_UI(ID_SHELL_SIGN_OFF, &CMainFrame::OnUpdateSignOn)
ON_REGISTERED_MESSAGE(messageConnectionManager, &CMainFrame::OnConnectionManager)
ON_REGISTERED_MESSAGE(messageQueryChangeProfile, &CMainFrame::OnQueryChangeProfile)
ON_REGISTERED_MESSAGE(messageChangeProfile, &CMainFrame::OnChangeProfile)
ON_REGISTERED_MESSAGE(messageReconnect, &CMainFrame::OnReconnect)
ON_REGISTERED_MESSAGE(messageTerminate, &CMainFrame::OnExitNow)
ON_REGISTERED_MESSAGE(messageExitNow, &CMainFrame::OnExitNow)
ON_REGISTERED_MESSAGE(messageConnectRequest, &CMainFrame::OnConnectRequest)
ON_REGISTERED_MESSAGE(messageShowButton, &CMainFrame::OnShowToolBarButton)
ON_REGISTERED_MESSAGE(messageExitShell, &CMainFrame::OnExitShell)
ON_REGISTERED_MESSAGE(messageNewBrowserWindow, &CMainFrame::OnNewBrowserWindow)
ON_MESSAGE(messageRunCommand, &CMainFrame::OnRunCommand)
ON_MESSAGE(shell::message::rebuildSideBar, &CMainFrame::OnRebuildSideBar)
END_MESSAGE_MAP()

CMainFrame::CMainFrame() : m_strProfile(CProfileReg::GetDefaultProfileName()) {
  registerMessages();
  platform::acceptFromPrograms(messageRunCommand);
  // The path may stand in quotes. They are taken off only for the test whether the file exists and
  // stay in the member, as OnChat needs them. If the file is missing the member is emptied, and
  // neither the menu nor the tool bar offers the program.
  m_strChatProgram =
      basekit::readText(HKEY_LOCAL_MACHINE, CString(CBrambleApp::browserKey) + "\\Chat", "Path");
  if (!FileExists(CString(m_strChatProgram).Trim("\""))) m_strChatProgram.Empty();
  // The window's place must be known before PreCreateWindow asks for it.
  RetrieveLayout();
}

// ---- Questions to the components ---------------------------------------------------------------

bool CMainFrame::CanExitApplication() const {
  // The result is the component that objects, or null if none does. Its path goes to the log, so
  // that one can see there who kept the shell open.
  const TExternalModule* const refusal =
      Components().FindRefusal(COMPONENT_FUNCTION(CanExitApplication));
  if (refusal)
    CLogTrace::sTrace(1, "CanExitApplication() return FALSE from %s", CString(refusal->m_szPath));
  return !refusal;
}

bool CMainFrame::CanDisconnectFromNetwork() const {
  const TExternalModule* const refusal =
      Components().FindRefusal(COMPONENT_FUNCTION(CanDisconnectFromNetwork));
  if (refusal)
    CLogTrace::sTrace(1, "CanDisconnectFromNetwork() return FALSE from %s",
                      CString(refusal->m_szPath));
  return !refusal;
}

bool CMainFrame::CanChangeProfile() const {
  return !Components().FindRefusal(COMPONENT_FUNCTION(CanChangeProfile));
}

// ---- The connection ----------------------------------------------------------------------------

LRESULT CMainFrame::OnConnectionManager(WPARAM notice, LPARAM detail) {
  // For most notices the result says nothing. For the question whether the line may go, 0 agrees
  // and BROADCAST_QUERY_DENY objects.
  switch (notice) {
    case noticeState:
      if (detail == stateConnected) ConnectionMade();
      // Both ways of losing the line end in one method, which gets the state to tell them apart.
      if (detail == stateDisconnected || detail == stateSuspended) ConnectionDown(detail);
      if (detail == stateResumed) ConnectionVerified();
      return 0;
    case noticeMayDisconnect:
      return CanDisconnectFromNetwork() ? 0 : BROADCAST_QUERY_DENY;
    case noticeDisconnectAnswer:
      // The components stop their traffic only once the disconnection is settled; after a refusal
      // they carry on undisturbed.
      if (detail == answerGoesAhead)
        Components().FindRefusal(COMPONENT_FUNCTION(StopCurrentNetActivity));
      return 0;
    case noticeExits:
      // A manager that announces its end isn't to be started again by MissManager.
      KillTimer(managerTimer);
      return 0;
    default:
      return 0;
  }
}

// One that was killed has told nobody that its line went with it. The next one does.
void CMainFrame::MissManager() {
  if (m_bExiting || IsManagerRunning()) return;
  // Stopped first, so that one absence leads to one start. ConnectionUp sets the timer again.
  KillTimer(managerTimer);
  Startdialhub(TRUE);
}

void CMainFrame::ShowSignOnButton(BOOL connected) {
  m_wndToolBar.ShowButton(ID_SHELL_SIGN_OFF, connected);
  m_wndToolBar.ShowButton(ID_SHELL_SIGN_ON, !connected);
}

bool CMainFrame::IsOnline() {
  return CConnectionHelper::IsConnectedToNetwork(FALSE) && !GetOfflineMode();
}

void CMainFrame::OnUpdateSignOn(CCmdUI* item) {
  // Exactly one of the two commands is enabled. Online, the left side is false: it equals the
  // comparison for signing off, which is enabled, and differs from the one for signing on, which
  // is grey.
  item->Enable(!IsOnline() == (item->m_nID == ID_SHELL_SIGN_ON));
}

// Who works off line goes on so, whatever connects the computer meanwhile.
void CMainFrame::ConnectionMade() {
  // The cancel ends the loop in AskWhatNow, which finds the computer connected and asks no more.
  if (m_pLossQuestion) m_pLossQuestion->EndDialog(IDCANCEL);  // it has answered itself
  // Off line by choice, only the state and the kind of the line are noted. The components aren't
  // told, and the buttons stay as they are.
  if (!GetOfflineMode()) return ConnectionUp();
  CConnectionHelper::m_nConnectedState = TRUE;
  m_bDialup = CConnectionHelper::IsDialupConnection(TRUE);
}

// Brings the whole shell on line: the offline mode ends, the frame is released, the buttons change
// and the components hear of it last, when everything they might ask about is up to date. Connect
// also calls it when the computer is connected already.
void CMainFrame::ConnectionUp() {
  m_bOwnHangUp = FALSE;
  SetOfflineMode(FALSE);
  // The frame was disabled by Connect. Reading and clearing the flag in one step means that it is
  // released and brought forward just once for each sign-on.
  if (std::exchange(m_bSigningOn, FALSE)) {
    EnableWindow(TRUE);
    SetForegroundWindow();
  }
  CConnectionHelper::m_nConnectedState = TRUE;
  // Every three seconds MissManager looks whether the connection manager is still there. Setting a
  // timer that runs already only starts its interval anew.
  SetTimer(managerTimer, 3000, nullptr);
  ShowSignOnButton(TRUE);
  // Before the components use the line: once it has dropped again, nobody knows.
  m_bDialup = CConnectionHelper::IsDialupConnection(TRUE);
  m_bComponentsOnline = TRUE;
  Components().CallAll(COMPONENT_FUNCTION(ConnectionEstablished));
}

// The computer is awake again, or a network card has taken the place of a line.
void CMainFrame::ConnectionVerified() {
  // A hang-up that was expected before is no longer pending, so the next loss counts as a real
  // one.
  m_bOwnHangUp = FALSE;
  CConnectionHelper::IsDialupConnection(TRUE);  // m_bDialup stays: who has dialed may do so again
  platform::endLostConnections();
  Components().CallAll(COMPONENT_FUNCTION(ConnectionVerified));
}

// Separates what the components must know from what the user must be asked. A lost line does both,
// a suspended one neither, a hang-up of the shell's own only the first. While the program ends,
// nothing is done.
void CMainFrame::ConnectionDown(LPARAM reason) {
  if (m_bExiting) return;
  // A computer that sleeps goes on with its connection when it wakes.
  const bool lost = reason == stateDisconnected;
  CConnectionHelper::m_nConnectedState = !lost;
  const bool isOffline = GetOfflineMode() != 0;
  // Someone who works off line may still have components that were told they are on line: Leave
  // sets the mode before it hangs up. They must hear of the loss too, while those that know
  // already aren't told twice.
  if (lost && (m_bComponentsOnline || !isOffline)) LeaveNetwork();
  // The exchange stands first so that the flag is cleared by this notice in each case; otherwise
  // it would silence a later, unexpected loss.
  if (std::exchange(m_bOwnHangUp, FALSE) || !lost || isOffline) return;
  ReplyMessage(0);  // whoever told it doesn't wait for the user
  AskWhatNow();
}

void CMainFrame::LeaveNetwork() {
  ShowSignOnButton(FALSE);
  m_bComponentsOnline = FALSE;
  Components().CallAll(COMPONENT_FUNCTION(ConnectionTerminated));
}

void CMainFrame::AskWhatNow() {
  // The flag is shared with Leave, so the two exit dialogs can't stand over each other. A line
  // lost while the user is deciding how to leave brings no second question.
  if (m_bAsking) return;
  m_bAsking = TRUE;
  INT_PTR result;
  int choice;
  // The dialog ignores its own cancel, so IDCANCEL comes from ConnectionMade. If the line has
  // dropped again before the loop tests it, the question is put once more.
  do {
    CConnectionNADlg dialog(m_bDialup, this);
    // The pointer is valid only while the dialog runs; ConnectionMade uses it to close the dialog
    // from outside.
    m_pLossQuestion = &dialog;
    result = dialog.DoModal();
    m_pLossQuestion = nullptr;
    choice = dialog.GetChoice();
  } while (result == IDCANCEL && !m_bExiting && !CConnectionHelper::IsConnectedToNetwork(FALSE));
  m_bAsking = FALSE;
  // Without an answer the session has ended, or the connection is back.
  if (m_bExiting || result != IDOK) return;
  switch (choice) {
    case CConnectionNADlg::connect:
      Connect();
      break;
    case CConnectionNADlg::exit:
      ExitByQuestion();
      break;
    default:
      WorkOffline();
  }
}

// Until the person signs on again: a network card may still connect the computer.
void CMainFrame::WorkOffline() {
  // The mode is set before the components hear of it, so they find it in force. After a lost line
  // ConnectionDown has told them already, and the flag keeps them from being told again.
  SetOfflineMode(TRUE);
  if (m_bComponentsOnline) LeaveNetwork();
  for (POSITION place = shellApp().GetFirstDocTemplatePosition(); place;)
    if (auto* const kind =
            dynamic_cast<CBaseMultiDocTemplate*>(shellApp().GetNextDocTemplate(place)))
      kind->PrepareToWorkOffline();
}

void CMainFrame::OnSignOn() { Connect(); }

LRESULT CMainFrame::OnConnectRequest(WPARAM window, LPARAM) {
  // Kept until the outcome is known, which can be long after this call returns. The result here
  // says only whether the connection exists or an attempt has begun; AnswerRequester sends the
  // rest.
  m_hRequester = HWND(static_cast<DWORD>(window));
  return Connect();
}

// Has three outcomes: the computer is connected already and all is done at once, the sign-on
// program can't be started, or it runs and the frame waits. In the last case true doesn't mean
// that there is a connection yet.
bool CMainFrame::Connect() {
  if (CConnectionHelper::IsConnectedToNetwork(FALSE)) {
    ConnectionUp();
    AnswerRequester(TRUE);
    return true;
  }
  if (!CBrambleApp::StartSignOn("/R")) {
    EMessageBox(IDS_NO_SIGN_ON);
    return false;
  }
  // Comes only after the program has started, since a failed start would leave a frame that nobody
  // enables again. From here on WaitForSignOn, OnReconnect or ConnectionUp leads out of the
  // waiting.
  EnableWindow(FALSE);
  constexpr DWORD longestStart = 30'000;
  m_bSigningOn = TRUE;
  m_bFormerTold = FALSE;
  // The program has 30 seconds to appear. Once it is seen, WaitForSignOn moves the limit along
  // with it.
  m_dwSignOnLimit = GetTickCount() + longestStart;
  SetTimer(signOnTimer, 500, nullptr);
  return true;
}

void CMainFrame::AnswerRequester(WPARAM result) {
  // The handle is cleared before the message is sent, because other messages can come in while
  // SendMessage waits. So each request is answered once, and without a requester nothing is sent.
  const HWND requester = std::exchange(m_hRequester, HWND());
  if (requester)
    ::SendMessage(requester, RegisterWindowMessage(shell::message::connectStatus), result, 0);
}

void CMainFrame::OnTimer(UINT_PTR timer) {
  if (timer == signOnTimer)
    WaitForSignOn();
  else if (timer == managerTimer)
    MissManager();
  else
    CBaseMDIFrameWnd::OnTimer(timer);
}

// The program that signs on tells how it went, unless it ends in another way.
void CMainFrame::WaitForSignOn() {
  constexpr DWORD longestGap = 2000;  // until the next one, which has waited for its end
  const DWORD now = GetTickCount();
  // ConnectionUp and OnReconnect end the waiting without touching the timer, which stops itself
  // here at its next tick.
  if (!m_bSigningOn) {
    KillTimer(signOnTimer);
  } else if (IsProfileManagerRunning()) {
    // As long as the program runs the limit keeps two seconds ahead. When it ends, that much time
    // is left for its message or for a successor.
    m_dwSignOnLimit = now + longestGap;
  } else if (static_cast<LONG>(now - m_dwSignOnLimit) > 0) {
    // The only news so far was of an earlier line that is down again, so the sign-on the person
    // asked for is begun anew. Otherwise the program ended without a word, which counts as a
    // failure: the frame is released and the requester told.
    if (m_bFormerTold)
      Connect();
    else
      OnReconnect(FALSE, 0);
  }
}

LRESULT CMainFrame::OnReconnect(WPARAM result, LPARAM) {
  // The message alone isn't believed: the line may have dropped since it was sent, so the present
  // state is asked for too.
  const BOOL isConnected = result && CConnectionHelper::IsConnectedNow();
  if (m_bSigningOn && result && !isConnected) {
    // It tells of a line that was hung up meanwhile. The person has asked for another one since.
    m_bFormerTold = TRUE;
    return 0;
  }
  // The frame may have been released by ConnectionUp already; then there is nothing to enable.
  if (std::exchange(m_bSigningOn, FALSE)) EnableWindow(TRUE);
  if (IsWindowEnabled()) SetForegroundWindow();  // else a dialog is open
  // Where the computer was connected all the time nobody else tells.
  if (isConnected && !m_bComponentsOnline && !GetOfflineMode()) ConnectionUp();
  // The requester gets the result as it was reported, after the shell itself has been brought up
  // to date.
  AnswerRequester(result);
  return 0;
}

// True means that no dialed line is in the way any more, not that one was really hung up.
bool CMainFrame::HangUpAll() {
  const CManagerPatience patience;
  CComPtr<IOHConnect> manager;
  // A failure to reach the manager arrives as an exception. It is deleted, as MFC requires of the
  // catcher, and the empty pointer then tells the rest.
  try {
    CoCreateInstance(CLSID_OHConnect, CLSCTX_ALL, &manager);
  } catch (CException* exception) {
    exception->Delete();
  }
  if (!manager) {
    trace("pConnect == NULL");
    return !m_bDialup;  // nobody knows whether the line is free
  }
  // ConnectionDown uses the flag to leave out its question. If the hang-up fails it must be taken
  // back, or the next real loss would pass in silence.
  m_bOwnHangUp = TRUE;  // the news may come before the answer
  if (SUCCEEDED(manager->HangUpAll())) return true;
  m_bOwnHangUp = FALSE;
  trace("pConnect->HangUpAll() failed");
  return false;
}

// ---- The profile -------------------------------------------------------------------------------

LRESULT CMainFrame::OnQueryChangeProfile(WPARAM, LPARAM) { return CanChangeProfile(); }

LRESULT CMainFrame::OnChangeProfile(WPARAM, LPARAM) {
  const CString profile = CProfileReg::GetDefaultProfileName();
  // The message can come without a change, and names that differ only in case are the same
  // profile. The components then don't load it again.
  if (profile.CompareNoCase(m_strProfile) == 0) return 0;
  Components().CallAll(COMPONENT_FUNCTION(LoadNewProfile), LPCSTR(profile));
  // From now on the title and the section for the bars' state follow the new profile.
  m_strProfile = profile;
  ReadProfileSettings();
  OnUpdateFrameTitle(TRUE);
  return 0;
}

// ---- The end -----------------------------------------------------------------------------------

void CMainFrame::PrepareToExit() {
  Components().CallAll(COMPONENT_FUNCTION(PrepareToExitApplication));
}

// The components keep unfinished work before they are asked whether they can end. If one refuses,
// nothing has been prepared and the shell goes on; otherwise the window closes without the logout
// dialog.
BOOL CMainFrame::ExitByQuestion() {
  Components().CallAll(COMPONENT_FUNCTION(KeepUnfinishedWork));
  if (!CanExitApplication()) return FALSE;
  PrepareToExit();
  CloseForGood();
  return TRUE;
}

void CMainFrame::CloseForGood() {
  // Must be set before the message, as OnClose would otherwise ask the user. If a document keeps
  // the window open, OnClose clears it again.
  m_bExiting = TRUE;
  SendMessage(WM_CLOSE);
}

void CMainFrame::OnClose() {
  // With the decision made already, the question is skipped. Otherwise Leave asks, and has
  // prepared the components when it returns true.
  if (!m_bExiting && !Leave()) return;
  m_bExiting = TRUE;
  SaveLayout();
  // The frame object may be gone after the base class has closed the window, so no member is
  // touched until the noted handle has proved that the window still exists.
  const HWND window = m_hWnd;
  CBaseMDIFrameWnd::OnClose();
  if (!::IsWindow(window)) return;
  m_bExiting = FALSE;  // a document wants to be kept
  // The components had been told to prepare for the end and must learn that they go on working.
  Components().CallAll(COMPONENT_FUNCTION(ExitWasTakenBack));
}

void CMainFrame::OnSignOff() {
  // Leave has asked and prepared everything, so the close that follows asks nothing more. While
  // the shell is ending already the command does nothing.
  if (!m_bExiting && Leave()) CloseForGood();
}

// Windows can't close under an open dialog. What they hold is kept when the session ends.
BOOL CMainFrame::OnQueryEndSession() { return !IsWindowEnabled() || CanExitApplication(); }

// The window closes when the program ends. The connection may go before it.
void CMainFrame::OnEndSession(BOOL ending) {
  // The exchange lets the preparation run once, even if the user had begun to leave. The flag also
  // keeps ConnectionDown from asking when the line goes during the shutdown. If the session
  // doesn't end after all, nothing happens.
  if (ending && !std::exchange(m_bExiting, TRUE)) PrepareToExit();
}

// Asks how the user wants to leave and carries the choice out up to the closing, which is left to
// the caller. False covers a cancel, a refusal, a failed hang-up and the choice to stay and work
// off line.
bool CMainFrame::Leave() {
  if (m_bAsking) return false;
  const bool connected = CConnectionHelper::IsConnectedToNetwork(FALSE) != 0;
  const bool dialed = connected && CConnectionHelper::IsDialupConnection(FALSE);
  m_bAsking = TRUE;
  // The remembered choice is offered only with a connection; without one it is plain exit. The
  // dialog is told that there is nothing to hang up if the line isn't a dialed one.
  CLogoutDlg dialog(connected ? CLogoutDlg::GetRemembered() : CLogoutDlg::exit, !dialed, this);
  const bool decided = dialog.DoModal() == IDOK;
  m_bAsking = FALSE;
  if (!decided) return false;

  trace("Entering CMainFrame::Disconnect()");
  const auto hangUp = [this] {
    trace("DisconnectRAS()");
    if (!HangUpAll()) return false;
    trace("DisconnectRAS() succeeded");
    return true;
  };
  const auto mayDisconnect = [this] {
    trace("CanDisconnectFromNetwork()");
    return CanDisconnectFromNetwork();
  };
  const auto mayExit = [this] {
    trace("CanExitApplication()");
    return CanExitApplication();
  };
  bool leaves = false;
  switch (dialog.GetChoice()) {
    case CLogoutDlg::exitAndDisconnect:
      // Both questions come before the hang-up, so a refusal leaves the line as it was. A
      // connection that wasn't dialed is left alone, and only the exit is asked about.
      leaves = dialed ? mayDisconnect() && mayExit() && hangUp() : mayExit();
      break;
    case CLogoutDlg::exit:
      leaves = mayExit();
      break;
    case CLogoutDlg::signOnAsOther:
      // The other program takes over the sign-on. The shell ends only if it could be started.
      leaves = CanChangeProfile() && CBrambleApp::StartSignOn("/D");
      break;
    default:
      if (!mayDisconnect()) break;
      // The mode also keeps ConnectionDown from asking what to do about the line the user gave up.
      // If the hang-up fails it is taken back, and the shell stays on line.
      SetOfflineMode(TRUE);  // before the network takes the line's place
      if (hangUp())
        WorkOffline();
      else
        SetOfflineMode(FALSE);
  }
  if (leaves) PrepareToExit();
  trace("Leaving CMainFrame::Disconnect()");
  return leaves;
}

LRESULT CMainFrame::OnExitNow(WPARAM level, LPARAM) {
  // At level 2 and above, and while the shell is ending, it agrees without asking.
  if (level >= 2 || m_bExiting) return 1;
  SetForegroundWindow();
  // No is the default button, so a stray Enter doesn't end the shell.
  const int answer = EMessageBox(IDS_ASK_EXIT, MB_YESNO | MB_ICONQUESTION | MB_DEFBUTTON2);
  // A refusal by a component denies the request just as the user's No does.
  return answer == IDYES && ExitByQuestion() ? 1 : BROADCAST_QUERY_DENY;
}

LRESULT CMainFrame::OnExitShell(WPARAM parts, LPARAM) {
  using namespace shell::message;
  const int remembered = CLogoutDlg::GetRemembered();
  // A part is wanted if the caller names it, or if the caller leaves it to the remembered choice
  // and that fits. The choice 0, exitAndDisconnect, fits both parts, 1, exit, only the closing, 3,
  // workOffline, only the disconnection, and 2, signOnAsOther, neither.
  const auto wanted = [parts, remembered](ExitParts part, int alsoFor) {
    return (parts & part) ||
           (parts == exitAsRemembered &&
            (remembered == CLogoutDlg::exitAndDisconnect || remembered == alsoFor));
  };
  // The && chain keeps the order: only a dialed line matters, the components are asked, and then
  // it is hung up. A refusal or a failure returns 0, and the shell stays.
  if (wanted(exitDisconnect, CLogoutDlg::workOffline) &&
      CConnectionHelper::IsDialupConnection(FALSE) && (!CanDisconnectFromNetwork() || !HangUpAll()))
    return 0;
  if (wanted(exitClose, CLogoutDlg::exit) && !CanExitApplication()) return 0;
  PrepareToExit();
  CloseForGood();
  return 1;
}

// ---- Other requests ----------------------------------------------------------------------------

LRESULT CMainFrame::OnShowToolBarButton(WPARAM command, LPARAM show) {
  return m_wndToolBar.ShowButton(static_cast<UINT>(command), LOWORD(static_cast<DWORD>(show)) != 0);
}

// From another thread of this program: both parameters are pointers.
LRESULT CMainFrame::OnNewBrowserWindow(WPARAM stream, LPARAM address) {
  // The sender must be waiting in SendMessage, or its pointers might no longer be valid when they
  // are used here. From another program they would mean nothing in this address space.
  if (!stream || !InSendMessage() || platform::isFromOtherProgram()) return 0;
  auto* const out = reinterpret_cast<IStream**>(stream);
  *out = nullptr;
  IDispatch* control = nullptr;
  const BOOL opened = Components().CallOne(browserComponent, COMPONENT_FUNCTION(CreateNewBrowser),
                                           &control, reinterpret_cast<LPCSTR>(address), 0);
  // An interface pointer can't simply be used in another thread's apartment. The stream carries it
  // there, and the sender gets its own pointer out of it; without a control the sender finds null.
  if (opened && control)
    CoMarshalInterThreadInterfaceInStream(IWebBrowser2::interfaceId, control, out);
  return opened;
}

// The text comes through the registry: an address in the message could be another program's.
// Other firms' programs have one value for it.
LRESULT CMainFrame::OnRunCommand(WPARAM, LPARAM handedLine) {
  // Before the shell has started, a handed line is left in the registry and not lost. The single
  // value of other programs isn't held back in this way.
  if (m_bExiting || (handedLine && !shellApp().IsStarted())) return 0;
  BringWindowToTop();
  SetForegroundWindow();
  constexpr char value[] = "BrambleRunCommand";
  CString line;
  if (handedLine) {
    // The number is the name of the registry value. If the line is gone it has been dealt with
    // already, and it isn't run twice.
    if (!takeHandedLine(static_cast<DWORD>(handedLine), line)) return 0;
  } else {
    line = basekit::readText(HKEY_LOCAL_MACHINE, basekit::versionKey, value);
    // Deleted at once, so that a later message without a new text doesn't repeat the old command.
    basekit::deleteValue(HKEY_LOCAL_MACHINE, basekit::versionKey, value);
  }
  return shellApp().OnRunCommand(line);
}

LRESULT CMainFrame::OnRebuildSideBar(WPARAM, LPARAM) {
  // The components are told whether the bar is visible now; one that ends up without tabs is
  // hidden.
  FillSideBar(m_wndSideBar.IsVisible());
  return 1;
}
