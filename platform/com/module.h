// What a module needs to serve COM classes of its own: objects that count themselves, a table of
// classes, and their registration. A class is written as
//
//   class CConnectoid : public CComObjectRoot<IConnectoid> { … };
//
// and offered through the module's table:
//
//   const ClassEntry classes[] = {classEntry<CConnectoid>(CLSID_Connectoid, IDR_CONNECTOID)};
//
// A program registers and revokes the whole table; a library (KIND comserver)
// gets its four exports from startup/server.cpp.
#pragma once

#include <atomic>
#include <span>
#include <vector>

#include "platform/com/com.h"

struct ClassEntry {
  CLSID clsid;
  HRESULT (*create)(REFIID iid, void** object);
  // The number of a registry script (resource type "REGISTRY"), 0: none.
  int script = 0;
};

class CComModule {
 public:
  constexpr CComModule() = default;

  HRESULT Init(std::span<const ClassEntry> classes, HINSTANCE module);
  void Term();

  // Living objects and locks.
  LONG Lock() { return ++locks_; }
  LONG Unlock();
  LONG GetLockCount() const { return locks_; }
  // A program that was started only to serve ends with its last object: its main thread, which
  // must be the one that registered the classes, then gets WM_QUIT.
  void QuitWhenUnused(DWORD mainThread) { mainThread_ = mainThread; }

  // For programs
  HRESULT RegisterClassObjects(DWORD context, DWORD flags);
  HRESULT RevokeClassObjects();

  // For libraries: DllGetClassObject and DllCanUnloadNow
  HRESULT GetClassObject(REFCLSID clsid, REFIID iid, void** object);
  HRESULT CanUnloadNow() const { return locks_ == 0 ? S_OK : S_FALSE; }

  // All scripts of the table; %MODULE% is this module's path.
  HRESULT RegisterServer();
  HRESULT UnregisterServer();
  HRESULT UpdateRegistryFromResource(int script, BOOL add);

 private:
  void QuitUnlessUsed();

  std::span<const ClassEntry> classes_;
  HINSTANCE module_;
  std::atomic<LONG> locks_ = 0;
  std::atomic<DWORD> mainThread_ = 0;
  std::vector<DWORD> cookies_;
};

// Each module has its own.
inline CComModule _Module;

// Implements IUnknown for the named interfaces; the first one is the object's identity. An
// object lives while it is referred to and is made with `new` by its class's factory.
template <class First, class... More>
class CComObjectRoot : public First, public More... {
 public:
  CComObjectRoot() { _Module.Lock(); }
  CComObjectRoot(const CComObjectRoot&) = delete;
  CComObjectRoot& operator=(const CComObjectRoot&) = delete;
  ~CComObjectRoot() override { _Module.Unlock(); }

  HRESULT QueryInterface(REFIID iid, void** object) override {
    if (!object) return E_POINTER;
    *object = nullptr;
    if (iid == IUnknown::interfaceId) {
      *object = static_cast<IUnknown*>(static_cast<First*>(this));
    } else if (!(offer<First>(iid, object) || ... || offer<More>(iid, object))) {
      return E_NOINTERFACE;
    }
    AddRef();
    return S_OK;
  }
  ULONG AddRef() override { return ++references_; }
  ULONG Release() override {
    const ULONG left = --references_;
    if (left == 0) delete this;
    return left;
  }

 private:
  template <class Interface>
  bool offer(REFIID iid, void** object) {
    if (iid == Interface::interfaceId) {
      *object = static_cast<Interface*>(this);
      return true;
    }
    if constexpr (std::is_base_of_v<IDispatch, Interface> &&
                  !std::is_same_v<IDispatch, Interface>) {
      if (iid == IDispatch::interfaceId) {
        *object = static_cast<IDispatch*>(static_cast<Interface*>(this));
        return true;
      }
    }
    return false;
  }
  std::atomic<ULONG> references_ = 0;
};

// Makes an object and gives it out by the wanted interface.
template <class Object>
HRESULT createObject(REFIID iid, void** object) {
  auto* made = new Object;
  made->AddRef();
  const HRESULT result = made->QueryInterface(iid, object);
  made->Release();
  return result;
}

template <class Object>
constexpr ClassEntry classEntry(REFCLSID clsid, int script = 0) {
  return {clsid, &createObject<Object>, script};
}
