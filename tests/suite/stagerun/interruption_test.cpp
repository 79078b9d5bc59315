// Installations and removals that a kill breaks off at random moments.
#include <random>
#include <thread>

#include "tests/suite/stagerun/computer_state.h"
#include "tests/suite/stagerun/support.h"
#include "tests/support/other_program.h"

namespace {

// Checks that an installation or removal killed halfway can be finished later with the same result
// as an undisturbed one. A second process runs one of the disabled tests below and is killed at a
// stage or after a random time; then this process calls Install or Uninstall itself. What counts
// is the state of the whole computer, compared with snapshots taken after undisturbed runs. Both
// processes work on the same files, registry and stage, so the order of snapshots and runs
// matters.
constexpr char bigScript[] = "C:\\pkg\\BIG.CFG", installedScript[] = "C:\\Apps\\Big\\BIG.CFG";
constexpr int files = 100, rounds = 16;

// Spreads the files over seven folders: number 10 goes to C:\Apps\Big\3\file10.txt.
CString installedName(int number) {
  CString name;
  name.Format("C:\\Apps\\Big\\%d\\file%d.txt", number % 7, number);
  return name;
}
std::string contentOf(int number) {
  return std::string(1000, static_cast<char>('a' + number % 26)) + "{USER_DIR}";
}

// Some files are shared, and some of these were there before.
void makeBigPackage() {
  std::string script =
      "[Misc Values]\r\nUniqueName=Big\r\nTitle=Big\r\nDefInstallDir=C:\\Apps\\Big\r\n[Files]\r\n";
  for (int number = 0; number < files; ++number) {
    const std::string name = "file" + std::to_string(number) + ".txt";
    writeFile(("C:\\pkg\\" + name).c_str(), contentOf(number));
    // Of each five files, one is shared, one has its {USER_DIR} replaced, and three are plain.
    const char* const flags = number % 5 == 0 ? "SHR" : number % 5 == 1 ? "TOK ALL" : "";
    script += name + "=CD,1000,C:\\Apps\\Big\\" + std::to_string(number % 7) + ",C:\\pkg,," +
              flags + "\r\n";
    // Files 0, 20, 40, 60 and 80 go on from here. They are all SHR files, and they are counted and
    // copied as if another product had brought them, so a removal must leave them.
    if (number % 20 != 0) continue;
    FileIncrementSharedCount(installedName(number));
    CreateDirectoryPath("C:\\Apps\\Big\\" + CString(std::to_string(number % 7)));
    FileCopy(CString("C:\\pkg\\") + name.c_str(), installedName(number));
  }
  // The script installs itself too; the removal is later started from that copy.
  script += "BIG.CFG=CD,1000,C:\\Apps\\Big,C:\\pkg\r\n";
  CString programs;
  GetModulePath(programs);
  script += "[Run Program2]\r\n";
  for (const char when : {'0', '1', '2', '3'})
    script += "test-reporter.exe=" + std::string(programs) + ",C:\\WINDOWS\\told.txt 0," + when +
              ",0,,,3,\r\n";
  script += "[Registry]\r\nbig.reg=C:\\pkg\r\n[ShortCuts]\r\n";
  script += "file1.txt=C:\\Apps\\Big\\1,Big File,C:\\Links\\More,,0,\r\n";
  writeFile("C:\\pkg\\big.reg",
            "REGEDIT4\r\n\r\n[HKEY_LOCAL_MACHINE\\SOFTWARE\\Maker\\Big\\Settings]\r\n"
            "\"Dir\"=\"{USER_DIR}\"\r\n"
            "[HKEY_LOCAL_MACHINE\\SOFTWARE\\Other]\r\n"
            "\"New\"=\"1\"\r\n\"Text\"=\"2\"\r\n\"Number\"=dword:3\r\n\"Bytes\"=\"4\"\r\n");
  CRegistry registry;
  registry.Connect(HKEY_LOCAL_MACHINE);
  registry.CreateKey("SOFTWARE\\Other");
  // The installation overwrites these three values and adds "New". A removal has to give back the
  // old ones with their types, as "Bytes" turns from binary into text, and delete "New".
  registry.SetValue("Text", "a=b");
  registry.SetValue("Number", 7);
  CByteArray bytes;
  bytes.Add(1);
  registry.SetValue("Bytes", bytes);
  writeFile(bigScript, script);
}

ComputerState now() {
  ComputerState state = computerState();
  state.erase("Windows/told.txt");  // by the programs that the script runs
  return state;
}

constexpr int mode = installWithoutProgress | installResetsLog | installQuiet;

// The names keep these from running with the other tests; Kills and OtherProgram start them by
// name in a process of their own.
TEST(Interruption, DISABLED_Install) { Install(HWND(), bigScript, mode, nullptr); }
TEST(Interruption, DISABLED_Uninstall) { Uninstall(HWND(), installedScript, TRUE); }

// Starts a test in another process and kills it. The constructor's run goes through to its end, so
// its effect stays: after making the one for installing, the package is installed.
class Kills {
 public:
  // Lets the program run alone to know how long it takes.
  explicit Kills(const std::string& test) : test_(test) {
    const auto start = std::chrono::steady_clock::now();
    OtherProgram(test).end();
    usual_ = std::chrono::steady_clock::now() - start;
  }
  // Watches the stage that the other process reaches. A stage can pass unseen between two looks,
  // so the wait ends after three times the usual duration at the latest.
  void killAt(int wantedStage) const {
    OtherProgram program(test_);
    const auto end = std::chrono::steady_clock::now() + 3 * usual_;
    while (stage() != wantedStage && std::chrono::steady_clock::now() < end)
      std::this_thread::yield();
    program.kill();
  }
  void killSomewhere() {
    OtherProgram program(test_);
    // If a full run takes 2 seconds, the kill comes after 0.2 to 2 seconds.
    std::this_thread::sleep_for(usual_ * std::uniform_real_distribution<>(0.1, 1)(random_));
    program.kill();
  }

