#include "suite/skinframe/frames/tool_bar_child.h"

#include "suite/skinframe/shared_strings.h"

IMPLEMENT_DYNAMIC(CToolBarMDIChildWnd, CBaseMDIChildWnd)

BEGIN_MESSAGE_MAP(CToolBarMDIChildWnd, CBaseMDIChildWnd)
ON_WM_CONTEXTMENU()
ON_COMMAND_RANGE(textLabelsCommand, showToolBarCommand, &CToolBarMDIChildWnd::ChangeToolBar)
END_MESSAGE_MAP()

static constexpr int pictureWidth = 34;

BOOL CToolBarMDIChildWnd::CreateTools(const std::vector<Tool>& tools, const ToolPictures& large,
                                      const ToolPictures& small) {
  constexpr DWORD style = WS_CHILD | WS_VISIBLE | CBRS_ALIGN_TOP | CBRS_TOOLTIPS;
  if (!m_wndToolBar.CreateEx(this, TBSTYLE_FLAT, style, CRect(0, 0, 0, 0), toolBarBand))
    return FALSE;
  m_wndToolBar.GetToolBarCtrl().SetExtendedStyle(TBSTYLE_EX_DRAWDDARROWS |
                                                 TBSTYLE_EX_HIDECLIPPEDBUTTONS);
  m_largePictures = large;
  m_smallPictures = small;
  std::vector<UINT> commands;
  for (const Tool& tool : tools) commands.push_back(tool.command);
  m_wndToolBar.SetButtons(commands.data(), static_cast<int>(commands.size()));
  for (int i = 0; i < static_cast<int>(tools.size()); ++i) {
    const Tool& tool = tools[static_cast<std::size_t>(i)];
    m_wndToolBar.SetButtonText(i, CString(MAKEINTRESOURCE(static_cast<int>(tool.labelId))));
    if (tool.hasMenu) m_wndToolBar.SetButtonStyle(i, TBSTYLE_BUTTON | TBSTYLE_DROPDOWN);
  }
  LoadToolPictures();
  SizeTools();
  m_wndReBar.AddBar(&m_wndToolBar, nullptr, nullptr, RBBS_GRIPPERALWAYS | RBBS_FIXEDBMP);
  ShowToolBar();
  return TRUE;
}

void CToolBarMDIChildWnd::LoadToolPictures() {
  const ToolPictures& pictures = m_bSmallToolBar ? m_smallPictures : m_largePictures;
  const auto replace = [&](UINT id, CImageList* (CToolBarCtrl::*set)(CImageList*)) {
    CImageList images;
    images.Create(id, pictureWidth, 1, RGB(255, 0, 255));
    CImageList* const before = (m_wndToolBar.GetToolBarCtrl().*set)(&images);
    images.Detach();
    if (before) before->DeleteImageList();
  };
  replace(pictures.normal, &CToolBarCtrl::SetImageList);
  replace(pictures.hot, &CToolBarCtrl::SetHotImageList);
  replace(pictures.disabled, &CToolBarCtrl::SetDisabledImageList);
}

// The labels take the room that large pictures leave free at their lower edge.
void CToolBarMDIChildWnd::SizeTools() {
  CToolBarCtrl& buttons = m_wndToolBar.GetToolBarCtrl();
  const CRect& picture = m_bSmallToolBar ? m_rcSmallButton : m_rcLargeButton;
  buttons.SetMaxTextRows(m_bTextLabels ? 1 : 0);
  buttons.SetButtonSize({0, 0});
  const CSize image(picture.Width(),
                    picture.Height() - (m_bTextLabels && !m_bSmallToolBar ? 2 : 0));
  buttons.SetBitmapSize(image);
  const DWORD usual = buttons.GetButtonSize();
  const CSize button =
      m_bTextLabels ? CSize(LOWORD(usual), HIWORD(usual)) : CSize(image.cx + 7, image.cy + 6);
  m_wndToolBar.SetSizes(button, image);

  CReBarCtrl& bands = m_wndReBar.GetReBarCtrl();
  const int index = bands.IDToIndex(toolBarBand);
  if (index < 0) return;
  REBARBANDINFO band{};
  band.cbSize = sizeof band;
  band.fMask = RBBIM_CHILDSIZE;
  band.cxMinChild = static_cast<UINT>(button.cx);
  band.cyMinChild = static_cast<UINT>(button.cy);
  bands.SetBandInfo(static_cast<UINT>(index), &band);
  RecalcLayout();
}

void CToolBarMDIChildWnd::ShowTool(UINT command, BOOL show) {
  if (m_wndToolBar.m_hWnd)
    m_wndToolBar.GetToolBarCtrl().HideButton(static_cast<int>(command), !show);
}

void CToolBarMDIChildWnd::OnContextMenu(CWnd* window, CPoint point) {
  if (!window || (window != &m_wndReBar && !m_wndReBar.IsChild(window))) {
    Default();
    return;
  }
  CMenu menu;
  menu.CreatePopupMenu();
  const auto add = [&menu](ToolBarCommand command, UINT textId, BOOL checked) {
    menu.AppendMenu(MF_STRING | (checked ? MF_CHECKED : MF_UNCHECKED), command,
                    CString(MAKEINTRESOURCE(static_cast<int>(textId))));
  };
  if (m_bShowToolBar) {
    add(textLabelsCommand, IDS_TEXT_LABELS, m_bTextLabels);
    menu.AppendMenu(MF_SEPARATOR);
    add(smallToolBarCommand, IDS_SMALL_TOOLBAR, m_bSmallToolBar);
    add(largeToolBarCommand, IDS_LARGE_TOOLBAR, !m_bSmallToolBar);
    menu.AppendMenu(MF_SEPARATOR);
  }
  add(showToolBarCommand, IDS_VIEW_TOOLBAR, m_bShowToolBar);
  ChangeToolBar(static_cast<UINT>(
      menu.TrackPopupMenu(TPM_RIGHTBUTTON | TPM_RETURNCMD | TPM_NONOTIFY, point.x, point.y, this)));
}

void CToolBarMDIChildWnd::ChangeToolBar(UINT command) {
  switch (command) {
    case textLabelsCommand:
      m_bTextLabels = !m_bTextLabels;
      break;
    case smallToolBarCommand:
      m_bSmallToolBar = TRUE;
      break;
    case largeToolBarCommand:
      m_bSmallToolBar = FALSE;
      break;
    case showToolBarCommand:
      OnViewMDIClientToolBar();
      return;
    default:
      return;
  }
  LoadToolPictures();
  SizeTools();
}
