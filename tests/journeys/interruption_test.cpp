// What comes by itself while a letter is written.
#include "platform/windows/framework/command_ids.h"
#include "suite/basekit/registry/profile_settings.h"
#include "suite/browser/resource.h"
#include "suite/postprefs/mail.h"
#include "suite/postview/message/message_ids.h"
#include "suite/postview/resource.h"
#include "tests/journeys/desk.h"

using namespace journey;

namespace {

// Puts a letter through two interruptions: the line drops in the middle of typing, and the notice
// about the last letter is still up when the next is begun. Letter installs the suite, makes the
// subscriber and chooses the message format before it signs on. The keys come from xdotool,
// outside the suite, and textIn reads the field back to show what arrived.
constexpr int writtenText = 7058;

class Letter : public Computer {
 protected:
  // In plain text.
  Window signsOn() {
    installSuite();
    becomeSubscriber(provider, "joe", "secret");
    // Saved before signOn, so that the suite finds the format already set when it starts.
    CMail settings;
    settings.Load(CProfileReg::GetDefaultProfileName());
    settings.SetWriteMessgeFormat(1);
    settings.Save();
    return signOn();
  }
};

constexpr int recipients = 7014;

std::string textIn(HWND field) {
  std::string all(5000, '\0');
  SendMessage(field, WM_GETTEXT, all.size(), reinterpret_cast<LPARAM>(all.data()));
  // Going through c_str cuts the buffer at its first zero; otherwise the comparisons would see all
  // 5000 characters.
  return all.c_str();
}

}  // namespace

TEST_F(Letter, OutlastsALostConnection) {
  const Window shell = signsOn();
  shell.chooses(ID_NEW_MESSAGE);
  std::optional<Window::Control> field;
  ASSERT_TRUE(waitFor([&] { return (field = shell.control(writtenText)).has_value(); }))
      << shell.describe();
  person::clicks(center(field->handle));

  constexpr char letter[] = "Not on Sunday, no. Yes, next Monday: we bring a cake and wine";
  // Types on a thread of its own, so that the line can drop meanwhile: 61 characters at 80 ms take
  // nearly five seconds, and the drop follows once more than 5 have arrived. The single quotes
  // mean that the letter may hold no apostrophe.
  std::thread hand([&] { person::run("xdotool type --delay 80 '" + std::string(letter) + "'"); });
  EXPECT_TRUE(waitFor([&] { return textIn(field->handle).size() > 5; }));
  platform::dropLines();
  // All keys must be sent before the text is compared: those typed after the drop belong in the
  // letter too.
  hand.join();
  const Window question = waitForWindow("#32770", "Connection Not Available");
  EXPECT_THAT(textIn(field->handle), testing::EndsWith(letter));
  const auto leave = question.control(IDC_LEAVE);
  ASSERT_TRUE(leave) << question.describe();
  // Leaving is not chosen beforehand. The click below sets it, and OK then closes the shell.
  EXPECT_FALSE(SendMessage(leave->handle, BM_GETCHECK, 0, 0));
  person::looks("letter-connection-lost");
  person::clicks(center(leave->handle));
  question.press(IDOK);
  // Nobody asks whether to keep the letter.
  EXPECT_TRUE(waitFor([&] { return !IsWindow(shell); })) << openWindows();
  EXPECT_TRUE(isStored(letter));
}

TEST_F(Letter, FollowsTheOneThatHasJustGone) {
  const Window shell = signsOn();
  constexpr char joe[] = "joe@quorvanta.example";
  const auto writes = [&] {
    // "Write Mail" in the shell's own bar.
    const auto bar = shell.control(AFX_IDW_TOOLBAR);
    ASSERT_TRUE(bar) << shell.describe();
    RECT area;
    GetWindowRect(bar->handle, &area);
    person::clicks(POINT{area.left + 150, area.top + 20});
    std::optional<Window::Control> field;
    EXPECT_TRUE(waitFor([&] { return (field = shell.control(recipients)).has_value(); }))
        << openWindows();
    person::run("xdotool type --args 1 --delay 60 " + std::string(joe));
    // The EXPECT above does not stop the lambda, so field is tested before it is used.
    EXPECT_TRUE(field && waitFor([&] { return textIn(field->handle) == joe; })) << openWindows();
  };
  writes();
  shell.chooses(ID_MESSAGE_SEND);
  answer("has no Subject", firstButton);
  answer("check the spelling", secondButton);
  EXPECT_TRUE(waitFor([] { return dialogSaying("Your mail has been sent").has_value(); }))
      << openWindows();
  // The notice has not been answered. Beginning the next letter must work in spite of it, and the
  // notice must then go away without a click.
  writes();
  EXPECT_TRUE(waitFor([] { return !dialogSaying("Your mail has been sent"); })) << openWindows();
}
