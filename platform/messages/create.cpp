// How windows come and go.
#include "platform/kernel/processes/threads.h"
#include "platform/messages/classes.h"
#include "platform/messages/geometry.h"
#include "platform/messages/programs.h"
#include "platform/messages/queue.h"
#include "platform/messages/send.h"
#include "platform/messages/table.h"

using namespace platform;

namespace {

// The styles that a window gets beside those asked for.
void completeStyles(CREATESTRUCT& create) {
  // Must run before choosePlace and before the style is copied into the window, as both read the
  // result.
  auto style = static_cast<DWORD>(create.style);
  if (!(style & WS_CHILD)) {
    style |= WS_CLIPSIBLINGS;
    if (!(style & WS_POPUP)) style |= WS_CAPTION;
  }
  // WS_CAPTION contains WS_DLGFRAME, so a plain overlapped window with style 0 counts as framed
  // here, thanks to the caption added above.
  const bool framed =
      (create.dwExStyle & WS_EX_DLGMODALFRAME) ||
      (!(create.dwExStyle & WS_EX_STATICEDGE) && (style & (WS_DLGFRAME | WS_THICKFRAME)));
  // The edge is derived, not taken from the caller: a popup without a frame loses it even if it
  // was asked for.
  create.dwExStyle =
      framed ? create.dwExStyle | WS_EX_WINDOWEDGE : create.dwExStyle & ~WS_EX_WINDOWEDGE;
  create.style = static_cast<LONG>(style);
}

// Windows that leave their place to the system step down the screen.
void choosePlace(CREATESTRUCT& create) {
  // Only x and cx are looked at. When one of them is the default, y or cy is replaced along with
  // it, whatever the caller gave.
  if (create.x != CW_USEDEFAULT && create.cx != CW_USEDEFAULT) return;
  const bool overlapped = !(static_cast<DWORD>(create.style) & (WS_CHILD | WS_POPUP));
  const RECT area = windowSystem() ? windowSystem()->workArea() : RECT{0, 0, 1024, 768};
  if (create.x == CW_USEDEFAULT) {
    // Shared by all threads, hence atomic. The offsets run 0, 22, 44 up to 154, and the ninth
    // window starts at 0 again.
    static std::atomic<int> steps = 0;
    const int step = overlapped ? steps++ % 8 * 22 : 0;
    create.x = overlapped ? area.left + step : 0;
    create.y = overlapped ? area.top + step : 0;
  }
  if (create.cx == CW_USEDEFAULT) {
    create.cx = overlapped ? (area.right - area.left) * 3 / 4 : 0;
    create.cy = overlapped ? (area.bottom - area.top) * 3 / 4 : 0;
  }
}

// An owner is kept as a top-level window: if a button is named as owner, the window that holds the
// button takes its place.
WindowPointer topLevelOf(WindowPointer window) {
  std::lock_guard guard(windowLock());
  while (window && window->parent) window = window->parent;
  return window;
}

// parent or owner. False: the handle names no window.
bool joinFamily(const WindowPointer& window, HWND parent) {
  const bool isChild = (window->style & WS_CHILD) != 0;
  if (parent == HWND_MESSAGE) {
    window->messageOnly = true;
    return true;
  }
  // A child without a parent fails, but one that names the desktop passes. Its parent stays null,
  // so the rest of the code treats it like a top-level window.
  if (!parent || parent == desktopWindow) {
    if (isChild && !parent) SetLastError(ERROR_TLW_WITH_WSCHILD);
    return !isChild || parent;
  }
  const WindowPointer family = findWindow(parent);
  if (family && isChild) {
    window->parent = family;
    window->messageOnly = family->messageOnly;
  } else if (family) {
    window->owner = topLevelOf(family);
  } else if (!isChild && IsWindow(parent)) {
    // There is no Window object for an owner outside this program's table, so only its handle is
    // kept. A child can't be joined that way and fails below.
    window->foreignOwner = parent;
  } else {
    SetLastError(ERROR_INVALID_WINDOW_HANDLE);
    return false;
  }
  return true;
}

LRESULT send(const WindowPointer& window, UINT message, WPARAM wParam, LPARAM lParam) {
  return callWindow(window, {window->handle, message, wParam, lParam}).value;
}

// Facts are copied under the lock and the message is sent after its release, since the parent's
// procedure may run any code. The event is the low word and the child's id the high one: id 5 with
// WM_CREATE gives 0x00050001.
void tellParent(const WindowPointer& window, UINT event) {
  WindowPointer parent;
  WPARAM what = 0;
  {
    std::lock_guard guard(windowLock());
    if (!(window->style & WS_CHILD) || (window->exStyle & WS_EX_NOPARENTNOTIFY)) return;
    parent = window->parent;
    what = MAKEWPARAM(static_cast<int>(event), static_cast<int>(window->id));
  }
  if (parent)
    sendMessage(
        {parent->handle, WM_PARENTNOTIFY, what, static_cast<LPARAM>(window->handle.number())});
}

// After WM_NCDESTROY, or in its place for a window that refused to begin.
void remove(const WindowPointer& window) {
  removeWindow(window);
  if (windowSystem()) windowSystem()->destroying(window);
  window->queue->forget(window->handle);
  // The same test that guards publishWindow in CreateWindowEx. A window that refused WM_NCCREATE
  // gets here without having been published.
  if (!window->parent && !window->messageOnly) withdrawWindow(*window);
}

bool place(const WindowPointer& window, CREATESTRUCT& create, HWND after) {
  {
    std::lock_guard guard(windowLock());
    const POINT origin = parentOrigin(*window);
    // The caller's position is relative to the parent, while the rectangle kept is in screen
    // coordinates: x 10 with a parent origin of 100 is stored as 110.
    window->window =
        shifted({create.x, create.y, create.x + create.cx, create.y + create.cy}, origin);
    // Stands in until CreateWindowEx has asked for the real client area.
    window->client = window->window;
    insertIntoOrder(window, after);
  }
  if (windowSystem()) windowSystem()->created(window);
  if (!hasLimits(window->style)) return !window->destroyed;
  // Asked without the lock held. The window may be gone afterwards, so destroyed is tested again
  // before its size is written.
  const MINMAXINFO limits = askLimits(window);
  std::lock_guard guard(windowLock());
  if (window->destroyed) return false;
  // The minimum is applied last and wins a conflict: a width of 500 with a maximum of 100 and a
  // minimum of 120 ends as 120. The result goes back into create, so WM_NCCREATE and WM_CREATE
  // carry the size really used.
  create.cx = std::max(std::min(create.cx, limits.ptMaxTrackSize.x), limits.ptMinTrackSize.x);
  create.cy = std::max(std::min(create.cy, limits.ptMaxTrackSize.y), limits.ptMinTrackSize.y);
  window->window.right = window->window.left + create.cx;
  window->window.bottom = window->window.top + create.cy;
  window->client = window->window;
  return true;
}

// WM_CREATE has been answered: the window learns its size, and is shown if it was to be.
void begin(const WindowPointer& window, DWORD style) {
  RECT client;
  POINT origin;
  {
    std::lock_guard guard(windowLock());
    client = window->client;
    origin = parentOrigin(*window);
    // Recorded before changeState below can replace the rectangle with a maximized or minimized
    // one.
    window->normal = window->window;
  }
  send(window, WM_SIZE, SIZE_RESTORED, packSize(client));
  send(window, WM_MOVE, 0, MAKELPARAM(client.left - origin.x, client.top - origin.y));
  if (window->destroyed) return;
  tellParent(window, WM_CREATE);
  // If both states were asked for, minimizing wins.
  if (style & (WS_MAXIMIZE | WS_MINIMIZE))
    changeState(window, style & WS_MINIMIZE ? WS_MINIMIZE : WS_MAXIMIZE, SWP_NOACTIVATE);
  if (style & WS_VISIBLE) showWindow(window, SW_SHOW);
}

}  // namespace

