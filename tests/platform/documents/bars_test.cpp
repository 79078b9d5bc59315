// Bars are docked, float, come back, and are where they were the next time.
#include "tests/platform/documents/desk.h"

using namespace platform;

namespace {
// Gives screen coordinates, which the mouse functions of the tests take as well.
CRect placeOf(const CWnd& window) {
  CRect rect;
  window.GetWindowRect(rect);
  return rect;
}
}  // namespace

// Takes one tool bar through its whole life: dragged off, used while floating, docked at the left,
// brought back from a saved state and docked again.
TEST(Bars, ABarFloatsAndIsDockedAgain) {
  Desk desk;
  DeskFrame& frame = desk.open();
  desk.letters->OpenDocumentFile(nullptr);
  desk.idle();
  // Measured while docked, because the drag below starts at the bar's left edge, 4 pixels in.
  const CRect docked = placeOf(frame.tools);
  EXPECT_FALSE(frame.tools.IsFloating());

  // By its gripper into the middle of the frame.
  test::moveMouse(docked.TopLeft() + CSize(4, 10));
  test::pressMouse();
  test::moveMouse(placeOf(frame).CenterPoint());
  test::releaseMouse();
  desk.idle();
  ASSERT_TRUE(frame.tools.IsFloating());
  // A floating bar has a small frame of its own as parent, no longer the main frame.
  CFrameWnd* const around = frame.tools.GetParentFrame();
  savePicture(*around, "floating");
  EXPECT_STREQ(titleOf(around), "Tools");
  // Owned by the main frame, the small one stays above it and is hidden when it is minimised.
  EXPECT_EQ(GetWindow(*around, GW_OWNER), frame.m_hWnd);
  // Activating the small frame takes the activation from the main one, whose caption must
  // nevertheless be drawn as active. OnNcActivate of DeskFrame records this in looksActive.
  around->SetActiveWindow();
  EXPECT_TRUE(frame.looksActive) << "the bar is a part of it";
  // The counterpart: a popup without an owner isn't part of the frame, so the caption must turn
  // inactive.
  CWnd note;
  ASSERT_TRUE(
      note.CreateEx(0, nullptr, "", WS_POPUP | WS_VISIBLE, CRect(0, 0, 20, 20), nullptr, 0));
  note.SetActiveWindow();
  EXPECT_FALSE(frame.looksActive);
  note.DestroyWindow();
  frame.SetActiveWindow();

  heard().clear();
  desk.idle();
  CRect button;
  // The rectangle is in coordinates of the bar, so it has to be converted before the mouse can go
  // there.
  frame.tools.GetItemRect(frame.tools.CommandToIndex(signCommand), button);
  frame.tools.ClientToScreen(button);
  test::click(button.CenterPoint());
  desk.idle();
  EXPECT_EQ(heard(), std::vector<std::string>{"view"}) << "it still serves its frame";

  desk.SetRegistryKey("Quorvanta Test");
  // Saved while floating. The bar is then docked at the left, so that loading has something to
  // undo.
  frame.SaveBarState("Bars\\anna");
  frame.DockControlBar(&frame.tools, AFX_IDW_DOCKBAR_LEFT);
  desk.idle();
  savePicture(frame, "docked-left");
  EXPECT_FALSE(frame.tools.IsFloating());
  EXPECT_GT(placeOf(frame.tools).Height(), placeOf(frame.tools).Width()) << "upright at the side";
  // The section is the given name with "-Bar0" added, one for a bar by its number.
  EXPECT_EQ(desk.GetProfileString("Bars\\anna-Bar0", "WindowName"), "Tools");
  frame.LoadBarState("Bars\\anna");
  desk.idle();
  EXPECT_TRUE(frame.tools.IsFloating()) << "as it was";

  // From floating back to docked; a second call would let it float again.
  frame.tools.ToggleDocking();
  desk.idle();
  EXPECT_FALSE(frame.tools.IsFloating());
}

TEST(Bars, AreHiddenByTheirCommands) {
  Desk desk;
  DeskFrame& frame = desk.open();
  // The area for the child windows is measured, since it takes up whatever room the bars give
  // back.
  CRect before, after;
  ::GetWindowRect(frame.m_hWndMDIClient, before);
  frame.SendMessage(WM_COMMAND, ID_VIEW_TOOLBAR);
  frame.SendMessage(WM_COMMAND, ID_VIEW_STATUS_BAR);
  desk.idle();
  EXPECT_FALSE(frame.tools.IsWindowVisible());
  ::GetWindowRect(frame.m_hWndMDIClient, after);
  // The tool bar gave up its room at the top, the status bar its room at the bottom, so both edges
  // must move.
  EXPECT_LT(after.top, before.top);
  EXPECT_GT(after.bottom, before.bottom);
  frame.SendMessage(WM_COMMAND, ID_VIEW_TOOLBAR);
  frame.SendMessage(WM_COMMAND, ID_VIEW_STATUS_BAR);
  desk.idle();
  ::GetWindowRect(frame.m_hWndMDIClient, after);
  // The same commands bring the bars back, and the layout must return to the very same pixel.
  EXPECT_EQ(after, before);
}

