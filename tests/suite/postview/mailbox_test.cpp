// The MailBox window as a person uses it.
#include "tests/suite/postview/mailbox_window.h"
#include "tests/suite/postview/message_window.h"
#include "tests/support/dialog_layout.h"

using platform::test::pressKey;
using testing::Contains;
using testing::ElementsAre;
using testing::IsEmpty;

namespace {

// The days count up from 1 May, so a later subject is a newer message, and the list shows the
// newest on top: {"one", "two", "three"} reads three, two, one. The count begins anew with the
// next call. The body repeats the subject, by which the preview test knows what is shown.
void fill(DWORD folder, std::initializer_list<const char*> subjects) {
  int day = 0;
  for (const char* const subject : subjects) {
    CString date;
    date.Format("Tue, %02d May 2001 08:00:00 +0000", ++day);
    MailShell::add(folder, letter("Bob Miller <bob@example.org>", subject, date,
                                  "Hello from " + CString(subject)));
  }
}

}  // namespace

TEST(Mailbox, ShowsFoldersMessagesAndTheSelectedOne) {
  MailShell::prepare();
  MailShell shell;
  fillWithMailOfAllKinds(shell.inbox());
  MailboxWindow mailbox;
  savePicture(shell.frame(), "mailbox");
  // Nine letters were added and the shell brings a "Welcome" of its own, which makes ten.
  EXPECT_THAT(mailbox.folders(), Contains("Inbox (10)"));
  // Column 0 holds the sender and column 1 the subject. The newest letter, Zoe's of 18 May, is in
  // row 0; "Plans" of 16 May has four newer ones above it and so stands in row 4.
  EXPECT_EQ(mailbox.text(0, 0), "Zoe");
  EXPECT_EQ(mailbox.text(4, 1), "Plans");
  // Nothing was selected by the test: the window picks the top row when it opens.
  EXPECT_THAT(mailbox.selected(), ElementsAre("The pictures"));
  EXPECT_EQ(mailbox.status(0), "10 message(s) (10 unread), 1 selected");
}

TEST(Mailbox, ShowsInTheOtherThemeWithSmallTools) {
  MailShell::prepare();
  CString theme = "SK002.DLL";
  // The theme is chosen before the shell exists, so that the windows are made with it from the
  // start.
  SetCurrentTheme(theme);
  MailShell shell;
  fillWithMailOfAllKinds(shell.inbox());
  MailboxWindow mailbox;
  const HWND bar = mailbox.toolBar();
  CRect large, small;
  GetWindowRect(bar, large);
  mailbox.command(CToolBarMDIChildWnd::smallToolBarCommand);
  mailbox.command(CToolBarMDIChildWnd::textLabelsCommand);
  GetWindowRect(bar, small);
  // The height is taken after both commands, so this tells what they do together and not which of
  // them lowers the bar.
  EXPECT_LT(small.Height(), large.Height());
  mailbox.frame->SendMessage(WM_SYSCOMMAND, SC_MAXIMIZE);
  mailbox.select({7});
  EXPECT_EQ(mailbox.text(7, 1), "Ten roses for a small garden");
  // Only a run that wants pictures pays for these nine seconds. The checks below concern the tool
  // bar and do not depend on the page.
  if (getenv("QUORVANTA_PICTURES")) {
    const DWORD start = GetTickCount();
    shell.idleUntil([start] { return GetTickCount() - start > 9000; });  // the page comes late
  }
  savePicture(shell.frame(), "mailbox-small-tools");
  // One command hides the bar and shows it again. The handle is kept over both, so the bar must be
  // hidden and not destroyed.
  mailbox.command(CToolBarMDIChildWnd::showToolBarCommand);
  EXPECT_FALSE(IsWindowVisible(bar));
  mailbox.command(CToolBarMDIChildWnd::showToolBarCommand);
  EXPECT_TRUE(IsWindowVisible(bar));
}

