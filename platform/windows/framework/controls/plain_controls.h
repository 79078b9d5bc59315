// The plain controls as objects: static texts, buttons, edits, scroll bars, lists and combo boxes.
// Their members send the control's messages.
#pragma once

#include "platform/windows/framework/wnd.h"

// The set members return the picture shown before. The control doesn't destroy the caller's icons
// and bitmaps, so these must stay alive while shown and be freed by their owner.
class CStatic : public CWnd {
  DECLARE_DYNAMIC(CStatic)
 public:
  BOOL Create(LPCSTR text, DWORD style, const RECT& rect, CWnd* parent, UINT id = 0xFFFF);
  HICON SetIcon(HICON icon) { return HICON(SendMessage(STM_SETICON, icon.number())); }
  HICON GetIcon() const { return HICON(SendMessage(STM_GETICON)); }
  HBITMAP SetBitmap(HBITMAP bitmap) {
    return HBITMAP(SendMessage(STM_SETIMAGE, IMAGE_BITMAP, bitmap.number()));
  }
  HBITMAP GetBitmap() const { return HBITMAP(SendMessage(STM_GETIMAGE, IMAGE_BITMAP)); }

  virtual void DrawItem(LPDRAWITEMSTRUCT) {}

 protected:
  BOOL OnChildNotify(UINT message, WPARAM wParam, LPARAM lParam, LRESULT* result) override;
};

class CButton : public CWnd {
  DECLARE_DYNAMIC(CButton)
 public:
  BOOL Create(LPCSTR text, DWORD style, const RECT& rect, CWnd* parent, UINT id);
  UINT GetState() const { return static_cast<UINT>(SendMessage(BM_GETSTATE)); }
  // Changes just the pressed look. The parent hears of no click; Click is the member that causes
  // one.
  void SetState(BOOL pressed) { SendMessage(BM_SETSTATE, static_cast<WPARAM>(pressed)); }
  // An int rather than a BOOL, because a three-state button can also answer 2, for undetermined.
  int GetCheck() const { return static_cast<int>(SendMessage(BM_GETCHECK)); }
  void SetCheck(int check) { SendMessage(BM_SETCHECK, static_cast<WPARAM>(check)); }
  // The low word of the style holds the button's own flags, the high word those common to windows.
  // A style of 0x5000000B gives 0xB, which is BS_OWNERDRAW.
  UINT GetButtonStyle() const { return GetStyle() & 0xFFFF; }
  void SetButtonStyle(UINT style, BOOL redraw = TRUE) { SendMessage(BM_SETSTYLE, style, redraw); }
  void Click() { SendMessage(BM_CLICK); }
  HICON SetIcon(HICON icon) { return HICON(SendMessage(BM_SETIMAGE, IMAGE_ICON, icon.number())); }
  HICON GetIcon() const { return HICON(SendMessage(BM_GETIMAGE, IMAGE_ICON)); }
  HBITMAP SetBitmap(HBITMAP bitmap) {
    return HBITMAP(SendMessage(BM_SETIMAGE, IMAGE_BITMAP, bitmap.number()));
  }
  HBITMAP GetBitmap() const { return HBITMAP(SendMessage(BM_GETIMAGE, IMAGE_BITMAP)); }

  virtual void DrawItem(LPDRAWITEMSTRUCT) {}  // for an owner-drawn button

 protected:
  BOOL OnChildNotify(UINT message, WPARAM wParam, LPARAM lParam, LRESULT* result) override;
};

// An owner-drawn button with a picture for each state: up, down, with the focus, disabled. Pictures
// that are missing are replaced by the first.
class CBitmapButton : public CButton {
  DECLARE_DYNAMIC(CBitmapButton)
 public:
  CBitmapButton() = default;
  CBitmapButton(LPCSTR up, LPCSTR down = nullptr, LPCSTR focus = nullptr,
                LPCSTR disabled = nullptr) {
    // A constructor has no result, so a failed load isn't reported here. Where that matters, use
    // the default constructor and check what LoadBitmaps returns.
    LoadBitmaps(up, down, focus, disabled);
  }
  BOOL LoadBitmaps(LPCSTR up, LPCSTR down = nullptr, LPCSTR focus = nullptr,
                   LPCSTR disabled = nullptr);
  // Takes resource numbers instead of names; 0 stands for a picture that isn't given.
  BOOL LoadBitmaps(UINT up, UINT down = 0, UINT focus = 0, UINT disabled = 0);
  // Subclasses the control; its text names the pictures, with "U", "D", "F" and "X" behind it.
  void SizeToContent();
  void DrawItem(LPDRAWITEMSTRUCT item) override;

