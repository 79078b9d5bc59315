#include "suite/update/patchcore/manager/update_manager.h"

#include <random>

#include "suite/basekit/basekit.h"
#include "suite/basekit/registry/subkeys.h"
#include "suite/update/patchcore/client/client_session.h"
#include "suite/update/patchcore/library.h"
#include "suite/update/patchcore/manager/channel_worker.h"
#include "suite/update/patchcore/manager/closed_programs.h"
#include "suite/update/patchcore/manager/own_thread.h"

std::atomic<int> CUpdateMng::m_bConnected = FALSE;
std::atomic<int> CUpdateMng::m_bShutting = FALSE;
std::atomic<int> CUpdateMng::m_nWorking = 0;
CCriticalSection CUpdateMng::m_csAddNewChannel;
CCriticalSection CUpdateMng::m_csGetNumber;

static std::vector<CString> componentNames() {
  CRegistry components;
  if (!basekit::openKey(components, HKEY_LOCAL_MACHINE, componentsKey)) return {};
  return basekit::subkeysOf(components);
}

// --- Begin and end ---

CUpdateMng::CUpdateMng() {
  constexpr DWORD usualThreshold = 15;
  SetUpdateManagerShutting(FALSE);
  ManagedUpdates mode;
  mode.threshold =
      static_cast<int>(basekit::readNumber(componentsKey, "UpdateThreshold", usualThreshold));
  mode.name = "Update Manager";
  mode.userData = this;
  mode.lineChanged = OnLineChanged;
  ClientSession::StartManaged(mode);
}

CUpdateMng::~CUpdateMng() {
  StopThreads();
  if (m_pThread) MsgWaitAndDispatchSingle(m_pThread->m_hThread, INFINITE);
  ClientSession::StopManaged();
}

void CUpdateMng::OnLineChanged(int isUsable, void* manager) {
  static_cast<CUpdateMng*>(manager)->m_bLineUsable = isUsable;
}

void CUpdateMng::Start() {
  ++m_nWorking;
  m_pThread = beginOwnThread(StartUpdater, this);
}

UINT CUpdateMng::StartUpdater(void* manager) {
  ENTER_LIBRARY();
  auto& self = *static_cast<CUpdateMng*>(manager);
  // An installation that was broken off leaves them.
  SetUpdateMode(FALSE);
  SetChannelUpdateMode(FALSE);
  self.GetRegistryEntries();
  self.StartThreadManager();
  --m_nWorking;
  return 1;
}

void CUpdateMng::StartThreadManager() {
  ForEachWorker([](ChannelWorker& worker) { worker.Start(); });
  WaitForSingleObject(m_stop, INFINITE);
  ForEachWorker([](ChannelWorker& worker) { worker.WaitForEnd(); });
}

int CUpdateMng::Exit() {
  CleanUP();
  return 1;
}

void CUpdateMng::StopThreads() {
  constexpr DWORD patience = 5000;
  SetUpdateManagerShutting(TRUE);
  {
    const CSingleLock lock(&m_lock, TRUE);
    m_ends = true;
  }
  ForEachWorker([](ChannelWorker& worker) { worker.End(); });
  m_stop.SetEvent();
  // The workers' windows have owners in this thread, which must go on answering them.
  if (m_pThread) MsgWaitAndDispatchSingle(m_pThread->m_hThread, patience);
}

BOOL CUpdateMng::HasEnded() const {
  return !m_pThread || WaitForSingleObject(m_pThread->m_hThread, 0) == WAIT_OBJECT_0;
}

// --- Channels ---

void CUpdateMng::GetRegistryEntries() {
  for (const CString& component : componentNames()) GetRegestry(component);
}

int CUpdateMng::GetRegestry(const CString& component) {
  std::unique_ptr<CChThread> channel = CChThread::Read(component);
  if (!channel) return -1;
  const CSingleLock lock(&m_lock, TRUE);
  const auto isSame = [&](const auto& worker) {
    return worker->GetChannel().GetComponent() == component;
  };
  if (m_ends || std::ranges::any_of(m_workers, isSame)) return -1;
  const int index = static_cast<int>(m_workers.size());
  m_workers.push_back(std::make_unique<ChannelWorker>(*this, index, std::move(channel)));
  UpdateUI(UM_CHANNEL_ADDED, static_cast<WPARAM>(index));
  return index;
}

int CUpdateMng::AddNewChannel(const CString& component) {
  const CSingleLock lock(&m_csAddNewChannel, TRUE);
  const std::vector<CString> names = componentNames();
  if (std::ranges::find(names, component) == names.end()) return 1;
  const int channel = GetRegestry(component);
  if (channel >= 0) GetWorker(channel)->Start();
  return 1;
}

ChannelWorker* CUpdateMng::GetWorker(int channel) const {
  const CSingleLock lock(&m_lock, TRUE);
  const auto index = static_cast<std::size_t>(channel);
  return index < m_workers.size() ? m_workers[index].get() : nullptr;
}

