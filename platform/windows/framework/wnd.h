// The window class of the class library. A CWnd stands for one window: made together with it,
// attached to it, or lent for a short while when a window has no object of its own. It gets the
// window's messages through its message map. Objects belong to the thread that attached them.
#pragma once

#include "platform/classlib/classlib.h"
#include "platform/windows/framework/command_target.h"
#include "platform/windows/framework/dc.h"
#include "platform/windows/framework/dialogs/data_exchange.h"
#include "platform/windows/framework/frames/menu.h"
#include "platform/windows/windows.h"

class CFrameWnd;
class CListBox;
class CScrollBar;
class CToolTipCtrl;
class CView;
class COleDropTarget;
struct CCreateContext;

// How bars share a parent's client area (WM_SIZEPARENT).
struct AFX_SIZEPARENTPARAMS {
  HDWP hDWP;         // null: only the rest is asked for
  RECT rect{};       // what is left
  SIZE sizeTotal{};  // what the bars need
  BOOL bStretch = FALSE;
};
// Takes the rectangle away from the rest and moves the window there, if it is not there yet.
void AfxRepositionWindow(AFX_SIZEPARENTPARAMS* layout, HWND window, LPCRECT rect);

// What WM_CTLCOLOR carries to a control itself.
struct AFX_CTLCOLOR {
  HWND hWnd;
  HDC hDC;
  UINT nCtlType;
};
inline constexpr UINT CTLCOLOR_EDIT = 1;
inline constexpr UINT CTLCOLOR_LISTBOX = 2;
inline constexpr UINT CTLCOLOR_STATIC = 6;

inline constexpr UINT MLF_NOIDLEMSG = 1;
inline constexpr UINT MLF_NOKICKIDLE = 2;
inline constexpr UINT MLF_SHOWONIDLE = 4;

// m_nFlags
inline constexpr UINT WF_TOOLTIPS = 0x1;
inline constexpr UINT WF_MODALLOOP = 0x8;
inline constexpr UINT WF_CONTINUEMODAL = 0x10;
inline constexpr UINT WF_STAYACTIVE = 0x20;  // the caption, whatever the next message says
inline constexpr UINT WF_TRACKINGTOOLTIPS = 0x400;

class CWnd : public CCmdTarget {
  DECLARE_DYNCREATE(CWnd)
 public:
  enum RepositionFlags { reposDefault = 0, reposQuery = 1, reposExtra = 2 };
  enum AdjustType { adjustBorder = 0, adjustOutside = 1 };

  CWnd() = default;
  explicit CWnd(HWND window) : m_hWnd(window) {}  // without entering it anywhere
  ~CWnd() override;                               // destroys a window that is still attached

  static const CWnd wndTop;
  static const CWnd wndBottom;
  static const CWnd wndTopMost;
  static const CWnd wndNoTopMost;

  // The window's object; without one a lent object of the fitting control class.
  static CWnd* FromHandle(HWND window);
  static CWnd* FromHandlePermanent(HWND window);  // null without one of this thread
  static void DeleteTempMap();
  BOOL Attach(HWND window);  // messages still go to the window's old procedure alone
  HWND Detach();
  operator HWND() const { return m_hWnd; }
  HWND GetSafeHwnd() const { return m_hWnd; }

  // --- Making and ending
  virtual BOOL Create(LPCSTR className, LPCSTR text, DWORD style, const RECT& rect, CWnd* parent,
                      UINT id, CCreateContext* context = nullptr);
  BOOL CreateEx(DWORD exStyle, LPCSTR className, LPCSTR text, DWORD style, int x, int y, int width,
                int height, HWND parent, HMENU menuOrId, LPVOID parameter = nullptr);
  BOOL CreateEx(DWORD exStyle, LPCSTR className, LPCSTR text, DWORD style, const RECT& rect,
                CWnd* parent, UINT id, LPVOID parameter = nullptr);
  virtual BOOL PreCreateWindow(CREATESTRUCT& description);
  virtual void PreSubclassWindow() {}
  // Attaches a window and takes its messages over; its old procedure becomes the default.
  BOOL SubclassWindow(HWND window);
  BOOL SubclassDlgItem(UINT id, CWnd* parent);
  HWND UnsubclassWindow();
  virtual WNDPROC* GetSuperWndProcAddr() { return &m_pfnSuper; }
  virtual BOOL DestroyWindow();

