// The dialogs around messages and addresses, in both themes: nothing is cut or covered.
#include "suite/basekit/basekit.h"
#include "tests/suite/postview/mailbox_window.h"
#include "tests/suite/postview/message_window.h"
#include "tests/support/dialog_layout.h"

using testing::IsEmpty;

namespace {

// The parameter is the file name of a theme. A test calls look() first and then sends the command
// that opens the dialog, since the answer has to be waiting when the dialog appears.
class MessageDialogs : public testing::TestWithParam<const char*> {
 protected:
  // The theme is set before the shell is made. That is why the shell is an optional: a plain
  // member would be constructed before this body runs.
  MessageDialogs() {
    MailShell::prepare();
    CString theme = GetParam();
    SetCurrentTheme(theme);
    shell.emplace();
  }
  // The body of a destructor runs before the members go, so the shell is still there during this
  // check.
  ~MessageDialogs() override { EXPECT_THAT(platform::test::unanswered(), IsEmpty()); }

  // Looks at the next dialog of that kind and ends it with a button.
  static void look(int dialogNumber, const std::string& name, int button = IDCANCEL) {
    // The name and the button are captured by value, because the answer runs after look() has
    // returned.
    platform::test::answer(dialogNumber, [=](HWND dialog) {
      // The first five characters of the parameter tell the themes apart: "SK001.DLL" gives
      // "address-book-SK001".
      savePicture(dialog, name + "-" + std::string(GetParam(), 5));
      EXPECT_THAT(layoutFaults(dialog), IsEmpty()) << name;
      SendMessage(dialog, WM_COMMAND, static_cast<WPARAM>(button), 0);
    });
  }

  std::optional<MailShell> shell;
};

TEST_P(MessageDialogs, OfTheMailbox) {
  fillWithMailOfAllKinds(MailShell::inbox());
  unsigned int id = 0;
  GetMailEngine().GetAddressBook().AddPerson("Bob Miller", "bob@example.org", id);
  MailboxWindow mailbox;
  look(IDD_PERSON_LIST_EDITOR, "address-book");
  mailbox.command(ID_EDIT_ADDRESS_BOOK);
  look(IDD_PERSON_LIST_EDITOR, "blocked-senders");
  mailbox.command(ID_EDIT_BLOCKED_SENDERS);
  look(IDD_RENAME_FOLDER, "new-folder");
  mailbox.command(ID_NEW_FOLDER);
  look(IDD_SELECT_FOLDER, "select-folder");
  // This command goes to the parent of the list, not to the frame as the others do.
  SendMessage(GetParent(mailbox.list), WM_COMMAND, ID_LIST_MOVE, 0);
}

TEST_P(MessageDialogs, OfReceivedMail) {
  const MessageWindow read = openMail(mailWithAttachments(10));
  look(IDD_MESSAGE_SOURCE, "source");
  read.command(ID_MESSAGE_VIEW_SOURCE);
  look(IDD_SAVE_ATTACHMENTS, "save-attachments");
  read.command(ID_SAVE_ATTACHMENTS);
  CListCtrl& files = *static_cast<CListCtrl*>(CWnd::FromHandlePermanent(read.find(attachmentList)));
  // Rows count from zero, so row 3 is the fourth name in mailWithAttachments().
  files.SetItemState(3, LVIS_SELECTED, LVIS_SELECTED);  // run.vbs
  look(IDD_ATTACHMENT_WARNING, "attachment-warning");
  files.SendMessage(WM_COMMAND, ID_ATTACHMENT_OPEN);
  look(IDD_PERSON_PROPERTIES, "person-properties");
  // The choice is prepared before the click, for the menu opens as a result of it.
  platform::test::chooseFromMenu(UINT{ID_ADDRESS_PROPERTIES});
  // The point lies within the field, 12 to the right and 8 down, and becomes a screen position for
  // the click.
  POINT place{12, 8};
  ClientToScreen(read.find(toField), &place);
  platform::test::click(place, platform::test::MouseButton::right);
  MailShell::idle();
  EXPECT_EQ(platform::test::opened().back().number, IDD_PERSON_PROPERTIES);
}

TEST_P(MessageDialogs, OfWrittenMail) {
  unsigned int id = 0;
  // Two people share one name, so "John Smith" alone does not tell which address is meant.
  for (const char* const address : {"john@example.org", "john.smith@work.example"})
    GetMailEngine().GetAddressBook().AddPerson("John Smith", address, id);
  const MessageWindow window = writeMail();
  ASSERT_TRUE(window.waitForText(writtenPage, ""));
  look(IDD_INSERT_LINK, "link");
  window.command(ID_INSERT_LINK);
  // look() cancels the dialog that sending brings up, so the message must not leave and its window
  // must stay.
  const auto sendTo = [&](const char* name) {
    SetWindowText(window.find(toField), name);
    window.command(ID_MESSAGE_SEND);
    EXPECT_TRUE(window.isOpen());
  };
  look(IDD_MULTIPLE_MATCHES, "matches");
  sendTo("John Smith");
  look(IDD_SUGGESTIONS, "suggestions");
  // Nobody added above has this name, so suggestions are expected instead of a choice between
  // matches.
  sendTo("Joh Miller");
  // The question about the draft comes while WM_CLOSE is being handled, so its answer has to be
  // ready before.
  answerBox("save this message to your Drafts", 1);
  window.frame->SendMessage(WM_CLOSE);
}

INSTANTIATE_TEST_SUITE_P(Themes, MessageDialogs, testing::Values("SK001.DLL", "SK002.DLL"));

}  // namespace
