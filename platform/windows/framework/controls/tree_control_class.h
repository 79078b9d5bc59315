// Trees as objects.
#pragma once

#include "platform/windows/framework/controls/image_lists.h"
#include "platform/windows/framework/controls/plain_controls.h"

// Drives a tree view through its messages, with items named by handles that the control gives out.
// The short forms of insertion and change fill in a mask and pass on to one long form, and the
// walking methods all go through GetNextItem with a different relation. Numeric answers take one
// private helper and item handles another, because a handle must not be cut to int. The tree
// itself holds the items, so a handle is of no use once its item is deleted.
class CTreeCtrl : public CWnd {
  DECLARE_DYNAMIC(CTreeCtrl)
 public:
  BOOL Create(DWORD style, const RECT& rect, CWnd* parent, UINT id);

  HTREEITEM InsertItem(LPTVINSERTSTRUCT item) { return item_(TVM_INSERTITEM, 0, address(item)); }
  HTREEITEM InsertItem(UINT mask, LPCSTR text, int image, int selectedImage, UINT state,
                       UINT stateMask, LPARAM data, HTREEITEM parent, HTREEITEM after);
  HTREEITEM InsertItem(LPCSTR text, HTREEITEM parent = TVI_ROOT, HTREEITEM after = TVI_LAST) {
    // The mask names just the text, so the control ignores the zeros for images, state and data.
    return InsertItem(TVIF_TEXT, text, 0, 0, 0, 0, 0, parent, after);
  }
  HTREEITEM InsertItem(LPCSTR text, int image, int selectedImage, HTREEITEM parent = TVI_ROOT,
                       HTREEITEM after = TVI_LAST) {
    return InsertItem(TVIF_TEXT | TVIF_IMAGE | TVIF_SELECTEDIMAGE, text, image, selectedImage, 0, 0,
                      0, parent, after);
  }
  // The item's descendants go with it.
  BOOL DeleteItem(HTREEITEM item) { return ask(TVM_DELETEITEM, 0, item.number()); }
  BOOL DeleteAllItems() { return DeleteItem(TVI_ROOT); }
  UINT GetCount() const { return static_cast<UINT>(ask(TVM_GETCOUNT)); }
  SHORT SetItemHeight(SHORT height) {
    // The answer is the former height. A height of -1 brings back the default, and the cast keeps
    // its sign.
    return static_cast<SHORT>(ask(TVM_SETITEMHEIGHT, static_cast<WPARAM>(height)));
  }
  CImageList* GetImageList(UINT kind) const {
    // Sent directly, since ask would cut a 64-bit answer to int.
    return CImageList::FromHandle(HIMAGELIST(SendMessage(TVM_GETIMAGELIST, kind)));
  }
  CImageList* SetImageList(CImageList* list, int kind) {
    // A null list removes the images of this kind. The tree doesn't destroy a list that is
    // replaced, so its owner still has to.
    return CImageList::FromHandle(HIMAGELIST(SendMessage(
        TVM_SETIMAGELIST, static_cast<WPARAM>(kind), list ? list->m_hImageList.number() : 0)));
  }
  // An answer of -1, seen here as 0xFFFFFFFF, means that the tree uses the system colour.
  COLORREF GetBkColor() const { return static_cast<COLORREF>(SendMessage(TVM_GETBKCOLOR)); }
  COLORREF SetBkColor(COLORREF color) {
    return static_cast<COLORREF>(SendMessage(TVM_SETBKCOLOR, 0, color));
  }
  COLORREF GetTextColor() const { return static_cast<COLORREF>(SendMessage(TVM_GETTEXTCOLOR)); }
  COLORREF SetTextColor(COLORREF color) {
    return static_cast<COLORREF>(SendMessage(TVM_SETTEXTCOLOR, 0, color));
  }

  // Null marks the end of a walk: take the first child, then its next siblings until null. For the
  // root, the selection and the drop target the item doesn't matter.
  HTREEITEM GetNextItem(HTREEITEM item, UINT relation) const {
    return item_(TVM_GETNEXTITEM, relation, item.number());
  }
  HTREEITEM GetRootItem() const { return GetNextItem(nullptr, TVGN_ROOT); }
  HTREEITEM GetChildItem(HTREEITEM item) const { return GetNextItem(item, TVGN_CHILD); }
  HTREEITEM GetParentItem(HTREEITEM item) const { return GetNextItem(item, TVGN_PARENT); }
  HTREEITEM GetNextSiblingItem(HTREEITEM item) const { return GetNextItem(item, TVGN_NEXT); }
  HTREEITEM GetPrevSiblingItem(HTREEITEM item) const { return GetNextItem(item, TVGN_PREVIOUS); }
  HTREEITEM GetNextVisibleItem(HTREEITEM item) const { return GetNextItem(item, TVGN_NEXTVISIBLE); }
  HTREEITEM GetSelectedItem() const { return GetNextItem(nullptr, TVGN_CARET); }
  HTREEITEM GetDropHilightItem() const { return GetNextItem(nullptr, TVGN_DROPHILITE); }
  BOOL ItemHasChildren(HTREEITEM item) const;

