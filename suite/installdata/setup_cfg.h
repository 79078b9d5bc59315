// The install and configuration scripts of the suite's components (SETUP.CFG, PM.CFG …).
#pragma once

#include <memory>

#include "platform/classlib/classlib.h"
#include "suite/installdata/cfg_version.h"
#include "suite/installdata/script_entries.h"
#include "suite/installdata/setup_data.h"

class ScriptSections;

// One script: its settings, read when a file is set, and its lists, read from the file at each
// call. Tokens in all values are replaced. Texts stay valid until the script is read again. The
// list readers give 0 or a negative error; what they read up to the error stays in the list. One
// thread at a time uses an object.
class EXPORTED CSetupCfg : public CObject {
 public:
  CSetupCfg();
  ~CSetupCfg() override;
  CSetupCfg(const CSetupCfg&) = delete;
  CSetupCfg& operator=(const CSetupCfg&) = delete;
  // Whether they are scripts of the same component.
  int operator==(const CSetupCfg& other) const { return m_strUniqueName == other.m_strUniqueName; }

  // Reads the settings too. 0, or E_INVALIDARG without a path.
  LONG SetFile(const char* path);
  const char* GetFile() const { return m_strFile; }
  int IsFile() const { return !m_strFile.IsEmpty(); }

  LONG RefreshAllTokens();
  CMapStringToString* GetTokens() { return m_setupData.GetTokens(); }
  CSetupData* GetSetupData() { return &m_setupData; }
  // Those that are missing or empty here.
  void AddNewTokens(CMapStringToString* other);

  // The path of the install log; null when the script keeps none.
  const char* GetLogFile() const;
  // Without a path: the script's own log in the install folder.
  void SetLogFile(const char* path);

  // --- Settings ---
  int GetLogEnabled() const { return m_nLogFile; }
  int GetWalkThruEnabled() const { return m_nWalkThru; }
  int GetMediaEnabled() const { return m_nMultiMediaEnabled; }
  int GetReboot() const { return m_nReboot; }
  int GetRegNoPrefixEnabled() const { return m_nIsRegNoAPrefix; }
  int GetFullInstall() const { return m_nFullInstall; }
  int GetAutoDial() const { return m_nAutoDial; }
  int GetLaunchBrowser() const { return m_nLaunchBrowser; }
  int GetDisclaimer() const { return m_nDisclaimer; }
  int GetMailBoxCreation() const { return m_nMailboxEnabled; }
  int GetInstallDun13() const { return m_nInstallDun13; }
  int GetInstallHighspeed() const { return m_nInstallHighspeed; }
  CString& GetRWLatestBuild() { return m_strRWLatestBuild; }
  int GetInstallWireless() const { return m_nInstallWireless; }
  int GetReturnOnCopyFail() const { return m_nReturnOnCopyFail; }
  int GetUserEnteredDomain() const { return m_nUserEnteredDomain; }
  int GetRegistrationBias() const { return m_nRegistrationBias; }
  int GetUsageBias() const { return m_nUsageBias; }
  const char* GetRegNo1() const { return m_strRegNo1; }
  const char* GetRegNo2() const { return m_strRegNo2; }
  const char* GetAltRegNo2Cmd() const { return m_strAltRegNo2Cmd; }
  const char* GetAltRegNo3Cmd() const { return m_strAltRegNo3Cmd; }
  const char* GetAltRegNo4Cmd() const { return m_strAltRegNo4Cmd; }
  int GetRegType() const { return m_nRegType; }
  const char* GetRegTitleCustom() const { return m_strRegTitleCustom; }
  const char* GetRegTitleCustom2() const { return m_strRegTitleCustom2; }
  const char* GetRegGroupTitleCustom() const { return m_strRegGroupTitleCustom; }
  const char* GetRegDescriptionCustom() const { return m_strRegDescriptionCustom; }
  const char* GetSerialNo() const { return m_strSerialNo; }
  const char* GetSerialNumber() const { return m_strSerialNo; }
  float GetSetupFee() const { return m_setupFee; }
  float GetMonthlyFee() const { return m_monthlyFee; }
  int GetFreeDays() const { return m_nFreeDays; }
  const char* GetCompany() const { return m_strCompanyName; }
  const char* GetTitle() const { return m_strTitle; }
  const char* GetDefaultInstallDir() const { return m_strDefInstallDir; }
  int GetPromptForDestination() const { return m_nPromptForDest; }
  const char* GetSetupVerification() const { return m_strSetupVerification; }
  const char* GetDomain() const { return m_strDomain; }
  CStringArray& GetCreateDomains() { return m_createDomains; }
  CStringArray& GetRetrieveDomains() { return m_retrieveDomains; }
  const char* GetHomePage() const { return m_strHomePage; }
  const char* GetUserHomepage() const { return m_strUserHomepage; }
  const char* GetMailServerIn() const { return m_strMailServerIn; }
  const char* GetMailServerOut() const { return m_strMailServerOut; }
  const char* GetNewsServer() const { return m_strNewsServer; }
  const char* GetOutrider() const { return m_strOutrider; }
  const char* GetSearch() const { return m_strSearch; }
  const char* GetMailAddress() const { return m_strMailAddress; }
  const char* GetBrowserHomepage() const { return m_strBrowserHomepage; }
  const char* GetConnectionPrefix() const { return m_strConnectionPrefix; }
  const char* GetAlt800Number() const { return m_strAlt800No; }
  int GetDisableCustomInstall() const { return m_nDisableCustomInstall; }
  const char* GetTheme() const { return m_strTheme; }
  const char* GetUniqueName() const { return m_strUniqueName; }
  CString GetSubdir() const { return m_strSubdirectory; }
  int GetReqSpace() const { return m_nReqSpace; }  // megabytes
  const char* GetTheCompany() const { return m_strTheCompany; }
  const char* GetTechSupPhone() const { return m_strTechSupPhone; }
  const char* GetSalesPhone() const { return m_strSalesPhone; }
  const char* GetIcon() const { return m_strIcon; }  // "path,index"
  const char* GetPreinstallCapsules() const { return m_strPreinstallCapsules; }
  const char* GetProductID() const { return m_strProductID; }
  const char* GetOrderURL() const { return m_strOrderURL; }
  int GetSpecialPOP() const { return m_nSpecialPOP; }
  const char* GetRegGroupTitle() const { return m_strRegGroupTitle; }
  const char* GetRegInstructions() const { return m_strRegInstructions; }
  const char* GetVersion() const { return ""; }
  const char* GetSupportedOS() const { return ""; }
  const char* GetRegWindowTitle() const { return ""; }

