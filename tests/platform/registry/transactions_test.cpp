// Changes that belong together: others see all of them or none, whatever happens on the way.
#include <sys/resource.h>

#include <random>

#include "platform/kernel/processes/session.h"
#include "platform/registry/transaction.h"
#include "tests/platform/registry/registry_helpers.h"
#include "tests/support/second_program.h"

using platform::RegistryTransaction;

namespace {

constexpr char accountKey[] = "SOFTWARE\\Account";
const std::vector<std::string> parts = {"Name", "Server", "Password", "Mailbox"};

// Writes the same text into all four values and into the name of a subkey, so that a mixture of
// two versions can be recognised by its different texts.
void writeAccount(const std::string& text) {
  const HKEY key = made(HKEY_LOCAL_MACHINE, accountKey);
  for (const std::string& part : parts) setText(key, part, text);
  // Without this the mailbox of the version before would stay beside the new one, and even a whole
  // account would show two texts.
  SHDeleteKey(key, "Mailboxes");
  RegCloseKey(made(key, "Mailboxes\\" + text));
  RegCloseKey(key);
}

// Its parts, each once: one when it is whole.
std::set<std::string> readAccount() {
  const HKEY key = made(HKEY_LOCAL_MACHINE, accountKey);
  std::set<std::string> found;
  // Equal texts fall together in the set. A half-written account gives two, such as "old" and
  // "new", and a missing value adds its error text.
  for (const std::string& part : parts) found.insert(textOf(key, part));
  const HKEY mailboxes = made(key, "Mailboxes");
  for (const std::string& mailbox : subKeys(mailboxes)) found.insert(mailbox);
  RegCloseKey(mailboxes);
  RegCloseKey(key);
  return found;
}

bool saveAccount(const std::string& text) {
  // Begins before the first write. If the function is left without a commit, the destructor takes
  // the changes back.
  RegistryTransaction saving;
  writeAccount(text);
  return saving.commit() == ERROR_SUCCESS;
}

std::set<std::string> loadAccount() {
  // Holds one state for all the reads. Without it another program could commit between two of them
  // and make a whole account look mixed.
  const RegistryTransaction loading;
  return readAccount();
}

}  // namespace

TEST(RegistryTransaction, OthersSeeAllChangesAtOnceOrNone) {
  ASSERT_TRUE(saveAccount("old"));
  const auto seenByAnother = [] {
    std::set<std::string> seen;
    // A transaction belongs to the thread that began it, so a new thread sees the registry as
    // other programs do.
    std::thread([&seen] { seen = readAccount(); }).join();
    return seen;
  };
  {
    RegistryTransaction saving;
    writeAccount("half");
    EXPECT_THAT(readAccount(), testing::ElementsAre("half")) << "its own thread sees them";
    EXPECT_THAT(seenByAnother(), testing::ElementsAre("old"));
  }
  EXPECT_THAT(readAccount(), testing::ElementsAre("old")) << "never committed";
  ASSERT_TRUE(saveAccount("new"));
  EXPECT_THAT(seenByAnother(), testing::ElementsAre("new"));
}

TEST(RegistryTransaction, OneInsideAnotherJoinsIt) {
  ASSERT_TRUE(saveAccount("old"));
  {
    const RegistryTransaction outer;
    // The commit inside succeeds, but it only hands the changes to the outer transaction, which is
    // never committed.
    EXPECT_TRUE(saveAccount("inner"));
    EXPECT_THAT(readAccount(), testing::ElementsAre("inner"));
  }
  EXPECT_THAT(readAccount(), testing::ElementsAre("old")) << "the outer one was given up";

  RegistryTransaction outer;
  EXPECT_TRUE(saveAccount("kept"));
  {
    // Giving up the inner one takes back only what was written since it began. "kept" stays, and
    // the outer one can still be committed.
    const RegistryTransaction givenUp;
    writeAccount("dropped");
  }
  EXPECT_EQ(outer.commit(), ERROR_SUCCESS);
  EXPECT_THAT(readAccount(), testing::ElementsAre("kept"));
}