 protected:
  CBitmap m_bitmap;
  CBitmap m_bitmapSel;
  CBitmap m_bitmapFocus;
  CBitmap m_bitmapDisabled;
};

// A scroll bar that is a window of its own, hence SB_CTL throughout. The leading :: is needed
// where a member has the same name as the system function, which it would otherwise hide.
class CScrollBar : public CWnd {
  DECLARE_DYNAMIC(CScrollBar)
 public:
  BOOL Create(DWORD style, const RECT& rect, CWnd* parent, UINT id);
  int GetScrollPos() const { return ::GetScrollPos(m_hWnd, SB_CTL); }
  // Returns the position before the change. The system clips a position outside the range.
  int SetScrollPos(int position, BOOL redraw = TRUE) {
    return ::SetScrollPos(m_hWnd, SB_CTL, position, redraw);
  }
  void GetScrollRange(int* minimum, int* maximum) const {
    ::GetScrollRange(m_hWnd, SB_CTL, minimum, maximum);
  }
  void SetScrollRange(int minimum, int maximum, BOOL redraw = TRUE) {
    ::SetScrollRange(m_hWnd, SB_CTL, minimum, maximum, redraw);
  }
  void ShowScrollBar(BOOL show = TRUE) { ::ShowScrollBar(m_hWnd, SB_CTL, show); }
  BOOL EnableScrollBar(UINT arrows = ESB_ENABLE_BOTH) {
    return ::EnableScrollBar(m_hWnd, SB_CTL, arrows);
  }
  // Names the base class because this member hides the one of CWnd, which also takes the kind of
  // bar.
  BOOL SetScrollInfo(SCROLLINFO* info, BOOL redraw = TRUE) {
    return CWnd::SetScrollInfo(SB_CTL, info, redraw);
  }
  BOOL GetScrollInfo(SCROLLINFO* info, UINT mask = SIF_ALL) {
    return CWnd::GetScrollInfo(SB_CTL, info, mask);
  }
  int GetScrollLimit() { return CWnd::GetScrollLimit(SB_CTL); }
};

