// Arithmetic on rectangles. The right and bottom edges are outside.
#pragma once

#include <algorithm>

#include "platform/kernel/types.h"

inline BOOL SetRect(RECT* rect, int left, int top, int right, int bottom) {
  *rect = {left, top, right, bottom};
  return TRUE;
}
inline BOOL SetRectEmpty(RECT* rect) {
  *rect = {};
  return TRUE;
}
inline BOOL CopyRect(RECT* to, const RECT* from) {
  *to = *from;
  return TRUE;
}
// Crossed edges count as empty just like zero width or height: {5, 5, 5, 9} and {9, 0, 3, 4} are
// both empty.
inline BOOL IsRectEmpty(const RECT* rect) {
  return rect->left >= rect->right || rect->top >= rect->bottom;
}
inline BOOL EqualRect(const RECT* a, const RECT* b) {
  return a->left == b->left && a->top == b->top && a->right == b->right && a->bottom == b->bottom;
}
inline BOOL PtInRect(const RECT* rect, POINT point) {
  return point.x >= rect->left && point.x < rect->right && point.y >= rect->top &&
         point.y < rect->bottom;
}
inline BOOL OffsetRect(RECT* rect, int x, int y) {
  *rect = {rect->left + x, rect->top + y, rect->right + x, rect->bottom + y};
  return TRUE;
}
// Both sides move, so the width grows by twice `x`. Negative values shrink the rectangle and may
// cross its edges, which IsRectEmpty takes as empty.
inline BOOL InflateRect(RECT* rect, int x, int y) {
  *rect = {rect->left - x, rect->top - y, rect->right + x, rect->bottom + y};
  return TRUE;
}
// False, and an empty result, when nothing is common.
inline BOOL IntersectRect(RECT* result, const RECT* a, const RECT* b) {
  // Rectangles that lie apart give crossed edges: 0 to 10 and 20 to 30 become left 20, right 10.
  // It is computed before the result is written, so `result` may be `a` or `b`.
  const RECT common{std::max(a->left, b->left), std::max(a->top, b->top),
                    std::min(a->right, b->right), std::min(a->bottom, b->bottom)};
  const bool any = !IsRectEmpty(a) && !IsRectEmpty(b) && !IsRectEmpty(&common);
  *result = any ? common : RECT{};
  return any;
}
// An empty rectangle is left out, so that {0, 0, 0, 0} doesn't stretch the result to the origin.
// False only when both are empty.
inline BOOL UnionRect(RECT* result, const RECT* a, const RECT* b) {
  if (IsRectEmpty(a) || IsRectEmpty(b)) {
    *result = !IsRectEmpty(a) ? *a : !IsRectEmpty(b) ? *b : RECT{};
  } else {
    *result = {std::min(a->left, b->left), std::min(a->top, b->top), std::max(a->right, b->right),
               std::max(a->bottom, b->bottom)};
  }
  return !IsRectEmpty(result);
}
// Takes `b` away where it covers `a` over its whole width or height; else `a` stays whole.
inline BOOL SubtractRect(RECT* result, const RECT* a, const RECT* b) {
  RECT rest = *a;
  RECT common;
  if (IntersectRect(&common, a, b)) {
    // With `a` {0, 0, 10, 10} and `b` {6, -5, 20, 20} the common part is {6, 0, 10, 10}: full
    // height at the right edge, so `rest` ends at 6. A strip through the middle touches neither
    // side and changes nothing, since one rectangle can't hold two pieces.
    if (common.top == a->top && common.bottom == a->bottom) {
      if (common.left == a->left)
        rest.left = common.right;
      else if (common.right == a->right)
        rest.right = common.left;
    } else if (common.left == a->left && common.right == a->right) {
      if (common.top == a->top)
        rest.top = common.bottom;
      else if (common.bottom == a->bottom)
        rest.bottom = common.top;
    }
  }
  // If `b` covers all of `a`, left has moved up to right; that becomes all zeros.
  if (IsRectEmpty(&rest)) rest = {};
  *result = rest;
  return !IsRectEmpty(result);
}
