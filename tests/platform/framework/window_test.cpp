// How messages reach objects: maps, virtual handlers, reflection, subclassing.
#include "platform/windows/framework/framework.h"
#include "tests/platform/windows/test_window.h"

using namespace platform::test;

namespace {

// Checks the ways a message can take to an object: a map entry, an overridden handler, reflection
// from parent to control, and subclassing of a window that already exists. CPane is the common
// subject and writes what reaches it into a log, which the tests compare after sending messages or
// moving the mouse. Later tests cover placement, objects that delete themselves with their window,
// and drag and drop, where a source's data passes through a modal loop to a registered target.
UINT exitNow = 0;  // registered later than the map is made

class CPane : public CWnd {
 public:
  std::vector<std::string> log;
  int refresh = 0;
  UINT lastId = 0;

  BOOL CreatePane(CWnd* parent = nullptr) {
    return CreateEx(0, nullptr, "Pane", WS_POPUP | WS_VISIBLE, CRect(100, 100, 400, 300), parent,
                    0);
  }

 protected:
  int OnCreate(LPCREATESTRUCT create) override {
    log.push_back(std::string("create ") + create->lpszName);
    return CWnd::OnCreate(create);
  }
  void OnSize(UINT, int width, int height) override {
    log.push_back("size " + std::to_string(width) + "x" + std::to_string(height));
  }
  afx_msg void OnRefresh() { ++refresh; }
  afx_msg void OnAny(UINT id) { lastId = id; }
  afx_msg LRESULT OnExitNow(WPARAM level, LPARAM) { return static_cast<LRESULT>(level) + 1; }
  // The text is stored in capitals: the default gets another record than the one that came.
  afx_msg LRESULT OnSetText(WPARAM, LPARAM lParam) {
    CString text(reinterpret_cast<LPCSTR>(lParam));
    text.MakeUpper();
    // Default passes on the stored current message and not the handler's parameters, so the change
    // has to be made in that record. The local text must live until Default has returned.
    GetCurrentMessage()->lParam = reinterpret_cast<LPARAM>(static_cast<LPCSTR>(text));
    return Default();
  }
  void OnContextMenu(CWnd* clicked, CPoint) override {
    log.push_back("menu of " + std::to_string(clicked->GetDlgCtrlID()));
  }
  HBRUSH OnCtlColor(CDC* context, CWnd* control, UINT type) override {
    // The base call comes first because it offers the message to the control itself; a CLabel
    // answers there with its own brush, which is then passed on.
    const HBRUSH brush = CWnd::OnCtlColor(context, control, type);
    if (type == CTLCOLOR_STATIC) log.push_back("colour of a static");
    return brush;
  }
  DECLARE_MESSAGE_MAP()
};

BEGIN_MESSAGE_MAP(CPane, CWnd)
ON_WM_CREATE()
ON_WM_SIZE()
ON_WM_CTLCOLOR()
ON_WM_CONTEXTMENU()
ON_COMMAND(500, &CPane::OnRefresh)
ON_COMMAND_RANGE(502, 1000, &CPane::OnAny)
ON_MESSAGE(WM_SETTEXT, &CPane::OnSetText)
ON_REGISTERED_MESSAGE(exitNow, &CPane::OnExitNow)
END_MESSAGE_MAP()

// Overrides by operation, without an entry of its own.
class CMailPane : public CPane {
 protected:
  void OnSize(UINT type, int width, int height) override {
    // Reached through the virtual call from the base's map entry, without one here: 300x200
    // arrives at CPane as 30x20.
    CPane::OnSize(type, width / 10, height / 10);
  }
};

TEST(Window, AnswersThroughItsMapAndVirtualHandlers) {
  // Has to run before the message is sent: the map refers to the variable, so it finds the number
  // given here.
  exitNow = RegisterWindowMessage("OHExitNow");
  CMailPane pane;
  ASSERT_TRUE(pane.CreatePane());
  EXPECT_THAT(pane.log, testing::ElementsAre("create Pane", "size 30x20"));
  EXPECT_EQ(CWnd::FromHandle(pane.m_hWnd), &pane);

  pane.SendMessage(WM_COMMAND, 500);
  pane.SendMessage(WM_COMMAND, 777);
  EXPECT_EQ(pane.refresh, 1);
  EXPECT_EQ(pane.lastId, 777u);
  EXPECT_EQ(pane.SendMessage(exitNow, 3), 4);

  pane.SetWindowText("Inbox");
  CString text;
  pane.GetWindowText(text);
  EXPECT_EQ(text, "INBOX");

  const HWND window = pane.m_hWnd;
  EXPECT_TRUE(pane.DestroyWindow());
  EXPECT_FALSE(IsWindow(window));
  EXPECT_EQ(pane.m_hWnd, nullptr);
}

// A link that colours itself and counts its clicks; the parent hears of every other one.
class CLink : public CButton {
 public:
  int clicks = 0;
  bool before = false;

