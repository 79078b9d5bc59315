// The program's menu: popups of the active document's kind come and go, and all of it works with
// mouse and keys.
#include "platform/shell/help.h"
#include "tests/suite/skinframe/shell.h"

using namespace platform;
using testing::ElementsAre;

namespace {

// The button's rectangle is relative to the bar, the result is a point on the screen. The index
// counts all buttons, also those that a maximised document adds.
CPoint middleOf(const CDynamicMDIMenuBar& bar, int button) {
  CRect place = bar.GetBtn(button)->m_rect;
  bar.ClientToScreen(place);
  return place.CenterPoint();
}

// Leaves out buttons that aren't menus, so that the result can be compared with the texts of the
// frame's menu.
std::vector<std::string> buttonsOf(const CDynamicMDIMenuBar& bar) {
  std::vector<std::string> texts;
  for (int i = 0; i < bar.GetBtnCount(); ++i)
    if (bar.GetBtn(i)->GetType() == SECStdBtn::menu) texts.emplace_back(bar.GetBtn(i)->m_text);
  return texts;
}

}  // namespace

TEST(Menus, TheActiveDocumentBringsItsPopups) {
  Shell shell;
  ShellFrame& frame = shell.Open();
  const std::vector<std::string> own = textsOf(*frame.GetMainMenu());
  ASSERT_THAT(own, ElementsAre("&File", "&Edit", "&View", "&Tools", "&Window", "&Help"));
  // A document of notes puts two popups, Note and Mark, between View and Tools. The menu and the
  // bar's buttons must both follow.
  CBaseMDIChildWnd& notes = frameOf(shell.OpenDocument(IDR_NOTES));
  const std::vector<std::string> merged = {"&File", "&Edit",  "&View",   "&Note",
                                           "&Mark", "&Tools", "&Window", "&Help"};
  EXPECT_EQ(textsOf(*frame.GetMainMenu()), merged);
  EXPECT_EQ(buttonsOf(frame.menuBar), merged);
  // The item that shows the tool bar names the window.
  EXPECT_THAT(textsOf(GetSubMenu(*frame.GetMainMenu(), 2)), testing::Contains("Notes Tool&bar"));

  // This kind of document has no popups of its own, so activating it brings back the six of the
  // frame.
  CBaseMDIChildWnd& people = frameOf(shell.OpenDocument(IDR_PEOPLE));
  EXPECT_EQ(textsOf(*frame.GetMainMenu()), own);
  EXPECT_EQ(buttonsOf(frame.menuBar), own);
  // The popups were taken out of the menu in between; they must not have been destroyed with that.
  notes.MDIActivate();
  EXPECT_EQ(textsOf(*frame.GetMainMenu()), merged) << "its popups are alive";
  notes.SendMessage(WM_CLOSE);
  shell.Idle();
  EXPECT_EQ(textsOf(*frame.GetMainMenu()), own);
  people.SendMessage(WM_CLOSE);
}

TEST(Menus, OpenByMouseAndKeys) {
  Shell shell;
  ShellFrame& frame = shell.Open();
  shell.OpenDocument(IDR_NOTES);
  // Drops what opening the document recorded. Each call hands over the events and empties the
  // record, so every check below sees its own step alone.
  shell.TakeEvents();
  // The choice is arranged before the click, because an open menu runs its own message loop until
  // it closes. Button 3 is Note, counted from 0 in the merged menu.
  test::chooseFromMenu("Sign");
  test::click(middleOf(frame.menuBar, 3));
  shell.Idle();
  EXPECT_EQ(shell.TakeEvents(), "signed; ");

  // Alt and the letter, then the item's letter.
  test::pressKey('N', test::alt);
  test::pressKey('S');
  shell.Idle();
  EXPECT_EQ(shell.TakeEvents(), "signed; ");
  const auto press = [&shell](std::initializer_list<int> keys) {
    for (const int key : keys) test::pressKey(key);
    shell.Idle();
  };
  // F10 leads into the bar, arrows to the popups, and the first item waits in an open one.
  press({VK_F10, VK_RIGHT, VK_RIGHT, VK_RIGHT, VK_RETURN, VK_RETURN});
  EXPECT_EQ(shell.TakeEvents(), "signed; ");
  // Alt and the letters one after the other.
  press({VK_MENU, 'N', 'S'});
  EXPECT_EQ(shell.TakeEvents(), "signed; ");
  // The second Alt leaves the bar again, so S arrives as a plain key and chooses nothing.
  press({VK_MENU, VK_RIGHT, VK_MENU, 'S'});
  EXPECT_EQ(shell.TakeEvents(), "") << "the bar was left";
}

