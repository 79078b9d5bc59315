// What the window manager keeps for each window, inside the window's record, and small helpers
// for rectangles that all of its files use. Data that all threads share is never freed here: some
// of them run on while the process ends.
#pragma once

#include <QRegion>
#include <memory>
#include <optional>
#include <string>

#include "platform/messages/window.h"
#include "platform/windows/painting/surface.h"

namespace platform {

// Range and position of one scroll bar.
struct ScrollState {
  int minimum = 0;
  int maximum = 100;
  UINT page = 0;
  int position = 0;
  int tracked = 0;
  UINT disabled = 0;  // ESB_*
};

// A dialog's own memory: how it ends, its default button, where the focus was.
struct DialogState {
  bool modal = false;
  bool ended = false;
  bool shown = false;
  INT_PTR result = 0;
  int number = 0;  // of the template
  int defaultId = 0;
  HWND focus;
  HFONT font;
  HWND disabledOwner;
};

// Guarded by windowLock(), like the record that it belongs to.
struct ScreenPart {
  std::shared_ptr<Surface> surface;  // top-level windows only
  QRegion update;                    // invalid client area, client coordinates
  QRegion frame;                     // invalid non-client area, window coordinates
  bool erase = false;
  bool internalPaint = false;
  std::optional<QRegion> shape;  // window coordinates
  bool activeCaption = false;
  ScrollState bars[2];  // SB_HORZ, SB_VERT
  HICON icons[2];       // ICON_SMALL, ICON_BIG
  HMENU systemMenu;
  bool shownOnScreen = false;
  std::shared_ptr<DialogState> dialog;
};

ScreenPart& screenPart(const Window& window);

inline QRect toQRect(const RECT& rect) {
  return QRect(rect.left, rect.top, rect.right - rect.left, rect.bottom - rect.top);
}
inline RECT toRect(const QRect& rect) {
  return {rect.x(), rect.y(), rect.x() + rect.width(), rect.y() + rect.height()};
}
inline int widthOf(const RECT& rect) { return rect.right - rect.left; }
inline int heightOf(const RECT& rect) { return rect.bottom - rect.top; }
inline bool contains(const RECT& rect, POINT point) { return PtInRect(&rect, point); }

const Window& rootOf(const Window& window);
bool isShown(const Window& window);  // it and all its parents have WS_VISIBLE
DWORD threadOf(HWND window);
std::string windowText(HWND window);
bool isSame(const RECT& a, const RECT& b);

}  // namespace platform
