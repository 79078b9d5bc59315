/*
 * Turns a CLSID into a class factory by way of the registry: the InprocServer32 text gives a path,
 * the library there is loaded, and its DllGetClassObject makes the factory. The handles stay in
 * one map under a lock, shared with CoFreeUnusedLibraries, which drops the libraries that say they
 * are idle.
 */
#include "platform/com/libraries.h"

#include "platform/com/com.h"
#include "platform/com/registry_text.h"
#include "platform/kernel/modules/modules.h"

namespace platform {
namespace {

// Stays loaded until CoFreeUnusedLibraries finds it idle.
struct LoadedLibraries {
  std::mutex lock;
  std::map<std::string, HMODULE> byPath;

  static LoadedLibraries& instance() {
    static LoadedLibraries& libraries = *new LoadedLibraries;
    return libraries;
  }
  HMODULE load(const std::string& path) {
    std::lock_guard guard(lock);
    const auto known = byPath.find(path);
    // One LoadLibrary per entry, so the single FreeLibrary at the end balances it. A failed load
    // isn't entered and is tried again next time.
    if (known != byPath.end()) return known->second;
    const HMODULE module = LoadLibrary(path.c_str());
    if (module) byPath[path] = module;
    return module;
  }
};

using GetClassObject = HRESULT (*)(REFCLSID clsid, REFIID iid, void** object);
using CanUnloadNow = HRESULT (*)();

}  // namespace

HRESULT findLibraryClass(REFCLSID clsid, IClassFactory** factory) {
  const std::string path = classesText("CLSID\\" + guidText(clsid) + "\\InprocServer32");
  if (path.empty()) return REGDB_E_CLASSNOTREG;
  const HMODULE module = LoadedLibraries::instance().load(path);
  if (!module) return CO_E_DLLNOTFOUND;
  const auto get = reinterpret_cast<GetClassObject>(GetProcAddress(module, "DllGetClassObject"));
  if (!get) return CO_E_DLLNOTFOUND;
  return get(clsid, IClassFactory::interfaceId, reinterpret_cast<void**>(factory));
}

}  // namespace platform

void CoFreeUnusedLibraries() {
  using namespace platform;
  LoadedLibraries& libraries = LoadedLibraries::instance();
  std::vector<HMODULE> unused;
  {
    std::lock_guard guard(libraries.lock);
    std::erase_if(libraries.byPath, [&](const auto& library) {
      const auto ask =
          reinterpret_cast<CanUnloadNow>(GetProcAddress(library.second, "DllCanUnloadNow"));
      // A library without DllCanUnloadNow can't be asked and therefore stays.
      if (!ask || ask() != S_OK) return false;
      unused.push_back(library.second);
      return true;
    });
  }
  // Freed after the lock is given back, since a library's own cleanup may run here and come back
  // to this map.
  for (const HMODULE module : unused) FreeLibrary(module);
}
