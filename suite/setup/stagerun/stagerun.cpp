#include "suite/setup/stagerun/stagerun.h"

#include "platform/kernel/processes/given_up_system.h"
#include "suite/basekit/basekit.h"
#include "suite/setup/stagerun/file_removal.h"
#include "suite/setup/stagerun/install_texts.h"
#include "suite/setup/stagerun/installation.h"
#include "suite/setup/stagerun/resource.h"
#include "suite/setup/stagerun/turn.h"

// The library's own application: its resources come from here, whoever calls. The theme is loaded
// at the first call, since loading a library must not open windows.
class CstagerunApp : public CWinApp {
 public:
  CstagerunApp() : CWinApp("stagerun") {}

  void Start() {
    if (std::exchange(m_bStarted, true)) return;
    InitUtilsDLL();
    InitGuiDLL();
    InitGuiData(GetCurrentTheme(), themeBesideProgram, TRUE);
  }

 private:
  bool m_bStarted = false;
};
static CstagerunApp theApp;

// Answers of the exported functions besides those of an installation.
static constexpr int noLog = -1;
static constexpr int noFileList = -1;

#define ENTER_LIBRARY()                        \
  AFX_MANAGE_STATE(AfxGetStaticModuleState()); \
  theApp.Start()

// The caller's window is the parent of all that a call shows.
class MainWindow {
 public:
  explicit MainWindow(HWND window)
      : m_pWindow(window ? CWnd::FromHandle(window) : nullptr),
        m_pFormer(std::exchange(theApp.m_pMainWnd, m_pWindow)) {}
  ~MainWindow() { theApp.m_pMainWnd = m_pFormer; }
  MainWindow(const MainWindow&) = delete;
  MainWindow& operator=(const MainWindow&) = delete;
  CWnd* Get() const { return m_pWindow; }

 private:
  CWnd* m_pWindow;
  CWnd* m_pFormer;
};

// Two programs at the same script would be in each other's way: the second one waits, and then
// finds all in its place.
static CString turnOf(const char* script) {
  CString name = script;
  PathCutPath(name);
  return "Q50_Script_" + name.MakeUpper();
}

// A component's script knows the tokens of the suite's own.
static void addMainTokens(CSetupCfg& script) {
  CSetupCfg main;
  if (main.SetFile(script.GetSetupData()->GetSetupCfgPath()) == 0)
    script.AddNewTokens(main.GetTokens());
}

int Install(HWND parent, const char* script, int mode, CUpdateContext* update) {
  ENTER_LIBRARY();
  const MainWindow window(parent);
  const Turn turn(turnOf(script));
  CSetupCfg configuration;
  configuration.SetFile(script);
  addMainTokens(configuration);
  platform::keepSystem();
  return Installation(window.Get(), configuration, mode, update).Run();
}

int Uninstall(HWND parent, const char* script, int resetLog) {
  ENTER_LIBRARY();
  if (!script || !*script) return 0;
  const MainWindow window(parent);
  const Turn turn(turnOf(script));
  CSetupCfg configuration;
  configuration.SetFile(script);
  CStatusDlg status(window.Get());
  if (!status.Create()) return noStatusWindow;
  status.SetStatus(IDS_CLEANING_UP, configuration.GetTitle());
  const CWaitCursor wait;
  Sleep(1500);
  // One that was broken off has nothing left to go on with.
  if (InstallProgress progress(script); progress.Stage() != 0) progress.Finish();
  return removeInstallation(configuration, resetLog != 0) ? 0 : noLog;
}

int GetFileList(CEntryList<CFileEntry>* list, const char* script) {
  ENTER_LIBRARY();
  CSetupCfg configuration;
  configuration.SetFile(script);
  addMainTokens(configuration);
  configuration.GetSetupData()->SetMinorStatus(13);
  list->RemoveAll();
  return configuration.GetSetupFiles(*list) == 0 ? 0 : noFileList;
}

HICON ExtractIconFromModule(const char* place, unsigned large) {
  CString file = place;
  const int comma = file.ReverseFind(',');
  const int index = comma < 0 ? 0 : std::atoi(file.GetString() + comma + 1);
  if (comma >= 0) file = file.Left(comma);
  if (file.IsEmpty()) return HICON();
  HICON icon{};
  ExtractIconEx(file, index, large ? &icon : nullptr, large ? nullptr : &icon, 1);
  return icon;
}
