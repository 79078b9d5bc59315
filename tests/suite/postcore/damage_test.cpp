// A mailbox whose files the disk has damaged.
#include <map>
#include <random>
#include <set>

#include "tests/suite/postcore/mailbox.h"

namespace {

using testing::Contains;

// A damaged piece anywhere in the file: zeros, ones, or anything; or the rest is gone.
CString damaged(const CString& content, std::mt19937& random) {
  // The content must not be empty, because the place is a remainder of its size.
  std::string bytes(content.view());
  // Two times in three the place is anywhere in the file, otherwise within the first 100 bytes, so
  // the beginning is hit far more often than chance would have it.
  const std::size_t place =
      random() % (random() % 3 ? bytes.size() : std::min<std::size_t>(100, bytes.size()));
  // The shift comes after the remainder: 1 << 0 to 1 << 12, so 1 to 4096 bytes, cut off at the end
  // of the file.
  const std::size_t size = std::min<std::size_t>(bytes.size() - place, 1 << random() % 13);
  const unsigned kind = random() % 4;
  // Kind 3 drops everything from the place on, which may leave an empty file if the place is 0.
  // Kinds 0, 1 and 2 keep the length and overwrite the piece.
  if (kind == 3) return CString(bytes.substr(0, place));
  for (std::size_t i = place; i < place + size; ++i)
    bytes[i] = kind == 0 ? '\0' : kind == 1 ? '\xFF' : static_cast<char>(random());
  return CString(std::move(bytes));
}

// By hand: some hundred.
int rounds() {
  const char* const wanted = getenv("QUORVANTA_TEST_DAMAGES");
  return wanted ? atoi(wanted) : 12;
}

TEST(DamagedMailbox, KeepsItsMailWhateverHappensToItsListOfFolders) {
  CString list;
  {
    Mailbox mailbox;
    // The path is taken while the mailbox is open, but the list is read only after this block has
    // closed it, so that the copy is the finished file.
    list = mailbox.engine.GetMailboxDirectory() + "\\mailstore.fdf";
    mailbox.add(1, mailFrom("a@x.org", "one"));
    mailbox.add(mailbox.addFolder(1, "Family"), mailFrom("mum@x.org", "hello"));
  }
  const CString whole = contentOf(list);
  // The fixed seed gives the same damages in every run, so a failure can be repeated.
  std::mt19937 random(1);
  int locked = 0, lost = 0;
  for (int round = 0; round < rounds(); ++round) {
    // Each round damages the whole list afresh, so damage to it doesn't add up. The other files
    // stay as the round before left them.
    RewriteFile(list, damaged(whole, random));
    CMailEngine engine;
    if (engine.OpenProfile(profileName) != profileOpened) {
      ++locked;
      continue;
    }
    std::vector<std::string> subjects;
    CList<DWORD, DWORD> folders;
    // All folders are searched, because a mail may turn up in another folder than before. It only
    // has to be there exactly once.
    engine.GetMailFolderTree().GetMailFoldersID(folders);
    while (!folders.IsEmpty()) {
      CList<const CMessageInfo*, const CMessageInfo*> messages;
      engine.GetMessageMgr().EnumerateMessagesInFolder(folders.RemoveHead(), nullptr, messages);
      while (!messages.IsEmpty()) {
        const std::unique_ptr<const CMessageInfo> info(messages.RemoveHead());
        subjects.emplace_back(info->m_strSubject.view());
      }
    }
    // The whole condition adds 0 or 1, so a round counts as one loss however much is wrong. The
    // inbox and outbox must also keep their IDs 1 and 2.
    lost += std::ranges::count(subjects, "one") != 1 ||
            std::ranges::count(subjects, "hello") != 1 ||
            engine.GetMailFolderTree().GetInboxFolderID() != 1 ||
            engine.GetMailFolderTree().GetOutboxFolderID() != 2;
  }
  printf("%d damaged lists: %d mailboxes locked, %d without all mail\n", rounds(), locked, lost);
  EXPECT_EQ(locked, 0);
  EXPECT_EQ(lost, 0);
}

// Whatever question there is gets a yes.
void sayYes() {
  platform::test::answer("Quorvanta 5.0",
                         [](HWND box) { SendMessage(box, WM_COMMAND, IDC_MESSAGE_BUTTON, 0); });
}

TEST(DamagedMailbox, LosesOnlyMailThatTheDamageHit) {
  makeProfile();
  CMail settings;
  settings.Load(profileName);
  const CString folder = settings.GetRootFolder() + "\\mailbox\\";
  std::map<CString, CString> files;
  std::vector<CString> mails;
  {
    Mailbox mailbox;
    for (int i = 0; i < 20; ++i) {
      // Each mail has its own letter and length, from 900 times 'a' to 2610 times 't', so no two
      // are alike and each can be looked for byte for byte in the files.
      mails.push_back(mailFrom("a@x.org", std::to_string(i).c_str(),
                               CString(static_cast<char>('a' + i), 900 + 90 * i)));
      // Mails with odd numbers go to folder 1, the others to folder 4, so damage can strike the
      // files of two folders.
      mailbox.add(i % 2 ? 1 : 4, mails.back());
    }
    unsigned int id = 0;
    EXPECT_TRUE(mailbox.engine.GetAddressBook().AddPerson("Bob", "bob@x.org", id));
  }
  CFileFind find;
  for (BOOL isMore = find.FindFile(folder + "*.*"); isMore;) {
    // FindNextFile makes the current entry readable and tells whether another follows. The entry
    // must therefore be used even when the result is FALSE, or the last file would be missed.
    isMore = find.FindNextFile();
    if (!find.IsDots()) files[find.GetFileName()] = contentOf(find.GetFilePath());
  }
  std::mt19937 random(2);
  constexpr std::size_t headerSize = 40;  // in front of each mail
  int lost = 0, tries = 0;
  // Each round damages every file in turn, so fewer rounds are needed: 12 become (12 + 5) / 6 = 2,
  // and 1 still gives 1.
  for (int round = 0; round < (rounds() + 5) / 6; ++round) {
    for (const auto& [name, content] : files) {
      // An empty file has nothing to damage, and damaged() can't take one.
      if (content.IsEmpty() || name == "mailstore.res") continue;
      ++tries;
      const CString bad = damaged(content, random);
      for (const auto& [each, whole] : files) {
        // All files are put back, not just the damaged one, since the engine may have changed
        // others in the last try. The attributes are reset first because a read-only file can't be
        // rewritten.
        SetFileAttributes(folder + each, FILE_ATTRIBUTE_NORMAL);
        RewriteFile(folder + each, each == name ? bad : whole);
      }
      for (int i = 0; i < 3; ++i) sayYes();
      CMailEngine engine;
      if (engine.OpenProfile(profileName) != profileOpened) {
        printf("locked by %s\n", name.GetString());
        ++lost;
        continue;
      }
      std::set<CString> found;
      for (int look = 0; look < 2; ++look) {  // the first one may only find the damage
        for (const DWORD mailFolder : {1, 4}) {
          CList<const CMessageInfo*, const CMessageInfo*> list;
          engine.GetMessageMgr().EnumerateMessagesInFolder(mailFolder, nullptr, list);
          while (!list.IsEmpty()) {
            const std::unique_ptr<const CMessageInfo> info(list.RemoveHead());
            CMessageInfo* again = nullptr;
            CString file;
            if (!engine.GetMessageMgr().GetRawMessageInfo(mailFolder, info->m_dwMessageID, again,
                                                          file))
              continue;
            // The mail is compared as a whole, by content. The set makes it harmless that both
            // looks find the same mail.
            found.insert(contentOf(file));
            DeleteFile(file);
            delete again;
          }
        }
      }
      for (const CString& mail : mails) {
        // A missing mail is excused only if it lay in the damaged file and its bytes, with the 40
        // in front, are no longer there in one piece. A mail of 1000 bytes at place 5000 is
        // excused by damage at 5500 or 4970, but not by damage at 7000. A mail that isn't in this
        // file is never excused.
        const std::size_t place = content.view().find(mail.view());
        const bool wasHit =
            place != std::string_view::npos &&
            bad.view().find(content.view().substr(
                place - headerSize, mail.view().size() + headerSize)) == std::string_view::npos;
        if (found.contains(mail) || wasHit) continue;
        printf("a mail lost by %s in round %d\n", name.GetString(), round);
        ++lost;
      }
    }
  }
  printf("%d damaged files: %d losses\n", tries, lost);
  EXPECT_EQ(lost, 0);
}

}  // namespace
