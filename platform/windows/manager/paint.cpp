/*
 * Records which parts of windows need painting and hands out drawing contexts clipped to what can
 * be seen. InvalidateRect, ValidateRect and UpdateWindow all go through RedrawWindow, which
 * changes the window's ScreenPart. BeginPaint takes the waiting regions out of it, sends the frame
 * and erase messages and returns a context limited to the update region; EndPaint closes that
 * round. ScreenPart is read and changed under windowLock(), while messages are sent after it is
 * released, because their handlers may call back into these functions.
 */
#include "platform/windows/manager/paint.h"

#include "platform/windows/manager/host/screen_views.h"
#include "platform/windows/manager/invalid.h"
#include "platform/windows/manager/state.h"

using namespace platform;

namespace {

// Sets the last error when the window is unknown; callers then return their own failure value.
// EndPaint uses findWindow directly and so leaves the error alone.
WindowPointer known(HWND window) {
  WindowPointer record = findWindow(window);
  if (!record) SetLastError(ERROR_INVALID_WINDOW_HANDLE);
  return record;
}

// The part of the client area that a caller names, on the screen. Null: all of it.
QRegion clientPart(const Window& window, const RECT* area) {
  // A client area at (100, 50) turns the rectangle (10, 10)-(30, 30) into (110, 60)-(130, 80) on
  // the screen, and whatever lies outside the client area is cut off.
  const QRegion client(toQRect(window.client));
  if (!area) return client;
  return client & toQRect(*area).normalized().translated(window.client.left, window.client.top);
}

// The window that LockWindowUpdate keeps as it looks. Guarded by windowLock().
struct UpdateLock {
  HWND window;
  bool missed = false;  // somebody has painted in vain
};
UpdateLock& updateLock() {
  static UpdateLock lock;
  return lock;
}
// A window is held when it or one of its ancestors is the locked one. A hit also sets missed,
// which later tells LockWindowUpdate that a redraw is due, so ask only when something is about to
// paint. The caller holds windowLock().
bool isHeld(const Window& window) {
  UpdateLock& lock = updateLock();
  if (!lock.window) return false;
  for (const Window* each = &window; each; each = each->parent.get())
    if (each->handle == lock.window) return lock.missed = true;
  return false;
}

void pushShape(const Window& window) {
  // Only a window without a parent passes its shape to the view. An empty region stands for having
  // no shape.
  if (window.parent) return;
  const auto& shape = screenPart(window).shape;
  shapeView(window.handle, shape ? *shape : QRegion());
}

}  // namespace

HDC GetDCEx(HWND window, HRGN clip, DWORD flags) {
  if (!window) return createWindowContext({});
  const WindowPointer record = known(window);
  if (!record) return nullptr;
  // Stays empty for a held window: the caller still gets a valid context, but nothing drawn with
  // it appears.
  QRegion visible;
  {
    std::lock_guard guard(windowLock());
    Visibility how;
    how.whole = flags & DCX_WINDOW;
    // With DCX_USESTYLE the window's styles decide the clipping and the DCX_CLIP flags are
    // ignored; otherwise only the flags count. A context for the whole window doesn't clip
    // children by style.
    how.clipChildren = flags & DCX_USESTYLE ? (record->style & WS_CLIPCHILDREN) && !how.whole
                                            : (flags & DCX_CLIPCHILDREN) != 0;
    how.clipSiblings =
        (flags & DCX_USESTYLE ? record->style & WS_CLIPSIBLINGS : flags & DCX_CLIPSIBLINGS) != 0;
    // DCX_LOCKWINDOWUPDATE is tested first, so such a caller paints through the lock and isn't
    // noted as having missed anything.
    if ((flags & DCX_LOCKWINDOWUPDATE) || !isHeld(*record)) visible = visiblePart(*record, how);
  }
  // visible is in screen coordinates here, so the caller's region has to be as well.
  if (clip && (flags & DCX_INTERSECTRGN)) visible &= regionOf(clip);
  if (clip && (flags & DCX_EXCLUDERGN)) visible -= regionOf(clip);
  return makeContext(record, flags & DCX_WINDOW, visible);
}
HDC GetDC(HWND window) { return GetDCEx(window, nullptr, DCX_USESTYLE); }
HDC GetWindowDC(HWND window) { return GetDCEx(window, nullptr, DCX_USESTYLE | DCX_WINDOW); }
int ReleaseDC(HWND window, HDC context) {
  if (!context) return 0;
  // An own context isn't deleted. GetDC sets it up again with the full visible part, in place of a
  // narrower clip such as BeginPaint's.
  if (isOwnContext(window, context))
    GetDC(window);  // a program may keep it and paint all that can be seen
  else
    deleteWindowContext(context);
  return 1;
}

