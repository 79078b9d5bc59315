// A status bar with a background colour of its own.
#pragma once

#include "platform/windows/framework/framework.h"

class SECStatusBar : public CStatusBar {
  DECLARE_DYNCREATE(SECStatusBar)
 public:
  void SetBkColor(COLORREF color);
  COLORREF GetBkColor() const { return m_crBack; }

 protected:
  int OnCreate(LPCREATESTRUCT description) override;
  DECLARE_MESSAGE_MAP()
  COLORREF m_crBack = GetSysColor(COLOR_3DFACE);
};
