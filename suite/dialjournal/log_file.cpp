#include "suite/dialjournal/log_file.h"

#include "suite/dialjournal/journal_file.h"

CLogFile::CLogFile(const char* path)
    : m_strPath(path ? CString(path) : JournalFile::defaultPath()) {}

BOOL CLogFile::Read(CLogEntry& entry) {
  if (!m_read) m_entries = JournalFile(m_strPath).read();
  m_read = true;
  if (m_next == m_entries.size()) return FALSE;
  entry = m_entries[m_next++];
  return TRUE;
}

LONG CLogFile::Reset() {
  m_entries.clear();
  m_next = 0;
  m_read = false;
  return JournalFile(m_strPath).remove();
}
