#pragma once

#include "suite/skinframe/skinframe.h"

// A small button that is only a picture of the theme.
class CRoundButton : public CEButton {
 public:
  // Takes over a button of the page and gives it the picture's size.
  void Attach(CWnd& page, int id, CECtrlImg::Image image);

 protected:
  void DrawItem(LPDRAWITEMSTRUCT item) override;
};
