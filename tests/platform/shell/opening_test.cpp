/*
 * Opens programs, documents, shortcuts and addresses through ShellExecute and checks what is
 * started, what goes to the host and what is refused. The fixture installs a host opener that just
 * notes its argument in handedOver, and copies a reporter program to a folder of the emulated
 * drive. Tests let a command line name C:\report.txt; the reporter writes there what it received,
 * and reported() polls the file until the text is complete. A test then judges by the report, by
 * handedOver and by the result code. Files marked as coming from outside also need a prepared
 * answer to the question that is asked before they run.
 */
#include "platform/shell/opening.h"

#include <sys/stat.h>

#include "platform/kernel/files/origin.h"
#include "platform/kernel/kernel.h"
#include "platform/registry/registry.h"
#include "platform/shell/links.h"
#include "platform/windows/manager/test.h"
#include "tests/platform/shell/support.h"

namespace {

// Global because the opener is a lambda without captures. Nothing here empties it, so the exact
// comparisons below hold only while no earlier test in the same process has added to it.
std::vector<std::string> handedOver;

class Opening : public testing::Test {
 protected:
  Opening() {
    platform::setHostOpener([](const std::string& what) {
      handedOver.push_back(what);
      return true;
    });
    char program[MAX_PATH] = "";
    GetModuleFileName(nullptr, program, sizeof program);
    // One past the last backslash keeps that backslash in the folder, so a file name can be
    // appended directly.
    const std::string folder(program, std::strrchr(program, '\\') + 1);
    CreateDirectory("C:\\My Tools", nullptr);
    // FALSE lets the copy replace an older one, since the constructor runs again for every test of
    // the fixture.
    CopyFile((folder + "test-reporter.exe").c_str(), reporter, FALSE);
  }
  // The spaces in folder and file name make missing quotes show up: without them the path would
  // fall apart into several arguments.
  static constexpr char reporter[] = "C:\\My Tools\\report it.exe";

