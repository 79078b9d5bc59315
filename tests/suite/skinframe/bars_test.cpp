// Tool bars, status bars and the side bar in their frames.
#include "tests/suite/skinframe/shell.h"
#include "tests/suite/skinframe/shown_tip.h"

using namespace platform;

namespace {

class Pages : public CBaseView {
  DECLARE_DYNCREATE(Pages)
};
IMPLEMENT_DYNCREATE(Pages, CBaseView)

// A frame whose parts a test looks at, with a tool bar in a band of its own.
class OpenFrame : public CBaseMDIChildWnd {
  DECLARE_DYNCREATE(OpenFrame)
 public:
  using CBaseMDIChildWnd::m_bPositionRestored;
  using CBaseMDIChildWnd::m_bShowToolBar;
  using CBaseMDIChildWnd::m_bSmallToolBar;
  using CBaseMDIChildWnd::m_bTextLabels;
  using CBaseMDIChildWnd::m_pStatusBar;
  using CBaseMDIChildWnd::m_wndReBar;

  BOOL CreateToolBar(LPCREATESTRUCT) override {
    EXPECT_TRUE(m_wndToolBar.CreateEx(this));
    EXPECT_TRUE(m_wndToolBar.LoadToolBar(IDR_SHELL));
    EXPECT_TRUE(m_wndReBar.AddBar(&m_wndToolBar));
    REBARBANDINFO band{};
    band.cbSize = sizeof band;
    band.fMask = RBBIM_ID;
    band.wID = toolBarBand;
    return m_wndReBar.GetReBarCtrl().SetBandInfo(0, &band);
  }
};
IMPLEMENT_DYNCREATE(OpenFrame, CBaseMDIChildWnd)

class Sheet : public CBaseDocument {
  DECLARE_DYNCREATE(Sheet)
};
IMPLEMENT_DYNCREATE(Sheet, CBaseDocument)

OpenFrame& openSheet(Shell& shell) {
  constexpr UINT sheets = IDR_PEOPLE + 100;
  if (!CBaseMultiDocTemplate::GetDocTemplate(sheets))
    shell.AddDocTemplate(new CBaseMultiDocTemplate(sheets, RUNTIME_CLASS(Sheet),
                                                   RUNTIME_CLASS(OpenFrame), RUNTIME_CLASS(Pages)));
  return dynamic_cast<OpenFrame&>(frameOf(shell.OpenDocument(sheets)));
}

CRect placeOf(const CWnd& window) {
  CRect place;
  window.GetWindowRect(place);
  return place;
}

}  // namespace

TEST(StatusBar, PanesShowIconsBeforeTheirTexts) {
  Shell shell;
  shell.Open();
  OpenFrame& sheet = openSheet(shell);
  CCustomStatusBar& bar = *sheet.m_pStatusBar;
  const HICON icon = shell.LoadIcon(IDI_SHELL);
  for (const int pane : {-1, 10}) {
    bar.SetPaneIcon(pane, icon);
    EXPECT_FALSE(bar.GetPaneIcon(pane));
  }
  const QImage before = test::screenshot(bar);
  bar.SetPaneIcon(0, icon);
  bar.Invalidate();
  shell.Idle();
  const QImage after = test::screenshot(bar);
  savePicture(bar, "status");
  CRect pane;
  bar.GetItemRect(0, pane);
  // The text has moved by the width of the icon.
  const QRect text(pane.left + 2, pane.top, 40, pane.Height());
  EXPECT_EQ(after.copy(text.translated(18, 0)), before.copy(text));
}

