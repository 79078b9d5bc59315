// What a window with a screen does with messages that its procedure leaves alone.
#pragma once

#include "platform/messages/window.h"

namespace platform {

bool handleByDefault(const WindowPointer& window, UINT message, WPARAM wParam, LPARAM lParam,
                     LRESULT& result);

}  // namespace platform
