// Reads the journal of connection attempts.
#pragma once

#include <vector>

#include "suite/dialjournal/log_entry.h"

class EXPORTED CLogFile : public CObject {
 public:
  // Null: the default journal. Opens nothing.
  explicit CLogFile(const char* path = nullptr);
  ~CLogFile() override = default;

  // The next entry, oldest first; FALSE behind the last one. The first call reads the whole file.
  BOOL Read(CLogEntry& entry);
  // Deletes the file and starts afresh. 0, also when there was none, else the error.
  [[nodiscard]] LONG Reset();

 private:
  CString m_strPath;
  std::vector<CLogEntry> m_entries;
  std::size_t m_next = 0;
  bool m_read = false;
};