  static UINT open(LPCSTR file, LPCSTR parameters = nullptr) {
    // The handle that ShellExecute returns is really a number: above 32 means success, anything up
    // to 32 is an error code.
    return UINT(ShellExecute(nullptr, "open", file, parameters, nullptr, 1));
  }
  static void setClass(LPCSTR key, const std::string& text) {
    RegSetValue(HKEY_CLASSES_ROOT, key, REG_SZ, text.c_str(), 0);
  }
  // The arguments that the reporter got, once it has written them all.
  static std::string reported(const std::string& last) {
    std::string text;
    // The text is complete once it ends in the last argument and a line feed. After 1000 tries of
    // 5 ms, about five seconds, the loop gives up and the caller's comparison fails instead of
    // hanging.
    for (int tries = 0; tries < 1000 && !text.ends_with(last + "\n"); ++tries) {
      Sleep(5);
      text = readFile("C:\\report.txt");
    }
    return text.substr(0, text.find('\n'));
  }
};

TEST_F(Opening, StartsAProgramWithItsParameters) {
  EXPECT_GT(open(reporter, "C:\\report.txt 0"), 32u);
  EXPECT_EQ(reported("0"), "\"C:\\My Tools\\report it.exe\" C:\\report.txt 0");
}

TEST_F(Opening, UsesTheCommandOfTheFilesClass) {
  setClass(".qvt", "qvtfile");
  // Neither the program nor %1 has quotes in this command, yet the expected line has both quoted.
  // The file name holds a space and signs that a host shell would interpret, and they must arrive
  // unchanged.
  setClass("qvtfile\\shell\\open\\command", std::string(reporter) + " C:\\report.txt %1");
  writeFile("C:\\a & $(b).qvt", "x");
  EXPECT_GT(open("C:\\a & $(b).qvt"), 32u);
  EXPECT_EQ(reported("C:\\a & $(b).qvt"),
            "\"C:\\My Tools\\report it.exe\" C:\\report.txt \"C:\\a & $(b).qvt\"");
}

TEST_F(Opening, LetsNoAddressAddArguments) {
  setClass("http\\shell\\open\\command", '"' + std::string(reporter) + "\" C:\\report.txt \"%1\"");
  // A quote inside the address would close the one before %1 and turn /Uevil into an argument of
  // its own. Written as %22 it stays part of the address, and the spaces do no harm between the
  // outer quotes.
  EXPECT_GT(open("http://x/\" /Uevil \""), 32u);
  EXPECT_EQ(reported("http://x/%22 /Uevil %22"),
            "\"C:\\My Tools\\report it.exe\" C:\\report.txt \"http://x/%22 /Uevil %22\"");
}

TEST_F(Opening, LetsNoAddressTakeInTheClosingQuote) {
  setClass("http\\shell\\open\\command", '"' + std::string(reporter) + "\" C:\\report.txt \"%1\"");
  // Backslashes right before a quote are read in pairs. The two at the end of the address are
  // therefore doubled to four in the command line; the program gets two back and the last quote
  // still closes the argument.
  EXPECT_GT(open("http://x/\\\\"), 32u);
  EXPECT_EQ(reported("http://x/\\\\"),
            "\"C:\\My Tools\\report it.exe\" C:\\report.txt \"http://x/\\\\\\\\\"");
}

TEST_F(Opening, LeavesTheRestToTheHost) {
  writeFile("C:\\letter.pdf", "x");
  writeFile("C:\\page.url", "[InternetShortcut]\r\nURL=http://example.org/\r\n");
  EXPECT_GT(open("C:\\letter.pdf"), 32u);
  EXPECT_GT(open("http://example.net/"), 32u);
  EXPECT_GT(open("C:\\page.url"), 32u);
  // The document arrives as a host path, because the host knows no drive letters, and the .url
  // file arrives as the address it contains instead of as a file.
  EXPECT_THAT(handedOver, testing::ElementsAre(platform::hostPath("C:\\letter.pdf"),
                                               "http://example.net/", "http://example.org/"));
}

TEST(Code, IsKnownByItsNameWhateverFollows) {
  // The extension decides, in upper or lower case, once dots and spaces at the end are dropped:
  // "a.sh . ." still counts as .sh. In the second list "a.exe.txt" ends in .txt and "exe" has no
  // dot.
  for (const char* const name : {"C:\\a.exe", "a.EXE", "a.exe.", "a.sh . ."})
    EXPECT_TRUE(platform::opensAsCode(name)) << name;
  for (const char* const name : {"a.exe.txt", "exe", "a.pdf", ""})
    EXPECT_FALSE(platform::opensAsCode(name)) << name;
}

TEST_F(Opening, RefusesWhatItMustNotRun) {
  writeFile("C:\\run.vbs", "x");
  writeFile("C:\\run.desktop", "x");
  // The name says program but the content is a host script, so it gets an error of its own instead
  // of SE_ERR_NOASSOC, and the host doesn't receive it either.
  writeFile("C:\\not really.exe", "#!/bin/sh\n");
  // Hosts look into what has no name that they know.
  writeFile("C:\\invoice", "MZ" + std::string(100, '\0'));
  // The extension is an unknown one, while the content is a desktop entry with an Exec line, which
  // a host desktop could run.
  writeFile("C:\\letter.of may", "[Desktop Entry]\nType=Application\nExec=xterm\n");
  constexpr struct {
    LPCSTR file;
    UINT result;
  } cases[] = {{"C:\\run.vbs", SE_ERR_NOASSOC},
               {"C:\\run.desktop", SE_ERR_NOASSOC},
               {"C:\\not really.exe", 11},
               {"C:\\invoice", SE_ERR_NOASSOC},
               {"C:\\letter.of may", SE_ERR_NOASSOC},
               {"C:\\none.txt", SE_ERR_FNF},
               {"C:\\none\\x.txt", SE_ERR_PNF},
               {"unknown:x", SE_ERR_NOASSOC},
               {"file:///etc/passwd", SE_ERR_NOASSOC},
               {"", SE_ERR_FNF}};
  for (const auto& [file, result] : cases) EXPECT_EQ(open(file), result) << file;
  // The error codes alone wouldn't show this: a file could be refused to the caller and still have
  // been passed on.
  EXPECT_TRUE(handedOver.empty());
}

// Classes of files and of the suite's own objects stand beside those of addresses.
TEST_F(Opening, TakesNoFileClassForAKindOfAddress) {
  const std::string command = '"' + std::string(reporter) + "\" C:\\report.txt \"%1\"";
  for (const char* const name : {"InternetShortcut", "txtfile", "Own.Application", ".qvt"})
    setClass((std::string(name) + "\\shell\\open\\command").c_str(), command);
  // Some addresses spell the class in another case than its key, as registry keys are found in any
  // case.
  for (const char* const address :
       {"internetshortcut:x", "txtfile:x", "own.application:", "OWN.Application:x", ".qvt:x"})
    EXPECT_EQ(open(address), SE_ERR_NOASSOC) << address;
  // Had one of the class commands run, the reporter would have left its file. A missing file reads
  // as empty text.
  EXPECT_EQ(readFile("C:\\report.txt"), "");
}

TEST_F(Opening, AsksBeforeAnythingFromOutsideRunsAProgram) {
  // The 0 at the end is the last argument, the one that reported("0") waits for.
  const std::string command = '"' + std::string(reporter) + "\" C:\\report.txt %1 0";
  setClass("qvtool\\shell\\open\\command", command);
  HKEY key;
  RegOpenKeyEx(HKEY_CLASSES_ROOT, "qvtool", 0, KEY_ALL_ACCESS, &key);
  // This value marks the class as a kind of address. The length of 1 counts the terminating null.
  RegSetValueEx(key, "URL Protocol", 0, REG_SZ, reinterpret_cast<const BYTE*>(""), 1);
  RegCloseKey(key);
  setClass(".vbs", "script");
  setClass("script\\shell\\open\\command", command);
  CComPtr<IShellLink> link;
  CComPtr<IPersistFile> linkFile;
  ASSERT_EQ(link.CoCreateInstance(CLSID_ShellLink), S_OK);
  link.QueryInterface(&linkFile);
  link->SetPath(reporter);
  link->SetArguments("C:\\report.txt 0");
  // A hundred spaces push the real extension out of sight. The question has to show the run as a
  // single space, "photo.jpg .exe", so that the person can see what it is.
  const std::string photo = "C:\\photo.jpg" + std::string(100, ' ') + ".exe";
  // The field shown is the text by which the question is found. The write functions run one at a
  // time in the loop, and the order matters: the shortcut cases share one link object, and the
  // chain changes its target.
  const struct {
    std::string file, shown;
    std::function<void()> write;
  } cases[] = {
      {photo, "photo.jpg .exe", [&] { CopyFile(reporter, photo.c_str(), FALSE); }},
      {"C:\\Holiday.lnk", "Holiday.lnk",
       [&] { linkFile->Save(CComBSTR("C:\\Holiday.lnk"), TRUE); }},
      {"C:\\Chain.lnk", "Chain.lnk",
       [&] {
         // Saved while the link still points to the reporter. After that the same object is turned
         // towards Inner.lnk and saved again, which makes a shortcut to a shortcut.
         linkFile->Save(CComBSTR("C:\\Inner.lnk"), FALSE);
         link->SetPath("C:\\Inner.lnk");
         linkFile->Save(CComBSTR("C:\\Chain.lnk"), FALSE);
       }},
      {"C:\\loud.URL", "loud.URL",
       [] { writeFile("C:\\loud.URL", "[InternetShortcut]\r\nURL=QVTool:x\r\n"); }},
      {"C:\\page.url", "page.url",
       [] { writeFile("C:\\page.url", "[InternetShortcut]\r\nURL=qvtool:x\r\n"); }},
      {"C:\\card.vbs", "card.vbs", [] { writeFile("C:\\card.vbs", "x"); }},
  };
  for (const auto& [file, shown, write] : cases) {
    SCOPED_TRACE(file);
    write();
    // Has to come after write(), which creates the file that gets the mark.
    platform::markFileFromOutside(file);
    // The person has made it a program himself, and still isn't taken by surprise.
    chmod(platform::hostPath(file).c_str(), 0755);
    platform::test::forgetOpened();
    platform::test::answer(shown, IDNO);
    // A person's no still counts as success for the caller; just the missing report shows that
    // nothing ran.
    EXPECT_GT(open(file.c_str(), "C:\\report.txt 0"), 32u);
    EXPECT_EQ(readFile("C:\\report.txt"), "");
    platform::test::answer(shown, IDYES);
    for (int times = 0; times < 2; ++times) {  // who has said yes isn't asked again
      EXPECT_GT(open(file.c_str(), "C:\\report.txt 0"), 32u);
      EXPECT_NE(reported("0"), "");
      // Otherwise the next round could be satisfied by the report of this one.
      DeleteFile("C:\\report.txt");
    }
    // One question was answered with no and one with yes, and the second opening after the yes
    // asked nothing: two in all since forgetOpened().
    EXPECT_EQ(platform::test::opened().size(), 2u);
  }
  platform::test::answer("qvtool:x", IDNO);
  // The same address that open() starts without a question below is asked about here, because it
  // comes from a stranger. The no again gives true.
  EXPECT_TRUE(platform::openStrangersAddress(HWND(), "qvtool:x"));
  EXPECT_EQ(readFile("C:\\report.txt"), "");
  // The suite's own and the usual ones need no question.
  EXPECT_GT(open("qvtool:x"), 32u);
  EXPECT_NE(reported("0"), "");
  EXPECT_TRUE(platform::openStrangersAddress(HWND(), "mailto:ann@example.org"));
  // The exact list also shows that none of the cases above went to the host.
  EXPECT_THAT(handedOver, testing::ElementsAre("mailto:ann@example.org"));
}

TEST_F(Opening, FindsNoProgramInTheCurrentFolder) {
  CopyFile(reporter, "C:\\My Tools\\notepad.exe", FALSE);
  writeFile("C:\\My Tools\\letter.txt", "Dear Ann");
  SetCurrentDirectory("C:\\My Tools");
  setClass("txtfile\\shell\\open\\command", "notepad.exe C:\\report.txt %1");
  // A notepad.exe does lie in the current folder, so finding it by name, with or without
  // extension, would be the mistake that SE_ERR_FNF rules out.
  for (const char* const name : {"notepad", "notepad.exe", "NOTEPAD.EXE"})
    EXPECT_EQ(open(name, "C:\\report.txt 0"), SE_ERR_FNF) << name;
  EXPECT_GT(open("letter.txt"), 32u) << "a document may lie there";
  // The class's command names notepad.exe without a folder. It must not start the copy beside the
  // letter, so the document goes to the host and no report appears.
  EXPECT_EQ(handedOver.size(), 1u);
  EXPECT_EQ(readFile("C:\\report.txt"), "");
}

TEST_F(Opening, FollowsShortcuts) {
  CComPtr<IShellLink> link;
  CComPtr<IPersistFile> file;
  ASSERT_EQ(link.CoCreateInstance(CLSID_ShellLink), S_OK);
  link.QueryInterface(&file);
  link->SetPath(reporter);
  link->SetArguments("C:\\report.txt");
  file->Save(CComBSTR("C:\\Report.lnk"), TRUE);
  // The shortcut's own arguments come first and the caller's follow: C:\report.txt from the link,
  // then 0 from this call.
  EXPECT_GT(open("C:\\Report.lnk", "0"), 32u);
  EXPECT_EQ(reported("0"), "\"C:\\My Tools\\report it.exe\" C:\\report.txt 0");
}

}  // namespace
