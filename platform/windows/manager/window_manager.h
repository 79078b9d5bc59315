// Puts the manager into place: the WindowSystem behind every window, and the classes that a
// program has from its start.
#pragma once

#include "platform/messages/window.h"

namespace platform {

void startWindowManager();  // once in a program
void registerOwnClasses();  // Button, Static, ScrollBar, dialogs, menus

// On the screen thread.
void dropAllViews();
void followDragImages();  // shows the picture that a drag carries

}  // namespace platform
