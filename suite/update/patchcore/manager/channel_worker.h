// Library-internal: the thread that looks after one channel.
#pragma once

#include "platform/classlib/events.h"
#include "platform/windows/framework/framework.h"
#include "suite/update/patchcore/channel/channel.h"

class CUpdate;
class CUpdateMng;

// Carries out one action at a time until it is told to end: what was asked for, else the scheduled
// update of an active channel; other channels rest. Nobody waits for it while it works.
class ChannelWorker {
 public:
  ChannelWorker(CUpdateMng& manager, int channel, std::unique_ptr<CChThread> record);
  ~ChannelWorker();
  ChannelWorker(const ChannelWorker&) = delete;
  ChannelWorker& operator=(const ChannelWorker&) = delete;

  CChThread& GetChannel() const { return *m_pChannel; }

  void Start();
  // An update now or an undo, in place of what it does at the moment.
  void AskFor(CChThread::LastAction action);
  // The channel's state has changed: what it does at the moment may be over.
  void LookAgain();
  // Of an update that waits to be installed.
  void Remind();
  void End();
  void WaitForEnd();

 private:
  class Action;

  static UINT Run(void* worker);
  void LookAfterChannel();
  CChThread::LastAction NextAction();  // actionNone: the end
  void CarryOut(CChThread::LastAction action);

  CUpdateMng& m_manager;
  const int m_nChannel;
  const std::unique_ptr<CChThread> m_pChannel;
  CEvent m_news;

  CCriticalSection m_lock;  // for what follows
  std::unique_ptr<CWinThread> m_pThread;
  CUpdate* m_pUpdate = nullptr;  // the action's own, while it lasts
  CChThread::LastAction m_wish = CChThread::actionNone;
  bool m_hasNews = false;
  bool m_ends = false;
};
