// Windows that frame a document's view and its bars. A frame sends commands to its active view, the
// view's document, itself and the program; it shows what the chosen menu item does and keeps menus
// and bars in step with the program's state.
#pragma once

#include "platform/windows/framework/wnd.h"

class CControlBar;
class CDockBar;
class CDockState;
class CDocument;
class CMiniDockFrameWnd;
class CView;

// Frame styles
inline constexpr DWORD FWS_ADDTOTITLE = 0x8000;   // the document's name belongs to the title
inline constexpr DWORD FWS_PREFIXTITLE = 0x4000;  // and comes first
inline constexpr DWORD FWS_SNAPTOBARS = 0x2000;   // the frame is as large as its bars

class CFrameWnd : public CWnd {
  DECLARE_DYNCREATE(CFrameWnd)
 public:
  static const CRect rectDefault;  // where the system puts it

  CFrameWnd();
  ~CFrameWnd() override;

  using CWnd::Create;
  virtual BOOL Create(LPCSTR className, LPCSTR text, DWORD style = WS_OVERLAPPEDWINDOW,
                      const RECT& rect = rectDefault, CWnd* parent = nullptr, LPCSTR menu = nullptr,
                      DWORD exStyle = 0, CCreateContext* context = nullptr);
  // Title, menu, icon and accelerators from the resources of this number.
  virtual BOOL LoadFrame(UINT id, DWORD style = WS_OVERLAPPEDWINDOW | FWS_ADDTOTITLE,
                         CWnd* parent = nullptr, CCreateContext* context = nullptr);
  BOOL LoadAccelTable(LPCSTR name);
  CWnd* CreateView(CCreateContext* context, UINT id = AFX_IDW_PANE_FIRST);
  BOOL PreCreateWindow(CREATESTRUCT& description) override;
  BOOL PreTranslateMessage(MSG* message) override;
  BOOL IsFrameWnd() const override { return TRUE; }
  BOOL DestroyWindow() override;

  // --- What it shows
  virtual CFrameWnd* GetActiveFrame() { return this; }  // in an MDI frame the active child
  virtual CDocument* GetActiveDocument();
  CView* GetActiveView() const { return m_pViewActive; }
  void SetActiveView(CView* view, BOOL notify = TRUE);
  virtual void ActivateFrame(int command = -1);  // shows it and brings it to the front
  // After a document has been opened: every view gets its first update.
  void InitialUpdateFrame(CDocument* document, BOOL makeVisible);

  // --- Title and message line
  void SetTitle(LPCSTR title) { m_strTitle = title; }
  CString GetTitle() const { return m_strTitle; }
  virtual void OnUpdateFrameTitle(BOOL addToTitle);
  void UpdateFrameTitleForDocument(LPCSTR documentName);
  virtual CWnd* GetMessageBar();
  void SetMessageText(LPCSTR text);
  void SetMessageText(UINT id);
  virtual void GetMessageString(UINT id, CString& text) const;  // what a command does

  // --- Menu
  virtual void OnUpdateFrameMenu(HMENU alternative);
  virtual HACCEL GetDefaultAccelerator() { return m_hAccelTable; }

  // --- Bars
  CControlBar* GetControlBar(UINT id) const;
  // `delay`: when the thread is idle next, so that several changes cost one layout.
  void ShowControlBar(CControlBar* bar, BOOL show, BOOL delay);
  void EnableDocking(DWORD sides);  // CBRS_ALIGN_*
  // Beside the bars of that side; without a place as the last one in a row of its own.
  void DockControlBar(CControlBar* bar, UINT dockBarId = 0, LPCRECT place = nullptr);
  void DockControlBar(CControlBar* bar, CDockBar* dockBar, LPCRECT place = nullptr);
  void FloatControlBar(CControlBar* bar, CPoint place, DWORD style = 0x2000 /*CBRS_ALIGN_TOP*/);
  // The side where a bar that lies there would dock; 0: it would float.
  DWORD CanDock(CRect screenPlace, DWORD sides, CDockBar** dockBar = nullptr);
  // Which bars are shown and where, below the program's settings.
  void SaveBarState(LPCSTR section) const;
  void LoadBarState(LPCSTR section);
  void GetDockState(CDockState& state) const;
  void SetDockState(const CDockState& state);
  void AddControlBar(CControlBar* bar);  // bars do it themselves
  void RemoveControlBar(CControlBar* bar);
  virtual CMiniDockFrameWnd* CreateFloatingFrame(DWORD style);
  void ForgetFloating(CMiniDockFrameWnd* frame) { std::erase(floating_, frame); }

  virtual void RecalcLayout(BOOL notify = TRUE);
  void DelayRecalcLayout(BOOL notify = TRUE);

  // --- Help
  BOOL IsTracking() const { return m_nIDTracking != 0 && m_nIDTracking != AFX_IDS_IDLEMESSAGE; }
  void ExitHelpMode();

  BOOL OnCmdMsg(UINT id, int code, void* extra, AFX_CMDHANDLERINFO* handler) override;
  // Whether a command that this frame doesn't know goes on to the program.
  virtual BOOL AsksProgram() const { return TRUE; }
  virtual BOOL OnCreateClient(LPCREATESTRUCT description, CCreateContext* context);
  BOOL OnCommand(WPARAM wParam, LPARAM lParam) override;
  void PostNcDestroy() override { delete this; }

