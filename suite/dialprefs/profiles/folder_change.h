// Library-internal: what happens to a profile's folder when the profile is renamed or removed.
#pragma once

#include "platform/classlib/classlib.h"
#include "suite/basekit/programs/program_lock.h"

namespace dialprefs {

// Folder and registry can't change in the same moment. So the folder moves first, and this object's
// end looks at the registry: when the profile still has its old name there, the folder moves back.
// The registry notes meanwhile what is being done. What a kill breaks off is settled in the same
// way when the next program starts.
class FolderChange {
 public:
  // `to` is empty for a profile that is removed: its folder is set aside, and goes at the end.
  FolderChange(const CString& from, const CString& to);
  ~FolderChange();
  FolderChange(const FolderChange&) = delete;
  FolderChange& operator=(const FolderChange&) = delete;
  // False when the folder can't be moved, for example because a program uses it.
  explicit operator bool() const { return m_ready; }
  // To be said once a profile is removed from the registry.
  static void ProfileIsGone();

 private:
  const ProgramLock m_lock;
  bool m_ready = true;
};

// Nothing while another program is at work on one.
void settleFolderChange();

}  // namespace dialprefs