  // The text file that the script names, or with `nameOnly` its name; null without one.
  const char* GetWelcomeText(CString& out, int nameOnly);
  const char* GetLicenseText(CString& out, int nameOnly);

  // --- Lists ---
  LONG GetSetupFiles(CEntryList<CFileEntry>& files);
  DWORD GetSetupFileCount();
  // No script has such a list: always empty.
  LONG GetDeleteFiles(CEntryList<CFileEntry>& files);
  LONG GetStopPrograms(CEntryList<CFileEntry>& programs);
  LONG GetRegistryFiles(CEntryList<CRegistryEntry>& files);
  LONG GetShortCuts(CEntryList<CShortCutEntry>& shortcuts);
  LONG GetMedia(CEntryList<CMediaEntry>& media);
  LONG GetMediaEntry(const char* place, CMediaEntry& entry);
  LONG GetCapsules(CEntryList<CCapsuleEntry>& capsules);
  LONG GetRunPrograms(CEntryList<CRunProgramEntry>& programs);
  LONG GetConditional(const char* section, CConditionalEntry& entry);
  LONG GetMenuButtons(CEntryList<CMenuButtonEntry>& buttons);
  LONG GetMenuButton(DWORD id, CMenuButtonEntry& button);
  LONG GetMenuButtonBmps(const char* section, CString& enabled, CString& disabled);
  LONG GetRegCommands(CRegCmdArray& commands);
  int IsNewRegistrationScheme();
  // The messages of a step whose conditions hold.
  LONG GetMessages(CEntryList<CMessageEntry>& messages, int when);
  // 1 when the script has no login scripts at all.
  LONG GetLoginScript(DWORD number, CString& out);
  // 1 when the script doesn't ask for a check of versions.
  LONG GetCfgVersionInfo(CCfgVersionInfo& info);
  // The lines of a wizard's step list, named by its number (resource.h).
  LONG GetUISteps(UINT id, CStringArray& lines);
  // The section's name may stand in square brackets.
  LONG GetRegPath(const char* section, CRegPathEntry& entry);

 protected:
  // Chooses the file whose single values come before the script's.
  virtual void SetMiscFile(const char* path);
  void SetOverrideFile(const CString& path) { m_strOverrideFile = path; }

