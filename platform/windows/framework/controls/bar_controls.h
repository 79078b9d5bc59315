// The controls of bars as objects: tool bars, rebars, status bars, tips.
#pragma once

#include "platform/windows/framework/controls/image_lists.h"
#include "platform/windows/framework/controls/plain_controls.h"

class CToolTipCtrl : public CWnd {
  DECLARE_DYNAMIC(CToolTipCtrl)
 public:
  BOOL Create(CWnd* parent, DWORD style = 0);
  void Activate(BOOL activate) { SendMessage(TTM_ACTIVATE, static_cast<WPARAM>(activate)); }
  // A text or a string's number; LPSTR_TEXTCALLBACK asks the window with TTN_NEEDTEXT.
  BOOL AddTool(CWnd* window, LPCSTR text = LPSTR_TEXTCALLBACK, LPCRECT rect = nullptr,
               UINT_PTR id = 0);
  BOOL AddTool(CWnd* window, UINT textId, LPCRECT rect = nullptr, UINT_PTR id = 0);
  void DelTool(CWnd* window, UINT_PTR id = 0);
  int GetToolCount() const { return static_cast<int>(SendMessage(TTM_GETTOOLCOUNT)); }
  void GetText(CString& text, CWnd* window, UINT_PTR id = 0) const;
  void UpdateTipText(LPCSTR text, CWnd* window, UINT_PTR id = 0);
  void UpdateTipText(UINT textId, CWnd* window, UINT_PTR id = 0) {
    UpdateTipText(MAKEINTRESOURCE(static_cast<int>(textId)), window, id);
  }
  void SetToolRect(CWnd* window, UINT_PTR id, LPCRECT rect);
  BOOL GetToolInfo(TOOLINFO& info, CWnd* window, UINT_PTR id = 0) const;
  void SetToolInfo(TOOLINFO* info) { SendMessage(TTM_SETTOOLINFO, 0, address(info)); }
  BOOL HitTest(CWnd* window, POINT point, TOOLINFO* info) const;
  void RelayEvent(MSG* message) { SendMessage(TTM_RELAYEVENT, 0, address(message)); }
  void SetDelayTime(UINT milliseconds) {
    SetDelayTime(TTDT_AUTOMATIC, static_cast<int>(milliseconds));
  }
  void SetDelayTime(DWORD kind, int milliseconds) {
    SendMessage(TTM_SETDELAYTIME, kind, MAKELPARAM(milliseconds, 0));
  }
  int GetDelayTime(DWORD kind) const {
    return static_cast<int>(SendMessage(TTM_GETDELAYTIME, kind));
  }
  void SetMaxTipWidth(int width) { SendMessage(TTM_SETMAXTIPWIDTH, 0, width); }
  int GetMaxTipWidth() const { return static_cast<int>(SendMessage(TTM_GETMAXTIPWIDTH)); }
  void SetMargin(LPRECT margin) { SendMessage(TTM_SETMARGIN, 0, address(margin)); }
  void GetMargin(LPRECT margin) const { SendMessage(TTM_GETMARGIN, 0, address(margin)); }
  void SetTipBkColor(COLORREF color) { SendMessage(TTM_SETTIPBKCOLOR, color); }
  void SetTipTextColor(COLORREF color) { SendMessage(TTM_SETTIPTEXTCOLOR, color); }
  void Pop() { SendMessage(TTM_POP); }
  void Update() { SendMessage(TTM_UPDATE); }

 private:
  static LPARAM address(const void* record) { return reinterpret_cast<LPARAM>(record); }
  static TOOLINFO toolOf(const CWnd* window, UINT_PTR id);
};

class CToolBarCtrl : public CWnd {
  DECLARE_DYNAMIC(CToolBarCtrl)
 public:
  BOOL Create(DWORD style, const RECT& rect, CWnd* parent, UINT id);

  BOOL EnableButton(int id, BOOL enable = TRUE) { return state(TB_ENABLEBUTTON, id, enable); }
  BOOL CheckButton(int id, BOOL check = TRUE) { return state(TB_CHECKBUTTON, id, check); }
  BOOL PressButton(int id, BOOL press = TRUE) { return state(TB_PRESSBUTTON, id, press); }
  BOOL HideButton(int id, BOOL hide = TRUE) { return state(TB_HIDEBUTTON, id, hide); }
  BOOL Indeterminate(int id, BOOL undecided = TRUE) {
    return state(TB_INDETERMINATE, id, undecided);
  }
  BOOL IsButtonEnabled(int id) const { return ask(TB_ISBUTTONENABLED, id); }
  BOOL IsButtonChecked(int id) const { return ask(TB_ISBUTTONCHECKED, id); }
  BOOL IsButtonPressed(int id) const { return ask(TB_ISBUTTONPRESSED, id); }
  BOOL IsButtonHidden(int id) const { return ask(TB_ISBUTTONHIDDEN, id); }
  BOOL IsButtonIndeterminate(int id) const { return ask(TB_ISBUTTONINDETERMINATE, id); }
  BOOL SetState(int id, UINT bits) { return state(TB_SETSTATE, id, static_cast<int>(bits)); }
  int GetState(int id) const { return ask(TB_GETSTATE, id); }

