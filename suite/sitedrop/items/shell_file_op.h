// Copying, moving, renaming and deleting local files as the desktop does.
#pragma once

#include "platform/shell/shell.h"
#include "suite/sitedrop/items/file_data.h"

class CWnd;

class CShellFileOp {
 public:
  explicit CShellFileOp(CWnd* owner) : m_pOwner(owner) {}

  void AddFile(const CString& path) { Append(m_from, path); }
  void AddFiles(const CFileDataList& files);
  void SetTarget(const CString& path) { Append(m_to, path); }
  void SetFlags(WORD flags) { m_wFlags = flags; }

  // 0 when all is done; else the user was told, or didn't want it.
  int Copy() { return Run(FO_COPY); }
  int Delete() { return Run(FO_DELETE); }  // into the trash
  [[nodiscard]] int Move() { return Run(FO_MOVE); }
  [[nodiscard]] int Rename() { return Run(FO_RENAME); }

 private:
  static void Append(std::string& list, const CString& path);
  int Run(UINT function);

  CWnd* m_pOwner;
  std::string m_from;  // each path with its closing zero
  std::string m_to;
  WORD m_wFlags = FOF_ALLOWUNDO;
};

CString GetMyDocumentsPath();
CString GetDesktopPath();
