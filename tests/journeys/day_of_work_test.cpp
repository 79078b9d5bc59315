// A usual day: mail is read and answered, a page put up and looked at, and the line drops.
#include "suite/postview/message/message_ids.h"
#include "tests/journeys/desk.h"

using namespace journey;

namespace {

constexpr int writtenText = 7058;

// Types until all of it is there: a person sees what is missing.
void types(const Window& window, int field, const std::string& text) {
  std::optional<Window::Control> control;
  ASSERT_TRUE(waitFor([&] { return (control = window.control(field)).has_value(); }))
      << window.describe();
  person::clicks(center(control->handle));
  person::types(text);
  const auto content = [&] {
    std::string all(5000, '\0');
    SendMessage(control->handle, WM_GETTEXT, all.size(), reinterpret_cast<LPARAM>(all.data()));
    return all;
  };
  EXPECT_TRUE(waitFor([&] { return content().find(text) != std::string::npos; })) << content();
}

class Day : public Computer {
 protected:
  void answersMail(const Window& shell) {
    readsMail(shell, "Sunday");
    shell.chooses(ID_MESSAGE_REPLY);
    EXPECT_TRUE(shell.showsTitle("RE: Sunday")) << titleOf(shell);
    types(shell, writtenText, "Yes, with the children.");
    person::looks("day-answer");
    shell.chooses(ID_MESSAGE_SEND);
    answer("check the spelling", secondButton);
    answer("add this person to your address book", IDYES);
    answer("Your mail has been sent", firstButton);
    EXPECT_TRUE(waitFor([&] {
      return provider.mailOf("ann").find("Yes, with the children.") != std::string::npos;
    })) << openWindows();
  }
  void looksAtOwnPage(const Window& shell) {
    putsUpAPage(shell, provider, "<title>Joe's page</title>");
    const std::string page = "http://" + provider.placeOf("WEB") + "/~joe/first.htm";
    EXPECT_TRUE(Program(installed("browser.exe"), page.c_str()).ends());
    EXPECT_TRUE(shell.showsTitle("Joe's page")) << titleOf(shell);
  }
};

}  // namespace

TEST_F(Day, OfWork) {
  installSuite();
  becomeSubscriber(provider, "ann", "p:a%ss|w@rd/1=2");
  becomeSubscriber(provider, "joe", "secret");
  // In one line, as most people write, and as the answer quotes it.
  std::string letter = "Will you come?";
  while (letter.size() < 3000) letter += " We go by train, and take the boat over the lake.";
  provider.deliver("joe", "ann", "Sunday", letter);
  const Window shell = signOn();
  answersMail(shell);
  looksAtOwnPage(shell);

  platform::dropLines();
  const Window dropped = waitForWindow("#32770", "Connection Not Available");
  person::looks("day-dropped");
  dropped.press(IDOK);
  EXPECT_TRUE(waitFor([&] {
    return platform::dialedCalls().size() == 2 && IsWindowEnabled(shell);
  })) << openWindows();
}
