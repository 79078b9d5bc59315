/*
 * Brings parts of Windows up to date in three separate jobs: the packages that the configuration
 * names, the Flash control, and Winsock on Windows 95. The packages run in order until one fails,
 * restarts the computer or says that it is the last. CSetupData's reboot flag links the steps:
 * installing a package may leave it raised, and the code here then lowers it or offers a restart.
 */
#include "suite/setup/_setup/system_updates.h"

#include "suite/basekit/basekit.h"
#include "suite/basekit/files/folders.h"
#include "suite/basekit/registry/stored_value.h"
#include "suite/basekit/suite_version.h"
#include "suite/setup/_setup/registration_wizard.h"
#include "suite/setup/_setup/resource.h"
#include "suite/setup/stagerun/stagerun.h"
#include "suite/skinframe/skinframe.h"

// ---- Packages ----------------------------------------------------------------------------------

PreinstalledCapsules::Result PreinstalledCapsules::Install() {
  CStringArray names;
  // Blank names and files that the medium lacks are passed over without an error.
  StringToStringArray(m_configuration.GetPreinstallCapsules(), names, ',');
  const CString medium = m_configuration.GetSetupData()->GetSourceDir();
  for (int i = 0; i < names.GetSize(); ++i) {
    CString name = names[i];
    if (name.Trim().IsEmpty()) continue;
    // Lower case lets the search for "msie" below match however the script spells the name.
    const CString path = pathJoin(medium, name).MakeLower();
    if (!FileExists(path)) continue;
    bool isLast = false;
    const Result result = Install(path, isLast);
    // A last package ends the loop too, but still reports goesOn, so the caller carries on as
    // after a full run.
    if (result != goesOn || isLast) return result;
  }
  return goesOn;
}

PreinstalledCapsules::Result PreinstalledCapsules::Install(const CString& path, bool& isLast) {
  constexpr int mode = installWithoutProgress | installKeepsNewer | installInteractive;
  enum Answer { cancelled = 2, last = 3 };
  CSetupCfg capsule;
  capsule.SetFile(path);
  const bool isExplorer = path.Find("msie") >= 0;
  const bool hasExplorer = ::IsComponentInstalled(componentInternetExplorer5) != 0;
  const bool hasMail = ::IsComponentInstalled(componentOutlookExpress5) != 0;
  CCfgVersionInfo version;
  capsule.GetCfgVersionInfo(version);
  // Holds only for the Explorer package, when the mail component is there and the installed
  // version is the capsule's or newer.
  const bool isCurrent =
      isExplorer && hasMail && version.GetVersionAlreadyInstalled() >= version.GetCapsuleVersion();
  if (isExplorer && !isCurrent && !HasRoom(capsule)) return failed;
  // Other packages are installed each time; the Explorer package is left out once both of its
  // components are found.
  if (!isExplorer || !hasExplorer || !hasMail) {
    const int answer = ::Install(HWND(), path, mode, nullptr);
    if (answer == cancelled) return failed;
    isLast = answer == last;
    // Leaves before the reboot flag is looked at, so a flag raised by this package stays for later
    // code.
    if (isLast) return goesOn;
  }
  if (CSetupData::GetRebootFlag() < 2) return goesOn;
  // No restart for a current Explorer, nor for one that was there without mail. The flag goes down
  // to 0 or 1, both below the 2 from which a restart is offered.
  if (isCurrent || (isExplorer && hasExplorer && !hasMail)) {
    CSetupData::SetRebootFlag(isCurrent ? 0 : 1);
    return goesOn;
  }
  return Restart() ? restarts : goesOn;
}

bool PreinstalledCapsules::HasRoom(CSetupCfg& capsule) const {
  constexpr LONGLONG thousand = 1000;
  const CString explorer = basekit::readText(
      HKEY_LOCAL_MACHINE, CString(basekit::appPathsKey) + "\\IEXPLORE.EXE", "Path");
  // Measures the drive where Explorer is registered, or C when the registry has no path.
  const char drive = explorer.IsEmpty() ? 'C' : explorer[0];
  LONGLONG free = 0;
  GetDiskSpace(static_cast<unsigned char>(drive), nullptr, &free);
  // Counts in thousands of bytes and caps the number before it becomes an int: 3,000,000,000,000
  // bytes would be 3,000,000,000, which is over 2,147,483,647.
  const int available = static_cast<int>(std::min<LONGLONG>(free / thousand, INT32_MAX));
  if (available > capsule.GetReqSpace()) return true;
  const CString caption(MAKEINTRESOURCE(IDS_CAPTION));
  CString text;
  text.Format(IDS_EXPLORER_SPACE, caption, drive, drive, available, drive, capsule.GetReqSpace());
  EMessageBox(m_pOwner, text, caption, MB_ICONWARNING);
  return false;
}

