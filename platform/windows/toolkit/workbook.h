// An MDI frame whose children may also be reached by tabs below the MDI area.
#pragma once

#include "platform/windows/framework/framework.h"

class SECMDIMenuBar;
class SECWorkbook;

// Takes over an existing MDI client. In workbook mode it keeps a strip of tabs at its lower edge.
class SECWorkbookClient : public CWnd {
  DECLARE_DYNCREATE(SECWorkbookClient)
 public:
  static constexpr int tabHeight = 30;

  WNDPROC* GetSuperWndProcAddr() override { return &m_pfnSuper; }
  // The child whose tab lies there (window coordinates).
  CWnd* GetTabAt(CPoint point) const;

 protected:
  SECWorkbook* GetWorkbook() const;
  void OnNcCalcSize(BOOL calculate, NCCALCSIZE_PARAMS* area) override;
  void OnNcPaint() override;
  LRESULT OnNcHitTest(CPoint point) override;
  void OnNcLButtonDown(UINT hitTest, CPoint point) override;
  INT_PTR OnToolHitTest(CPoint point, TOOLINFO* info) const override;
  DECLARE_MESSAGE_MAP()

 private:
  struct Tab {
    HWND child;
    CString title;
    CRect rect;
    CString label;
  };
  std::vector<Tab> Tabs() const;

  mutable CString m_tip;  // while it is shown
};

class SECWorkbook : public CMDIFrameWnd {
  DECLARE_DYNCREATE(SECWorkbook)
 public:
  ~SECWorkbook() override;

  virtual void SetWorkbookMode(BOOL on);
  BOOL IsWorkbookMode() const { return m_bWorkbookMode; }
  BOOL CreateClient(LPCREATESTRUCT description, CMenu* windowMenu) override;
  void ShowMenu(HMENU menu) override;

  // The menu bar shows the frame's menu from now on; the frame itself has none.
  void SetMenuBar(SECMDIMenuBar* bar);
  SECMDIMenuBar* GetMenuBar() const { return m_pMenuBar; }
  // Tabs and the menu bar follow the children.
  void ChildrenChanged();

  HMENU m_hMainMenu;  // kept as data while a menu bar shows it
  // Owned. A derived frame may put one of its own here before it makes the client.
  SECWorkbookClient* m_pWndClient = nullptr;
  CFont m_font;  // of the tabs

 protected:
  void OnDestroy() override;
  void OnSysCommand(UINT id, LPARAM lParam) override;
  void OnMenuSelect(UINT id, UINT flags, HMENU menu) override;
  DECLARE_MESSAGE_MAP()

  BOOL m_bWorkbookMode = FALSE;
  SECMDIMenuBar* m_pMenuBar = nullptr;
};

class SECWorksheet : public CMDIChildWnd {
  DECLARE_DYNCREATE(SECWorksheet)

 protected:
  void OnDestroy() override;
  void OnSize(UINT type, int width, int height) override;
  void OnMDIActivate(BOOL activate, CWnd* activated, CWnd* deactivated) override;
  void OnShowWindow(BOOL show, UINT status) override;
  LRESULT OnSetText(WPARAM wParam, LPARAM lParam);
  DECLARE_MESSAGE_MAP()

 private:
  void TellWorkbook();
};
