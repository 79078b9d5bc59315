// What the lines of an install script say, one record for each kind of line. A line is a key, "="
// and items with commas between them; Read fills a record from them and gives 0 or E_INVALIDARG.
#pragma once

#include "platform/classlib/classlib.h"
#include "suite/profilestore/profile.h"

template <class Entry>
using CEntryList = CList<Entry, Entry&>;

// A file to install, or a program to stop before that.
class EXPORTED CFileEntry : public CObject {
 public:
  enum Flags : DWORD {
    forceCopy = 0x1,
    compressed = 0x2,
    optional = 0x4,
    shared = 0x8,
    hasTokens = 0x10,
    noVersionPrompt = 0x20,
    addOnly = 0x40,
    doNotReplace = 0x80,
    indexed = 0x100,
    channelFile = 0x200,
    coreComponent = 0x400,
    win9xOnly = 0x800,
    winNTOnly = 0x1000,
    win9598Only = 0x2000,
    winSEOnly = 0x4000,
    winMEOnly = 0x8000,
    win95Only = 0x10000,
    win98Only = 0x20000,
  };
  // How GetSourceFile names a program to stop.
  enum StopBy : DWORD { stopByTitle = 0, stopByClass = 1, stopByMutex = 2 };

  CFileEntry() = default;
  explicit CFileEntry(const char* sourceFile) : m_strSourceFile(sourceFile) {}
  LONG Read(const CString& key, const CStringArray& items);
  LONG ReadStopProgram(const CString& key, const CStringArray& items);

  const char* GetSourceFile() const { return m_strSourceFile; }
  const char* GetSourcePath() const { return m_strSourcePath; }
  const char* GetDestFile() const { return m_strDestFile; }
  const char* GetDestPath() const { return m_strDestPath; }
  const char* GetDiskLabel() const { return m_strDiskLabel; }
  DWORD GetSize() const { return m_dwSize; }
  DWORD GetFlags() const { return m_dwFlags; }

  DWORD ForceCopy() const { return m_dwFlags & forceCopy; }
  DWORD IsCompressed() const { return m_dwFlags & compressed; }
  DWORD IsOptional() const { return m_dwFlags & optional; }
  DWORD IsShared() const { return m_dwFlags & shared; }
  DWORD HasTokens() const { return m_dwFlags & hasTokens; }
  DWORD NoVersionPrompt() const { return m_dwFlags & noVersionPrompt; }
  DWORD DoNotReplace() const { return m_dwFlags & doNotReplace; }
  DWORD IsIndexed() const { return m_dwFlags & indexed; }
  DWORD IsChannelFile() const { return m_dwFlags & channelFile; }
  DWORD IsCoreComponent() const { return m_dwFlags & coreComponent; }
  DWORD IsWin9xOnly() const { return m_dwFlags & win9xOnly; }
  DWORD IsWinNTOnly() const { return m_dwFlags & winNTOnly; }
  DWORD IsWin9598Only() const { return m_dwFlags & win9598Only; }
  DWORD IsWinSEOnly() const { return m_dwFlags & winSEOnly; }
  DWORD IsWinMEOnly() const { return m_dwFlags & winMEOnly; }
  DWORD IsWin95Only() const { return m_dwFlags & win95Only; }
  DWORD IsWin98Only() const { return m_dwFlags & win98Only; }

 private:
  CString m_strSourceFile;
  CString m_strSourcePath;
  CString m_strDestFile;
  CString m_strDestPath;
  CString m_strDiskLabel;
  DWORD m_dwSize = 0;
  DWORD m_dwFlags = 0;
};

// A registry script to import.
class EXPORTED CRegistryEntry : public CObject {
 public:
  CRegistryEntry() = default;
  explicit CRegistryEntry(const char* file) : m_strFile(file) {}
  LONG Read(const CString& key, const CStringArray& items);

