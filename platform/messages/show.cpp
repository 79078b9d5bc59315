// Shown and hidden, minimised, maximised and restored windows.
#include "platform/messages/geometry.h"
#include "platform/messages/programs.h"
#include "platform/messages/queue.h"
#include "platform/messages/send.h"
#include "platform/messages/table.h"

namespace platform {
namespace {

// Changes whether windows are shown and whether they are minimised, maximised or normal, and
// answers questions about it. ShowWindow goes to the owning thread, where showWindow turns the
// SW_* command into a state with stateFor and hands it to changeState. That asks the hooks and the
// window, works out a rectangle in screen coordinates and gives it to placeWindow relative to the
// parent. Minimising a top-level window also hides its owned windows through ShowOwnedPopups,
// which marks them so that restoring brings back just those. windowLock() is let go before hooks,
// messages and placing.
constexpr UINT stay = SWP_NOSIZE | SWP_NOMOVE;
constexpr POINT hiddenIcon{-32000, -32000};  // where minimised top-level windows are

// Minimised children stand in rows from the lower left corner of their parent.
RECT iconPlace(const WindowPointer& window) {
  // Fetched before the guard, because the WindowSystem is called without windowLock() held.
  const SIZE size = windowSystem() ? windowSystem()->minimizedWindow() : SIZE{160, 24};
  std::lock_guard guard(windowLock());
  if (!window->parent)
    return {hiddenIcon.x, hiddenIcon.y, hiddenIcon.x + size.cx, hiddenIcon.y + size.cy};
  const RECT& area = window->parent->client;
  // A place of its own counts from the corner of the parent's client area. Both values must be -1
  // to mean none: {-1, 50} is still a place.
  if (window->minimizedAt.x != -1 || window->minimizedAt.y != -1) {
    const int left = area.left + window->minimizedAt.x;
    const int top = area.top + window->minimizedAt.y;
    return {left, top, left + size.cx, top + size.cy};
  }
  // In a client area 500 wide, icons of 160 by 24 stand 3 to a row. Slot 4 is then the second
  // place in the second row, at left + 160 and bottom - 48. The inner max prevents a division by
  // zero, the outer one keeps slot % inRow valid in a parent narrower than one icon.
  const int inRow = std::max(1, (area.right - area.left) / std::max(1, size.cx));
  for (int slot = 0;; ++slot) {
    const int left = area.left + slot % inRow * size.cx;
    const int top = area.bottom - (slot / inRow + 1) * size.cy;
    // Taken means that another minimised sibling has exactly this corner; an icon standing between
    // two slots blocks neither. The window itself does not count, so it may get the place where it
    // already is.
    const bool taken = std::any_of(window->parent->children.begin(), window->parent->children.end(),
                                   [&](const auto& child) {
                                     return child != window && (child->style & WS_MINIMIZE) &&
                                            child->window.left == left && child->window.top == top;
                                   });
    if (!taken) return {left, top, left + size.cx, top + size.cy};
  }
}

RECT maximizedPlace(const WindowPointer& window) {
  const MINMAXINFO limits = askLimits(window);
  std::lock_guard guard(windowLock());
  const RECT area{limits.ptMaxPosition.x, limits.ptMaxPosition.y,
                  limits.ptMaxPosition.x + limits.ptMaxSize.x,
                  limits.ptMaxPosition.y + limits.ptMaxSize.y};
  // The limits count from the parent's origin. Shifted, they are screen coordinates like the
  // results of iconPlace and the `normal` rectangle.
  return shifted(area, parentOrigin(*window));
}

// The state that a SW_* command asks for.
DWORD stateFor(int command, DWORD before, bool restoreToMaximized) {
  switch (command) {
    case SW_SHOWMINIMIZED:
    case SW_MINIMIZE:
    case SW_SHOWMINNOACTIVE:
      return WS_MINIMIZE;
    case SW_SHOWMAXIMIZED:
      return WS_MAXIMIZE;
    case SW_SHOW:
    case SW_SHOWNA:
      return before;
    case SW_SHOWNOACTIVATE:
      // A maximised window stays maximised. A minimised one becomes normal, whatever
      // restoreToMaximized says.
      return before & WS_MINIMIZE ? 0 : before;
    case SW_RESTORE:
      // A window minimised while maximised comes back maximised. A second SW_RESTORE finds no
      // WS_MINIMIZE and makes it normal.
      return (before & WS_MINIMIZE) && restoreToMaximized ? WS_MAXIMIZE : 0;
    default:
      return 0;
  }
}

}  // namespace

// `state` is WS_MINIMIZE, WS_MAXIMIZE or 0 for normal. When the hook or the window refuses,
// nothing happens at all: `flags` are dropped too, so a hidden window stays hidden.
void changeState(const WindowPointer& window, DWORD state, UINT flags) {
  constexpr DWORD states = WS_MINIMIZE | WS_MAXIMIZE;
  const DWORD before = window->style & states;
  const int command = state & WS_MINIMIZE   ? SW_MINIMIZE
                      : state & WS_MAXIMIZE ? SW_MAXIMIZE
                                            : SW_RESTORE;
  // Without a change of state nobody is asked, and `flags` alone take effect at the old place and
  // size.
  if (before == state) {
    placeWindow(window, {{}, {}, 0, 0, 0, 0, flags | stay});
    return;
  }
  if (callHooks(WH_CBT, HCBT_MINMAX, window->handle.number(), command) != 0) return;
  if ((before & WS_MINIMIZE) && !callWindow(window, {window->handle, WM_QUERYOPEN, 0, 0}).value)
    return;

  const RECT area = state & WS_MINIMIZE   ? iconPlace(window)
                    : state & WS_MAXIMIZE ? maximizedPlace(window)
                                          : window->normal;
  POINT origin;
  {
    std::lock_guard guard(windowLock());
    // The hook or a message may have ended the window since the state was read.
    if (window->destroyed) return;
    // Written on minimising and not cleared on restoring, so it means something only together with
    // WS_MINIMIZE. Its readers test both.
    if (state & WS_MINIMIZE) window->restoreToMaximized = (before & WS_MAXIMIZE) != 0;
    window->style = (window->style & ~states) | state;
    origin = parentOrigin(*window);
  }
  if ((state & WS_MINIMIZE) && !window->parent) ShowOwnedPopups(window->handle, FALSE);
  // With the parent's origin at {100, 50}, an area starting at {130, 80} is passed on as {30, 30}.
  placeWindow(window, {{},
                       {},
                       area.left - origin.x,
                       area.top - origin.y,
                       area.right - area.left,
                       area.bottom - area.top,
                       flags | SWP_FRAMECHANGED | SWP_STATECHANGED});
  // Has to follow the change of style: ShowOwnedPopups passes over windows whose owner still has
  // WS_MINIMIZE.
  if ((before & WS_MINIMIZE) && !window->parent && !window->destroyed)
    ShowOwnedPopups(window->handle, TRUE);
}

// The result is whether the window was visible before the call, also when the change was refused
// or the window was destroyed on the way.
bool showWindow(const WindowPointer& window, int command) {
  const bool wasVisible = (window->style & WS_VISIBLE) != 0;
  const bool show = command != SW_HIDE;
  if (!show && !wasVisible) return false;
  if (show != wasVisible) callWindow(window, {window->handle, WM_SHOWWINDOW, show, 0});
  // The window's procedure may have destroyed it while handling WM_SHOWWINDOW.
  if (window->destroyed) return wasVisible;

  constexpr UINT quiet = SWP_NOACTIVATE | SWP_NOZORDER;
  if (!show) {
    placeWindow(window, {{}, {}, 0, 0, 0, 0, SWP_HIDEWINDOW | stay | quiet});
    return wasVisible;
  }
  // Read after WM_SHOWWINDOW, whose handler may have changed the state.
  const DWORD before = window->style & (WS_MINIMIZE | WS_MAXIMIZE);
  const DWORD state = stateFor(command, before, window->restoreToMaximized);
  if (wasVisible && state == before) return wasVisible;  // nothing to raise or activate either
  UINT flags = SWP_SHOWWINDOW;
  // Not activated, but without SWP_NOZORDER, unlike the quiet commands below.
  if (command == SW_SHOWNA) flags |= SWP_NOACTIVATE;
  // Of the children only frames come to the front when they appear.
  const bool isControl = window->parent && !(window->exStyle & WS_EX_MDICHILD);
  if (isControl || command == SW_MINIMIZE || command == SW_SHOWMINNOACTIVE ||
      command == SW_SHOWNOACTIVATE)
    flags |= quiet;
  // Hosts keep a window for the person to bring back only once it has been there.
  if (!wasVisible && !window->parent && (state & WS_MINIMIZE))
    changeState(window, 0, SWP_SHOWWINDOW | quiet);
  // After the step above, the window is normal and visible unless that was refused, so this call
  // really minimises it. A window that had WS_MINIMIZE from the start would otherwise merely be
  // shown.
  changeState(window, state, flags);
  return wasVisible;
}

void fitMaximizedWindows() {
  for (const WindowPointer& window : topLevelWindows()) {
    // One that is nothing to look at only bears the sign, as an owner does for its window.
    if (!(window->style & WS_MAXIMIZE) || IsRectEmpty(&window->window)) continue;
    // The job holds its own pointer, which keeps the record alive until it has run. By then the
    // window may be destroyed or restored, hence the second look inside.
    window->queue->run([window] {
      if (window->destroyed || !(window->style & WS_MAXIMIZE)) return;
      const RECT area = maximizedPlace(window);
      placeWindow(window, {{},
                           {},
                           area.left,
                           area.top,
                           area.right - area.left,
                           area.bottom - area.top,
                           SWP_NOZORDER | SWP_NOACTIVATE});
    });
  }
}

}  // namespace platform

