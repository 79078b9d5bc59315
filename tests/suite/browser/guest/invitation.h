// Guest components in the shell, whether it runs in the test or as a program.
#pragma once

#include "suite/browser/component.h"
#include "tests/suite/dialhub/support.h"

// Registers a copy of the guest component.
inline void invite(const CString& name, DWORD priority, bool isMissing = false) {
  const CString file = "C:\\Quorvanta\\" + name + ".dll";
  if (!isMissing) CopyFile(dialtest::programFolder() + "\\guest.dll", file, FALSE);
  static int number = 0;
  CString key;
  key.Format("%s\\{0000000%d-E792-11D2-8596-0050041B9D8E}", CString(shell::componentsKey),
             ++number);
  basekit::writeValue(HKEY_LOCAL_MACHINE, key, "Component", file);
  basekit::writeValue(HKEY_LOCAL_MACHINE, key, "Internal Name", name);
  basekit::writeValue(HKEY_LOCAL_MACHINE, key, "Priority", priority);
}
inline void tell(const CString& guest, LPCSTR function, LPCSTR part) {
  basekit::writeValue(HKEY_LOCAL_MACHINE, "SOFTWARE\\Guests\\" + guest, function, CString(part));
}

// The calls that guests noted since they were last taken: "name.function", one a line.
inline std::vector<std::string> seeCalls() {
  std::vector<std::string> calls;
  CStdioFile file;
  CString line;
  // Else a guest couldn't note what it is called for meanwhile.
  if (file.Open("C:\\calls.txt", CFile::modeRead | CFile::shareDenyNone))
    while (file.ReadString(line)) calls.emplace_back(line.GetString());
  return calls;
}
inline std::vector<std::string> takeCalls() {
  std::vector<std::string> calls = seeCalls();
  DeleteFile("C:\\calls.txt");
  return calls;
}
inline std::vector<std::string> takeCalls(const std::string& function) {
  std::vector<std::string> calls = takeCalls();
  std::erase_if(calls, [&](const std::string& call) { return !call.ends_with("." + function); });
  return calls;
}