  const char* GetFile() const { return m_strFile; }
  const char* GetPath() const { return m_strPath; }
  const char* GetCapsule() const { return m_strCapsule; }

 private:
  CString m_strFile;
  CString m_strPath;
  CString m_strCapsule;
};

// A shortcut to make.
class EXPORTED CShortCutEntry : public CObject {
 public:
  LONG Read(const CString& key, const CStringArray& items);

  const char* GetFile() const { return m_strFile; }
  const char* GetFilePath() const { return m_strFilePath; }
  const char* GetTitle() const { return m_strTitle; }
  const char* GetLinkPath() const { return m_strLinkPath; }
  const char* GetIcon() const { return m_strIcon; }
  DWORD GetIconIndex() const { return m_dwIconIndex; }
  const char* GetArguments() const { return m_strArguments; }

 private:
  CString m_strFile;
  CString m_strFilePath;
  CString m_strTitle;
  CString m_strLinkPath;
  CString m_strIcon;
  CString m_strArguments;
  DWORD m_dwIconIndex = 0;
};

// The clip that a program plays at one of its places.
class EXPORTED CMediaEntry : public CObject {
 public:
  CMediaEntry() = default;
  explicit CMediaEntry(const char* place) : m_strPlace(place) {}
  LONG Read(const CString& key, const CStringArray& items);

  const char* GetPlace() const { return m_strPlace; }
  const char* GetFile() const { return m_strFile; }
  int GetSoundRequired() const { return m_bSoundRequired; }

 private:
  CString m_strPlace;
  CString m_strFile;
  int m_bSoundRequired = FALSE;
};

// A component that the user can choose, with a script of its own.
class EXPORTED CCapsuleEntry : public CObject {
 public:
  // `valueOf` reads one key of the capsule's section; empty when there is none.
  LONG Read(const CString& name, const std::function<CString(LPCSTR key)>& valueOf);

  const char* GetName() const { return m_strName; }
  const char* GetPath() const { return ""; }
  const char* GetVerifyFile() const { return m_strVerifyFile; }
  const char* GetDisplayName() const { return m_strDisplayName; }
  const char* GetDescription() const { return m_strDescription; }
  const char* GetScript() const { return m_strScript; }
  int Get32bitApp() const { return m_n32bitApp; }
  const char* GetAppTitle() const { return m_strAppTitle; }
  const char* GetAppClass() const { return m_strAppClass; }
  BYTE GetCheckState() const { return m_checkState; }
  void SetCheckState(BYTE state) { m_checkState = state; }
  DWORD GetTimeout() const { return m_dwTimeout; }
  const char* GetAudio() const { return m_strAudio; }
  int GetVisible() const { return m_bVisible; }
  int GetInBasket() const { return m_bInBasket; }
  UINT GetMutex() const { return m_nMutex; }

 private:
  CString m_strName;
  CString m_strVerifyFile;
  CString m_strDisplayName;
  CString m_strDescription;
  CString m_strScript;
  CString m_strAppTitle;
  CString m_strAppClass;
  CString m_strAudio;
  int m_n32bitApp = 1;
  DWORD m_dwTimeout = 0;
  int m_bVisible = 1;
  int m_bInBasket = 0;
  UINT m_nMutex = 0;
  BYTE m_checkState = 0;
};

// A program, or a function of a library, and what its exit code means.
class EXPORTED CProgramEntry : public CObject {
 public:
  const char* GetFile() const { return m_strFile; }
  const char* GetPath() const { return m_strPath; }
  const char* GetParams() const { return m_strParams; }
  int GetExitCode() const { return m_nExitCode; }
  const char* GetTitle() const { return m_strTitle; }
  const char* GetEntryPoint() const { return m_strEntryPoint; }
  int GetFailureExitCode() const { return m_nFailureExitCode; }

 protected:
  CProgramEntry() = default;
  explicit CProgramEntry(const char* file) : m_strFile(file) {}
  // `exitCode` is the place of that item; title, entry point and failure's code follow it.
  void ReadProgram(const CString& key, const CStringArray& items, int exitCode);

