/*
 * Joins the windows that programs create to the host's screen. ScreenWindowSystem is told when a
 * window is created, moved, renamed, enabled or destroyed; from this it works out what to repaint,
 * what the host's view should do and where focus and activation go. Top-level windows have a host
 * view, while children are painted into the picture of theirs. Shared window and input state is
 * changed under windowLock(); activation and the destroying of menus follow after its release.
 * startWindowManager() installs all this once.
 */
#include "platform/windows/manager/window_manager.h"

#include "platform/kernel/processes/threads.h"
#include "platform/messages/geometry.h"
#include "platform/windows/manager/dialogs/button_control.h"
#include "platform/windows/manager/dialogs/dialog_class.h"
#include "platform/windows/manager/dialogs/interruption.h"
#include "platform/windows/manager/frames/defaults.h"
#include "platform/windows/manager/frames/frame.h"
#include "platform/windows/manager/frames/scroll_bar.h"
#include "platform/windows/manager/host/application_bars.h"
#include "platform/windows/manager/host/host_activation.h"
#include "platform/windows/manager/host/screen_views.h"
#include "platform/windows/manager/input/input.h"
#include "platform/windows/manager/input/input_state.h"
#include "platform/windows/manager/input/mouse.h"
#include "platform/windows/manager/input/writing.h"
#include "platform/windows/manager/invalid.h"
#include "platform/windows/manager/menus/menus.h"
#include "platform/windows/manager/menus/popup_menu.h"
#include "platform/windows/manager/settings.h"
#include "platform/windows/manager/state.h"
#include "platform/windows/manager/system.h"
#include "platform/windows/painting/icons.h"

namespace platform {

namespace {

// What opens beside its window and must not take activation from it: menus, tooltips, lists of
// combo boxes and all that asks for WS_EX_NOACTIVATE. placeOf() passes this to the host, and
// canActivate() refuses such windows.
bool isPopup(const Window& window) {
  const std::string& kind = window.windowClass->name;
  return kind == popupMenuClass || (window.exStyle & WS_EX_NOACTIVATE) ||
         kind == "tooltips_class32" || kind == "ComboLBox";
}

ViewPlace placeOf(const Window& window) {
  return {window.window, isPopup(window), (window.style & WS_MAXIMIZE) != 0,
          (window.style & WS_THICKFRAME) != 0};
}

// The next one that people see.
HWND seenOwner(const Window& window) {
  // Climbs past hidden owners and those placed off the screen. A dialog of a hidden window that
  // belongs to a visible main window is thus tied to the main window.
  for (WindowPointer owner = window.owner; owner; owner = owner->owner)
    if ((owner->style & WS_VISIBLE) && isOnScreen(owner->window)) return owner->handle;
  return {};
}

ViewLook lookOf(const Window& window, SIZE smallest) {
  ViewLook look;
  look.place = placeOf(window);
  look.smallest = smallest;
  look.owner = seenOwner(window);
  // A dialog that belongs to nothing stands by itself. Hosts would keep it above all other windows
  // of the program, also above what it asks.
  const bool isAlone = !look.owner && window.windowClass->name == dialogClass;
  // WS_EX_APPWINDOW outweighs everything else. Otherwise a tool window is one with that style or
  // with an owner, except for a dialog whose owners are all unseen.
  look.tool = !(window.exStyle & WS_EX_APPWINDOW) &&
              ((window.exStyle & WS_EX_TOOLWINDOW) || (window.owner && !isAlone));
  // An owned window that isn't a tool palette by its own style.
  look.dialog = look.tool && window.owner && !(window.exStyle & WS_EX_TOOLWINDOW);
  look.topmost = window.exStyle & WS_EX_TOPMOST;
  look.enabled = !(window.style & WS_DISABLED);
  look.title = window.text;
  return look;
}

class ScreenWindowSystem : public WindowSystem {
 public:
  void created(const WindowPointer& window) override {
    std::lock_guard guard(windowLock());
    screenPart(*window);
    const WindowPointer relative = window->parent ? window->parent : window->owner;
    // A parent or owner on another thread: both threads then share their input state, as on
    // Windows, so that focus can pass between the two windows.
    if (relative && relative->queue != window->queue)
      joinInput(GetCurrentThreadId(), threadOf(relative->handle));
  }