TEST(Mailbox, IsNotCutOffInANarrowWindow) {
  MailShell::prepare();
  MailShell shell;
  MailboxWindow mailbox;
  mailbox.frame->SendMessage(WM_SYSCOMMAND, SC_MAXIMIZE);
  // The shell shrinks after the mailbox was maximized, so the mailbox has to follow a change of
  // size and not just fit once. SWP_NOMOVE leaves the position alone, so the two zeros do nothing.
  SetWindowPos(shell.frame(), nullptr, 0, 0, 400, 400, SWP_NOMOVE | SWP_NOZORDER);
  shell.idle();
  CRect room, own;
  // The room is the client area of the mailbox's parent, which is smaller than the 400 by 400 of
  // the whole shell window.
  mailbox.frame->GetParent()->GetClientRect(room);
  mailbox.frame->GetClientRect(own);
  EXPECT_LE(own.Width(), room.Width());
  EXPECT_LE(own.Height(), room.Height());
}

TEST(Mailbox, AfterADeletionTheNextMessageIsSelectedAndNewMailChangesNothing) {
  MailShell::prepare();
  MailShell shell;
  fill(shell.inbox(), {"one", "two", "three", "four", "five"});
  MailboxWindow mailbox;
  ASSERT_THAT(mailbox.subjects(),
              ElementsAre("five", "four", "three", "two", "one", testing::StartsWith("Welcome")));
  // Rows 2 and 3 are "three" and "two". Once they are gone "one" moves up into row 2 and gets the
  // selection.
  mailbox.select({2, 3});
  pressKey(VK_DELETE);
  shell.receive(
      letter("Zoe <zoe@example.org>", "news", "Wed, 23 May 2001 08:00:00 +0000", "Hello\r\n"));
  // Six less the two deleted and with the one received make five. The news goes in at the top, so
  // "one" is then in row 3, and the selection has to move along with the message instead of
  // staying with the row number.
  EXPECT_TRUE(shell.idleUntil([&] { return mailbox.count() == 5; }));
  EXPECT_THAT(mailbox.subjects(),
              ElementsAre("news", "five", "four", "one", testing::StartsWith("Welcome")));
  EXPECT_THAT(mailbox.selected(), ElementsAre("one"));

  // The last row is "Welcome". With nothing below it, the selection falls back to the row above.
  pressKey(VK_END);
  shell.idle();
  pressKey(VK_DELETE);
  EXPECT_TRUE(shell.idleUntil([&] { return mailbox.count() == 4; }));
  EXPECT_THAT(mailbox.selected(), ElementsAre("one")) << "there is none below";
  // "two", "three" and "Welcome" lie in the Trash. The moves are finished in the background, hence
  // the wait.
  EXPECT_TRUE(shell.idleUntil([&] {
    return GetMailFolderTree().GetTotalMessageCount(GetMailFolderTree().GetTrashFolderID()) == 3;
  }));
}

// When a message goes by itself the next one is selected, also behind a question.
TEST(Mailbox, DeletesOnlyWhatThePersonWasAskedAbout) {
  MailShell::prepare();
  MailShell shell;
  const DWORD trash = GetMailFolderTree().GetTrashFolderID();
  // These go straight into the Trash, where a deletion is for good and is asked about first. The
  // list reads three, two, one.
  fill(trash, {"one", "two", "three"});
  MailboxWindow mailbox;
  mailbox.open("Trash (3)");
  EXPECT_TRUE(shell.idleUntil([&] { return mailbox.count() == 3; }));
  mailbox.select({1});
  // The answer is set up before the key is pressed, because the question is open and waiting while
  // pressKey is still at work. While it is open "two", the message it is about, disappears by
  // other means, and the selection moves on to "one".
  platform::test::answer(IDD_MESSAGE_BOX, [&](HWND box) {
    CMessageIDs messages;
    GetMailFolderTree().GetMessageIDs(trash, messages);
    GetMessageMgr().PermanentlyDeleteMessage(trash, messages.GetAt(messages.FindIndex(1)));
    EXPECT_TRUE(shell.idleUntil([&] { return mailbox.count() == 2; }));
    EXPECT_THAT(mailbox.selected(), ElementsAre("one"));
    // Agreeing now must not touch "one", although it is the selected message by this time.
    SendMessage(box, WM_COMMAND, IDC_MESSAGE_BUTTON, 0);
  });
  pressKey(VK_DELETE);
  shell.idle();
  mailbox.select({0});
  answerBox("permanently");
  pressKey(VK_DELETE);
  EXPECT_TRUE(shell.idleUntil([&] { return mailbox.count() == 1; }));
  // Here "three" was deleted on purpose. That "one" is left shows that the first question took
  // nothing in place of the vanished "two"; the count alone would not tell the two apart.
  EXPECT_THAT(mailbox.subjects(), ElementsAre("one"));
}

