// The messages that are open, each once however many read it, on any thread: rules look into
// received mail while the person reads.
#pragma once

#include <memory>

#include "suite/postcore/messages/open_message.h"

enum ESavedMessageType { savedAsText = 1, savedAsHTML = 2, savedAsMessage = 3 };

// Which form of a body is asked for.
enum EBodyForm : DWORD { bodyAsItIs = 0, bodyAsHTML = 1, bodyAsText = 2 };

class EXPORTED COpenMessageMgr {
 public:
  COpenMessageMgr() = default;
  ~COpenMessageMgr() { Uninitialize(); }
  COpenMessageMgr(const COpenMessageMgr&) = delete;
  COpenMessageMgr& operator=(const COpenMessageMgr&) = delete;

  void Initialize(MailStoreSession* session, CMailEngine* engine);
  void Uninitialize();

  // Each needs a Close of its own.
  BOOL Open(DWORD folder, DWORD message);
  void Close(DWORD folder, DWORD message);
  // The caller's from now on, who had it open: it outlives the store. Null when it isn't open.
  std::unique_ptr<COpenMessage> Take(DWORD folder, DWORD message);
  // Null when it isn't open. Stays as long as the caller has it open.
  COpenMessage* Find(DWORD folder, DWORD message) const;

  CString GetMessageBody(DWORD folder, DWORD message, DWORD form) const;
  void EnumerateAttachmentsInMessage(DWORD folder, DWORD message, CWnd* window) const;
  [[nodiscard]] BOOL SaveMessageToFile(DWORD folder, DWORD message, CString& path,
                                       ESavedMessageType type);

 private:
  bool AddRef(DWORD folder, DWORD message);

  MailStoreSession* m_pSession = nullptr;
  CMailEngine* m_pEngine = nullptr;
  mutable CCriticalSection m_lock;
  CList<COpenMessage*, COpenMessage*> m_lstMessages;  // which owns them
};
