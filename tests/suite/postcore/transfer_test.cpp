// Mail on its way: real servers, and servers whose side the test plays.
#include "platform/internet/sockets.h"
#include "suite/postcore/transfer/mail_communicator.h"
#include "tests/bench/speed.h"
#include "tests/platform/internet/local_server.h"
#include "tests/servers/mail_servers/distant_line.h"
#include "tests/servers/mail_servers/pop3_server.h"
#include "tests/servers/mail_servers/smtp_server.h"
#include "tests/suite/postcore/mailbox.h"
#include "tests/suite/postcore/played_servers.h"
#include "tests/support/full_disk.h"

namespace {

using testing::ElementsAre;
using testing::IsEmpty;

// A mailbox on line. Transfers are waited for while its window hears of them.
class OnlineMailbox : public Mailbox {
 public:
  // Many tests call makeProfile first and change its settings; they rely on the default ports here
  // not replacing what that profile has. Message 1 of folder 1 is removed so that the folder holds
  // only what a test puts there.
  explicit OnlineMailbox(WORD popPort = 110, WORD smtpPort = 25)
      : Mailbox(popPort, smtpPort), window(engine) {
    communicator.SetConnectedState(TRUE);
    communicator.SetAskPasswordWnd(&window);
    engine.GetMessageMgr().PermanentlyDeleteMessage(1, 1);
  }
  // The body runs while window is still alive; window is destroyed next, and the engine, which
  // belongs to the base, after it. Closing the profile here ends a transfer before the window that
  // it reports to is gone.
  ~OnlineMailbox() { engine.CloseProfile(); }
  // Messages are pumped, not just waited for, because transfers report to windows of this thread.
  // The status is returned by value, so a test can go on reading it when the next transfer starts.
  TLastCommunicationStatus finish() {
    EXPECT_TRUE(platform::test::pumpUntil([&] { return !communicator.IsCommunicating(); }));
    return communicator.GetLastCommunicationStatus();
  }
  TLastCommunicationStatus receive(BOOL checkOnly = FALSE) {
    communicator.ReceiveNow(checkOnly, TRUE);
    return finish();
  }
  // Puts a letter into folder 2, from where SendNow takes it. Bob always gets a blind copy, so one
  // letter has two recipients and arrives as two mails. The text is the subject too, by which
  // tests find the letter again; with a page it is no longer the body.
  DWORD write(const char* recipient, const char* text = "Hello", CString page = "") {
    CMessageInfo header;
    header.m_pFrom = new TAddress{"Ann", profileName};
    header.m_lstTo.Add({"", recipient});
    header.m_lstBcc.Add({"", "bob@example.org"});
    header.m_strSubject = text;
    CString body = page.IsEmpty() ? text : "";
    CAttachmentList noFiles;
    DWORD id = 0;
    EXPECT_TRUE(
        engine.GetMessageMgr().CreateDraftInFolder(&header, body, page, noFiles, 2, id, ""));
    return id;
  }