  // Removes the window from everything that refers to it. What the lock protects is cleared first;
  // menus, drawing context, bar and view follow without the lock.
  void destroying(const WindowPointer& window) override {
    HMENU systemMenu, menu;
    {
      std::lock_guard guard(windowLock());
      const auto state = inputState();
      const HWND handle = window->handle;
      // A handle left here would send keys, mouse or caret to a window that is gone.
      for (HWND* each : {&state->focus, &state->active, &state->capture, &state->caret.window,
                         &state->tracking.window})
        if (*each == handle) *each = nullptr;
      ScreenPart& part = screenPart(*window);
      part.update = part.frame = QRegion();
      if (part.surface) {
        // The screen drops its share later; the next window's picture may have this memory now.
        std::lock_guard painting(part.surface->lock);
        part.surface->image = part.surface->fine = QImage();
      }
      systemMenu = part.systemMenu;
      // Menus belong to top-level windows; the value in a child isn't one to destroy.
      if (!window->parent) menu = window->menu;
    }
    if (systemMenu) DestroyMenu(systemMenu);
    if (menu) DestroyMenu(menu);
    dropOwnContext(window->handle);
    // Children have neither a bar nor a host view.
    if (window->parent) return;
    forgetBar(window->handle);
    dropView(window->handle);
  }

  // Follows each change of place, size, visibility or order. Repaint regions and the host's view
  // come first, under the lock; activation comes after it and then finds the view already in
  // place.
  void positionChanged(const WindowPointer& window, const RECT& oldWindow, const RECT& oldClient,
                       UINT flags) override {
    if (window->messageOnly) return;
    // Asked before the lock is taken, and just for a top-level window that is about to appear.
    // follow() runs with the lock held and gets the result handed in.
    const SIZE smallest =
        !window->parent && (flags & SWP_SHOWWINDOW) && hasDesktop() ? smallestSize(window) : SIZE{};
    {
      std::lock_guard guard(windowLock());
      if (!(flags & SWP_NOREDRAW)) repaintMoved(window, oldWindow, oldClient, flags);
      if (!window->parent) follow(*window, flags, smallest);
    }
    if (flags & SWP_HIDEWINDOW) {
      leaveHidden(window);
    } else if (!window->parent && !(flags & SWP_NOACTIVATE) && canActivate(window) &&
               !disturbs(window->handle)) {
      // A window that returns from another state takes a path of its own, apart from one that is
      // simply shown or raised.
      if (flags & SWP_STATECHANGED)
        activateRestored(window->handle);
      else
        activateWindow(window->handle, WA_ACTIVE);
    }
    if (!window->parent) noteCoverage(window->handle, coversScreen(window));
    refreshCaret();
  }

  // Nothing to do yet: a program makes a new frame style visible by SetWindowPos with
  // SWP_FRAMECHANGED, and repaintMoved() repaints for that.
  void styleChanged(const WindowPointer&, DWORD, DWORD) override {}

  void textChanged(const WindowPointer& window) override {
    if (!window->parent && !window->messageOnly) titleView(window->handle, window->text);
    paintCaption(window);
  }

  void enabledChanged(const WindowPointer& window) override {
    {
      std::lock_guard guard(windowLock());
      if (window->style & (WS_VSCROLL | WS_HSCROLL))  // bars look like their window
        invalidate(window, QRegion(toQRect(window->window)), true, true, ChildrenToo::none);
    }
    const bool enabled = IsWindowEnabled(window->handle);
    if (!window->parent && !window->messageOnly) enableView(window->handle, enabled);
    // The rest is for a window that has just been disabled: it may keep neither the mouse nor the
    // keys, nor may a child that has the focus.
    if (enabled) return;
    releaseCaptureOf(window->handle);
    const HWND focus = GetFocus();
    if (focus && (focus == window->handle || IsChild(window->handle, focus))) moveFocus(nullptr);
  }

