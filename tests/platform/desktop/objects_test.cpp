/*
 * Checks named mutexes, events and shared memory between programs, and what becomes of them when a
 * program or the desktop dies. Each test starts at least one second program, learns by told() how
 * far it is, and looks at the same names from its own side. The names reach across programs, so a
 * handle left open on one side keeps the object alive for the other. Where an end has to be
 * noticed first, the tests poll with a limit instead of expecting it at once.
 */
#include "platform/desktop/objects.h"

#include <sys/mman.h>

#include <thread>

#include "platform/kernel/processes/threads.h"
#include "tests/support/desktop_crash.h"
#include "tests/support/patience.h"
#include "tests/support/second_program.h"

namespace {

constexpr const char* toolbarMutex = "Q50_Toolbar_Mutex";

// The handles are never closed, so the objects live as long as this program does.
void holdMutex(const SecondProgram::Tell& tell) {
  CreateFileMapping(INVALID_HANDLE_VALUE, nullptr, PAGE_READWRITE, 0, 64, "toolbar memory");
  CreateMutex(nullptr, TRUE, toolbarMutex);
  // One more than the error, so that ERROR_SUCCESS arrives as 1 and not as 0.
  tell(GetLastError() + 1);
  SecondProgram::stay();
}

bool mutexExists() {
  const HANDLE mutex = OpenMutex(MUTEX_ALL_ACCESS, FALSE, toolbarMutex);
  // Left open, the handle would itself keep the mutex alive, and the polling after a kill would
  // never see it go.
  if (mutex) CloseHandle(mutex);
  return static_cast<bool>(mutex);
}

TEST(NamedObjects, TellWhetherAProgramRunsAndGoWhenItIsKilled) {
  EXPECT_FALSE(mutexExists());
  EXPECT_EQ(GetLastError(), ERROR_FILE_NOT_FOUND);
  SecondProgram toolbar(holdMutex);
  EXPECT_EQ(toolbar.told(), ERROR_SUCCESS + 1);
  EXPECT_TRUE(mutexExists());

  const HANDLE second = CreateMutex(nullptr, FALSE, toolbarMutex);
  EXPECT_EQ(GetLastError(), ERROR_ALREADY_EXISTS);
  EXPECT_TRUE(CloseHandle(second));
  EXPECT_FALSE(OpenMutex(MUTEX_ALL_ACCESS, FALSE, "q50_toolbar_mutex")) << "case counts";
  // Mutexes and events share their names, so an event can't take the name of a mutex.
  EXPECT_FALSE(CreateEvent(nullptr, TRUE, FALSE, toolbarMutex));
  EXPECT_EQ(GetLastError(), ERROR_INVALID_HANDLE);

  toolbar.kill();
  for (int i = 0; i < 1000 && mutexExists(); ++i) Sleep(1);
  EXPECT_FALSE(mutexExists());
  CreateMutex(nullptr, FALSE, toolbarMutex);
  EXPECT_EQ(GetLastError(), ERROR_SUCCESS);
  EXPECT_FALSE(OpenFileMapping(FILE_MAP_READ, FALSE, "toolbar memory"));
}

TEST(NamedObjects, AForkedProgramOwnsNothingOfItsParent) {
  const HANDLE own = CreateMutex(nullptr, TRUE, toolbarMutex);
  SecondProgram child([](const SecondProgram::Tell& tell) {
    tell(GetCurrentThreadId());
    const HANDLE mutex = OpenMutex(MUTEX_ALL_ACCESS, FALSE, toolbarMutex);
    // WAIT_TIMEOUT is told as 1 + 258 = 259, and the failed release below as 1 + 0 = 1: the
    // child's thread isn't the owner, though it was forked from it.
    tell(1 + WaitForSingleObject(mutex, 0));
    tell(1 + ReleaseMutex(mutex));
  });
  EXPECT_NE(child.told(), GetCurrentThreadId());
  EXPECT_EQ(child.told(), 1 + WAIT_TIMEOUT);
  EXPECT_EQ(child.told(), 1u);
  EXPECT_TRUE(ReleaseMutex(own));
}

TEST(NamedObjects, HandAMutexOnWhenItsOwnerDies) {
  SecondProgram owner(holdMutex);
  owner.told();
  const HANDLE mutex = CreateMutex(nullptr, TRUE, toolbarMutex);  // not owned: it was there
  EXPECT_FALSE(ReleaseMutex(mutex));
  EXPECT_EQ(GetLastError(), ERROR_NOT_OWNER);
  EXPECT_EQ(WaitForSingleObject(mutex, 20), WAIT_TIMEOUT);
  DWORD waited = WAIT_FAILED;
  std::thread waiter([&] {
    // WAIT_ABANDONED still grants the mutex, so it must be released here before the main thread
    // can take it.
    waited = WaitForSingleObject(mutex, patience);
    ReleaseMutex(mutex);
  });
  Sleep(10);
  owner.kill();
  waiter.join();
  EXPECT_EQ(waited, WAIT_ABANDONED);

  // Taken twice by one thread, it must be given back twice.
  EXPECT_EQ(WaitForSingleObject(mutex, 1000), WAIT_OBJECT_0);
  EXPECT_EQ(WaitForSingleObject(mutex, 1000), WAIT_OBJECT_0);
  const auto taken = [&] {
    DWORD result = WAIT_FAILED;
    // The question comes from a new thread, since the thread that owns the mutex would get it
    // again at once.
    std::thread([&] { result = WaitForSingleObject(mutex, 0); }).join();
    return result;
  };
  EXPECT_TRUE(ReleaseMutex(mutex));
  EXPECT_EQ(taken(), WAIT_TIMEOUT);
  EXPECT_TRUE(ReleaseMutex(mutex));
  EXPECT_EQ(taken(), WAIT_OBJECT_0);
  // That thread has ended without a release.
  EXPECT_EQ(WaitForSingleObject(mutex, 1000), WAIT_ABANDONED);
}

// A second copy of a program learns by such a name that the first one runs.
TEST(NamedObjects, TellWhoRunsHoweverOftenTheDesktopDies) {
  SecondProgram first([](const SecondProgram::Tell& tell) {
    CreateMutex(nullptr, TRUE, "Q50_ConnMngr_Mutex");
    tell(1);
    SecondProgram::stay();
  });
  ASSERT_EQ(first.told(), 1u);
  // Each round goes on until crashDesktop reports success, so four crashes are counted and not
  // four attempts.
  for (int crashes = 0; crashes < 4; ++crashes) {
    while (!crashDesktop()) Sleep(1);
  }
  SecondProgram second([](const SecondProgram::Tell& tell) {
    CreateMutex(nullptr, TRUE, "Q50_ConnMngr_Mutex");
    tell(GetLastError());
  });
  EXPECT_EQ(second.told(), ERROR_ALREADY_EXISTS);
}

TEST(NamedObjects, AMutexLetsInOneAtATimeAlsoWhenTheDesktopDies) {
  // The counter lies in shared memory, because after a fork an ordinary variable would be a
  // separate copy in each program. A new anonymous mapping is filled with zeros, so it starts at
  // 0.
  auto& inside = *static_cast<std::atomic<int>*>(::mmap(nullptr, sizeof(std::atomic<int>),
                                                        PROT_READ | PROT_WRITE,
                                                        MAP_SHARED | MAP_ANONYMOUS, -1, 0));
  // The next desktop answers this when all have come over.
  const auto nextDesktopIsThere = [] { return bool(OpenMutex(MUTEX_ALL_ACCESS, FALSE, "turn")); };
  const HANDLE mutex = CreateMutex(nullptr, TRUE, "turn");
  std::vector<std::unique_ptr<SecondProgram>> waiting;
  for (int i = 0; i < 3; ++i) {
    waiting.push_back(std::make_unique<SecondProgram>([&](const SecondProgram::Tell& tell) {
      const HANDLE turn = OpenMutex(MUTEX_ALL_ACCESS, FALSE, "turn");
      tell(1);
      WaitForSingleObject(turn, patience);
      ++inside;
      SecondProgram::stay();
    }));
    ASSERT_EQ(waiting.back()->told(), 1u);
  }
  ASSERT_TRUE(crashDesktop());
  ASSERT_TRUE(nextDesktopIsThere());
  EXPECT_EQ(inside, 0);
  // This is the second entry by the same thread, so two releases follow before one of the three
  // others can get in.
  EXPECT_EQ(WaitForSingleObject(mutex, patience), WAIT_OBJECT_0) << "its owner may enter again";
  EXPECT_TRUE(ReleaseMutex(mutex));
  EXPECT_TRUE(ReleaseMutex(mutex));
  // Whoever gets in stays without a release, so inside must still be 1 after the next crash.
  for (DWORD i = 0; i < patience && inside == 0; ++i) Sleep(1);
  ASSERT_TRUE(crashDesktop());
  ASSERT_TRUE(nextDesktopIsThere());
  EXPECT_EQ(inside, 1);
}

TEST(NamedObjects, WakeWhoWaitsInAnotherProgram) {
  // The other program answers "go" by "done", after it has waited for both at once.
  SecondProgram worker([](const SecondProgram::Tell& tell) {
    // Both sides create the three events, and whoever comes second gets the existing one. go and
    // seat reset themselves when a wait takes them; done stays set until ResetEvent.
    const HANDLE go = CreateEvent(nullptr, FALSE, FALSE, "go");
    const HANDLE seat = CreateEvent(nullptr, FALSE, FALSE, "seat");
    const HANDLE done = CreateEvent(nullptr, TRUE, FALSE, "done");
    tell(1);
    const HANDLE both[] = {go, seat};
    if (WaitForMultipleObjects(2, both, TRUE, patience) == WAIT_OBJECT_0) SetEvent(done);
    SecondProgram::stay();
  });
  ASSERT_EQ(worker.told(), 1u);
  const HANDLE go = CreateEvent(nullptr, FALSE, FALSE, "go");
  const HANDLE seat = CreateEvent(nullptr, FALSE, FALSE, "seat");
  const HANDLE done = CreateEvent(nullptr, TRUE, FALSE, "done");
  ASSERT_TRUE(go && seat && done);

  EXPECT_TRUE(SetEvent(go));
  // Only go is set, and the worker waits for both, so done mustn't come yet.
  EXPECT_EQ(WaitForSingleObject(done, 30), WAIT_TIMEOUT);
  EXPECT_TRUE(SetEvent(seat));
  EXPECT_EQ(WaitForSingleObject(done, patience), WAIT_OBJECT_0);
  EXPECT_EQ(WaitForSingleObject(done, 0), WAIT_OBJECT_0) << "stays signalled";
  EXPECT_EQ(WaitForSingleObject(go, 0), WAIT_TIMEOUT) << "the worker took it";
  EXPECT_EQ(WaitForSingleObject(seat, 0), WAIT_TIMEOUT);
  EXPECT_TRUE(ResetEvent(done));
  EXPECT_EQ(WaitForSingleObject(done, 0), WAIT_TIMEOUT);
}

TEST(NamedObjects, ShareMemoryUntilTheLastHolderCloses) {
  constexpr const char* name = "_TraceSharedFile0";
  const HANDLE mapping =
      CreateFileMapping(INVALID_HANDLE_VALUE, nullptr, PAGE_READWRITE, 0, 260, name);
  EXPECT_EQ(GetLastError(), ERROR_SUCCESS);
  // A length of 0 maps the whole 260 bytes; the 261 asked for below are one too many.
  char* text = static_cast<char*>(MapViewOfFile(mapping, FILE_MAP_WRITE, 0, 0, 0));
  ASSERT_TRUE(text);
  std::strcpy(text, "dialhub: connected");

  SecondProgram reader([](const SecondProgram::Tell& tell) {
    const HANDLE theirs = OpenFileMapping(FILE_MAP_READ, FALSE, name);
    const void* view = MapViewOfFile(theirs, FILE_MAP_READ, 0, 0, 260);
    tell(view && std::strcmp(static_cast<const char*>(view), "dialhub: connected") == 0 ? 1 : 2);
  });
  EXPECT_EQ(reader.told(), 1u);
  reader.end();

  EXPECT_FALSE(MapViewOfFile(mapping, FILE_MAP_READ, 0, 0, 261));
  EXPECT_TRUE(CloseHandle(mapping));
  // The view keeps the memory alive after the handle is closed.
  EXPECT_STREQ(text, "dialhub: connected");
  EXPECT_TRUE(UnmapViewOfFile(text));
  EXPECT_FALSE(UnmapViewOfFile(text));
  HANDLE gone = OpenFileMapping(FILE_MAP_READ, FALSE, name);
  for (int i = 0; i < 1000 && gone; ++i) {  // the reader's end may still be on its way
    // Each successful opening holds the memory itself and must be closed, or the loop would never
    // see it go.
    CloseHandle(gone);
    Sleep(1);
    gone = OpenFileMapping(FILE_MAP_READ, FALSE, name);
  }
  EXPECT_FALSE(gone);
}

}  // namespace
