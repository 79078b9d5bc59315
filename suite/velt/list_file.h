// A downloaded list on its way into the installation folder.
#pragma once

#include "platform/classlib/classlib.h"

// The lines gather in a temporary file, which takes the old list's place only when Commit is
// called; the old one stays as its backup. Without Commit nothing changes. Failures are FALSE.
class CListFile {
 public:
  CListFile() = default;
  ~CListFile();
  CListFile(const CListFile&) = delete;
  CListFile& operator=(const CListFile&) = delete;

  bool SetTarget(const char* name);
  const CString& GetTarget() const { return m_target; }
  // Of the present list; empty when there is none.
  bool ReadFirstLine(CString& line) const;
  [[nodiscard]] bool WriteLine(const CString& text);
  // True also when nothing was written.
  [[nodiscard]] bool Commit();

 private:
  bool OpenTemporaryFile();
  void Discard();
  void ReplaceTarget() const;
  void KeepBackup() const;

  CString m_folder;
  CString m_target;
  CStdioFile m_file;
  CString m_temporary;  // empty: nothing was written
};
