// The menu bar of the program's main window.
#pragma once

#include "platform/windows/toolkit/toolkit.h"

// One button for each popup of a menu that may change at any time. While a document's window is
// maximised, its icon stands at the left end and its buttons at the right.
class EXPORTED CDynamicMDIMenuBar : public SECMDIMenuBar {
  DECLARE_DYNCREATE(CDynamicMDIMenuBar)
 public:
  // Makes the buttons anew from the menu, which is only read. 0: it has no popups.
  int SetDynamicMenuInfo(UINT menuId, HMENU menu);

  void CalcInsideRect(CRect& rect, BOOL horizontal) const override;
  void AddCaptionBtns() override;

 protected:
  BOOL OnEraseBkgnd(CDC* context) override;
  DECLARE_MESSAGE_MAP()
};
