#include "suite/basekit/files/next_start.h"

#include "platform/kernel/kernel.h"
#include "suite/basekit/files/files.h"
#include "suite/basekit/files/folders.h"
#include "suite/basekit/files/paths.h"
#include "suite/basekit/programs/bound_library.h"
#include "suite/basekit/programs/program_lock.h"
#include "suite/basekit/registry/stored_value.h"
#include "suite/basekit/trace.h"
#include "suite/basekit/windows_system.h"

using namespace basekit;

namespace {

constexpr char renameSection[] = "[Rename]";

// The folder as every Windows can read it at its start, the file with its long name. A file that
// doesn't exist yet keeps its path.
CString listedPath(const char* path) {
  char shortPath[MAX_PATH] = "";
  const DWORD length = GetShortPathName(path, shortPath, sizeof shortPath);
  CString listed = path, name = path;
  if (length == 0 || length >= sizeof shortPath) return listed;
  listed = shortPath;
  PathCutFileName(listed);
  QvaPathAppend(listed, PathCutPath(name));
  return listed;
}

CStringArray linesOf(const CString& path) {
  CStringArray lines;
  if (!FileExists(path)) return lines;
  CStdioFile file(path, CFile::modeRead | CFile::shareDenyWrite | CFile::typeText);
  for (CString line; file.ReadString(line);) lines.Add(line);
  return lines;
}

// Right behind the section's head, which is added when there is none.
void addToSection(CStringArray& lines, const CString& line) {
  int head = 0;
  while (head < lines.GetSize() && lines.GetAt(head).Left(8).CompareNoCase(renameSection) != 0) {
    ++head;
  }
  if (head == lines.GetSize()) lines.Add(CString(renameSection));
  lines.InsertAt(head + 1, line);
}

bool runBootHelper(const CString& listFile) {
  const CString key = CString("Software\\Microsoft\\Windows\\CurrentVersion\\") +
                      (WindowsNT() ? "RunOnce" : "RunServicesOnce");
  CRegistry registry;
  return openKey(registry, HKEY_LOCAL_MACHINE, key) &&
         registry.SetValue("update", "bootfix.EXE " + listFile);
}

}  // namespace

BOOL QVAMoveFileEx(const char* target, const char* source) {
  const BoundLibrary kernel("KERNEL32.DLL");
  decltype(MoveFileEx)* move;
  return kernel.find("MoveFileExA", move) && move(source, target, MOVEFILE_DELAY_UNTIL_REBOOT);
}

BOOL AddFileToWinInit(const char* target, const char* source, int mode) {
  if (WindowsNT()) {
    const BOOL queued = QVAMoveFileEx(target, source);
    if (mode == nextStartBySystem) return queued;
  }
  const CString listFile =
      windowsFolder() + (mode == nextStartByBootHelper ? "\\bootfix.ini" : "\\wininit.ini");
  CString line = (target ? listedPath(target) : CString("NUL")) + "=" + listedPath(source);
  const ProgramLock list("Q50_NextStart_Mutex");
  try {
    CStringArray lines = linesOf(listFile);
    addToSection(lines, line.MakeLower());
    rewriteTextFile(listFile, lines);
  } catch (CFileException* exception) {
    exception->Delete();
    return FALSE;
  }
  return mode == nextStartBySystem || runBootHelper(listFile);
}

BOOL CleanUpTemps() {
  CString sourcePath, savedLayout;
  if (readValue(HKEY_LOCAL_MACHINE, versionKey, "SavedMSDH", sourcePath) &&
      writeValue(HKEY_LOCAL_MACHINE, windowsSetupKey, "SourcePath", sourcePath)) {
    deleteValue(HKEY_LOCAL_MACHINE, versionKey, "SavedMSDH");
  }
  if (!readValue(HKEY_LOCAL_MACHINE, versionKey, "SavedLINF", savedLayout)) return TRUE;
  const bool restored =
      replaceFileWith(windowsFolder() + "\\INF\\LAYOUT.INF", savedLayout) != FALSE;
  const auto cause = static_cast<LONG>(GetLastError());
  // A copy that only can't be put back now is still needed.
  if (restored || !FileExists(savedLayout)) {
    deleteValue(HKEY_LOCAL_MACHINE, versionKey, "SavedLINF");
  }
  if (!restored) {
    _TRACE("File %s not found, cause = %d\n", savedLayout,
           CFileException::OsErrorToException(cause));
  }
  return restored;
}
