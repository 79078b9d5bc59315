// The settings components that are registered on this computer.
#pragma once

#include "platform/classlib/classlib.h"

// One component, its library loaded as long as the record lives.
class CCfgComponent : public CObject {
 public:
  CCfgComponent(const CLSID& clsid, const CString& path, const CString& internalName,
                DWORD priority);
  ~CCfgComponent() override { Unload(); }
  CCfgComponent(const CCfgComponent&) = delete;
  CCfgComponent& operator=(const CCfgComponent&) = delete;

  void Unload();

  // What it exports by this name; 0 where it has no such function.
  template <class Result, class... Parameters>
  Result Call(LPCSTR name, std::type_identity_t<Parameters>... arguments) const {
    const auto function = reinterpret_cast<Result (*)(Parameters...)>(
        m_hModule ? GetProcAddress(m_hModule, name) : nullptr);
    return function ? function(arguments...) : Result();
  }
  bool Has(LPCSTR name) const { return m_hModule && GetProcAddress(m_hModule, name); }

  const CLSID m_clsid;
  const CString m_strPath;
  const CString m_strInternalName;
  const DWORD m_dwPriority;
  HINSTANCE m_hModule;  // null when it couldn't be loaded

 private:
  HINSTANCE LoadFromProgramFolder() const;
};

// Owns its records. Whoever needs them loads them for as long as that takes.
class CCfgComponentArray : public CObArray {
 public:
  CCfgComponentArray() = default;
  ~CCfgComponentArray() override { FreeAll(); }
  CCfgComponentArray(const CCfgComponentArray&) = delete;
  CCfgComponentArray& operator=(const CCfgComponentArray&) = delete;

  void Load();  // appends them, in the registry's order
  void FreeAll();
  CCfgComponent& operator[](int index) const { return *static_cast<CCfgComponent*>(GetAt(index)); }
};
