// What of a window can be seen, and what of it waits to be painted. All regions are in screen
// coordinates. Callers hold windowLock() unless a comment says otherwise.
#pragma once

#include <QRegion>

#include "platform/messages/window.h"
#include "platform/windows/painting/surface.h"

namespace platform {

struct Visibility {
  bool whole = false;  // with the non-client area
  bool clipChildren = false;
  bool clipSiblings = false;
};
QRegion visiblePart(const Window& window, const Visibility& how);

enum class ChildrenToo { byStyle, all, none };
void invalidate(const WindowPointer& window, const QRegion& area, bool erase, bool frame,
                ChildrenToo children);
void validate(const WindowPointer& window, const QRegion& area, bool frame);
void wantInternalPaint(const WindowPointer& window);  // WM_PAINT comes also to a valid window
bool wantsPaint(const Window& window);
bool isFrameInvalid(const Window& window);  // all of it
HWND nextToPaint(const ThreadQueue& queue, HWND within);
// From BeginPaint to EndPaint.
void notePainting(const WindowPointer& window, bool begins);
// Whether something in a top-level window is being painted or waits for it.
bool isPictureUnfinished(HWND topLevel);

// Without the lock. Sends WM_PAINT to the window and its children of this thread; first to those
// parents that would paint over it later.
void paintNow(const WindowPointer& window, bool children);

// The surface of the window's top-level window, with its image as large as that window.
std::shared_ptr<Surface> surfaceFor(const Window& window);
void fitSurface(const Window& top);

// A window of a class with CS_OWNDC has one context for its client area, which keeps its
// attributes and ends with the window.
HDC makeContext(const WindowPointer& window, bool whole, const QRegion& visible);
bool isOwnContext(HWND window, HDC context);  // without the lock, as the next one
void dropOwnContext(HWND window);

}  // namespace platform
