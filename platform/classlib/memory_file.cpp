#include <cstdlib>
#include <cstring>
#include <utility>

#include "platform/classlib/file.h"

IMPLEMENT_DYNAMIC(CMemFile, CFile)

CMemFile::~CMemFile() { CMemFile::Close(); }

void CMemFile::Attach(BYTE* block, UINT size, UINT growBytes) {
  CMemFile::Close();
  m_nGrowBytes = growBytes;
  m_nBufferSize = size;
  m_nFileSize = growBytes == 0 ? size : 0;
  m_lpBuffer = block;
  m_bAutoDelete = FALSE;
}

BYTE* CMemFile::Detach() {
  m_nPosition = m_nBufferSize = m_nFileSize = 0;
  m_bAutoDelete = TRUE;
  return std::exchange(m_lpBuffer, nullptr);
}

// A memory file has no name to open.
BOOL CMemFile::Open(LPCSTR, UINT, CFileException*) { return FALSE; }

void CMemFile::Close() {
  const BOOL own = m_bAutoDelete;
  BYTE* const block = Detach();
  if (block && own) Free(block);
}

BYTE* CMemFile::Realloc(BYTE* block, SIZE_T size) {
  return static_cast<BYTE*>(std::realloc(block, size));
}

void CMemFile::Free(BYTE* block) { std::free(block); }

void CMemFile::GrowFile(SIZE_T size) {
  if (size <= m_nBufferSize) return;
  if (m_nGrowBytes == 0) AfxThrowMemoryException();
  // Half as much again keeps many small writes quick.
  const SIZE_T wanted = std::max(size, m_nBufferSize + m_nBufferSize / 2);
  const SIZE_T rounded = (wanted + m_nGrowBytes - 1) / m_nGrowBytes * m_nGrowBytes;
  BYTE* const block = Realloc(m_lpBuffer, rounded);
  if (!block) AfxThrowMemoryException();
  m_lpBuffer = block;
  m_nBufferSize = rounded;
}

UINT CMemFile::Read(void* data, UINT size) {
  if (m_nPosition >= m_nFileSize) return 0;
  const auto read = static_cast<UINT>(std::min<SIZE_T>(size, m_nFileSize - m_nPosition));
  if (read > 0) std::memcpy(data, m_lpBuffer + m_nPosition, read);
  m_nPosition += read;
  return read;
}

void CMemFile::Write(const void* data, UINT size) {
  if (size == 0) return;
  const SIZE_T behind = m_nPosition + size;
  if (behind > m_nFileSize) SetLength(behind);
  std::memcpy(m_lpBuffer + m_nPosition, data, size);
  m_nPosition = behind;
}

ULONGLONG CMemFile::Seek(LONGLONG offset, UINT from) {
  const SIZE_T base = from == current ? m_nPosition : from == end ? m_nFileSize : 0;
  const LONGLONG position = static_cast<LONGLONG>(base) + offset;
  if (position < 0) AfxThrowFileException(CFileException::badSeek);
  m_nPosition = static_cast<SIZE_T>(position);
  return m_nPosition;
}

void CMemFile::SetLength(ULONGLONG length) {
  GrowFile(length);
  if (length > m_nFileSize) std::memset(m_lpBuffer + m_nFileSize, 0, length - m_nFileSize);
  m_nFileSize = length;
  m_nPosition = std::min(m_nPosition, m_nFileSize);
}
