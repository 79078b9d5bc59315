// The web-space settings of a dial-up profile.
#pragma once

#include "suite/profilestore/profile.h"

struct WebSpaceChoices {
  BOOL synchRemote = TRUE;
  BOOL synchLocal = TRUE;
  BOOL synchIncludeSubFolders = TRUE;
  BOOL synchDelete = TRUE;
  BOOL confirmDelete = TRUE;
  BOOL confirmOverwrite = TRUE;
  BOOL showToolbar = TRUE;
  BOOL showToolbarText = TRUE;
  BOOL autoConnect = TRUE;
  BOOL restrict = FALSE;
  DWORD localView = 1;  // styles of the two lists
  DWORD remoteView = 1;
};

// Where one profile's web space lies and how its window works: account, server and address, what is
// synchronised, what is asked before. Also names the keys in which transfers are remembered.
class EXPORTED CFtp : public CProfile {
  DECLARE_SERIAL(CFtp)

 public:
  CFtp();
  CFtp(const CFtp&) = default;
  // Neither the account and its password nor what belongs to the dial-up profile.
  CFtp& operator=(const CFtp& other);

  void Serialize(CArchive& archive) override;

  // Without a profile: the loaded one. 0 on success, else 1. Load also gives 1 for a profile
  // without web-space settings, after it has taken what the dial-up profile says. Save leaves the
  // choices that other programs have changed meanwhile, unless they were changed here too.
  LONG Load(const char* profile = nullptr);
  [[nodiscard]] LONG Save(const char* profile = nullptr);
  LONG SaveToolBarSettings();   // only these
  LONG SaveListViewSettings();  // only these
  [[nodiscard]] LONG Delete(const char* profile = nullptr);

  CString GetName() const { return m_strName; }
  void SetName(const char* name) { m_strName = name; }
  CString GetRootFolder() const { return m_strRootFolder; }  // of the profile's files
  CString GetFTPFolder() const { return m_strRootFolder + "\\FTP"; }
  CString GetFTPFile() const { return GetFTPFolder() + "\\FTPSites.dat"; }

  // Without a name: the key of all profiles, which nobody may empty.
  CString GetTransferKey() const { return TransferKey(""); }
  CString GetDownloadKey() const { return TransferKey("\\Download"); }
  CString GetUploadKey() const { return TransferKey("\\Upload"); }

  // --- The web space ---
  CString GetAccount() const { return m_strAccount; }
  void SetAccount(const char* account) { m_strAccount = account; }
  CString GetPassword() const { return m_strPassword; }
  void SetPassword(const char* password) { m_strPassword = password; }
  CString GetWebspaceURL() const { return m_strWebSpaceUrl; }
  void SetWebspaceURL(const char* url) { m_strWebSpaceUrl = url; }
  CString GetFTPServer() const { return m_strServer; }
  void SetFTPServer(const char* server) { m_strServer = server; }
  // The account is here the one of the dial-up profile.
  void SetValues(const char* account, const char* url, const char* server, BOOL autoConnect);
  void GetValues(CString& account, CString& url, CString& server, BOOL& autoConnect) const;

  // --- Choices ---
  BOOL GetAutoConnect() const { return m_choices.autoConnect; }
  void SetAutoConnect(BOOL connect) { m_choices.autoConnect = connect; }
  BOOL GetRestrictFTP() const { return m_choices.restrict; }
  void SetRestrictFTP(BOOL restrict) { m_choices.restrict = restrict; }
  BOOL GetShowToolbar() const { return m_choices.showToolbar; }
  void SetShowToolbar(BOOL show) { m_choices.showToolbar = show; }
  BOOL GetShowToolbarText() const { return m_choices.showToolbarText; }
  void SetShowToolbarText(BOOL show) { m_choices.showToolbarText = show; }
  DWORD GetLocalView() const { return m_choices.localView; }
  void SetLocalView(DWORD style) { m_choices.localView = style; }
  DWORD GetRemoteView() const { return m_choices.remoteView; }
  void SetRemoteView(DWORD style) { m_choices.remoteView = style; }

  BOOL GetSynchRemote() const { return m_choices.synchRemote; }
  void SetSynchRemote(BOOL on) { m_choices.synchRemote = on; }
  BOOL GetSynchLocal() const { return m_choices.synchLocal; }
  void SetSynchLocal(BOOL on) { m_choices.synchLocal = on; }
  BOOL GetSynchIncludeSubFolders() const { return m_choices.synchIncludeSubFolders; }
  void SetSynchIncludeSubFolders(BOOL on) { m_choices.synchIncludeSubFolders = on; }
  BOOL GetSynchDelete() const { return m_choices.synchDelete; }
  BOOL GetConfirmDelete() const { return m_choices.confirmDelete; }
  BOOL GetConfirmOverwrite() const { return m_choices.confirmOverwrite; }
  void SetConfirmOverwrite(BOOL on) { m_choices.confirmOverwrite = on; }
  void SetSynchValues(BOOL remote, BOOL local, BOOL subFolders, BOOL deleteFiles,
                      BOOL confirmDelete, BOOL confirmOverwrite);
  void GetSynchValues(BOOL& remote, BOOL& local, BOOL& subFolders, BOOL& deleteFiles,
                      BOOL& confirmDelete, BOOL& confirmOverwrite) const;

 private:
  CString KeyOf(const CString& profile) const;
  CString TransferKey(const char* kind) const;
  void TakeOverOthersChanges();

  WebSpaceChoices m_choices;
  WebSpaceChoices m_stored;  // as the registry had them last
  CString m_strStoredName;   // of which profile; empty for none
  CString m_strRootFolder;
  CString m_strName;
  CString m_strRegistryKey;  // of all profiles
  CString m_strWebSpaceUrl;
  CString m_strServer;
  CString m_strAccount;
  CString m_strPassword;  // in the clear; stored enciphered
};