TEST(Mailbox, TheListStaysWhereThePersonReadsWhenMailArrives) {
  MailShell::prepare();
  MailShell shell;
  // With one call for each message they all bear the date of 1 May; sixty in one call would run
  // past the end of the month. The temporary string lives until the call is over, which is long
  // enough for fill.
  for (int i = 0; i < 60; ++i) fill(shell.inbox(), {std::to_string(i).c_str()});
  MailboxWindow mailbox;
  const auto topIndex = [&] {
    return static_cast<int>(SendMessage(mailbox.list, LVM_GETTOPINDEX, 0, 0));
  };
  const auto receive = [&] {
    const int before = mailbox.count();
    shell.receive(
        letter("Zoe <zoe@example.org>", "news", "Wed, 23 May 2001 08:00:00 +0000", "Hello\r\n"));
    // The position is read only after the list has taken the message in; before that an unchanged
    // position would prove nothing.
    EXPECT_TRUE(shell.idleUntil([&] { return mailbox.count() == before + 1; }));
  };
  receive();
  EXPECT_EQ(topIndex(), 0) << "the new one shows";
  // FALSE asks for the whole row to be in view, so the list scrolls down until row 40 shows
  // completely.
  SendMessage(mailbox.list, LVM_ENSUREVISIBLE, 40, FALSE);
  const int top = topIndex();
  // If the window were tall enough for all rows nothing would have scrolled, and the check below
  // would pass without meaning.
  ASSERT_GT(top, 0);
  // The text is remembered and not the index: a new row at the top pushes the others down by one,
  // so what was in row 20 is in row 21 afterwards. The numbered subjects differ, so the text names
  // one row.
  const std::string first = mailbox.text(top, 1);
  receive();
  EXPECT_EQ(mailbox.text(topIndex(), 1), first);
}

TEST(Mailbox, NewMailWithoutADateIsSeenAtTheTop) {
  MailShell::prepare();
  MailShell shell;
  fill(shell.inbox(), {"old"});
  MailboxWindow mailbox;
  // Written by hand because letter() puts a Date line into each message. The three rows awaited
  // are this one, "old" and "Welcome".
  shell.receive("From: bob@example.org\r\nSubject: new\r\n\r\nHello\r\n");
  EXPECT_TRUE(shell.idleUntil([&] { return mailbox.count() == 3; }));
  EXPECT_EQ(mailbox.subjects().front(), "new");
}

TEST(Mailbox, WhatThePersonDoesComesBeforeAFloodOfMessages) {
  MailShell::prepare();
  MailShell shell;
  fill(shell.inbox(), {"one", "two", "three"});
  MailboxWindow mailbox;
  mailbox.select({1});
  CMessageIDs messages;
  // Copying the inbox into itself makes its mail grow with each round, so a few rounds give
  // thousands. The loop does not wait for the list in between, so the work for the list piles up.
  while (messages.GetCount() < 2000) {
    GetMailFolderTree().GetMessageIDs(shell.inbox(), messages);
    EXPECT_TRUE(
        GetMessageMgr().CopyMultipleMessages(shell.inbox(), messages, shell.inbox(), nullptr));
  }
  // Row 1 is selected, so Home has to bring the selection to row 0.
  pressKey(VK_HOME);
  // Searching from -1 gives the first selected row, or -1 if there is none.
  const auto selectedRow = [&] {
    return SendMessage(mailbox.list, LVM_GETNEXTITEM, static_cast<WPARAM>(-1), LVNI_SELECTED);
  };
  while (selectedRow() != 0 && mailbox.count() < 2000) AfxPumpMessage();
  // The loop above ends when the key has taken effect or when 2000 rows are there. Fewer rows mean
  // that the key was served while messages were still waiting to be listed.
  EXPECT_LT(mailbox.count(), 2000);
}

