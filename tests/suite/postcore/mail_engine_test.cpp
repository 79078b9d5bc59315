/*
 * Checks the engine as a whole: what a new profile finds in its mailbox, how a damaged or missing
 * file is mended at the next opening, how notices reach a window, and what may be done with
 * folders. The tests about damage share one pattern. A Mailbox in an inner block fills the profile
 * and is destroyed, its files are changed on disk, and a second Mailbox opens the same profile and
 * is asked what it still knows. The inner block matters, because the files must not be in use
 * while they are changed. Folders that a test makes get IDs from 8 on, as 1 to 7 belong to the
 * built-in ones.
 */
#include "suite/postcore/mail_engine.h"

#include "tests/suite/postcore/mailbox.h"

namespace {

using testing::ElementsAre;

TEST(MailEngine, GivesANewProfileItsMailbox) {
  makeProfile();
  CMailEngine engine;
  // Opening without a name is refused with a result of its own, even though a default profile
  // exists by now.
  EXPECT_EQ(engine.OpenProfile(""), profileWithoutName);
  Mailbox mailbox;
  const CMailFolderTree& folders = mailbox.engine.GetMailFolderTree();
  EXPECT_EQ(folders.GetInboxFolderID(), 1u);
  EXPECT_EQ(folders.GetOutboxFolderID(), 2u);
  EXPECT_EQ(folders.GetTrashFolderID(), 3u);
  EXPECT_EQ(folders.GetSentFolderID(), 4u);
  EXPECT_EQ(folders.GetDraftsFolderID(), 5u);
  EXPECT_EQ(folders.GetSpamFolderID(), 6u);
  EXPECT_EQ(folders.GetInvisibleTempFolderID(), 7u);
  EXPECT_THAT(mailbox.subjectsIn(1), ElementsAre("Welcome to Quorvanta MailBox!"));
  EXPECT_EQ(mailbox.countsOf(1), "1/1");

  const CString directory = mailbox.engine.GetMailboxDirectory() + "\\";
  CPerson support;
  EXPECT_TRUE(mailbox.engine.GetAddressBook().GetPerson(0, support));
  EXPECT_STREQ(support.GetDisplayName(), "Quorvanta Support");
  EXPECT_EQ(contentOf(directory + "userdict.tlx"), "#LID 24941\r\n");
  const CString rules = contentOf(directory + "filters.dat");
  // The sizes and pieces of text pin down the layout of the files, so a change in how they are
  // written shows up here.
  EXPECT_EQ(rules.GetLength(), 712);
  EXPECT_EQ(rules.Mid(80, 5), " XX  ");
  EXPECT_EQ(rules.Mid(364, 23), "Aggressive Post Sweeper");
  // The address book and the list of blocked senders are read after the profile is closed.
  mailbox.engine.CloseProfile();
  EXPECT_EQ(contentOf(directory + "addbook.dat").GetLength(), 151);
  EXPECT_EQ(contentOf(directory + "blocked.dat").GetLength(), 14);
}

TEST(MailEngine, AsksOnceAboutLostFoldersAndKeepsDamagedFiles) {
  CString directory;
  {
    Mailbox mailbox;
    directory = mailbox.engine.GetMailboxDirectory() + "\\";
    mailbox.addFolder(1, "Family");
    unsigned int id = 0;
    EXPECT_TRUE(mailbox.engine.GetAddressBook().AddPerson("Bob", "bob@x.org", id));
  }
  DeleteFile(directory + "001.msf");
  DeleteFile(directory + "001.mif");
  CString addressBook = contentOf(directory + "addbook.dat");
  // This damages the start of the file, not the entry of a person, so Bob must still be found
  // afterwards.
  addressBook.SetAt(3, '?');
  RewriteFile(directory + "addbook.dat", addressBook);
  // One answer is set up for two openings. The second must find everything mended and ask nothing,
  // which the count of one box below confirms.
  sayYesTo("storage bin for the Inbox");
  for (int i = 0; i < 2; ++i) {
    Mailbox mailbox;
    EXPECT_EQ(mailbox.engine.GetMailFolderTree().GetInboxFolderID(), 1u);
    // Family is folder 8. It must keep its place under the inbox although the inbox's own files
    // were deleted.
    EXPECT_EQ(mailbox.engine.GetMailFolderTree().GetParentFolderID(8), 1u);
    EXPECT_TRUE(mailbox.engine.GetAddressBook().PersonIsInList("Bob", "bob@x.org"));
    EXPECT_EQ(mailbox.engine.GetAddressBook().GetMaxPersonID(), 1u);
  }
  EXPECT_EQ(platform::test::opened().size(), 1u);
  // The damaged book is kept byte for byte under another ending.
  EXPECT_EQ(contentOf(directory + "addbook.bad"), addressBook);
}

TEST(MailEngine, MendsAnAddressBookThatIsDamagedInTheMiddle) {
  CString path;
  unsigned int id = 0;
  {
    Mailbox mailbox;
    path = mailbox.engine.GetAddressBookPath();
    for (const char* name : {"Ann", "Bob"})
      EXPECT_TRUE(mailbox.engine.GetAddressBook().AddPerson(name, "x@x.org", id));
  }
  CString damaged = contentOf(path);
  // A new book with its one person has 151 bytes, which is 14 + 137, so this hits the first byte
  // behind that person. Ann's entry is damaged, while Bob behind it must survive, as well as the
  // piece of an entry at the end.
  damaged.SetAt(14 + 137, '?');
  RewriteFile(path, damaged + "piece");
  Mailbox mailbox;
  EXPECT_TRUE(mailbox.engine.GetAddressBook().PersonIsInList("Bob", "x@x.org"));
  EXPECT_TRUE(mailbox.engine.GetAddressBook().AddPerson("Cid", "c@x.org", id));
  // The new person gets 2, as the person of the new book has 0 and Bob is left as the one other
  // entry.
  EXPECT_EQ(id, 2u);
  EXPECT_EQ(contentOf(path.Left(path.ReverseFind('.')) + ".bad"), damaged + "piece");
}

TEST(MailEngine, FindsTheMailAgainWhenTheListOfFoldersIsLost) {
  makeProfile();
  CMail settings;
  settings.Load(profileName);
  const CString list = settings.GetRootFolder() + "\\mailbox\\mailstore.fdf";
  { const Mailbox mailbox; }
  // Opening and closing the mailbox once leaves a list that knows just the built-in folders. It
  // serves below as a list that is out of date.
  const CString older = contentOf(list);
  {
    Mailbox mailbox;
    mailbox.add(5, mailFrom("a@x.org", "draft"));
    mailbox.add(mailbox.addFolder(1, "Family"), mailFrom("mum@x.org", "hello"));
    mailbox.addFolder(1, "Empty");
  }
  for (const bool isAllLost : {false, true}) {
    // First the outdated list is put back, then the list is deleted altogether. The cast is needed
    // because both branches of the conditional must be void.
    isAllLost ? static_cast<void>(DeleteFile(list)) : RewriteFile(list, older);
    Mailbox mailbox;
    EXPECT_THAT(mailbox.subjectsIn(5), ElementsAre("draft"));
    EXPECT_THAT(mailbox.subjectsIn(8), ElementsAre("hello"));
    EXPECT_EQ(mailbox.countsOf(8), "1/1");
    const CMailFolderTree& folders = mailbox.engine.GetMailFolderTree();
    TFolderInfo* folder = nullptr;
    ASSERT_TRUE(folders.GetFolderInfo(8, folder));
    // The name stood in the lost list alone, so the folder gets one made from its ID.
    EXPECT_STREQ(folder->m_strName, "Recovered Folder 8");
    // Folder 9 held no mail, so nothing brings it back.
    EXPECT_FALSE(folders.GetFolderInfo(9, folder));
  }
}

TEST(MailEngine, SetsADamagedListOfFoldersAside) {
  makeProfile();
  CMail mail;
  mail.Load(profileName);
  const CString directory = mail.GetRootFolder() + "\\mailbox";
  // The directory is made by hand, because the damaged list must be there before the mailbox is
  // opened for the first time.
  CreateDirectoryPath(directory);
  RewriteFile(directory + "\\mailstore.fdf", "damaged");
  {
    Mailbox mailbox;
    EXPECT_EQ(contentOf(directory + "\\mailstore.bad"), "damaged");
    mailbox.add(mailbox.addFolder(1, "Family"), mailFrom("mum@x.org", "hello"));
  }
  RewriteFile(directory + "\\mailstore.fdf", "damaged again");
  Mailbox mailbox;
  EXPECT_THAT(mailbox.subjectsIn(8), ElementsAre("hello"));
  TFolderInfo* folder = nullptr;
  ASSERT_TRUE(mailbox.engine.GetMailFolderTree().GetFolderInfo(8, folder));
  // The name survives here, unlike in the test before, where the list is missing or out of date.
  EXPECT_STREQ(folder->m_strName, "Family");
}

// It was opened from a file when the program crashed.
TEST(MailEngine, KeepsNoLetterWhereNobodySeesIt) {
  Mailbox mailbox;
  const DWORD hidden = mailbox.engine.GetMailFolderTree().GetInvisibleTempFolderID();
  mailbox.add(hidden, mailFrom("bob@x.org", "opened"));
  mailbox.engine.CloseProfile();
  // The profile was closed in good order. Setting the mark again makes the next opening believe
  // that the program had crashed, and then the hidden folder must be emptied.
  CProfileReg(profileName).WriteProfileInt("postcore", "Mailbox Open", TRUE);
  EXPECT_EQ(mailbox.engine.OpenProfile(profileName), profileOpened);
  EXPECT_EQ(mailbox.firstIn(hidden), 0u);
}

TEST(MailNotifications, ArriveInOrderAndInBursts) {
  CMailEngine engine;
  // These five are produced before any window consumes notices and are meant for none. They must
  // not turn up among the 250 below.
  for (int i = 0; i < 5; ++i) engine.ProduceMessage(HWND{}, WM_MAIL_NEW_MAIL, 0, 0);
  MailWindow window(engine);
  engine.SetProducerBurstRate(0);
  for (LPARAM i = 0; i < 250; ++i)
    engine.ProduceMessage(window.m_hWnd, WM_MAIL_FOLDER_COUNTS_CHANGED, 0, i);
  const std::vector<std::string> news = window.takeNews();
  ASSERT_EQ(news.size(), 250u);
  // The last notice carries the last number, so none was dropped or overtaken.
  EXPECT_EQ(news[249], "13643 249");
}

TEST(MailFolders, AreMadeRenamedMovedAndDeleted) {
  Mailbox mailbox;
  MailWindow window(mailbox.engine);
  CMailFolderTree& folders = mailbox.engine.GetMailFolderTree();
  folders.RegisterNotificationWnd(&window);
  // Registering twice must not double the notices: each list below names a change once, and one
  // call at the end unregisters the window.
  folders.RegisterNotificationWnd(&window);
  const DWORD a = mailbox.addFolder(1, "A"), c = mailbox.addFolder(a, "C");
  EXPECT_EQ(mailbox.addFolder(1, "A"), 0u);
  // Names are compared with their case, so "a" may stand beside "A". A second "A" and a name with
  // a backslash are refused.
  EXPECT_NE(mailbox.addFolder(1, "a"), 0u);
  EXPECT_EQ(mailbox.addFolder(1, "x\\y"), 0u);
  window.takeNews();
  EXPECT_TRUE(folders.RenameFolder(a, "B"));
  EXPECT_THAT(window.takeNews(), ElementsAre("13630 B"));
  // A built-in folder keeps its name, and a folder can go neither into its own child nor to the
  // parent where it already is.
  EXPECT_FALSE(folders.RenameFolder(1, "Post"));
  EXPECT_FALSE(folders.MoveFolder(a, c));
  EXPECT_FALSE(folders.MoveFolder(a, 1));

  // The first deletion moves the folder into the trash. It is taken out once under its ID, then
  // put in again by name, parent before child.
  EXPECT_TRUE(folders.DeleteFolder(a));
  EXPECT_EQ(folders.GetParentFolderID(a), 3u);
  const std::string id = std::to_string(a);
  EXPECT_THAT(window.takeNews(), ElementsAre("13629 " + id, "13628 B", "13628 C"));
  CFilterRules* rules = nullptr;
  ASSERT_TRUE(mailbox.engine.OpenFilterRules(rules));
  // The rule points to C, which lies in the trash with its parent. The object from OpenFilterRules
  // belongs to the caller, who deletes it.
  rules->GetRules().GetHead()->SetAction({filterMove, c, CString()});
  EXPECT_TRUE(mailbox.engine.SaveFilterRules(rules));
  delete rules;
  // Deleting a folder in the trash is final. The child goes before its parent, and the rule that
  // pointed to the child becomes invalid.
  EXPECT_TRUE(folders.DeleteFolder(a));
  EXPECT_THAT(window.takeNews(), ElementsAre("13629 " + std::to_string(c), "13629 " + id));
  ASSERT_TRUE(mailbox.engine.OpenFilterRules(rules));
  EXPECT_EQ(rules->GetRules().GetHead()->GetState(), ruleInvalid);
  delete rules;
  folders.UnregisterNotificationWnd(&window);
}

TEST(MailFolders, LieAtMostSevenLevelsDeep) {
  Mailbox mailbox;
  CMailFolderTree& folders = mailbox.engine.GetMailFolderTree();
  std::vector<DWORD> chain = {1};  // whose index is the level less one
  while (const DWORD next = mailbox.addFolder(chain.back(), "deeper")) chain.push_back(next);
  EXPECT_EQ(chain.size(), 7u);
  const DWORD tree = mailbox.addFolder(4, "tree");
  mailbox.addFolder(mailbox.addFolder(tree, "branch"), "leaf");
  // The tree is three levels high. Under chain[4], on level 5, its leaf would be on level 8; under
  // chain[3], on level 4, it ends on level 7 and fits.
  EXPECT_FALSE(folders.CanMoveFolderTo(tree, chain[4]));
  EXPECT_TRUE(folders.CanMoveFolderTo(tree, chain[3]));
}

}  // namespace