HDC BeginPaint(HWND window, PAINTSTRUCT* paint) {
  *paint = {};
  const WindowPointer record = known(window);
  if (!record) return nullptr;
  QRegion update, frame, visible;
  bool erase;
  {
    std::lock_guard guard(windowLock());
    ScreenPart& part = screenPart(*record);
    // The requests are taken out before any message is sent, so whatever a handler invalidates
    // from now on counts for the next round.
    update = std::exchange(part.update, QRegion());
    frame = std::exchange(part.frame, QRegion());
    erase = std::exchange(part.erase, false);
    part.internalPaint = false;
    notePainting(record, true);
    // The frame region is kept relative to the window's corner, but WM_NCPAINT needs it in screen
    // coordinates.
    frame.translate(record->window.left, record->window.top);
    visible = visiblePart(*record, {false, (record->style & WS_CLIPCHILDREN) != 0,
                                    (record->style & WS_CLIPSIBLINGS) != 0}) &
              update.translated(record->client.left, record->client.top);
    // The update region is used up even while the window is held; isHeld has noted the miss, and
    // unlocking invalidates everything again.
    if (isHeld(*record)) visible = QRegion();
    // In client coordinates and cut to the client area: with a client of 200 by 100, an update
    // from (-10, 20) to (50, 130) gives (0, 20)-(50, 100).
    const QRect bounds =
        update.boundingRect() & QRect(0, 0, widthOf(record->client), heightOf(record->client));
    paint->rcPaint = bounds.isEmpty() ? RECT{} : toRect(bounds);
  }
  if (!frame.isEmpty()) {
    const HRGN region = createRegion(frame);
    SendMessage(window, WM_NCPAINT, region.number(), 0);
    // The region lives only as long as the message, so a handler must not keep it.
    DeleteObject(region);
  }
  paint->hdc = makeContext(record, false, visible);
  // Erasing uses the context just made and so stays within the update region. A handler that
  // returns zero hasn't erased, and fErase then leaves that to the caller.
  if (erase) paint->fErase = !SendMessage(window, WM_ERASEBKGND, paint->hdc.number(), 0);
  return paint->hdc;
}

BOOL EndPaint(HWND window, const PAINTSTRUCT* paint) {
  if (paint->hdc) ReleaseDC(window, paint->hdc);
  // Looked up again, because the window may have been destroyed while it was painted.
  if (const WindowPointer record = findWindow(window)) {
    std::lock_guard guard(windowLock());
    notePainting(record, false);
  }
  return TRUE;
}

BOOL RedrawWindow(HWND window, const RECT* area, HRGN region, UINT flags) {
  // Without a window every top-level window is treated in full; area and region are ignored.
  if (!window) {
    for (const WindowPointer& top : topLevelWindows())
      RedrawWindow(top->handle, nullptr, nullptr, flags | RDW_ALLCHILDREN);
    return TRUE;
  }
  const WindowPointer record = known(window);
  if (!record) return FALSE;
  {
    std::lock_guard guard(windowLock());
    // A region wins over a rectangle. Both come in client coordinates and are moved to the screen.
    QRegion part = region ? regionOf(region).translated(record->client.left, record->client.top) &
                                toQRect(record->client)
                          : clientPart(*record, area);
    // Only when nothing is named does RDW_FRAME widen the part to the whole window.
    if ((flags & RDW_FRAME) && !region && !area) part = QRegion(toQRect(record->window));
    // RDW_ALLCHILDREN wins when both child flags are given.
    const ChildrenToo children = flags & RDW_ALLCHILDREN  ? ChildrenToo::all
                                 : flags & RDW_NOCHILDREN ? ChildrenToo::none
                                                          : ChildrenToo::byStyle;
    if (flags & RDW_INVALIDATE)
      invalidate(record, part, flags & RDW_ERASE, flags & RDW_FRAME, children);
    if (flags & RDW_VALIDATE) validate(record, part, flags & RDW_NOFRAME);
    ScreenPart& own = screenPart(*record);
    if (flags & RDW_INTERNALPAINT) wantInternalPaint(record);
    if (flags & RDW_NOINTERNALPAINT) own.internalPaint = false;
    if ((flags & RDW_NOERASE) && (flags & RDW_VALIDATE)) own.erase = false;
  }
  // Comes after the lock is released, since painting runs handlers that need the lock again
  // through BeginPaint.
  if (flags & (RDW_UPDATENOW | RDW_ERASENOW))
    runOnOwner(record, [&] { paintNow(record, !(flags & RDW_NOCHILDREN)); });
  return TRUE;
}

