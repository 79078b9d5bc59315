// Exceptions of the class library are thrown as pointers. Who catches one calls Delete().
#pragma once

#include "platform/classlib/object.h"
#include "platform/classlib/string.h"

class CException : public CObject {
  DECLARE_DYNAMIC(CException)
 public:
  explicit CException(BOOL autoDelete = TRUE) : m_bAutoDelete(autoDelete) {}
  // Frees an exception that was made with new; one that lives elsewhere stays.
  void Delete();
  virtual BOOL GetErrorMessage(LPSTR text, UINT size, UINT* helpContext = nullptr);
  // Shows the message in a box; 0 as id: the exception's own text.
  virtual int ReportError(UINT type = 0, UINT messageId = 0);

 protected:
  BOOL m_bAutoDelete;
};

class CMemoryException : public CException {
  DECLARE_DYNAMIC(CMemoryException)
 public:
  using CException::CException;
  BOOL GetErrorMessage(LPSTR text, UINT size, UINT* helpContext = nullptr) override;
};

class CNotSupportedException : public CException {
  DECLARE_DYNAMIC(CNotSupportedException)
 public:
  using CException::CException;
  BOOL GetErrorMessage(LPSTR text, UINT size, UINT* helpContext = nullptr) override;
};

class CResourceException : public CException {
  DECLARE_DYNAMIC(CResourceException)
 public:
  using CException::CException;
  BOOL GetErrorMessage(LPSTR text, UINT size, UINT* helpContext = nullptr) override;
};

class CInvalidArgException : public CException {
  DECLARE_DYNAMIC(CInvalidArgException)
 public:
  using CException::CException;
  BOOL GetErrorMessage(LPSTR text, UINT size, UINT* helpContext = nullptr) override;
};

// The user was told already: it only ends the action.
class CUserException : public CException {
  DECLARE_DYNAMIC(CUserException)
 public:
  using CException::CException;
};

class CArchiveException : public CException {
  DECLARE_DYNAMIC(CArchiveException)
 public:
  enum { none, genericException, readOnly, endOfFile, writeOnly, badIndex, badClass, badSchema };
  explicit CArchiveException(int cause = none, LPCSTR archiveName = nullptr)
      : m_cause(cause), m_strFileName(archiveName) {}
  BOOL GetErrorMessage(LPSTR text, UINT size, UINT* helpContext = nullptr) override;

  int m_cause;
  CString m_strFileName;
};

class CFileException : public CException {
  DECLARE_DYNAMIC(CFileException)
 public:
  enum {
    none,
    genericException,
    fileNotFound,
    badPath,
    tooManyOpenFiles,
    accessDenied,
    invalidFile,
    removeCurrentDir,
    directoryFull,
    badSeek,
    hardIO,
    sharingViolation,
    lockViolation,
    diskFull,
    endOfFile
  };
  explicit CFileException(int cause = none, LONG osError = -1, LPCSTR fileName = nullptr)
      : m_cause(cause), m_lOsError(osError), m_strFileName(fileName) {}
  static int OsErrorToException(LONG osError);
  [[noreturn]] static void ThrowOsError(LONG osError, LPCSTR fileName = nullptr);
  BOOL GetErrorMessage(LPSTR text, UINT size, UINT* helpContext = nullptr) override;

  int m_cause;
  LONG m_lOsError;
  CString m_strFileName;
};

[[noreturn]] void AfxThrowMemoryException();
[[noreturn]] void AfxThrowNotSupportedException();
[[noreturn]] void AfxThrowResourceException();
[[noreturn]] void AfxThrowInvalidArgException();
[[noreturn]] void AfxThrowUserException();
[[noreturn]] void AfxThrowArchiveException(int cause, LPCSTR archiveName = nullptr);
[[noreturn]] void AfxThrowFileException(int cause, LONG osError = -1, LPCSTR fileName = nullptr);

namespace platform {

// The class library's window part installs its message box; without one a report goes to the
// standard error stream.
using ErrorBox = int (*)(LPCSTR text, UINT type, UINT helpContext);
void installErrorBox(ErrorBox box);

}  // namespace platform
