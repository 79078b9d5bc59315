// The files that could not be replaced or deleted while they were in use.
#pragma once

#include "platform/classlib/classlib.h"

// One list file: lines "target=source" in its section "Rename", the newest first; "NUL" as target
// means that the source is deleted.
class RenameList {
 public:
  explicit RenameList(const CString& file) : m_strFile(file) {}

  bool IsEmpty() const;
  // Takes each line off the list once it is done. False: one failed; it stays with all behind it.
  bool WorkThrough();

 private:
  bool Do(const CString& target, const CString& source);

  const CString m_strFile;
  std::vector<CString> m_seen;  // targets, in capital letters
};
