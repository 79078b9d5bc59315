// One uninstallation.
#pragma once

#include "platform/classlib/classlib.h"
#include "suite/basekit/programs/bound_library.h"

// Takes away what a script installed, and with the suite's own script the whole suite. The user is
// asked before anything changes; a removal of the suite that was broken off goes on without
// questions.
class Removal {
 public:
  explicit Removal(const CString& script);
  void Run();

 private:
  using UninstallFunction = int(HWND parent, const char* script, int resetLog);

  CString Text(int textId) const;
  int Say(int textId, int captionId, UINT type) const;
  bool Confirm(int textId, int captionId) const;
  bool IsWanted() const;
  bool CloseSuite() const;
  bool Begin();  // whether the profiles go too
  bool RemoveComponents();
  bool RemoveScript(const CString& script) const;

  const CString m_strScript;
  const bool m_isSuite;
  const CString m_strTitle;
  const CString m_strInstallFolder;
  const bool m_goesOn;
  const BoundLibrary m_engine;
  UninstallFunction* m_uninstall = nullptr;
};
