// An open registry key that closes itself.
#pragma once

#include <utility>

#include "platform/registry/registry.h"

class RegistryHandle {
 public:
  RegistryHandle() = default;
  RegistryHandle(const RegistryHandle&) = delete;
  RegistryHandle& operator=(const RegistryHandle&) = delete;
  ~RegistryHandle() {
    if (m_key) RegCloseKey(m_key);
  }

  HKEY get() const { return m_key; }
  HKEY* receive() { return &m_key; }
  HKEY release() { return std::exchange(m_key, HKEY()); }

 private:
  HKEY m_key;
};