bool PreinstalledCapsules::Restart() const {
  CSetupData& setup = *m_configuration.GetSetupData();
  CString title;
  GetApplicationTitle(title, m_configuration.GetFile());
  // When the user declines, nothing has been written yet and the caller goes on with the next
  // package.
  if (!RestartMessage(m_pOwner, title, "Quorvanta 5.0", CSetupData::GetRebootFlag() == 2))
    return false;
  CBootManager().SetWindowsSourcePath(pathJoin(setup.GetSourceDir(), "Config"),
                                      setup.GetInstallDir());
  CSetupData::SetRebootFlag(0);
  char program[MAX_PATH] = "";
  GetModuleFileName(nullptr, program, sizeof program);
  // This program is to start again after the restart. All that the next run relies on must be
  // written before Windows is told to exit.
  SetAutoRun(nullptr, program, "/C");
  RegistrationWizard().ReconfigurePreviousGeneration();
  setup.SetPreinstallRebootFlag(TRUE);
  return QVAExitWindowsEx(EWX_REBOOT) != FALSE;
}

// ---- Flash -------------------------------------------------------------------------------------

void updateFlashControl(const CString& setupFolder) {
  constexpr int lastOldVersion = 4;
  constexpr char controlKey[] =
      "Software\\CLASSES\\CLSID\\{D27CDB6E-AE6D-11cf-96B8-444553540000}\\InprocServer32";
  const CString script = pathJoin(setupFolder, "SWFLASH.CFG");
  CString version;
  FileGetVersion(basekit::readText(HKEY_LOCAL_MACHINE, controlKey, ""), version);
  // Only the leading number counts: "4.0.28" gives 4 and is replaced, "5.0" is kept. An empty
  // version gives 0, so a missing control is installed.
  if (std::atoi(version) > lastOldVersion || !FileExists(script)) return;
  char system[MAX_PATH] = "";
  GetSystemDirectory(system, sizeof system);
  for (const CString& file : {pathJoin(basekit::windowsFolder(), "INF\\swflash.inf"),
                              pathJoin(system, "Macromed\\Flash\\swflash.ocx")}) {
    if (!FileExists(file)) continue;
    // DeleteFile refuses read-only files.
    SetFileAttributes(file, FILE_ATTRIBUTE_NORMAL);
    DeleteFile(file);
  }
  ::Install(HWND(), script, installWithoutProgress | installKeepsNewer, nullptr);
}

// ---- Winsock -----------------------------------------------------------------------------------

static bool isWinsockOld() {
  // A nonzero value forces the update, whatever the version of the library.
  if (basekit::readNumber("", "ws2test")) return true;
  char system[MAX_PATH] = "";
  GetSystemDirectory(system, sizeof system);
  CString version;
  // A library whose version can't be read doesn't count as old.
  return FileGetVersion(pathJoin(system, "Wsock32.dll"), version) &&
         compareVersions(version, "4.10.0.1656") < 0;
}

bool updateWinsock(const CString& medium) {
  constexpr int longest = 600;
  constexpr DWORD pause = 100;
  constexpr char program[] = "W95ws2setup.exe";
  const CString path = pathJoin(pathJoin(medium, "Config"), program);
  // The program is started last, once every other condition holds; if it can't be started, no
  // restart is called for.
  if (!IsWin95() || !isWinsockOld() || !FileExists(path) || !CreateOHProcess(path)) return false;
  bool hasFailed = false;
  // Waits about a minute, 600 rounds of 100 ms. A program that still runs then gives false.
  for (int i = 0; i < longest; ++i) {
    if (!IsProcessRunning(program)) return !hasFailed;
    // Both windows are hidden and cancelled, so the user needn't answer them. The error window
    // also turns the result to false.
    for (const LPCSTR title : {"Winsock2 Setup", "Winsock2 Setup Error"}) {
      const HWND window = ::FindWindow(nullptr, title);
      if (!window) continue;
      if (!::IsIconic(window)) ::ShowWindow(window, SW_HIDE);
      ::SendMessage(window, WM_COMMAND, IDCANCEL, 0);
      if (CString(title).Right(5) == "Error") hasFailed = true;
    }
    SleepAndDispatch(pause);
  }
  return false;
}
