#include "suite/postcore/store/store_lock.h"

#include "suite/basekit/lasting.h"

// Threads may still be at work when the library's other objects have gone.
CCriticalSection& CStoreLock::Section() {
  static basekit::Lasting<CCriticalSection> section;
  return section.object;
}
