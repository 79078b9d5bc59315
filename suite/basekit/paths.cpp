#include "suite/basekit/paths.h"

#include "platform/kernel/kernel.h"
#include "suite/basekit/install_log.h"

const char* QvaPathAppend(CString& path, const char* part) {
  if (path.IsEmpty()) return path;
  const CString added = part;
  const bool pathEnds = path[path.GetLength() - 1] == '\\';
  const bool partBegins = added[0] == '\\';
  if (pathEnds && partBegins) path = path.Left(path.GetLength() - 1);
  if (!pathEnds && !partBegins) path += '\\';
  path += added;
  return path;
}

void PathNormalize(CString& path) { path.Replace('/', '\\'); }

const char* GetWindowsTempDir(CString& dir) {
  char folder[MAX_PATH] = "";
  char current[MAX_PATH] = "";
  const DWORD length = GetTempPath(sizeof folder, folder);
  GetCurrentDirectory(sizeof current, current);
  if (length > 0 && length < sizeof folder && std::strcmp(folder, current) != 0) {
    dir = folder;
    return dir;
  }
  GetWindowsDirectory(folder, sizeof folder);
  dir = folder;
  QvaPathAppend(dir, "TEMP");
  if (!CreateDirectoryPath(dir)) dir.Empty();
  return dir;
}

BOOL CreateDirectoryPath(const char* path, const char* installLog) {
  const CString given = path;
  CString normalized = given;
  PathNormalize(normalized);
  int separator = normalized.Find('\\');
  if (separator != 2) return FALSE;
  while (separator >= 0) {
    separator = normalized.Find('\\', separator + 1);
    const CString folder = separator >= 0 ? given.Left(separator) : given;
    if (CreateDirectory(folder, nullptr)) {
      if (installLog) LogInstallEvent(installLog, installEventFolderCreated, folder);
    } else if (GetLastError() != ERROR_ALREADY_EXISTS) {
      return FALSE;
    }
  }
  return TRUE;
}