class CEdit : public CWnd {
  DECLARE_DYNAMIC(CEdit)
 public:
  BOOL Create(DWORD style, const RECT& rect, CWnd* parent, UINT id);
  BOOL CanUndo() const { return static_cast<BOOL>(SendMessage(EM_CANUNDO)); }
  int GetLineCount() const { return static_cast<int>(SendMessage(EM_GETLINECOUNT)); }
  BOOL GetModify() const { return static_cast<BOOL>(SendMessage(EM_GETMODIFY)); }
  // The control sets this flag itself when the user edits; pass FALSE after saving to start
  // afresh.
  void SetModify(BOOL modified = TRUE) { SendMessage(EM_SETMODIFY, static_cast<WPARAM>(modified)); }
  void GetRect(LPRECT rect) const { SendMessage(EM_GETRECT, 0, reinterpret_cast<LPARAM>(rect)); }
  void SetRect(LPCRECT rect) { SendMessage(EM_SETRECT, 0, reinterpret_cast<LPARAM>(rect)); }
  // Uses full 32-bit positions, so it also works in long texts. The end lies behind the last
  // selected character: with "ell" selected in "hello", start is 1 and end is 4.
  void GetSel(int& start, int& end) const {
    DWORD first = 0, last = 0;
    SendMessage(EM_GETSEL, reinterpret_cast<WPARAM>(&first), reinterpret_cast<LPARAM>(&last));
    start = static_cast<int>(first);
    end = static_cast<int>(last);
  }
  // Packs both positions into one value, start in the low word and end in the high: 1 and 4 give
  // 0x00040001. Positions above 65535 don't fit; use the other GetSel for them.
  DWORD GetSel() const { return static_cast<DWORD>(SendMessage(EM_GETSEL)); }
  // 0 and -1 select the whole text, and a start of -1 removes the selection. Selecting doesn't
  // scroll by itself, so the caret is brought into view by a second message.
  void SetSel(int start, int end, BOOL noScroll = FALSE) {
    SendMessage(EM_SETSEL, static_cast<WPARAM>(start), end);
    if (!noScroll) SendMessage(EM_SCROLLCARET);
  }
  void SetSel(DWORD selection, BOOL noScroll = FALSE) {
    // The words are widened as signed numbers so that 0xFFFF still means -1: 0xFFFF0000 becomes 0
    // and -1, the whole text. Positions above 32767 would turn negative, so pass them as two ints.
    SetSel(static_cast<SHORT>(LOWORD(selection)), static_cast<SHORT>(HIWORD(selection)), noScroll);
  }
  // Gives the position of the line's first character. The default of -1 means the line with the
  // caret.
  int LineIndex(int line = -1) const {
    return static_cast<int>(SendMessage(EM_LINEINDEX, static_cast<WPARAM>(line)));
  }
  void LineScroll(int lines, int characters = 0) {
    // The message wants the characters in wParam and the lines in lParam, the reverse of the
    // parameters here.
    SendMessage(EM_LINESCROLL, static_cast<WPARAM>(characters), lines);
  }
  int GetFirstVisibleLine() const { return static_cast<int>(SendMessage(EM_GETFIRSTVISIBLELINE)); }
  // With nothing selected, the text is inserted at the caret. If canUndo is FALSE, the user can't
  // take the change back.
  void ReplaceSel(LPCSTR text, BOOL canUndo = FALSE) {
    SendMessage(EM_REPLACESEL, static_cast<WPARAM>(canUndo), reinterpret_cast<LPARAM>(text));
  }
  // Limits what the user can enter, not text the program sets. Zero means the largest size the
  // control allows.
  void LimitText(int count = 0) { SendMessage(EM_LIMITTEXT, static_cast<WPARAM>(count)); }
  void SetLimitText(UINT count) { SendMessage(EM_SETLIMITTEXT, count); }
  void SetPasswordChar(char character) {
    // Going through BYTE keeps characters above 127 from being sign-extended: 0xB7 is sent as 183
    // and not as a huge number. A zero character shows the real text again.
    SendMessage(EM_SETPASSWORDCHAR, static_cast<BYTE>(character));
  }
  BOOL SetReadOnly(BOOL readOnly = TRUE) {
    return static_cast<BOOL>(SendMessage(EM_SETREADONLY, static_cast<WPARAM>(readOnly)));
  }
  BOOL SetTabStops(int count, int* stops) {
    return static_cast<BOOL>(
        SendMessage(EM_SETTABSTOPS, static_cast<WPARAM>(count), reinterpret_cast<LPARAM>(stops)));
  }
  // A single stop is repeated across the line: a width of 40 gives stops at 40, 80, 120 and so on,
  // in dialog units. The cast drops const, which is harmless as the control just reads the value.
  BOOL SetTabStops(const int& width) { return SetTabStops(1, const_cast<int*>(&width)); }
  // The answer holds two numbers, the character's index in the low word and its line in the high.
  // For 0x00020025 these are 37 and 2, so split it before use.
  int CharFromPos(POINT point) const {
    return static_cast<int>(SendMessage(EM_CHARFROMPOS, 0, MAKELPARAM(point.x, point.y)));
  }
  void EmptyUndoBuffer() { SendMessage(EM_EMPTYUNDOBUFFER); }
  BOOL Undo() { return static_cast<BOOL>(SendMessage(EM_UNDO)); }
  void Clear() { SendMessage(WM_CLEAR); }
  void Copy() { SendMessage(WM_COPY); }
  void Cut() { SendMessage(WM_CUT); }
  void Paste() { SendMessage(WM_PASTE); }
};

