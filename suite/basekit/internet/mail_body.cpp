#include "suite/basekit/internet/mail_body.h"

#include "platform/kernel/kernel.h"
#include "suite/basekit/files/files.h"
#include "suite/basekit/report.h"
#include "suite/basekit/text.h"

namespace {

constexpr int longestLine = 60;

bool isReadOnly(const char* path) {
  const DWORD attributes = GetFileAttributes(path);
  return attributes != INVALID_FILE_ATTRIBUTES && (attributes & FILE_ATTRIBUTE_READONLY);
}

}  // namespace

// Bare line feeds in a row count as one line end. With carriage returns before them they keep the
// empty lines; a carriage return within a line ends it too.
void CMailBody::BrakeMailStream(const char* text) {
  m_lines.RemoveAll();
  const CString whole = text;
  for (int start = 0; start < whole.GetLength();) {
    int end = whole.Find('\n', start);
    if (end < 0) end = whole.GetLength();
    if (end > start) {
      CString lines = whole.Mid(start, end - start);
      lines.TrimRight('\r');
      int first = 0;
      for (int next = lines.Find('\r'); next >= 0; next = lines.Find('\r', first)) {
        WrapLine(lines.Mid(first, next - first));
        first = next + 1;
      }
      WrapLine(lines.Mid(first));
    }
    start = end + 1;
  }
}

// The next line begins with the blank at which this one was cut.
void CMailBody::WrapLine(const CString& line) {
  int start = 0;
  while (line.GetLength() - start > longestLine) {
    int length = longestLine;
    while (length > 0 && line[start + length] != ' ') --length;
    if (length == 0) length = cutToSize(line.Mid(start), longestLine).GetLength();
    m_lines.Add(line.Mid(start, length) + "\r\n");
    start += length;
  }
  m_lines.Add(line.Mid(start) + "\r\n");
}

void CMailBody::MakeMailStream(CString& out) const {
  for (int i = 0; i < m_lines.GetSize(); ++i) out += m_lines.GetAt(i);
}

LONG ReadMailBody(const char* path, CString& text) {
  CFile file;
  CFileException error;
  if (!file.Open(path, CFile::modeRead | CFile::shareDenyWrite, &error)) return error.m_cause;
  try {
    std::string content(file.GetLength(), '\0');
    if (content.empty()) return ERROR_INVALID_DATA;
    content.resize(file.Read(content.data(), static_cast<UINT>(content.size())));
    text = CString(std::move(content));
  } catch (CException* exception) {
    return reportAndDelete(exception);
  }
  return ERROR_SUCCESS;
}

LONG WriteMailBody(const char* path, const CString& text) {
  if (isReadOnly(path)) SetFileAttributes(path, GetFileAttributes(path) & ~FILE_ATTRIBUTE_READONLY);
  try {
    RewriteFile(path, text);
  } catch (CFileException* exception) {
    const LONG result = exception->m_lOsError;
    exception->Delete();
    return result;
  }
  return ERROR_SUCCESS;
}
