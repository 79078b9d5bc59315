// A slider in the theme's look.
#pragma once

#include "platform/windows/framework/framework.h"

class CECtrlImg;

// Stands on a skinned dialog or on a tab page and shows their ground.
class EXPORTED CESlider : public CSliderCtrl {
 public:
  void Init(CWnd* parent, UINT id);

  void PreSubclassWindow() override;

 protected:
  void OnCustomdraw(NMHDR* notice, LRESULT* result);
  DECLARE_MESSAGE_MAP()

 private:
  enum Ground { onDialog = 1, onPage = 2 };
  enum Cell { thumb, firstEnd, middle, lastEnd, cellCount };

  Ground FindGround() const;
  CECtrlImg* GetPicture() const;
  void DrawThumb(CDC& dc);
  void DrawChannel(CDC& dc);

  UINT m_nID = 0;
  Ground m_nGround = onDialog;
  CWnd* m_pParent = nullptr;
  BOOL m_bHorizontal = FALSE;
  CRect m_rcCell[cellCount];
  CRect m_rcLastThumb;
};
