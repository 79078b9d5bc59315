// Installations that a kill breaks off at random moments.
#include <thread>

#include "tests/stagerun/support.h"
#include "tests/support/other_program.h"

namespace {

constexpr char bigScript[] = "C:\\pkg\\BIG.CFG";
constexpr int files = 100;

// Has to agree with the folders that makeBigPackage() writes into the script: file 9 goes to
// C:\Apps\Big\2\file9.txt, since 9 % 7 is 2.
CString installedName(int number) {
  CString name;
  name.Format("C:\\Apps\\Big\\%d\\file%d.txt", number % 7, number);
  return name;
}

void makeBigPackage() {
  std::string script =
      "[Misc Values]\r\nUniqueName=Big\r\nTitle=Big\r\nDefInstallDir=C:\\Apps\\Big\r\n[Files]\r\n";
  for (int number = 0; number < files; ++number) {
    const std::string name = "file" + std::to_string(number) + ".txt";
    writeFile(("C:\\pkg\\" + name).c_str(),
              std::string(1000, static_cast<char>('a' + number % 26)));
    // The 1000 repeats the size of the file written above. Every fifth file, from file 0 on, is
    // marked as shared, which the count after the removal relies on.
    script += name + "=CD,1000,C:\\Apps\\Big\\" + std::to_string(number % 7) + ",C:\\pkg,," +
              (number % 5 ? "" : "SHR") + "\r\n";
  }
  script += "[Registry]\r\nbig.reg=C:\\pkg\r\n[ShortCuts]\r\n";
  script += "file1.txt=C:\\Apps\\Big\\1,Big File,C:\\Links,,0,\r\n";
  writeFile(
      "C:\\pkg\\big.reg",
      "REGEDIT4\r\n\r\n[HKEY_LOCAL_MACHINE\\SOFTWARE\\BigTest]\r\n\"Dir\"=\"{USER_DIR}\"\r\n");
  writeFile(bigScript, script);
}

// GoogleTest passes over names with DISABLED_ in a normal run. The next test starts this one by
// name in a process of its own, to be killed.
TEST(Interruption, DISABLED_Install) {
  Install(HWND(), bigScript, installWithoutProgress | installResetsLog | installQuiet, nullptr);
}

TEST(Interruption, AKilledInstallationGoesOnAndCanBeTakenAway) {
  platform::hurryTime(100);
  makeBigPackage();
  CreateDirectoryPath("C:\\Apps");
  int broken = 0;
  for (int round = 0; round < 12; ++round) {
    OtherProgram program("Interruption.DISABLED_Install");
    // Kills fall into the start, the copying and the steps after it.
    platform::test::pumpUntil([&] { return round % 3 == 0 || PathExists("C:\\Apps\\Big"); });
    // The delay grows from 0 to 77 milliseconds. Rounds 0, 3, 6 and 9 count it from the start of
    // the program, the others from the moment the folder appears.
    std::this_thread::sleep_for(std::chrono::milliseconds(7 * round));
    program.kill();
    broken += stage() != 0;
    ASSERT_EQ(Install(HWND(), bigScript, installWithoutProgress | installResetsLog, nullptr), 0);
    EXPECT_EQ(stage(), 0);
    for (int number = 0; number < files; ++number)
      EXPECT_EQ(readFile(installedName(number)),
                std::string(1000, static_cast<char>('a' + number % 26)))
          << number;
    ASSERT_EQ(Uninstall(HWND(), bigScript, TRUE), 0);
    EXPECT_FALSE(PathExists("C:\\Apps\\Big")) << "round " << round;
    EXPECT_FALSE(PathExists("C:\\Links"));
    // File 0 is shared. An installation that was broken off and repeated must not have counted it
    // twice, or the removal would leave a count behind.
    EXPECT_EQ(sharedCount(installedName(0)), 0u);
    EXPECT_EQ(registryText("SOFTWARE\\BigTest", "Dir"), "(missing)");
  }
  EXPECT_GT(broken, 2) << "the kills came too early or too late to try anything";
}

TEST(Interruption, AnotherScriptBeginsAtItsOwnStart) {
  platform::hurryTime(100);
  makeDemoPackage();
  makeBigPackage();
  CSetupData data;
  // Pretends that BIG.CFG was broken off midway. The demo's first file must arrive all the same,
  // so a status counts only for the script named beside it.
  data.SetMinorStatus(8);
  CRegistry registry;
  registry.Connect(HKEY_LOCAL_MACHINE);
  registry.CreateKey("SOFTWARE\\Quorvanta Network\\5.0");
  registry.SetValue("StatusScript", "BIG.CFG");
  EXPECT_EQ(Install(HWND(), demoScript, installWithoutProgress, nullptr), 0);
  EXPECT_EQ(readFile("C:\\Apps\\Demo\\a.txt"), "aaaaa");
}

}  // namespace
