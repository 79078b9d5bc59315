#include "suite/setup/netsetup/network_setup.h"

#include "platform/classlib/events.h"
#include "platform/telephony/tapi.h"
#include "suite/basekit/basekit.h"
#include "suite/basekit/registry/stored_value.h"
#include "suite/connclient/connclient.h"
#include "suite/setup/broadbandsetup/broadbandsetup.h"
#include "suite/setup/netsetup/resource.h"
#include "suite/setup/netsetup/windows_components.h"
#include "suite/skinframe/skinframe.h"

static constexpr char ignoreHighSpeedValue[] = "IgnoreHighSpeed";
static constexpr char dontShowWirelessValue[] = "DontShowWireless";

static CString parent(CString folder) {
  PathCutFileName(folder);
  return folder;
}

static HINSTANCE loadHighSpeedLibrary() {
  const CString folder = CSetupData().GetRunDir();
  const HINSTANCE library =
      LoadLibrary(pathJoin(pathJoin(parent(folder), "Config"), "BROADBANDSETUP.DLL"));
  return library ? library : LoadLibrary(pathJoin(folder, "BROADBANDSETUP.DLL"));
}

HighSpeedLibrary::HighSpeedLibrary()
    : m_library(loadHighSpeedLibrary()),
      m_bComplete(
          m_library.find("InstallHighSpeedAccessComponents", InstallHighSpeedAccessComponents) &&
          m_library.find("IsDUNInstalled", IsDUNInstalled) &&
          m_library.find("HighSpeedAccessComponentsInstalled",
                         HighSpeedAccessComponentsInstalled) &&
          m_library.find("IsLANCardInstalled", IsLANCardInstalled) &&
          m_library.find("IsHSDriverInstalled", IsHSDriverInstalled) &&
          m_library.find("RemovePreviousHSDriver", RemovePreviousHSDriver) &&
          m_library.find("IsPreviousHSDriverInstalled", IsPreviousHSDriverInstalled)) {
  m_library.find("InstallDUN", InstallDUN);
  m_library.find("InstallPPPOEDriver", InstallPPPOEDriver);
  m_library.find("InstallRicochetDrivers", InstallRicochetDrivers);
}

NetworkSetup::NetworkSetup(HWND parent)
    : m_hParent(parent),
      m_pParent(parent ? CWnd::FromHandle(parent) : nullptr),
      m_source(m_pParent, m_setup) {}

int NetworkSetup::Ask(const CString& text, UINT type) const {
  CString title;
  return ::EMessageBox(m_pParent, text, GetApplicationTitle(title, nullptr), type);
}

NetworkSetup::Wanted NetworkSetup::ReadWanted() {
  CString path = pathJoin(m_setup.GetSourceDir(), "Access\\SETUP.CFG");
  if (!FileExists(path)) path = m_setup.GetSetupCfgPath();
  CSetupCfgEx script;
  script.SetFile(path);
  return {script.GetInstallDun13() != 0, script.GetInstallHighspeed() != 0,
          script.GetInstallWireless() != 0};
}

int NetworkSetup::Translate(int result) const {
  switch (result) {
    case accessInstalled:
      return networkReady;
    case accessRestarting:
      return networkRestarting;
    case accessFailed:
      return networkFailed;
    case accessNeedsRestart:
      CSetupData::SetRebootFlag(2);
      return networkNeedsRestart;
    default:
      return result;
  }
}

bool NetworkSetup::Redirect() {
  if (m_source.Redirect()) return true;
  Ask(IDS_NO_REDIRECTION, MB_ICONSTOP);
  m_source.Restore();
  return false;
}

// --- Wired access ---

static bool runsInSignOn() {
  char program[MAX_PATH] = "";
  GetModuleFileName(nullptr, program, MAX_PATH);
  CString name = program;
  PathCutPath(name);
  return name.CompareNoCase("Quorvanta.EXE") == 0;
}

int NetworkSetup::AskForDialUp(Wanted& wanted) {
  if (!basekit::readNumber(basekit::versionKey, ignoreHighSpeedValue)) {
    const int answer = ::EMessageBox(m_pParent, CString(MAKEINTRESOURCE(IDS_NO_CARD)),
                                     "LAN card not detected", MB_YESNO | MB_ICONEXCLAMATION);
    if (answer != IDYES) return networkFailed;
    basekit::noteValue(HKEY_LOCAL_MACHINE, basekit::versionKey, ignoreHighSpeedValue, DWORD{1});
  }
  wanted.dun13 = wanted.highSpeed = false;
  return networkReady;
}

