// Setup and Uninstall are cut off at random moments by power cuts. In the end the suite is there as
// a whole or not at all, and the user's things are as they were.
#include <random>

#include "tests/suite/setup/computer.h"

using namespace setup_test;

namespace {

constexpr char account[] =
    "SOFTWARE\\Quorvanta Network\\5.0\\Dialer\\Profiles\\joe@quorvanta.example";

// Three power cuts each.
class PowerCuts : public SetupTest, public testing::WithParamInterface<unsigned> {
 protected:
  // Hurries only until the cut: what must come to its end has the time of a busy machine to start
  // the connection manager.
  void CutOff(const CString& program, const CString& arguments, const std::vector<int>& buttons,
              int longest) {
    const std::chrono::milliseconds moment(std::uniform_int_distribution<int>(0, longest)(random_));
    platform::hurryTime(5);
    const Program running(program, arguments);
    const bool ended = Press(running, buttons, moment);
    std::printf("%s after %d ms\n", ended ? "done" : "cut off", static_cast<int>(moment.count()));
    cutPower();
    platform::hurryTime(1);
    restart();
  }
  static std::string Belongings() {
    return read(installed("joe@quorvanta.example\\inbox")) + read(installed("notes.txt"));
  }

  std::mt19937 random_{GetParam()};
};

TEST_P(PowerCuts, LeaveTheSuiteWholeOrNotAtAll) {
  CutOff(SetupProgram(), setupArguments, {nextButton, firstAnswer}, 5000);
  if (GetParam() % 2) {
    GiveUp();
    // It may have been complete before the cut.
    EXPECT_EQ(PathExists(folder) ? Damage() : "", "") << Remains();
  }
  Install();
  EXPECT_EQ(Damage(), "");

  CreateDirectoryPath(installed("joe@quorvanta.example"));
  write(installed("joe@quorvanta.example\\inbox"), "Dear Joe");
  write(installed("notes.txt"), "my own");
  basekit::writeValue(HKEY_LOCAL_MACHINE, account, "Name", CString("Joe"));
  write(installed("postview.dll"), "damaged");
  WriteScript(true);
  CutOff(SetupProgram(), setupArguments, {firstAnswer}, 4000);
  EXPECT_EQ(Belongings(), "Dear Joemy own");
  EXPECT_STREQ(registryText(account, "Name"), "Joe");
  Repair();
  EXPECT_EQ(Damage(), "");
  EXPECT_STREQ(registryText(account, "Name"), "Joe");

  CutOff(installed("remover.exe"), CString("/U") + installed("SETUP.CFG"), {IDYES, IDOK}, 3000);
  if (CSetupData::IsComponentInstalled("Quorvanta5")) {
    EXPECT_EQ(Damage(), "");
    Remove();
    restart();
  }
  EXPECT_EQ(Remains(), "joe@quorvanta.example notes.txt ");
  EXPECT_EQ(Belongings(), "Dear Joemy own");
}

INSTANTIATE_TEST_SUITE_P(Setup, PowerCuts, testing::Range(1u, 8u),
                         [](const auto& each) { return std::to_string(each.param); });

}  // namespace
