// Bars at the edges of a frame: tool bars, status bars, rebars and bars made from a dialog
// template. A bar takes its part of the frame's client area, keeps its items in step with the
// program's state while the thread is idle, and may be docked at another side or float in a frame
// of its own.
#pragma once

#include "platform/windows/framework/controls/bar_controls.h"
#include "platform/windows/framework/dialogs/dialog.h"
#include "platform/windows/framework/frames/frame.h"

// Bar styles, given with the window's style
inline constexpr DWORD CBRS_FLOATING = 0x0001;
inline constexpr DWORD CBRS_SIZE_DYNAMIC = 0x0004;
inline constexpr DWORD CBRS_TOOLTIPS = 0x0010;
inline constexpr DWORD CBRS_FLYBY = 0x0020;  // the message line follows the mouse
inline constexpr DWORD CBRS_BORDER_3D = 0x0080;
inline constexpr DWORD CBRS_BORDER_LEFT = 0x0100;
inline constexpr DWORD CBRS_BORDER_TOP = 0x0200;
inline constexpr DWORD CBRS_BORDER_RIGHT = 0x0400;
inline constexpr DWORD CBRS_BORDER_BOTTOM = 0x0800;
inline constexpr DWORD CBRS_BORDER_ANY = 0x0F00;
inline constexpr DWORD CBRS_ALIGN_LEFT = 0x1000;
inline constexpr DWORD CBRS_ALIGN_TOP = 0x2000;
inline constexpr DWORD CBRS_ALIGN_RIGHT = 0x4000;
inline constexpr DWORD CBRS_ALIGN_BOTTOM = 0x8000;
inline constexpr DWORD CBRS_ALIGN_ANY = 0xF000;
inline constexpr DWORD CBRS_GRIPPER = 0x00400000;
inline constexpr DWORD CBRS_ORIENT_HORZ = CBRS_ALIGN_TOP | CBRS_ALIGN_BOTTOM;
inline constexpr DWORD CBRS_ORIENT_VERT = CBRS_ALIGN_LEFT | CBRS_ALIGN_RIGHT;
inline constexpr DWORD CBRS_ALL = 0x0040FFFF;
inline constexpr DWORD CBRS_LEFT = CBRS_ALIGN_LEFT | CBRS_BORDER_RIGHT;
inline constexpr DWORD CBRS_TOP = CBRS_ALIGN_TOP | CBRS_BORDER_BOTTOM;
inline constexpr DWORD CBRS_BOTTOM = CBRS_ALIGN_BOTTOM | CBRS_BORDER_TOP;

// What CalcDynamicLayout is asked for
inline constexpr DWORD LM_STRETCH = 0x01;
inline constexpr DWORD LM_HORZ = 0x02;
inline constexpr DWORD LM_MRUWIDTH = 0x04;  // as wide as it floated last
inline constexpr DWORD LM_HORZDOCK = 0x08;
inline constexpr DWORD LM_VERTDOCK = 0x10;
inline constexpr DWORD LM_LENGTHY = 0x20;  // the length is a height
inline constexpr DWORD LM_COMMIT = 0x40;   // and stays so

class CControlBar : public CWnd {
  DECLARE_DYNAMIC(CControlBar)
 public:
  CControlBar();
  ~CControlBar() override;

  int GetCount() const { return m_nCount; }
  DWORD GetBarStyle() const { return m_dwStyle; }
  void SetBarStyle(DWORD style);
  void SetBorders(int left = 0, int top = 0, int right = 0, int bottom = 0);
  void SetBorders(LPCRECT borders) {
    SetBorders(borders->left, borders->top, borders->right, borders->bottom);
  }

  void EnableDocking(DWORD sides);  // CBRS_ALIGN_*; 0: it can only float
  DWORD GetDockStyle() const { return m_dwDockStyle; }
  CFrameWnd* GetDockingFrame() const;
  BOOL IsFloating() const { return (m_dwStyle & CBRS_FLOATING) != 0; }
  virtual BOOL IsDockBar() const { return FALSE; }
  virtual BOOL IsVisible() const;  // also when it is to be shown soon
  virtual void DelayShow(BOOL show);

