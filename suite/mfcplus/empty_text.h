// What an empty list or tree has to say. Drawn after the control has painted itself.
#pragma once

#include "platform/windows/framework/framework.h"

inline void drawEmptyText(CWnd& control, CRect area, const CString& text) {
  constexpr int margin = 12;
  area.DeflateRect(margin, margin);
  CClientDC context(&control);
  const HGDIOBJ before = SelectObject(context, GetStockObject(DEFAULT_GUI_FONT));
  // Covers itself: the control may have painted only a part anew.
  context.SetBkColor(context.GetPixel(area.TopLeft()));
  context.SetTextColor(GetSysColor(COLOR_WINDOWTEXT));
  context.DrawText(text, area, DT_CENTER | DT_WORDBREAK | DT_NOPREFIX);
  SelectObject(context, before);
}

// Below the list's columns and the row that leads to the folder above.
inline void drawEmptyListText(CListCtrl& list, const CString& text) {
  CRect area;
  list.GetClientRect(area);
  if (const CHeaderCtrl* const header = list.GetHeaderCtrl(); header && header->IsWindowVisible()) {
    CRect titles;
    header->GetClientRect(titles);
    area.top += titles.Height();
  }
  CRect last;
  if (const int rows = list.GetItemCount();
      rows > 0 && list.GetItemRect(rows - 1, last, LVIR_BOUNDS))
    area.top = last.bottom;
  drawEmptyText(list, area, text);
}
