// Keeps every update channel of the suite alive: one worker for each, and what the user asks for.
#pragma once

#include <atomic>

#include "platform/classlib/events.h"
#include "platform/windows/framework/framework.h"
#include "suite/update/patchcore/channel/channel.h"

// Posted to the window that shows the channels. wParam is the channel.
inline constexpr UINT UM_CHANNEL_STATE = 2024;
inline constexpr UINT UM_UPDATE_STARTED = 2026;  // lParam: a CChThread::LastAction
inline constexpr UINT UM_ACTION_DONE = 2027;     // the same
inline constexpr UINT UM_CHANNEL_ADDED = 2028;
inline constexpr UINT UM_SCHEDULE_CHANGED = 2029;  // or the channel's error
// Opens the list of channels; a command of the frame window.
inline constexpr UINT ID_SHOW_CHANNELS = 32778;

class ChannelWorker;

// The program's window thread uses it and never waits for a worker, except a while at the end.
// Channels are numbered from 0 and stay until the object goes.
class EXPORTED CUpdateMng {
 public:
  CUpdateMng();
  virtual ~CUpdateMng();  // waits for its threads
  CUpdateMng(const CUpdateMng&) = delete;
  CUpdateMng& operator=(const CUpdateMng&) = delete;

  // Begins the thread that runs StartUpdater.
  void Start();
  // Looks after the channels until the end; `manager` is the object.
  static UINT StartUpdater(void* manager);
  // Asks all threads to end and waits five seconds. A worker that still installs goes on.
  int Exit();
  void CleanUP() { StopThreads(); }
  // Otherwise the object must stay for the rest of the program.
  BOOL HasEnded() const;
  // Whether threads of any such object still run.
  static BOOL IsWorking() { return m_nWorking > 0; }

  int GetChannelCount() const;
  CChThread* GetChannel(int channel) const;  // null beyond the last one
  void SetChannelState(int channel, int state);

  void Subscribe(int channel, int isSubscribed);
  // After a change of the subscription.
  void StartSubscribedThread(int channel);
  void StopSubscribedThread(int channel);
  int StartUpdateNow(int channel);
  int UndoNow(int channel);
  void StopThreadsOnLostConnection();
  void StarThreadsAfterLostConnection();
  // For a component that an update has brought.
  int AddNewChannel(const CString& component);
  // Of updates that the user has put off for a while that is over now.
  void RemindOfSnoozed();

  // These windows may belong to other threads.
  void RegesterUI(CWnd* window);
  void UnRegesterUI() { m_hUI = 0; }
  HWND GetUpdateUI() const;  // null while nothing is shown
  void SetFrameWnd(CWnd* window);
  void RemoveFrameWnd() { m_hFrame = 0; }
  HWND GetFrameWnd() const { return HWND(m_hFrame.load()); }
  void UpdateUI(UINT message, WPARAM wParam, LPARAM lParam = 0) const;
  void ShowUI() const;

  static void SetConnected(int isConnected) { m_bConnected = isConnected; }
  static int IsConnected() { return m_bConnected; }
  // As the update client sees it.
  BOOL IsLineUsable() const { return m_bLineUsable; }
  // From then on nothing new is shown to the user.
  static void SetUpdateManagerShutting(int isShutting) { m_bShutting = isShutting; }
  static int IsUpdateManagerShutting() { return m_bShutting; }
  static int GetNumber();  // a random one
  static void StartKilledApps();

 protected:
  void GetRegistryEntries();
  int GetRegestry(const CString& component);  // the new channel, or -1
  void StartThreadManager();
  void StopThreads();

 private:
  static void OnLineChanged(int isUsable, void* manager);
  ChannelWorker* GetWorker(int channel) const;
  template <class Action>
  void ForEachWorker(const Action& action) const;

  std::unique_ptr<CWinThread> m_pThread;
  CEvent m_stop{FALSE, TRUE};
  mutable CCriticalSection m_lock;  // for the list and the end
  std::vector<std::unique_ptr<ChannelWorker>> m_workers;
  bool m_ends = false;
  std::atomic<DWORD> m_hUI = 0;
  std::atomic<DWORD> m_hFrame = 0;
  std::atomic<BOOL> m_bLineUsable = TRUE;

  static std::atomic<int> m_bConnected;
  static std::atomic<int> m_bShutting;
  static std::atomic<int> m_nWorking;
  static CCriticalSection m_csAddNewChannel;
  static CCriticalSection m_csGetNumber;
};