int NetworkSetup::InstallComponents(bool ask) {
  Wanted wanted = ReadWanted();
  if (wanted.highSpeed && runsInSignOn() && m_highSpeed &&
      m_highSpeed.IsPreviousHSDriverInstalled())
    wanted.highSpeed = false;
  bool hasCard = false;
  if (wanted.dun13 || wanted.highSpeed) {
    if (!m_highSpeed) return networkFailed;
    hasCard = m_highSpeed.IsLANCardInstalled(m_hParent) != 0;
    if (!hasCard && AskForDialUp(wanted) != networkReady) return networkFailed;
  }

  int result = networkReady;
  if (IsWin95() && !IsWin98() && !WindowsNT() && wanted.dun13 && hasCard) {
    const bool removed = wanted.highSpeed && RemovePreviousDriver();
    result = InstallDialUpNetworking();
    if (result == networkReady && removed) result = Translate(accessNeedsRestart);
  } else {
    const bool asksForDriver = (IsWin98() || WindowsNT()) && wanted.highSpeed;
    const bool driverPresent = !asksForDriver || m_highSpeed.IsHSDriverInstalled();
    if (wanted.highSpeed) RemovePreviousDriver();
    result = InstallWindowsComponents(ask, driverPresent);
  }
  if (result != networkReady || !wanted.highSpeed || !hasCard) return result;
  const CMutex keepsAutoRunAway(TRUE, "Q50_StopAutoRun_Mutex");
  return InstallDriver();
}

CString NetworkSetup::MissingComponents(bool ask) const {
  CString list;
  if (!hasRemoteAccess()) list += CString(MAKEINTRESOURCE(IDS_REMOTE_ACCESS));
  if (!hasDialUpAdapter()) list += CString(MAKEINTRESOURCE(IDS_DIALUP_ADAPTER));
  if (!HasTcpIp()) list += CString(MAKEINTRESOURCE(IDS_TCPIP));
  if (!ask && !hasNetworkClient()) list += CString(MAKEINTRESOURCE(IDS_NETWORK_CLIENT));
  return list;
}

int NetworkSetup::InstallWindowsComponents(bool ask, bool driverPresent) {
  if (WindowsNT()) return networkReady;
  const CString missing = MissingComponents(ask);
  if (!m_highSpeed) return networkFailed;
  if (missing.IsEmpty()) return networkReady;
  if (ask) {
    CString text, title;
    AfxFormatString1(text, IDS_MISSING_COMPONENTS, missing);
    if (Ask(text, MB_YESNO | MB_ICONQUESTION) != IDYES &&
        ExitMessageBox(nullptr, GetApplicationTitle(title, nullptr)))
      return networkFailed;
  }
  if (!Redirect()) return networkFailed;
  const bool configured = RunConfigurationProgram();
  m_source.Restore();
  if (ask) ResetAutoRun();
  if (!configured) return networkFailed;
  if (m_pParent) m_pParent->SetWindowPos(&CWnd::wndTopMost, 0, 0, 0, 0, SWP_NOMOVE | SWP_NOSIZE);
  return driverPresent ? Translate(accessNeedsRestart) : networkReady;
}

int NetworkSetup::InstallDialUpNetworking() {
  if (m_highSpeed.IsDUNInstalled(m_hParent)) return networkReady;
  if (!Redirect()) return networkFailed;
  if (!HasTcpIp()) RunConfigurationProgram();
  return m_highSpeed.InstallDUN ? Translate(m_highSpeed.InstallDUN(m_hParent)) : networkFailed;
}

int NetworkSetup::InstallDriver() {
  if (m_highSpeed.IsHSDriverInstalled()) return networkReady;
  const bool needsSource = !IsWindowsMe() && !WindowsNT();
  if (needsSource && !Redirect()) return networkFailed;
  const int result = m_highSpeed.InstallPPPOEDriver ? m_highSpeed.InstallPPPOEDriver(m_hParent)
                                                    : int{accessFailed};
  if (needsSource) m_source.Restore();
  return Translate(result);
}

