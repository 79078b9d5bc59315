#include "suite/basekit/files.h"

#include "platform/kernel/kernel.h"

BOOL FileExists(const char* path) {
  const DWORD attributes = path ? GetFileAttributes(path) : INVALID_FILE_ATTRIBUTES;
  return attributes != INVALID_FILE_ATTRIBUTES && !(attributes & FILE_ATTRIBUTE_DIRECTORY);
}

void RewriteTextFile(const char* path, const CStringArray& lines) {
  const CString target = path;
  const int separator = target.ReverseFind('\\');
  const CString folder = separator >= 0 ? target.Left(separator + 1) : CString(".");
  char beside[MAX_PATH] = "";
  if (!GetTempFileName(folder, "qva", 0, beside)) {
    CFileException::ThrowOsError(static_cast<LONG>(GetLastError()), path);
  }
  try {
    CStdioFile file(beside, CFile::modeCreate | CFile::modeWrite | CFile::typeText);
    for (int i = 0; i < lines.GetSize(); ++i) file.WriteString(lines.GetAt(i) + "\n");
    file.Close();
    const DWORD attributes = GetFileAttributes(path);
    if (attributes != INVALID_FILE_ATTRIBUTES) SetFileAttributes(beside, attributes);
    if (!MoveFileEx(beside, path, MOVEFILE_REPLACE_EXISTING)) {
      CFileException::ThrowOsError(static_cast<LONG>(GetLastError()), path);
    }
  } catch (...) {
    DeleteFile(beside);
    throw;
  }
}
