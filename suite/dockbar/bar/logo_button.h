// The suite's name in the toolbar's first cells, by which the bar is dragged.
#pragma once

#include "platform/windows/framework/framework.h"

// Hands the mouse on to the bar.
class CLogoButton : public CButton {
 public:
  bool Create(CWnd& bar);
  void DrawItem(LPDRAWITEMSTRUCT item) override;

 protected:
  LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override;

 private:
  CFont m_font;
  CFont m_uprightFont;  // from below to above
};
