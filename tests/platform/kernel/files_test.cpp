/*
 * Checks that files behave as Windows programs expect on top of a host with other rules: sharing,
 * attributes, replacing, folders, temporary files, renames put off to the next start, and notices
 * of changes. The tests prepare files with the helpers, provoke a conflict and compare both the
 * error code and what is left on disk. Conflicts between programs are played with OtherProgram,
 * whose handles and locks last until it is killed. Several tests look at the host's side through
 * hostPath(), for rights, links and leftovers that the Windows calls don't show. The delayed
 * renames are also cut off, starved of space and run again, as they have to survive that.
 */
#include <sys/resource.h>
#include <sys/wait.h>

#include <filesystem>

#include "platform/kernel/files/drafts.h"
#include "platform/kernel/files/origin.h"
#include "platform/kernel/files/pending_renames.h"
#include "platform/kernel/processes/session.h"
#include "platform/kernel/profile.h"
#include "platform/kernel/system.h"
#include "tests/platform/kernel/file_helpers.h"

namespace {

// Shared by many tests, which write it before use. Those that make it with CREATE_NEW, or expect
// no error from OPEN_ALWAYS, need it to be absent when they start.
const std::string file = "C:\\Temp\\letter.txt";

// Two openings of one file, the first still open when the second is tried. The error is what the
// second gets, with 0 for success.
struct ShareCase {
  const char* what;
  DWORD firstAccess, firstShare, secondAccess, secondShare, error;
};
// The rule works in both directions: each opening's access must be allowed by the other's sharing.
// In the case of the reader who forbids the writer, the first shares everything, but the second
// allows reading alone while the first writes, so it fails. An opening with no access conflicts
// with nothing.
const ShareCase shareCases[] = {
    {"two readers", GENERIC_READ, FILE_SHARE_READ, GENERIC_READ, FILE_SHARE_READ, 0},
    {"no sharing", GENERIC_READ, 0, GENERIC_READ, shareAll, ERROR_SHARING_VIOLATION},
    {"a writer against a log", GENERIC_WRITE, FILE_SHARE_READ, GENERIC_WRITE, shareAll,
     ERROR_SHARING_VIOLATION},
    {"a reader of a log", GENERIC_WRITE, FILE_SHARE_READ, GENERIC_READ, shareAll, 0},
    {"a reader who forbids the writer there is", GENERIC_WRITE, shareAll, GENERIC_READ,
     FILE_SHARE_READ, ERROR_SHARING_VIOLATION},
    {"who only asks about the file", GENERIC_WRITE, 0, 0, 0, 0},
};

TEST(Files, ShareModesHoldWithinAProgram) {
  for (const ShareCase& share : shareCases) {
    SCOPED_TRACE(share.what);
    writeText(file, "Dear Ann");
    const HANDLE first = openFile(file, share.firstAccess, share.firstShare);
    EXPECT_EQ(errorOfOpening(file, share.secondAccess, share.secondShare), share.error);
    CloseHandle(first);
    // Asks for everything and shares nothing, so any lock left behind would make it fail. That
    // includes locks of a second opening that was refused.
    EXPECT_EQ(errorOfOpening(file, GENERIC_READ | GENERIC_WRITE, 0), 0u) << "left a lock";
  }
}

TEST(Files, ShareModesHoldBetweenProgramsAndDieWithThem) {
  for (const ShareCase& share : shareCases) {
    SCOPED_TRACE(share.what);
    writeText(file, "Dear Ann");
    // The handle is left open on purpose: it belongs to the other program and has to go when that
    // program dies.
    OtherProgram other([&] { openFile(file, share.firstAccess, share.firstShare); });
    ASSERT_TRUE(other.works());
    EXPECT_EQ(errorOfOpening(file, share.secondAccess, share.secondShare), share.error);
    // Returns after the process is gone, so its locks can't linger into the next line.
    other.kill();
    EXPECT_EQ(errorOfOpening(file, GENERIC_READ | GENERIC_WRITE, 0), 0u) << "left a lock";
  }
}

TEST(Files, ADraftGoesWithTheNextOneOnceItsProgramWasKilled) {
  // Counts on the host's side, so that it sees drafts whatever the layer may show of them.
  const auto drafts = [] {
    return std::ranges::count_if(
        std::filesystem::directory_iterator(platform::hostPath("C:\\Temp")),
        [](const auto& entry) { return entry.path().extension() == ".TMP"; });
  };
  writeText(file, "Dear Ann");
  // The tests compare with this number, since the folder may hold other such files.
  const auto before = drafts();
  OtherProgram living([] { platform::makeDraft(file); });
  OtherProgram killed([] { platform::makeDraft(file); });
  EXPECT_EQ(drafts(), before + 2);
  killed.kill();
  // Making a draft also clears away those of dead programs: two, less the killed program's, plus
  // the own one, are two again.
  const std::string own = platform::makeDraft(file);
  EXPECT_EQ(drafts(), before + 2) << "the living program's and the own one";
  living.kill();
  platform::removeAbandonedDrafts("C:\\Temp");
  // The own draft stays, because its program, this one, is still running.
  EXPECT_EQ(drafts(), before + 1);
  EXPECT_TRUE(platform::replaceFile(own, file));
  // The draft itself takes the file's place, so nothing is left to clear away.
  EXPECT_EQ(drafts(), before);
}

TEST(Files, RefusedOpeningLeavesTheContent) {
  writeText(file, "Dear Ann");
  const HANDLE reader = openFile(file, GENERIC_READ, FILE_SHARE_READ);
  // CREATE_ALWAYS would empty the file, so the sharing has to be checked before anything is cut
  // off.
  EXPECT_EQ(errorOfOpening(file, GENERIC_WRITE, 0, CREATE_ALWAYS), ERROR_SHARING_VIOLATION);
  EXPECT_EQ(readText(file), "Dear Ann");
  // The same open reader gives two codes: deleting is denied access, while moving reports the
  // sharing.
  EXPECT_EQ(errorOf(DeleteFile(file.c_str())), ERROR_ACCESS_DENIED);
  EXPECT_EQ(errorOf(MoveFile(file.c_str(), "C:\\Temp\\other.txt")), ERROR_SHARING_VIOLATION);
  CloseHandle(reader);
  EXPECT_TRUE(DeleteFile(file.c_str()));
}

TEST(Files, AreFreeOnceTheyAreClosedAlsoWhileAProgramStarts) {
  writeText(file, "Dear Ann");
  const HANDLE writer = openFile(file, GENERIC_WRITE, 0);
  // The child keeps the writer's descriptor open after this program has closed it. A lock that
  // lasts as long as any copy of the descriptor would still hold at the next opening.
  const pid_t starting = fork();  // with copies of all descriptors
  if (starting == 0) {
    // Keeps the child from running on into the tests.
    pause();
    _exit(0);
  }
  CloseHandle(writer);
  EXPECT_EQ(errorOfOpening(file, GENERIC_WRITE, 0, OPEN_EXISTING), 0u);
  kill(starting, SIGKILL);
  // Collects the ended child, which would otherwise stay in the process table.
  waitpid(starting, nullptr, 0);
}

TEST(Files, AFolderKeepsItsNameWhileAFileInItIsOpen) {
  constexpr char inbox[] = "C:\\Temp\\Ann\\Mail\\inbox.txt";
  CreateDirectory("C:\\Temp\\Ann", nullptr);
  CreateDirectory("C:\\Temp\\Ann\\Mail", nullptr);
  writeText(inbox, "Dear Ann");
  // Succeeds once at most, as the folder then has its new name. So the attempt that has to work
  // comes last.
  const auto rename = [] { return errorOf(MoveFile("C:\\Temp\\Ann", "C:\\Temp\\Bob")); };
  // Even a reader who shares everything, deletion included, pins the names of the folders above
  // its file.
  const DWORD everything = FILE_SHARE_READ | FILE_SHARE_WRITE | FILE_SHARE_DELETE;
  const HANDLE reader = openFile(inbox, GENERIC_READ, everything);
  EXPECT_EQ(rename(), ERROR_ACCESS_DENIED);
  CloseHandle(reader);
  OtherProgram other([&] { openFile(inbox, GENERIC_READ, everything); });
  ASSERT_TRUE(other.works());
  EXPECT_EQ(rename(), ERROR_ACCESS_DENIED);
  other.kill();
  EXPECT_EQ(rename(), 0u);
}

TEST(Files, ReadOnlyResistsEverybody) {
  writeText(file, "Dear Ann");
  // Set by another program, so the attributes must be kept with the file and not in the memory of
  // the program that set them.
  OtherProgram other(
      [] { SetFileAttributes(file.c_str(), FILE_ATTRIBUTE_READONLY | FILE_ATTRIBUTE_HIDDEN); });
  ASSERT_TRUE(other.works());
  EXPECT_EQ(errorOfOpening(file, GENERIC_WRITE, 0), ERROR_ACCESS_DENIED);
  // The existing content would be lost here, so the attribute counts even when a file is to be
  // made anew.
  EXPECT_EQ(errorOfOpening(file, GENERIC_WRITE, 0, CREATE_ALWAYS), ERROR_ACCESS_DENIED);
  EXPECT_EQ(errorOf(DeleteFile(file.c_str())), ERROR_ACCESS_DENIED);
  // The source is missing and the target is read-only: the missing source is what gets reported.
  EXPECT_EQ(errorOf(CopyFile("C:\\Windows\\x", file.c_str(), FALSE)), ERROR_FILE_NOT_FOUND);
  EXPECT_EQ(readText(file), "Dear Ann");

  const std::string renamed = "C:\\Temp\\kept.txt";
  EXPECT_TRUE(MoveFile(file.c_str(), renamed.c_str())) << "renaming is allowed";
  EXPECT_EQ(GetFileAttributes(renamed.c_str()), FILE_ATTRIBUTE_READONLY | FILE_ATTRIBUTE_HIDDEN);
  EXPECT_TRUE(SetFileAttributes(renamed.c_str(), 0));
  // A file without attributes reads back as FILE_ATTRIBUTE_NORMAL, not as 0.
  EXPECT_EQ(GetFileAttributes(renamed.c_str()), FILE_ATTRIBUTE_NORMAL);
  EXPECT_TRUE(DeleteFile(renamed.c_str()));
}

TEST(Files, RunningProgramCanBeReadAndRenamedButNotChanged) {
  const std::string program = "C:\\Program Files\\phone.dll";
  writeText(program, "old code");
  writeText(file, "new code");
  // Static, so that the hold outlives the function and lasts until the program is killed.
  OtherProgram other([&] { static const auto hold = platform::holdFileInUse(program); });
  ASSERT_TRUE(other.works());
  EXPECT_EQ(readText(program), "old code");
  EXPECT_EQ(errorOfOpening(program, GENERIC_WRITE, 0, CREATE_ALWAYS), ERROR_SHARING_VIOLATION);
  EXPECT_EQ(errorOf(CopyFile(file.c_str(), program.c_str(), FALSE)), ERROR_SHARING_VIOLATION);
  EXPECT_EQ(errorOf(DeleteFile(program.c_str())), ERROR_ACCESS_DENIED);
  EXPECT_EQ(errorOf(MoveFileEx(file.c_str(), program.c_str(), MOVEFILE_REPLACE_EXISTING)),
            ERROR_SHARING_VIOLATION);
  EXPECT_EQ(readText(program), "old code");

  // Renaming is the one way to get a running program out of the way, and an update relies on it to
  // put a new file under the old name.
  EXPECT_TRUE(MoveFile(program.c_str(), "C:\\Program Files\\phone.old"));
  other.kill();
  EXPECT_TRUE(DeleteFile("C:\\Program Files\\phone.old"));
}

TEST(Files, OnlyOneOfManyMakesAFile) {
  // Counted from several threads at once, hence atomic.
  std::atomic<int> made = 0;
  std::vector<std::thread> threads;
  for (int i = 0; i < 8; ++i)
    threads.emplace_back([&] {
      // Everybody shares everything, so the losers fail because the file exists and not because of
      // a sharing conflict.
      if (errorOfOpening(file, GENERIC_WRITE, shareAll, CREATE_NEW) == 0) ++made;
    });
  for (std::thread& thread : threads) thread.join();
  EXPECT_EQ(made, 1);
  EXPECT_EQ(errorOfOpening(file, GENERIC_WRITE, 0, CREATE_NEW), ERROR_FILE_EXISTS);
}

TEST(Files, ReadingWritingAndSeeking) {
  const HANDLE handle = openFile(file, GENERIC_READ | GENERIC_WRITE, 0, OPEN_ALWAYS);
  // OPEN_ALWAYS succeeds either way and tells through the last error whether the file was there: 0
  // when it was made, ERROR_ALREADY_EXISTS at the end of this test.
  EXPECT_EQ(GetLastError(), 0u);
  DWORD count = 0;
  ASSERT_TRUE(WriteFile(handle, "0123456789", 10, &count, nullptr));
  // 10 bytes less 4 is position 6, from where the read below gets "6789".
  EXPECT_EQ(SetFilePointer(handle, -4, nullptr, FILE_END), 6u);
  char buffer[16] = "";
  EXPECT_TRUE(ReadFile(handle, buffer, 16, &count, nullptr));
  EXPECT_EQ(std::string(buffer, count), "6789") << "a short read at the end is no failure";
  // 10 - 11 would lie before the start of the file.
  EXPECT_EQ(SetFilePointer(handle, -11, nullptr, FILE_END), INVALID_SET_FILE_POINTER);
  EXPECT_EQ(GetLastError(), ERROR_NEGATIVE_SEEK);
  // Going past the end is allowed and changes nothing by itself. SetEndOfFile then makes the file
  // 20 bytes long.
  SetFilePointer(handle, 20, nullptr, FILE_BEGIN);
  EXPECT_TRUE(SetEndOfFile(handle));
  EXPECT_EQ(GetFileSize(handle, nullptr), 20u);
  CloseHandle(handle);
  EXPECT_FALSE(ReadFile(handle, buffer, 1, &count, nullptr)) << "a closed handle";
  EXPECT_EQ(GetLastError(), ERROR_INVALID_HANDLE);
  openFile(file, GENERIC_READ, 0, OPEN_ALWAYS);
  EXPECT_EQ(GetLastError(), ERROR_ALREADY_EXISTS);
}

TEST(Files, MovingNeverOverwrites) {
  writeText(file, "one");
  writeText("C:\\Temp\\Other.txt", "two");
  // The names differ in letter case alone, so a plain look-up on the host would miss the file in
  // the way.
  EXPECT_EQ(errorOf(MoveFile(file.c_str(), "c:\\temp\\OTHER.TXT")), ERROR_ALREADY_EXISTS);
  EXPECT_EQ(readText("C:\\Temp\\Other.txt"), "two");
  EXPECT_TRUE(MoveFileEx(file.c_str(), "c:\\temp\\OTHER.TXT", MOVEFILE_REPLACE_EXISTING));
  EXPECT_EQ(readText("C:\\Temp\\Other.txt"), "one");

  CreateDirectory("C:\\Temp\\mail", nullptr);
  // The target exists in the sense that it is the folder itself, which must not count as being in
  // the way.
  EXPECT_TRUE(MoveFile("C:\\Temp\\mail", "C:\\Temp\\Mail")) << "letter case alone";
  WIN32_FIND_DATA found;
  // A search returns the name as it is stored, not as it was asked for.
  FindClose(FindFirstFile("C:\\Temp\\mail", &found));
  EXPECT_STREQ(found.cFileName, "Mail");
  EXPECT_FALSE(MoveFile("C:\\Temp\\Mail", "C:\\Temp\\Mail\\inner")) << "into itself";
  EXPECT_TRUE(exists("C:\\Temp\\Mail"));
}

TEST(Files, CopyTakesTimeAndAttributesAlong) {
  const std::string copy = "C:\\Temp\\copy.txt";
  writeText(file, "Dear Ann");
  const SYSTEMTIME date{1999, 12, 5, 31, 23, 59, 58, 0};
  FILETIME wanted;
  SystemTimeToFileTime(&date, &wanted);
  const HANDLE handle = openFile(file, GENERIC_WRITE, 0);
  // Sets the times of creation and of the last write. The one of the last access stays.
  EXPECT_TRUE(SetFileTime(handle, &wanted, nullptr, &wanted));
  CloseHandle(handle);
  SetFileAttributes(file.c_str(), FILE_ATTRIBUTE_READONLY);

  ASSERT_TRUE(CopyFile(file.c_str(), copy.c_str(), TRUE)) << GetLastError();
  WIN32_FILE_ATTRIBUTE_DATA data;
  GetFileAttributesEx(copy.c_str(), GetFileExInfoStandard, &data);
  EXPECT_EQ(CompareFileTime(&data.ftLastWriteTime, &wanted), 0);
  EXPECT_EQ(data.dwFileAttributes, FILE_ATTRIBUTE_READONLY);
  // TRUE forbids replacing an existing file.
  EXPECT_EQ(errorOf(CopyFile(file.c_str(), copy.c_str(), TRUE)), ERROR_FILE_EXISTS);

  // Without this the refusal below could come from the read-only attribute instead of the copy
  // onto itself.
  SetFileAttributes(file.c_str(), 0);
  EXPECT_EQ(errorOf(CopyFile(file.c_str(), file.c_str(), FALSE)), ERROR_SHARING_VIOLATION);
  EXPECT_EQ(readText(file), "Dear Ann") << "a copy onto itself must not empty it";
}

TEST(Files, AreReplacedWholeOrNotAtAll) {
  platform::defineDrive({.letter = 'F', .totalBytes = 100'000, .freeBytes = 5'000});
  const std::string old = "F:\\plan.txt";
  ASSERT_TRUE(writeText(old, "The plan"));
  writeText(file, std::string(6'000, 'x'));
  // 6,000 bytes don't fit into the 5,000 that were free. The old plan has to survive, so it can't
  // be emptied before the new content is complete.
  EXPECT_EQ(errorOf(CopyFile(file.c_str(), old.c_str(), FALSE)), ERROR_DISK_FULL);
  EXPECT_EQ(readText(old), "The plan");
  const std::filesystem::path folder = std::filesystem::path(platform::hostPath(old)).parent_path();
  // One entry is the plan itself; a second would be a draft left by the failed copy.
  EXPECT_EQ(std::distance(std::filesystem::directory_iterator(folder), {}), 1);
}

TEST(Files, KeepTheirPlaceTheirRightsAndTheirOriginWhenTheyAreReplaced) {
  const std::string link = "C:\\Temp\\shown.txt", other = "C:\\Temp\\other.txt";
  // Replaces the file through the link, by a copy or by moving the other file into its place. The
  // mark is set on the new content, which is written anew each round.
  const auto replaceBy = [&](bool asCopy) {
    writeText(other, "Dear Bob");
    platform::markFileFromOutside(other);
    return asCopy ? CopyFile(other.c_str(), link.c_str(), FALSE) != FALSE
                  : platform::replaceFile(other, link);
  };
  for (const bool asCopy : {true, false}) {
    SCOPED_TRACE(asCopy);
    writeText(file, "Dear Ann");
    const std::string host = platform::hostPath(file);
    const std::filesystem::path shown = std::filesystem::path(host).parent_path() / "shown.txt";
    // The second round finds the link of the first, and making it again would fail.
    std::filesystem::remove(shown);
    // A link of the host. Replacing has to change the file it leads to and leave the link, or the
    // file would fall apart into two.
    std::filesystem::create_symlink(host, shown);
    chmod(host.c_str(), 0664);
    ASSERT_TRUE(replaceBy(asCopy)) << GetLastError();
    EXPECT_EQ(readText(file), "Dear Bob");
    EXPECT_TRUE(std::filesystem::is_symlink(shown));
    struct stat status;
    stat(host.c_str(), &status);
    // The rights are those of the file that was replaced, while the mark below comes with the new
    // content.
    EXPECT_EQ(status.st_mode & 0777, 0664u);
    EXPECT_TRUE(platform::isFromOutside(host));
  }
}

// The host starts programs, too, from its own menu.
TEST(Files, WhatTakesTheContentOrThePlaceOfAProgramMayBeRun) {
  const auto mayBeRun = [](const char* path) {
    return access(platform::hostPath(path).c_str(), X_OK) == 0;
  };
  const char* const program = "C:\\Temp\\program.exe";
  writeText(file, "a program");
  chmod(platform::hostPath(file).c_str(), 0755);
  // The target is new, so its right to be run can come from the source alone.
  ASSERT_TRUE(CopyFile(file.c_str(), program, FALSE));
  EXPECT_TRUE(mayBeRun(program));
  writeText(file + ".next", "its next version");
  // The next version was never made executable, so here the right comes from the program whose
  // place it takes.
  EXPECT_TRUE(platform::replaceFile(file + ".next", program));
  EXPECT_TRUE(mayBeRun(program));
}

TEST(Files, FolderErrorsTellWhy) {
  EXPECT_TRUE(CreateDirectory("C:\\Temp\\a", nullptr));
  EXPECT_EQ(errorOf(CreateDirectory("C:\\temp\\A", nullptr)), ERROR_ALREADY_EXISTS);
  // The folder above is missing, which is a different error from a missing file.
  EXPECT_EQ(errorOf(CreateDirectory("C:\\Temp\\b\\c", nullptr)), ERROR_PATH_NOT_FOUND);
  EXPECT_EQ(errorOfOpening("C:\\Temp\\a", GENERIC_WRITE, 0), ERROR_ACCESS_DENIED);
  writeText("C:\\Temp\\a\\x", "");
  // The file in it is empty, but it counts.
  EXPECT_EQ(errorOf(RemoveDirectory("C:\\Temp\\a")), ERROR_DIR_NOT_EMPTY);
  EXPECT_EQ(errorOf(RemoveDirectory("C:\\Temp\\a\\x")), ERROR_DIRECTORY);
  DeleteFile("C:\\Temp\\a\\x");
  EXPECT_TRUE(RemoveDirectory("C:\\Temp\\a"));
}

TEST(Files, TemporaryFilesArePrivateAndNew) {
  char folder[MAX_PATH], one[MAX_PATH], two[MAX_PATH];
  const DWORD length = GetTempPath(MAX_PATH, folder);
  EXPECT_EQ(folder[length - 1], '\\');
  struct stat status;
  stat(platform::hostPath(folder).c_str(), &status);
  // No one but the owner may look into the folder for temporary files.
  EXPECT_EQ(status.st_mode & 0777, 0700u);
  // The 0 lets the call pick a number and make the file at once, so that the second call can't
  // return the same name.
  ASSERT_NE(GetTempFileName(folder, "qvmail", 0, one), 0u);
  ASSERT_NE(GetTempFileName(folder, "qvmail", 0, two), 0u);
  EXPECT_STRNE(one, two);
  // Three letters of the prefix are used, followed by the number in hexadecimal.
  EXPECT_THAT(one, testing::MatchesRegex(".*\\\\qvm[0-9A-F]+\\.TMP"));
  EXPECT_EQ(readText(one), "");
  EXPECT_EQ(GetTempFileName("C:\\no such", "x", 0, one), 0u);
}

TEST(Files, PendingRenamesWaitForTheNextStart) {
  writeText("C:\\Windows\\old.dll", "old");
  writeText("C:\\Temp\\new.dll", "new");
  writeText("C:\\Temp\\rest.txt", "rest");
  // A read-only target must not stop the rename at the start.
  SetFileAttributes("C:\\Windows\\old.dll", FILE_ATTRIBUTE_READONLY);
  EXPECT_TRUE(MoveFileEx("C:\\Temp\\new.dll", "c:\\windows\\OLD.DLL", MOVEFILE_DELAY_UNTIL_REBOOT));
  // No target means that the file is to be deleted.
  EXPECT_TRUE(MoveFileEx("C:\\Temp\\rest.txt", nullptr, MOVEFILE_DELAY_UNTIL_REBOOT));
  EXPECT_EQ(readText("C:\\Windows\\old.dll"), "old");
  // Returns how many renames could not be done yet, so 0 means that nothing waits any more.
  EXPECT_EQ(platform::runPendingRenames(), 0);
  EXPECT_EQ(readText("C:\\Windows\\old.dll"), "new");
  EXPECT_FALSE(exists("C:\\Temp\\rest.txt"));

  platform::setWindowsVersion(platform::WindowsVersion::Windows98);
  // Windows 98 has no delayed renames by this call. Programs there write wininit.ini themselves,
  // with the target before the equals sign and the source after it.
  EXPECT_FALSE(MoveFileEx("C:\\Windows\\old.dll", nullptr, MOVEFILE_DELAY_UNTIL_REBOOT));
  writeText("C:\\Temp\\98.dll", "98");
  writeText("C:\\Temp\\one", "");
  writeText("C:\\Temp\\two", "");
  // Both deletions have the key nul, in different letter case. Looking values up by key would find
  // one of them, so the section has to be read line by line.
  writeText(
      "C:\\Windows\\wininit.ini",
      "[Rename]\nc:\\windows\\old.dll=c:\\temp\\98.dll\nnul=c:\\temp\\one\nNUL=c:\\temp\\two\n");
  EXPECT_EQ(platform::runPendingRenames(), 0);
  EXPECT_EQ(readText("C:\\Windows\\old.dll"), "98");
  EXPECT_FALSE(exists("C:\\Temp\\one") || exists("C:\\Temp\\two"));
  // A list left in place would be carried out again at the next start.
  EXPECT_FALSE(exists("C:\\Windows\\wininit.ini"));
}

// An update: each file is deleted, then another takes its name.
TEST(Files, PendingRenamesGoOnWhereTheyWereCutOff) {
  const auto part = [](int number) { return "C:\\Temp\\" + std::to_string(number); };
  for (const auto version :
       {platform::WindowsVersion::Windows2000, platform::WindowsVersion::Windows98}) {
    platform::setWindowsVersion(version);
    // The runs are cut off after 0, 210, 420 and up to 2,940 microseconds, so that the kill hits
    // different steps.
    for (int run = 0; run < 15; ++run) {
      std::string list = "[Rename]\n";
      for (int i = 0; i < 10; ++i) {
        writeText(part(i), "old");
        writeText(part(i) + ".new", "new");
        list += "NUL=" + part(i) + "\n" + part(i) + "=" + part(i) + ".new\n";
        // These two calls queue the work for Windows 2000. For Windows 98 the list written below
        // does.
        MoveFileEx(part(i).c_str(), nullptr, MOVEFILE_DELAY_UNTIL_REBOOT);
        MoveFileEx((part(i) + ".new").c_str(), part(i).c_str(), MOVEFILE_DELAY_UNTIL_REBOOT);
      }
      if (platform::isWindows9x()) writeText("C:\\Windows\\wininit.ini", list);
      // Doesn't wait for the work to end, since it is to be killed in the middle.
      OtherProgram start([] { platform::runPendingRenames(); }, /*wait=*/false);
      usleep(static_cast<unsigned>(run) * 210);
      start.kill();
      platform::runPendingRenames();
      // Had the second run repeated a deletion whose rename was already done, the new file would
      // be gone.
      for (int i = 0; i < 10; ++i) ASSERT_EQ(readText(part(i)), "new") << "run " << run;
    }
  }
}

TEST(Files, PendingRenamesOutlastAFullDisk) {
  // Writing beyond the limit set below would otherwise end the program by this signal. Ignored, it
  // lets the write fail with an error, as on a full disk.
  signal(SIGXFSZ, SIG_IGN);
  const std::string queue = platform::sessionFile("pending-renames");
  const auto part = [](int number) { return "C:\\Temp\\" + std::to_string(number); };
  // In the first round the list of what is left may still be written, as long as it doesn't
  // outgrow its present size. In the second no byte can be written to any file.
  for (const bool canBeNoted : {true, false}) {
    for (int i = 0; i < 20; ++i) {
      writeText(part(i), "old");
      writeText(part(i) + ".new", "new");
      MoveFileEx(part(i).c_str(), nullptr, MOVEFILE_DELAY_UNTIL_REBOOT);
      MoveFileEx((part(i) + ".new").c_str(), part(i).c_str(), MOVEFILE_DELAY_UNTIL_REBOOT);
    }
    rlimit before{};
    getrlimit(RLIMIT_FSIZE, &before);
    // Lowers just the soft limit. The hard one stays, or the old limit could not be set again.
    const rlimit full{canBeNoted ? std::filesystem::file_size(queue) : 0, before.rlim_max};
    setrlimit(RLIMIT_FSIZE, &full);
    // Without a way to note progress, the run has to report that work is left.
    EXPECT_EQ(platform::runPendingRenames() == 0, canBeNoted);
    setrlimit(RLIMIT_FSIZE, &before);
    // With room again, this finishes what the first run left and must do no harm where that had
    // done everything.
    platform::runPendingRenames();
    for (int i = 0; i < 20; ++i) EXPECT_EQ(readText(part(i)), "new") << i;
  }
}

TEST(Files, PendingRenamesWaitForRoomOnAnotherDrive) {
  platform::defineDrive({.letter = 'E', .totalBytes = 10000, .freeBytes = 100});
  const std::string fresh(600, 'n');
  writeText("E:\\plan.txt", "old");
  writeText("C:\\Temp\\plan.new", fresh);
  EXPECT_TRUE(MoveFileEx("E:\\plan.txt", nullptr, MOVEFILE_DELAY_UNTIL_REBOOT));
  EXPECT_TRUE(MoveFileEx("C:\\Temp\\plan.new", "E:\\plan.txt", MOVEFILE_DELAY_UNTIL_REBOOT));
  // Deleting the old plan leaves about 100 bytes, too few for 600. The rename stays in the queue,
  // and its source with it.
  EXPECT_EQ(platform::runPendingRenames(), 1);
  platform::defineDrive({.letter = 'E', .totalBytes = 10000, .freeBytes = 1000});
  EXPECT_EQ(platform::runPendingRenames(), 0);
  EXPECT_EQ(readText("E:\\plan.txt"), fresh);
}

TEST(Files, FolderNoticeTellsOfNewFilesBelow) {
  CreateDirectory("C:\\Temp\\Favorites", nullptr);
  // TRUE includes the folders below, even those made after the notice, such as News.
  const HANDLE notice = FindFirstChangeNotification(
      "C:\\Temp\\Favorites", TRUE, FILE_NOTIFY_CHANGE_FILE_NAME | FILE_NOTIFY_CHANGE_DIR_NAME);
  ASSERT_NE(notice, INVALID_HANDLE_VALUE);
  // Waiting for 0 milliseconds asks whether anything has happened, and nothing has yet.
  EXPECT_EQ(WaitForSingleObject(notice, 0), WAIT_TIMEOUT);
  CreateDirectory("C:\\Temp\\Favorites\\News", nullptr);
  EXPECT_EQ(WaitForSingleObject(notice, 5000), WAIT_OBJECT_0);
  // Made before the next wait is asked for: must not get lost.
  writeText("C:\\Temp\\Favorites\\News\\a.url", "");
  // Asks for the next change. One that came since the last notice has to satisfy the following
  // wait at once.
  EXPECT_TRUE(FindNextChangeNotification(notice));
  EXPECT_EQ(WaitForSingleObject(notice, 5000), WAIT_OBJECT_0);
  EXPECT_TRUE(FindNextChangeNotification(notice));
  // New content is no change of names.
  WritePrivateProfileString("InternetShortcut", "URL", "http://x/",
                            "C:\\Temp\\Favorites\\News\\a.url");
  // Short, because here the full time passes whenever the test succeeds.
  EXPECT_EQ(WaitForSingleObject(notice, 50), WAIT_TIMEOUT);
  EXPECT_TRUE(FindCloseChangeNotification(notice));
}

}  // namespace
