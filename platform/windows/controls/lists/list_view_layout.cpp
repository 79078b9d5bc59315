// Where the items of a list view are, its columns and its scrolling.
#include <algorithm>

#include "platform/windows/controls/lists/list_view_control.h"
#include "platform/windows/controls/scrolling.h"

namespace platform {

namespace {

// The measuring code (neededWidth, listWidth) and the placing code (reportShape, rowShape) both
// add these up, so a change has to keep both in step or texts are cut off at automatic widths.
constexpr int edge = 2;         // left of an item
constexpr int labelMargin = 2;  // around a label's text
constexpr int cellMargin = 6;   // around the text of a sub-item
constexpr int iconTop = 2;      // above a large icon
constexpr int labelGap = 4;     // between a large icon and its label
constexpr int widestListItem = 300;

RECT moved(RECT area, int x, int y) {
  OffsetRect(&area, x, y);
  return area;
}

}  // namespace

// ---- Columns ----------------------------------------------------------------------------------

HWND ListView::header() {
  // Made on first need. insertColumn comes through here, so once a column has been inserted the
  // other methods can use header_ directly.
  if (header_) return header_;
  const DWORD clicks = has(LVS_NOSORTHEADER) ? 0 : HDS_BUTTONS;
  const DWORD drags = extended_ & LVS_EX_HEADERDRAGDROP ? HDS_DRAGDROP : 0;
  // It starts without a size and hidden; layOut gives it its place and shows it in report view
  // only.
  header_ = CreateWindowEx(0, WC_HEADER, "", WS_CHILD | HDS_HORZ | HDS_FULLDRAG | clicks | drags, 0,
                           0, 0, 0, window_, nullptr, nullptr, nullptr);
  SendMessage(header_, WM_SETFONT, font_.number(), FALSE);
  if (smallImages_) SendMessage(header_, HDM_SETIMAGELIST, 0, smallImages_.number());
  return header_;
}

// The headings know widths and order; this keeps a copy for painting.
void ListView::refreshColumns() {
  if (!header_) return;
  // Walks in the order shown on screen, not in the order of columns_, because dragging changes
  // only the former. With widths 100 and 50 and the second column shown first, column 1 gets left
  // 0, column 0 gets left 50, and reportWidth_ becomes 150.
  int left = 0;
  const int size = static_cast<int>(columns_.size());
  for (int order = 0; order < size; ++order) {
    const auto index = static_cast<std::size_t>(
        SendMessage(header_, HDM_ORDERTOINDEX, static_cast<WPARAM>(order), 0));
    // columns_ and the header control are changed one after the other, so their counts may differ
    // for a moment; an index without an entry is skipped.
    if (index >= columns_.size()) continue;
    HDITEM item{};
    item.mask = HDI_WIDTH;
    SendMessage(header_, HDM_GETITEM, index, reinterpret_cast<LPARAM>(&item));
    columns_[index].left = left;
    columns_[index].width = item.cxy;
    left += item.cxy;
  }
  reportWidth_ = left;
}

namespace {
// Copies only the fields whose mask bit is set, so HDM_SETITEM leaves the rest of a heading as it
// was. The text pointer is borrowed from the caller and must last until the message has been sent.
HDITEM headingOf(const LVCOLUMN& column) {
  HDITEM item{};
  if (column.mask & LVCF_TEXT) {
    item.mask |= HDI_TEXT;
    item.pszText = column.pszText;
  }
  if (column.mask & LVCF_WIDTH) {
    item.mask |= HDI_WIDTH;
    item.cxy = column.cx;
  }
  if (column.mask & LVCF_IMAGE) {
    item.mask |= HDI_IMAGE;
    item.iImage = column.iImage;
  }
  if (column.mask & LVCF_ORDER) {
    item.mask |= HDI_ORDER;
    item.iOrder = column.iOrder;
  }
  if (column.mask & LVCF_FMT) {
    item.mask |= HDI_FORMAT;
    // The LVCFMT bits let through here have the same values as their HDF counterparts, so they can
    // be passed on unchanged. HDF_STRING has to be added for the header to show the text.
    item.fmt =
        (column.fmt & (LVCFMT_JUSTIFYMASK | LVCFMT_IMAGE | LVCFMT_BITMAP_ON_RIGHT)) | HDF_STRING;
  }
  return item;
}
}  // namespace

// Returns the index really used: an index past the end appends, so 9 with two columns present
// gives 2. A negative one is refused with -1.
int ListView::insertColumn(int index, const LVCOLUMN& column) {
  if (index < 0) return -1;
  index = std::min(index, static_cast<int>(columns_.size()));
  Column added;
  added.format = column.mask & LVCF_FMT ? column.fmt : LVCFMT_LEFT;
  if (index == 0) added.format &= ~LVCFMT_JUSTIFYMASK;  // the first is always at the left
  added.subItem = column.mask & LVCF_SUBITEM ? column.iSubItem : index;
  HDITEM heading = headingOf(column);
  // Both are set even if the caller gave neither; a column without LVCF_WIDTH then starts with the
  // zero width from headingOf.
  heading.mask |= HDI_WIDTH | HDI_FORMAT;
  // The alignment comes from added.format, not from the caller, so that a heading at index 0 is
  // put at the left like the texts below it.
  heading.fmt = (heading.fmt & ~HDF_JUSTIFYMASK) | (added.format & LVCFMT_JUSTIFYMASK) | HDF_STRING;
  // The entry goes in before the header learns of the column, so each index that refreshColumns
  // gets back has a place to be written to.
  columns_.insert(columns_.begin() + index, added);
  SendMessage(header(), HDM_INSERTITEM, static_cast<WPARAM>(index),
              reinterpret_cast<LPARAM>(&heading));
  refreshColumns();
  layOutLater();
  invalidate();
  return index;
}

// Format and sub-item are kept here, while text, width, image and order go to the header. The left
// and width in columns_ stay as they were until refreshColumns reads them back.
bool ListView::setColumn(int index, const LVCOLUMN& column) {
  if (index < 0 || index >= static_cast<int>(columns_.size())) return false;
  Column& target = columns_[static_cast<std::size_t>(index)];
  if (column.mask & LVCF_FMT) target.format = column.fmt;
  if (column.mask & LVCF_SUBITEM) target.subItem = column.iSubItem;
  const HDITEM heading = headingOf(column);
  const bool done = SendMessage(header_, HDM_SETITEM, static_cast<WPARAM>(index),
                                reinterpret_cast<LPARAM>(&heading)) != 0;
  // The header notifies its parent of the change, and code that runs then may destroy the window.
  if (alive()) invalidate();
  return done;
}

// Answers from two places: format and sub-item from columns_, the rest from the header, which owns
// it. Only fields named in the caller's mask are written.
bool ListView::getColumn(int index, LVCOLUMN& column) {
  if (index < 0 || index >= static_cast<int>(columns_.size())) return false;
  const Column& source = columns_[static_cast<std::size_t>(index)];
  HDITEM item{};
  // Text is requested only if the caller wants it, because otherwise pszText and cchTextMax need
  // not describe a usable buffer.
  item.mask = HDI_WIDTH | HDI_IMAGE | HDI_ORDER | (column.mask & LVCF_TEXT ? HDI_TEXT : 0u);
  item.pszText = column.pszText;
  item.cchTextMax = column.cchTextMax;
  SendMessage(header_, HDM_GETITEM, static_cast<WPARAM>(index), reinterpret_cast<LPARAM>(&item));
  if (column.mask & LVCF_FMT) column.fmt = source.format;
  if (column.mask & LVCF_WIDTH) column.cx = item.cxy;
  if (column.mask & LVCF_SUBITEM) column.iSubItem = source.subItem;
  if (column.mask & LVCF_IMAGE) column.iImage = item.iImage;
  if (column.mask & LVCF_ORDER) column.iOrder = item.iOrder;
  return true;
}

bool ListView::deleteColumn(int index) {
  if (index < 0 || index >= static_cast<int>(columns_.size())) return false;
  columns_.erase(columns_.begin() + index);
  SendMessage(header_, HDM_DELETEITEM, static_cast<WPARAM>(index), 0);
  // The texts of the column go with it.
  if (index > 0)
    for (const auto& item : items_)
      if (static_cast<std::size_t>(index) < item->cells.size())
        item->cells.erase(item->cells.begin() + index);
  // The cells behind the erased one have moved down by one, so columns that pointed at them
  // follow: after column 1 goes, a column showing sub-item 3 shows 2.
  for (Column& each : columns_)
    if (index > 0 && each.subItem > index) --each.subItem;
  refreshColumns();
  layOutLater();
  invalidate();
  return true;
}

// The width in pixels that shows the texts of a column whole. The column must exist;
// setColumnWidth checks that before calling.
int ListView::neededWidth(int column, bool withHeading) {
  const Measure measure(font());
  const int subItem = columns_[static_cast<std::size_t>(column)].subItem;
  int widest = 0;
  // With owner data each text has to be asked for, so only the rows in view are measured. Asking
  // may run foreign code, hence the alive() in the loop condition.
  const int size = ownerData_ ? std::min(count(), visibleRows().second + 1) : count();
  for (int i = ownerData_ ? visibleRows().first : 0; alive() && i < size; ++i) {
    const Look look = lookOf(i, subItem, LVIF_TEXT | (subItem ? 0u : LVIF_STATE));
    int width = measure.width(look.text);
    // Has to match what reportShape lays out: edge, indent, state image, icon, then the text with
    // its margins. A text of 50 with a 16 pixel picture and an indent of 1 needs 50 + 8 + 16 + 16
    // = 90.
    if (subItem == 0) {
      width += edge + 2 * labelMargin + 2 + imageSize(smallImages_).cx +
               look.indent * imageSize(smallImages_).cx;
      if (look.state & LVIS_STATEIMAGEMASK) width += imageSize(stateImages_).cx;
    } else {
      width += 2 * cellMargin;
      if ((extended_ & LVS_EX_SUBITEMIMAGES)) width += imageSize(smallImages_).cx;
    }
    widest = std::max(widest, width);
  }
  // Asking for the texts may have destroyed the window or removed columns, so both are checked
  // again before the column is used.
  if (!withHeading || !alive() || column >= static_cast<int>(columns_.size())) return widest;
  char title[260]{};
  HDITEM item{};
  item.mask = HDI_TEXT;
  item.pszText = title;
  item.cchTextMax = sizeof title;
  SendMessage(header_, HDM_GETITEM, static_cast<WPARAM>(column), reinterpret_cast<LPARAM>(&item));
  widest = std::max(widest, measure.width(title) + 3 * cellMargin);
  // The last column takes what is left.
  const Column& last = columns_[static_cast<std::size_t>(column)];
  // Only when the heading counts too: with its left at 200 and the content ending at 500, the last
  // column becomes at least 300 wide.
  if (column == static_cast<int>(columns_.size()) - 1)
    widest = std::max(widest, static_cast<int>(content().right) - last.left);
  return widest;
}

bool ListView::setColumnWidth(int column, int width) {
  if (view_ == LVS_LIST) {
    // A width of zero or more counts as the caller's own, and fontChanged and styleChanged then
    // leave it alone. A negative one stores 0, which makes listWidth() measure again.
    ownListWidth_ = width >= 0;
    listWidth_ = std::max(0, width);
    layOutLater();
    invalidate();
    return true;
  }
  if (column < 0 || column >= static_cast<int>(columns_.size())) return false;
  // Negative widths are the automatic ones. Measuring may run foreign code, so alive() is asked
  // before the header is used.
  if (width < 0) width = neededWidth(column, width == LVSCW_AUTOSIZE_USEHEADER);
  if (!alive()) return false;
  HDITEM item{};
  item.mask = HDI_WIDTH;
  item.cxy = width;
  return SendMessage(header_, HDM_SETITEM, static_cast<WPARAM>(column),
                     reinterpret_cast<LPARAM>(&item)) != 0;
}

// ---- Measures ---------------------------------------------------------------------------------

void ListView::measureRows() {
  textHeight_ = Measure(font()).height();
  const int picture = std::max(imageSize(smallImages_).cy, imageSize(stateImages_).cy);
  // One pixel more than the taller of text and picture: 13 and 16 give 17. Much of this code
  // divides by rowHeight_, so it must stay at least 1.
  rowHeight_ = std::max(textHeight_ + 1, picture + 1);
  if (isReport() && has(LVS_OWNERDRAWFIXED)) {
    MEASUREITEMSTRUCT measure{};
    measure.CtlType = ODT_LISTVIEW;
    measure.CtlID = static_cast<UINT>(GetDlgCtrlID(window_));
    // The message carries our own height, so a receiver that doesn't answer leaves it as it is.
    // The answer is held to 1 to 1000, which rules out a zero divisor.
    measure.itemHeight = static_cast<UINT>(rowHeight_);
    SendMessage(receiver(), WM_MEASUREITEM, measure.CtlID, reinterpret_cast<LPARAM>(&measure));
    rowHeight_ = std::clamp(static_cast<int>(measure.itemHeight), 1, 1000);
  }
}

// Rows are measured before the layout is asked for, since bars and places follow from the row
// height. A list width nobody has set goes back to 0, meaning not yet measured.
void ListView::fontChanged() {
  if (header_) SendMessage(header_, WM_SETFONT, font_.number(), TRUE);
  measureRows();
  if (!ownListWidth_) listWidth_ = 0;
  layOutLater();
  invalidate();
}

void ListView::styleChanged() {
  const DWORD now = style();
  const DWORD changed = now ^ lastStyle_;
  lastStyle_ = now;
  // The low 16 bits hold the styles of the control itself. The upper ones are general window
  // styles, and a change in those alone needs no new layout.
  if (!(changed & 0xFFFF)) return;
  const DWORD before = view_;
  view_ = now & LVS_TYPEMASK;
  if (view_ != before) {
    // Ending the label edit may run foreign code, so the window is checked before anything else is
    // touched.
    label_.end(false);
    if (!alive()) return;
    scroll_ = {};
    if (isReport()) header();
    if (!ownListWidth_) listWidth_ = 0;
    // Places from the former view mean nothing with the new cell size; with the flag cleared,
    // arrange(false) gives every item a new cell.
    for (const auto& item : items_) item->placed = false;
  }
  if ((changed & LVS_OWNERDRAWFIXED) || view_ != before) measureRows();
  layOutLater();
  invalidate();
}

// Bars and headings are put right before somebody looks, not at each of a thousand new items.
void ListView::layOutLater() {
  // One request is enough until layOut has run. RDW_INTERNALPAINT brings a WM_PAINT even when
  // nothing is invalid. With redrawing off only the flag is kept, and layOut waits as well.
  if (layoutWaits_) return;
  layoutWaits_ = true;
  if (redraws_) RedrawWindow(window_, nullptr, nullptr, RDW_INTERNALPAINT | RDW_NOCHILDREN);
}

void ListView::layOut() {
  // Placing the header and setting the bars sends messages that can lead back here; layingOut_
  // stops that second entry.
  if (!layoutWaits_ || layingOut_ || !redraws_) return;
  layingOut_ = true;
  // A bar that appears takes room away, which may call for the other one.
  for (int round = 0; round < 3 && layoutWaits_ && alive(); ++round) {
    // Cleared at the start of a round, so that a layOutLater() during the round asks for another
    // one. After three rounds the request is dropped, which ends a case where two bars keep
    // changing each other.
    layoutWaits_ = false;
    const bool headings = isReport() && !has(LVS_NOCOLUMNHEADER) && header_;
    if (headings) {
      RECT area = clientArea();
      WINDOWPOS place{};
      HDLAYOUT layout{&area, &place};
      // HDM_LAYOUT only calculates. Just the height is taken from it; position and width are set
      // below because they depend on the scrolling.
      SendMessage(header_, HDM_LAYOUT, 0, reinterpret_cast<LPARAM>(&layout));
      headerHeight_ = place.cy;
    } else {
      headerHeight_ = 0;
    }
    // Must come after headerHeight_ is known, as the cells fill content(), and before updateBars,
    // which takes the whole size from the places.
    if (isFree()) arrange(false);
    updateBars();
    if (!header_) continue;
    const RECT client = clientArea();
    // The header moves left with the rows and grows by the same amount, so it still reaches the
    // right edge. With a client width of 400, scrolled by 100 and a report of 450, it lies at -100
    // and is 500 wide.
    SetWindowPos(header_, nullptr, -scroll_.x, 0,
                 std::max<int>(client.right + scroll_.x, reportWidth_), headerHeight_,
                 SWP_NOZORDER | SWP_NOACTIVATE | (headings ? SWP_SHOWWINDOW : SWP_HIDEWINDOW));
  }
  layoutWaits_ = false;
  layingOut_ = false;
}

RECT ListView::content() const {
  RECT area = clientArea();
  // In a window lower than the headings the top stops at the bottom, so the height is zero and not
  // negative.
  area.top = std::min<LONG>(area.bottom, headerHeight_);
  return area;
}

// Counts whole rows only. A report lower than one row gives 0, while a list counts at least one
// row and one column: height 100 with rows of 17 and width 400 with columns of 150 give 5 * 2 =
// 10.
int ListView::perPage() const {
  const RECT area = content();
  const int rows = std::max(1, heightOf(area) / std::max(1, rowHeight_));
  if (isReport()) return heightOf(area) / std::max(1, rowHeight_);
  if (view_ == LVS_LIST) return rows * std::max(1, widthOf(area) / std::max(1, listWidth_));
  return count();
}

// Being const, it can't measure and reads listWidth_ as it stands; arrange therefore calls
// listWidth() first for small icons.
SIZE ListView::cellSize() const {
  if (view_ == LVS_ICON) return spacing_;
  return {std::max(1, listWidth_), rowHeight_};
}

// Measured once and kept, with 0 meaning unknown. Only the first 1000 items count, to bound the
// time. The result is above zero even for an empty list, so callers may divide by it.
int ListView::listWidth() {
  if (listWidth_ > 0) return listWidth_;
  const Measure measure(font());
  int widest = 0;
  for (int i = 0; alive() && i < std::min(count(), 1000); ++i)
    widest = std::max(widest, measure.width(textOf(i)));
  const int besides =
      2 * labelMargin + edge + 12 + imageSize(smallImages_).cx + imageSize(stateImages_).cx;
  // A long name may take all of the list, but no more.
  const int room = std::max(widestListItem, widthOf(clientArea()) - besides);
  // A text of 400 in a client area of 200, with a 16 pixel picture and no width for state images:
  // besides is 34, room is 300, and the column becomes 334 wide.
  listWidth_ = std::min(widest, room) + besides;
  return listWidth_;
}

// Gives every item of the icon views that nobody has placed the next cell in the order.
void ListView::arrange(bool all) {
  if (ownerData_) return;
  if (view_ == LVS_SMALLICON) listWidth();
  const RECT area = content();
  const SIZE cell = cellSize();
  const bool down = (style() & LVS_ALIGNMASK) == LVS_ALIGNLEFT;
  const int along =
      down ? heightOf(area) / std::max<int>(1, cell.cy) : widthOf(area) / std::max<int>(1, cell.cx);
  const int line = std::max(1, along);
  all = all || has(LVS_AUTOARRANGE);
  for (int i = 0; i < count(); ++i) {
    ListViewItem& item = at(i);
    // An item that was placed keeps its place, yet its index still uses up a cell, so the items
    // after it don't move up.
    if (item.placed && !all) continue;
    item.placed = false;
    // With four cells to a line and cells of 75 by 75, item 6 lies at (150, 75), or at (75, 150)
    // when the lines run down.
    item.place = down ? POINT{i / line * cell.cx, i % line * cell.cy}
                      : POINT{i % line * cell.cx, i / line * cell.cy};
  }
}

SIZE ListView::wholeSize() {
  const int size = count();
  if (isReport()) return {reportWidth_, size * rowHeight_};
  if (view_ == LVS_LIST) {
    const int rows = std::max(1, heightOf(content()) / rowHeight_);
    // Rounded up to whole columns: 11 items in 5 rows take 3.
    return {(size + rows - 1) / rows * listWidth(), rows * rowHeight_};
  }
  SIZE whole{};
  const SIZE cell = cellSize();
  // The farthest cell edges count, starting from zero, so items at negative places don't enlarge
  // the area.
  for (const auto& item : items_) {
    whole.cx = std::max(whole.cx, item->place.x + cell.cx);
    whole.cy = std::max(whole.cy, item->place.y + cell.cy);
  }
  return whole;
}

// ---- Places of items --------------------------------------------------------------------------

ListView::Shape ListView::reportShape(int item, const std::string& text) {
  Shape shape;
  const RECT area = content();
  // Shapes are in client coordinates, with the scrolling already taken off. Below headings of 20,
  // item 3 with rows of 17 and a scroll of 34 starts at 20 + 51 - 34 = 37.
  const int top = area.top + item * rowHeight_ - scroll_.y;
  shape.bounds = {-scroll_.x, top, reportWidth_ - scroll_.x, top + rowHeight_};
  const Column first = columns_.empty() ? Column{} : columns_[0];
  // The first column need not be the leftmost on screen, so its place comes from columns_.
  const int left = first.left - scroll_.x;
  const int right = left + first.width;
  const SIZE picture = imageSize(smallImages_);
  const UINT state = stateOf(item);
  const int indent = ownerData_ ? 0 : at(item).indent;
  int x = left + edge + indent * picture.cx;
  const int stateWidth = state & LVIS_STATEIMAGEMASK ? imageSize(stateImages_).cx : 0;
  shape.state = {x, top, std::min(x + stateWidth, right), top + rowHeight_};
  x = shape.state.right;
  // State image, icon and label follow each other and are cut at the right edge of the first
  // column. std::clamp needs its lower bound not above the upper, hence the max.
  shape.icon = {x, top, std::clamp<int>(x + picture.cx, x, std::max(x, right)), top + rowHeight_};
  shape.label = {shape.icon.right, top, std::max<LONG>(right, shape.icon.right), top + rowHeight_};
  shape.text = shape.label;
  // The label fills the rest of the column, but the text rectangle ends with the words; hit() uses
  // the latter, so a click beside a short name misses it.
  shape.text.right = std::min<LONG>(
      shape.label.right, shape.label.left + Measure(font()).width(text) + 2 * labelMargin + 2);
  return shape;
}

ListView::Shape ListView::rowShape(int item, const std::string& text) {
  POINT place;
  const RECT area = content();
  if (view_ == LVS_LIST) {
    const int rows = std::max(1, heightOf(area) / rowHeight_);
    // Columns are filled from top to bottom: with 5 rows, item 7 lies in column 1, row 2.
    place = {item / rows * listWidth(), item % rows * rowHeight_};
  } else {
    place = ownerData_ ? POINT{} : at(item).place;
  }
  // The top of the content isn't added, because layOut sets the header height to 0 outside report
  // view.
  const int left = place.x - scroll_.x, top = place.y - scroll_.y;
  Shape shape;
  shape.bounds = {left, top, left + listWidth(), top + rowHeight_};
  const int stateWidth = stateOf(item) & LVIS_STATEIMAGEMASK ? imageSize(stateImages_).cx : 0;
  const int x = left + edge + stateWidth;
  shape.state = {left + edge, top, x, top + rowHeight_};
  shape.icon = {x, top, x + imageSize(smallImages_).cx, top + rowHeight_};
  const int width = Measure(font()).width(text) + 2 * labelMargin + 2;
  shape.label = {shape.icon.right, top,
                 std::min<LONG>(shape.icon.right + width, shape.bounds.right), top + rowHeight_};
  shape.text = shape.label;
  return shape;
}

// Of the whole text, in lines as wide as a cell.
SIZE ListView::sizeBelowIcon(const std::string& text) const {
  RECT lines{0, 0, spacing_.cx - 2 * labelMargin - 2, 0};
  // DT_CALCRECT only measures and draws nothing. A single line isn't held to the given width, so
  // the result can be wider than the cell, and callers must limit it.
  const UINT wrap = has(LVS_NOLABELWRAP) ? DT_SINGLELINE : DT_WORDBREAK | DT_EDITCONTROL;
  DrawText(Measure(font()), text.data(), static_cast<int>(text.size()), &lines,
           DT_CENTER | DT_NOPREFIX | DT_CALCRECT | wrap);
  return {widthOf(lines), heightOf(lines)};
}

bool ListView::isCutOff(int item) {
  const std::string text = textOf(item);
  // Fetching the text may run foreign code that removes the item or the window.
  if (!alive() || !exists(item)) return false;
  const RECT label = shapeOf(item, &text).label;
  if (hasIcons()) {
    // The whole text is compared with the label it was given; iconShape limits that to two lines
    // unless the item has the focus.
    const SIZE lines = sizeBelowIcon(text);
    return lines.cx + 2 * labelMargin > widthOf(label) || lines.cy > heightOf(label);
  }
  // A label that runs past the window edge counts as cut off too, even if its column is wide
  // enough.
  const int end = std::min(label.right, clientArea().right);
  return label.left + Measure(font()).width(text) + 2 * labelMargin > end;
}

ListView::Shape ListView::iconShape(int item, const std::string& text) {
  const POINT place = ownerData_ ? POINT{} : at(item).place;
  const SIZE picture = images_ ? imageSize(images_) : SIZE{32, 32};
  const int left = place.x - scroll_.x, top = place.y - scroll_.y;
  const int middle = left + spacing_.cx / 2;
  Shape shape;
  shape.bounds = {left, top, left + spacing_.cx, top + spacing_.cy};
  const int iconLeft = middle - picture.cx / 2;
  shape.icon = {iconLeft, top + iconTop, iconLeft + picture.cx, top + iconTop + picture.cy};
  shape.state = {iconLeft - imageSize(stateImages_).cx, shape.icon.top, iconLeft,
                 shape.icon.bottom};
  // Without a state the rectangle gets no width, so no point can hit it.
  if (!(stateOf(item) & LVIS_STATEIMAGEMASK)) shape.state.left = shape.state.right;
  const SIZE lines = sizeBelowIcon(text);
  const int width = std::min<int>(lines.cx, spacing_.cx - 2 * labelMargin - 2) + 2 * labelMargin;
  // All of the text shows only below the focused item.
  const int most = item == focus_ && focused_ ? lines.cy : 2 * textHeight_;
  // At least one line, so an empty text still has a label. With lines of 13, a text of four lines
  // gets 26, or all 52 when focused.
  const int height = std::max(textHeight_, std::min<int>(lines.cy, most));
  const int labelTop = shape.icon.bottom + labelGap;
  shape.label = {middle - width / 2, labelTop, middle - width / 2 + width, labelTop + height};
  shape.text = shape.label;
  // A long label may hang below its cell, and the bounds have to include it for ensureVisible.
  shape.bounds.bottom = std::max(shape.bounds.bottom, shape.label.bottom);
  return shape;
}

// A caller that has the text already passes it and saves a second request. Otherwise the request
// may remove the item, so exists() comes after it and an empty shape is returned. Pending layout
// isn't done here; hit and ensureVisible call layOut first.
ListView::Shape ListView::shapeOf(int item, const std::string* text) {
  const std::string label = text ? *text : textOf(item);
  if (!exists(item)) return {};
  if (isReport()) return reportShape(item, label);
  return hasIcons() ? iconShape(item, label) : rowShape(item, label);
}

RECT ListView::cellRect(int item, int subItem, int code) {
  const Shape shape = shapeOf(item);
  if (subItem == 0) {
    if (code == LVIR_ICON) return shape.icon;
    if (code == LVIR_LABEL) return shape.label;
    return shape.bounds;
  }
  for (const Column& column : columns_) {
    // The number is the position in columns_, the same one hit() reports, not the subItem field of
    // the column.
    if (&column - columns_.data() != subItem) continue;
    RECT area = shape.bounds;
    area.left = column.left - scroll_.x;
    area.right = area.left + column.width;
    if (code == LVIR_ICON)
      area.right = area.left + (extended_ & LVS_EX_SUBITEMIMAGES ? imageSize(smallImages_).cx : 0);
    return area;
  }
  return {};
}

ListView::Place ListView::hit(POINT point) {
  // A waiting layout would leave header height, places and scrolling out of date, so it is done
  // before anything is compared.
  layOut();
  const RECT area = content();
  Place place;
  UINT outside = 0;
  if (point.y < area.top) outside |= LVHT_ABOVE;
  if (point.y >= area.bottom) outside |= LVHT_BELOW;
  if (point.x < area.left) outside |= LVHT_TOLEFT;
  if (point.x >= area.right) outside |= LVHT_TORIGHT;
  if (outside) {
    place.flags = outside;
    return place;
  }
  // Later tests overwrite earlier ones, so the text wins over the icon and the icon over the state
  // image. Zero means that the point lies on none of them.
  const auto test = [&](int item) {
    const Shape shape = shapeOf(item);
    UINT flags = 0;
    if (PtInRect(&shape.state, point)) flags = LVHT_ONITEMSTATEICON;
    if (PtInRect(&shape.icon, point)) flags = LVHT_ONITEMICON;
    if (PtInRect(&shape.text, point)) flags = LVHT_ONITEMLABEL;
    return flags;
  };
  if (isReport()) {
    // The reverse of reportShape: y 60 below headings of 20, with a scroll of 34 and rows of 17,
    // gives 74 / 17 = item 4.
    const int item = (point.y - area.top + scroll_.y) / rowHeight_;
    if (!exists(item)) return place;
    for (std::size_t i = 0; i < columns_.size(); ++i) {
      const int left = columns_[i].left - scroll_.x;
      if (point.x >= left && point.x < left + columns_[i].width)
        place.subItem = static_cast<int>(i);
    }
    if (has(LVS_OWNERDRAWFIXED)) return {item, place.subItem, LVHT_ONITEM};
    UINT flags = test(item);
    if (!flags && (extended_ & LVS_EX_FULLROWSELECT) && point.x < reportWidth_ - scroll_.x)
      flags = LVHT_ONITEMLABEL;
    if (flags) return {item, place.subItem, flags};
    // Beside the first label lies nothing, yet a sub-item is asked for by its place.
    return {place.subItem ? item : -1, place.subItem, LVHT_NOWHERE};
  }
  if (view_ == LVS_LIST) {
    const int rows = std::max(1, heightOf(area) / rowHeight_);
    // The strip at the bottom that is too low for a full row belongs to no item; without this
    // check it would yield one from the next column.
    if (point.y / rowHeight_ >= rows) return place;
    // With 5 rows of 17 and columns of 150, the point (320, 40) gives 2 * 5 + 2 = item 12.
    const int item = (point.x + scroll_.x) / listWidth() * rows + point.y / rowHeight_;
    if (!exists(item)) return place;
    if (const UINT flags = test(item)) return {item, 0, flags};
    return place;
  }
  // Icons may lie over each other; the last one is on top.
  const SIZE cell = cellSize();
  for (int i = count() - 1; !ownerData_ && i >= 0; --i) {
    const int left = at(i).place.x - scroll_.x, top = at(i).place.y - scroll_.y;
    if (point.x < left || point.x >= left + cell.cx || point.y < top) continue;
    // Sorts out far items by their cells alone, before test() has to measure a text. The focused
    // item is exempt because its label may reach any distance down.
    if (i != focus_ && point.y >= top + cell.cy + 2 * textHeight_) continue;
    if (const UINT flags = test(i)) return {i, 0, flags};
  }
  return place;
}

void ListView::invalidateItem(int item) {
  if (!redraws_ || !exists(item)) return;
  if (isReport()) {
    const RECT area = content();
    const int top = area.top + item * rowHeight_ - scroll_.y;
    if (top >= area.bottom || top + rowHeight_ <= area.top) return;
    // Cut at the top of the content so that a row partly scrolled away doesn't repaint the
    // headings.
    const RECT row{area.left, std::max<LONG>(top, area.top), area.right, top + rowHeight_};
    invalidate(&row);
  } else if (view_ == LVS_LIST || ownerData_) {
    invalidate();
  } else {
    const SIZE cell = cellSize();
    // Four lines more than the cell make room for a label that hangs below it. The stored place is
    // enough here, so no text is requested.
    RECT area{0, 0, cell.cx, cell.cy + 4 * textHeight_};
    area = moved(area, at(item).place.x - scroll_.x, at(item).place.y - scroll_.y);
    invalidate(&area);
  }
}

// ---- Scrolling --------------------------------------------------------------------------------

std::pair<int, int> ListView::visibleRows() const {
  const int first = scroll_.y / std::max(1, rowHeight_);
  const int rows = heightOf(content()) / std::max(1, rowHeight_) + 1;
  // Both ends are included, with spare rows for those partly in view. Height 100, rows of 17 and
  // first row 2 give {2, 8}. An empty list ends at -1, so loops over the range don't run.
  return {first, std::min(count() - 1, first + rows)};
}

int ListView::topIndex() {
  layOut();
  if (isReport()) return scroll_.y / rowHeight_;
  if (view_ == LVS_LIST)
    return scroll_.x / listWidth() * std::max(1, heightOf(content()) / rowHeight_);
  return 0;
}

void ListView::updateBars() {
  if (has(LVS_NOSCROLL)) return;
  const SIZE whole = wholeSize();
  // Finding the whole size can measure texts in list view, which may run foreign code.
  if (!alive()) return;
  const RECT area = content();
  const int width = std::max(1, widthOf(area)), height = std::max(1, heightOf(area));
  // What is shown already must not lie behind the end.
  const int lastX = std::max<int>(0, whole.cx - width);
  // In a list the last position is rounded up to a whole column: 750 in all, 400 shown and columns
  // of 150 give 350, which becomes 450.
  scroll_.x = std::clamp<LONG>(
      scroll_.x, 0,
      view_ == LVS_LIST ? (lastX + listWidth() - 1) / listWidth() * listWidth() : lastX);
  const int rows = std::max(1, height / rowHeight_);
  // A report ends with its last page full: 20 items, 5 rows shown and rows of 17 give at most 15 *
  // 17 = 255.
  scroll_.y = isReport() ? std::clamp<LONG>(scroll_.y, 0, std::max(0, count() - rows) * rowHeight_)
                         : std::clamp<LONG>(scroll_.y, 0, std::max<LONG>(0, whole.cy - height));
  SCROLLINFO bar{sizeof bar, SIF_ALL & ~SIF_TRACKPOS, 0, 0, 0, 0, 0};
  // The vertical bar counts rows in a report and pixels in the icon views; a list leaves it at
  // zero, as it scrolls sideways only. nMax is the last position itself, hence the - 1.
  if (isReport()) {
    bar.nMax = std::max(0, count() - 1);
    bar.nPage = static_cast<UINT>(rows);
    bar.nPos = scroll_.y / rowHeight_;
  } else if (view_ != LVS_LIST) {
    bar.nMax = std::max<int>(0, whole.cy - 1);
    bar.nPage = static_cast<UINT>(height);
    bar.nPos = scroll_.y;
  }
  SetScrollInfo(window_, SB_VERT, &bar, TRUE);
  if (!alive()) return;
  if (view_ == LVS_LIST) {
    bar.nMax = std::max<int>(0, whole.cx / listWidth() - 1);
    // content() is read anew, because the vertical bar may just have appeared or gone and changed
    // the width.
    bar.nPage = static_cast<UINT>(std::max(1, widthOf(content()) / listWidth()));
    bar.nPos = scroll_.x / listWidth();
  } else {
    bar.nMax = std::max<int>(0, whole.cx - 1);
    bar.nPage = static_cast<UINT>(std::max(1, widthOf(content())));
    bar.nPos = scroll_.x;
  }
  SetScrollInfo(window_, SB_HORZ, &bar, TRUE);
}

// In pixels; a report stays on whole rows, a list on whole columns.
void ListView::scrollTo(int x, int y) {
  layOut();
  const POINT before = scroll_;
  scroll_ = {std::max(0, x), std::max(0, y)};
  // Rounded down to a whole row: 40 becomes 34 with rows of 17.
  if (isReport()) scroll_.y -= scroll_.y % rowHeight_;
  updateBars();
  if (!alive()) return;
  // Taken after updateBars has limited scroll_, so that the pixels move by the real distance and
  // not the requested one.
  const int dx = before.x - scroll_.x, dy = before.y - scroll_.y;
  if (!dx && !dy) return;
  label_.end(true);
  if (!alive()) return;
  const RECT area = content();
  // Shifting pays only while part of the old picture stays in view. An active marquee or a missing
  // ground of its own would be carried along with the pixels, so then everything is painted anew.
  if (std::abs(dx) < widthOf(area) && std::abs(dy) < heightOf(area) && !marquee_.active &&
      ground_ != CLR_NONE)
    ScrollWindowEx(window_, dx, dy, &area, &area, nullptr, nullptr, SW_INVALIDATE);
  else
    invalidate(&area);
  if (dx && header_)
    SetWindowPos(header_, nullptr, -scroll_.x, 0,
                 std::max<int>(clientArea().right + scroll_.x, reportWidth_), headerHeight_,
                 SWP_NOZORDER | SWP_NOACTIVATE);
  // Paints the uncovered strip at once, before a further step shifts the picture again.
  UpdateWindow(window_);
}

void ListView::scrollByCode(bool vertical, int code) {
  layOut();
  const RECT area = content();
  const int line = vertical ? (hasIcons() ? spacing_.cy / 2 : rowHeight_)
                            : (view_ == LVS_LIST ? listWidth() : 8);
  // Whole lines only: a height of 100 with rows of 17 pages by 85.
  const int page =
      vertical ? heightOf(area) / line * line : std::max(line, widthOf(area) / line * line);
  // The pixels behind one position of the bar; this has to agree with the units updateBars gives
  // it.
  const int unit = vertical ? (isReport() ? rowHeight_ : 1) : (view_ == LVS_LIST ? listWidth() : 1);
  const ScrollSteps steps{line, page, vertical ? wholeSize().cy : wholeSize().cx, unit};
  const auto to = scrolledTo(window_, vertical, code, vertical ? scroll_.y : scroll_.x, steps);
  if (to) scrollTo(vertical ? scroll_.x : *to, vertical ? *to : scroll_.y);
}

void ListView::turnWheel(int way) {
  // A positive turn goes back towards the start. 240 makes two steps, which is six rows, or two
  // columns in a list.
  const int steps = way / WHEEL_DELTA;
  if (view_ == LVS_LIST)
    scrollTo(scroll_.x - steps * listWidth(), scroll_.y);
  else
    scrollTo(scroll_.x, scroll_.y - steps * 3 * rowHeight_);
}

bool ListView::ensureVisible(int item, bool partly) {
  if (!exists(item)) return false;
  layOut();
  const RECT area = content();
  POINT wanted = scroll_;
  if (isReport()) {
    const int top = item * rowHeight_;
    const int height = std::max(rowHeight_, heightOf(area) / rowHeight_ * rowHeight_);
    // If a part is enough, one pixel row of the item in view will do: with rows of 17 the slack is
    // 16.
    const int slack = partly ? rowHeight_ - 1 : 0;
    if (top + slack < wanted.y) wanted.y = top;
    // Puts the item in the last full row: item 10 with rows of 17 and a height of 85 gives 187 -
    // 85 = 102, so rows 6 to 10 show.
    if (top + rowHeight_ - slack > wanted.y + height) wanted.y = top + rowHeight_ - height;
  } else {
    const Shape shape = shapeOf(item);
    if (!exists(item)) return false;
    if (shape.bounds.right > area.right) wanted.x += shape.bounds.right - area.right;
    // Comes after the right edge, so that an item wider than the window shows its beginning. The
    // bounds are relative to the window, so the scrolling is added back.
    if (shape.bounds.left < area.left) wanted.x = scroll_.x + shape.bounds.left;
    if (view_ == LVS_LIST) {
      if (shape.bounds.right > area.right && widthOf(area) < 2 * listWidth())
        wanted.x = scroll_.x + shape.bounds.left;
      // Rounded up, because rounding down could push the right edge out of view again.
      wanted.x = (wanted.x + listWidth() - 1) / listWidth() * listWidth();
    } else {
      if (shape.bounds.bottom > area.bottom) wanted.y += shape.bounds.bottom - area.bottom;
      if (shape.bounds.top < area.top) wanted.y = scroll_.y + shape.bounds.top;
    }
  }
  if (wanted.x != scroll_.x || wanted.y != scroll_.y) scrollTo(wanted.x, wanted.y);
  return true;
}

}  // namespace platform
