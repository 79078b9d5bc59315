#include "platform/classlib/file.h"

#include <cstring>
#include <utility>

#include "platform/kernel/errors.h"
#include "platform/kernel/system.h"

IMPLEMENT_DYNAMIC(CFile, CObject)

namespace {

void report(CFileException* error, LPCSTR name) {
  const auto code = static_cast<LONG>(GetLastError());
  if (!error) return;
  error->m_cause = CFileException::OsErrorToException(code);
  error->m_lOsError = code;
  error->m_strFileName = name;
}

DWORD accessFrom(UINT flags) {
  switch (flags & 3) {
    case CFile::modeWrite:
      return GENERIC_WRITE;
    case CFile::modeReadWrite:
      return GENERIC_READ | GENERIC_WRITE;
    default:
      return GENERIC_READ;
  }
}

DWORD shareModeFrom(UINT flags) {
  switch (flags & 0x70) {
    case CFile::shareDenyWrite:
      return FILE_SHARE_READ;
    case CFile::shareDenyRead:
      return FILE_SHARE_WRITE;
    case CFile::shareDenyNone:
      return FILE_SHARE_READ | FILE_SHARE_WRITE;
    default:
      return 0;
  }
}

DWORD dispositionFrom(UINT flags) {
  if (!(flags & CFile::modeCreate)) return OPEN_EXISTING;
  return flags & CFile::modeNoTruncate ? OPEN_ALWAYS : CREATE_ALWAYS;
}

DWORD hintsFrom(UINT flags) {
  return FILE_ATTRIBUTE_NORMAL | (flags & CFile::osNoBuffer ? FILE_FLAG_NO_BUFFERING : 0) |
         (flags & CFile::osWriteThrough ? FILE_FLAG_WRITE_THROUGH : 0) |
         (flags & CFile::osRandomAccess ? FILE_FLAG_RANDOM_ACCESS : 0) |
         (flags & CFile::osSequentialScan ? FILE_FLAG_SEQUENTIAL_SCAN : 0);
}

CString fullPath(LPCSTR name) {
  char path[MAX_PATH * 4];
  const DWORD size = GetFullPathName(name, sizeof path, path, nullptr);
  return size > 0 && size < sizeof path ? CString(path) : CString(name);
}

[[noreturn]] void throwLastError(LPCSTR name) {
  CFileException::ThrowOsError(static_cast<LONG>(GetLastError()), name);
}

bool fileTimeOf(CTime time, FILETIME& fileTime) {
  if (time.GetTime() == 0) return false;
  const auto ticks = static_cast<ULONGLONG>((time.GetTime() + 11644473600) * 10000000);
  fileTime = {static_cast<DWORD>(ticks), static_cast<DWORD>(ticks >> 32)};
  return true;
}

void setTimes(LPCSTR name, const CFileStatus& status) {
  FILETIME created, accessed, written;
  const bool hasCreated = fileTimeOf(status.m_ctime, created);
  const bool hasAccessed = fileTimeOf(status.m_atime, accessed);
  const bool hasWritten = fileTimeOf(status.m_mtime, written);
  if (!hasCreated && !hasAccessed && !hasWritten) return;
  const CFile file(CreateFile(name, GENERIC_READ | GENERIC_WRITE, FILE_SHARE_READ, nullptr,
                              OPEN_EXISTING, FILE_ATTRIBUTE_NORMAL, nullptr));
  if (file.m_hFile == CFile::hFileNull ||
      !SetFileTime(file.m_hFile, hasCreated ? &created : nullptr, hasAccessed ? &accessed : nullptr,
                   hasWritten ? &written : nullptr)) {
    throwLastError(name);
  }
}

}  // namespace

CFile::CFile(LPCSTR name, UINT openFlags) {
  CFileException error;
  if (!CFile::Open(name, openFlags, &error)) {
    AfxThrowFileException(error.m_cause, error.m_lOsError, error.m_strFileName);
  }
}

CFile::~CFile() {
  if (m_hFile != hFileNull) CloseHandle(m_hFile);
}

BOOL CFile::Open(LPCSTR name, UINT openFlags, CFileException* error) {
  if (m_hFile != hFileNull) CFile::Abort();
  m_strFileName = fullPath(name);
  m_hFile = CreateFile(name, accessFrom(openFlags), shareModeFrom(openFlags), nullptr,
                       dispositionFrom(openFlags), hintsFrom(openFlags), nullptr);
  if (m_hFile != hFileNull) return TRUE;
  report(error, m_strFileName);
  m_strFileName.Empty();
  return FALSE;
}

