// The controls of bars as objects: tool bars, rebars, status bars, tips.
#pragma once

#include "platform/windows/framework/controls/image_lists.h"
#include "platform/windows/framework/controls/plain_controls.h"

// Wraps tool tips, tool bars, rebars and status bars as window objects whose methods mostly pack
// their arguments into one message and turn the answer back into a typed value. The classes add no
// fields: a getter asks the control at that moment, so the window has to exist first. Records go
// by address and must stay valid for the length of the call. A status bar also works the other
// way, as a draw request comes in through OnChildNotify and ends in DrawItem.
class CToolTipCtrl : public CWnd {
  DECLARE_DYNAMIC(CToolTipCtrl)
 public:
  BOOL Create(CWnd* parent, DWORD style = 0);
  void Activate(BOOL activate) { SendMessage(TTM_ACTIVATE, static_cast<WPARAM>(activate)); }
  // A text or a string's number; LPSTR_TEXTCALLBACK asks the window with TTN_NEEDTEXT.
  BOOL AddTool(CWnd* window, LPCSTR text = LPSTR_TEXTCALLBACK, LPCRECT rect = nullptr,
               UINT_PTR id = 0);
  BOOL AddTool(CWnd* window, UINT textId, LPCRECT rect = nullptr, UINT_PTR id = 0);
  void GetText(CString& text, CWnd* window, UINT_PTR id = 0) const;
  void UpdateTipText(LPCSTR text, CWnd* window, UINT_PTR id = 0);
  void UpdateTipText(UINT textId, CWnd* window, UINT_PTR id = 0) {
    UpdateTipText(MAKEINTRESOURCE(static_cast<int>(textId)), window, id);
  }
  BOOL HitTest(CWnd* window, POINT point, TOOLINFO* info) const;
  // toolOf never asks the control to subclass a tool's window, so the program has to pass that
  // window's mouse messages on here for a tip to appear.
  void RelayEvent(MSG* message) { SendMessage(TTM_RELAYEVENT, 0, address(message)); }
  void SetDelayTime(UINT milliseconds) {
    SetDelayTime(TTDT_AUTOMATIC, static_cast<int>(milliseconds));
  }
  void SetDelayTime(DWORD kind, int milliseconds) {
    // The time travels in the low word and has to fit 16 bits: 500 arrives as 500, while 70000
    // would arrive as 4464.
    SendMessage(TTM_SETDELAYTIME, kind, MAKELPARAM(milliseconds, 0));
  }
  void SetMaxTipWidth(int width) { SendMessage(TTM_SETMAXTIPWIDTH, 0, width); }
  void SetMargin(LPRECT margin) { SendMessage(TTM_SETMARGIN, 0, address(margin)); }
  void Pop() { SendMessage(TTM_POP); }
  void Update() { SendMessage(TTM_UPDATE); }

 private:
  static LPARAM address(const void* record) { return reinterpret_cast<LPARAM>(record); }
  // Builds the key under which the control finds a tool. Pass the same window and id that AddTool
  // got, or the call addresses another tool.
  static TOOLINFO toolOf(const CWnd* window, UINT_PTR id);
};

// Buttons are addressed in two ways: parameters named id take the command number, those named
// index the position from 0. CommandToIndex turns the first into the second, for DeleteButton,
// GetButton or GetItemRect. Positions shift when a button before them is deleted.
class CToolBarCtrl : public CWnd {
  DECLARE_DYNAMIC(CToolBarCtrl)
 public:
  BOOL Create(DWORD style, const RECT& rect, CWnd* parent, UINT id);

  BOOL PressButton(int id, BOOL press = TRUE) { return state(TB_PRESSBUTTON, id, press); }
  BOOL HideButton(int id, BOOL hide = TRUE) { return state(TB_HIDEBUTTON, id, hide); }
  BOOL IsButtonEnabled(int id) const { return ask(TB_ISBUTTONENABLED, id); }
  BOOL IsButtonChecked(int id) const { return ask(TB_ISBUTTONCHECKED, id); }
  BOOL IsButtonHidden(int id) const { return ask(TB_ISBUTTONHIDDEN, id); }
  // Replaces the whole set of state bits, unlike PressButton and HideButton, which change one. A
  // bit left out is cleared: TBSTATE_CHECKED alone also disables the button.
  BOOL SetState(int id, UINT bits) { return state(TB_SETSTATE, id, static_cast<int>(bits)); }
  int GetState(int id) const { return ask(TB_GETSTATE, id); }

