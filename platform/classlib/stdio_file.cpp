#include <cstring>
#include <utility>

#include "platform/classlib/file.h"

IMPLEMENT_DYNAMIC(CStdioFile, CFile)

namespace {
constexpr UINT blockSize = 16384;
}

CStdioFile::CStdioFile() = default;

CStdioFile::CStdioFile(LPCSTR name, UINT openFlags)
    : CFile(name, openFlags), text_((openFlags & typeBinary) == 0) {}

CStdioFile::~CStdioFile() {
  if (m_hFile == hFileNull) return;
  try {
    CStdioFile::Close();
  } catch (CException* error) {
    error->Delete();
  }
}

BOOL CStdioFile::Open(LPCSTR name, UINT openFlags, CFileException* error) {
  if (m_hFile != hFileNull) CStdioFile::Close();
  text_ = (openFlags & typeBinary) == 0;
  return CFile::Open(name, openFlags, error);
}

void CStdioFile::Close() {
  WriteBuffer();
  DropBuffer();
  CFile::Close();
}

void CStdioFile::Abort() {
  writing_ = false;
  DropBuffer();
  CFile::Abort();
}

// Adds a block to what was read ahead. False: the file has ended.
bool CStdioFile::Fill() {
  WriteBuffer();
  buffer_.erase(0, position_);
  position_ = 0;
  const std::size_t before = buffer_.size();
  buffer_.resize(before + blockSize);
  const UINT read = CFile::Read(buffer_.data() + before, blockSize);
  buffer_.resize(before + read);
  return read > 0;
}

int CStdioFile::NextByte() {
  if (writing_ || position_ == buffer_.size()) {
    if (!Fill()) return -1;
  }
  if (text_ && buffer_[position_] == '\r') {
    if (position_ + 1 == buffer_.size()) Fill();
    if (position_ + 1 < buffer_.size() && buffer_[position_ + 1] == '\n') ++position_;
  }
  return static_cast<unsigned char>(buffer_[position_++]);
}

void CStdioFile::WriteBuffer() {
  if (!writing_) return;
  writing_ = false;
  const std::string written = std::exchange(buffer_, {});
  position_ = 0;
  CFile::Write(written.data(), static_cast<UINT>(written.size()));
}

void CStdioFile::DropBuffer() {
  buffer_.clear();
  position_ = 0;
}

UINT CStdioFile::Read(void* data, UINT size) {
  auto* const bytes = static_cast<char*>(data);
  UINT count = 0;
  for (int next; count < size && (next = NextByte()) >= 0; ++count) {
    bytes[count] = static_cast<char>(next);
  }
  return count;
}

void CStdioFile::Write(const void* data, UINT size) {
  if (!writing_) {
    // Writing goes on where reading stopped.
    if (position_ < buffer_.size()) CStdioFile::Seek(0, current);
    DropBuffer();
    writing_ = true;
  }
  const std::string_view bytes(static_cast<const char*>(data), size);
  if (text_) {
    for (const char byte : bytes) {
      if (byte == '\n') buffer_ += '\r';
      buffer_ += byte;
    }
  } else {
    buffer_ += bytes;
  }
  // Other programs read along while a log is written.
  if (buffer_.size() >= blockSize || bytes.find('\n') != std::string_view::npos) WriteBuffer();
}

ULONGLONG CStdioFile::Seek(LONGLONG offset, UINT from) {
  WriteBuffer();
  if (from == current) offset -= static_cast<LONGLONG>(buffer_.size() - position_);
  DropBuffer();
  return CFile::Seek(offset, from);
}

ULONGLONG CStdioFile::GetPosition() const {
  const ULONGLONG position = CFile::GetPosition();
  return writing_ ? position + buffer_.size() : position - (buffer_.size() - position_);
}

ULONGLONG CStdioFile::GetLength() const {
  const ULONGLONG length = CFile::GetLength();
  return writing_ ? std::max(length, GetPosition()) : length;
}

void CStdioFile::SetLength(ULONGLONG length) {
  WriteBuffer();
  DropBuffer();
  CFile::SetLength(length);
}

void CStdioFile::Flush() {
  WriteBuffer();
  CFile::Flush();
}

BOOL CStdioFile::ReadString(CString& line) {
  std::string text;
  int next;
  while ((next = NextByte()) >= 0 && next != '\n') text += static_cast<char>(next);
  const BOOL any = next >= 0 || !text.empty();
  line = CString(std::move(text));
  return any;
}

LPSTR CStdioFile::ReadString(LPSTR line, UINT size) {
  if (size == 0) return nullptr;
  UINT count = 0;
  int next = 0;
  while (count + 1 < size && next != '\n' && (next = NextByte()) >= 0) {
    line[count++] = static_cast<char>(next);
  }
  line[count] = '\0';
  return count > 0 || next >= 0 ? line : nullptr;
}

void CStdioFile::WriteString(LPCSTR text) { Write(text, static_cast<UINT>(std::strlen(text))); }
