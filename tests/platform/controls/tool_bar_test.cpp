// Tool bars: commands, groups, drop-down arrows, tips.
#include "tests/platform/controls/common.h"

using namespace platform::test;

namespace {

// Works a tool bar with clicks and messages and checks its commands, groups, drop-downs, tips and
// what it does with buttons that lack room. Bar sets up the buttons 11 to 14, where 12 has a
// drop-down arrow and 13 and 14 behind the separator form a group. Buttons are found by command
// through rectOf(), clicked in client coordinates, and the result is read from the last WM_COMMAND
// that reached the parent. That message stays there, so a click without effect shows as the
// earlier command or 0.
struct Bar : Board {
  explicit Bar(DWORD style = TBSTYLE_FLAT)
      : Board(TOOLBARCLASSNAME, style | CCS_NODIVIDER | CCS_NORESIZE, {400, 40}) {
    const TBBUTTON buttons[] = {{-2, 11, TBSTATE_ENABLED, TBSTYLE_BUTTON, {}, 0, -1},
                                {-2, 12, TBSTATE_ENABLED, TBSTYLE_DROPDOWN, {}, 0, -1},
                                {0, 0, 0, TBSTYLE_SEP, {}, 0, -1},
                                {-2, 13, TBSTATE_ENABLED, TBSTYLE_CHECKGROUP, {}, 0, -1},
                                {-2, 14, TBSTATE_ENABLED, TBSTYLE_CHECKGROUP, {}, 0, -1}};
    send(TB_ADDBUTTONS, 5, buttons);
    pump();
  }
  RECT rectOf(int command) {
    RECT area{};
    send(TB_GETRECT, static_cast<WPARAM>(command), &area);
    return area;
  }
  void clickButton(int command) {
    const RECT area = rectOf(command);
    // Near the left edge, so a button with a drop-down arrow is hit on its face and not on the
    // arrow at its right.
    click({area.left + 5, (area.top + area.bottom) / 2});
  }
  int lastCommand() {
    const MSG* const message = window.last(WM_COMMAND);
    return message ? LOWORD(message->wParam) : 0;
  }
};

}  // namespace

TEST(Toolbar, ButtonsSendCommandsAndOneOfAGroupStaysDown) {
  Bar bar;
  bar.clickButton(11);
  EXPECT_EQ(11, bar.lastCommand());
  bar.clickButton(13);
  bar.clickButton(14);
  EXPECT_FALSE(bar.send(TB_ISBUTTONCHECKED, 13));
  EXPECT_TRUE(bar.send(TB_ISBUTTONCHECKED, 14));
  bar.send(TB_ENABLEBUTTON, 11, FALSE);
  bar.clickButton(11);
  // The disabled button sends nothing, so the command of the click before is still the last.
  EXPECT_EQ(14, bar.lastCommand());
}

TEST(Toolbar, ArrowOfADropDownButtonOpensAndItsFaceIsACommand) {
  Bar bar;
  // This style makes the arrow a part of its own; without it a click anywhere on the button opens.
  bar.send(TB_SETEXTENDEDSTYLE, 0, TBSTYLE_EX_DRAWDDARROWS);
  int opened = 0;
  bar.answers[TBN_DROPDOWN] = [&](NMHDR& notice) {
    opened = reinterpret_cast<const NMTOOLBAR&>(notice).iItem;
    return TBDDRET_DEFAULT;
  };
  const RECT area = bar.rectOf(12);
  // Four pixels inside the right edge, on the arrow, which must open without sending a command.
  bar.click({area.right - 4, area.top + 5});
  EXPECT_EQ(12, opened);
  EXPECT_EQ(0, bar.lastCommand());
  bar.clickButton(12);
  EXPECT_EQ(12, bar.lastCommand());
}

TEST(Toolbar, TheSecondPressOnADropDownButtonClosesItsMenu) {
  Bar bar;
  bar.send(TB_SETEXTENDEDSTYLE, 0, TBSTYLE_EX_DRAWDDARROWS);
  const RECT area = bar.rectOf(12);
  const HMENU menu = CreatePopupMenu();
  AppendMenu(menu, MF_STRING, 50, "Back to the start page");
  int opened = 0;
  bar.answers[TBN_DROPDOWN] = [&](NMHDR&) {
    ++opened;
    POINT arrow{area.right - 4, area.top + 5}, below{area.left, area.bottom + 2};
    ClientToScreen(bar.control, &arrow);
    ClientToScreen(bar.control, &below);
    // Puts the second click on the arrow before the menu opens. The menu's own loop gets it and
    // closes, and the bar must not take the same press as a wish to open again.
    click(arrow);
    TrackPopupMenu(menu, 0, below.x, below.y, 0, bar.window, nullptr);
    return TBDDRET_DEFAULT;
  };
  bar.click({area.right - 4, area.top + 5});
  // Lets what is left of the second click reach the bar before the count is checked.
  pump();
  EXPECT_EQ(1, opened);
  DestroyMenu(menu);
}

