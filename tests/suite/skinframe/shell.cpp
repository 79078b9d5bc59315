/*
 * A small program around the notebook component, for tests that need a whole shell. The
 * constructor prepares a profile, the skin and the component's document kinds; Open then builds
 * the frame with its bars, and OpenDocument adds documents to it. The component is reached by the
 * names of its exported functions. Opening a window or a document ends with Idle, so that tests go
 * on after the program's idle work.
 */
#include "tests/suite/skinframe/shell.h"

#include "tests/support/idle.h"

using namespace platform;

// ---- The frame ---------------------------------------------------------------------------------

IMPLEMENT_DYNCREATE(ShellFrame, CBaseMDIFrameWnd)

BEGIN_MESSAGE_MAP(ShellFrame, CBaseMDIFrameWnd)
ON_WM_CREATE()
ON_WM_CLOSE()
ON_COMMAND_RANGE(IDR_NOTES, IDR_SEARCH, &ShellFrame::OnOpenDocument)
ON_COMMAND(ID_OPTIONS, &ShellFrame::OnOptions)
END_MESSAGE_MAP()

int ShellFrame::OnCreate(LPCREATESTRUCT description) {
  if (CBaseMDIFrameWnd::OnCreate(description) == -1) return -1;
  SetWorkbookMode(TRUE);
  EnableDocking(CBRS_ALIGN_ANY);
  EXPECT_TRUE(menuBar.Create(this, WS_CHILD | WS_VISIBLE | CBRS_TOP, 0xE8FF));
  EXPECT_TRUE(reBar.Create(this));
  EXPECT_TRUE(menuBar.SetDynamicMenuInfo(IDR_SHELL, *GetMainMenu()));
  EXPECT_TRUE(toolBar.CreateEx(this, TBSTYLE_FLAT, WS_CHILD | WS_VISIBLE | CBRS_ALIGN_TOP,
                               CRect(0, 0, 0, 0), 59393));
  EXPECT_TRUE(toolBar.LoadToolBar(IDR_SHELL));
  reBar.AddBar(&toolBar, nullptr, nullptr, RBBS_GRIPPERALWAYS | RBBS_FIXEDBMP);
  EXPECT_TRUE(sideBar.Create(this, "Outrider", CSize(170, 300), 0xE810));
  sideBar.EnableDocking(CBRS_ALIGN_LEFT | CBRS_ALIGN_RIGHT);
  // Docking needs both permissions given above, the frame's and the bar's own.
  DockControlBar(&sideBar, AFX_IDW_DOCKBAR_LEFT);
  return 0;
}

void ShellFrame::OnClose() {
  // Counted before the decision, so a refused attempt counts too.
  ++closed;
  if (!refusesClose) CBaseMDIFrameWnd::OnClose();
}

void ShellFrame::OnOpenDocument(UINT kind) {
  CBaseMultiDocTemplate::GetDocTemplate(kind)->OpenDocumentFile(nullptr);
}

// ---- The program -------------------------------------------------------------------------------

Shell::Shell() : CWinApp("Shell") {
  CProfile profile;
  profile.SetName("ada@quorvanta.test");
  EXPECT_EQ(profile.Save(), 0);
  EXPECT_EQ(profile.SetDefault(), 0);
  AfxWinInit(GetModuleHandle(nullptr), nullptr, const_cast<LPSTR>(""), SW_SHOWNORMAL);
  InitGuiDLL();
  EXPECT_TRUE(InitGuiData("", 1, FALSE));
  m_component = LoadLibrary("notebook.dll");
  EXPECT_TRUE(m_component);
  Entry<void (*)()>("LoadDocTemplate")();
}

Shell::~Shell() {
  // The window goes while the framework is still up.
  if (m_pMainWnd) m_pMainWnd->DestroyWindow();
  AfxWinTerm();
}

ShellFrame& Shell::Open(CSize size) {
  auto* const frame = new ShellFrame;
  m_pMainWnd = frame;
  EXPECT_TRUE(frame->LoadFrame(IDR_SHELL));
  // The component overwrites this with the tab it wants to see first.
  int tab = -1;
  Entry<void (*)(CTabbedControlBar*, int*, BOOL)>("AddNavigationView")(&frame->sideBar, &tab, TRUE);
  frame->sideBar.GetTabControl()->ActivateTab(tab);
  frame->SetWindowPos(nullptr, 10, 10, size.cx, size.cy, SWP_NOZORDER);
  frame->ActivateFrame(SW_SHOWNORMAL);
  Idle();
  return *frame;
}

CBaseDocument* Shell::OpenDocument(UINT kind) {
  // Null if no document was opened or it is of another class.
  auto* const document = dynamic_cast<CBaseDocument*>(
      CBaseMultiDocTemplate::GetDocTemplate(kind)->OpenDocumentFile(nullptr));
  Idle();
  return document;
}

void Shell::Idle() { idle(*this); }

bool Shell::IdleUntil(const std::function<bool()>& condition) {
  // The condition is tested after each round of idle work, so at least once; with 10 ms between
  // tries it gives up after ten seconds or more.
  for (int tries = 0; tries < 1000; ++tries) {
    Idle();
    if (condition()) return true;
    Sleep(10);
  }
  return false;
}
