// An update channel: a component of the suite that the provider keeps up to date.
#pragma once

#include <memory>

#include "platform/classlib/classlib.h"

// The numbers are those of the texts that the tray program shows for them.
enum ChannelState : int {
  channelWaits = 10000,
  channelDownloads = 10001,
  channelInstalls = 10002,
  channelUpdatesNow = 10004,
  channelIsUnknown = 10005,  // to the server
  channelUndoes = 10006,
  channelFailed = 10007,
  channelVerifies = 10009,
  channelNotInitialized = 10010,
  channelLostConnection = 10011,
  channelCancelled = 10012,
};

// What is known of one channel. The worker that looks after it and the windows that show it use it
// at the same time.
class EXPORTED CChThread {
 public:
  enum LastAction : DWORD {
    actionNone = 5000,
    actionUpdate = 5001,  // when its time had come
    actionUpdateNow = 5002,
    actionUndo = 5003,
    actionInstall = 5004,
  };
  struct Status {
    CString url;
    CString name;
    CString info;
    DWORD type = 0;  // 0: silent; else the user is asked and told
    BOOL isSubscribed = FALSE;
    LastAction lastAction = actionNone;
    CTime lastTime{0};
    BOOL canUndo = FALSE;
    int state = channelWaits;
  };

  // Of a component's key; null when it has no channel.
  static std::unique_ptr<CChThread> Read(const CString& component);

  const CString& GetComponent() const { return m_strComponent; }
  const CString& GetKeyPath() const { return m_strKeyPath; }
  // The folder that the update client keeps in step with the server.
  const CString& GetChannelDir() const { return m_strChannelDir; }
  // Where a downloaded script lies in it.
  const CString& GetSub() const { return m_strSub; }
  const CString& GetScript() const { return m_strScript; }  // the installed one

  Status GetStatus() const;
  void ReadDescription();  // anew, from the channel's key
  template <class Change>
  void ChangeStatus(const Change& change) {
    const CSingleLock lock(&m_lock, TRUE);
    change(m_status);
  }
  BOOL IsInteractive() const { return GetStatus().type != 0; }
  // Whether its updates come by themselves.
  BOOL IsActive() const;

 private:
  explicit CChThread(const CString& component);

  const CString m_strComponent;
  const CString m_strKeyPath;
  CString m_strChannelDir;
  CString m_strSub;
  CString m_strScript;
  mutable CCriticalSection m_lock;
  Status m_status;
};