TEST(RegistryTransaction, AKeyThatWasTakenBackIsGoneForItsHandle) {
  HKEY key;
  {
    const RegistryTransaction givenUp;
    // The handle outlives the transaction that created its key.
    key = made(HKEY_LOCAL_MACHINE, "SOFTWARE\\Draft");
  }
  made(HKEY_LOCAL_MACHINE, "SOFTWARE\\Other");  // must not get the other one's writes
  const std::string text = "x";
  // The size 2 is the x and its closing zero.
  EXPECT_EQ(RegSetValueEx(key, "x", 0, REG_SZ, reinterpret_cast<const BYTE*>(text.c_str()), 2),
            ERROR_KEY_DELETED);
}

TEST(RegistryTransaction, AKillLeavesAllOrNothing) {
  std::mt19937 random(1);
  std::vector<std::unique_ptr<SecondProgram>> writers;
  for (int run = 0; run < 40; ++run) {
    SecondProgram writer([](const auto& tell) {
      // The first save is told only when it is done, so a whole account exists before the kill can
      // come.
      saveAccount("0");
      tell(1);
      // Goes on without end, so that the kill after at most 3 ms is likely to fall into a save.
      for (int i = 1;; ++i) saveAccount(std::to_string(i));
    });
    ASSERT_EQ(writer.told(), 1u);
    ::usleep(random() % 3000);
    writer.kill();
    // A whole account has one text, which makes 2. The 1 that is added keeps an empty account
    // apart from the 0 of a program that told nothing.
    SecondProgram reader([](const auto& tell) { tell(1 + loadAccount().size()); });
    ASSERT_EQ(reader.told(), 2u) << "run " << run;
  }
}

// Each counts up what the other counts, too: nobody's step may be lost.
TEST(RegistryTransaction, WhatWasReadStaysTrueUntilItIsWritten) {
  // Takes what it reports to as a parameter, so that the programs and the threads run the same
  // code; the threads pass a function that ignores the number.
  const auto count = [](const auto& tell) {
    const HKEY key = made(HKEY_LOCAL_MACHINE, accountKey);
    for (int i = 0; i < 100; ++i) {
      // Has to begin before the read. Otherwise two writers could both read 7 and both write 8,
      // and a step would be lost.
      RegistryTransaction step;
      // The first step finds no value, and atoi makes 0 of the error text, so counting starts at
      // 1. Four counters with 100 steps each end at 400.
      setText(key, "Count", std::to_string(std::atoi(textOf(key, "Count").c_str()) + 1));
      EXPECT_EQ(step.commit(), ERROR_SUCCESS);
    }
    tell(1);
  };
  {
    SecondProgram first(count), second(count);
    std::thread third(count, [](int) {});
    count([](int) {});
    third.join();
    EXPECT_EQ(first.told() + second.told(), 2u);
  }
  EXPECT_EQ(textOf(made(HKEY_LOCAL_MACHINE, accountKey), "Count"), "400");
}

// A limit on the size of files stands for a full disk.
TEST(RegistryTransaction, AFullDiskChangesNothing) {
  // Runs in a program of its own, as the limit holds for the whole process and would hit the test
  // itself.
  SecondProgram writer([](const auto& tell) {
    saveAccount("old");
    ::signal(SIGXFSZ, SIG_IGN);
    // The save above has created this log. With its signal ignored, a write beyond the limit
    // returns an error instead of ending the program.
    const auto used = std::filesystem::file_size(platform::sessionFile("registry.sqlite-wal"));
    // Leaves 200,000 bytes beyond the present size of the log, so some saves succeed before one
    // fails.
    const rlimit limit{used + 200'000, used + 200'000};
    ::setrlimit(RLIMIT_FSIZE, &limit);
    int saved = 0;
    while (saved < 1000 && saveAccount(std::to_string(saved))) ++saved;
    // 1000 saves without a failure mean that the limit was never reached and the test proved
    // nothing, which is told as 2.
    tell(saved < 1000 ? 1 : 2);
  });
  EXPECT_EQ(writer.told(), 1u) << "the disk never was full";
  writer.end();
  // Read without the limit, the account has a single text: the save that failed left no part of
  // itself behind.
  EXPECT_EQ(loadAccount().size(), 1u);
}
