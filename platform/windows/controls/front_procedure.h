// Procedures that controls put in front of those of other windows: of the fields inside them, of a
// buddy, of windows that tips watch. The table keeps the procedure behind, and what the one in
// front needs to know, until the window goes.
#pragma once

#include <mutex>
#include <unordered_map>

#include "platform/messages/messages.h"

namespace platform {

// `Data` is a struct of its own for each kind of procedure.
template <class Data>
class FrontProcedures {
 public:
  struct Front {
    WNDPROC usual = nullptr;  // null: the window is not known here
    Data data{};
  };
  // Never destroyed: threads may still end their windows while the process leaves.
  static FrontProcedures& instance() {
    static FrontProcedures& table = *new FrontProcedures;
    return table;
  }
  // A window that has the procedure already only gets the changed data.
  template <class Change>
  void put(HWND window, WNDPROC procedure, const Change& set) {
    std::lock_guard guard(lock_);
    Front& front = fronts_[window];
    set(front.data);
    if (!front.usual)
      front.usual = reinterpret_cast<WNDPROC>(
          SetWindowLongPtr(window, GWLP_WNDPROC, reinterpret_cast<LONG_PTR>(procedure)));
  }
  template <class Change>
  void change(HWND window, const Change& set) {
    std::lock_guard guard(lock_);
    const auto found = fronts_.find(window);
    if (found != fronts_.end()) set(found->second.data);
  }
  // For the message that the window gets now; its last one ends the entry.
  Front at(HWND window, UINT message) {
    std::lock_guard guard(lock_);
    const auto found = fronts_.find(window);
    if (found == fronts_.end()) return {};
    const Front front = found->second;
    if (message == WM_NCDESTROY) fronts_.erase(found);
    return front;
  }

 private:
  std::mutex lock_;
  std::unordered_map<HWND, Front> fronts_;
};

}  // namespace platform
