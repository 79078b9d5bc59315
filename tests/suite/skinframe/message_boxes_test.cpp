// Message boxes: what they look like and what they answer.
#include "platform/kernel/processes/pace.h"
#include "platform/shell/help.h"
#include "tests/suite/skinframe/program.h"

using namespace platform::test;

namespace {

struct MessageBoxes : testing::Test {
  SkinnedProgram program;
};

// Answers the next box with a key.
void press(int key, int modifiers = 0) {
  // Must be called before the box opens, as the call that opens it returns only with the answer.
  // Key and modifiers are captured by value, since press has returned by then.
  answer("", [=](HWND) { pressKey(key, modifiers); });
}

constexpr char longText[] =
    "The Quorvanta registration server doesn't know this account.  Look at the user name and the "
    "password, and try again.\n\nIf this happens again, call the technical support.";

}  // namespace

TEST_F(MessageBoxes, AnswerByTheirKind) {
  const struct {
    UINT type;
    int key;
    int answer;
  } cases[] = {
      {MB_OK, VK_RETURN, IDOK},
      {MB_OKCANCEL, VK_ESCAPE, IDCANCEL},
      {MB_ABORTRETRYIGNORE, 'I', IDIGNORE},
      {MB_YESNOCANCEL, 'N', IDNO},
      {MB_YESNO, 'Y', IDYES},
      {MB_YESNO | MB_DEFBUTTON2, VK_RETURN, IDNO},
      {MB_RETRYCANCEL, 'R', IDRETRY},
  };
  // A key is a button's letter, Enter for the default or Escape for cancelling. With MB_DEFBUTTON2
  // the second button is the default, so Enter on Yes and No answers IDNO.
  for (const auto& [type, key, expected] : cases) {
    press(key);
    EXPECT_EQ(EMessageBox(nullptr, "Are you sure?", "Quorvanta 5.0", type), expected) << type;
  }
}

TEST_F(MessageBoxes, FitTheirTexts) {
  const struct {
    const char* name;
    const char* text;
    UINT type;
    const char* check;
    const char* buttons;
  } cases[] = {
      {"short", "Done.", MB_ICONINFORMATION, nullptr, nullptr},
      {"long", longText, MB_ICONEXCLAMATION | MB_YESNOCANCEL | MB_HELP, nullptr, nullptr},
      {"plain", "Your mail has been sent.", MB_OK, "&Don't show this again", nullptr},
      {"labels", "The line is busy.", MB_YESNO | MB_ICONHAND, nullptr,
       "&Dial again now,Choose &another access number"},
  };
  for (const auto& [name, text, type, check, buttons] : cases) {
    answer("", [&](HWND box) {
      savePicture(box, std::string("box_") + name);
      CRect all;
      GetWindowRect(box, &all);
      for (HWND child = GetWindow(box, GW_CHILD); child; child = GetWindow(child, GW_HWNDNEXT)) {
        CRect place, inside;
        GetWindowRect(child, &place);
        // A control that sticks out of the box loses a part in the intersection and no longer
        // equals its own place. Hidden controls don't count.
        inside.IntersectRect(&place, &all);
        EXPECT_TRUE(!IsWindowVisible(child) || place == inside) << GetDlgCtrlID(child);
      }
      // 10528 is the first button, whatever the box's kind. The command is posted, so that this
      // function returns before the box handles it.
      PostMessage(box, WM_COMMAND, 10528, 0);
    });
    EMessageBox(nullptr, text, "Quorvanta 5.0", type, check, FALSE, buttons);
  }
}

// Whatever a server says: the answer stays in reach, and nobody waits for it.
TEST_F(MessageBoxes, StayOnTheScreenWithAnyText) {
  // The owner stands on the small screen, which begins at x = 1600, so the box must fit into 640
  // by 480 there although the large screen has room.
  const CRect large(0, 0, 1600, 1200), small(1600, 0, 2240, 480);
  platform::setMonitors({{large, large}, {small, small}});
  CWnd owner;
  owner.CreateEx(0, nullptr, "", WS_POPUP | WS_VISIBLE, CRect(1700, 50, 2000, 300), nullptr, 0);
  // Four extremes: 20000 short lines, one line of 20000 sentences with ampersands, a million
  // letters without a place to break, and no text at all.
  std::string lines, words, letters(1000000, 'W');
  for (int i = 0; i < 20000; ++i) {
    lines += "Line " + std::to_string(i) + "\n";
    words += "The server says & says: no. ";
  }
  for (const std::string& text : {lines, words, letters, std::string()}) {
    answer("", [&](HWND box) {
      savePicture(box, "box_huge" + std::to_string(text.size()));
      CRect place, button;
      GetWindowRect(box, &place);
      EXPECT_EQ(small & place, place) << text.substr(0, 10);
      GetWindowRect(GetDlgItem(box, 10528), &button);
      EXPECT_EQ(place & button, button) << text.substr(0, 10);
      pressKey(VK_RETURN);
    });
    // The time covers building the box, its picture and the answer.
    const auto start = std::chrono::steady_clock::now();
    EXPECT_EQ(EMessageBox(&owner, text.c_str(), "Quorvanta 5.0", MB_ICONHAND), IDOK);
    EXPECT_LT(std::chrono::steady_clock::now() - start, std::chrono::seconds(60));
  }
}

