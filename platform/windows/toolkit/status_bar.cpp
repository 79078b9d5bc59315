#include "platform/windows/toolkit/status_bar.h"

IMPLEMENT_DYNCREATE(SECStatusBar, CStatusBar)

BEGIN_MESSAGE_MAP(SECStatusBar, CStatusBar)
END_MESSAGE_MAP()

int SECStatusBar::OnCreate(LPCREATESTRUCT description) {
  if (CStatusBar::OnCreate(description) == -1) return -1;
  SetBkColor(m_crBack);  // it may have been set before there was a window
  return 0;
}

void SECStatusBar::SetBkColor(COLORREF color) {
  m_crBack = color;
  if (m_hWnd) GetStatusBarCtrl().SetBkColor(color);
}