// Answers below zero are errors, -1 being LB_ERR. Members with one current item are for
// single-selection lists, and SetSel is for multiple-selection ones.
class CListBox : public CWnd {
  DECLARE_DYNAMIC(CListBox)
 public:
  BOOL Create(DWORD style, const RECT& rect, CWnd* parent, UINT id);
  int GetCount() const { return ask(LB_GETCOUNT); }
  int GetTopIndex() const { return ask(LB_GETTOPINDEX); }
  int SetTopIndex(int index) { return ask(LB_SETTOPINDEX, index); }
  void SetHorizontalExtent(int width) { ask(LB_SETHORIZONTALEXTENT, width); }
  // Avoids ask, whose int result would cut off the upper half of a 64-bit pointer. A bad index
  // gives LB_ERR, which can't be told from stored data of -1.
  DWORD_PTR GetItemData(int index) const {
    return static_cast<DWORD_PTR>(SendMessage(LB_GETITEMDATA, static_cast<WPARAM>(index)));
  }
  int SetItemData(int index, DWORD_PTR data) {
    return ask(LB_SETITEMDATA, index, static_cast<LPARAM>(data));
  }
  int GetItemRect(int index, LPRECT rect) const {
    return ask(LB_GETITEMRECT, index, reinterpret_cast<LPARAM>(rect));
  }
  int GetSel(int index) const { return ask(LB_GETSEL, index); }
  // The control doesn't know the buffer's size, so provide GetTextLen plus one for the final zero.
  int GetText(int index, LPSTR buffer) const {
    return ask(LB_GETTEXT, index, reinterpret_cast<LPARAM>(buffer));
  }
  void GetText(int index, CString& text) const;
  int GetTextLen(int index) const { return ask(LB_GETTEXTLEN, index); }
  void SetColumnWidth(int width) { ask(LB_SETCOLUMNWIDTH, width); }
  BOOL SetTabStops(int count, int* stops) {
    return ask(LB_SETTABSTOPS, count, reinterpret_cast<LPARAM>(stops));
  }
  int SetItemHeight(int index, UINT height) { return ask(LB_SETITEMHEIGHT, index, height); }
  // The search begins behind the given item and wraps round to the top; -1 covers the list from
  // its start. Case is ignored.
  int FindStringExact(int after, LPCSTR text) const {
    return find(LB_FINDSTRINGEXACT, after, text);
  }
  int GetCurSel() const { return ask(LB_GETCURSEL); }
  // An index of -1 clears the selection, and the answer is then LB_ERR although nothing went
  // wrong.
  int SetCurSel(int index) { return ask(LB_SETCURSEL, index); }
  // Unlike FindStringExact, it accepts an item that merely begins with the text, and selects it.
  int SelectString(int after, LPCSTR text) { return find(LB_SELECTSTRING, after, text); }
  // The flag goes first in this message and the index second. An index of -1 changes the whole
  // list.
  int SetSel(int index, BOOL select = TRUE) { return ask(LB_SETSEL, select, index); }
  int GetCaretIndex() const { return ask(LB_GETCARETINDEX); }
  // Uses find for its text conversion; nothing is searched. In a sorted list the item goes to its
  // sorted place, so use the returned index for SetItemData.
  int AddString(LPCSTR text) { return find(LB_ADDSTRING, 0, text); }
  // Returns how many items remain. Later items move down by one, so delete several from the end
  // backwards.
  int DeleteString(UINT index) { return ask(LB_DELETESTRING, static_cast<int>(index)); }
  void ResetContent() { ask(LB_RESETCONTENT); }
  UINT ItemFromPoint(POINT point, BOOL& outside) const {
    // The low word is the item nearest to the point and the high word tells whether the point is
    // outside: 0x00010003 gives item 3 with outside set. Check the flag before trusting the index.
    const auto found =
        static_cast<DWORD>(SendMessage(LB_ITEMFROMPOINT, 0, MAKELPARAM(point.x, point.y)));
    outside = HIWORD(found);
    return LOWORD(found);
  }

