#include "platform/classlib/module.h"

#include <algorithm>
#include <map>
#include <memory>
#include <mutex>
#include <utility>

#include "platform/kernel/modules/resources.h"

namespace {

// The states of all modules that were asked for one. Never destroyed: modules leave it at the
// very end of the program.
struct StateTable {
  std::recursive_mutex lock;
  std::map<HMODULE, std::unique_ptr<AFX_MODULE_STATE>> states;
  std::vector<CDynLinkLibrary*> links;
};

void forgetLinks(StateTable& table, HMODULE module) {
  const std::vector<CDynLinkLibrary*> links = table.links;
  for (CDynLinkLibrary* const link : links) {
    if (link->m_hModule == module) delete link;
  }
}

StateTable& stateTable() {
  static StateTable& table = [&]() -> StateTable& {
    auto* const made = new StateTable;
    platform::onModuleGone([made](HMODULE module) {
      const std::lock_guard lock(made->lock);
      forgetLinks(*made, module);
      made->states.erase(module);
    });
    return *made;
  }();
  return table;
}

thread_local AFX_MODULE_STATE* currentState = nullptr;

// The current module and its chain come first, then the program and its chain.
template <class Test>
HINSTANCE findInChain(Test holds) {
  const std::lock_guard lock(stateTable().lock);
  for (const AFX_MODULE_STATE* const state : {AfxGetModuleState(), AfxGetAppModuleState()}) {
    if (holds(state->m_hCurrentResourceHandle)) return state->m_hCurrentResourceHandle;
    for (const CDynLinkLibrary* const library : state->libraries_) {
      if (holds(library->m_hResource)) return library->m_hResource;
    }
  }
  return AfxGetResourceHandle();
}

}  // namespace

BOOL AfxInitExtensionModule(AFX_EXTENSION_MODULE& state, HMODULE module) {
  state.bInitialized = TRUE;
  state.hModule = module;
  state.hResource = module;
  return TRUE;
}

void AfxTermExtensionModule(AFX_EXTENSION_MODULE& state, BOOL) {
  if (!state.bInitialized) return;
  StateTable& table = stateTable();
  const std::lock_guard lock(table.lock);
  forgetLinks(table, state.hModule);
  state.bInitialized = FALSE;
}

CDynLinkLibrary::CDynLinkLibrary(AFX_EXTENSION_MODULE& state, BOOL)
    : CDynLinkLibrary(state.hModule, state.hResource) {}

CDynLinkLibrary::CDynLinkLibrary(HINSTANCE module, HINSTANCE resources)
    : m_hModule(module), m_hResource(resources), owner_(AfxGetModuleState()) {
  StateTable& table = stateTable();
  const std::lock_guard lock(table.lock);
  table.links.push_back(this);
  // One that joins again keeps its place.
  std::vector<CDynLinkLibrary*>& chain = owner_->libraries_;
  if (std::ranges::find(chain, module, &CDynLinkLibrary::m_hModule) == chain.end()) {
    chain.insert(chain.begin(), this);
  }
}

CDynLinkLibrary::~CDynLinkLibrary() {
  StateTable& table = stateTable();
  const std::lock_guard lock(table.lock);
  std::erase(table.links, this);
  // The module whose chain this was may be gone.
  for (const auto& [module, state] : table.states) {
    if (state.get() == owner_) std::erase(owner_->libraries_, this);
  }
}

AFX_MODULE_STATE* AfxGetModuleState() {
  return currentState ? currentState : AfxGetAppModuleState();
}

AFX_MODULE_STATE* AfxGetAppModuleState() {
  static AFX_MODULE_STATE* const state = platform::moduleState(GetModuleHandle(nullptr));
  return state;
}

AFX_MODULE_STATE* AfxSetModuleState(AFX_MODULE_STATE* state) {
  return std::exchange(currentState, state);
}

AFX_MODULE_STATE* platform::moduleState(HINSTANCE module) {
  StateTable& table = stateTable();
  const std::lock_guard lock(table.lock);
  auto& state = table.states[module];
  if (!state) state = std::make_unique<AFX_MODULE_STATE>(module);
  return state.get();
}

HINSTANCE AfxGetInstanceHandle() { return AfxGetModuleState()->m_hCurrentInstanceHandle; }

HINSTANCE AfxGetResourceHandle() { return AfxGetModuleState()->m_hCurrentResourceHandle; }

LPCSTR AfxGetAppName() { return AfxGetModuleState()->m_strCurrentAppName; }

HINSTANCE AfxFindResourceHandle(LPCSTR name, LPCSTR type) {
  return findInChain([&](HINSTANCE module) { return bool(FindResource(module, name, type)); });
}

HINSTANCE AfxFindStringResourceHandle(UINT id) {
  std::string text;
  return findInChain(
      [&](HINSTANCE module) { return platform::loadResourceString(module, id, text); });
}

HINSTANCE AfxLoadLibrary(LPCSTR name) { return LoadLibrary(name); }

BOOL AfxFreeLibrary(HINSTANCE module) { return FreeLibrary(module); }