TEST_F(MessageBoxes, TellTheirCheckBox) {
  answer("", [](HWND box) {
    // The answer joins two things: IDYES is 6, and a ticked check box adds 0x100, which makes
    // 0x106.
    click(GetDlgItem(box, 10532));
    pressKey('Y', alt);
  });
  EXPECT_EQ(EMessageBox(nullptr, "Dial now?", "Quorvanta 5.0", MB_YESNO, "Do&n't ask again"),
            0x106);
  // Here the box starts ticked because of the last argument, so the key alone gives the same
  // answer.
  press('Y');
  EXPECT_EQ(EMessageBox(nullptr, "Dial now?", "Quorvanta 5.0", MB_YESNO, "Always", TRUE), 0x106);
}

TEST_F(MessageBoxes, TakeOtherLabels) {
  // The labels don't change what the kind can answer: with MB_OK the first button gives IDOK,
  // which is 1, and the next two give 0.
  for (const auto& [button, expected] : {std::pair(10528, 1), {10529, 0}, {10530, 0}}) {
    answer("", button);
    EXPECT_EQ(
        EMessageBox(nullptr, "Which?", "", MB_OK, nullptr, FALSE, "&One,&Two,T&hree,Four,Five"),
        expected);
  }
}

TEST_F(MessageBoxes, CloseOnlyWhereTheyCanBeCancelled) {
  answer("", [](HWND box) {
    // Yes and No offer nothing to cancel with, so there is no system menu, and Escape and Alt+F4
    // must leave the box open. N ends it at last.
    EXPECT_FALSE(GetWindowLong(box, GWL_STYLE) & static_cast<LONG>(WS_SYSMENU));
    pressKey(VK_ESCAPE);
    pressKey(VK_F4, alt);
    settle();
    EXPECT_TRUE(IsWindowVisible(box));
    pressKey('N');
  });
  EXPECT_EQ(EMessageBox(nullptr, "Are you sure?", "", MB_YESNO), IDNO);
  // Where the box can be cancelled, Alt+F4 does that; a box with nothing but OK answers IDOK
  // instead.
  press(VK_F4, alt);
  EXPECT_EQ(EMessageBox(nullptr, "Are you sure?", "", MB_OKCANCEL), IDCANCEL);
  press(VK_F4, alt);
  EXPECT_EQ(EMessageBox(nullptr, "Done.", "", MB_OK), IDOK);
}

TEST_F(MessageBoxes, HelpWithoutClosing) {
  answer("", [](HWND box) {
    pressKey('H', alt);
    settle();
    pressKey(VK_F1);
    settle();
    EXPECT_TRUE(IsWindowVisible(box));
    // Tab moves the focus on, so that Enter presses OK. If it pressed Help, a third request would
    // be counted below.
    pressKey(VK_TAB);
    pressKey(VK_RETURN);
  });
  EXPECT_EQ(EMessageBox("The line is busy.", MB_OK, 105, "NOWHERE.HLP"), IDOK);
  ASSERT_EQ(platform::helpRequests().size(), 2u);
  // Both ways to the help must pass the same number: 0x30000 plus the 105 given to the box.
  for (const auto& request : platform::helpRequests()) EXPECT_EQ(request.data, 0x30000u + 105);
}

TEST_F(MessageBoxes, RefuseARecordOfAnotherSize) {
  // All fields are zero, the size too, so the record is refused with 0 and no box opens; a null
  // pointer gives the same.
  EMSGBOXEXPARAMS box{};
  EXPECT_EQ(EMessageBoxEx(&box), 0);
  EXPECT_EQ(EMessageBoxEx(nullptr), 0);
  // With the size set the record is accepted. Its type is still 0, which is MB_OK, so Enter
  // answers IDOK.
  box.cbSize = 48;
  press(VK_RETURN);
  EXPECT_EQ(EMessageBoxEx(&box), IDOK);
}

TEST_F(MessageBoxes, PressTheirFirstButtonInTime) {
  platform::hurryTime(20);
  // No answer is arranged, so the box has to end by itself. The record of opened boxes then shows
  // its first button as the result.
  ETimedMessageBox(nullptr, "Setup goes on by itself.", "Quorvanta 5.0", 5);
  ASSERT_EQ(opened().size(), 1u);
  EXPECT_EQ(opened()[0].result, 10528);
}

TEST_F(MessageBoxes, AskAboutSetupAndRestart) {
  // Leaving is confirmed by the second button, restarting by the first, with either value of the
  // last argument.
  answer("Quorvanta", 10529);
  EXPECT_TRUE(ExitMessageBox(nullptr, "Quorvanta"));
  answer("Setup", 10528);
  EXPECT_TRUE(RestartMessage(nullptr, "Setup", "Quorvanta", FALSE));
  answer("Setup", 10528);
  EXPECT_TRUE(RestartMessage(nullptr, "Setup", "Quorvanta", TRUE));
}
