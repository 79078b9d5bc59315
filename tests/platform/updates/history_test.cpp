// What this computer keeps of a channel: repair, undo, and a program that dies in the middle.
#include "platform/kernel/processes/host_environment.h"
#include "tests/platform/updates/support.h"
#include "tests/support/full_disk.h"
#include "tests/support/other_program.h"

using namespace updates_test;

namespace {

TEST(Repair, RestoresADamagedFolderWithoutTheServer) {
  Provider provider;
  // The texts have 3, 3 and 5 bytes, the 11 of the notice below.
  const Files files = {{"a", "one"}, {"sub/b", "two"}, {"c", "three"}};
  provider.publish(files);
  Caller caller(provider.address());
  ASSERT_EQ(caller.update(), updateDownloaded);
  // The damage keeps the length, so comparing sizes would not find it.
  write("C:\\Q\\Update\\Core\\a", "ONE");
  DeleteFile("C:\\Q\\Update\\Core\\c");
  EXPECT_NE(mrbVerifyEx(caller.session, updateVerifies), 0);
  EXPECT_EQ(mrbVerifyEx(caller.session, updateRepairs), 0);
  EXPECT_EQ(caller.isAvailable(), 1);
  // The repair makes the version available again with nothing left to fetch: 11 of 11 bytes are
  // already here.
  EXPECT_EQ(caller.notices.back().second, "11/11");
  EXPECT_EQ(caller.update(), updateDownloaded);
  EXPECT_TRUE(caller.heard(updateSignatureGoodAgain));
  EXPECT_EQ(caller.content(), files);
  // The three files of the first download; the repair asked for none.
  EXPECT_TRUE(provider.hasSent(3));
}

TEST(Refill, BringsBackWhatABrokenOffInstallationStillNeeds) {
  Provider provider;
  const Files files = {{"a", "one"}, {"sub/b", "two"}, {"c", "three"}};
  provider.publish(files);
  Caller caller(provider.address());
  // Before the first download there is nothing to refill from.
  EXPECT_EQ(mrbVerifyEx(caller.session, updateRefills), updateFailed);
  ASSERT_EQ(caller.update(), updateDownloaded);
  DeleteFile("C:\\Q\\Update\\Core\\a");
  // This file is whole in its told place, so its copy in the folder is no longer needed and stays
  // away.
  write("C:\\Q\\a", "one");
  mrbSetLocation(caller.session, "a", "C:\\Q\\a");
  write("C:\\Q\\Update\\Core\\sub\\b", "");
  DeleteFile("C:\\Q\\Update\\Core\\c");
  // A file the version doesn't know. It is gone after the refill, as the expected content shows.
  write("C:\\Q\\Update\\Core\\d", "mine");
  EXPECT_EQ(mrbVerifyEx(caller.session, updateRefills), 0);
  EXPECT_EQ(caller.content(), (Files{{"sub/b", "two"}, {"c", "three"}})) << "a is in its place";
}

TEST(Undo, BringsTheVersionBeforeIntoTheFolder) {
  Provider provider;
  const Files before = {{"a", "one"}, {"b", "two"}};
  provider.publish(before);
  Caller caller(provider.address());
  // Fails while no version has been brought, and the first download alone doesn't make an undo
  // possible either.
  EXPECT_EQ(mrbUndo(caller.session), updateFailed);
  EXPECT_EQ(caller.update(), updateDownloaded);
  EXPECT_FALSE(mrbCanUndo(caller.session));
  caller.install();
  // The second version changes a, leaves out b and adds new, so the undo has to restore, bring
  // back and drop.
  provider.publish({{"a", "ONE"}, {"new", "three"}});
  EXPECT_EQ(caller.update(), updateDownloaded);
  caller.install();
  EXPECT_TRUE(mrbCanUndo(caller.session));
  EXPECT_EQ(mrbUndo(caller.session), 0);
  EXPECT_TRUE(caller.heard(updateDropsFile, "new"));
  EXPECT_EQ(caller.content(), before);
  EXPECT_EQ(read("C:\\Q\\a"), "ONE") << "the caller installs";
  // An undo that has not been installed can be repeated with the same result.
  EXPECT_EQ(mrbUndo(caller.session), 0) << "it was killed before that";
  EXPECT_EQ(caller.content(), before);
  caller.install();
  // The undo is used up once it is installed. The published version then differs from the
  // installed one and is offered again.
  EXPECT_FALSE(mrbCanUndo(caller.session));
  EXPECT_EQ(caller.isAvailable(), 1);
}

TEST(Undo, BringsBackWhatTheMediumInstalled) {
  Provider provider;
  provider.publish(
      {{"SETUP.CFG", "new script"}, {"a.dll", "two"}, {"b.dll", "same"}, {"c", "new"}});
  Caller caller(provider.address());
  // These files never came as a download. The client knows them by their told places and has to
  // keep their old texts before the update replaces them.
  for (const auto& [name, text] :
       Files{{"SETUP.CFG", "script"}, {"a.dll", "one"}, {"b.dll", "same"}, {"old", "old"}}) {
    write("C:\\Q\\" + name, text);
    mrbSetLocation(caller.session, name.c_str(), ("C:\\Q\\" + name).c_str());
  }
  ASSERT_EQ(caller.update(), updateDownloaded);
  EXPECT_TRUE(caller.heard(updateRemovesFile, "old"));
  caller.install();
  EXPECT_EQ(read("C:\\Q\\a.dll"), "two");
  EXPECT_TRUE(mrbCanUndo(caller.session));
  EXPECT_EQ(mrbUndo(caller.session), 0);
  EXPECT_EQ(caller.content(),
            (Files{{"SETUP.CFG", "script"}, {"a.dll", "one"}, {"b.dll", "same"}, {"old", "old"}}));
  // The update brought c, and the medium had no such file, so the undo tells the caller to drop
  // it.
  EXPECT_EQ(caller.notices.back(), std::pair(WORD{updateDropsFile}, std::string("c")));
  EXPECT_EQ(mrbVerifyEx(caller.session, updateVerifies), 0);
  EXPECT_EQ(caller.isAvailable(), 1);
}

// By that a package knows whether it brings something newer.
TEST(Release, GivesItsAgeToAScriptThatHasNotChanged) {
  Provider provider;
  provider.publish({{"SETUP.CFG", "script"}, {"a.dll", "two"}});
  Caller caller(provider.address());
  for (const auto& [name, text] : Files{{"SETUP.CFG", "script"}, {"a.dll", "one"}}) {
    write("C:\\Q\\" + name, text);
    mrbSetLocation(caller.session, name.c_str(), ("C:\\Q\\" + name).c_str());
  }
  // A date far enough back that it can't be mistaken for the one the update gives.
  const auto installed = std::filesystem::file_time_type::clock::now() - std::chrono::hours(1000);
  std::filesystem::last_write_time(platform::hostPath("C:\\Q\\SETUP.CFG"), installed);
  ASSERT_EQ(caller.update(), updateDownloaded);
  const auto brought =
      std::filesystem::last_write_time(platform::hostPath("C:\\Q\\Update\\Core\\SETUP.CFG"));
  // The text is the same as before, yet the file in the folder must be dated within about an hour
  // of now, not 1000 hours ago.
  EXPECT_GT(brought, installed + std::chrono::hours(999));
}

TEST(Undo, OnAFullDiskForgetsNoVersion) {
  Provider provider;
  Caller caller(provider.address());
  // 20'000 bytes are more than the full disk below can take.
  const auto version = [](char letter) { return Files{{"a", std::string(20'000, letter)}}; };
  const auto bring = [&](char letter) {
    provider.publish(version(letter));
    EXPECT_EQ(caller.update(), updateDownloaded);
    caller.install();
  };
  bring('1');
  bring('2');
  {
    // The disk is full while this object lives; the block ends before the next version is brought.
    const FullDisk disk(10'000);
    EXPECT_EQ(mrbUndo(caller.session), updateFailed);
    EXPECT_EQ(caller.last(), updateDiskFull);
  }
  EXPECT_TRUE(caller.content().empty()) << "it would be installed as an update";
  bring('3');
  // The undo leads from version 3 to 2, so the failed attempt has not disturbed the history.
  EXPECT_EQ(mrbUndo(caller.session), 0);
  // Compared inside EXPECT_TRUE so that a failure doesn't print the long texts.
  EXPECT_TRUE(caller.content() == version('2'));
}

TEST(Clean, TakesBackWhatWasNotInstalled) {
  Provider provider;
  provider.publish({{"a", "one"}});
  Caller caller(provider.address());
  EXPECT_EQ(caller.update(), updateDownloaded);
  caller.install();
  provider.publish({{"a", "two"}});
  EXPECT_EQ(caller.update(), updateDownloaded);
  EXPECT_EQ(mrbClean(caller.session), 0);
  EXPECT_TRUE(caller.content().empty());
  EXPECT_EQ(caller.isAvailable(), 1) << "it is offered again";
  // With nothing waiting to be installed, cleaning succeeds and changes nothing.
  EXPECT_EQ(mrbClean(caller.session), 0);
  EXPECT_EQ(caller.isAvailable(), 1) << "and the installed one stays";
}

// --- Killed at any moment ---

Files version(int number) {
  Files files;
  for (int i = 0; i < 15; ++i)
    files["folder" + std::to_string(i % 3) + "/" + std::to_string(i)] =
        std::string(50'000, static_cast<char>('a' + (i + number) % 26));
  return files;
}

// What a program does that is killed then.
void trustServer() {
  const std::string trusted = authority() + readHost(WebServer::authorityFile());
  const UpdateTrust trust{trusted.c_str(), ""};
  mrbSetTrust(&trust);
}
// The sign that the other program is about to begin its work.
constexpr char begun[] = "C:\\begun";
// DISABLED_ keeps the test out of a normal run; killAfter starts it by name in another process. It
// sleeps without end so that the kill ends it, even if the update was faster.
TEST(Killed, DISABLED_Updates) {
  trustServer();
  Caller caller(getenv("QUORVANTA_TEST_CHANNEL"));
  write(begun, "");
  caller.update();
  for (;;) Sleep(INFINITE);
}
TEST(Killed, DISABLED_Undoes) {
  trustServer();
  Caller caller("", "C:\\Q\\Update\\Core", 0);
  write(begun, "");
  mrbUndo(caller.session);
  for (;;) Sleep(INFINITE);
}

// Each time a little further.
void killAfter(const char* test, int step) {
  // Must go before the program starts, or the sign of the last round would be taken for this one.
  DeleteFile(begun);
  OtherProgram program(test);
  EXPECT_TRUE(eventually([] { return GetFileAttributes(begun) != INVALID_FILE_ATTRIBUTES; }));
  // The delay grows with the square: 2 ms at step 1, 128 ms at step 8.
  std::this_thread::sleep_for(std::chrono::milliseconds(step * step * 2));
  program.kill();
}

TEST(Killed, LeavesAWholeVersionAndGoesOn) {
  Provider provider;
  platform::setHostVariable("QUORVANTA_TEST_CHANNEL", provider.address());
  provider.publish(version(0));
  {
    Caller caller(provider.address());
    ASSERT_EQ(caller.update(), updateDownloaded);
  }
  constexpr int times = 8;
  for (int number = 1; number <= times; ++number) {
    provider.publish(version(number));
    killAfter("Killed.DISABLED_Updates", number);
    Caller caller(provider.address());
    EXPECT_EQ(mrbVerifyEx(caller.session, updateVerifies), 0) << number;
    const Files found = caller.content();
    // The round before ended with a complete update, so the folder may hold that version or the
    // new one, but no mixture.
    EXPECT_TRUE(found == version(number) || found == version(number - 1)) << number;
    EXPECT_EQ(caller.update(), updateDownloaded);
    EXPECT_TRUE(caller.content() == version(number)) << number;
  }
}

TEST(Killed, UndoesAllInstalledFilesOrNone) {
  Provider provider;
  // Installed files lie without their folder: folder0/3 is C:\Q\3. That works because the numbers
  // are unique across the folders.
  const auto installed = [](int number) {
    return std::ranges::all_of(version(number), [](const auto& file) {
      return read("C:\\Q\\" + file.first.substr(file.first.find('/') + 1)) == file.second;
    });
  };
  constexpr int times = 6;
  for (int number = 0, before = 0; number <= times; ++number) {
    provider.publish(version(number));
    {
      Caller caller(provider.address());
      ASSERT_EQ(caller.update(), updateDownloaded);
      caller.install();
    }
    // Version 0 is the first one, with nothing before it to undo.
    if (number == 0) continue;
    killAfter("Killed.DISABLED_Undoes", number);
    // Opening the folder again has to settle an undo that was cut off; the files are judged after
    // that.
    const Caller goesOn("", "C:\\Q\\Update\\Core", 0);
    const bool isUndone = installed(before);
    EXPECT_NE(installed(number), isUndone) << number;
    // Keeps the version the next undo should lead to. If version 1 was undone, version 0 is still
    // installed and before stays 0; if not, version 2 goes over version 1 and before becomes 1.
    if (!isUndone) before = number;
  }
}

}  // namespace
