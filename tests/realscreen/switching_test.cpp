// A person goes from one program to another and back, and goes on where the work was left.
#include <gtest/gtest.h>

#include "platform/kernel/modules/modules.h"
#include "platform/windows/manager/state.h"
#include "tests/realscreen/person.h"
#include "tests/support/other_program.h"

using platform::windowText;
using platform::test::pumpUntil;

namespace {

// Moves a person's keyboard and pointer between real windows on the test screen and checks that
// focus, typed text, dialogs and stacking order come through. The tests named DISABLED_ are the
// bodies of helper programs: another test starts one by name through OtherProgram, waits for its
// title to become active, and in most cases ends it later by posting WM_CLOSE. The person's steps
// run inside person::meanwhile and wait with person::waits, while the test itself waits with
// pumpUntil, so that its windows go on getting their messages.
constexpr int mostTurns = 5;
// Private messages that are posted to a window, so that the modal dialog or the broadcast runs
// from its own message handling and the person's steps go on at once.
constexpr UINT askAccount = WM_APP, askOthers = WM_APP + 1;
// Both programs register this same text, which is what gives them the same message number.
constexpr char mayEndMessage[] = "TestMayEnd";
constexpr char toolbarTitle[] = "Toolbar", letterTitle[] = "Letter";

// Returning TRUE for WM_INITDIALOG leaves the focus to the dialog manager, which selects the text
// of an edit control it goes to. The first typing therefore replaces "Ben".
INT_PTR CALLBACK accountDialog(HWND dialog, UINT message, WPARAM wParam, LPARAM) {
  if (message == WM_INITDIALOG) {
    SetDlgItemText(dialog, 101, "Ben");
    return TRUE;
  }
  // BN_CLICKED is 0, so a posted WM_COMMAND with plain IDCANCEL passes as a click too; the tests
  // close the dialog that way. What the edit control reports about changes has another high word
  // and is left alone.
  if (message != WM_COMMAND || HIWORD(wParam) != BN_CLICKED) return FALSE;
  // The box is modal to the dialog, which stays open behind it; only IDCANCEL ends the dialog.
  if (LOWORD(wParam) == IDOK) MessageBox(dialog, "No such name.", "Check", MB_OK);
  if (LOWORD(wParam) == IDCANCEL) EndDialog(dialog, IDCANCEL);
  return TRUE;
}

std::string account() { return windowText(GetDlgItem(FindWindow(nullptr, "Account"), 101)); }

// A window with one line to write in.
class Paper {
 public:
  explicit Paper(const char* title, RECT area)
      : window(WS_OVERLAPPEDWINDOW | WS_VISIBLE, area, nullptr,
               [this](UINT message, WPARAM, LPARAM) -> std::optional<LRESULT> {
                 // Activating the window gives the focus to the window itself. Without handing it
                 // on, text typed after a switch back would miss the line.
                 if (message == WM_SETFOCUS && line) SetFocus(line);
                 // DialogBoxParam returns only when the dialog has ended, so this message stays in
                 // progress meanwhile, with the window disabled as the dialog's owner.
                 if (message == askAccount)
                   DialogBoxParam(GetModuleHandle(nullptr), MAKEINTRESOURCE(20), window,
                                  accountDialog, 0);
                 return {};
               }) {
    SetWindowText(window, title);
    line = CreateWindow("Edit", "", WS_CHILD | WS_VISIBLE | ES_AUTOHSCROLL, 10, 10, 250, 20, window,
                        nullptr, nullptr, nullptr);
    SetFocus(line);
  }
  std::string text() const { return windowText(line); }

  HWND line;
  TestWindow window;
};

// An empty title is met when no window is active, which is how the minimizing steps use it.
bool isActive(const char* title) {
  return person::waits([&] { return person::activeTitle() == title; });
}
// As a task bar does; the person types as soon as the window is seen to be active.
void goesTo(const char* title, const std::string& types) {
  // The anchors keep the search from matching longer titles. Activating and typing are one xdotool
  // command, so nothing but --sync lies between them. The text stands in single quotes and must
  // not contain one.
  person::run("xdotool search --name '^" + std::string(title) + "$' windowactivate --sync type '" +
              types + "'");
}

}  // namespace