TEST(Menus, AMaximisedDocumentHasItsButtonsInTheMenuBar) {
  Shell shell;
  ShellFrame& frame = shell.Open();
  shell.OpenDocument(IDR_PEOPLE);
  CBaseMDIChildWnd& notes = frameOf(shell.OpenDocument(IDR_NOTES));
  // The handle is kept because the last step closes the document, after which its object can't be
  // asked any more.
  const HWND window = notes;
  const int popups = frame.menuBar.GetBtnCount();
  notes.MDIMaximize();
  shell.Idle();
  // The document's icon comes in front and its window buttons at the end. With n buttons before,
  // the icon has index 0, the old ones 1 to n, and the window buttons n + 1.
  ASSERT_EQ(frame.menuBar.GetBtnCount(), popups + 2);
  test::click(middleOf(frame.menuBar, popups + 1));  // the one in the middle
  shell.Idle();
  EXPECT_FALSE(notes.IsZoomed());
  EXPECT_EQ(frame.menuBar.GetBtnCount(), popups);

  notes.MDIMaximize();
  shell.Idle();
  test::chooseFromMenu("Restore");
  test::click(middleOf(frame.menuBar, 0));  // its icon
  shell.Idle();
  EXPECT_FALSE(notes.IsZoomed());
  notes.MDIMaximize();
  shell.Idle();
  // A single click on the icon opens its menu, a double click closes the document.
  test::doubleClick(middleOf(frame.menuBar, 0));
  shell.Idle();
  EXPECT_FALSE(IsWindow(window));
}

TEST(Menus, TheProgramsSystemMenu) {
  Shell shell;
  ShellFrame& frame = shell.Open();
  CRect place;
  frame.GetWindowRect(place);
  // Taken from the place of the frame that isn't maximised. It is used only while the frame is
  // there, so each step restores the frame before the next click.
  const CPoint icon(place.left + 12, place.top + 12);
  test::chooseFromMenu("Maximize");
  test::click(icon);
  shell.Idle();
  EXPECT_TRUE(frame.IsZoomed());
  test::pressKey(VK_SPACE, test::alt);
  test::pressKey('R');
  shell.Idle();
  EXPECT_FALSE(frame.IsZoomed());
  test::chooseFromMenu("Minimize");
  // A right click on the caption, away from the icon, must bring the same menu.
  test::click(CPoint(place.CenterPoint().x, icon.y), test::MouseButton::right);
  shell.Idle();
  EXPECT_TRUE(frame.IsIconic());
  frame.ShowWindow(SW_RESTORE);

  // The frame refuses to close, so it is still alive when its count of attempts is read.
  frame.refusesClose = true;
  test::doubleClick(icon);
  shell.Idle();
  EXPECT_EQ(frame.closed, 1);
}

TEST(Menus, KeysGoFromOneDocumentToTheNext) {
  Shell shell;
  ShellFrame& frame = shell.Open();
  CWnd& notes = frameOf(shell.OpenDocument(IDR_NOTES));
  CWnd& people = frameOf(shell.OpenDocument(IDR_PEOPLE));
  struct Case {
    int key;
    const CWnd& active;
  };
  // The people were opened last and are active at the start. With two documents each key moves on
  // to the other one, so the expected windows alternate.
  for (const Case& each : {Case{VK_TAB, notes}, Case{VK_F6, people}, Case{VK_TAB, notes}}) {
    test::pressKey(each.key, test::control);
    shell.Idle();
    EXPECT_EQ(frame.MDIGetActive(), &each.active);
  }
  // After the loop the notes are active, so Ctrl+F4 must close them and leave the people active.
  const HWND window = notes;
  test::pressKey(VK_F4, test::control);
  shell.Idle();
  EXPECT_FALSE(IsWindow(window));
  EXPECT_EQ(frame.MDIGetActive(), &people);
}

TEST(Menus, OtherKeysOfTheProgramsFrame) {
  Shell shell;
  ShellFrame& frame = shell.Open();
  CWnd& notes = frameOf(shell.OpenDocument(IDR_NOTES));
  // The focus may also be on a control inside the window, such as a view in its frame.
  const auto hasFocus = [](const CWnd* window) {
    return GetFocus() == *window || IsChild(*window, GetFocus());
  };
  ASSERT_TRUE(hasFocus(&notes));
  // The order matters: F6 leads from the document to the side bar, and the next one leads back.
  for (const CWnd* const next : {frame.sideBar.GetActiveView(), &notes}) {
    test::pressKey(VK_F6);
    shell.Idle();
    EXPECT_TRUE(hasFocus(next));
  }
  test::pressKey(VK_F1);
  shell.Idle();
  // An assertion, because back() must not be called on an empty list.
  ASSERT_FALSE(helpRequests().empty());
  EXPECT_EQ(helpRequests().back().file, "NOTEBOOK.HLP");
}
