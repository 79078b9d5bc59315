// What can happen to an installation over an earlier one: whatever ends it, the earlier one is as
// it was, and the user knows why.
#include "tests/platform/windows/test_window.h"
#include "tests/suite/stagerun/support.h"
#include "tests/support/message_box.h"

namespace {

constexpr int files = 20;
constexpr char script[] = "C:\\pkg\\UP.CFG";

class Upgrade : public testing::Test {
 protected:
  Upgrade() {
    platform::hurryTime(100);
    EXPECT_TRUE(platform::defineDrive(drive));
    release(1);
    EXPECT_EQ(install(installWithoutProgress), 0);
    EXPECT_EQ(installedVersion(), 1);
    release(2);
  }

  static std::string source(int number) { return "C:\\pkg\\f" + std::to_string(number) + ".txt"; }
  static std::string target(int number) { return "E:\\Up\\f" + std::to_string(number) + ".txt"; }
  static std::string contentOf(int version) {
    return std::string(5000, static_cast<char>('0' + version));
  }

  // Each one an hour younger than the one before.
  static void release(int version, const std::string& settings = "") {
    std::string text =
        "[Misc Values]\r\nUniqueName=Up\r\nTitle=Up\r\nPromptForDest=0\r\n"
        "DefInstallDir=E:\\Up\r\n" +
        settings + "[Files]\r\n";
    for (int number = 0; number < files; ++number) {
      writeFile(source(number).c_str(), contentOf(version));
      setAge(source(number).c_str(), 3600 * (10 - version));
      text += "f" + std::to_string(number) + ".txt=CD,5000,,C:\\pkg\r\n";
    }
    writeFile(script, text);
  }
  static int install(int mode) { return Install(HWND(), script, mode, nullptr); }
  // 0: some files of each.
  static int installedVersion() {
    for (const int version : {1, 2}) {
      int found = 0;
      for (int number = 0; number < files; ++number)
        found += readFile(target(number).c_str()) == contentOf(version);
      if (found == files) return version;
    }
    return 0;
  }
  static int filesInFolder() {
    CFileFind find;
    int count = 0;
    for (BOOL more = find.FindFile("E:\\Up\\*.*"); more; ++count) more = find.FindNextFile();
    return count;
  }

