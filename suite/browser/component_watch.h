// Keeps a component that hangs from holding up the whole program.
#pragma once

#include <functional>

#include "platform/classlib/classlib.h"
#include "platform/desktop/objects.h"
#include "platform/kernel/kernel.h"

struct TExternalModule;

// Lives while the program starts. Nothing can end a call that never returns, so when the main
// thread has neither come back from a component nor looked at its messages for a long time, the
// program starts anew and leaves that component out, this once. A component that asks the user
// something doesn't hang.
class CComponentWatch {
 public:
  // `release` gives up what would keep the new program from starting.
  explicit CComponentWatch(std::function<void()> release);
  ~CComponentWatch();
  CComponentWatch(const CComponentWatch&) = delete;
  CComponentWatch& operator=(const CComponentWatch&) = delete;

  // A window of the main thread, by which it can be seen whether that serves its messages.
  void SetWindow(HWND window) { m_nWindow = window.number(); }
  // Null: the main thread is back.
  void Enter(const TExternalModule* component);
  // Whether the component held up the last start. Forgets it.
  static bool TakeHeldUp(const CString& componentKey);

 private:
  static DWORD WINAPI Run(void* watch);
  void Watch();
  [[noreturn]] void StartAnew(const CLSID& component) const;

  const std::function<void()> m_release;
  const DWORD m_dwPatience;
  CCriticalSection m_lock;
  const TExternalModule* m_pEntered = nullptr;
  DWORD m_dwEnteredAt = 0;
  std::atomic<DWORD> m_nWindow = 0;
  HANDLE m_hStop;
  HANDLE m_hThread;
};