 protected:
  // Records whether the window exists at this point; it must when the object is attached to a
  // control made earlier.
  void PreSubclassWindow() override { before = IsWindow(m_hWnd); }
  // TRUE ends the notification here and FALSE lets it go on to the parent. Clicks 1 and 3 stop, 2
  // and 4 pass, so four clicks give the pane two refreshes.
  afx_msg BOOL OnClicked() { return ++clicks % 2; }
  DECLARE_MESSAGE_MAP()
};
BEGIN_MESSAGE_MAP(CLink, CButton)
ON_CONTROL_REFLECT_EX(BN_CLICKED, &CLink::OnClicked)
END_MESSAGE_MAP()

class CLabel : public CStatic {
 public:
  // A member, since the system paints with the brush after the handler has returned it.
  CBrush brush{RGB(255, 255, 0)};

 protected:
  afx_msg HBRUSH CtlColor(CDC* context, UINT) {
    context->SetBkColor(RGB(255, 255, 0));
    return brush;
  }
  DECLARE_MESSAGE_MAP()
};
BEGIN_MESSAGE_MAP(CLabel, CStatic)
ON_WM_CTLCOLOR_REFLECT()
END_MESSAGE_MAP()

TEST(Window, GivesControlsBackWhatTheySay) {
  CPane pane;
  ASSERT_TRUE(pane.CreatePane());
  CButton plain;
  ASSERT_TRUE(plain.Create("Refresh", WS_VISIBLE, CRect(10, 10, 100, 30), &pane, 500));
  // Parts the object from its window but leaves the window alive, so that a CLink can take over
  // the same button.
  const HWND button = plain.UnsubclassWindow();
  CLink link;
  ASSERT_TRUE(link.SubclassDlgItem(500, &pane));
  EXPECT_TRUE(link.before);
  for (int i = 0; i < 4; ++i) link.SendMessage(BM_CLICK);
  EXPECT_EQ(link.clicks, 4);
  EXPECT_EQ(pane.refresh, 2);
  link.UnsubclassWindow();
  // A control without an object is lent one of its own kind.
  EXPECT_NE(dynamic_cast<CButton*>(pane.GetDlgItem(500)), nullptr);
  EXPECT_EQ(pane.GetDlgItem(500)->m_hWnd, button);

  CLabel label;
  ASSERT_TRUE(label.Create("3 new messages", WS_VISIBLE, CRect(10, 40, 200, 60), &pane, 501));
  pane.UpdateWindow();
  const QImage picture = screenshot(label);
  // The point lies near the right edge of the 190 pixel label, beyond its text, so it shows the
  // background brush.
  EXPECT_EQ(picture.pixelColor(180, 15), QColor(255, 255, 0));
  EXPECT_THAT(pane.log, testing::Contains("colour of a static"));
}

TEST(Window, HearsWhichOfItsChildrenWasRightClicked) {
  CPane pane;
  ASSERT_TRUE(pane.CreatePane());
  CWnd bar;
  ASSERT_TRUE(bar.Create(nullptr, "", WS_VISIBLE, CRect(0, 0, 200, 40), &pane, 7));
  CButton button;
  ASSERT_TRUE(button.Create("Search", WS_VISIBLE, CRect(10, 10, 100, 30), &bar, 8));
  click(button, MouseButton::right);
  pump();
  // The button and the bar don't handle the click, so it climbs to the pane, which is told of its
  // direct child 7 and not of button 8.
  EXPECT_THAT(pane.log, testing::Contains("menu of 7"));
}

// Pages of a setup follow one another, and the host's panel may come between them.
TEST(Window, IsCentredAtTheSamePlaceWithAPanel) {
  const RECT screen{0, 0, 1024, 768}, besidePanel{0, 35, 1024, 768};
  CPane page;
  ASSERT_TRUE(page.CreatePane());
  std::vector<CRect> places;
  for (const RECT& free : {screen, besidePanel}) {
    platform::setMonitors({{screen, free}});
    // Centring on the desktop window must use the whole screen and not the free area, so 35 pixels
    // taken by a panel change nothing: the middle stays at 1024 / 2 and 768 / 2.
    page.CenterWindow(CWnd::GetDesktopWindow());
    page.GetWindowRect(&places.emplace_back());
  }
  EXPECT_EQ(places[0], places[1]) << places[1].top - places[0].top;
  EXPECT_EQ(places[0].CenterPoint(), CPoint(512, 384));
}

TEST(Window, FreesItselfWhenItSays) {
  static int alive = 0;
  class COwn : public CPane {
   public:
    COwn() { ++alive; }
    ~COwn() override { --alive; }
    // Runs as the last step of a window's end, so the object must come from new and may not be
    // touched afterwards.
    void PostNcDestroy() override { delete this; }
  };
  auto* const own = new COwn;
  ASSERT_TRUE(own->CreatePane());
  CPane child;
  ASSERT_TRUE(child.CreateEx(0, nullptr, "", WS_CHILD, CRect(0, 0, 10, 10), own, 5));
  DestroyWindow(own->m_hWnd);
  EXPECT_EQ(alive, 0);
  // The child's window goes with its parent's, but its object is a local that lives on and must
  // have forgotten the handle.
  EXPECT_EQ(child.m_hWnd, nullptr);
  // One whose window can't be made goes as well.
  auto* const never = new COwn;
  // The failed creation already deletes the object through PostNcDestroy, so the caller must not
  // delete it again.
  EXPECT_FALSE(never->CreateEx(0, "NoSuchClass", "", WS_POPUP, CRect(0, 0, 1, 1), nullptr, 0));
  EXPECT_EQ(alive, 0);
}

class CTarget : public COleDropTarget {
 public:
  std::vector<std::string> log;
  DWORD value = 0;
  DROPEFFECT OnDragEnter(CWnd*, COleDataObject*, DWORD, CPoint) override {
    log.push_back("enter");
    return DROPEFFECT_MOVE;
  }
  DROPEFFECT OnDragOver(CWnd*, COleDataObject*, DWORD keyState, CPoint) override {
    return keyState & MK_CONTROL ? DROPEFFECT_COPY : DROPEFFECT_MOVE;
  }
  void OnDragLeave(CWnd*) override { log.push_back("leave"); }
  BOOL OnDrop(CWnd*, COleDataObject* data, DROPEFFECT, CPoint point) override {
    // The receiver owns this block and frees it below. The source keeps its own, which is why the
    // same data can be dropped a second time at the end of the test.
    const HGLOBAL memory = data->GetGlobalData(format);
    value = *static_cast<DWORD*>(GlobalLock(memory));
    GlobalUnlock(memory);
    GlobalFree(memory);
    log.push_back("drop at " + std::to_string(point.x));
    return TRUE;
  }
  UINT format = 0;
};

TEST(DragAndDrop, CarriesDataToAnotherWindow) {
  const UINT format = RegisterClipboardFormat("DRAGFORMAT_MAIL_FOLDER");
  CPane source, target;
  ASSERT_TRUE(source.CreatePane());
  ASSERT_TRUE(target.CreateEx(0, nullptr, "", WS_POPUP | WS_VISIBLE, CRect(450, 100, 650, 300),
                              nullptr, 0));
  CTarget drop;
  drop.format = format;
  ASSERT_TRUE(drop.Register(&target));
  COleDataSource data;
  const HGLOBAL memory = GlobalAlloc(GHND, sizeof(DWORD));
  *static_cast<DWORD*>(GlobalLock(memory)) = 4711;
  GlobalUnlock(memory);
  // The data source takes over the block, so it isn't freed here.
  data.CacheGlobalData(format, memory);

  EXPECT_EQ(data.DoDragDrop(), DROPEFFECT_NONE);  // no button is down
  moveMouse({200, 200});
  pressMouse();
  pump();
  // The person is done before the program comes to it, and the pointer has gone on.
  moveMouse({300, 200});
  moveMouse({500, 150});
  moveMouse({510, 150});
  releaseMouse();
  moveMouse({300, 200});
  // Works off the mouse input already waiting. The drop must land where the button was released,
  // at 510 and thus 510 - 450 = 60 within the target, and not where the pointer went later.
  const DROPEFFECT effect = data.DoDragDrop();
  EXPECT_EQ(effect, DROPEFFECT_MOVE);
  EXPECT_THAT(drop.log, testing::ElementsAre("enter", "drop at 60"));
  EXPECT_EQ(drop.value, 4711u);
  // Drops without the mouse. With the control key in the state, OnDragOver chooses a copy instead
  // of a move.
  EXPECT_EQ(platform::dropData(target, data, {5, 5}, MK_LBUTTON | MK_CONTROL), DROPEFFECT_COPY);
}

}  // namespace
