// Where the items of a tree view are, and how they look.
#include <algorithm>

#include "platform/windows/controls/lists/tree_view_control.h"
#include "platform/windows/controls/scrolling.h"
#include "platform/windows/painting/shaded_box.h"

namespace platform {

namespace {
// Odd, so that the sign has a middle pixel: half of 9 is 4, which leaves four pixels on either
// side of the line it sits on.
constexpr int buttonSize = 9;
constexpr int labelMargin = 2;
constexpr int iconGap = 3;
}  // namespace

// The tallest of text, icon and 16 pixels decides the row height, unless ownRowHeight_ keeps the
// one already set. The bold font is a copy of the current font with another weight, so this has to
// run again after the font or the images change.
void TreeView::measure() {
  const Measure text(font());
  if (!ownRowHeight_) {
    rowHeight_ = std::max<int>({text.height() + 3, imageSize(images_).cy, 16});
    // Adds one to an odd height and nothing to an even one: 17 becomes 18, 18 stays.
    if (!has(TVS_NONEVENHEIGHT)) rowHeight_ += rowHeight_ & 1;
  }
  if (boldFont_) DeleteObject(boldFont_);
  LOGFONT bold{};
  GetObject(font(), sizeof bold, &bold);
  bold.lfWeight = FW_BOLD;
  boldFont_ = CreateFontIndirect(&bold);
}

// The rows are counted again before somebody looks.
void TreeView::changed() {
  // Marks the rows as stale even while redrawing is off, so that layOut() still counts them again
  // when they are next needed.
  rowsWait_ = true;
  if (!redraws_) return;
  invalidate();
}

// A bar that appears takes room away, which may call for the other one. It stays when it hides the
// very row that needed it.
void TreeView::layOut() {
  // updateBars() asks for texts and sets scroll bars, both of which can lead back here. The flag
  // turns such a nested call away.
  if (layingOut_ || !rowsWait_) return;
  layingOut_ = true;
  // updateBars() can make this wider but not narrower, so it starts from zero to let the view
  // shrink.
  widest_ = 0;
  // The mark is cleared before counting, so a change that arrives during a round is noticed and
  // brings another one. Three rounds are the limit, which ends the loop even if the parent changes
  // the items at each question.
  for (int round = 0; round < 3 && rowsWait_ && alive(); ++round) {
    rowsWait_ = false;
    countRows();
    updateBars();
  }
  layingOut_ = false;
}

// Walks the tree from parent to children without recursion and numbers what can be seen. If A is
// open with the children B and C, and D follows A, the rows are A 0, B 1, C 2, D 3. With A closed
// they are A 0, D 1, while B and C keep -1.
void TreeView::countRows() {
  // The walk doesn't reach the items below a closed one, so they get their -1 here.
  // invalidateNode() and ensureVisible() take a negative row for hidden.
  for (const auto& [number, node] : nodes_) node->row = -1;
  rows_.clear();
  TreeNode* node = root_.first;
  while (node) {
    node->row = static_cast<int>(rows_.size());
    rows_.push_back(node);
    if ((node->state & TVIS_EXPANDED) && node->first) {
      node = node->first;
      continue;
    }
    while (node && node != &root_ && !node->next) node = node->parent;
    // Either a sibling of the item or of its nearest ancestor that has one comes next. Arriving at
    // root_ means the end; root_ itself gets no row.
    node = node && node != &root_ ? node->next : nullptr;
  }
}

// Counts whole rows: 100 pixels with rows of 18 give 5. At least one, so that paging moves even a
// tiny view.
int TreeView::pageRows() const { return std::max(1, heightOf(clientArea()) / rowHeight_); }

void TreeView::updateBars() {
  const int size = static_cast<int>(rows_.size());
  if (has(TVS_NOSCROLL)) return;
  // Wide enough for what has shown since the rows last changed.
  const int from = std::clamp(topRow_, 0, std::max(0, size - pageRows()));
  // One row more than a page, for the one cut off at the bottom. The size is read anew in each
  // pass because shapeOf() may run code of the parent that changes the rows.
  for (int i = from; i < static_cast<int>(rows_.size()) && i < from + pageRows() + 1; ++i)
    widest_ =
        std::max<int>(widest_, shapeOf(*rows_[static_cast<std::size_t>(i)]).label.right + scrollX_);
  if (!alive()) return;
  SCROLLINFO bar{sizeof bar, SIF_RANGE | SIF_PAGE | SIF_POS, 0, 0, 0, 0, 0};
  // The horizontal bar is set last and can lower pageRows(), so the second round sets the vertical
  // one again with the height that is left.
  for (int round = 0; round < 2 && alive(); ++round) {
    topRow_ = std::clamp(topRow_, 0, std::max(0, size - pageRows()));
    // The range includes its end: 20 rows make 0 to 19. With a page of 5 the last possible top row
    // is 15, as in the clamp above.
    bar.nMax = std::max(0, size - 1);
    bar.nPage = static_cast<UINT>(pageRows());
    bar.nPos = topRow_;
    SetScrollInfo(window_, SB_VERT, &bar, TRUE);
    if (!alive() || has(TVS_NOHSCROLL)) return;
    // Read after the vertical bar is set, so that its width is already taken off.
    const int width = std::max(1, widthOf(clientArea()));
    scrollX_ = std::clamp(scrollX_, 0, std::max(0, widest_ - width));
    bar.nMax = std::max(0, widest_ - 1);
    bar.nPage = static_cast<UINT>(width);
    bar.nPos = scrollX_;
    SetScrollInfo(window_, SB_HORZ, &bar, TRUE);
  }
}

int TreeView::levelOf(const TreeNode& node) const {
  int level = 0;
  for (const TreeNode* each = node.parent; each && each != &root_; each = each->parent) ++level;
  return level;
}

// Lays button, state image, icon and label side by side in client coordinates, moved by the scroll
// position. The node needs a valid row, so layOut() comes first. Asking for the text may delete
// the node; the result is then an empty Shape, and callers check the handle again.
TreeView::Shape TreeView::shapeOf(TreeNode& node) {
  const RECT area = clientArea();
  const HTREEITEM handle = node.handle;
  const std::string text = textOf(node);
  if (!alive() || !find(handle)) return {};
  Shape shape;
  const int top = (node.row - topRow_) * rowHeight_;
  const int bottom = top + rowHeight_;
  shape.row = {0, top, area.right, bottom};
  const bool atRoot = has(TVS_LINESATROOT) && (style() & (TVS_HASLINES | TVS_HASBUTTONS));
  int x = levelOf(node) * indent_ - scrollX_;
  // With TVS_LINESATROOT the button has a column at the item's own level, otherwise it uses that
  // of the parent. With an indent of 19 and no scrolling, a top item has its button at 0 to 19 in
  // the first case and at -19 to 0, out of sight, in the second.
  shape.button = {atRoot ? x : x - indent_, top, atRoot ? x + indent_ : x, bottom};
  x = shape.button.right;
  const int stateWidth =
      stateImages_ && (node.state & TVIS_STATEIMAGEMASK) ? imageSize(stateImages_).cx : 0;
  shape.state = {x, top, x + stateWidth, bottom};
  x += stateWidth;
  const int iconWidth = images_ ? imageSize(images_).cx : 0;
  shape.icon = {x, top, x + iconWidth, bottom};
  x += iconWidth + (iconWidth ? iconGap : 0);
  // Bold words are wider, so they are measured with the font that paintNode() selects for them.
  const Measure measure(node.state & TVIS_BOLD ? boldFont_ : font());
  shape.label = {x, top, x + measure.width(text) + 2 * labelMargin, bottom};
  return shape;
}

// Finds the row by division and then the part of the row by its left edges. Outside the client
// area the answer has no item, and two flags may be joined, as for a point above and to the left.
TreeView::Place TreeView::hit(POINT point) {
  layOut();
  const RECT area = clientArea();
  UINT outside = 0;
  if (point.y < 0) outside |= TVHT_ABOVE;
  if (point.y >= area.bottom) outside |= TVHT_BELOW;
  if (point.x < 0) outside |= TVHT_TOLEFT;
  if (point.x >= area.right) outside |= TVHT_TORIGHT;
  if (outside) return {nullptr, outside};
  // The point isn't negative here. With top row 3 and rows of 18 pixels, y = 40 lies in row 3 + 2
  // = 5.
  const int row = topRow_ + point.y / rowHeight_;
  if (row >= static_cast<int>(rows_.size())) return {};
  TreeNode* const node = rows_[static_cast<std::size_t>(row)];
  const HTREEITEM handle = node->handle;
  const Shape shape = shapeOf(*node);
  if (!alive() || !find(handle)) return {};
  // Going from right to left, one comparison is enough for a part. A part without width shares its
  // left edge with the next one and so is not found. The gap behind an icon counts as icon.
  if (point.x >= shape.label.right) return {node, TVHT_ONITEMRIGHT};
  if (point.x >= shape.label.left) return {node, TVHT_ONITEMLABEL};
  if (point.x >= shape.icon.left) return {node, TVHT_ONITEMICON};
  if (point.x >= shape.state.left) return {node, TVHT_ONITEMSTATEICON};
  // hasChildren() comes last, so it is asked only for a point on a button that can exist. The item
  // is looked up once more afterwards.
  const bool button = has(TVS_HASBUTTONS) && point.x >= shape.button.left &&
                      (node->parent != &root_ || has(TVS_LINESATROOT)) && hasChildren(*node);
  return {alive() && find(handle) ? node : nullptr, button ? TVHT_ONITEMBUTTON : TVHT_ONITEMINDENT};
}

void TreeView::invalidateNode(const TreeNode* node) {
  // While the rows wait, the number of a row can't be relied on and the whole view is drawn again.
  // A hidden item needs no drawing.
  if (!node || node->row < 0 || rowsWait_) {
    if (node && rowsWait_) invalidate();
    return;
  }
  RECT row = clientArea();
  row.top = (node->row - topRow_) * rowHeight_;
  row.bottom = row.top + rowHeight_;
  invalidate(&row);
}

// Takes a wish and lets updateBars() bring it within the upper limits, so callers may pass
// positions beyond the end. Only a real move ends the label and draws.
void TreeView::scrollTo(int x, int row) {
  layOut();
  const int oldX = scrollX_, oldRow = topRow_;
  scrollX_ = std::max(0, x);
  topRow_ = std::max(0, row);
  // Keeps a nested layOut() from counting rows while the bars are being set.
  layingOut_ = true;
  updateBars();
  layingOut_ = false;
  if (!alive() || (oldX == scrollX_ && oldRow == topRow_)) return;
  label_.end(true);
  if (!alive()) return;
  const int dy = (oldRow - topRow_) * rowHeight_;
  const RECT area = clientArea();
  // Pixels can be moved if the scrolling is vertical and shorter than the view. From top row 2 to
  // 5 with rows of 18, dy is -54: the picture goes up and the lowest 54 pixels are drawn anew.
  if (oldX == scrollX_ && std::abs(dy) < heightOf(area))
    ScrollWindowEx(window_, 0, dy, &area, &area, nullptr, nullptr, SW_INVALIDATE);
  else
    invalidate();
  UpdateWindow(window_);
}

void TreeView::scrollByCode(bool vertical, int code) {
  layOut();
  // Vertical steps are counted in rows, horizontal ones in pixels, just as topRow_ and scrollX_
  // are.
  const ScrollSteps steps{vertical ? 1 : 5, vertical ? pageRows() : widthOf(clientArea()),
                          vertical ? static_cast<int>(rows_.size()) : widest_};
  const auto to = scrolledTo(window_, vertical, code, vertical ? topRow_ : scrollX_, steps);
  if (to) scrollTo(vertical ? scrollX_ : *to, vertical ? *to : topRow_);
}

// Multiplies before dividing, so that a third of a notch still counts: 120 goes three rows up, 40
// one row up, -120 three rows down.
void TreeView::turnWheel(int way) { scrollTo(scrollX_, topRow_ - 3 * way / WHEEL_DELTA); }

// Opens what hides the item. True: something was opened or scrolled.
bool TreeView::ensureVisible(HTREEITEM item) {
  TreeNode* node = find(item);
  if (!node || node == &root_) return false;
  // Taken before layOut(), which may itself move the top row.
  const int topBefore = topRow_;
  layOut();
  node = find(item);
  if (!alive() || !node) return false;
  const bool hidden = node->row < 0;
  if (hidden) openParents(*node);
  node = find(item);
  if (!alive() || !node) return hidden;
  layOut();
  node = find(item);  // making the rows asks the parent, who may do anything
  if (!alive() || !node || node->row < 0) return hidden;
  // An item above the page becomes its first row, one below becomes its last whole row: for row 12
  // and a page of 5 the top row is 8.
  const int page = pageRows();
  if (node->row < topRow_)
    scrollTo(scrollX_, node->row);
  else if (node->row >= topRow_ + page)
    scrollTo(scrollX_, node->row - page + 1);
  return hidden || topRow_ != topBefore;
}

// ---- Painting ---------------------------------------------------------------------------------

void TreeView::paintArea(HDC context, const RECT& area) {
  // Undoes the font and colours set here as well as what the parent leaves in the context when it
  // answers the draw notices.
  const int saved = SaveDC(context);
  SelectObject(context, font());
  SetBkMode(context, TRANSPARENT);
  fillRect(context, area, ground());
  // The parent's answer steers the rest: it may have drawn everything itself, want a notice for
  // each item, which paintNode() reads from the same value, or want one at the end.
  const LRESULT whole = notifyDraw(context, CDDS_PREPAINT, 0, clientArea(), 0);
  if (!(whole & CDRF_SKIPDEFAULT)) {
    const int first = topRow_ + std::max<int>(0, area.top / rowHeight_);
    // The bottom edge is exclusive. With rows of 18, an area from 18 to 54 covers the rows 1 and 2
    // of the page, not 3.
    const int last = topRow_ + (area.bottom - 1) / rowHeight_;
    for (int i = first; alive() && i <= last && i < static_cast<int>(rows_.size()); ++i)
      paintNode(context, *rows_[static_cast<std::size_t>(i)], whole);
    if (alive() && (whole & CDRF_NOTIFYPOSTPAINT))
      notifyDraw(context, CDDS_POSTPAINT, 0, clientArea(), 0);
  }
  RestoreDC(context, saved);
}

// Lines only where a program has chosen their colour: the indents tell as much.
void TreeView::paintLines(HDC context, TreeNode& node, const Shape& shape, bool button) {
  const bool atRoot = has(TVS_LINESATROOT);
  const int middle = shape.row.top + rowHeight_ / 2;
  const int x = shape.button.left + indent_ / 2;
  if (node.parent == &root_ && !atRoot) return;
  if (has(TVS_HASLINES) && lineColor_ != CLR_DEFAULT) {
    // Nothing lies above the very first item, so its line starts at the middle. The last of its
    // siblings ends its line there.
    const bool first = node.parent == &root_ && !node.previous;
    drawDottedLine(context, {x, first ? middle : shape.row.top},
                   {x, node.next ? shape.row.bottom : middle + 1}, lineColor_);
    drawDottedLine(context, {x, middle}, {shape.button.right, middle}, lineColor_);
    int left = x - indent_;
    // An ancestor with a following sibling has a line that runs through this row on its way down.
    // Each step up the tree goes one indent to the left: from x = 47 with an indent of 19 to 28,
    // then 9.
    for (const TreeNode* each = node.parent; each && each != &root_; each = each->parent) {
      if (each->parent == &root_ && !atRoot) break;
      if (each->next)
        drawDottedLine(context, {left, shape.row.top}, {left, shape.row.bottom}, lineColor_);
      left -= indent_;
    }
  }
  if (!button || !has(TVS_HASBUTTONS)) return;
  const RECT box{x - buttonSize / 2, middle - buttonSize / 2, x - buttonSize / 2 + buttonSize,
                 middle - buttonSize / 2 + buttonSize};
  // Clears the dotted lines beneath the sign.
  fillRect(context, box, ground());
  // The same test as in countRows(), so the arrow points down just when children have rows.
  const bool open = (node.state & TVIS_EXPANDED) && node.first;
  painting::drawMenuSign(context, box, open ? DFCS_MENUARROWDOWN : DFCS_MENUARROW,
                         textColor_ == CLR_NONE ? GetSysColor(COLOR_GRAYTEXT) : textColor_);
}

void TreeView::paintNode(HDC context, TreeNode& node, LRESULT whole) {
  const HTREEITEM handle = node.handle;
  // Compares the address without reading the node, which may be gone after any call that reaches
  // the parent.
  const auto stays = [&] { return alive() && find(handle) == &node; };
  const Look look = lookOf(node, TVIF_TEXT | TVIF_IMAGE | TVIF_CHILDREN);
  if (!stays()) return;
  const Shape shape = shapeOf(node);
  if (!stays()) return;
  const bool dropped = handle == dropTarget_;
  // While the button is down the item under it looks chosen, the chosen one doesn't.
  const bool selected = pressed_ ? handle == pressed_ : handle == selected_ && !dropTarget_;
  // Without the focus the chosen item is marked only if the style wants it, and then in the paler
  // colours. A drop target is marked in the strong ones in either case.
  const bool marked = dropped || (selected && (focused_ || has(TVS_SHOWSELALWAYS)));
  const bool strong = dropped || focused_;

  NMTVCUSTOMDRAW draw{};
  draw.nmcd.dwDrawStage = CDDS_ITEMPREPAINT;
  draw.nmcd.hdc = context;
  draw.nmcd.rc = shape.row;
  draw.nmcd.dwItemSpec = handle.number();
  draw.nmcd.uItemState = (selected ? CDIS_SELECTED : 0u) |
                         (handle == selected_ && focused_ ? CDIS_FOCUS : 0u) |
                         (handle == hot_ ? CDIS_HOT : 0u);
  draw.nmcd.lItemlParam = node.data;
  draw.iLevel = levelOf(node);
  draw.clrText = marked           ? GetSysColor(strong ? COLOR_HIGHLIGHTTEXT : COLOR_BTNTEXT)
                 : handle == hot_ ? GetSysColor(COLOR_HOTLIGHT)
                 : textColor_ == CLR_NONE ? GetSysColor(COLOR_WINDOWTEXT)
                                          : textColor_;
  draw.clrTextBk =
      marked ? GetSysColor(strong ? COLOR_HIGHLIGHT : COLOR_GRADIENTINACTIVECAPTION) : ground();
  const int saved = SaveDC(context);
  // Selected before the notice goes out, so that a font chosen by the parent stays for the text.
  // Its changes to the colours in draw are used below too.
  SelectObject(context, node.state & TVIS_BOLD ? boldFont_ : font());
  const LRESULT answer = whole & CDRF_NOTIFYITEMDRAW ? notify(NM_CUSTOMDRAW, draw) : 0;
  if (stays() && !(answer & CDRF_SKIPDEFAULT)) {
    if (style() & (TVS_HASLINES | TVS_HASBUTTONS)) paintLines(context, node, shape, look.children);
    // The number of the state image is in bits 12 to 15 of the state: 0x2000 means image 2, and 0
    // means none.
    const int stateImage = static_cast<int>((node.state & TVIS_STATEIMAGEMASK) >> 12);
    if (stateImages_ && stateImage > 0)
      ImageList_Draw(stateImages_, stateImage, context, shape.state.left,
                     shape.row.top + (rowHeight_ - imageSize(stateImages_).cy) / 2,
                     ILD_TRANSPARENT);
    if (images_ && look.image >= 0) {
      const bool faded = node.state & TVIS_CUT && !dropped;
      // The overlay bits of the state are handed on as they are, since the drawing flags keep them
      // in the same place. A cut item is blended with the ground, a drop target with the default
      // colour.
      ImageList_DrawEx(images_, look.image, context, shape.icon.left,
                       shape.row.top + (rowHeight_ - imageSize(images_).cy) / 2, 0, 0, CLR_NONE,
                       faded ? ground() : CLR_DEFAULT,
                       ILD_TRANSPARENT | (node.state & TVIS_OVERLAYMASK) |
                           (faded || dropped ? ILD_BLEND50 : 0u));
    }
    RECT label = shape.label;
    if (has(TVS_FULLROWSELECT) && !has(TVS_HASLINES)) label.right = shape.row.right;
    fillRect(context, label, draw.clrTextBk);
    if (handle == hot_ && has(TVS_TRACKSELECT) && !marked) {
      const int y = label.bottom - 2;
      fillRect(context, {label.left + labelMargin, y, label.right - labelMargin, y + 1},
               draw.clrText);
    }
    SetTextColor(context, draw.clrText);
    RECT words = label;
    words.left += labelMargin;
    DrawText(context, look.text.data(), static_cast<int>(look.text.size()), &words,
             DT_SINGLELINE | DT_VCENTER | DT_NOPREFIX | DT_NOCLIP);
    if (handle == selected_ && focused_ && !pressed_) {
      SetTextColor(context, GetSysColor(COLOR_WINDOWTEXT));
      RECT frame = label;
      DrawFocusRect(context, &frame);
    }
    if (handle == insertMark_) {
      const int y = markBehind_ ? shape.row.bottom - 1 : shape.row.top;
      fillRect(context, {shape.icon.left, y, shape.label.right, y + 1},
               markColor_ == CLR_DEFAULT ? GetSysColor(COLOR_WINDOWTEXT) : markColor_);
    }
  }
  // Asked for by the answer to this item's own notice, and skipped if the item went away in
  // between.
  if ((answer & CDRF_NOTIFYPOSTPAINT) && stays()) {
    draw.nmcd.dwDrawStage = CDDS_ITEMPOSTPAINT;
    notify(NM_CUSTOMDRAW, draw);
  }
  RestoreDC(context, saved);
}

}  // namespace platform
