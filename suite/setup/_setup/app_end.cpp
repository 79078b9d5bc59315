// The ways out of the setup program.
#include "suite/basekit/basekit.h"
#include "suite/basekit/programs/other_programs.h"
#include "suite/basekit/registry/stored_value.h"
#include "suite/setup/_setup/app.h"
#include "suite/setup/_setup/resource.h"
#include "suite/setup/stagerun/stagerun.h"

static constexpr DWORD restartWanted = 1, restartNeeded = 2;

// What was installed before stays as it was.
void C_SetupApp::EndAfterFailure() {
  CleanUpTemps();
  State().SetMajorStatus(0);
  if (!IsInstalled()) return RemoveUnfinished();
  if (!m_strFormerMedium.IsEmpty()) State().SetSourceDir(m_strFormerMedium);
  SetAutoPlay(m_bFormerAutoPlay);
}

void C_SetupApp::RemoveUnfinished() {
  const bool isProcessed = IsSetupCfgProcessed() != 0;
  if (isProcessed) {
    basekit::askProgramsToEnd();
    ::Uninstall(m_pBackground ? m_pBackground->m_hWnd : HWND(), m_pConfiguration->GetFile(), TRUE);
  } else if (State().GetSetupAction() == IDS_REINSTALL_ORDER) {  // given up before it began
    State().SetComponentInstalled(m_pConfiguration->GetUniqueName(), TRUE);
    State().SetSetupAction(0);
    return;
  }
  const bool wantsRestart = CSetupData::GetRebootFlag() != 0;
  for (const HKEY root : {HKEY_CURRENT_USER, HKEY_LOCAL_MACHINE})
    QVARegDeleteKey(root, basekit::versionKey);
  if (wantsRestart && RestartMessage(nullptr, CString(MAKEINTRESOURCE(IDS_CAPTION)),
                                     m_pConfiguration->GetTitle(), TRUE))
    QVAExitWindowsEx(EWX_REBOOT);
}

void C_SetupApp::EndInstalled() {
  const DWORD restart = CSetupData::GetRebootFlag();
  if (restart == restartNeeded) {
    char program[MAX_PATH] = "";
    GetModuleFileName(nullptr, program, sizeof program);
    SetAutoRun(nullptr, program, "/C");
    return;
  }
  CleanUpTemps();
  if (restart != restartWanted) ::ArrangeIconicWindows(::GetDesktopWindow());
  StartPrograms();
  if (restart != restartWanted) StartSuite();
}

void C_SetupApp::StartPrograms() {
  constexpr BYTE afterSetup = 4;
  CEntryList<CRunProgramEntry> programs;
  m_pConfiguration->GetRunPrograms(programs);
  for (POSITION position = programs.GetHeadPosition(); position;) {
    const CRunProgramEntry& program = programs.GetNext(position);
    if (program.GetWhen() != afterSetup) continue;
    CString path = program.GetPath();
    CreateOHProcess(QvaPathAppend(path, program.GetFile()), program.GetParams());
  }
}

void C_SetupApp::StartSuite() {
  CString signOn = State().GetInstallDir(), toolbar = signOn;
  QvaPathAppend(signOn, "Quorvanta.EXE");
  QvaPathAppend(toolbar, "DOCKBAR.EXE");
  if (m_pConfiguration->GetLaunchBrowser() && FileExists(signOn)) {
    CString text;
    AfxFormatString1(text, IDS_START_NOW, m_pConfiguration->GetTitle());
    if (Ask(text, MB_YESNO | MB_ICONQUESTION) == IDYES) CreateOHProcess(signOn, "/N");
  }
  CreateOHProcess(toolbar);
}