  // --- Messages
  static MSG* GetCurrentMessage();  // handlers may change what Default() will pass on
  LRESULT Default();                // the default for the current message
  LRESULT SendMessage(UINT message, WPARAM wParam = 0, LPARAM lParam = 0) const {
    return ::SendMessage(m_hWnd, message, wParam, lParam);
  }
  BOOL PostMessage(UINT message, WPARAM wParam = 0, LPARAM lParam = 0) const {
    return ::PostMessage(m_hWnd, message, wParam, lParam);
  }
  BOOL SendNotifyMessage(UINT message, WPARAM wParam, LPARAM lParam) {
    return ::SendNotifyMessage(m_hWnd, message, wParam, lParam);
  }
  void SendMessageToDescendants(UINT message, WPARAM wParam = 0, LPARAM lParam = 0,
                                BOOL deep = TRUE, BOOL onlyPermanent = FALSE) {
    SendMessageToDescendants(m_hWnd, message, wParam, lParam, deep, onlyPermanent);
  }
  static void SendMessageToDescendants(HWND window, UINT message, WPARAM wParam, LPARAM lParam,
                                       BOOL deep, BOOL onlyPermanent);
  virtual BOOL PreTranslateMessage(MSG* message);
  // Offers a message to the targets from `start` up to (and including) the window `stop`.
  static BOOL WalkPreTranslateTree(HWND stop, MSG* message);
  BOOL IsDialogMessage(MSG* message) { return ::IsDialogMessage(m_hWnd, message); }
  BOOL PreTranslateInput(MSG* message);
  // The parent lets its child `window` see the current message first.
  static BOOL ReflectLastMsg(HWND window, LRESULT* result = nullptr);
  BOOL SendChildNotifyLastMsg(LRESULT* result = nullptr);

  // --- Text, font, icon
  void SetWindowText(LPCSTR text) { ::SetWindowText(m_hWnd, text); }
  int GetWindowText(LPSTR text, int size) const { return ::GetWindowText(m_hWnd, text, size); }
  void GetWindowText(CString& text) const;
  int GetWindowTextLength() const { return ::GetWindowTextLength(m_hWnd); }
  void SetFont(CFont* font, BOOL redraw = TRUE) {
    SendMessage(WM_SETFONT, font ? HFONT(*font).number() : 0, redraw);
  }
  CFont* GetFont() const { return CFont::FromHandle(HFONT(SendMessage(WM_GETFONT))); }
  HICON SetIcon(HICON icon, BOOL big) {
    return HICON(SendMessage(WM_SETICON, static_cast<WPARAM>(big), icon.number()));
  }
  HICON GetIcon(BOOL big) const { return HICON(SendMessage(WM_GETICON, static_cast<WPARAM>(big))); }

  // --- Styles and state
  DWORD GetStyle() const { return static_cast<DWORD>(::GetWindowLong(m_hWnd, GWL_STYLE)); }
  DWORD GetExStyle() const { return static_cast<DWORD>(::GetWindowLong(m_hWnd, GWL_EXSTYLE)); }
  // FALSE when nothing changed. `flags` are SWP_* for a call of SetWindowPos afterwards.
  BOOL ModifyStyle(DWORD remove, DWORD add, UINT flags = 0) {
    return ModifyStyle(m_hWnd, remove, add, flags);
  }
  BOOL ModifyStyleEx(DWORD remove, DWORD add, UINT flags = 0) {
    return ModifyStyleEx(m_hWnd, remove, add, flags);
  }
  static BOOL ModifyStyle(HWND window, DWORD remove, DWORD add, UINT flags);
  static BOOL ModifyStyleEx(HWND window, DWORD remove, DWORD add, UINT flags);
  BOOL EnableWindow(BOOL enable = TRUE) { return ::EnableWindow(m_hWnd, enable); }
  BOOL IsWindowEnabled() const { return ::IsWindowEnabled(m_hWnd); }
  BOOL IsWindowVisible() const { return ::IsWindowVisible(m_hWnd); }
  BOOL ShowWindow(int command) { return ::ShowWindow(m_hWnd, command); }
  void ShowOwnedPopups(BOOL show = TRUE) { ::ShowOwnedPopups(m_hWnd, show); }
  BOOL IsIconic() const { return ::IsIconic(m_hWnd); }
  BOOL IsZoomed() const { return ::IsZoomed(m_hWnd); }
  int GetDlgCtrlID() const { return ::GetDlgCtrlID(m_hWnd); }
  int SetDlgCtrlID(int id) { return ::SetWindowLong(m_hWnd, GWL_ID, id); }

