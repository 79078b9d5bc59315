#include "suite/basekit/files/files.h"

#include "platform/kernel/files/pending_renames.h"
#include "platform/kernel/kernel.h"
#include "suite/basekit/files/replacement_file.h"
#include "suite/basekit/registry/stored_value.h"

using namespace basekit;

namespace {

constexpr char sharedFilesKey[] = "Software\\Microsoft\\Windows\\CurrentVersion\\SharedDLLs";

CTime& selectTime(CFileStatus& status, UINT selector) {
  if (selector == fileTimeModified) return status.m_mtime;
  return selector == fileTimeAccessed ? status.m_atime : status.m_ctime;
}

FILETIME fileTimeOf(CTime time) {
  constexpr LONGLONG secondsTo1970 = 11644473600;
  const auto ticks = static_cast<ULONGLONG>((time.GetTime() + secondsTo1970) * 10000000);
  return {static_cast<DWORD>(ticks), static_cast<DWORD>(ticks >> 32)};
}

// A file that is open for writing lets nobody else in, so its time is set through itself.
bool setOpenFileTime(const CFile& file, CTime time, UINT selector) {
  const FILETIME value = fileTimeOf(time);
  return SetFileTime(
      file.m_hFile, selector == fileTimeModified || selector == fileTimeAccessed ? nullptr : &value,
      selector == fileTimeAccessed ? &value : nullptr,
      selector == fileTimeModified ? &value : nullptr);
}

bool versionOf(const char* path, VS_FIXEDFILEINFO& version) {
  DWORD ignored = 0;
  const DWORD size = GetFileVersionInfoSize(path, &ignored);
  std::vector<BYTE> block(size);
  void* root = nullptr;
  UINT rootSize = 0;
  if (size == 0 || !GetFileVersionInfo(path, 0, size, block.data()) ||
      !VerQueryValue(block.data(), "\\", &root, &rootSize) || rootSize < sizeof version) {
    return false;
  }
  std::memcpy(&version, root, sizeof version);
  return true;
}

}  // namespace

BOOL FileExists(const char* path) {
  const DWORD attributes = path ? GetFileAttributes(path) : INVALID_FILE_ATTRIBUTES;
  return attributes != INVALID_FILE_ATTRIBUTES && !(attributes & FILE_ATTRIBUTE_DIRECTORY);
}

BOOL FileInUseByWindows(const char* path) {
  const HMODULE module = path ? GetModuleHandle(path) : HMODULE();
  char loaded[MAX_PATH] = "";
  return module && GetModuleFileName(module, loaded, sizeof loaded) &&
         CString(path).CompareNoCase(loaded) == 0;
}

// --- Times ---

LONG FileGetTime(CFile& file, CTime& time, UINT selector) {
  CFileStatus status;
  if (!file.GetStatus(status)) return E_FAIL;
  time = selectTime(status, selector);
  return ERROR_SUCCESS;
}

LONG FileSetTime(CFile& file, CTime& time, UINT selector) {
  CFileStatus status;
  if (!file.GetStatus(status)) return E_FAIL;
  if (setOpenFileTime(file, time, selector)) return ERROR_SUCCESS;
  selectTime(status, selector) = time;
  try {
    CFile::SetStatus(status.m_szFullName, status);
  } catch (CFileException* exception) {
    exception->Delete();
    return E_FAIL;
  }
  return ERROR_SUCCESS;
}

int FileCompareTime(const char* first, const char* second, UINT selector) {
  CTime times[2];
  bool known[2];
  for (int i = 0; i < 2; ++i) {
    CFile file;
    if (!file.Open(i == 0 ? first : second, CFile::modeRead | CFile::shareDenyNone)) return 0;
    known[i] = FileGetTime(file, times[i], selector) == ERROR_SUCCESS;
  }
  if (known[0] != known[1]) return known[0] ? -1 : 1;
  if (!known[0]) return 0;
  const LONG difference = (times[0] - times[1]).GetTotalSeconds();
  return difference <= -59 ? -1 : difference >= 59 ? 1 : 0;
}

