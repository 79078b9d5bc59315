// A list box scrolls sideways only as far as it is told: what is longer could never be read.
#pragma once

#include <algorithm>

#include "platform/windows/framework/framework.h"

// In the list's own font. `lineAt` gives the text of a row; `tabStop` in pixels, for lists that
// have one.
template <typename List, typename LineAt>
int widestLine(List& list, LineAt lineAt, int tabStop = 0) {
  CClientDC context(&list);
  CFont* const before = context.SelectObject(list.GetFont());
  int widest = 0;
  for (int i = 0; i < list.GetCount(); ++i) {
    const CString line = lineAt(i);
    const CSize size =
        context.GetTabbedTextExtent(line, line.GetLength(), tabStop ? 1 : 0, &tabStop);
    widest = std::max(widest, static_cast<int>(size.cx));
  }
  context.SelectObject(before);
  return widest;
}

inline void showWholeLines(CListBox& list, int tabStop = 0) {
  constexpr int margin = 10;
  const auto lineAt = [&list](int row) {
    CString line;
    list.GetText(row, line);
    return line;
  };
  list.SetHorizontalExtent(widestLine(list, lineAt, tabStop) + margin);
}
