// How both panes of the WebSpace window place their controls.
#pragma once

#include "platform/windows/framework/framework.h"

inline constexpr int paneMargin = 5;

// From its left edge to so many pixels before the pane's right one, if it is there yet.
inline void stretchControl(CWnd& pane, int id, int right, int bottom = -1) {
  CWnd* const control = pane.GetDlgItem(id);
  if (!control) return;
  CRect place, client;
  control->GetWindowRect(&place);
  pane.ScreenToClient(&place);
  pane.GetClientRect(&client);
  place.right = std::max<int>(place.left, client.right - right);
  if (bottom >= 0) place.bottom = std::max<int>(place.top, client.bottom - bottom);
  control->MoveWindow(&place);
}