 private:
  const std::string test_;
  std::chrono::duration<double> usual_{};
  // A fixed seed, so the fractions are the same in each run, even if the moments they hit are not.
  std::mt19937 random_{files};
};

TEST(Interruption, AKilledInstallationGoesOnAndCanBeTakenAway) {
  platform::hurryTime(100);
  makeBigPackage();
  // Set before the first snapshot, so that whatever these calls store belongs to the state before.
  CSetupData().SetMinorStatus(0);
  CSetupData::SetRebootFlag(0);
  writeFile("C:\\WINDOWS\\told.txt", "");
  const ComputerState before = now();
  Kills install("Interruption.DISABLED_Install");
  const ComputerState installed = now();
  EXPECT_EQ(readFile(installedName(1)), contentOf(1).substr(0, 1000) + "C:\\Apps\\Big\r\n");
  Kills uninstall("Interruption.DISABLED_Uninstall");
  // One undisturbed installation and removal must leave no trace; otherwise the rounds below would
  // have nothing sound to compare with.
  ASSERT_EQ(differences(before, now()), "");

  std::map<int, int> stages;
  for (int round = 0; round < rounds; ++round) {
    // Odd rounds kill at a random moment. Even ones aim at a stage: rounds 0 to 10 at stages 6 to
    // 11, rounds 12 and 14 at 6 and 7 again.
    if (round % 2)
      install.killSomewhere();
    else
      install.killAt(round / 2 % 6 + 6);
    ++stages[stage()];
    // In rounds 3, 7, 11 and 15, the run that goes on after the first kill is killed as well.
    if (round % 4 == 3) install.killSomewhere();
    ASSERT_EQ(Install(HWND(), bigScript, mode, nullptr), 0);
    ASSERT_EQ(differences(installed, now()), "") << "round " << round;
    // The kill may come before or after the installed script is deleted, so the next call takes
    // whichever script is there. Its result isn't checked, since the log may be gone already; the
    // comparison decides.
    uninstall.killSomewhere();
    // Without the installed script nearly everything is gone.
    Uninstall(HWND(), FileExists(installedScript) ? installedScript : bigScript, TRUE);
    ASSERT_EQ(differences(before, now()), "") << "round " << round;
  }
  for (const auto& [stage, times] : stages) std::printf("killed at stage %d: %d\n", stage, times);
  EXPECT_GT(stages.size(), 3u) << "the kills came too early or too late to try anything";
}

TEST(Interruption, DISABLED_InstallDemo) { Install(HWND(), demoScript, mode, nullptr); }

TEST(Interruption, InstallationsAtTheSameTimeDoNotDisturbEachOther) {
  platform::hurryTime(100);
  makeBigPackage();
  makeDemoPackage();
  // The installation that makes a folder takes it away, unless the other one still uses it.
  CreateDirectoryPath("C:\\Links");
  CSetupData().SetMinorStatus(0);
  Install(HWND(), bigScript, mode, nullptr);
  Install(HWND(), demoScript, mode, nullptr);
  // Made by one installation after the other, this is what the simultaneous ones have to arrive
  // at.
  const ComputerState installed = now();
  for (const char* script : {demoScript, installedScript})
    EXPECT_EQ(Uninstall(HWND(), script, TRUE), 0);
  const ComputerState before = now();

  // Two processes install the same package and two the other one, so they meet both with their own
  // kind and with a stranger.
  OtherProgram first("Interruption.DISABLED_Install"), second("Interruption.DISABLED_Install"),
      other("Interruption.DISABLED_InstallDemo"), killed("Interruption.DISABLED_InstallDemo");
  std::this_thread::sleep_for(std::chrono::milliseconds(700));
  killed.kill();
  for (OtherProgram* program : {&first, &second, &other}) program->end();
  // It may have been the last one; the next run goes on from there.
  if (stage() != 0) Install(HWND(), demoScript, mode, nullptr);
  EXPECT_EQ(differences(installed, now()), "");
  for (const char* script : {installedScript, demoScript})
    EXPECT_EQ(Uninstall(HWND(), script, TRUE), 0);
  EXPECT_EQ(differences(before, now()), "");
}

TEST(Interruption, AnotherScriptBeginsAtItsOwnStart) {
  platform::hurryTime(100);
  makeDemoPackage();
  CSetupData data;
  // Together with the script name below, this looks like a broken-off installation of the big
  // package. Going on from stage 8 would skip the demo package's earlier steps, and a.txt would be
  // missing.
  data.SetMinorStatus(8);
  CRegistry registry;
  registry.Connect(HKEY_LOCAL_MACHINE);
  registry.CreateKey("SOFTWARE\\Quorvanta Network\\5.0");
  registry.SetValue("StatusScript", "BIG.CFG");
  EXPECT_EQ(Install(HWND(), demoScript, installWithoutProgress, nullptr), 0);
  EXPECT_EQ(readFile("C:\\Apps\\Demo\\a.txt"), "aaaaa");
}

}  // namespace
