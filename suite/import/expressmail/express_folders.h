// The folders of Outlook Express's mail store.
#pragma once

#include <vector>

#include "platform/classlib/classlib.h"

struct ExpressFolder {
  DWORD id = 0;
  DWORD parent = 0;
  CString name;
  CString file;  // empty: it only holds other folders
  CString path;  // "\Archive\2000"
};

// Those on this computer, each behind its parent. Empty: the list can't be read.
std::vector<ExpressFolder> readExpressFolders(const CString& storeFolder);
