/*
 * Reads the registered settings components and loads their libraries, each kept by a record that
 * frees it when deleted. A library that can't be loaded from its registered path is looked for in
 * the program's folder. Records without a library stay in the list, and calls through them give a
 * default result.
 */
#include "suite/prefskit/component_list.h"

#include "platform/com/com.h"
#include "suite/basekit/basekit.h"
#include "suite/basekit/registry/subkeys.h"

namespace {

constexpr char componentsKey[] = "SOFTWARE\\Quorvanta Network\\5.0\\Dialer\\Component";

}  // namespace

CCfgComponent::CCfgComponent(const CLSID& clsid, const CString& path, const CString& internalName,
                             DWORD priority)
    : m_clsid(clsid),
      m_strPath(path),
      m_strInternalName(internalName),
      m_dwPriority(priority),
      m_hModule(path.IsEmpty() ? HINSTANCE() : LoadLibrary(path)) {
  if (!m_hModule) m_hModule = LoadFromProgramFolder();
}

// Where a component lies that was moved; it registers its new place itself.
HINSTANCE CCfgComponent::LoadFromProgramFolder() const {
  CString name = m_strPath, path;
  PathCutPath(name);
  if (name.IsEmpty()) return HINSTANCE();
  GetModulePath(path);
  QvaPathAppend(path, name);
  const HINSTANCE module = LoadLibrary(path);
  // This export is optional; the library is used without it too.
  const auto registerAgain =
      module ? reinterpret_cast<BOOL (*)()>(GetProcAddress(module, "RegisterCfgComponent"))
             : nullptr;
  if (registerAgain) registerAgain();
  return module;
}

void CCfgComponent::Unload() {
  // The handle is cleared as it is freed, so a second call does nothing.
  if (m_hModule) FreeLibrary(std::exchange(m_hModule, HINSTANCE()));
}

void CCfgComponentArray::Load() {
  struct Entry {
    CLSID clsid;
    CString path, name;
    DWORD priority = 0;
  };
  // All entries are read before the first library is loaded, because RegisterCfgComponent may
  // change the keys being listed.
  std::vector<Entry> entries;
  for (const CString& name : basekit::subkeysOf(HKEY_LOCAL_MACHINE, componentsKey)) {
    Entry entry;
    // Skips subkeys whose names aren't class IDs.
    if (CLSIDFromString(name.GetString(), &entry.clsid) != S_OK) continue;
    const CString key = CString(componentsKey) + "\\" + name;
    CRegistry component;
    if (basekit::openKey(component, HKEY_LOCAL_MACHINE, key, CRegistry::permissionRead)) {
      component.GetValue("Component", entry.path);
      component.GetValue("Internal Name", entry.name);
      component.GetValue("Priority", entry.priority);
    }
    entries.push_back(entry);
  }
  // Loading may write to these keys.
  for (const Entry& entry : entries)
    Add(new CCfgComponent(entry.clsid, entry.path, entry.name, entry.priority));
}

void CCfgComponentArray::FreeAll() {
  // The array holds bare pointers, so the records are deleted before it is emptied.
  for (int index = 0; index < GetSize(); ++index) delete GetAt(index);
  RemoveAll();
}