  BOOL AddButtons(int count, TBBUTTON* buttons) {
    return ask(TB_ADDBUTTONS, count, address(buttons));
  }
  BOOL DeleteButton(int index) { return ask(TB_DELETEBUTTON, index); }
  BOOL GetButton(int index, TBBUTTON* button) const {
    return ask(TB_GETBUTTON, index, address(button));
  }
  int GetButtonCount() const { return ask(TB_BUTTONCOUNT); }
  UINT CommandToIndex(UINT id) const {
    return static_cast<UINT>(ask(TB_COMMANDTOINDEX, static_cast<int>(id)));
  }
  // The answer is the button's position or -1, so it can't serve as a truth value: the first
  // button answers 0 and still has to give TRUE. The caller fills cbSize and dwMask beforehand.
  BOOL GetButtonInfo(int id, TBBUTTONINFO* info) const {
    return ask(TB_GETBUTTONINFO, id, address(info)) != -1;
  }
  BOOL SetButtonInfo(int id, TBBUTTONINFO* info) {
    return ask(TB_SETBUTTONINFO, id, address(info));
  }
  int AddString(UINT textId);
  BOOL GetItemRect(int index, LPRECT rect) const {
    return ask(TB_GETITEMRECT, index, address(rect));
  }
  BOOL GetRect(int id, LPRECT rect) const { return ask(TB_GETRECT, id, address(rect)); }
  void SetButtonStructSize(int size) { ask(TB_BUTTONSTRUCTSIZE, size); }
  BOOL SetButtonSize(SIZE size) { return ask(TB_SETBUTTONSIZE, 0, MAKELPARAM(size.cx, size.cy)); }
  DWORD GetButtonSize() const { return static_cast<DWORD>(ask(TB_GETBUTTONSIZE)); }
  BOOL SetBitmapSize(SIZE size) { return ask(TB_SETBITMAPSIZE, 0, MAKELPARAM(size.cx, size.cy)); }
  void SetOwner(CWnd* window) { ask(TB_SETPARENT, static_cast<int>(window->m_hWnd.number())); }
  int GetRows() const { return ask(TB_GETROWS); }
  BOOL SetMaxTextRows(int rows) { return ask(TB_SETMAXTEXTROWS, rows); }
  DWORD GetStyle() const { return static_cast<DWORD>(ask(TB_GETSTYLE)); }
  DWORD GetExtendedStyle() const { return static_cast<DWORD>(ask(TB_GETEXTENDEDSTYLE)); }
  // The zero mask in wParam makes the control replace all extended bits, so start from
  // GetExtendedStyle's value to keep the present ones.
  DWORD SetExtendedStyle(DWORD style) {
    return static_cast<DWORD>(ask(TB_SETEXTENDEDSTYLE, 0, style));
  }
  CImageList* GetImageList() const { return list(TB_GETIMAGELIST); }
  CImageList* SetImageList(CImageList* images) { return setList(TB_SETIMAGELIST, images); }
  CImageList* GetHotImageList() const { return list(TB_GETHOTIMAGELIST); }
  CImageList* SetHotImageList(CImageList* images) { return setList(TB_SETHOTIMAGELIST, images); }
  CImageList* GetDisabledImageList() const { return list(TB_GETDISABLEDIMAGELIST); }
  CImageList* SetDisabledImageList(CImageList* images) {
    return setList(TB_SETDISABLEDIMAGELIST, images);
  }
  int HitTest(LPPOINT point) const { return ask(TB_HITTEST, 0, address(point)); }

 private:
  static LPARAM address(const void* record) { return reinterpret_cast<LPARAM>(record); }
  int ask(UINT message, int wParam = 0, LPARAM lParam = 0) const {
    return static_cast<int>(SendMessage(message, static_cast<WPARAM>(wParam), lParam));
  }
  BOOL state(UINT message, int id, int value) { return ask(message, id, MAKELPARAM(value, 0)); }
  CImageList* list(UINT message) const {
    return CImageList::FromHandle(HIMAGELIST(SendMessage(message)));
  }
  // Gives the list that was set before. Null sends 0, which leaves the control without a list.
  CImageList* setList(UINT message, CImageList* images) {
    return CImageList::FromHandle(
        HIMAGELIST(SendMessage(message, 0, images ? images->m_hImageList.number() : 0)));
  }
};

