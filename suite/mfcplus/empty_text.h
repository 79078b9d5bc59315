// What an empty list or tree has to say. Drawn after the control has painted itself.
#pragma once

#include "platform/windows/framework/framework.h"

inline void drawEmptyText(CWnd& control, CRect area, const CString& text) {
  constexpr int margin = 12;
  area.DeflateRect(margin, margin);
  CClientDC context(&control);
  const HGDIOBJ before = SelectObject(context, GetStockObject(DEFAULT_GUI_FONT));
  context.SetBkMode(TRANSPARENT);
  context.SetTextColor(GetSysColor(COLOR_WINDOWTEXT));
  context.DrawText(text, area, DT_CENTER | DT_WORDBREAK | DT_NOPREFIX);
  SelectObject(context, before);
}

// Below the list's columns.
inline void drawEmptyListText(CListCtrl& list, const CString& text) {
  CRect area;
  list.GetClientRect(area);
  if (const CHeaderCtrl* const header = list.GetHeaderCtrl(); header && header->IsWindowVisible()) {
    CRect titles;
    header->GetClientRect(titles);
    area.top += titles.Height();
  }
  drawEmptyText(list, area, text);
}
