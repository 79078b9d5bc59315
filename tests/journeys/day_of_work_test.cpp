// A usual day: mail is read and answered, a page put up and looked at, and the line drops.
#include "platform/windows/framework/command_ids.h"
#include "suite/postview/message/message_ids.h"
#include "tests/journeys/mail.h"

using namespace journey;

namespace {

constexpr char webSpacePage[] = "C:\\My Documents\\first.htm";
constexpr int openWebSpace = 650, upload = 9014;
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
  void putsUpAPage(const Window& shell) {
    setup_test::write(webSpacePage, "<title>Joe's page</title>");
    shell.chooses(openWebSpace);
    ASSERT_TRUE(shell.showsTitle("WebSpace")) << titleOf(shell);
    const auto isThere = [&] {
      return std::filesystem::exists(provider.folder() + "/webspace/joe/first.htm");
    };
    // Until then the lists are still being filled.
    EXPECT_TRUE(waitFor([&] {
      shell.chooses(ID_EDIT_SELECT_ALL);
      shell.chooses(upload);
      return waitFor(isThere, std::chrono::seconds(5));
    }));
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
  provider.deliver("joe", "ann", "Sunday", "Will you come?");
  const Window shell = signOn();
  answersMail(shell);
  putsUpAPage(shell);

  platform::dropLines();
  const Window dropped = waitForWindow("#32770", "Connection Not Available");
  person::looks("day-dropped");
  dropped.press(IDOK);
  EXPECT_TRUE(waitFor([&] {
    return platform::dialedCalls().size() == 2 && IsWindowEnabled(shell);
  })) << openWindows();
}
