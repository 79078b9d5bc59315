// QUORVANTA_PICTURES names a folder where tests leave pictures of their windows.
#pragma once

#include <stdlib.h>

#include <string>

#include "platform/windows/manager/test.h"

inline void savePicture(HWND window, const std::string& name) {
  if (const char* const folder = getenv("QUORVANTA_PICTURES"))
    platform::test::saveScreenshot(window, std::string(folder) + "/" + name + ".png");
}
