// The component of the suite's shell that belongs to a settings component.
#pragma once

#include "platform/kernel/types.h"
#include "suite/basekit/programs/bound_library.h"
#include "suite/basekit/registry/shared_keys.h"

namespace prefskit {

// Kept loaded for the length of a scope. Without it, or without a function, nothing happens.
class DocumentComponent {
 public:
  explicit DocumentComponent(const GUID& component)
      : m_library(FindModuleNameForComponentGUID(component)) {}

  // 0 when the component can't answer.
  template <class... Arguments>
  int call(LPCSTR name, Arguments... arguments) const {
    int (*function)(Arguments...) = nullptr;
    return m_library.find(name, function) ? function(arguments...) : 0;
  }

 private:
  const BoundLibrary m_library;
};

}  // namespace prefskit