// The order matters: family, handle and table first, then the hook, the place, WM_NCCREATE, the
// client area, publishing, WM_CREATE and at last showing. Each failure undoes only what has been
// done up to then and returns a null handle.
HWND CreateWindowEx(DWORD exStyle, LPCSTR className, LPCSTR text, DWORD style, int x, int y,
                    int width, int height, HWND parent, HMENU menuOrId, HINSTANCE instance,
                    LPVOID parameter) {
  const auto windowClass = findClass(instance, className);
  if (!windowClass) {
    SetLastError(ERROR_CANNOT_FIND_WND_CLASS);
    return {};
  }
  CREATESTRUCT create{
      parameter, instance,  menuOrId, parent, height, width, y, x, static_cast<LONG>(style),
      text,      className, exStyle};
  completeStyles(create);
  choosePlace(create);
  create.cx = std::max(create.cx, 0);
  create.cy = std::max(create.cy, 0);

  const auto window = std::make_shared<Window>();
  window->queue = ThreadQueue::current();
  window->windowClass = windowClass;
  window->procedure = windowClass->procedure;
  window->instance = instance;
  // These three are held back so that the window is neither shown nor resized while its procedure
  // handles the creation messages. begin applies them from create.style, which still has them.
  window->style = static_cast<DWORD>(create.style) & ~(WS_VISIBLE | WS_MAXIMIZE | WS_MINIMIZE);
  window->exStyle = create.dwExStyle & ~WS_EX_TOPMOST;
  window->extra.resize(static_cast<std::size_t>(windowClass->windowExtra));
  if (style & WS_CHILD)
    window->id = menuOrId.number();
  else
    window->menu = menuOrId;
  // Nothing knows the window yet, so dropping the pointer is cleanup enough.
  if (!joinFamily(window, parent)) return {};
  window->handle = newWindowHandle();
  addWindow(window);

  // The hook gets pointers to create and to the insertion place. Since place reads both only
  // afterwards, a position or size changed by the hook takes effect.
  CBT_CREATEWND hooked{&create, style & WS_CHILD ? HWND_BOTTOM : HWND_TOP};
  if (callHooks(WH_CBT, HCBT_CREATEWND, window->handle.number(),
                reinterpret_cast<LPARAM>(&hooked)) != 0) {
    removeWindow(window);
    return {};
  }
  const HWND after = create.dwExStyle & WS_EX_TOPMOST ? HWND_TOPMOST : hooked.hwndInsertAfter;
  const auto createData = reinterpret_cast<LPARAM>(&create);
  if (!place(window, create, after) || !send(window, WM_NCCREATE, 0, createData)) {
    // If a handler has already destroyed the window, its cleanup is done. Otherwise it gets
    // WM_NCDESTROY without WM_DESTROY, because it never really began.
    if (!window->destroyed) {
      send(window, WM_NCDESTROY, 0, 0);
      remove(window);
    }
    return {};
  }
  RECT area;
  {
    std::lock_guard guard(windowLock());
    area = window->window;
  }
  const RECT client = askClientArea(window, area, area, area, nullptr);
  {
    std::lock_guard guard(windowLock());
    window->client = client;
  }
  // Published only now, so that a window that refused WM_NCCREATE isn't announced.
  if (!window->parent && !window->messageOnly) publishWindow(*window, true);
  // By now the window may have children and has been published, so it takes the full way out.
  if (send(window, WM_CREATE, 0, createData) == -1) {
    DestroyWindow(window->handle);
    return {};
  }
  if (!window->destroyed) begin(window, static_cast<DWORD>(create.style));
  // Handlers run by begin may have destroyed the window too, and then the caller must not get its
  // handle.
  return window->destroyed ? HWND() : window->handle;
}

