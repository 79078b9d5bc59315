/*
 * Runs threads as objects, from their making through the message loop to their end. CreateThread
 * hands the new thread a Start record, which runThread unpacks. AfxRunThread then calls the worker
 * function, or InitInstance and Run, and leaveThread frees what the thread kept. RunLoop goes
 * between PumpMessage, idle turns and waiting until no message can be taken any more. The object
 * of the running thread is held in threadState(), so AfxGetThread gives each caller its own.
 */
#include "platform/windows/framework/thread.h"

#include "platform/kernel/system.h"
#include "platform/windows/framework/app.h"
#include "platform/windows/framework/controls/controls.h"
#include "platform/windows/framework/idle.h"
#include "platform/windows/framework/thread_state.h"

using platform::threadState;

IMPLEMENT_DYNAMIC(CWinThread, CCmdTarget)

CWinThread* AfxGetThread() { return threadState().thread; }

CWinThread::~CWinThread() {
  if (m_hThread) CloseHandle(m_hThread);
  // Run from leaveThread, this finds the state already emptied; it matters for an object that is
  // destroyed in another way on its own thread.
  if (threadState().thread == this) threadState().thread = nullptr;
}

// ---- Beginning ---------------------------------------------------------------------------------

namespace {

// What the new thread takes over from the one that makes it.
struct Start {
  CWinThread* thread;
  AFX_MODULE_STATE* state;
  HWND mainWindow;
};

}  // namespace

UINT AfxRunThread(CWinThread* thread) {
  // Set before any code of the thread runs, since handlers and the message pump look the object up
  // here.
  threadState().thread = thread;
  UINT exitCode = 0;
  // A worker function replaces InitInstance, Run and ExitInstance alike. Without one, a FALSE from
  // InitInstance skips the loop but still asks ExitInstance for the exit code.
  if (thread->m_pfnThreadProc)
    exitCode = thread->m_pfnThreadProc(thread->m_pThreadParams);
  else if (!thread->InitInstance())
    exitCode = static_cast<UINT>(thread->ExitInstance());
  else
    exitCode = static_cast<UINT>(thread->Run());
  return exitCode;
}

namespace {

// The tip and the lent objects go while the thread's object is still known; the object itself goes
// last, and is not to be used after this.
void leaveThread() {
  CWnd::DestroyThreadTip();
  threadState().lent.release(0);
  if (CWinThread* const thread = std::exchange(threadState().thread, nullptr)) thread->Delete();
}

DWORD runThread(LPVOID parameter) {
  const std::unique_ptr<Start> start(static_cast<Start*>(parameter));
  AfxSetModuleState(start->state);
  // Boxes of a thread without a window of its own belong to the program's.
  CWnd programWindow(start->mainWindow);
  CWinThread* const thread = start->thread;
  // programWindow lives on this stack, so the pointer to it is taken back below, before the
  // function returns.
  if (!thread->m_pMainWnd && start->mainWindow) thread->m_pMainWnd = &programWindow;
  const UINT exitCode = AfxRunThread(thread);
  if (thread->m_pMainWnd == &programWindow) thread->m_pMainWnd = nullptr;
  leaveThread();
  return exitCode;
}

}  // namespace

BOOL CWinThread::CreateThread(DWORD flags, UINT stackSize, LPSECURITY_ATTRIBUTES security) {
  // Window and module state are asked for here, on the calling thread, and travel to the new one
  // in the record.
  const CWnd* const main = AfxGetMainWnd();
  auto start =
      std::make_unique<Start>(Start{this, AfxGetModuleState(), main ? main->m_hWnd : HWND()});
  // Held back until handle and number are in the object: the thread may end and free it at once.
  const HANDLE thread = ::CreateThread(security, stackSize, runThread, start.get(),
                                       flags | CREATE_SUSPENDED, &m_nThreadID);
  if (!thread) return FALSE;
  // The new thread's unique_ptr owns the record from now on. This must come before the thread is
  // resumed, or both sides would free it; after a failure it is still freed here.
  static_cast<void>(start.release());
  m_hThread = thread;
  if (!(flags & CREATE_SUSPENDED)) ::ResumeThread(thread);
  return TRUE;
}

