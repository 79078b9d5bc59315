// Mail from servers whose answers are garbled, whose lines break off, and who give the IDs of
// deleted mail again.
#include <map>

#include "tests/postcore/mailbox.h"
#include "tests/postcore/played_servers.h"

namespace {

// By hand: some hundred.
int rounds() {
  const char* const wanted = getenv("QUORVANTA_TEST_LIES");
  return wanted ? atoi(wanted) : 4;
}

TEST(LyingServer, MakesNoMailDisappear) {
  makeProfile();
  Mailbox mailbox;
  CMailCommunicator& communicator = mailbox.engine.GetMailCommunicator();
  communicator.SetConnectedState(TRUE);
  // ReceiveNow only starts the work; the pump lets it go on until the communicator is done.
  const auto check = [&] {
    communicator.ReceiveNow(FALSE, FALSE);
    EXPECT_TRUE(platform::test::pumpUntil([&] { return !communicator.IsCommunicating(); }));
  };
  int number = 0, lost = 0, twice = 0, damaged = 0;
  for (int round = 0; round < rounds(); ++round) {
    // The round is the seed, so a failing round can be repeated. Each server has its own port,
    // which must be saved in the profile before the first check.
    LyingServer server(static_cast<unsigned>(round));
    CMail settings;
    settings.Load(profileName);
    settings.SetInServerPort(server.port());
    settings.Save();
    const int first = number + 1;
    // Four mails come with each number but 0, which makes 24 in a round. The zeros at the end are
    // checks without lies or new mail, in which what was held up can still arrive.
    for (const int lies : {0, 10, 3, 30, 10, 3, 10, 0, 0, 0}) {
      server.lies = lies;
      for (int i = 0; i < 4 && lies; ++i) server.deliver(++number);
      check();
    }
    const std::set<int> left = server.left();
    std::map<int, int> whole, any;
    CList<DWORD, DWORD> messages;
    mailbox.engine.GetMailFolderTree().GetMessageIDs(1, messages);
    while (!messages.IsEmpty()) {
      const DWORD id = messages.RemoveHead();
      CMessageInfo* info = nullptr;
      CString file;
      // On success both the info and the file are the caller's to delete.
      if (!mailbox.engine.GetMessageMgr().GetRawMessageInfo(1, id, info, file)) continue;
      const int found = atoi(info->m_strSubject.Mid(5));
      ++any[found];
      whole[found] += contentOf(file) == CString(mailNumber(found));
      delete info;
      DeleteFile(file);
      // The inbox is emptied, so that the next round counts its own mail alone.
      mailbox.engine.GetMessageMgr().PermanentlyDeleteMessage(1, id);
    }
    for (int mail = first; mail <= number; ++mail) {
      if (left.contains(mail)) continue;
      lost += any[mail] == 0;
      // Damaged means that copies came but none was whole. With any at 2 and whole at 1 the mail
      // counts as fine.
      damaged += any[mail] > 0 && whole[mail] == 0;
      // Whole copies beyond the first are printed but don't fail the test.
      twice += whole[mail] > 1;
    }
  }
  printf("%d mails: %d lost, %d damaged, %d twice\n", number, lost, damaged, twice);
  EXPECT_EQ(lost, 0);
  EXPECT_EQ(damaged, 0);
}

}  // namespace
