// The computer's connections with their addresses, of any kind.
#pragma once

#include "platform/classlib/classlib.h"

class CCxnStatus {
 public:
  struct Connection {
    CString name;
    CString address;
    CString leaseExpires;  // empty when the address has no end
  };

  // True when something has changed since.
  bool Refresh();
  bool IsConnected() const { return !m_connections.empty(); }
  const std::vector<Connection>& GetConnections() const { return m_connections; }

 private:
  std::vector<Connection> m_connections;
};