  // The caller sets the item's handle and the mask, and for text a buffer with its size.
  BOOL GetItem(TVITEM* item) const { return ask(TVM_GETITEM, 0, address(item)); }
  BOOL SetItem(TVITEM* item) { return ask(TVM_SETITEM, 0, address(item)); }
  BOOL SetItem(HTREEITEM item, UINT mask, LPCSTR text, int image, int selectedImage, UINT state,
               UINT stateMask, LPARAM data);
  UINT GetItemState(HTREEITEM item, UINT mask) const;
  // Bits outside the mask keep their value, so a call can change one state without reading the
  // others first.
  BOOL SetItemState(HTREEITEM item, UINT state, UINT mask) {
    return SetItem(item, TVIF_STATE, nullptr, 0, 0, state, mask, 0);
  }
  BOOL SetItemImage(HTREEITEM item, int image, int selectedImage) {
    return SetItem(item, TVIF_IMAGE | TVIF_SELECTEDIMAGE, nullptr, image, selectedImage, 0, 0, 0);
  }
  CString GetItemText(HTREEITEM item) const;
  BOOL SetItemText(HTREEITEM item, LPCSTR text) {
    return SetItem(item, TVIF_TEXT, text, 0, 0, 0, 0, 0);
  }
  DWORD_PTR GetItemData(HTREEITEM item) const;
  BOOL SetItemData(HTREEITEM item, DWORD_PTR data) {
    return SetItem(item, TVIF_PARAM, nullptr, 0, 0, 0, 0, static_cast<LPARAM>(data));
  }
  // The number of the state image sits in bits 12 to 15, where 1 is the empty box and 2 the ticked
  // one: 0x2000 >> 12 is 2. An item without a box has 0 there and counts as not checked.
  BOOL GetCheck(HTREEITEM item) const { return GetItemState(item, TVIS_STATEIMAGEMASK) >> 12 == 2; }
  BOOL SetCheck(HTREEITEM item, BOOL checked = TRUE) {
    // Clearing selects image 1 rather than 0, as 0 would take the box away.
    return SetItemState(item, INDEXTOSTATEIMAGEMASK(checked ? 2 : 1), TVIS_STATEIMAGEMASK);
  }
  BOOL GetItemRect(HTREEITEM item, LPRECT rect, BOOL textOnly) const;

  BOOL Expand(HTREEITEM item, UINT code) { return ask(TVM_EXPAND, code, item.number()); }
  BOOL Select(HTREEITEM item, UINT how) { return ask(TVM_SELECTITEM, how, item.number()); }
  BOOL SelectItem(HTREEITEM item) { return Select(item, TVGN_CARET); }
  // Highlights the item without moving the selection; null removes the highlight.
  BOOL SelectDropTarget(HTREEITEM item) { return Select(item, TVGN_DROPHILITE); }
  CEdit* EditLabel(HTREEITEM item);
  CEdit* GetEditControl() const;
  // Takes a client-area point in the record and writes the flags back. The result is null where
  // there is no item.
  HTREEITEM HitTest(TVHITTESTINFO* info) const { return item_(TVM_HITTEST, 0, address(info)); }
  HTREEITEM HitTest(POINT point, UINT* flags = nullptr) const;
  // Sorts the direct children by text; deeper levels keep their order.
  BOOL SortChildren(HTREEITEM parent) { return ask(TVM_SORTCHILDREN, 0, parent.number()); }
  // The comparison function receives the lParam data of two items, not their handles.
  BOOL SortChildrenCB(LPTVSORTCB sort) { return ask(TVM_SORTCHILDRENCB, 0, address(sort)); }
  // Opens closed parents and scrolls as far as needed.
  BOOL EnsureVisible(HTREEITEM item) { return ask(TVM_ENSUREVISIBLE, 0, item.number()); }

 private:
  static LPARAM address(const void* record) { return reinterpret_cast<LPARAM>(record); }
  // Cuts the answer to int, which suits flags and counts.
  int ask(UINT message, WPARAM wParam = 0, LPARAM lParam = 0) const {
    return static_cast<int>(SendMessage(message, wParam, lParam));
  }
  // Keeps the answer at full width for handles.
  HTREEITEM item_(UINT message, WPARAM wParam, LPARAM lParam) const {
    return HTREEITEM(SendMessage(message, wParam, lParam));
  }
};
