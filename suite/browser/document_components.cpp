/*
 * Builds the list of components from the registry and shields the shell from their failures. Load
 * reads each key, loads the library unless the component held up the last start, and sorts the
 * list by priority. Calls to components, the loading included, run through Guard, which tells the
 * watch when one begins and ends and stops exceptions there.
 */
#include "suite/browser/document_components.h"

#include "platform/com/guid.h"
#include "suite/basekit/registry/subkeys.h"
#include "suite/browser/component_watch.h"
#include "suite/pathkit/log_trace.h"

namespace {

// False when the value is missing or too long for its place.
bool readPath(CRegistry& registry, LPCSTR name, char (&out)[MAX_PATH]) {
  CString text;
  if (!registry.GetStringValue(name, text) || text.IsEmpty() || text.GetLength() >= MAX_PATH)
    return false;
  lstrcpyn(out, text, MAX_PATH);
  return true;
}

// Null for a key that describes no component.
std::unique_ptr<TExternalModule> readComponent(const CString& name) {
  const CString key = CString(shell::componentsKey) + "\\" + name;
  // Zeroed by make_unique, so the module is null until Load sets it and the name stays empty if
  // the registry has none.
  auto component = std::make_unique<TExternalModule>();
  CRegistry registry;
  if (!platform::parseGuid(name.view(), component->m_clsid) ||
      !basekit::openKey(registry, HKEY_LOCAL_MACHINE, key) ||
      !readPath(registry, "Component", component->m_szPath))
    return nullptr;
  readPath(registry, "Internal Name", component->m_szName);
  registry.GetValue("Priority", component->m_dwPriority);
  return component;
}

}  // namespace

CDocumentComponents::CDocumentComponents() = default;
CDocumentComponents::~CDocumentComponents() = default;

void CDocumentComponents::Load(CComponentWatch& watch) {
  // Guard uses this pointer until EndStart clears it, so the watch must live at least that long.
  m_pWatch = &watch;
  CRegistry list;
  if (!basekit::openKey(list, HKEY_LOCAL_MACHINE, shell::componentsKey)) return;
  for (const CString& name : basekit::subkeysOf(list)) {
    auto component = readComponent(name);
    if (!component) continue;
    const CString key = CString(shell::componentsKey) + "\\" + name;
    // LoadLibrary runs the library's own start code, which can hang or throw like any other call;
    // hence the guard.
    if (!CComponentWatch::TakeHeldUp(key))
      Guard(*component, "DllMain",
            [&component] { component->m_hModule = LoadLibrary(component->m_szPath); });
    if (!component->m_hModule) CLogTrace::sTrace(1, "%s is left out", CString(component->m_szPath));
    // A component without a module stays in the list: Find still returns it, but Look gives null
    // for its functions.
    m_components.push_back(std::move(component));
  }
  // Stable, so components of equal priority keep the order in which the registry listed them.
  std::ranges::stable_sort(m_components, {}, [](const auto& each) { return each->m_dwPriority; });
}

// Pointers that Find or FindRefusal returned are invalid after this.
void CDocumentComponents::Free() { m_components.clear(); }

const TExternalModule* CDocumentComponents::Find(const CLSID& clsid) const {
  const auto found = std::ranges::find_if(
      m_components, [&clsid](const auto& each) { return each->m_clsid == clsid; });
  return found == m_components.end() ? nullptr : found->get();
}

void CDocumentComponents::Guard(const TExternalModule& component, LPCSTR function,
                                const std::function<void()>& call) const {
  if (m_pWatch) m_pWatch->Enter(&component);
  bool returned = false;
  try {
    call();
    returned = true;
  } catch (CException* exception) {
    // Framework exceptions are thrown as pointers, and whoever catches one has to delete it.
    exception->Delete();
  } catch (...) {
  }
  if (!returned)
    CLogTrace::sTrace(1, "%s() threw in %s", CString(function), CString(component.m_szPath));
  // Reached after an exception too; otherwise the watch would go on timing a call that is over.
  if (m_pWatch) m_pWatch->Enter(nullptr);
}