bool NetworkSetup::RemovePreviousDriver() {
  if (!m_highSpeed.IsPreviousHSDriverInstalled()) return false;
  const bool needsSource = !IsWindowsMe() && !WindowsNT();
  if (needsSource && !Redirect()) return false;
  const bool removed = m_highSpeed.RemovePreviousHSDriver(m_hParent) != 0;
  if (needsSource) m_source.Restore();
  return removed;
}

bool NetworkSetup::RunConfigurationProgram() {
  char module[MAX_PATH] = "";
  GetModuleFileName(platform::thisModule(), module, MAX_PATH);
  const CString ownFolder = parent(module);
  CString path;
  for (const CString& folder :
       {m_setup.GetInstallDir(), ownFolder, pathJoin(parent(ownFolder), "Config")}) {
    path = pathJoin(folder, "CONFIG.EXE");
    if (FileExists(path)) {
      if (CreateOHProcess(path, nullptr, TRUE)) return true;
      Ask("Error: Unable to execute '" + path + "'", MB_ICONSTOP);
      return false;
    }
  }
  Ask("Error: Unable to find '" + path + "'", MB_ICONSTOP);
  return false;
}

// --- The wireless modem ---

bool NetworkSetup::HasWirelessModem() const {
  constexpr BYTE dialUpDevice = 2;
  COHEnumDevData devices;
  if (!devices.Load(CLSID_AccessDevices)) return false;
  while (devices.Next()) {
    CString name = devices.GetName();
    name.MakeUpper();
    if (devices.GetType() == dialUpDevice && name.Find("RICOCHET") >= 0) return true;
  }
  return false;
}

int NetworkSetup::InstallWireless() {
  if (!ReadWanted().wireless) return networkReady;
  const CMutex keepsAutoRunAway(TRUE, "Q50_StopAutoRun_Mutex");
  const bool suiteInstalled = CSetupData::IsComponentInstalled(nullptr) != 0;
  if (suiteInstalled && basekit::readNumber(basekit::versionKey, dontShowWirelessValue) == 1)
    return networkReady;
  if (!Startdialhub(TRUE)) {
    CString text;
    text.Format(IDS_NO_MANAGER, "dialhub.exe");
    Ask(text, MB_ICONEXCLAMATION);
    return networkManagerMissing;
  }
  const CWaitCursor wait;
  for (int attempt = 0; attempt < 3; ++attempt) {
    if (attempt) Sleep(1000);
    if (HasWirelessModem()) return networkReady;
  }
  return OfferWirelessModem(suiteInstalled);
}

int NetworkSetup::OfferWirelessModem(bool suiteInstalled) {
  if (m_highSpeed.InstallRicochetDrivers) {
    const int result = Translate(m_highSpeed.InstallRicochetDrivers(m_hParent));
    if (result != networkReady) return result;
  }
  const CString text(MAKEINTRESOURCE(IDS_CONNECT_WIRELESS)), check(MAKEINTRESOURCE(IDS_DONT_SHOW));
  CString title;
  const int answer =
      ::EMessageBox(m_pParent, text, GetApplicationTitle(title, nullptr),
                    MB_OKCANCEL | MB_ICONINFORMATION, suiteInstalled ? check.GetString() : nullptr);
  if (answer & messageBoxChecked)
    basekit::noteValue(HKEY_LOCAL_MACHINE, basekit::versionKey, dontShowWirelessValue, DWORD{1});
  if ((answer & ~messageBoxChecked) != IDOK) return networkReady;

  const bool usesPanel =
      IsAnyWindows95() || Ask(IDS_SERIAL_PORT, MB_YESNO | MB_ICONQUESTION) == IDYES;
  if (usesPanel) {
    Ask(IDS_ADD_MODEM, MB_ICONINFORMATION);
    platform::showModemProperties(m_hParent);
  }
  WaitForWirelessModem(usesPanel);
  return networkReady;
}

void NetworkSetup::WaitForWirelessModem(bool panelUsed) {
  const CWaitCursor wait;
  for (int tests = 1; !HasWirelessModem(); ++tests) {
    Sleep(3000);
    if (tests % 19) continue;
    if (Ask(IDS_CHECK_MODEM, MB_OKCANCEL) != IDOK) return;
    if (panelUsed) {
      platform::showModemProperties(m_hParent);
    } else if (WindowsNT()) {
      const HWND question = FindWindow(nullptr, "Digital Signature Not Found");
      if (question) SetForegroundWindow(question);
    }
  }
}
