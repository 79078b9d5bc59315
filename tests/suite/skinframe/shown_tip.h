// The tip that a person sees at this moment.
#pragma once

#include <string>

#include "platform/windows/framework/framework.h"

// Its text; empty while none is shown.
inline std::string shownTip() {
  const HWND tips = FindWindow(TOOLTIPS_CLASS, nullptr);
  TOOLINFO tool{};
  tool.cbSize = sizeof tool;
  char text[300] = "";
  tool.lpszText = text;
  if (!tips || !IsWindowVisible(tips) ||
      !SendMessage(tips, TTM_GETCURRENTTOOL, 0, reinterpret_cast<LPARAM>(&tool)))
    return "";
  tool.lpszText = text;
  SendMessage(tips, TTM_GETTEXT, 0, reinterpret_cast<LPARAM>(&tool));
  return text;
}