  CMailCommunicator& communicator = engine.GetMailCommunicator();
  MailWindow window;
};

// Takes what the server has.
class HeaderWindow : public CWnd {
 public:
  // The window owns the headers, which arrive as pointers in wParam. The destructor deletes those
  // still listed, so a test that takes one out has to delete it. isDone stays true once it is set,
  // so a second listing needs a new window.
  HeaderWindow() { CreateEx(0, "#32770", "", WS_POPUP, CRect(0, 0, 9, 9), nullptr, 0); }
  ~HeaderWindow() override {
    while (!headers.IsEmpty()) delete headers.RemoveHead();
    DestroyWindow();
  }
  LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override {
    if (message == WM_MAIL_SERVER_HEADER)
      headers.AddTail(reinterpret_cast<CMessageHeader*>(wParam));
    isDone = isDone || message == WM_MAIL_SERVER_HEADERS_DONE;
    return CWnd::WindowProc(message, wParam, lParam);
  }
  CMessageHeaders headers;
  bool isDone = false;
};

// Loads the profile, changes it and saves it again, past the engine that may be open. Tests count
// on the next transfer reading the new settings, such as the port of a server that has just
// started.
void changeSettings(const std::function<void(CMail&)>& change) {
  CMail mail;
  mail.Load(profileName);
  change(mail);
  EXPECT_EQ(mail.Save(), 0);
}

void leaveMailOnServerUntilDeleted() {
  changeSettings([](CMail& mail) {
    mail.SetLeaveOnServer(TRUE);
    mail.SetRemoveFromServerWhenDeleted(TRUE);
  });
}

TEST(Receiving, FetchesWhatIsNewAndClearsTheServer) {
  Pop3Server server;
  server.deliver("ann", std::string(mailFrom("a@x.org", "one").view()));
  server.deliver("ann", std::string(mailFrom("a@x.org", "two").view()));
  OnlineMailbox mailbox(server.port());
  mailbox.communicator.RegisterNotificationWnd(&mailbox.window);
  // A check counts the new mails and does nothing else: folder 1 stays empty, and both are still
  // on the server.
  EXPECT_EQ(mailbox.receive(TRUE).m_dwNew, 2u);
  EXPECT_THAT(mailbox.window.takeNews(), testing::Contains("13650 0"));
  EXPECT_THAT(mailbox.subjectsIn(1), IsEmpty());
  EXPECT_EQ(server.mailsOf("ann"), 2);

  const TLastCommunicationStatus& status = mailbox.receive();
  EXPECT_EQ(status.m_dwReceived, 2u);
  ASSERT_EQ(status.m_results.size(), 1u);
  EXPECT_EQ(status.m_results[0].m_eError, receiveNoError);
  EXPECT_THAT(mailbox.subjectsIn(1), ElementsAre("one", "two"));
  EXPECT_EQ(server.mailsOf("ann"), 0);
  EXPECT_EQ(std::ranges::count(mailbox.window.takeNews(), "13649 0"), 1);
  EXPECT_EQ(mailbox.receive().m_dwReceived, 0u);
}

TEST(Receiving, LeavesMailOnTheServerWhenThePersonWants) {
  Pop3Server server;
  server.deliver("ann", std::string(mailFrom("a@x.org", "one").view()));
  makeProfile(server.port());
  leaveMailOnServerUntilDeleted();
  OnlineMailbox mailbox;
  EXPECT_EQ(mailbox.receive().m_dwReceived, 1u);
  EXPECT_EQ(mailbox.receive().m_dwReceived, 0u);
  EXPECT_EQ(server.mailsOf("ann"), 1);
  // What is deleted for good here goes there too.
  CMessageMgr& messages = mailbox.engine.GetMessageMgr();
  // The first deletion only moves the letter to folder 3. Deleting it there is final and starts a
  // transfer of its own, which takes it from the server.
  messages.DeleteMessage(1, mailbox.firstIn(1));
  messages.DeleteMultipleMessages(3, these({mailbox.firstIn(3)}), &mailbox.window);
  EXPECT_EQ(mailbox.finish().m_eType, removeCommunication);
  EXPECT_EQ(server.mailsOf("ann"), 0);
  EXPECT_EQ(CMailDeleter::GetMessagesToRemoveCount(), 0u);
}

TEST(Receiving, LeavesOnTheServerWhatTheDiskDoesNotTake) {
  Pop3Server server;
  OnlineMailbox mailbox(server.port());
  mailbox.add(1, mailFrom("a@x.org", "old", CString('x', 50'000)));
  server.deliver("ann", std::string(mailFrom("a@x.org", "one").view()));
  server.deliver("ann", std::string(mailFrom("a@x.org", "two").view()));
  {
    const FullDisk full(40'000);  // the letter can be fetched, and not be filed
    EXPECT_EQ(mailbox.receive().m_results.front().m_eError, receiveCommandFailed);
  }
  EXPECT_EQ(server.mailsOf("ann"), 2);
  mailbox.receive();
  EXPECT_THAT(mailbox.subjectsIn(1), ElementsAre("old", "one", "two"));
  EXPECT_EQ(server.mailsOf("ann"), 0);
}

// Also offline, while another server is out of reach, and while this one is still busy with what
// went before.
TEST(Receiving, LeavesNothingOnTheServerThatWasDeletedFromTrash) {
  Pop3Server server;
  constexpr int count = 6;
  for (int i = 0; i < count; ++i)
    server.deliver("ann", std::string(mailFrom("a@x.org", std::to_string(i).c_str()).view()));
  makeProfile(server.port());
  leaveMailOnServerUntilDeleted();
  // Has a port on which nobody listens, so connecting to the second server of the profile fails.
  const LocalSocket notListening(SOCK_STREAM);
  changeSettings([&](CMail& mail) {
    CMailServer other;
    other.SetIncomingServer("127.0.0.1");
    other.SetPortNumber(notListening.port());
    other.SetAccountName("ann");
    other.SetEmailAddress("ann@work.example");
    mail.AddServer(other);
  });
  OnlineMailbox mailbox;
  EXPECT_EQ(mailbox.receive().m_dwReceived, DWORD{count});
  CMessageMgr& messages = mailbox.engine.GetMessageMgr();
  CMailFolderTree& folders = mailbox.engine.GetMailFolderTree();
  const DWORD old = mailbox.addFolder(1, "Old");
  DWORD moved = 0;
  EXPECT_TRUE(messages.MoveMessage(1, mailbox.firstIn(1), old, moved));
  // Deleting the folder once only puts it away with its one letter, which is why it can be deleted
  // again below. The other five letters go to folder 3.
  EXPECT_TRUE(folders.DeleteFolder(old));
  EXPECT_TRUE(messages.MoveAllMessages(1, 3));

  mailbox.communicator.SetConnectedState(FALSE);
  // One letter of folder 3 and the folder Old with its one go for good, two of six. The server
  // keeps all six while the mailbox is offline, and has four after the next transfer.
  EXPECT_TRUE(messages.DeleteMessage(3, mailbox.firstIn(3)));
  EXPECT_TRUE(folders.DeleteFolder(old));
  EXPECT_EQ(server.mailsOf("ann"), count);
  mailbox.communicator.SetConnectedState(TRUE);
  EXPECT_EQ(mailbox.receive().m_dwReceived, 0u);
  EXPECT_EQ(server.mailsOf("ann"), count - 2);

  while (const DWORD next = mailbox.firstIn(3)) EXPECT_TRUE(messages.DeleteMessage(3, next));
  // The other four were deleted one after the other without waiting for the transfer that a
  // deletion may start, so later ones come while it is busy. Nothing may stay behind, neither on
  // the server nor in the list of what is to be removed.
  EXPECT_TRUE(platform::test::pumpUntil([&] { return server.mailsOf("ann") == 0; }));
  mailbox.finish();
  EXPECT_EQ(CMailDeleter::GetMessagesToRemoveCount(), 0u);
}

// What a server still has is worth more than a list of what was fetched into a mailbox that is
// gone.
TEST(Receiving, FetchesAgainWhatOnlyALostMailboxHad) {
  Pop3Server server;
  makeProfile(server.port());
  // In the first round all files but the .uidl lists are deleted, in the second only those whose
  // names begin with "001.", the files of folder 1. Either way the list can still name the letter
  // as fetched, and it has to come again because the letter itself is gone.
  for (const bool isOnlyInboxLost : {false, true}) {
    server.deliver("ann", std::string(mailFrom("a@x.org", "one").view()));
    changeSettings([](CMail& mail) { mail.SetLeaveOnServer(TRUE); });
    CFileFind files;
    BOOL isMore = FALSE;
    {
      OnlineMailbox mailbox;
      EXPECT_EQ(mailbox.receive().m_dwReceived, 1u);
      isMore = files.FindFile(mailbox.engine.GetMailboxDirectory() + "\\*.*");
    }
    while (isMore) {
      // FindNextFile tells whether there is another file after the current one, so the current one
      // is handled after the call, and the last is not missed. The search began in the open
      // mailbox, but files are deleted only after it has closed.
      isMore = files.FindNextFile();
      const CString name = files.GetFileName();
      if (isOnlyInboxLost ? name.Left(4) == "001." : name.Right(5) != ".uidl")
        DeleteFile(files.GetFilePath());
    }
    changeSettings([](CMail& mail) { mail.SetLeaveOnServer(FALSE); });
    if (isOnlyInboxLost) sayYesTo("storage bin for the Inbox");
    OnlineMailbox mailbox;
    EXPECT_EQ(mailbox.receive().m_dwReceived, 1u) << isOnlyInboxLost;
    EXPECT_THAT(mailbox.subjectsIn(1), testing::Contains("one"));
    EXPECT_EQ(server.mailsOf("ann"), 0);
  }
}

// Ann reads the mail of her address at home and of the same address at work.
TEST(Receiving, KnowsTheMailOfTwoServersWithOneAddressApart) {
  Pop3Server home, work;
  home.deliver("ann", std::string(mailFrom("a@x.org", "old").view()));
  makeProfile(home.port());
  changeSettings([](CMail& mail) { mail.SetLeaveOnServer(TRUE); });
  OnlineMailbox mailbox;
  EXPECT_EQ(mailbox.receive().m_dwReceived, 1u);
  for (const char* subject : {"one", "two"}) {
    home.deliver("ann", std::string(mailFrom("a@x.org", subject).view()));
    work.deliver("ann", std::string(mailFrom("b@x.org", subject).view()));
  }
  // The added server has the same account and the same address, only in other case. So the two
  // lists of fetched mail can't be told apart by these alone.
  changeSettings([&](CMail& mail) {
    CMailServer server;
    server.SetIncomingServer("127.0.0.1");
    server.SetPortNumber(work.port());
    server.SetAccountName("ann");
    server.SetAccountPassword("secret");
    server.SetEmailAddress("Ann@Example.org");
    server.SetLeaveMessagesOnServer(TRUE);
    mail.AddServer(server);
  });
  for (const DWORD expected : {4u, 0u, 0u}) EXPECT_EQ(mailbox.receive().m_dwReceived, expected);
  // One is cleared, which the other must not forget its mail for.
  changeSettings([](CMail& mail) { mail.GetServers()[0].SetLeaveMessagesOnServer(FALSE); });
  // The first check clears the server at work. The second would fetch the letters of the one at
  // home again if clearing had dropped their IDs too. Three stay at home: old, one and two.
  for (int check = 0; check < 2; ++check) EXPECT_EQ(mailbox.receive().m_dwReceived, 0u);
  EXPECT_EQ(work.mailsOf("ann"), 0);
  EXPECT_EQ(home.mailsOf("ann"), 3);
}

// Who no longer leaves mail on a server far away doesn't wait for hundreds of questions and
// answers.
TEST(Receiving, FetchesNewMailFirstAndClearsOldMailWithoutPauses) {
  constexpr int old = 200;
  LyingServer server(1);
  for (int number = 1; number <= old; ++number) server.deliver(number);
  makeProfile(server.port());
  changeSettings([](CMail& mail) { mail.SetLeaveOnServer(TRUE); });
  OnlineMailbox mailbox;
  EXPECT_EQ(mailbox.receive().m_dwReceived, DWORD{old});
  changeSettings([](CMail& mail) { mail.SetLeaveOnServer(FALSE); });
  server.deliver(old + 1);
  EXPECT_EQ(mailbox.receive().m_dwReceived, 1u);
  EXPECT_THAT(server.left(), IsEmpty());
  // 201 letters have to go from the server, so one wait for each of them would already be far more
  // than 40.
  EXPECT_LT(server.waits, 40);
  // One copy for both searches: heard returns a new vector each time, and iterators of two vectors
  // can't be compared. For a command that was not said find gives the end, so a client that never
  // asks "TOP 1 0" passes as well.
  const std::vector<std::string> heard = server.heard();
  EXPECT_LT(std::ranges::find(heard, "RETR 201"), std::ranges::find(heard, "TOP 1 0"));
}

TEST(Receiving, ClearsOldMailFarAwayInSeconds) {
  const int old = speed::tableFile() ? 1000 : 100;
  Pop3Server server;
  const DistantLine line(server.port(), std::chrono::milliseconds(30));
  for (int number = 1; number <= old; ++number) server.deliver("ann", mailNumber(number));
  makeProfile(server.port());
  changeSettings([](CMail& mail) { mail.SetLeaveOnServer(TRUE); });
  OnlineMailbox mailbox;
  EXPECT_EQ(mailbox.receive().m_dwReceived, static_cast<DWORD>(old));
  // The letters were fetched directly; only the clearing goes over the slow line. Its port is
  // another one, and they have to be known again all the same.
  changeSettings([&](CMail& mail) {
    mail.SetInServerPort(line.port());
    mail.SetLeaveOnServer(FALSE);
  });
  const double seconds = speed::secondsOf([&] { EXPECT_EQ(mailbox.receive().m_dwReceived, 0u); });
  EXPECT_EQ(server.mailsOf("ann"), 0);
  // At 60 ms for a question and its answer, asking about 1,000 letters one by one would take 60
  // seconds, ten times the 6 given here.
  speed::reportWait("1,000 old mails cleared on a server 60 ms away", seconds, 6);
}

TEST(Receiving, LeavesLargeMessagesUntilTheyAreAskedFor) {
  Pop3Server server;
  const std::string header(mailFrom("a@x.org", "large", "").view());
  // Header, filling and the two characters of the line end make exactly 512,000 bytes, which is
  // still fetched. The next letter is one byte longer and is skipped until it is asked for.
  server.deliver("ann", header + std::string(512'000 - header.size() - 2, 'x') + "\r\n");
  server.deliver("ann", header + std::string(512'001 - header.size() - 2, 'x') + "\r\n");
  makeProfile(server.port());
  changeSettings([](CMail& mail) { mail.SetLimitAttachmentSize(TRUE); });
  OnlineMailbox mailbox;
  EXPECT_EQ(mailbox.receive().m_dwReceived, 1u);
  EXPECT_EQ(mailbox.communicator.GetLastCommunicationStatus().m_dwSkipped, 1u);
  EXPECT_EQ(server.mailsOf("ann"), 1);
  mailbox.communicator.ReceiveSkippedLargeMessagesNow(FALSE);
  EXPECT_EQ(mailbox.finish().m_dwReceived, 1u);
  EXPECT_EQ(server.mailsOf("ann"), 0);
}

TEST(Receiving, AsksForThePasswordThatTheServerWants) {
  Pop3Server server;
  server.deliver("ann", std::string(mailFrom("a@x.org", "one").view()));
  makeProfile(server.port());
  changeSettings([](CMail& mail) { mail.SetSTR(CProfile::PW2, "old", TRUE); });
  CProfile profile(profileName);
  profile.SetSTR(CProfile::PW2, "old", TRUE);
  profile.Save();
  OnlineMailbox mailbox;
  EXPECT_EQ(mailbox.receive().m_results[0].m_eError, receiveLoginRefused);
  // The person is asked once and gives the password that was just refused. The transfer has to end
  // then, and not ask in a circle.
  mailbox.window.password = "old";  // the same again
  mailbox.window.questions = 0;
  EXPECT_EQ(mailbox.receive().m_results[0].m_eError, receiveLoginRefused);
  EXPECT_EQ(mailbox.window.questions, 1);
  mailbox.window.password = "secret";
  EXPECT_EQ(mailbox.receive().m_dwReceived, 1u);
  EXPECT_STREQ(CProfile(profileName).GetSTR(CProfile::PW2, TRUE), "secret");
}

// The person's own program dies after a message is stored and before the server has deleted it.
TEST(Receiving, FetchesNothingTwiceAfterABrokenTransfer) {
  Pop3Server server;
  server.deliver("ann", std::string(mailFrom("a@x.org", "one").view()));
  makeProfile(server.port());
  {
    OnlineMailbox mailbox;
    mailbox.receive();
    EXPECT_THAT(mailbox.subjectsIn(1), ElementsAre("one"));
  }
  server.deliver("ann", std::string(mailFrom("a@x.org", "two").view()));
  // Gets the ID that the server gives the letter, without the engine, and then notes it as
  // fetched. Such a note is what a program that dies in between leaves on the disk, so the next
  // transfer has nothing to fetch and only deletes the letter from the server.
  const int client = POP3_Create();
  POP3_OpenConnection(client, "127.0.0.1", server.port());
  POP3_Login(client, "ann", "secret");
  char id[100];
  DWORD length = sizeof id;
  ASSERT_EQ(POP3_GetUIDL(client, 1, id, &length), 0);
  POP3_Destroy(client);
  CDownloadedMessageList(profileName)
      .Add(id, "<two@example.org>", SYSTEMTIME{}, CDownloadedMessageList::Journal::Note);

  OnlineMailbox mailbox;
  EXPECT_EQ(mailbox.receive().m_dwReceived, 0u);
  EXPECT_EQ(server.mailsOf("ann"), 0);
}

TEST(Receiving, EndsInTimeWhenItIsCancelled) {
  LocalServer server;
  OnlineMailbox mailbox(server.port());
  std::atomic<bool> isConnected = false;
  std::thread silence([&] {
    // Accepts and never greets, so the client waits for the very first line. The thread ends when
    // the client hangs up, which CloseProfile has to bring about before the join below.
    Peer peer = server.accept();
    isConnected = true;
    while (!peer.receive('\n').empty()) {
    }
  });
  mailbox.communicator.ReceiveNow(FALSE, FALSE);
  EXPECT_TRUE(platform::test::pumpUntil([&] { return isConnected.load(); }));
  EXPECT_EQ(mailbox.communicator.GetCommunicationState().m_eState, communicationConnecting);
  // Refused while the transfer runs. Closing the profile has to end it nevertheless, and is called
  // once more by the destructor of the mailbox.
  EXPECT_FALSE(mailbox.communicator.DisableCommunication());
  const DWORD asked = GetTickCount();
  mailbox.engine.CloseProfile();
  const DWORD taken = GetTickCount() - asked;
  EXPECT_LT(taken, 2000u);
  speed::reportWait("a silent mail server left", taken / 1000.0, 2);
  silence.join();
}

// A server that answers in order up to one command, and then never comes to an end.
class HangingServer {
 public:
  // Serves exactly one connection: the destructor joins without closing the listener, so a client
  // has to connect and hang up before. A command that isn't in answers gets none, like the lines
  // of a letter after DATA. With a hangsAt that no command equals, such as "(never)", the server
  // doesn't hang at all. The thread copies the arguments, as it outlives the constructor.
  HangingServer(const std::string& greeting, std::map<std::string, std::string> answers,
                const std::string& hangsAt, const std::string& babble)
      : thread_([=, this] {
          Peer peer = listener_.accept();
          peer.send(greeting);
          for (std::string line; !(line = peer.receive('\n')).empty();) {
            // "RETR 1\r" gives RETR, and the line that ends a letter gives ".", so the end of a
            // letter can have an answer or a hang of its own.
            const std::string command = line.substr(0, line.find_first_of(" \r"));
            if (command == hangsAt) hang(peer, babble);
            if (const auto answer = answers.find(command); answer != answers.end())
              peer.send(answer->second);
          }
        }) {}
  ~HangingServer() { thread_.join(); }
  WORD port() const { return listener_.port(); }

  std::atomic<bool> isHanging = false;

 private:
  void hang(Peer& peer, const std::string& babble) {
    isHanging = true;
    // Sends the same bytes until the client is gone and send fails; MSG_NOSIGNAL keeps that from
    // ending the program with SIGPIPE. With nothing to say it only reads. Either way it returns
    // when the client has hung up, which lets the thread end.
    while (!babble.empty() &&
           ::send(peer.number(), babble.data(), babble.size(), MSG_NOSIGNAL) > 0) {
    }
    while (!peer.receive('\n').empty()) {
    }
  }

  LocalServer listener_;
  std::thread thread_;
};

struct Hang {
  std::string at;
  std::string babble;
};

// Until the person's wish is done, from a transfer that is under way.
DWORD timeToStop(OnlineMailbox& mailbox, const HangingServer& server) {
  // The clock starts when the server already hangs, so the time is that of stopping alone, and not
  // that of getting there.
  EXPECT_TRUE(platform::test::pumpUntil([&] { return server.isHanging.load(); }));
  const DWORD asked = GetTickCount();
  mailbox.communicator.CancelCommunication();
  mailbox.finish();
  return GetTickCount() - asked;
}

const std::map<std::string, std::string> mailboxOfTwo = {{"CAPA", "+OK\r\nPIPELINING\r\n.\r\n"},
                                                         {"USER", "+OK\r\n"},
                                                         {"PASS", "+OK\r\n"},
                                                         {"STAT", "+OK 2 28\r\n"},
                                                         {"UIDL", "+OK\r\n1 a\r\n2 b\r\n.\r\n"},
                                                         {"LIST", "+OK\r\n1 14\r\n2 14\r\n.\r\n"},
                                                         {"TOP", "+OK\r\nSubject: x\r\n\r\n.\r\n"},
                                                         {"RETR", "+OK\r\nSubject: x\r\n\r\n.\r\n"},
                                                         {"DELE", "+OK\r\n"}};

TEST(Receiving, EndsInTimeWhereverItsServerHangs) {
  OnlineMailbox mailbox;
  // Two kinds of endlessness: lines that are each complete but never stop, and one line whose end
  // never comes. With an empty babble the server is silent. A client that checks for the wish to
  // stop only between lines would pass the first and not the second.
  const std::string lines = "+OK\r\n" + std::string(1 << 16, '\n'), line(1 << 16, 'x');
  for (const Hang& hang :
       {Hang{"CAPA", ""}, Hang{"PASS", line}, Hang{"UIDL", lines}, Hang{"LIST", ""},
        Hang{"RETR", lines}, Hang{"RETR", line}, Hang{"DELE", ""}, Hang{"QUIT", lines}}) {
    const HangingServer server("+OK\r\n", mailboxOfTwo, hang.at, hang.babble);
    changeSettings([&](CMail& mail) { mail.SetInServerPort(server.port()); });
    mailbox.communicator.ReceiveNow(FALSE, FALSE);
    EXPECT_LT(timeToStop(mailbox, server), 2000u) << hang.at << hang.babble.substr(0, 5);
  }
}

TEST(Receiving, EndsAMessageThatNeverEndsBeforeTheDiskIsFull) {
  makeProfile();
  OnlineMailbox mailbox;
  for (const char* const command : {"RETR", "TOP"}) {
    // The babble repeats as a whole, so complete lines come on and on, but never the single dot
    // that ends a letter. Nobody cancels here: the client itself has to give up, with an error or,
    // for the list of headers, with the message that it is done.
    const HangingServer server("+OK\r\n", mailboxOfTwo, command,
                               "+OK\r\n" + std::string(1 << 16, 'x') + "\r\n");
    changeSettings([&](CMail& mail) { mail.SetInServerPort(server.port()); });
    HeaderWindow window;
    if (*command == 'R') {
      EXPECT_EQ(mailbox.receive().m_results[0].m_eError, receiveCommandFailed);
    } else {
      ASSERT_TRUE(mailbox.communicator.GetMessageHeadersOnServer(
          profileName, "127.0.0.1", server.port(), "ann", "secret", window.m_hWnd));
      EXPECT_TRUE(platform::test::pumpUntil([&] { return window.isDone; }));
    }
    EXPECT_THAT(mailbox.subjectsIn(1), IsEmpty());
  }
}

TEST(Receiving, FetchesNothingTwiceFromAServerThatKeepsAll) {
  auto answers = mailboxOfTwo;
  answers["DELE"] = "-ERR read only\r\n";
  answers["QUIT"] = "+OK\r\n";
  OnlineMailbox mailbox;
  for (const DWORD expected : {2u, 0u, 0u}) {
    // A new server each time, on a port of its own but with the same two IDs, a and b. DELE is
    // refused, so both letters are still listed, and only the memory of fetched IDs keeps them
    // from coming again.
    const HangingServer server("+OK\r\n", answers, "(never)", "");
    changeSettings([&](CMail& mail) { mail.SetInServerPort(server.port()); });
    EXPECT_EQ(mailbox.receive().m_dwReceived, expected);
  }
}

TEST(Receiving, TellsWhyTheServerLetsNobodyInAndAsksForAPasswordOnlyIfThatHelps) {
  struct TRefusal {
    const char* reply;
    EReceiveError error;
    bool asks;
  };
  OnlineMailbox mailbox;
  // The code in brackets counts more than the words: IN-USE is no matter of the password although
  // the text says "login". Without a code a refused PASS is a refused login, and the person is
  // asked.
  for (const auto& [reply, error, asks] :
       {TRefusal{"-ERR [IN-USE] mailbox is locked, login later", receiveCommandFailed, false},
        TRefusal{"-ERR [LOGIN-DELAY] once a minute", receiveCommandFailed, false},
        TRefusal{"-ERR [SYS/TEMP] try again", receiveCommandFailed, false},
        TRefusal{"-ERR [AUTH] wrong password", receiveWrongPassword, true},
        TRefusal{"-ERR no such user", receiveLoginRefused, true}}) {
    auto answers = mailboxOfTwo;
    answers["PASS"] = CString(reply) + "\r\n";
    answers["QUIT"] = "+OK bye\r\n";
    const HangingServer server("+OK\r\n", answers, "(never)", "");
    changeSettings([&](CMail& mail) { mail.SetInServerPort(server.port()); });
    mailbox.window.questions = 0;
    const TReceiveServerResult result = mailbox.receive().m_results.at(0);
    EXPECT_EQ(result.m_eError, error) << reply;
    EXPECT_STREQ(result.m_strLastReply, reply);
    EXPECT_EQ(mailbox.window.questions, asks) << reply;
  }
}

TEST(Sending, EndsInTimeWhereverItsServerHangs) {
  const std::map<std::string, std::string> answers = {{"EHLO", "250\r\n"},
                                                      {"MAIL", "250\r\n"},
                                                      {"RCPT", "250\r\n"},
                                                      {"DATA", "354\r\n"},
                                                      {".", "250\r\n"}};
  OnlineMailbox mailbox;
  const DWORD letter = mailbox.write("ann@example.org");
  const std::string lines = "250-x\r\n", line(1 << 16, 'x');
  for (const Hang& hang : {Hang{"EHLO", lines}, Hang{"MAIL", ""}, Hang{"RCPT", line},
                           Hang{"DATA", ""}, Hang{".", ""}, Hang{".", lines}}) {
    // An answer without end is none, if it is noticed before the stop.
    sayYesTo("could not be sent");
    const HangingServer server("220\r\n", answers, hang.at, hang.babble);
    changeSettings([&](CMail& mail) { mail.SetOutServerPort(server.port()); });
    mailbox.communicator.SendNow();
    EXPECT_LT(timeToStop(mailbox, server), 2000u) << hang.at << hang.babble.substr(0, 5);
    CMessageInfo* info = nullptr;
    ASSERT_TRUE(mailbox.engine.GetMessageMgr().GetMessageInfo(2, letter, info));
    // Even when the stop comes after the whole letter was sent, the letter stays in folder 2 as a
    // draft. The info belongs to the caller, who deletes it.
    EXPECT_EQ(info->m_eType, messageDraft);
    delete info;
  }
}

TEST(Sending, TellsWhatTheServerSaysAndWhatHelps) {
  struct TAnswer {
    const char* command;
    const char* answer;
    const char* told;
  };
  OnlineMailbox mailbox;
  mailbox.write("ann@example.org", "Sunday");
  // A reply of several lines is shown as one, with its codes only once. The advice depends on more
  // than the number: 554 5.7.1 leads to the one about relaying or to the one about the sender's
  // address, as the words say. A first digit of 4 means "later", except where relaying is denied.
  for (const auto& [command, answer, told] :
       {TAnswer{"RCPT", "550-5.1.1 This mailbox\r\n550 5.1.1 was closed",
                "\"Sunday\"\r\nThe mail server says: 550 5.1.1 This mailbox was closed\r\n"
                "Not accepted: ann@example.org, bob@example.org\r\nOpen the message, correct it"},
        TAnswer{"RCPT", "452 4.2.2 Mailbox full", "It may accept the message later."},
        TAnswer{"RCPT", "554 5.7.1 Relay access denied", "It sends mail only for people that it"},
        TAnswer{"RCPT", "454 4.7.1 <ann@example.org>: Relay access denied",
                "It sends mail only for people that it"},
        TAnswer{"RCPT", "550 5.7.1 <ann@example.org>... Relaying denied. Proper authentication",
                "It sends mail only for people that it"},
        TAnswer{"RCPT", "550 Invalid recipient", "Open the message, correct it"},
        TAnswer{"RCPT", "554 5.7.1 <ann@example.org>: Sender address rejected: Access denied",
                "Access denied\r\nIt takes no mail from your address."},
        TAnswer{"RCPT", "550-Verification failed for <ann@example.org>\r\n550 Sender verify failed",
                "Sender verify failed\r\nIt takes no mail from your address."},
        TAnswer{"RCPT", "450 4.1.8 <ann@example.org>: Sender address rejected: Domain not found",
                "Domain not found\r\nIt may accept the message later."},
        TAnswer{"RCPT", "451 4.7.1 Greylisting in action", "It may accept the message later."},
        TAnswer{"MAIL", "553 5.1.8 <ann@example.org>... Domain of sender address does not exist",
                "It takes no mail from your address."},
        TAnswer{"MAIL", "530 5.7.0 Authentication required", "It sends mail only for people that"},
        TAnswer{"MAIL", "550 5.7.1 Sender rejected", "It takes no mail from your address."},
        TAnswer{"MAIL", "530 5.7.0 Must issue a STARTTLS command first", "has to be encrypted"},
        TAnswer{"MAIL", "552 5.3.4 Too big", "The message is larger than the mail server takes."},
        TAnswer{"EHLO", "421 4.3.2 Closing down", "It may accept the message later."},
        TAnswer{".", "550 5.7.1 Looks like spam", "Open the message, correct it"},
        TAnswer{".", "hm", "\"Sunday\"\r\nThe message may have gone out"}}) {
    // Up to the end of the letter each step but the one of the row succeeds, so the row alone
    // decides. HELO is refused, so that falling back to it after EHLO brings no success.
    std::map<std::string, std::string> answers = {{"EHLO", "250\r\n"}, {"MAIL", "250\r\n"},
                                                  {"RCPT", "250\r\n"}, {"DATA", "354\r\n"},
                                                  {"QUIT", "221\r\n"}, {"HELO", "421 Bye\r\n"}};
    answers[command] = std::string(answer) + "\r\n";
    const auto isTold = sayYesTo(told);
    const HangingServer server("220\r\n", answers, "(never)", "");
    changeSettings([&](CMail& mail) { mail.SetOutServerPort(server.port()); });
    mailbox.communicator.SendNow();
    EXPECT_EQ(mailbox.finish().m_dwSent, 0u) << answer;
    EXPECT_TRUE(platform::test::pumpUntil([&] { return isTold->load(); })) << answer;
  }
}

TEST(Sending, HoldsUpNoNewMailWhileItsServerIsSilent) {
  const std::map<std::string, std::string> answers = {
      {"EHLO", "250\r\n"}, {"MAIL", "250\r\n"}, {"RCPT", "250\r\n"}, {"DATA", "354\r\n"}};
  LyingServer post(1);
  makeProfile(post.port());
  OnlineMailbox mailbox;
  mailbox.write("ann@example.org");
  DWORD arrived = 0;
  for (const char* command : {"EHLO", "MAIL", "."}) {
    const HangingServer silent("220\r\n", answers, command, "");
    changeSettings([&](CMail& mail) { mail.SetOutServerPort(silent.port()); });
    // deliver needs the server's lock and so waits for an earlier connection to end. If the letter
    // before was deleted there, the new one gets the free ID 1 again and has to be fetched
    // nevertheless.
    post.deliver(static_cast<int>(++arrived));
    sayYesTo("may have gone out");
    mailbox.communicator.SendAndReceiveNow(FALSE);
    EXPECT_TRUE(platform::test::pumpUntil([&] { return mailbox.subjectsIn(1).size() == arrived; }));
    EXPECT_TRUE(silent.isHanging) << command;
    EXPECT_TRUE(mailbox.communicator.IsCommunicating());
    mailbox.communicator.CancelCommunication();
    EXPECT_EQ(mailbox.finish().m_dwReceived, 1u);
    EXPECT_TRUE(mailbox.communicator.GetLastCommunicationStatus().m_bCancelled);
  }
}

TEST(Sending, TriesAServerThatHasNoTimeOnlyOnce) {
  LocalServer server;
  std::atomic<int> calls = 0;
  std::thread busy([&] {
    for (Peer peer = server.accept(); peer.number() >= 0; peer = server.accept()) {
      ++calls;
      peer.send("421 Too many connections\r\n");
    }
  });
  OnlineMailbox mailbox(110, server.port());
  for (const char* subject : {"one", "two", "three"}) mailbox.write("ann@example.org", subject);
  sayYesTo("\"one\"\r\n\"two\"\r\n\"three\"\r\nThe mail server says: 421 Too many connections");
  mailbox.communicator.SendNow();
  EXPECT_EQ(mailbox.finish().m_unsent.size(), 3u);
  // The greeting was already a refusal, so the other two letters don't try a connection of their
  // own, yet all three are reported as unsent.
  EXPECT_EQ(calls, 1);
  server.close();
  busy.join();
}

TEST(Sending, GoesThroughTheOutboxIntoSent) {
  if (!SmtpServer::canRun()) GTEST_SKIP() << "the server needs root";
  const SmtpServer server;
  OnlineMailbox mailbox(110, server.port());
  mailbox.write("ann@example.org", "one");
  mailbox.write("eve@example.org", "refused");
  sayYesTo("\"refused\"\r\nThe mail server says: 5");  // of Eve, not of Bob
  mailbox.communicator.SendNow();
  const TLastCommunicationStatus& status = mailbox.finish();
  EXPECT_EQ(status.m_dwSent, 1u);
  EXPECT_EQ(status.m_nSendError, SMTP_RECIPIENT_REFUSED);
  EXPECT_THAT(mailbox.subjectsIn(4), ElementsAre("one"));
  EXPECT_EQ(mailbox.countsOf(4), "1/0");
  // One refused recipient is enough to keep the whole letter here, although Bob was to get it too.
  EXPECT_THAT(mailbox.subjectsIn(2), ElementsAre("refused"));
  const std::vector<std::string> mails = server.mails(2);
  ASSERT_EQ(mails.size(), 2u);
  EXPECT_THAT(mails[0], testing::HasSubstr("X-Mailer: Quorvanta MailBox 5.0.0.1 (Windows)"));
  CPerson person;
  EXPECT_TRUE(mailbox.engine.GetAddressBook().AddressIsInList("bob@example.org"));
}

TEST(Sending, GivesEachPageItsTextForThoseWhoShowNoPages) {
  if (!SmtpServer::canRun()) GTEST_SKIP() << "the server needs root";
  const SmtpServer server;
  OnlineMailbox mailbox(110, server.port());
  mailbox.write("ann@example.org", "Sunday", "<p>Dear <b>Ann</b>,</p><p>until Sunday!</p>");
  mailbox.communicator.SendNow();
  EXPECT_EQ(mailbox.finish().m_dwSent, 1u);
  const std::vector<std::string> mails = server.mails(2);
  ASSERT_EQ(mails.size(), 2u);
  const std::size_t text = mails[0].find("Dear Ann,"), page = mails[0].find("Dear <b>Ann</b>,");
  EXPECT_THAT(mails[0], testing::HasSubstr("multipart/alternative"));
  // In multipart/alternative the last part is the preferred one, so the text has to come before
  // the page. If the page were missing, its npos would satisfy this check; the last one catches
  // that.
  EXPECT_LT(text, page) << mails[0];
  EXPECT_NE(page, std::string::npos) << mails[0];
}

TEST(Sending, OffersOneAnswerForAllNewRecipients) {
  PostOffice office;
  OnlineMailbox mailbox(110, office.port());
  // Static because the callback captures nothing; cleared because it would keep its entries if the
  // test ran again in the same process.
  static std::vector<int> moreFollow;
  moreFollow.clear();
  mailbox.engine.GetMessageMgr().SetConfirmAddPersonToAddressBookCallback(
      [](CString&, CString&, int more) {
        moreFollow.push_back(more != 0);
        return answerNo;
      });
  mailbox.write("carl@example.org");  // and to Bob
  mailbox.communicator.SendNow();
  EXPECT_EQ(mailbox.finish().m_dwSent, 1u);
  // Carl and Bob are both new: at the first question one more follows, at the second none.
  EXPECT_THAT(moreFollow, ElementsAre(1, 0));
}

TEST(Sending, KeepsTheMessageWhenNoServerAnswers) {
  const LocalSocket notListening(SOCK_STREAM);
  OnlineMailbox mailbox(110, notListening.port());
  const DWORD message = mailbox.write("ann@example.org");
  sayYesTo("could not be reached");
  mailbox.communicator.SendNow();
  EXPECT_EQ(mailbox.finish().m_nSendError, SMTP_NOT_CONNECTED);
  CMessageInfo* info = nullptr;
  ASSERT_TRUE(mailbox.engine.GetMessageMgr().GetMessageInfo(2, message, info));
  EXPECT_EQ(info->m_eType, messageDraft);
  delete info;
}

TEST(Sending, TakesALetterThatWasClosedOnAFullDisk) {
  PostOffice office;
  makeProfile(110, office.port());
  const auto closeOnFullDisk = [](OnlineMailbox& mailbox) {
    CMessageMgr& messages = mailbox.engine.GetMessageMgr();
    const DWORD letter = mailbox.write("bob@example.org");
    ASSERT_TRUE(messages.HoldMessage(2, letter));
    // Lives to the end of the lambda, so only the release meets the full disk, and sending finds
    // room again. The letter must not count as held for that reason, neither now nor after the
    // next start.
    const FullDisk full(0);
    messages.ReleaseMessage(2, letter);
  };
  {
    OnlineMailbox mailbox;
    closeOnFullDisk(mailbox);
    mailbox.communicator.SendNow();
    EXPECT_EQ(mailbox.finish().m_dwSent, 1u);
    closeOnFullDisk(mailbox);
  }
  OnlineMailbox mailbox;  // after the next start
  mailbox.communicator.SendNow();
  EXPECT_EQ(mailbox.finish().m_dwSent, 1u);
}

TEST(Sending, LeavesALetterThatThePersonIsWriting) {
  PostOffice office;
  makeProfile(110, office.port());
  {
    OnlineMailbox mailbox;
    CMessageMgr& messages = mailbox.engine.GetMessageMgr();
    const DWORD letter = mailbox.write("bob@example.org", "open");
    ASSERT_TRUE(messages.HoldMessage(2, letter));
    mailbox.communicator.SendAndReceiveNow(FALSE);
    EXPECT_EQ(mailbox.finish().m_dwSent, 0u);
    messages.ReleaseMessage(2, letter);
    // Nor may he change one that is just going out.
    office.onLetter = [&] { EXPECT_FALSE(messages.HoldMessage(2, letter)); };
    // During this sending onLetter runs while the client still waits for its answer, so
    // HoldMessage is tried at a moment when the letter is neither kept nor gone.
    mailbox.communicator.SendNow();
    EXPECT_EQ(mailbox.finish().m_dwSent, 1u);
    // The old function refers to messages and letter, which end with this block, while office
    // lives on.
    office.onLetter = [] {};
    // Held and never released, so the mailbox closes with the letter still open. At the next start
    // it has to be in folder 5, and goes out only after it was moved back to folder 2.
    ASSERT_TRUE(messages.HoldMessage(2, mailbox.write("bob@example.org", "half writ")));
  }
  OnlineMailbox mailbox;  // after a crash
  mailbox.communicator.SendNow();
  EXPECT_EQ(mailbox.finish().m_dwSent, 0u);
  EXPECT_THAT(mailbox.subjectsIn(5), ElementsAre("half writ"));
  DWORD newID = 0;
  ASSERT_TRUE(mailbox.engine.GetMessageMgr().MoveMessage(5, mailbox.firstIn(5), 2, newID));
  mailbox.communicator.SendNow();
  EXPECT_EQ(mailbox.finish().m_dwSent, 1u);
}

TEST(Sending, TriesARefusedLetterAgainOnlyWhenThePersonWants) {
  PostOffice office;
  OnlineMailbox mailbox(110, office.port());
  mailbox.write("eve@example.org", "to Eve");
  sayYesTo("550 No Eve here");
  for (int check = 0; check < 3; ++check) {
    mailbox.communicator.SendAndReceiveNow(FALSE);
    mailbox.finish();
  }
  // Three transfers, one attempt: after the refusal the letter is passed over and doesn't count as
  // waiting. SendNow is the person's own wish and tries it again.
  EXPECT_EQ(office.refused, 1);
  EXPECT_FALSE(mailbox.engine.GetMessageMgr().IsMailWaitingToBeSent());
  sayYesTo("550 No Eve here");
  mailbox.communicator.SendNow();
  mailbox.finish();
  EXPECT_EQ(office.refused, 2);
}

TEST(ServerMessages, AreListedAndDeletedByTheirIDs) {
  Pop3Server server;
  server.deliver("ann", std::string(mailFrom("a@x.org", "one").view()));
  server.deliver("ann",
                 "From: b@x.org\r\nSubject: two\r\nDate: Mon, 14 May 2001 18:00:00 -0330\r\n\r\n");
  OnlineMailbox mailbox(server.port());

  HeaderWindow window;

  ASSERT_TRUE(mailbox.communicator.GetMessageHeadersOnServer(
      profileName, "127.0.0.1", server.port(), "ann", "secret", window.m_hWnd));
  EXPECT_TRUE(platform::test::pumpUntil([&] { return window.isDone; }));
  EXPECT_TRUE(mailbox.communicator.CanGetMessageHeadersOnServerNow());
  ASSERT_EQ(window.headers.GetCount(), 2);
  EXPECT_EQ(window.headers.GetHead()->m_strSubject, "one");
  EXPECT_EQ(window.headers.GetTail()->m_serverDate, CTime(2001, 5, 14, 21, 0, 0));
  // The list says what is to be deleted, so taking out "one" spares it on the server.
  delete window.headers.RemoveHead();
  EXPECT_TRUE(mailbox.communicator.DeleteMessagesOnServer(profileName, "127.0.0.1", server.port(),
                                                          "ann", "secret", window.headers));
  EXPECT_EQ(server.mailsOf("ann"), 1);
}

// On the way from one of them to the next nobody waits for an answer.
TEST(ServerMessages, AreDeletedTogether) {
  constexpr int count = 200;
  LyingServer server(1);
  for (int number = 1; number <= count; ++number) server.deliver(number);
  makeProfile(server.port());
  leaveMailOnServerUntilDeleted();
  OnlineMailbox mailbox;
  EXPECT_EQ(mailbox.receive().m_dwReceived, DWORD{count});
  // Half of them in the window for it, the others here.
  HeaderWindow window;
  ASSERT_TRUE(mailbox.communicator.GetMessageHeadersOnServer(
      profileName, "127.0.0.1", server.port(), "ann", "secret", window.m_hWnd));
  EXPECT_TRUE(platform::test::pumpUntil([&] { return window.isDone; }));
  while (window.headers.GetCount() > count / 2) delete window.headers.RemoveHead();
  EXPECT_TRUE(mailbox.communicator.DeleteMessagesOnServer(profileName, "127.0.0.1", server.port(),
                                                          "ann", "secret", window.headers));
  // The first 100 headers were thrown away, so only the letters of the other 100 were deleted. One
  // wait for each of them would be 100, not below 30.
  EXPECT_EQ(server.left().size(), std::size_t{count / 2});
  EXPECT_LT(server.waits, 30);
  CMessageIDs all;
  mailbox.engine.GetMailFolderTree().GetMessageIDs(1, all);
  // All 200 go for good here, also the 100 that the server no longer has; those must not disturb
  // the deletion of the others.
  mailbox.engine.GetMessageMgr().DeleteMultipleMessages(1, all, nullptr);
  mailbox.engine.GetMessageMgr().EmptyTrash(nullptr);
  EXPECT_EQ(mailbox.finish().m_eType, removeCommunication);
  EXPECT_THAT(server.left(), IsEmpty());
  EXPECT_LT(server.waits, 30);
}

TEST(ServerMessages, AreListedByAServerThatShowsNoHeadersToo) {
  LyingServer server(1);
  server.deliver(1);
  // Takes the place of all answers to TOP. The line end is needed, as the server's send looks for
  // it.
  server.insteadOfTops = "-ERR what?\r\n";
  OnlineMailbox mailbox(server.port());
  HeaderWindow window;
  ASSERT_TRUE(mailbox.communicator.GetMessageHeadersOnServer(
      profileName, "127.0.0.1", server.port(), "ann", "secret", window.m_hWnd));
  EXPECT_TRUE(platform::test::pumpUntil([&] { return window.isDone; }));
  ASSERT_EQ(window.headers.GetCount(), 1);
  EXPECT_EQ(window.headers.GetHead()->m_dwSize, mailNumber(1).size());
  EXPECT_EQ(window.headers.GetHead()->m_strSubject, "(not shown by this server)");
  EXPECT_TRUE(mailbox.communicator.DeleteMessagesOnServer(profileName, "127.0.0.1", server.port(),
                                                          "ann", "secret", window.headers));
  EXPECT_THAT(server.left(), IsEmpty());
}

// Their notes lay on the disk already, they didn't.
TEST(DownloadedMessages, ComeAgainWhenAPowerFailureTookThem) {
  makeProfile();
  using Journal = CDownloadedMessageList::Journal;
  CDownloadedMessageList added("a@x.org");
  added.Add("kept", "", {2001, 5, 1, 14, 0, 0, 0, 0}, Journal::Note, 8);
  added.Add("lost", "", {2001, 5, 1, 14, 0, 0, 0, 0}, Journal::Note, 9);
  CDownloadedMessageList list("a@x.org");
  // The last argument of Add is measured against the one of Load: 8 is kept and 9, beyond it, is
  // forgotten, so that its letter can be fetched again.
  EXPECT_TRUE(list.Load(8));
  EXPECT_TRUE(list.Find("kept"));
  EXPECT_FALSE(list.Find("lost"));
}

TEST(DownloadedMessages, AreRememberedInAnyWay) {
  makeProfile();
  CMail settings;
  settings.Load(profileName);
  CreateDirectoryPath(settings.GetRootFolder() + "\\mailbox");
  using Journal = CDownloadedMessageList::Journal;
  // The address and the second ID hold separators and dots that would lead elsewhere if they
  // became part of a path as they are. Each ID is added by a list of its own, so SaveNew has to
  // add to what is stored and not replace it.
  for (const char* id : {"1", "2\\..\\x", "3"}) {
    CDownloadedMessageList added("a/..\\b@x.org");
    added.Add(id, CString("<") + id + ">", {2001, 5, 1, 14, 18, 3, 27, 0}, Journal::Leave);
    EXPECT_TRUE(added.SaveNew());
  }
  // SaveNew is not called: Journal::Note alone has to put this one on the disk.
  CDownloadedMessageList("a/..\\b@x.org")
      .Add("4\\5", "", {2001, 5, 1, 14, 0, 0, 0, 0}, Journal::Note);
  for (int i = 0; i < 2; ++i) {
    CDownloadedMessageList list("a/..\\b@x.org");
    EXPECT_TRUE(list.Load());
    EXPECT_EQ(list.GetCount(), 4);
    EXPECT_TRUE(list.Find("4\\5"));
    ASSERT_TRUE(list.FindByMessageId("<3>"));
    // SYSTEMTIME goes year, month, day of the week, day, hour, minute, second, so the time above
    // is 18:03:27 on the 14th.
    EXPECT_EQ(list.FindByMessageId("<3>")->m_received.wMinute, 3);
    // The entry 4\5 has an empty Message-ID, and an empty search must not find it.
    EXPECT_FALSE(list.FindByMessageId(""));
  }
}

}  // namespace
