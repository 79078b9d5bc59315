// Points, sizes and rectangles with arithmetic. Each is the plain record with nothing added, so
// it goes wherever the record goes.
#pragma once

#include "platform/kernel/rectangles.h"
#include "platform/kernel/types.h"

// Adds constructors, operators and conversions to the system's SIZE, POINT and RECT by deriving
// from them, without fields or virtual functions of their own. Arithmetic on points and sizes is
// done in place, while rectangles mostly pass themselves to the system's rectangle functions. A
// packed mouse position is split into two signed halves, so 0x000AFFFB becomes (-5, 10).
// Rectangles are taken as given: nothing here puts swapped edges in order.
class CSize : public SIZE {
 public:
  CSize() : SIZE{} {}
  CSize(int width, int height) : SIZE{width, height} {}
  CSize(SIZE size) : SIZE(size) {}
  explicit CSize(POINT point) : SIZE{point.x, point.y} {}

  friend bool operator==(const CSize& a, const SIZE& b) { return a.cx == b.cx && a.cy == b.cy; }
  void operator+=(SIZE size) { cx += size.cx, cy += size.cy; }
  void operator-=(SIZE size) { cx -= size.cx, cy -= size.cy; }
  CSize operator+(SIZE size) const { return {cx + size.cx, cy + size.cy}; }
  CSize operator-(SIZE size) const { return {cx - size.cx, cy - size.cy}; }
  CSize operator-() const { return {-cx, -cy}; }
};

class CPoint : public POINT {
 public:
  CPoint() : POINT{} {}
  CPoint(int left, int top) : POINT{left, top} {}
  CPoint(POINT point) : POINT(point) {}
  // Explicit, like its counterpart in CSize, so that a place and an extent are not mixed up by
  // accident.
  explicit CPoint(SIZE size) : POINT{size.cx, size.cy} {}
  // As mouse messages carry it: both numbers may be negative.
  explicit CPoint(LPARAM packed)
      : POINT{static_cast<SHORT>(LOWORD(static_cast<std::uint64_t>(packed))),
              static_cast<SHORT>(HIWORD(static_cast<std::uint64_t>(packed)))} {}

  friend bool operator==(const CPoint& a, const POINT& b) { return a.x == b.x && a.y == b.y; }
  void Offset(int dx, int dy) { x += dx, y += dy; }
  void Offset(POINT by) { Offset(by.x, by.y); }
  void Offset(SIZE by) { Offset(by.cx, by.cy); }
  void operator+=(SIZE size) { Offset(size); }
  void operator-=(SIZE size) { Offset(-size.cx, -size.cy); }
  void operator+=(POINT point) { Offset(point); }
  void operator-=(POINT point) { Offset(-point.x, -point.y); }
  CPoint operator+(SIZE size) const { return {x + size.cx, y + size.cy}; }
  CPoint operator-(SIZE size) const { return {x - size.cx, y - size.cy}; }
  CPoint operator+(POINT point) const { return {x + point.x, y + point.y}; }
  // Two points give a distance: (10, 10) - (4, 3) is the size (6, 7). Taking a SIZE away gives a
  // point again.
  CSize operator-(POINT point) const { return {x - point.x, y - point.y}; }
  CPoint operator-() const { return {-x, -y}; }
};

class CRect : public RECT {
 public:
  CRect() : RECT{} {}
  CRect(int l, int t, int r, int b) : RECT{l, t, r, b} {}
  CRect(const RECT& rect) : RECT(rect) {}
  CRect(LPCRECT rect) : RECT(*rect) {}
  CRect(POINT corner, SIZE size)
      : RECT{corner.x, corner.y, corner.x + size.cx, corner.y + size.cy} {}
  CRect(POINT topLeft, POINT bottomRight)
      : RECT{topLeft.x, topLeft.y, bottomRight.x, bottomRight.y} {}

  operator LPRECT() { return this; }
  operator LPCRECT() const { return this; }

