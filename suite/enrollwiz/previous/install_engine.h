// The install engine, as long as it is needed.
#pragma once

#include "suite/basekit/basekit.h"
#include "suite/basekit/programs/bound_library.h"

// Looks up Install in stagerun.DLL and keeps the library with the function pointer, which is of
// use only while the library is loaded.
class InstallEngine {
 public:
  InstallEngine() : m_library(LoadOHLibraryEx("stagerun.DLL")) {
    m_library.find("Install", m_install);
  }
  explicit operator bool() const { return m_install != nullptr; }
  // 0: installed.
  int Install(HWND parent, const char* script, int mode) const {
    // Callers may skip the test for the engine: without it they get E_FAIL.
    return m_install ? m_install(parent, script, mode, nullptr) : E_FAIL;
  }

 private:
  BoundLibrary m_library;
  int (*m_install)(HWND, const char*, int, void*) = nullptr;
};
