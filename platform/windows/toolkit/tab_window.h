// A window of tabs, each with a window of its own; one of them is in front.
#pragma once

#include "platform/windows/framework/framework.h"

inline constexpr DWORD TWS_TABS_ON_TOP = 0x01;
inline constexpr DWORD TWS_TABS_ON_BOTTOM = 0x02;
inline constexpr DWORD TWS_TABS_ON_LEFT = 0x04;
inline constexpr DWORD TWS_TABS_ON_RIGHT = 0x08;
inline constexpr DWORD TWS_SIZABLE = 0x10;

struct SECTab {
  CString label_;
  CWnd* m_pClient = nullptr;
  void* m_pExtra = nullptr;
  HICON m_hIcon;
  BOOL m_bSelected = FALSE;
  CRect m_rect;  // in the tab control
};

// The tabs alone. Its parent hears of the tab that was clicked.
class SECTabControlBase : public CWnd {
  DECLARE_DYNAMIC(SECTabControlBase)
 public:
  using CWnd::Create;
  virtual BOOL Create(DWORD style, const RECT& rect, CWnd* parent, UINT id);
  int GetTabCount() const { return static_cast<int>(tabs_.size()); }
  SECTab* GetTab(int index);
  virtual void InsertTab(int index, const SECTab& tab);
  virtual void RemoveTab(int index);
  void SelectTab(int index);  // -1: none
  int GetSelectedTab() const;
  int HitTest(CPoint point) const;
  virtual int GetExtent() const = 0;  // the height of the tabs
  void RefreshTabs();                 // after a change of texts, icons or sizes
  void EnableTabSizing(BOOL enable) { m_bSizing = enable; }

  static constexpr UINT tabClicked = 1;  // a notification; wParam's high word of WM_COMMAND

  BOOL m_bShowLabels = TRUE;
  BOOL m_bSizing = FALSE;

 protected:
  virtual void LayoutTabs() = 0;
  void OnSize(UINT type, int width, int height) override;
  void OnLButtonDown(UINT keys, CPoint point) override;
  INT_PTR OnToolHitTest(CPoint point, TOOLINFO* info) const override;
  DECLARE_MESSAGE_MAP()

  std::vector<SECTab> tabs_;
};

class SEC3DTabControl : public SECTabControlBase {
  DECLARE_DYNCREATE(SEC3DTabControl)
 public:
  int GetExtent() const override;

 protected:
  void LayoutTabs() override;
  void OnPaint() override;
  BOOL OnEraseBkgnd(CDC*) override { return TRUE; }
  DECLARE_MESSAGE_MAP()
};

class SECTabWndBase : public CWnd {
  DECLARE_DYNAMIC(SECTabWndBase)
 public:
  ~SECTabWndBase() override;

  using CWnd::Create;
  virtual BOOL Create(CWnd* parent, DWORD style = WS_CHILD | WS_VISIBLE | TWS_TABS_ON_BOTTOM,
                      UINT id = AFX_IDW_PANE_FIRST);
  virtual BOOL CreateTabCtrl(DWORD style, UINT id) = 0;

  // A tab for an existing child window, or for one that is made of the class. The class's Create
  // gets the context. Null: it couldn't be made.
  virtual CWnd* AddTab(CRuntimeClass* viewClass, LPCSTR label, CCreateContext* context = nullptr,
                       UINT id = 0);
  virtual CWnd* InsertTab(CRuntimeClass* viewClass, int index, LPCSTR label,
                          CCreateContext* context = nullptr, UINT id = 0);
  virtual void AddTab(CWnd* window, LPCSTR label);
  virtual void InsertTab(CWnd* window, int index, LPCSTR label);
  virtual void RemoveTab(int index);  // its window stays, hidden
  virtual void RemoveTab(CWnd* window);
  virtual void ActivateTab(int index);
  virtual void ActivateTab(CWnd* window);
  BOOL GetActiveTab(int& index) const;
  BOOL GetActiveTab(CWnd*& window) const;
  int GetTabCount() const;
  BOOL GetTabInfo(int index, LPCSTR& label, BOOL& selected, CWnd*& window, void*& extra) const;
  BOOL FindTab(const CWnd* window, int& index) const;
  void SetTabIcon(int index, HICON icon);  // stays the caller's
  void SetTabIcon(int index, UINT iconId, int width = 16, int height = 16);
  virtual void RecalcLayout();

 protected:
  void OnSize(UINT type, int width, int height) override;
  void OnSetFocus(CWnd* before) override;
  BOOL OnEraseBkgnd(CDC* context) override;
  BOOL OnCommand(WPARAM wParam, LPARAM lParam) override;
  BOOL OnCmdMsg(UINT id, int code, void* extra, AFX_CMDHANDLERINFO* handler) override;
  DECLARE_MESSAGE_MAP()

  SECTabControlBase* m_pTabControl = nullptr;  // owned; made by CreateTabCtrl
  DWORD m_dwTabCtrlStyle = WS_CHILD;
  DWORD m_dwTabStyle = 0;     // TWS_*
  std::vector<HICON> icons_;  // loaded here

 private:
  UINT nextId_ = AFX_IDW_PANE_FIRST;
};

class SEC3DTabWnd : public SECTabWndBase {
  DECLARE_DYNCREATE(SEC3DTabWnd)
 public:
  BOOL CreateTabCtrl(DWORD style, UINT id) override;
};