  virtual CSize CalcFixedLayout(BOOL stretch, BOOL horizontal);
  virtual CSize CalcDynamicLayout(int length, DWORD mode);
  virtual void CalcInsideRect(CRect& rect, BOOL horizontal) const;
  virtual void OnUpdateCmdUI(CFrameWnd* target, BOOL disableIfNoHandler) = 0;
  virtual void OnBarStyleChange(DWORD, DWORD) {}
  void ToggleDocking();      // floats, or goes back to the side where it was
  void Drag(CPoint screen);  // until the mouse button goes up
  BOOL ApplyDelayedShow();   // FALSE: nothing was to be done
  // Its floating frame was sized.
  virtual void SizeFloating(CSize client) { m_nMRUWidth = static_cast<UINT>(client.cx); }
  // What is remembered of a bar that can be sized.
  virtual CSize GetStateSize() const { return {}; }
  virtual void SetStateSize(CSize) {}

  BOOL PreCreateWindow(CREATESTRUCT& description) override;
  BOOL PreTranslateMessage(MSG* message) override;
  BOOL DestroyWindow() override;
  void PostNcDestroy() override;
  INT_PTR OnToolHitTest(CPoint point, TOOLINFO* info) const override;

  BOOL m_bAutoDelete = FALSE;
  int m_cxLeftBorder = 6;
  int m_cxRightBorder = 6;
  int m_cyTopBorder = 1;
  int m_cyBottomBorder = 1;
  UINT m_nMRUWidth = 32767;
  int m_nCount = 0;
  DWORD m_dwStyle = 0;
  DWORD m_dwDockStyle = 0;
  CFrameWnd* m_pDockSite = nullptr;  // the frame that counts it among its bars
  CDockBar* m_pDockBar = nullptr;    // the side where it is docked, or that of its floating frame
  CDockBar* lastDockBar_ = nullptr;

 protected:
  enum StateFlags { delayHide = 1, delayShow = 2, statusSet = 4 };
  UINT m_nStateFlags = 0;

  virtual void DoPaint(CDC* context);
  void DrawBorders(CDC* context, CRect& rect);
  BOOL DrawGripper(CDC* context, const CRect& rect);
  void EraseNonClient();
  // Where in the bar a press takes hold of the whole bar.
  virtual BOOL IsDragArea(CPoint client) const;

  int OnCreate(LPCREATESTRUCT description) override;
  void OnDestroy() override;
  void OnPaint() override;
  HBRUSH OnCtlColor(CDC* context, CWnd* control, UINT type) override;
  void OnWindowPosChanging(WINDOWPOS* position) override;
  void OnLButtonDown(UINT keys, CPoint point) override;
  void OnLButtonDblClk(UINT keys, CPoint point) override;
  int OnMouseActivate(CWnd* topLevel, UINT hitTest, UINT message) override;
  LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override;
  LRESULT OnSizeParent(WPARAM, LPARAM layout);
  LRESULT OnIdleUpdateCmdUI(WPARAM disableIfNoHandler, LPARAM);
  DECLARE_MESSAGE_MAP()
};

// ---- Tool bar ----------------------------------------------------------------------------------

inline constexpr UINT TBBS_SEPARATOR = TBSTYLE_SEP;
inline constexpr UINT TBBS_CHECKBOX = TBSTYLE_CHECK;
inline constexpr UINT TBBS_CHECKED = TBSTATE_CHECKED << 16;
inline constexpr UINT TBBS_PRESSED = TBSTATE_PRESSED << 16;
inline constexpr UINT TBBS_DISABLED = TBSTATE_ENABLED << 16;  // the bit is the other way round
inline constexpr UINT TBBS_INDETERMINATE = TBSTATE_INDETERMINATE << 16;

class CToolBar : public CControlBar {
  DECLARE_DYNAMIC(CToolBar)
 public:
  CToolBar();
  ~CToolBar() override;

