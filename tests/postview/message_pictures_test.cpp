// How messages of all kinds look in their windows.
#include "tests/postview/message_window.h"
#include "tests/support/dialog_layout.h"

namespace {

// The name goes into the picture's file name; the text is a piece of the body whose appearance
// tells that the mail has loaded.
struct LookedAt {
  const char* name;
  CString mail;
  const char* text;
};

void lookAt(MailShell& shell, const std::string& theme) {
  // The thread mail brings together an encoded subject, a byte beyond ASCII, quotes two levels
  // deep and a long line that has to wrap.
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
    // The text comes first, then the painted picture; a picture taken sooner could show an empty
    // or half-drawn page.
    window.waitForText(readBody, each.text);
    window.waitForPicture(readBody);
    keepPicture(shell.frame(), theme + "read-" + each.name);
    // Each window is closed before the next mail opens, so the pictures don't pile up windows in
    // the shell.
    window.frame->SendMessage(WM_CLOSE);
  }
}

TEST(MessageWindows, ShowMailOfAllKinds) {
  MailShell::prepare();
  MailShell shell;
  lookAt(shell, "");
  const MessageWindow letter = writeMail();
  ASSERT_TRUE(letter.waitForText(writtenPage, ""));
  keepPicture(shell.frame(), "write-html");
}

}  // namespace
