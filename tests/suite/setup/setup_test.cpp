// The suite comes from its medium to an empty computer, over a damaged installation, and goes
// again.
#include "tests/suite/setup/computer.h"

using namespace setup_test;

namespace {

constexpr char uninstallTitle[] = "Quorvanta 5.0 Uninstall";

TEST_F(SetupTest, BringsTheSuiteAndTakesItAwayButForTheMail) {
  Install();
  EXPECT_EQ(Damage(), "");
  EXPECT_TRUE(FileExists(installed("media\\copy.swf")));
  EXPECT_STREQ(registryText(basekit::versionKey, "InstallDir"), folder);
  EXPECT_THAT(registryText("SOFTWARE\\Quorvanta Network\\5.0\\Browser\\Component\\"
                           "{F1678322-E792-11D2-8596-0050041B9D8E}",
                           "Component")
                  .GetString(),
              testing::HasSubstr(folder.GetString()));
  EXPECT_TRUE(IsQ5browserDefault());
  EXPECT_TRUE(waitFor([] { return basekit::isHeld("Q50_Toolbar_Mutex"); }));

  CreateDirectoryPath(installed("joe@quorvanta.example\\Mail"));
  write(installed("joe@quorvanta.example\\Mail\\inbox"), "Dear Joe");
  {
    const Program remover(installed("remover.exe"), "/U" + installed("SETUP.CFG"));
    answer(uninstallTitle, IDYES);  // are you sure
    answer(uninstallTitle, IDOK);   // close the toolbar
    answer(uninstallTitle, IDYES);  // keep the profiles
    answer(uninstallTitle, IDOK);   // restart
    ASSERT_TRUE(remover.ends());
  }
  EXPECT_TRUE(platform::restartRequest().requested);
  restart();
  EXPECT_EQ(read(installed("joe@quorvanta.example\\Mail\\inbox")), "Dear Joe");
  EXPECT_EQ(Remains(), "joe@quorvanta.example ");
  CRegistry registry;
  EXPECT_FALSE(basekit::openKey(registry, HKEY_LOCAL_MACHINE, basekit::suiteKey));
}

TEST_F(SetupTest, RepairsADamagedInstallation) {
  Install();
  write(installed("postview.dll"), "damaged");
  CreateDirectoryPath(installed("joe@quorvanta.example"));
  write(installed("joe@quorvanta.example\\inbox"), "Dear Joe");
  EXPECT_TRUE(waitFor(EveryoneAnswers));
  Repair();
  EXPECT_EQ(Damage(), "");
  EXPECT_EQ(CSetupData::GetRebootFlag(), 0u) << "programs were still about to end";
  EXPECT_EQ(read(installed("joe@quorvanta.example\\inbox")), "Dear Joe");
}

TEST_F(SetupTest, ARepairEndsWithSignOnAndAllThatItNeeds) {
  Install();
  EXPECT_TRUE(waitFor(EveryoneAnswers));
  WriteScript(true);
  std::string script = read("D:\\ACCESS\\SETUP.CFG");
  script.replace(script.find("LaunchBrowser=0"), 15, "LaunchBrowser=1");
  write("D:\\ACCESS\\SETUP.CFG", script);
  Install();
  EXPECT_TRUE(waitFor([] {
    return basekit::isHeld("Q50_ProfileMgr_Mutex") && basekit::isHeld("Q50_ConnMngr_Mutex");
  }));
}

TEST_F(SetupTest, GivenUpOnAnEmptyComputerLeavesNothing) {
  GiveUp();
  EXPECT_FALSE(PathExists(folder));
  CRegistry registry;
  EXPECT_FALSE(basekit::openKey(registry, HKEY_LOCAL_MACHINE, basekit::versionKey));
}

TEST_F(SetupTest, GoesOnAfterARestartThatItNeeds) {
  WriteScript(false, "Reboot=2\n");
  Install();
  EXPECT_TRUE(platform::restartRequest().requested);
  EXPECT_FALSE(CSetupData::IsComponentInstalled("Quorvanta5"));
  restart();
  const auto isDone = [] { return CSetupData::IsComponentInstalled("Quorvanta5") != 0; };
  EXPECT_TRUE(waitFor([&] {
    for (const Dialog& dialog : openDialogs()) press(dialog.window, firstAnswer);
    return isDone() && !basekit::isHeld("Q50_Setup_Mutex");
  }));
  EXPECT_EQ(Damage(), "");
  EXPECT_TRUE(registryText(basekit::windowsRunKey, "Quorvanta 5.0 Setup").IsEmpty());
}

// With an account it would show the main menu: there is more software on the medium.
TEST_F(SetupTest, TheLauncherOffersMoreSoftware) {
  Install();
  write("D:\\ACCESS\\GAME.CFG", "[Misc Values]\r\nTitle=Game\r\nUniqueName=Game\r\n");
  write("D:\\ACCESS\\IAPPS.CFG",
        "[Capsules]\r\nGame\r\n[Game]\r\nVerify=D:\\ACCESS\\GAME.CFG\r\n"
        "Script=D:\\ACCESS\\GAME.CFG\r\nDisplayName=Game\r\nVisible=1\r\n");
  const auto isOpen = [] {
    const HWND window = FindWindow("#32770", "Quorvanta 5.0 - Software");
    return window && IsWindowVisible(window);
  };
  const Program launcher(installed("launcher.exe"), "2");
  EXPECT_TRUE(waitFor(isOpen)) << titlesOf(openDialogs());
  EXPECT_TRUE(Program(installed("launcher.exe"), "2").ends()) << "one of a kind";
  EXPECT_TRUE(Program(SetupProgram(), setupArguments).ends()) << "setup stays away";
  EXPECT_TRUE(Press(launcher, {cancelButton, firstAnswer}));
  EXPECT_TRUE(Program(installed("launcher.exe"), "3").ends());
  EXPECT_TRUE(Program(installed("launcher.exe"), "1").ends()) << "no tutorial came with the suite";
}

TEST_F(SetupTest, EndsWithoutAWordForAnUnknownSwitch) {
  const Program setup(SetupProgram(), "/Q");
  EXPECT_TRUE(setup.ends());
  EXPECT_TRUE(openDialogs().empty());
}

}  // namespace
