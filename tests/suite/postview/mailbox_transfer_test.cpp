// Sending and receiving with real servers, as the person sees it.
#include <atomic>
#include <thread>

#include "suite/postview/transfer/server_messages_dialog.h"
#include "tests/platform/internet/local_server.h"
#include "tests/servers/mail_servers/pop3_server.h"
#include "tests/servers/mail_servers/smtp_server.h"
#include "tests/suite/postview/mailbox_window.h"
#include "tests/support/dialog_layout.h"

namespace {

using platform::test::answer;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

// A letter as the server hands it out. The date is the same for each, so tests should tell such
// letters apart by subject and not by their order.
std::string mail(const char* subject) {
  return letter("Bob Miller <bob@example.org>", subject, "Mon, 14 May 2001 18:03:27 +0000",
                "Hello\r\n")
      .GetString();
}

// Puts a finished letter into the Outbox without opening a window for writing. It is stored by the
// same call as a draft; the folder is what makes it wait for sending.
void writeToOutbox(const char* subject) {
  CMessageInfo header;
  header.m_pFrom = new TAddress{"Ann", profileName};
  header.m_lstTo.Add({"", "bob@example.org"});
  header.m_strSubject = subject;
  CString body = "Hello", none;
  CAttachmentList noFiles;
  DWORD id = 0;
  EXPECT_TRUE(GetMessageMgr().CreateDraftInFolder(&header, body, none, noFiles,
                                                  GetMailFolderTree().GetOutboxFolderID(), id, ""));
}

// This is also true before a transfer has begun. Where the start may come later, it is therefore
// awaited together with a result, such as a new row or a letter at the server.
bool isTransferOver() { return !GetMailCommunicator().IsCommunicating(); }

TEST(MailboxTransfers, NewMailIsAnnouncedInTheShellAndBesideTheClock) {
  Pop3Server server;
  MailShell::prepare(server.port());
  MailShell shell;
  // Which of the two is shown at the start does not matter here, as long as one is.
  EXPECT_TRUE(shell.shows(ID_MAILBOX_WITHOUT_NEW_MAIL) || shell.shows(ID_MAILBOX_WITH_NEW_MAIL));
  MailboxWindow mailbox;
  mailbox.select({0});
  server.deliver("ann", mail("one"));
  server.deliver("ann", mail("two"));
  mailbox.command(ID_RECEIVE_MAIL);
  EXPECT_TRUE(shell.idleUntil([&] { return mailbox.count() == 3 && isTransferOver(); }));
  // "Welcome" was in row 0 and now has two newer letters above it. New mail does not take the
  // selection away from it.
  EXPECT_THAT(mailbox.selected(), ElementsAre(testing::StartsWith("Welcome")));
  EXPECT_TRUE(shell.idleUntil([] { return platform::test::trayIcons().size() == 1; }));
  EXPECT_TRUE(shell.shows(ID_MAILBOX_WITH_NEW_MAIL));
  EXPECT_FALSE(shell.shows(ID_MAILBOX_WITHOUT_NEW_MAIL));
  EXPECT_TRUE(mailbox.showsFolder("Inbox (3)"));
  savePicture(mailbox.frame->GetTopLevelFrame()->m_hWnd, "received");

  // A copy is kept, as the click below needs it after the mailbox has been closed.
  const platform::test::TrayIcon icon = platform::test::trayIcons().front();
  EXPECT_EQ(icon.tip, "New mail is now available");
  // With the window closed, the click on the icon has to open it and not merely bring it to the
  // front.
  mailbox.frame->SendMessage(WM_CLOSE);
  shell.idle();
  EXPECT_FALSE(shell.windowOf(IDR_MAILBOX));
  platform::test::sendTrayMessage(icon, WM_LBUTTONDOWN);
  EXPECT_TRUE(shell.idleUntil([&] { return shell.windowOf(IDR_MAILBOX) != nullptr; }));
  // The handles in the first object belong to the closed window, so a new one is needed.
  MailboxWindow again;
  again.select({0});
  SendMessage(GetParent(again.list), WM_COMMAND, ID_LIST_MARK_READ, 0);
  // Marking the one selected message as read is enough for the icon to go; the test does not mark
  // the others.
  EXPECT_TRUE(shell.idleUntil([] { return platform::test::trayIcons().empty(); }));
}

TEST(MailboxTransfers, ARefusedPasswordIsAskedForAndKeptOnceItIsRight) {
  Pop3Server server;
  server.deliver("ann", mail("one"));
  MailShell::prepare(server.port());
  CProfile ann;
  ann.Load(profileName);
  // The profile starts with a password that the server refuses, so the first attempt fails before
  // the person is asked.
  ann.SetSTR(CProfile::PW2, "forgotten", TRUE);
  EXPECT_EQ(ann.Save(profileName), 0);
  MailShell shell;
  MailboxWindow mailbox;
  // Two answers are set up, one for each time the dialog comes. The first is refused as well, so
  // the question has to be repeated until the password is right.
  for (const char* const password : {"wrong too", "secret"}) {
    answer(IDD_PASSWORD, [password](HWND dialog) {
      savePicture(dialog, "mail-password");
      EXPECT_THAT(layoutFaults(dialog), IsEmpty());
      // Nothing has been typed yet, and an empty password cannot be confirmed.
      EXPECT_FALSE(IsWindowEnabled(GetDlgItem(dialog, IDOK)));
      SetDlgItemText(dialog, IDC_PASSWORD, password);
      SendMessage(dialog, WM_COMMAND, IDOK, 0);
    });
  }
  mailbox.command(ID_RECEIVE_MAIL);
  EXPECT_TRUE(shell.idleUntil([&] { return mailbox.count() == 2 && isTransferOver(); }));
  shell.idle();
  // Loaded afresh, so this is what was saved and not what the running shell remembers.
  CProfile after;
  after.Load(profileName);
  EXPECT_STREQ(after.GetSTR(CProfile::PW2, TRUE), "secret");
}

TEST(MailboxTransfers, AFailureIsToldWithItsDetails) {
  MailShell::prepare(9);  // nobody listens there
  MailShell shell;
  MailboxWindow mailbox;
  mailbox.command(ID_RECEIVE_MAIL);
  EXPECT_TRUE(shell.idleUntil(isTransferOver));
  shell.idle();
  savePicture(mailbox.frame->GetTopLevelFrame()->m_hWnd, "receive-failed");
  const HWND details = MailboxWindow::find(mailbox.frame->m_hWnd, IDC_TRANSFER_RESULTS);
  // The button is part of the window from the start, and find() returns hidden windows too. It is
  // its becoming visible that tells of the failure.
  ASSERT_TRUE(shell.idleUntil([&] { return IsWindowVisible(details) != FALSE; }));
  answer(IDD_TRANSFER_RESULTS, [](HWND dialog) {
    savePicture(dialog, "receive-failed-details");
    SendMessage(dialog, WM_COMMAND, IDOK, 0);
  });
  platform::test::click(details);
  shell.idle();
  EXPECT_EQ(platform::test::opened().back().number, IDD_TRANSFER_RESULTS);
}

TEST(MailboxTransfers, WhatWasWrittenWithoutAConnectionGoesOutWithTheNextOne) {
  if (!SmtpServer::canRun()) GTEST_SKIP();
  SmtpServer server;
  // Only sending has a server; the port for receiving is one where nobody listens.
  MailShell::prepare(9, server.port());
  MailShell shell;
  // The shell is told that the line is down before the letter is written, so that the letter has
  // to wait for the connection.
  MailShell::entry<void()>("ConnectionTerminated")();
  writeToOutbox("Plans");
  answer(IDD_CONFIRM_PERSON, IDNO);
  MailShell::entry<void()>("ConnectionEstablished")();
  EXPECT_TRUE(shell.idleUntil([&] { return isTransferOver() && !server.mails(1).empty(); }));
}

TEST(MailboxTransfers, MailWaitingInTheOutboxIsOfferedForSendingBeforeTheEnd) {
  if (!SmtpServer::canRun()) GTEST_SKIP();
  SmtpServer server;
  MailShell::prepare(9, server.port());
  MailShell shell;
  MailboxWindow mailbox;
  writeToOutbox("Plans");
  answer(IDD_CONFIRM_PERSON, IDNO);  // whom it is written to
  answerBox("messages in your Outbox");
  // Agreeing to send puts the end off: the answer is no while the letter goes out. The second call
  // below finds the Outbox empty and lets the application go without a question.
  EXPECT_FALSE(MailShell::entry<BOOL()>("CanExitApplication")());
  EXPECT_TRUE(shell.idleUntil([&] { return isTransferOver() && !server.mails(1).empty(); }));
  EXPECT_THAT(server.mails(1).front(), HasSubstr("Subject: Plans"));
  EXPECT_TRUE(shell.idleUntil([] {
    return GetMessageMgr().FolderIsEmpty(GetMailFolderTree().GetOutboxFolderID()) != FALSE;
  }));
  EXPECT_TRUE(MailShell::entry<BOOL()>("CanExitApplication")());
}

// The server says nothing, so that the transfer lasts.
TEST(MailboxTransfers, LeavingStopsATransferWhenThePersonAgrees) {
  LocalServer server;
  MailShell::prepare(server.port());
  MailShell shell;
  MailboxWindow mailbox;
  // Counted in the thread of the server and read in that of the test. It tells that a transfer has
  // really reached the server.
  std::atomic<int> connections = 0;
  std::thread silence([&] {
    for (int i = 0; i < 3; ++i) {
      Peer peer = server.accept();
      ++connections;
      // Reads until the other side closes the line and sends no greeting, without which a POP3
      // client cannot go on.
      while (!peer.receive('\n').empty()) {
      }
    }
  });
  mailbox.command(ID_RECEIVE_MAIL);
  EXPECT_TRUE(shell.idleUntil([&] { return connections == 1; }));
  // First the person declines, so leaving is refused and the transfer continues; the same question
  // answered the other way stops it.
  answerBox("currently checking your mail", 1);
  EXPECT_FALSE(MailShell::entry<BOOL()>("CanExitApplication")());
  EXPECT_FALSE(isTransferOver());
  answerBox("currently checking your mail");
  EXPECT_TRUE(MailShell::entry<BOOL()>("CanExitApplication")());
  EXPECT_TRUE(isTransferOver());

  GetMailCommunicator().ReceiveNow(FALSE, TRUE);
  EXPECT_TRUE(shell.idleUntil([&] { return connections == 2; }));
  // Opening a profile ends a running transfer too, and here no answer is set up for a question.
  EXPECT_EQ(MailShell::entry<int(const char*)>("LoadNewProfile")(profileName), profileOpened);
  EXPECT_TRUE(isTransferOver());

  // Nothing more comes over a line that was lost, and the next one is for the next transfer.
  GetMailCommunicator().ReceiveNow(FALSE, TRUE);
  EXPECT_TRUE(shell.idleUntil([&] { return connections == 3; }));
  MailShell::entry<void()>("ConnectionTerminated")();
  EXPECT_TRUE(shell.idleUntil(isTransferOver));
  server.close();
  // The thread ends after its third connection is closed, so this returns only because each of the
  // three transfers above was started and stopped.
  silence.join();
}

TEST(MailboxTransfers, MessagesOnTheServerAreListedAndDeletedThere) {
  Pop3Server server;
  for (const char* const subject : {"one", "two", "three"}) server.deliver("ann", mail(subject));
  MailShell::prepare(server.port());
  MailShell shell;
  MailboxWindow mailbox;
  answer(IDD_SERVER_MESSAGES, [&](HWND dialog) {
    EXPECT_THAT(layoutFaults(dialog), IsEmpty());
    SendMessage(dialog, WM_COMMAND, IDC_START_DOWNLOAD, 0);
    auto& list =
        *dynamic_cast<CListCtrl*>(CWnd::FromHandlePermanent(GetDlgItem(dialog, IDC_SERVER_LIST)));
    EXPECT_TRUE(shell.idleUntil([&] {
      // The button is disabled while the list is being fetched. Three rows alone could be seen
      // before the work is over.
      return list.GetItemCount() == 3 && IsWindowEnabled(GetDlgItem(dialog, IDC_START_DOWNLOAD));
    }));
    savePicture(dialog, "server-messages");
    list.SetItemState(1, LVIS_SELECTED, LVIS_SELECTED);
    shell.idle();
    answerBox("delete the selected messages");
    SendMessage(dialog, WM_COMMAND, IDC_DELETE_ON_SERVER, 0);
    EXPECT_TRUE(shell.idleUntil([&] { return list.GetItemCount() == 2; }));
    // Asked of the server itself, as a row missing in the dialog would not prove that the letter
    // is gone there.
    EXPECT_EQ(server.mailsOf("ann"), 2);
    SendMessage(dialog, WM_COMMAND, IDCANCEL, 0);
  });
  mailbox.command(ID_SHOW_SERVER_MESSAGES);
  EXPECT_EQ(mailbox.count(), 1) << "nothing was received";
}

}  // namespace
