// The components that the shell hosts, and the calls to their functions.
#pragma once

#include <memory>

#include "suite/browser/component.h"

// A component as the registry describes it.
struct TExternalModule {
  CLSID m_clsid;
  char m_szPath[MAX_PATH];
  char m_szName[MAX_PATH];
  DWORD m_dwPriority;
  HMODULE m_hModule;  // null: it couldn't be loaded, and no call reaches it
};

// A function of components: its name and its type, which is the same word in component.h.
template <class Signature>
struct ComponentFunction {
  LPCSTR name;
};
#define COMPONENT_FUNCTION(name) \
  ComponentFunction<shell::name> { #name }

class CComponentWatch;

// All components, from the shell's start to its end, in the order in which they are called. One
// that throws counts as if it lacked the function.
class CDocumentComponents {
 public:
  CDocumentComponents();
  ~CDocumentComponents();

  // Also sorts. Calls are watched until the program has started.
  void Load(CComponentWatch& watch);
  void EndStart() { m_pWatch = nullptr; }
  void Free();  // the libraries stay until the program ends
  const TExternalModule* Find(const CLSID& clsid) const;

  template <class Signature, class... Arguments>
  void CallAll(ComponentFunction<Signature> function, Arguments... arguments) const {
    for (const auto& component : m_components) Call(*component, function, arguments...);
  }
  // Until one answers TRUE.
  template <class Signature, class... Arguments>
  bool OfferToEach(ComponentFunction<Signature> function, Arguments... arguments) const {
    for (const auto& component : m_components)
      if (Call(*component, function, arguments...).value_or(FALSE)) return true;
    return false;
  }
  // Null when all agree or have nothing to say, else the one that said FALSE.
  template <class Signature, class... Arguments>
  const TExternalModule* FindRefusal(ComponentFunction<Signature> function,
                                     Arguments... arguments) const {
    for (const auto& component : m_components)
      if (!Call(*component, function, arguments...).value_or(TRUE)) return component.get();
    return nullptr;
  }
  // FALSE when the component is missing.
  template <class Signature, class... Arguments>
  BOOL CallOne(const CLSID& clsid, ComponentFunction<Signature> function,
               Arguments... arguments) const {
    const TExternalModule* const component = Find(clsid);
    return component && Call(*component, function, arguments...).value_or(FALSE);
  }
  // With the component at hand, for answers that need more than one look.
  template <class Signature, class Use>
  void ForEach(ComponentFunction<Signature> function, Use use) const {
    for (const auto& component : m_components)
      if (Signature* const address = Look(*component, function))
        Guard(*component, function.name, [&] { use(address); });
  }

 private:
  template <class Signature>
  static Signature* Look(const TExternalModule& component, ComponentFunction<Signature> function) {
    return component.m_hModule
               ? reinterpret_cast<Signature*>(GetProcAddress(component.m_hModule, function.name))
               : nullptr;
  }
  // Empty when it has no such function or threw.
  template <class Signature, class... Arguments>
  std::optional<BOOL> Call(const TExternalModule& component, ComponentFunction<Signature> function,
                           Arguments... arguments) const {
    Signature* const address = Look(component, function);
    std::optional<BOOL> answer;
    if (address)
      Guard(component, function.name, [&] {
        if constexpr (std::is_void_v<decltype(address(arguments...))>)
          address(arguments...);
        else
          answer = address(arguments...);
      });
    return answer;
  }
  void Guard(const TExternalModule& component, LPCSTR function,
             const std::function<void()>& call) const;

  std::vector<std::unique_ptr<TExternalModule>> m_components;
  CComponentWatch* m_pWatch = nullptr;
};
