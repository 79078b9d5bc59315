/*
 * Supplies the run-time classes, message maps and main frame for the tests' writing desk. A
 * command ends in a handler from the header that adds one word to heard(). Burn is mapped by the
 * frame as well as by the program, so that tests can see which is asked first. Creating the frame
 * also creates its tool bar and status bar.
 */
#include "tests/platform/documents/desk.h"

IMPLEMENT_DYNCREATE(Letter, CDocument)
IMPLEMENT_DYNCREATE(LetterView, CEditView)
IMPLEMENT_DYNCREATE(Sketch, CDocument)
IMPLEMENT_DYNCREATE(SketchView, CScrollView)
IMPLEMENT_DYNCREATE(DeskFrame, CMDIFrameWnd)

BEGIN_MESSAGE_MAP(Letter, CDocument)
ON_COMMAND(sendCommand, &Letter::OnSend)
END_MESSAGE_MAP()

BEGIN_MESSAGE_MAP(LetterView, CEditView)
ON_COMMAND(signCommand, &LetterView::OnSign)
END_MESSAGE_MAP()

BEGIN_MESSAGE_MAP(DeskFrame, CMDIFrameWnd)
ON_WM_CREATE()
ON_COMMAND(stampCommand, &DeskFrame::OnStamp)
ON_COMMAND(IDOK, &DeskFrame::OnStamp)
ON_COMMAND(burnCommand, &DeskFrame::OnStamp)
END_MESSAGE_MAP()

BEGIN_MESSAGE_MAP(Desk, CWinApp)
ON_COMMAND(ID_FILE_NEW, &Desk::OnFileNew)
ON_COMMAND(weighCommand, &Desk::OnWeigh)
ON_COMMAND(burnCommand, &Desk::OnWeigh)
END_MESSAGE_MAP()

int DeskFrame::OnCreate(LPCREATESTRUCT description) {
  // Passing on the -1 stops the creation of the window.
  if (CMDIFrameWnd::OnCreate(description) == -1) return -1;
  // The frame must allow docking before DockControlBar, which needs its dock bars.
  EnableDocking(CBRS_ALIGN_ANY);
  EXPECT_TRUE(
      tools.CreateEx(this, TBSTYLE_FLAT,
                     WS_CHILD | WS_VISIBLE | CBRS_TOP | CBRS_GRIPPER | CBRS_TOOLTIPS | CBRS_FLYBY));
  EXPECT_TRUE(tools.LoadToolBar(128));
  tools.SetWindowText("Tools");
  tools.EnableDocking(CBRS_ALIGN_ANY);
  DockControlBar(&tools);
  static constexpr UINT panes[] = {ID_SEPARATOR, ID_INDICATOR_CAPS};
  EXPECT_TRUE(status.Create(this));
  EXPECT_TRUE(status.SetIndicators(panes, 2));
  return 0;
}
