// What the shell, links and other programs ask the mail client for.
#include "suite/pathkit/pathkit.h"
#include "suite/postview/module/mailto_url.h"
#include "tests/suite/postview/mailbox_window.h"

namespace {

using platform::test::answer;
using testing::ElementsAre;
using testing::IsEmpty;

// Copied to a vector, so that the matchers can compare order and content at once.
std::vector<std::string> listed(const CStringList& list) {
  std::vector<std::string> all;
  for (POSITION place = list.GetHeadPosition(); place;) all.emplace_back(list.GetNext(place));
  return all;
}

// The entry takes a char*, so it gets a buffer of its own instead of the literal. Idling
// afterwards lets a window that was opened settle before the caller looks for it.
BOOL argument(const char* text) {
  CString own = text;
  const BOOL isOpened =
      MailShell::entry<BOOL(char*)>("ProcessCommandLineArgument")(own.GetBuffer());
  MailShell::idle();
  return isOpened;
}

TEST(MailEntries, ReadAddressesOfMail) {
  TMailtoUrl mail;
  // One link with many cases: the scheme and the field names ignore case, the first subject wins,
  // "to" adds to the addresses before the question mark, a value runs on past a second equals
  // sign, and a field without one is skipped.
  ASSERT_TRUE(ParseMailtoUrl(
      "MailTo:ann@example.org,bob@example.org?Subject=Plans&subject=no&CC=zoe@example.org&"
      "to=eve@example.org&body=See=you&odd",
      mail));
  EXPECT_THAT(listed(mail.m_lstTo),
              ElementsAre("ann@example.org", "bob@example.org", "eve@example.org"));
  EXPECT_THAT(listed(mail.m_lstCc), ElementsAre("zoe@example.org"));
  EXPECT_STREQ(mail.m_strSubject, "Plans");
  EXPECT_STREQ(mail.m_strBody, "See=you");
  TMailtoUrl other;
  EXPECT_FALSE(ParseMailtoUrl("http://example.org/", other));
  EXPECT_FALSE(ParseMailtoUrl("ann@example.org", other));
  // The UTF-8 pair %C3%A9 and the single byte %e9 both become é. An escape needs two hex digits,
  // so "%2 " and the last percent sign stay as they are.
  EXPECT_STREQ(decodeEscapes("Caf%C3%A9%20%e9%2 100%"), "Café é%2 100%");
  EXPECT_STREQ(decodeEscapes("Caf%C3%A9"), "Café");
  // CR LF, a lone LF and a lone CR all become CR LF.
  EXPECT_STREQ(decodeLines("Dear Ann%0D%0ASee you%0ABob%0DZoe"),
               "Dear Ann\r\nSee you\r\nBob\r\nZoe");
  // A link without an address is still valid, unlike the two above, which lack the scheme.
  EXPECT_TRUE(ParseMailtoUrl("mailto:", other));
  EXPECT_THAT(listed(other.m_lstTo), IsEmpty());
}

TEST(MailEntries, AMailtoLinkOpensALetter) {
  MailShell::prepare();
  MailShell shell;
  // The quotes are part of the argument, as on a command line, and must not end up in the letter.
  EXPECT_TRUE(argument("\"mailto:bob@example.org?subject=Sunday%20at%20noon\""));
  CBaseMDIChildWnd* const letter = shell.windowOf(IDR_WRITE_MAIL);
  ASSERT_TRUE(letter);
  CString title;
  letter->GetWindowText(title);
  EXPECT_THAT(title.GetString(), testing::HasSubstr("Sunday at noon"));
  savePicture(shell.frame(), "mailto");
  // Whoever looks at the drafts meanwhile finds it by its name, and afterwards not at all.
  const DWORD drafts = GetMailFolderTree().GetDraftsFolderID();
  CList<const CMessageInfo*, const CMessageInfo*> list;
  GetMessageMgr().EnumerateMessagesInFolder(drafts, nullptr, list);
  ASSERT_EQ(list.GetCount(), 1);
  // The listed infos belong to the caller. The count of 1 asserted above means that this single
  // pointer frees all of them.
  const std::unique_ptr<const CMessageInfo> draft(list.GetHead());
  EXPECT_STREQ(draft->m_strSubject, "Sunday at noon");
  EXPECT_EQ(draft->m_lstTo.GetCount(), 1);
  // Nothing was typed into the letter, so closing it asks nothing and takes the draft away.
  letter->SendMessage(WM_CLOSE);
  EXPECT_FALSE(shell.windowOf(IDR_WRITE_MAIL));
  EXPECT_TRUE(GetMessageMgr().FolderIsEmpty(drafts));
}

// "Send To" of the file manager.
TEST(MailEntries, FilesOfTheFileManagerComeWithANewLetter) {
  MailShell::prepare();
  MailShell shell;
  RewriteFile("C:\\First rose.jpg", "jpg");
  RewriteFile("C:\\Plan.htm", "htm");
  // The quotes keep the name with a space together; the second name does without them. Two
  // attachments below mean that the line was split correctly.
  EXPECT_TRUE(argument("/attach \"C:\\First rose.jpg\" C:\\Plan.htm"));
  CBaseMDIChildWnd* const letter = shell.windowOf(IDR_WRITE_MAIL);
  ASSERT_TRUE(letter);
  savePicture(shell.frame(), "send-to");
  // Only a saved letter has its attachments in the store, where they can be counted.
  letter->SendMessage(WM_COMMAND, ID_FILE_SAVE);
  const DWORD drafts = GetMailFolderTree().GetDraftsFolderID();
  CList<DWORD, DWORD> messages;
  GetMailFolderTree().GetMessageIDs(drafts, messages);
  ASSERT_FALSE(messages.IsEmpty());
  CString file;
  ASSERT_TRUE(GetMessageMgr().OpenMessage(drafts, messages.GetTail(), file));
  EXPECT_EQ(GetMessageMgr().GetAttachmentCount(drafts, messages.GetTail()), 2);
  // Each OpenMessage needs its CloseMessage.
  GetMessageMgr().CloseMessage(drafts, messages.GetTail());
}

TEST(MailEntries, AMessageFileOpensAndLeavesNothingBehind) {
  MailShell::prepare();
  MailShell shell;
  // The name has a space in it and is passed without quotes below, so everything after "/eml:" has
  // to be taken as the path.
  RewriteFile("C:\\Kept Mail.eml", letter("Bob <bob@example.org>", "Kept",
                                          "Mon, 14 May 2001 18:03:27 +0000", "Hello\r\n"));
  EXPECT_FALSE(argument("/eml:C:\\missing.eml"));
  EXPECT_TRUE(argument("/eml:C:\\Kept Mail.eml"));
  CBaseMDIChildWnd* const window = shell.windowOf(IDR_READ_MAIL);
  ASSERT_TRUE(window);
  CString title;
  window->GetWindowText(title);
  EXPECT_STREQ(title, "Kept - Mail Message");
  // While its window is open, the message lies in this hidden folder. Closing must empty the
  // folder but leave the file on the disk alone.
  const DWORD folder = GetMailFolderTree().GetInvisibleTempFolderID();
  EXPECT_FALSE(GetMessageMgr().FolderIsEmpty(folder));
  window->SendMessage(WM_CLOSE);
  shell.idle();
  EXPECT_TRUE(GetMessageMgr().FolderIsEmpty(folder));
  EXPECT_TRUE(FileExists("C:\\Kept Mail.eml"));
}

TEST(MailEntries, WhoMayNotUseTheMailboxDoesntByALinkEither) {
  MailShell::prepare();
  CMail settings;
  settings.Load(profileName);
  settings.SetRestrictEmail(TRUE);
  // The restriction has to be stored before the shell starts; without it the links would simply
  // open windows.
  ASSERT_EQ(settings.Save(), 0);
  RewriteFile("C:\\Kept Mail.eml", letter("Bob <bob@example.org>", "Kept",
                                          "Mon, 14 May 2001 18:03:27 +0000", "Hello\r\n"));
  MailShell shell;
  for (const char* const text : {"mailto:bob@example.org", "/eml:C:\\Kept Mail.eml"}) {
    answerBox("You are restricted");
    // What the entry returns is left open; what counts is the box, and below that no window and no
    // draft came of it.
    argument(text);
  }
  EXPECT_FALSE(shell.windowOf(IDR_WRITE_MAIL) || shell.windowOf(IDR_READ_MAIL));
  EXPECT_TRUE(GetMessageMgr().FolderIsEmpty(GetMailFolderTree().GetDraftsFolderID()));
}

TEST(MailEntries, TheClientBecomesTheSystemsMailProgram) {
  MailShell::prepare();
  CMail settings;
  settings.Load(profileName);
  settings.SetCheckDefaultMailClient(TRUE);
  settings.Save();
  // Set up before the shell exists, because the question comes while it starts.
  answer(IDD_DEFAULT_CLIENT, [](HWND dialog) {
    savePicture(dialog, "default-client");
    SendMessage(dialog, WM_COMMAND, IDYES, 0);
    // The dialog may still be there after Yes, and then it needs OK to let the start go on.
    if (IsWindow(dialog)) SendMessage(dialog, WM_COMMAND, IDOK, 0);
  });
  {
    MailShell shell;
    CApplicationRegistration mailto("mailto");
    // The quotes around %1 keep a link with spaces in one argument.
    EXPECT_THAT(mailto.GetOpenCommand().GetString(), testing::HasSubstr("\"%1\""));
    EXPECT_EQ(platform::test::opened().size(), 1u);
  }
}

TEST(MailEntries, GiveTheShellButtonsAndAnswers) {
  MailShell::prepare();
  MailShell shell;
  using Info = BOOL(HBITMAP*, HBITMAP*, HBITMAP*, HBITMAP*, HBITMAP*, HBITMAP*,
                    shell::ToolBarButton*, int, int*, int*, int*, int*, int*);
  HBITMAP strips[6];
  shell::ToolBarButton buttons[3];
  // Starts at 9, so that the 0 expected below must have been written by the call.
  int count = 9, sizes[4];
  const auto ask = [&](int capacity) {
    return MailShell::entry<Info>("GetMainToolBarInfo")(
        &strips[0], &strips[1], &strips[2], &strips[3], &strips[4], &strips[5], buttons, capacity,
        &count, &sizes[0], &sizes[1], &sizes[2], &sizes[3]);
  };
  // Without room for the buttons the call fails, but it still has to set the count and clear the
  // strips, which hold no defined value before.
  EXPECT_FALSE(ask(0));
  EXPECT_EQ(count, 0);
  EXPECT_FALSE(strips[0]);
  EXPECT_TRUE(ask(3));
  EXPECT_EQ(count, 3);
  // The six strips belong to the caller. Deleting also shows that each handle is valid and that
  // none was handed out twice.
  for (const HBITMAP strip : strips) EXPECT_TRUE(DeleteObject(strip));

  const auto process = MailShell::entry<BOOL(UINT)>("ProcessCommandID");
  // A command that isn't the mail client's has to be declined.
  EXPECT_FALSE(process(1));
  EXPECT_TRUE(process(ID_MAILBOX_WITHOUT_NEW_MAIL));
  EXPECT_TRUE(shell.windowOf(IDR_MAILBOX));
  EXPECT_TRUE(process(ID_NEW_MESSAGE));
  EXPECT_TRUE(shell.windowOf(IDR_WRITE_MAIL));
  // Closing this letter brings up a box. SendMessage returns only after it is answered, so the
  // answer is set up first.
  answerBox("", 1);
  shell.windowOf(IDR_WRITE_MAIL)->SendMessage(WM_CLOSE);
  const auto changed = MailShell::entry<LONG(const char*)>("NotifyCfgChange");
  EXPECT_EQ(changed("mail"), 0);
}

}  // namespace
