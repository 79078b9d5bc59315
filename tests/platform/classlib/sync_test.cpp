/*
 * Checks that locks exclude other threads for the length of a scope, and that an event hands work
 * from one thread to another.
 */
#include "platform/classlib/events.h"
#include "platform/kernel/errors.h"

TEST(Locks, AreHeldForAScope) {
  CMutex mutex(FALSE, "Q50_Test_Mutex");
  const auto elsewhere = [&] {
    BOOL locked = FALSE;
    // The owner of a mutex may lock it again, so another thread has to try.
    std::thread([&] { locked = CSingleLock(&mutex).Lock(0); }).join();
    return locked;
  };
  {
    const CSingleLock lock(&mutex, TRUE);
    EXPECT_FALSE(elsewhere());
  }
  EXPECT_TRUE(elsewhere());
  CMutex again(FALSE, "Q50_Test_Mutex");
  EXPECT_EQ(GetLastError(), ERROR_ALREADY_EXISTS);
}

TEST(Locks, AnEventWakesItsWaiter) {
  CEvent ready;
  CCriticalSection section;
  int value = 0;
  std::thread worker([&] {
    {
      CSingleLock lock(&section, TRUE);
      value = 5;
    }
    ready.SetEvent();
  });
  EXPECT_TRUE(ready.Lock(10000));
  // The first wait used up the signal.
  EXPECT_FALSE(ready.Lock(0));
  CSingleLock lock(&section, TRUE);
  EXPECT_EQ(value, 5);
  worker.join();
}
