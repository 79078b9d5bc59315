// Threads as objects: a worker runs one function, a thread with windows has a class of its own
// with a message loop. The program itself is one too (see app.h).
#pragma once

#include "platform/kernel/processes/threads.h"
#include "platform/windows/framework/wnd.h"

using AFX_THREADPROC = UINT (*)(LPVOID parameter);

class CWinThread : public CCmdTarget {
  DECLARE_DYNAMIC(CWinThread)
 public:
  CWinThread() = default;
  CWinThread(AFX_THREADPROC procedure, LPVOID parameter)
      : m_pThreadParams(parameter), m_pfnThreadProc(procedure) {}
  ~CWinThread() override;  // closes the handle

  BOOL CreateThread(DWORD flags = 0, UINT stackSize = 0, LPSECURITY_ATTRIBUTES security = nullptr);
  BOOL SetThreadPriority(int priority) { return ::SetThreadPriority(m_hThread, priority); }
  int GetThreadPriority() const { return ::GetThreadPriority(m_hThread); }
  DWORD SuspendThread() { return ::SuspendThread(m_hThread); }
  DWORD ResumeThread() { return ::ResumeThread(m_hThread); }
  BOOL PostThreadMessage(UINT message, WPARAM wParam, LPARAM lParam) {
    return ::PostThreadMessage(m_nThreadID, message, wParam, lParam);
  }
  operator HANDLE() const { return m_hThread; }

  virtual BOOL InitInstance() { return FALSE; }  // FALSE: the thread ends at once
  virtual int Run();
  virtual int ExitInstance();  // its result is the thread's exit code
  virtual BOOL PreTranslateMessage(MSG* message);
  virtual BOOL PumpMessage();  // takes and dispatches one message; FALSE for WM_QUIT
  // Called with 0, 1 … while nothing is to be done; TRUE asks for another turn.
  virtual BOOL OnIdle(LONG count);
  virtual BOOL IsIdleMessage(MSG* message);
  virtual LRESULT ProcessWndProcException(CException* exception, const MSG* message);
  virtual CWnd* GetMainWnd() { return m_pActiveWnd ? m_pActiveWnd : m_pMainWnd; }
  virtual void Delete() {
    if (m_bAutoDelete) delete this;
  }
  // A message without a window goes to the thread's own message map.
  BOOL DispatchThreadMessage(MSG* message);

  CWnd* m_pMainWnd = nullptr;    // its end ends the thread
  CWnd* m_pActiveWnd = nullptr;  // while another program edits in place
  BOOL m_bAutoDelete = TRUE;
  HANDLE m_hThread;
  DWORD m_nThreadID = 0;
  MSG m_msgCur{};
  LPVOID m_pThreadParams = nullptr;
  AFX_THREADPROC m_pfnThreadProc = nullptr;

 protected:
  // The thread's own part of Run: until the queue holds a WM_QUIT.
  int RunLoop();

 private:
  friend UINT AfxRunThread(CWinThread*);
  POINT lastMouse_{-1, -1};
  UINT lastMouseMessage_ = 0;
};

CWinThread* AfxBeginThread(AFX_THREADPROC procedure, LPVOID parameter,
                           int priority = THREAD_PRIORITY_NORMAL, UINT stackSize = 0,
                           DWORD flags = 0, LPSECURITY_ATTRIBUTES security = nullptr);
CWinThread* AfxBeginThread(CRuntimeClass* threadClass, int priority = THREAD_PRIORITY_NORMAL,
                           UINT stackSize = 0, DWORD flags = 0,
                           LPSECURITY_ATTRIBUTES security = nullptr);
CWinThread* AfxGetThread();  // null in a thread that has no such object
// Takes and dispatches one message of the calling thread as its object would; FALSE for WM_QUIT.
BOOL AfxPumpMessage();