TEST(Mailbox, MessagesAreDraggedToFoldersAndCopiedWithCtrl) {
  MailShell::prepare();
  MailShell shell;
  TFolderInfo* work = nullptr;
  CMailFolderTree& folders = GetMailFolderTree();
  ASSERT_TRUE(folders.CreateNewFolder(folders.GetRootFolderID(), "Work", work));
  fill(shell.inbox(), {"one", "two", "three"});
  MailboxWindow mailbox;
  // Rows 0 and 1 are "three" and "two". When they have moved, "one" and "Welcome" remain, and the
  // next message is selected as after a deletion.
  mailbox.select({0, 1});
  mailbox.dragTo("Work");
  EXPECT_TRUE(shell.idleUntil([&] { return mailbox.count() == 2; }));
  EXPECT_THAT(mailbox.selected(), ElementsAre("one"));
  // The key has to be down for the whole drag, with the drop at its end, and up again before the
  // next one, which is to be a plain drag.
  platform::test::holdKey(VK_CONTROL);
  // The label now carries the two unread messages, and folders are found by their exact label. The
  // copy of "one" brings Work to three while the inbox keeps its two.
  mailbox.dragTo("Work (2)");
  platform::test::releaseKey(VK_CONTROL);
  EXPECT_TRUE(
      shell.idleUntil([&] { return folders.GetTotalMessageCount(work->m_dwFolderID) == 3; }));
  EXPECT_EQ(mailbox.count(), 2);
  mailbox.dragTo("My MailBox");
  shell.idle();
  EXPECT_EQ(mailbox.count(), 2) << "that is no place for messages";
}

TEST(Mailbox, PreviewsTheMessageWhereTheKeysComeToRest) {
  MailShell::prepare();
  MailShell shell;
  // The list has nine rows with "Welcome" at the bottom. Six steps down from row 0 end at row 6,
  // which is "2", and six up end at "8" again, so the selection rests on a letter whose body says
  // "Hello from". Subjects of one digit keep one text from being the beginning of another.
  fill(shell.inbox(), {"1", "2", "3", "4", "5", "6", "7", "8"});
  const MailboxWindow mailbox;
  const MessageWindow preview(IDR_MAILBOX);
  constexpr int previewPage = 7027;
  for (int round = 0; round < 10; ++round) {
    for (int i = 0; i < 6; ++i) {
      pressKey(round % 2 ? VK_UP : VK_DOWN);
      // As fast as a key repeats.
      const DWORD begin = GetTickCount();
      // Messages are handled during the 25 ms, so the preview may begin to load a letter that the
      // next key leaves again.
      MailShell::idleUntil([&] { return GetTickCount() - begin > 25; });
    }
    const std::string subject = mailbox.selected().front();
    // The preview follows later than the selection, so the text is waited for. A page left over
    // from a row that was passed on the way would make this fail.
    EXPECT_TRUE(preview.waitForText(previewPage, ("Hello from " + subject).c_str())) << round;
  }
}

TEST(Mailbox, ShowsWhatIsOpenInTheFontThatIsChosen) {
  MailShell::prepare();
  // The plain text format is saved to the profile before the shell starts, so the letter written
  // below is in the format whose font is changed.
  CMail settings;
  settings.Load(profileName);
  settings.SetWriteMessgeFormat(1);  // plain text
  settings.Save();
  MailShell shell;
  fill(shell.inbox(), {"1"});
  const MailboxWindow mailbox;
  const MessageWindow preview(IDR_MAILBOX), letter = openMail(mailOf("", "Hello from Bob"));
  const auto height = [](const MessageWindow& window, int page) {
    return window.placeOf(page, "Hello from").Height();
  };
  const MessageWindow written = writeMail();
  // The height of a line is the distance between the tops of the first and the second line, which
  // is why the text set below must contain a line break.
  const auto lineHeight = [&written] {
    auto& text = *static_cast<CRichEditCtrl*>(CWnd::FromHandlePermanent(written.find(writtenText)));
    return text.GetCharPos(text.LineIndex(1)).y - text.GetCharPos(0).y;
  };
  SetWindowText(written.find(writtenText), "Dear Bob,\r\n");
  constexpr int previewPage = 7027;
  // Both pages have to show their text before they are measured; a height taken too early would
  // make the comparison with twice its size worthless.
  ASSERT_TRUE(preview.waitForText(previewPage, "Hello from"));
  ASSERT_TRUE(letter.waitForText(readBody, "Hello from"));
  const int before = height(preview, previewPage), writtenBefore = lineHeight();
  settings.SetReadPlaintextFontSize(300);
  settings.SetWritePlaintextFontSize(300);
  settings.Save();
  // The windows are open already, so the shell is told that the settings of this profile have
  // changed, after they were saved.
  MailShell::entry<LONG(const char*)>("NotifyCfgChange")(profileName);
  EXPECT_TRUE(MailShell::idleUntil([&] { return height(preview, previewPage) > before * 2; }));
  EXPECT_TRUE(MailShell::idleUntil([&] { return height(letter, readBody) > before * 2; }));
  EXPECT_GT(lineHeight(), writtenBefore * 2);
  // The written letter is still open with text in it when the test ends, so the question about it
  // gets its answer beforehand.
  answerBox("save this message to your Drafts", 1);
}