  // --- Place and size
  void GetWindowRect(LPRECT rect) const { ::GetWindowRect(m_hWnd, rect); }
  void GetClientRect(LPRECT rect) const { ::GetClientRect(m_hWnd, rect); }
  void MoveWindow(int x, int y, int width, int height, BOOL repaint = TRUE) {
    ::MoveWindow(m_hWnd, x, y, width, height, repaint);
  }
  void MoveWindow(LPCRECT rect, BOOL repaint = TRUE) {
    MoveWindow(rect->left, rect->top, rect->right - rect->left, rect->bottom - rect->top, repaint);
  }
  BOOL SetWindowPos(const CWnd* after, int x, int y, int width, int height, UINT flags) {
    return ::SetWindowPos(m_hWnd, after ? after->m_hWnd : HWND(), x, y, width, height, flags);
  }
  BOOL GetWindowPlacement(WINDOWPLACEMENT* placement) const {
    placement->length = sizeof *placement;
    return ::GetWindowPlacement(m_hWnd, placement);
  }
  int SetWindowRgn(HRGN region, BOOL redraw) { return ::SetWindowRgn(m_hWnd, region, redraw); }
  void ClientToScreen(LPPOINT point) const { ::ClientToScreen(m_hWnd, point); }
  void ClientToScreen(LPRECT rect) const { ::MapWindowPoints(m_hWnd, HWND(), rect); }
  void ScreenToClient(LPPOINT point) const { ::ScreenToClient(m_hWnd, point); }
  void ScreenToClient(LPRECT rect) const { ::MapWindowPoints(HWND(), m_hWnd, rect); }
  void MapWindowPoints(CWnd* to, LPPOINT points, UINT count) const {
    ::MapWindowPoints(m_hWnd, to ? to->m_hWnd : HWND(), points, count);
  }
  void MapWindowPoints(CWnd* to, LPRECT rect) const {
    ::MapWindowPoints(m_hWnd, to ? to->m_hWnd : HWND(), rect);
  }
  void BringWindowToTop() { ::BringWindowToTop(m_hWnd); }
  UINT ArrangeIconicWindows() { return ::ArrangeIconicWindows(m_hWnd); }
  virtual void CalcWindowRect(LPRECT client, UINT adjust = adjustBorder);
  // Over `other`, else over the owner; always in sight, whatever the owner's place.
  void CenterWindow(CWnd* other = nullptr);
  // Gives the bars with numbers from `first` to `last` their places and the window `rest` what is
  // left. With reposQuery nothing moves and `result` gets the rest.
  void RepositionBars(UINT first, UINT last, UINT rest, UINT flag = reposDefault,
                      LPRECT result = nullptr, LPCRECT client = nullptr, BOOL stretch = TRUE);

