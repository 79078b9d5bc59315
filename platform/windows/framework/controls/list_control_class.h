// Lists with columns, and their headings, as objects.
#pragma once

#include "platform/windows/framework/controls/image_lists.h"
#include "platform/windows/framework/controls/plain_controls.h"

// Turns calls into HDM_ messages to the header window, so the window must exist before these
// members are used. Results come straight from the control.
class CHeaderCtrl : public CWnd {
  DECLARE_DYNAMIC(CHeaderCtrl)
 public:
  BOOL Create(DWORD style, const RECT& rect, CWnd* parent, UINT id);
  int GetItemCount() const { return static_cast<int>(SendMessage(HDM_GETITEMCOUNT)); }
  // Returns the new column's index, or -1 on failure. An index past the end appends the column.
  int InsertItem(int index, HDITEM* item) {
    return static_cast<int>(
        SendMessage(HDM_INSERTITEM, static_cast<WPARAM>(index), reinterpret_cast<LPARAM>(item)));
  }
  BOOL DeleteItem(int index) {
    return static_cast<BOOL>(SendMessage(HDM_DELETEITEM, static_cast<WPARAM>(index)));
  }
  // The caller sets the mask in the record first; it tells the control which fields to fill.
  BOOL GetItem(int index, HDITEM* item) const {
    return static_cast<BOOL>(
        SendMessage(HDM_GETITEM, static_cast<WPARAM>(index), reinterpret_cast<LPARAM>(item)));
  }
  BOOL SetItem(int index, HDITEM* item) {
    return static_cast<BOOL>(
        SendMessage(HDM_SETITEM, static_cast<WPARAM>(index), reinterpret_cast<LPARAM>(item)));
  }
  BOOL GetItemRect(int index, LPRECT rect) const {
    return static_cast<BOOL>(
        SendMessage(HDM_GETITEMRECT, static_cast<WPARAM>(index), reinterpret_cast<LPARAM>(rect)));
  }
  // Computes where the header belongs inside the given rectangle and writes that to the WINDOWPOS
  // the record points to. The window itself isn't moved.
  BOOL Layout(HDLAYOUT* layout) {
    return static_cast<BOOL>(SendMessage(HDM_LAYOUT, 0, reinterpret_cast<LPARAM>(layout)));
  }
  int HitTest(HDHITTESTINFO* info) {
    return static_cast<int>(SendMessage(HDM_HITTEST, 0, reinterpret_cast<LPARAM>(info)));
  }
  CImageList* GetImageList() const {
    return CImageList::FromHandle(HIMAGELIST(SendMessage(HDM_GETIMAGELIST)));
  }
  // Returns the list used before as a lent object, or null if there was none. The header doesn't
  // take ownership, so the given list must outlive its use there. Passing null removes the list.
  CImageList* SetImageList(CImageList* list) {
    return CImageList::FromHandle(
        HIMAGELIST(SendMessage(HDM_SETIMAGELIST, 0, list ? list->m_hImageList.number() : 0)));
  }

  virtual void DrawItem(LPDRAWITEMSTRUCT) {}

 protected:
  BOOL OnChildNotify(UINT message, WPARAM wParam, LPARAM lParam, LRESULT* result) override;
};

// Most members go through ask, which narrows the answer to an int. Colours, image list handles,
// extended styles and sorting call SendMessage directly instead.
class CListCtrl : public CWnd {
  DECLARE_DYNAMIC(CListCtrl)
 public:
  BOOL Create(DWORD style, const RECT& rect, CWnd* parent, UINT id);

  COLORREF GetBkColor() const { return color(LVM_GETBKCOLOR); }
  BOOL SetBkColor(COLORREF color) { return ask(LVM_SETBKCOLOR, 0, color); }
  COLORREF GetTextColor() const { return color(LVM_GETTEXTCOLOR); }
  BOOL SetTextColor(COLORREF color) { return ask(LVM_SETTEXTCOLOR, 0, color); }
  COLORREF GetTextBkColor() const { return color(LVM_GETTEXTBKCOLOR); }
  CImageList* GetImageList(int kind) const {
    return CImageList::FromHandle(
        HIMAGELIST(SendMessage(LVM_GETIMAGELIST, static_cast<WPARAM>(kind))));
  }
  // Unless the window has the LVS_SHAREIMAGELISTS style, the control destroys its lists along with
  // itself. A CImageList that still owns the handle would then destroy it a second time, so use
  // that style or detach the list.
  CImageList* SetImageList(CImageList* list, int kind) {
    return CImageList::FromHandle(HIMAGELIST(SendMessage(
        LVM_SETIMAGELIST, static_cast<WPARAM>(kind), list ? list->m_hImageList.number() : 0)));
  }
  DWORD GetExtendedStyle() const {
    return static_cast<DWORD>(SendMessage(LVM_GETEXTENDEDLISTVIEWSTYLE));
  }
  // The zero in wParam means that the whole set is replaced. To add one style, combine it with
  // GetExtendedStyle first, or the others are switched off.
  DWORD SetExtendedStyle(DWORD style) {
    return static_cast<DWORD>(SendMessage(LVM_SETEXTENDEDLISTVIEWSTYLE, 0, style));
  }

