// Messages that are on their way from one folder of a store to another. While they are in both they
// are noted on the disk, so that whoever opens the store after a kill brings the move to its end.
#pragma once

#include <optional>
#include <string>
#include <vector>

#include "platform/kernel/files/host_file.h"

namespace platform::mail {

struct UnfinishedMove {
  DWORD source = 0;
  DWORD target = 0;
  DWORD behind = 0;  // the copies have greater IDs
  std::vector<DWORD> messages;
};

// Whose turn it is to move messages in a store, among all programs.
class MoveJournal {
 public:
  enum class Turn { wait, onlyIfFree };
  MoveJournal(const std::string& hostFolder, Turn turn);

  explicit operator bool() const { return static_cast<bool>(file_); }  // false: another one moves
  std::optional<UnfinishedMove> read() const;
  void write(const UnfinishedMove& move);
  void clear();

 private:
  Descriptor file_;
};

}  // namespace platform::mail
