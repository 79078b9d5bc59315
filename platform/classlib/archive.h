// Numbers and texts on their way into a file or out of it, in the order in which the objects
// write them. Little-endian, without names or marks. Reading past the end throws a
// CArchiveException, and no length is trusted further than the file reaches.
#pragma once

#include <vector>

#include "platform/classlib/exception.h"
#include "platform/classlib/object.h"
#include "platform/classlib/string.h"

class CFile;

namespace platform {

// Files hold 32-bit numbers at most: a time or a size of the host must be made one first.
template <class Number>
concept Archivable = std::is_floating_point_v<Number> ||
    (std::is_arithmetic_v<Number> && sizeof(Number) <= 4);

}  // namespace platform

class CArchive {
 public:
  enum Mode { store = 0, load = 1, bNoFlushOnDelete = 2, bNoByteSwap = 4 };

  // The file stays the caller's and must outlive the archive. A given buffer isn't needed.
  CArchive(CFile* file, UINT mode, int bufferSize = 4096, void* buffer = nullptr);
  // Closes, unless the stack is being unwound or the mode says otherwise; throws nothing.
  ~CArchive();
  CArchive(const CArchive&) = delete;
  CArchive& operator=(const CArchive&) = delete;

  BOOL IsLoading() const { return loading_; }
  BOOL IsStoring() const { return !loading_; }
  CFile* GetFile() const { return file_; }

  // Fewer bytes than asked for: the end of the file.
  UINT Read(void* data, UINT size);
  void Write(const void* data, UINT size);
  // Without the line's end; FALSE at the end of the file.
  BOOL ReadString(CString& line);
  void WriteString(LPCSTR text);
  // When loading: gives back to the file what was read ahead.
  void Flush();
  void Close();
  // Lets go of the file without writing what is left. Throws nothing.
  void Abort();

  // A count is 16 bits, or 0xFFFF and 32 bits.
  void WriteCount(DWORD count);
  DWORD ReadCount();
  // Throws when fewer than `size` bytes are left in the file.
  void RequireLeft(ULONGLONG size);

  template <platform::Archivable Number>
  CArchive& operator<<(Number number) {
    Write(&number, sizeof number);
    return *this;
  }
  template <platform::Archivable Number>
  CArchive& operator>>(Number& number) {
    ReadExactly(&number, sizeof number);
    return *this;
  }

 private:
  void ReadExactly(void* data, UINT size);
  bool Fill();
  void WriteBuffer();

  CFile* file_;
  const bool loading_;
  const bool flushOnDelete_;
  const int exceptions_;
  std::vector<BYTE> buffer_;
  std::size_t position_ = 0;  // next byte to read, or number of bytes to write
  std::size_t filled_ = 0;    // when loading
  UINT schema_ = 0xFFFFFFFF;
};

// A text is its length and its bytes: 1 byte below 255, else 0xFF and 16 bits below 0xFFFE, else
// 0xFF, 0xFFFF and 32 bits.
CArchive& operator<<(CArchive& archive, const CString& text);
CArchive& operator>>(CArchive& archive, CString& text);