  // --- Family
  CWnd* GetDlgItem(int id) const;
  void GetDlgItem(int id, HWND* window) const { *window = ::GetDlgItem(m_hWnd, id); }
  // Also in children of children; with onlyPermanent only windows that have an object.
  CWnd* GetDescendantWindow(int id, BOOL onlyPermanent = FALSE) const;
  CWnd* GetParent() const { return FromHandle(::GetParent(m_hWnd)); }
  CWnd* SetParent(CWnd* parent) {
    return FromHandle(::SetParent(m_hWnd, parent ? parent->m_hWnd : HWND()));
  }
  // Who hears of commands: the owner that was set, else the parent.
  CWnd* GetOwner() const { return m_hWndOwner ? FromHandle(m_hWndOwner) : GetParent(); }
  void SetOwner(CWnd* owner) { m_hWndOwner = owner ? owner->m_hWnd : HWND(); }
  CWnd* GetTopLevelParent() const;
  CFrameWnd* GetParentFrame() const;
  CFrameWnd* GetTopLevelFrame() const;
  virtual BOOL IsFrameWnd() const { return FALSE; }
  // Who owns a modal window: `parent` or else the program's main window, in both cases without
  // children between. `disabled` gets its top-level window, if that had to be disabled as well.
  static HWND GetSafeOwner(CWnd* parent, HWND* disabled = nullptr);
  CWnd* GetTopWindow() const { return FromHandle(::GetTopWindow(m_hWnd)); }
  CWnd* GetWindow(UINT relation) const { return FromHandle(::GetWindow(m_hWnd, relation)); }
  CWnd* GetNextWindow(UINT relation = GW_HWNDNEXT) const { return GetWindow(relation); }
  CWnd* GetLastActivePopup() const { return FromHandle(::GetLastActivePopup(m_hWnd)); }
  BOOL IsChild(const CWnd* window) const { return ::IsChild(m_hWnd, window->m_hWnd); }
  CWnd* ChildWindowFromPoint(POINT point) const {
    return FromHandle(::ChildWindowFromPoint(m_hWnd, point));
  }
  CWnd* ChildWindowFromPoint(POINT point, UINT flags) const {
    return FromHandle(::ChildWindowFromPointEx(m_hWnd, point, flags));
  }
  static CWnd* WindowFromPoint(POINT point) { return FromHandle(::WindowFromPoint(point)); }
  static CWnd* FindWindow(LPCSTR className, LPCSTR text) {
    return FromHandle(::FindWindow(className, text));
  }
  static CWnd* GetDesktopWindow() { return FromHandle(::GetDesktopWindow()); }

  // --- Input
  CWnd* SetFocus() { return FromHandle(::SetFocus(m_hWnd)); }
  static CWnd* GetFocus() { return FromHandle(::GetFocus()); }
  CWnd* SetActiveWindow() { return FromHandle(::SetActiveWindow(m_hWnd)); }
  static CWnd* GetActiveWindow() { return FromHandle(::GetActiveWindow()); }
  BOOL SetForegroundWindow() { return ::SetForegroundWindow(m_hWnd); }
  static CWnd* GetForegroundWindow() { return FromHandle(::GetForegroundWindow()); }
  CWnd* SetCapture() { return FromHandle(::SetCapture(m_hWnd)); }
  static CWnd* GetCapture() { return FromHandle(::GetCapture()); }
  BOOL FlashWindow(BOOL invert) { return ::FlashWindow(m_hWnd, invert); }
  void CreateCaret(CBitmap* bitmap) { ::CreateCaret(m_hWnd, *bitmap, 0, 0); }
  static void SetCaretPos(POINT position) { ::SetCaretPos(position.x, position.y); }
  void ShowCaret() { ::ShowCaret(m_hWnd); }
  UINT_PTR SetTimer(UINT_PTR id, UINT milliseconds, TIMERPROC procedure = nullptr) {
    return ::SetTimer(m_hWnd, id, milliseconds, procedure);
  }
  BOOL KillTimer(UINT_PTR id) { return ::KillTimer(m_hWnd, id); }
  void DragAcceptFiles(BOOL accept = TRUE) { ::DragAcceptFiles(m_hWnd, accept); }
  BOOL OpenClipboard() { return ::OpenClipboard(m_hWnd); }

