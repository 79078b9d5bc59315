// The items of a tree view: their order, states, selection, opening and closing.
#include <algorithm>

#include "platform/windows/controls/lists/sorting.h"
#include "platform/windows/controls/lists/tree_view_control.h"

namespace platform {

// Only the font needs a hand here; the nodes go with nodes_, which owns them.
TreeView::~TreeView() {
  if (boldFont_) DeleteObject(boldFont_);
}

// The pointer is good only until the next notification, since the parent may delete the item
// there; look it up again afterwards.
TreeNode* TreeView::find(HTREEITEM item) {
  if (!item) return nullptr;
  // The root has no entry in nodes_, so its handle must be caught before the search.
  if (item == TVI_ROOT) return &root_;
  const auto found = nodes_.find(item.number());
  return found == nodes_.end() ? nullptr : found->second.get();
}

// Puts the node behind "after", or in front of all children when that is null. The node must not
// be in a chain at this point, as its old neighbours are not mended.
void TreeView::link(TreeNode& node, TreeNode& parent, TreeNode* after) {
  node.parent = &parent;
  node.previous = after;
  // Has to be read before the two assignments below overwrite it. With children A and C and B put
  // after A: B.next becomes C, then A.next and C.previous become B.
  node.next = after ? after->next : parent.first;
  (after ? after->next : parent.first) = &node;
  (node.next ? node.next->previous : parent.last) = &node;
}

// Closes the gap between the neighbours, or moves the parent's first or last when the node stood
// at an end. The node's parent and its own children stay, so a whole branch can be moved or taken
// away in one piece.
void TreeView::unlink(TreeNode& node) {
  (node.previous ? node.previous->next : node.parent->first) = node.next;
  (node.next ? node.next->previous : node.parent->last) = node.previous;
  node.previous = node.next = nullptr;
}

// Builds the node on the side and hands it to nodes_ only when its place is known. Until then a
// failure just drops it, and callbacks during the search for a place can't see it. A null parent
// means the top level; an unknown one gives a null handle.
HTREEITEM TreeView::insert(const TVINSERTSTRUCT& item) {
  TreeNode* const parent = item.hParent ? find(item.hParent) : &root_;
  if (!parent) return nullptr;
  auto node = std::make_unique<TreeNode>();
  TreeNode& added = *node;
  added.handle = HTREEITEM(++lastHandle_);
  const TVITEM& source = item.item;
  if (source.mask & TVIF_TEXT) {
    // LPSTR_TEXTCALLBACK is a mark and not an address, so it must be recognised before anything
    // reads the text.
    added.asksText = source.pszText == LPSTR_TEXTCALLBACK;
    if (!added.asksText) added.text = textFrom(source.pszText);
  }
  if (source.mask & TVIF_IMAGE) added.image = source.iImage;
  if (source.mask & TVIF_SELECTEDIMAGE) added.selectedImage = source.iSelectedImage;
  if (source.mask & TVIF_CHILDREN) added.children = source.cChildren;
  if (source.mask & TVIF_PARAM) added.data = source.lParam;
  // The selected bit is dropped because only selected_ says what is selected.
  if (source.mask & TVIF_STATE) added.state = source.state & source.stateMask & ~TVIS_SELECTED;
  if (has(TVS_CHECKBOXES) && !(added.state & TVIS_STATEIMAGEMASK)) added.state |= 1u << 12;

  HTREEITEM place = item.hInsertAfter;
  if (place == TVI_SORT) {
    place = placeInOrder(*parent, added.text);
    // Comparing may have asked the parent for texts, and it may have deleted the new item's parent
    // or the window meanwhile.
    if (!alive() || find(item.hParent ? item.hParent : TVI_ROOT) != parent) return nullptr;
  }
  // The end is the fallback: TVI_LAST, an unknown handle or an item under another parent all leave
  // "after" at the last child.
  TreeNode* after = place == TVI_FIRST ? nullptr : parent->last;
  const TreeNode* const sibling = place == TVI_ROOT ? nullptr : find(place);
  if (sibling && sibling->parent == parent) after = find(place);
  nodes_[added.handle.number()] = std::move(node);
  link(added, *parent, after);
  // A fixed 0 would hide the button though there is a child now.
  if (parent->children == 0) parent->children = TreeNode::counted;
  // Under a parent that has no row itself nothing on the screen moves, so the rows may stay.
  if (parent == &root_ || parent->row >= 0) changed();
  return added.handle;
}

// All that is to go leaves the tree at once, then each item's end is told, children first.
void TreeView::removeBelow(TreeNode& top, bool itself) {
  // Children come before their parent: with B and D under A and C under B, removing A gives C, B,
  // D, A.
  std::vector<TreeNode*> order;
  const auto collect = [&](const auto& self, TreeNode& node) -> void {
    for (TreeNode* child = node.first; child; child = child->next) {
      self(self, *child);
      order.push_back(child);
    }
  };
  collect(collect, top);
  if (itself) {
    order.push_back(&top);
    // Only the top is cut from its surroundings. The links inside the branch stay whole, and the
    // nodes they lead to live until this method returns.
    unlink(top);
  } else {
    top.first = top.last = nullptr;
  }
  rows_.clear();
  std::vector<std::unique_ptr<TreeNode>> leaving;
  for (const TreeNode* node : order) {
    // Done before the first notification, so the parent can't come upon the handle of an item that
    // is gone.
    for (HTREEITEM* each : {&selected_, &dropTarget_, &hot_, &pressed_, &waitingEdit_, &insertMark_,
                            &edited_, &press_.item})
      if (*each == node->handle) *each = nullptr;
    // The nodes move into this local list, out of reach of find(), but stay alive while their end
    // is told.
    leaving.push_back(std::move(nodes_.extract(node->handle.number()).mapped()));
  }
  changed();
  for (const auto& node : leaving) {
    // The parent may destroy the window in answer to one item's end; the rest then go untold, but
    // are still freed with the list.
    if (!alive()) return;
    leaving_ = node.get();
    tell(TVN_DELETEITEM, 0, node.get(), nullptr);
    leaving_ = nullptr;
  }
}

// Null or TVI_ROOT empties the tree. Ending a label edit and moving the selection can both run the
// parent's code, so the item is looked up again after each. If it has vanished by then, the wish
// is fulfilled and the result is true.
bool TreeView::remove(HTREEITEM item) {
  if (!item) item = TVI_ROOT;
  if (!find(item)) return false;
  if (edited_) label_.end(false);
  TreeNode* node = find(item);
  if (!alive() || !node) return true;
  if (node == &root_) {
    topRow_ = scrollX_ = 0;
    removeBelow(root_, false);
    return true;
  }
  // The selection goes to a neighbour before its item goes.
  TreeNode* around = find(selected_);
  while (around && around != node) around = around->parent;
  // Not null when the item is the selected one or lies above it, for the loop climbs from the
  // selection towards the root.
  if (around) {
    // With only one top-level item left the heir is the root, which can't be selected. Then, as
    // after a refusal by the parent, removeBelow() simply clears the selection.
    TreeNode* const heir = node->next ? node->next : node->previous ? node->previous : node->parent;
    if (heir != &root_) select(heir->handle, TVC_UNKNOWN);
    node = find(item);
    if (!alive() || !node) return true;
  }
  TreeNode* const parent = node->parent;
  // True when the item is the only child: first in the chain and with nothing behind it. The
  // parent item then counts as never opened, so its next opening is told again.
  if (parent != &root_ && parent->first == node && !node->next) {
    parent->state &= ~(TVIS_EXPANDED | TVIS_EXPANDEDONCE);
    // A promised button would now open onto nothing.
    if (parent->children > 0) parent->children = TreeNode::counted;
  }
  removeBelow(*node, true);
  return true;
}

// Starts from what the node holds and sends one TVN_GETDISPINFO for the asked fields that the
// parent keeps. Without such fields no notification goes out.
TreeView::Look TreeView::lookOf(TreeNode& node, UINT mask) {
  // Children of 1 gives true at once, 0 gives false even with real children, and -2 goes by
  // whether there is a first child. For -1 this is only a stopgap until the parent has answered.
  Look look{node.text, node.image, node.children > 0 || (node.children != 0 && node.first)};
  const bool selected = node.handle == selected_;
  if (selected) look.image = node.selectedImage;
  UINT ask = 0;
  if ((mask & TVIF_TEXT) && node.asksText) ask |= TVIF_TEXT;
  // Tests the image chosen above, so a selected item asks for its selected image and leaves the
  // other alone.
  if ((mask & TVIF_IMAGE) && look.image == I_IMAGECALLBACK)
    ask |= selected ? TVIF_SELECTEDIMAGE : TVIF_IMAGE;
  if ((mask & TVIF_CHILDREN) && node.children == I_CHILDRENCALLBACK) ask |= TVIF_CHILDREN;
  if (!ask) return look;
  char buffer[512]{};
  NMTVDISPINFO display{};
  display.item.mask = ask | TVIF_HANDLE | TVIF_PARAM;
  display.item.hItem = node.handle;
  display.item.state = node.state;
  display.item.lParam = node.data;
  display.item.pszText = buffer;
  display.item.cchTextMax = sizeof buffer;
  const HTREEITEM handle = node.handle;
  notify(TVN_GETDISPINFO, display);
  if (ask & TVIF_TEXT) look.text = textFrom(display.item.pszText);
  if (ask & TVIF_IMAGE) look.image = display.item.iImage;
  if (ask & TVIF_SELECTEDIMAGE) look.image = display.item.iSelectedImage;
  if (ask & TVIF_CHILDREN) look.children = display.item.cChildren != 0;
  // The node may have been deleted during the question. Handles aren't used twice, so finding this
  // one proves that the reference still holds.
  if ((display.item.mask & TVIF_DI_SETITEM) && alive() && find(handle)) {
    if (ask & TVIF_TEXT) {
      node.text = look.text;
      node.asksText = false;
    }
    if (ask & TVIF_IMAGE) node.image = look.image;
    if (ask & TVIF_SELECTEDIMAGE) node.selectedImage = look.image;
    // Stored as 1 or 0, which ends the asking: a yes keeps its button even before children are put
    // in.
    if (ask & TVIF_CHILDREN) node.children = look.children;
  }
  return look;
}

// Fails for the root and for unknown handles, and also when the item goes while its text is being
// fetched.
bool TreeView::getItem(TVITEM& item) {
  // Whoever hears of an item's end may still ask about it.
  const bool leaves = leaving_ && leaving_->handle == item.hItem;
  TreeNode* const node = leaves ? leaving_ : find(item.hItem);
  if (!node || node == &root_) return false;
  if (item.mask & TVIF_TEXT)
    copyText(leaves ? node->text : textOf(*node), item.pszText, item.cchTextMax);
  if (!alive() || (!leaves && find(item.hItem) != node)) return false;
  // Images are given as stored, so a caller may see I_IMAGECALLBACK here; unlike the text, they
  // aren't asked for.
  if (item.mask & TVIF_IMAGE) item.iImage = node->image;
  if (item.mask & TVIF_SELECTEDIMAGE) item.iSelectedImage = node->selectedImage;
  if (item.mask & TVIF_PARAM) item.lParam = node->data;
  if (item.mask & TVIF_CHILDREN) item.cChildren = hasChildren(*node);
  // All of the state, whatever the mask.
  item.state = told(node).state;
  return true;
}

// Without notifications, also for the state of being open.
bool TreeView::setItem(const TVITEM& item) {
  TreeNode* const node = find(item.hItem);
  if (!node || node == &root_) return false;
  // Kept to see below which bits really changed, as only opening and bold type alter the rows or
  // their widths.
  const UINT before = node->state;
  if (item.mask & TVIF_TEXT) {
    node->asksText = item.pszText == LPSTR_TEXTCALLBACK;
    node->text = node->asksText ? std::string() : textFrom(item.pszText);
  }
  if (item.mask & TVIF_IMAGE) node->image = item.iImage;
  if (item.mask & TVIF_SELECTEDIMAGE) node->selectedImage = item.iSelectedImage;
  if (item.mask & TVIF_PARAM) node->data = item.lParam;
  if (item.mask & TVIF_CHILDREN) node->children = item.cChildren;
  if (item.mask & TVIF_STATE) {
    // With a state of 0x1020, a stateMask of 0x30 and a new state of 0x10, (0x1020 & ~0x30) | 0x10
    // gives 0x1010: bold goes on, expanded goes off and the state image stays. Selection and drop
    // target are handled apart because they are handles of the tree.
    const UINT mask = item.stateMask & ~(TVIS_SELECTED | TVIS_DROPHILITED);
    node->state = (before & ~mask) | (item.state & mask);
    if (item.stateMask & item.state & TVIS_SELECTED) selected_ = node->handle;
    // Clears the selection only if this item holds it; another item's selection is not touched.
    if ((item.stateMask & ~item.state & TVIS_SELECTED) && selected_ == node->handle)
      selected_ = nullptr;
    if (item.stateMask & TVIS_DROPHILITED) {
      if (item.state & TVIS_DROPHILITED)
        dropTarget_ = node->handle;
      else if (dropTarget_ == node->handle)
        dropTarget_ = nullptr;
    }
  }
  // A longer label may need the scroll bar.
  if ((before ^ node->state) & (TVIS_EXPANDED | TVIS_BOLD) || (item.mask & TVIF_TEXT))
    changed();
  else if (item.mask & TVIF_STATE)
    invalidate();
  else
    invalidateNode(node);
  return true;
}

// Texts may come from the parent and callbacks may do anything: only handles are kept meanwhile.
bool TreeView::sort(HTREEITEM parent, bool deep, PFNTVCOMPARE compare, LPARAM data) {
  std::vector<std::pair<std::string, HTREEITEM>> children;
  if (!find(parent)) return false;
  for (const TreeNode* child = find(parent)->first; child; child = child->next)
    children.emplace_back(std::string(), child->handle);
  // Each text is fetched once, before the sorting, so no question goes to the parent in the midst
  // of it. With a compare function the texts aren't needed and stay empty.
  for (auto& [text, handle] : children)
    if (TreeNode* const child = compare || !alive() ? nullptr : find(handle))
      text = sortKey(textOf(*child));
  // Stable, so items that compare as equal keep their present order.
  std::stable_sort(children.begin(), children.end(), [&](const auto& a, const auto& b) {
    if (!compare) return a.first < b.first;
    const TreeNode* const first = find(a.second);
    const TreeNode* const second = find(b.second);
    return first && second && compare(first->data, second->data, data) < 0;
  });
  // The parent item may have gone during the questions or comparisons, so its pointer is fetched
  // only now.
  TreeNode* const node = alive() ? find(parent) : nullptr;
  if (!node) return false;
  for (const auto& [text, handle] : children) {
    TreeNode* const child = find(handle);
    // Skips children that were deleted or moved meanwhile. The others go to the end one by one,
    // which leaves them in sorted order; a child added meanwhile isn't on the list and ends up in
    // front of them.
    if (!child || child->parent != node) continue;
    unlink(*child);
    link(*child, *node, node->last);
  }
  // Handles again, since sorting one branch may run callbacks that delete the next.
  for (const auto& [text, handle] : children)
    if (deep) sort(handle, deep, compare, data);
  changed();
  return true;
}

// The last of the children that come before the text.
HTREEITEM TreeView::placeInOrder(const TreeNode& parent, const std::string& text) {
  // Handles are gathered first because asking for a text may change the chain under the loop.
  std::vector<HTREEITEM> siblings;
  for (const TreeNode* child = parent.first; child; child = child->next)
    siblings.push_back(child->handle);
  HTREEITEM after = TVI_FIRST;
  for (const HTREEITEM each : siblings) {
    TreeNode* const sibling = alive() ? find(each) : nullptr;
    if (!sibling) continue;
    // Stops at the first child that belongs behind the text. Equal ones are passed: for "Elm"
    // among "Ash", "Elm" and "Oak" the result is the "Elm" already there, and the new item goes
    // behind it.
    if (compareForSorting(textOf(*sibling), text) > 0) break;
    after = each;
  }
  return after;
}

// ---- Notifications ----------------------------------------------------------------------------

TVITEM TreeView::told(const TreeNode* node) const {
  // A null node gives an item with a mask of 0, which is how tell() leaves one side of a notice
  // empty.
  TVITEM item{};
  if (!node) return item;
  item.mask = TVIF_HANDLE | TVIF_PARAM | TVIF_STATE | TVIF_IMAGE | TVIF_SELECTEDIMAGE;
  item.hItem = node->handle;
  // The two bits are added from the tree's own handles at the moment of telling.
  item.state = node->state | (node->handle == selected_ ? TVIS_SELECTED : 0) |
               (node->handle == dropTarget_ ? TVIS_DROPHILITED : 0);
  item.stateMask = ~0u;
  item.lParam = node->data;
  item.iImage = node->image;
  item.iSelectedImage = node->selectedImage;
  item.cChildren = node->first != nullptr;
  return item;
}

// The nodes are copied into the notice before it is sent, so the parent may delete them while it
// handles it. The callers' pointers are no longer to be relied on afterwards.
LRESULT TreeView::tell(UINT code, UINT action, const TreeNode* before, const TreeNode* now,
                       POINT at) {
  NMTREEVIEW notice{};
  notice.action = action;
  notice.itemOld = told(before);
  notice.itemNew = told(now);
  notice.ptDrag = at;
  return notify(code, notice);
}

// Null clears the selection; the root and unknown items are refused. False means that the
// selection has not been changed by this call, true that it has or that it was there already.
bool TreeView::select(HTREEITEM item, UINT action) {
  TreeNode* const node = find(item);
  if (item && (!node || node == &root_)) return false;
  // No notice goes out for the item that is selected already, but it is still scrolled into view.
  if (item == selected_) {
    if (item) ensureVisible(item);
    return true;
  }
  // selected_ still holds the old item here, so a refusal needs nothing undone.
  if (tell(TVN_SELCHANGING, action, find(selected_), node) != 0 || !alive()) return false;
  if (item && !find(item)) return false;
  // Changed before TVN_SELCHANGED, so a parent that asks for the selection then gets the new one.
  const HTREEITEM before = std::exchange(selected_, item);
  invalidateNode(find(before));
  if (item) ensureVisible(item);
  if (!alive()) return true;
  invalidateNode(find(item));
  tell(TVN_SELCHANGED, action, find(before), find(item));
  // The handler may have chosen another item, and then this one must not be opened.
  if (alive() && selected_ == item && has(TVS_SINGLEEXPAND) && item && action == TVC_BYMOUSE) {
    tell(TVN_SINGLEEXPAND, action, find(before), find(item));
    if (alive()) expand(item, TVE_EXPAND, true);
  }
  return true;
}

// A program's own call is told about the first time only; what a person does, always.
bool TreeView::expand(HTREEITEM item, UINT action, bool byPerson) {
  // Three steps: ask the parent, change the state, tell the parent. The result is true when the
  // item is in the wanted state already, and false when it has no children to open or the parent
  // refuses.
  TreeNode* node = find(item);
  if (!node || node == &root_) return false;
  const bool open = node->state & TVIS_EXPANDED;
  UINT what = action & TVE_TOGGLE;
  if (what == TVE_TOGGLE) what = open ? TVE_COLLAPSE : TVE_EXPAND;
  // A button promised with cChildren is enough to go on; the parent can add the children during
  // TVN_ITEMEXPANDING.
  if (what == TVE_EXPAND && !hasChildren(*node)) return false;
  if (!alive() || find(item) != node) return false;
  // Settled before the state changes, because opening sets the very bit that is tested here;
  // otherwise the first opening would lose its second notice.
  const bool tells = byPerson || !(node->state & TVIS_EXPANDEDONCE);
  if (open != (what == TVE_EXPAND)) {
    if (tells && tell(TVN_ITEMEXPANDING, what, nullptr, node) != 0) return false;
    node = find(item);
    if (!alive() || !node) return false;
    // The parent may have found that there is nothing inside.
    if (what == TVE_EXPAND && !node->first) {
      invalidateNode(node);
      return false;
    }
    if (what == TVE_COLLAPSE) {
      // What is selected inside would be hidden.
      for (TreeNode* each = find(selected_); each; each = each->parent)
        if (each->parent == node) {
          // The item being closed takes over the selection. This sends notices, so the node is
          // looked up again before its state is changed.
          select(item, TVC_UNKNOWN);
          break;
        }
      node = find(item);
      if (!alive() || !node) return false;
      node->state &= ~TVIS_EXPANDED;
    } else {
      node->state |= TVIS_EXPANDED | TVIS_EXPANDEDONCE;
    }
    changed();
    if (tells) tell(TVN_ITEMEXPANDED, what, nullptr, node);
    node = find(item);
    if (!alive() || !node) return true;
  }
  // Outside the block above, so it also empties an item that was closed already.
  if ((action & TVE_COLLAPSERESET) && what == TVE_COLLAPSE) {
    removeBelow(*node, false);
    if (!alive() || !find(item)) return true;
    // The children will have to be put in again, so the next opening must be told even when a
    // program asks for it.
    node->state &= ~TVIS_EXPANDEDONCE;
    changed();
  }
  return true;
}

// Opens what lies above the node so that it gets a row. Parents that are open already are left
// alone, and the first refusal ends the work with false.
bool TreeView::openParents(TreeNode& node) {
  std::vector<HTREEITEM> closed;
  for (TreeNode* each = node.parent; each && each != &root_; each = each->parent)
    if (!(each->state & TVIS_EXPANDED)) closed.push_back(each->handle);
  // Gathered from the inside out and opened from the outside in: for closed parents A > B > C the
  // list is C, B, A and A opens first. A refusal further out thus leaves the inner ones as they
  // were.
  for (auto each = closed.rbegin(); alive() && each != closed.rend(); ++each)
    if (!expand(*each, TVE_EXPAND, false)) return false;
  return alive();
}

// While there is a drop target the selected item doesn't look selected.
void TreeView::setDropTarget(HTREEITEM item) {
  // The selected item is redrawn too, since its look depends on whether there is a drop target.
  const HTREEITEM before = std::exchange(dropTarget_, item);
  for (const HTREEITEM each : {before, item, selected_}) invalidateNode(find(each));
}

// Relations that need no starting item are answered first; the others give null for an unknown
// item or the root. Answers that rest on rows call layOut() first, as the list may be out of date.
HTREEITEM TreeView::relative(UINT relation, HTREEITEM item) {
  // The root stays hidden from callers: the parent of a top-level item comes out as null.
  const auto handleOf = [&](const TreeNode* node) {
    return node && node != &root_ ? node->handle : HTREEITEM();
  };
  switch (relation) {
    case TVGN_ROOT:
      return handleOf(root_.first);
    case TVGN_CARET:
      return selected_;
    case TVGN_DROPHILITE:
      return dropTarget_;
    case TVGN_FIRSTVISIBLE:
      layOut();
      return topRow_ < static_cast<int>(rows_.size())
                 ? rows_[static_cast<std::size_t>(topRow_)]->handle
                 : HTREEITEM();
    case TVGN_LASTVISIBLE:
      layOut();
      return rows_.empty() ? HTREEITEM() : rows_.back()->handle;
    case TVGN_CHILD: {
      // Without an item, the children of the root are meant, so the answer is the first top-level
      // item.
      const TreeNode* const node = item ? find(item) : &root_;
      return node ? handleOf(node->first) : HTREEITEM();
    }
    default:
      break;
  }
  const TreeNode* const node = find(item);
  if (!node || node == &root_) return nullptr;
  switch (relation) {
    case TVGN_NEXT:
      return handleOf(node->next);
    case TVGN_PREVIOUS:
      return handleOf(node->previous);
    case TVGN_PARENT:
      return handleOf(node->parent);
    case TVGN_NEXTVISIBLE:
    case TVGN_PREVIOUSVISIBLE: {
      layOut();
      // With five rows, the item in row 4 has no next one, because 5 is not below the size. An
      // item inside a closed parent has row -1 and gets null both ways.
      const int row = node->row + (relation == TVGN_NEXTVISIBLE ? 1 : -1);
      if (node->row < 0 || row < 0 || row >= static_cast<int>(rows_.size())) return nullptr;
      return rows_[static_cast<std::size_t>(row)]->handle;
    }
    default:
      return nullptr;
  }
}

}  // namespace platform
