#include "suite/sitedrop/items/shell_file_op.h"

#include "platform/windows/framework/framework.h"

namespace {

CString specialFolder(int folder, const char* otherwise) {
  char path[MAX_PATH] = "";
  return SHGetSpecialFolderPath(nullptr, path, folder, TRUE) ? path : otherwise;
}

}  // namespace

void CShellFileOp::Append(std::string& list, const CString& path) {
  list += path.GetString();
  list += '\0';
}

void CShellFileOp::AddFiles(const CFileDataList& files) {
  for (const CFileData& file : files) AddFile(file.m_strPath);
}

int CShellFileOp::Run(UINT function) {
  SHFILEOPSTRUCT operation{};
  operation.hwnd = m_pOwner ? m_pOwner->m_hWnd : HWND();
  operation.wFunc = function;
  operation.pFrom = m_from.c_str();  // ends with two zeros
  operation.pTo = m_to.c_str();
  operation.fFlags = m_wFlags;
  const int result = SHFileOperation(&operation);
  return operation.fAnyOperationsAborted ? ERROR_CANCELLED : result;
}

CString GetMyDocumentsPath() { return specialFolder(CSIDL_PERSONAL, "C:\\My Documents"); }
CString GetDesktopPath() { return specialFolder(CSIDL_DESKTOP, "C:\\"); }
