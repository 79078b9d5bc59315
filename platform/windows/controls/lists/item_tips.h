// The tips of a control whose items have texts of their own: one tool that moves along with the
// mouse from item to item. The tips ask the control for the text (TTN_NEEDTEXT), by the item's
// number.
#pragma once

#include "platform/messages/messages.h"

namespace platform {

class ItemTips {
 public:
  HWND window() const { return tips_; }
  void create(HWND control);  // unless there are some
  HWND use(HWND tips);        // the program's own; gives the ones before
  void end();                 // with the control's window
  // An empty area: the mouse is over no item.
  void pointAt(HWND control, UINT_PTR item, const RECT& area);
  void relay(HWND control, UINT message, WPARAM wParam, LPARAM lParam) const;

 private:
  HWND tips_;
  bool own_ = false;
  UINT_PTR item_ = 0;
  RECT area_{};
};

}  // namespace platform
