#include "suite/pathkit/path_parser.h"

#include "platform/kernel/kernel.h"
#include "suite/basekit/files/paths.h"

namespace {

TEST(PathParser, JoinsWithOneBackslash) {
  constexpr struct {
    const char *folder, *name, *path;
  } cases[] = {{"C:\\a", "b.txt", "C:\\a\\b.txt"},
               {"C:\\", "b.txt", "C:\\b.txt"},
               {"", "b.txt", "\\b.txt"},
               {nullptr, "b.txt", "\\b.txt"},
               {"C:/a", "\\b", "C:/a\\\\b"}};
  for (const auto& [folder, name, path] : cases) {
    CString text;
    CPathParser::MakePath(text, folder, name);
    EXPECT_STREQ(text, path);
    char buffer[MAX_PATH];
    EXPECT_STREQ(CPathParser::MakePath(buffer, folder, name), path);
  }
  CString own = "C:\\a";
  CPathParser::MakePath(own, own, "b");
  EXPECT_STREQ(own, "C:\\a\\b");
  char buffer[MAX_PATH] = "C:\\a";
  EXPECT_STREQ(CPathParser::MakePath(buffer, buffer, "b"), "C:\\a\\b");
}

TEST(PathParser, TakesPathsApart) {
  constexpr struct {
    const char *path, *directory, *file, *extension, *stripped;
  } cases[] = {{"C:\\a\\b.tar.gz", "C:\\a", "b.tar.gz", "gz", "C:\\a\\b.tar"},
               {"C:\\a.b\\file", "C:\\a.b", "file", "", "C:\\a.b\\file"},
               {"C:\\a.txt", "C:", "a.txt", "txt", "C:\\a"},
               {"a/b.c", "", "a/b.c", "c", "a/b"},
               {"name.", "", "name.", "", "name"},
               {"", "", "", "", ""}};
  for (const auto& [path, directory, file, extension, stripped] : cases) {
    char out[MAX_PATH], copy[MAX_PATH];
    EXPECT_STREQ(CPathParser::GetDirectory(path, out), directory) << path;
    EXPECT_STREQ(CPathParser::StripFile(lstrcpyn(copy, path, MAX_PATH)), directory) << path;
    EXPECT_STREQ(CPathParser::GetFile(path, out), file) << path;
    EXPECT_STREQ(CPathParser::GetExt(path, out), extension) << path;
    EXPECT_STREQ(CPathParser::StripExt(lstrcpyn(copy, path, MAX_PATH)), stripped) << path;
    CString text;
    CPathParser::GetExt(path, text);
    EXPECT_STREQ(text, extension) << path;
  }
}

TEST(PathParser, CutsWhatABufferCantHold) {
  char out[MAX_PATH];
  const CString longName('x', 400);
  EXPECT_EQ(std::strlen(CPathParser::MakePath(out, "C:", longName)), 259u);
  EXPECT_EQ(std::strlen(CPathParser::GetFile(longName, out)), 259u);
}

TEST(PathParser, FindsFilesBesideTheProgram) {
  CString path, folder;
  CPathParser::MakeModulePath(path, "Blank.htm");
  GetModulePath(folder);
  EXPECT_STREQ(path, folder + "\\Blank.htm");
}

}  // namespace
