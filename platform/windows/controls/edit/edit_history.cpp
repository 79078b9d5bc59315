/*
 * Keeps the steps that undo and redo take back, in two lists whose newest step stands last. A new
 * change empties the redo list and then either grows the last typing step or becomes a step of its
 * own. A step that is taken leaves its list; its inverse comes back through undone or redone with
 * typing off, so later letters never merge into it.
 */
#include "platform/windows/controls/edit/edit_history.h"

#include <utility>

namespace platform {

namespace {

// Joins two steps of typing or of deleting letter by letter.
bool join(EditChange& last, const EditChange& next) {
  if (!last.typing || !next.typing) return false;
  if (next.removed.empty() && last.from + last.added == next.from) {
    last.added += next.added;
    return true;
  }
  const bool plain = last.removedFormats.size() <= 1 && next.removedFormats.size() <= 1;
  if (next.added != 0 || last.added != 0 || !plain) return false;
  // Backspace: the next step ends where the last began, so its text goes in front. "c" at 2, then
  // "b" at 1 become "bc" from 1.
  if (next.from + static_cast<int>(next.removed.size()) == last.from) {
    last.removed.insert(0, next.removed);
    last.from = next.from;
    return true;
  }
  if (next.from != last.from) return false;
  last.removed += next.removed;
  return true;
}

std::optional<EditChange> take(std::vector<EditChange>& list) {
  if (list.empty()) return {};
  EditChange change = std::move(list.back());
  list.pop_back();
  return change;
}

}  // namespace

void EditHistory::push(EditChange change) {
  if (limit == 0) return;
  if (done_.size() >= limit) done_.erase(done_.begin());
  done_.push_back(std::move(change));
}

void EditHistory::add(EditChange change) {
  undone_.clear();
  if (!done_.empty() && join(done_.back(), change)) return;
  push(std::move(change));
}

void EditHistory::undone(EditChange inverse) {
  inverse.typing = false;
  if (bothWays)
    undone_.push_back(std::move(inverse));
  else
    push(std::move(inverse));
}

void EditHistory::redone(EditChange inverse) {
  inverse.typing = false;
  push(std::move(inverse));
}

std::optional<EditChange> EditHistory::takeUndo() { return take(done_); }
std::optional<EditChange> EditHistory::takeRedo() { return take(undone_); }

void EditHistory::stopTyping() {
  if (!done_.empty()) done_.back().typing = false;
}

void EditHistory::clear() {
  done_.clear();
  undone_.clear();
}

}  // namespace platform
