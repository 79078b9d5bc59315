// What the previous generation left on this computer.
#pragma once

#include "platform/classlib/classlib.h"
#include "suite/basekit/programs/bound_library.h"

CString oldInstallFolder();
bool anyOldProgramRuns();
// Its files that no log knows; the folder itself when nothing else is left in it.
void cleanOldFolder(const CString& folder);
// Its keys and values; the keys of later versions stay.
void cleanOldSettings();

// The library that undoes its scripts, found where the old suite lies.
class OldScriptLibrary {
 public:
  OldScriptLibrary();
  explicit operator bool() const { return m_uninstall != nullptr; }
  bool Uninstall(const CString& script) const { return m_uninstall(HWND(), script, 1) == 1; }

 private:
  const BoundLibrary m_library;
  int (*m_uninstall)(HWND, const char*, int) = nullptr;
};
