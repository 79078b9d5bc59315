// Functions that not every Windows has, looked up by name in a library that is kept loaded for the
// length of a scope.
#pragma once

#include <utility>

#include "platform/kernel/modules/modules.h"

class BoundLibrary {
 public:
  explicit BoundLibrary(HINSTANCE library) : m_library(library) {}
  explicit BoundLibrary(LPCSTR name) : BoundLibrary(LoadLibrary(name)) {}
  ~BoundLibrary() {
    if (m_library) FreeLibrary(m_library);
  }
  BoundLibrary(const BoundLibrary&) = delete;
  BoundLibrary& operator=(const BoundLibrary&) = delete;

  explicit operator bool() const { return static_cast<bool>(m_library); }

  // Sets the pointer; false when the library or the function is missing.
  template <class Function>
  bool find(LPCSTR name, Function*& function) const {
    function = m_library ? reinterpret_cast<Function*>(GetProcAddress(m_library, name)) : nullptr;
    return function != nullptr;
  }

 private:
  HINSTANCE m_library;
};
