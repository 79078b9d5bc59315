// The mail client on a full disk, and with mail that is made to hurt it.
#include "platform/kernel/files/files.h"
#include "platform/windows/manager/input/drop.h"
#include "tests/servers/mail_servers/pop3_server.h"
#include "tests/servers/web_server/web_server.h"
#include "tests/suite/postview/mailbox_window.h"
#include "tests/suite/postview/message_window.h"

namespace {

using testing::HasSubstr;

// Changes drive C alone and keeps its total size fixed. The shift makes bytes of the megabytes: 5
// becomes 5,242,880 and 500 becomes 524,288,000. An argument above 1907 would claim more free
// space than the drive has.
void leaveOnDisk(ULONGLONG megabytes) {
  for (platform::Drive drive : platform::drives()) {
    if (drive.letter != 'C') continue;
    drive.totalBytes = 2'000'000'000;
    drive.freeBytes = megabytes << 20;
    EXPECT_TRUE(platform::defineDrive(drive));
  }
}

// Counts all messages of the folder, read or not, unlike the number in the tree's label.
DWORD countIn(DWORD folder) { return GetMailFolderTree().GetTotalMessageCount(folder); }

TEST(MailOnAFullDisk, StaysInItsWindowUntilItCanBeSaved) {
  MailShell::prepare();
  MailShell shell;
  const DWORD drafts = GetMailFolderTree().GetDraftsFolderID();
  const MessageWindow window = writeMail();
  SetFocus(window.find(subjectField));
  platform::test::type("Sunday");
  MailShell::idle();
  leaveOnDisk(5);
  // The box comes up inside the SendMessage below, which returns only when it is closed, so its
  // answer has to be ready beforehand. The same holds for the answers before each WM_CLOSE.
  answerBox("low on disk space");
  window.frame->SendMessage(WM_TIMER, 670);  // it saves by itself
  // Closing now leads through three boxes: the question, the warning and the failure. After the
  // failure the window must stay, since it holds the one copy of what was typed.
  answerBox("save this message to your Drafts");
  answerBox("low on disk space");
  answerBox("could not be saved");
  window.frame->SendMessage(WM_CLOSE);
  // An assertion that ends the test, because the lines after it talk to this window.
  ASSERT_TRUE(window.isOpen());
  EXPECT_EQ(window.text(subjectField), "Sunday");
  EXPECT_EQ(countIn(drafts), 1u);

  leaveOnDisk(500);
  answerBox("save this message to your Drafts");
  window.frame->SendMessage(WM_CLOSE);
  EXPECT_FALSE(window.isOpen());
  // Still one: saving with enough room adds no second draft beside the one that was there before.
  EXPECT_EQ(countIn(drafts), 1u);
  EXPECT_THAT(platform::test::unanswered(), testing::IsEmpty());
}

TEST(MailOnAFullDisk, OutlastsAChangeOfTheProfileThatNobodyWasAskedAbout) {
  MailShell::prepare();
  MailShell shell;
  const DWORD drafts = GetMailFolderTree().GetDraftsFolderID();
  RewriteFile("C:\\plan.txt", "The plan");
  {
    // This first window lives in a block of its own. It saves the letter by command and can then
    // be closed without a prepared answer, since nothing has changed after the saving.
    const MessageWindow window = writeMail();
    platform::dropFiles(window.find(attachmentList), {5, 5}, {"C:\\plan.txt"});
    MailShell::idle();
    window.command(ID_FILE_SAVE);
    window.frame->SendMessage(WM_CLOSE);
  }
  // With the file gone from the disk, the attachment found at the end can come only from the saved
  // draft.
  DeleteFile("C:\\plan.txt");
  MailboxWindow mailbox;
  mailbox.open("Drafts (1)");
  // Opens the draft for writing again, so the window below holds a changed copy of a message that
  // is already in the folder.
  mailbox.command(ID_MAIL_READ);
  const MessageWindow window(IDR_WRITE_MAIL);
  SetFocus(window.find(subjectField));
  platform::test::type("Sunday");
  MailShell::idle();

  leaveOnDisk(5);
  // No question to save is expected here: the change of profile tries to save by itself, fails for
  // lack of room, and the window must remain with its text.
  answerBox("low on disk space");
  answerBox("could not be saved");
  MailShell::entry<int(const char*)>("LoadNewProfile")(profileName);
  MailShell::idle();
  ASSERT_TRUE(window.isOpen());
  EXPECT_EQ(window.text(subjectField), "Sunday");
  leaveOnDisk(500);
  answerBox("save this message to your Drafts");
  window.frame->SendMessage(WM_CLOSE);
  EXPECT_FALSE(window.isOpen());

  // The failed attempt must not have cost the earlier draft, so that one is still there and the
  // new one comes after it. The tail is the one to look into.
  CList<DWORD, DWORD> messages;
  GetMailFolderTree().GetMessageIDs(drafts, messages);
  ASSERT_EQ(messages.GetCount(), 2) << "as it was saved before, and as it is now";
  CString file;
  CAttachmentList files;
  // The message stays open until CloseMessage below, as its attachment is taken out in between.
  // The attachment was never touched in the second window and must have been carried into the new
  // draft.
  EXPECT_TRUE(GetMessageMgr().OpenMessage(drafts, messages.GetTail(), file));
  GetMessageMgr().GetAttachmentsInMessage(drafts, messages.GetTail(), files);
  ASSERT_EQ(files.GetCount(), 1);
  EXPECT_TRUE(files.GetHead()->SaveAttachmentToFile("C:\\kept.txt", TRUE, GetMessageMgr()));
  EXPECT_EQ(contentOf("C:\\kept.txt"), "The plan");
  GetMessageMgr().CloseMessage(drafts, messages.GetTail());
}

TEST(MailOnAFullDisk, KeepsContactsAndFiltersBeforeThePerson) {
  MailShell::prepare();
  MailShell shell;
  MailboxWindow mailbox;
  // The answers are nested in the way the dialogs are. The command below opens the list editor,
  // whose answer prepares one for the person's dialog and then presses Add, which opens that
  // dialog. Each answer has to be registered before the call that brings its dialog up.
  platform::test::answer(IDD_PERSON_LIST_EDITOR, [](HWND editor) {
    platform::test::answer(IDD_EDIT_PERSON, [](HWND dialog) {
      SetDlgItemText(dialog, IDC_DISPLAY_NAME, "Zoe");
      SetDlgItemText(dialog, IDC_ADDRESS, "zoe@example.org");
      leaveOnDisk(0);
      answerBox("could not be saved");
      SendMessage(dialog, WM_COMMAND, IDOK, 0);
      // The first OK fails on the full disk and must leave the dialog with what was entered; the
      // second has room and closes it. Inside a lambda a failed assertion leaves just the lambda,
      // not the test.
      ASSERT_TRUE(IsWindow(dialog));
      leaveOnDisk(500);
      SendMessage(dialog, WM_COMMAND, IDOK, 0);
    });
    SendMessage(editor, WM_COMMAND, IDC_ADD, 0);
    SendMessage(editor, WM_COMMAND, IDCANCEL, 0);
  });
  mailbox.command(ID_EDIT_ADDRESS_BOOK);
  EXPECT_TRUE(GetAddressBook().AddressIsInList("zoe@example.org"));

  platform::test::answer(IDD_FILTER_EDITOR, [](HWND editor) {
    leaveOnDisk(0);
    answerBox("could not be saved", 1);
    // The same pattern as with the person: closing saves the filters, so with no room the editor
    // must stay open, and the same command works once there is space.
    SendMessage(editor, WM_COMMAND, IDC_CLOSE_EDITOR, 0);
    ASSERT_TRUE(IsWindow(editor));
    leaveOnDisk(500);
    SendMessage(editor, WM_COMMAND, IDC_CLOSE_EDITOR, 0);
  });
  mailbox.command(ID_EDIT_FILTERS);
  EXPECT_THAT(platform::test::unanswered(), testing::IsEmpty());
}

TEST(MailOnAFullDisk, SaysWhyItIsntShownAndIsShownOnceThereIsRoom) {
  // The number of the control within the mailbox window in which the preview is shown.
  constexpr int previewPage = 7027;
  MailShell::prepare();
  MailShell shell;
  // Each text is both subject and body. So the subject of a selected row tells what its preview
  // must contain, whatever the order of the rows.
  for (const char* const text : {"Come on Sunday", "Come on Monday"})
    shell.add(shell.inbox(),
              letter("Bob <bob@example.org>", text, "Mon, 14 May 2001 18:03:27 +0000", text));
  MailboxWindow mailbox;
  const MessageWindow preview(IDR_MAILBOX);
  mailbox.select({0});
  EXPECT_TRUE(preview.waitForText(previewPage, "Come on"));
  leaveOnDisk(0);
  // The other row is selected, because its preview hasn't been made yet and needs room on the
  // disk. The reason must be shown in place of the mail.
  mailbox.select({1});
  EXPECT_TRUE(preview.waitForText(previewPage, "your disk may be full"));
  leaveOnDisk(500);
  // The same row once more: the failure must not be remembered, so the preview is made anew and
  // shows the mail's own text.
  mailbox.select({1});
  EXPECT_TRUE(preview.waitForText(previewPage, mailbox.selected().front().c_str()));
}

TEST(MailOnAFullDisk, WaitsOnTheServerAndCanBeDeletedForGood) {
  Pop3Server server;
  server.deliver(
      "ann", letter("Bob <bob@example.org>", "new", "Mon, 14 May 2001 18:03:27 +0000", "Hello\r\n")
                 .GetString());
  MailShell::prepare(server.port());
  MailShell shell;
  const DWORD trash = GetMailFolderTree().GetTrashFolderID();
  // Their number matters for the label "Trash (40)" below, which carries the unread ones.
  for (int i = 0; i < 40; ++i)
    shell.add(trash, letter("Bob <bob@example.org>", "old", "Mon, 14 May 2001 18:03:27 +0000", ""));
  MailboxWindow mailbox;
  const auto isOver = [] { return !GetMailCommunicator().IsCommunicating(); };
  // With too little room nothing is fetched, and the mail must then remain on the server, where it
  // is the only copy.
  leaveOnDisk(5);
  answerBox("low on disk space");
  mailbox.command(ID_RECEIVE_MAIL);
  EXPECT_TRUE(shell.idleUntil(isOver));
  EXPECT_EQ(server.mailsOf("ann"), 1);

  mailbox.open("Trash (40)");
  EXPECT_TRUE(shell.idleUntil([&] { return mailbox.count() == 40; }));
  SetFocus(mailbox.list);
  mailbox.command(ID_EDIT_SELECT_ALL);
  // Deleting from the Trash is final and asks first. It is done while the disk is still low, since
  // this is how a person would make room.
  answerBox("permanently");
  mailbox.command(ID_MAIL_DELETE);
  EXPECT_TRUE(shell.idleUntil([&] { return mailbox.count() == 0 && countIn(trash) == 0; }));

  leaveOnDisk(500);
  mailbox.command(ID_RECEIVE_MAIL);
  // Two are the welcome and the new mail. Now that it has been stored, it is gone from the server,
  // as the next line checks.
  EXPECT_TRUE(shell.idleUntil([&] { return isOver() && countIn(shell.inbox()) == 2; }));
  EXPECT_EQ(server.mailsOf("ann"), 0);
}

TEST(HostileMail, IsAnsweredAndSavedWhileItsPicturesAreOnTheirWay) {
  MailShell::prepare();
  MailShell shell;
  const WebServer server;
  // The picture's address leads to the test's own server. The page must be usable for an answer
  // without waiting for it.
  const std::string body = "<html><body><p>The sea</p><img src=\"" + server.address("/hang") +
                           "\"></body></html>";
  const MessageWindow mail =
      openMail(mailOf("Subject: Sea\r\nContent-Type: text/html\r\n", body.c_str()));
  mail.command(ID_MESSAGE_REPLY);
  const MessageWindow answer(IDR_WRITE_MAIL);
  CComPtr<IHTMLDocument2> page;
  // The way from the window to its document: the control's COM interface is asked for IDHTMLEdit,
  // and that for the DOM. A null page means that the editor isn't ready to be written in. Nothing
  // here waits, as the question is whether it is ready at once.
  CComQIPtr<IDHTMLEdit>(CWnd::FromHandlePermanent(answer.find(writtenPage))->GetControlUnknown())
      ->get_DOM(&page);
  EXPECT_TRUE(page) << "nobody can write yet";
  answer.command(ID_FILE_SAVE);
  EXPECT_EQ(countIn(GetMailFolderTree().GetDraftsFolderID()), 1u);
}

TEST(HostileMail, OpensWhateverItsSize) {
#ifdef __SANITIZE_THREAD__  // its memory is copied whenever a long header grows by a line
  constexpr int longHeader = 200'000;
#else
  constexpr int longHeader = 1'000'000;
#endif
  MailShell::prepare();
  MailShell shell;
  std::string parts = "--x\r\nContent-Type: text/plain\r\n\r\nmany\r\n";
  for (int i = 0; i < 5000; ++i) {
    // The doubled backslashes are escapes twice over, for C++ and for the quoted name in the
    // header, so the first name reads ..\..\windows\0.exe. The list must show it as plain "0.exe";
    // its single byte counts as 1 KB.
    parts += "--x\r\nContent-Type: application/octet-stream; name=\"..\\\\..\\\\windows\\\\" +
             std::to_string(i) + ".exe\"\r\n\r\nx\r\n";
  }
  std::string people = "To: a@example.org";
  for (int i = 0; i < longHeader / 20; ++i)
    people += ",\r\n p" + std::to_string(i) + "@example.org";
  const std::string subject = "Subject: " + std::string(longHeader, 's') + "\r\n";
  const std::string mails[] = {
      "From: a@x.org\r\nContent-Type: multipart/mixed; boundary=x\r\n\r\n" + parts + "--x--\r\n",
      "From: a@x.org\r\n" + people + "\r\n\r\nmany\r\n",
      "From: a@x.org\r\n" + subject + "\r\nmany\r\n",
  };
  // The loop runs over an array by reference, so the address of mail tells its place: it equals
  // mails for the first one, which has the attachments, and the difference numbers the pictures 0
  // to 2. Each mail has "many" as its text, which shows that the body was reached behind all that
  // precedes it.
  for (const std::string& mail : mails) {
    const MessageWindow window = openMail(mail.c_str());
    EXPECT_TRUE(window.waitForText(readBody, "many"));
    if (&mail == mails) {
      const auto& files =
          *static_cast<CListCtrl*>(CWnd::FromHandlePermanent(window.find(attachmentList)));
      EXPECT_EQ(files.GetItemCount(), 5000);
      EXPECT_EQ(files.GetItemText(0, 0), "0.exe (1 KB)");
    }
    savePicture(shell.frame(), "hostile-" + std::to_string(&mail - mails));
    window.frame->SendMessage(WM_CLOSE);
    shell.add(shell.inbox(), mail.c_str());
  }
  MailboxWindow mailbox;
  // The three mails and the welcome. Each is then selected in turn, so that the mailbox has to
  // show them as well, and not just a window of their own.
  EXPECT_EQ(mailbox.count(), 4);
  for (int row = 0; row < mailbox.count(); ++row) mailbox.select({row});
  savePicture(shell.frame(), "hostile-list");
}

}  // namespace