void CFile::Close() {
  const HANDLE file = std::exchange(m_hFile, hFileNull);
  const CString name = std::exchange(m_strFileName, CString());
  if (file != hFileNull && !CloseHandle(file)) throwLastError(name);
}

void CFile::Abort() {
  CloseHandle(std::exchange(m_hFile, hFileNull));
  m_strFileName.Empty();
}

UINT CFile::Read(void* data, UINT size) {
  DWORD read = 0;
  if (size > 0 && !ReadFile(m_hFile, data, size, &read, nullptr)) throwLastError(m_strFileName);
  return read;
}

void CFile::Write(const void* data, UINT size) {
  if (size == 0) return;
  DWORD written = 0;
  if (!WriteFile(m_hFile, data, size, &written, nullptr)) throwLastError(m_strFileName);
  if (written != size) AfxThrowFileException(CFileException::diskFull, -1, m_strFileName);
}

ULONGLONG CFile::Seek(LONGLONG offset, UINT from) {
  LARGE_INTEGER distance, position;
  distance.QuadPart = offset;
  if (!SetFilePointerEx(m_hFile, distance, &position, from)) {
    CFileException::ThrowOsError(static_cast<LONG>(GetLastError()), m_strFileName);
  }
  return static_cast<ULONGLONG>(position.QuadPart);
}

ULONGLONG CFile::GetPosition() const {
  LARGE_INTEGER distance, position;
  distance.QuadPart = 0;
  if (!SetFilePointerEx(m_hFile, distance, &position, FILE_CURRENT)) throwLastError(m_strFileName);
  return static_cast<ULONGLONG>(position.QuadPart);
}

ULONGLONG CFile::GetLength() const {
  LARGE_INTEGER size;
  if (!GetFileSizeEx(m_hFile, &size)) throwLastError(m_strFileName);
  return static_cast<ULONGLONG>(size.QuadPart);
}

void CFile::SetLength(ULONGLONG length) {
  CFile::Seek(static_cast<LONGLONG>(length), begin);
  if (!SetEndOfFile(m_hFile)) throwLastError(m_strFileName);
}

void CFile::Flush() {
  // What was written is with the host already; only a power failure could take it.
}

CString CFile::GetFileName() const {
  return m_strFileName.Mid(m_strFileName.ReverseFind('\\') + 1);
}

CString CFile::GetFileTitle() const {
  const CString name = GetFileName();
  const int point = name.ReverseFind('.');
  return point < 0 ? name : name.Left(point);
}

BOOL CFile::GetStatus(CFileStatus& status) const {
  return !m_strFileName.IsEmpty() && GetStatus(m_strFileName, status);
}

BOOL CFile::GetStatus(LPCSTR name, CFileStatus& status) {
  WIN32_FILE_ATTRIBUTE_DATA data;
  status = CFileStatus();
  if (!GetFileAttributesEx(name, GetFileExInfoStandard, &data)) return FALSE;
  const CString path = fullPath(name);
  lstrcpyn(status.m_szFullName, path, MAX_PATH);
  status.m_ctime = data.ftCreationTime;
  status.m_mtime = data.ftLastWriteTime;
  status.m_atime = data.ftLastAccessTime;
  status.m_size = ULONGLONG{data.nFileSizeHigh} << 32 | data.nFileSizeLow;
  status.m_attribute = static_cast<BYTE>(data.dwFileAttributes & ~FILE_ATTRIBUTE_NORMAL);
  return TRUE;
}

void CFile::SetStatus(LPCSTR name, const CFileStatus& status) {
  const DWORD attributes = ::GetFileAttributes(name);
  if (attributes == INVALID_FILE_ATTRIBUTES) throwLastError(name);
  // A read-only file takes no new times.
  if (attributes & readOnly) SetFileAttributes(name, attributes & ~DWORD{readOnly});
  try {
    setTimes(name, status);
  } catch (CFileException*) {
    SetFileAttributes(name, attributes);
    throw;
  }
  const DWORD wanted = status.m_attribute ? status.m_attribute : FILE_ATTRIBUTE_NORMAL;
  if (!SetFileAttributes(name, wanted)) throwLastError(name);
}

void CFile::Rename(LPCSTR from, LPCSTR to) {
  if (!MoveFile(from, to)) throwLastError(from);
}

void CFile::Remove(LPCSTR name) {
  if (!DeleteFile(name)) throwLastError(name);
}