namespace {

CWinThread* begin(std::unique_ptr<CWinThread> thread, int priority, UINT stackSize, DWORD flags,
                  LPSECURITY_ATTRIBUTES security) {
  // Held back whatever the caller's flags say, so that the priority is set before the first
  // instruction runs. On failure the unique_ptr frees the object.
  if (!thread->CreateThread(flags | CREATE_SUSPENDED, stackSize, security)) return nullptr;
  CWinThread* const running = thread.release();
  running->SetThreadPriority(priority);
  if (!(flags & CREATE_SUSPENDED)) running->ResumeThread();
  // A resumed thread may already have ended and deleted its object. The pointer is sure to hold
  // only for a thread begun suspended or with m_bAutoDelete off.
  return running;
}

}  // namespace

CWinThread* AfxBeginThread(AFX_THREADPROC procedure, LPVOID parameter, int priority, UINT stackSize,
                           DWORD flags, LPSECURITY_ATTRIBUTES security) {
  return begin(std::make_unique<CWinThread>(procedure, parameter), priority, stackSize, flags,
               security);
}

CWinThread* AfxBeginThread(CRuntimeClass* threadClass, int priority, UINT stackSize, DWORD flags,
                           LPSECURITY_ATTRIBUTES security) {
  std::unique_ptr<CWinThread> thread(static_cast<CWinThread*>(threadClass->CreateObject()));
  return thread ? begin(std::move(thread), priority, stackSize, flags, security) : nullptr;
}

// ---- Running -----------------------------------------------------------------------------------

int CWinThread::Run() { return RunLoop(); }

void platform::leaveMainDialog(const CWnd& dialog) {
  CWinThread* const thread = AfxGetThread();
  if (!thread || thread->m_pMainWnd != &dialog) return;
  thread->m_pMainWnd = nullptr;
  // Only notes the end; RunLoop posts the quit message later. For the program's own thread, COM
  // clients may still keep it running.
  threadState().mainDialogEnded = thread != AfxGetApp() || AfxOleCanExitApp();
}

int CWinThread::RunLoop() {
  platform::IdleTurns turns;
  for (;;) {
    // The flag is taken once. A new main window set since the dialog ended keeps the thread alive.
    if (std::exchange(threadState().mainDialogEnded, false) && !m_pMainWnd) AfxPostQuitMessage(0);
    MSG next;
    // Only looks, leaving the message in the queue for PumpMessage to take.
    if (PeekMessage(&next, nullptr, 0, 0, PM_NOREMOVE)) {
      if (!PumpMessage()) return ExitInstance();
      if (IsIdleMessage(&m_msgCur)) turns.begin();
    } else if (turns.wanted()) {
      turns.done(OnIdle(turns.count()) != FALSE);
    } else {
      WaitMessage();
    }
  }
}

// After the loop m_msgCur holds the WM_QUIT, whose wParam is the number given to PostQuitMessage.
int CWinThread::ExitInstance() { return static_cast<int>(m_msgCur.wParam); }

BOOL CWinThread::PumpMessage() {
  if (GetMessage(&m_msgCur, nullptr, 0, 0) <= 0) return FALSE;
  MSG message = m_msgCur;  // handlers may pump again
  if (!PreTranslateMessage(&message)) {
    TranslateMessage(&message);
    DispatchMessage(&message);
  }
  // Puts back the message handled here, so that IsIdleMessage judges this one and not the last of
  // a nested loop.
  m_msgCur = message;
  return TRUE;
}

BOOL AfxPumpMessage() {
  if (CWinThread* const thread = AfxGetThread()) return thread->PumpMessage();
  MSG message;
  if (GetMessage(&message, nullptr, 0, 0) <= 0) return FALSE;
  if (!CWnd::WalkPreTranslateTree(nullptr, &message)) {
    TranslateMessage(&message);
    DispatchMessage(&message);
  }
  return TRUE;
}

