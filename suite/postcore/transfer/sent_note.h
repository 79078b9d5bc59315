// Which letters have gone out, as long as the mail store couldn't take note of it: a small file
// beside it. The note is written before a letter goes and only cut afterwards, which works on a
// full disk too, so no letter goes twice because of one.
#pragma once

#include <vector>

#include "platform/classlib/classlib.h"

class CSentNote {
 public:
  // Those of an earlier program. One that was on its way when that ended may not have gone.
  std::vector<DWORD> Open(const CString& path);
  // False: the disk takes no note of it, so it must not go.
  [[nodiscard]] bool Begin(DWORD message);
  void End(BOOL hasGone);
  void Clear();  // the store knows all of them

 private:
  void SetCount(std::size_t count);  // of numbers in the file

  CString m_strPath;
  std::size_t m_count = 0;
};
