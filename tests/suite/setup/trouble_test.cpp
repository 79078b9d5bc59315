// What people and their computers do to setup.
#include "tests/suite/setup/computer.h"

using namespace setup_test;

namespace {

// Each .exe that is installed. It runs when it shows a window, holds out, or ends by itself.
TEST_F(SetupTest, EachProgramStartsFromAFolderWithBlanksAndUmlauts) {
  folder = "C:\\Meine Programme\\Quörvanta & Co";
  WriteScript(false, "DefInstallDir=" + std::string(folder) + "\n");
  Install();
  EXPECT_EQ(Damage(), "");
  int programs = 0;
  for (const auto& entry :
       std::filesystem::directory_iterator(platform::hostPath(folder.GetString()))) {
    if (entry.path().extension() != ".exe") continue;
    cutPower();
    const std::string name = entry.path().filename();
    const Program program(installed(name));
    const bool ended = waitFor([&] { return !program.runs() || !openDialogs().empty(); },
                               std::chrono::seconds(2)) &&
                       !program.runs();
    constexpr DWORD cantBeLoaded = 127, firstSignal = 128;
    if (ended) {
      EXPECT_NE(program.exitCode(), cantBeLoaded) << name;
      EXPECT_LT(program.exitCode(), firstSignal) << name;
    }
    ++programs;
  }
  EXPECT_GT(programs, 10);
  cutPower();
}

// Its libraries may be what they replace or delete.
TEST_F(SetupTest, SomeProgramsNeedNothingOfTheSuite) {
  CreateDirectoryPath("C:\\Alone");
  for (const char* name : {"bootfix.exe", "remover.exe", "legacyremove.exe", "undo.exe"}) {
    const CString alone = CString("C:\\Alone\\") + name;
    ASSERT_TRUE(CopyFile(CString("D:\\ACCESS\\") + name, alone, FALSE));
    EXPECT_EQ(Program(alone, "C:\\list.ini").exitCode(), 0u) << name;
  }
}

TEST_F(SetupTest, ASecondSetupLeavesTheFirstOneAlone) {
  const Program first(SetupProgram(), setupArguments);
  EXPECT_TRUE(waitFor([] { return !openDialogs().empty(); }));
  EXPECT_TRUE(Program(SetupProgram(), "/SE:\\Other /M0").ends());
  EXPECT_STREQ(registryText(basekit::versionKey, "SourceDir"), "D:\\");
  EXPECT_TRUE(Press(first, {nextButton, firstAnswer}));
  EXPECT_EQ(Damage(), "");
}

TEST_F(SetupTest, ADiskThatFillsUpLeavesNothing) {
  folder = "E:\\Quorvanta";
  platform::Drive small{.letter = 'E', .totalBytes = 50'000'000, .freeBytes = 3'000'000};
  ASSERT_TRUE(platform::defineDrive(small));
  WriteScript(false, "ReqSpace=1\nDefInstallDir=E:\\Quorvanta\n");
  Install();
  EXPECT_EQ(Remains(), "");
}

TEST_F(SetupTest, WithoutRoomOnAnyDriveItSaysSoAndEnds) {
  WriteScript(false, "ReqSpace=100000000\n");
  Install();
  EXPECT_EQ(Remains(), "");
}

TEST_F(SetupTest, AFileInUseIsReplacedAtTheNextStart) {
  Install();
  write(installed("postview.dll"), "damaged");
  CFile user(installed("postview.dll"), CFile::modeRead | CFile::shareDenyWrite);
  EXPECT_TRUE(waitFor(EveryoneAnswers));
  Repair();
  user.Close();
  EXPECT_EQ(Damage(), "postview.dll ");
  restart();
  EXPECT_EQ(Damage(), "");
}

TEST_F(SetupTest, ARepairThatNeedsARestartSaysSo) {
  Install();
  const CFile user(installed("LICENSE.TXT"), CFile::modeRead | CFile::shareDenyWrite);
  EXPECT_TRUE(waitFor(EveryoneAnswers));
  Repair();
  EXPECT_TRUE(platform::restartRequest().requested);
}

// After a power cut near its end, the log-in starts the toolbar before setup takes all away.
TEST_F(SetupTest, ABrokenInstallationGoesAlsoWhileItsToolbarRuns) {
  Install();
  EXPECT_TRUE(waitFor(EveryoneAnswers));
  CSetupData().SetComponentInstalled("Quorvanta5", FALSE);
  SetSetupCfgProcessed(FALSE);
  GiveUp();
  EXPECT_EQ(Remains().find(".dll"), std::string::npos) << Remains();
}

// The log lies in the folder, so it can't tell of it yet.
TEST_F(SetupTest, APowerCutRightAfterTheFolderWasMadeLeavesNothing) {
  basekit::writeValue(HKEY_LOCAL_MACHINE, basekit::versionKey, "InstallDir", folder);
  CreateDirectoryPath(folder);
  write(installed("SETUP.ILG"), "");
  GiveUp();
  EXPECT_FALSE(PathExists(folder));
}

// Whoever is a member already isn't asked to become one when the last question wasn't answered.
TEST_F(SetupTest, APowerCutAfterTheSignUpLeadsToNoSecondAccount) {
  constexpr char profiles[] = "SOFTWARE\\Quorvanta Network\\5.0\\Dialer\\Profiles";
  const CString account = "joe@quorvanta.example";
  Install();
  cutPower();
  CSetupData().SetComponentInstalled("Quorvanta5", FALSE);
  basekit::writeValue(HKEY_LOCAL_MACHINE, profiles, "Default", account);
  basekit::writeValue(HKEY_LOCAL_MACHINE, CString(profiles) + "\\" + account, "CountryID",
                      DWORD{1});
  basekit::writeValue(HKEY_LOCAL_MACHINE, basekit::versionKey, "LastUsedLocation", CString("Home"));
  WriteScript(true);
  const Program setup(SetupProgram(), setupArguments);
  EXPECT_TRUE(Press(setup, {firstAnswer})) << "open:" << titlesOf(openDialogs());
  EXPECT_TRUE(CSetupData::IsComponentInstalled("Quorvanta5"));
  EXPECT_STREQ(registryText(profiles, "Default"), account);
}

// Files that wait for their deletion at the next start have the names of the new ones.
TEST_F(SetupTest, WaitsForTheEndOfARemoval) {
  Install();
  Remove();
  // By a program that was only just ending.
  CreateDirectoryPath(installed("Update\\Quorvanta5"));
  write(installed("Update\\Quorvanta5\\late.txt"), "late");
  platform::clearRestartRequest();
  const Program setup(SetupProgram(), setupArguments);
  EXPECT_TRUE(Press(setup, {firstAnswer}));
  EXPECT_TRUE(platform::restartRequest().requested);
  restart();
  EXPECT_EQ(Remains(), "");
  Install();
  EXPECT_EQ(Damage(), "");
}

TEST_F(SetupTest, AListThatMakesNoSenseLeavesNothing) {
  AddLine("[Files]", std::string(70'000, 'x') + "=y\n=,,,\n\x01\xFF=Quorvanta,-1,,,,");
  Install();
  EXPECT_EQ(Remains(), "");
}

TEST_F(SetupTest, SingleLinesThatMakeNoSenseDoNoHarm) {
  AddLine("[Files]", "gone.dll=Quorvanta,99999999999999,{GONE}\\..\\..,{SRC_DIR},,OPT");
  AddLine("[Run Program2]", "gone.exe={INSTALL_DIR},%s%n%s,2,0,,,3,");
  AddLine("[Registry]", "gone.reg=Z:\\nowhere");
  AddLine("[ShortCuts]", "%s=%s,%s,{DESKTOP},,-7,");
  Install();
  EXPECT_EQ(Damage(), "");
}

}  // namespace
