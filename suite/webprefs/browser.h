// The browser settings of a dial-up profile.
#pragma once

#include "platform/classlib/classlib.h"

class CRegistry;

struct BrowserChoices {
  CString client = "Current Default Browser";
  CString otherClientPath;
  DWORD fontSize = 2;
  DWORD idleDisconnect = 15;  // in minutes; no page shows it
  BOOL checkDefault = TRUE;
  BOOL showPictures = TRUE;
  BOOL playSounds = TRUE;
  BOOL showToolbar = TRUE;
  BOOL showToolbarText = TRUE;
  BOOL launch = TRUE;
  CString homePage;
  BOOL enableProxy = FALSE;
  CString proxyAddress;
  DWORD proxyPort = 0;
  BOOL bypassProxy = FALSE;
  BOOL restrict = FALSE;
};

// How one profile browses the web: with which browser, how pages look, where it begins. The same
// class makes the chosen browser the one of the system and starts it.
class EXPORTED CBrowser : public CObject {
  DECLARE_SERIAL(CBrowser)

 public:
  enum FontSize : DWORD { fontSmall = 1, fontMedium = 2, fontLarge = 3 };
  // For ApplySettings.
  enum LaunchFlags : DWORD { dontLaunch = 1, launchAlways = 2 };

  CBrowser();
  CBrowser(const CBrowser&) = default;
  CBrowser& operator=(const CBrowser&) = default;

  void Serialize(CArchive& archive) override;

  // Without a profile: the loaded one. 0 on success, else 1; Load also for a profile without
  // browser settings, which leaves the defaults. Save leaves what other programs have changed
  // meanwhile, unless it was changed here too.
  LONG Load(const char* profile = nullptr);
  [[nodiscard]] LONG Save(const char* profile = nullptr);
  [[nodiscard]] LONG SaveBrowserClient(
      const char* profile = nullptr);               // only the choice of the browser
  LONG SpecialSave(const char* profile = nullptr);  // only the toolbar
  [[nodiscard]] LONG Delete(const char* profile = nullptr);

  // --- The browser ---
  // The choice itself, or without `stored` the browser that "Current Default Browser" stands for.
  CString GetClient(int stored) const;
  void SetClient(const char* client) { m_choices.client = client; }
  // As earlier versions stored it: 0 the suite's own, 2 another, else the system's.
  void SetClient(int client);
  BOOL IsQuorvantaClientUsed() const;
  // The one that opens web addresses now; null when it is none of the known ones.
  static const char* GetDefaultBrowserName();
  LONG ApplySettings(DWORD flags, const char* url);  // 1 without a name
  void MakeDefaultBrowser();
  BOOL LaunchDefaultBrowser(const char* url);

  CString GetName() const { return m_strName; }
  void SetName(const char* name) { m_strName = name; }
  CString GetRootFolder() const { return m_strRootFolder; }  // of the profile's files
  CString GetFavoritesFolder() const { return m_strRootFolder + "\\Favorites"; }
  CString GetCookiesFolder() const { return m_strRootFolder + "\\Cookies"; }

  // --- Choices ---
  CString GetOtherClientPath() const { return m_choices.otherClientPath; }
  void SetOtherClientPath(const char* path) { m_choices.otherClientPath = path; }
  FontSize GetFontSize() const { return static_cast<FontSize>(m_choices.fontSize); }
  void SetFontSize(FontSize size) { m_choices.fontSize = size; }
  DWORD GetIdleDisconnect() const { return m_choices.idleDisconnect; }
  BOOL GetCheckDefaultBrowser() const { return m_choices.checkDefault; }
  void SetCheckDefaultBrowser(BOOL check) { m_choices.checkDefault = check; }
  BOOL GetShowPictures() const { return m_choices.showPictures; }
  void SetShowPictures(BOOL show) { m_choices.showPictures = show; }
  BOOL GetPlaySounds() const { return m_choices.playSounds; }
  void SetPlaySounds(BOOL play) { m_choices.playSounds = play; }
  BOOL GetShowToolbar() const { return m_choices.showToolbar; }
  void SetShowToolbar(BOOL show) { m_choices.showToolbar = show; }
  BOOL GetShowToolbarText() const { return m_choices.showToolbarText; }
  void SetShowToolbarText(BOOL show) { m_choices.showToolbarText = show; }
  BOOL GetLaunchDefBrowser() const { return m_choices.launch; }
  void SetLaunchDefBrowser(BOOL launch) { m_choices.launch = launch; }
  CString GetHomePage() const { return m_choices.homePage; }
  void SetHomePage(const char* url) { m_choices.homePage = url; }
  BOOL GetEnableProxy() const { return m_choices.enableProxy; }
  void SetEnableProxy(BOOL enable) { m_choices.enableProxy = enable; }
  CString GetProxyAddress() const { return m_choices.proxyAddress; }
  void SetProxyAddress(const char* address) { m_choices.proxyAddress = address; }
  DWORD GetProxyPort() const { return m_choices.proxyPort; }
  void SetProxyPort(DWORD port) { m_choices.proxyPort = port; }
  BOOL GetBypassProxy() const { return m_choices.bypassProxy; }
  void SetBypassProxy(BOOL bypass) { m_choices.bypassProxy = bypass; }
  BOOL GetRestrictBrowse() const { return m_choices.restrict; }
  void SetRestrictBrowse(BOOL restrict) { m_choices.restrict = restrict; }

 private:
  // The key's profile becomes the object's. False without one.
  bool CreateKey(CRegistry& registry, const char* profile);
  CString GetChoice() const;  // the client, or the path of another firm's
  void TakeOverOthersChanges();

  BrowserChoices m_choices;
  BrowserChoices m_stored;  // as the registry had them last
  CString m_strStoredName;  // of which profile; empty for none
  CString m_strName;
  CString m_strRegistryKey;  // of all profiles
  CString m_strRootFolder;
};

// The command of the suite's own browser; empty when it can't be used here.
EXPORTED CString GetQuorvantaBrowser();