// Another program of the suite.
TEST(Switching, DISABLED_Toolbar) {
  Paper toolbar(toolbarTitle, {500, 100, 800, 250});
  std::string expected;
  // "look " five times, 25 characters: the text of all visits has to gather in the one line.
  for (int turn = 0; turn < mostTurns; ++turn) expected += "look ";
  EXPECT_TRUE(pumpUntil([&] { return toolbar.text() == expected; })) << toolbar.text();
  EXPECT_TRUE(pumpUntil([&] { return !IsWindow(toolbar.window); }));
}

TEST(Switching, WhatIsTypedAfterwardsArrives) {
  Paper letter(letterTitle, {100, 100, 400, 250});
  // The letter must have been active before the toolbar starts, else the first switch would not be
  // one.
  ASSERT_TRUE(pumpUntil([] { return person::activeTitle() == letterTitle; }));
  OtherProgram toolbar("Switching.DISABLED_Toolbar");
  ASSERT_TRUE(pumpUntil([] { return person::activeTitle() == toolbarTitle; }));
  std::string expected;
  for (int turn = 0; turn < mostTurns; ++turn) {
    expected += "we are back home ";
    person::meanwhile([] {
      goesTo(toolbarTitle, "look ");
      goesTo(letterTitle, "we are back home ");
    });
    // The whole text is compared, not just the last piece: after the second turn it is "we are
    // back home " twice. A character that was lost or went to the toolbar fails the turn in which
    // it happened.
    ASSERT_TRUE(pumpUntil([&] { return letter.text() == expected; })) << letter.text();
  }
  // Closing the window ends the helper's last wait. Its own check of what was typed into it counts
  // through the result of end().
  PostMessage(FindWindow("TestWindow", toolbarTitle), WM_CLOSE, 0, 0);
  EXPECT_EQ(toolbar.end(), 0);
}

// It knows nothing of the suite's windows.
TEST(Switching, DISABLED_AnotherFirmsProgram) {
  TestWindow window(WS_OVERLAPPEDWINDOW | WS_VISIBLE, {500, 100, 800, 250});
  // The tray tests start this body as well and find its window by this title.
  SetWindowText(window, "Calculator");
  EXPECT_TRUE(pumpUntil([&] { return !IsWindow(window); }));
}

TEST(Switching, LeavingForAnotherFirmsProgramIsNoticed) {
  Paper letter(letterTitle, {100, 100, 400, 250});
  ASSERT_TRUE(pumpUntil([&] { return GetFocus() == letter.line; }));
  // With a desktop directory of its own, the helper is kept apart from this program's windows.
  const std::string otherDesktop = std::string(getenv("QUORVANTA_DESKTOP")) + "/other";
  std::filesystem::create_directory(otherDesktop);
  OtherProgram program("Switching.DISABLED_AnotherFirmsProgram", otherDesktop);
  EXPECT_TRUE(pumpUntil([] { return person::activeTitle() == "Calculator"; }));
  // No window of this program is in front now, so both calls must give null, rather than the
  // letter that had the focus last.
  EXPECT_TRUE(pumpUntil([] { return !GetForegroundWindow() && !GetFocus(); }));
  person::meanwhile([] { goesTo(letterTitle, "42"); });
  EXPECT_TRUE(pumpUntil([&] { return letter.text() == "42"; })) << letter.text();
}

