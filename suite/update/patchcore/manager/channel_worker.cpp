#include "suite/update/patchcore/manager/channel_worker.h"

#include "suite/basekit/programs/waiting.h"
#include "suite/basekit/registry/stored_value.h"
#include "suite/update/patchcore/manager/own_thread.h"
#include "suite/update/patchcore/manager/update_manager.h"
#include "suite/update/patchcore/update/update.h"

// Makes an update known to those who may stop it. News that came since the action was chosen stop
// it at once.
class ChannelWorker::Action {
 public:
  Action(ChannelWorker& worker, CUpdate& update) : m_worker(worker) {
    const CSingleLock lock(&m_worker.m_lock, TRUE);
    m_worker.m_pUpdate = &update;
    if (m_worker.m_hasNews) update.SetTerminated();
  }
  ~Action() {
    const CSingleLock lock(&m_worker.m_lock, TRUE);
    m_worker.m_pUpdate = nullptr;
  }
  Action(const Action&) = delete;
  Action& operator=(const Action&) = delete;

 private:
  ChannelWorker& m_worker;
};

ChannelWorker::ChannelWorker(CUpdateMng& manager, int channel, std::unique_ptr<CChThread> record)
    : m_manager(manager), m_nChannel(channel), m_pChannel(std::move(record)) {}

ChannelWorker::~ChannelWorker() { WaitForEnd(); }

void ChannelWorker::Start() {
  const CSingleLock lock(&m_lock, TRUE);
  if (!m_pThread) m_pThread = beginOwnThread(Run, this);
}

void ChannelWorker::WaitForEnd() {
  HANDLE thread;
  {
    const CSingleLock lock(&m_lock, TRUE);
    if (m_pThread) thread = m_pThread->m_hThread;
  }
  if (thread) WaitForSingleObject(thread, INFINITE);
}

// --- From other threads ---

// Under one lock, or the worker may have begun with the wish when it is told to stop for it.
void ChannelWorker::AskFor(CChThread::LastAction action) {
  const CSingleLock lock(&m_lock, TRUE);
  m_wish = action;
  LookAgain();
}

void ChannelWorker::LookAgain() {
  const CSingleLock lock(&m_lock, TRUE);
  m_hasNews = true;
  if (m_pUpdate) m_pUpdate->SetTerminated();
  m_news.SetEvent();
}

void ChannelWorker::Remind() {
  const CSingleLock lock(&m_lock, TRUE);
  if (m_pUpdate) m_pUpdate->Remind();
}

void ChannelWorker::End() {
  {
    const CSingleLock lock(&m_lock, TRUE);
    m_ends = true;
    // Closes what it shows to the user.
    if (m_pThread) m_pThread->PostThreadMessage(WM_QUIT, 0, 0);
  }
  LookAgain();
}

// --- The thread ---

UINT ChannelWorker::Run(void* worker) {
  static_cast<ChannelWorker*>(worker)->LookAfterChannel();
  return 0;
}

void ChannelWorker::LookAfterChannel() {
  CarryOut(CChThread::actionInstall);
  for (;;) {
    const CChThread::LastAction action = NextAction();
    if (action == CChThread::actionNone) return;
    CarryOut(action);
  }
}

CChThread::LastAction ChannelWorker::NextAction() {
  for (;;) {
    {
      const CSingleLock lock(&m_lock, TRUE);
      m_hasNews = false;
      if (m_ends) return CChThread::actionNone;
      if (m_wish != CChThread::actionNone) return std::exchange(m_wish, CChThread::actionNone);
    }
    if (m_pChannel->IsActive()) return CChThread::actionUpdate;
    MsgWaitAndDispatchSingle(m_news, INFINITE);
  }
}

void ChannelWorker::CarryOut(CChThread::LastAction action) {
  CUpdate update(&m_manager, m_nChannel);
  const Action current(*this, update);
  try {
    switch (action) {
      case CChThread::actionUpdateNow:
        update.RunNow();
        break;
      case CChThread::actionUndo:
        update.RunUndo();
        break;
      case CChThread::actionInstall:
        update.GoOn();
        break;
      default:
        update.RunScheduled();
    }
  } catch (CException* exception) {  // no file of the suite is worth the other channels
    exception->Delete();
    m_manager.SetChannelState(m_nChannel, channelFailed);
    update.WriteError(ERROR_GEN_FAILURE);
    // Half an installation can't wait for the next update.
    constexpr DWORD soon = 5;  // minutes
    ChannelSchedule schedule(m_pChannel->GetKeyPath());
    if (basekit::readNumber(m_pChannel->GetKeyPath(), "Installing"))
      schedule.SetNextIn(soon);
    else
      schedule.SetNext();
  }
}
