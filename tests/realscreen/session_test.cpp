// The host's session ends while a letter is open.
#include <gtest/gtest.h>

#include "tests/realscreen/person.h"
#include "tests/realscreen/session_manager.h"
#include "tests/support/other_program.h"

using platform::test::pumpUntil;

namespace {

// Window titles, by which the test's process recognises the windows of the other one.
constexpr char letter[] = "Letter to Anna", question[] = "Save this letter?";

}  // namespace

TEST(Session, DISABLED_Letter) {
  bool told = false;
  TestWindow window(WS_OVERLAPPEDWINDOW | WS_VISIBLE, {100, 100, 400, 300}, nullptr,
                    [&](UINT message, WPARAM wParam, LPARAM) -> std::optional<LRESULT> {
                      // The answer to the system is the person's: Yes lets the session end, while
                      // No and Cancel, which Escape chooses, refuse.
                      if (message == WM_QUERYENDSESSION)
                        return MessageBox(nullptr, "It was never sent.", question,
                                          MB_YESNOCANCEL) == IDYES;
                      // wParam is zero when the session goes on after all. Then the letter stays
                      // open and can be asked again.
                      if (message == WM_ENDSESSION && wParam) told = true;
                      return {};
                    });
  SetWindowText(window, letter);
  while (!told) pumpUntil([&] { return told; });
}

TEST(Session, EndsOnlyWhenThePersonAgrees) {
  SessionManager host;
  OtherProgram program("Session.DISABLED_Letter");
  ASSERT_TRUE(person::waits([&] { return host.hasProgram() && person::activeTitle() == letter; }));
  // Refusal comes first, as the program must still be there for the second question. Even after it
  // agrees the letter stays until ends().
  for (const bool agrees : {false, true}) {
    host.asksToEnd();
    ASSERT_TRUE(person::waits([] { return person::activeTitle() == question; }));
    // The open question must not count as an answer yet.
    EXPECT_EQ(host.answer(), std::nullopt);
    person::presses(agrees ? "y" : "Escape");
    ASSERT_TRUE(person::waits([&] { return host.answer().has_value(); }));
    EXPECT_EQ(host.answer(), agrees);
    EXPECT_TRUE(person::waits([] { return person::activeTitle() == letter; }));
  }
  host.ends();
  EXPECT_EQ(program.end(), 0);
}

// Some session managers ask as well, and the person may cancel there.
TEST(Session, AsksNoLongerWhenItGoesOn) {
  SessionManager host;
  OtherProgram program("Session.DISABLED_Letter");
  ASSERT_TRUE(person::waits([&] { return host.hasProgram() && person::activeTitle() == letter; }));
  // Nobody presses a key here: goesOn() alone has to close the question. The second round shows
  // that the program can be asked again after that.
  for (int time = 0; time < 2; ++time) {
    host.asksToEnd();
    ASSERT_TRUE(person::waits([] { return person::activeTitle() == question; })) << time;
    host.goesOn();
    EXPECT_TRUE(person::waits([] { return person::activeTitle() == letter; })) << time;
    // The withdrawn question still yields an answer. It is awaited here, or it could arrive after
    // the next asksToEnd() and pass for the answer to that.
    ASSERT_TRUE(person::waits([&] { return host.answer().has_value(); })) << time;
  }
  host.ends();
  EXPECT_EQ(program.end(), 0);
}

// As while something is sent.
TEST(Session, DISABLED_Sending) {
  bool told = false;
  TestWindow window(WS_OVERLAPPEDWINDOW | WS_VISIBLE, {100, 100, 500, 400}, nullptr,
                    [&](UINT message, WPARAM wParam, LPARAM) -> std::optional<LRESULT> {
                      if (message == WM_ENDSESSION && wParam) told = true;
                      if (message != WM_QUERYENDSESSION) return {};
                      // The letter owns both this question and the progress window, so ownership
                      // alone doesn't put one above the other.
                      return MessageBox(window.handle, "It is being sent.", question, MB_YESNO) ==
                             IDYES;
                    });
  SetWindowText(window, letter);
  TestWindow progress(WS_POPUP | WS_CAPTION | WS_VISIBLE, {150, 150, 450, 350}, window);
  SetWindowText(progress, "Sending");
  while (!told) pumpUntil([&] { return told; });
}

TEST(Session, AsksInFrontOfOtherDialogs) {
  SessionManager host;
  OtherProgram program("Session.DISABLED_Sending");
  ASSERT_TRUE(
      person::waits([&] { return host.hasProgram() && person::activeTitle() == "Sending"; }));
  host.asksToEnd();
  ASSERT_TRUE(person::waits([] { return person::activeTitle() == question; }));
  // Being active is not enough, so the window manager's stacking order is compared as well.
  EXPECT_TRUE(person::waits([] { return person::isAbove(question, "Sending"); }));
  // A box with just Yes and No has no Cancel for Escape to choose, hence the key for No.
  person::presses("n");
  ASSERT_TRUE(person::waits([&] { return host.answer().has_value(); }));
  EXPECT_EQ(host.answer(), false);
  // This is no question any more: the program has refused and must end all the same, with 0.
  host.ends();
  EXPECT_EQ(program.end(), 0);
}

// The person needn't have answered.
TEST(Session, EndsWithItsManager) {
  SessionManager host;
  OtherProgram program("Session.DISABLED_Letter");
  ASSERT_TRUE(person::waits([&] { return host.hasProgram() && person::activeTitle() == letter; }));
  host.asksToEnd();
  ASSERT_TRUE(person::waits([] { return person::activeTitle() == question; }));
  // Cuts the connection without a farewell while the question is open. The program must take that
  // as the end and leave with 0.
  host.crashes();
  EXPECT_EQ(program.end(), 0);
}

TEST(Session, EndsWithItsScreen) {
  OtherProgram program("Session.DISABLED_Letter");
  ASSERT_TRUE(person::waits([] { return person::activeTitle() == letter; }));
  // Cuts the program off from the X server instead of closing its window politely. No session
  // manager is needed, and the result must differ from 0.
  person::run("xdotool getactivewindow windowkill");
  EXPECT_NE(program.end(), 0);
}
