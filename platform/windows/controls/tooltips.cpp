// The class "tooltips_class32".
#include "platform/windows/controls/tooltips.h"

#include <optional>

#include "platform/kernel/modules/resources.h"
#include "platform/windows/controls/common_control.h"
#include "platform/windows/controls/front_procedure.h"
#include "platform/windows/manager/menus/menu_session.h"

namespace platform {

namespace {

// The timers for showing and hiding are stopped by passTime() when they fire; the one for leaving
// goes on until the mouse is off the tool.
constexpr UINT_PTR showTimer = 1;
constexpr UINT_PTR hideTimer = 2;
constexpr UINT_PTR leaveTimer = 3;  // looks whether the mouse has left the tool
constexpr UINT leaveInterval = 100;
// Distance from the pointer down to the tip, taken off again when the tip goes above.
constexpr int cursorHeight = 20;

// A window whose mouse messages go to tips by themselves (TTF_SUBCLASS).
struct Watched {
  std::vector<HWND> tips;
};
using WatchedWindows = FrontProcedures<Watched>;

// Hands mouse messages to the tips first and then lets the window's usual procedure work as
// before. A window with no such procedure on record gets the default one.
LRESULT CALLBACK watchedProcedure(HWND window, UINT message, WPARAM wParam, LPARAM lParam) {
  const auto watched = WatchedWindows::instance().at(window, message);
  if (!watched.usual) return DefWindowProc(window, message, wParam, lParam);
  if (message >= WM_MOUSEFIRST && message <= WM_MOUSELAST) {
    MSG event{window, message, wParam, lParam, 0, {}};
    // A tip may have been destroyed while it was still listed.
    for (const HWND tips : watched.data.tips)
      if (IsWindow(tips)) SendMessage(tips, TTM_RELAYEVENT, 0, reinterpret_cast<LPARAM>(&event));
  }
  return CallWindowProc(watched.usual, window, message, wParam, lParam);
}

void watch(HWND window, HWND tips) {
  WatchedWindows::instance().put(window, watchedProcedure, [=](Watched& watched) {
    // Erasing first keeps a tip from being listed twice, and so from getting a message twice, when
    // several of its tools share a window.
    std::erase(watched.tips, tips);
    watched.tips.push_back(tips);
  });
}

void stopWatching(HWND window, HWND tips) {
  WatchedWindows::instance().change(window,
                                    [=](Watched& watched) { std::erase(watched.tips, tips); });
}

// The window and the number together identify a tool. asks means that the text isn't known here
// and textOf() has to get it from the owner.
struct Tool {
  TOOLINFO info{};
  std::string text;
  bool asks = false;
  bool is(const TOOLINFO& other) const { return info.hwnd == other.hwnd && info.uId == other.uId; }
  // With TTF_IDISHWND the number is itself the handle of the window that is the tool.
  HWND watchedWindow() const { return info.uFlags & TTF_IDISHWND ? HWND(info.uId) : info.hwnd; }
};

// A mouse move reaches relay(), which finds the tool, remembers it in current_ and starts the
// timers. passTime() then shows the tip if the mouse is still there, or clears it away once the
// mouse has left. Tracked tips skip this path: they come and go with TTM_TRACKACTIVATE. Notices to
// the owner can change the tools or destroy the window, so copies of TOOLINFO are kept across them
// and looked up again.
class Tooltips : public CommonControl {
 public:
  using CommonControl::CommonControl;
  LRESULT handle(UINT message, WPARAM wParam, LPARAM lParam);

 private:
  LRESULT tipMessage(UINT message, WPARAM wParam, LPARAM lParam);
  Tool* find(const TOOLINFO* info);
  Tool* toolAt(HWND window, POINT point);
  void takeText(Tool& tool, const TOOLINFO& info);
  bool add(const TOOLINFO& info);
  void remove(const TOOLINFO& info);
  void give(const Tool& tool, TOOLINFO& info) const;
  std::string textOf(const Tool& tool);
  void relay(const MSG& event);
  bool isMouseOver(const TOOLINFO& info);
  void passTime(UINT_PTR timer);
  void show(TOOLINFO tool);
  void hide();
  void setDelay(WPARAM which, int time);
  bool mayShow(const Tool& tool) const;
  SIZE sizeFor(const std::string& text) const;
  void paint(HDC context) override;
  UINT textFormat() const;

