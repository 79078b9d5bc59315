/*
 * Tracks which parts of windows wait to be painted, works out what of a window is visible, and
 * chooses the window that gets the next WM_PAINT. Invalidating adds to the regions in a window's
 * ScreenPart and enters the window in a waiting map. Validating only shrinks the regions; the
 * stale map entry goes when nextToPaint() sweeps the map before its search. A window that begins
 * painting moves from that map to a list of those being painted. The remaining code sizes the
 * surface that a top-level window shares with its children, and makes device contexts that draw on
 * it.
 */
#include "platform/windows/manager/invalid.h"

#include "platform/windows/manager/host/screen_views.h"
#include "platform/windows/manager/state.h"
#include "platform/windows/painting/gdi.h"

namespace platform {

namespace {

constexpr int largestImage = 16384;

// The shape is kept relative to the window's corner, so it is moved to screen coordinates before
// it cuts the rectangle.
QRegion shapeOf(const Window& window) {
  QRegion area(toQRect(window.window));
  if (const auto& shape = screenPart(window).shape)
    area &= shape->translated(window.window.left, window.window.top);
  return area;
}

// A transparent window hides nothing: what lies below it must still be painted.
bool hides(const Window& window) {
  return (window.style & WS_VISIBLE) && !(window.exStyle & WS_EX_TRANSPARENT);
}

std::unordered_map<HWND, std::weak_ptr<Window>>& waiting() {
  static std::unordered_map<HWND, std::weak_ptr<Window>>& all =
      *new std::unordered_map<HWND, std::weak_ptr<Window>>;
  return all;
}

std::vector<std::weak_ptr<Window>>& beingPainted() {
  static std::vector<std::weak_ptr<Window>>& all = *new std::vector<std::weak_ptr<Window>>;
  return all;
}

// An existing entry stays as it is, so a window waits once however often it is invalidated.
void remember(const WindowPointer& window) {
  waiting().emplace(window->handle, window);
  paintWanted(window->handle);
}

// Parents come before their children; transparent windows after all that lies below them.
HWND firstWaiting(const std::vector<WindowPointer>& windows, const ThreadQueue& queue) {
  for (const bool transparent : {false, true})
    for (const WindowPointer& window : windows) {
      if (!(window->style & WS_VISIBLE)) continue;
      if (((window->exStyle & WS_EX_TRANSPARENT) != 0) != transparent) continue;
      // A window of another queue is passed over, but its children are still searched, since they
      // may belong to this one. A hidden window ends the search of its whole branch.
      if (window->queue.get() == &queue && wantsPaint(*window)) return window->handle;
      if (const HWND child = firstWaiting(window->children, queue)) return child;
    }
  return nullptr;
}

}  // namespace

// Starts from the window's own area and cuts it by the client area and shape of each ancestor. One
// hidden or minimized ancestor leaves nothing. Windows without a parent are not cut by each other
// here, as the walk ends at the top-level window.
QRegion visiblePart(const Window& window, const Visibility& how) {
  if (!(window.style & WS_VISIBLE)) return {};
  if (!how.whole && (window.style & WS_MINIMIZE)) return {};
  QRegion area = shapeOf(window);
  if (!how.whole) area &= toQRect(window.client);
  if (how.clipChildren)
    for (const WindowPointer& child : window.children)
      if (hides(*child)) area -= shapeOf(*child);
  const Window* inner = &window;
  for (const Window* outer = window.parent.get(); outer; outer = outer->parent.get()) {
    if (!(outer->style & WS_VISIBLE) || (outer->style & WS_MINIMIZE)) return {};
    area &= toQRect(outer->client);
    if (screenPart(*outer).shape) area &= shapeOf(*outer);
    // The caller decides about siblings of the window itself; for each ancestor its own
    // WS_CLIPSIBLINGS style decides.
    if (inner == &window ? how.clipSiblings : (inner->style & WS_CLIPSIBLINGS) != 0)
      for (const WindowPointer& sibling : outer->children) {
        // Children are listed from the top down: those before `inner` lie over it, those after it
        // can't cover it.
        if (sibling.get() == inner) break;
        if (hides(*sibling)) area -= shapeOf(*sibling);
      }
    inner = outer;
  }
  return area;
}

// The area comes in screen coordinates, but `update` is stored relative to the client corner and
// `frame` relative to the window corner, so both stay right when the window moves.
void invalidate(const WindowPointer& window, const QRegion& area, bool erase, bool frame,
                ChildrenToo children) {
  if (!isShown(*window)) return;
  QRegion inside = area & toQRect(window->client);
  const QRegion outside = (area & toQRect(window->window)) - toQRect(window->client);
  const bool below = children == ChildrenToo::all ||
                     (children == ChildrenToo::byStyle && !(window->style & WS_CLIPCHILDREN));
  // Children come first because they need `inside` before their own areas are taken out of it
  // below. They get erase, frame and their whole subtree, whatever their own style says.
  if (below)
    for (const WindowPointer& child : window->children)
      if ((child->style & WS_VISIBLE) && area.intersects(toQRect(child->window)))
        invalidate(child, inside & toQRect(child->window), true, true, ChildrenToo::all);
  if (window->style & WS_CLIPCHILDREN)
    for (const WindowPointer& child : window->children)
      if (hides(*child)) inside -= shapeOf(*child);
  ScreenPart& part = screenPart(*window);
  if (!inside.isEmpty()) {
    part.update += inside.translated(-window->client.left, -window->client.top);
    // A wish to erase is kept until validate() empties the region; a later call without it doesn't
    // cancel it.
    part.erase = part.erase || erase;
  }
  if (frame && !outside.isEmpty())
    part.frame += outside.translated(-window->window.left, -window->window.top);
  if (wantsPaint(*window)) remember(window);
}

// The frame is dropped as a whole, whatever the area. `internalPaint` is not touched, so the
// window may still want a WM_PAINT afterwards.
void validate(const WindowPointer& window, const QRegion& area, bool frame) {
  ScreenPart& part = screenPart(*window);
  part.update -= area.translated(-window->client.left, -window->client.top);
  if (part.update.isEmpty()) part.erase = false;
  if (frame) part.frame = QRegion();
}

void wantInternalPaint(const WindowPointer& window) {
  screenPart(*window).internalPaint = true;
  remember(window);
}

bool wantsPaint(const Window& window) {
  const ScreenPart& part = screenPart(window);
  return !part.update.isEmpty() || !part.frame.isEmpty() || part.internalPaint;
}

// Subtracts the waiting part from the complete frame; nothing left over means that all of it
// waits. A window whose client area fills it has no frame and also gives true.
bool isFrameInvalid(const Window& window) {
  const QRegion frame = QRegion(toQRect(window.window)) - toQRect(window.client);
  return (frame.translated(-window.window.left, -window.window.top) - screenPart(window).frame)
      .isEmpty();
}

HWND nextToPaint(const ThreadQueue& queue, HWND within) {
  std::lock_guard guard(windowLock());
  std::erase_if(waiting(), [](const auto& entry) {
    const WindowPointer window = entry.second.lock();
    return !window || window->destroyed || !wantsPaint(*window);
  });
  // With nothing waiting, the walk through the window tree is spared.
  if (waiting().empty()) return nullptr;
  if (!within) return firstWaiting(topLevelWindows(), queue);
  const WindowPointer window = findWindow(within);
  return window && isShown(*window) ? firstWaiting({window}, queue) : HWND();
}

// Older entries of the same window go first, so it is listed at most once even if painting begins
// twice. The end leaves the waiting map alone: what was invalidated during painting still waits.
void notePainting(const WindowPointer& window, bool begins) {
  std::erase_if(beingPainted(), [&](const std::weak_ptr<Window>& each) {
    const WindowPointer other = each.lock();
    return !other || other->destroyed || other == window;
  });
  if (!begins) return;
  beingPainted().push_back(window);
  waiting().erase(window->handle);
}

bool isPictureUnfinished(HWND topLevel) {
  const auto belongs = [topLevel](const WindowPointer& window) {
    return window && !window->destroyed && rootOf(*window).handle == topLevel;
  };
  return std::ranges::any_of(beingPainted(),
                             [&](const auto& each) { return belongs(each.lock()); }) ||
         std::ranges::any_of(waiting(), [&](const auto& entry) {
           const WindowPointer window = entry.second.lock();
           // The map may hold windows validated since the last sweep, so each is checked again.
           return belongs(window) && wantsPaint(*window) && isShown(*window);
         });
}

namespace {

// Goes up to the first parent with WS_CLIPCHILDREN, which doesn't paint over its children.
// Messages are sent after the lock is released, because handlers run program code, and from the
// outermost parent inwards.
void paintParents(const WindowPointer& window) {
  std::vector<WindowPointer> above;
  {
    std::lock_guard guard(windowLock());
    for (WindowPointer parent = window->parent; parent && !(parent->style & WS_CLIPCHILDREN);
         parent = parent->parent)
      if (parent->queue == window->queue && wantsPaint(*parent)) above.push_back(parent);
  }
  for (auto parent = above.rbegin(); parent != above.rend(); ++parent)
    SendMessage((*parent)->handle, WM_PAINT, 0, 0);
}

void paintTree(const WindowPointer& window, bool children) {
  bool wanted;
  std::vector<WindowPointer> below;
  {
    std::lock_guard guard(windowLock());
    if (window->destroyed || !isShown(*window)) return;
    wanted = wantsPaint(*window);
  }
  if (wanted) SendMessage(window->handle, WM_PAINT, 0, 0);
  if (!children) return;
  {
    // The children are listed only now, since the WM_PAINT handler may have created or destroyed
    // some.
    std::lock_guard guard(windowLock());
    for (const WindowPointer& child : window->children)
      if (child->queue == window->queue) below.push_back(child);
  }
  // Backwards, so the lowest sibling is painted first and those above it paint over it.
  for (auto child = below.rbegin(); child != below.rend(); ++child) paintTree(*child, true);
}

}  // namespace

void paintNow(const WindowPointer& window, bool children) {
  paintParents(window);
  paintTree(window, children);
}

namespace {
// What stays of the picture is kept, what is new has the colour of dialogs.
void resize(QImage& image, QSize size) {
  if (image.size() == size) return;
  const COLORREF face = GetSysColor(COLOR_3DFACE);
  QImage larger(size, QImage::Format_RGB32);
  larger.fill(QColor(GetRValue(face), GetGValue(face), GetBValue(face)));
  const int lines = std::min(size.height(), image.height());
  // Four bytes per pixel in this format. Going from 300 x 200 to 400 x 150 copies 150 lines of
  // 1200 bytes each.
  const auto bytes = static_cast<size_t>(std::min(size.width(), image.width())) * 4;
  for (int y = 0; y < lines; ++y) std::memcpy(larger.scanLine(y), image.constScanLine(y), bytes);
  image = larger;
}
}  // namespace

void fitSurface(const Window& top) {
  ScreenPart& part = screenPart(top);
  if (!part.surface) {
    part.surface = std::make_shared<Surface>();
    // The callback holds the handle, not the window, so the surface doesn't keep the window alive.
    part.surface->painted = [window = top.handle](const QRect& area) {
      pictureChanged(window, area);
    };
  }
  // At least one pixel each way, because a QImage without width or height is null and could not be
  // drawn on.
  const QSize size(std::clamp(widthOf(top.window), 1, largestImage),
                   std::clamp(heightOf(top.window), 1, largestImage));
  std::lock_guard guard(part.surface->lock);
  resize(part.surface->image, size);
  if (const int dots = dotsPerPixel(); dots > 1) resize(part.surface->fine, size * dots);
}

std::shared_ptr<Surface> surfaceFor(const Window& window) {
  const Window& top = rootOf(window);
  fitSurface(top);
  return screenPart(top).surface;
}

namespace {
// Guarded by windowLock().
std::unordered_map<HWND, HDC>& ownContexts() {
  static std::unordered_map<HWND, HDC>& all = *new std::unordered_map<HWND, HDC>;
  return all;
}
}  // namespace

bool isOwnContext(HWND window, HDC context) {
  std::lock_guard guard(windowLock());
  const auto found = ownContexts().find(window);
  return found != ownContexts().end() && found->second == context;
}
void dropOwnContext(HWND window) {
  std::lock_guard guard(windowLock());
  // A window without an own context gives an empty node, and nothing is deleted.
  const auto own = ownContexts().extract(window);
  if (!own.empty()) deleteWindowContext(own.mapped());
}

HDC makeContext(const WindowPointer& window, bool whole, const QRegion& visible) {
  DrawingTarget target;
  {
    std::lock_guard guard(windowLock());
    const Window& top = rootOf(*window);
    const RECT& area = whole ? window->window : window->client;
    if (!visible.isEmpty()) target.surface = surfaceFor(*window);
    // The origin is relative to the surface: a client area at (110, 150) in a top-level window at
    // (100, 120) starts at (10, 30).
    target.origin = {area.left - top.window.left, area.top - top.window.top};
    target.visible = visible.translated(-top.window.left, -top.window.top);
    target.screen = {area.left, area.top};
    target.window = window->handle;
    if (!whole && (window->windowClass->style & CS_OWNDC)) {
      // A new entry starts as null. The reference then stores the fresh context in the map, also
      // when the old one could not be given the new target.
      HDC& own = ownContexts()[window->handle];
      if (!own || !retargetWindowContext(own, target)) own = createWindowContext(target);
      return own;
    }
  }
  return createWindowContext(target);
}

}  // namespace platform
