/*
 * Checks how two parts of a path are joined and how a whole chain of folders is made, by comparing
 * results with exact strings, with a log and with what the file system then holds.
 */
#include "suite/basekit/paths.h"

#include "platform/kernel/files.h"
#include "tests/basekit/support.h"

namespace {

TEST(Paths, AreJoinedWithOneBackslash) {
  // An empty path stays empty whatever is added, while an empty part still leaves a closing
  // backslash. Slashes already inside a path are kept.
  constexpr struct {
    LPCSTR path, part, joined;
  } cases[] = {{"", "x", ""},
               {"C:\\a", "", "C:\\a\\"},
               {"C:\\a\\", "", "C:\\a\\"},
               {"C:\\a\\", "\\b", "C:\\a\\b"},
               {"C:\\a", "\\b", "C:\\a\\b"},
               {"C:\\a\\", "b", "C:\\a\\b"},
               {"C:/a", "b", "C:/a\\b"}};
  for (const auto& [path, part, joined] : cases) {
    CString text = path;
    EXPECT_STREQ(QvaPathAppend(text, part), joined) << path << " + " << part;
  }
}

TEST(Paths, AreMadeFolderByFolderAndLogged) {
  // C:\a is there beforehand, so the log gets a single line, for b.
  CreateDirectory("C:\\a", nullptr);
  EXPECT_TRUE(CreateDirectoryPath("C:\\a\\b\\", "C:\\log.txt"));
  EXPECT_EQ(readFile("C:\\log.txt"), "1,C:\\a\\b\r\n");
  EXPECT_TRUE(CreateDirectoryPath("C:/x/y"));
  EXPECT_NE(GetFileAttributes("C:\\x\\y"), INVALID_FILE_ATTRIBUTES);
  for (const LPCSTR path : {"folder\\sub", "\\\\server\\share\\x", "C:", ""}) {
    EXPECT_FALSE(CreateDirectoryPath(path)) << path;
  }
  writeFile("C:\\file", "x");
  EXPECT_FALSE(CreateDirectoryPath("C:\\file\\sub"));
}

}  // namespace
