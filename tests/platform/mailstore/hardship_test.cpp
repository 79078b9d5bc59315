// What the store keeps when programs are killed and disks run full.
#include <fcntl.h>
#include <sched.h>
#include <sys/mman.h>
#include <sys/mount.h>
#include <sys/wait.h>
#include <unistd.h>

#include <fstream>
#include <random>
#include <set>

#include "tests/platform/mailstore/support.h"

namespace {

constexpr DWORD inbox = 1, trash = 2;

// Runs `work` as a program of its own and kills it after a moment. What it counts in `done`
// outlasts it.
template <class Work>
int doneWhenKilled(std::chrono::microseconds moment, Work work) {
  // Shared memory, because after a fork the child would count in its own copy of an ordinary
  // variable.
  auto* const done = static_cast<std::atomic<int>*>(
      mmap(nullptr, sizeof(int), PROT_READ | PROT_WRITE, MAP_SHARED | MAP_ANONYMOUS, -1, 0));
  *done = 0;
  const pid_t program = fork();
  if (program == 0) {
    work(*done);
    _exit(0);
  }
  usleep(static_cast<useconds_t>(moment.count()));
  kill(program, SIGKILL);
  // Once this returns the program is gone, so neither the count nor the store can change any more.
  waitpid(program, nullptr, 0);
  const int result = *done;
  munmap(done, sizeof(int));
  return result;
}

// Receives, throws away, moves and compacts for ever.
void useStore(std::atomic<int>& received, int first) {
  Store store;
  for (int number = first;; ++number) {
    store.open(inbox);
    store.add(mailNumber(number, static_cast<std::size_t>(number % 7) * 3000));
    // Counted only when the mail is in, so a kill between the two lines leaves one mail more than
    // the count, never one less.
    ++received;
    if (number % 3) continue;
    DWORD message = 0, copy = 0;
    MailStore_MoveFirst(store.session, &message);
    const std::string mail = store.extract(message);
    store.open(trash);
    // The copy is in the trash before the original goes. A kill in between leaves the mail in both
    // folders, but never in none.
    copy = store.add(mail);
    store.open(inbox);
    MailStore_DeleteMessage(store.session, message);
    // Reached for multiples of 3 only, so compacting comes with every twelfth number: 12, 24, 36.
    if (number % 4) continue;
    MailStore_CloseFolder(store.session);
    MailStore_CompactFolder(store.session, copy % 2 ? inbox : trash);
  }
}

// By hand: some thousand.
int killings() {
  const char* const rounds = getenv("QUORVANTA_TEST_KILLS");
  return rounds ? atoi(rounds) : 40;
}

TEST(MailStoreInHardship, KeepsWhatItTookWhenItsProgramIsKilled) {
  {
    Store store;
    store.addFolder("Qvnt\\Inbox");
    store.addFolder("Qvnt\\Trash");
  }
  std::mt19937 random(std::random_device{}());
  int received = 0;
  for (int round = 0; round < killings(); ++round) {
    // From 3 to just under 33 milliseconds, so that the kill falls on different work each round.
    const std::chrono::microseconds moment(3000 + random() % 30000);
    // The numbers go on from round to round: with 40 mails so far, the next program starts at 41.
    received +=
        doneWhenKilled(moment, [&](std::atomic<int>& done) { useStore(done, received + 1); });
    // A set, because a mail that was being moved may be in both folders and still counts once.
    std::set<int> found;
    Store store;
    for (const DWORD folder : {inbox, trash}) {
      store.open(folder);
      for (const DWORD message : store.messages()) {
        const int number = atoi(store.subjectOf(message).c_str() + std::strlen("Letter "));
        // The size follows from the number as in `useStore`, and the two must stay alike: number 9
        // has 9 % 7 = 2, so 6000.
        ASSERT_EQ(store.extract(message),
                  mailNumber(number, static_cast<std::size_t>(number % 7) * 3000));
        found.insert(number);
      }
    }
    // One more may have come in whose receiver was killed before he knew.
    ASSERT_GE(static_cast<int>(found.size()), received) << "after round " << round;
    ASSERT_LE(static_cast<int>(found.size()), received + 1);
    // What was found, not what was counted: with 12 counted and 13 there, the next program must
    // begin at 14, or number 13 would come twice and be counted once.
    received = static_cast<int>(found.size());
  }
}

// The numbers of the messages in both folders; one that is in both is there twice.
std::multiset<int> numbersOf(Store& store) {
  std::multiset<int> numbers;
  for (const DWORD folder : {inbox, trash}) {
    store.open(folder);
    for (const DWORD message : store.messages())
      numbers.insert(atoi(store.subjectOf(message).c_str() + std::strlen("Letter ")));
  }
  return numbers;
}

int moveAll(Store& store, DWORD from, DWORD to) {
  store.open(from);
  const std::vector<DWORD> messages = store.messages();
  // Takes the number of each moved message, so it must be as long as the list.
  std::vector<DWORD> copies(messages.size());
  return MailStore_MoveMessages(store.session, messages.data(), static_cast<DWORD>(messages.size()),
                                to, copies.data());
}

TEST(MailStoreInHardship, HasEachMessageInOneFolderWhoeverIsKilledWhileHeMovesThem) {
  std::multiset<int> all;
  {
    Store store;
    store.addFolder("Qvnt\\Inbox");
    store.addFolder("Qvnt\\Trash");
    store.open(inbox);
    for (int number = 1; number <= 250; ++number) {
      store.add(mailNumber(number, static_cast<std::size_t>(number % 7) * 300));
      all.insert(number);
    }
  }
  std::mt19937 random(std::random_device{}());
  for (int round = 0; round < killings(); ++round) {
    // The messages go to and fro, so the kill may fall in either direction. Unlike the move by
    // hand in `useStore`, this one must not even leave a message twice, which the multiset would
    // show.
    doneWhenKilled(std::chrono::microseconds(3000 + random() % 30000), [](std::atomic<int>&) {
      Store store;
      for (;;) moveAll(store, inbox, trash), moveAll(store, trash, inbox);
    });
    Store store;
    ASSERT_EQ(numbersOf(store), all) << "after round " << round;
  }
}

// Both add mail and throw every other one away, and compact all the time.
TEST(MailStoreInHardship, LosesNothingThatTwoProgramsWriteAtOnce) {
  // This store is closed again at the end of the line, so no session is open when the process
  // forks.
  Store().addFolder("Qvnt\\Inbox");
  const auto work = [](int first) {
    for (int round = 0; round < 40; ++round) {
      Store store;
      store.open(inbox);
      for (int i = 0; i < 4; ++i) {
        // Each program has its own file, named by its first number, and its own range: 1000 to
        // 1159 and 2000 to 2159. So they meet only in the store, and no subject comes twice.
        const std::string file =
            writeFile("C:\\" + std::to_string(first) + ".eml", mailNumber(first + round * 4 + i));
        DWORD message = 0;
        if (MailStore_AddMessage(store.session, file.c_str(), &message) != 0) return false;
        if (i % 2 && MailStore_DeleteMessage(store.session, message) != 0) return false;
      }
      MailStore_CloseFolder(store.session);
      if (MailStore_CompactFolder(store.session, inbox) != 0) return false;
    }
    return true;
  };
  const pid_t other = fork();
  if (other == 0) _exit(work(1000) ? 0 : 1);
  EXPECT_TRUE(work(2000));
  int status = -1;
  waitpid(other, &status, 0);
  EXPECT_EQ(status, 0);
  Store store;
  store.open(inbox);
  std::set<std::string> subjects;
  for (const DWORD message : store.messages()) subjects.insert(store.subjectOf(message));
  // Of four mails in a round the second and fourth are deleted: 2 times 40 rounds times 2
  // programs.
  EXPECT_EQ(subjects.size(), 160u);
}

// Puts a small disk where the store will lie, for this test only.
bool mountSmallDisk(const std::string& hostFolder, const char* size = "size=3m") {
  // Asked before `unshare`, since in the new namespace the process has no mapped ids until the
  // maps are written.
  const uid_t user = getuid();
  const gid_t group = getgid();
  if (unshare(CLONE_NEWUSER | CLONE_NEWNS) != 0) return false;
  std::ofstream("/proc/self/uid_map") << "0 " << user << " 1";
  // Without this the kernel refuses an ordinary user's group map, so it has to come before it.
  // Each stream is closed at the end of its line, so the entries arrive in this order.
  std::ofstream("/proc/self/setgroups") << "deny";
  std::ofstream("/proc/self/gid_map") << "0 " << group << " 1";
  return mount("none", hostFolder.c_str(), "tmpfs", 0, size) == 0;
}

TEST(MailStoreInHardship, RefusesWhatAFullDiskCannotHold) {
  // The folder must exist to be mounted on, and the store is opened only afterwards, so that its
  // files lie on the small disk.
  CreateDirectory("C:\\Mail", nullptr);
  if (!mountSmallDisk(platform::hostPath("C:\\Mail")))
    GTEST_SKIP() << "no disk can be mounted here";
  Store store;
  store.open(store.addFolder("Qvnt\\Inbox"));
  // Outside the small disk, so that only the store fills it.
  const std::string file = writeFile("C:\\large.eml", mailNumber(1, 100'000));
  int result = 0;
  DWORD message = 0, kept = 0;
  while ((result = MailStore_AddMessage(store.session, file.c_str(), &message)) == 0) ++kept;
  EXPECT_EQ(result, MAILSTORE_DISK_FULL);
  // 3 MiB is 3,145,728 bytes, so about thirty such mails; more than ten shows that the store
  // doesn't give up early.
  EXPECT_GT(kept, 10u);
  EXPECT_EQ(store.messages().size(), kept);
  // Messages are numbered from 1, so this is the last one that was taken, next to the one that was
  // refused.
  EXPECT_EQ(store.extract(kept), mailNumber(1, 100'000));
  MailStore_CloseStore(store.session);

  Store again;
  again.open(inbox);
  EXPECT_EQ(again.messages().size(), kept);
  EXPECT_EQ(again.extract(1), mailNumber(1, 100'000));
}

TEST(MailStoreInHardship, MovesNothingWhenTheDiskIsFull) {
  CreateDirectory("C:\\Mail", nullptr);
  if (!mountSmallDisk(platform::hostPath("C:\\Mail")))
    GTEST_SKIP() << "no disk can be mounted here";
  Store store;
  store.addFolder("Qvnt\\Inbox");
  store.addFolder("Qvnt\\Trash");
  store.open(inbox);
  std::multiset<int> all;
  // 1.8 million bytes fit on the disk of 3 MiB, but a second copy of them all doesn't, so the move
  // must run out of room on its way.
  for (int number = 1; number <= 18; ++number) {
    store.add(mailNumber(number, 100'000));
    all.insert(number);
  }
  EXPECT_EQ(moveAll(store, inbox, trash), MAILSTORE_DISK_FULL);
  EXPECT_EQ(numbersOf(store), all);
  store.open(inbox);
  // `numbersOf` looks at both folders together; this makes sure that nothing stayed in the trash.
  EXPECT_EQ(store.messages().size(), all.size());
}

// To the last byte.
void fill(const std::string& hostFolder) {
  const platform::Descriptor file(
      ::open((hostFolder + "/other").c_str(), O_WRONLY | O_CREAT | O_APPEND | O_CLOEXEC, 0600));
  // Halves the portion each time the disk refuses it, from 65,536 down to a single byte, and stops
  // when not even that fits.
  for (std::size_t size = 1 << 16; size > 0;) {
    if (::write(file.number(), std::string(size, 'x').data(), size) <= 0) size /= 2;
  }
}

TEST(MailStoreInHardship, MakesRoomOnAFullDiskByDeleting) {
  CreateDirectory("C:\\Mail", nullptr);
  const std::string disk = platform::hostPath("C:\\Mail");
  if (!mountSmallDisk(disk)) GTEST_SKIP() << "no disk can be mounted here";
  {
    Store store;
    store.open(store.addFolder("Qvnt\\Inbox"));
    for (int number = 1; number <= 8; ++number) store.add(mailNumber(number, 100'000));
  }
  fill(disk);
  Store store;
  store.open(inbox);
  EXPECT_EQ(store.extract(1), mailNumber(1, 100'000));
  // Deleting must work with no byte free, or a full disk could never be emptied.
  EXPECT_EQ(MailStore_DeleteMessage(store.session, 1), 0);
  const DWORD deleted[] = {2, 3};
  EXPECT_EQ(MailStore_DeleteMessages(store.session, deleted, 2), 0);
  // Fits only into the room of the three deleted mails, as nothing else has been freed.
  EXPECT_EQ(store.extract(store.add(mailNumber(9, 100'000))), mailNumber(9, 100'000));
  MailStore_CloseFolder(store.session);
  EXPECT_EQ(MailStore_RepairFolder(store.session, inbox), 0);
  store.open(inbox);
  // The remaining messages keep their numbers through the repair, and the new one got 9, not a
  // number that had become free.
  EXPECT_EQ(store.messages(), (std::vector<DWORD>{4, 5, 6, 7, 8, 9}));
}

TEST(MailStoreInHardship, DeletesNothingForADamagedNoteOfAMove) {
  {
    Store store;
    store.open(store.addFolder("Qvnt\\Inbox"));
    store.add(mailNumber(1));
  }
  // Names the inbox twice, and is written while no store is open. The next one finds it on opening
  // and must still keep the only message.
  const DWORD note[] = {inbox, inbox, 0, 1};
  std::ofstream(platform::hostPath("C:\\Mail\\mailstore.mov"), std::ios::binary)
      .write(reinterpret_cast<const char*>(note), sizeof note);
  Store store;
  store.open(inbox);
  EXPECT_EQ(store.messages(), std::vector<DWORD>{1});
}

// Smaller than what a disk takes back at once, and no room for a compacted second file.
TEST(MailStoreInHardship, CompactsSmallMailsOnAFullDisk) {
  CreateDirectory("C:\\Mail", nullptr);
  const std::string disk = platform::hostPath("C:\\Mail");
  if (!mountSmallDisk(disk, "size=8m")) GTEST_SKIP() << "no disk can be mounted here";
  Store store;
  store.open(store.addFolder("Qvnt\\Inbox"));
  // Added to an empty folder in order, so each message's number is also that of its mail; the
  // check at the end relies on it.
  for (int number = 1; number <= 500; ++number) store.add(mailNumber(number, 2500));
  fill(disk);
  // Keeps 10, 20 and so on up to 500, fifty mails, each with nine deleted ones before it.
  for (DWORD message = 1; message <= 500; ++message)
    if (message % 10) MailStore_DeleteMessage(store.session, message);
  EXPECT_EQ(store.messages().size(), 50u);
  MailStore_CloseFolder(store.session);
  EXPECT_EQ(MailStore_CompactFolder(store.session, inbox), 0);
  store.open(inbox);
  // The disk was filled, so this fits only if compacting gave back room from the 450 deleted
  // mails, about 1.1 million bytes. The number 501 shows that compacting doesn't number anew.
  EXPECT_EQ(store.add(mailNumber(501, 500'000)), 501u);
  MailStore_CloseFolder(store.session);
  EXPECT_EQ(MailStore_RepairFolder(store.session, inbox), 0);
  store.open(inbox);
  ASSERT_EQ(store.messages().size(), 51u);
  for (const DWORD message : store.messages()) {
    const int number = static_cast<int>(message);
    EXPECT_EQ(store.extract(message), mailNumber(number, number > 500 ? 500'000 : 2500));
  }
}

}  // namespace