  bool defaultProcedure(const WindowPointer& window, UINT message, WPARAM wParam, LPARAM lParam,
                        LRESULT& result) override {
    return handleByDefault(window, message, wParam, lParam, result);
  }

  bool translateInput(const InputEvent& event, MSG& message) override {
    // The wheel goes with the mouse; every other kind is treated as a key.
    return event.kind == InputEvent::Kind::mouse || event.kind == InputEvent::Kind::wheel
               ? translateMouse(event, message)
               : translateKeyEvent(event, message);
  }
  bool translateKey(const MSG& message) override {
    // Where it begins no new line, it is a command.
    if (message.message == WM_KEYDOWN && message.wParam == VK_RETURN &&
        !(SendMessage(message.hwnd, WM_GETDLGCODE, 0, 0) & DLGC_WANTALLKEYS))
      noteCommand();
    return postCharacters(message);
  }
  bool postponeCommand(const SentMessage& command) override {
    // noteCommand() comes first and runs for each command, also where it is not postponed.
    // Swapping the two would lose that note.
    return noteCommand() && Interruption::postpones(command);
  }
  HWND nextToPaint(ThreadQueue& queue, HWND within) override {
    return platform::nextToPaint(queue, within);
  }
  void activate(const WindowPointer& window) override {
    // Activation belongs to top-level windows, so a child stands for its root.
    activateForOther(GetAncestor(window->handle, GA_ROOT));
  }

  void beforeAskingAll() override { awaitActivation(); }

  RECT screenArea() override { return monitors().front().area; }
  RECT workArea(POINT near) override { return workAreaAt(near); }
  RECT frameWidths(const WindowPointer& window) override {
    std::lock_guard guard(windowLock());
    const FrameWidths border = borderWidths(window->style, window->exStyle);
    // Not an area but four widths: left and right take x, top and bottom y.
    return {border.x, border.y, border.x, border.y};
  }
  SIZE smallestWindow() override {
    return {GetSystemMetrics(SM_CXMINTRACK), GetSystemMetrics(SM_CYMINTRACK)};
  }
  SIZE minimizedWindow() override {
    return {GetSystemMetrics(SM_CXMINIMIZED), GetSystemMetrics(SM_CYMINIMIZED)};
  }

 private:
  // As a film does, or the background of an installation.
  static bool coversScreen(const WindowPointer& window) {
    std::lock_guard guard(windowLock());
    // WS_CAPTION consists of two bits, WS_BORDER and WS_DLGFRAME. Without the comparison a window
    // with a thin border would count as framed.
    const bool framed = (window->style & WS_CAPTION) == WS_CAPTION;
    if (framed || !(window->style & WS_VISIBLE) || (window->style & (WS_MINIMIZE | WS_MAXIMIZE)))
      return false;
    const QRect area = toQRect(window->window);
    // One monitor is enough, but it has to be covered completely: on a screen of 1920 x 1080, a
    // window of 1920 x 1040 doesn't count.
    return std::ranges::any_of(
        monitors(), [&](const Monitor& monitor) { return area.contains(toQRect(monitor.area)); });
  }

  static bool canActivate(const WindowPointer& window) {
    std::lock_guard guard(windowLock());
    return !window->destroyed && (window->style & WS_VISIBLE) &&
           !(window->style & (WS_DISABLED | WS_MINIMIZE)) && !isPopup(*window);
  }

