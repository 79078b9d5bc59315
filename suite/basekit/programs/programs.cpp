#include "suite/basekit/programs/programs.h"

#include "platform/desktop/objects.h"
#include "platform/kernel/kernel.h"
#include "platform/messages/messages.h"
#include "platform/windows/manager/dialogs/dialogs.h"
#include "platform/windows/manager/input/input.h"
#include "platform/windows/painting/icons.h"
#include "suite/basekit/files/files.h"
#include "suite/basekit/files/paths.h"
#include "suite/basekit/programs/waiting.h"
#include "suite/basekit/registry/stored_value.h"
#include "suite/basekit/text.h"

using namespace basekit;

namespace {

// --- Starting ---

// Programs without windows of the class library, and so without its CWaitCursor, link this too.
class Hourglass {
 public:
  Hourglass() : m_previous(SetCursor(LoadCursor(nullptr, IDC_WAIT))) {}
  ~Hourglass() { SetCursor(m_previous); }
  Hourglass(const Hourglass&) = delete;
  Hourglass& operator=(const Hourglass&) = delete;

  void restore() const { SetCursor(LoadCursor(nullptr, IDC_WAIT)); }

 private:
  const HCURSOR m_previous;
};

CString environmentVariable(LPCSTR name) {
  const DWORD size = GetEnvironmentVariable(name, nullptr, 0);
  CString value;
  if (size > 0) {
    GetEnvironmentVariable(name, value.GetBuffer(static_cast<int>(size)), size);
    value.ReleaseBuffer();
  }
  return value;
}

// Lets a program find its libraries where Windows says that they lie. One start at a time, as the
// variable belongs to the whole process.
class ProgramSearchPath {
 public:
  explicit ProgramSearchPath(const CString& program) : m_lock(&section(), TRUE) {
    m_saved = environmentVariable("PATH");
    CString key = appPathsKey;
    CString name = program;
    PathCutPath(name);
    QvaPathAppend(key, name);
    const CString own = readText(HKEY_LOCAL_MACHINE, key, "PATH", CRegistry::permissionRead);
    SetEnvironmentVariable("PATH", m_saved + ";" + own);
  }
  ~ProgramSearchPath() { SetEnvironmentVariable("PATH", m_saved); }
  ProgramSearchPath(const ProgramSearchPath&) = delete;
  ProgramSearchPath& operator=(const ProgramSearchPath&) = delete;

 private:
  static CCriticalSection& section() {
    static CCriticalSection section;
    return section;
  }

  CSingleLock m_lock;
  CString m_saved;
};

CString withoutQuotes(const CString& program) {
  const int last = program.GetLength() - 1;
  return last > 0 && program[0] == '"' && program[last] == '"' ? program.Mid(1, last - 1) : program;
}

void dispatchUntilSignalled(HANDLE process, const Hourglass& hourglass) {
  SetThreadPriority(GetCurrentThread(), THREAD_PRIORITY_BELOW_NORMAL);
  while (MsgWaitAndDispatchSingle(process, 250) == WAIT_TIMEOUT) hourglass.restore();
  SetThreadPriority(GetCurrentThread(), THREAD_PRIORITY_NORMAL);
}

// --- What runs ---

bool mutexExists(LPCSTR name) {
  const HANDLE mutex = OpenMutex(MUTEX_ALL_ACCESS, FALSE, name);
  if (!mutex) return false;
  CloseHandle(mutex);
  return true;
}

class ProcessSnapshot {
 public:
  ProcessSnapshot()
      : m_snapshot(CreateToolhelp32Snapshot(TH32CS_SNAPPROCESS | TH32CS_SNAPTHREAD, 0)) {}
  ~ProcessSnapshot() { CloseHandle(m_snapshot); }
  ProcessSnapshot(const ProcessSnapshot&) = delete;
  ProcessSnapshot& operator=(const ProcessSnapshot&) = delete;

  // The first process with this text in its file name; 0: none.
  DWORD find(CString name) const {
    name.MakeUpper();
    PROCESSENTRY32 process{};
    process.dwSize = sizeof process;
    for (BOOL more = Process32First(m_snapshot, &process); more;
         more = Process32Next(m_snapshot, &process)) {
      CString file = process.szExeFile;
      PathCutPath(file);
      if (file.MakeUpper().Find(name) >= 0) return process.th32ProcessID;
    }
    return 0;
  }

  void askToQuit(DWORD process) const {
    THREADENTRY32 thread{};
    thread.dwSize = sizeof thread;
    for (BOOL more = Thread32First(m_snapshot, &thread); more;
         more = Thread32Next(m_snapshot, &thread)) {
      if (thread.th32OwnerProcessID == process) {
        PostThreadMessage(thread.th32ThreadID, WM_QUIT, 0, 0);
      }
    }
  }

 private:
  HANDLE m_snapshot;
};

// --- Command lines ---

// A bare name is looked for as Windows would when it starts the program.
bool isKnownProgram(const CString& name) {
  if (FileExists(name)) return true;
  if (name.FindOneOf("\\/:") >= 0) return false;
  if (!GetAppPath(name).IsEmpty()) return true;
  CStringArray folders;
  StringToStringArray(environmentVariable("PATH"), folders, ';');
  for (UINT (*getFolder)(LPSTR, UINT) : {GetWindowsDirectory, GetSystemDirectory}) {
    char folder[MAX_PATH] = "";
    getFolder(folder, sizeof folder);
    folders.Add(CString(folder));
  }
  CString extension;
  const bool complete = *GetFileExtention(name, extension);
  for (int i = 0; i < folders.GetSize(); ++i) {
    CString path = folders.GetAt(i);
    QvaPathAppend(path, name);
    if (!path.IsEmpty() && FileExists(complete ? path : path + ".exe")) return true;
  }
  return false;
}

// Where an unquoted program ends: at the last blank, or the end, before which a file is named.
int endOfExistingFile(const CString& command) {
  for (int end = command.GetLength(); end > 0; end = command.Left(end).ReverseFind(' ')) {
    if (command[end - 1] != ' ' && FileExists(command.Left(end))) return end;
  }
  return -1;
}

void complain(int quiet, const CString& text) {
  if (!quiet) MessageBox(nullptr, text, "Quorvanta Toolbar 5.0", MB_OK | MB_ICONEXCLAMATION);
}

}  // namespace

