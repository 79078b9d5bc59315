// Whole installations of a small package, and their removal.
#include "tests/platform/windows/test_window.h"
#include "tests/suite/stagerun/support.h"

namespace {

// Runs real installations and removals of the demo package and checks what they leave in files,
// registry and log. The constructor lays out a new package for each test; a test then changes the
// script, the files or their ages, calls install and reads the results back. Uninstall works from
// the log that an installation wrote, so it has to come after one. Wherever a dialog is expected,
// its answer is set up before the call that opens it, because that call waits for it.
class Engine : public testing::Test {
 protected:
  Engine() {
    platform::hurryTime(100);
    makeDemoPackage();
  }
  // A mode given by a test replaces both default flags, so tests that want no progress window name
  // installWithoutProgress again.
  int install(int mode = installWithoutProgress | installResetsLog) {
    return Install(HWND(), demoScript, mode, nullptr);
  }
  // Changes the first place where the text occurs. The text must be in the script: otherwise find
  // gives npos, and replace throws std::out_of_range.
  void changeScript(const std::string& from, const std::string& to) {
    std::string text = readFile(demoScript);
    text.replace(text.find(from), from.size(), to);
    writeFile(demoScript, text);
  }
};

TEST_F(Engine, InstallsFilesRegistryAndShortcutsAndLogsThem) {
  // Stands for another product that uses the file. The installation adds its own use and the
  // removal takes back just that one, so a count of 1 and the file itself remain.
  FileIncrementSharedCount("C:\\Apps\\Demo\\sub\\c.txt");
  EXPECT_EQ(install(), 0);
  EXPECT_EQ(stage(), 0);
  // The script installs b.txt under the name c.txt, hence the letters b.
  EXPECT_EQ(readFile("C:\\Apps\\Demo\\sub\\c.txt"), "bbbbb");
  EXPECT_EQ(registryText("SOFTWARE\\DemoTest", "Dir"), "C:\\Apps\\Demo");
  EXPECT_EQ(registryText("SOFTWARE\\Quorvanta Network\\5.0\\Components\\Demo", ""), "DEMO.CFG");
  // Folders come before what is put into them. The plain file is logged with 2, the SHR file with
  // 6 and the COR file with 258. C:\Apps has no line, because it was there before the
  // installation.
  EXPECT_EQ(readFile("C:\\Apps\\Demo\\DEMO.ILG"),
            "1,C:\\Apps\\Demo\r\n"
            "2,C:\\Apps\\Demo\\a.txt\r\n"
            "1,C:\\Apps\\Demo\\sub\r\n"
            "6,C:\\Apps\\Demo\\sub\\c.txt\r\n"
            "258,C:\\Apps\\Demo\\d.txt\r\n"
            "16,HKEY_LOCAL_MACHINE\\SOFTWARE\\DemoTest\r\n"
            "32,HKEY_LOCAL_MACHINE\\SOFTWARE\\DemoTest\\Dir\r\n"
            "1,C:\\Links\r\n"
            "64,C:\\Links\\Demo File.lnk\r\n");

  EXPECT_EQ(Uninstall(HWND(), demoScript, TRUE), 0);
  EXPECT_EQ(sharedCount("C:\\Apps\\Demo\\sub\\c.txt"), 1u);
  EXPECT_EQ(readFile("C:\\Apps\\Demo\\a.txt"), "(missing)");
  EXPECT_EQ(readFile("C:\\Apps\\Demo\\sub\\c.txt"), "bbbbb") << "another product shares it";
  EXPECT_EQ(readFile("C:\\Apps\\Demo\\d.txt"), "ddddd") << "a core component stays";
  EXPECT_FALSE(PathExists("C:\\Links"));
  EXPECT_EQ(registryText("SOFTWARE\\DemoTest", "Dir"), "(missing)");
  EXPECT_EQ(Uninstall(HWND(), demoScript, TRUE), -1) << "the log is gone";
  EXPECT_EQ(Uninstall(HWND(), "", TRUE), 0);
}

TEST_F(Engine, TakesAwayWhatItBroughtHoweverOftenItWasInstalled) {
  // With TOK beside SHR, three installations must count as one use. If the count rose to 3, the
  // single removal below would leave c.txt and its folder behind.
  changeScript("c.txt,SHR", "c.txt,SHR TOK");
  for (int i = 0; i < 3; ++i) EXPECT_EQ(install(installResetsLog | installWithoutProgress), 0);
  EXPECT_EQ(sharedCount("C:\\Apps\\Demo\\sub\\c.txt"), 1u);
  EXPECT_EQ(Uninstall(HWND(), demoScript, TRUE), 0);
  EXPECT_FALSE(PathExists("C:\\Apps\\Demo\\sub"));
  EXPECT_EQ(readFile("C:\\Apps\\Demo\\a.txt"), "(missing)");
  EXPECT_EQ(registryText("SOFTWARE\\DemoTest", "Dir"), "(missing)");
}

// Those who brought it may never have counted themselves.
TEST_F(Engine, LeavesASharedFileThatWasThereBefore) {
  writeFile("C:\\Apps\\Demo\\sub\\c.txt", "theirs");
  // The package's file is now far older than theirs, which was written a moment ago, so
  // installKeepsNewer leaves theirs in place. The count is then 1, just as in the test above where
  // the removal deletes the file; here it has to stay.
  setAge("C:\\pkg\\b.txt", 10000);
  EXPECT_EQ(install(installKeepsNewer | installWithoutProgress), 0);
  EXPECT_EQ(sharedCount("C:\\Apps\\Demo\\sub\\c.txt"), 1u);
  EXPECT_EQ(Uninstall(HWND(), demoScript, TRUE), 0);
  EXPECT_EQ(readFile("C:\\Apps\\Demo\\a.txt"), "(missing)");
  EXPECT_EQ(readFile("C:\\Apps\\Demo\\sub\\c.txt"), "theirs");
}

TEST_F(Engine, GivesBackTheTextThatAValueHadBefore) {
  CRegistry registry;
  registry.Connect(HKEY_LOCAL_MACHINE);
  registry.CreateKey("SOFTWARE\\DemoTest");
  // The old text contains = and \, so a way of saving it that splits at either sign would bring
  // back something else.
  registry.SetValue("Dir", "a=b\\c");
  EXPECT_EQ(install(), 0);
  EXPECT_EQ(Uninstall(HWND(), demoScript, TRUE), 0);
  EXPECT_EQ(registryText("SOFTWARE\\DemoTest", "Dir"), "a=b\\c");
}

// One case: a flag for the line of a.txt in the script, the age of the installed file against the
// package's, the mode, and the text that a.txt must have afterwards.
struct Existing {
  const char* flag;
  // Above zero, the installed file is the newer one; below zero, the package's is.
  int newerBySeconds;
  int mode;
  const char* left;
};

TEST_F(Engine, KeepsOrReplacesWhatIsThere) {
  for (const auto& [flag, newer, mode, left] :
       std::vector<Existing>{{"", 30, installKeepsNewer, "theirs"},      // the same time
                             {"", 3600, installKeepsNewer, "theirs"},    // newer
                             {"", -3600, installKeepsNewer, "aaaaa"},    // older
                             {"ALL", 3600, installKeepsNewer, "aaaaa"},  // replaced whatever it is
                             {"NVP", 3600, 0, "theirs"},  // newer, and nobody is asked
                             {"DNR", -3600, 0, "theirs"}}) {
    // Writes the script anew, so the flag of the row before is gone and changeScript finds its
    // text again.
    makeDemoPackage();
    changeScript("a.txt=CD,5,,C:\\pkg", "a.txt=CD,5,,C:\\pkg,," + std::string(flag));
    writeFile("C:\\Apps\\Demo\\a.txt", "theirs");
    setAge("C:\\pkg\\a.txt", 10000);
    // With 3600 the installed file is 6400 seconds old against 10000 for the package's, so it is
    // newer; with -3600 it is 13600 seconds old.
    setAge("C:\\Apps\\Demo\\a.txt", 10000 - newer);
    EXPECT_EQ(install(mode | installWithoutProgress), 0);
    EXPECT_EQ(readFile("C:\\Apps\\Demo\\a.txt"), left) << flag << " " << newer;
  }
}

TEST_F(Engine, LeavesAnEarlierInstallationAsItIsWhenTheDiskIsFull) {
  platform::Drive small{.letter = 'E', .totalBytes = 1'000'000, .freeBytes = 2000};
  ASSERT_TRUE(platform::defineDrive(small));
  // Moves the files that name no folder to the small drive. c.txt names its own folder on C, where
  // there is room, and yet it must not appear after the failure: the installation is given up as a
  // whole.
  changeScript("DefInstallDir=C:\\Apps\\Demo", "DefInstallDir=E:\\Demo");
  writeFile("E:\\Demo\\a.txt", "old");
  setAge("E:\\Demo\\a.txt", 10000);
  platform::test::answer("Error", IDOK);
  EXPECT_EQ(install(), -2);
  EXPECT_EQ(readFile("E:\\Demo\\a.txt"), "old");
  EXPECT_EQ(readFile("C:\\Apps\\Demo\\sub\\c.txt"), "(missing)");
  // With more room, the same script goes through after the failed attempt.
  small.freeBytes = 500'000;
  ASSERT_TRUE(platform::defineDrive(small));
  EXPECT_EQ(install(), 0);
  EXPECT_EQ(readFile("E:\\Demo\\a.txt"), "aaaaa");
}

TEST_F(Engine, AsksAboutANewerFile) {
  writeFile("C:\\Apps\\Demo\\a.txt", "theirs");
  // Makes the installed file the newer one. Mode 0 then asks, and since a No leaves that file as
  // it is, the second installation asks again.
  setAge("C:\\pkg\\a.txt", 10000);
  platform::test::answer("Confirm File Replace", [](HWND dialog) {
    savePicture(dialog, "install_replace");
    SendMessage(dialog, WM_COMMAND, IDNO, 0);
  });
  EXPECT_EQ(install(0), 0);
  EXPECT_EQ(readFile("C:\\Apps\\Demo\\a.txt"), "theirs");
  platform::test::answer("Confirm File Replace", IDYES);
  EXPECT_EQ(install(0), 0);
  EXPECT_EQ(readFile("C:\\Apps\\Demo\\a.txt"), "aaaaa");
}

TEST_F(Engine, ReplacesAFileInUseAtTheNextStart) {
  writeFile("C:\\Apps\\Demo\\a.txt", "old");
  setAge("C:\\Apps\\Demo\\a.txt", 10000);
  // While this handle is open nobody else may write to the file, so the new one can't take its
  // place at once. The installation still succeeds and sets the reboot flag.
  CFile user("C:\\Apps\\Demo\\a.txt", CFile::modeRead | CFile::shareDenyWrite);
  EXPECT_EQ(install(), 0);
  EXPECT_EQ(CSetupData::GetRebootFlag(), 1u);
  user.Close();
  // Closing the handle changes nothing yet: the exchange waits for the next start, and the log has
  // 10 for this file instead of 2.
  EXPECT_EQ(readFile("C:\\Apps\\Demo\\a.txt"), "old");
  EXPECT_NE(readFile("C:\\Apps\\Demo\\DEMO.ILG").find("10,C:\\Apps\\Demo\\a.txt"),
            std::string::npos);
  // Taken away before that start, the new file doesn't come back with it.
  EXPECT_EQ(Uninstall(HWND(), demoScript, TRUE), 0);
  // The new file waits under such a name beside the old one; the removal has to delete it too.
  CFileFind waiting;
  EXPECT_FALSE(waiting.FindFile("C:\\Apps\\Demo\\OH2*.tmp"));
}

TEST_F(Engine, RefusesWhatIsNoScript) {
  // A size of 0 is enough to make the script invalid.
  changeScript("a.txt=CD,5,,", "a.txt=CD,0,,");
  char told[200] = "";
  platform::test::answer("Demo", [&](HWND box) {
    // The text has to be fetched before IDOK closes the box.
    GetDlgItemText(box, 10534, told, sizeof told);
    SendMessage(box, WM_COMMAND, IDOK, 0);
  });
  EXPECT_EQ(install(), -1);
  EXPECT_STREQ(told, "C:\\pkg\\DEMO.CFG is invalid or corrupt.\nUnable to continue installation.");
  // The script was refused before any stage had begun, so no later run tries to go on from here.
  EXPECT_EQ(stage(), 0);
  writeFile(demoScript, "[Misc Values]\r\nTitle=Nothing\r\n");
  EXPECT_EQ(install(), 0) << "a script without lists has nothing to do";
}

// How the script judges the program's end. As it ends with 5 where 0 is expected, failure "1" goes
// on silently, "2" shows a box and goes on, and "3" shows a box and makes Install return 2. With
// "N" the exit code isn't looked at, so even "3" has no effect.
struct ProgramEnd {
  const char* waitOrExitCode;
  const char* failure;
  int result;
  bool boxShown;
};

// The program ends with 5, and the script expects 0.
TEST_F(Engine, TakesAProgramsExitCodeAsTheScriptSays) {
  char folder[MAX_PATH];
  GetModuleFileName(nullptr, folder, MAX_PATH);
  CString path = folder;
  // Leaves the folder of the test program, where the script is to find test-reporter.exe.
  PathCutFileName(path);
  for (const auto& [exitCode, failure, result, boxShown] : std::vector<ProgramEnd>{
           {"0", "1", 0, false}, {"0", "2", 0, true}, {"0", "3", 2, true}, {"N", "3", 0, false}}) {
    writeFile(demoScript, "[Misc Values]\r\nTitle=Demo\r\n[Run Program2]\r\ntest-reporter.exe=" +
                              std::string(path.view()) + ",C:\\told.txt 5,0," + exitCode + ",,," +
                              failure + ",\r\n");
    // Starts the count of opened dialogs at zero for each row, so that a box nobody expected shows
    // up below.
    platform::test::forgetOpened();
    if (boxShown) platform::test::answer("Script Engine", IDOK);
    EXPECT_EQ(install(), result) << exitCode << "," << failure;
    EXPECT_EQ(platform::test::opened().size(), boxShown ? 1u : 0u) << exitCode << "," << failure;
  }
}

TEST_F(Engine, WalksThroughItsPagesBackAndForth) {
  writeFile("C:\\pkg\\welcome.txt", "Welcome to Demo.");
  writeFile("C:\\pkg\\license.txt", "You may use it.");
  changeScript("PromptForDest=0\r\n",
               "PromptForDest=1\r\nWelcome=C:\\pkg\\welcome.txt\r\n"
               "License=C:\\pkg\\license.txt\r\n");
  using platform::test::answer;
  // The answers follow the way through the pages: Welcome, License, Destination and back, License
  // again, Destination with another folder. Two answers for one title are used in the order in
  // which they were given.
  answer("Welcome", [](HWND dialog) {
    savePicture(dialog, "install_welcome");
    SendMessage(dialog, WM_COMMAND, IDOK, 0);
  });
  answer("License Agreement", [](HWND dialog) {
    savePicture(dialog, "install_license");
    SendMessage(dialog, WM_COMMAND, IDYES, 0);
  });
  // This button leads back to the license page, which is why that one needs a second answer.
  answer("Choose Destination Location", 100);
  answer("License Agreement", IDYES);
  answer("Choose Destination Location", [](HWND dialog) {
    // The folder typed here takes the place of DefInstallDir for files that name none of their
    // own.
    SetDlgItemText(dialog, 1008, "C:\\Elsewhere");
    savePicture(dialog, "install_destination");
    SendMessage(dialog, WM_COMMAND, IDOK, 0);
  });
  EXPECT_EQ(install(installInteractive | installWithoutProgress), 0);
  EXPECT_EQ(readFile("C:\\Elsewhere\\a.txt"), "aaaaa");
}

TEST_F(Engine, DeletesFilesBeforeTheirFolder) {
  CStringArray paths;
  // The folder stands first on purpose: deleted in this order, it wouldn't be empty yet.
  // OH_DeleteFiles has to see to the order itself, and to the read-only file as well.
  for (const char* path : {"C:\\Old", "C:\\Old\\a.txt", "C:\\Old\\b.txt"}) paths.Add(path);
  writeFile("C:\\Old\\a.txt", "a");
  writeFile("C:\\Old\\b.txt", "b");
  SetFileAttributes("C:\\Old\\b.txt", FILE_ATTRIBUTE_READONLY);
  EXPECT_EQ(OH_DeleteFiles(paths), 0);
  EXPECT_FALSE(PathExists("C:\\Old"));
}

}  // namespace
