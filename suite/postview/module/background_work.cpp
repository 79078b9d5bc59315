#include "suite/postview/module/background_work.h"

#include "platform/windows/framework/framework.h"
#include "suite/basekit/basekit.h"

CBackgroundWork& GetBackgroundWork() {
  static CBackgroundWork work;
  return work;
}

void CBackgroundWork::Start(std::function<void()> work) {
  {
    const CSingleLock lock(&m_lock, TRUE);
    ++m_nRunning;
    m_idle.ResetEvent();
  }
  const AFX_THREADPROC procedure = [](void* given) -> UINT {
    const std::unique_ptr<std::function<void()>> own(static_cast<std::function<void()>*>(given));
    (*own)();
    return 0;
  };
  auto* const given = new std::function<void()>([this, task = std::move(work)] {
    task();
    End();
  });
  if (!AfxBeginThread(procedure, given)) procedure(given);  // rather late than never
}

void CBackgroundWork::End() {
  const CSingleLock lock(&m_lock, TRUE);
  if (--m_nRunning == 0) m_idle.SetEvent();
}

void CBackgroundWork::Finish() { MsgWaitAndDispatchSingle(m_idle, INFINITE); }
