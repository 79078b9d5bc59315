#include "platform/classlib/exception.h"

#include <atomic>
#include <cstdio>
#include <cstring>

#include "platform/kernel/errors.h"

namespace {

std::atomic<platform::ErrorBox> errorBox = nullptr;

bool deliver(LPCSTR message, LPSTR text, UINT size, UINT* helpContext) {
  if (helpContext) *helpContext = 0;
  if (!text || size == 0) return false;
  const std::size_t length = std::min<std::size_t>(std::strlen(message), size - 1);
  std::memcpy(text, message, length);
  text[length] = '\0';
  return true;
}

struct CauseText {
  int cause;
  LPCSTR text;  // %s: the file's name
};

CString messageFor(std::span<const CauseText> texts, int cause, const CString& fileName) {
  CString message;
  for (const CauseText& known : texts) {
    if (known.cause == cause) {
      message.Format(known.text, fileName.IsEmpty() ? CString("The file") : fileName);
    }
  }
  return message;
}

constexpr CauseText fileTexts[] = {
    {CFileException::none, "No error occurred."},
    {CFileException::genericException, "An error occurred while accessing %s."},
    {CFileException::fileNotFound, "%s was not found."},
    {CFileException::badPath, "%s contains an invalid path."},
    {CFileException::tooManyOpenFiles, "%s could not be opened: there are too many open files."},
    {CFileException::accessDenied, "Access to %s was denied."},
    {CFileException::invalidFile, "%s is not a valid open file."},
    {CFileException::removeCurrentDir, "%s is the current folder and can't be removed."},
    {CFileException::directoryFull, "%s could not be created: the folder is full."},
    {CFileException::badSeek, "The position in %s could not be set."},
    {CFileException::hardIO, "The device reported an error while accessing %s."},
    {CFileException::sharingViolation, "%s is in use by another program."},
    {CFileException::lockViolation, "A part of %s is locked by another program."},
    {CFileException::diskFull, "The disk is full while accessing %s."},
    {CFileException::endOfFile, "The end of %s was reached."},
};

constexpr CauseText archiveTexts[] = {
    {CArchiveException::none, "No error occurred."},
    {CArchiveException::genericException, "An error occurred while accessing %s."},
    {CArchiveException::readOnly, "%s can only be read."},
    {CArchiveException::endOfFile, "%s ends too early."},
    {CArchiveException::writeOnly, "%s can only be written."},
    {CArchiveException::badIndex, "%s has an invalid format."},
    {CArchiveException::badClass, "%s holds an object of an unexpected kind."},
    {CArchiveException::badSchema, "%s was written by another version of the program."},
};

struct SystemError {
  DWORD code;
  int cause;
};
constexpr SystemError systemErrors[] = {
    {ERROR_SUCCESS, CFileException::none},
    {ERROR_FILE_NOT_FOUND, CFileException::fileNotFound},
    {ERROR_NO_MORE_FILES, CFileException::fileNotFound},
    {ERROR_PATH_NOT_FOUND, CFileException::badPath},
    {ERROR_INVALID_DRIVE, CFileException::badPath},
    {ERROR_NOT_SAME_DEVICE, CFileException::badPath},
    {ERROR_BAD_NETPATH, CFileException::badPath},
    {ERROR_INVALID_NAME, CFileException::badPath},
    {ERROR_FILENAME_EXCED_RANGE, CFileException::badPath},
    {ERROR_TOO_MANY_OPEN_FILES, CFileException::tooManyOpenFiles},
    {ERROR_ACCESS_DENIED, CFileException::accessDenied},
    {ERROR_WRITE_PROTECT, CFileException::accessDenied},
    {ERROR_FILE_EXISTS, CFileException::accessDenied},
    {ERROR_ALREADY_EXISTS, CFileException::accessDenied},
    {ERROR_INVALID_HANDLE, CFileException::invalidFile},
    {ERROR_BAD_FORMAT, CFileException::invalidFile},
    {ERROR_INVALID_DATA, CFileException::invalidFile},
    {ERROR_DIR_NOT_EMPTY, CFileException::removeCurrentDir},
    {ERROR_NOT_READY, CFileException::hardIO},
    {ERROR_GEN_FAILURE, CFileException::hardIO},
    {ERROR_SHARING_VIOLATION, CFileException::sharingViolation},
    {ERROR_LOCK_VIOLATION, CFileException::lockViolation},
    {ERROR_DISK_FULL, CFileException::diskFull},
    {ERROR_HANDLE_EOF, CFileException::endOfFile},
};

}  // namespace

