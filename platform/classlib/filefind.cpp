#include <utility>

#include "platform/classlib/file.h"

IMPLEMENT_DYNAMIC(CFileFind, CObject)

CFileFind::~CFileFind() { CFileFind::CloseContext(); }

void CFileFind::CloseContext() {
  if (m_hContext) FindClose(std::exchange(m_hContext, HANDLE()));
}

void CFileFind::Close() {
  CloseContext();
  m_found = m_next = {};
  m_strRoot.Empty();
}

BOOL CFileFind::FindFile(LPCSTR pattern, DWORD) {
  Close();
  if (!pattern) pattern = "*.*";
  const HANDLE context = FindFirstFile(pattern, &m_next);
  if (context == INVALID_HANDLE_VALUE) return FALSE;
  m_hContext = context;
  char path[MAX_PATH];
  const DWORD size = GetFullPathName(pattern, sizeof path, path, nullptr);
  m_strRoot = size > 0 && size < sizeof path ? path : pattern;
  m_strRoot = m_strRoot.Left(m_strRoot.ReverseFind('\\') + 1);
  return TRUE;
}

BOOL CFileFind::FindNextFile() {
  if (!m_hContext) return FALSE;
  m_found = m_next;
  return ::FindNextFile(m_hContext, &m_next);
}

CString CFileFind::GetFileName() const { return m_found.cFileName; }

CString CFileFind::GetFileTitle() const {
  const CString name = GetFileName();
  const int point = name.ReverseFind('.');
  return point < 0 ? name : name.Left(point);
}

CString CFileFind::GetFilePath() const { return GetRoot() + GetFileName(); }

ULONGLONG CFileFind::GetLength() const {
  return ULONGLONG{m_found.nFileSizeHigh} << 32 | m_found.nFileSizeLow;
}

BOOL CFileFind::GetCreationTime(CTime& time) const {
  time = m_found.ftCreationTime;
  return TRUE;
}

BOOL CFileFind::GetLastAccessTime(CTime& time) const {
  time = m_found.ftLastAccessTime;
  return TRUE;
}

BOOL CFileFind::GetLastWriteTime(CTime& time) const {
  time = m_found.ftLastWriteTime;
  return TRUE;
}

BOOL CFileFind::MatchesMask(DWORD attributes) const {
  return (m_found.dwFileAttributes & attributes) != 0;
}

BOOL CFileFind::IsDots() const {
  const CString name = GetFileName();
  return IsDirectory() && (name == "." || name == "..");
}
