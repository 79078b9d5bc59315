#include "suite/enrollwiz/application.h"

#include "suite/accessbook/accessbook.h"
#include "suite/basekit/basekit.h"
#include "suite/basekit/trace.h"

CenrollwizApp theApp;

extern "C" BOOL WINAPI DllMain(HINSTANCE, DWORD reason, LPVOID) {
  if (reason == DLL_PROCESS_ATTACH) InitTraceTodialhubWindow();
  if (reason == DLL_PROCESS_DETACH) DestroyTraceTodialhubWindow();
  return TRUE;
}

void CenrollwizApp::Start() {
  if (std::exchange(m_bStarted, true)) return;
  InitGuiDLL();
  InitSetDataDLL();
  InitUtilsDLL();
  InitProfileDLL();
  InitPhoneDLL();
  if (!VerifyGraphics()) InitGuiData(GetCurrentTheme(), themeBesideProgram, TRUE);
}

CProfile* CenrollwizApp::GetProfile(BOOL create) {
  if (!m_pProfile && create) m_pProfile = std::make_unique<CProfile>();
  return m_pProfile.get();
}

void CenrollwizApp::OpenConfiguration() {
  m_pConfiguration = std::make_unique<CSetupCfg>();
  CString path = GetSetupData().GetRunDir();
  QvaPathAppend(path, "SETUP.CFG");
  m_pConfiguration->SetFile(path);
}

int tellUser(CWnd* owner, const CString& text, UINT type) {
  return EMessageBox(owner, text, theApp.m_strTitle, type);
}

bool isSetupProgram() {
  char path[MAX_PATH] = "";
  GetModuleFileName(nullptr, path, sizeof path);
  CString name = path;
  PathCutPath(name);
  return name.CompareNoCase("_SETUP.EXE") == 0;
}