// Nothing else reminds of a letter that waits to be corrected or finished.
TEST(Mailbox, ALookAtADraftLeavesItCounted) {
  MailShell::prepare();
  CMail settings;
  settings.Load(profileName);
  // Without a delay a message counts as read as soon as it is looked at. With a longer one the
  // draft could stay unread merely because the test was quicker.
  settings.SetMarkAsReadSeconds(0);
  settings.Save();
  MailShell shell;
  fill(shell.inbox(), {"1"});
  CMessageInfo header;
  header.m_strSubject = "Plans";
  CString body = "Dear Bob,", none;
  CAttachmentList noFiles;
  DWORD draft = 0;
  ASSERT_TRUE(GetMessageMgr().CreateDraftInFolder(
      &header, body, none, noFiles, GetMailFolderTree().GetDraftsFolderID(), draft, ""));
  MailboxWindow mailbox;
  mailbox.open("Drafts (1)");
  EXPECT_TRUE(MessageWindow(IDR_MAILBOX).waitForText(7027, "Dear Bob"));
  const DWORD begin = GetTickCount();
  // Once the text shows, another 50 ms are given in which a wrong marking would happen, so that
  // the check does not come before it.
  MailShell::idleUntil([&] { return GetTickCount() - begin > 50; });
  EXPECT_TRUE(mailbox.showsFolder("Drafts (1)"));
}

TEST(Mailbox, IsWorkedByTheKeyboardAlone) {
  MailShell::prepare();
  MailShell shell;
  fill(shell.inbox(), {"one", "two", "three"});
  MailboxWindow mailbox;
  EXPECT_EQ(GetFocus(), mailbox.list);
  SetFocus(mailbox.tree);
  pressKey(VK_TAB);
  shell.idle();
  EXPECT_EQ(GetFocus(), mailbox.list);
  // Control 7027 is the page itself. Its parent is the pane that draws the mark and within which
  // the focus lies.
  const HWND preview = GetParent(mailbox.find(mailbox.frame->m_hWnd, 7027));
  // The mark is recognized by one dark blue pixel near the left edge of the pane, so a change of
  // its colour or place has to be followed here.
  const auto isMarked = [preview] {
    return platform::test::screenshot(preview).pixel(3, 50) == qRgb(0, 0, 127);
  };
  EXPECT_FALSE(isMarked());
  pressKey(VK_TAB);
  shell.idle();
  EXPECT_TRUE(isMarked());
  EXPECT_TRUE(IsChild(preview, GetFocus()));
  savePicture(shell.frame(), "mailbox-preview-focus");
  SetFocus(mailbox.list);
  // The mark goes with the next painting and not in the moment the focus leaves, hence the wait.
  EXPECT_TRUE(shell.idleUntil([&] { return !isMarked(); }));
  pressKey(VK_TAB, platform::test::shift);
  shell.idle();
  EXPECT_EQ(GetFocus(), mailbox.tree);
  pressKey(VK_TAB);
  pressKey(VK_DOWN);
  shell.idle();
  EXPECT_THAT(mailbox.selected(), ElementsAre("two"));
  // Space reads on in the message, and at its end goes to the next one. These bodies are one line
  // long, so a single press is enough.
  pressKey(VK_SPACE);
  shell.idle();
  EXPECT_THAT(mailbox.selected(), ElementsAre("one")) << "there was no more of it to read";
  pressKey(VK_RETURN);
  EXPECT_TRUE(shell.idleUntil([&] { return shell.windowOf(IDR_READ_MAIL) != nullptr; }));
  CString title;
  shell.windowOf(IDR_READ_MAIL)->GetWindowText(title);
  EXPECT_STREQ(title, "one - Mail Message");
}

