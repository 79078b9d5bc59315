#include "suite/basekit/programs/startup_programs.h"

#include "suite/basekit/registry/stored_value.h"

using namespace basekit;

namespace {

const char* nameOrSetup(const char* name) { return name ? name : "Quorvanta 5.0 Setup"; }

}  // namespace

BOOL SetRunOnce(const char* command, const char* name) {
  return writeValue(HKEY_LOCAL_MACHINE, windowsRunOnceKey, nameOrSetup(name), CString(command));
}

BOOL ResetRunOnce(const char* name) {
  return deleteValue(HKEY_LOCAL_MACHINE, windowsRunOnceKey, nameOrSetup(name));
}

BOOL SetAutoRun(const char* name, const char* program, const char* arguments) {
  if (!program) return FALSE;
  CString command = program;
  if (command[0] != '"') command = '"' + command;
  if (command.GetLength() == 1 || command[command.GetLength() - 1] != '"') command += '"';
  if (arguments && *arguments) command += CString(" ") + arguments;
  return writeValue(HKEY_LOCAL_MACHINE, windowsRunKey, nameOrSetup(name && *name ? name : nullptr),
                    command);
}

BOOL GetAutoRun(const char* name, CString& command) {
  command.Empty();
  CRegistry registry;
  return name && createKey(registry, HKEY_LOCAL_MACHINE, windowsRunKey) &&
         registry.GetValue(name, command);
}

BOOL ResetAutoRun(const char* name) {
  return deleteValue(HKEY_LOCAL_MACHINE, windowsRunKey, nameOrSetup(name));
}
