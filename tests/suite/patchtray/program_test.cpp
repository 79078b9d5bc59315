// When the tray program starts, stays and ends.
#include "suite/basekit/programs/other_programs.h"
#include "suite/profilestore/profile.h"
#include "suite/update/patchcore/patchcore.h"
#include "tests/suite/setup/programs.h"

using namespace setup_test;

namespace {

constexpr char mutex[] = "Q50_patchtray_Mutex";
CString program() { return ownFolder() + "\\patchtray.exe"; }
bool runs() {
  return waitFor([] { return basekit::isHeld(mutex); });
}

void tellAll(WPARAM level, LPARAM reason) {
  BroadcastSystemMessage(BSF_POSTMESSAGE | BSF_IGNORECURRENTTASK, nullptr,
                         RegisterWindowMessage("OHExitNow"), level, reason);
}

class TrayProgram : public testing::Test {
 protected:
  TrayProgram() {
    basekit::writeValue(HKEY_LOCAL_MACHINE, basekit::versionKey, "InstallDir", ownFolder());
  }
};

TEST_F(TrayProgram, RunsOnceAndEndsWhenItIsAskedTo) {
  const Program first(program(), "/nocm");
  ASSERT_TRUE(runs());
  EXPECT_TRUE(Program(program(), "/NOCM").ends());
  EXPECT_TRUE(waitFor([] {
    return registryText(basekit::windowsRunKey, "patchtray.exe") == "\"" + program() + "\" /NOCM";
  }));
  EXPECT_FALSE(basekit::isHeld("Q50_ConnMngr_Mutex"));
  tellAll(1, 0x8888);
  tellAll(2, 0);
  EXPECT_FALSE(waitFor([&] { return !first.runs(); }, std::chrono::seconds(1)));
  tellAll(1, 0);
  EXPECT_EQ(first.exitCode(), 0u);
}

bool showsItsWindow() {
  return waitFor([] {
    return titlesOf(openDialogs()).find("Quorvanta Update Manager 5.0") != std::string::npos;
  });
}

// On a host without a notification area there would be nothing to see.
TEST_F(TrayProgram, ShowsItsWindowToWhomeverChoseItFromTheMenu) {
  const Program byUser(program());
  EXPECT_TRUE(showsItsWindow()) << titlesOf(openDialogs());
  EXPECT_TRUE(basekit::askProgramsToEnd());
}

// Whoever has started the suite ends it when nothing else of it runs.
TEST_F(TrayProgram, IsLeftItsTimeWhileItShowsSomething) {
  constexpr char question[] = "/WaitForUpdate";
  const Program byUser(program());
  ASSERT_TRUE(showsItsWindow()) << titlesOf(openDialogs());
  const Program starter(program(), question);
  EXPECT_FALSE(waitFor([&] { return !starter.runs(); }, std::chrono::seconds(2)));
  press(openDialogs().front().window, IDCANCEL);
  EXPECT_TRUE(starter.ends());
  EXPECT_TRUE(Program(program(), question).ends());
  {
    const CMutex updating(FALSE, updatingMutex);  // between two windows
    const Program patient(program(), question);
    EXPECT_FALSE(waitFor([&] { return !patient.runs(); }, std::chrono::seconds(2)));
  }
  basekit::writeValue(HKEY_LOCAL_MACHINE, CString(basekit::versionKey) + "\\Components\\Demo",
                      "UndoWanted", DWORD{1});
  const Program patient(program(), question);  // it begins in a moment
  EXPECT_FALSE(waitFor([&] { return !patient.runs(); }, std::chrono::seconds(2)));
  EXPECT_TRUE(basekit::askProgramsToEnd());
}

TEST_F(TrayProgram, StaysWhenItIsAskedToGoOnWithAnUpdate) {
  constexpr char question[] = "/GoOn";
  EXPECT_TRUE(Program(program(), question).ends());
  EXPECT_FALSE(basekit::isHeld(mutex)) << "there was nothing to do";
  basekit::writeValue(HKEY_LOCAL_MACHINE, CString(basekit::versionKey) + "\\Components\\Demo",
                      "Downloading", DWORD{1});
  EXPECT_TRUE(Program(program(), question).ends());
  ASSERT_TRUE(runs());
  EXPECT_TRUE(basekit::askProgramsToEnd());
}

TEST_F(TrayProgram, RestsAfterTwentyFailuresUntilTheUserStartsIt) {
  CProfile account;
  account.SetName("ann");
  account.SetDWORD(CProfile::AccountCnt, 20);
  account.Save();
  account.SetDefault();
  EXPECT_TRUE(Program(program(), "/NOCM").ends());
  const Program byUser(program(), "/CQuorvanta5");
  ASSERT_TRUE(runs());
  EXPECT_TRUE(waitFor([] { return basekit::isHeld("Q50_ConnMngr_Mutex"); }));
  EXPECT_TRUE(waitFor([] { return CProfile("ann").GetDWORD(CProfile::AccountCnt) == 0; }));
  EXPECT_TRUE(basekit::askProgramsToEnd());
}

}  // namespace
