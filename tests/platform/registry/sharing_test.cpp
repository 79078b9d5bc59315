/*
 * Checks that several programs and threads can use one registry at the same time. Second programs
 * write, are killed or wait for a sign, while the test looks at the same keys from its own
 * process. Numbers told through SecondProgram and bytes sent through a pipe put the steps in
 * order, so that the tests need no guessed pauses.
 */
#include "platform/kernel/processes/local_objects.h"
#include "platform/sqlite/shared_file.h"
#include "tests/platform/registry/registry_helpers.h"
#include "tests/support/patience.h"
#include "tests/support/second_program.h"

TEST(SharedRegistry, AChangeReachesTheOthersAndOutlivesItsProgram) {
  SecondProgram other([](const auto& tell) {
    const HKEY key = made(HKEY_LOCAL_MACHINE, "SOFTWARE\\Shared");
    setText(key, "Status", "dialling");
    tell(1);
    // Keeps the program running after its write, so that it ends by the kill and has no chance to
    // save anything on its way out.
    SecondProgram::stay();
  });
  ASSERT_EQ(other.told(), 1u);
  other.kill();
  HKEY key;
  ASSERT_EQ(RegOpenKey(HKEY_LOCAL_MACHINE, "SOFTWARE\\Shared", &key), ERROR_SUCCESS);
  EXPECT_EQ(textOf(key, "Status"), "dialling");
}

// The parameter goes to keepIndexesInMemory, so the same test runs once with each setting.
class SharedWriting : public testing::TestWithParam<bool> {};

TEST_P(SharedWriting, LosesNothing) {
  // Set before any of the four writers starts.
  platform::sqlite::keepIndexesInMemory(GetParam());
  const auto write = [](int writer) {
    const HKEY key = made(HKEY_LOCAL_MACHINE, "SOFTWARE\\Shared");
    for (int i = 0; i < 50; ++i) {
      // The number of the writer is part of the name, from "1-0" to "4-49", so no writer replaces
      // the value of another. Four times 50 makes the 200 values expected below.
      setText(key, std::to_string(writer) + "-" + std::to_string(i), "x");
    }
  };
  {
    SecondProgram first([&](const auto& tell) { write(1), tell(1); });
    SecondProgram second([&](const auto& tell) { write(2), tell(1); });
    std::thread third(write, 3);
    write(4);
    third.join();
    // Each program tells 1 after its last write, so all values are there before they are counted.
    EXPECT_EQ(first.told() + second.told(), 2u);
  }
  DWORD values = 0;
  RegQueryInfoKey(made(HKEY_LOCAL_MACHINE, "SOFTWARE\\Shared"), nullptr, nullptr, nullptr, nullptr,
                  nullptr, nullptr, &values, nullptr, nullptr, nullptr, nullptr);
  EXPECT_EQ(values, 200u);
}

INSTANTIATE_TEST_SUITE_P(IndexInMemory, SharedWriting, testing::Bool());

TEST(SharedRegistry, AKilledWriterLosesNothingThatWasWritten) {
  const HKEY key = made(HKEY_LOCAL_MACHINE, "SOFTWARE\\Journal");
  SecondProgram writer([](const auto& tell) {
    const HKEY own = made(HKEY_LOCAL_MACHINE, "SOFTWARE\\Journal");
    for (std::uint32_t number = 1; number <= 10000; ++number) {
      setText(own, std::to_string(number), "written");
      // Told only after the write returned, so each number that arrives stands for a value that
      // must survive.
      tell(number);
    }
  });
  std::uint32_t last = 0;
  while (last < 3000) {
    const std::uint32_t number = writer.told();
    // A writer that ended too early would tell 0 and fail here, instead of keeping the loop going
    // for ever.
    ASSERT_EQ(number, last + 1);
    last = number;
    if (number % 100 == 0) {
      EXPECT_EQ(textOf(key, std::to_string(number)), "written") << "seen at once";
    }
  }
  // Comes while the writer may still have thousands of its 10000 values to go. Numbers it told
  // before its end are still read below, until 0 says that there are no more.
  writer.kill();
  while (const std::uint32_t number = writer.told()) last = number;
  DWORD values = 0;
  RegQueryInfoKey(key, nullptr, nullptr, nullptr, nullptr, nullptr, nullptr, &values, nullptr,
                  nullptr, nullptr, nullptr);
  // The last write may have been done and not told.
  EXPECT_GE(values, last);
  // If 3127 was the last number told, there may be 3127 or 3128 values.
  EXPECT_LE(values, last + 1);
  EXPECT_EQ(textOf(key, std::to_string(last)), "written");
  // The killed writer must not leave a lock behind that keeps others from writing.
  setText(key, "after", "works");
}

TEST(SharedRegistry, AWatchedKeySignalsTheChangesThatWereAskedFor) {
  int start[2];
  ASSERT_EQ(::pipe(start), 0);
  SecondProgram other([&](const auto&) {
    char go;
    // Waits for a letter before each change, so that the test can set up its watch first.
    while (::read(start[0], &go, 1) == 1) {
      if (go == 'k') made(HKEY_LOCAL_MACHINE, "SOFTWARE\\Watched\\Inner");
      if (go == 'v') setText(made(HKEY_LOCAL_MACHINE, "SOFTWARE\\Watched\\Inner"), "x", "1");
      if (go == 'd') SHDeleteKey(HKEY_LOCAL_MACHINE, "SOFTWARE\\Watched");
    }
  });
  const HKEY key = made(HKEY_LOCAL_MACHINE, "SOFTWARE\\Watched");
  const auto watch = [&](DWORD filter) {
    const HANDLE event = platform::addObject(std::make_shared<platform::LocalEvent>(true, false));
    // The first TRUE includes the keys below, where the changes happen. The last one makes the
    // call return at once and signal the event later.
    EXPECT_EQ(RegNotifyChangeKeyValue(key, TRUE, filter, event, TRUE), ERROR_SUCCESS);
    return event;
  };
  const HANDLE names = watch(REG_NOTIFY_CHANGE_NAME);
  const HANDLE values = watch(REG_NOTIFY_CHANGE_LAST_SET);
  ASSERT_EQ(::write(start[1], "k", 1), 1);
  EXPECT_EQ(WaitForSingleObject(names, patience), WAIT_OBJECT_0);
  // The creation has already been signalled to the other event, so there is nothing to wait for: a
  // new key must not count as a changed value.
  EXPECT_EQ(WaitForSingleObject(values, 0), WAIT_TIMEOUT);
  ASSERT_EQ(::write(start[1], "v", 1), 1);
  EXPECT_EQ(WaitForSingleObject(values, patience), WAIT_OBJECT_0);

  // A watch reports one change and is then used up, so the next change needs a new one.
  const HANDLE gone = watch(REG_NOTIFY_CHANGE_LAST_SET);
  ASSERT_EQ(::write(start[1], "d", 1), 1);
  // The end of the watched key wakes even a watch that asked only for values.
  EXPECT_EQ(WaitForSingleObject(gone, patience), WAIT_OBJECT_0);
  EXPECT_EQ(RegNotifyChangeKeyValue(key, TRUE, 1, names, TRUE), ERROR_KEY_DELETED);
}