TEST(Toolbar, HiddenButtonGivesItsPlaceAwayAndTipsAskTheFrame) {
  Bar bar;
  bar.send(TB_SETSTYLE, 0, TBSTYLE_FLAT | TBSTYLE_TOOLTIPS | CCS_NODIVIDER | CCS_NORESIZE);
  const RECT before = bar.rectOf(12);
  bar.send(TB_HIDEBUTTON, 11, TRUE);
  // With 11 hidden, 12 moves up to the left edge.
  EXPECT_EQ(0, bar.rectOf(12).left);
  bar.send(TB_HIDEBUTTON, 11, FALSE);
  EXPECT_EQ(before.left, bar.rectOf(12).left);
  UINT_PTR asked = 0;
  bar.answers[TTN_NEEDTEXT] = [&](NMHDR& notice) {
    // For a tool bar this is the command of the button under the pointer.
    asked = notice.idFrom;
    reinterpret_cast<TOOLTIPTEXT&>(notice).lpszText = editable("Opens the mailbox");
    return 0;
  };
  POINT over{before.left + 5, before.top + 5};
  ClientToScreen(bar.control, &over);
  moveMouse(over);
  const HWND tips(bar.send(TB_GETTOOLTIPS));
  // A tip shows only after a delay, so the test waits for it instead of pumping once.
  EXPECT_TRUE(pumpUntil([&] { return IsWindowVisible(tips); }));
  EXPECT_EQ(12u, asked);
}

TEST(Toolbar, AButtonWithoutRoomGoesAsAWhole) {
  Bar bar;
  bar.send(TB_SETSTYLE, 0, TBSTYLE_FLAT | CCS_NODIVIDER | CCS_NORESIZE);
  bar.send(TB_SETEXTENDEDSTYLE, 0, TBSTYLE_EX_HIDECLIPPEDBUTTONS);
  // Taken while all buttons fit. The place stays the same when the bar gets narrower.
  const RECT area = bar.rectOf(13);
  // Narrows the bar and clicks near the left edge of where button 13 stood. That spot is inside
  // the bar at both widths, so an unchanged last command means that the button is gone as a whole.
  const auto clickAtWidth = [&](LONG width) {
    SetWindowPos(bar.control, nullptr, 0, 0, width, area.bottom, SWP_NOMOVE | SWP_NOZORDER);
    bar.click({area.left + 3, area.top + 5});
    return bar.lastCommand();
  };
  // Pixels kept at the right end for the sign that more buttons exist, needed because 14 no longer
  // fits. That it equals the command 13 is chance.
  const LONG signForTheOthers = 13;
  // The narrow width has to come first, as lastCommand() would still give 13 after the other.
  EXPECT_EQ(0, clickAtWidth(area.right + signForTheOthers - 1));
  EXPECT_EQ(13, clickAtWidth(area.right + signForTheOthers));
}

TEST(Toolbar, ButtonsWithoutRoomAreInAMenu) {
  Bar bar;
  bar.send(TB_SETSTYLE, 0, TBSTYLE_FLAT | CCS_NODIVIDER | CCS_NORESIZE);
  bar.send(TB_SETEXTENDEDSTYLE, 0, TBSTYLE_EX_HIDECLIPPEDBUTTONS);
  const RECT last = bar.rectOf(13);
  // One pixel short, so button 13 has to go into the menu.
  SetWindowPos(bar.control, nullptr, 0, 0, last.right - 1, last.bottom, SWP_NOMOVE | SWP_NOZORDER);
  TBBUTTONINFO info{};
  info.cbSize = sizeof info;
  info.dwMask = TBIF_TEXT;
  info.pszText = editable("Address");
  // The menu lists buttons by their text, so this one needs a text to be chosen by.
  bar.send(TB_SETBUTTONINFO, 13, &info);
  // The choice is prepared before the click that opens the menu.
  chooseFromMenu("Address");
  // Falls into the strip at the right end of the bar where the sign stands.
  bar.click({last.right - 5, last.top + 5});
  EXPECT_EQ(13, bar.lastCommand());
}

TEST(Toolbar, SmallButtonsLeaveTheirTextsOutUntilThereIsANewOne) {
  Bar bar;
  TBBUTTONINFO info{};
  info.cbSize = sizeof info;
  info.dwMask = TBIF_TEXT;
  info.pszText = editable("Favorites");
  bar.send(TB_SETBUTTONINFO, 11, &info);
  const RECT withText = bar.rectOf(11);
  // Counts the pure black pixels of the bar, which stand for its text. Pumping first lets pending
  // painting finish before the picture is taken.
  const auto ink = [&] {
    pump();
    const QImage picture = screenshot(bar.control).convertToFormat(QImage::Format_RGB32);
    int found = 0;
    for (int y = 0; y < picture.height(); ++y)
      for (int x = 0; x < picture.width(); ++x) found += picture.pixel(x, y) == 0xFF000000;
    return found;
  };
  EXPECT_GT(ink(), 0);
  bar.send(TB_SETBUTTONSIZE, 0, MAKELPARAM(24, 22));
  EXPECT_EQ(24, bar.rectOf(11).right);
  EXPECT_EQ(22, bar.rectOf(11).bottom);
  // The text has no room in a button of 24 by 22, so none of it may be drawn.
  EXPECT_EQ(0, ink());
  bar.send(TB_CHECKBUTTON, 11, TRUE);
  EXPECT_EQ(22, bar.rectOf(11).bottom) << "it only looks different";

  // What a program takes out it can put back.
  TBBUTTON taken{};
  bar.send(TB_GETBUTTON, 0, &taken);
  // The copy goes in behind the original, which is then deleted. As a new button it ends the small
  // size, and the height for the text comes back.
  bar.send(TB_INSERTBUTTON, 1, &taken);
  bar.send(TB_DELETEBUTTON, 0);
  EXPECT_EQ(withText.bottom, bar.rectOf(11).bottom);
}
