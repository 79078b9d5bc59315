// A message on its way to a window of another thread or program, and the wait for its answer.
#pragma once

#include <functional>

#include "platform/messages/window.h"

namespace platform {

struct MessageResult {
  // Forbidden: this thread may not wait for others now.
  enum class End { answered, gone, refused, timedOut, hung, forbidden } end = End::gone;
  LRESULT value = 0;
  bool byDefault = false;  // no procedure of the window's own handled it
  std::string text;        // what WM_GETTEXT brought from another program
};

struct SendLimits {
  DWORD milliseconds = INFINITE;
  bool stopIfHung = false;
  bool timeOnlyIfHung = false;
};

struct SentMessage {
  HWND window;
  UINT message = 0;
  WPARAM wParam = 0;
  LPARAM lParam = 0;
  bool fromOtherProgram = false;
};

// Sends to any window, of this thread or another or another program. The thread goes on serving
// what is sent to it.
MessageResult sendMessage(const SentMessage& message, const SendLimits& limits = {});
// Sends to a window of another thread or program; `answered` is called once, on any thread.
void sendWithoutWaiting(const SentMessage& message,
                        std::function<void(const MessageResult&)> answered);

// Calls the window's procedure on this, its own thread.
MessageResult callWindow(const WindowPointer& window, const SentMessage& message);
// The window whose message this thread handles now, if it has this handle; else null.
const WindowPointer* handlingWindow(HWND window);
// SendMessage(HWND_BROADCAST): 0 when a window that handles the message answered 0, else 1.
LRESULT askAllWindows(const SentMessage& message);
// Whether this thread handles a message that another program sent and waits for. A receiver whose
// parameters are addresses asks first, and InSendMessage too: a posted one may be from anywhere.
bool isFromOtherProgram();
// The default procedure tells that nobody else handled the message.
void markDefault(HWND window, UINT message);

}  // namespace platform
