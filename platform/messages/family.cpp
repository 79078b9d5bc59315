// Parents, owners, siblings, and finding windows.
#include "platform/kernel/system.h"
#include "platform/messages/geometry.h"
#include "platform/messages/programs.h"
#include "platform/messages/queue.h"
#include "platform/messages/send.h"
#include "platform/messages/table.h"

using namespace platform;

HWND GetParent(HWND window) {
  const auto facts = factsOf(window);
  if (!facts) return {};
  // A child reports its parent, any other window its owner, so a dialog yields the window it
  // belongs to.
  return facts->style & WS_CHILD ? facts->parent : facts->owner;
}

HWND GetAncestor(HWND window, UINT which) {
  const auto facts = factsOf(window);
  if (!facts || window == desktopWindow) return {};
  // Owners are ignored here: a top-level window answers with the desktop even if it is owned.
  if (which == GA_PARENT) return facts->parent ? facts->parent : desktopWindow;
  // Climbs by recursion until nothing is above. For a button in a dialog owned by a main window,
  // GA_ROOT gives the dialog and GA_ROOTOWNER the main window.
  HWND above = facts->parent;
  if (!above && which == GA_ROOTOWNER) above = facts->owner;
  return above ? GetAncestor(above, which) : window;
}

HWND GetDesktopWindow() { return desktopWindow; }

HWND GetLastActivePopup(HWND window) {
  const auto facts = factsOf(window);
  if (!facts) return {};
  // With no popup, or one that has since gone, the window itself is the answer.
  return IsWindow(facts->lastActivePopup) ? facts->lastActivePopup : window;
}

BOOL IsChild(HWND parent, HWND handle) {
  std::lock_guard guard(windowLock());
  const WindowPointer window = findWindow(handle);
  if (!window) return FALSE;
  // Starts at the parent, so a window is not its own child. The lock keeps the chain of plain
  // pointers steady during the climb.
  for (const Window* above = window->parent.get(); above; above = above->parent.get())
    if (above->handle == parent) return TRUE;
  return FALSE;
}

HWND GetTopWindow(HWND window) { return GetWindow(window ? window : desktopWindow, GW_CHILD); }

namespace {

// The handle `offset` places away in a list, or null.
HWND neighbour(const std::vector<HWND>& order, HWND window, UINT relation) {
  const auto place = std::find(order.begin(), order.end(), window);
  // Past this test the list has at least one entry, so front() and back() below are valid. The
  // front is the topmost window, so the next one lies beneath.
  if (place == order.end()) return {};
  switch (relation) {
    case GW_HWNDFIRST:
      return order.front();
    case GW_HWNDLAST:
      return order.back();
    case GW_HWNDNEXT:
      return place + 1 == order.end() ? HWND() : *(place + 1);
    case GW_HWNDPREV:
      return place == order.begin() ? HWND() : *(place - 1);
    default:
      return {};
  }
}

std::vector<HWND> allTopLevel() {
  std::vector<HWND> handles;
  for (const ListedWindow& window : listWindows()) handles.push_back(window.handle);
  return handles;
}

}  // namespace

// Children and message-only windows are looked up among their siblings in this program, under the
// lock. Everything else falls through to the list of all programs' top-level windows, which is
// read after the lock is released.
HWND GetWindow(HWND handle, UINT relation) {
  if (handle == desktopWindow && relation == GW_CHILD) {
    const auto all = allTopLevel();
    return all.empty() ? HWND() : all.front();
  }
  if (relation == GW_OWNER) {
    const auto facts = factsOf(handle);
    return facts ? facts->owner : HWND();
  }
  {
    std::lock_guard guard(windowLock());
    const WindowPointer window = findWindow(handle);
    if (window && relation == GW_CHILD)
      return window->children.empty() ? HWND() : window->children.front()->handle;
    if (window && (window->parent || window->messageOnly)) {
      std::vector<HWND> order;
      for (const WindowPointer& sibling : siblingsOf(*window)) order.push_back(sibling->handle);
      return neighbour(order, handle, relation);
    }
  }
  return neighbour(allTopLevel(), handle, relation);
}

