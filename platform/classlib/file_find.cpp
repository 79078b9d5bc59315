#include <utility>

#include "platform/classlib/file.h"

IMPLEMENT_DYNAMIC(CFileFind, CObject)

CFileFind::~CFileFind() { CFileFind::CloseContext(); }

void CFileFind::CloseContext() {
  if (m_hContext) FindClose(std::exchange(m_hContext, HANDLE()));
}

void CFileFind::Close() {
  CloseContext();
  found_ = next_ = {};
  m_strRoot.Empty();
}

BOOL CFileFind::FindFile(LPCSTR pattern, DWORD) {
  Close();
  if (!pattern) pattern = "*.*";
  const HANDLE context = FindFirstFile(pattern, &next_);
  if (context == INVALID_HANDLE_VALUE) return FALSE;
  m_hContext = context;
  char path[MAX_PATH * 4];
  const DWORD size = GetFullPathName(pattern, sizeof path, path, nullptr);
  m_strRoot = size > 0 && size < sizeof path ? path : pattern;
  m_strRoot = m_strRoot.Left(m_strRoot.ReverseFind('\\') + 1);
  return TRUE;
}

BOOL CFileFind::FindNextFile() {
  if (!m_hContext) return FALSE;
  found_ = next_;
  return ::FindNextFile(m_hContext, &next_);
}

CString CFileFind::GetFileName() const { return found_.cFileName; }

CString CFileFind::GetFileTitle() const {
  const CString name = GetFileName();
  const int point = name.ReverseFind('.');
  return point < 0 ? name : name.Left(point);
}

CString CFileFind::GetFilePath() const { return GetRoot() + GetFileName(); }

ULONGLONG CFileFind::GetLength() const {
  return ULONGLONG{found_.nFileSizeHigh} << 32 | found_.nFileSizeLow;
}

BOOL CFileFind::GetCreationTime(CTime& time) const {
  time = found_.ftCreationTime;
  return TRUE;
}

BOOL CFileFind::GetLastAccessTime(CTime& time) const {
  time = found_.ftLastAccessTime;
  return TRUE;
}

BOOL CFileFind::GetLastWriteTime(CTime& time) const {
  time = found_.ftLastWriteTime;
  return TRUE;
}

BOOL CFileFind::MatchesMask(DWORD attributes) const {
  return (found_.dwFileAttributes & attributes) != 0;
}

BOOL CFileFind::IsDots() const {
  const CString name = GetFileName();
  return IsDirectory() && (name == "." || name == "..");
}