  int m_nWindow = -1;    // the document's frames are counted: 1, 2 …; -1: it has one
  HMENU m_hMenuDefault;  // the frame's own menu
  HACCEL m_hAccelTable;
  BOOL m_bAutoMenuEnable = TRUE;  // what nobody handles is disabled
  BOOL m_bHelpMode = FALSE;
  CRect m_rectBorder;
  CView* m_pViewActive = nullptr;

  enum IdleFlags { idleLayout = 1, idleTitle = 2, idleNotify = 4, idleMenu = 8 };
  UINT m_nIdleFlags = 0;

 protected:
  friend class CMiniDockFrameWnd;
  friend class CControlBar;
  int OnCreate(LPCREATESTRUCT description) override;
  int OnCreateHelper(LPCREATESTRUCT description, CCreateContext* context);
  void OnDestroy() override;
  void OnClose() override;
  void OnSize(UINT type, int width, int height) override;
  void OnActivate(UINT state, CWnd* other, BOOL minimized) override;
  BOOL OnNcActivate(BOOL active) override;
  void OnSetFocus(CWnd* before) override;
  BOOL OnEraseBkgnd(CDC* context) override;
  void OnInitMenuPopup(CMenu* menu, UINT index, BOOL systemMenu) override;
  void OnMenuSelect(UINT id, UINT flags, HMENU menu) override;
  void OnEnterIdle(UINT why, CWnd* who) override;
  BOOL OnQueryEndSession() override;
  void OnEndSession(BOOL ending) override;
  void OnSysCommand(UINT id, LPARAM lParam) override;
  void OnDropFiles(HDROP drop) override;
  void OnHScroll(UINT code, UINT position, CScrollBar* bar) override;
  void OnVScroll(UINT code, UINT position, CScrollBar* bar) override;
  void OnEnable(BOOL enable) override;
  BOOL OnQueryNewPalette() override;
  void OnPaletteChanged(CWnd* changer) override;

  LRESULT OnSetMessageString(WPARAM id, LPARAM text);
  LRESULT OnPopMessageString(WPARAM id, LPARAM text);
  LRESULT OnIdleUpdateCmdUI(WPARAM, LPARAM);
  LRESULT OnCommandHelp(WPARAM wParam, LPARAM lParam);
  LRESULT OnHelpHitTest(WPARAM wParam, LPARAM lParam);
  void OnUpdateControlBarMenu(CCmdUI* item);
  BOOL OnBarCheck(UINT id);
  void OnUpdateKeyIndicator(CCmdUI* item);
  void OnHelp();
  void OnContextHelp();
  void OnUpdateContextHelp(CCmdUI* item);
  BOOL OnToolTipText(UINT id, NMHDR* header, LRESULT* result);
  LPCSTR GetIconWndClass(DWORD style, UINT id);
  BOOL ProcessHelpMsg(MSG& message, DWORD* context);
  void UpdateBarsForIdle();
  bool HasFloating(const CWnd* window) const;
  void ShowFloatingActive(bool active);
  void NoteFocus();
  bool ReturnFocus();

  DECLARE_MESSAGE_MAP()

  CString m_strTitle;
  UINT m_nIDHelp = 0;
  UINT m_nIDTracking = 0;     // the menu item being looked at
  UINT m_nIDLastMessage = 0;  // what the message line shows
  std::vector<CControlBar*> m_listControlBars;
  std::vector<CMiniDockFrameWnd*> floating_;
  HMENU m_hMenuAlt;
  HWND m_hWndFocus;  // beside the view, as a page's address; it had the keyboard when it was left
  BOOL m_bInRecalcLayout = FALSE;
  CRuntimeClass* m_pFloatingFrameClass = nullptr;
};

// A small frame that floats above its owner, with a thin caption.
inline constexpr DWORD MFS_SYNCACTIVE = 0x100;  // its caption is active with the owner's
class CMiniFrameWnd : public CFrameWnd {
  DECLARE_DYNCREATE(CMiniFrameWnd)
 public:
  using CFrameWnd::Create;
  virtual BOOL Create(LPCSTR className, LPCSTR text, DWORD style, const RECT& rect,
                      CWnd* parent = nullptr, UINT id = 0);
  virtual BOOL CreateEx(DWORD exStyle, LPCSTR className, LPCSTR text, DWORD style, const RECT& rect,
                        CWnd* parent = nullptr, UINT id = 0);
  BOOL PreCreateWindow(CREATESTRUCT& description) override;
  void CalcWindowRect(LPRECT client, UINT adjust = adjustBorder) override;

 protected:
  BOOL OnNcActivate(BOOL active) override;
  LRESULT OnFloatStatus(WPARAM flags, LPARAM);
  DECLARE_MESSAGE_MAP()
  BOOL m_bActive = FALSE;
};
enum FloatStatus {
  FS_ACTIVATE = 4,
  FS_DEACTIVATE = 8,
  FS_ENABLE = 16,
  FS_DISABLE = 32,
  FS_SYNCACTIVE = 64,
};
