// A document window with a tool bar of its own.
#pragma once

#include <vector>

#include "suite/skinframe/frames/base_mdi_child.h"

// The user shows and hides the bar and its labels, and chooses between two sizes, in a menu of the
// bar, whose commands the window also takes from elsewhere. A derived class makes the bar in
// CreateToolBar.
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
  enum ToolBarCommand : UINT {
    textLabelsCommand = 6584,
    smallToolBarCommand,
    largeToolBarCommand,
    showToolBarCommand
  };

 protected:
  CToolBarMDIChildWnd() = default;
  BOOL CreateTools(const std::vector<Tool>& tools, const ToolPictures& large,
                   const ToolPictures& small);
  void ShowTool(UINT command, BOOL show);
  void OnContextMenu(CWnd* window, CPoint point) override;
  DECLARE_MESSAGE_MAP()

 private:
  void LoadToolPictures();
  void SizeTools();
  void ChangeToolBar(UINT command);

  ToolPictures m_largePictures{};
  ToolPictures m_smallPictures{};
};
