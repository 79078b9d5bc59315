/*
 * Runs the modal loop of a menu: it takes the thread's messages, turns them into selections and
 * openings, and returns the command chosen. The popups form a stack in which each one after the
 * first was opened from the one before, and closing starts at its end. Every way in calls begin(),
 * opens or selects something and then calls run(). A handler ends the visit by setting done_ and
 * leaves the closing to run(), which also gives back the capture and tells the owner.
 */
#include "platform/windows/manager/menus/menu_session.h"

#include <algorithm>
#include <atomic>

#include "platform/kernel/letters.h"
#include "platform/windows/manager/host/hardware.h"
#include "platform/windows/manager/host/screen_views.h"
#include "platform/windows/manager/input/input.h"
#include "platform/windows/manager/input/input_state.h"
#include "platform/windows/manager/loops.h"
#include "platform/windows/manager/menus/menu_bar.h"
#include "platform/windows/manager/paint.h"
#include "platform/windows/manager/settings.h"
#include "platform/windows/manager/state.h"
#include "platform/windows/manager/system.h"

namespace platform {

namespace {
constexpr int wheelDistance = 51;  // about three items
constexpr UINT crossingTime = 300;  // milliseconds
thread_local MenuSession* innermost = nullptr;
std::atomic<int> openCount = 0;
}  // namespace

MenuSession::MenuSession(HWND owner, UINT flags) : owner_(owner), flags_(flags) {
  // Sessions of one thread form a chain, and the destructor puts the previous one back. They must
  // therefore end in the reverse order of their making, as local objects do.
  before_ = std::exchange(innermost, this);
  ++openCount;
  typingPlaceChanged();
}
MenuSession::~MenuSession() {
  innermost = before_;
  --openCount;
  typingPlaceChanged();
}
bool MenuSession::isAnyOpen() { return openCount > 0; }
MenuSession* MenuSession::current() { return innermost; }

MenuSession::Result MenuSession::trackPopup(HMENU menu, POINT place, const RECT* exclude,
                                            bool system) {
  begin(menu);
  // press() compares with this rectangle to recognise the button that opened the menu.
  if (exclude) opener_ = *exclude;
  openPopup(menu, place, exclude, system, 0);
  return run();
}

MenuSession::Result MenuSession::trackBar(POINT press) {
  bar_ = GetMenu(owner_);
  begin(bar_);
  // The button is still down, so release() has to tell the end of this press from a later click.
  openedByPress_ = true;
  selectBar(barAt(press), true);
  return run();
}

MenuSession::Result MenuSession::trackBarByKey(char key) {
  bar_ = GetMenu(owner_);
  begin(bar_);
  if (!key) {
    selectBar(0, false);
    return run();
  }
  const std::vector<MenuItem> items = itemsOf(bar_);
  for (size_t i = 0; i < items.size(); ++i)
    if (mnemonicOf(items[i].text) == std::string(1, lowerCase(key))) {
      selectBar(static_cast<int>(i), true);
      // An item that is disabled or has no popup is only selected, and the loop waits for more
      // input.
      if (!popups_.empty()) selectFirst();
      return run();
    }
  MessageBeep(0);
  // run() then skips its loop but still undoes what begin() did.
  done_ = true;
  return run();
}

void MenuSession::stop() {
  done_ = true;
  PostMessage(owner_, WM_NULL, 0, 0);  // the loop may be waiting
}

bool MenuSession::itemRect(HMENU menu, UINT position, RECT& area) const {
  for (const auto& popup : popups_) {
    if (popup->menu != menu || position >= popup->items.size()) continue;
    area = popup->placeOnScreen(position);
    return true;
  }
  return false;
}

void MenuSession::begin(HMENU menu) {
  if (tells()) {
    SendMessage(owner_, WM_ENTERMENULOOP, !bar_, 0);
    SendMessage(owner_, WM_SETCURSOR, owner_.number(), MAKELPARAM(HTCAPTION, WM_MOUSEMOVE));
    SendMessage(owner_, WM_INITMENU, menu.number(), 0);
  }
  // The loop in run() lasts only while the owner keeps this capture.
  SetCapture(owner_);
  opened_ = pointerPosition();
}

MenuSession::Result MenuSession::run() {
  chooseForTest();
  // A visit to the bar goes on without popups, since its items can be selected alone; any other
  // ends with its last popup. step() may wait for a message, so it is asked last.
  while (!done_ && !(popups_.empty() && !bar_) && GetCapture() == owner_ && step()) {
  }
  endCrossing();
  while (!popups_.empty()) closeLast();
  if (bar_) selectBar(noMenuItem, false);
  if (GetCapture() == owner_) ReleaseCapture();
  releaseMouse();
  if (tells() && IsWindow(owner_)) {
    SendMessage(owner_, WM_MENUSELECT, MAKEWPARAM(0, 0xFFFF), 0);
    SendMessage(owner_, WM_EXITMENULOOP, !bar_, 0);
  }
  endMenuOf(owner_);
  if (pressOutside_) returnPress(*pressOutside_);
  return result_;
}

bool MenuSession::step() {
  MSG message;
  // Sent when the queue is empty, before the wait. The program may end the menu in its answer, so
  // done_ is looked at again before taking a message.
  if (!PeekMessage(&message, nullptr, 0, 0, PM_NOREMOVE) && tells())
    SendMessage(owner_, WM_ENTERIDLE, MSGF_MENU,
                popups_.empty() ? 0 : static_cast<LPARAM>(popups_.back()->window.number()));
  if (done_) return false;
  if (!takeMessage(message)) return false;
  if (!CallMsgFilter(&message, MSGF_MENU)) handle(message);
  return IsWindow(owner_);
}

void MenuSession::handle(const MSG& message) {
  switch (message.message) {
    case WM_MOUSEMOVE:
      hover(message.pt);
      break;
    case WM_LBUTTONDBLCLK:
      // The first click opened the system menu, so the second arrives here, outside the popups.
      // Other double clicks count as presses.
      if (!popups_.empty() && popups_.front()->system && !popupAt(message.pt)) {
        result_ = {SC_CLOSE, true, true};  // the second click on the window's icon
        done_ = true;
        break;
      }
      [[fallthrough]];
    case WM_LBUTTONDOWN:
    case WM_RBUTTONDOWN:
    case WM_RBUTTONDBLCLK:
      press(message);
      break;
    case WM_LBUTTONUP:
      release(message.pt);
      break;
    case WM_RBUTTONUP:
      if (flags_ & TPM_RIGHTBUTTON) release(message.pt);
      break;
    case WM_KEYDOWN:
    case WM_SYSKEYDOWN:
      // What key() does not handle comes back as a character message for character().
      if (!key(static_cast<int>(message.wParam))) TranslateMessage(&message);
      break;
    case WM_CHAR:
    case WM_SYSCHAR:
      character(static_cast<char>(message.wParam));
      break;
    case WM_MOUSEWHEEL:
      // One notch of 120 towards the user gives 120 * 51 / 120 = 51. Multiplying first keeps parts
      // of a notch: 40 gives 17.
      if (OpenPopup* const popup = popupAt(message.pt))
        popup->scrollBy(-static_cast<SHORT>(HIWORD(message.wParam)) * wheelDistance / WHEEL_DELTA);
      break;
    case WM_KEYUP:
    case WM_SYSKEYUP:
    case WM_MBUTTONDOWN:
    case WM_MBUTTONUP:
      break;
    case WM_TIMER:
      // Timers of the program keep running while the menu is open.
      if (message.hwnd || message.wParam != crossing_) {
        DispatchMessage(&message);
        break;
      }
      endCrossing();
      if (OpenPopup* const popup = popupAt(pointerPosition()))
        select(*popup, popup->at(pointerPosition()), true, true);
      break;
    default:
      DispatchMessage(&message);
      break;
  }
}

OpenPopup* MenuSession::popupAt(POINT screen) const {
  // From the last to the first, because a submenu overlaps the popup it came from and must win
  // there.
  for (auto popup = popups_.rbegin(); popup != popups_.rend(); ++popup) {
    RECT area;
    if (GetWindowRect((*popup)->window, &area) && PtInRect(&area, screen)) return popup->get();
  }
  return nullptr;
}

int MenuSession::barAt(POINT screen) const {
  if (!bar_) return noMenuItem;
  const RECT place = menuBarPlace(owner_);
  if (!PtInRect(&place, screen)) return noMenuItem;
  const std::vector<RECT> items = menuBarItems(owner_, bar_, widthOf(place));
  for (size_t i = 0; i < items.size(); ++i)
    if (PtInRect(&items[i], {screen.x - place.left, screen.y - place.top}))
      return static_cast<int>(i);
  return noMenuItem;
}

void MenuSession::hover(POINT screen) {
  for (const auto& popup : popups_) popup->pointerAt(screen);
  if (OpenPopup* popup = popupAt(screen)) {
    const int item = popup->at(screen);
    // Only another item in a popup with an open submenu has to wait. The selected item and the
    // last popup take effect at once and stop the waiting.
    if (popup != lastPopup() && item != popup->selected) return cross(item);
    endCrossing();
    select(*popup, item, true, true);
    return;
  }
  const int item = barAt(screen);
  // Moving along the bar opens popups only when one is open already.
  if (item != noMenuItem && item != barSelected_) selectBar(item, !popups_.empty());
  if (item == noMenuItem && !popups_.empty()) select(*popups_.back(), noMenuItem, false, true);
}

// The straight way to a submenu's items leads over its neighbours, which would close it: they count
// only when the pointer stays.
void MenuSession::cross(int item) {
  // Moves within the same item do not start the waiting time again.
  if (crossing_ && crossed_ == item) return;
  endCrossing();
  crossed_ = item;
  crossing_ = SetTimer(HWND(), 0, crossingTime, nullptr);
}

void MenuSession::endCrossing() {
  if (crossing_) KillTimer(HWND(), std::exchange(crossing_, 0));
}

void MenuSession::press(const MSG& message) {
  const POINT screen = message.pt;
  if (OpenPopup* popup = popupAt(screen)) {
    select(*popup, popup->at(screen), true, true);
    return;
  }
  const int item = barAt(screen);
  // Opens another item, or the selected one while its popup is closed. A press on the item whose
  // popup is open goes on below and ends the visit.
  if (item != noMenuItem && (item != barSelected_ || popups_.empty())) {
    selectBar(item, true);
    return;
  }
  done_ = true;
  // Pressing the button that opened the menu only closes it.
  if (item == noMenuItem && !PtInRect(&opener_, screen)) pressOutside_ = message;
}

void MenuSession::release(POINT screen) {
  OpenPopup* popup = popupAt(screen);
  // The release of the press that opened the menu chooses nothing.
  const bool still = screen.x == opened_.x && screen.y == opened_.y;
  if (!popup) {
    const int inBar = barAt(screen);
    // Dragging from the bar and letting go outside ends the visit, while a click without a move
    // leaves the menu open.
    if (openedByPress_ && !still && inBar == noMenuItem) done_ = true;
    if (inBar != noMenuItem && inBar == barSelected_ && !GetSubMenu(bar_, inBar)) chooseBar(inBar);
    openedByPress_ = false;
    return;
  }
  openedByPress_ = false;
  // wasMoved_ is set once the mouse has selected something, so a later click on the very place of
  // the opening still chooses.
  if (still && !wasMoved_) return;
  const int item = popup->at(screen);
  if (item != noMenuItem) choose(*popup, static_cast<size_t>(item));
}

void MenuSession::report(HMENU menu, const MenuItem& item, int index, bool byMouse, bool system) {
  if (!tells()) return;
  const UINT what = (item.type & 0xFFFF) | (item.state & 0xFF) | MF_HILITE |
                    (item.popup ? MF_POPUP : 0) | (byMouse ? MF_MOUSESELECT : 0) |
                    (system ? MF_SYSMENU : 0);
  // An item with a popup is named by its position, others by their id.
  SendMessage(owner_, WM_MENUSELECT,
              MAKEWPARAM(item.popup ? index : static_cast<int>(item.id), static_cast<int>(what)),
              static_cast<LPARAM>(menu.number()));
}

// The popup must be in popups_, since everything after it is closed before the selection changes.
// Selecting the same item again returns early, which keeps its submenu open and spares the owner
// repeated messages.
void MenuSession::select(OpenPopup& popup, int item, bool open, bool byMouse) {
  if (byMouse) wasMoved_ = true;
  if (popup.selected == item) return;
  while (popups_.back().get() != &popup) closeLast();
  if (item != noMenuItem && !byMouse) popup.reveal(static_cast<size_t>(item));
  popup.select(item);
  if (item == noMenuItem) return;
  const MenuItem chosen = popup.items[static_cast<size_t>(item)];
  // Reported before the submenu opens, so WM_MENUSELECT reaches the owner ahead of
  // WM_INITMENUPOPUP.
  report(popup.menu, chosen, item, byMouse, popup.system);
  if (open && chosen.popup) openSelected(popup);
}

void MenuSession::openSelected(OpenPopup& popup) {
  const auto index = static_cast<size_t>(popup.selected);
  // Only the last popup may open another; this keeps popups_ a single chain.
  if (popup.items[index].isDisabled() || popups_.back().get() != &popup) return;
  const RECT item = popup.placeOnScreen(index);
  openPopup(popup.items[index].popup,
            {item.right - OpenPopup::border, item.top - OpenPopup::border}, &item, false,
            popup.selected);
}

void MenuSession::openPopup(HMENU menu, POINT place, const RECT* beside, bool system,
                            int position) {
  // Comes before the layout because the program may fill or change the menu in its answer. It may
  // also end the visit or destroy the menu, hence the check that follows.
  if (tells()) SendMessage(owner_, WM_INITMENUPOPUP, menu.number(), MAKELPARAM(position, system));
  if (done_ || !IsMenu(menu)) return;
  auto popup = std::make_unique<OpenPopup>();
  popup->menu = menu;
  popup->owner = owner_;
  popup->system = system;
  popup->layOut(heightOf(workAreaAt(place)) - 2 * OpenPopup::border);
  const POINT corner = cornerFor(popup->extent, place, beside);
  popups_.push_back(std::move(popup));
  popups_.back()->show(corner);
}

// On the other side of what it belongs to when there is no room on this one.
POINT MenuSession::cornerFor(SIZE size, POINT place, const RECT* beside) const {
  const RECT work = workAreaAt(place);
  const bool first = popups_.empty();
  // A popup that opens below something goes above it when the height is lacking. One that opens
  // beside something changes sides when the width is lacking.
  const bool below = first && (bar_ || (flags_ & TPM_VERTICAL));
  POINT corner = place;
  if (first) {
    if (flags_ & TPM_RIGHTALIGN) corner.x -= size.cx;
    if (flags_ & TPM_CENTERALIGN) corner.x -= size.cx / 2;
    if (flags_ & TPM_BOTTOMALIGN) corner.y -= size.cy;
    if (flags_ & TPM_VCENTERALIGN) corner.y -= size.cy / 2;
  }
  if (corner.x + size.cx > work.right)
    corner.x = beside && !below ? beside->left - size.cx + OpenPopup::border : work.right - size.cx;
  // Under a bar item from 980 to 1000, a popup 200 high does not fit above a work area's bottom at
  // 1080, so it starts at 980 - 200 = 780.
  if (corner.y + size.cy > work.bottom) {
    if (beside && below)
      corner.y = beside->top - size.cy;
    else if (first && std::min(place.y, work.bottom) - size.cy >= work.top)
      corner.y = std::min(place.y, work.bottom) - size.cy;  // no item lies under the pointer
    else
      corner.y = work.bottom - size.cy;
  }
  // Left and top win when the popup is larger than the work area, so its beginning stays visible.
  return {std::max(corner.x, work.left), std::max(corner.y, work.top)};
}

void MenuSession::closeLast() {
  // Off the stack before it closes, but kept alive to the end because the last message still needs
  // its menu and system mark.
  const std::unique_ptr<OpenPopup> popup = std::move(popups_.back());
  popups_.pop_back();
  popup->close();
  if (!popups_.empty()) grabMouse(popups_.back()->window);
  if (tells() && IsWindow(owner_))
    SendMessage(owner_, WM_UNINITMENUPOPUP, popup->menu.number(),
                MAKELPARAM(0, popup->system ? MF_SYSMENU : 0));
}

// Closes the popups even for the item already selected, so calling it again with open set opens
// that item's popup anew.
void MenuSession::selectBar(int item, bool open) {
  while (!popups_.empty()) closeLast();
  if (item != barSelected_) {
    if (barSelected_ != noMenuItem) markBar(barSelected_, false);
    barSelected_ = item;
    if (item != noMenuItem) markBar(item, true);
  }
  if (item == noMenuItem) return;
  const std::vector<MenuItem> items = itemsOf(bar_);
  if (item >= static_cast<int>(items.size())) return;
  const MenuItem& chosen = items[static_cast<size_t>(item)];
  report(bar_, chosen, item, false, false);
  if (!open || !chosen.popup || chosen.isDisabled()) return;
  const RECT bar = menuBarPlace(owner_);
  // The rectangle counts from the bar's corner and is moved to the screen. The popup starts at its
  // lower left, and the rectangle goes along so that cornerFor() can place the popup above it.
  RECT place = menuBarItems(owner_, bar_, widthOf(bar))[static_cast<size_t>(item)];
  OffsetRect(&place, bar.left, bar.top);
  openPopup(chosen.popup, {place.left, place.bottom}, &place, false, item);
}

void MenuSession::markBar(int item, bool marked) {
  {
    // The block releases the lock before WM_NCPAINT is sent, as no message may be sent while it is
    // held.
    std::lock_guard guard(menuLock());
    const auto menu = findMenu(bar_);
    if (!menu || item >= static_cast<int>(menu->items.size())) return;
    UINT& state = menu->items[static_cast<size_t>(item)].state;
    state = marked ? state | MF_HILITE : state & ~MF_HILITE;
  }
  if (IsWindow(owner_)) SendMessage(owner_, WM_NCPAINT, 1, 0);
}

void MenuSession::choose(OpenPopup& popup, size_t index) {
  const MenuItem item = popup.items[index];
  if (item.isDisabled() || item.isSeparator()) return;
  if (item.popup) {
    if (popups_.back().get() == &popup) {
      // openSelected() reads the selection, which may still be another item when the owner's
      // answer to WM_MENUCHAR led here.
      popup.selected = static_cast<int>(index);
      openSelected(popup);
    }
    return;
  }
  result_ = {item.id, true, popup.system};
  done_ = true;
}

void MenuSession::chooseBar(int index) {
  const std::vector<MenuItem> items = itemsOf(bar_);
  if (index < 0 || index >= static_cast<int>(items.size())) return;
  const MenuItem& item = items[static_cast<size_t>(index)];
  if (item.isDisabled()) return;
  if (item.popup) {
    selectBar(index, true);
    selectFirst();
    return;
  }
  result_ = {item.id, true, false};
  done_ = true;
}

}  // namespace platform
