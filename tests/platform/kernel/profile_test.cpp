/*
 * Checks reading and writing of INI files by section and key, comparing the values read with
 * prepared text and the written files with the exact bytes expected. Most tests share one path,
 * and some expect that nothing lies there when they begin, so they rely on a fresh drive. The
 * helpers make results comparable: get turns a missing key into "none", which sets it apart from
 * an empty value, and list shows zero bytes as bars.
 */
#include "platform/kernel/profile.h"

#include "platform/kernel/system.h"
#include "tests/platform/kernel/file_helpers.h"

namespace {

const char* const file = "C:\\Temp\\install.inf";

std::string get(const char* section, const char* key, const char* from = file) {
  char buffer[512];
  GetPrivateProfileString(section, key, "none", buffer, sizeof buffer, from);
  return buffer;
}

std::string list(DWORD length, const char* buffer) {
  std::string text(buffer, length);
  std::replace(text.begin(), text.end(), '\0', '|');
  return text;
}

TEST(Profile, ReadsWhatScriptsHold) {
  writeText(file,
            "; made by hand\r\n[Setup]\r\nTitle = \"Quorvanta 5.0 \" \r\nShort='Q5'\r\n"
            "Open=\"half\r\nEmpty=\r\nEq=a=b ; no comment\r\n\r\n"
            "[CustomOrder1 ]\r\nwith=blank\r\n[CustomOrder1]\r\n  Step one, 5\r\n;note\r\nk=v\r\n"
            "[setup]\r\nTitle=second section\r\n[Last]\r\nend=no line end");
  // Names ignore case, and the first of two equal sections wins, so "second section" is not found.
  // Blanks after the closing quote go, those inside stay. A quote without its partner is kept as
  // text.
  EXPECT_EQ(get("SETUP", "title"), "Quorvanta 5.0 ");
  EXPECT_EQ(get("Setup", "Short"), "Q5");
  EXPECT_EQ(get("Setup", "Open"), "\"half");
  EXPECT_EQ(get("Setup", "Empty"), "");
  EXPECT_EQ(get("Setup", "Eq"), "a=b ; no comment");
  // A blank before the bracket belongs to the name, so these are two different sections.
  EXPECT_EQ(get("CustomOrder1 ", "with"), "blank");
  EXPECT_EQ(get("CustomOrder1", "with"), "none");
  EXPECT_EQ(get("Last", "end"), "no line end");
  EXPECT_EQ(get("Setup", "x", "C:\\Temp\\missing.ini"), "none");

  char buffer[256];
  // A whole section comes with its notes and lines without an equals sign, only stripped of
  // leading blanks. The list of keys below leaves notes out.
  EXPECT_EQ(list(GetPrivateProfileSection("CustomOrder1", buffer, 256, file), buffer),
            "Step one, 5|;note|k=v|");
  EXPECT_EQ(list(GetPrivateProfileString("Setup", nullptr, "", buffer, 256, file), buffer),
            "Title|Short|Open|Empty|Eq|");
}

TEST(Profile, CutsToTheBuffer) {
  writeText(file, "[a]\nkey=0123456789\nlong=1\n");
  char buffer[8];
  std::memset(buffer, 'x', sizeof buffer);
  // Five bytes hold four characters and the end. A section needs two zeros at its end, so eight
  // bytes leave room for six characters, "key=01".
  EXPECT_EQ(GetPrivateProfileString("a", "key", "", buffer, 5, file), 4u);
  EXPECT_STREQ(buffer, "0123");
  EXPECT_EQ(buffer[5], 'x');
  EXPECT_EQ(GetPrivateProfileSection("a", buffer, 8, file), 6u);
  EXPECT_EQ(std::string(buffer, 8), std::string("key=01\0\0", 8));
}

TEST(Profile, WritingChangesOneLineAndKeepsTheRest) {
  // The file must not exist yet: the call creates it, and leftovers would spoil the comparison.
  WritePrivateProfileString("Rename", "NUL", "c:\\one", file);
  EXPECT_EQ(readText(file), "[Rename]\r\nNUL=c:\\one\r\n");
  writeText(file, "[Rename]\r\n; keep\r\nNUL=c:\\one\r\nNUL=c:\\two\r\n\r\n[Other]\r\na=1\r\n");
  WIN32_FILE_ATTRIBUTE_DATA before, after;
  GetFileAttributesEx(file, GetFileExInfoStandard, &before);
  // A null value deletes only the first of the two NUL lines, and the file keeps its creation time
  // although its content changes.
  EXPECT_TRUE(WritePrivateProfileString("rename", "nul", nullptr, file));
  GetFileAttributesEx(file, GetFileExInfoStandard, &after);
  EXPECT_EQ(0, CompareFileTime(&before.ftCreationTime, &after.ftCreationTime));
  // A new key goes after the section's last line but before the blank line that parts it from the
  // next.
  EXPECT_TRUE(WritePrivateProfileString("Rename", "c:\\x", "c:\\y", file));
  EXPECT_EQ(readText(file),
            "[Rename]\r\n; keep\r\nNUL=c:\\two\r\nc:\\x=c:\\y\r\n\r\n[Other]\r\na=1\r\n");
  EXPECT_TRUE(WritePrivateProfileString("Rename", nullptr, nullptr, file));
  EXPECT_EQ(readText(file), "[Other]\r\na=1\r\n");
}

TEST(Profile, BareNameLiesInTheWindowsFolder) {
  EXPECT_TRUE(WritePrivateProfileString("drivers32", "msacm", "x", "SYSTEM.INI"));
  EXPECT_EQ(readText("C:\\Windows\\system.ini"), "[drivers32]\r\nmsacm=x\r\n");
  EXPECT_EQ(errorOf(WritePrivateProfileString("a", "b", "c", "C:\\none\\x.ini")),
            ERROR_PATH_NOT_FOUND);
}

TEST(Profile, WritingRespectsReadOnlyAndOtherUsers) {
  writeText(file, "[a]\r\nb=1\r\n");
  // The reader shares the file for reading only, so a writer can't open it until the handle is
  // closed.
  const HANDLE reader = openFile(file, GENERIC_READ, FILE_SHARE_READ);
  EXPECT_EQ(errorOf(WritePrivateProfileString("a", "b", "2", file)), ERROR_SHARING_VIOLATION);
  CloseHandle(reader);
  SetFileAttributes(file, FILE_ATTRIBUTE_READONLY);
  EXPECT_EQ(errorOf(WritePrivateProfileString("a", "b", "2", file)), ERROR_ACCESS_DENIED);
  EXPECT_EQ(get("a", "b"), "1");
}

TEST(Profile, WritersDoNotLoseEachOthersChanges) {
  std::vector<std::thread> writers;
  // If two writers read the same state of the file, the later one would drop the other's key. Four
  // writers with ten different keys each must leave 40.
  for (int writer = 0; writer < 4; ++writer)
    writers.emplace_back([writer] {
      for (int i = 0; i < 10; ++i) {
        const std::string key = std::to_string(writer) + "-" + std::to_string(i);
        EXPECT_TRUE(WritePrivateProfileString("all", key.c_str(), "1", file)) << GetLastError();
      }
    });
  for (std::thread& writer : writers) writer.join();
  char buffer[1024];
  GetPrivateProfileString("all", nullptr, "", buffer, sizeof buffer, file);
  int keys = 0;
  for (const char* key = buffer; *key; key += std::strlen(key) + 1) ++keys;
  EXPECT_EQ(keys, 40);
}

TEST(Profile, Numbers) {
  writeText(file, "[n]\na=12abc\nb=-3\nc=x\nd=0x10\n");
  // Digits count up to the first other character. The default 7 stands in only for a missing key;
  // text without digits gives 0.
  EXPECT_EQ(GetPrivateProfileInt("n", "a", 7, file), 12u);
  EXPECT_EQ(static_cast<int>(GetPrivateProfileInt("n", "b", 7, file)), -3);
  EXPECT_EQ(GetPrivateProfileInt("n", "c", 7, file), 0u);
  EXPECT_EQ(GetPrivateProfileInt("n", "d", 7, file), 16u);
  EXPECT_EQ(GetPrivateProfileInt("n", "e", 7, file), 7u);
}

}  // namespace
