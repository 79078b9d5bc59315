// Library-internal: the update client. All its functions are looked up here.
#pragma once

#include <map>

#include "platform/classlib/classlib.h"
#include "platform/updates/update_client.h"

// A session on the folder of one channel, for one thread. Only an open one may be asked.
class ClientSession {
 public:
  enum Whose { owner = updateOwnerFields, issuer = updateIssuerFields };

  ClientSession() = default;
  ~ClientSession() { Close(); }
  ClientSession(const ClientSession&) = delete;
  ClientSession& operator=(const ClientSession&) = delete;

  // False also when there is no update client. The texts of the request must outlast the session.
  bool Open(const UpdateClientSession& request);
  void Close();
  UpdateClientHandle GetHandle() const { return m_handle; }

  int IsUpdateAvailable() const;  // 0: none; -1: it can't be said
  int Update(const std::string& data) const;
  int Verify(int mode) const;
  void Clean() const;
  CString GetLocation(const CString& file) const;  // empty: nowhere
  void ForgetLocation(const CString& file) const;
  CString GetProperty(const char* name) const;
  std::map<CString, CString> GetCertificate(Whose whose) const;
  bool CanUndo() const;
  bool Undo() const;

  // The mode in which all sessions share the line.
  static void StartManaged(const ManagedUpdates& mode);
  static void StopManaged();

 private:
  UpdateClientHandle m_handle = nullptr;
};
