// Puts the installation medium that was built beside this program into drive D:, and brings the
// suite that is installed up to date with it, as setup does but without a question. Prints the
// folder with the installed programs as the host sees it, nothing when there are none.
//   insert
//   insert install
//   insert find
// The second form brings the suite also to a computer that doesn't have it, for measurements. The
// third one changes nothing, and finds the programs also while setup repairs them.
#include <cstdio>

#include "platform/kernel/files/files.h"
#include "platform/kernel/processes/processes.h"
#include "suite/basekit/basekit.h"
#include "suite/basekit/programs/other_programs.h"
#include "suite/basekit/suite_version.h"
#include "suite/installdata/installdata.h"
#include "suite/setup/stagerun/stagerun.h"

namespace {

constexpr char script[] = "D:\\ACCESS\\SETUP.CFG";

bool insertMedium() {
  platform::Drive drive;
  drive.type = DRIVE_CDROM;
  drive.hostFolder =
      std::filesystem::read_symlink("/proc/self/exe").parent_path().parent_path() / "medium";
  drive.label = "Quorvanta 5.0";
  drive.writeProtected = true;
  // A disk that is full keeps what was in the drive before.
  std::error_code error;
  const bool isInDrive =
      platform::defineDrive(drive) ||
      std::filesystem::equivalent(platform::hostPath("D:\\"), drive.hostFolder, error);
  return isInDrive && FileExists(script);
}

// Of builds that have the same version, the later one is newer: the script is as old as the medium
// or as the update's release, and its copy stays so.
bool isCurrent(const CString& folder) {
  if (const int difference = compareVersions(GetInstalledProductString(), suiteVersion))
    return difference > 0;
  CFileStatus built, installed;
  return CFile::GetStatus(script, built) && CFile::GetStatus(folder + "\\SETUP.CFG", installed) &&
         built.m_mtime <= installed.m_mtime;
}

// Files in use would have to wait for a restart.
bool isInUse() {
  return IsBrambleRunning() || IsProfileManagerRunning() || basekit::isHeld("Q50_Toolbar_Mutex") ||
         basekit::isHeld("Q50_ConnMngr_Mutex");
}

// What a person chooses in setup.
void chooseFolder(CSetupCfg& configuration) {
  CSetupData& setup = *configuration.GetSetupData();
  setup.SetInstallDir(configuration.GetDefaultInstallDir());
  setup.SetUserDir(configuration.GetDefaultInstallDir());
}

bool install() {
  constexpr int quietly = installKeepsNewer | installWithoutProgress | installQuiet;
  return Install(HWND(), script, quietly, nullptr) == 0;
}

void print(const CString& folder) {
  std::printf("%s\n", platform::hostPath(folder.GetString()).c_str());
}

}  // namespace

int WINAPI WinMain(HINSTANCE, HINSTANCE, LPSTR command, int) {
  if (CString(command) == "find") {
    const CString folder = GetInstallDir();
    if (!folder.IsEmpty() && FileExists(folder + "\\Quorvanta.exe")) print(folder);
    return 0;
  }
  if (!insertMedium()) {
    std::fprintf(stderr, "quorvanta: there is no installation medium beside this program\n");
    return 1;
  }
  CSetupCfg configuration;
  configuration.SetFile(script);
  configuration.GetSetupData()->SetSourceDir("D:\\");
  const char* const name = configuration.GetUniqueName();
  const bool mustInstall = CString(command) == "install";
  if (!CSetupData::IsComponentInstalled(name)) {
    if (!mustInstall) return 0;
    chooseFolder(configuration);
  }
  const CString folder = GetInstallDir();
  // Without room for what is new, the suite stays as it was.
  if (!isCurrent(folder) && !isInUse() && !install() && mustInstall) return 1;
  CSetupData().SetComponentInstalled(name, TRUE);
  print(folder);
  return 0;
}
