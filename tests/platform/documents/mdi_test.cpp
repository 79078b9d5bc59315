// Frames in a frame: which one is active, what the menus show, how children are arranged.
#include "tests/platform/documents/desk.h"

using namespace platform;

namespace {

// Read by position, since submenus have no command ID. A separator gives an empty text.
std::vector<std::string> menuTexts(HMENU menu) {
  std::vector<std::string> texts;
  for (int i = 0; i < GetMenuItemCount(menu); ++i) {
    char text[80] = {};
    GetMenuString(menu, static_cast<UINT>(i), text, sizeof text, MF_BYPOSITION);
    texts.push_back(text);
  }
  return texts;
}

// The titles of the open windows stand in the last menu of the bar, together with ordinary
// commands.
std::vector<std::string> windowList(const DeskFrame& frame) {
  const HMENU bar = GetMenu(frame);
  std::vector<std::string> texts = menuTexts(GetSubMenu(bar, GetMenuItemCount(bar) - 1));
  // Keeps entries such as "&1 Letter1", with a digit after the ampersand. "&Tile" has a letter
  // there, and a separator is too short, so both are dropped.
  std::erase_if(texts,
                [](const std::string& text) { return text.size() < 2 || !isdigit(text[1]); });
  return texts;
}

CRect placeOf(const CWnd* window) {
  CRect rect;
  window->GetWindowRect(rect);
  return rect;
}

}  // namespace

TEST(Mdi, TheActiveDocumentBringsItsMenuAndTitle) {
  Desk desk;
  DeskFrame& frame = desk.open();
  EXPECT_STREQ(titleOf(&frame), "Desk");
  CDocument* const letter = desk.letters->OpenDocumentFile(nullptr);
  CDocument* const sketch = desk.sketches->OpenDocumentFile(nullptr);
  ASSERT_TRUE(letter && sketch);
  desk.idle();
  savePicture(frame, "two-documents");

  EXPECT_EQ(frame.GetActiveFrame(), frameOf(sketch));
  EXPECT_STREQ(titleOf(&frame), "Sketch1 - Desk");
  // The middle menu comes from the kind of the active document, and changes to "&Letter" below.
  EXPECT_EQ(menuTexts(GetMenu(frame)), (std::vector<std::string>{"&File", "&Sketch", "&Window"}));
  EXPECT_EQ(windowList(frame), (std::vector<std::string>{"&1 Letter1", "&2 Sketch1"}));

  // By its number in the Window menu, as a person would.
  frame.SendMessage(WM_COMMAND, AFX_IDM_FIRST_MDICHILD);
  desk.idle();
  EXPECT_EQ(frame.GetActiveFrame(), frameOf(letter));
  EXPECT_EQ(menuTexts(GetMenu(frame)), (std::vector<std::string>{"&File", "&Letter", "&Window"}));
  EXPECT_TRUE(IsChild(*frameOf(letter), GetFocus()));

  // Just inside the lower right corner of the sketch, a part that the letter in front must not
  // cover if the click is to reach it.
  test::click(CPoint(placeOf(frameOf(sketch)).right - 14, placeOf(frameOf(sketch)).bottom - 14));
  desk.idle();
  EXPECT_EQ(frame.GetActiveFrame(), frameOf(sketch)) << "a click activates";

  frameOf(sketch)->SendMessage(WM_CLOSE);
  frameOf(letter)->SendMessage(WM_CLOSE);
  desk.idle();
  EXPECT_EQ(desk.GetOpenDocumentCount(), 0);
  EXPECT_STREQ(titleOf(&frame), "Desk");
  // With no document left the frame gets its own menu back, which is a shorter one.
  EXPECT_EQ(menuTexts(GetMenu(frame)), (std::vector<std::string>{"&File", "&View"}));
}

