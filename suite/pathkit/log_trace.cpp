#include "suite/pathkit/log_trace.h"

#include "platform/kernel/kernel.h"
#include "suite/basekit/basekit.h"
#include "suite/basekit/registry/stored_value.h"

namespace {

// Read once: a log isn't switched on in the middle of what it is to show.
struct Switches {
  bool on = basekit::readNumber(basekit::versionKey, "Write To Log") != 0;
  int priority = static_cast<int>(basekit::readNumber(basekit::versionKey, "Log Priority"));
};

CString logFile() {
  CString path;
  GetWindowsTempDir(path);
  QvaPathAppend(path, "Quorvanta.log");
  return path;
}

// One writer at a time, so that no line ends up in another. The other programs' lines are short.
bool openForLine(CFile& file, const CString& path) {
  constexpr UINT flags =
      CFile::modeCreate | CFile::modeNoTruncate | CFile::modeWrite | CFile::shareDenyWrite;
  CFileException error;
  for (int attempt = 0; attempt < 50; ++attempt) {
    if (file.Open(path, flags, &error)) return true;
    if (error.m_cause != CFileException::sharingViolation) return false;
    Sleep(1);
  }
  return false;
}

CString lineOf(const char* text) {
  CString content = text;
  content.TrimRight("\r\n");
  content.Replace("\r\n", " ");
  content.Replace('\r', ' ');
  content.Replace('\n', ' ');
  CString line;
  line.Format("[%lu]:\t%s\r\n", GetCurrentThreadId(), content);
  return line;
}

CString endOf(const CString& path, DWORD keep) {
  CFile file(path, CFile::modeRead | CFile::shareDenyNone);
  const auto size = static_cast<UINT>(std::min<ULONGLONG>(keep, file.GetLength()));
  file.Seek(-static_cast<LONGLONG>(size), CFile::end);
  CString content;
  const UINT got = file.Read(content.GetBufferSetLength(static_cast<int>(size)), size);
  content.ReleaseBuffer(static_cast<int>(got));
  return content;
}

// A marker that is a line end is not kept, so that the log begins with a whole line.
CString fromMarker(const CString& content, const CString& marker) {
  const int found = marker.IsEmpty() ? -1 : content.Find(marker);
  if (found >= 0 && marker != "\n") return content.Mid(found);
  return content.Mid(content.Find('\n') + 1);
}

}  // namespace

bool CLogTrace::IsWanted(int priority) {
  static const Switches switches;
  return switches.on && priority >= switches.priority;
}

void CLogTrace::Trace(int priority, const char* text) {
  if (!IsWanted(priority)) return;
  CFile file;
  if (!openForLine(file, logFile())) return;
  const CString line = lineOf(text);
  try {
    file.SeekToEnd();
    file.Write(line.GetString(), static_cast<UINT>(line.GetLength()));
    file.Close();
  } catch (CFileException* exception) {
    exception->Delete();  // a full disk doesn't stop what is being traced
  }
}

BOOL CLogTrace::TruncateLog(DWORD limit, DWORD keep, const char* marker) {
  const CString path = logFile();
  CFileStatus status;
  if (!CFile::GetStatus(path, status) || status.m_size <= limit) return FALSE;
  try {
    RewriteFile(path, fromMarker(endOf(path, keep), marker));
    return TRUE;
  } catch (CFileException* exception) {
    exception->Delete();
    return FALSE;
  }
}
