#include "suite/accessbook/text_file.h"

#include "platform/windows/manager/dialogs/dialogs.h"
#include "suite/basekit/files/paths.h"
#include "suite/basekit/registry/settings.h"

namespace accessbook {

CString installedPath(const char* file) {
  CString path = GetInstallDir();
  if (path.IsEmpty()) GetModulePath(path);
  QvaPathAppend(path, file);
  return path;
}

LONG openText(CStdioFile& file, const CString& path) {
  CFileException exception;
  constexpr UINT flags = CFile::modeRead | CFile::shareDenyNone | CFile::typeText;
  return file.Open(path, flags, &exception) ? CFileException::none : exception.m_cause;
}

LONG reportAndDelete(CFileException* exception) {
  const LONG error = exception->m_lOsError;
  exception->ReportError(MB_ICONSTOP);
  exception->Delete();
  return error;
}

}  // namespace accessbook
