// The program that Windows has for registry scripts, as far as other programs start it:
//   RegEdit.exe -s C:\My Folder\Script.reg
// Everything behind the switch is the file's path.
#include "platform/kernel/processes/command_line.h"
#include "platform/kernel/processes/processes.h"
#include "suite/basekit/registry/registry_import.h"

int main() {
  CString script = platform::splitProgram(GetCommandLine()).rest.c_str();
  if (script.Left(2).CompareNoCase("-s") == 0 || script.Left(2).CompareNoCase("/s") == 0) {
    script = script.Mid(2);
  }
  script.TrimLeft();
  script.TrimRight();
  if (script.GetLength() > 1 && script[0] == '"') script = script.Mid(1, script.GetLength() - 2);
  return script.IsEmpty() ? 2 : CRegistryImport().Import(script) == ERROR_SUCCESS ? 0 : 1;
}
