/*
 * Shows a drawing larger than its window by keeping a scroll position in pixels and moving the
 * drawing's origin by it. SetScrollSizes turns logical sizes into pixels, and UpdateBars derives
 * from them which bars are needed and how far they reach. Bar messages and the wheel go through
 * OnScrollBy, which clamps the target and leaves the move to ScrollToDevicePosition; OnPrepareDC
 * then applies the position before drawing. In the scaled mode the drawing is stretched to the
 * client area and the bars are hidden.
 */
#include "platform/windows/framework/documents/scroll_view.h"

#include "platform/windows/framework/app.h"

IMPLEMENT_DYNAMIC(CScrollView, CView)

BEGIN_MESSAGE_MAP(CScrollView, CView)
ON_WM_SIZE()
ON_WM_HSCROLL()
ON_WM_VSCROLL()
ON_WM_MOUSEWHEEL()
END_MESSAGE_MAP()

namespace {
constexpr int scaledToFit = -1;
}

// ---- Sizes -------------------------------------------------------------------------------------

void CScrollView::SetScrollSizes(int mapMode, SIZE total, const SIZE& page, const SIZE& line) {
  const int before = std::exchange(m_nMapMode, mapMode);
  m_totalLog = total;
  CClientDC context(nullptr);
  context.SetMapMode(mapMode);
  const auto pixels = [&context](SIZE size) {
    context.LPtoDP(&size);
    // The metric mapping modes count upwards, so a height can come out negative; only its size
    // matters here.
    return CSize(std::abs(size.cx), std::abs(size.cy));
  };
  m_totalDev = pixels(total);
  m_pageDev = pixels(page);
  m_lineDev = pixels(line);
  const auto fill = [](LONG& size, LONG whole) {
    if (size == 0) size = std::max<LONG>(whole / 10, 1);
  };
  // Pages are filled in before lines, which are a tenth of them: 1000 pixels give a page of 100
  // and a line of 10. Neither default falls below 1, so a step always moves.
  fill(m_pageDev.cx, m_totalDev.cx);
  fill(m_pageDev.cy, m_totalDev.cy);
  fill(m_lineDev.cx, m_pageDev.cx);
  fill(m_lineDev.cy, m_pageDev.cy);
  // Without a window there are no bars yet; OnSize sees to them later.
  if (!m_hWnd) return;
  UpdateBars();
  if (before != mapMode) Invalidate();
}

void CScrollView::SetScaleToFitSize(SIZE total) {
  m_nMapMode = scaledToFit;
  m_totalLog = total;
  if (!m_hWnd) return;
  if (GetStyle() & (WS_HSCROLL | WS_VSCROLL)) {
    SetScrollPos(SB_HORZ, 0);
    SetScrollPos(SB_VERT, 0);
    ShowScrollBar(SB_BOTH, FALSE);
  }
  // Measured after the bars are hidden, since that enlarges the client area.
  CRect area;
  GetClientRect(area);
  m_totalDev = area.Size();
  Invalidate();
}

