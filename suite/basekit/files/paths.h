// Paths. Functions that edit one change it in place and return its text; all but QvaPathAppend
// turn its forward slashes into backslashes first.
#pragma once

#include "platform/classlib/classlib.h"

class CDC;
class CRect;

// Joins `part` to `path` with one backslash. An empty path stays empty; an empty part leaves a
// backslash at the end.
EXPORTED const char* QvaPathAppend(CString& path, const char* part);
// The same as a path of its own.
inline CString pathJoin(CString path, const char* part) {
  QvaPathAppend(path, part);
  return path;
}
EXPORTED void PathNormalize(CString& path);
// Without a backslash at the end.
EXPORTED const char* PathCutSlash(CString& path);
// The folder. A name without one stays.
EXPORTED const char* PathCutFileName(CString& path);
// Everything before the last dot.
EXPORTED const char* PathCutExtension(CString& path);
// The file name.
EXPORTED const char* PathCutPath(CString& path);
// The path keeps the folder, `name` gets the file name and is returned.
EXPORTED const char* PathSeparateFileName(CString& path, CString& name);
// The extension with its dot, empty without one.
EXPORTED const char* GetFileExtention(CString& path, CString& extension);
inline const char* GetFileExtention(const CString& path, CString& extension) {
  CString copy = path;
  return GetFileExtention(copy, extension);
}
// Shortens the path in its middle until it fits the rectangle when it is drawn.
EXPORTED const char* PathShortenFileNameRect(CString& path, CDC& context, CRect& area);

// Whether it is a folder. Network paths are never looked at.
EXPORTED BOOL PathExists(const char* folder);
// The running program's folder, without a backslash at the end.
EXPORTED const char* GetModulePath(CString& path);
// Where Windows says that a program lies; empty when it doesn't know.
EXPORTED CString GetAppPath(const char* program);
// The temporary folder; empty when there is none.
EXPORTED const char* GetWindowsTempDir(CString& dir);
// Creates all missing folders of a path on a drive. Each one made is noted in the install log.
EXPORTED BOOL CreateDirectoryPath(const char* path, const char* installLog = nullptr);
