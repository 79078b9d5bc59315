#include "suite/basekit/files/install_log.h"

#include "platform/kernel/errors.h"
#include "suite/basekit/report.h"

CInstallLog::CInstallLog(const CString& path) : m_strPath(path) { SetFilePath(path); }

BOOL CInstallLog::Open(CFileException* error) {
  return Open(m_strPath, modeRead | shareDenyNone | typeText, error);
}

BOOL CInstallLog::Read(DWORD* event, CString& text) {
  CString line;
  if (!ReadString(line)) return FALSE;
  const int comma = line.Find(',');
  if (comma < 0) return FALSE;
  *event = static_cast<DWORD>(std::strtoul(line, nullptr, 10));
  text = line.Mid(comma + 1);
  return TRUE;
}

LONG CInstallLog::Append(DWORD event, const char* text) {
  if (m_strPath.IsEmpty()) return ERROR_SUCCESS;
  CStdioFile log;
  CFileException error;
  if (!log.Open(m_strPath, modeCreate | modeNoTruncate | modeWrite | shareDenyWrite | typeText,
                &error)) {
    return error.m_cause;
  }
  try {
    log.SeekToEnd();
    CString line;
    line.Format("%lu,%s\n", event, text);
    log.WriteString(line);
    log.Close();
  } catch (CException* exception) {
    return reportAndDelete(exception);
  }
  return ERROR_SUCCESS;
}

LONG CInstallLog::Reset() {
  if (m_strPath.IsEmpty()) return ERROR_SUCCESS;
  try {
    Remove(m_strPath);
  } catch (CFileException* exception) {
    if (exception->m_cause == CFileException::fileNotFound ||
        exception->m_cause == CFileException::badPath) {
      exception->Delete();
      return ERROR_SUCCESS;
    }
    return reportAndDelete(exception);
  }
  return ERROR_SUCCESS;
}

LONG LogInstallEvent(const char* log, DWORD event, const char* text) {
  if (!log || !*log) return ERROR_INVALID_PARAMETER;
  return CInstallLog(log).Append(event, text);
}

LONG ResetInstallLog(const char* log) {
  if (!log || !*log) return E_FAIL;
  return CInstallLog(log).Reset();
}