  // --- Painting
  CDC* GetDC() { return CDC::FromHandle(::GetDC(m_hWnd)); }
  CDC* GetWindowDC() { return CDC::FromHandle(::GetWindowDC(m_hWnd)); }
  CDC* GetDCEx(CRgn* clip, DWORD flags) {
    return CDC::FromHandle(::GetDCEx(m_hWnd, clip ? HRGN(*clip) : HRGN(), flags));
  }
  int ReleaseDC(CDC* context) { return ::ReleaseDC(m_hWnd, context->m_hDC); }
  CDC* BeginPaint(PAINTSTRUCT* paint) { return CDC::FromHandle(::BeginPaint(m_hWnd, paint)); }
  void EndPaint(PAINTSTRUCT* paint) { ::EndPaint(m_hWnd, paint); }
  void UpdateWindow() { ::UpdateWindow(m_hWnd); }
  void SetRedraw(BOOL redraw = TRUE) { SendMessage(WM_SETREDRAW, static_cast<WPARAM>(redraw)); }
  void Invalidate(BOOL erase = TRUE) { ::InvalidateRect(m_hWnd, nullptr, erase); }
  void InvalidateRect(LPCRECT rect, BOOL erase = TRUE) { ::InvalidateRect(m_hWnd, rect, erase); }
  void ValidateRect(LPCRECT rect) { ::ValidateRect(m_hWnd, rect); }
  BOOL GetUpdateRect(LPRECT rect, BOOL erase = FALSE) {
    return ::GetUpdateRect(m_hWnd, rect, erase);
  }
  int GetUpdateRgn(CRgn* region, BOOL erase = FALSE) {
    return ::GetUpdateRgn(m_hWnd, *region, erase);
  }
  BOOL RedrawWindow(LPCRECT rect = nullptr, CRgn* region = nullptr,
                    UINT flags = RDW_INVALIDATE | RDW_UPDATENOW | RDW_ERASE) {
    return ::RedrawWindow(m_hWnd, rect, region ? HRGN(*region) : HRGN(), flags);
  }
  BOOL LockWindowUpdate() { return ::LockWindowUpdate(m_hWnd); }
  void Print(CDC* context, DWORD flags) const {
    SendMessage(WM_PRINT, context->m_hDC.number(), static_cast<LPARAM>(flags));
  }

  // --- Scrolling
  virtual CScrollBar* GetScrollBarCtrl(int) const { return nullptr; }
  int GetScrollPos(int bar) const;
  int SetScrollPos(int bar, int position, BOOL redraw = TRUE);
  void GetScrollRange(int bar, int* minimum, int* maximum) const;
  void SetScrollRange(int bar, int minimum, int maximum, BOOL redraw = TRUE);
  BOOL SetScrollInfo(int bar, SCROLLINFO* info, BOOL redraw = TRUE);
  BOOL GetScrollInfo(int bar, SCROLLINFO* info, UINT mask = SIF_ALL);
  int GetScrollLimit(int bar);
  void ShowScrollBar(UINT bar, BOOL show = TRUE) {
    ::ShowScrollBar(m_hWnd, static_cast<int>(bar), show);
  }
  BOOL EnableScrollBar(int bar, UINT arrows = ESB_ENABLE_BOTH) {
    return ::EnableScrollBar(m_hWnd, static_cast<UINT>(bar), arrows);
  }
  void ScrollWindow(int x, int y, LPCRECT scroll = nullptr, LPCRECT clip = nullptr) {
    ::ScrollWindow(m_hWnd, x, y, scroll, clip);
  }
  int ScrollWindowEx(int x, int y, LPCRECT scroll, LPCRECT clip, CRgn* uncovered,
                     LPRECT uncoveredBox, UINT flags) {
    return ::ScrollWindowEx(m_hWnd, x, y, scroll, clip, uncovered ? HRGN(*uncovered) : HRGN(),
                            uncoveredBox, flags);
  }

  // --- Menus
  CMenu* GetMenu() const { return CMenu::FromHandle(::GetMenu(m_hWnd)); }
  BOOL SetMenu(CMenu* menu) { return ::SetMenu(m_hWnd, menu ? menu->m_hMenu : HMENU()); }
  void DrawMenuBar() { ::DrawMenuBar(m_hWnd); }
  CMenu* GetSystemMenu(BOOL revert) const {
    return CMenu::FromHandle(::GetSystemMenu(m_hWnd, revert));
  }

