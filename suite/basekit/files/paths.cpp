#include "suite/basekit/files/paths.h"

#include "platform/kernel/kernel.h"
#include "platform/windows/painting/gdi.h"
#include "suite/basekit/files/folders.h"
#include "suite/basekit/files/install_log.h"
#include "suite/basekit/framework_handles.h"
#include "suite/basekit/registry/stored_value.h"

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

const char* PathCutSlash(CString& path) {
  PathNormalize(path);
  if (path[path.GetLength() - 1] == '\\') path = path.Left(path.GetLength() - 1);
  return path;
}

const char* PathCutFileName(CString& path) {
  PathNormalize(path);
  const int separator = path.ReverseFind('\\');
  if (separator >= 0) path = path.Left(separator);
  return path;
}

const char* PathCutExtension(CString& path) {
  PathNormalize(path);
  const int dot = path.ReverseFind('.');
  if (dot >= 0) path = path.Left(dot);
  return path;
}

const char* PathCutPath(CString& path) {
  PathNormalize(path);
  path = path.Mid(path.ReverseFind('\\') + 1);
  return path;
}

const char* PathSeparateFileName(CString& path, CString& name) {
  name = path;
  PathCutFileName(path);
  return PathCutPath(name);
}

const char* GetFileExtention(CString& path, CString& extension) {
  extension.Empty();
  PathNormalize(path);
  const int dot = path.ReverseFind('.');
  if (dot > path.ReverseFind('\\')) extension = path.Mid(dot);
  return extension;
}

const char* PathShortenFileNameRect(CString& path, CDC& context, CRect& area) {
  if (path.GetLength() >= MAX_PATH) return path;
  char text[MAX_PATH + 4] = "";
  std::memcpy(text, path.GetString(), static_cast<std::size_t>(path.GetLength()));
  constexpr UINT format =
      DT_SINGLELINE | DT_CALCRECT | DT_NOPREFIX | DT_PATH_ELLIPSIS | DT_MODIFYSTRING;
  if (DrawTextEx(handleOf(context), text, -1, &rectangleOf(area), format, nullptr)) path = text;
  return path;
}

BOOL PathExists(const char* folder) {
  const CString path = folder;
  if (path.IsEmpty() || path.Left(2) == "\\\\") return FALSE;
  // Also a relative name counts as one of the drive that its first letter names.
  const int drive = platform::upperCase(path[0]) - 'A';
  if (drive < 0 || drive > 25 || !(GetLogicalDrives() >> drive & 1)) return FALSE;
  return basekit::isFolder(path);
}

const char* GetModulePath(CString& path) {
  char file[MAX_PATH] = "";
  GetModuleFileName(AfxGetInstanceHandle(), file, sizeof file);
  path = file;
  return PathCutFileName(path);
}

CString GetAppPath(const char* program) {
  CString key = basekit::appPathsKey;
  QvaPathAppend(key, program);
  return basekit::readText(HKEY_LOCAL_MACHINE, key, "", CRegistry::permissionRead);
}

const char* GetWindowsTempDir(CString& dir) {
  char folder[MAX_PATH] = "";
  char current[MAX_PATH] = "";
  const DWORD length = GetTempPath(sizeof folder, folder);
  GetCurrentDirectory(sizeof current, current);
  if (length > 0 && length < sizeof folder && std::strcmp(folder, current) != 0) {
    dir = folder;
    return dir;
  }
  dir = pathJoin(basekit::windowsFolder(), "TEMP");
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
    if (PathExists(folder)) continue;
    // Logged first where the log's own folder exists: what a kill leaves behind unlogged stays.
    const bool logged =
        installLog && LogInstallEvent(installLog, installEventFolderCreated, folder) == 0;
    if (!CreateDirectory(folder, nullptr) && GetLastError() != ERROR_ALREADY_EXISTS) return FALSE;
    if (installLog && !logged) LogInstallEvent(installLog, installEventFolderCreated, folder);
  }
  return TRUE;
}
