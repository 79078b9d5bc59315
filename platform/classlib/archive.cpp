#include "platform/classlib/archive.h"

#include <cstring>
#include <exception>
#include <utility>

#include "platform/classlib/file.h"

CArchive::CArchive(CFile* file, UINT mode, int bufferSize, void*)
    : file_(file),
      loading_((mode & load) != 0),
      flushOnDelete_((mode & bNoFlushOnDelete) == 0),
      exceptions_(std::uncaught_exceptions()),
      buffer_(static_cast<std::size_t>(std::max(bufferSize, 128))) {}

CArchive::~CArchive() {
  if (!flushOnDelete_ || std::uncaught_exceptions() > exceptions_) return;
  try {
    Close();
  } catch (CException* error) {
    error->Delete();
  }
}

UINT CArchive::Read(void* data, UINT size) {
  if (!loading_) AfxThrowArchiveException(CArchiveException::writeOnly);
  auto* target = static_cast<BYTE*>(data);
  UINT left = size;
  while (left > 0 && (position_ < filled_ || Fill())) {
    const auto part = static_cast<UINT>(std::min<std::size_t>(left, filled_ - position_));
    std::memcpy(target, buffer_.data() + position_, part);
    position_ += part;
    target += part;
    left -= part;
  }
  return size - left;
}

void CArchive::ReadExactly(void* data, UINT size) {
  if (Read(data, size) != size) AfxThrowArchiveException(CArchiveException::endOfFile);
}

bool CArchive::Fill() {
  if (!file_) return false;
  position_ = 0;
  filled_ = file_->Read(buffer_.data(), static_cast<UINT>(buffer_.size()));
  return filled_ > 0;
}

void CArchive::Write(const void* data, UINT size) {
  if (loading_) AfxThrowArchiveException(CArchiveException::readOnly);
  const auto* source = static_cast<const BYTE*>(data);
  while (size > 0) {
    if (position_ == buffer_.size()) WriteBuffer();
    const auto part = static_cast<UINT>(std::min<std::size_t>(size, buffer_.size() - position_));
    std::memcpy(buffer_.data() + position_, source, part);
    position_ += part;
    source += part;
    size -= part;
  }
}

void CArchive::WriteBuffer() {
  if (!file_) AfxThrowArchiveException(CArchiveException::genericException);
  const std::size_t size = std::exchange(position_, 0);
  if (size > 0) file_->Write(buffer_.data(), static_cast<UINT>(size));
}

void CArchive::Flush() {
  if (!loading_) {
    WriteBuffer();
    file_->Flush();
  } else if (position_ < filled_) {
    file_->Seek(static_cast<LONGLONG>(position_) - static_cast<LONGLONG>(filled_), CFile::current);
    position_ = filled_ = 0;
  }
}

void CArchive::Close() {
  if (file_) Flush();
  file_ = nullptr;
}

void CArchive::Abort() {
  file_ = nullptr;
  position_ = filled_ = 0;
}

BOOL CArchive::ReadString(CString& line) {
  line.Empty();
  char next;
  bool any = false;
  while (Read(&next, 1) == 1) {
    any = true;
    if (next == '\n') {
      if (line.GetLength() > 0 && line[line.GetLength() - 1] == '\r') {
        line.ReleaseBuffer(line.GetLength() - 1);
      }
      break;
    }
    line += next;
  }
  return any;
}

void CArchive::WriteString(LPCSTR text) { Write(text, static_cast<UINT>(std::strlen(text))); }

void CArchive::WriteCount(DWORD count) {
  if (count < 0xFFFF) {
    *this << static_cast<WORD>(count);
  } else {
    *this << WORD{0xFFFF} << count;
  }
}

DWORD CArchive::ReadCount() {
  WORD small;
  *this >> small;
  if (small != 0xFFFF) return small;
  DWORD count;
  *this >> count;
  return count;
}

void CArchive::RequireLeft(ULONGLONG size) {
  const ULONGLONG buffered = filled_ - position_;
  if (size <= buffered) return;
  const ULONGLONG length = file_ ? file_->GetLength() : 0;
  const ULONGLONG position = file_ ? file_->GetPosition() : 0;
  const ULONGLONG unread = length > position ? length - position : 0;
  if (size > buffered + unread) AfxThrowArchiveException(CArchiveException::endOfFile);
}

CArchive& operator<<(CArchive& archive, const CString& text) {
  const auto length = static_cast<DWORD>(text.GetLength());
  if (length < 0xFF) {
    archive << static_cast<BYTE>(length);
  } else if (length < 0xFFFE) {
    archive << BYTE{0xFF} << static_cast<WORD>(length);
  } else {
    archive << BYTE{0xFF} << WORD{0xFFFF} << length;
  }
  archive.Write(text.GetString(), length);
  return archive;
}

CArchive& operator>>(CArchive& archive, CString& text) {
  BYTE small;
  archive >> small;
  DWORD length = small;
  if (small == 0xFF) {
    WORD medium;
    archive >> medium;
    length = medium;
    if (medium == 0xFFFE) AfxThrowArchiveException(CArchiveException::badIndex);  // no such form
    if (medium == 0xFFFF) archive >> length;
  }
  archive.RequireLeft(length);
  if (length > 0x7FFFFFFF) AfxThrowArchiveException(CArchiveException::badIndex);
  if (archive.Read(text.GetBufferSetLength(static_cast<int>(length)), length) != length) {
    AfxThrowArchiveException(CArchiveException::endOfFile);
  }
  return archive;
}
