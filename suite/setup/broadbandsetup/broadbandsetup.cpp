#include "suite/setup/broadbandsetup/broadbandsetup.h"

#include "platform/shell/shell.h"
#include "suite/basekit/basekit.h"
#include "suite/setup/broadbandsetup/adapter_registration.h"
#include "suite/setup/broadbandsetup/pppoe_driver.h"
#include "suite/setup/broadbandsetup/resource.h"
#include "suite/setup/stagerun/stagerun.h"
#include "suite/skinframe/skinframe.h"

namespace {

int Ask(HWND parent, const char* text, UINT type) {
  CString title;
  return ::EMessageBox(parent ? CWnd::FromHandle(parent) : nullptr, text,
                       GetApplicationTitle(title, nullptr), type);
}

bool BringsDialUpNetworking() { return IsWin98() || WindowsNT(); }

// Asks for the CD until it has the file. Empty when the user gives up.
CString FindOnDisk(HWND parent, const char* folder, const char* name) {
  const CString path = PathJoin(PathJoin(CSetupData().GetSourceDir(), folder), name);
  while (!FileExists(path)) {
    if (Ask(parent,
            "The high speed installation files could not be found, please insert the Quorvanta 5.0 "
            "Setup CD and press OK.",
            MB_OKCANCEL | MB_ICONEXCLAMATION) != IDOK)
      return {};
  }
  return path;
}

CString FindInstallationFile(HWND parent, const char* folder, const char* name) {
  char module[MAX_PATH] = "";
  GetModuleFileName(platform::thisModule(), module, MAX_PATH);
  CString ownFolder = module;
  PathCutFileName(ownFolder);
  CString parentFolder = ownFolder;
  PathCutFileName(parentFolder);
  for (const CString& path : {PathJoin(GetInstallDir(), name), PathJoin(ownFolder, name),
                              PathJoin(PathJoin(parentFolder, folder), name)})
    if (FileExists(path)) return path;
  return FindOnDisk(parent, folder, name);
}

bool RunScript(HWND parent, const CString& script) {
  if (script.IsEmpty()) return false;
  const int result = Install(parent, script, 0, nullptr);
  return result >= 0 && result != 2;
}

bool InstallDriver(HWND parent, PppoeDriver& driver) {
  if (driver.IsCurrent()) return true;
  const CString script = FindInstallationFile(parent, "HSCONFIG", "BROADBANDSETUP.CFG");
  return !script.IsEmpty() && !FindOnDisk(parent, "HSCONFIG", "setup.exe").IsEmpty() &&
         RunScript(parent, script);
}

bool HasNetworkCardOrTells(HWND parent, PppoeDriver& driver) {
  if (driver.HasNetworkCard()) return true;
  Ask(parent, CString(MAKEINTRESOURCE(IDS_NO_NETWORK_CARD)), MB_ICONEXCLAMATION);
  return false;
}

bool UserWantsDialUpNetworking(HWND parent) {
  CString text;
  AfxFormatString1(text, IDS_MISSING_COMPONENTS, CString(MAKEINTRESOURCE(IDS_DUN13)));
  return Ask(parent, text, MB_YESNO | MB_ICONQUESTION) == IDYES;
}

// Dial-Up Networking 1.3 needs two restarts on Windows 95, after each of which the suite goes on.
bool IsRestartUnderWay() {
  CBootManager manager;
  if (manager.GetNumberOfReboots() == 2 && manager.IsSameBoot(5)) {
    manager.Cleanup();
    return false;
  }
  if (manager.IsIntermediateReboot()) {
    ResetAutoRun("RnaReboot");
    manager.DecrementRebootNumber();
    manager.SetRebootTime("RebootTime");
    SetAutoRun(nullptr, PathJoin(CSetupData().GetSourceDir(), "Access\\_SETUP.EXE"), nullptr);
    return true;
  }
  if (manager.GetNumberOfReboots() == 1 && manager.IsSameBoot(5)) {
    manager.DecrementRebootNumber();
    return true;
  }
  manager.Cleanup();
  return false;
}

bool StartDialUpNetworkingSetup(HWND parent) {
  if (BringsDialUpNetworking()) return true;
  const CString program = FindInstallationFile(parent, "Config", "MSDUN13.EXE");
  if (program.IsEmpty()) return false;
  RemoveAdapterRegistration("AOL Adapter", "*AOL1095");
  CBootManager manager;
  manager.SetNumberOfReboots(2);
  manager.SetRebootTime("RebootTime");
  const bool settingUp = CSetupData().GetMajorStatus() != 0;
  const CString next = PathJoin(GetInstallDir(), settingUp ? "_SETUP.EXE" : "Quorvanta.EXE");
  SetRunOnce("\"" + next + "\"");
  const HINSTANCE started = ShellExecute(parent, "open", program, "/Q", nullptr, SW_SHOWNORMAL);
  return started.number() > 32;
}

}  // namespace