 private:
  CString m_strFile;
  CString m_strPath;
  CString m_strParams;
  CString m_strTitle;
  CString m_strEntryPoint;
  int m_nExitCode = 0;
  int m_nFailureExitCode = 1;
};

// A program to run at one of the setup's stages.
class EXPORTED CRunProgramEntry : public CProgramEntry {
 public:
  CRunProgramEntry() = default;
  explicit CRunProgramEntry(const char* file) : CProgramEntry(file) {}
  LONG Read(const CString& key, const CStringArray& items);

  BYTE GetWhen() const { return m_when; }
  int GetWaitForExit() const { return m_bWaitForExit; }
  // The section of the condition program that decides whether this one runs.
  const char* GetConditional() const { return m_strConditional; }

 private:
  CString m_strConditional;
  int m_bWaitForExit = 1;
  BYTE m_when = 1;
};

// A program whose exit code decides whether another one runs.
class EXPORTED CConditionalEntry : public CProgramEntry {
 public:
  CConditionalEntry() = default;
  explicit CConditionalEntry(const char* file) : CProgramEntry(file) {}
  LONG Read(const CString& key, const CStringArray& items);

  BYTE GetWhen() const { return 0; }
};

// A button of the setup menu. State 0 hides it, 2 disables it, others show it.
class EXPORTED CMenuButtonEntry : public CObject {
 public:
  explicit CMenuButtonEntry(DWORD button = 0xFFFFFFFF) : id(button) {}
  LONG Read(const CString& key, const CStringArray& items);

  DWORD id;  // 1 to 4
  DWORD stateNotInstalled = 0;
  DWORD stateInstalled = 0;
  DWORD stateInstalledFromSetup = 0;
};

// A message box to show.
class EXPORTED CMessageEntry : public CObject {
 public:
  CMessageEntry() = default;
  // The names of the buttons and the icon as scripts write them.
  LONG Set(const CString& text, const CString& title, const CString& buttons, const CString& icon);

  const char* GetText() const { return m_strText; }
  const char* GetTitle() const { return m_strTitle; }
  UINT GetFlags() const { return m_nFlags; }

 private:
  CString m_strText;
  CString m_strTitle;
  UINT m_nFlags = 0;
};

// A registry value that a script names, and what it should hold.
class EXPORTED CRegPathEntry : public CObject {
 public:
  CRegPathEntry() = default;
  CRegPathEntry(const CString& key, const CString& value, const CString& data)
      : m_strKey(key), m_strValue(value), m_strData(data) {}

  const char* GetKey() const { return m_strKey; }  // with its root
  const char* GetValue() const { return m_strValue; }
  const char* GetData() const { return m_strData; }

 private:
  CString m_strKey;
  CString m_strValue;
  CString m_strData;
};

// A number that the registration server is told at sign-up.
class EXPORTED CRegCmdEntry : public CObject {
 public:
  // Of any key but "RegCmd<number>" the number stays -1.
  LONG Read(const CString& key, const CStringArray& items);

  // The profile value that keeps the number of a command.
  static CProfile::ProfileStringEnum GetRegEnum(int n);
  CProfile::ProfileStringEnum GetRegEnum() const { return GetRegEnum(number); }
  static int NumberOf(const CString& key);

  CString command;  // the server's name for the field
  CString value;
  int number = -1;
  int hardcoded = FALSE;
  CString prompt;  // empty: the user isn't asked
  int redirected = FALSE;
  CProfile::ProfileStringEnum target = CProfile::RegNo1;
  int optional = FALSE;

 private:
  LONG ReadOption(const CString& option);
};

class EXPORTED CRegCmdArray : public CArray<CRegCmdEntry> {
 public:
  // By its number, not its place; an empty entry when there is none.
  CRegCmdEntry GetRegCmd(int number) const;
};
