/*
 * Checks the import of registry scripts, from the text of a script to the values, the log and the
 * returned code. The fixture's import writes the lines to a file and runs them with one token set,
 * and value reads a result back as text. Deleting has three forms of different reach, and each is
 * tested against what must remain. The log is compared as a whole, because an uninstaller depends
 * on it.
 */
#include "suite/basekit/registry/registry_import.h"

#include "tests/suite/basekit/support.h"
#include "tests/support/full_disk.h"

namespace {

constexpr char script[] = "C:\\setup.reg";
constexpr char logFile[] = "C:\\install.log";

class RegistryImport : public testing::Test {
 protected:
  LONG import(const std::string& lines, LPCSTR log = nullptr) {
    writeFile(script, lines);
    CMapStringToString tokens;
    tokens.SetAt("{TOK}", "C:\\P");
    return CRegistryImport().Import(script, log, &tokens);
  }
  // "type:hex bytes" of a value below HKEY_LOCAL_MACHINE\SOFTWARE\T1.
  std::string value(LPCSTR name) {
    CRegistry registry;
    registry.Connect(HKEY_LOCAL_MACHINE);
    registry.OpenKey("SOFTWARE\\T1");
    BYTE data[64];
    DWORD size = sizeof data;
    CRegistry::KeyValueTypes type{};
    if (!registry.QueryValue(name, type, data, size)) return "(missing)";
    if (type == CRegistry::typeString) return reinterpret_cast<char*>(data);
    CString text;
    text.Format("%d:", static_cast<int>(type));
    for (DWORD i = 0; i < size; ++i) text.AppendFormat("%02X", data[i]);
    return textOf(text);
  }
};

constexpr char allForms[] = R"(junk
regedit4

  [HKEY_LOCAL_MACHINE\SOFTWARE\T1]
"a\=b"="x\\y\"z"
@="{TOK}"
"d"=dword:1f
"h"=hex:01,02,\
   03 , 4
"m"=hex(7):61,00,00
"n"=dword:123456789
q=r
"bad"="un\escaped"
"e"=hex:
)";

TEST_F(RegistryImport, WritesEveryForm) {
  // The first complaint does not stop the import, and the lines after it are still carried out.
  EXPECT_EQ(import(allForms), 1006);  // for the line before the header
  EXPECT_EQ(value("a=b"), "x\\y\"z");
  EXPECT_EQ(value(""), "C:\\P");
  EXPECT_EQ(value("d"), "4:1F000000");
  // The backslash continues the list on the next line. Blanks around 03 do no harm, but the single
  // digit 4 is not a full byte and is left out.
  EXPECT_EQ(value("h"), "3:010203");
  EXPECT_EQ(value("m"), "7:610000");
  EXPECT_EQ(value("e"), "3:");
  // Nine digits are too many for a dword, q has no quotes and \e is no known escape, so none of
  // the three is written.
  for (const LPCSTR name : {"n", "q", "bad"}) EXPECT_EQ(value(name), "(missing)") << name;
}

TEST_F(RegistryImport, LogsWhatItMadeForTheUninstaller) {
  import(allForms, logFile);
  // 16 stands for a key that was made and 32 for a value. The default value has no name, so its
  // line ends with the backslash, and refused lines leave no entry.
  EXPECT_EQ(readFile(logFile),
            "16,HKEY_LOCAL_MACHINE\\SOFTWARE\\T1\r\n"
            "32,HKEY_LOCAL_MACHINE\\SOFTWARE\\T1\\a=b\r\n"
            "32,HKEY_LOCAL_MACHINE\\SOFTWARE\\T1\\\r\n"
            "32,HKEY_LOCAL_MACHINE\\SOFTWARE\\T1\\d\r\n"
            "32,HKEY_LOCAL_MACHINE\\SOFTWARE\\T1\\h\r\n"
            "32,HKEY_LOCAL_MACHINE\\SOFTWARE\\T1\\m\r\n"
            "32,HKEY_LOCAL_MACHINE\\SOFTWARE\\T1\\e\r\n");
  // The log is added to, so the old one must go before the next import is compared.
  CFile::Remove(logFile);
  import("REGEDIT4\n[HKEY_LOCAL_MACHINE\\SOFTWARE\\T1]\n\"a\\=b\"=\"new\"\n", logFile);
  // The key exists by now and is not logged again. The value existed too, so its old content
  // follows the name behind an equals sign.
  EXPECT_EQ(readFile(logFile), "32,HKEY_LOCAL_MACHINE\\SOFTWARE\\T1\\a=b=x\\y\"z\r\n");
}

