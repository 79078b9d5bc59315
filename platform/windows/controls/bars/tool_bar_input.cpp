// What mouse and keyboard do with a tool bar.
#include <algorithm>

#include "platform/windows/controls/bars/tool_bar_control.h"
#include "platform/windows/manager/dialogs/dialogs.h"
#include "platform/windows/manager/menus/menus.h"

namespace platform {

// Turns mouse and keyboard events into hot buttons, presses, menus and commands. A mouse press
// goes through press(), follow() and release(), which share pressed_ and inside_; a click that
// holds ends in click(), which sends WM_COMMAND. Keys move the hot button with nextHot() and
// setHot(), and dropDown() serves both ways in. Notifications run the program's code, which may
// destroy the bar or change its buttons, so alive() and at() are asked again before members or
// buttons are used afterwards.
void Toolbar::setHot(int index, DWORD reason) {
  const Button* const now = at(index);
  if (now && (!now->in(TBSTATE_ENABLED) || now->isSeparator())) index = -1;
  if (index == hot_) return;
  const Button* const before = at(hot_);
  if (isFlat()) {
    NMTBHOTITEM told{};
    told.idOld = before ? before->data.idCommand : 0;
    told.idNew = at(index) ? at(index)->data.idCommand : 0;
    told.dwFlags = reason | (before ? 0 : HICF_ENTERING) | (index < 0 ? HICF_LEAVING : 0);
    if (notify(TBN_HOTITEMCHANGE, told) || !alive()) return;
  }
  for (const int each : {hot_, index})
    if (const Button* const button = at(each)) invalidate(&button->area, true);
  hot_ = index;
}

// The tip window learns of the mouse only through the messages relayed to it, and updateTips() has
// to come first so that it compares them with the buttons' present places.
void Toolbar::relay(UINT message, WPARAM wParam, LPARAM lParam) {
  if (!tips_) return;
  updateTips();
  MSG event{window_, message, wParam, lParam, 0, {}};
  SendMessage(tips_, TTM_RELAYEVENT, 0, reinterpret_cast<LPARAM>(&event));
}

// False: the click is a command after all.
bool Toolbar::dropDown(int index) {
  // The index must be that of an existing button, as nothing here checks for null. After the
  // notification the pointer isn't used again, since the program may have changed the buttons.
  Button* const button = at(index);
  NMTOOLBAR told{};
  told.iItem = button->data.idCommand;
  told.tbButton = button->data;
  // A button without room has no visible place, so its menu is to open at the area that stands for
  // it.
  told.rcButton = isClipped(*button) ? moreArea() : button->area;
  onArrow_ = hasArrow(*button) && !button->is(BTNS_WHOLEDROPDOWN);
  pressed_ = index;
  inside_ = true;
  invalidate(&button->area, true);
  // Paints the pressed look now, because the program usually runs its menu inside the notification
  // and doesn't return until that is closed.
  UpdateWindow(window_);
  const LRESULT answer = notify(TBN_DROPDOWN, told);
  if (!alive()) return true;
  // The press on this very button that closed its menu doesn't open it again.
  MSG press;
  // Looks first without removing, so that a click elsewhere stays in the queue.
  if (PeekMessage(&press, window_, WM_LBUTTONDOWN, WM_LBUTTONDBLCLK, PM_NOREMOVE) &&
      PtInRect(&told.rcButton, pointOf(press.lParam)))
    PeekMessage(&press, window_, WM_LBUTTONDOWN, WM_LBUTTONDBLCLK, PM_REMOVE);
  pressed_ = -1;
  onArrow_ = inside_ = false;
  invalidate(nullptr, true);
  return answer == TBDDRET_DEFAULT;
}

// A button without a text goes by its tip.
std::string Toolbar::nameOf(const Button& button) {
  // Asks the bar's own window as the tip window would, with the command as the number. lpszText
  // starts at the buffer inside the structure, so an answer written there is found as well as one
  // given by pointer.
  if (!button.text.empty()) return button.text;
  NMTTDISPINFO ask{};
  ask.lpszText = ask.szText;
  ask.hdr = {tips_, static_cast<UINT_PTR>(button.data.idCommand), TTN_NEEDTEXT};
  SendMessage(window_, WM_NOTIFY, ask.hdr.idFrom, reinterpret_cast<LPARAM>(&ask));
  return textFrom(ask.lpszText);
}

void Toolbar::showMore() {
  const HMENU menu = CreatePopupMenu();
  for (int i = 0; alive() && i < count(); ++i) {
    // A copy, because nameOf() sends a message and the buttons may change before it returns.
    const Button button = buttons_[static_cast<std::size_t>(i)];
    if (button.isSeparator() || button.in(TBSTATE_HIDDEN) || !isClipped(button)) continue;
    AppendMenu(menu,
               MF_STRING | (button.in(TBSTATE_ENABLED) ? 0u : MF_GRAYED) |
                   (button.in(TBSTATE_CHECKED) ? MF_CHECKED : 0u),
               static_cast<UINT_PTR>(i + 1), nameOf(button).c_str());
  }
  if (alive()) {
    const RECT area = moreArea();
    POINT corner{area.left, area.bottom};
    ClientToScreen(window_, &corner);
    // TPM_RETURNCMD gives 0 when nothing is chosen, so items are numbered from 1: button 4 is item
    // 5 and comes back as 4, while a cancelled menu gives -1, which is no button.
    const int chosen = TrackPopupMenu(menu, TPM_RETURNCMD | TPM_NONOTIFY, corner.x, corner.y, 0,
                                      window_, nullptr) -
                       1;
    const Button* const button = alive() ? at(chosen) : nullptr;
    if (button && (!button->is(TBSTYLE_DROPDOWN) || dropDown(chosen)) && alive() && at(chosen))
      click(chosen);
  }
  DestroyMenu(menu);
}

void Toolbar::press(POINT point) {
  if (const RECT more = moreArea(); PtInRect(&more, point)) return showMore();
  const int index = hit(point);
  const Button* const button = at(index);
  if (!button || !button->in(TBSTATE_ENABLED)) return;
  // True if the arrow isn't a part of its own. Otherwise only the last 13 pixels drop down: in a
  // button from 0 to 36 that is from x = 23 on. The 13 must agree with arrowWidth in the painting.
  const bool whole = !hasArrow(*button) || button->is(BTNS_WHOLEDROPDOWN);
  if ((button->is(TBSTYLE_DROPDOWN) && (whole || point.x >= button->area.right - 13)) ||
      button->is(BTNS_WHOLEDROPDOWN)) {
    if (dropDown(index) || !alive() || !at(index)) return;
  }
  pressed_ = index;
  inside_ = true;
  // With the capture the bar hears of the release even when the pointer has left the window.
  SetCapture(window_);
  invalidate(&at(index)->area, true);
  NMTOOLBAR told{};
  told.iItem = at(index)->data.idCommand;
  notify(TBN_BEGINDRAG, told);
}

void Toolbar::follow(POINT point) {
  const int index = hit(point);
  if (pressed_ < 0) {
    setHot(index, HICF_MOUSE);
    if (alive()) trackLeaving(window_);
    return;
  }
  // While a button is held the hot one stays as it is; the held one only goes up and down as the
  // pointer leaves it and returns.
  const bool inside = index == pressed_;
  if (inside == inside_) return;
  inside_ = inside;
  if (const Button* const button = at(pressed_)) invalidate(&button->area, true);
}

void Toolbar::release(POINT point) {
  // Cleared before anything else, since ReleaseCapture() sends WM_CAPTURECHANGED at once and must
  // not find a press still going on.
  const int pressed = std::exchange(pressed_, -1);
  const bool inside = inside_ && hit(point) == pressed;
  inside_ = false;
  if (pressed < 0) return;
  if (GetCapture() == window_) ReleaseCapture();
  if (!alive() || !at(pressed)) return;
  invalidate(&at(pressed)->area, true);
  NMTOOLBAR told{};
  told.iItem = at(pressed)->data.idCommand;
  notify(TBN_ENDDRAG, told);
  if (alive() && inside && at(pressed)) click(pressed);
  if (!alive()) return;
  // Sent wherever the button was released; outside the pressed one the item is -1.
  notifyMouse(NM_CLICK, inside ? at(pressed) : nullptr, point);
}

LRESULT Toolbar::notifyMouse(UINT code, const Button* button, POINT point) const {
  NMMOUSE told{};
  told.dwItemSpec =
      button ? static_cast<DWORD_PTR>(button->data.idCommand) : static_cast<DWORD_PTR>(-1);
  told.pt = point;
  return notify(code, told);
}

void Toolbar::click(int index) {
  Button& button = *at(index);
  // The index must be valid. WM_COMMAND has only the low 16 bits for the command, so 0x10005 would
  // arrive as 5.
  const int command = button.data.idCommand;
  if (button.is(TBSTYLE_CHECK)) {
    // One of a group stays down.
    if (!button.is(TBSTYLE_GROUP))
      setChecked(button, !button.in(TBSTATE_CHECKED));
    else if (!button.in(TBSTATE_CHECKED))
      setChecked(button, true);
  }
  SendMessage(receiver(), WM_COMMAND, MAKEWPARAM(command, 0), window_.number());
}

// Goes around the bar at most once, ending with the button it started from. With 5 buttons, from
// -1 forward gives 0 and from 0 backward gives (0 - 1 + 5) % 5 = 4. Without buttons the loop
// doesn't run, so nothing is divided by zero.
int Toolbar::nextHot(int from, int direction) {
  for (int i = 0; i < count(); ++i) {
    from = (from + direction + count()) % count();
    const Button& button = buttons_[static_cast<std::size_t>(from)];
    if (!button.isSeparator() && !button.in(TBSTATE_HIDDEN) && button.in(TBSTATE_ENABLED))
      return from;
  }
  return -1;
}

bool Toolbar::pressKey(int key) {
  switch (key) {
    case VK_LEFT:
    case VK_UP:
      // With nothing hot it starts from 0, so the first step back lands on the last button.
      setHot(nextHot(hot_ < 0 ? 0 : hot_, -1), HICF_ARROWKEYS);
      return true;
    case VK_RIGHT:
      setHot(nextHot(hot_, 1), HICF_ARROWKEYS);
      return true;
    case VK_DOWN:
      if (at(hot_) && (at(hot_)->is(TBSTYLE_DROPDOWN) || at(hot_)->is(BTNS_WHOLEDROPDOWN)))
        dropDown(hot_);
      else
        setHot(nextHot(hot_, 1), HICF_ARROWKEYS);
      return true;
    case VK_SPACE:
    case VK_RETURN:
      if (at(hot_)) click(hot_);
      return true;
    case VK_ESCAPE:
      setHot(-1, HICF_OTHER);
      // The hot button is dropped, but the key counts as unused and is left to the caller.
      return false;
    default:
      return false;
  }
}

}  // namespace platform
