// What mouse, keyboard and messages do in a tree view.
#include "platform/windows/controls/lists/tree_view.h"

#include "platform/windows/controls/lists/tree_view_control.h"
#include "platform/windows/manager/dialogs/dialogs.h"

namespace platform {

// Buttons, check boxes and double clicks are dealt with at once. Any other press is only noted in
// press_, and moveMouse() makes a drag of it or releaseMouse() a click.
void TreeView::pressMouse(POINT point, bool left, bool twice) {
  stopWaiting();
  waitingEdit_ = nullptr;
  // Asked before the label's end and SetFocus() can change it: a click that merely brings the
  // focus must not start editing.
  const bool hadFocus = GetFocus() == window_;
  label_.end(true);
  const Place place = hit(point);
  // From here on the handle is used, not the node: each notification may let the parent delete the
  // node, and find() tells whether it is still there.
  const HTREEITEM item = place.node ? place.node->handle : HTREEITEM();
  press_ = {};
  // While this is set, focusFirst() leaves the selection alone.
  press_.active = item.number() != 0;  // the focus needn't choose an item
  if (alive() && !hadFocus) SetFocus(window_);
  if (!alive()) return;
  press_ = {};
  press_.left = left;
  press_.start = point;
  // Toggles on the press, without waiting for the release. The parent prevents it by answering
  // NM_CLICK with anything but 0.
  if (left && item && (place.flags & TVHT_ONITEMBUTTON)) {
    if (notify(NM_CLICK) == 0 && alive()) expand(item, TVE_TOGGLE, true);
    return;
  }
  const bool wholeRow = has(TVS_FULLROWSELECT) && (place.flags & TVHT_ONITEMRIGHT);
  const bool onItem = item && ((place.flags & TVHT_ONITEM) || wholeRow);
  if (left && onItem && (place.flags & TVHT_ONITEMSTATEICON) && has(TVS_CHECKBOXES)) {
    if (notify(NM_CLICK) == 0 && alive())
      if (TreeNode* const node = find(item)) toggleCheck(*node);
    return;
  }
  // Nothing is noted in press_ here, so the release that follows counts neither as a click nor as
  // a start of editing.
  if (twice) {
    if (notify(left ? NM_DBLCLK : NM_RDBLCLK) != 0 || !alive() || !left || !onItem) return;
    expand(item, TVE_TOGGLE, true);
    return;
  }
  press_.active = true;
  press_.item = onItem ? item : HTREEITEM();
  // Editing takes a left click on the label of the item that was already selected, in a window
  // that already had the focus.
  press_.edits = left && hadFocus && item == selected_ && (place.flags & TVHT_ONITEMLABEL) &&
                 has(TVS_EDITLABELS);
  // The release must arrive here even if the mouse has left the window by then. A press beside the
  // items is captured too, as its release still tells the parent of a click.
  SetCapture(window_);
  if (!press_.item) return;
  if (left && has(TVS_DISABLEDRAGDROP)) {
    select(item, TVC_BYMOUSE);
  } else {
    // Not chosen yet: it may be dragged away.
    pressed_ = item;
    invalidate();
  }
}

void TreeView::moveMouse(POINT point, WPARAM keys) {
  // The press becomes a drag once the mouse is far enough from its start. press_ is emptied before
  // the parent hears of it, so the drag begins once and the later release is no click. The parent
  // gets the point of the press, not the present one.
  if (press_.active && press_.item && !has(TVS_DISABLEDRAGDROP) &&
      (keys & (MK_LBUTTON | MK_RBUTTON)) && isBeyondDrag(press_.start, point)) {
    const Press drag = press_;
    press_ = {};
    pressed_ = nullptr;
    invalidate();
    ReleaseCapture();
    if (const TreeNode* const node = find(drag.item))
      tell(drag.left ? TVN_BEGINDRAG : TVN_BEGINRDRAG, 0, nullptr, node, drag.start);
    return;
  }
  // Without TVS_TRACKSELECT no item gets hot, and during a press the hot item stays as it is.
  if (!has(TVS_TRACKSELECT) || press_.active) return;
  const Place place = hit(point);
  setHot(place.node && (place.flags & TVHT_ONITEM) ? place.node->handle : HTREEITEM());
  trackLeaving(window_);
}

void TreeView::setHot(HTREEITEM item) {
  // Moves within one item end here, so only a change repaints, and then just the old and the new
  // item.
  if (item == hot_) return;
  invalidateNode(find(hot_));
  hot_ = item;
  invalidateNode(find(hot_));
}

void TreeView::loseMouse() {
  // With this off, a release that still arrives does nothing, and moveMouse() starts no drag.
  press_.active = false;
  if (pressed_) invalidate();
  pressed_ = nullptr;
}

// Gives the keyboard a place to start from, unless a mouse press is about to choose an item or
// there is none.
void TreeView::focusFirst() {
  if (!selected_ && !press_.active && root_.first)
    select(relative(TVGN_FIRSTVISIBLE, nullptr), TVC_UNKNOWN);
}

bool TreeView::releaseMouse(POINT point, bool left) {
  // Taken over and emptied first, so that nothing set off by ReleaseCapture() or the notifications
  // meets the old press.
  const Press press = press_;
  press_ = {};
  if (pressed_) invalidate();
  pressed_ = nullptr;
  if (GetCapture() == window_) ReleaseCapture();
  if (!alive()) return true;
  // A release without a press of the same button ends here. The result is false only for the right
  // button: in this case, or if the parent answers NM_RCLICK with 0.
  if (!press.active || press.left != left) return left;
  if (!left) return notify(NM_RCLICK) != 0 || !alive();
  const Place place = hit(point);
  const HTREEITEM item = place.node ? place.node->handle : HTREEITEM();
  if (notify(NM_CLICK) != 0 || !alive() || !press.item) return true;
  // Editing only gets scheduled, for editWaiting() to start later; a further press, such as that
  // of a double click, calls it off. If the press wasn't meant for editing, the item pressed is
  // selected, even if the mouse has slipped off it since.
  if (press.edits && item == press.item) {
    waitingEdit_ = item;
    editSoon();
  } else if (find(press.item)) {
    select(press.item, TVC_BYMOUSE);
  }
  return true;
}

void TreeView::toggleCheck(TreeNode& node) {
  // State image 1 is the empty box, 2 the checked one. Only 2 turns into 1; whatever else is
  // there, even 0, becomes 2.
  const UINT now = (node.state & TVIS_STATEIMAGEMASK) >> 12;
  node.state = (node.state & ~TVIS_STATEIMAGEMASK) | ((now == 2 ? 1u : 2u) << 12);
  invalidateNode(&node);
}

void TreeView::expandAll(HTREEITEM top) {
  // A stack of handles instead of recursion, so depth costs no call stack and a node deleted
  // meanwhile is simply not found. The children are read after expand(), since the parent may add
  // them while it is told.
  std::vector<HTREEITEM> open{top};
  while (alive() && !open.empty()) {
    const HTREEITEM item = open.back();
    open.pop_back();
    expand(item, TVE_EXPAND, true);
    const TreeNode* const opened = alive() ? find(item) : nullptr;
    for (const TreeNode* child = opened ? opened->first : nullptr; child; child = child->next)
      open.push_back(child->handle);
  }
}

// With the control key the selection stays.
bool TreeView::scrollByKey(int key) {
  switch (key) {
    case VK_UP:
    case VK_DOWN:
      scrollByCode(true, key == VK_UP ? SB_LINEUP : SB_LINEDOWN);
      return true;
    case VK_PRIOR:
    case VK_NEXT:
      scrollByCode(true, key == VK_PRIOR ? SB_PAGEUP : SB_PAGEDOWN);
      return true;
    case VK_LEFT:
    case VK_RIGHT:
      scrollByCode(false, key == VK_LEFT ? SB_LINELEFT : SB_LINERIGHT);
      return true;
    case VK_HOME:
    case VK_END:
      scrollByCode(true, key == VK_HOME ? SB_TOP : SB_BOTTOM);
      return true;
    default:
      return false;
  }
}

// The parent hears of each key first and may destroy the window then. The result tells whether the
// key was used.
bool TreeView::pressKey(int key) {
  NMTVKEYDOWN told{};
  told.wVKey = static_cast<WORD>(key);
  notify(TVN_KEYDOWN, told);
  if (!alive()) return true;
  if (isHeld(VK_CONTROL)) return scrollByKey(key);
  // Brings rows_ and each node's row up to date; the steps below count in them.
  layOut();
  TreeNode* const node = find(selected_);
  const int size = static_cast<int>(rows_.size());
  // Rows beyond either end become the first or last one, and an empty tree selects nothing.
  // Without a selection row is -1, so both up and down choose row 0.
  const auto goTo = [&](int row) {
    if (size > 0)
      select(rows_[static_cast<std::size_t>(std::clamp(row, 0, size - 1))]->handle, TVC_BYKEYBOARD);
    return true;
  };
  const int row = node ? node->row : -1;
  switch (key) {
    case VK_UP:
      return goTo(row - 1);
    case VK_DOWN:
      return goTo(row + 1);
    case VK_PRIOR:
      // First to the top of the page, then a page back that keeps one row in view: with topRow_ 10
      // and 8 rows a page, row 14 goes to 10, and row 10 to 10 - 8 + 1 = 3.
      return goTo(row > topRow_ ? topRow_ : row - pageRows() + 1);
    case VK_NEXT: {
      // The mirror image: with the same numbers bottom is 17, row 12 goes to 17, and row 17 to 17
      // + 8 - 1 = 24.
      const int bottom = topRow_ + pageRows() - 1;
      return goTo(row < bottom ? bottom : row + pageRows() - 1);
    }
    case VK_HOME:
      return goTo(0);
    case VK_END:
      return goTo(size - 1);
    case VK_LEFT:
      if (!node) return true;
      // Closes an open node first and goes to its parent only if there is nothing to close. root_
      // isn't an item, so the outermost ones stay.
      if ((node->state & TVIS_EXPANDED) && node->first)
        expand(selected_, TVE_COLLAPSE, true);
      else if (node->parent != &root_)
        select(node->parent->handle, TVC_BYKEYBOARD);
      return true;
    case VK_RIGHT:
      if (!node) return true;
      // A node without children goes to expand() as well; only an open one with children passes
      // the selection on.
      if (!(node->state & TVIS_EXPANDED) || !node->first)
        expand(selected_, TVE_EXPAND, true);
      else
        select(node->first->handle, TVC_BYKEYBOARD);
      return true;
    case VK_BACK:
      if (node && node->parent != &root_) select(node->parent->handle, TVC_BYKEYBOARD);
      return true;
    case VK_ADD:
    case VK_SUBTRACT:
      if (node) expand(selected_, key == VK_ADD ? TVE_EXPAND : TVE_COLLAPSE, true);
      return true;
    case VK_MULTIPLY:
      if (node) expandAll(node->handle);
      return true;
    case VK_SPACE:
      if (node && has(TVS_CHECKBOXES)) toggleCheck(*node);
      // Without check boxes the space counts as unused.
      return node && has(TVS_CHECKBOXES);
    case VK_RETURN:
      notify(NM_RETURN);
      return true;
    default:
      return false;
  }
}

void TreeView::typeLetter(char letter) {
  // A space can't begin a search but may be part of one.
  if (static_cast<unsigned char>(letter) <= ' ' && search_.text().empty()) return;
  // Plus, minus and star open and close nodes in pressKey(). The comparison with the space must
  // come first: strchr would find a zero character at the string's end.
  if (static_cast<unsigned char>(letter) < ' ' || strchr("+-*", letter)) return;
  if (!search_.add(letter)) return;
  layOut();
  const std::string wanted = search_.wanted();
  const int size = static_cast<int>(rows_.size());
  const TreeNode* const node = find(selected_);
  // Either the selected item may match again, as a longer beginning is typed, or the search starts
  // behind it to reach the next match.
  const int start = node && node->row >= 0 ? node->row + (search_.startsBehind() ? 1 : 0) : 0;
  for (int i = 0; alive() && i < size && i < static_cast<int>(rows_.size()); ++i) {
    // Goes round the end once: with 5 rows and start 3 the order is 3, 4, 0, 1, 2. A start behind
    // the last row becomes 0.
    TreeNode* const each = rows_[static_cast<std::size_t>((start + i) % size)];
    // Kept before textOf(), after which the node may be gone.
    const HTREEITEM handle = each->handle;
    if (!beginsIgnoringCase(textOf(*each), wanted)) continue;
    if (alive()) select(handle, TVC_BYKEYBOARD);
    return;
  }
}

// Selects the item, prepares the edit window, asks the parent and only then shows it. Each step
// may run the parent's code, so window and item are checked after each. Null means that no editing
// has begun.
HWND TreeView::editLabel(HTREEITEM item) {
  stopWaiting();
  waitingEdit_ = nullptr;
  label_.end(true);
  if (!alive() || !find(item) || item == TVI_ROOT) return nullptr;
  if (GetFocus() != window_) SetFocus(window_);
  if (alive()) select(item, TVC_UNKNOWN);
  if (!alive() || !find(item)) return nullptr;
  const std::string text = textOf(*find(item));
  if (!alive() || !find(item)) return nullptr;
  edited_ = item;
  // Holds the view itself, so it can't be freed before the editing ends. Nothing written means
  // that the editing was cancelled.
  const auto ended = [this, self = shared_from_this()](std::optional<std::string> written) {
    const HTREEITEM edited = std::exchange(edited_, HTREEITEM());
    const TreeNode* const node = alive() ? find(edited) : nullptr;
    if (!node) return;
    invalidateNode(node);
    NMTVDISPINFO told{};
    told.item = this->told(node);
    // The parent hears of a cancelled edit too, but without a text. A written one reaches the item
    // only if the parent answers with something other than 0.
    if (written) {
      told.item.mask |= TVIF_TEXT;
      told.item.pszText = written->data();
      told.item.cchTextMax = static_cast<int>(written->size()) + 1;
    }
    const bool taken = notify(TVN_ENDLABELEDIT, told) != 0;
    if (!taken || !written || !alive() || !find(edited)) return;
    TVITEM change{};
    change.mask = TVIF_TEXT;
    change.hItem = edited;
    change.pszText = written->data();
    setItem(change);
  };
  // The window exists before the parent is asked, so that TVM_GETEDITCONTROL can hand it out
  // during TVN_BEGINLABELEDIT.
  const HWND edit = label_.prepare(text, font(), ended);
  if (!edit) return nullptr;
  NMTVDISPINFO told{};
  told.item = this->told(find(item));
  std::string label = text;
  told.item.mask |= TVIF_TEXT;
  told.item.pszText = label.data();
  told.item.cchTextMax = static_cast<int>(label.size()) + 1;
  const bool refused = notify(TVN_BEGINLABELEDIT, told) != 0;
  // The parent may have ended this editing or begun another one in its answer; then there is
  // nothing left to show.
  if (!alive() || label_.window() != edit) return nullptr;
  TreeNode* const node = find(item);
  if (refused || !node) {
    edited_ = nullptr;
    label_.drop();
    return nullptr;
  }
  layOut();
  label_.show(shapeOf(*node).label);
  return edit;
}

// editLabel() empties waitingEdit_ itself, so a wait leads to one attempt at most.
void TreeView::editWaiting() {
  if (waitingEdit_) editLabel(waitingEdit_);
}

ItemView::Tipped TreeView::tippedAt(POINT point) {
  if (has(TVS_NOTOOLTIPS)) return {};
  const Place place = hit(point);
  if (!alive() || !place.node || !(place.flags & TVHT_ONITEM)) return {};
  const HTREEITEM item = place.node->handle;
  const Shape shape = shapeOf(*place.node);
  // With TVS_INFOTIP each item has a tip, otherwise only one whose label doesn't fit.
  if (!alive() || (!has(TVS_INFOTIP) && !isCutOff(shape.label))) return {};
  return {item.number(), {shape.state.left, shape.row.top, shape.label.right, shape.row.bottom}};
}

bool TreeView::isCutOff(const RECT& label) const {
  return label.left < 0 || label.right > clientArea().right;
}

// The parent finds a label there that is cut off, and may add to it.
std::string TreeView::tipOf(UINT_PTR number) {
  const HTREEITEM item(static_cast<std::uint32_t>(number));
  layOut();
  TreeNode* node = find(item);
  // A negative row means that the node isn't among those laid out, so there is nothing to explain.
  if (!node || node->row < 0) return {};
  const bool cutOff = isCutOff(shapeOf(*node).label);
  // Sought again after each call that may have run the parent's code and removed the node.
  node = alive() ? find(item) : nullptr;
  const std::string label = node && cutOff ? textOf(*node) : std::string();
  node = alive() ? find(item) : nullptr;
  if (!has(TVS_INFOTIP) || !node) return label;
  char buffer[1024];
  copyText(label, buffer, sizeof buffer);
  NMTVGETINFOTIP ask{};
  // The parent finds the label, or an empty text, in the buffer and may write there or point
  // pszText to a text of its own. So the answer is read through pszText, not from the buffer.
  ask.pszText = buffer;
  ask.cchTextMax = sizeof buffer;
  ask.hItem = item;
  ask.lParam = node->data;
  notify(TVN_GETINFOTIP, ask);
  return textFrom(ask.pszText);
}

void TreeView::styleChanged() {
  // Happens once, when check boxes come without pictures for them. Items without a state image get
  // 1, the empty box; those with one keep it.
  if (has(TVS_CHECKBOXES) && !stateImages_) {
    makeOwnChecks(16, true);
    for (const auto& [number, node] : nodes_)
      if (!(node->state & TVIS_STATEIMAGEMASK)) node->state |= 1u << 12;
  }
  changed();
}

LRESULT TreeView::itemMessage(UINT message, WPARAM wParam, LPARAM lParam) {
  // Holds for the messages that carry a handle in lParam. TVM_GETITEMSTATE has it in wParam, and
  // TVM_GETITEMRECT at the start of its rectangle.
  const HTREEITEM item(lParam);
  switch (message) {
    case TVM_INSERTITEM:
      return lParam ? insert(*reinterpret_cast<const TVINSERTSTRUCT*>(lParam)).number() : 0;
    case TVM_DELETEITEM:
      return remove(item);
    case TVM_EXPAND:
      return expand(item, static_cast<UINT>(wParam), false);
    case TVM_GETITEMRECT: {
      auto& area = *reinterpret_cast<RECT*>(lParam);
      // The rectangle brings the handle in its first field and is overwritten with the answer: the
      // label's area or the whole row's. The result tells whether any of it lies within the
      // window's height.
      TreeNode* const node = find(HTREEITEM(static_cast<std::uint32_t>(area.left)));
      layOut();
      if (!node || node == &root_ || node->row < 0) return FALSE;
      const Shape shape = shapeOf(*node);
      area = wParam ? shape.label : shape.row;
      return area.bottom > 0 && area.top < clientArea().bottom;
    }
    case TVM_GETCOUNT:
      return static_cast<LRESULT>(nodes_.size());
    case TVM_GETNEXTITEM:
      return relative(static_cast<UINT>(wParam), item).number();
    case TVM_SELECTITEM:
      if (item && !find(item)) return FALSE;
      if (wParam == TVGN_CARET) return select(item, TVC_UNKNOWN);
      if (wParam == TVGN_DROPHILITE) {
        setDropTarget(item);
        return TRUE;
      }
      if (wParam == TVGN_FIRSTVISIBLE && item) {
        // Comes before the scrolling, and the node is sought again afterwards, as its row is read
        // only then.
        ensureVisible(item);
        if (const TreeNode* const node = alive() ? find(item) : nullptr)
          scrollTo(scrollX_, node->row);
        return TRUE;
      }
      return FALSE;
    case TVM_GETITEM:
      return lParam && getItem(*reinterpret_cast<TVITEM*>(lParam));
    case TVM_SETITEM:
      return lParam && setItem(*reinterpret_cast<const TVITEM*>(lParam));
    case TVM_GETITEMSTATE:
      return find(HTREEITEM(wParam)) ? told(find(HTREEITEM(wParam))).state & lParam : 0;
    case TVM_EDITLABEL:
      return editLabel(item).number();
    case TVM_GETEDITCONTROL:
      return label_.window().number();
    case TVM_ENDEDITLABELNOW:
      if (!label_.isOpen()) return FALSE;
      // A wParam other than 0 cancels, while end(true) keeps what was written.
      label_.end(!wParam);
      return TRUE;
    case TVM_GETVISIBLECOUNT:
      return pageRows();
    case TVM_HITTEST: {
      auto& test = *reinterpret_cast<TVHITTESTINFO*>(lParam);
      const Place place = hit(test.pt);
      test.flags = place.flags;
      test.hItem = place.node ? place.node->handle : HTREEITEM();
      return test.hItem.number();
    }
    case TVM_SORTCHILDREN:
      // No item means the outermost level.
      return sort(item ? item : TVI_ROOT, wParam != 0, nullptr, 0);
    case TVM_SORTCHILDRENCB: {
      const auto& order = *reinterpret_cast<const TVSORTCB*>(lParam);
      return order.lpfnCompare && sort(order.hParent ? order.hParent : TVI_ROOT, wParam != 0,
                                       order.lpfnCompare, order.lParam);
    }
    case TVM_ENSUREVISIBLE:
      return ensureVisible(item);
    default:
      return lookMessage(message, wParam, lParam);
  }
}

LRESULT TreeView::lookMessage(UINT message, WPARAM wParam, LPARAM lParam) {
  const HTREEITEM item(lParam);
  switch (message) {
    case TVM_GETINDENT:
      return indent_;
    case TVM_SETINDENT:
      indent_ = std::max(5, static_cast<int>(wParam));
      changed();
      return 0;
    case TVM_GETIMAGELIST:
      return (wParam == TVSIL_STATE ? stateImages_ : images_).number();
    case TVM_SETIMAGELIST: {
      const HIMAGELIST images(lParam);
      const HIMAGELIST before =
          wParam == TVSIL_STATE ? setStateImages(images) : std::exchange(images_, images);
      // A level must be at least as wide as a picture and a gap: 16 gives 19, 32 gives 35. Taking
      // the pictures away leaves the indent as it is.
      if (wParam == TVSIL_NORMAL && images_) indent_ = std::max<int>(19, imageSize(images_).cx + 3);
      measure();
      changed();
      return before.number();
    }
    case TVM_CREATEDRAGIMAGE: {
      TreeNode* const node = find(item);
      if (!node || node == &root_) return 0;
      const Look look = lookOf(*node, TVIF_TEXT | TVIF_IMAGE);
      return makeDragImage(images_, look.image, look.text, font()).number();
    }
    case TVM_GETISEARCHSTRING:
      if (lParam) copyText(search_.text(), reinterpret_cast<LPSTR>(lParam), MAX_PATH);
      return static_cast<LRESULT>(search_.text().size());
    case TVM_SETTOOLTIPS:
      return tips_.use(HWND(wParam)).number();
    case TVM_GETTOOLTIPS:
      return tips().number();
    case TVM_SETINSERTMARK:
      insertMark_ = item;
      markBehind_ = wParam != 0;
      invalidate();
      return TRUE;
    case TVM_SETITEMHEIGHT: {
      const int before = rowHeight_;
      // The cast lets a -1 arrive as negative; zero and below give the height back to measure().
      const int wanted = static_cast<SHORT>(wParam);
      ownRowHeight_ = wanted > 0;
      // Without TVS_NONEVENHEIGHT the height is rounded down to an even one, but not below 2: 21
      // becomes 20, and 1 becomes 2.
      if (ownRowHeight_) rowHeight_ = has(TVS_NONEVENHEIGHT) ? wanted : std::max(2, wanted & ~1);
      measure();
      changed();
      return before;
    }
    case TVM_GETITEMHEIGHT:
      return rowHeight_;
    case TVM_SETBKCOLOR:
    case TVM_SETTEXTCOLOR:
    case TVM_SETLINECOLOR:
    case TVM_SETINSERTMARKCOLOR: {
      // A reference to the field meant, so that one exchange both stores the new colour and
      // returns the old one.
      COLORREF& color = message == TVM_SETBKCOLOR     ? ground_
                        : message == TVM_SETTEXTCOLOR ? textColor_
                        : message == TVM_SETLINECOLOR ? lineColor_
                                                      : markColor_;
      invalidate();
      return static_cast<LRESULT>(std::exchange(color, static_cast<COLORREF>(lParam)));
    }
    case TVM_GETBKCOLOR:
      return ground_;
    case TVM_GETTEXTCOLOR:
      return textColor_;
    case TVM_GETLINECOLOR:
      return lineColor_;
    case TVM_GETINSERTMARKCOLOR:
      return markColor_;
    default:
      return DefWindowProc(window_, message, wParam, lParam);
  }
}

LRESULT TreeView::handle(UINT message, WPARAM wParam, LPARAM lParam) {
  if (message >= TV_FIRST && message < TV_FIRST + 0x100)
    return itemMessage(message, wParam, lParam);
  switch (message) {
    case WM_CREATE:
      measure();
      styleChanged();
      return 0;
    case WM_DESTROY:
      // The items go first, then the message takes its usual way through answerView().
      remove(TVI_ROOT);
      break;
    case WM_SETREDRAW:
      redraws_ = wParam != 0;
      DefWindowProc(window_, message, wParam, lParam);
      // Catches up on what changed while drawing was off.
      if (redraws_) changed();
      return 0;
    case WM_SETFONT:
      font_ = HFONT(wParam);
      measure();
      changed();
      return 0;
    case WM_STYLECHANGED:
      // The lower 16 bits hold the control's own styles. Changes to general ones, such as
      // WS_VISIBLE, need no new layout.
      if (static_cast<int>(wParam) == GWL_STYLE &&
          ((reinterpret_cast<const STYLESTRUCT*>(lParam)->styleOld ^
            reinterpret_cast<const STYLESTRUCT*>(lParam)->styleNew) &
           0xFFFF))
        styleChanged();
      return 0;
    case WM_SIZE:
      rowsWait_ = true;
      // Laying out may itself change the window's size, for instance through scroll bars. It must
      // not start again within itself, so then only the mark in rowsWait_ is left.
      if (!layingOut_) {
        layOut();
        if (alive()) invalidate();
      }
      return 0;
    default:
      break;
  }
  return answerView(message, wParam, lParam);
}

void registerTreeView() { registerControl<TreeView>(WC_TREEVIEW); }

}  // namespace platform
