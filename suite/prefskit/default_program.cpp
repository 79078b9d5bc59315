#include "suite/prefskit/default_program.h"

#include "platform/kernel/processes/processes.h"
#include "platform/kernel/system.h"
#include "platform/shell/opening.h"
#include "suite/basekit/basekit.h"
#include "suite/basekit/registry/stored_value.h"
#include "suite/pathkit/application_registration.h"

namespace prefskit {
namespace {

constexpr char explorerKey[] = "SOFTWARE\\Microsoft\\Internet Explorer";
constexpr char defaultsKey[] = "SOFTWARE\\Quorvanta Network\\5.0\\Default Clients";
constexpr char newestUnfit = '4';      // the first digit of its version
constexpr DWORD longestStart = 10000;  // milliseconds

CString machineText(LPCSTR key, LPCSTR name) {
  return basekit::readText(HKEY_LOCAL_MACHINE, key, name, CRegistry::permissionRead);
}

// As it stands when the result is too long.
CString expanded(const CString& text) {
  char buffer[MAX_PATH];
  const DWORD size = ExpandEnvironmentStrings(text, buffer, sizeof buffer);
  return size > 0 && size <= sizeof buffer ? CString(buffer) : text;
}

}  // namespace

CString programOf(const CString& command) {
  CString program = command;
  return !command.IsEmpty() && PathSplitCommandLine(program, nullptr, TRUE) ? program : CString();
}

CString suiteCommand(LPCSTR valueName) {
  const CString version = machineText(explorerKey, "Version");
  if (version.IsEmpty() || version[0] <= newestUnfit) return CString();
  const CString command = machineText(basekit::versionKey, valueName);
  return programOf(command).IsEmpty() ? CString() : command;
}

void registerHandler(LPCSTR protocol, const AddressHandler& handler) {
  CApplicationRegistration registration(protocol);
  registration.RegisterApplication(handler.command, handler.ddeCommand, handler.ddeApplication,
                                   handler.ddeTopic, nullptr);
  registration.SetDefaultIcon(handler.icon);
}

void announceAssociations() { SHChangeNotify(SHCNE_ASSOCCHANGED, SHCNF_IDLIST, nullptr, nullptr); }

bool wasMadeDefault(LPCSTR protocol, const CString& client) {
  return machineText(defaultsKey, protocol) == client;
}

void noteMadeDefault(LPCSTR protocol, const CString& client) {
  basekit::noteValue(HKEY_LOCAL_MACHINE, defaultsKey, protocol, client);
}

CString quoted(const CString& path) { return "\"" + path + "\""; }

CString quotedAddress(const CString& address) {
  CString text;
  for (const char character : address.view()) {
    if (character == '"' || static_cast<unsigned char>(character) < ' ' || character == 0x7F)
      text.Format("%s%%%02X", CString(text), static_cast<unsigned char>(character));
    else
      text += character;
  }
  // A backslash before the closing quote would take it for a part of the text.
  for (int last = text.GetLength() - 1; last >= 0 && text[last] == '\\'; --last) text += '\\';
  return quoted(text);
}

bool startProgram(const CString& program, const CString& arguments) {
  const CString path = expanded(program);
  if (path.IsEmpty()) return false;
  CString command = path[0] == '"' ? path : quoted(path);
  if (!arguments.IsEmpty()) command += " " + arguments;
  STARTUPINFO startup{};
  startup.cb = sizeof startup;
  PROCESS_INFORMATION process{};
  if (!CreateProcess(nullptr, command, nullptr, nullptr, FALSE, 0, nullptr, nullptr, &startup,
                     &process))
    return false;
  WaitForInputIdle(process.hProcess, longestStart);
  CloseHandle(process.hThread);
  CloseHandle(process.hProcess);
  return true;
}

}  // namespace prefskit