  // For an owner-drawn list.
  virtual void DrawItem(LPDRAWITEMSTRUCT) {}
  virtual void MeasureItem(LPMEASUREITEMSTRUCT) {}
  // Zero means equal, so a sorted owner-drawn list without strings gets no order until this is
  // overridden.
  virtual int CompareItem(COMPAREITEMSTRUCT*) { return 0; }
  virtual void DeleteItem(DELETEITEMSTRUCT*) {}
  // -1 lets the list handle the key as usual.
  virtual int VKeyToItem(UINT, UINT) { return -1; }
  virtual int CharToItem(UINT, UINT) { return -1; }

 protected:
  BOOL OnChildNotify(UINT message, WPARAM wParam, LPARAM lParam, LRESULT* result) override;
  int ask(UINT message, int wParam = 0, LPARAM lParam = 0) const {
    return static_cast<int>(SendMessage(message, static_cast<WPARAM>(wParam), lParam));
  }
  int find(UINT message, int wParam, LPCSTR text) const {
    return ask(message, wParam, reinterpret_cast<LPARAM>(text));
  }
};

// A list with a check box before each item. It draws itself: its style is owner-drawn, with
// strings.
inline constexpr UINT CLBN_CHKCHANGE = 40;
// Check and enabled values are kept in this object and not in the item data, which is read
// straight from the list.
class CCheckListBox : public CListBox {
  DECLARE_DYNAMIC(CCheckListBox)
 public:
  BOOL Create(DWORD style, const RECT& rect, CWnd* parent, UINT id);
  void SetCheck(int index, int check);
  int GetCheck(int index) const;
  void Enable(int index, BOOL enabled = TRUE);
  BOOL IsEnabled(int index) const;
  // The item's own data stays free for the program.
  DWORD_PTR GetItemData(int index) const { return CListBox::GetItemData(index); }

  void DrawItem(LPDRAWITEMSTRUCT item) override;
  void MeasureItem(LPMEASUREITEMSTRUCT item) override;

 protected:
  LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override;
  void OnLButtonDown(UINT flags, CPoint point) override;
  void OnLButtonDblClk(UINT flags, CPoint point) override;
  void OnKeyDown(UINT key, UINT repeat, UINT flags) override;
  DECLARE_MESSAGE_MAP()

 private:
  // The defaults describe a fresh item: unchecked and enabled.
  struct Mark {
    int check = 0;
    bool enabled = true;
  };
  void Toggle(int index);
  std::vector<Mark> marks_;
  UINT checkStyle_ = BS_AUTOCHECKBOX;
};

