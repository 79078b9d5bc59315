// A docking bar that shows one of several views.
#pragma once

#include "platform/windows/toolkit/toolkit.h"

class EXPORTED CCustom3DTabControl : public SEC3DTabControl {
  DECLARE_DYNCREATE(CCustom3DTabControl)
};

class EXPORTED CCustom3DTabWnd : public SEC3DTabWnd {
  DECLARE_DYNCREATE(CCustom3DTabWnd)
 public:
  BOOL CreateTabCtrl(DWORD style, UINT id) override;
  using SEC3DTabWnd::ActivateTab;
  void ActivateTab(int index) override;  // the bar around it takes the tab's name
  void SetShowTabLabels(BOOL show);      // seen at the next layout
  void EnableTabSizing(BOOL enable);
};

// Components add their views as tabs and find them again by their class.
class EXPORTED CTabbedControlBar : public SECControlBar {
  DECLARE_DYNCREATE(CTabbedControlBar)
 public:
  CCustom3DTabWnd* GetTabControl() { return &m_wndTabs; }
  CWnd* GetView(CRuntimeClass* viewClass);  // the last one of the class; null: none
  BOOL SetActiveView(CRuntimeClass* viewClass);
  CWnd* GetActiveView();

 protected:
  int OnCreate(LPCREATESTRUCT description) override;
  void OnSize(UINT type, int width, int height) override;
  DECLARE_MESSAGE_MAP()

  CCustom3DTabWnd m_wndTabs;
};