// Bands are addressed by position, and positions change when the user drags bands around. Keep a
// band's id and ask IDToIndex right before each use; it gives -1 when no band has that id, which
// must not be passed on as an index.
class CReBarCtrl : public CWnd {
  DECLARE_DYNAMIC(CReBarCtrl)
 public:
  BOOL Create(DWORD style, const RECT& rect, CWnd* parent, UINT id);
  UINT GetBandCount() const { return static_cast<UINT>(ask(RB_GETBANDCOUNT)); }
  UINT GetRowCount() const { return static_cast<UINT>(ask(RB_GETROWCOUNT)); }
  UINT GetRowHeight(UINT row) const { return static_cast<UINT>(ask(RB_GETROWHEIGHT, row)); }
  BOOL SetBandInfo(UINT index, REBARBANDINFO* info) {
    return ask(RB_SETBANDINFO, index, address(info));
  }
  int IDToIndex(UINT id) const { return ask(RB_IDTOINDEX, id); }
  BOOL GetRect(UINT index, LPRECT rect) const { return ask(RB_GETRECT, index, address(rect)); }
  BOOL ShowBand(UINT index, BOOL show = TRUE) { return ask(RB_SHOWBAND, index, show); }
  COLORREF SetBkColor(COLORREF color) {
    return static_cast<COLORREF>(ask(RB_SETBKCOLOR, 0, color));
  }
  COLORREF GetBkColor() const { return static_cast<COLORREF>(ask(RB_GETBKCOLOR)); }
  COLORREF SetTextColor(COLORREF color) {
    return static_cast<COLORREF>(ask(RB_SETTEXTCOLOR, 0, color));
  }
  COLORREF GetTextColor() const { return static_cast<COLORREF>(ask(RB_GETTEXTCOLOR)); }
  int HitTest(RBHITTESTINFO* info) { return ask(RB_HITTEST, 0, address(info)); }
  CWnd* SetOwner(CWnd* window) {
    return FromHandle(HWND(SendMessage(RB_SETPARENT, window->m_hWnd.number())));
  }

 private:
  static LPARAM address(const void* record) { return reinterpret_cast<LPARAM>(record); }
  int ask(UINT message, WPARAM wParam = 0, LPARAM lParam = 0) const {
    return static_cast<int>(SendMessage(message, wParam, lParam));
  }
};

class CStatusBarCtrl : public CWnd {
  DECLARE_DYNAMIC(CStatusBarCtrl)
 public:
  BOOL Create(DWORD style, const RECT& rect, CWnd* parent, UINT id);
  // Pane and drawing type share wParam, the pane in the low byte: pane 2 with SBT_NOBORDERS,
  // 0x0100, is sent as 0x0102. With SBT_OWNERDRAW the control doesn't read text as a string but
  // hands the value on for DrawItem.
  BOOL SetText(LPCSTR text, int pane, int type) {
    return static_cast<BOOL>(
        SendMessage(SB_SETTEXT, static_cast<WPARAM>(pane | type), reinterpret_cast<LPARAM>(text)));
  }
  CString GetText(int pane, int* type = nullptr) const;
  int GetTextLength(int pane, int* type = nullptr) const;
  BOOL GetRect(int pane, LPRECT rect) const {
    return static_cast<BOOL>(
        SendMessage(SB_GETRECT, static_cast<WPARAM>(pane), reinterpret_cast<LPARAM>(rect)));
  }
  BOOL SetIcon(int pane, HICON icon) {
    return static_cast<BOOL>(SendMessage(SB_SETICON, static_cast<WPARAM>(pane), icon.number()));
  }
  COLORREF SetBkColor(COLORREF color) {
    return static_cast<COLORREF>(SendMessage(SB_SETBKCOLOR, 0, color));
  }

  // Reached through OnChildNotify for panes set with SBT_OWNERDRAW. The base draws nothing, so a
  // class that uses such panes overrides it.
  virtual void DrawItem(LPDRAWITEMSTRUCT) {}

 protected:
  BOOL OnChildNotify(UINT message, WPARAM wParam, LPARAM lParam, LRESULT* result) override;
};