using namespace platform;

// A handle that is not in this program's table is passed on as a command, and no answer counts as
// FALSE. The result also stays FALSE when the owning thread is gone.
BOOL ShowWindow(HWND handle, int command) {
  const WindowPointer window = findWindow(handle);
  if (!window)
    return commandWindow(handle, {WindowCommand::show, {}, 0, 0, 0, 0, static_cast<DWORD>(command)})
        .value_or(FALSE);
  bool wasVisible = false;
  runOnOwner(window, [&] { wasVisible = showWindow(window, command); });
  return wasVisible;
}

// Hiding marks the visible owned windows with hiddenWithOwner; showing takes the marked ones and
// clears the mark. A popup that was hidden before its owner was minimised gets no mark and stays
// hidden afterwards.
BOOL ShowOwnedPopups(HWND handle, BOOL show) {
  const WindowPointer owner = needWindow(handle);
  if (!owner) return FALSE;
  std::vector<WindowPointer> all = topLevelWindows();
  if (show) std::reverse(all.begin(), all.end());  // what appears last is in front
  for (const WindowPointer& window : all) {
    {
      std::lock_guard guard(windowLock());
      if (!isOwnedBy(*window, owner)) continue;
      // While its own owner is still minimised, a window keeps its mark and waits for a later
      // call.
      const bool concerned = show ? window->hiddenWithOwner && !(window->owner->style & WS_MINIMIZE)
                                  : (window->style & WS_VISIBLE) != 0;
      if (!concerned) continue;
      window->hiddenWithOwner = !show;
    }
    // Capturing by reference is possible because runOnOwner waits for the job.
    runOnOwner(window, [&window, show] {
      callWindow(window, {window->handle, WM_SHOWWINDOW, show != FALSE,
                          show ? SW_PARENTOPENING : SW_PARENTCLOSING});
      placeWindow(window, {{},
                           {},
                           0,
                           0,
                           0,
                           0,
                           (show ? SWP_SHOWWINDOW : SWP_HIDEWINDOW) | stay | SWP_NOACTIVATE |
                               SWP_NOZORDER});
    });
  }
  return TRUE;
}

