// The ways out of the setup program.
#include "suite/basekit/basekit.h"
#include "suite/basekit/programs/bound_library.h"
#include "suite/basekit/programs/other_programs.h"
#include "suite/basekit/registry/stored_value.h"
#include "suite/connclient/connclient.h"
#include "suite/profilestore/profilestore.h"
#include "suite/setup/_setup/app.h"
#include "suite/setup/_setup/resource.h"
#include "suite/setup/stagerun/stagerun.h"

static constexpr DWORD restartWanted = 1, restartNeeded = 2;

// ---- What a killed run left --------------------------------------------------------------------

bool C_SetupApp::IsRestartDue() const {
  const CString removal =
      basekit::readText(HKEY_LOCAL_MACHINE, basekit::windowsRunOnceKey, "OHUninstall");
  if (removal.IsEmpty()) return false;
  InitGuiData(GetCurrentTheme(), themeBesideProgram, TRUE);
  if (RestartMessage(nullptr, CString(MAKEINTRESOURCE(IDS_CAPTION)), "Quorvanta 5.0", TRUE))
    QVAExitWindowsEx(EWX_REBOOT);
  return true;
}

void C_SetupApp::EndBrokenRepair() {
  if (CSetupData().GetSetupAction() == IDS_REINSTALL_ORDER) TakeRepairBack();
}

// The new one may go to another folder, or come from another medium.
void C_SetupApp::RemoveBrokenInstallation() {
  if (State().GetMajorStatus() != 0) State().SetMajorStatus(0);
  const char* const log = m_pConfiguration->GetLogFile();
  if (!IsInstalled() && !IsSetupCfgProcessed() && log && FileExists(log)) TakeFilesAway();
}

// Its programs may run, as the log-in starts some.
void C_SetupApp::TakeFilesAway() const {
  // One that has just been started may have had no window yet that could be asked.
  constexpr int rounds = 2;
  for (int round = 0; round < rounds && basekit::askProgramsToEnd(); ++round)
    basekit::waitForProgramsToEnd();
  ::Uninstall(m_pBackground ? m_pBackground->m_hWnd : HWND(), m_pConfiguration->GetFile(), TRUE);
}

void C_SetupApp::ForgetMedium() const {
  if (!m_strMedium.IsEmpty() && !IsInstalled() && State().GetInstallDir().IsEmpty())
    QVARegDeleteKey(HKEY_LOCAL_MACHINE, basekit::versionKey);
}

// ---- The ways out ------------------------------------------------------------------------------

// What was installed before stays as it was.
void C_SetupApp::EndAfterFailure() {
  CleanUpTemps();
  State().SetMajorStatus(0);
  EndBrokenRepair();
  if (!IsInstalled()) return RemoveUnfinished();
  if (!m_strFormerMedium.IsEmpty()) State().SetSourceDir(m_strFormerMedium);
  SetAutoPlay(m_bFormerAutoPlay);
}

// However far it came, each file of the suite is a whole one, and the accounts are still there.
void C_SetupApp::TakeRepairBack() {
  State().SetComponentInstalled(m_pConfiguration->GetUniqueName(), TRUE);
  State().SetSetupAction(0);
}

void C_SetupApp::RemoveUnfinished() {
  if (IsSetupCfgProcessed()) TakeFilesAway();
  // A run that was cut off right after it had made the folder couldn't note it in the log there.
  // Only an empty one goes.
  RemoveDirectory(State().GetInstallDir());
  const bool wantsRestart = CSetupData::GetRebootFlag() != 0;
  for (const HKEY root : {HKEY_CURRENT_USER, HKEY_LOCAL_MACHINE})
    QVARegDeleteKey(root, basekit::versionKey);
  // The next start deletes what is still in use. Setup doesn't go on then, so it asks for nothing.
  if (wantsRestart) QVAExitWindowsEx(EWX_REBOOT);
}

void C_SetupApp::EndInstalled() {
  const DWORD restart = CSetupData::GetRebootFlag();
  if (restart == restartNeeded) return GoOnAfterRestart();
  CleanUpTemps();
  if (restart != restartWanted) ::ArrangeIconicWindows(::GetDesktopWindow());
  StartPrograms();
  if (restart != restartWanted || !RestartsNow()) StartSuite();
}

// Some files were in use, and the new ones come at the next start.
bool C_SetupApp::RestartsNow() {
  if (!RestartMessage(m_pBackground.get(), Title(), "Quorvanta 5.0", FALSE)) return false;
  CSetupData::SetRebootFlag(0);
  QVAExitWindowsEx(EWX_REBOOT);
  return true;
}

void C_SetupApp::GoOnAfterRestart() {
  char program[MAX_PATH] = "";
  GetModuleFileName(nullptr, program, sizeof program);
  SetAutoRun(nullptr, program, "/C");
  CSetupData::SetRebootFlag(0);
  if (RestartMessage(m_pBackground.get(), Title(), "Quorvanta 5.0", TRUE))
    QVAExitWindowsEx(EWX_REBOOT);
}

void C_SetupApp::StartPrograms() {
  constexpr BYTE afterSetup = 4;
  CEntryList<CRunProgramEntry> programs;
  m_pConfiguration->GetRunPrograms(programs);
  for (POSITION position = programs.GetHeadPosition(); position;) {
    const CRunProgramEntry& program = programs.GetNext(position);
    if (program.GetWhen() != afterSetup) continue;
    CString path = program.GetPath();
    QvaPathAppend(path, program.GetFile());
    if (*program.GetEntryPoint())
      OfferImport(path, program.GetEntryPoint());
    else
      CreateOHProcess(path, program.GetParams());
  }
}

// To new members. In setup mode the library shows nothing when there is nothing to import.
void C_SetupApp::OfferImport(const CString& library, const char* function) const {
  const CString profile = CProfile::GetDefault();
  const BoundLibrary imports(library);
  BOOL(WINAPI * offer)(HWND, const char*) = nullptr;
  if (!m_dwAsksForDefault || profile.IsEmpty() || !imports.find(function, offer)) return;
  SetSetupMode(TRUE);
  offer(m_pBackground ? m_pBackground->m_hWnd : HWND(), profile);
  SetSetupMode(FALSE);
}

void C_SetupApp::StartSuite() {
  CString signOn = State().GetInstallDir(), toolbar = signOn;
  QvaPathAppend(signOn, "Quorvanta.EXE");
  QvaPathAppend(toolbar, "DOCKBAR.EXE");
  if (m_pConfiguration->GetLaunchBrowser() && FileExists(signOn)) {
    CString text;
    AfxFormatString1(text, IDS_START_NOW, m_pConfiguration->GetTitle());
    // After a repair nobody has dialed yet, so the connection manager may have ended.
    if (Ask(text, MB_YESNO | MB_ICONQUESTION) == IDYES && Startdialhub(TRUE))
      CreateOHProcess(signOn, "/N");
  }
  CreateOHProcess(toolbar);
}
