// The files that a program opened last, for its File menu.
#pragma once

#include <vector>

#include "platform/windows/framework/command_target.h"

class CRecentFileList {
 public:
  CRecentFileList(LPCSTR section, LPCSTR entryFormat, int size)
      : section_(section), entry_(entryFormat), size_(static_cast<std::size_t>(size)) {}
  int GetSize() const { return static_cast<int>(size_); }
  CString operator[](int index) const;  // empty past the last
  void Add(LPCSTR path);                // becomes the first
  void Remove(int index);
  // The item of the first file stands for all: it is replaced by one for each.
  void UpdateMenu(CCmdUI* item);
  void ReadList();
  void WriteList();

 private:
  CString section_;
  CString entry_;
  std::size_t size_;
  std::vector<CString> files_;
};
