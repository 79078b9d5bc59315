// A mailbox whose files the disk has damaged.
#include <random>

#include "tests/postcore/mailbox.h"

namespace {

using testing::Contains;

// A damaged piece anywhere in the file: zeros, ones, or anything; or the rest is gone.
CString damaged(const CString& content, std::mt19937& random) {
  std::string bytes(content.view());
  // Two times out of three the place is anywhere, otherwise among the first 100 bytes, so that the
  // beginning is hit more often. The content must therefore be at least 100 bytes long.
  const std::size_t place = random() % 3 ? random() % bytes.size() : random() % 100;
  // The shift takes the remainder 0 to 12, so a piece has 1 to 4096 bytes, less where the file
  // ends sooner. A remainder of 5 gives 32.
  const std::size_t size = std::min<std::size_t>(bytes.size() - place, 1 << random() % 13);
  const unsigned kind = random() % 4;
  if (kind == 3) return CString(bytes.substr(0, place));
  for (std::size_t i = place; i < place + size; ++i)
    bytes[i] = kind == 0 ? '\0' : kind == 1 ? '\xFF' : static_cast<char>(random());
  return CString(std::move(bytes));
}

// By hand: some hundred.
int rounds() {
  const char* const wanted = getenv("QUORVANTA_TEST_DAMAGES");
  // A value that is no number gives 0 rounds, and the test then passes without trying anything.
  return wanted ? atoi(wanted) : 12;
}

TEST(DamagedMailbox, KeepsItsMailWhateverHappensToItsListOfFolders) {
  CString list;
  {
    // The inner block closes this mailbox before its list is read and before another engine opens
    // the same profile.
    Mailbox mailbox;
    list = mailbox.engine.GetMailboxDirectory() + "\\mailstore.fdf";
    mailbox.add(1, mailFrom("a@x.org", "one"));
    mailbox.add(mailbox.addFolder(1, "Family"), mailFrom("mum@x.org", "hello"));
  }
  const CString whole = contentOf(list);
  // The fixed seed makes the same damage in the same order on each run, so a failure can be
  // repeated.
  std::mt19937 random(1);
  int locked = 0, lost = 0;
  for (int round = 0; round < rounds(); ++round) {
    // The damage is made from the whole list each time and doesn't add up. The other files stay as
    // the round before left them.
    RewriteFile(list, damaged(whole, random));
    CMailEngine engine;
    if (engine.OpenProfile(profileName) != profileOpened) {
      ++locked;
      continue;
    }
    std::vector<std::string> subjects;
    CList<DWORD, DWORD> folders;
    engine.GetMailFolderTree().GetMailFoldersID(folders);
    while (!folders.IsEmpty()) {
      CList<const CMessageInfo*, const CMessageInfo*> messages;
      engine.GetMessageMgr().EnumerateMessagesInFolder(folders.RemoveHead(), nullptr, messages);
      while (!messages.IsEmpty()) {
        // The messages in the list belong to the caller, who must delete them.
        const std::unique_ptr<const CMessageInfo> info(messages.RemoveHead());
        subjects.emplace_back(info->m_strSubject.view());
      }
    }
    // Any count but 1 is wrong, so mail that shows up twice fails as well. A round adds at most 1,
    // however much is wrong in it.
    lost += std::ranges::count(subjects, "one") != 1 ||
            std::ranges::count(subjects, "hello") != 1 ||
            engine.GetMailFolderTree().GetInboxFolderID() != 1 ||
            engine.GetMailFolderTree().GetOutboxFolderID() != 2;
  }
  printf("%d damaged lists: %d mailboxes locked, %d without all mail\n", rounds(), locked, lost);
  EXPECT_EQ(locked, 0);
  EXPECT_EQ(lost, 0);
}

}  // namespace