TEST(Mailbox, TestMailIsTakenIn) {
  MailShell::prepare();
  MailShell shell;
  MailboxWindow mailbox;
  mailbox.select({0});
  const int both = platform::test::control | platform::test::alt;
  RewriteFile("C:\\try.eml", letter("Bob <bob@example.org>", "Tried",
                                    "Mon, 14 May 2001 18:03:27 +0000", "Hello\r\n"));
  // The mail is taken in both ways, first as it is and then as if received with its filters.
  // "Welcome" was there before, so the rows become two and then three.
  for (const int received : {0, 1}) {
    platform::test::answer("Import lots of messages?", IDNO);
    platform::test::answer("Open", [](HWND dialog) {
      // 0x480 is the field for the file name in the common Open dialog of Windows.
      SetDlgItemText(dialog, 0x480, "C:\\try.eml");
      SendMessage(dialog, WM_COMMAND, IDOK, 0);
    });
    platform::test::answer("Apply all of the filters, etc.?", received ? IDYES : IDNO);
    // The dialogs of the round before may have left the focus elsewhere, and the key goes to the
    // window that has it.
    SetFocus(mailbox.list);
    pressKey(VK_F12, both);
    EXPECT_TRUE(shell.idleUntil([&] { return mailbox.count() == 2 + received; }));
  }
  EXPECT_EQ(mailbox.text(0, 1), "Tried");
  EXPECT_TRUE(FileExists("C:\\try.eml"));
}

TEST(Mailbox, IsThereAgainAfterAnImport) {
  MailShell::prepare();
  MailShell shell;
  MailShell::add(MailShell::inbox(), letter("Bob <bob@example.org>", "One",
                                            "Mon, 14 May 2001 18:03:27 +0000", "Hello\r\n"));
  { const MailboxWindow before; }
  answerBox("In order to perform an import");
  platform::test::answer("Quorvanta 5.0 Import", [](HWND wizard) {
    // This question comes when the wizard is cancelled, so its answer must be ready before
    // IDCANCEL is sent.
    answerBox("The import has not yet been performed");
    SendMessage(wizard, WM_COMMAND, IDCANCEL, 0);
  });
  // SendMessage returns when the command is done, wizard included, so the mailbox can be looked
  // for right after it.
  SendMessage(AfxGetMainWnd()->m_hWnd, WM_COMMAND, ID_IMPORT_MESSAGES, 0);
  ASSERT_TRUE(MailShell::windowOf(IDR_MAILBOX));
  EXPECT_EQ(MailboxWindow().text(0, 1), "One");
}

TEST(Mailbox, FilesOfAMessageAreWrittenOutForTrials) {
  // The drive and the folder are made first, so that a file missing after the plain F11 is due to
  // the key and not to the place.
  platform::defineDrive({.letter = 'D'});
  CreateDirectoryPath("D:\\AttachmentTest");
  MailShell::prepare();
  MailShell shell;
  fillWithMailOfAllKinds(shell.inbox());
  MailboxWindow mailbox;
  mailbox.select({0});
  // Only this letter carries sea.gif; with another one in row 0 the checks for the file would say
  // nothing.
  ASSERT_THAT(mailbox.selected(), ElementsAre("The pictures"));
  pressKey(VK_F11);
  shell.idle();
  EXPECT_FALSE(FileExists("D:\\AttachmentTest\\sea.gif"));
  pressKey(VK_F11, platform::test::control | platform::test::alt);
  shell.idle();
  EXPECT_TRUE(FileExists("D:\\AttachmentTest\\sea.gif"));
}

TEST(Mailbox, SeveralMessagesAreForwardedAsFilesOfANewOne) {
  MailShell::prepare();
  MailShell shell;
  fill(shell.inbox(), {"one", "two", "three"});
  MailboxWindow mailbox;
  mailbox.select({0, 2});
  mailbox.command(ID_MAIL_FORWARD);
  CBaseMDIChildWnd* const letter = shell.windowOf(IDR_WRITE_MAIL);
  ASSERT_TRUE(letter);
  const auto& files =
      *dynamic_cast<CListCtrl*>(CWnd::FromHandlePermanent(mailbox.find(letter->m_hWnd, 7005)));
  ASSERT_EQ(files.GetItemCount(), 2);
  // Rows 0 and 2 were selected, and the files keep the order of the list, newest first.
  EXPECT_EQ(files.GetItemText(0, 0), "three.EML (1 KB)");
  EXPECT_EQ(files.GetItemText(1, 0), "one.EML (1 KB)");
  answerBox("", 1);
  letter->SendMessage(WM_CLOSE);
}

