// What the whole mail client has one of: the mail engine, the list of open messages, and the hidden
// windows that hear of news. They live as long as the component is loaded.
#pragma once

#include "suite/postcore/mail_engine.h"

class CMailMessageFrameMgr;

EXPORTED CMailEngine& GetMailEngine();
CMailMessageFrameMgr& GetMailFrameMgr();

// Parts of the engine
inline CMail& GetMailProfile() { return GetMailEngine().GetProfile(); }
inline CMailFolderTree& GetMailFolderTree() { return GetMailEngine().GetMailFolderTree(); }
inline CMessageMgr& GetMessageMgr() { return GetMailEngine().GetMessageMgr(); }
inline CMailCommunicator& GetMailCommunicator() { return GetMailEngine().GetMailCommunicator(); }
inline CPersonList& GetAddressBook() { return GetMailEngine().GetAddressBook(); }
inline CPersonList& GetBlockedSenderList() { return GetMailEngine().GetBlockedSenderList(); }

HINSTANCE getMailModule();  // whose resources the component uses

class CMailClient {
 public:
  // Makes the hidden windows: from now on windows hear what the engine has to tell.
  static bool Initialize();
  static void Uninitialize();  // once the profile is closed

 private:
  static void CleanTempFiles();
};
