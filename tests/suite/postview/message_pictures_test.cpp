// How messages of all kinds look in their windows.
#include "suite/basekit/basekit.h"
#include "tests/suite/postview/message_window.h"

namespace {

// The name becomes part of the picture's file name, and the text is what must be in the body
// before the picture is taken.
struct LookedAt {
  const char* name;
  CString mail;
  const char* text;
};

// Shows one message at a time and closes it before the next, as each picture takes in the whole
// shell and not just the message.
void lookAt(MailShell& shell, const std::string& prefix) {
  const LookedAt mails[] = {
      {"newsletter", newsletter(), "The Garden Weekly"},
      {"attachments", mailWithAttachments(10), "here they are"},
      {"many", mailToMany(), "See above"},
      {"thread",
       mailOf("Subject: =?UTF-8?B?16nXnNeV150g16LXldec150=?=\r\n",
              "Good caf\xE9s there.\r\n\r\nBob\r\n\r\n> We shall.\r\n>\r\n> > Shall we? Look at "
              "http://trains.example/10 <soon>\r\n> > It's a long way, and I don't know whether "
              "the children will like to sit in a train for as long as that; but it is the best "
              "one.\r\n"),
       "We shall"}};
  for (const LookedAt& each : mails) {
    const MessageWindow window = openMail(each.mail);
    // The result can be ignored: waitForText() records the failure itself, and the remaining
    // messages are still shown.
    window.waitForText(readBody, each.text);
    window.waitForPicture(readBody);
    // With the first theme this gives names like "SK001-read-newsletter".
    savePicture(shell.frame(), prefix + "read-" + each.name);
    window.frame->SendMessage(WM_CLOSE);
  }
}

class MessageWindows : public testing::TestWithParam<const char*> {};

TEST_P(MessageWindows, ShowMailOfAllKinds) {
  MailShell::prepare();
  CString theme = GetParam();
  // As with the dialogs, the theme is chosen before the shell exists.
  SetCurrentTheme(theme);
  MailShell shell;
  const std::string name = std::string(GetParam(), 5) + "-";
  lookAt(shell, name);
  const MessageWindow letter = writeMail();
  ASSERT_TRUE(letter.waitForText(writtenPage, ""));
  savePicture(shell.frame(), name + "write-html");
}

INSTANTIATE_TEST_SUITE_P(Themes, MessageWindows, testing::Values("SK001.DLL", "SK002.DLL"));

}  // namespace
