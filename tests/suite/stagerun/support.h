// A package to install, with its script and files.
#pragma once

#include "platform/kernel/files/files.h"
#include "platform/kernel/processes/pace.h"
#include "platform/windows/manager/test.h"
#include "suite/basekit/basekit.h"
#include "suite/setup/stagerun/stagerun.h"

// Lays out a small package on drive C and reads back what an installation made of it. The tests
// write or age files, run the engine, and then ask for file contents, registry values, shared
// counts and the stage. Missing files and values come back as "(missing)", so a test can compare
// them like any other text. makeDemoPackage can be called again to undo changes to the script and
// the package's files.
inline void writeFile(LPCSTR path, const std::string& bytes) {
  // Takes everything before the last backslash as the folder, C:\pkg for C:\pkg\DEMO.CFG, so the
  // path needs at least one.
  CreateDirectoryPath(std::string(path).substr(0, std::string(path).rfind('\\')).c_str());
  CFile file(path, CFile::modeCreate | CFile::modeWrite);
  file.Write(bytes.data(), static_cast<UINT>(bytes.size()));
}

// "(missing)" without such a file.
inline std::string readFile(LPCSTR path) {
  if (!FileExists(path)) return "(missing)";
  return std::string(readFileContent(path).view());
}

inline void setAge(LPCSTR path, int seconds) {
  CTime time = CTime::GetCurrentTime() - CTimeSpan(seconds);
  CFile file(path, CFile::modeReadWrite | CFile::shareDenyNone);
  FileSetTime(file, time, fileTimeModified);
}

inline DWORD sharedCount(LPCSTR file) {
  // Stands for a file that nobody has counted.
  DWORD count = 0;
  CRegistry registry;
  registry.Connect(HKEY_LOCAL_MACHINE);
  registry.OpenKey("Software\\Microsoft\\Windows\\CurrentVersion\\SharedDLLs");
  registry.GetValue(file, count);
  return count;
}

inline std::string registryText(LPCSTR key, LPCSTR name) {
  CString text;
  CRegistry registry;
  registry.Connect(HKEY_LOCAL_MACHINE);
  if (!registry.OpenKey(key) || !registry.GetValue(name, text)) return "(missing)";
  return std::string(text.view());
}

inline int stage() {
  // A new object for each call, so that a stage set by another process in the meantime is seen.
  CSetupData data;
  return data.GetMinorStatus();
}

inline constexpr char demoScript[] = "C:\\pkg\\DEMO.CFG";
// In a file's line, an empty third field means DefInstallDir, the fifth is the new name and the
// sixth holds flags. So b.txt becomes sub\c.txt and is shared.
inline constexpr char demoText[] =
    "[Misc Values]\r\n"
    "UniqueName=Demo\r\n"
    "Title=Demo\r\n"
    "PromptForDest=0\r\n"
    "DefInstallDir=C:\\Apps\\Demo\r\n"
    "[Files]\r\n"
    "a.txt=CD,5,,C:\\pkg\r\n"
    "b.txt=CD,5,C:\\Apps\\Demo\\sub,C:\\pkg,c.txt,SHR\r\n"
    "d.txt=CD,5,,C:\\pkg,,COR\r\n"
    "[Registry]\r\n"
    "demo.reg=C:\\pkg\r\n"
    "[ShortCuts]\r\n"
    "a.txt=C:\\Apps\\Demo,Demo File,C:\\Links,,0,\r\n";

// Each file has its own letter five times, "aaaaa" for a.txt, which matches the size of 5 in the
// script. C:\Apps is made in advance, so it isn't the installation's to take away.
inline void makeDemoPackage() {
  writeFile(demoScript, demoText);
  for (const char* name : {"a", "b", "d"})
    writeFile(("C:\\pkg\\" + std::string(name) + ".txt").c_str(), std::string(5, *name));
  writeFile(
      "C:\\pkg\\demo.reg",
      "REGEDIT4\r\n\r\n[HKEY_LOCAL_MACHINE\\SOFTWARE\\DemoTest]\r\n\"Dir\"=\"{USER_DIR}\"\r\n");
  CreateDirectoryPath("C:\\Apps");
}
