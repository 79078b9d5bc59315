// A mail client that is killed, or whose disk is full or fails, at each step of what it does.
#include <map>

#include "tests/suite/postcore/mailbox.h"
#include "tests/suite/postcore/played_servers.h"

namespace {

// Runs the helper program, found beside the running module, on one operation and waits up to 60
// seconds for it. The result is its exit code, or -1 if it can't be started. A helper that
// outlasts the wait fails the expectation but is not ended, and its code then reads as
// STILL_ACTIVE.
int run(const std::string& operation, int step, int end) {
  CString folder;
  GetModulePath(folder);
  CString command;
  command.Format("\"%s\\test-broken-disk.exe\" %s %d %d", folder.GetString(), operation.c_str(),
                 step, end);
  STARTUPINFO start{};
  start.cb = sizeof start;
  PROCESS_INFORMATION program{};
  if (!CreateProcess(nullptr, command, nullptr, nullptr, FALSE, 0, nullptr, nullptr, &start,
                     &program)) {
    return -1;
  }
  DWORD code = 0;
  EXPECT_EQ(WaitForSingleObject(program.hProcess, 60'000), DWORD{WAIT_OBJECT_0});
  GetExitCodeProcess(program.hProcess, &code);
  CloseHandle(program.hThread);
  CloseHandle(program.hProcess);
  return static_cast<int>(code);
}

// By hand: "receive 1 0" for each step of receiving with a kill.
TEST(BrokenDisk, LosesNoMail) {
  const char* const wanted = getenv("QUORVANTA_TEST_BREAKS");
  // The wishes are triples of operation, stride and end. The default gives three passes: receive
  // with end 0, send with end 1 and move with end 2, each with a stride of 97. The loop ends when
  // no whole triple is left.
  std::istringstream wishes(wanted ? wanted : "receive 97 0 send 97 1 move 97 2");
  std::string operation;
  LyingServer pop3(1);
  PostOffice smtp;
  makeProfile(pop3.port(), smtp.port());
  int number = 0;
  for (int stride = 0, end = 0; wishes >> operation >> stride >> end;) {
    // The number of steps is unknown until the first try has run, so the bound starts high enough
    // to let the loop go on.
    int tries = 0, lost = 0, twice = 0, steps = 1 << 20;
    std::map<std::string, int> expected;
    // The first try, at step -1, only measures. The next begins at a random step from 1 to stride:
    // -1 + 2 + 0 = 1 up to -1 + 2 + 96 = 97 for a stride of 97. From there on every stride-th step
    // is tried. A stride of 1 tries each step from 1.
    for (int step = -1; step < steps; step += step < 0 ? 2 + std::rand() % stride : stride) {
      {
        // Something of each kind.
        Mailbox mailbox;
        // The profile outlives each try, so the folder is added just once. This Mailbox closes
        // with its block, before run() starts the other program.
        if (!mailbox.engine.GetMailFolderTree().CanRenameFolder(8)) mailbox.addFolder(1, "Family");
        for (const DWORD folder : {1, 1, 3}) {
          // Numbers go on rising through all tries and operations, so a mail left from an earlier
          // try can't pass for one of this try. Mail in folder 3 is put there but not expected to
          // survive.
          ++number;
          mailbox.add(folder, CString(mailNumber(number)));
          if (folder == 1) expected["mail " + std::to_string(number)] = 1;
        }
        for (const DWORD folder : {2, 5}) {
          CMessageInfo header;
          header.m_pFrom = new TAddress{"Ann", profileName};
          header.m_lstTo.Add({"", "bob@example.org"});
          header.m_strSubject = folder == 5 ? CString("draft") : CString(std::to_string(number));
          CString text = "Hello", none;
          CAttachmentList noFiles;
          DWORD id = 0;
          if (folder == 2) expected["letter " + std::to_string(number)] = 1;
          // The clearing at the end of a try leaves folder 5 alone, so one draft normally lives
          // through all the tries and is made again only when it is gone.
          if (folder == 2 || !mailbox.firstIn(5)) {
            EXPECT_TRUE(mailbox.engine.GetMessageMgr().CreateDraftInFolder(
                &header, text, none, noFiles, folder, id, ""));
          }
        }
      }
      for (int i = 0; i < 2; ++i) {
        pop3.deliver(++number);
        expected["mail " + std::to_string(number)] = 1;
      }
      // The measuring try asks for step 1 << 20 with end 0. The count it leaves in C:\steps then
      // becomes the bound of the loop.
      run(operation, step < 0 ? 1 << 20 : step, step < 0 ? 0 : end);
      if (step < 0) steps = atoi(contentOf("C:\\steps"));
      ++tries;
      // Mail is counted only after the mailbox has been opened again and has finished a whole
      // round of sending and receiving. What the break delayed is thus not taken for lost.
      Mailbox mailbox;
      CMailCommunicator& communicator = mailbox.engine.GetMailCommunicator();
      communicator.SetConnectedState(TRUE);
      communicator.SendAndReceiveNow(FALSE);
      EXPECT_TRUE(platform::test::pumpUntil([&] { return !communicator.IsCommunicating(); }));
      std::map<std::string, int> found;
      // A letter counts wherever it reached the SMTP server, a mail or draft in whatever folder it
      // lies.
      for (const std::string& subject : smtp.subjects()) ++found["letter " + subject];
      CList<DWORD, DWORD> folders;
      mailbox.engine.GetMailFolderTree().GetMailFoldersID(folders);
      while (!folders.IsEmpty()) {
        const DWORD folder = folders.RemoveHead();
        for (const std::string& subject : mailbox.subjectsIn(folder)) {
          if (subject.starts_with("mail")) ++found[subject];
          if (subject == "draft") ++found["draft"];
        }
      }
      // Emptying may rightly remove mail, so missing mail is no loss there. Mail that is there
      // twice is still counted.
      const bool isDeleted = operation == "empty";
      for (const auto& [subject, count] : expected) {
        if (found[subject] == 0 && !isDeleted) {
          ++lost;
          printf("lost: %s at step %d\n", subject.c_str(), step);
        }
        if (found[subject] > 1) {
          ++twice;
          printf("twice: %s at step %d\n", subject.c_str(), step);
        }
      }
      if (!found["draft"]) ++lost, printf("lost: draft at step %d\n", step);
      // Begin anew.
      expected.clear();
      // Folder 2 and the draft's folder 5 are not cleared. The rising numbers keep whatever stays
      // from being confused with later mail.
      for (const DWORD folder : {1, 8, 3}) {
        CMessageIDs messages;
        mailbox.engine.GetMailFolderTree().GetMessageIDs(folder, messages);
        while (!messages.IsEmpty())
          mailbox.engine.GetMessageMgr().PermanentlyDeleteMessage(folder, messages.RemoveHead());
      }
    }
    printf("%s, end %d: %d tries in %d steps: %d lost, %d twice\n", operation.c_str(), end, tries,
           steps, lost, twice);
    EXPECT_EQ(lost, 0) << operation << " " << end;
  }
}

}  // namespace
