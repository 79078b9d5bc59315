// The line drops while a letter is written.
#include "suite/basekit/registry/profile_settings.h"
#include "suite/browser/resource.h"
#include "suite/postprefs/mail.h"
#include "suite/postview/resource.h"
#include "tests/journeys/desk.h"

using namespace journey;

namespace {

constexpr int writtenText = 7058;

class Letter : public Computer {};

std::string textIn(HWND field) {
  std::string all(5000, '\0');
  SendMessage(field, WM_GETTEXT, all.size(), reinterpret_cast<LPARAM>(all.data()));
  return all.c_str();
}

}  // namespace

TEST_F(Letter, OutlastsALostConnection) {
  installSuite();
  becomeSubscriber(provider, "joe", "secret");
  CMail settings;
  settings.Load(CProfileReg::GetDefaultProfileName());
  settings.SetWriteMessgeFormat(1);
  settings.Save();
  const Window shell = signOn();
  shell.chooses(ID_NEW_MESSAGE);
  std::optional<Window::Control> field;
  ASSERT_TRUE(waitFor([&] { return (field = shell.control(writtenText)).has_value(); }))
      << shell.describe();
  person::clicks(center(field->handle));

  constexpr char letter[] = "Not on Sunday, no. Yes, next Monday: we bring a cake and wine";
  std::thread hand([&] { person::run("xdotool type --delay 80 '" + std::string(letter) + "'"); });
  EXPECT_TRUE(waitFor([&] { return textIn(field->handle).size() > 5; }));
  platform::dropLines();
  hand.join();
  const Window question = waitForWindow("#32770", "Connection Not Available");
  EXPECT_THAT(textIn(field->handle), testing::EndsWith(letter));
  const auto leave = question.control(IDC_LEAVE);
  ASSERT_TRUE(leave) << question.describe();
  EXPECT_FALSE(SendMessage(leave->handle, BM_GETCHECK, 0, 0));
  person::looks("letter-connection-lost");
  person::clicks(center(leave->handle));
  question.press(IDOK);
  // Nobody asks whether to keep the letter.
  EXPECT_TRUE(waitFor([&] { return !IsWindow(shell); })) << openWindows();
  EXPECT_TRUE(isStored(letter));
}
