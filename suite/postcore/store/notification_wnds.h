// The windows that want to hear of something, each once for each folder or whatever else its key
// stands for. Windows come and go on the client's thread while others tell them.
#pragma once

#include <vector>

#include "platform/classlib/classlib.h"
#include "platform/kernel/kernel.h"

class CWnd;

class EXPORTED CNotificationWnds {
 public:
  void Add(CWnd* window, DWORD key = 0);
  void Remove(CWnd* window, DWORD key = 0);
  void RemoveAll();
  // In the order in which they came; those that still exist.
  std::vector<HWND> Get(DWORD key = 0) const;

 private:
  struct TEntry {
    CWnd* m_pWnd;
    DWORD m_dwKey;
    bool operator==(const TEntry&) const = default;
  };

  mutable CCriticalSection m_lock;
  std::vector<TEntry> m_entries;
};