  platform::Drive drive{.letter = 'E', .totalBytes = 1'000'000, .freeBytes = 900'000};
};

TEST_F(Upgrade, AMissingFileIsAskedFor) {
  const int before = filesInFolder();
  DeleteFile(source(13).c_str());
  answerBox("Please insert the CD labeled 'CD'");
  platform::test::answer("Copying files", IDCANCEL);
  answerBox("is not complete", 1);
  EXPECT_EQ(install(0), 2);
  EXPECT_EQ(installedVersion(), 1);
  EXPECT_EQ(filesInFolder(), before);

  writeFile("C:\\other\\f13.txt", contentOf(2));
  setAge("C:\\other\\f13.txt", 3600 * 8);
  answerBox("Please insert the CD labeled 'CD'");
  platform::test::answer("Copying files", [](HWND dialog) {
    savePicture(dialog, "install_locate");
    SetDlgItemText(dialog, 1021, "C:\\other");
    SendMessage(dialog, WM_COMMAND, IDOK, 0);
  });
  EXPECT_EQ(install(0), 0);
  EXPECT_EQ(installedVersion(), 2);
}

TEST_F(Upgrade, ADiskWithoutRoomSaysSo) {
  drive.freeBytes = 60'000;
  ASSERT_TRUE(platform::defineDrive(drive));
  answerBox("There is not enough space on the disk");
  EXPECT_EQ(install(0), -2);
  EXPECT_EQ(installedVersion(), 1);
}

// The files count, not what the script tells of them.
TEST_F(Upgrade, ADiskWithoutRoomForOneLargeFileSaysSo) {
  drive.freeBytes = 200'000;
  ASSERT_TRUE(platform::defineDrive(drive));
  writeFile(source(15).c_str(), std::string(500'000, '2'));
  answerBox("There is not enough space on the disk");
  EXPECT_EQ(install(0), -2);
  EXPECT_EQ(installedVersion(), 1);
}

TEST_F(Upgrade, AProtectedDiskSaysSo) {
  drive.writeProtected = true;
  ASSERT_TRUE(platform::defineDrive(drive));
  answerBox("The media is write protected");
  EXPECT_EQ(install(0), -2);
  EXPECT_EQ(installedVersion(), 1);
}

// A compressed file whose end is missing, or that is nothing at all behind its head.
TEST_F(Upgrade, ADamagedFileSaysSo) {
  for (const std::string& rest : {std::string("A\0\x88\x13\0\0\xFF", 7), std::string()}) {
    writeFile(source(11).c_str(), "SZDD\x88\xF0\x27\x33" + rest);
    answerBox("The data is invalid");
    EXPECT_EQ(install(0), -2);
    EXPECT_EQ(installedVersion(), 1);
  }
}

TEST_F(Upgrade, AFolderInTheWayOfAFileSaysSo) {
  DeleteFile(target(12).c_str());
  CreateDirectoryPath(target(12).c_str());
  answerBox("Access is denied");
  EXPECT_EQ(install(0), -2);
  EXPECT_EQ(readFile(target(0).c_str()), contentOf(1));
}

// Presses Cancel as soon as that file is on its way.
class CancelAt {
 public:
  explicit CancelAt(int number) {
    file_ = "f" + std::to_string(number) + ".txt";
    usual_ = nullptr;
    timer_ = SetTimer(HWND(), 0, 1, [](HWND, UINT, UINT_PTR, DWORD) {
      const HWND line = GetDlgItem(FindWindow(nullptr, "Up Setup - Copying Files..."), 1000);
      if (!line || usual_) return;
      look(line);
      // The next files may be copied within one tick.
      usual_ = reinterpret_cast<WNDPROC>(
          SetWindowLongPtr(line, GWLP_WNDPROC, reinterpret_cast<LONG_PTR>(&watchLine)));
    });
  }
  ~CancelAt() { KillTimer(HWND(), timer_); }
  static bool wasPressed() { return file_.empty(); }

 private:
  static LRESULT watchLine(HWND line, UINT message, WPARAM wParam, LPARAM lParam) {
    const LRESULT result = CallWindowProc(usual_, line, message, wParam, lParam);
    if (message == WM_SETTEXT) look(line);
    return result;
  }
  static void look(HWND line) {
    char text[300] = "";
    GetWindowText(line, text, sizeof text);
    if (file_.empty() || !std::strstr(text, file_.c_str())) return;
    file_.clear();
    savePicture(GetParent(line), "install_copying");
    PostMessage(GetParent(line), WM_COMMAND, IDCANCEL, 0);
  }

  static inline std::string file_;
  static inline WNDPROC usual_;
  UINT_PTR timer_;
};

TEST_F(Upgrade, CancelLeavesTheEarlierVersion) {
  const int before = filesInFolder();
  for (const int number : {0, 7, files - 1}) {
    const CancelAt cancel(number);
    answerBox("is not complete", 1);
    EXPECT_EQ(install(0), 2) << number;
    EXPECT_TRUE(CancelAt::wasPressed());
    EXPECT_EQ(installedVersion(), 1) << number;
    EXPECT_EQ(filesInFolder(), before);
  }
  const CancelAt cancel(7);
  answerBox("is not complete", 0);  // the user thinks better of it
  EXPECT_EQ(install(0), 0);
  EXPECT_EQ(installedVersion(), 2);
}

TEST_F(Upgrade, CancelOnAPageLeavesTheEarlierVersion) {
  writeFile("C:\\pkg\\text.txt", "Text");
  release(2, "Welcome=C:\\pkg\\text.txt\r\nLicense=C:\\pkg\\text.txt\r\n");
  std::string text = readFile(script);
  text.replace(text.find("PromptForDest=0"), 15, "PromptForDest=1");
  writeFile(script, text);
  const std::vector<std::pair<const char*, int>> pages = {
      {"- Welcome", IDOK}, {"License Agreement", IDYES}, {"Choose Destination", IDOK}};
  for (std::size_t last = 0; last < pages.size(); ++last) {
    for (std::size_t page = 0; page < last; ++page)
      platform::test::answer(pages[page].first, pages[page].second);
    platform::test::answer(pages[last].first, last == 1 ? int{IDNO} : int{IDCANCEL});
    answerBox("is not complete", 1);
    EXPECT_EQ(install(installInteractive), 2) << pages[last].first;
    EXPECT_EQ(installedVersion(), 1);
  }
}

TEST_F(Upgrade, AnOlderVersionDoesNotReplaceANewerOne) {
  EXPECT_EQ(install(0), 0);
  release(1);
  EXPECT_EQ(install(installKeepsNewer), 0);
  EXPECT_EQ(installedVersion(), 2);
  platform::test::answer("Confirm File Replace", 8);
  EXPECT_EQ(install(0), 0);
  EXPECT_EQ(installedVersion(), 1) << "unless the user wants it for all";
}

// The next start would delete what is wanted again.
TEST_F(Upgrade, OverAFileThatWaitsForItsDeletionStays) {
  {
    const CFile user(target(3).c_str(), CFile::modeRead | CFile::shareDenyWrite);
    EXPECT_EQ(Uninstall(HWND(), script, TRUE), 0);
    EXPECT_EQ(readFile(target(3).c_str()), contentOf(1));
    EXPECT_EQ(install(installWithoutProgress), 0);
  }
  platform::runPendingRenames();
  EXPECT_EQ(installedVersion(), 2);
}

TEST_F(Upgrade, AFolderGoesWithTheFileThatWasInUse) {
  {
    const CFile user(target(3).c_str(), CFile::modeRead | CFile::shareDenyWrite);
    EXPECT_EQ(Uninstall(HWND(), script, TRUE), 0);
    EXPECT_TRUE(PathExists("E:\\Up"));
  }
  platform::runPendingRenames();
  EXPECT_FALSE(PathExists("E:\\Up"));
}

TEST_F(Upgrade, ANewerVersionDoesNotGoOnWhereAnOlderOneStopped) {
  CSetupData().SetMinorStatus(8);
  CRegistry registry;
  registry.Connect(HKEY_LOCAL_MACHINE);
  registry.CreateKey("SOFTWARE\\Quorvanta Network\\5.0");
  registry.SetValue("StatusScript", "UP.CFG 12345678");
  EXPECT_EQ(install(installWithoutProgress), 0);
  EXPECT_EQ(installedVersion(), 2);
}

struct Nonsense {
  const char* what;
  std::string lines;
  int result;
};

TEST_F(Upgrade, ScriptsThatMakeNoSenseDoNoHarm) {
  const std::string huge(100'000, 'x');
  for (const auto& [what, lines, result] : std::vector<Nonsense>{
           {"a line without end", huge + "=" + huge, -1},
           {"no size", "a=CD", -1},
           {"a size below zero", "f0.txt=CD,-5,,C:\\pkg", 0},
           {"far too large", "f0.txt=CD,99999999999999999999,,C:\\pkg", 0},
           {"up from its folder", "f0.txt=CD,5,E:\\Up\\..\\..\\..\\Above,C:\\pkg", 0},
           {"a name of blanks and dots", " . =CD,5,,C:\\pkg,,OPT", 0},
           {"no drive", "f0.txt=CD,5,Q:\\nowhere,C:\\pkg", -2},
           {"formats", "f0.txt=CD,5,E:\\Up\\%s%n%s,C:\\pkg", 0},
           {"an open quote", "f0.txt=\"CD,5,,C:\\pkg", -1}}) {
    writeFile(script,
              "[Misc Values]\r\nUniqueName=Up\r\nTitle=%s%n\r\nPromptForDest=0\r\n"
              "DefInstallDir=E:\\Up\r\n[Files]\r\n" +
                  lines + "\r\n");
    if (result < 0) answerBox("Unable to continue installation");
    EXPECT_EQ(install(0), result) << what;
    EXPECT_EQ(readFile(target(1).c_str()), contentOf(1)) << what;
  }
}

}  // namespace
