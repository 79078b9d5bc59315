#include "suite/setup/broadbandsetup/broadbandsetup.h"

#include "platform/shell/shell.h"
#include "suite/basekit/basekit.h"
#include "suite/setup/broadbandsetup/adapter_registration.h"
#include "suite/setup/broadbandsetup/pppoe_driver.h"
#include "suite/setup/broadbandsetup/resource.h"
#include "suite/setup/stagerun/stagerun.h"
#include "suite/skinframe/skinframe.h"

namespace {

int ask(HWND parent, const char* text, UINT type) {
  CString title;
  return ::EMessageBox(parent ? CWnd::FromHandle(parent) : nullptr, text,
                       GetApplicationTitle(title, nullptr), type);
}

bool bringsDialUpNetworking() { return IsWin98() || WindowsNT(); }

// Asks for the CD until it has the file. Empty when the user gives up.
CString findOnDisk(HWND parent, const char* folder, const char* name) {
  const CString path = pathJoin(pathJoin(CSetupData().GetSourceDir(), folder), name);
  while (!FileExists(path)) {
    if (ask(parent,
            "The high speed installation files could not be found, please insert the Quorvanta 5.0 "
            "Setup CD and press OK.",
            MB_OKCANCEL | MB_ICONEXCLAMATION) != IDOK)
      return {};
  }
  return path;
}

CString findInstallationFile(HWND parent, const char* folder, const char* name) {
  char module[MAX_PATH] = "";
  GetModuleFileName(platform::thisModule(), module, MAX_PATH);
  CString ownFolder = module;
  PathCutFileName(ownFolder);
  CString parentFolder = ownFolder;
  PathCutFileName(parentFolder);
  for (const CString& path : {pathJoin(GetInstallDir(), name), pathJoin(ownFolder, name),
                              pathJoin(pathJoin(parentFolder, folder), name)})
    if (FileExists(path)) return path;
  return findOnDisk(parent, folder, name);
}

bool runScript(HWND parent, const CString& script) {
  if (script.IsEmpty()) return false;
  const int result = Install(parent, script, 0, nullptr);
  return result >= 0 && result != 2;
}

bool installDriver(HWND parent, PppoeDriver& driver) {
  if (driver.IsCurrent()) return true;
  const CString script = findInstallationFile(parent, "HSCONFIG", "BROADBANDSETUP.CFG");
  return !script.IsEmpty() && !findOnDisk(parent, "HSCONFIG", "setup.exe").IsEmpty() &&
         runScript(parent, script);
}

bool hasNetworkCardOrTells(HWND parent, PppoeDriver& driver) {
  if (driver.HasNetworkCard()) return true;
  ask(parent, CString(MAKEINTRESOURCE(IDS_NO_NETWORK_CARD)), MB_ICONEXCLAMATION);
  return false;
}

bool userWantsDialUpNetworking(HWND parent) {
  CString text;
  AfxFormatString1(text, IDS_MISSING_COMPONENTS, CString(MAKEINTRESOURCE(IDS_DUN13)));
  return ask(parent, text, MB_YESNO | MB_ICONQUESTION) == IDYES;
}

// Dial-Up Networking 1.3 needs two restarts on Windows 95, after each of which the suite goes on.
bool isRestartUnderWay() {
  CBootManager manager;
  if (manager.GetNumberOfReboots() == 2 && manager.IsSameBoot(5)) {
    manager.Cleanup();
    return false;
  }
  if (manager.IsIntermediateReboot()) {
    ResetAutoRun("RnaReboot");
    manager.DecrementRebootNumber();
    manager.SetRebootTime("RebootTime");
    SetAutoRun(nullptr, pathJoin(CSetupData().GetSourceDir(), "Access\\_SETUP.EXE"), nullptr);
    return true;
  }
  if (manager.GetNumberOfReboots() == 1 && manager.IsSameBoot(5)) {
    manager.DecrementRebootNumber();
    return true;
  }
  manager.Cleanup();
  return false;
}

bool startDialUpNetworkingSetup(HWND parent) {
  if (bringsDialUpNetworking()) return true;
  const CString program = findInstallationFile(parent, "Config", "MSDUN13.EXE");
  if (program.IsEmpty()) return false;
  removeAdapterRegistration("AOL Adapter", "*AOL1095");
  CBootManager manager;
  manager.SetNumberOfReboots(2);
  manager.SetRebootTime("RebootTime");
  const bool settingUp = CSetupData().GetMajorStatus() != 0;
  const CString next = pathJoin(GetInstallDir(), settingUp ? "_SETUP.EXE" : "Quorvanta.EXE");
  if (!SetRunOnce("\"" + next + "\"")) return false;  // nobody would finish it
  const HINSTANCE started = ShellExecute(parent, "open", program, "/Q", nullptr, SW_SHOWNORMAL);
  return started.number() > 32;
}

}  // namespace

int InstallHighSpeedAccessComponents(HWND parent, BOOL install) {
  PppoeDriver driver;
  if (!driver.Initialize()) return accessFailed;
  if (!install) {
    if (!hasNetworkCardOrTells(parent, driver)) return accessFailed;
    if (bringsDialUpNetworking()) return accessNotApplicable;
    if (isRestartUnderWay()) return accessRestarting;
  }
  if ((bringsDialUpNetworking() && install) || driver.HasDialUpNetworking()) {
    if (!installDriver(parent, driver)) return accessFailed;
    CleanUpTemps();
    return accessInstalled;
  }
  if (install) return startDialUpNetworkingSetup(parent) ? accessRestarting : accessFailed;
  return userWantsDialUpNetworking(parent) ? accessNotApplicable : accessFailed;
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
  if (bringsDialUpNetworking()) return accessNotApplicable;
  if (isRestartUnderWay()) return accessRestarting;
  if (driver.HasDialUpNetworking()) return accessInstalled;
  if (!userWantsDialUpNetworking(parent)) return accessFailed;
  return startDialUpNetworkingSetup(parent) ? accessRestarting : accessFailed;
}

int InstallPPPOEDriver(HWND parent) {
  PppoeDriver driver;
  if (!driver.Initialize() || !hasNetworkCardOrTells(parent, driver)) return accessFailed;
  return installDriver(parent, driver) ? accessNeedsRestart : accessFailed;
}

BOOL IsHSDriverInstalled() { return PppoeDriver().IsCurrent(); }

BOOL IsLANCardInstalled(HWND) {
  PppoeDriver driver;
  return driver.Initialize() && driver.HasNetworkCard();
}

BOOL RemovePreviousHSDriver(HWND parent) {
  PppoeDriver driver;
  if (!driver.Initialize() || !driver.IsOlder()) return FALSE;
  const CString script = findInstallationFile(parent, "HSCONFIG", "QHSNUKE.CFG");
  return !script.IsEmpty() && !findOnDisk(parent, "HSCONFIG\\NUKEPOET", "NukePoet.exe").IsEmpty() &&
         runScript(parent, script);
}

BOOL IsPreviousHSDriverInstalled() { return PppoeDriver().IsOlder(); }

int InstallRicochetDrivers(HWND parent) {
  return runScript(parent, findInstallationFile(parent, "RICOCHET", "RICOCHET.CFG"))
             ? accessInstalled
             : accessFailed;
}
