// Opens the registration wizard after the installation: "1" for the tutorial, "2" for additional
// software.
#include "platform/desktop/objects.h"
#include "suite/basekit/basekit.h"
#include "suite/basekit/programs/bound_library.h"
#include "suite/basekit/registry/stored_value.h"
#include "suite/interfaces/enrollwiz.h"
#include "suite/skinframe/skinframe.h"

namespace {

struct Mode {
  LPCSTR argument;
  WizardMode wizard;
  LPCSTR title;
  LPCSTR window;
};
constexpr Mode modes[] = {{"1", wizardTutorial, "Quorvanta Tutorial", "Quorvanta 5.0 - Tutorial"},
                          {"2", wizardSoftware, "Additional Software", "Quorvanta 5.0 - Software"}};

class CFirstArgument : public CCommandLineInfo {
 public:
  void ParseParam(LPCSTR parameter, BOOL isFlag, BOOL) override {
    if (!isFlag && m_strText.IsEmpty()) m_strText = parameter;
  }
  CString m_strText;
};

// Held as long as the object lives, unless somebody else has it already.
class OwnMutex {
 public:
  explicit OwnMutex(LPCSTR name) : m_mutex(CreateMutex(nullptr, FALSE, name)) {
    m_isFirst = GetLastError() != ERROR_ALREADY_EXISTS;
    if (!m_isFirst) CloseHandle(std::exchange(m_mutex, HANDLE()));
  }
  ~OwnMutex() {
    if (m_mutex) CloseHandle(m_mutex);
  }
  OwnMutex(const OwnMutex&) = delete;
  OwnMutex& operator=(const OwnMutex&) = delete;
  bool IsFirst() const { return m_isFirst; }

 private:
  HANDLE m_mutex;
  bool m_isFirst;
};

void forgetStage() {
  basekit::noteValue(HKEY_LOCAL_MACHINE, basekit::versionKey, "Status", DWORD{0});
}

class CLauncherApp : public CWinApp {
 public:
  BOOL InitInstance() override {
    if (IsUpdateInProgress()) return FALSE;
    CFirstArgument argument;
    ParseCommandLine(argument);
    const auto* const mode = std::ranges::find_if(
        modes, [&](const Mode& each) { return argument.m_strText == each.argument; });
    if (mode == std::end(modes)) return FALSE;
    if (mode->wizard == wizardSoftware) {
      if (!HasAdminRights(FALSE)) return FALSE;
      forgetStage();
    }
    const OwnMutex keepsSetupAway("Q50_StopAutoRun_Mutex");
    const OwnMutex only(CString("Q50_Launcher_Mutex") + mode->argument);
    if (only.IsFirst())
      Launch(*mode);
    else if (const HWND window = ::FindWindow(nullptr, mode->window))
      ::SetForegroundWindow(window);
    return FALSE;
  }

 private:
  static void Launch(const Mode& mode) {
    if (!AfxOleInit()) return Complain("Failed to initialize OLE libraries", mode);
    InitUtilsDLL();
    InitGuiDLL();
    InitGuiData(GetCurrentTheme(), themeBesideProgram, TRUE);
    const BoundLibrary wizard(LoadOHLibraryEx("enrollwiz.dll"));
    if (!wizard) return Complain("Failed to load 'enrollwiz.dll'!", mode);
    decltype(CreateProfile)* create = nullptr;
    if (wizard.find("CreateProfile", create)) create(mode.wizard, nullptr, TRUE, nullptr);
    forgetStage();
  }
  static void Complain(LPCSTR text, const Mode& mode) {
    ::MessageBox(nullptr, text, mode.title, MB_OK);
  }
};

CLauncherApp theApp;

}  // namespace
