/*
 * Gives the standard answers to messages that a window's procedure does not handle itself.
 * handleByDefault() sorts them and passes the larger ones to helpers for colours, cursor, icons,
 * keys and system commands. Many answers are messages again: a right click becomes WM_CONTEXTMENU,
 * a lone Alt becomes WM_SYSCOMMAND, and some climb to the parent until one answers. The window
 * lock is held just to read or change a window's fields and is released before anything is painted
 * or sent.
 */
#include "platform/windows/manager/frames/defaults.h"

#include "platform/windows/manager/control_procedure.h"
#include "platform/windows/manager/dialogs/dialogs.h"
#include "platform/windows/manager/frames/frame.h"
#include "platform/windows/manager/frames/scroll_bar.h"
#include "platform/windows/manager/host/screen_views.h"
#include "platform/windows/manager/input/held_keys.h"
#include "platform/windows/manager/input/input.h"
#include "platform/windows/manager/input/input_state.h"
#include "platform/windows/manager/invalid.h"
#include "platform/windows/manager/menus/menu_bar.h"
#include "platform/windows/manager/menus/menus.h"
#include "platform/windows/manager/paint.h"
#include "platform/windows/manager/state.h"
#include "platform/windows/manager/system.h"
#include "platform/windows/painting/icons.h"

