// SetWindowPos and what follows from it.
#include "platform/messages/geometry.h"
#include "platform/messages/programs.h"
#include "platform/messages/queue.h"
#include "platform/messages/send.h"
#include "platform/messages/table.h"

namespace platform {
namespace {

// With all three set, a call changes neither size, place nor order. settle and applyOrder add
// these flags as they find out, and placeWindow compares against the full set.
constexpr UINT nothingMoved = SWP_NOSIZE | SWP_NOMOVE | SWP_NOZORDER;

LRESULT send(const WindowPointer& window, UINT message, WPARAM wParam, LPARAM lParam) {
  return callWindow(window, {window->handle, message, wParam, lParam}).value;
}

bool isTopmost(const WindowPointer& window) { return (window->exStyle & WS_EX_TOPMOST) != 0; }

// Everything inside a window moves with its client area. With windowLock() held.
void moveContents(const Window& window, POINT by) {
  // Rectangles of children are kept in screen coordinates, so each level below has to be shifted
  // by the same amount. The early return spares the walk through the tree when the client area
  // stayed where it was.
  if (by.x == 0 && by.y == 0) return;
  for (const WindowPointer& child : window.children) {
    child->window = shifted(child->window, by);
    child->client = shifted(child->client, by);
    child->normal = shifted(child->normal, by);
    moveContents(*child, by);
  }
}

// Owned windows stay above their owner.
void raiseOwned(const WindowPointer& owner) {
  // The front of the list is the top. Windows of the owner that lie behind it are collected first
  // and moved afterwards, since moving them would invalidate the search; their order among
  // themselves is kept. With P and Q owned by M, A M P Q becomes A P Q M.
  std::vector<WindowPointer>& all = siblingsOf(*owner);
  std::vector<WindowPointer> below;
  for (auto place = std::find(all.begin(), all.end(), owner); place != all.end(); ++place)
    if (isOwnedBy(**place, owner)) below.push_back(*place);
  for (const WindowPointer& window : below) std::erase(all, window);
  all.insert(std::find(all.begin(), all.end(), owner), below.begin(), below.end());
}

// Screen rectangles from before the change, kept because the window's own are overwritten before
// the window system is told, and the new outer rectangle.
struct Change {
  RECT oldWindow{};
  RECT oldClient{};
  RECT newWindow{};
};

// What the caller left open stays as it is. With windowLock() held.
void fillIn(const Window& window, WINDOWPOS& position) {
  const POINT origin = parentOrigin(window);
  const RECT& old = window.window;
  if (position.flags & SWP_NOMOVE) {
    position.x = old.left - origin.x;
    position.y = old.top - origin.y;
  }
  if (position.flags & SWP_NOSIZE) {
    position.cx = old.right - old.left;
    position.cy = old.bottom - old.top;
  }
}

// Fills in what the caller left open and drops what changes nothing.
Change settle(const WindowPointer& window, WINDOWPOS& position) {
  std::lock_guard guard(windowLock());
  const POINT origin = parentOrigin(*window);
  Change change{window->window, window->client, window->window};
  const RECT& old = window->window;
  // Filled in a second time, because a handler of WM_WINDOWPOSCHANGING may have changed the flags
  // or the window itself.
  fillIn(*window, position);
  position.cx = std::max(position.cx, 0);
  position.cy = std::max(position.cy, 0);
  const int left = position.x + origin.x;
  const int top = position.y + origin.y;
  // In screen coordinates. With the parent's client area at (100, 50), place (10, 20) and size 30
  // by 40 give {110, 70, 140, 110}.
  change.newWindow = {left, top, left + position.cx, top + position.cy};

  if (position.cx == old.right - old.left && position.cy == old.bottom - old.top)
    position.flags |= SWP_NOSIZE;
  if (left == old.left && top == old.top) position.flags |= SWP_NOMOVE;
  const bool visible = (window->style & WS_VISIBLE) != 0;
  // Showing a visible window or hiding a hidden one must not count as a change later on.
  if (visible) position.flags &= ~SWP_SHOWWINDOW;
  if (!visible) position.flags &= ~SWP_HIDEWINDOW;
  return change;
}

void applyOrder(const WindowPointer& window, WINDOWPOS& position) {
  if (position.flags & SWP_NOZORDER) return;
  std::lock_guard guard(windowLock());
  const std::vector<WindowPointer> before = siblingsOf(*window);
  const bool wasTopmost = isTopmost(window);
  const bool withFamily = !window->parent && !(position.flags & SWP_NOOWNERZORDER);
  // Bringing an owned window to the top takes its whole family along. If D belongs to M, the order
  // X D M first becomes M X D, then D M X, so X no longer lies between them.
  if (withFamily && window->owner && position.hwndInsertAfter == HWND_TOP) {
    WindowPointer root = window->owner;
    while (root->owner) root = root->owner;
    insertIntoOrder(root, HWND_TOP);
    raiseOwned(root);
  }
  insertIntoOrder(window, position.hwndInsertAfter);
  if (withFamily) raiseOwned(window);
  // The topmost style can change while the place in the list stays the same, so both are compared
  // before the call counts as no change of order.
  if (siblingsOf(*window) == before && isTopmost(window) == wasTopmost)
    position.flags |= SWP_NOZORDER;
}

// The new rectangles, and in `flags` whether the client area changed.
void applyPlace(const WindowPointer& window, WINDOWPOS& position, const Change& change) {
  const bool resized = !(position.flags & SWP_NOSIZE) || (position.flags & SWP_FRAMECHANGED);
  const POINT by{change.newWindow.left - change.oldWindow.left,
                 change.newWindow.top - change.oldWindow.top};
  // Asked before windowLock() is taken, as a handler of the window runs here. A plain move needs
  // no question: the client area moves along with the window.
  const RECT client = resized ? askClientArea(window, change.newWindow, change.oldWindow,
                                              change.oldClient, &position)
                              : shifted(change.oldClient, by);
  std::lock_guard guard(windowLock());
  // Measured from the client area as it is now, not from the old one in `change`: a handler that
  // placed the window again has already moved the contents by that part.
  const POINT moved{client.left - window->client.left, client.top - window->client.top};
  window->window = change.newWindow;
  window->client = client;
  // Left alone while the window is minimised or maximised, so the place to restore to survives.
  if (!(window->style & (WS_MINIMIZE | WS_MAXIMIZE))) window->normal = change.newWindow;
  moveContents(*window, moved);
  const RECT& old = change.oldClient;
  if (client.right - client.left == old.right - old.left &&
      client.bottom - client.top == old.bottom - old.top)
    position.flags |= SWP_NOCLIENTSIZE;
  if (client.left == old.left && client.top == old.top) position.flags |= SWP_NOCLIENTMOVE;
  if (position.flags & SWP_SHOWWINDOW) window->style |= WS_VISIBLE;
  if (position.flags & SWP_HIDEWINDOW) window->style &= ~WS_VISIBLE;
}

}  // namespace

RECT shifted(const RECT& area, POINT by) {
  return {area.left + by.x, area.top + by.y, area.right + by.x, area.bottom + by.y};
}

bool isOwnedBy(const Window& window, const WindowPointer& owner) {
  // Starts with the window's direct owner and climbs, so a window doesn't count as owned by
  // itself. Parents play no part.
  for (const Window* each = &window; each; each = each->owner.get())
    if (each->owner == owner) return true;
  return false;
}

POINT parentOrigin(const Window& window) {
  if (!window.parent) return {0, 0};
  return {window.parent->client.left, window.parent->client.top};
}

LPARAM packSize(const RECT& area) {
  return MAKELPARAM(area.right - area.left, area.bottom - area.top);
}

// Where the window is while neither minimised nor maximised.
static RECT placeOf(const WindowPointer& window) {
  std::lock_guard guard(windowLock());
  return window->normal;
}

// A thick frame is enough by itself; without one, only windows that are neither popup nor child
// have limits.
bool hasLimits(DWORD style) { return (style & WS_THICKFRAME) || !(style & (WS_POPUP | WS_CHILD)); }

MINMAXINFO askLimits(const WindowPointer& window) {
  // These values hold when there is no window system: an area of 1024 by 768 and no frame.
  RECT area{0, 0, 1024, 768};
  RECT frame{};
  SIZE smallest{112, 27};
  if (WindowSystem* const system = windowSystem()) {
    const RECT place = placeOf(window);
    area = system->workArea(
        {place.left + (place.right - place.left) / 2, place.top + (place.bottom - place.top) / 2});
    frame = system->frameWidths(window);
    smallest = system->smallestWindow();
  }
  {
    std::lock_guard guard(windowLock());
    // A child is limited by its parent's client area, moved to (0, 0) because the limits of a
    // child are in parent coordinates.
    if (window->parent)
      area = shifted(window->parent->client,
                     {-window->parent->client.left, -window->parent->client.top});
    // Only a caption needs room; a bare frame may be as thin as a bar at the screen's edge.
    if (!(window->style & WS_CAPTION))
      smallest = {frame.left + frame.right, frame.top + frame.bottom};
  }
  // The frame is added on each side so that it hangs over the edge when maximised. An area of 1920
  // by 1040 with frames of 4 gives 1928 by 1048 at (-4, -4).
  const POINT largest{area.right - area.left + frame.left + frame.right,
                      area.bottom - area.top + frame.top + frame.bottom};
  MINMAXINFO limits{{0, 0},
                    largest,
                    {area.left - frame.left, area.top - frame.top},
                    {smallest.cx, smallest.cy},
                    largest};
  send(window, WM_GETMINMAXINFO, 0, reinterpret_cast<LPARAM>(&limits));
  return limits;
}

RECT askClientArea(const WindowPointer& window, const RECT& area, const RECT& oldWindow,
                   const RECT& oldClient, WINDOWPOS* position) {
  POINT origin;
  {
    std::lock_guard guard(windowLock());
    origin = parentOrigin(*window);
  }
  const POINT back{-origin.x, -origin.y};
  // Handlers see parent coordinates: the new window, the old window, the old client area. The
  // first rectangle is also where the answer comes back. As it lies at the very start of the
  // structure, the same pointer serves as a plain RECT when wParam is 0.
  NCCALCSIZE_PARAMS data{{shifted(area, back), shifted(oldWindow, back), shifted(oldClient, back)},
                         position};
  send(window, WM_NCCALCSIZE, position != nullptr, reinterpret_cast<LPARAM>(&data));
  RECT client = shifted(data.rgrc[0], origin);
  // An answer with its edges crossed becomes an empty area, so widths and heights are never
  // negative.
  client.right = std::max(client.right, client.left);
  client.bottom = std::max(client.bottom, client.top);
  return client;
}

void insertIntoOrder(const WindowPointer& window, HWND after) {
  std::vector<WindowPointer>& order = siblingsOf(*window);
  const bool topLevel = !window->parent;
  const WindowPointer sibling = findWindow(after);
  // A window can't be placed after itself; leaving here keeps it in the list where it is.
  if (sibling == window) return;
  std::erase(order, window);
  if (topLevel) {
    // Following a topmost sibling doesn't make a window topmost, it only stays so; following an
    // ordinary one takes the style away. HWND_TOP leaves the style as it is.
    if (after == HWND_TOPMOST || (sibling && isTopmost(sibling) && isTopmost(window)))
      window->exStyle |= WS_EX_TOPMOST;
    else if (after == HWND_NOTOPMOST || after == HWND_BOTTOM || (sibling && !isTopmost(sibling)))
      window->exStyle &= ~WS_EX_TOPMOST;
  }
  // The first place that the window may have: topmost windows are above all others.
  const auto first = topLevel && !isTopmost(window)
                         ? std::find_if_not(order.begin(), order.end(), isTopmost)
                         : order.begin();
  auto place = first;
  if (after == HWND_BOTTOM) {
    place = order.end();
  } else if (sibling) {
    const auto found = std::find(order.begin(), order.end(), sibling);
    // An ordinary window can't get in among topmost ones. With T1 and T2 topmost, putting B after
    // T1 in T1 T2 A B gives T1 T2 B A.
    if (found != order.end()) place = std::max(first, found + 1);
  }
  order.insert(place, window);
}

// Handlers may change the position first; only then is it settled and applied to order and place,
// and the window is told last. Each step narrows the flags for the next, so the sequence matters.
// False means that a handler destroyed the window on the way.
bool placeWindow(const WindowPointer& window, WINDOWPOS position) {
  position.hwnd = window->handle;
  {
    // Done before the first message, so that its handler finds real numbers even where the caller
    // gave SWP_NOMOVE or SWP_NOSIZE.
    std::lock_guard guard(windowLock());
    fillIn(*window, position);
  }
  if (!(position.flags & SWP_NOSENDCHANGING))
    send(window, WM_WINDOWPOSCHANGING, 0, reinterpret_cast<LPARAM>(&position));
  if (window->destroyed) return false;

  const Change change = settle(window, position);
  applyOrder(window, position);
  applyPlace(window, position, change);
  if (window->destroyed) return false;

  const bool changed = (position.flags & nothingMoved) != nothingMoved ||
                       (position.flags & (SWP_SHOWWINDOW | SWP_HIDEWINDOW | SWP_FRAMECHANGED)) != 0;
  // A call that changes nothing but may still activate goes on to the window system.
  if (!changed && (position.flags & SWP_NOACTIVATE)) return true;
  if (!window->parent && !(position.flags & SWP_NOZORDER)) publishOrder(*window);
  if (windowSystem())
    windowSystem()->positionChanged(window, change.oldWindow, change.oldClient, position.flags);
  if (window->parent && !(position.flags & (SWP_NOACTIVATE | SWP_HIDEWINDOW)))
    send(window, WM_CHILDACTIVATE, 0, 0);
  // Asked again, since WM_CHILDACTIVATE or the window system may have led to the window's end.
  if (changed && !window->destroyed)
    send(window, WM_WINDOWPOSCHANGED, 0, reinterpret_cast<LPARAM>(&position));
  return true;
}

}  // namespace platform

