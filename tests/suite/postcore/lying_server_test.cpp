// Mail from servers whose answers are garbled, whose lines break off, and who give the IDs of
// deleted mail again.
#include <map>

#include "tests/suite/postcore/mailbox.h"
#include "tests/suite/postcore/played_servers.h"

namespace {

// By hand: some hundred.
int rounds() {
  // Without the variable there are 4 rounds. Text that atoi cannot read as a number gives 0, and
  // then the loops run no round and all counts stay 0.
  const char* const wanted = getenv("QUORVANTA_TEST_LIES");
  return wanted ? atoi(wanted) : 4;
}

// Each round fetches mail while the server lies to a varying degree, then sorts what arrived by
// the number in its subject and compares it with what was delivered and what is still on the
// server.
TEST(LyingServer, MakesNoMailDisappear) {
  makeProfile();
  Mailbox mailbox;
  CMailCommunicator& communicator = mailbox.engine.GetMailCommunicator();
  communicator.SetConnectedState(TRUE);
  const auto check = [&] {
    communicator.ReceiveNow(FALSE, FALSE);
    EXPECT_TRUE(platform::test::pumpUntil([&] { return !communicator.IsCommunicating(); }));
  };
  int number = 0, lost = 0, twice = 0, damaged = 0;
  for (int round = 0; round < rounds(); ++round) {
    LyingServer server(static_cast<unsigned>(round));
    CMail settings;
    settings.Load(profileName);
    settings.SetInServerPort(server.port());
    settings.Save();
    const int first = number + 1;
    // Four mails are delivered before each check with lies. The six values other than 0 make 24
    // mails a round, so the second round starts with first = 25. The zeros at the end give the
    // engine three honest checks in which to catch up.
    for (const int lies : {0, 10, 3, 30, 10, 3, 10, 0, 0, 0}) {
      server.lies = lies;
      for (int i = 0; i < 4 && lies; ++i) server.deliver(++number);
      check();
    }
    // Mail that is still on the server is not lost, just not fetched yet, so the count below
    // passes over it.
    const std::set<int> left = server.left();
    std::map<int, int> whole, any;
    CList<DWORD, DWORD> messages;
    mailbox.engine.GetMailFolderTree().GetMessageIDs(1, messages);
    while (!messages.IsEmpty()) {
      const DWORD id = messages.RemoveHead();
      CMessageInfo* info = nullptr;
      CString file;
      if (!mailbox.engine.GetMessageMgr().GetRawMessageInfo(1, id, info, file)) continue;
      // The number starts at the sixth character of the subject. The welcome mail of a new profile
      // gives "me to ...", which atoi turns into 0, a number that no delivered mail has.
      const int found = atoi(info->m_strSubject.Mid(5));
      ++any[found];
      whole[found] += contentOf(file) == CString(mailNumber(found));
      delete info;
      DeleteFile(file);
      // Deleting for good empties the inbox for the next round, whose maps start from nothing.
      mailbox.engine.GetMessageMgr().PermanentlyDeleteMessage(1, id);
    }
    for (int mail = first; mail <= number; ++mail) {
      if (left.contains(mail)) continue;
      // A mail with one broken and one whole copy counts nowhere here; one with just a broken copy
      // is damaged. Asking a map for a mail that never came yields 0.
      lost += any[mail] == 0;
      damaged += any[mail] > 0 && whole[mail] == 0;
      twice += whole[mail] > 1;
    }
  }
  // Second copies are printed but not checked: fetching a mail again is allowed, losing it is not.
  printf("%d mails: %d lost, %d damaged, %d twice\n", number, lost, damaged, twice);
  EXPECT_EQ(lost, 0);
  EXPECT_EQ(damaged, 0);
}

TEST(LyingServer, HidesNoNewMailBehindAnOldID) {
  LyingServer server(1);
  makeProfile(server.port());
  CMail settings;
  settings.Load(profileName);
  settings.SetLeaveOnServer(TRUE);
  settings.Save();
  Mailbox mailbox;
  CMailCommunicator& communicator = mailbox.engine.GetMailCommunicator();
  communicator.SetConnectedState(TRUE);
  const auto check = [&] {
    communicator.ReceiveNow(FALSE, FALSE);
    EXPECT_TRUE(platform::test::pumpUntil([&] { return !communicator.IsCommunicating(); }));
    return communicator.GetLastCommunicationStatus().m_dwReceived;
  };
  server.deliver(1);
  EXPECT_EQ(check(), 1u);
  EXPECT_EQ(check(), 0u);
  // Mail 1 is gone and mail 2 comes under the ID that it had, yet it must be fetched.
  server.clear();
  EXPECT_EQ(check(), 0u);
  server.deliver(2);
  EXPECT_EQ(check(), 1u);
  // All of many, and one behind them.
  for (int mail = 3; mail <= 32; ++mail) server.deliver(mail);
  EXPECT_EQ(check(), 30u);
  server.clear();
  // The server held mails 2 to 32, which are 31, and now holds 31 others, so the number of mails
  // alone does not show that they are new.
  for (int mail = 33; mail <= 63; ++mail) server.deliver(mail);
  EXPECT_EQ(check(), 31u);
  // One goes and one comes: there are still 31 mails, of which just mail 64 is new.
  server.remove(40);
  server.deliver(64);
  EXPECT_EQ(check(), 1u);
  // With this error as the answer, nothing may be taken for new: all 31 mails on the server were
  // received before.
  server.insteadOfTops = "-ERR unknown command\r\n";
  EXPECT_EQ(check(), 0u);
}

TEST(LyingServer, KeepsNewMailWhenOldMailIsDeletedThereToo) {
  LyingServer server(1);
  makeProfile(server.port());
  CMail settings;
  settings.Load(profileName);
  settings.SetLeaveOnServer(TRUE);
  settings.SetRemoveFromServerWhenDeleted(TRUE);
  settings.Save();
  Mailbox mailbox;
  CMailCommunicator& communicator = mailbox.engine.GetMailCommunicator();
  communicator.SetConnectedState(TRUE);
  const auto isOver = [&] { return !communicator.IsCommunicating(); };
  server.deliver(1);
  communicator.ReceiveNow(FALSE, FALSE);
  EXPECT_TRUE(platform::test::pumpUntil(isOver));
  server.clear();
  server.deliver(2);  // with the same ID
  // The answer breaks off, so it does not tell whether the mail under the known ID is the old one.
  // In doubt it has to stay on the server.
  server.insteadOfTops = "+O\r\n";
  CMessageIDs all;
  mailbox.engine.GetMailFolderTree().GetMessageIDs(1, all);
  mailbox.engine.GetMessageMgr().DeleteMultipleMessages(1, all, nullptr);
  mailbox.engine.GetMessageMgr().EmptyTrash(nullptr);
  // Deleting and emptying the trash may set the communicator to work, so it has to be idle before
  // the server's mails are compared.
  EXPECT_TRUE(platform::test::pumpUntil(isOver));
  EXPECT_THAT(server.left(), testing::ElementsAre(2));
}

TEST(LyingServer, MakesNoLetterDisappear) {
  PostOffice office;
  makeProfile(110, office.port());
  Mailbox mailbox;
  CMailCommunicator& communicator = mailbox.engine.GetMailCommunicator();
  communicator.SetConnectedState(TRUE);
  const auto send = [&] {
    // The answer is set up before the sending starts, so that a message box that comes up
    // meanwhile is closed by its first button and does not hold up the test.
    platform::test::answer("Quorvanta 5.0",
                           [](HWND box) { SendMessage(box, WM_COMMAND, IDC_MESSAGE_BUTTON, 0); });
    communicator.SendNow();
    EXPECT_TRUE(platform::test::pumpUntil([&] { return !communicator.IsCommunicating(); }));
  };
  int number = 0;
  for (int round = 0; round < rounds(); ++round) {
    for (int i = 0; i < 5; ++i) {
      CMessageInfo header;
      header.m_pFrom = new TAddress{"Ann", profileName};
      header.m_lstTo.Add({"", "bob@example.org"});
      header.m_strSubject = std::to_string(++number).c_str();
      CString text = "Hello", none;
      CAttachmentList noFiles;
      DWORD id = 0;
      // Folder 2 is the outbox, from which SendNow takes the letters.
      EXPECT_TRUE(mailbox.engine.GetMessageMgr().CreateDraftInFolder(&header, text, none, noFiles,
                                                                     2, id, ""));
    }
    // The last pass is honest, so whatever the first two left in the outbox must go out now. That
    // is why the outbox has to be empty at the end.
    for (const int lies : {10, 3, 0}) {
      office.lies = lies;
      send();
    }
  }
  std::map<std::string, int> found;
  for (const std::string& subject : office.subjects()) ++found[subject];
  int lost = 0, twice = 0;
  for (int letter = 1; letter <= number; ++letter) {
    lost += found[std::to_string(letter)] == 0;
    twice += found[std::to_string(letter)] > 1;
  }
  printf("%d letters: %d lost, %d twice\n", number, lost, twice);
  EXPECT_EQ(lost, 0);
  EXPECT_THAT(mailbox.subjectsIn(2), testing::IsEmpty());
}

}  // namespace