  int AddBitmap(int buttons, UINT bitmapId);
  int AddBitmap(int buttons, CBitmap* bitmap);
  BOOL AddButtons(int count, TBBUTTON* buttons) {
    return ask(TB_ADDBUTTONS, count, address(buttons));
  }
  BOOL InsertButton(int index, TBBUTTON* button) {
    return ask(TB_INSERTBUTTON, index, address(button));
  }
  BOOL DeleteButton(int index) { return ask(TB_DELETEBUTTON, index); }
  BOOL GetButton(int index, TBBUTTON* button) const {
    return ask(TB_GETBUTTON, index, address(button));
  }
  int GetButtonCount() const { return ask(TB_BUTTONCOUNT); }
  UINT CommandToIndex(UINT id) const {
    return static_cast<UINT>(ask(TB_COMMANDTOINDEX, static_cast<int>(id)));
  }
  BOOL GetButtonInfo(int id, TBBUTTONINFO* info) const {
    return ask(TB_GETBUTTONINFO, id, address(info)) != -1;
  }
  BOOL SetButtonInfo(int id, TBBUTTONINFO* info) {
    return ask(TB_SETBUTTONINFO, id, address(info));
  }
  int AddString(UINT textId);
  int AddStrings(LPCSTR texts) {
    return ask(TB_ADDSTRING, 0, address(texts));
  }  // ends with two zeros
  BOOL GetItemRect(int index, LPRECT rect) const {
    return ask(TB_GETITEMRECT, index, address(rect));
  }
  BOOL GetRect(int id, LPRECT rect) const { return ask(TB_GETRECT, id, address(rect)); }
  void SetButtonStructSize(int size) { ask(TB_BUTTONSTRUCTSIZE, size); }
  BOOL SetButtonSize(SIZE size) { return ask(TB_SETBUTTONSIZE, 0, MAKELPARAM(size.cx, size.cy)); }
  DWORD GetButtonSize() const { return static_cast<DWORD>(ask(TB_GETBUTTONSIZE)); }
  BOOL SetButtonWidth(int least, int most) {
    return ask(TB_SETBUTTONWIDTH, 0, MAKELPARAM(least, most));
  }
  BOOL SetBitmapSize(SIZE size) { return ask(TB_SETBITMAPSIZE, 0, MAKELPARAM(size.cx, size.cy)); }
  void AutoSize() { ask(TB_AUTOSIZE); }
  BOOL GetMaxSize(LPSIZE size) const { return ask(TB_GETMAXSIZE, 0, address(size)); }
  CToolTipCtrl* GetToolTips() const;
  void SetToolTips(CToolTipCtrl* tips) {
    ask(TB_SETTOOLTIPS, static_cast<int>(tips->m_hWnd.number()));
  }
  void SetOwner(CWnd* window) { ask(TB_SETPARENT, static_cast<int>(window->m_hWnd.number())); }
  void SetRows(int rows, BOOL larger, LPRECT rect) {
    SendMessage(TB_SETROWS, MAKEWPARAM(rows, larger), address(rect));
  }
  int GetRows() const { return ask(TB_GETROWS); }
  BOOL SetMaxTextRows(int rows) { return ask(TB_SETMAXTEXTROWS, rows); }
  BOOL SetCmdID(int index, UINT id) { return ask(TB_SETCMDID, index, id); }
  BOOL ChangeBitmap(int id, int bitmap) { return ask(TB_CHANGEBITMAP, id, bitmap); }
  BOOL SetIndent(int indent) { return ask(TB_SETINDENT, indent); }
  DWORD GetStyle() const { return static_cast<DWORD>(ask(TB_GETSTYLE)); }
  void SetStyle(DWORD style) { ask(TB_SETSTYLE, 0, style); }
  DWORD GetExtendedStyle() const { return static_cast<DWORD>(ask(TB_GETEXTENDEDSTYLE)); }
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
  int GetHotItem() const { return ask(TB_GETHOTITEM); }
  int SetHotItem(int index) { return ask(TB_SETHOTITEM, index); }
  BOOL MapAccelerator(char key, UINT* id) {
    return ask(TB_MAPACCELERATOR, static_cast<BYTE>(key), address(id));
  }

 private:
  static LPARAM address(const void* record) { return reinterpret_cast<LPARAM>(record); }
  int ask(UINT message, int wParam = 0, LPARAM lParam = 0) const {
    return static_cast<int>(SendMessage(message, static_cast<WPARAM>(wParam), lParam));
  }
  BOOL state(UINT message, int id, int value) { return ask(message, id, MAKELPARAM(value, 0)); }
  CImageList* list(UINT message) const {
    return CImageList::FromHandle(HIMAGELIST(SendMessage(message)));
  }
  CImageList* setList(UINT message, CImageList* images) {
    return CImageList::FromHandle(
        HIMAGELIST(SendMessage(message, 0, images ? images->m_hImageList.number() : 0)));
  }
};

