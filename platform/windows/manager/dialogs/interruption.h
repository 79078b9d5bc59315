// A modal window that opens now. What the person has asked for has the keyboard at once. What comes
// by itself waits while he writes: his thread's messages are handled meanwhile, as in every modal
// loop, and so is what he types. It opens when he pauses, clicks or gives a command.
//
// It is made before anything is disabled, and goes when the window has closed.
#pragma once

#include <functional>
#include <vector>

#include "platform/messages/messages.h"

namespace platform {

struct SentMessage;

class Interruption {
 public:
  // `owner` is what the window will hold, with all in it. The wait ends when the window is no
  // longer wanted.
  explicit Interruption(HWND owner, const std::function<bool()>& isWanted = {});
  ~Interruption();
  Interruption(const Interruption&) = delete;
  Interruption& operator=(const Interruption&) = delete;

  // A command for a window that one of this thread waits for: it is for after that.
  static bool postpones(const SentMessage& command);

 private:
  void wait(const std::function<bool()>& isWanted);
  bool isBusy() const;

  const HWND owner_;
  Interruption* outer_ = nullptr;  // of this thread, while it waits
  std::vector<MSG> commands_;
  bool holdsKeys_ = false;
};

// How the threads of a class library take and dispatch one message.
void setMessagePump(void (*pump)());

}  // namespace platform
