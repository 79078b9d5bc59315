// Items, places and selection of a list box.
#include "platform/windows/controls/lists/list_box.h"

#include <cstring>

#include "platform/kernel/system.h"
#include "platform/windows/controls/lists/list_box_control.h"
#include "platform/windows/controls/lists/sorting.h"
#include "platform/windows/controls/scrolling.h"
#include "platform/windows/manager/input/input.h"
#include "platform/windows/manager/state.h"

namespace platform {

// ---- Items --------------------------------------------------------------------------------

UINT ListBox::askedId() const { return static_cast<UINT>(GetDlgCtrlID(combo_ ? combo_ : window_)); }

int ListBox::measure(int index, ULONG_PTR data) const {
  MEASUREITEMSTRUCT measured{};
  measured.CtlType = combo_ ? ODT_COMBOBOX : ODT_LISTBOX;
  measured.CtlID = askedId();
  measured.itemID = static_cast<UINT>(index);
  measured.itemHeight = static_cast<UINT>(itemHeight_);
  measured.itemData = data;
  SendMessage(asked(), WM_MEASUREITEM, measured.CtlID, reinterpret_cast<LPARAM>(&measured));
  return std::max(1, static_cast<int>(measured.itemHeight));
}

void ListBox::measureFont() {
  const Measure measure(font_ ? font_ : HFONT(GetStockObject(SYSTEM_FONT)));
  averageWidth_ = std::max(1, measure.averageWidth());
  if (!isOwnerDrawn()) itemHeight_ = std::max(1, measure.height());
}

LRESULT ListBox::create(const CREATESTRUCT& creation) {
  wantedBars_ = static_cast<DWORD>(creation.style) & (WS_VSCROLL | WS_HSCROLL);
  measureFont();
  if (style() & LBS_OWNERDRAWFIXED) itemHeight_ = measure(-1, 0);
  wantedHeight_ = creation.cy;
  fitHeight();
  updateBars(false);
  return 0;
}

// Negative when the text belongs before the item.
int ListBox::compare(const ListItem& item, int index, LPARAM text) const {
  if (hasStrings()) return compareForSorting(reinterpret_cast<const char*>(text), item.text);
  COMPAREITEMSTRUCT compared{};
  compared.CtlType = combo_ ? ODT_COMBOBOX : ODT_LISTBOX;
  compared.CtlID = askedId();
  compared.hwndItem = combo_ ? combo_ : window_;
  compared.itemID1 = static_cast<UINT>(-1);
  compared.itemData1 = static_cast<ULONG_PTR>(text);
  compared.itemID2 = static_cast<UINT>(index);
  compared.itemData2 = item.data;
  return static_cast<int>(
      SendMessage(asked(), WM_COMPAREITEM, compared.CtlID, reinterpret_cast<LPARAM>(&compared)));
}

int ListBox::placeFor(LPARAM text) const {
  int from = 0, to = count();
  while (from < to) {
    const int middle = from + (to - from) / 2;
    if (compare(items_[middle], middle, text) < 0)
      to = middle;
    else
      from = middle + 1;
  }
  return from;
}

int ListBox::add(LPARAM text) {
  if (hasStrings() && !text) return LB_ERR;
  return insert((style() & LBS_SORT) ? placeFor(text) : count(), text);
}

int ListBox::insert(int index, LPARAM text) {
  if (index == -1) index = count();
  if (index < 0 || index > count() || (hasStrings() && !text)) return LB_ERR;
  ListItem item;
  if (hasStrings())
    item.text = reinterpret_cast<const char*>(text);
  else
    item.data = static_cast<ULONG_PTR>(text);
  if (isVariable()) item.height = measure(index, hasStrings() ? 0 : item.data);
  items_.insert(index, std::move(item));
  if (current_ >= index) ++current_;
  if (focus_ >= index && count() > 1) ++focus_;
  if (anchor_ >= index && count() > 1) ++anchor_;
  if (top_ > index) ++top_;
  updateBars(false);
  invalidateFrom(index);
  return index;
}

void ListBox::tellDeleted(int index) {
  const ListItem& item = items_[index];
  if (!isOwnerDrawn() && item.data == 0) return;
  DELETEITEMSTRUCT deleted{combo_ ? ODT_COMBOBOX : ODT_LISTBOX, askedId(), static_cast<UINT>(index),
                           combo_ ? combo_ : window_, item.data};
  SendMessage(asked(), WM_DELETEITEM, deleted.CtlID, reinterpret_cast<LPARAM>(&deleted));
}

LRESULT ListBox::remove(int index) {
  if (!isItem(index)) return LB_ERR;
  invalidateFrom(index);
  tellDeleted(index);
  if (!isItem(index)) return LB_ERR;
  items_.erase(index);
  if (current_ == index)
    current_ = -1;
  else if (current_ > index)
    --current_;
  const auto follow = [&](int& place) {
    if (place > index || place >= count()) place = std::max(0, place - 1);
  };
  follow(focus_);
  follow(anchor_);
  const int top = top_;
  if (top_ > index) --top_;
  top_ = std::min(top_, lastTop());
  updateBars(false);
  if (top_ != top || top_ >= index) InvalidateRect(window_, nullptr, TRUE);
  return count();
}

void ListBox::reset() {
  for (int i = count(); i-- > 0;)
    if (isItem(i)) tellDeleted(i);
  items_.clear();
  top_ = focus_ = anchor_ = scrollX_ = 0;
  current_ = -1;
  if (!IsWindow(window_)) return;
  updateBars(false);
  InvalidateRect(window_, nullptr, TRUE);
}

LRESULT ListBox::find(LPARAM text, int after, bool whole) const {
  if (hasStrings())
    return text ? items_.find(reinterpret_cast<const char*>(text), after, whole) : LB_ERR;
  for (int i = 1; i <= count(); ++i) {
    const int index = (std::max(-1, after) + i) % count();
    const bool same = (style() & LBS_SORT) ? compare(items_[index], index, text) == 0
                                           : items_[index].data == static_cast<ULONG_PTR>(text);
    if (same) return index;
  }
  return LB_ERR;
}

LRESULT ListBox::textOf(int index, char* buffer) const {
  if (!isItem(index) || !buffer) return LB_ERR;
  const ListItem& item = items_[index];
  if (!hasStrings()) {
    std::memcpy(buffer, &item.data, sizeof item.data);
    return sizeof item.data;
  }
  std::memcpy(buffer, item.text.c_str(), item.text.size() + 1);
  return static_cast<LRESULT>(item.text.size());
}

LRESULT ListBox::setCount(int wanted) {
  if (!(style() & LBS_NODATA) || wanted < 0) return LB_ERR;
  while (count() > wanted) items_.erase(count() - 1);
  while (count() < wanted) items_.insert(count(), {});
  current_ = std::min(current_, count() - 1);
  top_ = std::min(top_, lastTop());
  updateBars(false);
  InvalidateRect(window_, nullptr, TRUE);
  return LB_OKAY;
}

// ---- Places -------------------------------------------------------------------------------

int ListBox::rowsInColumn() const {
  RECT client;
  GetClientRect(window_, &client);
  return std::max<int>(1, client.bottom / itemHeight_);
}

int ListBox::columnWidth() const { return columnWidth_ ? columnWidth_ : 15 * averageWidth_; }

int ListBox::heightOfItem(int index) const {
  return isVariable() && isItem(index) ? items_[index].height : itemHeight_;
}

bool ListBox::placeOf(int index, RECT& area) const {
  RECT client;
  GetClientRect(window_, &client);
  if (hasColumns()) {
    const int rows = rowsInColumn(), width = columnWidth();
    const int column = index / rows - top_ / rows;
    area = {column * width, index % rows * itemHeight_, (column + 1) * width,
            (index % rows + 1) * itemHeight_};
  } else {
    int y = 0;
    if (isVariable()) {
      for (int i = top_; i < index; ++i) y += heightOfItem(i);
      for (int i = index; i < top_; ++i) y -= heightOfItem(i);
    } else {
      y = (index - top_) * itemHeight_;
    }
    area = {-scrollX_, y, std::max<int>(client.right, extent_ - scrollX_), y + heightOfItem(index)};
  }
  RECT seen;
  return IntersectRect(&seen, &area, &client);
}

// The nearest item, for points outside too.
int ListBox::itemAt(POINT client, bool& outside) const {
  RECT area;
  GetClientRect(window_, &area);
  outside = !contains(area, client);
  if (count() == 0) {
    outside = true;
    return -1;
  }
  int index;
  if (hasColumns()) {
    const int rows = rowsInColumn();
    const int row = std::clamp<int>(client.y / itemHeight_, 0, rows - 1);
    index = top_ + std::max<int>(0, client.x) / columnWidth() * rows + row;
  } else if (isVariable()) {
    index = top_;
    for (int y = 0; index < count() && (y += heightOfItem(index)) <= client.y;) ++index;
  } else {
    index = top_ + (client.y < 0 ? -1 : client.y / itemHeight_);
  }
  if (index >= count()) outside = true;
  return std::clamp(index, 0, count() - 1);
}

int ListBox::wholeItems() const {
  RECT client;
  GetClientRect(window_, &client);
  if (!isVariable()) return std::max<int>(1, client.bottom / itemHeight_);
  int index = top_;
  for (int y = 0; index < count() && (y += heightOfItem(index)) <= client.bottom;) ++index;
  return std::max(1, index - top_);
}

int ListBox::lastTop() const {
  RECT client;
  GetClientRect(window_, &client);
  if (hasColumns()) {
    const int rows = rowsInColumn(), columns = (count() + rows - 1) / rows;
    return std::max(0, columns - std::max<int>(1, client.right / columnWidth())) * rows;
  }
  if (!isVariable()) return std::max(0, count() - wholeItems());
  int index = count();
  for (int y = 0; index > 0 && (y += heightOfItem(index - 1)) <= client.bottom;) --index;
  return std::min(index, std::max(0, count() - 1));
}

// Lists show whole items only, unless their style says otherwise.
void ListBox::fitHeight() {
  if (fitting_ || isVariable() || isDropped() || (style() & LBS_NOINTEGRALHEIGHT)) return;
  RECT window, client;
  GetWindowRect(window_, &window);
  GetClientRect(window_, &client);
  const int frame = heightOf(window) - heightOf(client);
  const int inside = wantedHeight_ - frame;
  if (inside < itemHeight_) return;
  const int height = inside / itemHeight_ * itemHeight_ + frame;
  if (height == heightOf(window)) return;
  fitting_ = true;
  SetWindowPos(window_, nullptr, 0, 0, widthOf(window), height,
               SWP_NOMOVE | SWP_NOZORDER | SWP_NOACTIVATE);
  fitting_ = false;
}

void ListBox::setTop(int index) {
  index = std::clamp(index, 0, lastTop());
  if (hasColumns()) index = index / rowsInColumn() * rowsInColumn();
  if (index == top_) return;
  top_ = index;
  updateBars(true);
  InvalidateRect(window_, nullptr, TRUE);
}

void ListBox::show(int index) {
  if (!isItem(index)) return;
  if (index < top_) {
    setTop(index);
  } else if (hasColumns()) {
    RECT client;
    GetClientRect(window_, &client);
    const int rows = rowsInColumn(), columns = std::max<int>(1, client.right / columnWidth());
    if (index / rows >= top_ / rows + columns) setTop((index / rows - columns + 1) * rows);
  } else if (!isVariable()) {
    if (index >= top_ + wholeItems()) setTop(index - wholeItems() + 1);
  } else {
    RECT client;
    GetClientRect(window_, &client);
    int from = index;
    for (int y = heightOfItem(index); from > 0 && (y += heightOfItem(from - 1)) <= client.bottom;)
      --from;
    if (from > top_) setTop(from);
  }
}

void ListBox::setBar(int bar, const SCROLLINFO& info, bool redraw) {
  if (!(wantedBars_ & (bar == SB_VERT ? WS_VSCROLL : WS_HSCROLL))) return;
  SetScrollInfo(window_, bar, &info, redraw);
}

// While many items come in, the bars wait for the next painting once it is clear that they show.
void ListBox::updateBars(bool redraw) {
  if (!wantedBars_ || (!redraw && barsStale_ && count() > barPage_ && !hasColumns())) return;
  const UINT mask =
      SIF_RANGE | SIF_PAGE | SIF_POS | ((style() & LBS_DISABLENOSCROLL) ? SIF_DISABLENOSCROLL : 0);
  barsStale_ = !redraw;
  RECT client;
  GetClientRect(window_, &client);
  if (hasColumns()) {
    const int rows = rowsInColumn();
    setBar(SB_HORZ,
           {sizeof(SCROLLINFO), mask, 0, std::max(0, (count() + rows - 1) / rows - 1),
            static_cast<UINT>(std::max<int>(1, client.right / columnWidth())), top_ / rows, 0},
           redraw);
    return;
  }
  barPage_ = wholeItems();
  setBar(
      SB_VERT,
      {sizeof(SCROLLINFO), mask, 0, std::max(0, count() - 1), static_cast<UINT>(barPage_), top_, 0},
      redraw);
  if (count() <= barPage_) barsStale_ = false;
  if (barsStale_) RedrawWindow(window_, nullptr, nullptr, RDW_INTERNALPAINT | RDW_NOCHILDREN);
  setBar(SB_HORZ,
         {sizeof(SCROLLINFO), mask, 0, std::max(0, extent_ - 1),
          static_cast<UINT>(std::max<int>(1, client.right)), scrollX_, 0},
         redraw);
}

void ListBox::scrollBar(bool vertical, int code) {
  if (barsStale_) updateBars(true);
  SCROLLINFO info{sizeof info, SIF_ALL, 0, 0, 0, 0, 0};
  GetScrollInfo(window_, vertical ? SB_VERT : SB_HORZ, &info);
  const bool pixels = !vertical && !hasColumns();
  const int page = std::max(1, static_cast<int>(info.nPage)), step = pixels ? averageWidth_ * 3 : 1;
  const auto to = scrolledTo(window_, vertical, code, info.nPos, {step, page, info.nMax});
  if (!to) return;
  if (!pixels) {
    setTop(hasColumns() ? *to * rowsInColumn() : *to);
    return;
  }
  const int position = std::clamp(*to, 0, std::max(0, extent_ - page));
  if (position == scrollX_) return;
  scrollX_ = position;
  updateBars(true);
  InvalidateRect(window_, nullptr, TRUE);
}

LRESULT ListBox::setItemHeight(int index, int height) {
  if (height <= 0 || height > 255 || (isVariable() && !isItem(index))) return LB_ERR;
  if (isVariable())
    items_[index].height = height;
  else
    itemHeight_ = height;
  fitHeight();
  updateBars(false);
  InvalidateRect(window_, nullptr, TRUE);
  return LB_OKAY;
}

// ---- Selection ----------------------------------------------------------------------------

void ListBox::redraw(int index) {
  RECT area;
  if (isItem(index) && placeOf(index, area)) InvalidateRect(window_, &area, TRUE);
}

void ListBox::invalidateFrom(int index) {
  if (barsStale_ && !hasColumns() && index > top_ + barPage_) return;
  if (!(style() & WS_VISIBLE) || (style() & LBS_NOREDRAW)) return;
  if (hasColumns()) {
    InvalidateRect(window_, nullptr, TRUE);
    return;
  }
  RECT area, client;
  GetClientRect(window_, &client);
  if (index > top_ && !isVariable() && (index - top_) * itemHeight_ >= client.bottom) return;
  placeOf(index, area);
  client.top = std::max(client.top, area.top);
  if (client.top < client.bottom) InvalidateRect(window_, &client, TRUE);
}

void ListBox::setSelected(int index, bool selected) {
  if (items_[index].selected == selected) return;
  items_[index].selected = selected;
  redraw(index);
}

void ListBox::moveFocus(int index) {
  if (index == focus_) {
    show(index);
    return;
  }
  redraw(focus_);
  focus_ = index;
  redraw(focus_);
  show(index);
}

void ListBox::choose(int index) {
  if (selectsMany()) {
    for (int i = 0; i < count(); ++i) setSelected(i, i == index);
    anchor_ = index;
  } else if (current_ != index) {
    redraw(current_);
    current_ = index;
    redraw(current_);
  }
  if (index >= 0) moveFocus(index);
}

void ListBox::selectRange(int from, int to, bool selected) {
  if (from > to) std::swap(from, to);
  for (int i = std::max(0, from); i <= to && i < count(); ++i) setSelected(i, selected);
}

LRESULT ListBox::setCurrent(int index) {
  if (selectsMany() || index < -1 || index >= count()) return LB_ERR;
  choose(index);
  return index;
}

int ListBox::selectedCount() const {
  int selected = 0;
  for (int i = 0; i < count(); ++i) selected += items_[i].selected;
  return selected;
}

LRESULT ListBox::selectedItems(int room, int* indexes) const {
  if (!selectsMany()) return LB_ERR;
  int found = 0;
  for (int i = 0; i < count() && found < room; ++i)
    if (items_[i].selected) indexes[found++] = i;
  return found;
}

}  // namespace platform