  using CWnd::Create;
  using CWnd::CreateEx;
  BOOL Create(CWnd* parent, DWORD style = WS_CHILD | WS_VISIBLE | CBRS_TOP,
              UINT id = AFX_IDW_TOOLBAR);
  BOOL CreateEx(CWnd* parent, DWORD controlStyle = TBSTYLE_FLAT,
                DWORD style = WS_CHILD | WS_VISIBLE | CBRS_ALIGN_TOP,
                CRect borders = CRect(0, 0, 0, 0), UINT id = AFX_IDW_TOOLBAR);
  // Buttons from the tool-bar resource of this number, pictures from the bitmap beside it.
  BOOL LoadToolBar(LPCSTR name);
  BOOL LoadToolBar(UINT id) { return LoadToolBar(MAKEINTRESOURCE(static_cast<int>(id))); }
  BOOL LoadBitmap(LPCSTR name);
  BOOL LoadBitmap(UINT id) { return LoadBitmap(MAKEINTRESOURCE(static_cast<int>(id))); }
  BOOL SetBitmap(HBITMAP bitmap);  // a strip of pictures, taken over
  void SetSizes(SIZE button, SIZE image);
  BOOL SetButtons(const UINT* commands, int count);  // ID_SEPARATOR between groups

  int CommandToIndex(UINT id) const;
  UINT GetItemID(int index) const;
  void GetItemRect(int index, LPRECT rect) const;
  UINT GetButtonStyle(int index) const;
  void SetButtonStyle(int index, UINT style);
  void GetButtonInfo(int index, UINT& id, UINT& style, int& image) const;
  void SetButtonInfo(int index, UINT id, UINT style, int image);
  BOOL SetButtonText(int index, LPCSTR text);
  CToolBarCtrl& GetToolBarCtrl() const;

  CSize CalcFixedLayout(BOOL stretch, BOOL horizontal) override;
  CSize CalcDynamicLayout(int length, DWORD mode) override;
  void OnUpdateCmdUI(CFrameWnd* target, BOOL disableIfNoHandler) override;
  void OnBarStyleChange(DWORD before, DWORD after) override;
  INT_PTR OnToolHitTest(CPoint point, TOOLINFO* info) const override;

 protected:
  void OnNcCalcSize(BOOL calculate, NCCALCSIZE_PARAMS* area) override;
  LRESULT OnNcHitTest(CPoint point) override;
  void OnNcPaint() override;
  void OnPaint() override { Default(); }
  BOOL OnEraseBkgnd(CDC*) override { return static_cast<BOOL>(Default()); }
  int OnCreate(LPCREATESTRUCT description) override;
  BOOL IsDragArea(CPoint client) const override;
  DECLARE_MESSAGE_MAP()

  CSize m_sizeButton{23, 22};
  CSize m_sizeImage{16, 15};
  HBITMAP m_hbmImageWell;

 private:
  CSize Layout(int width, BOOL vertical, bool commit);
  mutable CToolBarCtrl control_;
};

// ---- Status bar --------------------------------------------------------------------------------

inline constexpr UINT SBPS_NORMAL = 0x0000;
inline constexpr UINT SBPS_NOBORDERS = SBT_NOBORDERS;
inline constexpr UINT SBPS_POPOUT = SBT_POPOUT;
inline constexpr UINT SBPS_OWNERDRAW = SBT_OWNERDRAW;
inline constexpr UINT SBPS_DISABLED = 0x04000000;  // the text is not shown
inline constexpr UINT SBPS_STRETCH = 0x08000000;   // takes what the others leave

class CStatusBar : public CControlBar {
  DECLARE_DYNAMIC(CStatusBar)
 public:
  CStatusBar();

  using CWnd::Create;
  using CWnd::CreateEx;
  BOOL Create(CWnd* parent, DWORD style = WS_CHILD | WS_VISIBLE | CBRS_BOTTOM,
              UINT id = AFX_IDW_STATUS_BAR);
  BOOL CreateEx(CWnd* parent, DWORD controlStyle, DWORD style = WS_CHILD | WS_VISIBLE | CBRS_BOTTOM,
                UINT id = AFX_IDW_STATUS_BAR);
  // A pane for each; its text and width come from the string of that number.
  BOOL SetIndicators(const UINT* ids, int count);

