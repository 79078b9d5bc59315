// What an edit can take back. Letters typed one after the other are one change.
#pragma once

#include <optional>
#include <string>
#include <vector>

#include "platform/windows/controls/edit/edit_runs.h"

namespace platform {

struct EditChange {
  int from = 0;
  int added = 0;  // bytes that stand there now
  std::string removed;
  std::vector<FormatRuns::Run> removedFormats;
  bool typing = false;
  int anchor = 0;  // the selection before it
  int caret = 0;
};

class EditHistory {
 public:
  std::size_t limit = 1;
  // A plain edit has one step, and taking it back twice brings the change again; with steps in
  // both directions the second list holds what can be done again.
  bool bothWays = false;

  void add(EditChange change);
  void undone(EditChange inverse);
  void redone(EditChange inverse);
  std::optional<EditChange> takeUndo();
  std::optional<EditChange> takeRedo();
  bool canUndo() const { return !done_.empty(); }
  bool canRedo() const { return !undone_.empty(); }
  void stopTyping();
  void clear();

 private:
  void push(EditChange change);
  std::vector<EditChange> done_;
  std::vector<EditChange> undone_;
};

}  // namespace platform
