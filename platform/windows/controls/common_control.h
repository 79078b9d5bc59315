// What the common controls have in common: how they are painted and tell their parent, which font
// they write with, and a few helpers for texts and drawing. A control's object may outlive its
// window for the length of a notification; whoever tells the parent something looks at alive()
// before going on.
#pragma once

#include <string>
#include <string_view>

#include "platform/kernel/characters.h"
#include "platform/kernel/letters.h"
#include "platform/windows/controls/common_control_types.h"
#include "platform/windows/manager/control_procedure.h"
#include "platform/windows/manager/input/input.h"
#include "platform/windows/manager/paint.h"
#include "platform/windows/manager/state.h"
#include "platform/windows/manager/system.h"

namespace platform {

class CommonControl {
 public:
  explicit CommonControl(HWND window) : window_(window), record_(findWindow(window)) {}
  CommonControl(const CommonControl&) = delete;
  CommonControl& operator=(const CommonControl&) = delete;

 protected:
  virtual ~CommonControl() = default;
  virtual void paint(HDC context) = 0;  // all of the client area

  DWORD style() const {
    std::lock_guard guard(windowLock());
    return record_->style;
  }
  bool has(DWORD bits) const { return (style() & bits) == bits; }
  void changeStyle(DWORD remove, DWORD add);
  bool alive() const {
    std::lock_guard guard(windowLock());
    return !record_->destroyed;
  }
  RECT clientArea() const;
  HFONT font() const;
  void invalidate(const RECT* area = nullptr, bool erase = false) const {
    InvalidateRect(window_, area, erase);
  }

  HWND receiver() const;
  UINT_PTR number() const {
    std::lock_guard guard(windowLock());
    return record_->parent ? record_->id : 0;
  }
  template <class Record>
  LRESULT notify(UINT code, Record& record) const {
    auto& head = reinterpret_cast<NMHDR&>(record);
    head = {window_, number(), code};
    const HWND target = receiver();
    return target ? SendMessage(target, WM_NOTIFY, head.idFrom, reinterpret_cast<LPARAM>(&record))
                  : 0;
  }
  LRESULT notify(UINT code) const {
    NMHDR head{};
    return notify(code, head);
  }
  // One stage of custom drawing, answered with CDRF_*.
  LRESULT notifyDraw(HDC context, DWORD stage, DWORD_PTR item, const RECT& area, UINT state) const;

  // Draws an item between the parent's turns, unless the parent has drawn it itself. `whole` is
  // what it answered before the first item.
  template <class Draw>
  void drawInTurns(HDC context, LRESULT whole, DWORD_PTR item, const RECT& area, UINT state,
                   const Draw& draw) const {
    if (!alive()) return;
    const bool asks = whole & CDRF_NOTIFYITEMDRAW;
    const LRESULT answer =
        asks ? notifyDraw(context, CDDS_ITEMPREPAINT, item, area, state) : CDRF_DODEFAULT;
    if (alive() && !(answer & CDRF_SKIPDEFAULT)) draw();
    if (alive() && (answer & CDRF_NOTIFYPOSTPAINT))
      notifyDraw(context, CDDS_ITEMPOSTPAINT, item, area, state);
  }

  // Puts a bar along the edge of its parent that its CCS_ styles name.
  void alignBar(int height);

  // For all that a control has no answer of its own to.
  LRESULT answerUsual(UINT message, WPARAM wParam, LPARAM lParam);

  HWND window_;
  WindowPointer record_;  // looked at at every turn, faster than by its handle
  HFONT font_;
  HWND receiver_;  // in place of the parent
};

// A context of the screen with a font in it, for measuring.
class Measure {
 public:
  explicit Measure(HFONT font);
  ~Measure();
  Measure(const Measure&) = delete;
  Measure& operator=(const Measure&) = delete;
  operator HDC() const { return context_; }
  int width(std::string_view text) const;
  int height() const { return metrics().tmHeight; }
  int averageWidth() const { return metrics().tmAveCharWidth; }

 private:
  TEXTMETRIC metrics() const;
  HDC context_;
  HGDIOBJ old_;
};

// Cuts what doesn't fit; the buffer always ends in a zero.
int copyText(std::string_view text, LPSTR buffer, int size);  // gives its length there
inline std::string textFrom(LPCSTR text) { return text ? text : std::string(); }

SIZE imageSize(HIMAGELIST list);  // 0, 0 without a list
void fillRect(HDC context, const RECT& area, COLORREF color);
void fillDots(HDC context, const RECT& area);  // every second pixel light: a button that is down
void drawDottedLine(HDC context, POINT from, POINT to, COLORREF color);
// The picture of an item that is dragged along with the mouse: an image and its label.
HIMAGELIST makeDragImage(HIMAGELIST images, int image, const std::string& label, HFONT font);
// An unchecked and a checked box; a tree counts its state images from a blank one on.
HIMAGELIST makeCheckImages(int width, int height, bool blankFirst);

// How the mouse and the modifier keys stand, for the message being handled.
inline bool isHeld(int key) { return GetKeyState(key) < 0; }
bool isBeyondDrag(POINT start, POINT now);
void trackLeaving(HWND window);  // WM_MOUSELEAVE comes once the mouse has gone

// Finds items by their first letters. Letters that follow soon belong together; the same letter
// again means the next item that begins with it.
class TypedSearch {
 public:
  bool add(char letter);  // false: the rest of the letter is still to come
  void keepLast();        // what was typed before it led nowhere
  const std::string& text() const { return typed_; }
  std::string wanted() const;  // what the item must begin with
  bool startsBehind() const;   // look behind the current item, not at it
 private:
  std::string typed_;
  TypedBytes bytes_;
  DWORD last_ = 0;
};

void registerAnimation();
void registerHeader();
void registerIPAddress();
void registerListView();
void registerProgress();
void registerRebar();
void registerStatusBar();
void registerTabControl();
void registerToolbar();
void registerTooltips();
void registerTrackbar();
void registerTreeView();
void registerUpDown();

}  // namespace platform
