#include "suite/postcore/store/store_lock.h"

// Threads may still be at work when the library's other objects have gone.
CCriticalSection& CStoreLock::Section() {
  static CCriticalSection& section = *new CCriticalSection;
  return section;
}
