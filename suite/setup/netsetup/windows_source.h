// Where Windows takes its own components from when it installs them.
#pragma once

#include "suite/installdata/installdata.h"

class CWnd;

// Points Windows to the suite's copy of its cabinets while a component is installed. What was there
// before is kept in the registry and comes back at the next start at the latest.
class WindowsSource {
 public:
  WindowsSource(CWnd* parent, CSetupData& setup) : m_pParent(parent), m_setup(setup) {}

  // False, and the user knows why, when it can't be done. Nothing is needed where Windows has its
  // cabinets at hand.
  bool Redirect();
  void Restore();

 private:
  CString Cabinet() const;
  bool FindLayout(CString& path) const;
  bool FindFolder(const CString& cabinet, CString& folder);
  [[nodiscard]] bool WriteSourcePath(const CString& folder);
  [[nodiscard]] bool SaveLayout(const CString& layout);
  void UseOwnLayout(const CString& folder, const CString& cabinet, const CString& layout);
  int Ask(const CString& text, UINT type) const;

  CWnd* m_pParent;
  CSetupData& m_setup;
};
