/*
 * Builds a frame's tool bar from a table of commands and labels, and lets the person switch
 * labels, picture size and visibility from a context menu. The choices are held in flags; after a
 * change LoadToolPictures swaps the picture lists where needed, and SizeTools fits buttons and
 * band to them. CreateMailToolBar must run first, since it creates the bar and stores the numbers
 * of both picture sets.
 */
#include "suite/postview/widgets/mail_child_wnd.h"

#include "suite/mfcplus/mfcplus.h"
#include "suite/postview/resource.h"
#include "suite/skinframe/shared_strings.h"

IMPLEMENT_DYNAMIC(CMailChildWnd, CBaseMDIChildWnd)

BEGIN_MESSAGE_MAP(CMailChildWnd, CBaseMDIChildWnd)
ON_WM_CONTEXTMENU()
ON_COMMAND(ID_TEXT_LABELS, &CMailChildWnd::OnTextLabels)
ON_COMMAND(ID_SMALL_TOOLBAR, &CMailChildWnd::OnSmallToolBar)
ON_COMMAND(ID_LARGE_TOOLBAR, &CMailChildWnd::OnLargeToolBar)
ON_COMMAND(ID_TOGGLE_TOOLBAR, &CMailChildWnd::OnViewMDIClientToolBar)
ON_UPDATE_COMMAND_UI(ID_TEXT_LABELS, &CMailChildWnd::OnUpdateTextLabels)
ON_UPDATE_COMMAND_UI(ID_SMALL_TOOLBAR, &CMailChildWnd::OnUpdateSmallToolBar)
ON_UPDATE_COMMAND_UI(ID_LARGE_TOOLBAR, &CMailChildWnd::OnUpdateLargeToolBar)
ON_UPDATE_COMMAND_UI(ID_TOGGLE_TOOLBAR, &CMailChildWnd::OnUpdateCommandUIClientToolbar)
END_MESSAGE_MAP()

BOOL CMailChildWnd::CreateMailToolBar(const std::vector<TMailTool>& tools,
                                      const TToolPictures& large, const TToolPictures& small) {
  constexpr DWORD style = WS_CHILD | WS_VISIBLE | CBRS_ALIGN_TOP | CBRS_TOOLTIPS;
  if (!m_wndToolBar.CreateEx(this, TBSTYLE_FLAT, style, CRect(0, 0, 0, 0), toolBarBand))
    return FALSE;
  m_wndToolBar.GetToolBarCtrl().SetExtendedStyle(TBSTYLE_EX_DRAWDDARROWS);
  m_largePictures = large;
  m_smallPictures = small;

  // SetButtons hands out pictures in this order, so the strips must follow the order of the tools.
  // A command of 0 makes a separator and uses no picture.
  std::vector<UINT> commands;
  for (const TMailTool& tool : tools) commands.push_back(tool.m_command);
  m_wndToolBar.SetButtons(commands.data(), static_cast<int>(commands.size()));
  for (std::size_t i = 0; i < tools.size(); ++i) {
    CString label;
    label.LoadString(tools[i].m_label);
    m_wndToolBar.SetButtonText(static_cast<int>(i), label);
  }
  // Pictures and sizes are set before the bar goes into the rebar.
  LoadToolPictures();
  SizeTools();
  m_wndReBar.AddBar(&m_wndToolBar, nullptr, nullptr, RBBS_GRIPPERALWAYS | RBBS_FIXEDBMP);
  ShowToolBar();
  return TRUE;
}

void CMailChildWnd::LoadToolPictures() {
  const TToolPictures& pictures = m_bSmallToolBar ? m_smallPictures : m_largePictures;
  CToolBarCtrl& buttons = m_wndToolBar.GetToolBarCtrl();
  // Cuts the strip into pictures 34 pixels wide with magenta as the transparent colour. Detach
  // keeps the list alive when the local object is destroyed.
  const auto load = [](UINT id) {
    CImageList images;
    images.Create(id, 34, 1, RGB(255, 0, 255));
    return images.Detach();
  };
  // The tool bar doesn't own its picture lists. The new one is therefore detached to outlive this
  // call, and the one it replaces is deleted here, or each switch of size would leave three lists
  // behind. The first time there is none to delete.
  const auto replace = [&](UINT id, CImageList* (CToolBarCtrl::*set)(CImageList*)) {
    CImageList images;
    images.Attach(load(id));
    CImageList* const before = (buttons.*set)(&images);
    images.Detach();
    if (before) before->DeleteImageList();
  };
  replace(pictures.m_normal, &CToolBarCtrl::SetImageList);
  replace(pictures.m_hot, &CToolBarCtrl::SetHotImageList);
  replace(pictures.m_disabled, &CToolBarCtrl::SetDisabledImageList);
}

