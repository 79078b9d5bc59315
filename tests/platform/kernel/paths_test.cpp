/*
 * Checks how Windows paths lead to files of the host and back, over letter case, links, wildcards,
 * names that one side can't express, and errors. Many tests make a file on one side and look at it
 * from the other, with hostPath and windowsPath as the two directions. Some expected listings are
 * complete, so C:\Temp must hold nothing else when its test begins.
 */
#include "platform/kernel/files/paths.h"

#include <sys/stat.h>

#include "platform/kernel/processes/session.h"
#include "platform/kernel/system.h"
#include "tests/platform/kernel/file_helpers.h"

namespace {

// Names come in the order in which the search delivers them, and the tests compare that order too.
// A search that finds nothing gives an empty list, while one that breaks off early fails the check
// of the last error.
std::vector<std::string> find(const std::string& pattern) {
  std::vector<std::string> names;
  WIN32_FIND_DATA data;
  const HANDLE handle = FindFirstFile(pattern.c_str(), &data);
  if (handle == INVALID_HANDLE_VALUE) return names;
  do names.push_back(data.cFileName);
  while (FindNextFile(handle, &data));
  EXPECT_EQ(GetLastError(), ERROR_NO_MORE_FILES);
  FindClose(handle);
  return names;
}

TEST(Paths, AnyLetterCaseFindsTheFile) {
  CreateDirectory("C:\\My Documents\\Briefäste", nullptr);
  writeText("C:\\My Documents\\Briefäste\\PhoneMsgs.txt", "call Ann");
  EXPECT_EQ(readText("c:/MY DOCUMENTS/BRIEFÄSTE/phonemsgs.TXT"), "call Ann");
  EXPECT_TRUE(writeText("C:\\my documents\\briefäste\\PHONEMSGS.TXT", "called"));
  // Writing under another spelling must reuse the file: there is one entry, and it keeps the case
  // it was created with.
  EXPECT_EQ(find("C:\\My Documents\\Briefäste\\*.txt"), std::vector<std::string>{"PhoneMsgs.txt"});
  EXPECT_TRUE(std::filesystem::exists(
      platform::sessionFile("drives/c/My Documents/Briefäste/PhoneMsgs.txt")));
}

TEST(Paths, LargeFoldersStayTrueWhileOthersChangeThem) {
  CreateDirectory("C:\\Letters", nullptr);
  // From here on changes go straight to the host, past the Windows calls, so an answer remembered
  // from an earlier lookup must not be given once the folder has changed.
  const std::filesystem::path folder = platform::hostPath("C:\\Letters");
  for (int i = 0; i < 300; ++i) std::ofstream(folder / ("Letter" + std::to_string(i)));
  EXPECT_TRUE(exists("C:\\Letters\\LETTER299"));
  EXPECT_FALSE(exists("C:\\Letters\\ANSWER"));
  std::ofstream(folder / "Answer");
  EXPECT_TRUE(exists("C:\\Letters\\ANSWER"));
  std::filesystem::rename(folder / "Answer", folder / "Reply");
  EXPECT_FALSE(exists("C:\\Letters\\ANSWER"));
  EXPECT_TRUE(exists("C:\\Letters\\REPLY"));
  std::filesystem::remove_all(folder);
  EXPECT_FALSE(exists("C:\\Letters\\REPLY"));
  // The folder is new but has its old name, so nothing known about the removed one may answer for
  // it.
  std::filesystem::create_directory(folder);
  std::ofstream(folder / "Reply");
  EXPECT_TRUE(exists("C:\\Letters\\REPLY"));
}

TEST(Paths, FullPathNames) {
  ASSERT_TRUE(SetCurrentDirectory("C:\\Program Files\\Common Files"));
  // A drive without a backslash means that drive's current folder, so C:x.txt lands in Common
  // Files. Steps above the root are dropped, as are dots and blanks at the end of a part: "a. ."
  // becomes "a". An empty result stands for a path that is refused.
  const struct {
    const char* path;
    const char* full;
  } cases[] = {
      {"x.txt", "C:\\Program Files\\Common Files\\x.txt"},
      {"C:x.txt", "C:\\Program Files\\Common Files\\x.txt"},
      {"..\\.\\x.txt", "C:\\Program Files\\x.txt"},
      {"\\x.txt", "C:\\x.txt"},
      {"c:/a//b/", "C:\\a\\b\\"},
      {"C:\\..\\..\\etc\\passwd", "C:\\etc\\passwd"},
      {"H:..\\..\\x", "H:\\x"},
      {"C:\\a. .\\b...", "C:\\a\\b"},
      {"\\\\server\\share\\x", ""},
      {"", ""},
  };
  for (const auto& path : cases) {
    char buffer[MAX_PATH] = "";
    GetFullPathName(path.path, MAX_PATH, buffer, nullptr);
    EXPECT_STREQ(buffer, path.full) << path.path;
  }
}

TEST(Paths, NoLinkLeadsOutOfADrive) {
  const std::string outside = platform::sessionFile("outside");
  mkdir(outside.c_str(), 0700);
  std::ofstream(outside + "/secret.txt") << "secret";
  const std::string temp = platform::hostPath("C:\\Temp");
  // One link leads to a folder outside, one to a file outside that doesn't exist yet, and one
  // stays within the drive.
  ASSERT_EQ(symlink(outside.c_str(), (temp + "/door").c_str()), 0);
  ASSERT_EQ(symlink((outside + "/new.txt").c_str(), (temp + "/trap.txt").c_str()), 0);
  ASSERT_EQ(symlink("../My Documents", (temp + "/papers").c_str()), 0);

  EXPECT_EQ(readText("C:\\Temp\\door\\secret.txt"), "error 5");
  EXPECT_FALSE(writeText("C:\\Temp\\trap.txt", "x"));
  // Opening the link for writing could have created its target, so the refusal alone is not
  // enough.
  EXPECT_FALSE(std::filesystem::exists(outside + "/new.txt"));
  EXPECT_TRUE(platform::hostPath("C:\\Temp\\door\\secret.txt").empty());
  writeText("C:\\My Documents\\a.txt", "a link within the drive");
  EXPECT_EQ(readText("C:\\Temp\\papers\\a.txt"), "a link within the drive");
  // Links that lead outside are left out of the listing.
  EXPECT_EQ(find("C:\\Temp\\*"), (std::vector<std::string>{".", "..", "papers"}));

  // Deleting works on the link itself, so even one that can't be opened or listed can be removed.
  EXPECT_TRUE(DeleteFile("C:\\Temp\\trap.txt"));
  EXPECT_TRUE(RemoveDirectory("C:\\Temp\\papers")) << "the link goes, not what it leads to";
  EXPECT_TRUE(exists("C:\\My Documents\\a.txt"));
}

TEST(Paths, Wildcards) {
  CreateDirectory("C:\\Temp\\w", nullptr);
  for (const char* name : {"report.txt", "repart.TXT", "readme", "a.gif", "B.url.bak"})
    writeText(std::string("C:\\Temp\\w\\") + name, "");
  const struct {
    const char* pattern;
    std::vector<std::string> names;
  } cases[] = {
      {"*.*", {".", "..", "a.gif", "B.url.bak", "readme", "repart.TXT", "report.txt"}},
      {"*.txt", {"repart.TXT", "report.txt"}},
      {"REP?RT*", {"repart.TXT", "report.txt"}},
      {"readme??", {"readme"}},
      {"*.", {".", "..", "readme"}},
      {"*url*", {"B.url.bak"}},
      {"a.gif", {"a.gif"}},
      {"*.doc", {}},
  };
  for (const auto& wanted : cases)
    EXPECT_EQ(find(std::string("C:\\Temp\\w\\") + wanted.pattern), wanted.names) << wanted.pattern;
}

TEST(Paths, EveryHostFileCanBeReached) {
  const std::string folder = platform::hostPath("C:\\My Documents");
  // Some of these names are impossible in Windows, such as those with a colon, a final dot or the
  // name of a device. Each file contains its own name, so a path that led to the wrong one would
  // show.
  for (const char* name :
       {"Привет.txt", "請求書.pdf", "caf\xE9.txt", "a:b.txt", "dot.", "CON", "nul.txt"}) {
    std::ofstream(folder + "/" + name) << name;
    const std::string shown = platform::windowsPath(folder + "/" + name);
    EXPECT_EQ(readText(shown), name) << shown;
  }
  EXPECT_EQ(readText("c:\\my documents\\ПРИВЕТ.TXT"), "Привет.txt");
  EXPECT_EQ(readText("C:\\My Documents\\café.txt"), "caf\xE9.txt")
      << "a name in an older code page";
  // A question mark stands for a character and not a byte: three of them match a name of nine
  // bytes.
  EXPECT_EQ(find("C:\\My Documents\\???.pdf"), std::vector<std::string>{"請求書.pdf"});
}

TEST(Paths, CopiesKeepTheNamesThatTheHostKnows) {
  const std::string folder = platform::hostPath("C:\\Temp");
  // The way back: a file written under the shown path must get its original name on the host, even
  // if that name holds a tilde of its own.
  for (const char* name : {"\"a\" or b?.htm", "new\nline", "CON", "dot.", "50~00.txt"}) {
    const std::string shown = platform::windowsPath(folder + "/" + name);
    writeText(shown, name);
    EXPECT_TRUE(std::filesystem::exists(folder + "/" + name)) << shown;
  }
  // These resemble the spelling of replaced characters but must come back unchanged. If ~002F
  // became a slash, a name would turn into a path.
  for (const char* name : {"~002E", ".~002E", "a~002Fb", "a~0000b", "a~0041b"})
    EXPECT_EQ(platform::nameForHost(name), name) << "no file of the host is shown so";
}

TEST(Paths, ImpossibleNamesAreErrors) {
  const struct {
    std::string path;
    DWORD error;
  } cases[] = {
      {"C:\\Temp\\a?b", ERROR_INVALID_NAME},
      {"C:\\Temp\\a:b", ERROR_INVALID_NAME},
      {"C:\\Temp\\" + std::string(300, 'x'), ERROR_FILENAME_EXCED_RANGE},
      {"C:\\Temp\\com1.txt", ERROR_FILE_NOT_FOUND},
      {"C:\\none\\x", ERROR_PATH_NOT_FOUND},
      {"X:\\x", ERROR_PATH_NOT_FOUND},
  };
  // CREATE_ALWAYS would make a file that doesn't exist, so each error comes from the name or its
  // folder. The device name com1.txt is reported as not found and not created.
  for (const auto& name : cases)
    EXPECT_EQ(errorOfOpening(name.path, GENERIC_WRITE, 0, CREATE_ALWAYS), name.error) << name.path;
}

TEST(Paths, ProgramOutsideAllDrivesHasAPathThere) {
  const std::string folder = platform::sessionFile("build");
  mkdir(folder.c_str(), 0700);
  std::ofstream(folder + "/browser.exe") << "code";
  // A folder outside the drives has no Windows path until modulePath gives it a place under
  // Program Files.
  EXPECT_EQ(platform::windowsPath(folder + "/browser.exe"), "");
  const std::string path = platform::modulePath(folder + "/browser.exe");
  ASSERT_TRUE(path.starts_with("C:\\Program Files\\") && path.ends_with("\\browser.exe")) << path;
  std::string shouted = path;
  CharUpperBuff(shouted.data(), DWORD(shouted.size()));
  EXPECT_EQ(readText(shouted), "code");
  EXPECT_NE(platform::modulePath("/usr/bin/env"), "") << "another folder gets another place";
  // The same folder keeps its place after another one has been given its own.
  EXPECT_EQ(platform::modulePath(folder + "/browser.exe"), path);
}

}  // namespace