  // --- Controls in a dialog
  void SetDlgItemText(int id, LPCSTR text) { ::SetDlgItemText(m_hWnd, id, text); }
  int GetDlgItemText(int id, LPSTR text, int size) const {
    return static_cast<int>(::GetDlgItemText(m_hWnd, id, text, size));
  }
  int GetDlgItemText(int id, CString& text) const;
  void SetDlgItemInt(int id, UINT value, BOOL isSigned = TRUE) {
    ::SetDlgItemInt(m_hWnd, id, value, isSigned);
  }
  UINT GetDlgItemInt(int id, BOOL* translated = nullptr, BOOL isSigned = TRUE) const {
    return ::GetDlgItemInt(m_hWnd, id, translated, isSigned);
  }
  LRESULT SendDlgItemMessage(int id, UINT message, WPARAM wParam = 0, LPARAM lParam = 0) {
    return ::SendDlgItemMessage(m_hWnd, id, message, wParam, lParam);
  }
  void CheckDlgButton(int id, UINT state) { ::CheckDlgButton(m_hWnd, id, state); }
  UINT IsDlgButtonChecked(int id) const { return ::IsDlgButtonChecked(m_hWnd, id); }
  void CheckRadioButton(int first, int last, int checked) {
    ::CheckRadioButton(m_hWnd, first, last, checked);
  }
  int GetCheckedRadioButton(int first, int last) const;  // 0: none
  CWnd* GetNextDlgTabItem(CWnd* control, BOOL previous = FALSE) const {
    return FromHandle(::GetNextDlgTabItem(m_hWnd, control ? control->m_hWnd : HWND(), previous));
  }
  CWnd* GetNextDlgGroupItem(CWnd* control, BOOL previous = FALSE) const {
    return FromHandle(::GetNextDlgGroupItem(m_hWnd, control ? control->m_hWnd : HWND(), previous));
  }
  // Moves data between controls and members (DoDataExchange). FALSE when a check failed; the
  // person was told and the control has the focus.
  BOOL UpdateData(BOOL saveAndValidate = TRUE);
  // Asks for the state of the controls that stand for commands.
  void UpdateDialogControls(CCmdTarget* target, BOOL disableIfNoHandler);
  BOOL ExecuteDlgInit(LPCSTR resource);

  // --- Modal loops
  // Returns what EndModalLoop was given, -1 when the thread is ending.
  int RunModalLoop(DWORD flags = 0);
  virtual BOOL ContinueModal() { return (m_nFlags & WF_CONTINUEMODAL) != 0; }
  virtual void EndModalLoop(int result);
  int MessageBox(LPCSTR text, LPCSTR caption = nullptr, UINT type = MB_OK) {
    return ::MessageBox(m_hWnd, text, caption ? caption : AfxGetAppName(), type);
  }

  // --- Tips
  BOOL EnableToolTips(BOOL enable = TRUE) { return EnableTips(enable, WF_TOOLTIPS); }
  static void CancelToolTips(BOOL keys = FALSE);
  // The one tip window of the calling thread; null when none is needed yet.
  static CToolTipCtrl* GetThreadTip();
  static void DestroyThreadTip();
  void FilterToolTipMessage(MSG* message);
  // Which tool lies at a client point, with what the tip control needs; -1: none.
  virtual INT_PTR OnToolHitTest(CPoint point, TOOLINFO* info) const;

  // --- Help
  virtual void WinHelp(DWORD data, UINT command = 1);  // HELP_CONTEXT

  // --- A COM control in this window; see control_site.h
  BOOL CreateControl(REFCLSID classId, LPCSTR text, DWORD style, const RECT& rect, CWnd* parent,
                     UINT id, CFile* persist = nullptr, BOOL storage = FALSE,
                     BSTR licence = nullptr);
  IUnknown* GetControlUnknown() const { return m_pControl; }
  template <class... Values>
  void InvokeHelper(DISPID id, WORD flags, VARTYPE type, void* result, const Values&... values) {
    std::vector<CComVariant> arguments{platform::argumentOf(values)...};
    platform::invoke(ControlDispatch(), id, flags, type, result, arguments);
  }
  void GetProperty(DISPID id, VARTYPE type, void* result) const {
    platform::invoke(ControlDispatch(), id, DISPATCH_PROPERTYGET, type, result, {});
  }
  template <class Value>
  void SetProperty(DISPID id, const Value& value) {
    InvokeHelper(id, DISPATCH_PROPERTYPUT, VT_EMPTY, nullptr, value);
  }
  // A control asks its surroundings; FALSE: no answer.
  virtual BOOL OnAmbientProperty(CWnd* control, DISPID id, VARIANT* value);

