/*
 * Checks the log in which an installation notes what it made, one "number,text" line for each
 * event. Tests write through LogInstallEvent or put raw lines into the file, then read them back
 * through CInstallLog.
 */
#include "suite/basekit/files/install_log.h"

#include "tests/suite/basekit/support.h"

namespace {

constexpr char path[] = "C:\\install.log";

// Returns an empty list if the log cannot be opened, and otherwise the events up to the first line
// that Read refuses.
std::vector<std::pair<DWORD, std::string>> events() {
  std::vector<std::pair<DWORD, std::string>> result;
  CInstallLog log(path);
  DWORD event = 0;
  CString text;
  if (!log.Open(nullptr)) return result;
  while (log.Read(&event, text)) result.emplace_back(event, textOf(text));
  log.Close();
  return result;
}

TEST(InstallLog, KeepsEventsInTheirOrder) {
  EXPECT_EQ(LogInstallEvent(path, installEventFolderCreated, "C:\\Mail"), 0);
  // The flags are joined into one number, 2 + 256 = 258. Only the first comma separates, so the
  // path may contain more.
  EXPECT_EQ(LogInstallEvent(path, installEventFileCreated | installEventCoreComponent,
                            "C:\\Mail\\a,b.txt"),
            0);
  EXPECT_EQ(readFile(path), "1,C:\\Mail\r\n258,C:\\Mail\\a,b.txt\r\n");
  EXPECT_THAT(events(), testing::ElementsAre(std::pair(1u, "C:\\Mail"),
                                             std::pair(258u, "C:\\Mail\\a,b.txt")));
}

TEST(InstallLog, StopsReadingAtALineThatIsNoEvent) {
  writeFile(path, "abc,d\r\n17\r\n2,C:\\x\r\n");
  // "abc" reads as number 0, but "17" has no comma and ends the reading before the valid third
  // line.
  EXPECT_THAT(events(), testing::ElementsAre(std::pair(0u, "d")));
}

TEST(InstallLog, IsDeletedOnceAndForAll) {
  EXPECT_EQ(LogInstallEvent("", 1, "C:\\Mail"), 87);
  EXPECT_EQ(ResetInstallLog(nullptr), E_FAIL);
  // A log that is not there counts as deleted, even if its folder is missing too.
  EXPECT_EQ(ResetInstallLog("C:\\nowhere\\install.log"), 0);
  LogInstallEvent(path, 1, "C:\\Mail");
  EXPECT_EQ(ResetInstallLog(path), 0);
  EXPECT_EQ(ResetInstallLog(path), 0);
  EXPECT_FALSE(CInstallLog(path).Open(nullptr));
}

TEST(InstallLog, TellsWhoeverFindsItHeldByAnotherWriter) {
  CFile writer(path, CFile::modeCreate | CFile::modeWrite | CFile::shareDenyWrite);
  EXPECT_EQ(LogInstallEvent(path, 1, "C:\\Mail"), CFileException::sharingViolation);
}

}  // namespace
