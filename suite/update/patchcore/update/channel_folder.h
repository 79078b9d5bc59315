// Library-internal: the folder in which a downloaded update waits.
#pragma once

#include "platform/classlib/classlib.h"

class ChannelFolder {
 public:
  explicit ChannelFolder(const CString& path) : m_strPath(path) {}

  // Whether there are files besides those that the update client keeps there for itself.
  bool HasDownload() const;
  // Leaves only these.
  void Clean() const;

 private:
  const CString m_strPath;
};
