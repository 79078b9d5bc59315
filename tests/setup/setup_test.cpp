// The suite comes from its medium to an empty computer, over a damaged installation, and goes
// again.
#include "platform/kernel/files/files.h"
#include "suite/basekit/programs/other_programs.h"
#include "suite/installdata/installdata.h"
#include "suite/skinframe/resource.h"
#include "tests/setup/programs.h"
#include "tools/nextstart/next_start.h"

using namespace setup_test;
using testing::HasSubstr;

namespace {

constexpr char folder[] = "C:\\Program Files\\Quorvanta";
constexpr char uninstallTitle[] = "Quorvanta 5.0 Uninstall";
constexpr int next = 20, okButton = IDC_MESSAGE_BUTTON, secondButton = IDC_MESSAGE_BUTTON + 1;

CString installed(const char* name) { return CString(folder) + "\\" + name; }

// Each test gets its own copy of the medium in drive D:, so it may rewrite SETUP.CFG without
// touching the original or another test. The drive is defined first, because the copy goes to the
// host folder that stands for it.
class SetupTest : public testing::Test {
 protected:
  SetupTest() {
    platform::Drive drive;
    drive.type = DRIVE_CDROM;
    platform::defineDrive(drive);
    std::filesystem::copy(MEDIUM, platform::hostPath("D:\\"),
                          std::filesystem::copy_options::recursive);
    LeaveAccountOut();
  }
  // Setup leaves programs of the suite running, such as the toolbar, and they would otherwise
  // outlive the test.
  ~SetupTest() override { basekit::askProgramsToEnd(); }

  // The account has its own tests.
  static void LeaveAccountOut() {
    std::string script = read("D:\\ACCESS\\SETUP.CFG");
    for (const char* step : {"\nRegistration", "\nSoftware", "\nTutor", "\nMain"}) {
      // Both positions are looked up anew for each step, since the erasure before has shifted the
      // text. A match counts only between [InstallOrder] and [PM_AddOrder]. A missing step gives
      // npos, which is not smaller than the end, so nothing is erased.
      const std::size_t order = script.find("[InstallOrder]"), at = script.find(step, order);
      if (at < script.find("[PM_AddOrder]")) script.erase(at, std::string(step).size());
    }
    write("D:\\ACCESS\\SETUP.CFG", script);
  }

