#pragma once

#include "platform/kernel/types.h"

// Says which folders may be chosen where a folder is asked for.
class CSelectFolderClient {
 public:
  virtual ~CSelectFolderClient() = default;
  virtual BOOL CanSelectFolder(DWORD folder) = 0;
};
