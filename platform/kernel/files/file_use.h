// Share modes. Each open file notes on the file itself, by read locks on bytes far beyond its end,
// what it does and what it denies others; the locks belong to the open descriptor. So they hold
// between programs as well as within one, follow a renamed file, and go when a program dies.
#pragma once

#include <string>

#include "platform/kernel/files/host_file.h"
#include "platform/kernel/types.h"

namespace platform {

enum FileUse : unsigned {
  UseRead = 1,
  UseWrite = 2,
  UseDelete = 4,
  DenyRead = 8,
  DenyWrite = 16,
  DenyDelete = 32,
  RunsAsProgram = 64,  // a running program or a loaded module
};

// The denials that follow from a share mode.
unsigned denialsOf(DWORD shareMode);

// A file whose claims end when it is closed here. A program that is just being started has copies of
// all descriptors for a moment, and would hold on to them.
class UsedFile : public Descriptor {
 public:
  using Descriptor::Descriptor;
  UsedFile(UsedFile&&) noexcept = default;
  UsedFile& operator=(UsedFile&&) noexcept = default;
  ~UsedFile();
};

// Notes the use as long as the file (open for reading) is open. 0, or the error:
// ERROR_SHARING_VIOLATION when another use denies it or it denies another.
DWORD claimUse(int descriptor, unsigned use);

// May the file be deleted? 0, or ERROR_ACCESS_DENIED.
DWORD claimDeletion(int descriptor);

// Does a program use a file in the folder or below it? Such a folder keeps its name. Files that are
// locked in another way count, too.
bool isFolderInUse(const std::string& hostFolder);

}  // namespace platform