  // --- What derived classes take over
  virtual BOOL OnCommand(WPARAM wParam, LPARAM lParam);
  virtual BOOL OnNotify(WPARAM wParam, LPARAM lParam, LRESULT* result);
  virtual LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam);
  virtual BOOL OnWndMsg(UINT message, WPARAM wParam, LPARAM lParam, LRESULT* result);
  virtual LRESULT DefWindowProc(UINT message, WPARAM wParam, LPARAM lParam);
  virtual void DoDataExchange(CDataExchange*) {}
  virtual BOOL OnChildNotify(UINT message, WPARAM wParam, LPARAM lParam, LRESULT* result);
  BOOL ReflectChildNotify(UINT message, WPARAM wParam, LPARAM lParam, LRESULT* result);
  virtual void PostNcDestroy() {}
  virtual BOOL CheckAutoCenter() { return TRUE; }

  HWND m_hWnd;
  HWND m_hWndOwner;
  UINT m_nFlags = 0;
  WNDPROC m_pfnSuper = nullptr;
  int m_nModalResult = 0;
  COleDropTarget* m_pDropTarget = nullptr;  // see COleDropTarget::Register

 protected:
  // --- What answers messages, by way of the message map. Each of these does the default.
  virtual int OnCreate(LPCREATESTRUCT) { return static_cast<int>(Default()); }
  virtual void OnDestroy() { Default(); }
  virtual void OnMove(int, int) { Default(); }
  virtual void OnSize(UINT, int, int) { Default(); }
  virtual void OnActivate(UINT, CWnd*, BOOL) { Default(); }
  virtual void OnSetFocus(CWnd*) { Default(); }
  virtual void OnKillFocus(CWnd*) { Default(); }
  virtual void OnEnable(BOOL) { Default(); }
  virtual void OnPaint() { Default(); }
  virtual void OnClose() { Default(); }
  virtual BOOL OnQueryEndSession() { return static_cast<BOOL>(Default()); }
  virtual void OnEndSession(BOOL) { Default(); }
  virtual BOOL OnEraseBkgnd(CDC*) { return static_cast<BOOL>(Default()); }
  virtual HCURSOR OnQueryDragIcon() { return HCURSOR(Default()); }
  virtual void OnShowWindow(BOOL, UINT) { Default(); }
  virtual HBRUSH OnCtlColor(CDC* context, CWnd* control, UINT type);
  virtual void OnSysColorChange();
  virtual void OnSettingChange(UINT, LPCSTR) { Default(); }
  virtual void OnWinIniChange(LPCSTR) { Default(); }
  virtual void OnCancelMode() { Default(); }
  virtual BOOL OnSetCursor(CWnd*, UINT, UINT) { return static_cast<BOOL>(Default()); }
  virtual int OnMouseActivate(CWnd*, UINT, UINT) { return static_cast<int>(Default()); }
  virtual void OnGetMinMaxInfo(MINMAXINFO*) { Default(); }
  virtual void OnWindowPosChanging(WINDOWPOS*) { Default(); }
  virtual void OnWindowPosChanged(WINDOWPOS*) { Default(); }
  virtual BOOL OnHelpInfo(HELPINFO*) { return static_cast<BOOL>(Default()); }
  virtual void OnContextMenu(CWnd*, CPoint) { Default(); }
  // These pass what a control asks on to the control's own object.
  virtual void OnDrawItem(int id, LPDRAWITEMSTRUCT item);
  virtual void OnMeasureItem(int id, LPMEASUREITEMSTRUCT item);
  virtual void OnDeleteItem(int id, DELETEITEMSTRUCT* item);
  virtual int OnCompareItem(int id, COMPAREITEMSTRUCT* items);
  virtual int OnCharToItem(UINT key, CListBox* list, UINT index);
  virtual int OnVKeyToItem(UINT key, CListBox* list, UINT index);
  virtual void OnParentNotify(UINT message, LPARAM lParam);
  virtual void OnHScroll(UINT code, UINT position, CScrollBar* bar);  // `bar` may be any control
  virtual void OnVScroll(UINT code, UINT position, CScrollBar* bar);

  virtual BOOL OnNcCreate(LPCREATESTRUCT) { return static_cast<BOOL>(Default()); }
  virtual void OnNcDestroy();  // parts object and window; then PostNcDestroy
  virtual void OnNcCalcSize(BOOL, NCCALCSIZE_PARAMS*) { Default(); }
  virtual LRESULT OnNcHitTest(CPoint) { return Default(); }
  virtual void OnNcPaint() { Default(); }
  virtual BOOL OnNcActivate(BOOL) { return static_cast<BOOL>(Default()); }
  virtual void OnNcLButtonDown(UINT, CPoint) { Default(); }
  virtual void OnNcLButtonDblClk(UINT, CPoint) { Default(); }
  virtual void OnNcRButtonDown(UINT, CPoint) { Default(); }

  virtual UINT OnGetDlgCode() { return static_cast<UINT>(Default()); }
  virtual void OnKeyDown(UINT, UINT, UINT) { Default(); }
  virtual void OnChar(UINT, UINT, UINT) { Default(); }
  virtual void OnMouseMove(UINT, CPoint) { Default(); }
  virtual void OnLButtonDown(UINT, CPoint) { Default(); }
  virtual void OnLButtonUp(UINT, CPoint) { Default(); }
  virtual void OnLButtonDblClk(UINT, CPoint) { Default(); }
  virtual void OnRButtonDown(UINT, CPoint) { Default(); }
  virtual void OnRButtonDblClk(UINT, CPoint) { Default(); }
  virtual BOOL OnMouseWheel(UINT, SHORT, CPoint) { return static_cast<BOOL>(Default()); }
  virtual void OnMouseLeave() { Default(); }
  virtual void OnCaptureChanged(CWnd*) { Default(); }
  virtual void OnDropFiles(HDROP) { Default(); }

  virtual void OnTimer(UINT_PTR) { Default(); }
  virtual void OnSysCommand(UINT, LPARAM) { Default(); }
  virtual void OnInitMenuPopup(CMenu*, UINT, BOOL) { Default(); }
  virtual void OnMenuSelect(UINT, UINT, HMENU) { Default(); }
  virtual void OnEnterIdle(UINT, CWnd*) { Default(); }
  virtual void OnSizing(UINT, LPRECT) { Default(); }
  virtual void OnMoving(UINT, LPRECT) { Default(); }
  virtual UINT OnPowerBroadcast(UINT, LPARAM) { return static_cast<UINT>(Default()); }
  virtual void OnMDIActivate(BOOL, CWnd*, CWnd*) { Default(); }
  virtual BOOL OnQueryNewPalette() { return static_cast<BOOL>(Default()); }
  virtual void OnPaletteChanged(CWnd*) { Default(); }

  DECLARE_MESSAGE_MAP()

 private:
  friend class CCmdUI;
  friend LRESULT CALLBACK AfxWndProc(HWND, UINT, WPARAM, LPARAM);
  BOOL EnableTips(BOOL enable, UINT flag);

  IDispatch* ControlDispatch() const;

  CComPtr<IUnknown> m_pControl;
  CComPtr<IDispatch> m_pControlDispatch;
};

// The procedure of every window that has an object.
LRESULT CALLBACK AfxWndProc(HWND window, UINT message, WPARAM wParam, LPARAM lParam);
LRESULT AfxCallWndProc(CWnd* object, HWND window, UINT message, WPARAM wParam = 0,
                       LPARAM lParam = 0);
// The next window that is made on this thread becomes the object's; FALSE from
// AfxUnhookWindowCreate: none was made.
void AfxHookWindowCreate(CWnd* object);
BOOL AfxUnhookWindowCreate();

// A class of this module with such a style, cursor, background and icon; the same name for the same
// wishes, until the thread asks for the next one.
LPCSTR AfxRegisterWndClass(UINT style, HCURSOR cursor = nullptr, HBRUSH background = nullptr,
                           HICON icon = nullptr);
BOOL AfxRegisterClass(WNDCLASS* windowClass);

#include "platform/windows/framework/window_messages.h"
