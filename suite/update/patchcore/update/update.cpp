#include "suite/update/patchcore/update/update.h"

#include <cstdio>

#include "suite/basekit/basekit.h"
#include "suite/basekit/registry/stored_value.h"
#include "suite/update/patchcore/client/account.h"
#include "suite/update/patchcore/client/client_session.h"
#include "suite/update/patchcore/client/notices.h"
#include "suite/update/patchcore/dialogs/notice_dialog.h"
#include "suite/update/patchcore/library.h"
#include "suite/update/patchcore/resource.h"

CCriticalSection CUpdate::m_csInit;
CCriticalSection CUpdate::m_csUpdateInstall;
CCriticalSection CUpdate::m_csFinishUpdate;
CCriticalSection CUpdate::m_csInstallDlg;

CUpdate::CUpdate(CUpdateMng* manager, int channel)
    : m_manager(*manager),
      m_nChannel(channel),
      m_channel(*manager->GetChannel(channel)),
      m_strUrl(m_channel.GetStatus().url),
      m_schedule(m_channel.GetKeyPath()),
      m_pSession(std::make_unique<ClientSession>()),
      m_pNotices(std::make_unique<UpdateNotices>(*this, *m_pSession)) {}

CUpdate::~CUpdate() { FinishSession(); }

// --- The actions ---

void CUpdate::SetMode(CChThread::LastAction mode) {
  m_mode = mode;
  m_bMayTalk = mode == CChThread::actionUpdateNow || GetOwner();
}

void CUpdate::GoOn() {
  if (IsTerminated() || !Init()) return;
  if (IsUndoWanted()) {
    RunUndo();
    return;
  }
  SetCanUndo(m_pSession->CanUndo() && !GetNo());
  if (IsDownloading() && m_channel.IsActive()) WriteScheduleTime(0);
  if (!CheckIfInstalling()) return;
  FinishInstallation();
  Settle(CChThread::actionInstall);
}

void CUpdate::RunScheduled() {
  constexpr DWORD usualDelay = 180;  // minutes, after an error
  SetMode(CChThread::actionUpdate);
  if (Update() != 0 && !IsTerminated()) std::fputs("error: Update fail\n", stderr);
  if (!IsTerminated() && !m_bTimeWritten)
    WriteScheduleTime(basekit::readNumber(componentsKey, "ErrorRescheduleTime", usualDelay));
  Settle(CChThread::actionUpdate);
}

void CUpdate::RunNow() {
  SetMode(CChThread::actionUpdateNow);
  SetState(channelUpdatesNow);
  if (FinishEarlier() && Init()) {
    if (GetNo() && HasDownload())
      InstallWaiting();
    else if (Download(atOnce) == 0)
      ProcessUpdate(atOnce);
  }
  Settle(CChThread::actionUpdateNow);
}

void CUpdate::RunUndo() {
  SetMode(CChThread::actionUndo);
  SetState(channelUndoes);
  if (IsUndoing()) {
    FinishInstallation();
  } else if (Init()) {
    if (GetNo() && !CheckIfInstalling() && !IsUndoWanted()) {
      DropOlderDownload();
      SetCanUndo(m_pSession->CanUndo());
    } else {
      UndoInstalled();
    }
  }
  Settle(CChThread::actionUndo);
}

// The client has forgotten the version once it has taken it back, though it is still installed.
void CUpdate::UndoInstalled() {
  m_pUpdating = std::make_unique<CMutex>(FALSE, updatingMutex);
  SetUndoWanted(TRUE);
  if (m_pSession->Undo()) {
    KeepRemoved();
    SetInstalling(FALSE);
    InstallPending();
  } else {
    SetUndoWanted(FALSE);
    WriteError(m_pNotices->GetLast());
  }
}

// What went wrong stays to be seen until the next action.
void CUpdate::Settle(CChThread::LastAction done) {
  m_pNotices->CloseWindow();
  CloseNotice();
  m_pUpdating.reset();
  switch (m_channel.GetStatus().state) {
    case channelIsUnknown:
    case channelFailed:
    case channelNotInitialized:
    case channelLostConnection:
    case channelCancelled:
      break;
    default:
      SetState(channelWaits);
  }
  const auto channel = static_cast<WPARAM>(m_nChannel);
  m_manager.UpdateUI(UM_SCHEDULE_CHANGED, channel);
  m_manager.UpdateUI(UM_ACTION_DONE, channel, done);
}

