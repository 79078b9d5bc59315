// A list box scrolls sideways only as far as it is told: what is longer could never be read.
#pragma once

#include <algorithm>

#include "platform/windows/framework/framework.h"

// `tabStop` in pixels, for lists that have one.
inline void showWholeLines(CListBox& list, int tabStop = 0) {
  constexpr int margin = 10;
  CClientDC context(&list);
  CFont* const before = context.SelectObject(list.GetFont());
  int widest = 0;
  for (int i = 0; i < list.GetCount(); ++i) {
    CString line;
    list.GetText(i, line);
    const CSize size =
        context.GetTabbedTextExtent(line, line.GetLength(), tabStop ? 1 : 0, &tabStop);
    widest = std::max(widest, static_cast<int>(size.cx));
  }
  context.SelectObject(before);
  list.SetHorizontalExtent(widest + margin);
}
