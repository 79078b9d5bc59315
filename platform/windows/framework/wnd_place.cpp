// Where windows stand: centred dialogs, and bars that share a window's client area.
#include "platform/messages/window.h"
#include "platform/windows/framework/wnd.h"
#include "platform/windows/manager/settings.h"

// Turns a client rectangle into the window rectangle around it, in place. No menu is counted. With
// adjustBorder the sunken client edge is left out as well.
void CWnd::CalcWindowRect(LPRECT client, UINT adjust) {
  DWORD exStyle = GetExStyle();
  if (adjust == adjustBorder) exStyle &= ~WS_EX_CLIENTEDGE;
  ::AdjustWindowRectEx(client, GetStyle(), FALSE, exStyle);
}

namespace {

// Over what a top-level window is centred. An owner out of sight doesn't take it along.
CRect centerFor(HWND owner, CRect& area) {
  const bool seen = owner && IsWindowVisible(owner) && !IsIconic(owner);
  // The work area leaves out the taskbar and belongs to the owner's monitor, or to the default one
  // when no owner can be seen.
  area = platform::workAreaOf(seen ? owner : HWND());
  CRect rect(0, 0, 0, 0);
  if (seen) GetWindowRect(owner, rect);
  // An owner that lies wholly outside the work area would pull the dialog out of sight. Then the
  // middle of the screen is used, as a rectangle without size whose centre is that point.
  if (!(rect & area).IsRectEmpty()) return rect;
  const POINT middle = platform::screenCenterOf(seen ? owner : HWND());
  return {middle.x, middle.y, middle.x, middle.y};
}

}  // namespace

void CWnd::CenterWindow(CWnd* other) {
  const bool isChild = (GetStyle() & WS_CHILD) != 0;
  HWND center = other     ? other->m_hWnd
                : isChild ? ::GetParent(m_hWnd)
                          : ::GetWindow(m_hWnd, GW_OWNER);
  // Only a window known to the platform is asked whether another should be used in its place.
  if (center && platform::findWindow(center)) {
    const HWND instead(::SendMessage(center, WM_QUERYCENTERWND, 0, 0));
    if (instead) center = instead;
  }
  CRect own;
  GetWindowRect(own);
  CRect area, over;
  if (isChild) {
    // A child is placed in its parent's client coordinates, so the rectangle to centre over is
    // converted to them. Other windows are placed in screen coordinates.
    const HWND parent = ::GetParent(m_hWnd);
    ::GetClientRect(parent, area);
    ::GetClientRect(center, over);
    ::MapWindowPoints(center, parent, over);
  } else {
    over = centerFor(center, area);
  }
  // Over a rectangle from 100 to 500, a window 200 wide gets 300 - 100 = 200 as its left edge.
  int left = over.CenterPoint().x - own.Width() / 2;
  int top = over.CenterPoint().y - own.Height() / 2;
  // The lower limit is applied last, so a window too large for the area keeps its left and top
  // edges in view. With an area of 0 to 800 and a width of 1000, the inner step gives at most -200
  // and the outer one 0.
  left = std::max(std::min(left, area.right - own.Width()), area.left);
  top = std::max(std::min(top, area.bottom - own.Height()), area.top);
  SetWindowPos(nullptr, left, top, 0, 0, SWP_NOSIZE | SWP_NOZORDER | SWP_NOACTIVATE);
}

// Moves a window within its parent, at once when layout is null and otherwise as part of the
// batch. A layout without a batch moves nothing.
void AfxRepositionWindow(AFX_SIZEPARENTPARAMS* layout, HWND window, LPCRECT rect) {
  const HWND parent = GetParent(window);
  if (layout && !layout->hDWP) return;
  CRect now;
  GetWindowRect(window, now);
  MapWindowPoints(nullptr, parent, now);
  // A window already in place is left out, which saves moving and repainting it.
  if (now == *rect) return;
  const int width = rect->right - rect->left;
  const int height = rect->bottom - rect->top;
  constexpr UINT flags = SWP_NOACTIVATE | SWP_NOZORDER;
  // DeferWindowPos may return another handle, which must replace the old one. After a failure it
  // is null, and later calls with this layout return early.
  if (layout)
    layout->hDWP =
        DeferWindowPos(layout->hDWP, window, nullptr, rect->left, rect->top, width, height, flags);
  else
    SetWindowPos(window, nullptr, rect->left, rect->top, width, height, flags);
}

// Lets the bars with ids from first to last take their strips from the client area and gives what
// is left to the window with the id rest. With reposQuery the outcome is written to result and
// that window isn't moved.
void CWnd::RepositionBars(UINT first, UINT last, UINT rest, UINT flag, LPRECT result,
                          LPCRECT client, BOOL stretch) {
  AFX_SIZEPARENTPARAMS layout;
  layout.bStretch = stretch;
  if (client)
    layout.rect = *client;
  else
    GetClientRect(&layout.rect);
  // The 8 is just a first guess at the number of windows, as the batch grows when needed.
  if (flag != reposQuery) layout.hDWP = BeginDeferWindowPos(8);

  HWND restWindow;
  // The z-order decides which bar is asked first, and so which gets the outer strip when two want
  // the same side.
  for (HWND child = ::GetTopWindow(m_hWnd); child; child = ::GetWindow(child, GW_HWNDNEXT)) {
    const UINT id = LOWORD(static_cast<DWORD>(::GetDlgCtrlID(child)));
    CWnd* const object = FromHandlePermanent(child);
    if (id == rest)
      restWindow = child;
    else if (id >= first && id <= last && object)
      ::SendMessage(child, WM_SIZEPARENT, 0, reinterpret_cast<LPARAM>(&layout));
  }

  if (flag == reposQuery) {
    if (stretch) {
      *result = layout.rect;
    } else {
      *result = {0, 0, layout.sizeTotal.cx, layout.sizeTotal.cy};
    }
    return;
  }
  if (rest && restWindow) {
    CWnd* const window = FromHandle(restWindow);
    // Here result is input: its four values are margins taken off the sides. A left of 2 moves the
    // left edge 2 to the right.
    if (flag == reposExtra) {
      layout.rect.left += result->left;
      layout.rect.top += result->top;
      layout.rect.right -= result->right;
      layout.rect.bottom -= result->bottom;
    }
    // The rectangle so far is meant for the client area, so the borders of the window are added
    // around it.
    window->CalcWindowRect(&layout.rect);
    AfxRepositionWindow(&layout, restWindow, &layout.rect);
  }
  // The collected moves take effect together here, so the bars and the rest don't shift one after
  // another.
  if (layout.hDWP) EndDeferWindowPos(layout.hDWP);
}
