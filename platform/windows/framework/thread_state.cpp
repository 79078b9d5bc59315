/*
 * Frees lent objects newest first, so the places of those remaining stay right, and gives each
 * thread its state.
 */
#include "platform/windows/framework/thread_state.h"

namespace platform {

void LentObjects::release(std::size_t mark) {
  while (entries_.size() > mark) {
    Entry last = std::move(entries_.back());
    entries_.pop_back();
    places_.erase({last.kind, last.handle});
    last.part(*last.object);
  }
}

ThreadState& threadState() {
  thread_local ThreadState state;
  return state;
}

}  // namespace platform