namespace {

// DestroyWindow runs hooks and procedures that may change the list, so each round reads it afresh
// and ends one window. Windows of other threads can't be destroyed from here and merely lose their
// owner.
void destroyOwned(const WindowPointer& owner) {
  for (;;) {
    WindowPointer next;
    for (const WindowPointer& window : topLevelWindows()) {
      std::lock_guard guard(windowLock());
      if (window->owner != owner) continue;
      if (isOwnThread(window))
        next = window;
      else
        window->owner = nullptr;
    }
    if (!next) return;
    DestroyWindow(next->handle);
    std::lock_guard guard(windowLock());
    // Without this, a window whose hook refuses would be found again each round and the loop would
    // not end.
    next->owner = nullptr;  // also when it refused
  }
}

// WM_DESTROY goes to a window first, then to its children.
void announceEnd(const WindowPointer& window) {
  // Set before the message, so that a DestroyWindow call from within the handler returns at once
  // instead of starting over.
  window->ending = true;
  send(window, WM_DESTROY, 0, 0);
  std::vector<WindowPointer> children;
  {
    std::lock_guard guard(windowLock());
    // Copied after WM_DESTROY, so children destroyed by that handler are left out, and later
    // handlers may change the real list during the walk.
    children = window->children;
  }
  for (const WindowPointer& child : children)
    if (!child->destroyed) runOnOwner(child, [&child] { announceEnd(child); });
}

// WM_NCDESTROY comes from the children up.
void end(const WindowPointer& window) {
  for (;;) {
    WindowPointer child;
    {
      std::lock_guard guard(windowLock());
      if (window->children.empty()) break;
      child = window->children.front();
    }
    // Each round must take the front child out of the list, or the loop would go on for ever. If
    // the child's thread can't run the call, the child is removed directly.
    if (!runOnOwner(child, [&child] { end(child); })) removeWindow(child);
  }
  if (window->destroyed) return;
  send(window, WM_NCDESTROY, 0, 0);
  if (!window->destroyed) remove(window);
}

}  // namespace

BOOL DestroyWindow(HWND handle) {
  const WindowPointer window = needWindow(handle);
  if (!window) return FALSE;
  if (!isOwnThread(window)) {
    SetLastError(ERROR_ACCESS_DENIED);
    return FALSE;
  }
  // The end is already under way further up the stack, which counts as success.
  if (window->ending) return TRUE;
  if (callHooks(WH_CBT, HCBT_DESTROYWND, handle.number(), 0) != 0) return FALSE;
  tellParent(window, WM_DESTROY);
  // The parent's handler may have destroyed the window, so this is tested after each step that
  // runs other code.
  if (window->destroyed) return TRUE;
  if (IsWindowVisible(handle)) {
    WINDOWPOS hide{handle,
                   {},
                   0,
                   0,
                   0,
                   0,
                   SWP_HIDEWINDOW | SWP_NOSIZE | SWP_NOMOVE | SWP_NOZORDER | SWP_NOACTIVATE};
    placeWindow(window, hide);
  }
  // Owners are top-level windows, so a child has nothing to look for here.
  if (!window->parent) destroyOwned(window);
  if (window->destroyed) return TRUE;
  announceEnd(window);
  if (!window->destroyed) end(window);
  return TRUE;
}
