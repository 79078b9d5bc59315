// Library-internal: a thread whose object belongs to the one who began it.
#pragma once

#include "platform/windows/framework/framework.h"

inline std::unique_ptr<CWinThread> beginOwnThread(AFX_THREADPROC procedure, void* parameter) {
  std::unique_ptr<CWinThread> thread(
      AfxBeginThread(procedure, parameter, THREAD_PRIORITY_NORMAL, 0, CREATE_SUSPENDED));
  if (!thread) AfxThrowResourceException();
  thread->m_bAutoDelete = FALSE;
  thread->ResumeThread();
  return thread;
}