using namespace platform;

BOOL SetWindowPos(HWND handle, HWND after, int x, int y, int width, int height, UINT flags) {
  const WindowPointer window = findWindow(handle);
  if (!window)
    return commandWindow(handle, {WindowCommand::place, after, x, y, width, height, flags})
        .value_or(FALSE);
  const WINDOWPOS position{handle, after, x, y, width, height, flags};
  // The queued call may run after this function has returned, so it takes copies, and the answer
  // only says whether it was queued. The call through runOnOwner refers to local variables and so
  // has to finish first.
  if (flags & SWP_ASYNCWINDOWPOS && !isOwnThread(window))
    return window->queue->run([window, position] { placeWindow(window, position); });
  bool done = false;
  runOnOwner(window, [&] { done = placeWindow(window, position); });
  return done;
}

BOOL MoveWindow(HWND window, int x, int y, int width, int height, BOOL repaint) {
  return SetWindowPos(window, {}, x, y, width, height,
                      SWP_NOZORDER | SWP_NOACTIVATE | (repaint ? 0 : SWP_NOREDRAW));
}

namespace {

std::mutex listsLock;
auto& lists = *new std::map<DWORD, std::vector<WINDOWPOS>>;
DWORD lastList = 0;

}  // namespace

HDWP BeginDeferWindowPos(int) {
  std::lock_guard guard(listsLock);
  // Numbers start at 1, which leaves 0 for the null handle that reports failure.
  lists[++lastList];
  return HDWP(lastList);
}

