// The web settings of the Windows user, which pages follow.
#pragma once

#include "suite/basekit/basekit.h"

// While the shell runs, cookies and favourites lie in the folders of its profile and some warnings
// are off. What the user had before is kept in the suite's own key, so that it comes back at the
// end of the next run when this one crashes.
class CSystemBrowserSettings {
 public:
  void Swap(const CString& cookies, const CString& favorites);
  void Restore();  // does nothing when nothing was swapped

 private:
  bool m_bSwapped = false;
};