TEST(Switching, ADialogKeepsItsFocusAndSelection) {
  Paper letter(letterTitle, {100, 100, 400, 250});
  TestWindow other(WS_OVERLAPPEDWINDOW | WS_VISIBLE, {500, 300, 800, 450});
  SetWindowText(other, "Other");
  person::meanwhile([&] {
    EXPECT_TRUE(isActive("Other"));  // the host shows one after the other
    PostMessage(letter.window, askAccount, 0, 0);
    EXPECT_TRUE(isActive("Account"));
    // The selected "Ben" gives way to this text.
    person::types("Dear Ben, we are");  // in place of what was there
    person::presses("Return");
    EXPECT_TRUE(isActive("Check"));
    person::presses("Return");
    EXPECT_TRUE(isActive("Account"));
    // Appended only if the caret is still at the end when the message box has closed. Were
    // everything selected anew, " back" alone would remain.
    person::types(" back");
    EXPECT_TRUE(person::waits([] { return account() == "Dear Ben, we are back"; })) << account();

    // The "x" belongs to the other window; if it turned up in the dialog, the comparison below
    // would fail.
    goesTo("Other", "x");
    goesTo("Account", " home");
    EXPECT_TRUE(person::waits([] { return account() == "Dear Ben, we are back home"; }))
        << account();
    PostMessage(FindWindow(nullptr, "Account"), WM_COMMAND, IDCANCEL, 0);
  });
}

TEST(Switching, ADialogComesBackWithItsMinimizedOwner) {
  Paper letter(letterTitle, {100, 100, 400, 250});
  PostMessage(letter.window, askAccount, 0, 0);
  person::meanwhile([&] {
    EXPECT_TRUE(isActive("Account"));
    // Searched only once: while windows come and go, the search would stumble over them.
    const std::string window = person::run("xdotool search --name '^Letter$'");
    const auto minimizes = [&] {
      person::run("xdotool windowminimize " + window);
      EXPECT_TRUE(person::waits([&] { return IsIconic(letter.window); }));
      // The dialog must vanish together with its owner, leaving nothing active.
      EXPECT_TRUE(isActive(""));
    };
    // This activates the owner, though the dialog has disabled it; the keyboard has to end up in
    // the dialog.
    const auto returns = [&] { person::run("xdotool windowactivate " + window); };
    // "Anna" replaces the selected "Ben" in the first turn, " Lee" is appended in the second,
    // which gives "Anna Lee".
    for (const std::string text : {"Anna", " Lee"}) {
      minimizes();
      returns();
      EXPECT_TRUE(isActive("Account"));
      person::types(text);
    }
    EXPECT_TRUE(person::waits([] { return account() == "Anna Lee"; })) << account();
    EXPECT_FALSE(IsIconic(letter.window));
    person::presses("Return");
    EXPECT_TRUE(isActive("Check"));
    // Now three windows hang together, Letter, Account and Check, and the last one must come back
    // on top.
    minimizes();
    returns();
    EXPECT_TRUE(isActive("Check"));
    EXPECT_TRUE(person::waits([] { return person::isAbove("Check", "Account"); }));
    person::presses("Return");
    EXPECT_TRUE(isActive("Account"));
    PostMessage(FindWindow(nullptr, "Account"), WM_COMMAND, IDCANCEL, 0);
  });
  // When the dialog has ended, its owner gets the focus and passes it to the line.
  EXPECT_TRUE(pumpUntil([&] { return GetFocus() == letter.line; }));
}

// As the browser does when an update wants to replace its files.
TEST(Switching, DISABLED_AsksBeforeItEnds) {
  const UINT mayEnd = RegisterWindowMessage(mayEndMessage);
  TestWindow browser(WS_OVERLAPPEDWINDOW | WS_VISIBLE, {500, 100, 800, 250}, nullptr,
                     [&](UINT message, WPARAM, LPARAM) -> std::optional<LRESULT> {
                       if (message != mayEnd) return {};
                       SetForegroundWindow(browser);
                       // MB_OK leaves IDOK as the answer, which isn't zero and so doesn't count as
                       // a refusal of the broadcast query.
                       return MessageBox(browser, "Shall it end now?", "Question", MB_OK);
                     });
  SetWindowText(browser, "Browser");
  EXPECT_TRUE(pumpUntil([&] { return !IsWindow(browser); }));
}

