/*
 * Checks joining, cutting, testing and creating of paths. The joining and cutting functions change
 * the CString they are given and return its text, so each case starts from a fresh copy. Tables
 * hold the input next to the expected result, and the folder tests work on the platform's file
 * system.
 */
#include "suite/basekit/files/paths.h"

#include "platform/kernel/files/files.h"
#include "tests/suite/basekit/support.h"

namespace {

TEST(Paths, AreJoinedWithOneBackslash) {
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

TEST(Paths, AreCut) {
  constexpr struct {
    const char* (*cut)(CString&);
    LPCSTR path, result;
  } cases[] = {{PathCutSlash, "C:/a/", "C:\\a"},
               {PathCutSlash, "", ""},
               {PathCutFileName, "C:\\a/b.txt", "C:\\a"},
               {PathCutFileName, "file.txt", "file.txt"},
               {PathCutPath, "C:\\a\\b.txt", "b.txt"},
               {PathCutPath, "file.txt", "file.txt"},
               {PathCutExtension, "C:\\a.b\\file", "C:\\a"},
               {PathCutExtension, "a.tar.gz", "a.tar"}};
  for (const auto& [cut, path, result] : cases) {
    CString text = path;
    EXPECT_STREQ(cut(text), result) << path;
  }
  CString folder = "C:/x/a.tar.gz", name, extension;
  EXPECT_STREQ(PathSeparateFileName(folder, name), "a.tar.gz");
  // The folder is cut in place and its slashes become backslashes, which QvaPathAppend does not
  // do.
  EXPECT_STREQ(folder, "C:\\x");
  EXPECT_STREQ(GetFileExtention(name, extension), ".gz");
  name = "C:/x.y/name";
  EXPECT_STREQ(GetFileExtention(name, extension), "");
  EXPECT_STREQ(name, "C:\\x.y\\name");
}

TEST(Paths, ExistAsFolders) {
  writeFile("C:\\file", "x");
  EXPECT_TRUE(PathExists("C:\\Windows"));
  // Files, network shares and empty texts are no folders here.
  for (const LPCSTR path : {"C:\\file", "C:\\none", "\\\\server\\share", ""}) {
    EXPECT_FALSE(PathExists(path)) << path;
  }
  EXPECT_FALSE(PathExists(nullptr));
}

TEST(Paths, AreMadeFolderByFolderAndLogged) {
  CreateDirectory("C:\\a", nullptr);
  EXPECT_TRUE(CreateDirectoryPath("C:\\a\\b\\", "C:\\log.txt"));
  // Only folders that were really made are logged, without the closing backslash. C:\a existed
  // before and is missing from the log.
  EXPECT_EQ(readFile("C:\\log.txt"), "1,C:\\a\\b\r\n");
  EXPECT_TRUE(CreateDirectoryPath("C:/x/y"));
  EXPECT_NE(GetFileAttributes("C:\\x\\y"), INVALID_FILE_ATTRIBUTES);
  // A path needs a drive letter and at least one folder, so relative, network and bare drive paths
  // are refused.
  for (const LPCSTR path : {"folder\\sub", "\\\\server\\share\\x", "C:", ""}) {
    EXPECT_FALSE(CreateDirectoryPath(path)) << path;
  }
  writeFile("C:\\file", "x");
  EXPECT_FALSE(CreateDirectoryPath("C:\\file\\sub"));
}

}  // namespace