TEST_F(RegistryImport, DeletesValuesAndKeys) {
  import(
      "REGEDIT4\n[HKEY_LOCAL_MACHINE\\SOFTWARE\\T1]\n\"a\"=\"1\"\n\"b\"=\"2\"\n\"c\"=\"3\"\n"
      "[HKEY_LOCAL_MACHINE\\SOFTWARE\\T1\\Below]\n");
  import("REGEDIT4\n[HKEY_LOCAL_MACHINE\\SOFTWARE\\T1]\n\"a\"=~\n");
  EXPECT_EQ(value("a"), "(missing)");
  EXPECT_EQ(value("b"), "2");
  import("REGEDIT4\n-[HKEY_LOCAL_MACHINE\\SOFTWARE\\T1]\n");
  // A minus before the key removes all its values but keeps the key and those below it.
  EXPECT_EQ(value("b"), "(missing)");
  EXPECT_EQ(value("c"), "(missing)");
  HKEY key;
  ASSERT_EQ(_RegOpenKeyEx("HKEY_LOCAL_MACHINE\\SOFTWARE\\T1\\Below", KEY_READ, &key), 0);
  RegCloseKey(key);
  import("REGEDIT4\n~[HKEY_LOCAL_MACHINE\\SOFTWARE\\T1]\n");
  // A tilde before the key removes it entirely, together with Below; 2 is the code for not found.
  EXPECT_EQ(_RegOpenKeyEx("HKEY_LOCAL_MACHINE\\SOFTWARE\\T1", KEY_READ, &key), 2);
}

TEST_F(RegistryImport, DeletesNothingForAnEmptyToken) {
  import("REGEDIT4\n[HKEY_LOCAL_MACHINE\\SOFTWARE\\T1]\n\"a\"=\"1\"\n");
  CMapStringToString tokens;
  tokens.SetAt("{T}", "");
  // With the token empty these lines would name the whole root, all of SOFTWARE or T1 itself. Such
  // a line is skipped without an error.
  for (const LPCSTR line : {"~[HKEY_LOCAL_MACHINE\\{T}]", "~[HKEY_LOCAL_MACHINE\\SOFTWARE\\{T}]",
                            "-[HKEY_LOCAL_MACHINE\\SOFTWARE\\T1\\{T}]"}) {
    writeFile(script, std::string("REGEDIT4\n") + line + "\n");
    EXPECT_EQ(CRegistryImport().Import(script, nullptr, &tokens), 0);
    EXPECT_EQ(value("a"), "1") << line;
  }
}

TEST_F(RegistryImport, TellsWhyItCouldNotStart) {
  EXPECT_EQ(CRegistryImport().Import(nullptr), E_FAIL);
  EXPECT_EQ(CRegistryImport().Import("C:\\missing.reg"), CFileException::fileNotFound);
}

TEST_F(RegistryImport, AFullDiskIsNoSuccess) {
  // The script is written before the disk fills up, since afterwards this would fail as well.
  writeFile(script, "REGEDIT4\n[HKEY_LOCAL_MACHINE\\SOFTWARE\\T1]\n\"a\"=\"1\"\n");
  EXPECT_EQ(value("a"), "(missing)");
  {
    const FullDisk full;
    EXPECT_NE(CRegistryImport().Import(script), 0);
  }
  // The same script works once there is space again, so the failed attempt leaves nothing that
  // stands in its way.
  EXPECT_EQ(CRegistryImport().Import(script), 0);
  EXPECT_EQ(value("a"), "1");
}

}  // namespace