  // With the lock held.
  static void repaintMoved(const WindowPointer& window, const RECT& oldWindow,
                           const RECT& oldClient, UINT flags) {
    // Says that a move was asked for, even if the place is the same as before.
    const bool moved = !(flags & SWP_NOMOVE);
    // Both rectangles are put at the origin, so just the sizes are compared: from (10, 10, 110,
    // 60) to (50, 50, 150, 100) is 100 x 50 both times and no resizing.
    const bool resized = !isSame({0, 0, widthOf(oldWindow), heightOf(oldWindow)},
                                 {0, 0, widthOf(window->window), heightOf(window->window)});
    // Bars that come or go are the window's own matter: the parent would paint over what a window
    // has painted that got its bar just then.
    const bool reframed = widthOf(oldClient) != widthOf(window->client) ||
                          heightOf(oldClient) != heightOf(window->client);
    const bool appeared = flags & (SWP_SHOWWINDOW | SWP_FRAMECHANGED);
    const bool reordered = !(flags & SWP_NOZORDER);
    if (window->parent) {
      // The parent has to paint what the child uncovers at its old place.
      if (moved || resized || (flags & SWP_HIDEWINDOW))
        invalidate(window->parent, QRegion(toQRect(oldWindow)), true, false, ChildrenToo::all);
      if (moved || resized || reframed || appeared || reordered)
        invalidate(window, QRegion(toQRect(window->window)), true, true, ChildrenToo::all);
    } else if (resized || reframed || appeared) {
      // A top-level window that merely moves keeps its picture, as follow() moves the host's view
      // with it.
      invalidate(window, QRegion(toQRect(window->window)), true, true, ChildrenToo::all);
    }
  }

  static SIZE smallestSize(const WindowPointer& window) {
    // A window without a sizing frame can't be resized by hand and needs no limit.
    if (!(window->style & WS_THICKFRAME)) return {};
    const POINT smallest = askLimits(window).ptMinTrackSize;
    return {smallest.x, smallest.y};
  }

  // The host's window does as ours. With the lock held.
  static void follow(const Window& window, UINT flags, SIZE smallest) {
    ScreenPart& part = screenPart(window);
    // First, so that the picture has the new size before the view shows it.
    if (part.surface) fitSurface(window);
    if (flags & SWP_HIDEWINDOW) {
      part.shownOnScreen = false;
      hideView(window.handle);
      return;
    }
    if (!(window.style & WS_VISIBLE)) return;
    if (window.style & WS_MINIMIZE) {
      // shownOnScreen stays set, so restoring takes the branch of moveView() below instead of
      // showing the view as new. A window that begins minimized gets no view here.
      if (part.shownOnScreen) minimizeView(window.handle);
      return;
    }
    if (!part.shownOnScreen) {
      part.shownOnScreen = true;
      ViewLook look = lookOf(window, smallest);
      // Some hosts call for attention until a window that appears quietly has been used.
      look.activate = !(flags & SWP_NOACTIVATE) && !look.place.popup && !disturbs(window.handle);
      showView(window.handle, surfaceFor(window), look);
      iconView(window.handle, imageOf(iconOf(window, ICON_BIG), hostIconSize));
    } else if (!(flags & SWP_NOMOVE) || !(flags & SWP_NOSIZE)) {
      moveView(window.handle, placeOf(window));
    }
    if (!(flags & SWP_NOZORDER)) {
      const auto order = topLevelWindows();
      // The list runs from front to back. The last of several is lowered, any other is raised; a
      // single window is both first and last and counts as raised.
      if (!order.empty() && order.back().get() == &window && order.size() > 1)
        lowerView(window.handle);
      else
        raiseView(window.handle);
    }
  }

  // Focus, capture and activation don't stay with what can't be seen.
  static void leaveHidden(const WindowPointer& window) {
    const HWND handle = window->handle;
    releaseCaptureOf(handle);
    if (window->parent) {
      const HWND focus = GetFocus();
      if (focus && (focus == handle || IsChild(handle, focus))) SetFocus(window->parent->handle);
    } else if (GetActiveWindow() == handle || ownForegroundWindow() == handle) {
      activateNext(handle);
    }
  }
};

}  // namespace

void registerOwnClasses() {
  registerButton();
  registerStatic();
  registerScrollBar();
  registerDialogClass();
  registerPopupMenu();
}

// May be called repeatedly and from several threads; call_once lets the others wait until the
// first has finished.
void startWindowManager() {
  static std::once_flag once;
  std::call_once(once, [] {
    // Before the classes are registered, so that no window of theirs can be created without a
    // system that hears of it.
    installWindowSystem(std::make_unique<ScreenWindowSystem>());
    // Runs on the thread concerned, since it asks for the current id, and drops that thread's
    // input state.
    addThreadHooks({{}, [] { forgetInput(GetCurrentThreadId()); }, {}});
    registerOwnClasses();
    followBars();
  });
}

}  // namespace platform
