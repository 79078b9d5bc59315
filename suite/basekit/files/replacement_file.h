// For the suite's libraries: a file on its way to its place.
#pragma once

#include "platform/kernel/files/drafts.h"
#include "platform/kernel/kernel.h"
#include "suite/basekit/files/files.h"

namespace basekit {

// Lies beside its target under another name until it is complete, so that nobody ever finds a part
// of it there: not after a kill, nor on a full disk. Removed when it isn't put in its place.
class ReplacementFile {
 public:
  explicit ReplacementFile(const char* target)
      : m_target(target), m_path(platform::makeDraft(target).c_str()) {}
  ~ReplacementFile() {
    if (m_isDone || m_path.IsEmpty()) return;
    SetFileAttributes(m_path, FILE_ATTRIBUTE_NORMAL);
    DeleteFile(m_path);
  }
  ReplacementFile(const ReplacementFile&) = delete;
  ReplacementFile& operator=(const ReplacementFile&) = delete;

  // Empty when it can't be made; the last error says why.
  LPCSTR path() const { return m_path; }
  // Once it is closed. On failure the target is as it was, and the last error says why.
  [[nodiscard]] bool putInPlace() { return m_isDone = replaceFileWith(m_target, m_path) != FALSE; }

 private:
  const CString m_target;
  const CString m_path;
  bool m_isDone = false;
};

}  // namespace basekit
