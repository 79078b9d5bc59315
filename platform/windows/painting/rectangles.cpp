/*
 * Does arithmetic on rectangles whose right and bottom edges lie just outside, so one is empty as
 * soon as an edge meets or passes its opposite. Results are worked out before the target is
 * written, so it may be one of the operands. The combining functions return whether anything is
 * left and store zeros when their result is empty.
 */
#include <algorithm>

#include "platform/windows/painting/gdi.h"

BOOL SetRect(LPRECT rect, int left, int top, int right, int bottom) {
  *rect = {left, top, right, bottom};
  return TRUE;
}
BOOL SetRectEmpty(LPRECT rect) { return SetRect(rect, 0, 0, 0, 0); }

BOOL CopyRect(LPRECT target, LPCRECT source) {
  *target = *source;
  return TRUE;
}

BOOL InflateRect(LPRECT rect, int x, int y) {
  // Negative amounts shrink the rectangle and can turn its edges round, which IsRectEmpty counts
  // as empty.
  return SetRect(rect, rect->left - x, rect->top - y, rect->right + x, rect->bottom + y);
}

BOOL OffsetRect(LPRECT rect, int x, int y) {
  return SetRect(rect, rect->left + x, rect->top + y, rect->right + x, rect->bottom + y);
}

BOOL IsRectEmpty(LPCRECT rect) { return rect->left >= rect->right || rect->top >= rect->bottom; }

BOOL EqualRect(LPCRECT a, LPCRECT b) {
  return a->left == b->left && a->top == b->top && a->right == b->right && a->bottom == b->bottom;
}

BOOL PtInRect(LPCRECT rect, POINT point) {
  return point.x >= rect->left && point.x < rect->right && point.y >= rect->top &&
         point.y < rect->bottom;
}

BOOL IntersectRect(LPRECT target, LPCRECT a, LPCRECT b) {
  // Rectangles that only touch share nothing: 0 to 10 and 10 to 20 give left 10 and right 10.
  const RECT common{std::max(a->left, b->left), std::max(a->top, b->top),
                    std::min(a->right, b->right), std::min(a->bottom, b->bottom)};
  const bool empty = IsRectEmpty(a) || IsRectEmpty(b) || IsRectEmpty(&common);
  *target = empty ? RECT{} : common;
  return !empty;
}

BOOL UnionRect(LPRECT target, LPCRECT a, LPCRECT b) {
  // An empty rectangle adds nothing, wherever its corners lie.
  if (IsRectEmpty(a) || IsRectEmpty(b)) {
    const RECT other = IsRectEmpty(a) ? *b : *a;
    *target = IsRectEmpty(&other) ? RECT{} : other;
  } else {
    *target = {std::min(a->left, b->left), std::min(a->top, b->top), std::max(a->right, b->right),
               std::max(a->bottom, b->bottom)};
  }
  return !IsRectEmpty(target);
}

// Takes away only what leaves a rectangle.
BOOL SubtractRect(LPRECT target, LPCRECT from, LPCRECT what) {
  RECT rest = *from;
  RECT common;
  if (IntersectRect(&common, from, what)) {
    // Everything is covered, so nothing remains.
    if (EqualRect(&common, &rest)) {
      rest = {};
    } else if (common.top == rest.top && common.bottom == rest.bottom) {
      if (common.left == rest.left) {
        rest.left = common.right;
      } else if (common.right == rest.right) {
        // Taking 5 to 20 from 0 to 10 at full height leaves 0 to 5. A strip through the middle
        // matches neither edge and changes nothing.
        rest.right = common.left;
      }
    } else if (common.left == rest.left && common.right == rest.right) {
      if (common.top == rest.top) {
        rest.top = common.bottom;
      } else if (common.bottom == rest.bottom) {
        rest.bottom = common.top;
      }
    }
  }
  *target = rest;
  return !IsRectEmpty(target);
}
