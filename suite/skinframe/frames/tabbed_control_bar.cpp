#include "suite/skinframe/frames/tabbed_control_bar.h"

IMPLEMENT_DYNCREATE(CCustom3DTabControl, SEC3DTabControl)
IMPLEMENT_DYNCREATE(CCustom3DTabWnd, SEC3DTabWnd)
IMPLEMENT_DYNCREATE(CTabbedControlBar, SECControlBar)

BEGIN_MESSAGE_MAP(CTabbedControlBar, SECControlBar)
ON_WM_CREATE()
ON_WM_SIZE()
END_MESSAGE_MAP()

// ---- The tabs ----------------------------------------------------------------------------------

BOOL CCustom3DTabWnd::CreateTabCtrl(DWORD, UINT id) {
  m_pTabControl = new CCustom3DTabControl;
  m_pTabControl->Create(m_dwTabCtrlStyle | WS_VISIBLE, CRect(0, 0, 0, 0), this, id);
  return TRUE;
}

void CCustom3DTabWnd::ActivateTab(int index) {
  SEC3DTabWnd::ActivateTab(index);
  LPCSTR label = nullptr;
  BOOL selected = FALSE;
  CWnd* window = nullptr;
  void* extra = nullptr;
  CWnd* const bar = GetParent();
  if (!bar || !GetTabInfo(index, label, selected, window, extra)) return;
  bar->SetWindowText(label);
  bar->RedrawWindow(nullptr, nullptr, RDW_INVALIDATE | RDW_FRAME);
}

void CCustom3DTabWnd::SetShowTabLabels(BOOL show) {
  if (m_pTabControl) m_pTabControl->m_bShowLabels = show;
}
void CCustom3DTabWnd::EnableTabSizing(BOOL enable) {
  if (m_pTabControl) m_pTabControl->EnableTabSizing(enable);
}

// ---- The bar -----------------------------------------------------------------------------------

int CTabbedControlBar::OnCreate(LPCREATESTRUCT description) {
  if (SECControlBar::OnCreate(description) == -1) return -1;
  constexpr UINT tabWindowId = 133;
  m_wndTabs.Create(this, WS_CHILD | WS_VISIBLE | TWS_SIZABLE, tabWindowId);
  return 0;
}

// The tab window has edges of its own, so it covers those of the bar.
void CTabbedControlBar::OnSize(UINT type, int width, int height) {
  CRect inside;
  GetInsideRect(inside);
  inside.InflateRect(2, 2);
  if (m_wndTabs.m_hWnd)
    m_wndTabs.SetWindowPos(nullptr, inside.left, inside.top, inside.Width(), inside.Height(),
                           SWP_NOZORDER | SWP_NOACTIVATE);
  SECControlBar::OnSize(type, width, height);
}

CWnd* CTabbedControlBar::GetView(CRuntimeClass* viewClass) {
  CWnd* found = nullptr;
  for (int i = 0; i < m_wndTabs.GetTabCount(); ++i) {
    LPCSTR label = nullptr;
    BOOL selected = FALSE;
    CWnd* window = nullptr;
    void* extra = nullptr;
    if (m_wndTabs.GetTabInfo(i, label, selected, window, extra) && window->IsKindOf(viewClass))
      found = window;
  }
  return found;
}

BOOL CTabbedControlBar::SetActiveView(CRuntimeClass* viewClass) {
  CWnd* const view = GetView(viewClass);
  if (view) m_wndTabs.ActivateTab(view);
  return view != nullptr;
}

CWnd* CTabbedControlBar::GetActiveView() {
  CWnd* active = nullptr;
  m_wndTabs.GetActiveTab(active);
  return active;
}