  // An empty value counts as missing: E_FAIL, and the text as it was.
  LONG QueryIniValue(const char* section, const char* key, CString& value);
  LONG QueryIniValue(const char* section, const char* key, int& value);
  // The lines as they stand, without comments. E_FAIL when neither file has the section.
  LONG GetSectionEntries(const char* section, CStringArray& lines);
  // The line keeps the key, the value gets its tokens replaced.
  LONG SeparateKeyAndValue(CString& line, CString& value);
  // Quotes protect separators. E_INVALIDARG when one is left open.
  static LONG SeparateItems(CStringArray& items, const char* text, char separator);

 private:
  struct Setting;
  static const Setting settings[];

  void Init();
  LONG Load();
  LONG GetMiscValues();
  void SetGenericTokens();
  void SetMiscTokens();
  LONG ReadSetting(const Setting& setting);
  LONG ConvertRegPathEntry(CString& text);
  // The text names a section in brackets and becomes the registry value that the section names.
  bool ReadRegistryText(CString& text);
  static bool RegistryValueHolds(const CRegPathEntry& entry);
  const char* GetText(const char* key, CString& out, int nameOnly);

  // E_FAIL without such a line.
  LONG QueryItems(const char* section, const char* key, CStringArray& items);
  // The line keeps the key.
  static LONG CutValue(CString& line, CString& value);
  // Appends one record for each line of a section; `read` fills it from the key and the items.
  template <class Entry>
  LONG AddEntries(const char* section, CEntryList<Entry>& list,
                  LONG (Entry::*read)(const CString&, const CStringArray&));
  struct Message;
  LONG ReadMessageSection(const CString& section, Message& message);
  LONG ReadMessageLine(const CString& items, Message& message);
  LONG ReadMessage(CString line, int when, CMessageEntry& entry);

  CString m_strFile;
  CString m_strOverrideFile;
  CString m_strLogFile;
  CSetupData m_setupData;
  std::unique_ptr<ScriptSections> m_sections;

  int m_nLogFile = 0;
  int m_nWalkThru = 0;
  int m_nMultiMediaEnabled = 0;
  int m_nReboot = 0;
  int m_nIsRegNoAPrefix = 0;
  int m_nFullInstall = 0;
  int m_nAutoDial = 0;
  int m_nLaunchBrowser = 0;
  int m_nDisclaimer = 0;
  int m_nMailboxEnabled = 0;
  int m_nInstallDun13 = 0;
  int m_nInstallHighspeed = 0;
  int m_nInstallWireless = 0;
  int m_nReturnOnCopyFail = 0;
  int m_nUserEnteredDomain = 0;
  int m_nRegistrationBias = 0;
  int m_nUsageBias = 0;
  int m_nRegType = 0;
  int m_nFreeDays = 0;
  int m_nPromptForDest = 0;
  int m_nDisableCustomInstall = 0;
  int m_nReqSpace = 0;
  int m_nSpecialPOP = 0;
  float m_setupFee = 0;
  float m_monthlyFee = 0;
  CStringArray m_createDomains;
  CStringArray m_retrieveDomains;
  CString m_strRWLatestBuild;
  CString m_strRegNo1;
  CString m_strRegNo2;
  CString m_strAltRegNo2Cmd;
  CString m_strAltRegNo3Cmd;
  CString m_strAltRegNo4Cmd;
  CString m_strRegTitleCustom;
  CString m_strRegTitleCustom2;
  CString m_strRegGroupTitleCustom;
  CString m_strRegDescriptionCustom;
  CString m_strSerialNo;
  CString m_strCompanyName;
  CString m_strTitle;
  CString m_strDefInstallDir;
  CString m_strSetupVerification;
  CString m_strDomain;
  CString m_strHomePage;
  CString m_strUserHomepage;
  CString m_strMailServerIn;
  CString m_strMailServerOut;
  CString m_strNewsServer;
  CString m_strOutrider;
  CString m_strSearch;
  CString m_strMailAddress;
  CString m_strBrowserHomepage;
  CString m_strConnectionPrefix;
  CString m_strAlt800No;
  CString m_strTheme;
  CString m_strUniqueName;
  CString m_strSubdirectory;
  CString m_strTheCompany;
  CString m_strTechSupPhone;
  CString m_strSalesPhone;
  CString m_strIcon;
  CString m_strPreinstallCapsules;
  CString m_strProductID;
  CString m_strOrderURL;
  CString m_strRegGroupTitle;
  CString m_strRegInstructions;
};

// A script whose override is always the SETUPMISC.CFG in its own folder.
class EXPORTED CSetupCfgEx : public CSetupCfg {
 protected:
  void SetMiscFile(const char* path) override;
};
