#include "suite/basekit/internet/browsers.h"

#include "platform/messages/messages.h"
#include "platform/shell/opening.h"
#include "platform/windows/manager/dialogs/dialogs.h"
#include "suite/basekit/files/files.h"
#include "suite/basekit/files/paths.h"
#include "suite/basekit/programs/bound_library.h"
#include "suite/basekit/programs/programs.h"
#include "suite/basekit/registry/settings.h"
#include "suite/basekit/registry/stored_value.h"

using namespace basekit;

namespace {

constexpr char browserCommandKey[] = "SOFTWARE\\Classes\\http\\shell\\open\\command";
constexpr char mailCommandKey[] = "SOFTWARE\\Classes\\mailto\\shell\\open\\command";

CString machineText(LPCSTR key, LPCSTR name) {
  return readText(HKEY_LOCAL_MACHINE, key, name, CRegistry::permissionRead);
}

// A quoted program may hold blanks. Without quotes its file name ends at the first one.
CString programOf(CString command) {
  if (command[0] == '"') return command.Mid(1).SpanExcluding("\"");
  command.Remove('"');
  CString file;
  PathSeparateFileName(command, file);
  if (command == file) return file.SpanExcluding(" ");
  QvaPathAppend(command, file.SpanExcluding(" "));
  return command;
}

bool isSuitesProgram(LPCSTR key) {
  return machineText(key, "").MakeUpper().Find("BROWSER.EXE") >= 0;
}

// As a registry script has it.
CString escaped(CString text) {
  for (const LPCSTR special : {"\\", "\"", "="}) text.Replace(special, CString("\\") + special);
  return text;
}

bool startsWithOneOf(const CString& version, std::initializer_list<LPCSTR> starts) {
  return std::any_of(starts.begin(), starts.end(),
                     [&](LPCSTR start) { return version.Left(3) == start; });
}

struct Browser {
  InstalledComponent component;
  LPCSTR name;
  LPCSTR script;
  DWORD selection;
};
constexpr Browser browsers[] = {
    {componentInternetExplorer5, "Internet Explorer", "reconfigie50.cfg", selectInternetExplorer},
    {componentCommunicator45, "Netscape Communicator", "reconfigns45.cfg", selectNetscape},
    {componentCommunicator40, "Netscape Communicator", "reconfigns40.cfg", selectNetscape},
};

bool userAgrees(const Browser& browser) {
  CString question;
  question.Format("Would you like to configure %s for your Quorvanta Account?", browser.name);
  return MessageBox(nullptr, question, "Browser Configuration", MB_YESNO | MB_ICONQUESTION) ==
         IDYES;
}

}  // namespace

// --- Default programs ---

CString GetDefaultBrowser() { return machineText(browserCommandKey, ""); }

BOOL LaunchDefaultBrowser(BOOL checkOnly) {
  CString command;
  if (!readValue(HKEY_LOCAL_MACHINE, browserCommandKey, "", command, CRegistry::permissionRead)) {
    return FALSE;
  }
  if (checkOnly) return TRUE;
  constexpr UINT failures = 32;
  return static_cast<UINT>(ShellExecute(nullptr, nullptr, programOf(command), nullptr, nullptr,
                                        SW_SHOWNORMAL)) > failures;
}

BOOL IsQ5browserDefault() { return isSuitesProgram(browserCommandKey); }
BOOL IsQ5mailclientDefault() { return isSuitesProgram(mailCommandKey); }

BOOL CreateDefBrowserReg(const char* file, CStringArray& keys) {
  CString path = file;
  if (path.FindOneOf("\\/") < 0) {
    path = GetInstallDir();
    QvaPathAppend(path, file);
  }
  if (path.IsEmpty()) return FALSE;
  CStringArray lines;
  lines.Add(CString("REGEDIT4"));
  lines.Add(CString());
  for (int i = 0; i < keys.GetSize(); ++i) {
    lines.Add("[HKEY_LOCAL_MACHINE\\" + keys.GetAt(i) + "]");
    lines.Add("@=\"" + escaped(machineText(keys.GetAt(i), "")) + "\"");
    lines.Add(CString());
  }
  try {
    rewriteTextFile(path, lines);
  } catch (CFileException* exception) {
    exception->Delete();
    return FALSE;
  }
  return TRUE;
}

// --- What is installed ---

BOOL IsComponentInstalled(int id) {
  switch (id) {
    case componentInternetExplorer5:
      return machineText("Software\\Microsoft\\Internet Explorer", "Version")[0] >= '5';
    case componentCommunicator45:
      return startsWithOneOf(
          machineText("Software\\Netscape\\Netscape Navigator", "CurrentVersion"),
          {"4.5", "4.6", "4.7"});
    case componentCommunicator40:
      return startsWithOneOf(
          machineText("Software\\Netscape\\Netscape Navigator", "CurrentVersion"), {"4.0"});
    case componentOutlookExpress5:
      return machineText("Software\\Microsoft\\Outlook Express\\Version Info", "Current")[0] >= '5';
    default:
      return FALSE;
  }
}

DWORD GetIEVersion() {
  CString rest = machineText("Software\\Microsoft\\Internet Explorer", "Version");
  DWORD version = 0;
  for (const int shift : {24, 16, 0}) {
    const int dot = rest.Find('.');
    if (dot < 0) return 0;
    version += static_cast<DWORD>(std::strtoul(rest.Left(dot), nullptr, 16)) << shift;
    rest = rest.Mid(dot + 1);
  }
  return version;
}

LONG ReconfigureBrowsers(BOOL ask, DWORD selection) {
  using InstallFunction = int(HWND, const char*, int, void*);
  const BoundLibrary engine(LoadOHLibraryEx("stagerun"));
  InstallFunction* install;
  if (!engine.find("Install", install)) return E_FAIL;
  for (const Browser& browser : browsers) {
    CString script = GetInstallDir();
    QvaPathAppend(script, browser.script);
    if (!(selection & browser.selection) || !IsComponentInstalled(browser.component) ||
        !FileExists(script))
      continue;
    if (ask && !userAgrees(browser)) continue;
    install(nullptr, script, 0, nullptr);
  }
  return ERROR_SUCCESS;
}
