// Makes empty temporary files and deletes those that it was asked to remember when it goes.
#pragma once

#include "platform/classlib/classlib.h"

class EXPORTED CTempFileCreator {
 public:
  enum FileKind { kindHtml = 1, kindTemporary = 2 };  // the name ends with .HTM or .TMP

  CTempFileCreator() = default;
  virtual ~CTempFileCreator();
  CTempFileCreator(const CTempFileCreator&) = delete;
  CTempFileCreator& operator=(const CTempFileCreator&) = delete;

  // In the system's temporary folder unless the given one exists. Empty when no file could be made.
  CString CreateTempFile(const char* prefix = nullptr, const char* folder = nullptr,
                         int kind = kindTemporary, int record = TRUE);
  // A new empty folder in the temporary one; its name has no ".TMP" in it.
  static CString CreateTempFolder(const char* prefix);
  // With its files. FALSE when something of it is in use.
  static BOOL DeleteTempFolder(const CString& folder);
  void AddTempFileToDelete(const char* path) { m_lstTempFiles.AddTail(path); }

 private:
  CStringList m_lstTempFiles;
};