TEST(Mdi, AMaximisedChildHasItsButtonsInTheMenuBar) {
  Desk desk;
  DeskFrame& frame = desk.open();
  CMDIChildWnd* const letter = frameOf(desk.letters->OpenDocumentFile(nullptr));
  desk.idle();
  // Kept to see later that the normal place survives being maximised.
  const CRect before = placeOf(letter);
  letter->MDIMaximize();
  desk.idle();
  savePicture(frame, "maximised");
  EXPECT_STREQ(titleOf(&frame), "[Letter1] - Desk");
  CRect area, client;
  letter->GetClientRect(area);
  ::GetClientRect(frame.m_hWndMDIClient, client);
  EXPECT_EQ(area.Size(), client.Size()) << "its frame lies outside";
  // The menu has three entries of its own. Four are added for the maximised child: one in front
  // and three buttons at the end, so that the buttons have positions 4, 5 and 6.
  EXPECT_EQ(GetMenuItemCount(GetMenu(frame)), 3 + 4);

  // Who comes next is maximised as well, and both menus stay whole.
  CMDIChildWnd* const sketch = frameOf(desk.sketches->OpenDocumentFile(nullptr));
  desk.idle();
  EXPECT_TRUE(sketch->IsZoomed());
  EXPECT_FALSE(letter->IsZoomed());
  EXPECT_EQ(GetMenuItemCount(GetMenu(frame)), 3 + 4);
  // The menu shared by all letters must not keep the four extra entries when the sketch's menu
  // takes its place.
  EXPECT_EQ(GetMenuItemCount(desk.letters->m_hMenuShared), 3);

  RECT button{};
  const HMENU bar = GetMenu(frame);
  // Makes sure that position 5 is the button meant before it is clicked.
  ASSERT_EQ(GetMenuItemID(bar, 5), UINT{SC_RESTORE});
  ASSERT_TRUE(GetMenuItemRect(frame, bar, 5, &button));
  EXPECT_GT(button.left, placeOf(&frame).CenterPoint().x) << "at the right edge";
  test::click({(button.left + button.right) / 2, (button.top + button.bottom) / 2});
  desk.idle();
  EXPECT_FALSE(sketch->IsZoomed());
  // Restoring the sketch also leaves the letter at its old place, though it was the one maximised
  // first.
  EXPECT_EQ(placeOf(letter), before);
  EXPECT_EQ(GetMenuItemCount(GetMenu(frame)), 3);

  sketch->MDIMaximize();
  desk.idle();
  // Position 6 is the last of the seven entries, the button that closes.
  ASSERT_TRUE(GetMenuItemRect(frame, GetMenu(frame), 6, &button));
  test::click({(button.left + button.right) / 2, (button.top + button.bottom) / 2});
  desk.idle();
  EXPECT_EQ(desk.GetOpenDocumentCount(), 1) << "the last button closes";
  EXPECT_TRUE(letter->IsZoomed()) << "the next one takes its place";
}

TEST(Mdi, ChildrenAreArranged) {
  Desk desk;
  DeskFrame& frame = desk.open();
  std::vector<CMDIChildWnd*> children;
  for (int i = 0; i < 4; ++i) children.push_back(frameOf(desk.sketches->OpenDocumentFile(nullptr)));
  frame.SendMessage(WM_COMMAND, ID_WINDOW_TILE_HORZ);
  desk.idle();
  CRect all;
  ::GetClientRect(frame.m_hWndMDIClient, all);
  int covered = 0;
  for (const CMDIChildWnd* const child : children)
    covered += placeOf(child).Width() * placeOf(child).Height();
  // The areas of the four windows add up to that of the client area, so no strip is left over.
  EXPECT_EQ(covered, all.Width() * all.Height()) << "four tiles cover everything";
  savePicture(frame, "tiled");

  // Two children become icons, and the two others are tiled in the room above them.
  children[0]->ShowWindow(SW_MINIMIZE);
  children[1]->ShowWindow(SW_MINIMIZE);
  frame.MDITile(MDITILE_VERTICAL);
  desk.idle();
  savePicture(frame, "icons");
  EXPECT_EQ(placeOf(children[2]).top, placeOf(children[3]).top) << "side by side";
  EXPECT_LE(placeOf(children[3]).bottom, placeOf(children[0]).top) << "the icons stay visible";
  // An icon doesn't stay the active child while open windows are left.
  EXPECT_NE(frame.MDIGetActive(), children[0]);

  // A double click on an icon's caption opens it.
  test::doubleClick(CPoint(placeOf(children[0]).left + 60, placeOf(children[0]).CenterPoint().y));
  desk.idle();
  EXPECT_FALSE(children[0]->IsIconic());
  EXPECT_EQ(frame.MDIGetActive(), children[0]);
  children[1]->ShowWindow(SW_RESTORE);
  EXPECT_EQ(frame.MDIGetActive(), children[1]) << "who is opened comes to the front";
  // Chooses a known active child, so that the order after cascading can be checked.
  frame.MDIActivate(children[0]);

  frame.MDICascade();
  desk.idle();
  EXPECT_EQ(::GetTopWindow(frame.m_hWndMDIClient), children[0]->m_hWnd)
      << "the active one in front";
  // A set counts a window once. If Ctrl+F6 just went back and forth between two windows, four
  // presses would give 2 and not 4.
  std::set<CMDIChildWnd*> visited;
  for (int i = 0; i < 4; ++i) {
    test::pressKey(VK_F6, test::control);
    desk.idle();
    visited.insert(frame.MDIGetActive());
  }
  EXPECT_EQ(visited.size(), 4u) << "Ctrl+F6 comes to all of them";
  // Ctrl+F4 closes the active child alone, so three of the four sketches remain.
  test::pressKey(VK_F4, test::control);
  desk.idle();
  EXPECT_EQ(desk.GetOpenDocumentCount(), 3);
}
