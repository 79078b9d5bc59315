/*
 * Measures, paints and hit-tests the part of a window around its client area, and turns presses
 * there into system commands. frameParts() is the one source of the layout: painting, hit testing
 * and the client area's size all use it, which keeps them in agreement. Its rectangles count from
 * the window's own corner, not the screen's. Painting works on a snapshot, because the window lock
 * must not be held while drawing. A press goes through pressFrame(), for buttons also through
 * trackButton(), and ends as WM_SYSCOMMAND.
 */
#include "platform/windows/manager/frames/frame.h"

#include <array>

#include "platform/kernel/modules/modules.h"
#include "platform/windows/manager/frames/scroll_bar.h"
#include "platform/windows/manager/input/input.h"
#include "platform/windows/manager/invalid.h"
#include "platform/windows/manager/loops.h"
#include "platform/windows/manager/menus/menu_bar.h"
#include "platform/windows/manager/menus/menus.h"
#include "platform/windows/manager/paint.h"
#include "platform/windows/manager/state.h"
#include "platform/windows/manager/system.h"
#include "platform/windows/painting/icons.h"
#include "platform/windows/painting/shaded_box.h"

namespace platform {

namespace {

constexpr int captionGap = 2;

// WS_EX_DLGMODALFRAME always gives the raised edge. WS_EX_STATICEDGE suppresses it for the other
// styles. As WS_CAPTION contains WS_DLGFRAME, a window with a caption usually has it.
bool hasWindowEdge(DWORD style, DWORD exStyle) {
  return (exStyle & WS_EX_DLGMODALFRAME) ||
         (!(exStyle & WS_EX_STATICEDGE) && (style & (WS_DLGFRAME | WS_THICKFRAME)));
}

// The system menu rules the button. GetMenuState answers 0xFFFFFFFF for an item that does not
// exist, so removing Close from the menu disables its button as well. Without a menu the button
// counts as enabled.
bool isDisabledButton(const Window& window, UINT command) {
  const HMENU menu = screenPart(window).systemMenu;
  if (!menu) return false;
  const UINT state = GetMenuState(menu, command, MF_BYCOMMAND);
  return state == 0xFFFFFFFF || (state & (MF_GRAYED | MF_DISABLED));
}

bool showsIcon(const Window& window) {
  return (window.style & WS_SYSMENU) &&
         !(window.exStyle & (WS_EX_TOOLWINDOW | WS_EX_DLGMODALFRAME));
}

// Buttons from the right end of the caption.
void placeButtons(const Window& window, FrameParts& parts) {
  // Without a system menu there are no buttons; drawCaption() skips their empty rectangles.
  if (!(window.style & WS_SYSMENU)) return;
  const bool tool = window.exStyle & WS_EX_TOOLWINDOW;
  const int width = GetSystemMetrics(tool ? SM_CXSMSIZE : SM_CXSIZE) - 2;
  const int top = parts.caption.top + captionGap;
  const int bottom = parts.caption.bottom - 1 - captionGap;
  int right = parts.caption.right - captionGap;
  // Places a button at the right end and moves that end. With a width of 16 and a caption ending
  // at 200, Close takes 182 to 198; after the gap Maximize gets 164 to 180 and Minimize 148 to
  // 164.
  const auto take = [&](RECT& button) {
    button = {right - width, top, right, bottom};
    right -= width;
  };
  take(parts.closeButton);
  if (tool) return;
  right -= captionGap;
  // One of the two styles brings both buttons, and the one whose style is missing is drawn
  // inactive. The help button has a place only if there are neither.
  if (window.style & (WS_MINIMIZEBOX | WS_MAXIMIZEBOX)) {
    take(parts.maximizeButton);
    take(parts.minimizeButton);
  } else if (window.exStyle & WS_EX_CONTEXTHELP) {
    take(parts.helpButton);
  }
}

// WS_CAPTION is made of two bits, WS_BORDER and WS_DLGFRAME; just one of them is a border and no
// caption.
bool hasCaption(const Window& window) { return (window.style & WS_CAPTION) == WS_CAPTION; }

void fill(HDC context, const RECT& area, COLORREF color) {
  const HBRUSH brush = CreateSolidBrush(color);
  FillRect(context, &area, brush);
  DeleteObject(brush);
}

// The caption and the borders are one piece: an outline around the caption's colour, with a light
// upper edge.
void drawCaptionedFrame(const Window& window, HDC context, const FrameParts& parts) {
  const bool active = screenPart(window).activeCaption;
  const COLORREF body = GetSysColor(active ? COLOR_ACTIVECAPTION : COLOR_INACTIVECAPTION);
  const COLORREF light =
      GetSysColor(active ? COLOR_GRADIENTACTIVECAPTION : COLOR_GRADIENTINACTIVECAPTION);
  const COLORREF dark = GetSysColor(active ? COLOR_HOTLIGHT : COLOR_3DSHADOW);
  const RECT whole{0, 0, widthOf(window.window), heightOf(window.window)};
  const int left = parts.border.x, right = whole.right - left, low = whole.bottom - parts.border.y;
  const int top = parts.caption.bottom;
  // Four strips around the inner part, which is left alone: the menu bar and scroll bars draw
  // themselves and the client area belongs to the window.
  const RECT around[] = {{0, 0, whole.right, top},
                         {0, top, left, whole.bottom},
                         {right, top, whole.right, whole.bottom},
                         {left, low, right, whole.bottom}};
  for (const RECT& side : around) fill(context, side, body);
  constexpr int shades = 3;
  // Three rows below the outline, with the shares 0, 33 and 66 passed for them.
  for (int y = 0; y < shades; ++y)
    fill(context, {0, y + 1, whole.right, y + 2}, painting::mixed(light, body, 100 * y / shades));
  // The first four lines run along the window's outer edge. The other four lie one pixel outside
  // the inner part, so they cover the innermost pixel of the border and the caption's last row.
  const RECT outline[] = {{0, 0, whole.right, 1},
                          {0, 0, 1, whole.bottom},
                          {whole.right - 1, 0, whole.right, whole.bottom},
                          {0, whole.bottom - 1, whole.right, whole.bottom},
                          {left - 1, top - 1, right + 1, top},
                          {left - 1, top, left, low + 1},
                          {right, top, right + 1, low + 1},
                          {left - 1, low, right + 1, low + 1}};
  for (const RECT& line : outline) fill(context, line, dark);
}

// Draws the caption together with the borders, then icon, text and buttons. The window should be a
// snapshot, as it is read here without the lock. The value of pressed is the hit code of the
// button held down, or 0.
void drawCaption(const Window& window, const std::string& text, HDC context,
                 const FrameParts& parts, int pressed) {
  if (IsRectEmpty(&parts.caption)) return;
  const bool active = screenPart(window).activeCaption;
  drawCaptionedFrame(window, context, parts);
  RECT words = parts.caption;
  // The last row of the caption carries the dark line of drawCaptionedFrame().
  --words.bottom;
  words.left += captionGap;
  if (!IsRectEmpty(&parts.icon)) {
    DrawIconEx(context, parts.icon.left, parts.icon.top, iconOf(window, ICON_SMALL),
               widthOf(parts.icon), heightOf(parts.icon), 0, nullptr, DI_NORMAL);
    words.left = parts.icon.right + captionGap;
  }
  // The text ends before the leftmost button that is there, and a longer one gets an ellipsis.
  for (const RECT* button :
       {&parts.closeButton, &parts.maximizeButton, &parts.minimizeButton, &parts.helpButton})
    if (!IsRectEmpty(button)) words.right = std::min(words.right, button->left - captionGap);

  NONCLIENTMETRICS metrics{};
  // SystemParametersInfo needs the size of the structure before the call.
  metrics.cbSize = sizeof metrics;
  SystemParametersInfo(SPI_GETNONCLIENTMETRICS, sizeof metrics, &metrics, 0);
  const HFONT font = CreateFontIndirect(window.exStyle & WS_EX_TOOLWINDOW ? &metrics.lfSmCaptionFont
                                                                          : &metrics.lfCaptionFont);
  const HGDIOBJ oldFont = SelectObject(context, font);
  SetBkMode(context, TRANSPARENT);
  SetTextColor(context, GetSysColor(active ? COLOR_CAPTIONTEXT : COLOR_INACTIVECAPTIONTEXT));
  DrawText(context, text.data(), static_cast<int>(text.size()), &words,
           DT_SINGLELINE | DT_VCENTER | DT_LEFT | DT_END_ELLIPSIS | DT_NOPREFIX);
  // A font must not be deleted while a context has it selected.
  SelectObject(context, oldFont);
  DeleteObject(font);

  const auto button = [&](const RECT& area, UINT picture, int code, bool off) {
    if (IsRectEmpty(&area)) return;
    painting::drawCaptionButton(
        context, area, picture | (pressed == code ? DFCS_PUSHED : 0u) | (off ? DFCS_INACTIVE : 0u),
        active);
  };
  // Close is off if the system menu disables it or the class forbids closing.
  button(parts.closeButton, DFCS_CAPTIONCLOSE, HTCLOSE,
         isDisabledButton(window, SC_CLOSE) || (window.windowClass->style & CS_NOCLOSE));
  // A maximized or minimized window shows the restore picture on the button that brought it there,
  // just as trackButton() chooses the command.
  button(parts.maximizeButton, window.style & WS_MAXIMIZE ? DFCS_CAPTIONRESTORE : DFCS_CAPTIONMAX,
         HTMAXBUTTON, !(window.style & WS_MAXIMIZEBOX));
  button(parts.minimizeButton, window.style & WS_MINIMIZE ? DFCS_CAPTIONRESTORE : DFCS_CAPTIONMIN,
         HTMINBUTTON, !(window.style & WS_MINIMIZEBOX));
  button(parts.helpButton, DFCS_CAPTIONHELP, HTHELP, false);
}

// Draws the border of a window that has no caption; with a caption, drawCaptionedFrame() does it.
void drawBorder(const Window& window, HDC context, RECT area) {
  const FrameWidths border = borderWidths(window.style, window.exStyle);
  if (hasWindowEdge(window.style, window.exStyle)) {
    RECT inner = area;
    DrawEdge(context, &inner, EDGE_RAISED, BF_RECT | BF_ADJUST);
    const int color =
        window.style & WS_THICKFRAME
            ? (screenPart(window).activeCaption ? COLOR_ACTIVEBORDER : COLOR_INACTIVEBORDER)
            : COLOR_3DFACE;
    const RECT end{area.left + border.x, area.top + border.y, area.right - border.x,
                   area.bottom - border.y};
    // The raised edge has taken two pixels, and the rest is filled in rings of one pixel. With a
    // border of 4, inner starts at 2 and two rings follow. Each direction stops at its own width,
    // so x and y may differ.
    while (inner.left < end.left || inner.top < end.top) {
      FrameRect(context, &inner, GetSysColorBrush(color));
      InflateRect(&inner, inner.left < end.left ? -1 : 0, inner.top < end.top ? -1 : 0);
    }
  } else if (window.exStyle & WS_EX_STATICEDGE) {
    DrawEdge(context, &area, BDR_SUNKENOUTER, BF_RECT | BF_ADJUST);
    if (window.style & WS_BORDER) FrameRect(context, &area, GetSysColorBrush(COLOR_WINDOWFRAME));
  } else if (window.style & WS_BORDER) {
    FrameRect(context, &area, GetSysColorBrush(COLOR_WINDOWFRAME));
  }
}

// The window context without the client area, clipped to the region that is to be painted.
HDC frameContext(const WindowPointer& window, HRGN region) {
  QRegion visible;
  {
    std::lock_guard guard(windowLock());
    // What lies over a group box, without clipping itself, keeps its border.
    const bool clipSiblings = window->style & WS_CLIPSIBLINGS;
    // Without the client area the frame can never paint over the window's content.
    visible = visiblePart(*window, {true, false, clipSiblings}) - toQRect(window->client);
  }
  if (region) visible &= regionOf(region);
  // An empty result gives a null context, and the callers stop there. Any other context has to be
  // given back with ReleaseDC.
  return visible.isEmpty() ? HDC() : makeContext(window, true, visible);
}

// The one caption button that is held down in the whole process. Its own lock guards it, separate
// from the window lock.
struct PressedButton {
  std::mutex lock;
  HWND window;
  int code = 0;
};
PressedButton& pressedButton() {
  // Never deleted, so a thread that still paints while the program ends finds it alive.
  static PressedButton& pressed = *new PressedButton;
  return pressed;
}
// For any other window the answer is 0, which is the code of no button.
int pressedCode(HWND window) {
  std::lock_guard guard(pressedButton().lock);
  return pressedButton().window == window ? pressedButton().code : 0;
}
// The lock must be released before painting: paintCaption() asks pressedCode(), which takes the
// same mutex and would otherwise wait for ever.
void setPressed(const WindowPointer& window, int code) {
  {
    std::lock_guard guard(pressedButton().lock);
    pressedButton().window = window->handle;
    pressedButton().code = code;
  }
  paintCaption(window);
}

// A copy that may be read without the lock; drawing must not hold it.
Window snapshot(const WindowPointer& window) {
  std::lock_guard guard(windowLock());
  Window copy = *window;
  // Copying the window copies just the pointer to its screen part. Without a part of its own the
  // snapshot would still change with the window.
  copy.screen = std::make_shared<ScreenPart>(screenPart(*window));
  return copy;
}

// Follows the mouse in a message loop of its own until the button is released or the capture is
// lost, and sends the command if the release was on the caption button. Other messages are
// dispatched meanwhile, so timers and painting go on.
void trackButton(const WindowPointer& window, int code) {
  const HWND handle = window->handle;
  SetCapture(handle);
  setPressed(window, code);
  bool inside = true;
  MSG message;
  while (GetCapture() == handle && takeMessage(message)) {
    if (message.message == WM_MOUSEMOVE || message.message == WM_LBUTTONUP) {
      const bool now = frameHitTest(window, message.pt) == code;
      // Repaints only when the pointer enters or leaves the button, not at every move.
      if (now != inside) setPressed(window, now ? code : 0);
      inside = now;
      if (message.message == WM_LBUTTONUP) break;
      // Mouse moves are used up here and do not reach the window.
      continue;
    }
    TranslateMessage(&message);
    DispatchMessage(&message);
  }
  // Has to be read before ReleaseCapture, since a capture lost to someone else cancels the press
  // just as a release outside does.
  const bool chosen = inside && GetCapture() == handle;
  ReleaseCapture();
  // A message dispatched in the loop may have destroyed the window.
  if (!IsWindow(handle)) return;
  setPressed(window, 0);
  if (!chosen) return;
  // Read afresh, because the window may have been maximized or restored while the button was held.
  const DWORD style = snapshot(window).style;
  const UINT command = code == HTCLOSE       ? SC_CLOSE
                       : code == HTHELP      ? SC_CONTEXTHELP
                       : code == HTMAXBUTTON ? (style & WS_MAXIMIZE ? SC_RESTORE : SC_MAXIMIZE)
                                             : (style & WS_MINIMIZE ? SC_RESTORE : SC_MINIMIZE);
  SendMessage(handle, WM_SYSCOMMAND, command, MAKELPARAM(message.pt.x, message.pt.y));
}

}  // namespace

// Adds up the border layer by layer. With metrics of 1 for a border, 3 for a dialog frame and 4
// for a sizing frame, a sizable window with a caption gets 2 for the edge, 1 for the border and 1
// for sizing, together 4. Here a single bit of WS_CAPTION is enough, so WS_BORDER alone makes 1.
FrameWidths borderWidths(DWORD style, DWORD exStyle) {
  FrameWidths widths;
  if (hasWindowEdge(style, exStyle)) {
    widths.x = GetSystemMetrics(SM_CXDLGFRAME) - GetSystemMetrics(SM_CXBORDER);
    widths.y = GetSystemMetrics(SM_CYDLGFRAME) - GetSystemMetrics(SM_CYBORDER);
  } else if (exStyle & WS_EX_STATICEDGE) {
    widths = {1, 1};
  }
  if ((style & WS_CAPTION) || (exStyle & WS_EX_DLGMODALFRAME)) {
    widths.x += GetSystemMetrics(SM_CXBORDER);
    widths.y += GetSystemMetrics(SM_CYBORDER);
  }
  if (style & WS_THICKFRAME) {
    widths.x += GetSystemMetrics(SM_CXFRAME) - GetSystemMetrics(SM_CXDLGFRAME);
    widths.y += GetSystemMetrics(SM_CYFRAME) - GetSystemMetrics(SM_CYDLGFRAME);
  }
  return widths;
}

// A tool window has the small caption; anything without both bits of WS_CAPTION has none and gets
// 0.
int captionHeight(DWORD style, DWORD exStyle) {
  if ((style & WS_CAPTION) != WS_CAPTION) return 0;
  return GetSystemMetrics(exStyle & WS_EX_TOOLWINDOW ? SM_CYSMCAPTION : SM_CYCAPTION);
}

// Cuts the window up from the outside inwards: border, caption, menu bar, client edge, scroll
// bars, and what remains is the client area. Only the size of area matters, for all results count
// from its corner. Parts that do not exist are not set. The client area may come out with a
// negative size in a very small window, which calculateClient() corrects.
FrameParts frameParts(const Window& window, const RECT& area) {
  FrameParts parts;
  parts.border = borderWidths(window.style, window.exStyle);
  RECT rest{0, 0, widthOf(area), heightOf(area)};
  InflateRect(&rest, -parts.border.x, -parts.border.y);
  if (const int height = captionHeight(window.style, window.exStyle)) {
    parts.caption = {rest.left, rest.top, rest.right, rest.top + height};
    rest.top += height;
    if (showsIcon(window)) {
      const int size = GetSystemMetrics(SM_CXSMICON);
      // Centred above the caption's last row: a height of 19 and an icon of 16 leave one pixel
      // above it.
      const int top = parts.caption.top + (height - 1 - size) / 2;
      parts.icon = {parts.caption.left + captionGap, top, parts.caption.left + captionGap + size,
                    top + size};
    }
    placeButtons(window, parts);
  }
  if (window.style & WS_MINIMIZE) return parts;  // an empty client area in the corner
  // The menu of a child window is not taken for a menu bar, since in a child that field holds its
  // number.
  if (!(window.style & WS_CHILD) && window.menu && GetMenuItemCount(window.menu) > 0) {
    const int height = menuBarHeight(window.handle, window.menu, rest.right - rest.left);
    parts.menuBar = {rest.left, rest.top, rest.right, rest.top + height};
    rest.top += height;
  }
  if (window.exStyle & WS_EX_CLIENTEDGE)
    InflateRect(&rest, -GetSystemMetrics(SM_CXEDGE), -GetSystemMetrics(SM_CYEDGE));
  const int barWidth = GetSystemMetrics(SM_CXVSCROLL);
  const int barHeight = GetSystemMetrics(SM_CYHSCROLL);
  // A bar that does not fit is left out, though its style is set. With bars of 17, a width of 17
  // still has room for the vertical one, but a height of 17 has none for the horizontal one.
  const bool vertical = (window.style & WS_VSCROLL) && rest.right - rest.left >= barWidth;
  const bool horizontal = (window.style & WS_HSCROLL) && rest.bottom - rest.top > barHeight;
  const bool left = window.exStyle & WS_EX_LEFTSCROLLBAR;
  RECT inner = rest;
  // A bar on the left moves the left edge inwards, otherwise the right edge moves. A width of 200
  // and a bar of 17 leave 17 to 200 or 0 to 183.
  if (vertical) (left ? inner.left : inner.right) += left ? barWidth : -barWidth;
  if (horizontal) inner.bottom -= barHeight;
  if (vertical)
    parts.verticalBar = left ? RECT{rest.left, inner.top, inner.left, inner.bottom}
                             : RECT{inner.right, inner.top, rest.right, inner.bottom};
  if (horizontal) parts.horizontalBar = {inner.left, inner.bottom, inner.right, rest.bottom};
  // The square where the two bars meet belongs to neither, and paintFrame() fills it.
  if (vertical && horizontal)
    parts.corner = {parts.verticalBar.left, inner.bottom, parts.verticalBar.right, rest.bottom};
  parts.client = inner;
  return parts;
}

// Paints everything around the client area; a null region means all of it. Nothing happens if the
// visible part is empty.
void paintFrame(const WindowPointer& window, HRGN region) {
  const HDC context = frameContext(window, region);
  if (!context) return;
  const Window copy = snapshot(window);
  const FrameParts parts = frameParts(copy, copy.window);
  const RECT whole{0, 0, widthOf(copy.window), heightOf(copy.window)};
  // With a caption, drawCaption() paints the borders as well; without one it returns at once.
  if (!hasCaption(copy)) drawBorder(copy, context, whole);
  drawCaption(copy, copy.text, context, parts, pressedCode(copy.handle));
  if (!IsRectEmpty(&parts.menuBar)) drawMenuBar(copy.handle, copy.menu, context, parts.menuBar);
  if ((copy.exStyle & WS_EX_CLIENTEDGE) && !(copy.style & WS_MINIMIZE)) {
    // The sunken edge runs around the client area and its scroll bars together, so their
    // rectangles are joined before the edge is added outside.
    RECT edge = parts.client;
    if (!IsRectEmpty(&parts.verticalBar)) UnionRect(&edge, &edge, &parts.verticalBar);
    if (!IsRectEmpty(&parts.horizontalBar)) UnionRect(&edge, &edge, &parts.horizontalBar);
    InflateRect(&edge, GetSystemMetrics(SM_CXEDGE), GetSystemMetrics(SM_CYEDGE));
    DrawEdge(context, &edge, EDGE_SUNKEN, BF_RECT);
  }
  for (const int bar : {SB_HORZ, SB_VERT}) {
    const RECT& area = bar == SB_VERT ? parts.verticalBar : parts.horizontalBar;
    if (!IsRectEmpty(&area))
      drawScrollBar(context, area, bar == SB_VERT, screenPart(copy).bars[bar],
                    pressedScrollPart(copy.handle, bar), copy.style & WS_DISABLED);
  }
  if (!IsRectEmpty(&parts.corner)) FillRect(context, &parts.corner, GetSysColorBrush(COLOR_3DFACE));
  ReleaseDC(copy.handle, context);
}

// Repaints the caption with the borders, which are drawn as one, but neither menu bar nor scroll
// bars. Changes of title, icon, activity or a pressed button need no more.
void paintCaption(const WindowPointer& window) {
  if (!hasCaption(*window)) return;
  const Window copy = snapshot(window);
  const HDC context = frameContext(window, nullptr);
  if (!context) return;
  drawCaption(copy, copy.text, context, frameParts(copy, copy.window), pressedCode(copy.handle));
  ReleaseDC(copy.handle, context);
}

// Near a corner both directions change.
static LRESULT borderCode(const Window& window, const FrameWidths& border, POINT point) {
  // A window that cannot be sized by its border, or not in its present state, just has a border.
  if (!(window.style & WS_THICKFRAME) || (window.style & (WS_MAXIMIZE | WS_MINIMIZE)))
    return HTBORDER;
  const int width = widthOf(window.window), height = heightOf(window.window);
  const bool atSide = point.x < border.x || point.x >= width - border.x;
  const bool atEnd = point.y < border.y || point.y >= height - border.y;
  // Along an edge the corner reaches further than the border is wide. With a border of 4 and a
  // metric of 18, the point 10, 2 lies within 22 of the left end and gives HTTOPLEFT, while 100, 2
  // gives HTTOP.
  const int reachX = border.x + (atEnd ? GetSystemMetrics(SM_CXSIZE) : 0);
  const int reachY = border.y + (atSide ? GetSystemMetrics(SM_CYSIZE) : 0);
  const int column = point.x < reachX ? 0 : point.x >= width - reachX ? 2 : 1;
  const int row = point.y < reachY ? 0 : point.y >= height - reachY ? 2 : 1;
  constexpr int codes[3][3] = {{HTTOPLEFT, HTTOP, HTTOPRIGHT},
                               {HTLEFT, HTBORDER, HTRIGHT},
                               {HTBOTTOMLEFT, HTBOTTOM, HTBOTTOMRIGHT}};
  return codes[row][column];
}

// Tells which part of the window lies at a place on the screen. The client area is tested first,
// by the rectangle the window really has, because a window may have chosen another one than
// frameParts() would.
LRESULT frameHitTest(const WindowPointer& window, POINT screen) {
  const Window copy = snapshot(window);
  if (!contains(copy.window, screen)) return HTNOWHERE;
  if (contains(copy.client, screen)) return HTCLIENT;
  const POINT point{screen.x - copy.window.left, screen.y - copy.window.top};
  const FrameParts parts = frameParts(copy, copy.window);
  const int width = widthOf(copy.window), height = heightOf(copy.window);
  const int x = parts.border.x, y = parts.border.y;
  if (point.x < x || point.y < y || point.x >= width - x || point.y >= height - y)
    return borderCode(copy, parts.border, point);
  // The first match wins, so the buttons and the icon must stand before the caption that contains
  // them.
  const std::pair<const RECT*, int> places[] = {
      {&parts.closeButton, HTCLOSE},
      {&parts.maximizeButton, HTMAXBUTTON},
      {&parts.minimizeButton, HTMINBUTTON},
      {&parts.helpButton, HTHELP},
      {&parts.icon, HTSYSMENU},
      {&parts.caption, HTCAPTION},
      {&parts.menuBar, HTMENU},
      {&parts.verticalBar, HTVSCROLL},
      {&parts.horizontalBar, HTHSCROLL},
  };
  for (const auto& [area, code] : places)
    if (contains(*area, point)) return code;
  // The corner between the scroll bars serves as a grip if the window can be sized.
  if (contains(parts.corner, point)) return copy.style & WS_THICKFRAME ? HTBOTTOMRIGHT : HTSIZE;
  // A window that makes its client area smaller than usual decides about the rest itself.
  return copy.exStyle & WS_EX_CLIENTEDGE ? HTBORDER : HTNOWHERE;
}

// Sends the system command that belongs to the pressed part. The hit code goes along in the low
// four bits, which are free in the command numbers: SC_VSCROLL with HTVSCROLL is 0xF077.
void pressFrame(const WindowPointer& window, int code, POINT screen) {
  const HWND handle = window->handle;
  const LPARAM place = MAKELPARAM(screen.x, screen.y);
  const auto command = [&](UINT number) { SendMessage(handle, WM_SYSCOMMAND, number, place); };
  switch (code) {
    case HTCAPTION: {
      const HWND root = GetAncestor(handle, GA_ROOT);
      // The window comes to the front before the move begins, as the move runs in a loop of its
      // own.
      if (GetActiveWindow() != root) SetActiveWindow(root);
      command(SC_MOVE | HTCAPTION);
      break;
    }
    case HTSYSMENU:
      command(SC_MOUSEMENU | HTSYSMENU);
      break;
    case HTMENU:
      command(SC_MOUSEMENU | HTMENU);
      break;
    case HTHSCROLL:
      command(SC_HSCROLL | HTHSCROLL);
      break;
    case HTVSCROLL:
      command(SC_VSCROLL | HTVSCROLL);
      break;
    case HTCLOSE:
    case HTMINBUTTON:
    case HTMAXBUTTON:
    case HTHELP: {
      const Window copy = snapshot(window);
      // A button that is off does not go down at all.
      const bool off = code == HTCLOSE       ? isDisabledButton(copy, SC_CLOSE)
                       : code == HTMINBUTTON ? !(copy.style & WS_MINIMIZEBOX)
                       : code == HTMAXBUTTON ? !(copy.style & WS_MAXIMIZEBOX)
                                             : false;
      if (!off) trackButton(window, code);
      break;
    }
    default:
      // The codes of edges and corners stand in the same order as the WMSZ_ values: HTTOP, 12,
      // becomes 12 - 10 + 1 = 3, which is WMSZ_TOP. Any other code is ignored.
      if (code >= HTLEFT && code <= HTBOTTOMRIGHT)
        command(SC_SIZE | static_cast<UINT>(code - HTLEFT + WMSZ_LEFT));
      break;
  }
}

// On the icon it closes the window, on the caption it switches between maximized or minimized and
// normal size. Elsewhere it counts as another press, so fast clicks on a scroll bar are not lost.
// A caption without a maximize box does nothing unless the window is minimized.
void doubleClickFrame(const WindowPointer& window, int code, POINT screen) {
  const Window copy = snapshot(window);
  const LPARAM place = MAKELPARAM(screen.x, screen.y);
  if (code == HTSYSMENU) {
    SendMessage(copy.handle, WM_SYSCOMMAND, SC_CLOSE, place);
  } else if (code == HTCAPTION && (copy.style & (WS_MAXIMIZEBOX | WS_MINIMIZE))) {
    SendMessage(copy.handle, WM_SYSCOMMAND,
                copy.style & (WS_MAXIMIZE | WS_MINIMIZE) ? SC_RESTORE : SC_MAXIMIZE, place);
  } else if (code != HTCAPTION) {
    pressFrame(window, code, screen);
  }
}

static HICON ownIconOf(const Window& window, int size) {
  const HICON* own = screenPart(window).icons;
  const WindowClass& kind = *window.windowClass;
  // The right size goes before the window's own choice of another size: the class icon of the
  // wanted size is taken before the window's icon of the other one.
  const HICON candidates[] = {own[size], size == ICON_SMALL ? kind.smallIcon : kind.icon,
                              own[size == ICON_SMALL ? ICON_BIG : ICON_SMALL],
                              size == ICON_SMALL ? kind.icon : kind.smallIcon};
  for (const HICON icon : candidates)
    if (icon) return icon;
  return {};
}

static HICON programIcon(int size) {
  // Read from the program's file once, at the first call, and kept until the end; a program
  // without icons leaves both empty.
  static const std::array<HICON, 2> icons = [] {
    char path[MAX_PATH] = "";
    HICON large, small;
    GetModuleFileName(nullptr, path, sizeof path);
    ExtractIconEx(path, 0, &large, &small, 1);
    return std::array{small, large};
  }();
  return icons[size == ICON_SMALL ? 0 : 1];
}

// Looks at the window and its class, then at the program's file, and at last takes the system's
// standard icon. The result is shared and must not be destroyed by the caller.
HICON iconOf(const Window& window, int size) {
  if (const HICON own = ownIconOf(window, size)) return own;
  const HICON program = programIcon(size);
  return program ? program : LoadIcon(nullptr, IDI_APPLICATION);
}

}  // namespace platform

// The way back from a client area to its window, with the same widths as frameParts(). With a
// border of 4 and a caption of 23, the area 0, 0, 100, 50 becomes -4, -27, 104, 54. A menu counts
// as one line, even if it would wrap, and scroll bars are not added.
BOOL AdjustWindowRectEx(RECT* area, DWORD style, BOOL menu, DWORD exStyle) {
  const platform::FrameWidths border = platform::borderWidths(style, exStyle);
  InflateRect(area, border.x, border.y);
  area->top -= platform::captionHeight(style, exStyle);
  if (menu) area->top -= GetSystemMetrics(SM_CYMENU);
  if (exStyle & WS_EX_CLIENTEDGE)
    InflateRect(area, GetSystemMetrics(SM_CXEDGE), GetSystemMetrics(SM_CYEDGE));
  return TRUE;
}
