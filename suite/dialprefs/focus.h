// Library-internal.
#pragma once

#include "platform/windows/framework/framework.h"

// Gives the focus to the next control when the one that has it was just disabled or hidden, so that
// the keyboard goes on working.
inline void leaveDisabledControl(CWnd& dialog) {
  const HWND focus = ::GetFocus();
  if (!focus || !::IsChild(dialog, focus) || (::IsWindowEnabled(focus) && ::IsWindowVisible(focus)))
    return;
  if (const HWND next = ::GetNextDlgTabItem(dialog, focus, FALSE)) ::SetFocus(next);
}