  // Presses Next wherever the wizard waits, and doesn't want to sign on yet.
  static void Install() {
    const Program setup("D:\\ACCESS\\_Setup.exe", "/SD:\\ /M0");
    // The first message with this title gets its first button here, before the loop, which gives
    // the second button to any later one.
    answer("Quorvanta 5.0", okButton);
    const bool ended = waitFor([&] {
      for (const Dialog& dialog : openDialogs()) {
        if (dialog.title == "Quorvanta 5.0 Setup") {
          // Pages and questions share one title, so both buttons are pressed and the one that fits
          // takes effect.
          press(dialog.window, next);
          press(dialog.window, okButton);  // a question: the suite becomes the default browser
        }
        if (dialog.title == "Quorvanta 5.0") press(dialog.window, secondButton);
      }
      Sleep(700);  // pages can't be turned faster
      return !setup.runs();
    });
    std::string open;
    for (const Dialog& dialog : openDialogs()) open += "\n  " + dialog.title;
    ASSERT_TRUE(ended) << "open:" << open;
  }
};

TEST_F(SetupTest, BringsTheSuiteAndTakesItAwayButForTheMail) {
  Install();
  for (const char* file : {"browser.exe", "dialhub.exe", "SETUP.CFG", "media\\copy.swf"})
    EXPECT_TRUE(FileExists(installed(file))) << file;
  EXPECT_TRUE(FileExists("C:\\WINDOWS\\bootfix.exe"));
  EXPECT_STREQ(registryText(basekit::versionKey, "InstallDir"), folder);
  EXPECT_THAT(registryText("SOFTWARE\\Classes\\CLSID\\{545BF480-5A12-11D3-A51A-00105AC69471}"
                           "\\LocalServer32",
                           "")
                  .GetString(),
              HasSubstr(folder));
  EXPECT_THAT(registryText("SOFTWARE\\Quorvanta Network\\5.0\\Browser\\Component\\"
                           "{F1678322-E792-11D2-8596-0050041B9D8E}",
                           "Component")
                  .GetString(),
              HasSubstr(folder));
  EXPECT_TRUE(CSetupData::IsComponentInstalled("Quorvanta5"));
  EXPECT_TRUE(IsQ5browserDefault());
  // The toolbar starts in its own time, hence the wait. It has to run before the removal, where
  // one of the answers closes it.
  EXPECT_TRUE(waitFor([] { return basekit::isHeld("Q50_Toolbar_Mutex"); }));

  CreateDirectoryPath(installed("joe@quorvanta.example\\Mail"));
  write(installed("joe@quorvanta.example\\Mail\\inbox"), "Dear Joe");
  {
    // The remover works from the installed copy of the script, not from the one on the medium. Its
    // questions all carry the same title, so only the order of the answers tells them apart.
    const Program remover(installed("remover.exe"), CString("/U") + folder + "\\SETUP.CFG");
    answer(uninstallTitle, IDYES);  // are you sure
    answer(uninstallTitle, IDOK);   // close the toolbar
    answer(uninstallTitle, IDYES);  // keep the profiles
    answer(uninstallTitle, IDOK);   // restart
    ASSERT_TRUE(remover.ends());
  }
  EXPECT_TRUE(platform::restartRequest().requested);
  // Plays the restart that the remover asked for. A command with /U has to run there, so folder
  // and registry are checked only afterwards.
  const platform::NextStart start = platform::nextStart();
  EXPECT_THAT(start.started, testing::Contains(HasSubstr("/U")));
  EXPECT_EQ(read(installed("joe@quorvanta.example\\Mail\\inbox")), "Dear Joe");
  std::string left;
  // The iterator's order is unspecified, which doesn't matter while just one entry may be left.
  for (const auto& entry : std::filesystem::directory_iterator(platform::hostPath(folder)))
    left += entry.path().filename().string() + " ";
  EXPECT_EQ(left, "joe@quorvanta.example ");
  CRegistry registry;
  EXPECT_FALSE(basekit::openKey(registry, HKEY_LOCAL_MACHINE, basekit::suiteKey));
  EXPECT_FALSE(
      basekit::openKey(registry, HKEY_LOCAL_MACHINE, CString(uninstallKey) + "\\Quorvanta 5.0"));
  EXPECT_FALSE(basekit::openKey(registry, HKEY_CLASSES_ROOT, "dialhub.OHConnect"));
}

TEST_F(SetupTest, RepairsADamagedInstallation) {
  Install();
  write(installed("postview.dll"), "damaged");
  CreateDirectoryPath(installed("joe@quorvanta.example"));
  write(installed("joe@quorvanta.example\\inbox"), "Dear Joe");
  std::string script = read("D:\\ACCESS\\SETUP.CFG");
  // Puts back one of the steps that LeaveAccountOut() took away. Both insertions throw if their
  // mark is missing, because find() then gives npos, so a changed medium can't pass unnoticed.
  script.insert(script.find("\nNetConfig"), "\nMain");
  script.insert(script.find("ReqSpace"), "LaunchBrowser=0\n");
  write("D:\\ACCESS\\SETUP.CFG", script);
  const Program setup("D:\\ACCESS\\_Setup.exe", "/SD:\\ /M0");
  EXPECT_TRUE(waitFor([&] {
    for (const Dialog& dialog : openDialogs()) press(dialog.window, okButton);
    Sleep(700);
    return !setup.runs();
  }));
  // The damaged file has 7 bytes, so equal sizes show that the medium's file has replaced it.
  EXPECT_EQ(read(installed("postview.dll")).size(), read("D:\\ACCESS\\postview.dll").size());
  EXPECT_EQ(read(installed("joe@quorvanta.example\\inbox")), "Dear Joe");
  EXPECT_TRUE(CSetupData::IsComponentInstalled("Quorvanta5"));
}

TEST_F(SetupTest, GivenUpOnAnEmptyComputerLeavesNothing) {
  const Program setup("D:\\ACCESS\\_Setup.exe", "/SD:\\ /M0");
  answer("Quorvanta 5.0", okButton);
  int round = 0;
  const bool ended = waitFor([&] {
    // Cancel and the confirmation take turns: round 0 presses Cancel, round 1 the second button of
    // the question, round 2 Cancel again. The pause below gives the question time to appear.
    const bool isSure = round++ % 2 != 0;  // the wizard asks
    for (const Dialog& dialog : openDialogs())
      press(dialog.window, isSure ? secondButton : int{IDCANCEL});
    Sleep(700);
    return !setup.runs();
  });
  EXPECT_TRUE(ended);
  CRegistry registry;
  EXPECT_FALSE(basekit::openKey(registry, HKEY_LOCAL_MACHINE, basekit::versionKey));
  EXPECT_FALSE(PathExists(folder));
}

TEST_F(SetupTest, EndsWithoutAWordForAnUnknownSwitch) {
  const Program setup("D:\\ACCESS\\_Setup.exe", "/Q");
  EXPECT_TRUE(setup.ends());
  EXPECT_TRUE(openDialogs().empty());
}

}  // namespace