template <class Action>
void CUpdateMng::ForEachWorker(const Action& action) const {
  for (int channel = 0; ChannelWorker* const worker = GetWorker(channel); ++channel)
    action(*worker);
}

int CUpdateMng::GetChannelCount() const {
  const CSingleLock lock(&m_lock, TRUE);
  return static_cast<int>(m_workers.size());
}

CChThread* CUpdateMng::GetChannel(int channel) const {
  ChannelWorker* const worker = GetWorker(channel);
  return worker ? &worker->GetChannel() : nullptr;
}

void CUpdateMng::SetChannelState(int channel, int state) {
  CChThread* const record = GetChannel(channel);
  if (!record) return;
  record->ChangeStatus([=](CChThread::Status& status) { status.state = state; });
  UpdateUI(UM_CHANNEL_STATE, static_cast<WPARAM>(channel));
}

// --- What the user wants ---

void CUpdateMng::Subscribe(int channel, int isSubscribed) {
  CChThread* const record = GetChannel(channel);
  if (!record) return;
  const bool isStored = basekit::writeValue(HKEY_LOCAL_MACHINE, record->GetKeyPath(), "Subscribed",
                                            DWORD(isSubscribed != 0));
  if (!isStored && isSubscribed) return;  // the list goes on showing what holds
  record->ChangeStatus([=](CChThread::Status& status) { status.isSubscribed = isSubscribed != 0; });
}

// A new subscription also gives a channel another chance that had come to rest.
void CUpdateMng::StartSubscribedThread(int channel) {
  ChannelWorker* const worker = GetWorker(channel);
  if (!worker || !worker->GetChannel().GetStatus().isSubscribed) return;
  SetChannelState(channel, channelWaits);
  worker->LookAgain();
}

void CUpdateMng::StopSubscribedThread(int channel) {
  ChannelWorker* const worker = GetWorker(channel);
  if (worker && !worker->GetChannel().GetStatus().isSubscribed) worker->LookAgain();
}

int CUpdateMng::StartUpdateNow(int channel) {
  if (ChannelWorker* const worker = GetWorker(channel)) worker->AskFor(CChThread::actionUpdateNow);
  return 1;
}

int CUpdateMng::UndoNow(int channel) {
  if (ChannelWorker* const worker = GetWorker(channel)) worker->AskFor(CChThread::actionUndo);
  return 1;
}

void CUpdateMng::StopThreadsOnLostConnection() {
  for (int channel = 0; CChThread* const record = GetChannel(channel); ++channel) {
    const int state = record->GetStatus().state;
    if (!record->IsActive() || state == channelFailed || state == channelIsUnknown) continue;
    ChannelWorker& worker = *GetWorker(channel);
    worker.LookAgain();  // what it does no longer changes the state
    SetChannelState(channel, channelLostConnection);
    worker.LookAgain();  // it may have begun anew meanwhile
  }
}

void CUpdateMng::StarThreadsAfterLostConnection() {
  for (int channel = 0; CChThread* const record = GetChannel(channel); ++channel)
    if (record->GetStatus().state == channelLostConnection) StartSubscribedThread(channel);
}

void CUpdateMng::RemindOfSnoozed() {
  constexpr DWORD usualDays = 7, secondsOfDay = 86'400;
  ForEachWorker([](ChannelWorker& worker) {
    const CString& key = worker.GetChannel().GetKeyPath();
    CTime since(0);
    if (!worker.GetChannel().IsInteractive() || !basekit::readNumber(key, "Snooze") ||
        !basekit::readValue(HKEY_LOCAL_MACHINE, key, "SnoozeTime", since) || since == CTime(0))
      return;
    const LONGLONG days = basekit::readNumber(key, "SnoozePeriod", usualDays);
    // A clock that was wrong then doesn't put it off for years.
    const LONGLONG passed = std::abs((CTime::GetCurrentTime() - since).GetTotalSeconds());
    if (passed >= days * secondsOfDay) worker.Remind();
  });
}

// --- Windows ---

void CUpdateMng::RegesterUI(CWnd* window) { m_hUI = window->GetSafeHwnd().number(); }

HWND CUpdateMng::GetUpdateUI() const {
  const HWND window(m_hUI.load());
  return IsWindow(window) ? window : HWND();
}

void CUpdateMng::SetFrameWnd(CWnd* window) { m_hFrame = window->GetSafeHwnd().number(); }

void CUpdateMng::UpdateUI(UINT message, WPARAM wParam, LPARAM lParam) const {
  if (const HWND window = GetUpdateUI()) PostMessage(window, message, wParam, lParam);
}

void CUpdateMng::ShowUI() const { PostMessage(GetFrameWnd(), WM_COMMAND, ID_SHOW_CHANNELS, 0); }

// --- For all ---

int CUpdateMng::GetNumber() {
  const CSingleLock lock(&m_csGetNumber, TRUE);
  static std::minstd_rand numbers(std::random_device{}());
  return static_cast<int>(numbers() & 0x7FFF);
}

void CUpdateMng::StartKilledApps() { startNotedPrograms(); }
