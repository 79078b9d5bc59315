// What mouse and keyboard do in a list view.
#include <algorithm>

#include "platform/windows/controls/lists/list_view_control.h"
#include "platform/windows/painting/icons.h"

namespace platform {

namespace {
constexpr UINT selectedAndFocused = LVIS_SELECTED | LVIS_FOCUSED;
// The modifier keys held right now, as the LVKF_ bits that notices carry in uKeyFlags.
UINT keyFlags() {
  return (isHeld(VK_MENU) ? LVKF_ALT : 0u) | (isHeld(VK_CONTROL) ? LVKF_CONTROL : 0u) |
         (isHeld(VK_SHIFT) ? LVKF_SHIFT : 0u);
}
}  // namespace

// Tells the parent of a click at a hit place and returns its answer. lParam is filled in only when
// the reported item exists.
LRESULT ListView::notifyMouse(UINT code, const Place& place, POINT point) {
  NMITEMACTIVATE told{};
  // A hit in a later column counts for its row even without an LVHT_ONITEM flag: item 4 with
  // subItem 2 is told as 4, while a miss with subItem 0 is told as -1.
  told.iItem = place.flags & LVHT_ONITEM || place.subItem ? place.item : -1;
  told.iSubItem = place.subItem;
  told.ptAction = point;
  told.uKeyFlags = keyFlags();
  if (exists(told.iItem)) told.lParam = dataOf(told.iItem);
  return notify(code, told);
}

// Selects the items between two ends given in either order; without keep, what lies outside loses
// its selection. Lists with owner data are changed silently and get one notice for the range,
// while others go through setState, so the parent may refuse single items.
void ListView::selectRange(int from, int to, bool keep) {
  const auto [first, last] = std::minmax(from, to);
  // With -1 nobody is spared. This brings selected_ to 0, so the loop below ends at once for owner
  // data.
  if (!keep && ownerData_) deselectOthers(-1);
  for (int i = 0; !keep && alive() && selected_ > 0 && i < count(); ++i)
    if ((i < first || i > last) && (stateOf(i) & LVIS_SELECTED)) setState(i, 0, LVIS_SELECTED);
  if (ownerData_ && alive()) {
    for (int i = std::max(0, first); i <= last && i < count(); ++i)
      storeState(i, stateOf(i) | LVIS_SELECTED);
    NMLVODSTATECHANGE change{};
    change.iFrom = first;
    change.iTo = last;
    change.uNewState = LVIS_SELECTED;
    notify(LVN_ODSTATECHANGED, change);
    return;
  }
  // Each notice may destroy the list or remove items, so both are looked at anew on each turn.
  for (int i = std::max(0, first); alive() && i <= last && i < count(); ++i)
    if (!(stateOf(i) & LVIS_SELECTED)) setState(i, LVIS_SELECTED, LVIS_SELECTED);
}

// Shift selects from the mark to the item, Ctrl toggles the item, and a plain click selects it
// alone. mark_ is the fixed end that the next Shift click or Shift key starts from.
void ListView::clickSelect(int item) {
  const bool several = !has(LVS_SINGLESEL);
  const bool selected = stateOf(item) & LVIS_SELECTED;
  if (several && isHeld(VK_SHIFT)) {
    // Must be read before the focus moves below. With no mark and the focus on 2, a Shift click on
    // 6 selects 2 to 6; read later, it would select only 6.
    const int from = exists(mark_) ? mark_ : std::max(0, focus_);
    if (!setState(item, LVIS_FOCUSED, LVIS_FOCUSED) || !alive()) return;
    selectRange(from, item, isHeld(VK_CONTROL));
    // The fixed end stays: after 2 to 6, a Shift click on 4 gives 2 to 4.
    mark_ = from;
  } else if (several && isHeld(VK_CONTROL)) {
    // The mask covers both bits, so leaving LVIS_SELECTED out of the state clears it on an item
    // that was selected.
    if (setState(item, LVIS_FOCUSED | (selected ? 0u : LVIS_SELECTED), selectedAndFocused))
      mark_ = item;
  } else if (selected && several) {
    // The others stay until the release, since all of them may be dragged.
    press_.selectsAlone = true;
    if (setState(item, LVIS_FOCUSED, LVIS_FOCUSED)) mark_ = item;
  } else if (setState(item, selectedAndFocused, selectedAndFocused, true)) {
    mark_ = item;
  }
}

// Ends a running edit, takes the focus and records the press in press_, from which moveMouse makes
// a drag and releaseMouse a click. The notices and focus changes on the way may destroy the list,
// hence the repeated alive().
void ListView::pressMouse(POINT point, bool left, bool twice) {
  layOut();
  stopWaiting();
  waitingEdit_ = -1;
  // Must be read before the label ends and the focus is taken, since a click that only brings the
  // focus here mustn't start an edit.
  const bool hadFocus = GetFocus() == window_;
  label_.end(true);
  if (alive() && !hadFocus) SetFocus(window_);
  if (!alive() || point.y < content().top) return;  // headings that are disabled
  const Place place = hit(point);
  // The hit must be on some part of an item and carry no flag beyond those of LVHT_ONITEM.
  const bool owns = place.flags & LVHT_ONITEM && !(place.flags & ~LVHT_ONITEM);
  press_ = {};
  press_.left = left;
  press_.start = point;
  // A click on the check box leaves selection and focus alone. press_ stays inactive, so the
  // release sends no NM_CLICK either.
  if (left && owns && place.flags == LVHT_ONITEMSTATEICON && (extended_ & LVS_EX_CHECKBOXES)) {
    toggleCheck(place.item);
    return;
  }
  const int item = owns ? place.item : -1;
  press_.onItem = item >= 0;
  press_.item = item;
  press_.active = true;
  if (twice && left) {
    // The release that follows a double click then counts as no further click.
    press_.active = false;
    if (item >= 0) clickSelect(item);
    press_.selectsAlone = false;
    if (!alive()) return;
    notifyMouse(NM_DBLCLK, place, point);
    // With one-click activation releaseMouse has activated already at the first click.
    if (alive() && item >= 0 && !(extended_ & LVS_EX_ONECLICKACTIVATE)) activate();
    return;
  }
  if (twice) {
    notifyMouse(NM_RDBLCLK, place, point);
    return;
  }
  // Moves and the release still arrive when the mouse leaves the window.
  SetCapture(window_);
  if (item < 0) {
    // Ctrl or Shift on an empty spot keeps the selection, so that a rubber band can add to it.
    const bool keeps = isHeld(VK_CONTROL) || isHeld(VK_SHIFT);
    if (!keeps) setStateOfAll(0, LVIS_SELECTED);
    if (alive() && left && !has(LVS_SINGLESEL)) beginMarquee(point);
    return;
  }
  // An edit needs a plain click on the label of an item that is selected and focused already. This
  // must be worked out before clickSelect below changes these states.
  press_.edits = left && hadFocus && place.flags == LVHT_ONITEMLABEL && has(LVS_EDITLABELS) &&
                 place.subItem == 0 && (stateOf(item) & selectedAndFocused) == selectedAndFocused &&
                 !isHeld(VK_CONTROL) && !isHeld(VK_SHIFT);
  // A right press on a selected item only moves the focus, so several selected items stay selected
  // together.
  if (left || !(stateOf(item) & LVIS_SELECTED))
    clickSelect(item);
  else
    setState(item, LVIS_FOCUSED, LVIS_FOCUSED);
}

// A running rubber band comes first, then a press that has moved far enough to be a drag, then hot
// tracking.
void ListView::moveMouse(POINT point, WPARAM keys) {
  if (marquee_.active) return moveMarquee(point);
  if (press_.active && press_.onItem && (keys & (MK_LBUTTON | MK_RBUTTON)) &&
      isBeyondDrag(press_.start, point)) {
    // press_ is cleared before anybody is told, so the release after a drag finds no active press
    // and neither clicks nor deselects.
    const Press drag = press_;
    press_ = {};
    ReleaseCapture();
    // The item may have gone since the press; deleteItem then sets press_.item to -1.
    if (!exists(drag.item)) return;
    NMLISTVIEW told{};
    told.iItem = drag.item;
    // The parent gets the point of the press, not the one where the drag was noticed.
    told.ptAction = drag.start;
    told.lParam = dataOf(drag.item);
    notify(drag.left ? LVN_BEGINDRAG : LVN_BEGINRDRAG, told);
    return;
  }
  constexpr DWORD tracking = LVS_EX_TRACKSELECT | LVS_EX_ONECLICKACTIVATE | LVS_EX_TWOCLICKACTIVATE;
  if (!(extended_ & tracking) || press_.active) return;
  const Place place = hit(point);
  NMLISTVIEW told{};
  told.iItem = place.flags & LVHT_ONITEM ? place.item : -1;
  told.iSubItem = place.subItem;
  told.ptAction = point;
  // A nonzero answer leaves the hot item as it was.
  if (notify(LVN_HOTTRACK, told) == 0 && alive()) setHot(told.iItem);
  if (!alive()) return;
  // Windows drops a tracking request once it is fulfilled, so each move asks again.
  TRACKMOUSEEVENT request{sizeof request, TME_LEAVE | TME_HOVER, window_, hoverTime_};
  TrackMouseEvent(&request);
}

// False comes back only for a right release, when no press was active or the parent answered
// NM_RCLICK with zero.
bool ListView::releaseMouse(POINT point, bool left) {
  // Copied and cleared first, because ending the band, giving up the capture and the notices below
  // can all lead back into this object.
  const Press press = press_;
  press_ = {};
  const bool band = marquee_.active;
  if (band) endMarquee();
  if (GetCapture() == window_) ReleaseCapture();
  if (!alive() || !press.active || press.left != left) return !left && !press.active ? false : true;
  const Place place = hit(point);
  if (!left) {
    const LRESULT handled = notifyMouse(NM_RCLICK, place, point);
    return !alive() || handled;
  }
  // Here clickSelect's postponed step follows: the press was on one of several selected items and
  // no drag came of it, so the others lose their selection now.
  if (press.selectsAlone && exists(press.item)) {
    deselectOthers(press.item);
    if (!alive()) return true;
  }
  // The edit only waits for now. Another press resets waitingEdit_, so a double click doesn't open
  // it.
  if (press.edits && place.item == press.item) {
    waitingEdit_ = press.item;
    editSoon();
  }
  notifyMouse(NM_CLICK, place, point);
  if (alive() && press.onItem && (extended_ & LVS_EX_ONECLICKACTIVATE)) activate();
  return true;
}

// When the capture is lost the band ends with the selection it has reached, and the press can
// become neither a drag nor a click.
void ListView::loseMouse() {
  if (marquee_.active) endMarquee();
  press_.active = false;
}

// Gives the first item the focus when none has it, without selecting it.
void ListView::focusFirst() {
  if (focus_ < 0 && count() > 0) setState(0, LVIS_FOCUSED, LVIS_FOCUSED);
}

// Both the item that was hot and the one that becomes so are painted again; -1 means none.
void ListView::setHot(int item) {
  if (item == hot_) return;
  invalidateItem(hot_);
  hot_ = item;
  invalidateItem(hot_);
}

// Resting on an item selects it where the program wants that.
void ListView::hover(POINT point) {
  // A nonzero answer to NM_HOVER keeps the list from selecting.
  if (notify(NM_HOVER) || !alive() || !(extended_ & LVS_EX_TRACKSELECT)) return;
  const Place place = hit(point);
  // An item already selected is left alone, so resting on one of several doesn't alter the
  // selection.
  if (!(place.flags & LVHT_ONITEM) || !exists(place.item) || (stateOf(place.item) & LVIS_SELECTED))
    return;
  if (GetFocus() != window_) SetFocus(window_);
  if (alive()) clickSelect(place.item);
}

// ---- The rubber band --------------------------------------------------------------------------

void ListView::beginMarquee(POINT point) {
  // A nonzero answer forbids the band.
  if (notify(LVN_MARQUEEBEGIN) || !alive()) return;
  // The corners are kept relative to the contents, not the window, so the start stays with its
  // items while the list scrolls.
  marquee_ = {true, {point.x + scroll_.x, point.y + scroll_.y}, {}, {}};
  marquee_.now = marquee_.start;
  // The selection as it was at the start. moveMarquee works from it on each move, so items the
  // band leaves again get back what they had.
  marquee_.before.resize(static_cast<std::size_t>(count()));
  for (int i = 0; i < count(); ++i)
    marquee_.before[static_cast<std::size_t>(i)] = stateOf(i) & LVIS_SELECTED;
}

// The band in window coordinates. Right and bottom are exclusive, hence the 1: from x 10 to 50
// with the contents scrolled by 5, it reaches from 5 to 46. A band that hasn't moved still covers
// one pixel.
RECT ListView::marquee() const {
  const auto [left, right] = std::minmax(marquee_.start.x, marquee_.now.x);
  const auto [top, bottom] = std::minmax(marquee_.start.y, marquee_.now.y);
  return {left - scroll_.x, top - scroll_.y, right - scroll_.x + 1, bottom - scroll_.y + 1};
}

void ListView::moveMarquee(POINT point) {
  const RECT area = content();
  // Beyond the edge the contents come along.
  const int dx = point.x < area.left ? -8 : point.x >= area.right ? 8 : 0;
  // One row a move up or down: with rows of 16 and a bottom edge at 200, a mouse at 230 scrolls by
  // 16, and the band then ends at 199 in the window.
  const int dy = point.y < area.top ? -rowHeight_ : point.y >= area.bottom ? rowHeight_ : 0;
  if (dx || dy) scrollTo(scroll_.x + dx, scroll_.y + dy);
  if (!alive()) return;
  marquee_.now = {std::clamp(point.x, area.left, area.right - 1) + scroll_.x,
                  std::clamp(point.y, area.top, area.bottom - 1) + scroll_.y};
  const RECT band = marquee();
  const bool toggles = isHeld(VK_CONTROL);
  // Items may have come or gone since the band began; those beyond the remembered states are left
  // alone.
  const int size = std::min(count(), static_cast<int>(marquee_.before.size()));
  for (int i = 0; alive() && i < size && i < count(); ++i) {
    bool inside;
    if (isReport()) {
      // Rows are found by arithmetic, and their whole width counts; other views need the icon or
      // text to be touched.
      const int top = area.top + i * rowHeight_ - scroll_.y;
      inside =
          band.bottom > top && band.top < top + rowHeight_ && band.left < reportWidth_ - scroll_.x;
    } else {
      const Shape shape = shapeOf(i);
      RECT common;
      inside =
          IntersectRect(&common, &band, &shape.icon) || IntersectRect(&common, &band, &shape.text);
    }
    const bool before = marquee_.before[static_cast<std::size_t>(i)];
    // With Ctrl the band inverts: an item selected before is deselected inside it and selected
    // again once outside. Without Ctrl the band only adds.
    const bool wanted = toggles ? before != inside : before || inside;
    // Only a real difference reaches setState, so mouse moves within the same items send no change
    // notices.
    if (exists(i) && wanted != ((stateOf(i) & LVIS_SELECTED) != 0))
      setState(i, wanted ? LVIS_SELECTED : 0, LVIS_SELECTED);
  }
  if (alive()) invalidate();
}

void ListView::endMarquee() {
  marquee_ = {};
  invalidate();
}

// ---- Keyboard ---------------------------------------------------------------------------------

int ListView::neighbour(int item, int key) {
  const int last = count() - 1;
  // Without a starting item the first one is the answer, or -1 in an empty list. Further down, the
  // item itself comes back when nothing lies in the direction, which nextItem takes as the end.
  if (item < 0) return last < 0 ? -1 : 0;
  const auto within = [&](int wanted) { return std::clamp(wanted, 0, last); };
  if (key == VK_HOME) return within(0);
  if (key == VK_END) return last;
  const int rows = std::max(1, heightOf(content()) / rowHeight_);
  if (isReport() || view_ == LVS_LIST) {
    switch (key) {
      case VK_UP:
        return within(item - 1);
      case VK_DOWN:
        return within(item + 1);
      case VK_PRIOR:
      case VK_NEXT: {
        if (!isReport()) return within(item + (key == VK_NEXT ? perPage() : -perPage()));
        // First to the edge of the page, then a page on.
        const int top = topIndex(), bottom = std::min(last, top + rows - 1);
        // With 10 at the top and 8 rows, Page Down goes from 12 to 17 and then to 24, keeping one
        // row of overlap; Page Up goes from 12 to 10 and then to 3.
        if (key == VK_NEXT) return item < bottom ? bottom : within(item + rows - 1);
        return item > top ? top : within(item - rows + 1);
      }
      default:
        if (isReport()) return item;
        // A column holds rows items, so one step sideways is that many: with 10 rows, right of 5
        // is 15. If the last is 12, the focus stays on 5.
        return key == VK_LEFT ? (item >= rows ? item - rows : item)
                              : (item + rows <= last ? item + rows : item);
    }
  }
  if (ownerData_) return item;
  // The nearest one in that direction; straight ahead counts more than aside.
  layOut();
  const POINT from = at(item).place;
  // Page keys search up or down like the arrows, but aim a page away.
  const int page = key == VK_PRIOR ? -1 : key == VK_NEXT ? 1 : 0;
  int best = item;
  long long least = 0;
  for (int i = 0; i <= last; ++i) {
    const long long dx = at(i).place.x - from.x, dy = at(i).place.y - from.y;
    const bool sideways = key == VK_LEFT || key == VK_RIGHT;
    long long ahead = key == VK_LEFT             ? -dx
                      : key == VK_RIGHT          ? dx
                      : key == VK_UP || page < 0 ? -dy
                                                 : dy;
    if (i == item || ahead <= 0) continue;
    // For a page the cost is how far the item misses the height of the view: at height 400, one
    // 380 ahead costs 20, one 100 ahead costs 300.
    if (page) ahead = std::abs(ahead - heightOf(content()));
    const long long aside = std::abs(sideways ? dy : dx);
    // An item 100 straight ahead costs 100, one 60 ahead and 20 aside costs 220, so the first
    // wins. Of equals the lower index stays.
    const long long distance = ahead + 8 * aside;
    if (best == item || distance < least) {
      best = i;
      least = distance;
    }
  }
  return best;
}

// The keyboard's counterpart to clickSelect. Shift replaces the selection with the range from the
// mark even when Ctrl is held too, and Ctrl alone moves only the focus and leaves the mark. Last,
// the item is scrolled into view.
void ListView::goTo(int item) {
  if (!exists(item)) return;
  const bool several = !has(LVS_SINGLESEL);
  if (several && isHeld(VK_SHIFT)) {
    const int from = exists(mark_) ? mark_ : std::max(0, focus_);
    if (setState(item, LVIS_FOCUSED, LVIS_FOCUSED) && alive()) selectRange(from, item, false);
    mark_ = from;
  } else if (several && isHeld(VK_CONTROL)) {
    setState(item, LVIS_FOCUSED, LVIS_FOCUSED);
  } else if (setState(item, selectedAndFocused, selectedAndFocused, true)) {
    mark_ = item;
  }
  if (alive()) ensureVisible(item, false);
}

// The parent hears of the key first and may swallow it with a nonzero answer. True means the key
// is used up.
bool ListView::pressKey(int key) {
  NMLVKEYDOWN told{};
  told.wVKey = static_cast<WORD>(key);
  if (notify(LVN_KEYDOWN, told) || !alive()) return true;
  layOut();
  switch (key) {
    case VK_LEFT:
    case VK_RIGHT:
      if (isReport()) {
        // Rows have no neighbour sideways, so these keys scroll a report instead.
        scrollByCode(false, key == VK_LEFT ? SB_LINELEFT : SB_LINERIGHT);
        return true;
      }
      [[fallthrough]];
    case VK_UP:
    case VK_DOWN:
    case VK_PRIOR:
    case VK_NEXT:
    case VK_HOME:
    case VK_END: {
      const int to = neighbour(focus_, key);
      // An item focused but not selected is selected even when the key leads nowhere, as with Home
      // on item 0. In an empty list both are -1 and nothing happens.
      if (to != focus_ || (exists(to) && !(stateOf(to) & LVIS_SELECTED))) goTo(to);
      return true;
    }
    case VK_SPACE:
      if (!exists(focus_)) return true;
      if (extended_ & LVS_EX_CHECKBOXES) {
        toggleCheck(focus_);
      } else if (isHeld(VK_CONTROL) && !has(LVS_SINGLESEL)) {
        // The mask lets only the selected bit of the inverted state through, which toggles it.
        setState(focus_, ~stateOf(focus_), LVIS_SELECTED);
        mark_ = focus_;
      } else if (!(stateOf(focus_) & LVIS_SELECTED)) {
        clickSelect(focus_);
      }
      return true;
    case VK_RETURN:
      notify(NM_RETURN);
      if (alive()) activate();
      return true;
    case VK_ESCAPE:
      if (marquee_.active) endMarquee();
      return true;
    default:
      return false;
  }
}

void ListView::typeLetter(char letter) {
  // Without the cast, letters above 127 would be negative where char is signed, and be dropped as
  // control characters.
  if (static_cast<unsigned char>(letter) < ' ' || isHeld(VK_CONTROL)) return;
  // A space can continue a search but not begin one, since pressKey uses it to select or check.
  if (letter == ' ' && search_.text().empty()) return;
  if (!search_.add(letter)) return;
  const std::string wanted = search_.wanted();
  LVFINDINFO find{};
  find.flags = LVFI_STRING | LVFI_PARTIAL | LVFI_WRAP;
  find.psz = wanted.c_str();
  // findItem looks first at the item after the start. With the focus on 4, a start of 4 moves on
  // to 5, while 3 lets item 4 match again as the text grows.
  const int found = findItem(search_.startsBehind() ? focus_ : focus_ - 1, find);
  if (!alive() || !exists(found)) return;
  if (setState(found, selectedAndFocused, selectedAndFocused, true)) mark_ = found;
  if (alive()) ensureVisible(found, false);
}

// The state image's number sits above bit 12: 0x2000 gives 2, checked, and turns into 1. Anything
// else, even no image, turns into 2.
void ListView::toggleCheck(int item) {
  const UINT now = (stateOf(item) & LVIS_STATEIMAGEMASK) >> 12;
  setState(item, INDEXTOSTATEIMAGEMASK(now == 2 ? 1 : 2), LVIS_STATEIMAGEMASK);
}

// A selection without a focus is enough; iItem is then -1 and lParam 0.
void ListView::activate() {
  if (selected_ == 0 && !exists(focus_)) return;
  NMITEMACTIVATE told{};
  told.iItem = focus_;
  told.uKeyFlags = keyFlags();
  if (exists(focus_)) told.lParam = dataOf(focus_);
  notify(LVN_ITEMACTIVATE, told);
}

// ---- Labels -----------------------------------------------------------------------------------

void ListView::editWaiting() {
  // waitingEdit_ is -1 again if a press or a deletion came in between.
  if (exists(waitingEdit_)) editLabel(waitingEdit_);
}

// Prepares the edit window, asks the parent and only then shows it. Returns null when the parent
// refuses, or when the item or the list goes on the way.
HWND ListView::editLabel(int item) {
  stopWaiting();
  waitingEdit_ = -1;
  label_.end(true);
  if (!alive() || !exists(item)) return nullptr;
  if (GetFocus() != window_) SetFocus(window_);
  ensureVisible(item, false);
  if (!alive() || !exists(item)) return nullptr;
  const std::string text = textOf(item);
  // makeRoomAt and deleteItem shift edited_ along with the items, so the end of the edit finds the
  // right one even after the list has changed.
  edited_ = item;
  // The captured pointer keeps the list object in memory for as long as this function is held.
  const auto ended = [this, self = shared_from_this()](std::optional<std::string> written) {
    const int edited = std::exchange(edited_, -1);
    if (!alive() || !exists(edited)) return;
    invalidateItem(edited);
    NMLVDISPINFO told{};
    told.item.iItem = edited;
    told.item.lParam = dataOf(edited);
    told.item.state = stateOf(edited);
    // When the edit was given up, pszText stays null and tells the parent so.
    if (written) {
      told.item.mask = LVIF_TEXT;
      told.item.pszText = written->data();
      told.item.cchTextMax = static_cast<int>(written->size()) + 1;
    }
    // The notice may delete or reorder items, after which the index could mean another. The text
    // is stored only if the same object is still there; with owner data the new text is left to
    // the program.
    const ListViewItem* const known = ownerData_ ? nullptr : &at(edited);
    const bool taken = notify(LVN_ENDLABELEDIT, told) != 0;
    if (!taken || !written || !alive() || !known) return;
    if (!exists(edited) || &at(edited) != known) return;
    LVITEM change{};
    change.mask = LVIF_TEXT;
    change.iItem = edited;
    change.pszText = written->data();
    setItem(change);
  };
  const HWND edit = label_.prepare(text, font(), ended);
  if (!edit) return nullptr;
  NMLVDISPINFO told{};
  told.item.mask = LVIF_TEXT;
  told.item.iItem = item;
  told.item.lParam = dataOf(item);
  std::string label = text;
  told.item.pszText = label.data();
  told.item.cchTextMax = static_cast<int>(label.size()) + 1;
  const bool refused = notify(LVN_BEGINLABELEDIT, told) != 0;
  // The parent may have ended this edit or begun another during the notice; edited_ may then
  // belong to that one and is left alone.
  if (!alive() || label_.window() != edit) return nullptr;
  if (refused || !exists(item)) {
    // Cleared first, so that the function above would find no item and send no LVN_ENDLABELEDIT
    // for an edit that never began.
    edited_ = -1;
    label_.drop();
    return nullptr;
  }
  label_.show(shapeOf(item).label);
  return edit;
}

// ---- Tips -------------------------------------------------------------------------------------

ItemView::Tipped ListView::tippedAt(POINT point) {
  const Place place = hit(point);
  if (!alive() || !exists(place.item) || place.subItem != 0) return {};
  // A hit with all the LVHT_ONITEM bits names no single part such as icon or label, and gets no
  // tip.
  if (!(place.flags & (LVHT_ONITEMICON | LVHT_ONITEMLABEL)) || place.flags == LVHT_ONITEM)
    return {};
  if (!(extended_ & LVS_EX_INFOTIP) && !isCutOff(place.item)) return {};
  if (!alive() || !exists(place.item)) return {};
  const Shape shape = shapeOf(place.item);
  RECT area;
  UnionRect(&area, &shape.icon, &shape.text);
  // The number is the index plus one, so item 0 has 1; tipOf takes the one off again.
  return {static_cast<UINT_PTR>(place.item) + 1, area};
}

// The parent finds a label there that is cut off, and may add to it.
std::string ListView::tipOf(UINT_PTR number) {
  const int item = static_cast<int>(number) - 1;
  const bool cutOff = exists(item) && isCutOff(item);
  const std::string label = cutOff && alive() ? textOf(item) : std::string();
  if (!(extended_ & LVS_EX_INFOTIP) || !alive() || !exists(item)) return label;
  char buffer[1024];
  copyText(label, buffer, sizeof buffer);
  NMLVGETINFOTIP ask{};
  // LVGIT_UNFOLDED says that the label can be read in full already; the buffer is then empty.
  ask.dwFlags = cutOff ? 0 : LVGIT_UNFOLDED;
  ask.pszText = buffer;
  ask.cchTextMax = sizeof buffer;
  ask.iItem = item;
  ask.lParam = dataOf(item);
  notify(LVN_GETINFOTIP, ask);
  // Read through the structure rather than the buffer, since the parent may have pointed pszText
  // at a text of its own.
  return textFrom(ask.pszText);
}

}  // namespace platform
