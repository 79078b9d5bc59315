// A document's window with three panes: one at the left, two above each other at the right.
#pragma once

#include "suite/postview/widgets/focused_splitter_wnd.h"
#include "suite/skinframe/frames/tool_bar_child.h"

class CMDI3WaySplitWnd : public CToolBarMDIChildWnd {
  DECLARE_DYNAMIC(CMDI3WaySplitWnd)
 public:
  CWnd* GetLeftPane() const { return m_outer.GetPane(0, 0); }
  CWnd* GetUpperRightPane() const { return m_inner.GetPane(0, 0); }
  CWnd* GetLowerRightPane() const { return m_inner.GetPane(1, 0); }
  CWnd* GetActivePane();

  void GetSplitterSizes(int& leftWidth, int& upperHeight) const;
  // For the panes that are made next, or for ResetLayout; -1: the usual ones.
  void SetSplitterSizes(int leftWidth, int upperHeight);
  void ResetLayout();

 protected:
  CMDI3WaySplitWnd(CRuntimeClass* left, CRuntimeClass* upperRight, CRuntimeClass* lowerRight)
      : m_pLeftClass(left), m_pUpperClass(upperRight), m_pLowerClass(lowerRight) {}

  BOOL OnCreateClient(LPCREATESTRUCT description, CCreateContext* context) override;
  void OnWindowPosChanging(WINDOWPOS* position) override;
  void OnSize(UINT kind, int width, int height) override;
  DECLARE_MESSAGE_MAP()

 private:
  static constexpr int none = -1;

  CRuntimeClass* const m_pLeftClass;
  CRuntimeClass* const m_pUpperClass;
  CRuntimeClass* const m_pLowerClass;
  CFocusedSplitterWnd m_outer;
  CFocusedSplitterWnd m_inner;  // in its right column
  int m_nLeftWidth = none;
  int m_nUpperHeight = none;
};