// The note says that the program waits for the others.
TEST(Switching, WhatOtherProgramsAskIsInFrontOfTheNoteThatWaitsForThem) {
  std::atomic<int> agreed = 0;
  TestWindow updater(
      WS_OVERLAPPEDWINDOW | WS_VISIBLE, {100, 100, 600, 400}, nullptr,
      [&](UINT message, WPARAM, LPARAM) -> std::optional<LRESULT> {
        if (message != askOthers) return {};
        // Lives just as long as the broadcast waits for answers, so the question has to appear
        // while the note is visible.
        TestWindow note(WS_POPUP | WS_CAPTION | WS_VISIBLE, {450, 150, 750, 300}, updater);
        SetWindowText(note, "Note");
        // The flags spare this program its own message and let the wait last as long as the
        // answering program isn't hung. A refusal gives 0 and a failure -1, so agreed equals the
        // turn only if each broadcast returned 1.
        agreed += BroadcastSystemMessage(BSF_QUERY | BSF_IGNORECURRENTTASK | BSF_NOTIMEOUTIFNOTHUNG,
                                         nullptr, RegisterWindowMessage(mayEndMessage), 1, 0);
        return 0;
      });
  SetWindowText(updater, "Updater");
  OtherProgram browser("Switching.DISABLED_AsksBeforeItEnds");
  ASSERT_TRUE(pumpUntil([] { return person::activeTitle() == "Browser"; }));
  for (int turn = 1; turn <= mostTurns; ++turn) {
    person::meanwhile([&] {
      goesTo("Updater", "");
      PostMessage(updater, askOthers, 0, 0);
      EXPECT_TRUE(isActive("Question"));
      EXPECT_TRUE(person::isAbove("Question", "Note"));
      person::presses("Return");
      EXPECT_TRUE(person::waits([&] { return agreed == turn; }));
    });
  }
  PostMessage(FindWindow("TestWindow", "Browser"), WM_CLOSE, 0, 0);
  EXPECT_EQ(browser.end(), 0);
}

// As of a program that lives in the notification area. Some hosts keep a dialog that belongs to
// nothing above all others of its program, also above what it asks.
TEST(Switching, WhatADialogOfAHiddenWindowAsksIsInFrontOfIt) {
  Paper letter(letterTitle, {100, 100, 400, 250});
  // A hidden window still gets posted messages, so the dialog opens with an owner that can't be
  // seen.
  ShowWindow(letter.window, SW_HIDE);
  PostMessage(letter.window, askAccount, 0, 0);
  person::meanwhile([] {
    EXPECT_TRUE(isActive("Account"));
    // The words xprop prints for a property a window lacks: the host isn't told of any owner.
    EXPECT_NE(person::run("xprop -name Account WM_TRANSIENT_FOR").find("not found"),
              std::string::npos);
    person::presses("Return");
    EXPECT_TRUE(isActive("Check"));
    EXPECT_TRUE(person::waits([] { return person::isAbove("Check", "Account"); }));
    person::presses("Return");
    EXPECT_TRUE(isActive("Account"));
    PostMessage(FindWindow(nullptr, "Account"), WM_COMMAND, IDCANCEL, 0);
  });
}

// As the main window does that was minimised when the session ended.
TEST(Switching, AWindowThatBeginsMinimizedCanBeBroughtBack) {
  // Without WS_VISIBLE, the first showing is the minimized one.
  const TestWindow letter(WS_OVERLAPPEDWINDOW, {100, 100, 500, 400});
  SetWindowText(letter, "Letter");
  ShowWindow(letter, SW_SHOWMINIMIZED);
  EXPECT_TRUE(IsIconic(letter));
  const auto found = [] { return person::run("xdotool search --name '^Letter$' getwindowname"); };
  ASSERT_TRUE(pumpUntil([&] { return found().starts_with("Letter"); }));
  person::does("search --name '^Letter$' windowactivate");
  EXPECT_TRUE(pumpUntil([&] { return !IsIconic(letter) && person::activeTitle() == "Letter"; }));
  RECT area{};
  GetWindowRect(letter, &area);
  // From 100 to 500: the window must come back in the size it was created with.
  EXPECT_EQ(area.right - area.left, 400);
}
