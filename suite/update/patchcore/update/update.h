// One action on one update channel: a scheduled update, an immediate one, or an undo.
#pragma once

#include "platform/classlib/events.h"
#include "suite/basekit/programs/update_objects.h"
#include "suite/update/patchcore/channel/schedule.h"
#include "suite/update/patchcore/manager/update_manager.h"

class ClientSession;
class CNoticeDlg;
class UpdateNotices;

// Held from the download, or the begin of an undo, until the user has read how the installation
// ended.
inline constexpr char updatingMutex[] = "Q50_Installing_Mutex";

// Lives as long as the action, on the thread of the channel's worker. The install engine gets it as
// its context. What it downloads waits in the channel's folder until it is installed; the values of
// the channel's key tell how far it has come, so that the next start goes on from there.
class EXPORTED CUpdate : public CUpdateContext {
 public:
  // How Download and ProcessUpdate are called.
  enum Mode : int { atOnce = 0, scheduled = 1 };

  CUpdate(CUpdateMng* manager, int channel);
  ~CUpdate() override;
  CUpdate(const CUpdate&) = delete;
  CUpdate& operator=(const CUpdate&) = delete;

  // --- The actions
  void GoOn();  // with what a restart or a crash broke off
  void RunScheduled();
  void RunNow();
  void RunUndo();

  // From any thread: ends a wait at once, and the update client's work at its next notice.
  void SetTerminated() { m_stop.SetEvent(); }
  BOOL IsTerminated() const { return WaitForSingleObject(m_stop, 0) == WAIT_OBJECT_0; }
  // From any thread: asks once more about an update that waits to be installed.
  void Remind() { m_reminder.SetEvent(); }

  // --- Their steps
  BOOL Init();                  // opens the session with the update client
  int Update();                 // waits for its time; 0 when all went well
  int Download(int mode);       // 0 also when there is nothing new; -1
  int ProcessUpdate(int mode);  // checks and installs what was downloaded; 0: damaged
  int Install(int mode);        // asks first; 1 when it was installed
  int IsUpdateAvailable();      // 0: no; -1: it can't be said

  // --- For the update client's notices
  CChThread* GetChThread() const { return &m_channel; }
  BOOL MayTalk() const { return m_bMayTalk; }  // somebody looks on
  void SetState(int state);
  void Fail(WORD code);
  void WriteError(int code);
  // A box of the updater; with a topic it offers help.
  int Say(const CString& text, UINT type = MB_OK, DWORD topic = 0);
  bool DiskFullError();  // whether the user has made room
  HWND GetOwner() const { return m_manager.GetUpdateUI(); }

  // --- For the install engine
  int GetUpdateMode() const override { return m_mode; }
  UpdateClientHandle GetUpdateSession(const char* channelFolder) const override;

  // --- For the tray program
  static int ReadError(const CChThread* channel);
  // Failed attempts since the last update that arrived. With twenty the updater rests.
  static DWORD GetAttempts();
  static void ForgetAttempts();
  static BOOL HasTooManyAttempts();

 private:
  enum class Pause { over, stopped, reminded };

  // Waiting
  Pause Wait(DWORD milliseconds);
  bool SleepUpdate(DWORD milliseconds);  // False: stopped
  bool WaitUntilDue();
  bool WaitforConnection();

  // Download
  static bool MayUseConnection(int mode);
  bool HasConnection(int mode);
  bool IsOlderRelease() const;
  bool MayInstall();
  bool AgreesToDownload();
  bool IsEnoughDisk();
  int Fetch();
  void ConsiderFailure();
  int CheckChannel(int verifyMode, UINT textId);
  bool IsWhole(int mode);
  void NoUpdateMsg();
  void DropOlderDownload();
  // Names of files that the component has no longer. They are kept until they can go.
  void KeepRemoved();
  std::vector<CString> GetRemoved() const;

  // Installation
  enum class Ending { installed, notInstalled, restarts };
  bool HasDownload() const;
  bool InstallWaiting();
  bool InstallPending();
  bool FinishInstallation();
  bool FinishEarlier();  // False while it still can't be finished
  Ending InstallDownload();
  bool IsComplete();
  void FetchAnew();
  CString FindScript() const;
  void Record(BOOL needsRestart);
  void HandOverToRestart();
  int AskToInstall();
  void SetSnooze(int isSnoozing);
  void UpdateReg(CChThread::LastAction action);

  // The channel's key
  // The user has agreed to a download that isn't complete yet.
  void SetDownloading(int isDownloading) { WriteFlag("Downloading", isDownloading); }
  bool IsDownloading() const;
  bool IsBrokenOff() const;
  void SetInstalling(int isInstalling) { WriteFlag("Installing", isInstalling); }
  bool CheckIfInstalling() const;
  bool IsUndoing() const;  // that installation takes an update back
  // Until that installation begins.
  void SetUndoWanted(int isWanted) { WriteFlag("UndoWanted", isWanted); }
  bool IsUndoWanted() const;
  // An update waits that the user hasn't installed.
  void SetNo(int isWaiting) { WriteFlag("UserActNo", isWaiting); }
  bool GetNo() const;
  void WriteFlag(LPCSTR name, int value);
  void InitilizeSchedule();
  void WriteScheduleTime(DWORD minutes);
  void GetNewValues();

  void UndoInstalled();
  void FinishSession();
  void SetMode(CChThread::LastAction mode);
  void Settle(CChThread::LastAction done);
  void SetCanUndo(BOOL canUndo);
  void ShowNotice(UINT textId);
  void CloseNotice();
  CString TextOf(UINT textId) const;  // with the channel's name

  static CCriticalSection m_csInit;
  static CCriticalSection m_csUpdateInstall;
  static CCriticalSection m_csFinishUpdate;
  static CCriticalSection m_csInstallDlg;

  CUpdateMng& m_manager;
  const int m_nChannel;
  CChThread& m_channel;
  const CString m_strUrl;
  ChannelSchedule m_schedule;
  CEvent m_stop{FALSE, TRUE};
  CEvent m_reminder;
  const std::unique_ptr<ClientSession> m_pSession;
  const std::unique_ptr<UpdateNotices> m_pNotices;
  std::unique_ptr<CNoticeDlg> m_pNotice;
  std::unique_ptr<CMutex> m_pUpdating;
  CChThread::LastAction m_mode = CChThread::actionUpdate;
  BOOL m_bMayTalk = FALSE;
  BOOL m_bAgreed = FALSE;       // to the download
  BOOL m_bTimeWritten = FALSE;  // of the next scheduled update
};