void CMailChildWnd::SizeTools() {
  CToolBarCtrl& buttons = m_wndToolBar.GetToolBarCtrl();
  const CSize image = (m_bSmallToolBar ? m_rcSmallButton : m_rcLargeButton).Size();
  // No text rows hides the labels without removing them. Rows and picture size are set before
  // GetButtonSize, as its answer depends on them.
  buttons.SetMaxTextRows(m_bTextLabels ? 1 : 0);
  buttons.SetButtonSize({0, 0});
  buttons.SetBitmapSize(image);
  const DWORD usual = buttons.GetButtonSize();
  // SetSizes wants buttons at least 7 wider and 6 higher than the picture: without labels, a
  // picture of 20 by 20 gets a button of 27 by 26.
  const CSize button =
      m_bTextLabels ? CSize(LOWORD(usual), HIWORD(usual)) : CSize(image.cx + 7, image.cy + 6);
  m_wndToolBar.SetSizes(button, image);

  CReBarCtrl& bands = m_wndReBar.GetReBarCtrl();
  const int index = bands.IDToIndex(toolBarBand);
  // When CreateMailToolBar calls this ahead of AddBar, there may be no band to adjust yet.
  if (index < 0) return;
  REBARBANDINFO band{};
  band.cbSize = sizeof band;
  band.fMask = RBBIM_CHILDSIZE;
  band.cxMinChild = static_cast<UINT>(button.cx);
  band.cyMinChild = static_cast<UINT>(button.cy);
  bands.SetBandInfo(static_cast<UINT>(index), &band);
  RecalcLayout();
}

void CMailChildWnd::ShowTool(UINT command, BOOL show) {
  // Does nothing before the tool bar exists. HideButton asks for the opposite of `show`.
  if (m_wndToolBar.m_hWnd)
    m_wndToolBar.GetToolBarCtrl().HideButton(static_cast<int>(command), !show);
}

CMenu* CMailChildWnd::FindMainPopup(UINT textID) const {
  CWnd* const main = AfxGetMainWnd();
  if (!main || main == this) return nullptr;
  const auto* const shell = dynamic_cast<const CBaseMDIFrameWnd*>(main);
  CMenu* const menu = shell ? shell->GetMainMenu() : main->GetMenu();
  if (!menu) return nullptr;
  CString text;
  text.LoadString(textID);
  CEMenu finder;
  // The finder only borrows the menu; without Detach its destructor would destroy the main
  // window's menu.
  finder.Attach(*menu);
  CMenu* const popup = finder.FindSubMenu(text);
  finder.Detach();
  return popup;
}

void CMailChildWnd::SetSmallToolBar(BOOL small) {
  // Choosing the present size again loads nothing.
  if (small == m_bSmallToolBar) return;
  m_bSmallToolBar = small;
  LoadToolPictures();
  SizeTools();
}

void CMailChildWnd::OnTextLabels() {
  m_bTextLabels = !m_bTextLabels;
  SizeTools();
}

void CMailChildWnd::OnContextMenu(CWnd* window, CPoint point) {
  // Only clicks on the rebar or a window in it get this menu.
  if (!window || (window != &m_wndReBar && !m_wndReBar.IsChild(window))) {
    Default();
    return;
  }
  CMenu menu;
  menu.CreatePopupMenu();
  const auto add = [&menu](UINT command, UINT textID) {
    CString text;
    text.LoadString(textID);
    menu.AppendMenu(MF_STRING, command, text);
  };
  // A hidden bar leaves just the command that brings it back.
  if (m_bShowToolBar) {
    add(ID_TEXT_LABELS, IDS_TEXT_LABELS);
    menu.AppendMenu(MF_SEPARATOR);
    add(ID_SMALL_TOOLBAR, IDS_SMALL_TOOLBAR);
    add(ID_LARGE_TOOLBAR, IDS_LARGE_TOOLBAR);
    menu.AppendMenu(MF_SEPARATOR);
  }
  add(ID_TOGGLE_TOOLBAR, IDS_VIEW_TOOLBAR);
  // With this frame as owner, the choice arrives through the message map, and the update handlers
  // set the check marks as the menu opens.
  menu.TrackPopupMenu(TPM_RIGHTBUTTON, point.x, point.y, this);
}
