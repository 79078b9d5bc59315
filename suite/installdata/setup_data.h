// The state of the suite's installation on this computer.
#pragma once

#include "platform/classlib/classlib.h"

// Folders, setup status and reboot flags, kept in the registry, and the tokens that scripts are
// expanded with: names in braces for the computer's and the suite's folders and for the data of
// the user's account. The user's password is among the tokens, so expanded text is never traced or
// logged.
class EXPORTED CSetupData {
 public:
  CSetupData();
  virtual ~CSetupData();

  LONG Init();
  // Reads the tokens of the suite and the user anew. A value that is missing leaves its token.
  void RefreshTokens();
  CMapStringToString* GetTokens() { return &m_tokens; }

  CString GetInstallDir() const { return Token("{INSTALL_DIR}"); }
  CString GetRunDir() const { return Token("{RUN_DIR}"); }
  CString GetSourceDir() const { return Token("{SRC_DIR}"); }
  CString GetTheme() const { return Token("{THEME_DLL}"); }
  CString GetComponentRegKey() const { return Token("{COMPONENT_REGKEY}"); }
  CString GetUserDir();
  // In the install folder, else beside the running program.
  CString GetSetupCfgPath() const;
  void SetInstallDir(const char* folder);
  void SetSourceDir(const char* folder);
  // An empty text removes it.
  void SetUserDir(const char* folder);
  void SetTheme(const char* file);
  void SetComponentRegKey(const char* key);

  // Major 0: no setup is at work. The minor status is the stage that an installation has reached;
  // setting the major one sets it back to 0.
  WORD GetMajorStatus(WORD* out = nullptr);
  WORD GetMinorStatus(WORD* out = nullptr);
  int SetMajorStatus(WORD major);
  int SetMinorStatus(WORD minor);

  // 2: a restart is due when the window that caused it closes; 3: at once.
  static DWORD GetRebootFlag();
  static int SetRebootFlag(DWORD flag);
  DWORD GetPreinstallRebootFlag();
  void SetPreinstallRebootFlag(int flag);

  // The number of the wizard's step list; 0xFFFFFFFF when none was set.
  UINT GetSetupAction();
  void SetSetupAction(DWORD action);
  int IsCustomSetupMode();
  void SetCustomSetupMode(int mode);

  // Without a name: the component of the SETUP.CFG beside the running program.
  static int IsComponentInstalled(const char* name);
  int SetComponentInstalled(const char* name, int installed);

  void DeleteOldStartMenuShortcuts();
  // Keeps the user's own browser and mail program for the day when the suite goes.
  void CreatePrevRegFile();

 private:
  CString Token(const char* name) const;
  void SetComputerTokens();
  void SetSourceTokens();
  void SetUserTokens();

  CMapStringToString m_tokens;
  DWORD m_dwSetupAction = 0xFFFFFFFF;  // not read yet
  int m_nCustomSetupMode = -1;         // not read yet
};