// --- Versions ---

BOOL FileGetVersion(const char* path, CString& text) {
  VS_FIXEDFILEINFO version;
  if (!versionOf(path, version)) return FALSE;
  text.Format("%d.%d.%d.%d", HIWORD(version.dwFileVersionMS), LOWORD(version.dwFileVersionMS),
              HIWORD(version.dwFileVersionLS), LOWORD(version.dwFileVersionLS));
  return TRUE;
}

int FileCompareVersion(const char* first, const char* second) {
  VS_FIXEDFILEINFO one, other;
  if (!versionOf(first, one) || !versionOf(second, other)) return 0;
  const auto number = [](const VS_FIXEDFILEINFO& version) {
    return ULONGLONG{version.dwFileVersionMS} << 32 | version.dwFileVersionLS;
  };
  return number(one) < number(other) ? -1 : number(one) > number(other) ? 1 : 0;
}

// --- Who shares a file ---

DWORD FileIncrementSharedCount(const char* file) {
  CRegistryTransaction counting;
  CRegistry counts;
  if (!openKey(counts, HKEY_LOCAL_MACHINE, sharedFilesKey)) return 0;
  DWORD count = 0;
  counts.GetValue(file, count);
  ++count;
  counts.SetValue(file, count);
  counting.commitIfPossible();  // whoever relies on it has a transaction of his own
  return count;
}

DWORD FileDecrementSharedCount(const char* file) {
  CRegistryTransaction counting;
  CRegistry counts;
  if (!openKey(counts, HKEY_LOCAL_MACHINE, sharedFilesKey)) return 0;
  DWORD count = 0;
  counts.GetValue(file, count);
  if (count == 0 || count == 0xFFFFFFFF) return 0;
  --count;
  if (count == 0) {
    counts.DeleteValue(file);
  } else {
    counts.SetValue(file, count);
  }
  counting.commitIfPossible();
  return count;
}

// --- Replacing a file ---

BOOL replaceFileWith(const char* target, const char* source) {
  if (!FileExists(source)) {
    SetLastError(ERROR_FILE_NOT_FOUND);
    return FALSE;
  }
  const DWORD attributes = GetFileAttributes(target);
  const bool exists = attributes != INVALID_FILE_ATTRIBUTES;
  if (exists && attributes & FILE_ATTRIBUTE_READONLY) {
    SetFileAttributes(target, FILE_ATTRIBUTE_NORMAL);
  }
  if (platform::replaceFile(source, target)) return TRUE;
  const DWORD error = GetLastError();
  if (exists) SetFileAttributes(target, attributes);
  SetLastError(error);
  return FALSE;
}

void RewriteFile(const char* path, const CString& content) {
  const auto fail = [path] {
    CFileException::ThrowOsError(static_cast<LONG>(GetLastError()), path);
  };
  const DWORD attributes = GetFileAttributes(path);
  const bool exists = attributes != INVALID_FILE_ATTRIBUTES;
  if (exists && attributes & FILE_ATTRIBUTE_READONLY) {
    SetLastError(ERROR_ACCESS_DENIED);
    fail();
  }
  ReplacementFile draft(path);
  if (!*draft.path()) fail();
  CFile file(draft.path(), CFile::modeCreate | CFile::modeWrite);
  file.Write(content.GetString(), static_cast<UINT>(content.GetLength()));
  file.Close();
  if (exists) SetFileAttributes(draft.path(), attributes);
  if (!draft.putInPlace()) fail();
}

void rewriteTextFile(const char* path, const CStringArray& lines) {
  CString content;
  for (int i = 0; i < lines.GetSize(); ++i) content += lines.GetAt(i) + "\r\n";
  RewriteFile(path, content);
}

CString readFileContent(const char* path) {
  CFile file(path, CFile::modeRead | CFile::shareDenyWrite);
  const auto size = static_cast<int>(file.GetLength());
  CString content;
  const UINT got = file.Read(content.GetBufferSetLength(size), static_cast<UINT>(size));
  content.ReleaseBuffer(static_cast<int>(got));
  return content;
}
