// Files as objects. Paths, share modes and the read-only attribute are those of the kernel's
// files. Failures are thrown as CFileException, except by Open, which returns FALSE.
#pragma once

#include <memory>
#include <string>

#include "platform/classlib/exception.h"
#include "platform/classlib/object.h"
#include "platform/classlib/string.h"
#include "platform/classlib/time.h"
#include "platform/kernel/files/files.h"

struct CFileStatus {
  CTime m_ctime;  // made
  CTime m_mtime;  // written
  CTime m_atime;  // read
  ULONGLONG m_size = 0;
  BYTE m_attribute = 0;  // CFile::Attribute
  CHAR m_szFullName[MAX_PATH] = "";
};

class CFile : public CObject {
  DECLARE_DYNAMIC(CFile)
 public:
  enum OpenFlags : UINT {
    modeRead = 0x0000,
    modeWrite = 0x0001,
    modeReadWrite = 0x0002,
    shareCompat = 0x0000,  // as shareExclusive
    shareExclusive = 0x0010,
    shareDenyWrite = 0x0020,
    shareDenyRead = 0x0030,
    shareDenyNone = 0x0040,
    modeNoInherit = 0x0080,
    modeCreate = 0x1000,
    modeNoTruncate = 0x2000,
    typeText = 0x4000,  // CStdioFile only
    typeBinary = 0x8000,
    osNoBuffer = 0x10000,
    osWriteThrough = 0x20000,
    osRandomAccess = 0x40000,
    osSequentialScan = 0x80000
  };
  enum Attribute {
    normal = 0x00,
    readOnly = 0x01,
    hidden = 0x02,
    system = 0x04,
    volume = 0x08,
    directory = 0x10,
    archive = 0x20
  };
  enum SeekPosition { begin = 0, current = 1, end = 2 };
  static constexpr HANDLE hFileNull = INVALID_HANDLE_VALUE;

  CFile() = default;
  // Takes an open file over.
  explicit CFile(HANDLE file) : m_hFile(file) {}
  // Throws when the file can't be opened.
  CFile(LPCSTR name, UINT openFlags);
  ~CFile() override;
  CFile(const CFile&) = delete;
  CFile& operator=(const CFile&) = delete;

  virtual BOOL Open(LPCSTR name, UINT openFlags, CFileException* error = nullptr);
  virtual void Close();
  // Closes without a word about failures.
  virtual void Abort();
  virtual UINT Read(void* data, UINT size);
  virtual void Write(const void* data, UINT size);
  virtual ULONGLONG Seek(LONGLONG offset, UINT from);
  ULONGLONG SeekToEnd() { return Seek(0, end); }
  void SeekToBegin() { Seek(0, begin); }
  virtual ULONGLONG GetPosition() const;
  virtual ULONGLONG GetLength() const;
  virtual void SetLength(ULONGLONG length);
  virtual void Flush();

  virtual CString GetFileName() const;   // "Letter.txt"
  virtual CString GetFileTitle() const;  // "Letter"
  virtual CString GetFilePath() const { return m_strFileName; }
  virtual void SetFilePath(LPCSTR path) { m_strFileName = path; }
  BOOL GetStatus(CFileStatus& status) const;

  static BOOL GetStatus(LPCSTR name, CFileStatus& status);
  // Sets the attributes and every time that isn't 0.
  static void SetStatus(LPCSTR name, const CFileStatus& status);
  static void Rename(LPCSTR from, LPCSTR to);
  static void Remove(LPCSTR name);

  HANDLE m_hFile = hFileNull;

 protected:
  CString m_strFileName;  // full path
};

// Lines of text. With typeText a line ends in "\n" for the program and in CR LF in the file; a
// lone LF in the file is accepted too. Every other byte, also 0 and 0x1A, is text.
class CStdioFile : public CFile {
  DECLARE_DYNAMIC(CStdioFile)
 public:
  CStdioFile();
  CStdioFile(LPCSTR name, UINT openFlags);
  ~CStdioFile() override;

