// The install log: what an installation created on this computer, one numbered event a line, so
// that the uninstaller can take it back from the last line to the first.
#pragma once

#include "platform/classlib/classlib.h"

// The bits of an event's code. The qualifiers go with fileCreated.
enum InstallEvent : DWORD {
  installEventFolderCreated = 0x01,
  installEventFileCreated = 0x02,
  installEventFileIsShared = 0x04,
  installEventFileWasInUse = 0x08,
  installEventKeyCreated = 0x10,
  installEventValueWritten = 0x20,
  installEventShortcutCreated = 0x40,
  installEventCoreComponent = 0x100,
};

// One log file, by its path. Appending opens and closes the file for each event; reading goes
// from Open to the first Read that gives FALSE.
class EXPORTED CInstallLog : public CStdioFile {
 public:
  CInstallLog() = default;
  explicit CInstallLog(const CString& path);

  using CStdioFile::Open;
  // For reading.
  virtual BOOL Open(CFileException* error);
  BOOL Read(DWORD* event, CString& text);
  // 0 on success, also without a path; else the cause of a failed open or a system error.
  LONG Append(DWORD event, const char* text);
  // Deletes the file; a missing one is no failure.
  LONG Reset();

 private:
  CString m_strPath;
};

EXPORTED LONG LogInstallEvent(const char* log, DWORD event, const char* text);
EXPORTED LONG ResetInstallLog(const char* log);