  int CommandToIndex(UINT id) const;
  UINT GetItemID(int index) const;
  void GetItemRect(int index, LPRECT rect) const;
  CString GetPaneText(int index) const;
  void GetPaneText(int index, CString& text) const { text = GetPaneText(index); }
  BOOL SetPaneText(int index, LPCSTR text, BOOL update = TRUE);
  void SetPaneInfo(int index, UINT id, UINT style, int width);
  UINT GetPaneStyle(int index) const;
  void SetPaneStyle(int index, UINT style);
  CStatusBarCtrl& GetStatusBarCtrl() const;
  virtual void DrawItem(LPDRAWITEMSTRUCT) {}  // panes with SBPS_OWNERDRAW

  CSize CalcFixedLayout(BOOL stretch, BOOL horizontal) override;
  void CalcInsideRect(CRect& rect, BOOL horizontal) const override;
  void OnUpdateCmdUI(CFrameWnd* target, BOOL disableIfNoHandler) override;
  BOOL PreCreateWindow(CREATESTRUCT& description) override;
  BOOL OnChildNotify(UINT message, WPARAM wParam, LPARAM lParam, LRESULT* result) override;

 protected:
  void OnPaint() override { Default(); }
  void OnSize(UINT type, int width, int height) override;
  BOOL OnEraseBkgnd(CDC*) override { return static_cast<BOOL>(Default()); }
  LRESULT OnNcHitTest(CPoint point) override;
  LRESULT OnSetText(WPARAM, LPARAM text);
  LRESULT OnGetText(WPARAM size, LPARAM buffer);
  LRESULT OnGetTextLength(WPARAM, LPARAM);
  DECLARE_MESSAGE_MAP()

 private:
  struct Pane {
    UINT id = 0;
    UINT style = SBPS_NORMAL;
    int width = 0;
    CString text;
  };
  void UpdatePanes();
  void ShowPane(std::size_t index);
  const Pane* PaneAt(int index) const;
  std::vector<Pane> panes_;
  mutable CStatusBarCtrl control_;
};

// ---- Bars around other windows -----------------------------------------------------------------

class CDialogBar : public CControlBar {
  DECLARE_DYNAMIC(CDialogBar)
 public:
  CDialogBar();
  ~CDialogBar() override;
  using CWnd::Create;
  virtual BOOL Create(CWnd* parent, LPCSTR templateName, UINT style, UINT id);
  BOOL Create(CWnd* parent, UINT templateId, UINT style, UINT id) {
    return Create(parent, MAKEINTRESOURCE(static_cast<int>(templateId)), style, id);
  }
  CSize CalcFixedLayout(BOOL stretch, BOOL horizontal) override;
  void OnUpdateCmdUI(CFrameWnd* target, BOOL disableIfNoHandler) override;

  CSize m_sizeDefault;  // of the template

 protected:
  void OnPaint() override;
  DECLARE_MESSAGE_MAP()
};

class CReBar : public CControlBar {
  DECLARE_DYNAMIC(CReBar)
 public:
  CReBar();
  using CWnd::Create;
  BOOL Create(CWnd* parent, DWORD controlStyle = RBS_BANDBORDERS,
              DWORD style = WS_CHILD | WS_VISIBLE | WS_CLIPSIBLINGS | WS_CLIPCHILDREN | CBRS_TOP,
              UINT id = AFX_IDW_REBAR);
  // A band around the bar, which becomes the rebar's child and still serves its frame.
  BOOL AddBar(CWnd* bar, LPCSTR text = nullptr, CBitmap* background = nullptr,
              DWORD style = RBBS_GRIPPERALWAYS | RBBS_FIXEDBMP);
  BOOL AddBar(CWnd* bar, COLORREF textColor, COLORREF background, LPCSTR text = nullptr,
              DWORD style = RBBS_GRIPPERALWAYS);
  CReBarCtrl& GetReBarCtrl() const;