// --- The session ---

BOOL CUpdate::Init() {
  if (m_pSession->GetHandle()) return TRUE;
  UpdateClientSession request;
  request.channelFolder = m_channel.GetChannelDir();
  request.notify = UpdateNotices::OnNotice;
  request.getValue = UpdateNotices::OnValue;
  request.authenticate = UpdateNotices::OnAuthenticate;
  request.userData = m_pNotices.get();
  request.flags = 32;
  request.channelUrl = m_strUrl;
  {
    const CSingleLock lock(&m_csInit, TRUE);
    if (m_pSession->Open(request)) return TRUE;
  }
  std::fputs("error: could not initialize the update client\n", stderr);
  SetState(channelNotInitialized);
  if (GetOwner()) {
    CString text;
    text.Format(IDS_NOT_INITIALIZED, m_channel.GetStatus().name, m_pNotices->GetLast());
    Say(text, MB_ICONSTOP);
  }
  return FALSE;
}

// The update client then counts what it has downloaded as handed over.
void CUpdate::FinishSession() {
  const CSingleLock lock(&m_csFinishUpdate, TRUE);
  m_pSession->Close();
}

UpdateClientHandle CUpdate::GetUpdateSession(const char* channelFolder) const {
  return m_channel.GetChannelDir().CompareNoCase(channelFolder) == 0 ? m_pSession->GetHandle()
                                                                     : nullptr;
}

// --- Waiting ---

CUpdate::Pause CUpdate::Wait(DWORD milliseconds) {
  HANDLE events[] = {m_stop, m_reminder};
  switch (MsgWaitAndDispatch(2, events, milliseconds)) {
    case WAIT_TIMEOUT:
      return Pause::over;
    case WAIT_OBJECT_0 + 1:
      return Pause::reminded;
    default:
      return Pause::stopped;
  }
}

bool CUpdate::SleepUpdate(DWORD milliseconds) {
  return MsgWaitAndDispatchSingle(m_stop, milliseconds) == WAIT_TIMEOUT;
}

// By the clock, which goes on while the computer sleeps.
bool CUpdate::WaitUntilDue() {
  constexpr LONGLONG longestSleep = 600;  // seconds
  for (;;) {
    if (!m_schedule.IsSet()) m_schedule.SetNext();
    const auto due = m_schedule.GetDue();
    // What can't be noted must not be due without end.
    const LONGLONG left = due ? (*due - CTime::GetCurrentTime()).GetTotalSeconds() : longestSleep;
    const Pause pause =
        Wait(static_cast<DWORD>(std::clamp(left, LONGLONG{0}, longestSleep)) * 1000);
    if (pause == Pause::stopped) return false;
    if (pause == Pause::reminded) {
      if (Init()) InstallWaiting();
      m_reminder.ResetEvent();  // it may have come twice
    }
    if (pause == Pause::over && left <= longestSleep) return true;
  }
}

bool CUpdate::WaitforConnection() {
  constexpr DWORD interval = 120'000;
  while (!MayUseConnection(scheduled))
    if (!SleepUpdate(interval)) return false;
  return true;
}

// --- Talking ---

CString CUpdate::TextOf(UINT textId) const {
  CString text;
  text.Format(textId, m_channel.GetStatus().name);
  return text;
}

int CUpdate::Say(const CString& text, UINT type, DWORD topic) {
  if (CUpdateMng::IsUpdateManagerShutting()) return IDCANCEL;
  EMSGBOXEXPARAMS box{};
  box.cbSize = sizeof box;
  box.hwndOwner = m_pNotices->GetWindow() ? m_pNotices->GetWindow() : GetOwner();
  box.lpszText = text;
  box.lpszCaption = updateCaption;
  box.uType = type | MB_SETFOREGROUND | (topic ? MB_HELP : 0) | (box.hwndOwner ? 0 : MB_TOPMOST);
  box.lpszHelpFile = updateHelpFile;
  box.dwHelpID = topic;
  return EMessageBoxEx(&box);
}

