// The turn of a thread at the mail store: there is one session for all threads of the program, with
// one current folder. Held for a whole piece of work, from opening a folder to closing it; who has
// it may take it again. No message box may show while it is held, since the threads that would have
// to draw it may be waiting for the store.
#pragma once

#include "platform/classlib/classlib.h"

class EXPORTED CStoreLock {
 public:
  CStoreLock() : m_lock(&Section(), TRUE) {}

 private:
  static CCriticalSection& Section();

  CSingleLock m_lock;
};
