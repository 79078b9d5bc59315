// Library-internal: messages between its windows.
#pragma once

#include "platform/messages/messages.h"

#define WM_FILL_PAGE 3023                 // a page posts it to itself: fill what takes time
#define WM_DEVICE_CHANGED (WM_USER + 49)  // from a device's page: it is another kind of device now
