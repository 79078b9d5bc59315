#include "suite/basekit/files/tokens.h"

#include "tests/suite/basekit/support.h"

namespace {

constexpr char path[] = "C:\\setup.txt";

CMapStringToString folderToken() {
  CMapStringToString tokens;
  tokens.SetAt("", "never");
  tokens.SetAt("{DIR}", "C:\\A");
  return tokens;
}

TEST(Tokens, AreReplacedInATextWhereverTheyStand) {
  CMapStringToString tokens = folderToken();
  tokens.SetAt("N", "[N]");  // a value may hold its own token
  CString text = "{DIR}\\N and {dir}, N{DIR}";
  EXPECT_EQ(ReplaceTokens(&tokens, text), 0);
  EXPECT_STREQ(text, "C:\\A\\[N] and {dir}, [N]C:\\A");
  EXPECT_EQ(ReplaceTokens(nullptr, text), 87);
}

TEST(Tokens, AreReplacedInFilesWithDoubledBackslashesInScripts) {
  CMapStringToString tokens = folderToken();
  writeFile(path, "Folder={DIR}\r\n\r\nlast {DIR}");
  EXPECT_EQ(ReplaceTokensInFile(path, tokens), 0);
  EXPECT_EQ(readFile(path), "Folder=C:\\A\r\n\r\nlast C:\\A\r\n");
  writeFile(path, "REGEDIT4\r\n\"Dir\"=\"{DIR}\"\r\n");
  EXPECT_EQ(ReplaceTokensInFile(path, tokens), 0);
  EXPECT_EQ(readFile(path), "REGEDIT4\r\n\"Dir\"=\"C:\\\\A\"\r\n");
}

TEST(Tokens, LeaveFilesAloneThatCannotBeRewritten) {
  CMapStringToString tokens = folderToken();
  EXPECT_EQ(ReplaceTokensInFile("", tokens), 0);
  EXPECT_EQ(ReplaceTokensInFile("C:\\missing.txt", tokens), CFileException::fileNotFound);
  writeFile(path, "");
  EXPECT_EQ(ReplaceTokensInFile(path, tokens), 13);
}

TEST(Tokens, SurviveAFullDisk) {
  platform::Drive small;
  small.totalBytes = 100000;
  small.freeBytes = 50000;
  ASSERT_TRUE(platform::defineDrive(small));
  const std::string text(1000, '*');
  writeFile("D:\\stars.txt", text);
  CMapStringToString tokens;
  tokens.SetAt("*", std::string(100, '+').c_str());
  static int boxes = 0;
  platform::installErrorBox([](LPCSTR, UINT, UINT) { return ++boxes; });
  EXPECT_EQ(ReplaceTokensInFile("D:\\stars.txt", tokens), 112);
  EXPECT_EQ(boxes, 1);
  EXPECT_EQ(readFile("D:\\stars.txt"), text);
}

}  // namespace