HWND SetParent(HWND handle, HWND newParent) {
  const WindowPointer window = needWindow(handle);
  if (!window) return {};
  // Null and the desktop both mean no parent, which makes the window top-level.
  const WindowPointer parent =
      newParent && newParent != desktopWindow ? needWindow(newParent) : nullptr;
  // A window placed under itself or one of its descendants would close a circle, and loops that
  // climb the parents, such as the one in IsChild, would never end.
  if ((newParent && newParent != desktopWindow && !parent) || parent == window ||
      (parent && IsChild(handle, newParent)))
    return {};
  HWND before;
  runOnOwner(window, [&] {
    const bool visible = (window->style & WS_VISIBLE) != 0;
    // Hidden for the move and shown again at its end, so it isn't visible half way between two
    // parents.
    if (visible) showWindow(window, SW_HIDE);
    POINT place;
    bool wasTopLevel = false;
    {
      std::lock_guard guard(windowLock());
      before = window->parent ? window->parent->handle : desktopWindow;
      wasTopLevel = !window->parent;
      const POINT origin = parentOrigin(*window);
      // Measured against the old parent before the change: left 130 with origin 100 gives 30, and
      // the same 30 is then used under the new parent.
      place = {window->window.left - origin.x, window->window.top - origin.y};
      // siblingsOf depends on the current parent, so the window must leave the old list before
      // parent is set and join the new one after.
      std::erase(siblingsOf(*window), window);
      window->parent = parent;
      insertIntoOrder(window, HWND_TOP);
    }
    // Only top-level windows are published, so crossing that border in either direction must be
    // announced. Moving from one parent to another needs neither call.
    if (!parent && !wasTopLevel)
      publishWindow(*window, true);
    else if (parent && wasTopLevel)
      withdrawWindow(*window);
    placeWindow(window,
                {{}, {}, place.x, place.y, 0, 0, SWP_NOSIZE | SWP_NOZORDER | SWP_NOACTIVATE});
    if (visible) showWindow(window, SW_SHOWNA);
  });
  // A window that was top-level reports the desktop, which keeps null free to mean failure.
  return before;
}

BOOL BringWindowToTop(HWND window) {
  return SetWindowPos(window, HWND_TOP, 0, 0, 0, 0, SWP_NOSIZE | SWP_NOMOVE);
}

// Walks a copy of the handles, so the callback may create or destroy windows meanwhile. The first
// FALSE from it ends the walk and is passed on.
BOOL EnumWindows(WNDENUMPROC procedure, LPARAM parameter) {
  for (const HWND window : allTopLevel())
    if (!procedure(window, parameter)) return FALSE;
  return TRUE;
}

BOOL EnumChildWindows(HWND parent, WNDENUMPROC procedure, LPARAM parameter) {
  if (!parent || parent == desktopWindow) return EnumWindows(procedure, parameter);
  const WindowPointer window = needWindow(parent);
  if (!window) return FALSE;
  // A callback may destroy windows whose turn is still to come, so each is tested just before its
  // call.
  for (const WindowPointer& child : descendants(window))
    if (!child->destroyed && !procedure(child->handle, parameter)) return FALSE;
  return TRUE;
}

// A thread without windows gives TRUE too; FALSE means only that the callback stopped the walk.
BOOL EnumThreadWindows(DWORD thread, WNDENUMPROC procedure, LPARAM parameter) {
  for (const WindowPointer& window : topLevelWindows())
    if (window->queue->threadId() == thread && !window->destroyed &&
        !procedure(window->handle, parameter))
      return FALSE;
  return TRUE;
}

namespace {

bool matches(LPCSTR className, LPCSTR text, const std::string& ownClass, ATOM atom,
             const std::string& ownText) {
  // A null class name lands here as the number 0 and fits any class, just as a null text fits any
  // title. Other numbers are compared as atoms, and names and titles without case.
  if (IS_INTRESOURCE(className)) {
    if (className && atom != static_cast<ATOM>(reinterpret_cast<std::uintptr_t>(className)))
      return false;
  } else if (lstrcmpi(className, ownClass.c_str()) != 0) {
    return false;
  }
  return !text || lstrcmpi(text, ownText.c_str()) == 0;
}

}  // namespace