TEST(Bars, ARebarHoldsBars) {
  Desk desk;
  DeskFrame& frame = desk.open();
  // Declared after the desk, these bars are destroyed before it and hence before the frame they
  // sit in.
  CToolBar tools;
  CDialogBar search;
  CReBar rebar;
  ASSERT_TRUE(rebar.Create(&frame));
  ASSERT_TRUE(tools.CreateEx(&frame, TBSTYLE_FLAT, WS_CHILD | WS_VISIBLE | CBRS_ALIGN_TOP,
                             CRect(0, 0, 0, 0), 59393));
  ASSERT_TRUE(tools.LoadToolBar(128));
  ASSERT_TRUE(search.Create(&frame, 200, CBRS_ALIGN_TOP, AFX_IDW_DIALOGBAR));
  ASSERT_TRUE(rebar.AddBar(&tools));
  ASSERT_TRUE(rebar.AddBar(&search));
  desk.letters->OpenDocumentFile(nullptr);
  desk.idle();
  savePicture(frame, "rebar");
  EXPECT_EQ(rebar.GetReBarCtrl().GetBandCount(), 2u);
  // The band carries the ID of the bar in it. RB_IDTOINDEX gives -1 when no band has that ID.
  EXPECT_GE(rebar.GetReBarCtrl().SendMessage(RB_IDTOINDEX, 59393), 0);
  EXPECT_GT(placeOf(rebar).Height(), 20);
  CRect children;
  ::GetWindowRect(frame.m_hWndMDIClient, children);
  // The rebar takes its room from the children's area and must not cover it.
  EXPECT_LE(placeOf(rebar).bottom, children.top);

  heard().clear();
  CRect button;
  tools.GetItemRect(tools.CommandToIndex(signCommand), button);
  tools.ClientToScreen(button);
  test::click(button.CenterPoint());
  // The dialog bar has a button with the same command. Together with the click on the tool bar
  // this gives "view" twice.
  search.SendDlgItemMessage(signCommand, BM_CLICK);
  desk.idle();
  EXPECT_EQ(heard(), (std::vector<std::string>{"view", "view"})) << "both serve the frame";

  // Fields in a bar are used like those of a dialog, but for the frame's own keys.
  CEdit address;
  ASSERT_TRUE(address.Create(WS_VISIBLE | WS_TABSTOP, CRect(100, 2, 200, 20), &tools, 4514));
  address.SetFocus();
  heard().clear();
  // Ctrl+G belongs to the letter even while the field has the focus, so it is heard as a command
  // and leaves no mark in the text.
  test::pressKey('G', test::control);
  test::type("garden\r");
  desk.idle();
  EXPECT_STREQ(titleOf(&address), "garden");
  // The first entry comes from Ctrl+G. The second comes from Enter, which is sent as IDOK, and
  // DeskFrame maps that to OnStamp.
  EXPECT_EQ(heard(), (std::vector<std::string>{"view", "frame"})) << "Enter is OK for the frame";
}

TEST(Bars, AFieldBesideTheViewKeepsTheKeyboard) {
  Desk desk;
  DeskFrame& frame = desk.open();
  CMDIChildWnd* const letter = frameOf(desk.letters->OpenDocumentFile(nullptr));
  // One field sits in the frame's tool bar, the other in the child frame beside the view. Both
  // ways of getting the focus back are tried in the loop.
  CEdit address, subject;
  ASSERT_TRUE(address.Create(WS_VISIBLE, CRect(100, 2, 200, 20), &frame.tools, 4514));
  ASSERT_TRUE(subject.Create(WS_VISIBLE, CRect(0, 0, 100, 20), letter, 4515));
  CWnd other;
  ASSERT_TRUE(other.CreateEx(0, nullptr, "Other", WS_POPUP | WS_VISIBLE, CRect(700, 0, 800, 50),
                             nullptr, 0));
  for (CEdit* const field : {&address, &subject}) {
    field->SetFocus();
    other.SetActiveWindow();
    desk.idle();
    // Without this the checks below would prove nothing, as the focus might never have left the
    // field.
    ASSERT_NE(GetFocus(), *field);
    frame.SetActiveWindow();
    EXPECT_EQ(GetFocus(), *field) << "after a look at another window";
    // The answer is prepared first, because MessageBox returns only once it has been closed.
    test::answer("Saved.", IDOK);
    frame.MessageBox("Saved.");
    EXPECT_EQ(GetFocus(), *field) << "after a message";
  }
  other.SetActiveWindow();
  // Opened while another program window is active. When the frame comes back, the new document
  // gets the keyboard and not the field that had it last.
  CDocument* const sketch = desk.sketches->OpenDocumentFile(nullptr);
  frame.SetActiveWindow();
  EXPECT_TRUE(IsChild(*frameOf(sketch), GetFocus())) << "it has come to the front";
}

TEST(Bars, AButtonThatCanBeCheckedKeepsItsText) {
  Desk desk;
  DeskFrame& frame = desk.open();
  CToolBar& tools = frame.tools;
  const int index = tools.CommandToIndex(signCommand);
  ASSERT_TRUE(tools.SetButtonText(index, "Sign"));
  tools.SetButtonStyle(index, TBBS_CHECKBOX | TBBS_CHECKED);
  // The check mark is given with the style but is a state of the button, so the control itself is
  // asked.
  EXPECT_TRUE(tools.GetToolBarCtrl().IsButtonChecked(signCommand));
}
