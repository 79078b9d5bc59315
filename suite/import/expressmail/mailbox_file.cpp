#include "suite/import/expressmail/mailbox_file.h"

namespace {

constexpr std::string_view separator = "From ";
constexpr std::string_view ownSeparator = "From ????@???? 1 Jan 1965 00:00:00\r\n";
constexpr std::string_view lineEnd = "\r\n";

}  // namespace

void CMailboxWriter::Add(std::string_view message) {
  if (!message.starts_with(separator)) Write(ownSeparator);
  std::size_t written = 0;
  for (std::size_t found = 0; (found = message.find(separator, found + 1)) != message.npos;) {
    if (message[found - 1] != '\n' && message[found - 1] != '\r') continue;
    Write(message.substr(written, found - written));
    Write(">");
    written = found;
  }
  Write(message.substr(written));
  if (!message.ends_with(lineEnd)) Write(lineEnd);
}

CMailboxReader::CMailboxReader(const CString& path)
    : m_file(path, CFile::modeRead | CFile::typeText | CFile::shareDenyWrite) {
  CString first;
  m_file.ReadString(first);
}

void CMailboxReader::Extract(const CString& path) {
  CStdioFile message(path, CFile::modeCreate | CFile::modeWrite | CFile::typeText);
  for (CString line; m_file.ReadString(line) && !line.view().starts_with(separator);) {
    line += '\n';
    message.Write(line.GetString(), static_cast<UINT>(line.GetLength()));
  }
  message.Close();
}