  int GetItemCount() const { return ask(LVM_GETITEMCOUNT); }
  void SetItemCount(int count) { ask(LVM_SETITEMCOUNT, count); }
  // For lists with the LVS_OWNERDATA style, which ask the program for their contents. The default
  // flag avoids repainting everything when the count changes.
  BOOL SetItemCountEx(int count, DWORD flags = LVSICF_NOINVALIDATEALL) {
    return ask(LVM_SETITEMCOUNT, count, flags);
  }
  // Returns the index the item really got, which in a sorted list can differ from the one asked
  // for, or -1 on failure.
  int InsertItem(const LVITEM* item) { return ask(LVM_INSERTITEM, 0, address(item)); }
  int InsertItem(int index, LPCSTR text) { return InsertItem(LVIF_TEXT, index, text, 0, 0, 0, 0); }
  int InsertItem(int index, LPCSTR text, int image) {
    return InsertItem(LVIF_TEXT | LVIF_IMAGE, index, text, 0, 0, image, 0);
  }
  int InsertItem(UINT mask, int index, LPCSTR text, UINT state, UINT stateMask, int image,
                 LPARAM data);
  BOOL DeleteItem(int index) { return ask(LVM_DELETEITEM, index); }
  BOOL DeleteAllItems() { return ask(LVM_DELETEALLITEMS); }
  BOOL GetItem(LVITEM* item) const { return ask(LVM_GETITEM, 0, address(item)); }
  BOOL SetItem(const LVITEM* item) { return ask(LVM_SETITEM, 0, address(item)); }
  BOOL SetItem(int index, int subItem, UINT mask, LPCSTR text, int image, UINT state,
               UINT stateMask, LPARAM data);
  int GetItemText(int index, int subItem, LPSTR text, int size) const;
  CString GetItemText(int index, int subItem) const;
  BOOL SetItemText(int index, int subItem, LPCSTR text);
  DWORD_PTR GetItemData(int index) const;
  // Data belongs to the whole item, hence subitem 0. The mask LVIF_PARAM makes the control ignore
  // the empty text, image and state.
  BOOL SetItemData(int index, DWORD_PTR data) {
    return SetItem(index, 0, LVIF_PARAM, nullptr, 0, 0, 0, static_cast<LPARAM>(data));
  }
  UINT GetItemState(int index, UINT mask) const {
    return static_cast<UINT>(ask(LVM_GETITEMSTATE, index, mask));
  }
  BOOL SetItemState(int index, LVITEM* item) { return ask(LVM_SETITEMSTATE, index, address(item)); }
  BOOL SetItemState(int index, UINT state, UINT mask);
  // The state image's number sits in bits 12 to 15: 1 is an empty box, 2 a checked one. A state of
  // 0x2000 shifted by 12 gives 2, so TRUE; 0x1000 gives 1, and an item without a box gives 0, both
  // FALSE.
  BOOL GetCheck(int index) const { return GetItemState(index, LVIS_STATEIMAGEMASK) >> 12 == 2; }
  BOOL SetCheck(int index, BOOL checked = TRUE) {
    return SetItemState(index, INDEXTOSTATEIMAGEMASK(checked ? 2 : 1), LVIS_STATEIMAGEMASK);
  }

