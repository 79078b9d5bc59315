// Mail of another program, and pictures of a page, on their way into a mailbox.
#include "suite/postcore/messages/html_localizer.h"
#include "suite/postcore/store/mail_import_engine.h"
#include "tests/suite/postcore/mailbox.h"

namespace {

TEST(MailImport, AddsFoldersAndMailForTheClientToFind) {
  makeProfile();
  TFolderNode* node = nullptr;
  {
    // No mailbox has been opened with this profile so far, so opening must fail, and the folder
    // IDs must then read as noFolder.
    CMailImportEngine early;
    EXPECT_FALSE(early.OpenProfile(profileName));  // the profile has no store yet
    EXPECT_EQ(early.GetTrashFolderID(), noFolder);
  }
  { const Mailbox first; }
  {
    CMailImportEngine import;
    // The Mailbox opened and closed just above has made the store that was missing before.
    ASSERT_TRUE(import.OpenProfile(profileName));
    ASSERT_TRUE(import.EnumerateFolders(node));
    EXPECT_STREQ(node->m_strName, "My MailBox");
    // The seven folders that every mailbox begins with. The next one made gets ID 8, by which the
    // mail is looked up below.
    EXPECT_EQ(node->m_lstChildren.GetCount(), 7);
    EXPECT_EQ(import.GetSpamFolderID(), 6u);
    // A backslash in a folder's name is refused.
    EXPECT_FALSE(import.CreateNewFolder(1, "a\\b", node));
    // The node now stands for the new folder, and its ID is where the mail goes next.
    ASSERT_TRUE(import.CreateNewFolder(1, "Old mail", node));
    RewriteFile("C:\\old.eml", mailFrom("a@x.org", "old"));
    DWORD message = 0;
    EXPECT_TRUE(import.AddMessageToFolder("C:\\old.eml", node->m_dwFolderID, message));
    // The root holds folders only, so it takes no mail.
    EXPECT_FALSE(import.AddMessageToFolder("C:\\old.eml", rootFolderID, message));
  }
  // The import engine has been closed by the end of its block before the client opens the same
  // store.
  Mailbox mailbox;
  EXPECT_EQ(mailbox.countsOf(8), "1/1");
  EXPECT_THAT(mailbox.subjectsIn(8), testing::ElementsAre("old"));
}

TEST(Pictures, OfAPageAreBroughtHere) {
  CreateDirectory("C:\\Pictures", nullptr);
  RewriteFile("C:\\cat.gif", "cat");
  // The name is already taken, so the copy must become cat1.gif and leave this file as it is.
  RewriteFile("C:\\Pictures\\cat.gif", "somebody else's");
  CString page;
  CAttachmentList pictures;
  CHTMLLocalizer().NormalizeHTMLToLocalFile(
      nullptr, "<IMG alt=x SRC = 'C:\\cat.gif'><img src=\"C:\\gone.gif\"><script src=a.js>", page,
      "C:\\Pictures", &pictures);
  // Only the addresses change: capitals, spaces and the kind of quotes stay as written. The
  // missing gone.gif is also pointed to the new folder, but it yields no attachment. The script's
  // source is left alone.
  EXPECT_STREQ(page,
               "<IMG alt=x SRC = 'C:\\Pictures\\cat1.gif'><img src=\"C:\\Pictures\\gone.gif\">"
               "<script src=a.js>");
  ASSERT_EQ(pictures.GetCount(), 1);
  EXPECT_STREQ(pictures.GetHead()->GetFileName(), "cat1.gif");
  delete pictures.RemoveHead();
  EXPECT_EQ(contentOf("C:\\Pictures\\cat1.gif"), "cat");
  EXPECT_EQ(contentOf("C:\\Pictures\\cat.gif"), "somebody else's");
}

}  // namespace