int InstallHighSpeedAccessComponents(HWND parent, BOOL install) {
  PppoeDriver driver;
  if (!driver.Initialize()) return accessFailed;
  if (!install) {
    if (!HasNetworkCardOrTells(parent, driver)) return accessFailed;
    if (BringsDialUpNetworking()) return accessNotApplicable;
    if (IsRestartUnderWay()) return accessRestarting;
  }
  if ((BringsDialUpNetworking() && install) || driver.HasDialUpNetworking()) {
    if (!InstallDriver(parent, driver)) return accessFailed;
    CleanUpTemps();
    return accessInstalled;
  }
  if (install) return StartDialUpNetworkingSetup(parent) ? accessRestarting : accessFailed;
  return UserWantsDialUpNetworking(parent) ? accessNotApplicable : accessFailed;
}

BOOL IsDUNInstalled(HWND) {
  PppoeDriver driver;
  return driver.Initialize() && driver.HasDialUpNetworking();
}

BOOL UnInstallHighSpeedAccessComponents() {
  PppoeDriver driver;
  return driver.Initialize() && driver.Uninstall();
}

BOOL HighSpeedAccessComponentsInstalled(HWND) {
  PppoeDriver driver;
  return driver.Initialize() && driver.HasNetworkCard() && driver.HasDialUpNetworking() &&
         driver.IsCurrent();
}

int InstallDUN(HWND parent) {
  PppoeDriver driver;
  if (!driver.Initialize()) return accessFailed;
  if (BringsDialUpNetworking()) return accessNotApplicable;
  if (IsRestartUnderWay()) return accessRestarting;
  if (driver.HasDialUpNetworking()) return accessInstalled;
  if (!UserWantsDialUpNetworking(parent)) return accessFailed;
  return StartDialUpNetworkingSetup(parent) ? accessRestarting : accessFailed;
}

int InstallPPPOEDriver(HWND parent) {
  PppoeDriver driver;
  if (!driver.Initialize() || !HasNetworkCardOrTells(parent, driver)) return accessFailed;
  return InstallDriver(parent, driver) ? accessNeedsRestart : accessFailed;
}

BOOL IsHSDriverInstalled() { return PppoeDriver().IsCurrent(); }

BOOL IsLANCardInstalled(HWND) {
  PppoeDriver driver;
  return driver.Initialize() && driver.HasNetworkCard();
}

BOOL RemovePreviousHSDriver(HWND parent) {
  PppoeDriver driver;
  if (!driver.Initialize() || !driver.IsOlder()) return FALSE;
  const CString script = FindInstallationFile(parent, "HSCONFIG", "QHSNUKE.CFG");
  return !script.IsEmpty() && !FindOnDisk(parent, "HSCONFIG\\NUKEPOET", "NukePoet.exe").IsEmpty() &&
         RunScript(parent, script);
}

BOOL IsPreviousHSDriverInstalled() { return PppoeDriver().IsOlder(); }

int InstallRicochetDrivers(HWND parent) {
  return RunScript(parent, FindInstallationFile(parent, "RICOCHET", "RICOCHET.CFG"))
             ? accessInstalled
             : accessFailed;
}