  // The search starts after the given index, so -1 begins with the first item. It returns -1 when
  // nothing matches, which ends a loop.
  int GetNextItem(int index, int flags) const {
    return ask(LVM_GETNEXTITEM, index, MAKELPARAM(flags, 0));
  }
  POSITION GetFirstSelectedItemPosition() const { return positionOf(-1); }
  int GetNextSelectedItem(POSITION& position) const;
  UINT GetSelectedCount() const { return static_cast<UINT>(ask(LVM_GETSELECTEDCOUNT)); }
  int SetSelectionMark(int index) { return ask(LVM_SETSELECTIONMARK, 0, index); }
  int FindItem(LVFINDINFO* info, int after = -1) const {
    return ask(LVM_FINDITEM, after, address(info));
  }
  int HitTest(LVHITTESTINFO* info) const { return ask(LVM_HITTEST, 0, address(info)); }
  int HitTest(POINT point, UINT* flags = nullptr) const;
  // The rectangle carries input as well: its left field tells the control which part is wanted,
  // and must be set before the message overwrites it.
  BOOL GetItemRect(int index, LPRECT rect, UINT part) const {
    rect->left = static_cast<LONG>(part);
    return ask(LVM_GETITEMRECT, index, address(rect));
  }
  // Here two fields carry input, the column in top and the part in left. The control replaces both
  // with the answer.
  BOOL GetSubItemRect(int index, int subItem, int part, CRect& rect) {
    rect.top = subItem;
    rect.left = part;
    return ask(LVM_GETSUBITEMRECT, index, address(&rect));
  }
  int GetStringWidth(LPCSTR text) const { return ask(LVM_GETSTRINGWIDTH, 0, address(text)); }
  // With partlyOk set, an item that is already partly in view causes no scrolling.
  BOOL EnsureVisible(int index, BOOL partlyOk) {
    return ask(LVM_ENSUREVISIBLE, index, MAKELPARAM(partlyOk, 0));
  }
  BOOL Scroll(SIZE size) { return ask(LVM_SCROLL, size.cx, size.cy); }
  BOOL RedrawItems(int first, int last) { return ask(LVM_REDRAWITEMS, first, last); }
  BOOL Update(int index) { return ask(LVM_UPDATE, index); }
  BOOL Arrange(UINT how) { return ask(LVM_ARRANGE, static_cast<int>(how)); }
  int GetTopIndex() const { return ask(LVM_GETTOPINDEX); }
  int GetCountPerPage() const { return ask(LVM_GETCOUNTPERPAGE); }
  CEdit* EditLabel(int index);
  CEdit* GetEditControl() const;
  // The compare function receives the data values of two items, not their indexes, and then this
  // data, so give the items their data first. It is sent directly because ask would cut a
  // pointer-sized value to an int.
  BOOL SortItems(PFNLVCOMPARE compare, DWORD_PTR data) {
    return static_cast<BOOL>(SendMessage(LVM_SORTITEMS, data, reinterpret_cast<LPARAM>(compare)));
  }

  int InsertColumn(int index, const LVCOLUMN* column) {
    return ask(LVM_INSERTCOLUMN, index, address(column));
  }
  int InsertColumn(int index, LPCSTR heading, int format = LVCFMT_LEFT, int width = -1,
                   int subItem = -1);
  BOOL DeleteColumn(int index) { return ask(LVM_DELETECOLUMN, index); }
  BOOL GetColumn(int index, LVCOLUMN* column) const {
    return ask(LVM_GETCOLUMN, index, address(column));
  }
  int GetColumnWidth(int index) const { return ask(LVM_GETCOLUMNWIDTH, index); }
  // The width travels in the low word and must fit 16 bits. The special value -1 survives as
  // 0xFFFF and fits the column to its texts.
  BOOL SetColumnWidth(int index, int width) {
    return ask(LVM_SETCOLUMNWIDTH, index, MAKELPARAM(width, 0));
  }
  CHeaderCtrl* GetHeaderCtrl() const;

  virtual void DrawItem(LPDRAWITEMSTRUCT) {}

 protected:
  BOOL OnChildNotify(UINT message, WPARAM wParam, LPARAM lParam, LRESULT* result) override;
  // A negative wParam is sign-extended by the cast, so -1 reaches the control as the "no item"
  // value it expects. The answer is cut to 32 bits, so don't fetch pointers with it.
  int ask(UINT message, int wParam = 0, LPARAM lParam = 0) const {
    return static_cast<int>(SendMessage(message, static_cast<WPARAM>(wParam), lParam));
  }
  // Drops const so that records can be passed for reading; messages that fill a record need one
  // that is really writable.
  static LPARAM address(const void* record) { return reinterpret_cast<LPARAM>(record); }

 private:
  COLORREF color(UINT message) const { return static_cast<COLORREF>(SendMessage(message)); }
  POSITION positionOf(int after) const;
};