  BOOL Open(LPCSTR name, UINT openFlags, CFileException* error = nullptr) override;
  void Close() override;
  void Abort() override;
  UINT Read(void* data, UINT size) override;
  void Write(const void* data, UINT size) override;
  ULONGLONG Seek(LONGLONG offset, UINT from) override;
  ULONGLONG GetPosition() const override;
  ULONGLONG GetLength() const override;
  void SetLength(ULONGLONG length) override;
  void Flush() override;

  // The next line without its end; FALSE at the end of the file.
  virtual BOOL ReadString(CString& line);
  // At most `size` - 1 bytes, with the "\n" when it was reached; null at the end of the file.
  virtual LPSTR ReadString(LPSTR line, UINT size);
  virtual void WriteString(LPCSTR text);

 private:
  int NextByte();
  bool Fill();
  void WriteBuffer();
  void DropBuffer();

  bool text_ = true;
  std::string buffer_;        // read ahead, or still to be written
  std::size_t position_ = 0;  // in what was read ahead
  bool writing_ = false;
};

// A file in one block of memory. The block grows in steps; Detach hands it to the caller, who
// frees it with free(). An attached block stays its owner's, and grows only with a step.
class CMemFile : public CFile {
  DECLARE_DYNAMIC(CMemFile)
 public:
  explicit CMemFile(UINT growBytes = 1024) : m_nGrowBytes(growBytes) {}
  CMemFile(BYTE* block, UINT size, UINT growBytes = 0) { Attach(block, size, growBytes); }
  ~CMemFile() override;

  void Attach(BYTE* block, UINT size, UINT growBytes = 0);
  BYTE* Detach();

  BOOL Open(LPCSTR name, UINT openFlags, CFileException* error = nullptr) override;
  void Close() override;
  void Abort() override { Close(); }
  UINT Read(void* data, UINT size) override;
  void Write(const void* data, UINT size) override;
  ULONGLONG Seek(LONGLONG offset, UINT from) override;
  ULONGLONG GetPosition() const override { return m_nPosition; }
  ULONGLONG GetLength() const override { return m_nFileSize; }
  void SetLength(ULONGLONG length) override;
  void Flush() override {}

 protected:
  virtual BYTE* Realloc(BYTE* block, SIZE_T size);
  virtual void Free(BYTE* block);
  void GrowFile(SIZE_T size);

  UINT m_nGrowBytes = 1024;
  SIZE_T m_nPosition = 0;
  SIZE_T m_nBufferSize = 0;
  SIZE_T m_nFileSize = 0;
  BYTE* m_lpBuffer = nullptr;
  BOOL m_bAutoDelete = TRUE;
};

// Walks the files that match a pattern. FindFile finds the first; each FindNextFile makes one
// current and is FALSE for the last:
//   BOOL more = find.FindFile("C:\\Mail\\*.*");
//   while (more) { more = find.FindNextFile(); … find.GetFileName() … }
class CFileFind : public CObject {
  DECLARE_DYNAMIC(CFileFind)
 public:
  CFileFind() = default;
  ~CFileFind() override;
  CFileFind(const CFileFind&) = delete;
  CFileFind& operator=(const CFileFind&) = delete;

  virtual BOOL FindFile(LPCSTR pattern = nullptr, DWORD unused = 0);
  virtual BOOL FindNextFile();
  void Close();

  virtual CString GetFileName() const;
  virtual CString GetFileTitle() const;
  virtual CString GetFilePath() const;
  virtual CString GetRoot() const { return m_strRoot; }
  ULONGLONG GetLength() const;
  virtual BOOL GetCreationTime(CTime& time) const;
  virtual BOOL GetLastAccessTime(CTime& time) const;
  virtual BOOL GetLastWriteTime(CTime& time) const;
  virtual BOOL MatchesMask(DWORD attributes) const;
  virtual BOOL IsDots() const;
  BOOL IsReadOnly() const { return MatchesMask(FILE_ATTRIBUTE_READONLY); }
  BOOL IsDirectory() const { return MatchesMask(FILE_ATTRIBUTE_DIRECTORY); }

 protected:
  virtual void CloseContext();

  WIN32_FIND_DATA found_{};  // the current file
  WIN32_FIND_DATA next_{};
  HANDLE m_hContext;
  CString m_strRoot;  // the folder, with a closing backslash
};