BOOL InvalidateRect(HWND window, const RECT* area, BOOL erase) {
  return RedrawWindow(window, area, nullptr,
                      window ? RDW_INVALIDATE | (erase ? RDW_ERASE : 0)
                             : RDW_INVALIDATE | RDW_ERASE | RDW_FRAME | RDW_ALLCHILDREN);
}
BOOL ValidateRect(HWND window, const RECT* area) {
  return RedrawWindow(window, area, nullptr, RDW_VALIDATE);
}
// Marks nothing as invalid; it only has painted at once what is already waiting.
BOOL UpdateWindow(HWND window) { return RedrawWindow(window, nullptr, nullptr, RDW_UPDATENOW); }

BOOL GetUpdateRect(HWND window, RECT* area, BOOL erase) {
  const HRGN region = CreateRectRgn(0, 0, 0, 0);
  const int kind = GetUpdateRgn(window, region, erase);
  if (area) GetRgnBox(region, area);
  DeleteObject(region);
  // ERROR and NULLREGION both rank below the other kinds, so an unknown window and an empty update
  // region give FALSE alike.
  return kind > NULLREGION;
}

// Copies the update region and leaves it waiting, unlike BeginPaint. With erase, the pending erase
// is taken out, so it happens once, and the message is sent outside the lock.
int GetUpdateRgn(HWND window, HRGN region, BOOL erase) {
  const WindowPointer record = known(window);
  if (!record) return ERROR;
  QRegion update;
  bool wanted = false;
  {
    std::lock_guard guard(windowLock());
    ScreenPart& part = screenPart(*record);
    update = part.update;
    if (erase) wanted = std::exchange(part.erase, false);
  }
  if (wanted) {
    const HDC context = GetDC(window);
    SendMessage(window, WM_ERASEBKGND, context.number(), 0);
    ReleaseDC(window, context);
  }
  const HRGN copy = createRegion(update);
  const int kind = CombineRgn(region, copy, nullptr, RGN_COPY);
  DeleteObject(copy);
  return kind;
}

int ExcludeUpdateRgn(HDC context, HWND window) {
  RECT area;
  // With nothing waiting to be painted, the clip stays as it is and its kind is returned.
  if (!GetUpdateRect(window, &area, FALSE)) return GetClipBox(context, &area);
  return ExcludeClipRect(context, area.left, area.top, area.right, area.bottom);
}

BOOL LockWindowUpdate(HWND window) {
  HWND before;
  bool missed;
  {
    std::lock_guard guard(windowLock());
    UpdateLock& lock = updateLock();
    // One window can be held at a time. The lock is refused while the earlier window still exists,
    // but one that has since been destroyed doesn't block it.
    if (window && (!findWindow(window) || findWindow(lock.window))) return FALSE;
    before = std::exchange(lock.window, window);
    missed = std::exchange(lock.missed, false);
  }
  // Unlocking redraws only if somebody painted in vain, and only if the window still exists.
  if (!window && missed && findWindow(before))
    RedrawWindow(before, nullptr, nullptr,
                 RDW_INVALIDATE | RDW_ERASE | RDW_FRAME | RDW_ALLCHILDREN);
  return TRUE;
}

int SetWindowRgn(HWND window, HRGN region, BOOL redraw) {
  const WindowPointer record = known(window);
  if (!record) return 0;
  {
    std::lock_guard guard(windowLock());
    auto& shape = screenPart(*record).shape;
    if (region)
      shape = regionOf(region);
    else
      shape.reset();
    pushShape(*record);
  }
  // On success the region handle is used up here, after its shape has been stored, so the caller
  // must not use it again. On failure above it stays with the caller.
  if (region) DeleteObject(region);
  if (redraw) {
    RedrawWindow(window, nullptr, nullptr,
                 RDW_INVALIDATE | RDW_ERASE | RDW_FRAME | RDW_ALLCHILDREN);
    // A changed shape can lay bare what was behind the window, so the parent has to paint as well.
    if (const HWND parent = GetAncestor(window, GA_PARENT); parent && findWindow(parent))
      RedrawWindow(parent, nullptr, nullptr, RDW_INVALIDATE | RDW_ERASE | RDW_ALLCHILDREN);
  }
  return 1;
}

// Moves pixels within the clip and reports what the move laid bare. With a limit from 0 to 100 and
// dy = -10, the target is 0 to 90, copied from 10 to 100, and 90 to 100 is uncovered. Without a
// scroll rectangle the whole clip box moves.
BOOL ScrollDC(HDC context, int dx, int dy, const RECT* scroll, const RECT* clip, HRGN uncovered,
              RECT* uncoveredBox) {
  RECT limit;
  if (GetClipBox(context, &limit) == ERROR) return FALSE;
  if (clip) IntersectRect(&limit, &limit, clip);
  RECT moving = scroll ? *scroll : limit;
  RECT target = moving;
  OffsetRect(&target, dx, dy);
  IntersectRect(&target, &target, &limit);
  if (!IsRectEmpty(&target))
    BitBlt(context, target.left, target.top, widthOf(target), heightOf(target), context,
           target.left - dx, target.top - dy, SRCCOPY);
  // Cut only after the target has been derived from the full rectangle; uncovered parts outside
  // the limit don't count.
  IntersectRect(&moving, &moving, &limit);
  const QRegion rest = QRegion(toQRect(moving)) - toQRect(target);
  if (uncovered) {
    const HRGN copy = createRegion(rest);
    CombineRgn(uncovered, copy, nullptr, RGN_COPY);
    DeleteObject(copy);
  }
  if (uncoveredBox) *uncoveredBox = rest.isEmpty() ? RECT{} : toRect(rest.boundingRect());
  return TRUE;
}

