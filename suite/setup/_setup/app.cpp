#include "suite/setup/_setup/app.h"

#include "platform/com/module.h"
#include "platform/desktop/objects.h"
#include "suite/basekit/basekit.h"
#include "suite/basekit/registry/stored_value.h"
#include "suite/basekit/suite_version.h"
#include "suite/connclient/connclient.h"
#include "suite/pathkit/application_registration.h"
#include "suite/prefskit/component_list.h"
#include "suite/profilestore/profilestore.h"
#include "suite/setup/_setup/registration_wizard.h"
#include "suite/setup/_setup/resource.h"
#include "suite/setup/_setup/system_updates.h"
#include "suite/skinframe/dialogs/progress_object.h"

static C_SetupApp theApp;

namespace {

constexpr CLSID progressClass = platform::guid("{84B51EC5-D79F-11D2-A3BF-00105AA917EC}");
const ClassEntry classes[] = {classEntry<ProgressObject>(progressClass, IDR_PROGRESS)};

constexpr char defaultQuestion[] = "UseQ5Prompt";

}  // namespace

bool isWideScreen() {
  constexpr int lastNarrow = 1023;
  return GetSystemMetrics(SM_CXSCREEN) > lastNarrow;
}

C_SetupApp& C_SetupApp::Instance() { return theApp; }

bool C_SetupApp::IsInstalled() const {
  return CSetupData::IsComponentInstalled(m_pConfiguration->GetUniqueName()) != 0;
}

CString C_SetupApp::Title() const {
  CString title;
  return GetApplicationTitle(title, m_pConfiguration->GetFile());
}

int C_SetupApp::Ask(const CString& text, UINT type) const {
  return EMessageBox(m_pBackground.get(), text, Title(), type);
}

// Empty when the script has no such clip or picture.
CString C_SetupApp::FileOfClip(const char* place) {
  CMediaEntry entry;
  return m_pConfiguration->GetMediaEntry(place, entry) >= 0 && FileExists(entry.GetFile())
             ? CString(entry.GetFile())
             : CString();
}

// ---- Start -------------------------------------------------------------------------------------

BOOL C_SetupApp::InitInstance() {
  if (!AfxOleInit()) {
    ::MessageBox(nullptr, "Failed to initialize OLE libraries", product, MB_OK);
    return FALSE;
  }
  InitUtilsDLL();
  InitGuiDLL();
  InitSetDataDLL();
  InitProfileDLL();
  if (::ParseCommandLine(m_lpCmdLine, m_strMedium, &m_nMedia, m_bContinued) != 0) return FALSE;
  m_pConfiguration = std::make_unique<CSetupCfg>();
  if (!IsOnlySetup() || (!m_bContinued && IsRestartDue()) || !Prepare()) return FALSE;
  m_dwAsksForDefault = basekit::readNumber(basekit::versionKey, defaultQuestion, 1);
  if (!m_bContinued) {
    EndBrokenRepair();
    if (!MayBegin()) {
      ForgetMedium();
      return FALSE;
    }
  }
  RunSetup();
  return FALSE;
}

bool C_SetupApp::Prepare() {
  m_strFormerMedium = basekit::readText(HKEY_LOCAL_MACHINE, basekit::versionKey, "SourceDir");
  if (CBootManager().IsDialUpNetworkingInstalling(State().GetSourceDir(), "_SETUP.EXE", " /C"))
    return false;
  CRegistry registry;
  basekit::createKey(registry, HKEY_CURRENT_USER, "RemoteAccess");
  if (WindowsNT()) CreateCommonKey(basekit::suiteKey, HKEY_LOCAL_MACHINE, FALSE);
  CleanUpTemps();
  const bool afterRestart = ResetAutoRun() != FALSE;
  DisableAOL();
  const CString script = pathJoin(State().GetRunDir(), "SETUP.CFG");
  m_pConfiguration->SetFile(script);
  if (!afterRestart && !m_strMedium.IsEmpty())
    State().SetSourceDir(m_strMedium);
  else if (State().GetSourceDir().IsEmpty())
    return false;
  if (!FileExists(script)) {
    CString text;
    AfxFormatString1(text, IDS_NO_SCRIPT, script);
    EMessageBox(static_cast<CWnd*>(nullptr), text, CString(MAKEINTRESOURCE(IDS_CAPTION)),
                MB_ICONERROR);
    return false;
  }
  return InitGuiData(m_pConfiguration->GetTheme(), themeBesideProgram, TRUE) != FALSE;
}