  // Negative when right is smaller than left.
  int Width() const { return right - left; }
  int Height() const { return bottom - top; }
  CSize Size() const { return {Width(), Height()}; }
  CPoint TopLeft() const { return {left, top}; }
  // The halves round towards zero: edges 0 and 5 give 2, edges -5 and 0 give -2.
  CPoint CenterPoint() const { return {(left + right) / 2, (top + bottom) / 2}; }
  BOOL IsRectEmpty() const { return ::IsRectEmpty(this); }
  // Left and top edges count as inside, right and bottom do not.
  BOOL PtInRect(POINT point) const { return ::PtInRect(this, point); }
  BOOL EqualRect(LPCRECT rect) const { return ::EqualRect(this, rect); }

  void SetRect(int l, int t, int r, int b) { ::SetRect(this, l, t, r, b); }
  void SetRect(POINT topLeft, POINT bottomRight) {
    SetRect(topLeft.x, topLeft.y, bottomRight.x, bottomRight.y);
  }
  void SetRectEmpty() { ::SetRectEmpty(this); }
  void CopyRect(LPCRECT rect) { ::CopyRect(this, rect); }
  // Each side moves, so the width grows by twice x.
  void InflateRect(int x, int y) { ::InflateRect(this, x, y); }
  void InflateRect(SIZE size) { ::InflateRect(this, size.cx, size.cy); }
  // The record holds four margins here, not a rectangle.
  void InflateRect(LPCRECT by) { InflateRect(by->left, by->top, by->right, by->bottom); }
  void InflateRect(int l, int t, int r, int b) { left -= l, top -= t, right += r, bottom += b; }
  void DeflateRect(int x, int y) { ::InflateRect(this, -x, -y); }
  void DeflateRect(SIZE size) { ::InflateRect(this, -size.cx, -size.cy); }
  void DeflateRect(LPCRECT by) { DeflateRect(by->left, by->top, by->right, by->bottom); }
  // Nothing stops at zero: taking 6 from the left and 6 from the right of a rectangle 10 wide
  // leaves a width of -2.
  void DeflateRect(int l, int t, int r, int b) { InflateRect(-l, -t, -r, -b); }
  void OffsetRect(int x, int y) { ::OffsetRect(this, x, y); }
  void OffsetRect(POINT by) { ::OffsetRect(this, by.x, by.y); }
  void OffsetRect(SIZE by) { ::OffsetRect(this, by.cx, by.cy); }
  // Keeps the size, since all edges move by the same distance: with left at 5, x = 20 shifts by
  // 15.
  void MoveToXY(int x, int y) { OffsetRect(x - left, y - top); }
  BOOL IntersectRect(LPCRECT a, LPCRECT b) { return ::IntersectRect(this, a, b); }
  BOOL UnionRect(LPCRECT a, LPCRECT b) { return ::UnionRect(this, a, b); }
  // The system cuts only when the rest is still a rectangle, that is when `b` spans `a` fully in
  // one direction; otherwise the result is `a` unchanged.
  BOOL SubtractRect(LPCRECT a, LPCRECT b) { return ::SubtractRect(this, a, b); }

  // Compares edges, so two empty rectangles at different places are not equal.
  friend bool operator==(const CRect& a, const RECT& b) { return ::EqualRect(&a, &b); }
  void operator+=(POINT by) { OffsetRect(by); }
  void operator+=(SIZE by) { OffsetRect(by); }
  void operator-=(POINT by) { OffsetRect(-by.x, -by.y); }
  void operator-=(SIZE by) { OffsetRect(-by.cx, -by.cy); }
  void operator&=(const RECT& rect) { ::IntersectRect(this, this, &rect); }
  void operator|=(const RECT& rect) { ::UnionRect(this, this, &rect); }
  CRect operator+(POINT by) const { return {left + by.x, top + by.y, right + by.x, bottom + by.y}; }
  CRect operator-(POINT by) const { return {left - by.x, top - by.y, right - by.x, bottom - by.y}; }
  // Without overlap the result is all zeros.
  CRect operator&(const RECT& other) const {
    CRect common;
    common.IntersectRect(this, &other);
    return common;
  }
  // The smallest rectangle around both; an empty one is left out of account.
  CRect operator|(const RECT& other) const {
    CRect both;
    both.UnionRect(this, &other);
    return both;
  }
};
