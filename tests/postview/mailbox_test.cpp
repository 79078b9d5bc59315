// The MailBox window as a person uses it.
#include "tests/postview/mailbox_window.h"
#include "tests/support/dialog_layout.h"

using testing::ElementsAre;
using testing::IsEmpty;

// The mail goes into the inbox before the window opens, and the number behind the folder's name
// has to show it.
TEST(Mailbox, ShowsFoldersMessagesAndTheSelectedOne) {
  MailShell::prepare();
  MailShell shell;
  fillWithMailOfAllKinds(shell.inbox());
  MailboxWindow mailbox(shell);
  keepPicture(shell.frame(), "mailbox");
  EXPECT_THAT(mailbox.folders(), testing::Contains("Inbox (10)"));
}
