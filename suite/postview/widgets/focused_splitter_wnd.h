// A divided window that keeps its panes usable.
#pragma once

#include "platform/windows/framework/framework.h"

// No bar can be dragged so far that a pane gets smaller than its minimum, and whoever had the focus
// before a drag has it again afterwards.
class CFocusedSplitterWnd : public CSplitterWnd {
 public:
  CSize GetMinimumSize() const;  // with all panes, bars and borders

 protected:
  void StartTracking(int hit) override;
  void StopTracking(BOOL accept) override;
  void OnWindowPosChanging(WINDOWPOS* position) override;
  DECLARE_MESSAGE_MAP()

 private:
  void LimitTracking(int hit);
  CRect PaneArea(int row, int column) const;

  HWND m_hFocus;  // before the drag
};

// Its bars stay where they are.
class CFixedSplitterWnd : public CSplitterWnd {
 protected:
  void OnLButtonDown(UINT, CPoint) override { Default(); }
  void OnLButtonUp(UINT, CPoint) override { Default(); }
  void OnLButtonDblClk(UINT, CPoint) override { Default(); }
  void OnMouseMove(UINT, CPoint) override { Default(); }
  BOOL OnSetCursor(CWnd* window, UINT hitTest, UINT message) override {
    return CWnd::OnSetCursor(window, hitTest, message);
  }
};