TEST(Mailbox, FindsATextInSubjectsAndBodiesAndGoesOnFromTheStart) {
  MailShell::prepare();
  MailShell shell;
  fill(shell.inbox(), {"one", "two"});
  shell.add(shell.inbox(), letter("Zoe <zoe@example.org>", "three",
                                  "Wed, 23 May 2001 08:00:00 +0000", "The Rose is in bloom\r\n"));
  MailboxWindow mailbox;
  // The search starts at "two" and goes down past "one" and "Welcome" without a find. "three" lies
  // above in row 0, so it is reached only by going on from the beginning.
  mailbox.select({1});
  platform::test::answer(IDD_FIND_MESSAGE, [](HWND dialog) {
    savePicture(dialog, "find-message");
    EXPECT_THAT(layoutFaults(dialog), IsEmpty());
    // The letter has "Rose" with a capital, and in its body alone, so a find also shows that case
    // is ignored and bodies are read.
    SetDlgItemText(dialog, IDC_TEXT_TO_FIND, " rose ");
    SendMessage(dialog, WM_COMMAND, IDOK, 0);
  });
  answerBox("continue searching from the beginning");
  mailbox.command(ID_EDIT_FIND);
  EXPECT_TRUE(
      shell.idleUntil([&] { return mailbox.selected() == std::vector<std::string>{"three"}; }));
}

TEST(Mailbox, FindsNoLatinWordInJapaneseLettersThatTravelAsAscii) {
  MailShell::prepare();
  MailShell shell;
  // Between the two escape sequences of ISO-2022-JP each pair of bytes is one Japanese character.
  // The four bytes that look like "rose" are two such characters, and a search of the raw bytes
  // would wrongly stop there.
  const char* const letters[][2] = {{"first", ""},
                                    {"Japanese", "\x1B$Brose\x1B(B"},
                                    {"flowers", "a rose"},
                                    {"more Japanese", "\x1B$Brose\x1B(B"},
                                    {"last", ""}};
  int day = 20;
  for (const auto& [subject, text] : letters) {
    const CString date = "Wed, " + CString(std::to_string(day++)) + " May 2001 08:00:00 +0000";
    // letter() ends the Subject line itself, so the header that follows the line break here
    // becomes a line of its own.
    const CString header = CString(subject) + "\r\nContent-Type: text/plain; charset=iso-2022-jp";
    shell.add(shell.inbox(), letter("Zoe <zoe@example.org>", header, date, text));
  }
  MailboxWindow mailbox;
  // The newest, "last", is in row 0. On the way down "more Japanese" comes before "flowers", so a
  // false find would end the search one row too early.
  mailbox.select({0});
  platform::test::answer(IDD_FIND_MESSAGE, [](HWND dialog) {
    SetDlgItemText(dialog, IDC_TEXT_TO_FIND, "rose");
    SendMessage(dialog, WM_COMMAND, IDOK, 0);
  });
  mailbox.command(ID_EDIT_FIND);
  EXPECT_TRUE(
      shell.idleUntil([&] { return mailbox.selected() == std::vector<std::string>{"flowers"}; }));
}

TEST(Mailbox, JunkMailMovesAndItsSenderIsBlocked) {
  MailShell::prepare();
  MailShell shell;
  fill(shell.inbox(), {"one", "two"});
  MailboxWindow mailbox;
  // A tool that does not apply to the folder shown is hidden, so the pair changes places when Junk
  // Mail is opened.
  EXPECT_FALSE(mailbox.showsTool(ID_MAIL_UNJUNK));
  answerBox("junk the selected message(s)");
  // Row 0, "two", is selected from the start. "one" has the same sender but stays: blocking him
  // does not move what is already there.
  mailbox.command(ID_MAIL_JUNK);
  EXPECT_TRUE(shell.idleUntil([&] { return mailbox.count() == 2; }));
  EXPECT_TRUE(GetBlockedSenderList().AddressIsInList("bob@example.org"));
  mailbox.open("Junk Mail (1)");
  EXPECT_THAT(mailbox.subjects(), ElementsAre("two"));
  EXPECT_TRUE(mailbox.showsTool(ID_MAIL_UNJUNK));
  EXPECT_FALSE(mailbox.showsTool(ID_MAIL_JUNK));
  platform::test::answer(IDD_MESSAGE_BOX, [](HWND box) {
    // The tick is for not being asked again; the settings are loaded afresh below to see that it
    // was saved.
    CheckDlgButton(box, IDC_MESSAGE_CHECK, BST_CHECKED);
    SendMessage(box, WM_COMMAND, IDC_MESSAGE_BUTTON, 0);
  });
  mailbox.command(ID_MAIL_UNJUNK);
  EXPECT_TRUE(shell.idleUntil([&] { return mailbox.count() == 0; }));
  EXPECT_FALSE(GetBlockedSenderList().AddressIsInList("bob@example.org"));
  CMail settings;
  settings.Load(profileName);
  EXPECT_TRUE(settings.GetDontWarnConfirmJunk());
}