IMPLEMENT_DYNAMIC(CException, CObject)
IMPLEMENT_DYNAMIC(CMemoryException, CException)
IMPLEMENT_DYNAMIC(CNotSupportedException, CException)
IMPLEMENT_DYNAMIC(CResourceException, CException)
IMPLEMENT_DYNAMIC(CInvalidArgException, CException)
IMPLEMENT_DYNAMIC(CUserException, CException)
IMPLEMENT_DYNAMIC(CArchiveException, CException)
IMPLEMENT_DYNAMIC(CFileException, CException)

void CException::Delete() {
  if (m_bAutoDelete) delete this;
}

BOOL CException::GetErrorMessage(LPSTR text, UINT size, UINT* helpContext) {
  deliver("", text, size, helpContext);
  return FALSE;
}

int CException::ReportError(UINT type, UINT messageId) {
  char own[512];
  UINT helpContext = 0;
  CString message;
  if (messageId != 0) {
    message.LoadString(messageId);
  } else if (GetErrorMessage(own, sizeof own, &helpContext)) {
    message = own;
  }
  if (message.IsEmpty()) message = "An unknown error has occurred.";
  if (const platform::ErrorBox box = errorBox) return box(message, type, helpContext);
  std::fprintf(stderr, "%s\n", message.GetString());
  return 0;
}

BOOL CMemoryException::GetErrorMessage(LPSTR text, UINT size, UINT* helpContext) {
  return deliver("Out of memory.", text, size, helpContext);
}

BOOL CNotSupportedException::GetErrorMessage(LPSTR text, UINT size, UINT* helpContext) {
  return deliver("This operation is not supported.", text, size, helpContext);
}

BOOL CResourceException::GetErrorMessage(LPSTR text, UINT size, UINT* helpContext) {
  return deliver("A required resource was unavailable.", text, size, helpContext);
}

BOOL CInvalidArgException::GetErrorMessage(LPSTR text, UINT size, UINT* helpContext) {
  return deliver("An invalid argument was encountered.", text, size, helpContext);
}

BOOL CArchiveException::GetErrorMessage(LPSTR text, UINT size, UINT* helpContext) {
  return deliver(messageFor(archiveTexts, m_cause, m_strFileName), text, size, helpContext);
}

BOOL CFileException::GetErrorMessage(LPSTR text, UINT size, UINT* helpContext) {
  return deliver(messageFor(fileTexts, m_cause, m_strFileName), text, size, helpContext);
}

int CFileException::OsErrorToException(LONG osError) {
  for (const SystemError& known : systemErrors) {
    if (known.code == static_cast<DWORD>(osError)) return known.cause;
  }
  return genericException;
}

void CFileException::ThrowOsError(LONG osError, LPCSTR fileName) {
  AfxThrowFileException(OsErrorToException(osError), osError, fileName);
}

void AfxThrowMemoryException() { throw new CMemoryException; }
void AfxThrowNotSupportedException() { throw new CNotSupportedException; }
void AfxThrowResourceException() { throw new CResourceException; }
void AfxThrowInvalidArgException() { throw new CInvalidArgException; }
void AfxThrowUserException() { throw new CUserException; }
void AfxThrowArchiveException(int cause, LPCSTR archiveName) {
  throw new CArchiveException(cause, archiveName);
}
void AfxThrowFileException(int cause, LONG osError, LPCSTR fileName) {
  throw new CFileException(cause, osError, fileName);
}

void platform::installErrorBox(ErrorBox box) { errorBox = box; }
