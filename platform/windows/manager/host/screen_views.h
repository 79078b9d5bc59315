// What program threads tell the screen about their top-level windows. Every call returns at
// once; the screen follows in the same order.
#pragma once

#include <QImage>
#include <QRect>
#include <memory>
#include <string>

#include "platform/kernel/types.h"
#include "platform/windows/painting/surface.h"

namespace platform {

bool hasDesktop();  // false where windows are only pictures, as in tests
// Nobody would see a window, nor answer it: the program ends when it shows the first one.
bool isWithoutScreen();

struct ViewPlace {
  RECT area{};
  bool popup = false;  // menus, tips: never active, no frame of the host
  bool maximized = false;
  bool sizable = false;  // by the person
  bool byHost = false;   // the host has put the window there
};
struct ViewLook {
  ViewPlace place;
  SIZE smallest{};      // that the person may give it
  bool tool = false;    // no entry in the task bar
  bool dialog = false;  // stands over its owner, and hosts give it the keyboard as they should
  bool topmost = false;
  bool activate = false;
  bool enabled = true;
  HWND owner;
  std::string title;
};
void showView(HWND window, std::shared_ptr<Surface> surface, const ViewLook& look);
void hideView(HWND window);
void moveView(HWND window, ViewPlace place);
void raiseView(HWND window);
void lowerView(HWND window);
void activateView(HWND window);
void enableView(HWND window, bool enabled);
void titleView(HWND window, const std::string& title);
void iconView(HWND window, const QImage& icon);
void minimizeView(HWND window);
void dropView(HWND window);
void shapeView(HWND window, const QRegion& shape);
// In image coordinates; empty: none. `takesWords`: input methods may help to write there.
void caretView(HWND window, const QRect& caret, std::optional<bool> takesWords);
// What the person puts together from several keys becomes input as it is. Returns when it has.
void finishComposition();
// False: Enter sends a form of the page that has the keyboard, or presses something there.
bool beginsLineInPage();
void typingPlaceChanged();  // input methods may help now, or not any more

struct PointerShape {
  bool hidden = false;
  int system = 0;  // IDC_* number; 0: the image
  QImage image;
  QPoint hotspot;
};
void shapePointer(const PointerShape& shape);  // over all windows of the program
// The host goes on with a move or, at one of its edges (WMSZ_*), the sizing of a window that the
// mouse took hold of there, as it does for other programs. False: it can't, or the button is up
// again.
bool dragOnHost(HWND window, POINT start, int edge);
// Also outside the program's windows. One that is still to be shown has the mouse from then on.
void grabMouse(HWND window);
void releaseMouse();
// From any thread, also while the surface is locked: a part of the image has changed.
void pictureChanged(HWND window, const QRect& area);

// The true state of mouse and keys, kept by the screen and by tests.
POINT pointerPosition();
void setPointerPosition(POINT position);
bool isKeyDownNow(int key);
void noteKey(int key, bool down);
DWORD mouseKeyState();  // MK_*

}  // namespace platform
