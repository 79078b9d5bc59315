/*
 * Checks copying, comparing, versions and shared counts of files. The copy tests look beyond the
 * returned code at what is left on the disk, since a failed copy must not cost the user the old
 * target or the source. Progress reaches a callback together with a context pointer, through which
 * the tests collect calls or set a limit. The shared counts live in the registry, so their test
 * looks there as well.
 */
#include "suite/basekit/files/files.h"

#include "platform/kernel/errors.h"
#include "platform/kernel/files/files.h"
#include "suite/basekit/registry/registry.h"
#include "tests/suite/basekit/support.h"
#include "tests/support/second_program.h"

namespace {

using Told = std::vector<std::pair<DWORD, DWORD>>;

// Returning 0 lets the copy go on, and the context carries the list that collects the reports.
DWORD CALLBACK note(DWORD done, DWORD size, void* context) {
  static_cast<Told*>(context)->push_back({done, size});
  return 0;
}

TEST(FileCopy, ExpandsACompressedFile) {
  writeFile("C:\\small",
            bytesOf("53 5A 44 44 88 F0 27 33 41 00 1F 00 00 00 FF 51 75 6F 72 76 61 6E "
                    "74 33 61 20 F0 FD F6 F0 0D 0A "));
  Told told;
  EXPECT_EQ(FileCopyEx("C:\\small", "C:\\large", note, &told, 0), 0);
  EXPECT_EQ(readFile("C:\\large"), "Quorvanta Quorvanta Quorvanta\r\n");
  // Progress is counted in expanded bytes: 31 is the length of the text that comes out. There is
  // one report before the first byte and one at the end.
  EXPECT_EQ(told, (Told{{0, 31}, {31, 31}}));
}

TEST(FileCopy, CanBeCancelled) {
  writeFile("C:\\source", std::string(10000, 'x'));
  const auto cancelAt = [](DWORD done, DWORD, void* limit) -> DWORD {
    return done >= *static_cast<DWORD*>(limit) ? fileCopyCancel : 0;
  };
  // With 0 the copy stops at the report made before any data, with 8192 after that many bytes were
  // written. A cancelled copy leaves the part it has written.
  for (DWORD limit : {0u, 8192u}) {
    EXPECT_EQ(FileCopyEx("C:\\source", "C:\\part", cancelAt, &limit, 0), ERROR_CANCELLED);
    EXPECT_EQ(readFile("C:\\part").size(), limit);
  }
  EXPECT_EQ(readFile("C:\\source"), std::string(10000, 'x'));
}

TEST(FileCopy, AsksNoMoreWhenToldSo) {
  writeFile("C:\\source", std::string(10000, 'x'));
  int calls = 0;
  const auto quiet = [](DWORD, DWORD, void* count) -> DWORD {
    ++*static_cast<int*>(count);
    return fileCopyQuiet;
  };
  EXPECT_EQ(FileCopyEx("C:\\source", "C:\\target", quiet, &calls, 0), 0);
  // The quiet answer ends the reports but not the copy, which still returns 0.
  EXPECT_EQ(calls, 1);
}

TEST(FileCopy, OntoItselfHarmsNothing) {
  writeFile("C:\\letter.txt", "Dear Ann");
  SetFileAttributes("C:\\letter.txt", FILE_ATTRIBUTE_READONLY);
  // The same file is named as it is, in other case and by way of another folder. All three must be
  // recognised before the target is touched, because replacing a target takes away its read-only
  // attribute.
  for (const LPCSTR target : {"C:\\letter.txt", "C:\\LETTER.TXT", "C:\\Windows\\..\\letter.txt"}) {
    EXPECT_EQ(FileCopy("C:\\letter.txt", target), ERROR_SHARING_VIOLATION) << target;
  }
  EXPECT_EQ(readFile("C:\\letter.txt"), "Dear Ann");
  EXPECT_TRUE(GetFileAttributes("C:\\letter.txt") & FILE_ATTRIBUTE_READONLY);
}

TEST(FileCopy, RefusesATargetInUse) {
  writeFile("C:\\source", "new");
  writeFile("C:\\target", "old");
  {
    // The inner block closes this handle, so that the second half meets only the other kind of
    // use.
    const CFile user("C:\\target", CFile::modeRead | CFile::shareDenyWrite);
    EXPECT_EQ(FileCopy("C:\\source", "C:\\target"), ERROR_SHARING_VIOLATION);
  }
  EXPECT_EQ(readFile("C:\\target"), "old");
  // The result is kept in a variable so that the file stays in use until the test ends.
  const auto running = platform::holdFileInUse("C:\\target");
  EXPECT_NE(FileCopy("C:\\source", "C:\\target"), 0);
  EXPECT_EQ(readFile("C:\\target"), "old");
}

TEST(FileCopy, AKillLeavesTheOldFileOrTheNewOne) {
  constexpr std::size_t size = 3'000'000;
  writeFile("C:\\a", std::string(size, 'a'));
  writeFile("C:\\b", std::string(size, 'b'));
  // Puts a complete file in place first, so that even the earliest kill must find one.
  FileCopy("C:\\a", "C:\\target");
  for (int run = 0; run < 30; ++run) {
    SecondProgram copier([](const auto& tell) {
      tell(1);
      for (;;) FileCopy("C:\\b", "C:\\target"), FileCopy("C:\\a", "C:\\target");
    });
    // The copier reports just before its loop, so the delay is counted from about the start of
    // copying. It grows by 330 microseconds a run, up to 9570 in run 29, to hit different moments
    // of a copy.
    ASSERT_EQ(copier.told(), 1u);
    ::usleep(static_cast<unsigned>(run) * 330);
    copier.kill();
    const std::string found = readFile("C:\\target");
    // A whole file has the full size and one letter throughout. A short file or a mixture of both
    // letters means that a copy was seen half done.
    ASSERT_TRUE(found.size() == size && found.find_first_not_of(found[0]) == std::string::npos)
        << found.size() << " bytes in run " << run;
  }
}

TEST(FileCopy, RemovesWhatDidNotFitOnTheDisk) {
  platform::defineDrive({.letter = 'F', .totalBytes = 1 << 20, .freeBytes = 100'000});
  writeFile("C:\\source", std::string(600'000, 'x'));
  EXPECT_EQ(FileCopy("C:\\source", "F:\\target"), ERROR_DISK_FULL);
  // Unlike a cancelled copy, one that runs out of space takes its partial target away.
  EXPECT_FALSE(FileExists("F:\\target"));
  EXPECT_EQ(readFile("C:\\source").size(), 600'000u);
}

TEST(FileCopy, ReplacesAReadOnlyFileAndTakesTimesAlong) {
  writeFile("C:\\source", "new");
  writeFile("C:\\target", "older");
  SetFileAttributes("C:\\target", FILE_ATTRIBUTE_READONLY);
  CFileStatus status;
  CFile::GetStatus("C:\\source", status);
  status.m_mtime = CTime(2001, 2, 3, 4, 5, 6);
  CFile::SetStatus("C:\\source", status);
  EXPECT_EQ(FileCopy("C:\\source", "C:\\target"), 0);
  EXPECT_EQ(readFile("C:\\target"), "new");
  EXPECT_FALSE(GetFileAttributes("C:\\target") & FILE_ATTRIBUTE_READONLY);
  EXPECT_EQ(FileCompareTime("C:\\source", "C:\\target", fileTimeModified), 0);
  // A missing source is noticed before the target is changed, so the text copied above is still
  // there.
  EXPECT_EQ(FileCopy("C:\\none", "C:\\target"), LZERROR_BADINHANDLE);
  EXPECT_EQ(readFile("C:\\target"), "new");
}

TEST(Files, AreComparedByTimeToTheMinute) {
  writeFile("C:\\a", "a");
  writeFile("C:\\b", "b");
  const CTime base(2001, 2, 3, 4, 5, 6);
  const auto setTime = [](LPCSTR path, CTime time) {
    CFile file(path, CFile::modeReadWrite);
    EXPECT_EQ(FileSetTime(file, time, fileTimeModified), 0);
  };
  setTime("C:\\a", base);
  // The difference counts, not the minute on the clock: 04:05:06 and 04:06:04 are 58 seconds apart
  // and equal, though their minutes differ. From 59 seconds on the result is -1 if the first file
  // is older and 1 if it is newer.
  constexpr struct { int seconds, result; } cases[] = {{58, 0}, {59, -1}, {-58, 0}, {-59, 1}};
  for (const auto& [seconds, result] : cases) {
    setTime("C:\\b", base + CTimeSpan(std::time_t{seconds}));
    EXPECT_EQ(FileCompareTime("C:\\a", "C:\\b", fileTimeModified), result) << seconds;
  }
  // A file that is missing also gives 0, so 0 does not prove that both files exist.
  EXPECT_EQ(FileCompareTime("C:\\a", "C:\\none", fileTimeModified), 0);
}

TEST(Files, TellTheirVersion) {
  char library[MAX_PATH] = "";
  GetModuleFileName(GetModuleHandle("basekit.dll"), library, sizeof library);
  CString version = "as it was";
  writeFile("C:\\plain", "x");
  EXPECT_FALSE(FileGetVersion("C:\\plain", version));
  EXPECT_STREQ(version, "as it was");
  EXPECT_TRUE(FileGetVersion(library, version));
  EXPECT_STREQ(version, "5.0.0.1");
  // Without a version on both sides there is nothing to compare, and the result is 0.
  EXPECT_EQ(FileCompareVersion(library, "C:\\plain"), 0);
  EXPECT_TRUE(FileInUseByWindows(CString(library).MakeUpper()));
  // The whole path decides, without regard to case; a file of the same name in another folder is
  // not in use.
  EXPECT_FALSE(FileInUseByWindows("C:\\basekit.dll"));
}

TEST(Files, CountWhoSharesThem) {
  // A count that does not exist stays at 0 instead of wrapping around.
  EXPECT_EQ(FileDecrementSharedCount("C:\\a.dll"), 0u);
  EXPECT_EQ(FileIncrementSharedCount("C:\\a.dll"), 1u);
  EXPECT_EQ(FileIncrementSharedCount("C:\\a.dll"), 2u);
  EXPECT_EQ(FileDecrementSharedCount("C:\\a.dll"), 1u);
  EXPECT_EQ(FileDecrementSharedCount("C:\\a.dll"), 0u);
  CRegistry counts;
  counts.Connect(HKEY_LOCAL_MACHINE);
  counts.OpenKey("Software\\Microsoft\\Windows\\CurrentVersion\\SharedDLLs");
  // The value is removed when its count reaches 0, so no entry stays behind.
  EXPECT_EQ(counts.GetNumberOfValues(), 0u);
}

}  // namespace
