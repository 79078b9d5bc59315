// A mailbox file: messages one after the other, each behind a line that begins with "From ". Lines
// of a message that begin so have a ">" before them.
#pragma once

#include <string>

#include "platform/classlib/classlib.h"

// Throws a CFileException when the disk is full.
class CMailboxWriter {
 public:
  explicit CMailboxWriter(const CString& path)
      : m_file(path, CFile::modeCreate | CFile::modeWrite | CFile::shareExclusive) {}

  // A message that begins with "From " brings the line between messages itself.
  void Add(std::string_view message);

 private:
  void Write(std::string_view text) { m_file.Write(text.data(), static_cast<UINT>(text.size())); }

  CFile m_file;
};

class CMailboxReader {
 public:
  explicit CMailboxReader(const CString& path);

  // Writes the next message into a file of its own. Throws a CFileException when that fails.
  void Extract(const CString& path);

 private:
  CStdioFile m_file;
};
