// One entry of the system's phone book, through the connection manager.
#pragma once

#include <optional>

#include "platform/telephony/ras.h"
#include "platform/windows/framework/framework.h"
#include "suite/interfaces/connection_manager.h"

class CPhoneBookEntry {
 public:
  static constexpr char profilePrefix[] = "Quorvanta ";  // before the name of a profile's entry

  explicit CPhoneBookEntry(const CString& name);

  // Empty when there is no such entry, or no connection manager.
  std::optional<RASDIALPARAMS> GetDialParams();
  std::optional<RASENTRY> GetProperties();
  bool HasPassword() const { return m_bHasPassword; }  // as GetDialParams found it
  void SetDialParams(const RASDIALPARAMS& parameters, BOOL keepPassword);
  void Delete();

 private:
  CComPtr<IConnectoid> m_connectoid;  // null: not found
  BOOL m_bHasPassword = FALSE;
};

// The connection manager's connections that are up.
bool IsConnectoidActive(const CString& entry);
// Returns when the connection is down; after a minute it gives up.
void HangUpAndWait(CWnd* owner, const CString& entry);