// Each bar takes room from the other direction, so both are looked at twice.
void CScrollView::UpdateBars() {
  // Showing or hiding a bar resizes the client area, and OnSize then calls this method again; the
  // flag stops that round.
  if (m_bInsideUpdate || m_nMapMode == scaledToFit || m_nMapMode == 0) return;
  m_bInsideUpdate = TRUE;
  const HWND window = m_hWnd;
  CRect area;
  GetClientRect(area);
  CSize room = area.Size();
  // The room is first reckoned as if no bar were shown, so the result doesn't depend on those
  // there now.
  if (GetStyle() & WS_VSCROLL) room.cx += GetSystemMetrics(SM_CXVSCROLL);
  if (GetStyle() & WS_HSCROLL) room.cy += GetSystemMetrics(SM_CYHSCROLL);
  bool horizontal = m_totalDev.cx > room.cx;
  // Take bars 17 wide, room for 310 by 195 and a drawing of 300 by 200. The width fits at first,
  // but the height doesn't; the vertical bar leaves 293, so the horizontal bar is needed after
  // all.
  const bool vertical = m_totalDev.cy > room.cy - (horizontal ? GetSystemMetrics(SM_CYHSCROLL) : 0);
  if (vertical) room.cx -= GetSystemMetrics(SM_CXVSCROLL);
  horizontal = m_totalDev.cx > room.cx;
  if (horizontal) room.cy -= GetSystemMetrics(SM_CYHSCROLL);

  CPoint position = GetDeviceScrollPosition();
  ShowScrollBar(SB_HORZ, horizontal);
  ShowScrollBar(SB_VERT, vertical);
  // Handlers that run while the bars change may destroy the window and this object with it, so no
  // member may be touched before this test.
  if (!::IsWindow(window)) return;
  const auto set = [this](int bar, bool used, LONG whole, LONG page, LONG& at) {
    at = used ? std::clamp<LONG>(at, 0, std::max<LONG>(whole - page, 0)) : 0;
    if (!used) return;
    SCROLLINFO info{};
    info.fMask = SIF_ALL;
    // Positions run from 0, so 1000 pixels end at 999. With a page of 300 the bar then stops at
    // 700, the same limit as in the clamp above.
    info.nMax = whole - 1;
    info.nPage = static_cast<UINT>(std::max<LONG>(page, 0));
    info.nPos = at;
    SetScrollInfo(bar, &info, TRUE);
  };
  set(SB_HORZ, horizontal, m_totalDev.cx, room.cx, position.x);
  set(SB_VERT, vertical, m_totalDev.cy, room.cy, position.y);
  // A window that has grown can push the position back from the end, and then everything has to be
  // drawn again.
  if (position.x != scrolled_.x || position.y != scrolled_.y) {
    scrolled_ = position;
    Invalidate();
  }
  m_bInsideUpdate = FALSE;
}

void CScrollView::OnSize(UINT type, int width, int height) {
  CView::OnSize(type, width, height);
  if (m_nMapMode == scaledToFit)
    SetScaleToFitSize(m_totalLog);
  else
    UpdateBars();
}

void CScrollView::CalcWindowRect(LPRECT client, UINT adjust) {
  CView::CalcWindowRect(client, adjust);
  if (adjust != adjustOutside) return;
  if (GetStyle() & WS_VSCROLL) client->right += GetSystemMetrics(SM_CXVSCROLL);
  if (GetStyle() & WS_HSCROLL) client->bottom += GetSystemMetrics(SM_CYHSCROLL);
}

// ---- Position ----------------------------------------------------------------------------------

CPoint CScrollView::GetDeviceScrollPosition() const { return scrolled_; }

void CScrollView::ScrollToDevicePosition(POINT position) {
  const auto limit = [this](int bar, DWORD style, LONG at) {
    // A direction without a bar is held at 0.
    return GetStyle() & style ? std::clamp<LONG>(at, 0, GetScrollLimit(bar)) : 0;
  };
  const CPoint to(limit(SB_HORZ, WS_HSCROLL, position.x), limit(SB_VERT, WS_VSCROLL, position.y));
  const CPoint from = std::exchange(scrolled_, to);
  if (to == from) return;
  if (GetStyle() & WS_HSCROLL) SetScrollPos(SB_HORZ, to.x);
  if (GetStyle() & WS_VSCROLL) SetScrollPos(SB_VERT, to.y);
  // The contents move against the position: going from 0 to 30 shifts them by -30.
  ScrollWindow(from.x - to.x, from.y - to.y);
}

void CScrollView::OnHScroll(UINT code, UINT position, CScrollBar* bar) {
  if (bar && bar->SendChildNotifyLastMsg()) return;  // a control of the view's
  if (!bar || bar == GetScrollBarCtrl(SB_HORZ)) OnScroll(MAKEWORD(code, 0xFF), position);
}
void CScrollView::OnVScroll(UINT code, UINT position, CScrollBar* bar) {
  if (bar && bar->SendChildNotifyLastMsg()) return;
  if (!bar || bar == GetScrollBarCtrl(SB_VERT)) OnScroll(MAKEWORD(0xFF, code), position);
}

