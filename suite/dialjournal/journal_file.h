// Library-internal: the journal as a text file, a header and a line for each attempt. All programs
// take turns at it; a change replaces the whole file, so a reader never sees half of one.
#pragma once

#include <vector>

#include "suite/dialjournal/log_entry.h"

class JournalFile {
 public:
  static CString defaultPath();

  explicit JournalFile(const CString& path) : m_path(path) {}
  // None when there is no file, or one of another version.
  std::vector<CLogEntry> read() const;
  // Gives the entry its number. 0 or an error.
  LONG append(CLogEntry& entry, bool startsGroup) const;
  [[nodiscard]] LONG remove() const;

 private:
  static CString line(const CLogEntry& entry);
  static bool parse(const CString& line, CLogEntry& entry);
  LONG readEntries(std::vector<CLogEntry>& entries) const;

  CString m_path;
};
