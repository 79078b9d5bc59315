// A computer with the suite's medium in drive D:, and the person who sets the suite up there.
#pragma once

#include "platform/kernel/files/files.h"
#include "suite/basekit/programs/other_programs.h"
#include "suite/installdata/installdata.h"
#include "suite/skinframe/resource.h"
#include "tests/suite/setup/power.h"

namespace setup_test {

inline constexpr int nextButton = 20, cancelButton = IDCANCEL;
// Of the suite's own message boxes.
inline constexpr int firstAnswer = IDC_MESSAGE_BUTTON, secondAnswer = IDC_MESSAGE_BUTTON + 1;

class SetupTest : public testing::Test {
 protected:
  SetupTest() {
    platform::Drive drive;
    drive.type = DRIVE_CDROM;
    drive.writeProtected = true;
    platform::defineDrive(drive);
    std::filesystem::copy(MEDIUM, platform::hostPath("D:\\"),
                          std::filesystem::copy_options::recursive);
    script_ = read("D:\\ACCESS\\SETUP.CFG");
    WriteScript();
  }
  ~SetupTest() override { cutPower(); }

  // Without the account, which has its own tests. The main menu is where a repair begins.
  void WriteScript(bool hasMenu = false, const std::string& values = "") const {
    std::string script = script_;
    for (const std::string step : {"\nRegistration", "\nSoftware", "\nTutor", "\nMain"}) {
      if (hasMenu && step == "\nMain") continue;
      const std::size_t at = script.find(step, script.find("[InstallOrder]"));
      if (at < script.find("[PM_AddOrder]")) script.erase(at, step.size());
    }
    script.insert(script.find("ReqSpace"), "LaunchBrowser=0\n" + values);
    write("D:\\ACCESS\\SETUP.CFG", script);
  }

  static void AddLine(const std::string& section, const std::string& line) {
    std::string script = read("D:\\ACCESS\\SETUP.CFG");
    const std::size_t start = script.find(section + "\n");
    ASSERT_NE(start, script.npos) << section;
    script.insert(start + section.size() + 1, line + "\n");
    write("D:\\ACCESS\\SETUP.CFG", script);
  }

  static CString SetupProgram() { return "D:\\ACCESS\\_Setup.exe"; }
  static constexpr char setupArguments[] = "/SD:\\ /M0";

  // Presses these buttons wherever they are, until the program has ended or the time is up.
  static bool Press(const Program& program, const std::vector<int>& buttons,
                    std::chrono::milliseconds longest = std::chrono::milliseconds(patience)) {
    constexpr DWORD pause = 700;  // pages can't be turned faster
    DWORD last = GetTickCount() - pause;
    return waitFor(
        [&] {
          if (GetTickCount() - last < pause) return !program.runs();
          last = GetTickCount();
          for (const Dialog& dialog : openDialogs())
            for (const int button : buttons) press(dialog.window, button);
          return !program.runs();
        },
        longest);
  }

  // Agrees to everything.
  static void Install() {
    const Program setup(SetupProgram(), setupArguments);
    ASSERT_TRUE(Press(setup, {nextButton, firstAnswer})) << "open:" << titlesOf(openDialogs());
  }
  // Who is still starting can't answer setup's request to end.
  static bool EveryoneAnswers() {
    bool all = basekit::isHeld("Q50_Toolbar_Mutex");
    EnumWindows(
        [](HWND window, LPARAM result) -> BOOL {
          DWORD_PTR answer = 0;
          if (!SendMessageTimeout(window, WM_NULL, 0, 0, 0, 1000, &answer))
            *reinterpret_cast<bool*>(result) = false;
          return TRUE;
        },
        reinterpret_cast<LPARAM>(&all));
    return all;
  }
  // The suite is installed and runs, and setup offers to install it again.
  void Repair() const {
    WriteScript(true);
    Install();
  }
  static void GiveUp() {
    const Program setup(SetupProgram(), setupArguments);
    EXPECT_TRUE(Press(setup, {firstAnswer}, std::chrono::seconds(2)) ||
                Press(setup, {cancelButton, secondAnswer}))
        << "open:" << titlesOf(openDialogs());
  }
  // Keeps the profiles.
  static void Remove() {
    const Program remover(installed("remover.exe"), CString("/U") + installed("SETUP.CFG"));
    ASSERT_TRUE(Press(remover, {IDYES, IDOK})) << "open:" << titlesOf(openDialogs());
  }

  // What isn't as on the medium; empty for a whole suite.
  static std::string Damage() {
    std::string names;
    const std::string medium = platform::hostPath("D:\\ACCESS");
    for (const auto& entry : std::filesystem::directory_iterator(medium)) {
      const std::string name = entry.path().filename();
      if (!entry.is_regular_file() || name == "_Setup.exe" || name == "IAPPS.CFG") continue;
      const CString place = name == "bootfix.exe" ? "C:\\WINDOWS\\bootfix.exe" : installed(name);
      if (read(place) != read(("D:\\ACCESS\\" + name).c_str())) names += name + " ";
    }
    if (!CSetupData::IsComponentInstalled("Quorvanta5")) names += "(not installed) ";
    if (registryText("SOFTWARE\\Classes\\CLSID\\{545BF480-5A12-11D3-A51A-00105AC69471}"
                     "\\LocalServer32",
                     "")
            .Find(folder) < 0)
      names += "(not registered) ";
    return names;
  }
  // What is left of the suite, and the user's own files; empty when there is nothing.
  static std::string Remains() {
    std::set<std::string> files;
    if (PathExists(folder))
      for (const auto& entry :
           std::filesystem::directory_iterator(platform::hostPath(folder.GetString())))
        files.insert(entry.path().filename());
    std::string names;
    for (const std::string& file : files) names += file + " ";
    CRegistry registry;
    for (const auto& [root, key] : {std::pair(HKEY_LOCAL_MACHINE, CString(basekit::versionKey)),
                                    {HKEY_LOCAL_MACHINE, CString(uninstallKey) + "\\Quorvanta 5.0"},
                                    {HKEY_CLASSES_ROOT, CString("dialhub.OHConnect")}})
      if (basekit::openKey(registry, root, key)) names += key.GetString() + std::string(" ");
    return names;
  }

 private:
  std::string script_;
};

}  // namespace setup_test