  // Pointers from find() and toolAt() point into this and last until a tool is added or removed.
  std::vector<Tool> tools_;
  std::optional<TOOLINFO> current_;  // under the mouse
  // A copy rather than a pointer, so it stays readable after the tools have changed.
  std::optional<TOOLINFO> shown_;
  // Set while a program places the tip itself. Mouse moves, clicks and the leave timer then don't
  // hide it.
  std::optional<TOOLINFO> tracked_;
  std::string text_;
  POINT trackedAt_{};
  bool active_ = true;
  // These three are in milliseconds and stand in the ratio that setDelay() makes from one value:
  // 500, a fifth of it, ten times it.
  UINT initial_ = 500;
  UINT reshow_ = 100;
  UINT autopop_ = 5000;
  // Below zero the text stays on one line; otherwise it is broken at this width.
  int widest_ = -1;
  RECT margin_{};
  COLORREF ground_ = CLR_DEFAULT;
  COLORREF textColor_ = CLR_DEFAULT;
};

Tool* Tooltips::find(const TOOLINFO* info) {
  if (!info) return nullptr;
  const auto found =
      std::find_if(tools_.begin(), tools_.end(), [&](const Tool& tool) { return tool.is(*info); });
  return found == tools_.end() ? nullptr : &*found;
}

// The first tool that fits wins, in the order of adding. Tracked tools don't answer to the mouse.
// A tool that is a window covers its children too, while a rectangle counts only in its own
// window, in client coordinates.
Tool* Tooltips::toolAt(HWND window, POINT point) {
  for (Tool& tool : tools_) {
    if (tool.info.uFlags & TTF_TRACK) continue;
    if (tool.info.uFlags & TTF_IDISHWND) {
      const HWND own(tool.info.uId);
      if (window == own || IsChild(own, window)) return &tool;
    } else if (tool.info.hwnd == window && PtInRect(&tool.info.rect, point)) {
      return &tool;
    }
  }
  return nullptr;
}

void Tooltips::takeText(Tool& tool, const TOOLINFO& info) {
  // The callback value and resource numbers aren't addresses, so both are sorted out before the
  // pointer is read as a string.
  tool.asks = info.lpszText == LPSTR_TEXTCALLBACK;
  tool.text.clear();
  if (tool.asks || !info.lpszText) return;
  if (IS_INTRESOURCE(info.lpszText)) {
    char buffer[512]{};
    LoadString(info.hinst, LOWORD(reinterpret_cast<std::uintptr_t>(info.lpszText)), buffer,
               sizeof buffer);
    tool.text = buffer;
  } else {
    tool.text = info.lpszText;
  }
}

bool Tooltips::add(const TOOLINFO& info) {
  // A tool with the same window and number is replaced, not doubled.
  remove(info);
  Tool tool;
  tool.info = info;
  takeText(tool, info);
  tools_.push_back(tool);
  if (info.uFlags & TTF_SUBCLASS) watch(tool.watchedWindow(), window_);
  return true;
}

void Tooltips::remove(const TOOLINFO& info) {
  Tool* const tool = find(&info);
  if (!tool) return;
  // Takes the tip off the screen while its tool is still known.
  if (shown_ && tool->is(*shown_)) hide();
  // Read before the erase, after which the pointer is no longer valid.
  const HWND window = tool->watchedWindow();
  const bool watches = tool->info.uFlags & TTF_SUBCLASS;
  std::erase_if(tools_, [&](const Tool& each) { return each.is(info); });
  // Tools may share a window, which has to stay watched until the last of them with TTF_SUBCLASS
  // is gone.
  const bool others = std::any_of(tools_.begin(), tools_.end(), [&](const Tool& each) {
    return (each.info.uFlags & TTF_SUBCLASS) && each.watchedWindow() == window;
  });
  if (watches && !others) stopWatching(window, window_);
}

void Tooltips::give(const Tool& tool, TOOLINFO& info) const {
  // The buffer and the size belong to the caller and survive the overwriting of the structure. At
  // most 80 characters are offered for the text.
  const LPSTR buffer = info.lpszText;
  const UINT size = info.cbSize;
  info = tool.info;
  info.cbSize = size;
  info.lpszText = tool.asks ? LPSTR_TEXTCALLBACK : buffer;
  if (!tool.asks && buffer && buffer != LPSTR_TEXTCALLBACK) copyText(tool.text, buffer, 80);
}

std::string Tooltips::textOf(const Tool& tool) {
  if (!tool.asks) return tool.text;
  // The owner may add or remove tools while it answers, which would leave the reference to the
  // tool dangling. From here on the copy is used.
  const TOOLINFO info = tool.info;
  NMTTDISPINFO ask{};
  ask.hdr = {window_, info.uId, TTN_NEEDTEXT};
  // The owner may fill this buffer, point to a string of its own or give a resource number; the
  // code below takes all three.
  ask.lpszText = ask.szText;
  ask.uFlags = info.uFlags;
  ask.lParam = info.lParam;
  SendMessage(info.hwnd, WM_NOTIFY, info.uId, reinterpret_cast<LPARAM>(&ask));
  if (!alive()) return {};
  std::string text;
  if (ask.lpszText && IS_INTRESOURCE(ask.lpszText)) {
    char buffer[512]{};
    LoadString(ask.hinst, LOWORD(reinterpret_cast<std::uintptr_t>(ask.lpszText)), buffer,
               sizeof buffer);
    text = buffer;
  } else {
    text = textFrom(ask.lpszText);
  }
  // With TTF_DI_SETITEM the answer is kept and the owner isn't asked again. The tool is searched
  // anew because it may have moved or gone.
  if (Tool* const kept = find(&info); kept && (ask.uFlags & TTF_DI_SETITEM)) {
    kept->text = text;
    kept->asks = false;
  }
  return text;
}

// A combo box holds the mouse while its list is open.
static bool isListOpen() {
  char kind[16] = "";
  GetClassName(GetCapture(), kind, sizeof kind);
  return kind == std::string_view("ComboLBox");
}

// Without TTS_ALWAYSTIP only the active window explains itself. Open menus and lists aren't
// covered.
bool Tooltips::mayShow(const Tool& tool) const {
  if (!active_ || MenuSession::current() || isListOpen()) return false;
  if (has(TTS_ALWAYSTIP)) return true;
  const HWND active = GetActiveWindow();
  // Compares the outermost owners, so a dialog and the window that owns it count as one.
  return active && GetAncestor(tool.info.hwnd, GA_ROOTOWNER) == GetAncestor(active, GA_ROOTOWNER);
}

void Tooltips::relay(const MSG& event) {
  switch (event.message) {
    case WM_LBUTTONDOWN:
    case WM_RBUTTONDOWN:
    case WM_MBUTTONDOWN:
      // current_ stays set after a click. Further moves over the same tool therefore return early
      // below, and its tip doesn't come back until the mouse has left.
      KillTimer(window_, showTimer);
      if (!tracked_) hide();
      return;
    case WM_MOUSEMOVE:
      break;
    default:
      return;
  }
  if (event.wParam & (MK_LBUTTON | MK_RBUTTON | MK_MBUTTON)) return;
  const Tool* const tool = toolAt(event.hwnd, pointOf(event.lParam));
  // The delay runs from entering the tool; moving about inside doesn't start it again.
  if (tool && current_ && tool->is(*current_)) return;
  // Going straight from one explained tool to the next needs only the short delay, at first 100
  // instead of 500 milliseconds.
  const bool wasShown = shown_ && !tracked_;
  if (wasShown) hide();
  KillTimer(window_, showTimer);
  current_.reset();
  if (!tool) return;
  current_ = tool->info;
  SetTimer(window_, showTimer, wasShown ? reshow_ : initial_, nullptr);
  // Moves outside the watched windows aren't reported here, so leaving has to be noticed by
  // looking.
  SetTimer(window_, leaveTimer, leaveInterval, nullptr);
}

// Asks for the real place of the pointer, as the last relayed event may be old.
bool Tooltips::isMouseOver(const TOOLINFO& info) {
  POINT point;
  GetCursorPos(&point);
  const HWND below = WindowFromPoint(point);
  // What waits for a dialog explains nothing.
  if (!IsWindowEnabled(GetAncestor(below, GA_ROOT))) return false;
  // toolAt() expects client coordinates of the window it is given.
  ScreenToClient(below, &point);
  const Tool* const tool = below ? toolAt(below, point) : nullptr;
  return tool && tool->is(info);
}

void Tooltips::passTime(UINT_PTR timer) {
  // A timer repeats until it is killed, but showing and hiding should happen once.
  if (timer != leaveTimer) KillTimer(window_, timer);
  if (timer == hideTimer) return hide();
  if (current_ && isMouseOver(*current_)) {
    const Tool* const tool = find(&*current_);
    // Passes a copy, because show() asks for the text and that can change the tools.
    if (timer == showTimer && tool && mayShow(*tool)) show(TOOLINFO(tool->info));
    return;
  }
  // The mouse is elsewhere: forgetting the tool lets the next move onto it begin afresh.
  KillTimer(window_, leaveTimer);
  current_.reset();
  if (!tracked_) hide();
}

// Shared by sizeFor() and paint(), so that the text breaks in the drawing just as it was measured.
UINT Tooltips::textFormat() const {
  return DT_LEFT | DT_EXPANDTABS | (has(TTS_NOPREFIX) ? DT_NOPREFIX : 0u) |
         (widest_ < 0 ? DT_SINGLELINE : DT_WORDBREAK);
}

SIZE Tooltips::sizeFor(const std::string& text) const {
  const Measure measure(font());
  RECT area{0, 0, widest_ < 0 ? 0 : widest_, 0};
  // DT_CALCRECT draws nothing and fits the rectangle to the text. The 6 and 4 added below are
  // twice the insets of 3 and 2 in paint(): a text of 50 by 13 without margins needs 56 by 17.
  DrawText(measure, text.data(), static_cast<int>(text.size()), &area, textFormat() | DT_CALCRECT);
  return {widthOf(area) + 6 + margin_.left + margin_.right,
          heightOf(area) + 4 + margin_.top + margin_.bottom};
}

// Gets the text, finds a place on the monitor, tells the owner and only then makes the window
// visible. Called again for a tip already shown, it updates text, size and place.
void Tooltips::show(TOOLINFO info) {
  const Tool* const tool = find(&info);
  if (!tool) return;
  const bool tracks = info.uFlags & TTF_TRACK;
  const std::string text = textOf(*tool);
  // Getting the text may have run the owner's code, so window and tool are both checked before
  // going on.
  if (!alive() || !find(&info)) return;
  if (text.empty()) {
    hide();
    current_.reset();  // the next move may bring a text
    return;
  }
  text_ = text;
  shown_ = info;
  const SIZE size = sizeFor(text);
  POINT place = trackedAt_;
  if (!tracks) {
    GetCursorPos(&place);
    // If the tip doesn't fit below, this is taken off again. With the pointer at 1000, a height of
    // 17 and the work area ending at 1030, the top becomes 1020 - 20 - 17 - 2 = 981.
    place.y += cursorHeight;
  }
  if (info.uFlags & TTF_CENTERTIP) {
    RECT around = info.rect;
    // Both branches end in screen coordinates, which the placing below needs.
    if (info.uFlags & TTF_IDISHWND)
      GetWindowRect(HWND(info.uId), &around);
    else
      MapWindowPoints(info.hwnd, nullptr, &around);
    // A tool from 100 to 200 and a tip 60 wide give x = 120, with 20 pixels free on either side.
    place = {(around.left + around.right - size.cx) / 2, around.bottom + 1};
  }
  const HMONITOR monitor = MonitorFromPoint(place, MONITOR_DEFAULTTONEAREST);
  MONITORINFO screen{};
  screen.cbSize = sizeof screen;
  GetMonitorInfo(monitor, &screen);
  // The left edge has the last word, so a tip wider than the screen shows its beginning. With the
  // right edge at 1920 and a width of 200, x = 1800 becomes 1720.
  place.x = std::max(screen.rcWork.left, std::min<LONG>(place.x, screen.rcWork.right - size.cx));
  // Above the pointer where there is no room below.
  if (place.y + size.cy > screen.rcWork.bottom)
    place.y =
        std::max<LONG>(screen.rcWork.top, place.y - (tracks ? 0 : cursorHeight) - size.cy - 2);
  // Placed while still hidden if it is new. The owner may move it during TTN_SHOW, and the second
  // call keeps that place because of SWP_NOMOVE and SWP_NOSIZE.
  SetWindowPos(window_, HWND_TOPMOST, place.x, place.y, size.cx, size.cy, SWP_NOACTIVATE);
  NMHDR told{window_, info.uId, TTN_SHOW};
  SendMessage(info.hwnd, WM_NOTIFY, info.uId, reinterpret_cast<LPARAM>(&told));
  if (!alive()) return;
  SetWindowPos(window_, HWND_TOPMOST, 0, 0, 0, 0,
               SWP_NOMOVE | SWP_NOSIZE | SWP_NOACTIVATE | SWP_SHOWWINDOW);
  invalidate();
  // A tracked tip has no time limit; the program ends it.
  if (!tracks) SetTimer(window_, hideTimer, autopop_, nullptr);
}

void Tooltips::hide() {
  KillTimer(window_, hideTimer);
  if (!shown_) return;
  const TOOLINFO info = *shown_;
  // Cleared before the owner is told, so that a hide() from within its answer finds nothing to do.
  shown_.reset();
  ShowWindow(window_, SW_HIDE);
  NMHDR told{window_, info.uId, TTN_POP};
  SendMessage(info.hwnd, WM_NOTIFY, info.uId, reinterpret_cast<LPARAM>(&told));
}

void Tooltips::paint(HDC context) {
  RECT area = clientArea();
  fillRect(context, area, ground_ == CLR_DEFAULT ? GetSysColor(COLOR_INFOBK) : ground_);
  FrameRect(context, &area, GetSysColorBrush(COLOR_WINDOWFRAME));
  // The same insets and margins that sizeFor() added.
  area = {area.left + 3 + margin_.left, area.top + 2 + margin_.top, area.right - 3 - margin_.right,
          area.bottom - 2 - margin_.bottom};
  const HGDIOBJ old = SelectObject(context, font());
  SetBkMode(context, TRANSPARENT);
  SetTextColor(context, textColor_ == CLR_DEFAULT ? GetSysColor(COLOR_INFOTEXT) : textColor_);
  DrawText(context, text_.data(), static_cast<int>(text_.size()), &area, textFormat() | DT_NOCLIP);
  SelectObject(context, old);
}

// Below zero: as it was at first.
void Tooltips::setDelay(WPARAM which, int time) {
  // One value can set all three delays: 400 gives 400, 80 and 4000. A negative time starts from
  // the double click time, even for a single delay, while a given one is taken as it is.
  const bool all = which == TTDT_AUTOMATIC, derived = all || time < 0;
  const UINT given = time < 0 ? GetDoubleClickTime() : static_cast<UINT>(time);
  if (all || which == TTDT_INITIAL) initial_ = given;
  if (all || which == TTDT_RESHOW) reshow_ = derived ? given / 5 : given;
  if (all || which == TTDT_AUTOPOP) autopop_ = derived ? given * 10 : given;
}

LRESULT Tooltips::tipMessage(UINT message, WPARAM wParam, LPARAM lParam) {
  auto* const info = reinterpret_cast<TOOLINFO*>(lParam);
  switch (message) {
    case TTM_ACTIVATE:
      active_ = wParam != 0;
      if (!active_) hide();
      return 0;
    case TTM_SETDELAYTIME:
      // The low word is read with its sign, so that -1 arrives as a negative time.
      setDelay(wParam, static_cast<SHORT>(LOWORD(static_cast<DWORD>(lParam))));
      return 0;
    case TTM_GETDELAYTIME:
      return wParam == TTDT_RESHOW ? reshow_ : wParam == TTDT_AUTOPOP ? autopop_ : initial_;
    case TTM_ADDTOOL:
      return info && add(*info);
    case TTM_DELTOOL:
      if (info) remove(*info);
      return 0;
    case TTM_NEWTOOLRECT:
      if (Tool* const tool = find(info)) tool->info.rect = info->rect;
      return 0;
    case TTM_RELAYEVENT:
      if (lParam) relay(*reinterpret_cast<const MSG*>(lParam));
      return 0;
    case TTM_GETTOOLINFO:
      if (const Tool* const tool = find(info)) {
        give(*tool, *info);
        return TRUE;
      }
      return FALSE;
    case TTM_SETTOOLINFO:
      if (Tool* const tool = find(info)) {
        tool->info = *info;
        takeText(*tool, *info);
      }
      return 0;
    case TTM_HITTEST: {
      auto& test = *reinterpret_cast<TTHITTESTINFO*>(lParam);
      const Tool* const tool = toolAt(test.hwnd, test.pt);
      if (tool) give(*tool, test.ti);
      return tool != nullptr;
    }
    case TTM_GETTEXT:
      if (const Tool* const tool = find(info)) copyText(textOf(*tool), info->lpszText, 80);
      return 0;
    case TTM_UPDATETIPTEXT:
      if (Tool* const tool = find(info)) {
        takeText(*tool, *info);
        // Shows the tip again because the new text may need another size.
        if (shown_ && tool->is(*shown_)) show(tool->info);
      }
      return 0;
    case TTM_GETTOOLCOUNT:
      return static_cast<LRESULT>(tools_.size());
    case TTM_ENUMTOOLS:
      if (wParam >= tools_.size()) return FALSE;
      give(tools_[wParam], *info);
      return TRUE;
    case TTM_GETCURRENTTOOL: {
      const Tool* const tool = shown_ ? find(&*shown_) : nullptr;
      if (tool && info) give(*tool, *info);
      return tool != nullptr;
    }
    case TTM_WINDOWFROMPOINT:
      return WindowFromPoint(*reinterpret_cast<const POINT*>(lParam)).number();
    case TTM_TRACKACTIVATE:
      if (!wParam) {
        tracked_.reset();
        hide();
      } else if (const Tool* const tool = find(info)) {
        // Set before showing, so that the mouse can't hide the tip from the start.
        tracked_ = tool->info;
        show(tool->info);
      }
      return 0;
    case TTM_TRACKPOSITION:
      trackedAt_ = pointOf(lParam);
      // show() reads trackedAt_, so calling it again moves the visible tip.
      if (tracked_ && shown_) show(TOOLINFO(*tracked_));
      return 0;
    case TTM_SETTIPBKCOLOR:
      ground_ = static_cast<COLORREF>(wParam);
      invalidate();
      return 0;
    case TTM_SETTIPTEXTCOLOR:
      textColor_ = static_cast<COLORREF>(wParam);
      invalidate();
      return 0;
    case TTM_GETTIPBKCOLOR:
      return ground_ == CLR_DEFAULT ? GetSysColor(COLOR_INFOBK) : ground_;
    case TTM_GETTIPTEXTCOLOR:
      return textColor_ == CLR_DEFAULT ? GetSysColor(COLOR_INFOTEXT) : textColor_;
    case TTM_SETMAXTIPWIDTH:
      // Answers with the former width; a negative one brings back the single line.
      return std::exchange(widest_, static_cast<int>(lParam));
    case TTM_GETMAXTIPWIDTH:
      return widest_;
    case TTM_SETMARGIN:
      margin_ = *reinterpret_cast<const RECT*>(lParam);
      return 0;
    case TTM_GETMARGIN:
      *reinterpret_cast<RECT*>(lParam) = margin_;
      return 0;
    case TTM_POP:
      hide();
      return 0;
    case TTM_UPDATE:
      if (shown_) show(TOOLINFO(*shown_));
      return 0;
    default:
      return answerUsual(message, wParam, lParam);
  }
}

LRESULT Tooltips::handle(UINT message, WPARAM wParam, LPARAM lParam) {
  switch (message) {
    case WM_NCCREATE:
      // A small window without a frame, whatever its creator asks for.
      SetWindowLong(window_, GWL_STYLE,
                    static_cast<LONG>((style() & 0xFFFF & ~(WS_MINIMIZEBOX | WS_MAXIMIZEBOX)) |
                                      WS_POPUP | WS_CLIPSIBLINGS));
      SetWindowLong(window_, GWL_EXSTYLE,
                    static_cast<LONG>(WS_EX_TOOLWINDOW | WS_EX_TOPMOST | WS_EX_NOACTIVATE));
      return DefWindowProc(window_, message, wParam, lParam);
    // Removing the tools one by one also stops the watching of their windows. The copy is needed
    // because remove() erases the very element it would refer to.
    case WM_DESTROY:
      while (!tools_.empty()) remove(TOOLINFO(tools_.back().info));
      return 0;
    case WM_NCHITTEST:
      // Lets the mouse through, so a tip that covers its tool doesn't take the mouse away from it.
      return HTTRANSPARENT;
    case WM_MOUSEACTIVATE:
      return MA_NOACTIVATE;
    case WM_TIMER:
      passTime(wParam);
      return 0;
    default:
      return tipMessage(message, wParam, lParam);
  }
  return answerUsual(message, wParam, lParam);
}

}  // namespace

void registerTooltips() { registerControl<Tooltips>(TOOLTIPS_CLASS, CS_DBLCLKS | CS_SAVEBITS); }

}  // namespace platform