// Scrolls in three steps: waiting updates are shifted and child places noted under the lock, then
// the pixels move, then children are moved and the uncovered rest is invalidated.
int ScrollWindowEx(HWND window, int dx, int dy, const RECT* scroll, const RECT* clip,
                   HRGN uncovered, RECT* uncoveredBox, UINT flags) {
  const WindowPointer record = known(window);
  if (!record) return ERROR;
  RECT client;
  GetClientRect(window, &client);
  RECT area = scroll ? *scroll : client;
  RECT limit = client;
  if (clip) IntersectRect(&limit, &limit, clip);
  std::vector<std::pair<HWND, RECT>> moved;
  QRegion hidden;  // what lay below other windows has no picture to move
  bool clipSiblings;
  {
    // What waited to be painted moves with the picture.
    std::lock_guard guard(windowLock());
    ScreenPart& part = screenPart(*record);
    // Without this shift, an area already waiting for paint would move on screen while its old
    // place was repainted.
    const QRegion moving = part.update & toQRect(area);
    if (!moving.isEmpty())
      part.update = (part.update - moving) + (moving.translated(dx, dy) & toQRect(limit));
    clipSiblings = record->style & WS_CLIPSIBLINGS;
    const Visibility how{false, !(flags & SW_SCROLLCHILDREN) && (record->style & WS_CLIPCHILDREN),
                         clipSiblings};
    const QRegion seen =
        visiblePart(*record, how).translated(-record->client.left, -record->client.top);
    // Pixels covered by another window can't be copied, so where they would have landed must be
    // painted too.
    hidden = (QRegion(toQRect(area)) - seen).translated(dx, dy) & toQRect(limit);
    if (flags & SW_SCROLLCHILDREN)
      for (const WindowPointer& child : record->children) {
        RECT place = child->window;
        OffsetRect(&place, -record->client.left, -record->client.top);
        RECT common;
        if (!scroll || IntersectRect(&common, &place, scroll))
          moved.emplace_back(child->handle, place);
      }
  }
  const HRGN rest = CreateRectRgn(0, 0, 0, 0);
  // DCX_CLIPCHILDREN is left out, so the children's pixels are moved together with the window's.
  const DWORD withChildren = clipSiblings ? DCX_CLIPSIBLINGS : 0;
  const HDC context =
      GetDCEx(window, nullptr, flags & SW_SCROLLCHILDREN ? withChildren : DCX_USESTYLE);
  ScrollDC(context, dx, dy, &area, &limit, rest, nullptr);
  ReleaseDC(window, context);
  if (!hidden.isEmpty()) {
    const HRGN more = createRegion(hidden);
    CombineRgn(rest, rest, more, RGN_OR);
    DeleteObject(more);
  }
  if (uncoveredBox) GetRgnBox(rest, uncoveredBox);
  // SWP_NOREDRAW fits because the children's pixels have already moved with the copy.
  for (const auto& [child, place] : moved)
    SetWindowPos(child, nullptr, place.left + dx, place.top + dy, 0, 0,
                 SWP_NOSIZE | SWP_NOZORDER | SWP_NOACTIVATE | SWP_NOREDRAW);
  if (flags & (SW_INVALIDATE | SW_ERASE))
    RedrawWindow(window, nullptr, rest,
                 RDW_INVALIDATE | (flags & SW_ERASE ? RDW_ERASE : 0) |
                     (flags & SW_SCROLLCHILDREN ? RDW_ALLCHILDREN : 0));
  RECT box;
  const int kind =
      uncovered ? CombineRgn(uncovered, rest, nullptr, RGN_COPY) : GetRgnBox(rest, &box);
  DeleteObject(rest);
  return kind;
}

// Children move along only when the whole client area scrolls; a given rectangle leaves them in
// place.
BOOL ScrollWindow(HWND window, int dx, int dy, const RECT* scroll, const RECT* clip) {
  return ScrollWindowEx(window, dx, dy, scroll, clip, nullptr, nullptr,
                        SW_INVALIDATE | SW_ERASE | (scroll ? 0 : SW_SCROLLCHILDREN)) != ERROR;
}
