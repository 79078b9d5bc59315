#include "platform/windows/toolkit/tab_look.h"

void drawTabLine(CDC& context, int left, int top, int width) {
  context.FillSolidRect(left, top, width, 1, GetSysColor(COLOR_3DSHADOW));
}

void drawTab(CDC& context, const CRect& rect, bool front) {
  constexpr int markHeight = 2, gap = 2;  // between neighbours
  const COLORREF edge = GetSysColor(front ? COLOR_3DSHADOW : COLOR_3DDKSHADOW);
  const int right = rect.right - gap, width = right - rect.left;
  if (front)
    context.FillSolidRect(rect.left + 1, rect.top, width - 2, 1, GetSysColor(COLOR_3DFACE));
  for (const int side : {int{rect.left}, right - 1})
    context.FillSolidRect(side, rect.top + 1, 1, rect.Height() - 2, edge);
  context.FillSolidRect(rect.left + 1, rect.bottom - 1, width - 2, 1, edge);
  if (front)
    context.FillSolidRect(rect.left + 1, rect.bottom - markHeight, width - 2, markHeight,
                          GetSysColor(COLOR_HIGHLIGHT));
}