// Asks through factsOf, so windows of other programs are answered for too. An unknown handle gives
// FALSE and sets the last error.
BOOL IsIconic(HWND window) {
  const auto facts = factsOf(window);
  return facts && (facts->style & WS_MINIMIZE) != 0;
}

BOOL IsZoomed(HWND window) {
  const auto facts = factsOf(window);
  return facts && (facts->style & WS_MAXIMIZE) != 0;
}

namespace {

// Placements of top-level windows count from the corner of the work area. With windowLock() held.
POINT placementOrigin(const Window& window, const RECT& workArea) {
  if (window.parent) return parentOrigin(window);
  if (window.exStyle & WS_EX_TOOLWINDOW) return {0, 0};
  return {workArea.left, workArea.top};
}

RECT workArea() { return windowSystem() ? windowSystem()->workArea() : RECT{}; }

}  // namespace

BOOL GetWindowPlacement(HWND handle, WINDOWPLACEMENT* placement) {
  // Asked before the lock is taken, as the WindowSystem expects.
  const RECT work = workArea();
  std::lock_guard guard(windowLock());
  const WindowPointer window = needWindow(handle);
  if (!window || !placement) return FALSE;
  const POINT origin = placementOrigin(*window, work);
  placement->length = sizeof *placement;
  // restoreToMaximized may be left over from an earlier minimising, so it is reported just for a
  // minimised window.
  placement->flags =
      window->restoreToMaximized && (window->style & WS_MINIMIZE) ? WPF_RESTORETOMAXIMIZED : 0;
  placement->showCmd = static_cast<UINT>(window->style & WS_MINIMIZE   ? SW_SHOWMINIMIZED
                                         : window->style & WS_MAXIMIZE ? SW_SHOWMAXIMIZED
                                                                       : SW_SHOWNORMAL);
  placement->ptMinPosition = window->minimizedAt;
  placement->ptMaxPosition = {-1, -1};
  // With a work area that begins at {0, 40}, a normal top of 140 is reported as 100. For a tool
  // window it stays 140.
  placement->rcNormalPosition = shifted(window->normal, {-origin.x, -origin.y});
  return TRUE;
}