HWND FindWindowEx(HWND parent, HWND after, LPCSTR className, LPCSTR text) {
  // The search begins behind `after`. The flag is set only once that window has been tested, so it
  // isn't found itself, and an `after` that isn't in the list yields nothing.
  bool passed = !after;
  if (!parent || parent == desktopWindow) {
    for (const ListedWindow& window : listWindows()) {
      // Windows of other programs have no class record here and are given atom 0, so a search by
      // atom finds only this program's windows.
      const WindowPointer own = findWindow(window.handle);
      if (passed &&
          matches(className, text, window.className, own ? own->windowClass->atom : 0, window.text))
        return window.handle;
      passed = passed || window.handle == after;
    }
    return {};
  }
  std::lock_guard guard(windowLock());
  std::vector<WindowPointer> candidates;
  if (parent == HWND_MESSAGE) {
    candidates = messageOnlyWindows();
  } else if (const WindowPointer window = needWindow(parent)) {
    candidates = window->children;
  }
  for (const WindowPointer& window : candidates) {
    if (passed && matches(className, text, window->windowClass->name, window->windowClass->atom,
                          window->text))
      return window->handle;
    passed = passed || window->handle == after;
  }
  return {};
}

HWND FindWindow(LPCSTR className, LPCSTR text) { return FindWindowEx({}, {}, className, text); }

HWND GetDlgItem(HWND parent, int id) {
  std::lock_guard guard(windowLock());
  const WindowPointer window = needWindow(parent);
  if (!window) return {};
  // Looks at direct children only, and the first in order wins if several share the id.
  for (const WindowPointer& child : window->children)
    if (static_cast<int>(child->id) == id) return child->handle;
  SetLastError(ERROR_CONTROL_ID_NOT_FOUND);
  return {};
}

int GetDlgCtrlID(HWND window) {
  const auto facts = factsOf(window);
  // An id of 0 and an unknown window look the same to the caller.
  return facts ? facts->id : 0;
}

namespace {

// PtInRect leaves out the right and bottom edges: a window from 0 to 100 contains 99 but not 100,
// so neighbours that touch don't both claim a point.
bool contains(const Window& window, POINT point) { return PtInRect(&window.window, point); }

// The innermost visible child at a point; disabled ones are found too, as for a mouse.
WindowPointer deepest(const WindowPointer& window, POINT point) {
  // Children are tried from the top down, and the first hit is final. A child is reached only
  // through parents that contain the point, so parts sticking out of a parent aren't found. The
  // caller must hold the window lock.
  for (const WindowPointer& child : window->children)
    if ((child->style & WS_VISIBLE) && contains(*child, point)) return deepest(child, point);
  return window;
}

}  // namespace

HWND WindowFromPoint(POINT point) {
  {
    std::lock_guard guard(windowLock());
    // This program's windows are tried first, down to their innermost child. Only if none is hit
    // are those of other programs asked about, and there the top-level window is the answer.
    for (const WindowPointer& window : topLevelWindows())
      if ((window->style & WS_VISIBLE) && contains(*window, point))
        return deepest(window, point)->handle;
  }
  for (const ListedWindow& window : listWindows()) {
    if (findWindow(window.handle)) continue;
    const auto facts = factsOf(window.handle);
    if (facts && facts->visible && PtInRect(&facts->window, point)) return window.handle;
  }
  return {};
}

HWND ChildWindowFromPointEx(HWND parent, POINT point, UINT flags) {
  std::lock_guard guard(windowLock());
  const WindowPointer window = needWindow(parent);
  if (!window) return {};
  // The point counts from the parent's client corner, but rectangles are kept in screen
  // coordinates: (5, 5) in a client area at (100, 200) becomes (105, 205).
  const POINT screen{point.x + window->client.left, point.y + window->client.top};
  if (!PtInRect(&window->client, screen)) return {};
  for (const WindowPointer& child : window->children) {
    if ((flags & CWP_SKIPINVISIBLE) && !(child->style & WS_VISIBLE)) continue;
    if ((flags & CWP_SKIPDISABLED) && (child->style & WS_DISABLED)) continue;
    if ((flags & CWP_SKIPTRANSPARENT) && (child->exStyle & WS_EX_TRANSPARENT)) continue;
    // Unlike WindowFromPoint, this stops at direct children. A point inside the client area that
    // meets no child gives the parent, and one outside it gives null.
    if (contains(*child, screen)) return child->handle;
  }
  return parent;
}

HWND ChildWindowFromPoint(HWND parent, POINT point) {
  // CWP_ALL sets none of the skip flags, so hidden, disabled and transparent children are found as
  // well.
  return ChildWindowFromPointEx(parent, point, CWP_ALL);
}