void CUpdate::ShowNotice(UINT textId) {
  m_pNotice.reset();
  if (!CUpdateMng::IsUpdateManagerShutting())
    m_pNotice = std::make_unique<CNoticeDlg>(GetOwner(), textId);
}

void CUpdate::CloseNotice() { m_pNotice.reset(); }

// --- The channel's key ---

void CUpdate::WriteFlag(LPCSTR name, int value) {
  basekit::noteValue(HKEY_LOCAL_MACHINE, m_channel.GetKeyPath(), name, DWORD(value != 0));
}

bool CUpdate::CheckIfInstalling() const {
  return basekit::readNumber(m_channel.GetKeyPath(), "Installing") != 0;
}

bool CUpdate::IsDownloading() const {
  return basekit::readNumber(m_channel.GetKeyPath(), "Downloading") != 0;
}

bool CUpdate::IsUndoWanted() const {
  return basekit::readNumber(m_channel.GetKeyPath(), "UndoWanted") != 0;
}

bool CUpdate::IsUndoing() const {
  return CheckIfInstalling() && basekit::readNumber(m_channel.GetKeyPath(), "Undoing") != 0;
}

bool CUpdate::GetNo() const {
  return basekit::readNumber(m_channel.GetKeyPath(), "UserActNo") != 0;
}

void CUpdate::SetCanUndo(BOOL canUndo) {
  m_channel.ChangeStatus([=](CChThread::Status& status) { status.canUndo = canUndo; });
}

void CUpdate::WriteError(int code) {
  basekit::noteValue(HKEY_LOCAL_MACHINE, m_channel.GetKeyPath(), "Err", code);
}

int CUpdate::ReadError(const CChThread* channel) {
  return static_cast<int>(basekit::readNumber(channel->GetKeyPath(), "Err"));
}

// An action that ends because the connection was lost leaves this to be seen.
void CUpdate::SetState(int state) {
  if (IsTerminated() && m_channel.GetStatus().state == channelLostConnection) return;
  m_manager.SetChannelState(m_nChannel, state);
}

void CUpdate::Fail(WORD code) {
  SetState(code == updateChannelUnknown || code == updateServerUnknown ? channelIsUnknown
                                                                       : channelFailed);
  WriteError(code);
  m_manager.UpdateUI(UM_SCHEDULE_CHANGED, static_cast<WPARAM>(m_nChannel));
}

void CUpdate::InitilizeSchedule() {
  m_schedule.SetNext();
  m_bTimeWritten = TRUE;
  m_manager.UpdateUI(UM_SCHEDULE_CHANGED, static_cast<WPARAM>(m_nChannel));
}

void CUpdate::WriteScheduleTime(DWORD minutes) {
  m_schedule.SetNextIn(minutes);
  m_bTimeWritten = TRUE;
}

// What the provider says of the channel now.
void CUpdate::GetNewValues() {
  if (!m_pSession->GetHandle()) return;
  const auto take = [this](LPCSTR name, auto store) {
    const CString value = m_pSession->GetProperty(name);
    if (!value.IsEmpty()) store(name, value);
  };
  const CString& key = m_channel.GetKeyPath();
  const auto storeText = [&](LPCSTR name, const CString& value) {
    basekit::noteValue(HKEY_LOCAL_MACHINE, key, name, value);
  };
  const auto storeNumber = [&](LPCSTR name, const CString& value) {
    basekit::noteValue(HKEY_LOCAL_MACHINE, key, name, static_cast<DWORD>(std::atoll(value)));
  };
  for (const LPCSTR name : {"URL", "Name", "Info"}) take(name, storeText);
  for (const LPCSTR name : {"Type", "Subscribed", "Long", "Emergency", "Friendly"})
    take(name, storeNumber);
  m_channel.ReadDescription();
}

// --- Attempts ---

DWORD CUpdate::GetAttempts() { return getAttempts(); }
void CUpdate::ForgetAttempts() { forgetAttempts(); }
BOOL CUpdate::HasTooManyAttempts() { return getAttempts() >= mostAttempts; }
