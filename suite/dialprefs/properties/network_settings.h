// Library-internal: how Windows keeps the TCP/IP settings of a network adapter.
#pragma once

#include "suite/accessbook/device.h"

namespace dialprefs {

// The first number in the high byte. 0 for what is no address.
DWORD addressOf(const CString& text);
CString addressText(DWORD address);

// The settings of one adapter, as the connection manager found it.
class NetworkSettings {
 public:
  NetworkSettings() = default;
  NetworkSettings(const CString& adapterKey, const CString& protocolKey);
  bool IsKnown() const { return !m_adapterKey.IsEmpty() && !m_protocolKey.IsEmpty(); }

  void Read(CDevice& device) const;
  // True when that changed something: Windows must be restarted then.
  bool Write(const CDevice& device) const;

 private:
  void WriteAddresses(const CDevice& device) const;
  void WriteNames(const CDevice& device) const;
  CString NamesKey() const;

  CString m_adapterKey;   // below HKEY_LOCAL_MACHINE
  CString m_protocolKey;  // of its TCP/IP binding
};

}  // namespace dialprefs
