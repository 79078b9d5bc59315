// What must be in order before a fresh installation begins.
#include "suite/basekit/basekit.h"
#include "suite/basekit/suite_version.h"
#include "suite/setup/_setup/app.h"
#include "suite/setup/_setup/init_dialog.h"
#include "suite/setup/_setup/resource.h"

static int say(const CString& text, UINT type, UINT captionId = IDS_CAPTION) {
  return EMessageBox(static_cast<CWnd*>(nullptr), text,
                     CString(MAKEINTRESOURCE(static_cast<int>(captionId))), type);
}

bool C_SetupApp::MayBegin() {
  m_dwAsksForDefault = 1;
  if (IsInstalled() && !CheckInstalledVersion()) return false;
  if (!CheckComputer()) return false;
  if (m_strMedium.IsEmpty()) {
    StartOuterSetup();
    return false;
  }
  CString text;
  text.Format(IDS_VIRUS_PROTECTION, product, product);
  return EMessageBox(static_cast<CWnd*>(nullptr), text, product,
                     MB_OKCANCEL | MB_ICONINFORMATION) == IDOK;
}

bool C_SetupApp::CheckInstalledVersion() {
  m_dwAsksForDefault = 0;
  const int difference = compareVersions(GetInstalledProductString(), suiteVersion);
  if (difference > 0) {
    say(CString(MAKEINTRESOURCE(IDS_NEWER_INSTALLED)), MB_ICONINFORMATION);
    return false;
  }
  if (difference < 0)
    return say(CString(MAKEINTRESOURCE(IDS_UPGRADE)), MB_YESNO | MB_ICONQUESTION) == IDYES;
  const CString medium = State().GetSourceDir();
  CString bonus = CInitDlg::BonusInstaller(medium), script = bonus;
  PathCutExtension(script);
  return !FileExists(bonus) || !FileExists(script + ".cfg") || CInitDlg(medium).DoModal() == 1;
}

bool C_SetupApp::CheckComputer() {
  constexpr DWORD littleMemory = 0x1F00000, neededMegabytes = 32;
  OSVERSIONINFO windows{};
  windows.dwOSVersionInfoSize = sizeof windows;
  GetVersionEx(&windows);
  if (windows.dwPlatformId != VER_PLATFORM_WIN32_WINDOWS &&
      windows.dwPlatformId != VER_PLATFORM_WIN32_NT) {
    say(CString(MAKEINTRESOURCE(IDS_WRONG_SYSTEM)), MB_ICONWARNING);
    return false;
  }
  MEMORYSTATUS memory{};
  memory.dwLength = sizeof memory;
  GlobalMemoryStatus(&memory);
  if (memory.dwTotalPhys > littleMemory) return true;
  CString text;
  text.Format(IDS_LITTLE_MEMORY, memory.dwTotalPhys >> 20, neededMegabytes,
              m_pConfiguration->GetTitle());
  say(text, MB_ICONERROR);
  return false;
}

// Only the program at the medium's root knows where the medium is.
void C_SetupApp::StartOuterSetup() const {
  CString folder;
  GetModulePath(folder);
  const int access = folder.Find("ACCESS");
  if (access >= 0) folder = folder.Left(access);
  PathCutSlash(folder);
  QvaPathAppend(folder, "SETUP.EXE");
  CreateOHProcess(folder);
}
