// Copying one file, with its progress told and compressed files expanded.
#include "platform/kernel/files/expanded_file.h"
#include "platform/kernel/kernel.h"
#include "suite/basekit/files/files.h"
#include "suite/basekit/files/replacement_file.h"

using namespace basekit;

namespace {

// So many bytes lie between two questions to the caller; files are copied in blocks.
constexpr LONG pieceSize = 4096;
constexpr LONG blockSize = 1024 * pieceSize;

class SourceFile {
 public:
  SourceFile(const char* path, int prompt) {
    OFSTRUCT record{};
    CString name = path;
    m_file = LZOpenFile(name.GetBuffer(), &record,
                        static_cast<WORD>(OF_SHARE_DENY_WRITE | (prompt ? OF_PROMPT : 0)));
  }
  ~SourceFile() {
    if (m_file >= 0) LZClose(m_file);
  }
  SourceFile(const SourceFile&) = delete;
  SourceFile& operator=(const SourceFile&) = delete;

  // Below 0: why it could not be opened.
  INT file() const { return m_file; }
  // Expanded; below 0: an error.
  LONG size() const {
    const LONG size = LZSeek(m_file, 0, FILE_END);
    const LONG start = LZSeek(m_file, 0, FILE_BEGIN);
    return start < 0 ? start : size;
  }
  // The next bytes. Throws when they can't be copied, except for a source that ends too early.
  LONG copyTo(const CFile& target, LONG size) const {
    const DWORD error = platform::copyExpanded(m_file, target.m_hFile, static_cast<DWORD>(size));
    if (error && error != ERROR_HANDLE_EOF) CFileException::ThrowOsError(static_cast<LONG>(error));
    return static_cast<LONG>(error);
  }

 private:
  INT m_file;
};

class Progress {
 public:
  Progress(FileCopyProgress callback, void* context, LONG size)
      : m_callback(callback), m_context(context), m_size(static_cast<DWORD>(size)) {}

  bool cancelled(LONG done) {
    if (!m_callback) return false;
    const DWORD answer = m_callback(static_cast<DWORD>(done), m_size, m_context);
    if (answer == fileCopyQuiet) m_callback = nullptr;
    return answer == fileCopyCancel;
  }

 private:
  FileCopyProgress m_callback;
  void* m_context;
  DWORD m_size;
};

// Why a file can't be replaced, before its successor is written. One that is only read-only can.
LONG refusalOf(const char* target) {
  CFile present;
  CFileException error;
  if (!FileExists(target) || present.Open(target, CFile::modeWrite, &error)) return ERROR_SUCCESS;
  const bool isReadOnly = error.m_lOsError == ERROR_ACCESS_DENIED &&
                          GetFileAttributes(target) & FILE_ATTRIBUTE_READONLY;
  return isReadOnly ? ERROR_SUCCESS : error.m_lOsError;
}

LONG copyContent(const SourceFile& source, const CFile& target, LONG size, Progress& progress) {
  for (LONG blockStart = 0; blockStart < size; blockStart += blockSize) {
    const LONG length = std::min(blockSize, size - blockStart);
    for (LONG piece = 0; piece < length; piece += pieceSize) {
      if (!progress.cancelled(blockStart + piece)) continue;
      const LONG error = source.copyTo(target, piece);
      return error ? error : static_cast<LONG>(ERROR_CANCELLED);
    }
    if (const LONG error = source.copyTo(target, length)) return error;
  }
  progress.cancelled(size);
  return ERROR_SUCCESS;
}

LONG errorOf(const CFileException& exception) {
  if (exception.m_lOsError > 0) return exception.m_lOsError;
  return exception.m_cause == CFileException::diskFull ? ERROR_DISK_FULL : ERROR_GEN_FAILURE;
}

void copyStatus(const char* source, const char* target) {
  CFileStatus status;
  if (!CFile::GetStatus(source, status)) return;
  try {
    CFile::SetStatus(target, status);
  } catch (CFileException* exception) {
    exception->Delete();
  }
}

}  // namespace

LONG FileCopyEx(const char* source, const char* target, FileCopyProgress progress, void* context,
                int prompt) {
  SetLastError(ERROR_SUCCESS);
  const SourceFile from(source, prompt);
  if (from.file() < 0) return from.file();
  const LONG size = from.size();
  if (size < 0) return size;

  if (const LONG error = refusalOf(target)) return error;
  ReplacementFile copy(target);
  if (!*copy.path()) return static_cast<LONG>(GetLastError());
  LONG result = ERROR_SUCCESS;
  try {
    CFile to(copy.path(), CFile::modeCreate | CFile::modeWrite | CFile::typeBinary);
    Progress told(progress, context, size);
    if (size > 0) result = copyContent(from, to, size, told);
    to.Close();
  } catch (CFileException* exception) {
    result = errorOf(*exception);
    exception->Delete();
    return result;
  }
  copyStatus(source, copy.path());
  return copy.putInPlace() ? result : static_cast<LONG>(GetLastError());
}

LONG FileCopy(const char* source, const char* target) {
  return FileCopyEx(source, target, nullptr, nullptr, 0);
}