// A running launcher keeps setup away; another setup comes to the front.
bool C_SetupApp::IsOnlySetup() {
  const HANDLE launcher = CreateMutex(nullptr, FALSE, "Q50_StopAutoRun_Mutex");
  const bool isLauncherThere = GetLastError() == ERROR_ALREADY_EXISTS;
  CloseHandle(launcher);
  if (isLauncherThere) return false;
  m_hMutex = CreateMutex(nullptr, FALSE, "Q50_Setup_Mutex");
  if (GetLastError() != ERROR_ALREADY_EXISTS) return true;
  const HWND window = ::FindWindow(nullptr, CString(MAKEINTRESOURCE(IDS_CAPTION)));
  if (!window) return false;
  const HWND popup = ::GetLastActivePopup(window);
  if (popup == window && ::IsIconic(window)) ::ShowWindow(window, SW_RESTORE);
  ::SetForegroundWindow(popup);
  return false;
}

// ---- The installation --------------------------------------------------------------------------

void C_SetupApp::RunSetup() {
  basekit::noteValue(HKEY_LOCAL_MACHINE, basekit::versionKey, defaultQuestion, m_dwAsksForDefault);
  m_bFormerAutoDial = GetAutoDial();
  SetAutoDial(FALSE);
  m_bFormerAutoPlay = GetAutoPlay();
  ChooseMedia();
  ShowSplash();
  if (!m_bContinued) {
    RemoveBrokenInstallation();
    CSetupData::SetRebootFlag(0);  // what an earlier run wanted
  }
  bool showsIntro = true;
  if (!PrepareComputer(showsIntro)) {
    SetAutoDial(m_bFormerAutoDial);
    return;
  }
  if (State().GetMajorStatus() == 0) {
    if (!IsInstalled() && showsIntro) PlayIntro();
    State().SetMajorStatus(1);
  }
  if (m_pBackground) m_pBackground->ShowPicture();
  const LONG result = WasCutOffAfterSignUp() ? 0 : RunWizard();
  if (result != 0) {
    SetAutoDial(m_bFormerAutoDial);
    if (result != E_ABORT) EndAfterFailure();
    return;
  }
  Complete();
}

void C_SetupApp::ChooseMedia() {
  SetDisableMedia(!(m_nMedia >= 0 ? m_nMedia : m_pConfiguration->GetMediaEnabled()));
}

void C_SetupApp::ShowSplash() {
  constexpr UINT longest = 60'000;
  constexpr DWORD shown = 2000;
  HWND window;
  m_strSplash = FileOfClip("_Splash");
  if (!m_strSplash.IsEmpty()) {
    auto splash = std::make_unique<CSplashWnd>(reinterpret_cast<UINT_PTR>(m_strSplash.GetString()),
                                               longest, FALSE, FALSE);
    splash->SetBuildNoString(CString(suiteVersion) + " " + m_pConfiguration->GetProductID());
    if (splash->Create(nullptr, WS_POPUP | WS_VISIBLE)) {
      window = *splash.release();  // deletes itself with its window
      SleepAndDispatch(shown);
    }
  }
  SetAutoPlay(TRUE);
  CreateBackground();
  if (::IsWindow(window)) ::DestroyWindow(window);
}

void C_SetupApp::CreateBackground() {
  const CString picture = FileOfClip("FillScreenImage");
  CString logo = isWideScreen() ? FileOfClip("_LogoLg") : CString();
  if (logo.IsEmpty()) logo = FileOfClip("_LogoSm");
  m_pBackground = picture.IsEmpty()
                      ? std::make_unique<CScreenWnd>(CString(m_pConfiguration->GetTitle()), logo)
                      : std::make_unique<CScreenWnd>(picture);
  if (!m_pBackground->Create()) {
    m_pBackground.reset();
    return;
  }
  m_pBackground->UpdateWindow();
  m_pMainWnd = m_pBackground.get();
  m_pBackground->SetForegroundWindow();
}

bool C_SetupApp::PrepareComputer(bool& showsIntro) {
  if (m_bContinued) {
    showsIntro = State().GetPreinstallRebootFlag() != 0;
    State().SetPreinstallRebootFlag(FALSE);
  } else if (PreinstalledCapsules(*m_pConfiguration, m_pBackground.get()).Install() !=
             PreinstalledCapsules::goesOn) {
    return false;
  }
  updateFlashControl(State().GetRunDir());
  CMedia().MediaInitialize();
  return true;
}

void C_SetupApp::PlayIntro() {
  CEntryList<CMediaEntry> clips;
  m_pConfiguration->GetMedia(clips);
  for (POSITION position = clips.GetHeadPosition(); position;) {
    const CMediaEntry& entry = clips.GetNext(position);
    if (CString(entry.GetPlace()).Left(6) != "_Intro") continue;
    _MEDIASTRUCT clip{};
    if (m_pBackground) clip.hwndOwner = m_pBackground->m_hWnd;
    clip.dwFlags = mediaNoBar | mediaPlay | mediaWait;
    if (entry.GetSoundRequired()) clip.dwFlags |= mediaNeedsSound;
    lstrcpyn(clip.szPath, entry.GetFile(), sizeof clip.szPath);
    ShowCursor(FALSE);
    CMedia().MediaOpen(&clip);
    ShowCursor(TRUE);
  }
}