  CSize CalcFixedLayout(BOOL stretch, BOOL horizontal) override;
  CSize CalcDynamicLayout(int length, DWORD mode) override;
  void OnUpdateCmdUI(CFrameWnd* target, BOOL disableIfNoHandler) override;
  INT_PTR OnToolHitTest(CPoint point, TOOLINFO* info) const override;

 protected:
  void OnPaint() override { Default(); }
  BOOL OnEraseBkgnd(CDC*) override { return static_cast<BOOL>(Default()); }
  LRESULT OnShowBand(WPARAM band, LPARAM show);
  void OnHeightChange(NMHDR* header, LRESULT* result);
  DECLARE_MESSAGE_MAP()

 private:
  BOOL InsertBar(CWnd* bar, REBARBANDINFO& band, LPCSTR text, DWORD style);
  mutable CReBarCtrl control_;
};

// ---- Docking -----------------------------------------------------------------------------------

// One side of a frame: the bars docked there, in rows. A floating frame has one inside too.
class CDockBar : public CControlBar {
  DECLARE_DYNAMIC(CDockBar)
 public:
  explicit CDockBar(BOOL floating = FALSE) : m_bFloating(floating) {}
  using CWnd::Create;
  BOOL Create(CWnd* parent, DWORD style, UINT id);

  BOOL IsDockBar() const override { return TRUE; }
  // At the client place `rect`, or in a row of its own behind the others.
  void DockControlBar(CControlBar* bar, LPCRECT rect = nullptr);
  void DockInRow(CControlBar* bar, BOOL lastRow);  // FALSE: in a new one behind the others
  void RemoveControlBar(CControlBar* bar);
  const std::vector<std::vector<CControlBar*>>& GetRows() const { return rows_; }
  CSize CalcFixedLayout(BOOL stretch, BOOL horizontal) override;
  void OnUpdateCmdUI(CFrameWnd*, BOOL) override {}

 protected:
  void OnPaint() override;
  LRESULT OnSizeParent(WPARAM, LPARAM layout);
  DECLARE_MESSAGE_MAP()

  BOOL m_bFloating;
  std::vector<std::vector<CControlBar*>> rows_;
  CSize available_{32767, 32767};  // that the frame can give

 private:
  void Adopt(CControlBar* bar);
  void ArrangeRow(const std::vector<CControlBar*>& row, BOOL horizontal, int& across, int& longest);
};

// The frame around a floating bar. Closing it hides the bar.
class CMiniDockFrameWnd : public CMiniFrameWnd {
  DECLARE_DYNCREATE(CMiniDockFrameWnd)
 public:
  CMiniDockFrameWnd() : m_wndDockBar(TRUE) {}
  using CMiniFrameWnd::Create;
  virtual BOOL Create(CWnd* parent, DWORD barStyle);
  void RecalcLayout(BOOL notify = TRUE) override;
  CDockBar& GetDockBar() { return m_wndDockBar; }

 protected:
  void OnActivate(UINT state, CWnd* other, BOOL minimized) override;
  void OnClose() override;
  void OnSize(UINT type, int width, int height) override;
  void OnNcLButtonDown(UINT hitTest, CPoint point) override;
  void OnNcLButtonDblClk(UINT hitTest, CPoint point) override;
  void OnDestroy() override;
  CFrameWnd* GetOwnerFrame() const;
  DECLARE_MESSAGE_MAP()

  CDockBar m_wndDockBar;
};

// Where all bars of a frame are.
class CDockState : public CObject {
  DECLARE_DYNAMIC(CDockState)
 public:
  struct Bar {
    UINT id = 0;
    CString title;
    BOOL visible = TRUE;
    BOOL floating = FALSE;
    UINT dockBar = 0;  // the side's number
    int row = -1;
    int column = -1;
    CPoint place;  // of a floating one
    CSize size;    // of bars that can be sized
    UINT mruWidth = 32767;
  };
  void LoadState(LPCSTR section);
  void SaveState(LPCSTR section) const;
  void Clear() { bars_.clear(); }
  std::vector<Bar> bars_;
};