class CReBarCtrl : public CWnd {
  DECLARE_DYNAMIC(CReBarCtrl)
 public:
  BOOL Create(DWORD style, const RECT& rect, CWnd* parent, UINT id);
  BOOL InsertBand(UINT index, REBARBANDINFO* info) {
    return ask(RB_INSERTBAND, index, address(info));
  }
  BOOL DeleteBand(UINT index) { return ask(RB_DELETEBAND, index); }
  UINT GetBandCount() const { return static_cast<UINT>(ask(RB_GETBANDCOUNT)); }
  UINT GetRowCount() const { return static_cast<UINT>(ask(RB_GETROWCOUNT)); }
  UINT GetRowHeight(UINT row) const { return static_cast<UINT>(ask(RB_GETROWHEIGHT, row)); }
  UINT GetBarHeight() const { return static_cast<UINT>(ask(RB_GETBARHEIGHT)); }
  BOOL GetBandInfo(UINT index, REBARBANDINFO* info) const {
    return ask(RB_GETBANDINFO, index, address(info));
  }
  BOOL SetBandInfo(UINT index, REBARBANDINFO* info) {
    return ask(RB_SETBANDINFO, index, address(info));
  }
  BOOL GetBarInfo(REBARINFO* info) const { return ask(RB_GETBARINFO, 0, address(info)); }
  BOOL SetBarInfo(REBARINFO* info) { return ask(RB_SETBARINFO, 0, address(info)); }
  int IDToIndex(UINT id) const { return ask(RB_IDTOINDEX, id); }
  BOOL GetRect(UINT index, LPRECT rect) const { return ask(RB_GETRECT, index, address(rect)); }
  BOOL SizeToRect(CRect& rect) { return ask(RB_SIZETORECT, 0, address(&rect)); }
  BOOL ShowBand(UINT index, BOOL show = TRUE) { return ask(RB_SHOWBAND, index, show); }
  void MinimizeBand(UINT index) { ask(RB_MINIMIZEBAND, index); }
  void MaximizeBand(UINT index) { ask(RB_MAXIMIZEBAND, index); }
  BOOL MoveBand(UINT from, UINT to) { return ask(RB_MOVEBAND, from, to); }
  void GetBandBorders(UINT index, LPRECT rect) const {
    ask(RB_GETBANDBORDERS, index, address(rect));
  }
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
  BOOL SetText(LPCSTR text, int pane, int type) {
    return static_cast<BOOL>(
        SendMessage(SB_SETTEXT, static_cast<WPARAM>(pane | type), reinterpret_cast<LPARAM>(text)));
  }
  CString GetText(int pane, int* type = nullptr) const;
  int GetTextLength(int pane, int* type = nullptr) const;
  BOOL SetParts(int count, int* edges) {
    return static_cast<BOOL>(
        SendMessage(SB_SETPARTS, static_cast<WPARAM>(count), reinterpret_cast<LPARAM>(edges)));
  }
  int GetParts(int count, int* edges) const {
    return static_cast<int>(
        SendMessage(SB_GETPARTS, static_cast<WPARAM>(count), reinterpret_cast<LPARAM>(edges)));
  }
  BOOL GetBorders(int* borders) const {
    return static_cast<BOOL>(SendMessage(SB_GETBORDERS, 0, reinterpret_cast<LPARAM>(borders)));
  }
  void SetMinHeight(int height) { SendMessage(SB_SETMINHEIGHT, static_cast<WPARAM>(height)); }
  BOOL SetSimple(BOOL simple = TRUE) {
    return static_cast<BOOL>(SendMessage(SB_SIMPLE, static_cast<WPARAM>(simple)));
  }
  BOOL IsSimple() const { return static_cast<BOOL>(SendMessage(SB_ISSIMPLE)); }
  BOOL GetRect(int pane, LPRECT rect) const {
    return static_cast<BOOL>(
        SendMessage(SB_GETRECT, static_cast<WPARAM>(pane), reinterpret_cast<LPARAM>(rect)));
  }
  BOOL SetIcon(int pane, HICON icon) {
    return static_cast<BOOL>(SendMessage(SB_SETICON, static_cast<WPARAM>(pane), icon.number()));
  }
  void SetTipText(int pane, LPCSTR text) {
    SendMessage(SB_SETTIPTEXT, static_cast<WPARAM>(pane), reinterpret_cast<LPARAM>(text));
  }
  COLORREF SetBkColor(COLORREF color) {
    return static_cast<COLORREF>(SendMessage(SB_SETBKCOLOR, 0, color));
  }

  virtual void DrawItem(LPDRAWITEMSTRUCT) {}

 protected:
  BOOL OnChildNotify(UINT message, WPARAM wParam, LPARAM lParam, LRESULT* result) override;
};
