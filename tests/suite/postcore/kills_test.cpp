// The mail of a person whose computer is never finished with anything.
#include <map>
#include <random>

#include "tests/servers/mail_servers/pop3_server.h"
#include "tests/servers/mail_servers/smtp_server.h"
#include "tests/suite/postcore/mailbox.h"
#include "tests/support/patience.h"

namespace {

// Mostly after it has begun its work.
void runAndKill(DWORD milliseconds, bool isAtWork) {
  // The event is made before the program starts, so the program can find it by name. It resets
  // itself once a wait has seen it.
  CEvent begins(FALSE, FALSE, "BusyMailbox");
  CString folder;
  GetModulePath(folder);
  CString command = "\"" + folder + "\\test-busy-mailbox.exe\"";
  STARTUPINFO start{};
  start.cb = sizeof start;
  PROCESS_INFORMATION program{};
  ASSERT_TRUE(CreateProcess(nullptr, command, nullptr, nullptr, FALSE, 0, nullptr, nullptr, &start,
                            &program));
  const HANDLE events[] = {begins, program.hProcess};
  if (isAtWork) {
    // Waiting for the process too ends the wait at once if the program dies early. The result is
    // then WAIT_OBJECT_0 + 1, and the expectation fails.
    EXPECT_EQ(WaitForMultipleObjects(2, events, FALSE, patience), DWORD{WAIT_OBJECT_0});
  }
  // A timeout is the good result here: the program was still running when its time was up, so the
  // kill really interrupts it.
  EXPECT_EQ(WaitForSingleObject(program.hProcess, milliseconds), DWORD{WAIT_TIMEOUT});
  TerminateProcess(program.hProcess, 1);
  // TerminateProcess doesn't wait for the end. Without this line the next program could start
  // while the files are still held by the old one.
  WaitForSingleObject(program.hProcess, INFINITE);
  CloseHandle(program.hThread);
  CloseHandle(program.hProcess);
}

TEST(MailOfAKilledClient, IsNeverLost) {
  if (!SmtpServer::canRun()) GTEST_SKIP() << "the SMTP server needs root";
  const SmtpServer smtp;
  Pop3Server pop3;
  makeProfile(pop3.port(), smtp.port());
  // By hand: some thousand.
  const char* const wanted = getenv("QUORVANTA_TEST_KILLS");
  // By default 12 kills with 10 new mails before each make 120 mails, besides 20 letters waiting
  // in the outbox from the start.
  const int kills = wanted ? atoi(wanted) : 12, letters = 20;
  DWORD own = 0;
  {
    // Thresholds of 1: every folder is always worth compacting.
    CProfileReg profile(nullptr);
    profile.WriteProfileInt("Mail", "Minimum Deleted Percentage Threshold", 1);
    profile.WriteProfileInt("Mail", "Minimum Deleted Count Threshold", 1);
    // Closed at the end of this block, so the busy program has the profile to itself.
    Mailbox mailbox;
    own = mailbox.addFolder(1, "Family");
    for (int i = 0; i < letters; ++i) {
      CMessageInfo header;
      header.m_pFrom = new TAddress{"Ann", profileName};
      header.m_lstTo.Add({"", "bob@example.org"});
      header.m_strSubject.Format("letter %d", i);
      CString text = "Hello", none;
      CAttachmentList noFiles;
      DWORD id = 0;
      ASSERT_TRUE(mailbox.engine.GetMessageMgr().CreateDraftInFolder(&header, text, none, noFiles,
                                                                     2, id, ""));
    }
  }
  // The seed differs from run to run, so over time the kills fall on ever other moments.
  std::mt19937 random(std::random_device{}());
  int delivered = 0;
  for (int kill = 0; kill < kills; ++kill) {
    for (int i = 0; i < 10; ++i) {
      const CString subject = CString("mail ") + std::to_string(++delivered).c_str();
      pop3.deliver("ann", std::string(mailFrom("a@x.org", subject).view()));
    }
    // The kill comes after 0 to 399 milliseconds. Every fourth time, from the first on, nobody
    // waits for the work to begin, so the kill can also fall into the start of the program.
    runAndKill(random() % 400, kill % 4 != 0);
  }

  // One last undisturbed session must open what the kills left behind, then fetch and send all
  // that remains. Only after that is anything counted.
  Mailbox mailbox;
  CMailCommunicator& communicator = mailbox.engine.GetMailCommunicator();
  communicator.SetConnectedState(TRUE);
  communicator.SendAndReceiveNow(FALSE);
  const DWORD begin = GetTickCount();
  while (communicator.IsCommunicating() && GetTickCount() - begin < patience) SleepAndDispatch(20);
  ASSERT_FALSE(communicator.IsCommunicating());
  for (const TReceiveServerResult& result : communicator.GetLastCommunicationStatus().m_results)
    EXPECT_EQ(result.m_eError, receiveNoError) << result.m_strLastReply;
  std::map<std::string, int> found;
  for (const DWORD folder : {DWORD{1}, DWORD{2}, DWORD{3}, DWORD{4}, own}) {
    const std::vector<std::string> subjects = mailbox.subjectsIn(folder);
    // The number kept for the folder must agree with the messages that are really listed in it.
    EXPECT_EQ(mailbox.engine.GetMailFolderTree().GetTotalMessageCount(folder), subjects.size());
    for (const std::string& subject : subjects) ++found[subject];
  }
  int twice = 0;
  for (int i = 1; i <= delivered; ++i) {
    const int times = found["mail " + std::to_string(i)];
    EXPECT_GE(times, 1) << "mail " << i << " of " << delivered;
    // A mail that is there more than once adds one, however many copies there are.
    twice += times > 1;
  }
  for (int i = 0; i < letters; ++i) EXPECT_GE(found["letter " + std::to_string(i)], 1) << i;
  // An empty outbox together with the check before it means that each letter has left and is kept
  // in another folder.
  EXPECT_THAT(mailbox.subjectsIn(2), testing::IsEmpty());
  // Only what was being stored or moved in the moment of a kill may be there twice.
  EXPECT_LE(twice, 2 * kills);
  // The server must have nothing left, so every mail counted above is held by the mailbox itself.
  EXPECT_EQ(pop3.mailsOf("ann"), 0);
}

}  // namespace
