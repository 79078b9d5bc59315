// A usual day: mail is read and answered, a page put up and looked at, and the line drops.
#include "tests/journeys/desk.h"

using namespace journey;

namespace {

class Day : public Computer {
 protected:
  void answersAnn(const Window& shell) {
    readsMail(shell, "Sunday");
    answersMail(shell, "Sunday", "Yes, with the children.");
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
  answersAnn(shell);
  looksAtOwnPage(shell);

  platform::dropLines();
  const Window dropped = waitForWindow("#32770", "Connection Not Available");
  person::looks("day-dropped");
  dropped.press(IDOK);
  EXPECT_TRUE(waitFor([&] {
    return platform::dialedCalls().size() == 2 && IsWindowEnabled(shell);
  })) << openWindows();
}