HINSTANCE LoadOHLibraryEx(const char* name) {
  if (const HINSTANCE library = LoadLibrary(name)) return library;
  CString path;
  GetModulePath(path);
  QvaPathAppend(path, name);
  return LoadLibrary(path);
}

BOOL CreateOHProcess(const char* program, const char* arguments, int wait, DWORD* exitCode) {
  if (exitCode) *exitCode = 0;
  const CString name = withoutQuotes(program);
  if (name.IsEmpty() || name.Find('"') >= 0) return FALSE;
  // The whole text is the program's name: "C:\Program.exe" must not be taken for it when it is
  // "C:\Program Files\…".
  CString command = name.FindOneOf(" \t") < 0 ? name : '"' + name + '"';
  if (arguments) command += CString(" ") + arguments;

  const Hourglass hourglass;
  STARTUPINFO startup{};
  startup.cb = sizeof startup;
  PROCESS_INFORMATION process{};
  {
    const ProgramSearchPath path(name);
    if (!CreateProcess(nullptr, command, nullptr, nullptr, FALSE, 0, nullptr, nullptr, &startup,
                       &process)) {
      return FALSE;
    }
  }
  if (wait) dispatchUntilSignalled(process.hProcess, hourglass);
  if (exitCode) GetExitCodeProcess(process.hProcess, exitCode);
  CloseHandle(process.hThread);
  CloseHandle(process.hProcess);
  return TRUE;
}

BOOL IsBrambleRunning() { return mutexExists("OH_Browser_Mutex"); }
BOOL IsProfileManagerRunning() { return mutexExists("Q50_ProfileMgr_Mutex"); }
BOOL IsUpdateInProgress() { return mutexExists("Q50_Update_In_Prog_Mutex"); }

BOOL IsProcessRunning(CString name) { return ProcessSnapshot().find(name) != 0; }

void DisableEXE(CString name) {
  if (name.IsEmpty()) return;
  const ProcessSnapshot snapshot;
  if (const DWORD process = snapshot.find(name)) snapshot.askToQuit(process);
}

void DisableAIM() { DisableEXE("AIM"); }

void DisableAOL() {
  if (const HWND tray = FindWindow("_AOL_TrayWindow", nullptr)) SendMessage(tray, WM_DESTROY, 0, 0);
  CRegistry registry;
  if (!openKey(registry, HKEY_LOCAL_MACHINE,
               "Software\\America Online\\America Online\\CurrentVersion",
               CRegistry::permissionRead) &&
      !openKey(registry, HKEY_LOCAL_MACHINE, "Software\\America Online\\AOL\\CurrentVersion",
               CRegistry::permissionRead)) {
    return;
  }
  CString settings;
  registry.GetValue("AppPath", settings);
  QvaPathAppend(settings, "trayicon.ini");
  if (FileExists(settings)) {
    WritePrivateProfileString("Settings", "AutoLaunchOption", "3", settings);
  }
}

BOOL PathSplitCommandLine(CString& command, CString* arguments, int quiet) {
  CString text = command;
  text.TrimLeft(' ');
  const bool quoted = text[0] == '"';
  const int closing = quoted ? text.Find('"', 1) : -1;
  if (text.IsEmpty() || (quoted && closing < 0)) {
    complain(quiet, "Cannot understand the command line");
    return FALSE;
  }
  int end = quoted ? closing : endOfExistingFile(text);
  if (end < 0) end = text.SpanExcluding(" ").GetLength();
  command = quoted ? text.Mid(1, closing - 1) : text.Left(end);
  if (arguments) *arguments = text.Mid(end + quoted).TrimLeft(' ');
  if (isKnownProgram(command)) return TRUE;
  complain(quiet, "File cannot be found:\n\"" + command + "\"");
  return FALSE;
}

LONG ParseCommandLine(const char* line, CString& text, int* digit, int& cont) {
  CString rest = line;
  if (rest.GetLength() < 2) return 0;
  for (rest.TrimLeft(' '); !rest.IsEmpty(); rest.TrimLeft(' ')) {
    const char letter = rest[0] == '/' ? platform::upperCase(rest[1]) : '\0';
    rest = rest.Mid(2);
    if (letter == 'S') {
      CString value = rest.SpanExcluding("/");
      rest = rest.Mid(value.GetLength());
      value.Trim();
      const int last = value.GetLength() - 1;
      if (last > 0 && value[0] == '"' && value[last] == '"') value = value.Mid(1, last - 1);
      if (value.IsEmpty()) return E_INVALIDARG;
      text = value;
    } else if (letter == 'M') {
      const char character = rest[0];
      if (character == '0' || character == '1') *digit = character - '0';
      if (!rest.IsEmpty() && character != '/') rest = rest.Mid(1);
    } else if (letter == 'C') {
      cont = 1;
    } else {
      return E_INVALIDARG;
    }
  }
  return 0;
}