namespace platform {

namespace {

// Turns the window's rectangle in area into its client rectangle. frameParts() measures from the
// window's own corner, so the result is moved back: a window at 100, 50 whose client part starts
// at 4, 23 gets 104, 73.
void calculateClient(const WindowPointer& window, RECT& area) {
  FrameParts parts;
  {
    std::lock_guard guard(windowLock());
    parts = frameParts(*window, area);
  }
  const POINT corner{area.left, area.top};
  area = parts.client;
  OffsetRect(&area, corner.x, corner.y);
  // In a window smaller than its frame the right edge may fall left of the left one; the client
  // area is then empty instead of negative.
  area.right = std::max(area.left, area.right);
  area.bottom = std::max(area.top, area.bottom);
}

// The answer 0 says that the ground is not erased, so a window without a class brush has to fill
// it while painting.
LRESULT eraseBackground(const WindowPointer& window, HDC context) {
  const HBRUSH brush = window->windowClass->background;
  if (!brush) return 0;
  RECT area;
  GetClientRect(window->handle, &area);
  FillRect(context, &area, brush);
  return 1;
}

// Sets the context's colours and returns the matching brush for a control whose parent has no wish
// of its own. It is a system brush, so the caller must not delete it.
LRESULT chooseColors(UINT message, HDC context) {
  const bool field = message == WM_CTLCOLOREDIT || message == WM_CTLCOLORLISTBOX;
  const int background = field                             ? COLOR_WINDOW
                         : message == WM_CTLCOLORSCROLLBAR ? COLOR_SCROLLBAR
                                                           : COLOR_3DFACE;
  SetTextColor(context, GetSysColor(COLOR_WINDOWTEXT));
  SetBkColor(context, GetSysColor(background));
  return GetSysColorBrush(background).number();
}

// The cursor for a place; a press on a disabled window points to the dialog that holds it.
LRESULT chooseCursor(const WindowPointer& window, HWND under, int code, UINT message) {
  // The parent may choose the cursor first, and a nonzero answer settles it. Only the window under
  // the mouse asks; a parent that is being asked has another handle than under and does not ask
  // further up.
  if (window->parent && under == window->handle && code != HTERROR) {
    const LRESULT taken = SendMessage(window->parent->handle, WM_SETCURSOR, under.number(),
                                      MAKELPARAM(code, static_cast<int>(message)));
    if (taken) return taken;
  }
  LPCSTR shape = IDC_ARROW;
  switch (code) {
    case HTERROR:
      if (message == WM_LBUTTONDOWN || message == WM_RBUTTONDOWN || message == WM_MBUTTONDOWN) {
        const HWND popup = GetLastActivePopup(window->handle);
        // GetLastActivePopup returns the window itself if it has no popup, and that must not be
        // brought forward.
        if (popup && popup != window->handle && IsWindowEnabled(popup)) {
          SetForegroundWindow(popup);
          FlashWindow(popup, FALSE);
        }
        MessageBeep(0);
      }
      break;
    case HTCLIENT:
      // A parent asked about its child answers 0 here and after the switch, so the child goes on
      // to set its own cursor.
      if (under != window->handle) return 0;
      // Without a class cursor the shape is left to the window itself.
      if (!window->windowClass->cursor) return 0;
      SetCursor(window->windowClass->cursor);
      return 1;
    case HTLEFT:
    case HTRIGHT:
      shape = IDC_SIZEWE;
      break;
    case HTTOP:
    case HTBOTTOM:
      shape = IDC_SIZENS;
      break;
    case HTTOPLEFT:
    case HTBOTTOMRIGHT:
      shape = IDC_SIZENWSE;
      break;
    case HTTOPRIGHT:
    case HTBOTTOMLEFT:
      shape = IDC_SIZENESW;
      break;
    default:
      break;
  }
  if (under != window->handle) return 0;
  SetCursor(LoadCursor(nullptr, shape));
  return 1;
}

LRESULT setIcon(const WindowPointer& window, WPARAM size, HICON icon) {
  // The size is the index into icons, so anything above ICON_BIG must stop here.
  if (size > ICON_BIG) return 0;
  HICON before;
  {
    std::lock_guard guard(windowLock());
    before = std::exchange(screenPart(*window).icons[size], icon);
  }
  // The big icon of a top-level window is also shown by the host. This and the caption come after
  // the lock is released, since paintCaption() takes it itself.
  if (!window->parent && size == ICON_BIG)
    iconView(window->handle, imageOf(iconOf(*window, ICON_BIG), hostIconSize));
  paintCaption(window);
  return before.number();
}

// True: the window redraws by itself again; what it missed is the caller's to invalidate.
void setRedraw(const WindowPointer& window, bool redraw) {
  // Just the style bit changes; nothing is hidden or repainted by it.
  std::lock_guard guard(windowLock());
  window->style = redraw ? window->style | WS_VISIBLE : window->style & ~WS_VISIBLE;
}

// Where the mouse took hold of a frame. Windows that are dragged by their client area send the
// frame's messages themselves, often without a place.
POINT pressPosition() { return pointOf(static_cast<LPARAM>(GetMessagePos())); }

// Runs a system command and returns false for those it does not know, such as SC_CLOSE. The low
// four bits tell how it was started: pressFrame() sends SC_MOVE with HTCAPTION, 0xF012, so the
// detail is 2 and the move starts where the button was pressed. Plain SC_MOVE, 0xF010, has detail
// 0 and starts at the pointer's present place.
bool command(const WindowPointer& window, WPARAM wParam, POINT place) {
  const int detail = static_cast<int>(wParam & 0xF);
  switch (wParam & 0xFFF0) {
    case SC_MOVE:
      moveOrSize(window, false, 0, detail ? pressPosition() : pointerPosition(), detail == 0);
      return true;
    case SC_SIZE:
      moveOrSize(window, true, detail, detail ? pressPosition() : pointerPosition(), detail == 0);
      return true;
    case SC_HSCROLL:
    case SC_VSCROLL:
      trackScrollBar(window->handle, (wParam & 0xFFF0) == SC_VSCROLL ? SB_VERT : SB_HORZ, place);
      return true;
    case SC_MOUSEMENU:
      if (detail == HTMENU)
        trackMenuBar(window->handle, place);
      else
        openSystemMenu(window->handle);
      return true;
    case SC_KEYMENU:
      // For this command place.x holds a character and no coordinate; 0 means that no letter was
      // given.
      openMenuByKey(window->handle, static_cast<char>(place.x));
      return true;
    default:
      return false;
  }
}

// Turns keys that the window left alone into help, context menus and menu commands. The system
// commands go to the root window, which has the menu bar, except for restoring an icon.
bool handleKeys(const WindowPointer& window, UINT message, WPARAM wParam, LPARAM lParam) {
  const HWND handle = window->handle;
  const HWND root = GetAncestor(handle, GA_ROOT);
  switch (message) {
    case WM_KEYDOWN:
      if (wParam == VK_F1) {
        HELPINFO help{sizeof help, HELPINFO_WINDOW,  GetDlgCtrlID(handle), HANDLE(handle.number()),
                      0,           pointerPosition()};
        SendMessage(handle, WM_HELP, 0, reinterpret_cast<LPARAM>(&help));
      }
      return true;
    case WM_SYSKEYDOWN: {
      // Bit 29 of lParam is set while Alt is down. System key messages also come without Alt when
      // no window has the focus, so it has to be tested.
      const bool alt = lParam & (1 << 29);
      if (wParam == VK_F10 && GetKeyState(VK_SHIFT) < 0) {
        // The place -1 says that the menu was asked for by key and not at a point.
        SendMessage(handle, WM_CONTEXTMENU, handle.number(), -1);
        return true;
      }
      if (wParam == VK_MENU || wParam == VK_F10) {
        // Bit 30 is set if the key was already down, so the repeats of a held Alt are left out.
        if (!(lParam & (1 << 30))) changeMenuKey(static_cast<int>(wParam));
        return true;
      }
      // Posted, so the window closes only after this key message has returned.
      if (wParam == VK_F4 && alt) PostMessage(root, WM_SYSCOMMAND, SC_CLOSE, 0);
      return true;
    }
    case WM_KEYUP:
    case WM_SYSKEYUP:
      if (wParam == VK_APPS)
        SendMessage(handle, WM_CONTEXTMENU, handle.number(), -1);
      else if (changeMenuKey(0) == static_cast<int>(wParam))
        SendMessage(root, WM_SYSCOMMAND, SC_KEYMENU, 0);  // alone: it opens the menu bar
      return true;
    case WM_SYSCHAR:
      if (wParam == VK_RETURN && IsIconic(handle))
        PostMessage(handle, WM_SYSCOMMAND, SC_RESTORE, 0);
      else if ((lParam & (1 << 29)) && wParam != VK_TAB && wParam != VK_ESCAPE)
        SendMessage(root, WM_SYSCOMMAND, SC_KEYMENU, static_cast<LPARAM>(wParam));
      return true;
    default:
      return false;
  }
}

void tellParent(const WindowPointer& window, UINT message, WPARAM wParam, LPARAM lParam) {
  if (window->parent) SendMessage(window->parent->handle, message, wParam, lParam);
}

// BeginPaint validates the invalid area. Without it WM_PAINT would come again without end.
void paintNothing(HWND window) {
  PAINTSTRUCT paint;
  BeginPaint(window, &paint);
  EndPaint(window, &paint);
}

}  // namespace

// Returns true if the message is dealt with, its answer then in result; false leaves it to the
// caller. The result starts as 0, so a case that only acts needs no answer of its own.
bool handleByDefault(const WindowPointer& window, UINT message, WPARAM wParam, LPARAM lParam,
                     LRESULT& result) {
  const HWND handle = window->handle;
  result = 0;
  switch (message) {
    case WM_NCCALCSIZE:
      // With wParam set, lParam points to NCCALCSIZE_PARAMS, which begins with the same rectangle,
      // so both forms can be read alike.
      calculateClient(window, *reinterpret_cast<RECT*>(lParam));
      return true;
    case WM_NCPAINT:
      // The value 1 stands for the whole frame; anything larger is a region handle.
      paintFrame(window, wParam > 1 ? HRGN(wParam) : HRGN());
      return true;
    case WM_NCACTIVATE: {
      bool waits;
      {
        std::lock_guard guard(windowLock());
        // Set even if nothing is painted now, because every later drawing of the frame takes its
        // colours from it.
        screenPart(*window).activeCaption = wParam != 0;
        waits = isFrameInvalid(*window);
      }
      // A window that has just appeared paints all of its frame anyway; one that paints its frame
      // itself asks for nothing with -1.
      result = 1;
      if (waits || lParam == -1) return true;
      // A sizing border changes its colour too, and paintCaption() does nothing for a window
      // without a caption.
      if (window->style & WS_THICKFRAME)
        paintFrame(window, nullptr);
      else
        paintCaption(window);
      return true;
    }
    case WM_NCHITTEST:
      result = frameHitTest(window, pointOf(lParam));
      return true;
    case WM_NCLBUTTONDOWN:
      pressFrame(window, static_cast<int>(wParam), pointOf(lParam));
      return true;
    case WM_NCLBUTTONDBLCLK:
      doubleClickFrame(window, static_cast<int>(wParam), pointOf(lParam));
      return true;
    case WM_NCRBUTTONUP:
      if (wParam == HTCAPTION || wParam == HTSYSMENU) {
        openSystemMenuAt(handle, pointOf(lParam));
      } else if (wParam != HTVSCROLL && wParam != HTHSCROLL) {
        SendMessage(handle, WM_CONTEXTMENU, handle.number(), lParam);
      }
      return true;
    case WM_RBUTTONDBLCLK:  // a menu opens at the second press, too
      result = SendMessage(handle, WM_RBUTTONDOWN, wParam, lParam);
      return true;
    case WM_RBUTTONUP: {
      POINT point = pointOf(lParam);
      // WM_RBUTTONUP counts from the client area, WM_CONTEXTMENU from the screen.
      ClientToScreen(handle, &point);
      SendMessage(handle, WM_CONTEXTMENU, handle.number(), MAKELPARAM(point.x, point.y));
      return true;
    }
    case WM_CONTEXTMENU:  // each parent hears which of its own children was clicked
      tellParent(window, message, handle.number(), lParam);
      return true;
    case WM_HELP:
    case WM_MOUSEWHEEL:
      tellParent(window, message, wParam, lParam);
      return true;
    case WM_PARENTNOTIFY:
      if (!(window->exStyle & WS_EX_NOPARENTNOTIFY)) tellParent(window, message, wParam, lParam);
      return true;
    case WM_SYSCOMMAND:
      // SC_KEYMENU brings a character in lParam, which must not be split into two coordinates.
      return command(
          window, wParam,
          (wParam & 0xFFF0) == SC_KEYMENU ? POINT{static_cast<LONG>(lParam), 0} : pointOf(lParam));
    case WM_PAINT:
      paintNothing(handle);
      return true;
    case WM_ERASEBKGND:
    case WM_ICONERASEBKGND:
      result = eraseBackground(window, HDC(wParam));
      return true;
    case WM_CTLCOLORMSGBOX:
    case WM_CTLCOLOREDIT:
    case WM_CTLCOLORLISTBOX:
    case WM_CTLCOLORBTN:
    case WM_CTLCOLORDLG:
    case WM_CTLCOLORSCROLLBAR:
    case WM_CTLCOLORSTATIC:
      result = chooseColors(message, HDC(wParam));
      return true;
    case WM_SETCURSOR:
      // The hit code is a signed 16-bit number: 0xFFFE has to become -2 to be recognised as
      // HTERROR.
      result =
          chooseCursor(window, HWND(wParam), static_cast<SHORT>(LOWORD(static_cast<DWORD>(lParam))),
                       HIWORD(static_cast<DWORD>(lParam)));
      return true;
    case WM_MOUSEACTIVATE:
      // Each parent may decide first, and its nonzero answer is final; a window without a parent
      // answers MA_ACTIVATE.
      if (window->parent) {
        result = SendMessage(window->parent->handle, message, wParam, lParam);
        if (result) return true;
      }
      result = MA_ACTIVATE;
      return true;
    case WM_ACTIVATE:
      // A nonzero high word means that the window is minimized, and then it gets no focus.
      if (LOWORD(wParam) != WA_INACTIVE && !HIWORD(wParam)) SetFocus(handle);
      return true;
    case WM_SETREDRAW:
      setRedraw(window, wParam != 0);
      return true;
    case WM_SETICON:
      result = setIcon(window, wParam, HICON(lParam));
      return true;
    case WM_GETICON:
      if (wParam <= ICON_BIG) {
        std::lock_guard guard(windowLock());
        result = screenPart(*window).icons[wParam].number();
      }
      return true;
    case WM_QUERYDRAGICON:
      result = iconOf(*window, ICON_BIG).number();
      return true;
    case WM_CANCELMODE:
      EndMenu();
      releaseCaptureOf(handle);
      return true;
    case WM_KEYDOWN:
    case WM_KEYUP:
    case WM_SYSKEYDOWN:
    case WM_SYSKEYUP:
    case WM_SYSCHAR:
      return handleKeys(window, message, wParam, lParam);
    case WM_VKEYTOITEM:
    case WM_CHARTOITEM:
      // Tells the list box to do with the key what it usually does.
      result = -1;
      return true;
    default:
      return handleForegroundMessage(handle, message) ||
             handleHeldKey(handle, message, wParam, lParam);
  }
}

}  // namespace platform
