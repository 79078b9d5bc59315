// A list box in the theme's look.
#pragma once

#include "platform/windows/framework/framework.h"

// Draws its ground and its items from the theme's pictures, and marks the item under the mouse. It
// needs the styles LBS_OWNERDRAWFIXED and LBS_HASSTRINGS.
class EXPORTED CEListBox : public CListBox {
 public:
  BOOL Init();  // reads the theme's picture; the first MeasureItem does it

  void MeasureItem(MEASUREITEMSTRUCT* item) override;
  void DrawItem(DRAWITEMSTRUCT* item) override;

 protected:
  BOOL OnEraseBkgnd(CDC* dc) override;
  HBRUSH OnCtlColor(CDC* dc, CWnd* window, UINT type) override;
  HBRUSH CtlColor(CDC* dc, UINT type);
  LRESULT OnSetFont(WPARAM wParam, LPARAM lParam);
  void OnLButtonDown(UINT flags, CPoint point) override;
  void OnLButtonUp(UINT flags, CPoint point) override;
  void OnMouseMove(UINT flags, CPoint point) override;
  DECLARE_MESSAGE_MAP()

 private:
  enum Cell { hovered, normal, selected, ground, topEdge, bottomEdge, cellCount };

  void DrawRow(CDC& target, CDC& picture, Cell cell, int y, int width) const;
  void InvalidateItem(int index);

  BOOL m_bInit = FALSE;
  CRect m_rcCell[cellCount];
  int m_nSliceStart = 0;  // the middle of a cell, which is repeated
  int m_nSliceWidth = 0;
  COLORREF m_crText[3] = {};
  BOOL m_bPressed = FALSE;
  int m_nHover = -1;
  int m_nOffset = 0;  // the items begin below the ground's upper edge
};
