/*
 * Shows a page in a window and passes on what the person does there. Messages come to `handle`,
 * which turns them into calls on the Page and sends these through the owner's PageClient. Pictures
 * go the other way: `painted` marks an area as changed, and WM_PAINT draws the current picture
 * under its lock. A key waits in waitingKey_ for the character it types. owner_ ties the window to
 * its page until WM_DESTROY clears it; without an owner, input goes to DefWindowProc.
 */
#include "platform/html/control/page_window.h"

#include "platform/html/control/text.h"
#include "platform/kernel/system.h"
#include "platform/windows/controls/common_control_types.h"
#include "platform/windows/controls/tooltips.h"
#include "platform/windows/manager/control_procedure.h"
#include "platform/windows/manager/dialogs/dialogs.h"
#include "platform/windows/manager/host/screen.h"
#include "platform/windows/manager/input/input.h"
#include "platform/windows/manager/input/keyboard.h"
#include "platform/windows/manager/input/writing.h"
#include "platform/windows/manager/state.h"
#include "platform/windows/painting/gdi.h"
#include "platform/windows/painting/surface.h"

namespace platform::html {

namespace {

// The highest bit tells that the key is down, which makes the SHORT negative. The state is that at
// the message being handled, not that of this instant.
bool isHeld(int key) { return GetKeyState(key) < 0; }

Qt::KeyboardModifiers modifiers() {
  Qt::KeyboardModifiers held;
  held.setFlag(Qt::ShiftModifier, isHeld(VK_SHIFT));
  held.setFlag(Qt::ControlModifier, isHeld(VK_CONTROL));
  held.setFlag(Qt::AltModifier, isHeld(VK_MENU));
  return held;
}

Qt::MouseButtons buttonsIn(WPARAM keys) {
  Qt::MouseButtons held;
  held.setFlag(Qt::LeftButton, keys & MK_LBUTTON);
  held.setFlag(Qt::RightButton, keys & MK_RBUTTON);
  held.setFlag(Qt::MiddleButton, keys & MK_MBUTTON);
  return held;
}

struct MouseMessage {
  UINT message;
  PageMouse::Kind kind;
  Qt::MouseButton button;
};
// `mouse` relies on finding an entry, so a message added to its cases in `handle` needs one here
// too.
constexpr MouseMessage mouseMessages[] = {
    {WM_MOUSEMOVE, PageMouse::Kind::move, Qt::NoButton},
    {WM_LBUTTONDOWN, PageMouse::Kind::press, Qt::LeftButton},
    {WM_LBUTTONUP, PageMouse::Kind::release, Qt::LeftButton},
    {WM_LBUTTONDBLCLK, PageMouse::Kind::doubleClick, Qt::LeftButton},
    {WM_RBUTTONDOWN, PageMouse::Kind::press, Qt::RightButton},
    {WM_RBUTTONUP, PageMouse::Kind::release, Qt::RightButton},
    {WM_RBUTTONDBLCLK, PageMouse::Kind::doubleClick, Qt::RightButton},
    {WM_MBUTTONDOWN, PageMouse::Kind::press, Qt::MiddleButton},
    {WM_MBUTTONUP, PageMouse::Kind::release, Qt::MiddleButton},
    {WM_MOUSELEAVE, PageMouse::Kind::leave, Qt::NoButton},
    {WM_MOUSEWHEEL, PageMouse::Kind::wheel, Qt::NoButton},
};

// In the dots of a scaled screen, so that the page stays sharp.
void paintDots(HDC context, const PagePicture& picture, const QRect& area) {
  const QImage dots = picture.image.copy(picture.inDots(area));
  const auto inSize = [&](const QSize& size) {
    return dots.scaled(size, Qt::IgnoreAspectRatio, Qt::SmoothTransformation);
  };
  // The bitmap gets the area twice, in the window's own pixels and in the dots of the screen,
  // which are dotsPerPixel() times as many each way.
  const HBITMAP bitmap = createBitmap(inSize(area.size()), inSize(area.size() * dotsPerPixel()));
  const HDC source = CreateCompatibleDC(context);
  const HGDIOBJ before = SelectObject(source, bitmap);
  BitBlt(context, area.x(), area.y(), area.width(), area.height(), source, 0, 0, SRCCOPY);
  // A bitmap cannot be deleted while a context holds it, so the earlier one is put back first.
  SelectObject(source, before);
  DeleteDC(source);
  DeleteObject(bitmap);
}

}  // namespace

LPCSTR pageWindowClass() {
  static constexpr char name[] = "QuorvantaPage";
  static std::once_flag registered;
  std::call_once(registered, [] { registerControl<PageWindow>(name); });
  return name;
}

std::shared_ptr<PageWindow> PageWindow::of(HWND window) {
  return ControlTable<PageWindow>::instance().find(window);
}

void PageWindow::setOwner(std::shared_ptr<PageWindowOwner> owner) { owner_ = std::move(owner); }

void PageWindow::painted(HWND window, PageClient& page, const QRect& area) {
  // A hidden window tells the page to stop showing itself; the next WM_PAINT tells it to show
  // again.
  if (!IsWindowVisible(window)) {
    page.tellIfOpen([](Page& hidden) { hidden.show(false); });
    return;
  }
  // QRect's right and bottom lie inside the area, those of a RECT just outside: left 10 and width
  // 5 give 14 there and 15 here.
  const RECT changed{area.left(), area.top(), area.right() + 1, area.bottom() + 1};
  InvalidateRect(window, &changed, FALSE);
}

PageSelection PageWindow::presumed(HWND window, const PageSelection& told) {
  constexpr DWORD longestDelay = 1000;  // milliseconds
  const auto page = of(window);
  const DWORD last = page ? page->lastKey_.load() : 0;
  // What the page told may be older than a key just sent, so for a second after a key the presumed
  // answer stands in. With a key at 5000 that holds at 5600 and no longer at 6000. Zero means no
  // key yet. The unsigned subtraction stays right when the tick count wraps.
  return last && GetTickCount() - last < longestDelay ? PageSelection{true, true} : told;
}

void PageWindow::setPointer(int systemCursor) {
  pointer_ = systemCursor;
  POINT place;
  GetCursorPos(&place);
  // WM_SETCURSOR comes when the mouse moves, so a resting pointer is changed here at once, unless
  // some window has captured the mouse.
  if (WindowFromPoint(place) == window_ && !GetCapture())
    SetCursor(LoadCursor(nullptr, MAKEINTRESOURCE(pointer_)));
}

void PageWindow::setTip(const QString& text) {
  // Kept in a member, because the tool structure points into it.
  tipText_ = textOf(text);
  TOOLINFO tool{};
  tool.cbSize = sizeof tool;
  tool.uFlags = TTF_IDISHWND | TTF_SUBCLASS;
  tool.hwnd = window_;
  tool.uId = window_.number();
  tool.lpszText = tipText_.data();
  if (!tip_) {
    // The tip window is made with the first text that is not empty. Later texts, empty ones too,
    // replace the old one.
    if (tipText_.empty()) return;
    tip_ = CreateWindowEx(0, TOOLTIPS_CLASS, "", WS_POPUP | TTS_ALWAYSTIP, 0, 0, 0, 0, window_,
                          HMENU(), HINSTANCE(), nullptr);
    SendMessage(tip_, TTM_ADDTOOL, 0, reinterpret_cast<LPARAM>(&tool));
    return;
  }
  SendMessage(tip_, TTM_POP, 0, 0);
  SendMessage(tip_, TTM_UPDATETIPTEXT, 0, reinterpret_cast<LPARAM>(&tool));
}

void PageWindow::paint(HDC context, const RECT& area) {
  const auto picture = owner_ ? owner_->page().picture() : nullptr;
  RECT client;
  GetClientRect(window_, &client);
  // Held until the end of the painting, paintDots included, so that the picture does not change
  // while its dots are read.
  const std::unique_lock guard =
      picture ? std::unique_lock(picture->lock) : std::unique_lock<std::mutex>();
  // A window that has just grown shows the page's new parts a moment later.
  if (!picture || !picture->image.rect().contains(picture->inDots(toQRect(client))))
    FillRect(context, &area, HBRUSH(GetStockObject(WHITE_BRUSH)));
  if (!picture || picture->image.isNull()) return;
  if (picture->scale != 1) return paintDots(context, *picture, toQRect(area) & toQRect(client));
  const QImage& image = picture->image;
  // Describes the image as 32 bits for each dot, so the picture must come in such a format. Its
  // rows then need no padding.
  BITMAPINFO form{};
  form.bmiHeader.biSize = sizeof form.bmiHeader;
  form.bmiHeader.biWidth = image.width();
  form.bmiHeader.biHeight = -image.height();  // the top row first
  form.bmiHeader.biPlanes = 1;
  form.bmiHeader.biBitCount = 32;
  SetDIBitsToDevice(context, 0, 0, static_cast<DWORD>(image.width()),
                    static_cast<DWORD>(image.height()), 0, 0, 0, static_cast<UINT>(image.height()),
                    image.constBits(), &form, DIB_RGB_COLORS);
}

void PageWindow::mouse(UINT message, WPARAM wParam, LPARAM lParam) {
  const auto* const known = std::find_if(std::begin(mouseMessages), std::end(mouseMessages),
                                         [=](const auto& each) { return each.message == message; });
  PageMouse event;
  event.kind = known->kind;
  event.button = known->button;
  event.modifiers = modifiers();
  POINT place = pointOf(lParam), screen = place;
  // The wheel gives its place in screen coordinates and the other messages in those of the window,
  // so each is converted the opposite way. The turn is signed: a high word of 0xFF88 is -120, one
  // notch back.
  if (message == WM_MOUSEWHEEL) {
    event.wheel = static_cast<SHORT>(HIWORD(static_cast<DWORD>(wParam)));
    event.held = buttonsIn(LOWORD(static_cast<DWORD>(wParam)));
    ScreenToClient(window_, &place);
  } else {
    event.held = buttonsIn(wParam);
    ClientToScreen(window_, &screen);
  }
  event.place = {place.x, place.y};
  event.screen = {screen.x, screen.y};
  if (event.kind == PageMouse::Kind::press || event.kind == PageMouse::Kind::doubleClick) {
    if (owner_->isWritten()) noteTurningToText();
    if (GetFocus() != window_) SetFocus(window_);
    // With the mouse captured, a release outside the window still arrives. The capture ends when
    // no button is held any more, so letting go of one of two keeps it.
    SetCapture(window_);
  } else if (event.kind == PageMouse::Kind::release && !event.held && GetCapture() == window_) {
    ReleaseCapture();
  }
  // Windows sends one WM_MOUSELEAVE for each request. isTracking_ keeps each move from asking
  // anew, and the leave clears it so that the next move asks again.
  if (event.kind == PageMouse::Kind::move && !std::exchange(isTracking_, true)) {
    TRACKMOUSEEVENT track{sizeof track, TME_LEAVE, window_, 0};
    TrackMouseEvent(&track);
  }
  if (event.kind == PageMouse::Kind::leave) isTracking_ = false;
  owner_->page().tellIfOpen([event](Page& page) { page.mouse(event); });
}

// The page wants a key and what it types in one; they come as two messages.
void PageWindow::key(UINT message, WPARAM wParam, LPARAM lParam) {
  // A key still waiting got no character. It goes first, which keeps the order and leaves room for
  // one.
  sendWaitingKey();
  const auto virtualKey = static_cast<int>(wParam & 0xFF);
  PageKey event;
  event.down = message == WM_KEYDOWN || message == WM_SYSKEYDOWN;
  // Bit 30 says that the key was down before this message.
  event.repeated = event.down && (lParam & (1 << 30));
  event.key = hostKeyOf(virtualKey);
  event.modifiers = modifiers();
  BYTE states[256];
  GetKeyboardState(states);
  waitingKey_ = event;
  // Only a plain press that types something waits: "a" is sent when WM_CHAR brings its letter, F1
  // goes at once without text, and so do releases.
  if (message != WM_KEYDOWN || !characterOf(virtualKey, states)) sendWaitingKey();
}

void PageWindow::sendWaitingKey(const QString& text) {
  if (!waitingKey_) return;
  waitingKey_->text = text;
  // Read by `presumed`.
  lastKey_ = GetTickCount();
  owner_->page().tellIfOpen([key = *waitingKey_](Page& page) { page.key(key); });
  waitingKey_.reset();
}

void PageWindow::character(WPARAM wParam) {
  // typed_ takes single bytes and returns nothing while a character is incomplete.
  const QString text = textOf(typed_.add(static_cast<char>(wParam)));
  if (text.isEmpty()) return;
  if (waitingKey_) return sendWaitingKey(text);
  // Without a key: put together by the host from several, or sent by the program.
  if (static_cast<BYTE>(wParam) >= ' ')
    owner_->page().tellIfOpen([text](Page& page) { page.type(text); });
}

LRESULT PageWindow::handle(UINT message, WPARAM wParam, LPARAM lParam) {
  const std::shared_ptr<PageWindowOwner> owner = owner_;  // may go with what it is told
  switch (message) {
    case WM_ERASEBKGND:
      // Claims the background as erased, which avoids a flash; `paint` fills white where the
      // picture does not reach.
      return TRUE;
    case WM_PAINT:
      if (owner) owner->page().tellIfOpen([](Page& page) { page.show(true); });
      [[fallthrough]];
    case WM_PRINTCLIENT:
      return drawControl(window_, message, wParam,
                         [this](HDC context, const RECT& area) { paint(context, area); });
    case WM_GETDLGCODE:
      // Inside a dialog, Tab, Enter and the arrows would otherwise move the focus instead of
      // reaching the page.
      return DLGC_WANTALLKEYS | DLGC_WANTARROWS | DLGC_WANTTAB | DLGC_WANTCHARS;
    case WM_SETCURSOR:
      if (LOWORD(static_cast<DWORD>(lParam)) != HTCLIENT) break;
      SetCursor(LoadCursor(nullptr, MAKEINTRESOURCE(pointer_)));
      return TRUE;
    case WM_DESTROY:
      if (tip_) DestroyWindow(tip_);
      // Cleared before windowGone, so that messages arriving during that call find no owner. The
      // local copy keeps the owner alive.
      owner_ = nullptr;
      if (owner) owner->windowGone();
      break;
    default:
      break;
  }
  if (!owner) return DefWindowProc(window_, message, wParam, lParam);
  switch (message) {
    case WM_SIZE: {
      const QSize size(LOWORD(static_cast<DWORD>(lParam)), HIWORD(static_cast<DWORD>(lParam)));
      owner->page().tellIfOpen([size](Page& page) { page.resize(size); });
      break;
    }
    case WM_SETFOCUS:
      // Done here for the first focus only; later presses of the mouse do it in `mouse`.
      if (!std::exchange(isKnown_, true) && owner->isWritten()) noteTurningToText();
      setTypingPlace(window_, owner->page().typingTeller());
      owner->page().tellIfOpen([](Page& page) { page.focus(true); });
      break;
    case WM_KILLFOCUS:
      setTypingPlace(window_, nullptr);
      owner->page().tellIfOpen([](Page& page) { page.focus(false); });
      break;
    case WM_MOUSEMOVE:
    case WM_LBUTTONDOWN:
    case WM_LBUTTONUP:
    case WM_LBUTTONDBLCLK:
    case WM_RBUTTONDOWN:
    case WM_RBUTTONUP:
    case WM_RBUTTONDBLCLK:
    case WM_MBUTTONDOWN:
    case WM_MBUTTONUP:
    case WM_MOUSELEAVE:
    case WM_MOUSEWHEEL:
      mouse(message, wParam, lParam);
      return 0;
    case WM_KEYDOWN:
    case WM_SYSKEYDOWN: {
      const MSG pressed{window_, message, wParam, lParam, 0, {}};
      // The owner may claim a press before the page sees it.
      if (owner->takesKey(pressed)) return 0;
      key(message, wParam, lParam);
      // WM_SYSKEYDOWN goes on to DefWindowProc as well, which handles Alt+F4 and the menu keys.
      if (message == WM_KEYDOWN) return 0;
      break;
    }
    case WM_KEYUP:
      key(message, wParam, lParam);
      return 0;
    case WM_CHAR:
      character(wParam);
      return 0;
    case WM_CUT:
    case WM_COPY:
    case WM_PASTE: {
      const auto command = message == WM_CUT    ? PageCommand::cut
                           : message == WM_COPY ? PageCommand::copy
                                                : PageCommand::paste;
      owner->page().tellIfOpen([command](Page& page) { page.command(command); });
      return 0;
    }
    case WM_COMMAND:
      if (owner->takesCommand(LOWORD(static_cast<DWORD>(wParam)))) return 0;
      break;
    default:
      break;
  }
  return DefWindowProc(window_, message, wParam, lParam);
}

}  // namespace platform::html