BOOL CWinThread::PreTranslateMessage(MSG* message) {
  if (!message->hwnd && DispatchThreadMessage(message)) return TRUE;
  CWnd* const main = AfxGetMainWnd();
  if (CWnd::WalkPreTranslateTree(main ? main->m_hWnd : HWND(), message)) return TRUE;
  // The main window's accelerators also hold in the program's modeless dialogs.
  if (!main || !message->hwnd || !CWnd::FromHandlePermanent(main->m_hWnd)) return FALSE;
  CWnd* const target = CWnd::FromHandle(message->hwnd);
  // Windows under the main window itself are left out; only those with another top-level parent
  // get this second try.
  return target->GetTopLevelParent() != main && main->PreTranslateMessage(message);
}

BOOL CWinThread::DispatchThreadMessage(MSG* message) {
  for (const AFX_MSGMAP* map = GetMessageMap(); map;
       map = map->pfnGetBaseMap ? map->pfnGetBaseMap() : nullptr) {
    for (const AFX_MSGMAP_ENTRY* entry = map->lpEntries; entry->pfn; ++entry) {
      // The number of a registered message is known only at run time, so the entry points to it.
      // The first match decides, from the derived class's map towards its bases.
      const UINT wanted = entry->pRegistered ? *entry->pRegistered : entry->nMessage;
      if (wanted != message->message) continue;
      platform::MessageCall call{message->message, message->wParam, message->lParam, 0};
      return entry->pfn(this, call);
    }
  }
  return FALSE;
}

// With WM_MOUSEMOVE at (10,10) twice in a row, the first gives TRUE and the second FALSE; a move
// to (11,10) gives TRUE again.
BOOL CWinThread::IsIdleMessage(MSG* message) {
  if (!platform::startsIdle(*message)) return FALSE;
  if (message->message != WM_MOUSEMOVE && message->message != WM_NCMOUSEMOVE) return TRUE;
  // A mouse that only trembles in place is no reason.
  const bool moved = message->message != lastMouseMessage_ || message->pt.x != lastMouse_.x ||
                     message->pt.y != lastMouse_.y;
  lastMouse_ = message->pt;
  lastMouseMessage_ = message->message;
  return moved;
}

namespace {

// The command items of every visible window tree follow the program's state.
void updateCommands(CWnd* window) {
  if (!window || !window->m_hWnd || !window->IsWindowVisible()) return;
  AfxCallWndProc(window, window->m_hWnd, WM_IDLEUPDATECMDUI, TRUE, 0);
  window->SendMessageToDescendants(WM_IDLEUPDATECMDUI, TRUE, 0, TRUE, TRUE);
}

}  // namespace

BOOL CWinThread::OnIdle(LONG count) {
  if (count == 0) {
    updateCommands(m_pMainWnd);
    // Walks a copy, since handlers may close frames meanwhile; each is looked up in the live list
    // before use.
    const std::vector<CWnd*> frames = threadState().frames;
    for (CWnd* const frame : frames)
      if (frame != m_pMainWnd && std::ranges::count(threadState().frames, frame))
        updateCommands(frame);
  } else if (threadState().lentLocks == 0) {
    // Turn 1 frees the lent objects, unless a lock says that some are still in use.
    threadState().lent.release(0);
  }
  // Turn 0 asks for another, turn 1 ends the idling.
  return count < 1;
}

LRESULT CWinThread::ProcessWndProcException(CException* exception, const MSG* message) {
  // A window that can't be made tells its maker; all else is told to the person.
  const bool making = message->message == WM_CREATE;
  if (!making) exception->ReportError(MB_ICONSTOP | MB_OK);
  exception->Delete();
  // An area left invalid would bring WM_PAINT, and the same error, again and again.
  if (message->message == WM_PAINT) ValidateRect(message->hwnd, nullptr);
  return making ? -1 : message->message == WM_COMMAND;
}
