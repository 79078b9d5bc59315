// What a maximised document's window puts into the menu bar. The bar makes and owns both.
#pragma once

#include "platform/windows/toolkit/toolkit.h"

// Minimise, restore and close, with the theme's pictures.
class COwnerDrawnBtnCaption : public SECBtnCaption {
  DECLARE_DYNCREATE(COwnerDrawnBtnCaption)
 public:
  CSize GetGlyphSize() const override;
  void Draw(CDC* context, int x, int y, int width, int height) override;
};

// The window's icon: a click opens its system menu, a double click closes it.
class CIconCapMenuBtn : public SECCapMenuBtn {
  DECLARE_DYNCREATE(CIconCapMenuBtn)
 public:
  void OnPress(CPoint point) override;
};