class CComboBox : public CWnd {
  DECLARE_DYNAMIC(CComboBox)
 public:
  BOOL Create(DWORD style, const RECT& rect, CWnd* parent, UINT id);
  int GetCount() const { return ask(CB_GETCOUNT); }
  // Gives -1 when no item is chosen, for instance while the user has typed a text of their own.
  int GetCurSel() const { return ask(CB_GETCURSEL); }
  // Sends the parent no CBN_SELCHANGE, so code that depends on the choice must be run by the
  // caller. -1 clears the choice.
  int SetCurSel(int index) { return ask(CB_SETCURSEL, index); }
  BOOL LimitText(int count) { return ask(CB_LIMITTEXT, count); }
  int GetTopIndex() const { return ask(CB_GETTOPINDEX); }
  int SetTopIndex(int index) { return ask(CB_SETTOPINDEX, index); }
  // Sent directly for the same reason as in CListBox: the value can be a pointer.
  DWORD_PTR GetItemData(int index) const {
    return static_cast<DWORD_PTR>(SendMessage(CB_GETITEMDATA, static_cast<WPARAM>(index)));
  }
  int SetItemData(int index, DWORD_PTR data) {
    return ask(CB_SETITEMDATA, index, static_cast<LPARAM>(data));
  }
  // The buffer needs GetLBTextLen plus one characters.
  int GetLBText(int index, LPSTR buffer) const {
    return ask(CB_GETLBTEXT, index, reinterpret_cast<LPARAM>(buffer));
  }
  void GetLBText(int index, CString& text) const;
  int GetLBTextLen(int index) const { return ask(CB_GETLBTEXTLEN, index); }
  // An index of -1 sets the height of the closed box's field; 0 sets that of the list's items when
  // they are equally high.
  int SetItemHeight(int index, UINT height) { return ask(CB_SETITEMHEIGHT, index, height); }
  BOOL GetDroppedState() const { return ask(CB_GETDROPPEDSTATE); }
  void SetHorizontalExtent(UINT width) { ask(CB_SETHORIZONTALEXTENT, static_cast<int>(width)); }
  int AddString(LPCSTR text) { return find(CB_ADDSTRING, 0, text); }
  int DeleteString(UINT index) { return ask(CB_DELETESTRING, static_cast<int>(index)); }
  // Empties the edit field as well as the list.
  void ResetContent() { ask(CB_RESETCONTENT); }
  int FindStringExact(int after, LPCSTR text) const {
    return find(CB_FINDSTRINGEXACT, after, text);
  }
  int SelectString(int after, LPCSTR text) { return find(CB_SELECTSTRING, after, text); }
  // These four act on the edit field, so they do nothing in a box where the user can just choose
  // from the list.
  void Clear() { SendMessage(WM_CLEAR); }
  void Copy() { SendMessage(WM_COPY); }
  void Cut() { SendMessage(WM_CUT); }
  void Paste() { SendMessage(WM_PASTE); }

  virtual void DrawItem(LPDRAWITEMSTRUCT) {}
  virtual void MeasureItem(LPMEASUREITEMSTRUCT) {}
  virtual int CompareItem(COMPAREITEMSTRUCT*) { return 0; }
  virtual void DeleteItem(DELETEITEMSTRUCT*) {}

 protected:
  BOOL OnChildNotify(UINT message, WPARAM wParam, LPARAM lParam, LRESULT* result) override;
  int ask(UINT message, int wParam = 0, LPARAM lParam = 0) const {
    return static_cast<int>(SendMessage(message, static_cast<WPARAM>(wParam), lParam));
  }
  int find(UINT message, int wParam, LPCSTR text) const {
    return ask(message, wParam, reinterpret_cast<LPARAM>(text));
  }
};

// A combo box whose items have pictures.
class CComboBoxEx : public CComboBox {
  DECLARE_DYNAMIC(CComboBoxEx)
 public:
  BOOL Create(DWORD style, const RECT& rect, CWnd* parent, UINT id);
  // The record holds the position, where -1 appends, and its mask names the fields in use. Returns
  // the new index, or -1 on failure.
  int InsertItem(const COMBOBOXEXITEM* item) {
    return ask(CBEM_INSERTITEM, 0, reinterpret_cast<LPARAM>(item));
  }
  // Returns the number of items left. The inherited DeleteItem, which takes a DELETEITEMSTRUCT, is
  // made private below, so callers of this class see just this form.
  int DeleteItem(int index) { return ask(CBEM_DELETEITEM, index); }
  BOOL GetItem(COMBOBOXEXITEM* item) {
    return ask(CBEM_GETITEM, 0, reinterpret_cast<LPARAM>(item));
  }
  BOOL SetItem(const COMBOBOXEXITEM* item) {
    return ask(CBEM_SETITEM, 0, reinterpret_cast<LPARAM>(item));
  }
  DWORD GetExtendedStyle() const { return static_cast<DWORD>(ask(CBEM_GETEXTENDEDSTYLE)); }
  // Changes the styles named in the mask and leaves the rest; a mask of 0 applies the whole value.
  // Returns the earlier styles.
  DWORD SetExtendedStyle(DWORD mask, DWORD style) {
    return static_cast<DWORD>(ask(CBEM_SETEXTENDEDSTYLE, static_cast<int>(mask), style));
  }
  CEdit* GetEditCtrl();
  CImageList* GetImageList() const;
  CImageList* SetImageList(CImageList* list);

 private:
  using CComboBox::DeleteItem;
};