HDWP DeferWindowPos(HDWP list, HWND window, HWND after, int x, int y, int width, int height,
                    UINT flags) {
  const bool exists = IsWindow(window);
  std::lock_guard guard(listsLock);
  const auto found = lists.find(list.number());
  if (found == lists.end() || !exists) {
    SetLastError(exists ? ERROR_INVALID_DWP_HANDLE : ERROR_INVALID_WINDOW_HANDLE);
    // One bad window drops the whole list, so a later EndDeferWindowPos with the old handle fails
    // and moves nothing.
    if (found != lists.end()) lists.erase(found);
    return {};
  }
  found->second.push_back({window, after, x, y, width, height, flags});
  return list;
}

BOOL EndDeferWindowPos(HDWP list) {
  std::vector<WINDOWPOS> positions;
  {
    std::lock_guard guard(listsLock);
    const auto found = lists.find(list.number());
    if (found == lists.end()) {
      SetLastError(ERROR_INVALID_DWP_HANDLE);
      return FALSE;
    }
    // Taken out of the table before anything moves, because SetWindowPos runs handlers that may
    // start lists of their own and would need listsLock.
    positions = std::move(found->second);
    lists.erase(found);
  }
  BOOL done = TRUE;
  // Applied one after the other in the order given. A failure doesn't stop the rest but turns the
  // answer to FALSE.
  for (const WINDOWPOS& each : positions)
    done &=
        SetWindowPos(each.hwnd, each.hwndInsertAfter, each.x, each.y, each.cx, each.cy, each.flags);
  return done;
}
