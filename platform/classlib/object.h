// The base of the class library's objects, and their run-time classes: name, size, schema, base
// and, where the macros say so, a way to make one. A class is known by name from the moment its
// module is loaded until it is unloaded.
#pragma once

#include "platform/kernel/types.h"

class CArchive;
class CDumpContext;
class CObject;

struct CRuntimeClass {
  LPCSTR m_lpszClassName;
  int m_nObjectSize;
  UINT m_wSchema;  // 0xFFFF: not serialisable
  CObject* (*m_pfnCreateObject)();
  CRuntimeClass* m_pBaseClass;

  // Null for a class that can't be made by name.
  CObject* CreateObject() const;
  static CObject* CreateObject(LPCSTR className);
  BOOL IsDerivedFrom(const CRuntimeClass* base) const;
  // The class of this name in any loaded module; of several the one that was loaded last.
  static CRuntimeClass* FromName(LPCSTR className);
};

class CObject {
 public:
  virtual CRuntimeClass* GetRuntimeClass() const;
  virtual ~CObject() = default;
  virtual void Serialize(CArchive&) {}
  virtual void Dump(CDumpContext&) const {}

  BOOL IsKindOf(const CRuntimeClass* runtimeClass) const;

  static CRuntimeClass classCObject;

 protected:
  CObject() = default;
  CObject(const CObject&) = default;
  CObject& operator=(const CObject&) = default;
};

namespace platform {

// Enters a class under its name for as long as its module is loaded.
class RuntimeClassEntry {
 public:
  explicit RuntimeClassEntry(CRuntimeClass* runtimeClass);
  ~RuntimeClassEntry();
  RuntimeClassEntry(const RuntimeClassEntry&) = delete;
  RuntimeClassEntry& operator=(const RuntimeClassEntry&) = delete;

 private:
  CRuntimeClass* runtimeClass_;
};

}  // namespace platform

#define RUNTIME_CLASS(name) (&name::class##name)

#define DECLARE_DYNAMIC(name)       \
 public:                            \
  static CRuntimeClass class##name; \
  CRuntimeClass* GetRuntimeClass() const override;

#define DECLARE_DYNCREATE(name) \
  DECLARE_DYNAMIC(name)         \
  static CObject* CreateObject();

#define DECLARE_SERIAL(name) DECLARE_DYNCREATE(name)

#define IMPLEMENT_RUNTIMECLASS(name, base, schema, create)                                  \
  CRuntimeClass name::class##name = {#name, static_cast<int>(sizeof(name)), schema, create, \
                                     RUNTIME_CLASS(base)};                                  \
  CRuntimeClass* name::GetRuntimeClass() const { return RUNTIME_CLASS(name); }              \
  static const platform::RuntimeClassEntry entryOf##name(RUNTIME_CLASS(name))

#define IMPLEMENT_DYNAMIC(name, base) IMPLEMENT_RUNTIMECLASS(name, base, 0xFFFF, nullptr);

#define IMPLEMENT_DYNCREATE(name, base)              \
  CObject* name::CreateObject() { return new name; } \
  IMPLEMENT_RUNTIMECLASS(name, base, 0xFFFF, name::CreateObject);

#define IMPLEMENT_SERIAL(name, base, schema)         \
  CObject* name::CreateObject() { return new name; } \
  IMPLEMENT_RUNTIMECLASS(name, base, schema, name::CreateObject);
