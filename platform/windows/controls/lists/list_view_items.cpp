// The items of a list view, their states, order and search.
#include <algorithm>
#include <numeric>

#include "platform/windows/controls/lists/list_view_control.h"
#include "platform/windows/controls/lists/sorting.h"

namespace platform {

namespace {
constexpr UINT selectedAndFocused = LVIS_SELECTED | LVIS_FOCUSED;
}

// With owner data the list keeps only a state for each item. The index isn't checked there, so
// callers make sure of it first.
UINT ListView::stateOf(int item) const {
  return ownerData_ ? ownerStates_[static_cast<std::size_t>(item)] : at(item).state;
}

// Without a word to anybody.
void ListView::storeState(int item, UINT state) {
  UINT& kept = ownerData_ ? ownerStates_[static_cast<std::size_t>(item)] : at(item).state;
  // The count moves by the difference: selecting adds 1 - 0, deselecting adds 0 - 1, and no change
  // adds 0. Writing states past this function would let selected_ and focus_ drift from them.
  selected_ += ((state & LVIS_SELECTED) != 0) - ((kept & LVIS_SELECTED) != 0);
  if (state & LVIS_FOCUSED)
    focus_ = item;
  else if (focus_ == item)
    focus_ = -1;
  kept = state;
  invalidateItem(item);
}

// An item of -1 stands for the whole list and carries no data.
LRESULT ListView::notifyChange(UINT code, int item, UINT now, UINT before, UINT what) const {
  NMLISTVIEW change{};
  change.iItem = item;
  change.uNewState = now;
  change.uOldState = before;
  change.uChanged = what;
  change.lParam = exists(item) ? dataOf(item) : 0;
  return notify(code, change);
}

// Zero from the parent allows the change. A list destroyed during the question counts as a
// refusal.
bool ListView::askChange(int item, UINT now, UINT before, UINT what) const {
  return notifyChange(LVN_ITEMCHANGING, item, now, before, what) == 0 && alive();
}

void ListView::tellChange(int item, UINT now, UINT before, UINT what) const {
  notifyChange(LVN_ITEMCHANGED, item, now, before, what);
}

// The item that gains is asked first; when it may, the others lose, and it has its new state last.
bool ListView::setState(int item, UINT state, UINT mask, bool alone) {
  if (!exists(item)) return false;
  const UINT before = stateOf(item);
  // Only bits in mask change: selected (2) with state focused (1) and a mask of both (3) becomes
  // 1, and focused is what was gained.
  const UINT now = (before & ~mask) | (state & mask);
  const UINT gained = now & ~before;
  // Without a change nobody is asked, yet the steps below still run: a selected item that is to be
  // selected alone must still take the selection from the others.
  if (now != before && !askChange(item, now, before, LVIF_STATE)) return false;
  // In a list of single selection, gaining it takes it from the others even without alone.
  const bool selection = (gained & LVIS_SELECTED && has(LVS_SINGLESEL)) || alone;
  const bool focus = gained & LVIS_FOCUSED;
  if (selection || focus) takeFromOthers(item, selection, focus);
  if (!alive()) return false;
  // The notices to the others may have removed the item. If it exists and had nothing to change,
  // that counts as success.
  if (!exists(item) || now == before) return exists(item);
  storeState(item, now);
  tellChange(item, now, before, LVIF_STATE);
  return true;
}

void ListView::takeFromOthers(int item, bool selection, bool focus) {
  const int old = focus_;
  if (old != item && exists(old)) {
    // Focus and selection leave the old item in one change, so the parent hears of it once.
    const UINT mask = (focus ? LVIS_FOCUSED : 0u) | (selection ? LVIS_SELECTED : 0u);
    setState(old, 0, mask);
    // The focus is one; a refusal can't keep it.
    if (focus && alive() && exists(old) && focus_ == old)
      storeState(old, stateOf(old) & ~LVIS_FOCUSED);
  }
  if (selection) deselectOthers(item);
}

// Of a list that holds no items, many may have been selected: one notice tells of all.
void ListView::deselectOthers(int item) {
  bool found = false;
  for (int i = 0; alive() && i < count(); ++i) {
    // Worked out on each turn, as a notice may change the item as well. The walk ends once nobody
    // else is selected: with row 3 the only one selected and nobody to spare, it stops at index 4,
    // however long the list.
    const int own = exists(item) && (stateOf(item) & LVIS_SELECTED) ? 1 : 0;
    if (selected_ <= own) break;
    if (i == item || !(stateOf(i) & LVIS_SELECTED)) continue;
    found = true;
    if (ownerData_)
      storeState(i, stateOf(i) & ~LVIS_SELECTED);
    else
      setState(i, 0, LVIS_SELECTED);
  }
  // Told after the states are stored, so a parent that asks sees the new ones.
  if (found && ownerData_) tellChange(-1, 0, LVIS_SELECTED, LVIF_STATE);
}

// False means that the parent refused the change of an owner data list, or that several were to be
// selected where only one may be.
bool ListView::setStateOfAll(UINT state, UINT mask) {
  if ((state & mask & LVIS_SELECTED) && has(LVS_SINGLESEL)) return false;
  if (ownerData_) {
    // The focus can't be given to many, so it stays out of the common change and is at most
    // removed below.
    const UINT all = mask & ~LVIS_FOCUSED;
    if (!askChange(-1, state & all, ~state & all, LVIF_STATE)) return false;
    for (int i = 0; i < count(); ++i) storeState(i, (stateOf(i) & ~all) | (state & all));
    if ((mask & LVIS_FOCUSED) && focus_ >= 0) storeState(focus_, stateOf(focus_) & ~LVIS_FOCUSED);
    tellChange(-1, state & all, ~state & all, LVIF_STATE);
    return true;
  }
  // One focused item at most.
  if (state & mask & LVIS_FOCUSED) mask &= ~LVIS_FOCUSED;
  // Clearing selection and focus where there is neither needs no walk through the items.
  if ((mask & ~selectedAndFocused) == 0 && (state & mask) == 0 && selected_ == 0 && focus_ < 0)
    return true;
  // An item that refuses keeps its state, and the others still change.
  for (int i = 0; alive() && i < count(); ++i)
    if ((stateOf(i) & mask) != (state & mask)) setState(i, state, mask);
  return true;
}

// Asks the parent for what the item leaves to it.
ListView::Look ListView::lookOf(int item, int subItem, UINT mask) {
  Look look;
  if (!exists(item)) return look;
  UINT ask = 0;
  look.state = stateOf(item);
  if (ownerData_) {
    // None of these are kept here with owner data, so each one wanted must be asked for.
    ask = mask & (LVIF_TEXT | LVIF_IMAGE | LVIF_INDENT);
    // callbackMask_ holds the state bits that the parent keeps itself.
    if (callbackMask_ && (mask & LVIF_STATE)) ask |= LVIF_STATE;
  } else {
    const ListViewItem& source = at(item);
    look.data = source.data;
    look.indent = source.indent;
    // An item may have fewer cells than there are columns; a missing one has no text and isn't
    // asked about.
    if (static_cast<std::size_t>(subItem) < source.cells.size()) {
      const ListViewCell& cell = source.cells[static_cast<std::size_t>(subItem)];
      look.image = cell.image;
      if ((mask & LVIF_TEXT) && cell.asksText)
        ask |= LVIF_TEXT;
      else if (mask & LVIF_TEXT)
        look.text = cell.text;
      if ((mask & LVIF_IMAGE) && cell.image == I_IMAGECALLBACK) ask |= LVIF_IMAGE;
    }
    if (callbackMask_ && (mask & LVIF_STATE) && subItem == 0) ask |= LVIF_STATE;
  }
  if (!ask) return look;
  // Zeroed, so that a parent that writes nothing leaves an empty text.
  char buffer[512]{};
  NMLVDISPINFO display{};
  display.item.mask = ask;
  display.item.iItem = item;
  display.item.iSubItem = subItem;
  display.item.stateMask = ask & LVIF_STATE ? callbackMask_ : 0;
  display.item.pszText = ask & LVIF_TEXT ? buffer : nullptr;
  display.item.cchTextMax = ask & LVIF_TEXT ? static_cast<int>(sizeof buffer) : 0;
  display.item.lParam = look.data;
  // With owner data, a parent that leaves the image alone gets none rather than the first.
  display.item.iImage = ownerData_ ? I_IMAGENONE : 0;
  notify(LVN_GETDISPINFO, display);
  // The parent may fill the buffer or point pszText at its own text; both are read here.
  if (ask & LVIF_TEXT) look.text = textFrom(display.item.pszText);
  if (ask & LVIF_IMAGE) look.image = display.item.iImage;
  if (ask & LVIF_INDENT) look.indent = display.item.iIndent;
  if (ask & LVIF_STATE)
    look.state = (look.state & ~callbackMask_) | (display.item.state & callbackMask_);
  // The parent wants its answer kept, so the cell takes it and won't ask again. The notice may
  // have removed the item, hence the checks.
  if ((display.item.mask & LVIF_DI_SETITEM) && !ownerData_ && alive() && exists(item) &&
      static_cast<std::size_t>(subItem) < at(item).cells.size()) {
    ListViewCell& cell = at(item).cells[static_cast<std::size_t>(subItem)];
    if (ask & LVIF_TEXT) {
      cell.text = look.text;
      cell.asksText = false;
    }
    if (ask & LVIF_IMAGE) cell.image = look.image;
  }
  return look;
}

// With LVS_SORT… a new item goes where its label belongs, behind those that equal it.
int ListView::placeInOrder(const LVITEM& item) {
  const std::string label = textFrom(item.pszText);
  const int direction = has(LVS_SORTDESCENDING) ? -1 : 1;
  int low = 0, high = count();
  while (low < high) {
    // A binary search, so the items must be in order already. Among a, b, b, c a new b looks at
    // index 2 and goes right, then at 3 and goes left, and lands at 3. Descending order turns the
    // sign of the comparison.
    const int middle = (low + high) / 2;
    if (direction * compareForSorting(textOf(middle), label) <= 0)
      low = middle + 1;
    else
      high = middle;
  }
  return low;
}

// Returns the index where the item went, which sorting may make another than asked for, or -1 for
// a sub-item or during a sort.
int ListView::insertItem(const LVITEM& item) {
  if (item.iSubItem || sorting_) return -1;
  // Out of range is no error: in a list of 5, 1000 appends at 5 and -3 inserts at 0.
  int index = std::clamp(item.iItem, 0, count());
  if (ownerData_) {  // the program has the item already
    ownerStates_.insert(ownerStates_.begin() + index, 0);
    makeRoomAt(index);
    return index;
  }
  const bool sorts = style() & (LVS_SORTASCENDING | LVS_SORTDESCENDING);
  // A text left to the parent isn't compared; such an item goes where it was asked to.
  if (sorts && (item.mask & LVIF_TEXT) && item.pszText != LPSTR_TEXTCALLBACK)
    index = std::clamp(placeInOrder(item), 0, count());
  auto added = std::make_unique<ListViewItem>();
  // There is a cell for the label even when a report has no columns yet.
  added->cells.resize(std::max<std::size_t>(1, isReport() ? columns_.size() : 1));
  ListViewCell& cell = added->cells[0];
  cell.image = item.mask & LVIF_IMAGE ? item.iImage : 0;
  if (item.mask & LVIF_TEXT) {
    cell.asksText = item.pszText == LPSTR_TEXTCALLBACK;
    if (!cell.asksText) cell.text = textFrom(item.pszText);
  }
  if (item.mask & LVIF_PARAM) added->data = item.lParam;
  if (item.mask & LVIF_INDENT) added->indent = item.iIndent;
  items_.insert(items_.begin() + index, std::move(added));
  // The kept indexes are moved before the notice, so the parent finds focus and mark on the right
  // items.
  makeRoomAt(index);
  NMLISTVIEW told{};
  told.iItem = index;
  notify(LVN_INSERTITEM, told);
  if (!alive() || !exists(index)) return index;
  // A stateMask of 0 counts as all bits, so the given state is taken whole.
  const UINT mask = item.stateMask ? item.stateMask : ~0u;
  UINT state = item.mask & LVIF_STATE ? item.state & mask : 0;
  // Image 1 is the empty check box, used unless the caller chose an image.
  if ((extended_ & LVS_EX_CHECKBOXES) && !(state & LVIS_STATEIMAGEMASK))
    state |= INDEXTOSTATEIMAGEMASK(1);
  // The item goes in without a state and gets it here, so the usual notices are sent and single
  // selection and the one focus are kept.
  if (state) setState(index, state, ~0u);
  return index;
}

// An item was inserted: those from there on have moved.
void ListView::makeRoomAt(int index) {
  // With an insertion at 2, a focus on 2 becomes 3 and one on 1 stays. Since index is never
  // negative, -1 stays too.
  for (int* each : {&focus_, &mark_, &edited_, &press_.item})
    if (*each >= index) ++*each;
  hot_ = -1;
  layOutLater();
  // Rows below move, those above stay.
  if (redraws_ && isReport()) {
    const auto [first, last] = visibleRows();
    // An item below the last visible row changes nothing on the screen.
    if (index <= last) {
      RECT rest = content();
      // With rows of 16 and 10 the first visible, an insertion at 12 repaints from 32 below the
      // top; one at 4 repaints every row in view.
      rest.top += std::max(0, index - first) * rowHeight_;
      invalidate(&rest);
    }
  } else if (redraws_) {
    invalidate();
  }
}

// The state goes first, through setState, and if it is refused the rest isn't written. Then the
// parent is asked about the remaining fields, which are stored in the cell or the item.
bool ListView::setItem(const LVITEM& item) {
  if (!exists(item.iItem)) return false;
  if ((item.mask & LVIF_STATE) && item.iSubItem == 0 &&
      !setState(item.iItem, item.state, item.stateMask))
    return false;
  const UINT rest = item.mask & (LVIF_TEXT | LVIF_IMAGE | LVIF_PARAM | LVIF_INDENT);
  if (!rest) return true;
  // An owner data list has no place for these fields. The upper bound limits how far the cells
  // grow below.
  if (ownerData_ || !alive() || !exists(item.iItem) || item.iSubItem < 0 || item.iSubItem > 0xFFFF)
    return false;
  const bool tells = item.iSubItem == 0;  // sub-items change without a word
  // The question may have removed the item, so it is looked up again before anything is written.
  if (tells && (!askChange(item.iItem, 0, 0, rest) || !exists(item.iItem))) return false;
  ListViewItem& target = at(item.iItem);
  const auto subItem = static_cast<std::size_t>(item.iSubItem);
  if (target.cells.size() <= subItem) target.cells.resize(subItem + 1);
  ListViewCell& cell = target.cells[subItem];
  if (rest & LVIF_TEXT) {
    cell.asksText = item.pszText == LPSTR_TEXTCALLBACK;
    cell.text = cell.asksText ? std::string() : textFrom(item.pszText);
  }
  if (rest & LVIF_IMAGE) cell.image = item.iImage;
  if ((rest & LVIF_PARAM) && subItem == 0) target.data = item.lParam;
  if ((rest & LVIF_INDENT) && subItem == 0) target.indent = item.iIndent;
  // Here the width of a column may depend on the labels, unless the program has set its own.
  if (view_ == LVS_LIST && !ownListWidth_ && subItem == 0) layOutLater();
  invalidateItem(item.iItem);
  if (tells) tellChange(item.iItem, 0, 0, rest);
  return true;
}

bool ListView::getItem(LVITEM& item) {
  if (!exists(item.iItem) || item.iSubItem < 0) return false;
  const UINT mask = item.mask;
  // The caller doesn't want the parent asked, so it gets the marker for a text left to the parent
  // instead of the text.
  if (!ownerData_ && (mask & LVIF_NORECOMPUTE) && (mask & LVIF_TEXT) &&
      static_cast<std::size_t>(item.iSubItem) < at(item.iItem).cells.size() &&
      at(item.iItem).cells[static_cast<std::size_t>(item.iSubItem)].asksText) {
    item.pszText = LPSTR_TEXTCALLBACK;
    return true;
  }
  const Look look = lookOf(item.iItem, item.iSubItem, mask);
  if (mask & LVIF_TEXT) copyText(look.text, item.pszText, item.cchTextMax);
  if (mask & LVIF_IMAGE) item.iImage = look.image;
  if (mask & LVIF_PARAM) item.lParam = look.data;
  if (mask & LVIF_INDENT) item.iIndent = look.indent;
  // The caller gets only the state bits it asked for.
  if (mask & LVIF_STATE) item.state = look.state & item.stateMask;
  return true;
}

// False means no such item, or a sort in progress. True also comes back when a notice on the way
// has already removed the item or the list.
bool ListView::deleteItem(int item) {
  if (!exists(item) || sorting_) return false;
  if (edited_ == item) label_.end(false);
  if (!alive() || !exists(item)) return true;
  // Remembered now, since taking the item's states away below also clears focus_.
  const bool focused = focus_ == item;
  if (ownerData_) {
    // Takes the item out of selected_ and focus_ while its index still holds.
    storeState(item, 0);
    ownerStates_.erase(ownerStates_.begin() + item);
  } else {
    // Whoever counts what is selected hears that this one no longer is.
    const ListViewItem* const leaving = &at(item);
    // An index alone wouldn't do: after a notice another item may have moved there. The same
    // object must still be in the same place.
    const auto stays = [&] { return alive() && exists(item) && &at(item) == leaving; };
    setState(item, 0, selectedAndFocused);
    if (!stays()) return true;
    // The parent may have refused the change above. An item that leaves mustn't stay counted in
    // selected_ or keep the focus.
    storeState(item, stateOf(item) & ~selectedAndFocused);
    NMLISTVIEW told{};
    told.iItem = item;
    told.lParam = leaving->data;
    notify(LVN_DELETEITEM, told);
    if (!stays()) return true;
    items_.erase(items_.begin() + item);
  }
  if (press_.item == item) press_.item = -1;
  // Deleting 3 turns a focus on 5 into 4. A mark on 3 stays and now means the item that moved up,
  // unless there is none.
  for (int* each : {&focus_, &mark_, &edited_, &press_.item})
    if (*each > item) --*each;
  if (mark_ >= count()) mark_ = -1;
  hot_ = waitingEdit_ = -1;
  layOutLater();
  // Else the headings, which come last, wouldn't be painted while rows keep changing.
  const RECT rows = content();
  invalidate(&rows);
  // The focus passes to the item that took the place, or to the new last one: deleting 4 of 0 to 4
  // gives it to 3. If a notice has given the focus away already, that stands.
  if (focused && focus_ < 0 && count() > 0)
    setState(std::min(item, count() - 1), LVIS_FOCUSED, LVIS_FOCUSED);
  return true;
}

// The answer to LVN_DELETEALLITEMS decides whether LVN_DELETEITEM follows for each item. No
// notices about lost selection or focus are sent.
bool ListView::deleteAll() {
  if (sorting_) return false;
  label_.end(false);
  if (!alive()) return true;
  NMLISTVIEW told{};
  told.iItem = -1;
  const bool silent = notify(LVN_DELETEALLITEMS, told) != 0;
  if (!alive()) return true;
  // Reset together with the items, since these would otherwise name items that no longer exist.
  selected_ = 0;
  focus_ = mark_ = hot_ = waitingEdit_ = press_.item = edited_ = -1;
  ownerStates_.clear();
  // The items are gone for everybody who looks while their end is told.
  std::deque<std::unique_ptr<ListViewItem>> leaving;
  leaving.swap(items_);
  scroll_ = {};
  if (!ownListWidth_) listWidth_ = 0;
  layOutLater();
  invalidate();
  // Told from the last to the first with the indexes they had. The objects live until the function
  // returns, so lParam can still be read.
  for (int i = static_cast<int>(leaving.size()) - 1; !silent && alive() && i >= 0; --i) {
    told = {};
    told.iItem = i;
    told.lParam = leaving[static_cast<std::size_t>(i)]->data;
    notify(LVN_DELETEITEM, told);
  }
  return true;
}

void ListView::setCount(int size, DWORD flags) {
  if (!ownerData_) return;  // only a hint how many will come
  // Going from 100 to 60 clears 60 to 99 first, so selected_ and focus_ don't count items that are
  // gone. New items start with no state.
  for (int i = std::max(0, size); i < count(); ++i) storeState(i, 0);
  ownerStates_.resize(static_cast<std::size_t>(std::max(0, size)));
  if (mark_ >= size) mark_ = -1;
  layOutLater();
  const RECT rows = content();
  if (!(flags & LVSICF_NOINVALIDATEALL)) invalidate(&rows);
}

// Looks from the item after start, so -1 begins with the first. Returns -1 when nothing fits; with
// owner data the parent searches and its answer is returned.
int ListView::findItem(int start, const LVFINDINFO& find) {
  if (ownerData_) {
    NMLVFINDITEM ask{};
    ask.iStart = start + 1;
    ask.lvfi = find;
    return static_cast<int>(notify(LVN_ODFINDITEM, ask));
  }
  const int size = count();
  if (size == 0) return -1;
  if (find.flags & LVFI_NEARESTXY) {
    int best = -1;
    long long nearest = 0;
    for (int i = 0; i < size; ++i) {
      const POINT place = at(i).place;
      const long long dx = place.x - find.pt.x, dy = place.y - find.pt.y;
      // A key other than left, right or up is taken as down.
      const bool ahead = find.vkDirection == VK_LEFT    ? dx < 0
                         : find.vkDirection == VK_RIGHT ? dx > 0
                         : find.vkDirection == VK_UP    ? dy < 0
                                                        : dy > 0;
      if (i == start || !ahead) continue;
      // The square is enough to compare: 3 across and 4 down gives 25. Of equals the lower index
      // wins.
      const long long distance = dx * dx + dy * dy;
      if (best < 0 || distance < nearest) {
        best = i;
        nearest = distance;
      }
    }
    return best;
  }
  // A search by data doesn't read psz, which the caller then needn't have set.
  const std::string wanted = find.flags & LVFI_PARAM ? "" : textFrom(find.psz);
  const auto fits = [&](int i) {
    if (find.flags & LVFI_PARAM) return at(i).data == find.lParam;
    const std::string text = textOf(i);
    return find.flags & LVFI_PARTIAL ? beginsIgnoringCase(text, wanted)
                                     : equalIgnoringCase(text, wanted);
  };
  for (int i = std::max(0, start + 1); i < count(); ++i)
    if (fits(i)) return i;
  // The start itself comes last: from 3 among 6 items the order is 4, 5, 0, 1, 2, 3.
  if (find.flags & LVFI_WRAP)
    for (int i = 0; i <= start && i < count(); ++i)
      if (fits(i)) return i;
  return -1;
}

int ListView::nextItem(int start, UINT flags) {
  constexpr UINT directions = LVNI_ABOVE | LVNI_BELOW | LVNI_TOLEFT | LVNI_TORIGHT;
  // The low LVNI_ bits have the values of the matching LVIS_ bits, so they compare directly with a
  // state. Without any of them each item fits.
  const UINT states = flags & 0xF;
  const auto fits = [&](int i) { return (stateOf(i) & states) == states; };
  if (flags & directions) {
    const int key = flags & LVNI_ABOVE    ? VK_UP
                    : flags & LVNI_BELOW  ? VK_DOWN
                    : flags & LVNI_TOLEFT ? VK_LEFT
                                          : VK_RIGHT;
    // Goes from neighbour to neighbour until one fits. An item that is its own neighbour ends the
    // walk, which otherwise wouldn't stop.
    for (int i = start; exists(i);) {
      const int next = neighbour(i, key);
      if (next == i || next < 0) return -1;
      if (fits(next)) return next;
      i = next;
    }
    return -1;
  }
  // focus_ is known without a search, but counts only behind the start: with the focus on 5, a
  // start of 5 finds nothing.
  if (states == LVNI_FOCUSED) return focus_ > start ? focus_ : -1;
  if ((states & LVNI_SELECTED) && selected_ == 0) return -1;
  for (int i = std::max(0, start + 1); i < count(); ++i)
    if (fits(i)) return i;
  return -1;
}

// Rebuilds focus_ from the states, which travel with the items when sort moves them.
void ListView::findFocusAgain() {
  focus_ = -1;
  for (int i = 0; i < count() && focus_ < 0; ++i)
    if (stateOf(i) & LVIS_FOCUSED) focus_ = i;
}

// While the program compares, the items can neither go nor come.
bool ListView::sort(PFNLVCOMPARE compare, LPARAM data, bool byIndex) {
  if (ownerData_ || !compare || sorting_) return false;
  label_.end(false);
  if (!alive()) return true;
  // While this is set, insertItem, deleteItem, deleteAll and another sort refuse, because compare
  // may call back into the list.
  sorting_ = true;
  std::vector<LPARAM> keys(items_.size());
  for (std::size_t i = 0; i < keys.size(); ++i)
    keys[i] = byIndex ? static_cast<LPARAM>(i) : items_[i]->data;
  // Indexes are sorted instead of the items, so the list stays whole while compare runs. Equal
  // items keep their order.
  std::vector<std::uint32_t> order(items_.size());
  std::iota(order.begin(), order.end(), 0u);
  std::stable_sort(order.begin(), order.end(), [&](std::uint32_t a, std::uint32_t b) {
    return compare(keys[a], keys[b], data) < 0;
  });
  std::deque<std::unique_ptr<ListViewItem>> sorted;
  // An order of 2, 0, 1 puts the former item 2 first. The program isn't called between here and
  // the swap, so it can't meet the emptied places.
  for (const std::uint32_t each : order) sorted.push_back(std::move(items_[each]));
  items_.swap(sorted);
  sorting_ = false;
  findFocusAgain();
  // The former mark would name whichever item stands there now, so the focused one takes its role.
  mark_ = focus_;
  hot_ = waitingEdit_ = -1;
  for (const auto& item : items_)
    if (isFree()) item->placed = false;
  layOutLater();
  invalidate();
  return true;
}

}  // namespace platform
