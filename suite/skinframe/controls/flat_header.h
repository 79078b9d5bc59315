// The headings of a list, drawn flat, with an arrow in the column by which it is sorted.
#pragma once

#include "platform/windows/framework/framework.h"

class EXPORTED CEFlatHeaderCtrl : public CHeaderCtrl {
 public:
  void FlatHeader(BOOL bold);
  int SetSortImage(int column, BOOL ascending);  // returns the column before

  void DrawItem(DRAWITEMSTRUCT* item) override;

 protected:
  void OnPaint() override;
  DECLARE_MESSAGE_MAP()

 private:
  void DrawFlatBorder();
  void DrawArrow(CDC& dc, const CRect& item, int offset) const;

  BOOL m_bFlat = FALSE;
  BOOL m_bBold = FALSE;
  CFont m_fontBold;
  int m_nSortColumn = -1;
  BOOL m_bAscending = TRUE;
};