TEST(ToolBar, IsShownOrHiddenFromTheMenu) {
  Shell shell;
  ShellFrame& frame = shell.Open();
  OpenFrame& sheet = openSheet(shell);
  const int height = placeOf(sheet.m_wndReBar).Height();
  frame.SendMessage(WM_COMMAND, CBaseMDIChildWnd::viewToolBarCommand);
  shell.Idle();
  EXPECT_FALSE(sheet.m_bShowToolBar);
  EXPECT_LT(placeOf(sheet.m_wndReBar).Height(), height);
  frame.SendMessage(WM_COMMAND, CBaseMDIChildWnd::viewToolBarCommand);
  shell.Idle();
  EXPECT_EQ(placeOf(sheet.m_wndReBar).Height(), height);
}

TEST(ToolBar, NamesItsButtonsWhileTheProfileWantsIt) {
  Shell shell;
  shell.Open();
  CBaseMDIChildWnd& notes = frameOf(shell.OpenDocument(IDR_NOTES));
  const CWnd* const bar = notes.GetDescendantWindow(AFX_IDW_TOOLBAR);
  ASSERT_TRUE(bar);
  const CRect place = placeOf(*bar);
  test::moveMouse(place.CenterPoint());
  test::moveMouse(CPoint(place.left + 20, place.top + 15));
  EXPECT_TRUE(shell.IdleUntil([&] { return shownTip() == "Sign"; })) << shownTip();
  savePicture(FindWindow(TOOLTIPS_CLASS, nullptr), "tip-of-button");
  CBaseMDIChildWnd::m_bShowTooltips = FALSE;
  test::moveMouse(CPoint(place.left + 60, place.top + 15));
  const DWORD start = GetTickCount();
  EXPECT_TRUE(shell.IdleUntil([&] { return GetTickCount() - start > 1000; }));
  EXPECT_EQ(shownTip(), "");
}

TEST(ToolBar, TakesItsFirstLookFromTheScreenAndThenFromTheProfile) {
  struct Case {
    int width;
    BOOL small, labels;
  };
  for (const Case& each : {Case{640, TRUE, FALSE}, {800, TRUE, TRUE}, {1024, FALSE, TRUE}}) {
    test::setScreen(each.width, each.width * 3 / 4);
    const OpenFrame frame;
    EXPECT_EQ(frame.m_bSmallToolBar, each.small) << each.width;
    EXPECT_EQ(frame.m_bTextLabels, each.labels) << each.width;
  }
  Shell shell;
  shell.Open();
  OpenFrame& sheet = openSheet(shell);
  EXPECT_FALSE(sheet.m_bPositionRestored);
  sheet.m_bSmallToolBar = TRUE;
  sheet.m_bTextLabels = FALSE;
  sheet.SendMessage(WM_CLOSE);
  OpenFrame& next = openSheet(shell);
  EXPECT_TRUE(next.m_bSmallToolBar);
  EXPECT_FALSE(next.m_bTextLabels);
  EXPECT_TRUE(next.m_bPositionRestored);
}

TEST(SideBar, FindsItsViewsByClass) {
  Shell shell;
  ShellFrame& frame = shell.Open();
  CTabbedControlBar& bar = frame.sideBar;
  EXPECT_FALSE(bar.GetView(RUNTIME_CLASS(Pages)));
  EXPECT_FALSE(bar.SetActiveView(RUNTIME_CLASS(Pages)));
  CWnd* const places = bar.GetActiveView();
  CCustom3DTabWnd& tabs = *bar.GetTabControl();
  CWnd* const first = tabs.AddTab(RUNTIME_CLASS(Pages), "First");
  CWnd* const second = tabs.AddTab(RUNTIME_CLASS(Pages), "Second");
  EXPECT_EQ(bar.GetView(RUNTIME_CLASS(Pages)), second) << "the last of two, not " << first;
  EXPECT_TRUE(bar.SetActiveView(RUNTIME_CLASS(Pages)));
  EXPECT_EQ(bar.GetActiveView(), second);
  EXPECT_TRUE(second->IsWindowVisible());
  EXPECT_FALSE(places->IsWindowVisible());
  tabs.SetShowTabLabels(FALSE);
  shell.Idle();
  savePicture(frame, "side-bar");
}