TEST(Mailbox, FoldersAreMadeRenamedMovedAndDeletedByTheirMenu) {
  MailShell::prepare();
  MailShell shell;
  MailboxWindow mailbox;
  // Sets up the answer for the next dialog with this title. It has to be called before chooseFor,
  // which sees the dialog through to its end.
  const auto name = [](const char* text) {
    platform::test::answer("Folder", [text](HWND dialog) {
      SetDlgItemText(dialog, 7032, text);
      SendMessage(dialog, WM_COMMAND, IDOK, 0);
    });
  };
  // Compares the whole label, so "Projects" does not match "Projects (1)". The tree is updated in
  // the background, hence the wait.
  const auto shows = [&](const std::string& folder) {
    return MailShell::idleUntil([&] { return std::ranges::count(mailbox.folders(), folder) > 0; });
  };
  name("Work");
  mailbox.chooseFor("My MailBox", "New Folder...");
  EXPECT_TRUE(shows("Work"));
  name("Work");
  answerBox("already a mail folder with this name");
  mailbox.chooseFor("My MailBox", "New Folder...");
  shell.add(GetMailFolderTree().GetInboxFolderID(),
            letter("a@example.org", "x", "Wed, 23 May 2001 08:00:00 +0000", "x\r\n"));
  name("Projects");
  mailbox.chooseFor("Work", "Rename...");
  EXPECT_TRUE(shows("Projects"));
  answerBox("move all of the messages in it into the Trash");
  mailbox.chooseFor("Projects", "Delete");
  // The folders are listed in the order of the tree, children after their parent. With Junk Mail
  // last, Projects no longer stands at the end among the top folders.
  EXPECT_EQ(mailbox.folders().back(), "Junk Mail");
  EXPECT_TRUE(shows("Projects")) << "it lies in the Trash now";
  TFolderInfo* next = nullptr;
  CMailFolderTree& folders = GetMailFolderTree();
  ASSERT_TRUE(folders.CreateNewFolder(folders.GetRootFolderID(), "Projects", next));
  // The message gives this folder the label "Projects (1)", by which it is told from the empty one
  // in the Trash.
  shell.add(next->m_dwFolderID,
            letter("a@example.org", "y", "Wed, 23 May 2001 08:00:00 +0000", "y\r\n"));
  EXPECT_TRUE(shows("Projects (1)"));
  answerBox("move all of the messages in it into the Trash");
  answerBox("The Trash already has one with this name.");
  mailbox.chooseFor("Projects (1)", "Delete");
  // Both questions were really asked; an answer still waiting would mean that one of them did not
  // come.
  EXPECT_THAT(platform::test::unanswered(), IsEmpty());
}

// So that the keyboard goes on with it.
TEST(Mailbox, SelectsTheNextMessageWhenOneIsDeletedInItsOwnWindow) {
  MailShell::prepare();
  MailShell shell;
  fillWithMailOfAllKinds(shell.inbox());
  MailboxWindow mailbox;
  // The order is noted before anything is deleted. Row 2 is opened and deleted in its own window,
  // so the one that was in row 3 has to be selected.
  const std::vector<std::string> before = mailbox.subjects();
  mailbox.select({2});
  mailbox.command(ID_MAIL_READ);
  MessageWindow(IDR_READ_MAIL).command(ID_MESSAGE_DELETE);
  EXPECT_TRUE(shell.idleUntil([&] { return mailbox.selected() == std::vector{before[3]}; }))
      << testing::PrintToString(mailbox.selected());
}
