// A page may want the whole screen, as films do: its window lives in one of its own then.
#pragma once

#include <string>

#include "platform/messages/messages.h"

namespace platform::html {

// The hint is shown for a moment: no page is to pass for the desktop.
void fillScreen(HWND page, const std::string& hint);
void leaveScreen(HWND page);

}  // namespace platform::html
