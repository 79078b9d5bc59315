// A document window with a tool bar of its own.
#pragma once

#include <vector>

#include "suite/skinframe/frames/base_mdi_child.h"

// The user shows and hides the bar and its labels, and chooses between two sizes, in a menu of the
// bar. A derived class makes it in CreateToolBar.
class EXPORTED CToolBarMDIChildWnd : public CBaseMDIChildWnd {
  DECLARE_DYNAMIC(CToolBarMDIChildWnd)
 public:
  struct Tool {
    UINT command;
    UINT labelId;
    BOOL hasMenu = FALSE;
  };
  // Strips of pictures, 34 pixels wide each, on magenta.
  struct ToolPictures {
    UINT normal;
    UINT hot;
    UINT disabled;
  };

 protected:
  CToolBarMDIChildWnd() = default;
  BOOL CreateTools(const std::vector<Tool>& tools, const ToolPictures& large,
                   const ToolPictures& small);
  void OnContextMenu(CWnd* window, CPoint point) override;
  DECLARE_MESSAGE_MAP()

 private:
  void LoadToolPictures();
  void SizeTools();
  void ChangeToolBar(UINT choice);

  ToolPictures m_largePictures{};
  ToolPictures m_smallPictures{};
};
