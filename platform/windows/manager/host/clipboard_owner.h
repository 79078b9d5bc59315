// The program that holds the host's clipboard. The toolkit waits for its answers on the screen
// thread, many seconds for each; so it is asked first whether it answers at all.
#pragma once

#include <memory>

struct xcb_connection_t;

namespace platform {

class ClipboardOwner {
 public:
  // Waits a moment when it is asked for the first time, and never again for the same owner.
  bool answers();

 private:
  void ask();
  bool hears(int milliseconds);

  std::unique_ptr<xcb_connection_t, void (*)(xcb_connection_t*)> question_{nullptr, nullptr};
  bool hasAnswered_ = false;
};

}  // namespace platform