// Files and account are there, only the last questions weren't answered. The wizard would offer to
// order the account once more.
bool C_SetupApp::WasCutOffAfterSignUp() const {
  return !m_bContinued && !IsInstalled() && IsSetupCfgProcessed() &&
         !CProfile::GetDefault().IsEmpty() &&
         !basekit::readText(HKEY_LOCAL_MACHINE, basekit::versionKey, "LastUsedLocation").IsEmpty();
}

LONG C_SetupApp::RunWizard() {
  const CString profile = m_bContinued ? CProfile::GetDefault() : CString();
  return RegistrationWizard().CreateProfile(
      m_bContinued ? wizardFirstInstallationAgain : wizardFirstInstallation, m_pBackground.get(),
      m_bContinued ? profile.GetString() : nullptr);
}

void C_SetupApp::Complete() {
  constexpr DWORD atOnce = 2;
  const CString userFolder = State().GetUserDir();
  State().Init();
  if (State().GetUserDir().IsEmpty()) State().SetUserDir(userFolder);
  State().DeleteOldStartMenuShortcuts();
  State().CreatePrevRegFile();
  const bool winsockNeedsRestart = updateWinsock(State().GetSourceDir());
  if (CSetupData::GetRebootFlag() == atOnce) {
    SetAutoDial(m_bFormerAutoDial);
    return EndInstalled();
  }
  if (winsockNeedsRestart && CSetupData::GetRebootFlag() == 0) CSetupData::SetRebootFlag(1);
  OfferDefaultPrograms();
  CProfile profile;
  if (profile.Load(CProfile::GetDefault()) == 0) WriteCookies(profile.GetName(), FALSE, FALSE);
  SetAutoDial(TRUE);
  State().SetComponentInstalled(m_pConfiguration->GetUniqueName(), TRUE);
  State().SetMajorStatus(0);
  EndInstalled();
}

// ---- Default programs --------------------------------------------------------------------------

// Who has no other programs isn't asked.
bool C_SetupApp::IsDefaultWanted() {
  const bool hasOthers = !CApplicationRegistration("http").GetOpenCommand().IsEmpty() ||
                         !CApplicationRegistration("mailto").GetOpenCommand().IsEmpty();
  return !hasOthers ||
         Ask(CString(MAKEINTRESOURCE(IDS_MAKE_DEFAULT)), MB_YESNO | MB_ICONQUESTION) == IDYES;
}

void C_SetupApp::OfferDefaultPrograms() {
  const CString folder = State().GetInstallDir();
  if (!m_dwAsksForDefault || !FileExists(pathJoin(folder, "BROWSER.EXE")) || !IsDefaultWanted())
    return;
  State().SetUserDir(folder);
  // Else the others stay the default ones, as the settings show.
  static_cast<void>(
      CRegistryImport().Import(pathJoin(folder, "browser2.reg"), nullptr, State().GetTokens()));
  const CString profile = CProfile::GetDefault();
  CCfgComponentArray components;
  components.Load();
  for (int i = 0; i < components.GetSize(); ++i)
    components[i].Call<LONG, const char*>("SetNonDefault", profile.GetString());
}

// ---- Progress of the connection manager --------------------------------------------------------

LRESULT C_SetupApp::ServeProgress() {
  if (m_bServing) return TRUE;
  _Module.Init(classes, m_hInstance);
  _Module.UpdateRegistryFromResource(IDR_APPLICATION_ID, TRUE);
  _Module.RegisterServer();
  const BoundLibrary ole("OLE32.DLL");
  CString text;
  if (!ole) {
    text.Format("LoadLibrary(OLE32.DLL) failed. Error = %d", static_cast<int>(GetLastError()));
    ::MessageBox(nullptr, text, product, MB_OK);
    return FALSE;
  }
  HRESULT (*resume)() = nullptr;
  if (!ole.find("CoResumeClassObjects", resume)) {
    text.Format("GetProcAddress(CoResumeClassObjects) failed. Error = %d",
                static_cast<int>(GetLastError()));
    ::MessageBox(nullptr, text, product, MB_OK);
    return FALSE;
  }
  if (FAILED(_Module.RegisterClassObjects(CLSCTX_LOCAL_SERVER,
                                          REGCLS_MULTIPLEUSE | REGCLS_SUSPENDED)) ||
      FAILED(resume()))
    return FALSE;
  m_bServing = true;
  return SetProgressCLSID(progressClass) && Startdialhub(TRUE);
}

int C_SetupApp::ExitInstance() {
  m_pMainWnd = nullptr;
  if (m_pBackground && m_pBackground->m_hWnd) m_pBackground->DestroyWindow();
  m_pBackground.reset();
  m_pConfiguration.reset();
  if (const HANDLE mutex = std::exchange(m_hMutex, HANDLE())) CloseHandle(mutex);
  if (m_bServing) {
    _Module.RevokeClassObjects();
    _Module.Term();
  }
  return CWinApp::ExitInstance();
}