// Lines up the minimised children again from the first slot, the topmost child first. Places they
// had of their own are forgotten.
UINT ArrangeIconicWindows(HWND handle) {
  const WindowPointer parent = needWindow(handle);
  if (!parent) return 0;
  std::vector<WindowPointer> icons;
  {
    std::lock_guard guard(windowLock());
    for (const WindowPointer& child : parent->children)
      if (child->style & WS_MINIMIZE) icons.push_back(child);
    // Out of each other's way first, so that every place is free again.
    for (const WindowPointer& icon : icons) {
      icon->minimizedAt = {-1, -1};
      icon->style &= ~WS_MINIMIZE;
    }
  }
  for (const WindowPointer& icon : icons) {
    const RECT area = iconPlace(icon);
    POINT origin;
    {
      std::lock_guard guard(windowLock());
      // Set again only after iconPlace has chosen, and followed by the move: the next icon sees
      // this slot as taken when both the style and the rectangle are in place.
      icon->style |= WS_MINIMIZE;
      origin = parentOrigin(*icon);
    }
    SetWindowPos(icon->handle, {}, area.left - origin.x, area.top - origin.y, 0, 0,
                 SWP_NOSIZE | SWP_NOZORDER | SWP_NOACTIVATE);
  }
  // The height of one icon. 0 means that there were none, or no such parent.
  return icons.empty()
             ? 0
             : static_cast<UINT>(icons.front()->window.bottom - icons.front()->window.top);
}
