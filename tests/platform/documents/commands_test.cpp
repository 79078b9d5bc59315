// The way of a command: view, document, child frame, frame, program. The first who knows it takes
// it.
#include "tests/platform/documents/desk.h"

using namespace platform;

TEST(Commands, GoFromTheViewToTheProgram) {
  Desk desk;
  DeskFrame& frame = desk.open();
  desk.letters->OpenDocumentFile(nullptr);
  desk.idle();
  heard().clear();
  // Sign is known to the view, send to the document, stamp to the frame and weigh to the program.
  // Burn is known to frame and program alike, so its "frame" shows who is asked first.
  for (const UINT command : {signCommand, sendCommand, stampCommand, weighCommand, burnCommand})
    frame.SendMessage(WM_COMMAND, command);
  EXPECT_EQ(heard(), (std::vector<std::string>{"view", "document", "frame", "program", "frame"}))
      << "the frame comes before the program";

  heard().clear();
  test::pressKey('G', test::control);  // the letters' own key
  desk.idle();
  EXPECT_EQ(heard(), std::vector<std::string>{"view"});

  // A sketch knows nothing of letters.
  desk.sketches->OpenDocumentFile(nullptr);
  desk.idle();
  heard().clear();
  frame.SendMessage(WM_COMMAND, signCommand);
  test::pressKey('G', test::control);
  desk.idle();
  // The letter is still open behind the sketch, yet it must not hear the command: the way starts
  // at the active view.
  EXPECT_TRUE(heard().empty());
}

TEST(Commands, MenusAndBarsShowWhatCanBeDone) {
  Desk desk;
  DeskFrame& frame = desk.open();
  const int sign = frame.tools.CommandToIndex(signCommand);
  // With no document open nobody handles the command, so its button is disabled.
  EXPECT_TRUE(frame.tools.GetButtonStyle(sign) & TBBS_DISABLED);
  desk.letters->OpenDocumentFile(nullptr);
  desk.idle();
  EXPECT_FALSE(frame.tools.GetButtonStyle(sign) & TBBS_DISABLED);

  const HMENU popup = GetSubMenu(GetMenu(frame), 1);
  // Does what opening the menu would do, namely bring its items up to date. Position 1 is the
  // letters' own menu, between File and Window.
  frame.SendMessage(WM_INITMENUPOPUP, popup.number(), 1);
  EXPECT_FALSE(GetMenuState(popup, signCommand, MF_BYCOMMAND) & MF_GRAYED);
  // No message map of the desk has this command.
  EXPECT_TRUE(GetMenuState(popup, eatCommand, MF_BYCOMMAND) & MF_GRAYED) << "nobody eats letters";

  EXPECT_STREQ(titleOf(&frame.status), "For help, press F1");
  frame.SendMessage(WM_MENUSELECT, MAKEWPARAM(static_cast<int>(signCommand), 0),
                    static_cast<LPARAM>(popup.number()));
  EXPECT_STREQ(titleOf(&frame.status), "Signs the letter with your name");
  // Flags of 0xFFFF with no menu mean that the menu was closed, and the usual text returns.
  frame.SendMessage(WM_MENUSELECT, MAKEWPARAM(0, 0xFFFF), 0);
  EXPECT_STREQ(titleOf(&frame.status), "For help, press F1");

  heard().clear();
  CRect button;
  frame.tools.GetItemRect(sign, button);
  frame.tools.ClientToScreen(button);
  test::click(button.CenterPoint());
  desk.idle();
  EXPECT_EQ(heard(), std::vector<std::string>{"view"}) << "a button is a command";

  // The mouse still rests on the button, and a bar with CBRS_FLYBY explains its buttons in the
  // status bar.
  EXPECT_STREQ(titleOf(&frame.status), "Signs the letter with your name");
  test::moveMouse({button.CenterPoint().x, button.bottom + 200});
  // The text doesn't go at once when the mouse leaves, so this waits for it.
  EXPECT_TRUE(test::pumpUntil([&] { return titleOf(&frame.status) == "For help, press F1"; }))
      << titleOf(&frame.status);
}