// The low byte is the horizontal bar's code, the high byte the vertical one's; 0xFF: none.
BOOL CScrollView::OnScroll(UINT code, UINT position, BOOL doScroll) {
  const auto moved = [position](UINT what, LONG at, LONG line, LONG page) -> LONG {
    switch (what) {
      case SB_TOP:
        return 0;
      case SB_BOTTOM:
        // Far beyond any end; OnScrollBy cuts it down to the bar's limit.
        return 0x7FFFFFFF;
      case SB_LINEUP:
        return at - line;
      case SB_LINEDOWN:
        return at + line;
      case SB_PAGEUP:
        return at - page;
      case SB_PAGEDOWN:
        return at + page;
      case SB_THUMBTRACK:
        return static_cast<LONG>(position);
      // Also takes 0xFF, so the direction whose bar sent nothing stays where it is.
      default:
        return at;
    }
  };
  const CPoint at = GetDeviceScrollPosition();
  const CPoint to(moved(code & 0xFF, at.x, m_lineDev.cx, m_pageDev.cx),
                  moved((code >> 8) & 0xFF, at.y, m_lineDev.cy, m_pageDev.cy));
  return OnScrollBy(to - at, doScroll);
}

BOOL CScrollView::OnScrollBy(CSize by, BOOL doScroll) {
  const CPoint before = scrolled_;
  const auto target = [this](int bar, DWORD style, LONG at, LONG distance) -> LONG {
    if (!(GetStyle() & style)) return 0;
    // Added in 64 bits, because a large distance could overflow a LONG before it is clamped.
    return static_cast<LONG>(
        std::clamp<std::int64_t>(std::int64_t{at} + distance, 0, GetScrollLimit(bar)));
  };
  const CPoint to(target(SB_HORZ, WS_HSCROLL, before.x, by.cx),
                  target(SB_VERT, WS_VSCROLL, before.y, by.cy));
  // FALSE tells the caller that nothing would move, for instance at the end. With doScroll off the
  // method only answers that question.
  if (to == before) return FALSE;
  if (doScroll) {
    ScrollToDevicePosition(to);
    UpdateWindow();
  }
  return TRUE;
}

BOOL CScrollView::OnMouseWheel(UINT, SHORT distance, CPoint) {
  constexpr int notch = 120, lines = 3;
  const bool vertical = (GetStyle() & WS_VSCROLL) != 0;
  // Turning the wheel forward gives a positive distance and has to scroll up: 120 with lines of 10
  // pixels gives -120 * 3 / 120 * 10 = -30.
  const int by = -distance * lines / notch * (vertical ? m_lineDev.cy : m_lineDev.cx);
  return OnScrollBy(vertical ? CSize(0, by) : CSize(by, 0), TRUE);
}

// ---- Drawing -----------------------------------------------------------------------------------

void CScrollView::OnPrepareDC(CDC* context, CPrintInfo* info) {
  if (m_nMapMode == scaledToFit) {
    // The mode has to come first, since the fixed modes ignore the extents set below.
    context->SetMapMode(MM_ANISOTROPIC);
    context->SetWindowExt(m_totalLog);
    context->SetViewportExt(m_totalDev);
    if (m_totalDev.cx == 0 || m_totalDev.cy == 0) context->SetMapMode(MM_TEXT);
  } else if (m_nMapMode != 0) {
    context->SetMapMode(m_nMapMode);
  }
  CPoint origin;
  // Scrolling and centring concern the screen only; a printed page keeps its origin at 0.
  if (!context->IsPrinting()) {
    origin = -GetDeviceScrollPosition();
    if (m_bCenter) {
      CRect area;
      GetClientRect(area);
      // Half of the spare room goes in front: 300 pixels in a window of 500 start at 100.
      if (m_totalDev.cx < area.Width()) origin.x = (area.Width() - m_totalDev.cx) / 2;
      if (m_totalDev.cy < area.Height()) origin.y = (area.Height() - m_totalDev.cy) / 2;
    }
  }
  context->SetViewportOrg(origin);
  CView::OnPrepareDC(context, info);
}
