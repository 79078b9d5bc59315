/*
 * Checks how messages are stored, moved, filed by rules, answered, passed on and saved. Each test
 * of the fixture starts with a new mailbox and an empty inbox, puts in raw mail either directly or
 * by the receiver's way, and looks at subjects, counts, notices or the finished source. Texts and
 * attachments are read between OpenMessage and CloseMessage, and each open needs its own close.
 * Windows that were registered for a folder are removed before the test ends.
 */
#include "suite/postcore/messages/message_mgr.h"

#include "suite/postcore/filters/filtered_message.h"
#include "suite/postcore/store/local_time.h"
#include "suite/postcore/text/safe_file_name.h"
#include "tests/suite/postcore/mailbox.h"
#include "tests/support/full_disk.h"

namespace {

using testing::ElementsAre;
using testing::IsEmpty;

// The values are the fixed IDs of the built-in folders. The enumeration is unscoped so that they
// pass as DWORD without a cast.
enum Folder : DWORD { inbox = 1, outbox = 2, trash = 3, sent = 4, drafts = 5, junk = 6 };

class Messages : public testing::Test {
 protected:
  // Removes the welcome mail, which is message 1. The inbox is then empty, but its IDs go on, so
  // the first mail that a test adds has ID 2.
  Messages() { messages.PermanentlyDeleteMessage(inbox, 1); }

  Mailbox mailbox;
  CMessageMgr& messages = mailbox.engine.GetMessageMgr();
};

TEST(MessageFlags, HaveADigitEach) {
  DWORD flags = 0xFFFFFFFF;
  // The type takes the lowest hexadecimal digit and the other digits are brought to 0 or 1:
  // 0xFFFFFFFF becomes 0x11111112, and 0x110 with the type 3 becomes 0x113.
  SetTypeInMessageFlags(messageSent, flags);
  EXPECT_EQ(flags, 0x11111112u);
  flags = 0x110;
  SetTypeInMessageFlags(messageReadyToSend, flags);
  EXPECT_EQ(flags, 0x113u);
}

TEST_F(Messages, MoveWithTheirCountsAndNotices) {
  MailWindow window(mailbox.engine);
  messages.AddNotificationWnd(inbox, &window);
  messages.AddNotificationWnd(trash, &window);
  const DWORD one = mailbox.add(inbox, mailFrom("a@x.org", "one"));
  const DWORD two = mailbox.add(inbox, mailFrom("a@x.org", "two"));
  // FALSE means read. One read and one unread mail show below that the state moves along with the
  // message.
  EXPECT_TRUE(messages.MarkMessage(inbox, one, FALSE));
  window.takeNews();
  // Received mail must not get into the outbox, from which it would be sent, while a draft may.
  // Nothing can be put into the root.
  EXPECT_FALSE(messages.CanMoveMessagesIntoFolder(inbox, outbox));
  EXPECT_TRUE(messages.CanMoveMessagesIntoFolder(drafts, outbox));
  EXPECT_TRUE(messages.CanCopyMessagesIntoFolder(drafts, drafts));
  EXPECT_FALSE(messages.CanMoveMessagesIntoFolder(inbox, rootFolderID));

  EXPECT_TRUE(messages.DeleteMultipleMessages(inbox, these({one, two}), &window));
  EXPECT_THAT(mailbox.subjectsIn(trash), ElementsAre("one", "two"));
  EXPECT_EQ(mailbox.countsOf(inbox), "0/0");
  EXPECT_EQ(mailbox.countsOf(trash), "2/1");
  // Each message leaves its folder and then appears in the trash under a new ID, starting from 1.
  // The notice with 0 closes the whole operation.
  EXPECT_THAT(window.takeNews(),
              ElementsAre("13634 1:2", "13633 3:1", "13634 1:3", "13633 3:2", "13647 0"));
  // Message 9 does not exist, so the call reports failure, yet message 1 is copied all the same,
  // and is still read: the inbox shows "1/0".
  EXPECT_FALSE(messages.CopyMultipleMessages(trash, these({1, 9}), inbox, &window));
  EXPECT_EQ(mailbox.countsOf(inbox), "1/0");
  EXPECT_TRUE(messages.EmptyTrash(&window));
  EXPECT_THAT(mailbox.subjectsIn(trash), IsEmpty());
  EXPECT_EQ(mailbox.countsOf(trash), "0/0");
  messages.RemoveNotificationWnd(inbox, &window);
  messages.RemoveNotificationWnd(trash, &window);
}

TEST_F(Messages, CanBeDeletedToMakeRoomOnANearlyFullDisk) {
  const DWORD mail = mailbox.add(inbox, mailFrom("a@x.org", "one"));
  CString program;
  GetModulePath(program);
  for (platform::Drive drive : platform::drives()) {
    // The drive that matters is the one the program runs from, found by the first letter of its
    // path.
    if (drive.letter != program[0]) continue;
    drive.totalBytes = 1 << 30;
    // 5 MiB of 1 GiB are left. That must be enough to move a mail into the trash, since deleting
    // is how a person makes room, but a copy is refused with a question.
    drive.freeBytes = 5 << 20;
    ASSERT_TRUE(platform::defineDrive(drive));
  }
  EXPECT_TRUE(messages.DeleteMultipleMessages(inbox, these({mail}), nullptr));
  EXPECT_THAT(mailbox.subjectsIn(trash), ElementsAre("one"));
  sayYesTo("free some disk space");
  DWORD newID = 0;
  EXPECT_FALSE(messages.CopyMessage(trash, mailbox.firstIn(trash), inbox, newID));
}

TEST_F(Messages, AreNotDeletedForGoodUnaskedWhenTrashHasNoRoom) {
  // The body of 50,000 characters is larger than the 40,000 given to FullDisk below.
  const DWORD mail = mailbox.add(inbox, mailFrom("a@x.org", "one", CString('x', 50'000)));
  const auto deleteAndSay = [&](int button) {
    // The disk is full just within this function, so the subjects can be listed afterwards under
    // normal conditions.
    const FullDisk full(40'000);
    const auto isAsked = answerTo("Trash has no room", button);
    messages.DeleteMultipleMessages(inbox, these({mail}), nullptr);
    EXPECT_TRUE(*isAsked);
  };
  deleteAndSay(1);  // no
  // After a no, the mail must still be in the inbox. After a yes it is gone from there and does
  // not appear in the trash either.
  EXPECT_THAT(mailbox.subjectsIn(inbox), ElementsAre("one"));
  deleteAndSay(0);
  EXPECT_THAT(mailbox.subjectsIn(inbox), IsEmpty());
  EXPECT_THAT(mailbox.subjectsIn(trash), IsEmpty());
}

// Who saves them again would save them so.
TEST_F(Messages, OpenOnlyWithAllTheirPictures) {
  const auto leaveOnDisk = [](ULONGLONG bytes) {
    for (platform::Drive drive : platform::drives()) {
      if (drive.letter != 'C') continue;
      drive.totalBytes = 1 << 30;
      drive.freeBytes = bytes;
      ASSERT_TRUE(platform::defineDrive(drive));
    }
  };
  CreateDirectory("C:\\Pictures", nullptr);
  // The picture has 5000 bytes: too many for the 1000 left at the first attempt, few enough for
  // the 100 MiB at the second.
  RewriteFile("C:\\Pictures\\sea.gif", CString(std::string(5000, 'x')));
  CMessageInfo header;
  CString text, page = "<img src=\"sea.gif\">", file;
  CAttachmentList none;
  DWORD draft = 0;
  ASSERT_TRUE(
      messages.CreateDraftInFolder(&header, text, page, none, drafts, draft, "C:\\Pictures"));
  leaveOnDisk(1000);
  // Opening must fail altogether. A draft opened without its picture would lose it with the next
  // saving.
  EXPECT_FALSE(messages.OpenMessage(drafts, draft, file));
  leaveOnDisk(100 << 20);
  ASSERT_TRUE(messages.OpenMessage(drafts, draft, file));
  // Opening puts the picture beside the text, where the relative name in the page finds it.
  EXPECT_TRUE(FileExists(file.Left(file.ReverseFind('\\')) + "\\sea.gif"));
  messages.CloseMessage(drafts, draft);
}

TEST_F(Messages, ThatComeAndGoUnseenMakeNoNews) {
  // The second window takes over as consumer, so the notices for the first one are handed out by
  // another window.
  MailWindow window(mailbox.engine), other(mailbox.engine);
  messages.AddNotificationWnd(inbox, &window);
  mailbox.receive(mailFrom("a@x.org", "one"));
  // Nothing is pumped between arrival and deletion, so the window has heard of neither, and both
  // notices must fall away.
  EXPECT_TRUE(messages.PermanentlyDeleteMessage(inbox, mailbox.firstIn(inbox)));
  EXPECT_THAT(window.takeNews(), IsEmpty());
  messages.RemoveNotificationWnd(inbox, &window);
}

TEST_F(Messages, ThatAListFoundInTheStoreBeforeItHeardOfThemGoInNewsToo) {
  MailWindow window(mailbox.engine);
  messages.AddNotificationWnd(inbox, &window);
  mailbox.receive(mailFrom("a@x.org", "one"));
  std::vector<std::unique_ptr<CMessageInfo>> listed;
  // The list is read straight from the store before the notice of the arrival was handed out. It
  // shows the message already, so the deletion must be reported although the arrival never was.
  EXPECT_FALSE(messages.ReadMessages(inbox, 0, 10, listed));
  ASSERT_EQ(listed.size(), 1u);
  EXPECT_TRUE(messages.PermanentlyDeleteMessage(inbox, listed[0]->m_dwMessageID));
  EXPECT_THAT(window.takeNews(), ElementsAre("13634 1:2"));
  messages.RemoveNotificationWnd(inbox, &window);
}

TEST_F(Messages, ThatAnotherProgramDeletedLeaveTheListWhenThePersonDeletesThem) {
  MailWindow window(mailbox.engine);
  messages.AddNotificationWnd(inbox, &window);
  messages.AddNotificationWnd(trash, &window);
  // A second session on the same store stands for the other program. It deletes a message without
  // the manager hearing of it.
  MailStoreSession* const other = MailStore_OpenSession();
  ASSERT_EQ(MailStore_OpenStore(other, mailbox.engine.GetMailboxDirectory()), 0);
  for (const DWORD folder : {inbox, trash}) {
    const DWORD gone = mailbox.add(folder, mailFrom("a@x.org", "one"));
    const DWORD left = mailbox.add(folder, mailFrom("a@x.org", "two"));
    ASSERT_EQ(MailStore_OpenFolder(other, folder), 0);
    ASSERT_EQ(MailStore_DeleteMessage(other, gone), 0);
    // The result is not checked, as one of the two messages is already gone. What counts is that
    // both leave the list on the screen.
    messages.DeleteMultipleMessages(folder, these({gone, left}), nullptr);
    EXPECT_THAT(
        window.takeNews(),
        testing::IsSupersetOf({"13634 " + std::to_string(folder) + ":" + std::to_string(gone),
                               "13634 " + std::to_string(folder) + ":" + std::to_string(left)}));
  }
  MailStore_CloseSession(other);
  messages.RemoveNotificationWnd(inbox, &window);
  messages.RemoveNotificationWnd(trash, &window);
}

TEST_F(Messages, AreCountedAnewWhenTheFolderIsListed) {
  // Both pairs are wrong for an empty folder, and the second even has more unread messages than
  // messages. Listing the folder must bring either back to 0/0.
  for (const auto& [total, unread] : {std::pair(2u, 1u), {0u, 2u}}) {
    // As after a crash, or a full disk.
    mailbox.engine.GetMailFolderTree().SetMessageCounts(junk, total, unread);
    EXPECT_THAT(mailbox.subjectsIn(junk), IsEmpty());
    EXPECT_EQ(mailbox.countsOf(junk), "0/0");
  }
}

TEST_F(Messages, MarkOnlyWhatChanges) {
  MailWindow window(mailbox.engine);
  for (const char* subject : {"a", "b", "c"}) mailbox.add(inbox, mailFrom("a@x.org", subject));
  // Message 3 is read beforehand, so marking 2, 3 and 4 changes just two of them, and no notice
  // may come for 3.
  messages.MarkMessage(inbox, 3, FALSE);
  messages.AddNotificationWnd(inbox, &window);
  EXPECT_TRUE(messages.MarkMultipleMessages(inbox, these({2, 3, 4}), FALSE, &window));
  EXPECT_EQ(mailbox.countsOf(inbox), "3/0");
  EXPECT_THAT(window.takeNews(), ElementsAre("13636 1:2", "13636 1:4", "13646 0"));
  // There is no folder 99. The call fails, but the closing notice still comes, so that a window
  // waiting for the end does not wait forever.
  EXPECT_FALSE(messages.MarkMultipleMessages(99, these({1}), FALSE, &window));
  EXPECT_THAT(window.takeNews(), ElementsAre("13646 0"));
  messages.RemoveNotificationWnd(inbox, &window);
}

TEST_F(Messages, FromBlockedSendersAreJunkUntilTheyAreForgiven) {
  // The name contains a comma within quotation marks, which must not be taken for the border
  // between two addresses.
  const char sender[] = "\"Smith, John\" <js@x.org>";
  mailbox.receive(mailFrom(sender, "one"));
  // Junking moves this message and blocks its sender. The block goes by the address without regard
  // to case, so the next mail is caught under another name.
  EXPECT_TRUE(messages.JunkMessage(inbox, mailbox.firstIn(inbox)));
  mailbox.receive(mailFrom("Another Name <JS@x.org>", "two"));
  EXPECT_THAT(mailbox.subjectsIn(junk), ElementsAre("one", "two"));
  // Taking the message back also lifts the block, so the third mail stays in the inbox. The second
  // one is left where it is.
  EXPECT_TRUE(messages.UnjunkMessage(junk, inbox, mailbox.firstIn(junk)));
  mailbox.receive(mailFrom(sender, "three"));
  EXPECT_THAT(mailbox.subjectsIn(inbox), ElementsAre("one", "three"));
}

TEST_F(Messages, OldReadOnesLeaveTheInbox) {
  const DWORD read = mailbox.add(inbox, mailFrom("a@x.org", "read"));
  mailbox.add(inbox, mailFrom("a@x.org", "unread"));
  messages.MarkMessage(inbox, read, FALSE);
  // The time is taken once, after the mails were added, so both later times are counted from the
  // same moment.
  SYSTEMTIME now{};
  GetSystemTime(&now);
  const auto later = [&](LONG seconds) {
    SYSTEMTIME time{};
    (COleDateTime(now) + COleDateTimeSpan(7, 0, 0, static_cast<int>(seconds)))
        .GetAsSystemTime(time);
    platform::setSystemTime(time);
  };
  // A minute before the seven days are over nothing may move, and a minute after them the read
  // mail goes. The minutes leave room for the time the test itself takes.
  later(-60);
  EXPECT_TRUE(messages.CleanInbox(7));
  EXPECT_EQ(mailbox.countsOf(trash), "0/0");
  later(60);
  EXPECT_TRUE(messages.CleanInbox(7));
  EXPECT_THAT(mailbox.subjectsIn(inbox), ElementsAre("unread"));
  EXPECT_THAT(mailbox.subjectsIn(trash), ElementsAre("read"));
}

TEST_F(Messages, OfADamagedFolderAreRepairedWhenThePersonWants) {
  mailbox.add(inbox, mailFrom("a@x.org", "one"));
  const CString index = mailbox.engine.GetMailboxDirectory() + "\\001.mif";
  // The index can be overwritten just while the profile is closed.
  mailbox.engine.CloseProfile();
  RewriteFile(index, CString('?', 9000));
  mailbox.engine.OpenProfile(profileName);
  sayYesTo("corrupted");
  // The first listing comes upon the damage and asks; it still returns nothing. The mail is there
  // again at the second listing.
  EXPECT_THAT(mailbox.subjectsIn(inbox), IsEmpty());
  EXPECT_THAT(mailbox.subjectsIn(inbox), ElementsAre("one"));
}

// --- Rules ---

TEST_F(Messages, AreFiledByRules) {
  // The first rule moves a mail when either the sender or the body matches, without regard to
  // case: "MUM" finds "Mum", and "granny" finds "Granny".
  const DWORD family = mailbox.addFolder(inbox, "Family");
  CFilterRules rules;
  auto* const filing = new CFilterRule;
  filing->SetRuleName(CString('n', 70));
  filing->SetAllConditionsMustBeTrue(FALSE);
  filing->AddCondition({filterUserTest, filterSender, filterContains, "MUM"});
  filing->AddCondition({filterUserTest, filterBody, filterContains, "granny"});
  filing->SetAction({filterMove, family, CString()});
  rules.GetRules().AddTail(filing);
  auto* const idle = new CFilterRule;  // any condition, but there is none
  // With "any" and no conditions the rule must never apply, or it would delete the third mail.
  // With "all", the setting of a new rule, an empty list applies to each mail, which later tests
  // make use of.
  idle->SetAllConditionsMustBeTrue(FALSE);
  idle->SetAction({filterDelete, 0, CString()});
  rules.GetRules().AddTail(idle);
  ASSERT_TRUE(mailbox.engine.SaveFilterRules(&rules));

  mailbox.receive(mailFrom("Mum <m@x.org>", "one"));
  mailbox.receive(mailFrom("d@x.org", "two", "From Granny"));
  mailbox.receive(mailFrom("d@x.org", "three"));
  EXPECT_THAT(mailbox.subjectsIn(family), ElementsAre("one", "two"));
  EXPECT_THAT(mailbox.subjectsIn(inbox), ElementsAre("three"));

  CFilterRules* loaded = nullptr;
  ASSERT_TRUE(mailbox.engine.OpenFilterRules(loaded));
  // Names are cut to 64 characters when they are saved, so 70 come back as 64.
  EXPECT_EQ(loaded->GetRules().GetHead()->GetRuleName(), CString('n', 64));
  const CString path = "C:\\rules.dat";
  EXPECT_TRUE(loaded->Save(path, FALSE));
  // FALSE forbids replacing a file, so the second saving to the same path fails.
  EXPECT_FALSE(loaded->Save(path, FALSE));
  RewriteFile(path, "Qvnt;frules;400X");
  // A file with a wrong start is refused, and the rules that were loaded before remain: there are
  // still two.
  EXPECT_FALSE(loaded->Load(path));
  EXPECT_EQ(loaded->GetRules().GetCount(), 2);
  delete loaded;
}

TEST_F(Messages, FromStrangersAreJunkUnlessTheyAreForThePerson) {
  CFilterRules* rules = nullptr;
  ASSERT_TRUE(mailbox.engine.OpenFilterRules(rules));
  // The first of the rules that come with a new profile is just switched on here.
  rules->GetRules().GetHead()->SetState(ruleOn);
  ASSERT_TRUE(mailbox.engine.SaveFilterRules(rules));
  delete rules;
  unsigned int id = 0;
  mailbox.engine.GetAddressBook().AddPerson("Bob", "bob@x.org", id);
  // Eve is unknown and writes to others, so this is junk. The next mail names the person in Cc,
  // and the third comes from somebody in the address book, in either case written in other letters
  // than stored.
  mailbox.receive("From: eve@x.org\r\nTo: all@x.org\r\nSubject: offer\r\n\r\n");
  mailbox.receive("From: eve@x.org\r\nTo: all@x.org\r\nCc: ANN@example.org\r\nSubject: hi\r\n\r\n");
  mailbox.receive("From: BOB@x.org\r\nTo: all@x.org\r\nSubject: news\r\n\r\n");
  EXPECT_THAT(mailbox.subjectsIn(junk), ElementsAre("offer"));
  EXPECT_THAT(mailbox.subjectsIn(inbox), ElementsAre("hi", "news"));
}

TEST_F(Messages, OfFriendsStayWhileTheAddressBookIsInUse) {
  CFilterRules* rules = nullptr;
  ASSERT_TRUE(mailbox.engine.OpenFilterRules(rules));
  rules->GetRules().GetTail()->SetState(ruleOn);  // deletes what strangers write
  ASSERT_TRUE(mailbox.engine.SaveFilterRules(rules));
  delete rules;
  mailbox.receive(mailFrom("eve@x.org", "offer"));
  // Bob was never added. If a closed book were treated like one without him, his mail would be
  // deleted like Eve's; as nobody can look him up, it has to stay.
  mailbox.engine.GetAddressBook().Close();
  mailbox.receive(mailFrom("bob@x.org", "news"));
  EXPECT_THAT(mailbox.subjectsIn(inbox), ElementsAre("news"));
}

TEST_F(Messages, AreAskedWhatTheConditionsSay) {
  unsigned int id = 0;
  mailbox.engine.GetAddressBook().AddPerson("Cid", "cid@x.org", id);
  // The mail has one recipient in the address book, Cid, and one in Bcc, Dan, who does not count
  // as a recipient for the rules.
  const DWORD mail = mailbox.add(
      inbox,
      "From: Mum <m@x.org>\r\nTo: ann@example.org\r\nCc: CID@x.org\r\nBcc: dan@x.org\r\n"
      "Subject: Garden party\r\nX-List: news\r\n\r\nDear Ann");
  // For recipients, one known address is enough for "is in the address book". An empty text is
  // contained in anything. Asking the book about a subject is never true, and an unknown field
  // meets no condition, not even "does not contain".
  const struct {
    EFilterField field;
    EFilterComparison comparison;
    const char* text;
    int expected;
  } cases[] = {{filterSender, filterContains, "mum", 1},
               {filterSender, filterContains, "X.ORG", 1},
               {filterSender, filterDoesNotContain, "mum", 0},
               {filterSender, filterIsInAddressBook, "", 0},
               {filterSender, filterIsNotInAddressBook, "", 1},
               {filterRecipients, filterContains, "cid@", 1},
               {filterRecipients, filterContains, "dan@", 0},
               {filterRecipients, filterDoesNotContain, "dan@", 1},
               {filterRecipients, filterIsInAddressBook, "", 1},
               {filterRecipients, filterIsNotInAddressBook, "", 0},
               {filterSubject, filterContains, "PARTY", 1},
               {filterSubject, filterContains, "", 1},
               {filterSubject, filterDoesNotContain, "party", 0},
               {filterSubject, filterIsNotInAddressBook, "", 0},
               {filterBody, filterContains, "dear ann", 1},
               {filterBody, filterContains, "party", 0},
               {filterHeaders, filterContains, "x-list: news", 1},
               {filterHeaders, filterDoesNotContain, "x-list: old", 1},
               {EFilterField{9}, filterDoesNotContain, "x", 0}};
  CMessageInfo* found = nullptr;
  CString file;
  ASSERT_TRUE(messages.GetMessageInfo(inbox, mail, found));
  const std::unique_ptr<CMessageInfo> info(found);
  // The message stays open while the cases run, because some of them ask about the body and the
  // headers.
  ASSERT_TRUE(messages.OpenMessage(inbox, mail, file));
  CFilteredMessage message(*info, mailbox.engine);
  for (const auto& [field, comparison, text, expected] : cases) {
    const CFilterCondition condition(filterUserTest, field, comparison, text);
    EXPECT_EQ(condition.MessageMeetsCondition(message), expected)
        << field << " " << comparison << " " << text;
  }
  messages.CloseMessage(inbox, mail);
}

// Each rule is given the message as it came.
TEST_F(Messages, AreCopiedPassedOnAndDeletedByRules) {
  const DWORD family = mailbox.addFolder(inbox, "Family");
  CFilterRules rules;
  // Folder 99 does not exist, so the second rule fails, and the two behind it must still do their
  // work. New rules have no conditions and apply to each mail.
  for (const CFilterAction& action :
       {CFilterAction(filterCopy, family, ""), CFilterAction(filterCopy, 99, ""),
        CFilterAction(filterForward, 0, "bob@x.org"), CFilterAction(filterDelete, 0, "")}) {
    rules.GetRules().AddTail(new CFilterRule);
    rules.GetRules().GetTail()->SetAction(action);
    // By this the later rules get their turn after an action was taken. The deletion comes last,
    // and the copies must not suffer from it.
    rules.GetRules().GetTail()->SetStopIfActionTaken(FALSE);
  }
  ASSERT_TRUE(mailbox.engine.SaveFilterRules(&rules));
  mailbox.receive(mailFrom("m@x.org", "one"));
  EXPECT_THAT(mailbox.subjectsIn(family), ElementsAre("one"));
  EXPECT_THAT(mailbox.subjectsIn(outbox), ElementsAre("FW: one"));
  EXPECT_THAT(mailbox.subjectsIn(inbox), IsEmpty());
  EXPECT_EQ(mailbox.countsOf(inbox), "0/0");
}

TEST_F(Messages, AreNotFiledIntoADeletedFolder) {
  const DWORD family = mailbox.addFolder(inbox, "Family");
  CFilterRules rules;
  auto* const filing = new CFilterRule;
  // Where the lines of a mail end is no matter of the rule.
  filing->AddCondition({filterUserTest, filterBody, filterContains, "best  OFFER"});
  filing->SetAction({filterMove, family, CString()});
  rules.GetRules().AddTail(filing);
  ASSERT_TRUE(mailbox.engine.SaveFilterRules(&rules));
  mailbox.receive(mailFrom("m@x.org", "one", "our best\r\n offer"));
  // The folder now lies in the trash with its ID unchanged, so the rule could still find it. The
  // second mail has to stay in the inbox all the same.
  ASSERT_TRUE(mailbox.engine.GetMailFolderTree().DeleteFolder(family));
  mailbox.receive(mailFrom("m@x.org", "two", "our best offer"));
  EXPECT_THAT(mailbox.subjectsIn(family), ElementsAre("one"));
  EXPECT_THAT(mailbox.subjectsIn(inbox), ElementsAre("two"));
}

TEST_F(Messages, ThatAnswerByThemselvesGetNoAnswerByItself) {
  RewriteFile("C:\\away.txt", "I am away.");
  CFilterRules rules;
  auto* const answering = new CFilterRule;
  answering->SetAction({filterReply, 0, "C:\\away.txt"});
  rules.GetRules().AddTail(answering);
  ASSERT_TRUE(mailbox.engine.SaveFilterRules(&rules));
  mailbox.receive(mailFrom("bob@x.org", "one"));
  const DWORD answer = mailbox.firstIn(outbox);
  CString file;
  ASSERT_TRUE(messages.OpenMessage(outbox, answer, file));
  // The complete source is read while the answer is open, and is then fed back as if it had
  // arrived from outside.
  const CString mail = contentOf(messages.GetCompleteMessageSourceFile(outbox, answer));
  messages.CloseMessage(outbox, answer);
  EXPECT_THAT(mail.GetString(), testing::HasSubstr("\r\nAuto-Submitted: auto-replied\r\n"));
  mailbox.receive(mail);
  // There is still just the first answer. Two programs that answered each other's answers would
  // never stop.
  EXPECT_EQ(mailbox.subjectsIn(outbox).size(), 1u);
}

TEST_F(Messages, AreAnsweredByARuleAsIsUsual) {
  RewriteFile("C:\\away.txt", "I am away.");
  CFilterRules rules;
  rules.GetRules().AddTail(new CFilterRule);
  rules.GetRules().GetTail()->SetAction({filterReply, 0, "C:\\away.txt"});
  ASSERT_TRUE(mailbox.engine.SaveFilterRules(&rules));
  // The answer goes to the address in Return-Path if there is one, otherwise to the sender, but
  // not to Reply-To. An empty path or one with two addresses gets none. Neither do lists, bulk
  // mail, automatic mail and senders that are plainly no persons; "Auto-Submitted: no" is an
  // ordinary letter. Odd spacing and folded headers must be understood, too.
  const struct {
    const char* header;
    const char* sender;
    const char* answered;  // "": nobody
  } cases[] = {
      {"", "bob@x.org", "bob@x.org"},
      {"", "Bob@X.org", ""},  // the second time
      {"Reply-To: victim@y.org\r\n", "cleo@x.org", "cleo@x.org"},
      {"Return-Path: <dan@mail.x.org>\r\n", "Dan <dan@x.org>", "dan@mail.x.org"},
      {"Return-Path: <>\r\n", "eve@x.org", ""},
      {"Return-Path: <victim@y.org>, <other@y.org>\r\n", "eve@x.org", ""},
      {"Precedence: bulk\r\n", "fred@x.org", ""},
      {"precedence: List\r\n", "gina@x.org", ""},
      {"Precedence : bulk\r\n", "nat@x.org", ""},
      {"Auto-Submitted:\r\n auto-replied\r\n", "oda@x.org", ""},
      {"List-Id: <news.x.org>\r\n", "hal@x.org", ""},
      {"List-Unsubscribe: <mailto:a@x.org>\r\n", "ida@x.org", ""},
      {"Auto-Submitted: auto-generated\r\n", "jo@x.org", ""},
      {"Auto-Submitted: no\r\n", "kim@x.org", "kim@x.org"},
      {"", "MAILER-DAEMON@x.org", ""},
      {"", "friends-request@x.org", ""},
      {"Return-Path: <friends-bounces@x.org>\r\n", "lea@x.org", ""},
  };
  int number = 0;
  const auto answered = [&](const char* header, const char* sender) {
    mailbox.receive(header + mailFrom(sender, std::to_string(++number).c_str()));
    const DWORD answer = mailbox.firstIn(outbox);
    CMessageInfo* found = nullptr;
    // No answer in the outbox gives an empty text, the same as "nobody" in the table.
    if (!answer || !messages.GetMessageInfo(outbox, answer, found)) return std::string();
    const std::unique_ptr<CMessageInfo> info(found);
    // The outbox is emptied after each case, so the first message in it belongs to the mail just
    // received.
    EXPECT_TRUE(messages.PermanentlyDeleteMessage(outbox, answer));
    return std::string(info->m_lstTo.GetHead()->m_strAddress.view());
  };
  for (const auto& [header, sender, wanted] : cases)
    EXPECT_EQ(answered(header, sender), wanted) << header << sender;
  SYSTEMTIME later{};
  (CTime::GetCurrentTime() + CTimeSpan(8, 0, 0, 0)).GetAsSystemTime(later);
  platform::setSystemTime(later);
  EXPECT_EQ(answered("", "bob@x.org"), "bob@x.org") << "a week later";
}

// Its target may be fetched here, too.
TEST_F(Messages, PassedOnByARuleAreNotPassedOnAgain) {
  CFilterRules rules;
  rules.GetRules().AddTail(new CFilterRule);
  rules.GetRules().GetTail()->SetAction({filterForward, 0, "ann@work.org"});
  ASSERT_TRUE(mailbox.engine.SaveFilterRules(&rules));
  const auto firstOfOutbox = [&] {
    // Takes the source of the one message in the outbox and removes the message, so that the
    // outbox is empty for the check that follows.
    const DWORD message = mailbox.firstIn(outbox);
    CString file;
    EXPECT_TRUE(messages.OpenMessage(outbox, message, file));
    const CString mail = contentOf(messages.GetCompleteMessageSourceFile(outbox, message));
    messages.CloseMessage(outbox, message);
    EXPECT_TRUE(messages.PermanentlyDeleteMessage(outbox, message));
    return mail;
  };
  // The mail already carries a mark from somebody else. That one must be kept and does not prevent
  // passing on; just the person's own address does.
  mailbox.receive("X-Loop: bob@x.org\r\n" + mailFrom("bob@x.org", "one"));
  const CString passedOn = firstOfOutbox();
  EXPECT_THAT(passedOn.GetString(),
              testing::HasSubstr("\r\nX-Loop: bob@x.org\r\nX-Loop: ann@example.org\r\n"));
  mailbox.receive(passedOn);
  EXPECT_THAT(mailbox.subjectsIn(outbox), IsEmpty());
}

TEST_F(Messages, TakeNoFilesOfThisComputerAlongWhenTheyAreAnswered) {
  char temporary[MAX_PATH] = "";
  GetTempPath(sizeof temporary, temporary);
  // One picture is named by its full path, the other by its name alone, which could be looked up
  // in the directory for temporary files. Both files exist, so a picture missing from the answer
  // was left out on purpose.
  for (const CString& secret : {CString("C:\\secret.gif"), CString(temporary) + "secret.gif"})
    RewriteFile(secret, "private");
  // The title contains the start of a source attribute, as does one of the subjects, so a plain
  // search for "src=" would lose its place before the real pictures.
  const CString pictures = "<p title=\"src='\"><img src=\"C:\\secret.gif\"><img src=secret.gif>";
  for (const CString& mail :
       {"Subject: src='\r\nContent-Type: text/html\r\n\r\n" + pictures,
        "Subject: x\r\nContent-Type: text/plain; charset=utf-8\r\n\r\n<HTML>\xD0\x96" + pictures}) {
    const DWORD source = mailbox.add(inbox, "From: eve@x.org\r\n" + mail);
    DWORD answer = 0, passedOn = 0;
    ASSERT_TRUE(messages.CreateAutoReplyInFolder(inbox, source, outbox, FALSE, "", answer));
    // The answer is passed on as well, since a reference that was merely quoted in the first step
    // could be resolved in the second.
    ASSERT_TRUE(messages.CreateAutoForwardInFolder(outbox, answer, outbox, "eve@x.org", passedOn));
    for (const DWORD message : {answer, passedOn}) {
      CString file;
      ASSERT_TRUE(messages.OpenMessage(outbox, message, file));
      const CString sent = contentOf(messages.GetCompleteMessageSourceFile(outbox, message));
      EXPECT_LT(sent.Find("Content-Type: image/gif"), 0) << sent;
      messages.CloseMessage(outbox, message);
    }
  }
}

TEST_F(Messages, OfSendersWithLongAddressesLeaveTheAddressBookAsItIs) {
  // The address has 72 characters. It must be left out rather than stored cut short, as that would
  // be somebody else's address. Bob shows that adding still works afterwards.
  const CString address = CString('a', 60) + "@example.org";
  mailbox.engine.GetProfile().SetAutoAddToAddressBook(TRUE);
  mailbox.receive(mailFrom(address, "one"));
  mailbox.receive(mailFrom("bob@x.org", "two"));
  EXPECT_FALSE(mailbox.engine.GetAddressBook().AddressIsInList(address));
  EXPECT_TRUE(mailbox.engine.GetAddressBook().AddressIsInList("bob@x.org"));
}

TEST_F(Messages, BringEachStrangerToTheAddressBookOnce) {
  // The callback is a lambda without captures, so it can reach just a static list. As that
  // outlives the test, it is emptied first in case the test is repeated.
  static std::vector<std::string> askedAbout;
  askedAbout.clear();
  messages.SetConfirmAddPersonToAddressBookCallback([](CString&, CString& address, int) {
    askedAbout.emplace_back(address.view());
    return answerNo;
  });
  CMail& settings = mailbox.engine.GetProfile();
  settings.SetAutoAddToAddressBook(TRUE);
  CMailServer work;
  // A second account gives the person a second address, and neither of them counts as a stranger.
  work.SetEmailAddress("ann@work.example");
  settings.AddServer(work);
  unsigned int id = 0;
  ASSERT_TRUE(mailbox.engine.GetAddressBook().AddPerson("Carl Lee", "carl@x.org", id));
  for (const char* const sender :
       {"eve@x.org", "Eve@x.org", "carl@x.org", "ann@example.org", "Ann@work.example", "tim@x.org"})
    mailbox.receive(mailFrom(sender, "one"));
  // Eve is asked about once, although she writes twice in different letters and the answer was no.
  // Carl is in the book already, and two of the senders are the person's own addresses.
  EXPECT_THAT(askedAbout, ElementsAre("eve@x.org", "tim@x.org"));
  // Another profile has an address book of its own.
  ASSERT_EQ(mailbox.engine.OpenProfile(profileName), profileOpened);
  // After the reopening Eve is asked about again, which makes three. What was asked for one
  // opening must not silence the next.
  mailbox.engine.GetProfile().SetAutoAddToAddressBook(TRUE);
  mailbox.receive(mailFrom("eve@x.org", "two"));
  EXPECT_EQ(askedAbout.size(), 3u);
}

TEST_F(Messages, ThatWereSentSayWhenWhereverTheyAreFiled) {
  // The fields are year, month, day of the week, day, then the time. Each step happens in a month
  // of its own, so the month tells which step set the date.
  platform::setSystemTime({2001, 5, 0, 14, 12, 0, 0, 0});
  DWORD letter = 0, filed = 0;
  ASSERT_TRUE(messages.CreateEmptyReplyInFolder(
      inbox, mailbox.add(inbox, mailFrom("bob@x.org", "one")), outbox, FALSE, letter));
  platform::setSystemTime({2001, 6, 0, 14, 12, 0, 0, 0});
  ASSERT_TRUE(messages.MoveMessage(outbox, letter, drafts, filed));  // as into Sent
  platform::setSystemTime({2001, 7, 0, 14, 12, 0, 0, 0});
  ASSERT_TRUE(messages.MoveMessage(drafts, filed, trash, letter));
  CMessageInfo* found = nullptr;
  ASSERT_TRUE(messages.GetMessageInfo(trash, letter, found));
  // June is when the letter left the outbox. Moving it on to the trash in July must not change
  // that, nor may the month of its writing remain.
  EXPECT_EQ(std::unique_ptr<CMessageInfo>(found)->m_odtAdded.GetMonth(), 6);
}

TEST(MailTimes, HaveTheRuleOfTheirOwnDay) {
  platform::setTimeZone("Europe/Berlin");
  // The difference to UTC depends on the converted day, not on today: noon becomes 13 in January
  // and 14 in July, whether it is winter or summer now.
  for (const WORD today : {1, 7}) {
    platform::setSystemTime({2001, today, 1, 15, 12, 0, 0, 0});
    EXPECT_EQ(toLocalTime(COleDateTime(2001, 1, 14, 12, 0, 0)).GetHour(), 13);
    EXPECT_EQ(toLocalTime(COleDateTime(2001, 7, 14, 12, 0, 0)).GetHour(), 14);
  }
}

// --- Writing ---

TEST_F(Messages, AnswersQuoteTheirSource) {
  mailbox.engine.GetProfile().SetSignature("Ann Lee");
  const DWORD source = mailbox.add(
      inbox,
      "From: \"Bob\" <bob@x.org>\r\nReply-To: bob@x.org\r\nTo: Ann@Example.org, c@x.org\r\n"
      "Cc: d@x.org\r\nSubject: re: plans\r\nDate: Mon, 14 May 2001 18:03:27 +0000\r\n\r\n"
      "One\r\n\r\nTwo\r\n");
  DWORD reply = 0;
  ASSERT_TRUE(messages.CreateEmptyReplyInFolder(inbox, source, drafts, TRUE, reply));
  CMessageInfo* found = nullptr;
  ASSERT_TRUE(messages.GetMessageInfo(drafts, reply, found));
  const std::unique_ptr<CMessageInfo> info(found);
  // The subject has its prefix already, in small letters, and gets no second one.
  EXPECT_EQ(info->m_strSubject, "re: plans");
  EXPECT_EQ(info->m_lstTo.GetCount(), 2);
  // Reply-To has no name, but it is the address from From, so the name is taken from there.
  EXPECT_EQ(info->m_lstTo.GetHead()->m_strDisplayName, "Bob");
  EXPECT_EQ(info->m_lstTo.GetTail()->m_strAddress, "c@x.org");
  EXPECT_EQ(info->m_lstCc.GetHead()->m_strAddress, "d@x.org");
  EXPECT_EQ(info->m_eType, messageDraft);

  CString file;
  ASSERT_TRUE(messages.OpenMessage(drafts, reply, file));
  const std::string text(messages.GetMessageBody(drafts, reply, bodyAsText).view());
  // There are empty lines to write in at the top. The quoted head lists all the original
  // recipients, including the person; the signature stands below the quotation.
  EXPECT_THAT(text,
              testing::StartsWith("\r\n\r\n\r\n> [Original Message]\r\n"
                                  "> From: Bob <bob@x.org>\r\n"
                                  "> To: <Ann@Example.org>; <c@x.org>\r\n> Cc: <d@x.org>\r\n"));
  EXPECT_THAT(text, testing::EndsWith("> Subject: re: plans\r\n>\r\n> One\r\n>\r\n> Two\r\n\r\n"
                                      "\r\n\r\nAnn Lee\r\n"));
  EXPECT_EQ(contentOf(file), messages.GetMessageBody(drafts, reply, bodyAsText));
  messages.CloseMessage(drafts, reply);
  // The last close removes the file that opening made.
  EXPECT_FALSE(FileExists(file));
}

// A name can turn the direction of what stands behind it.
TEST_F(Messages, AnswersSayFromWhichAddressTheirSourceCame) {
  for (const CString type : {"text/plain", "text/html"}) {
    // U+202E turns the direction of the text behind it, so that the address would be shown
    // reversed. The character must be gone from the quoted head, while the name itself remains.
    const DWORD source = mailbox.add(
        inbox, "From: \"Bank\u202E\" <eve@x.org>\r\nSubject: \u202Ea\r\nContent-Type: " + type +
                   "; charset=utf-8\r\n\r\nPay!\r\n");
    DWORD reply = 0;
    CString file;
    ASSERT_TRUE(messages.CreateEmptyReplyInFolder(inbox, source, drafts, FALSE, reply));
    ASSERT_TRUE(messages.OpenMessage(drafts, reply, file));
    const std::string text(contentOf(file).view());
    EXPECT_THAT(text, testing::HasSubstr("Bank"));
    EXPECT_THAT(text, testing::Not(testing::HasSubstr("\u202E"))) << type;
    messages.CloseMessage(drafts, reply);
  }
}

// By these lines mail programs show what belongs together.
TEST_F(Messages, AnswersNameTheMessageThatTheyAnswer) {
  // The list is named twice in To, and the answer must name it once.
  const DWORD source = mailbox.add(inbox,
                                   "From: bob@x.org\r\nTo: list@x.org, list@x.org\r\n"
                                   "Message-ID: <2@x>\r\nReferences: <1@x>\r\n\r\n");
  DWORD reply = 0;
  ASSERT_TRUE(messages.CreateEmptyReplyInFolder(inbox, source, drafts, TRUE, reply));
  CString file;
  ASSERT_TRUE(messages.OpenMessage(drafts, reply, file));
  const std::string mail(
      contentOf(messages.GetCompleteMessageSourceFile(drafts, reply)).GetString());
  EXPECT_THAT(mail, testing::HasSubstr("\r\nIn-Reply-To: <2@x>\r\n"));
  // The message answered is added at the end of the references it had, so the chain stays in
  // order.
  EXPECT_THAT(mail, testing::HasSubstr("\r\nReferences: <1@x> <2@x>\r\n"));
  EXPECT_THAT(mail, testing::HasSubstr("\r\nTo: bob@x.org, list@x.org\r\n"));
  EXPECT_STREQ(messages.GetAnswerHeaders(drafts, reply),
               "In-Reply-To: <2@x>\r\nReferences: <1@x> <2@x>\r\n");
  messages.CloseMessage(drafts, reply);
}

TEST_F(Messages, AnswersToPagesKeepThePage) {
  const DWORD source = mailbox.add(
      inbox,
      "From: \"<b>Eve</b>\" <e@x.org>\r\nSubject: a<i>b\r\nContent-Type: text/html\r\n\r\n"
      "<html><body bgcolor=red>a</body></html>");
  DWORD reply = 0;
  // The page is passed on inside a new page. Its own html and body tags must not appear a second
  // time, so the body's color moves into the style of a div.
  ASSERT_TRUE(messages.CreateEmptyForwardInFolder(inbox, source, drafts, reply));
  CString file;
  ASSERT_TRUE(messages.OpenMessage(drafts, reply, file));
  const std::string html(messages.GetMessageBody(drafts, reply, bodyAsHTML).view());
  EXPECT_THAT(html, testing::HasSubstr("<BODY><DIV>&nbsp;</DIV><BLOCKQUOTE"));
  EXPECT_THAT(html, testing::EndsWith("</BODY></HTML>"));
  EXPECT_THAT(html, testing::HasSubstr("background-color: red\">a</div></div></FONT>"));
  // Name and subject are text from outside and are escaped within the page. In the subject of the
  // new message, which is no page, the characters stay as they are.
  EXPECT_THAT(html, testing::HasSubstr("&lt;b&gt;Eve&lt;/b&gt;</A>"));
  EXPECT_EQ(html.find("a<i>b"), std::string::npos);
  messages.CloseMessage(drafts, reply);
  EXPECT_EQ(messages.GetMessageSubject(drafts, reply), "FW: a<i>b");
}

// Lists add pieces of their own, and styles name pictures, too.
TEST_F(Messages, AnswersToPagesHoldAllPiecesAndPictures) {
  // Both pictures are named by Content-ID, one from a style sheet and one from a style attribute.
  // In the answer both places must point to the files that go along.
  const CString picture = "\r\n--x\r\nContent-Type: image/gif\r\nContent-ID: ";
  const DWORD source = mailbox.add(
      inbox,
      "From: e@x.org\r\nContent-Type: multipart/related; boundary=x\r\n\r\n--x\r\n"
      "Content-Type: text/html\r\n\r\n<html><style>td { background: URL(cid:a@x) }</style><body>"
      "<div style=\"background-image: url('cid:b@x')\">News</div></body></html>\r\n--x\r\n"
      "Content-Type: text/html\r\n\r\n<html><body><p>The list</p></body></html>" +
          picture + "<a@x>\r\n\r\nGIF89a" + picture + "<b@x>\r\n\r\nGIF89a-b\r\n--x--\r\n");
  DWORD passedOn = 0;
  ASSERT_TRUE(messages.CreateAutoForwardInFolder(inbox, source, outbox, "d@x.org", passedOn));
  CString file;
  ASSERT_TRUE(messages.OpenMessage(outbox, passedOn, file));
  const std::string sent(
      contentOf(messages.GetCompleteMessageSourceFile(outbox, passedOn)).GetString());
  const std::string html(messages.GetMessageBody(outbox, passedOn, bodyAsHTML).view());
  messages.CloseMessage(outbox, passedOn);
  // The second page follows the first within the same frame, so neither is dropped or put behind
  // the end of the quotation.
  EXPECT_THAT(html, testing::ContainsRegex("News</div>.*<p>The list</p>.*</div></div></FONT>"));
  // These are the two pictures in base64. The line end matters: "GIF89a" gives R0lGODlh, with
  // which the longer code of "GIF89a-b" begins, too.
  for (const char* content : {"R0lGODlh\r\n", "R0lGODlhLWI=\r\n"})
    EXPECT_THAT(sent, testing::HasSubstr(content));
  EXPECT_THAT(html, testing::HasSubstr("td { background: url('1-picture.gif') }"));
  EXPECT_THAT(html, testing::HasSubstr("background-image: url('2-picture.gif')"));
}

TEST_F(Messages, AnswersToAPageWithNothingOnItQuoteTheTextBesideIt) {
  const DWORD source = mailbox.add(
      inbox,
      "From: e@x.org\r\nContent-Type: multipart/alternative; "
      "boundary=x\r\n\r\n--x\r\n\r\nSunday?\r\n"
      "--x\r\nContent-Type: text/html\r\n\r\n<html><body>&nbsp;</body></html>\r\n--x--\r\n");
  DWORD reply = 0;
  ASSERT_TRUE(messages.CreateEmptyReplyInFolder(inbox, source, drafts, FALSE, reply));
  CString file;
  ASSERT_TRUE(messages.OpenMessage(drafts, reply, file));
  EXPECT_GE(messages.GetMessageBody(drafts, reply, bodyAsText).Find("> Sunday?"), 0);
  messages.CloseMessage(drafts, reply);
}

// Mailing lists, virus checkers and letters with pictures in between have several texts.
TEST_F(Messages, OfSeveralTextsArePassedOnWithAllOfThem) {
  const DWORD source = mailbox.add(
      inbox,
      "From: e@x.org\r\nContent-Type: multipart/mixed; boundary=x\r\n\r\n--x\r\n\r\nSunday?\r\n"
      "--x\r\nContent-Type: image/gif\r\n\r\nGIF\r\n--x\r\n\r\nOr Monday\r\n--x--\r\n");
  // The lambda returns void, which the ASSERT inside needs.
  const auto expectBoth = [&](DWORD folder, DWORD message) {
    CString file;
    ASSERT_TRUE(messages.OpenMessage(folder, message, file));
    EXPECT_THAT(messages.GetMessageBody(folder, message, bodyAsText).GetString(),
                testing::AllOf(testing::HasSubstr("> Sunday?"), testing::HasSubstr("Or Monday")));
    messages.CloseMessage(folder, message);
  };
  DWORD answer = 0;
  ASSERT_TRUE(messages.CreateEmptyReplyInFolder(inbox, source, drafts, FALSE, answer));
  expectBoth(drafts, answer);
  ASSERT_TRUE(messages.CreateAutoForwardInFolder(inbox, source, outbox, "a@x.org", answer));
  expectBoth(outbox, answer);
}

// For rules, the search and files of text.
TEST_F(Messages, AreReadAsTextWithEachPieceOnce) {
  // Of several forms of the same text one is taken: the plain one, or the page if the plain one is
  // blank. The third form must never appear. Parts that stand side by side are different texts and
  // all appear.
  const CString plain = "--a\r\n\r\nplain\r\n", blank = "--a\r\n\r\n \r\n",
                page = "--a\r\nContent-Type: text/html\r\n\r\n<b>page</b>\r\n",
                source = "--a\r\nContent-Type: text/x-amp-html\r\n\r\n<script>\r\n",
                footer = "--x\r\n\r\nlist\r\n--x--\r\n";
  const auto alternatives = [](const CString& forms) {
    return "--x\r\nContent-Type: multipart/alternative; boundary=a\r\n\r\n" + forms + "--a--\r\n";
  };
  const std::pair<CString, const char*> mails[] = {
      {alternatives(plain + source + page) + footer, "plain|list"},
      {alternatives(blank + source + page) + footer, "page|list"},
      {alternatives(page) + footer, "page|list"},
      {"--x\r\nContent-Type: text/html\r\n\r\n<b>page</b>\r\n" + footer, "page|list"},
      {"--x\r\n\r\nplain\r\n--x\r\nContent-Type: text/html\r\n\r\n<b>page</b>\r\n--x--\r\n",
       "plain|page"}};
  for (const auto& [parts, texts] : mails) {
    const DWORD message =
        mailbox.add(inbox, "Content-Type: multipart/mixed; boundary=x\r\n\r\n" + parts);
    CString path = "C:\\saved.txt";
    ASSERT_TRUE(messages.SaveMessageToFile(inbox, message, path));
    CString saved = contentOf(path);
    // Line ends are removed and the line of 68 dashes between two texts becomes "|", so the
    // expected result can be written in a word or two.
    saved.Replace("\r\n", "");
    saved.Replace(CString('-', 68), "|");
    EXPECT_EQ(saved, texts) << parts;
  }
}

TEST_F(Messages, AnswersToPagesNameTheSenderByTheAddressAtLeast) {
  const DWORD source = mailbox.add(
      inbox, "From: e@x.org\r\nSubject: a\r\nContent-Type: text/html\r\n\r\n<html>a</html>");
  DWORD reply = 0;
  ASSERT_TRUE(messages.CreateEmptyReplyInFolder(inbox, source, drafts, FALSE, reply));
  CString file;
  ASSERT_TRUE(messages.OpenMessage(drafts, reply, file));
  // The sender has no display name, so without the address the link would have nothing to show.
  EXPECT_THAT(messages.GetMessageBody(drafts, reply, bodyAsHTML).GetString(),
              testing::HasSubstr(">e@x.org</A>"));
  messages.CloseMessage(drafts, reply);
}

TEST_F(Messages, PassedOnTakeTheirAttachmentsAlong) {
  const DWORD source = mailbox.add(
      inbox,
      "Subject: x\r\nContent-Type: multipart/mixed; boundary=b\r\n\r\n--b\r\n\r\nHi\r\n--b\r\n"
      "Content-Type: text/plain\r\nContent-Disposition: attachment\r\n\r\nnameless\r\n--b\r\n"
      "Content-Type: message/rfc822\r\n\r\nSubject: inner\r\n\r\n\r\n--b\r\n"
      "Content-Type: image/gif\r\nContent-ID: <..\\..\\x>\r\n\r\nGIF\r\n--b--\r\n");
  DWORD passedOn = 0;
  // The recipients are separated by a semicolon, a comma and stray blanks, as a person might type
  // them.
  ASSERT_TRUE(messages.CreateAutoForwardInFolder(inbox, source, outbox, "a@x.org; b@x.org ,c@x.org",
                                                 passedOn));
  CString file;
  ASSERT_TRUE(messages.OpenMessage(outbox, passedOn, file));
  CAttachmentList attachments;
  messages.GetAttachmentsInMessage(outbox, passedOn, attachments);
  std::vector<std::string> names;
  for (POSITION position = attachments.GetHeadPosition(); position;)
    names.emplace_back(attachments.GetNext(position)->GetFileName().view());
  // Parts without a name get a number and an ending that fits their type. A Content-ID can serve
  // as a name, but its path is dropped: "..\..\x" becomes "x.gif".
  EXPECT_THAT(names, ElementsAre("ATT00000.txt", "ATT00001.eml", "x.gif"));
  EXPECT_THAT(contentOf(messages.GetCompleteMessageSourceFile(outbox, passedOn)).GetString(),
              testing::HasSubstr("\r\nContent-Type: message/rfc822; name=ATT00001.eml\r\n"));
  CString path = "C:\\first.txt";
  // Saved while the message is open. The attachment gets the manager passed in to reach its
  // content.
  EXPECT_TRUE(attachments.GetHead()->SaveAttachmentToFile(path, FALSE, messages));
  EXPECT_EQ(contentOf(path), "nameless");
  messages.CloseMessage(outbox, passedOn);
}

TEST_F(Messages, GiveTheirAttachmentsNamesThatADiskCanHold) {
  const DWORD message = mailbox.add(
      inbox, "Content-Type: image/gif\r\nContent-Disposition: attachment; filename=\"..\\\\..\\\\" +
                 CString('x', 400) + CString(' ', 60) + ".gif\"\r\n\r\nGIF");
  CString file, path, name;
  ASSERT_TRUE(messages.OpenMessage(inbox, message, file));
  CAttachmentList attachments;
  messages.GetAttachmentsInMessage(inbox, message, attachments);
  ASSERT_EQ(attachments.GetCount(), 1);
  EXPECT_TRUE(attachments.GetHead()->SaveAttachmentToTempFile(path, name, messages));
  EXPECT_EQ(contentOf(path), "GIF");
  // The blanks shrink to one, and the cut is made in the middle part, so that the ending survives.
  EXPECT_EQ(name.Right(6), "x .gif") << "what a file is stays in sight";
  const CString protocol = "Протокол заседания комиссии по вопросам благоустройства от 14 мая.pdf";
  // A long name in Cyrillic letters that still fits must not be changed. Twice as long, it is cut,
  // but keeps its beginning.
  EXPECT_EQ(makeSafeFileName(protocol), protocol);
  EXPECT_EQ(makeSafeFileName(protocol + protocol).Left(16), protocol.Left(16));
  messages.CloseMessage(inbox, message);
}

// What a check reads is what the person sees and what the system will open.
TEST_F(Messages, GiveTheirAttachmentsNamesWithoutTricks) {
  // Dots and blanks at the end, colons, control characters, soft hyphens and paths are dropped,
  // and so is a dot at the start. A run of blanks becomes one, and names that Windows keeps for
  // devices get an underscore in front, even with an ending. An ordinary name stays as it is.
  const std::pair<const char*, const char*> cases[] = {{"report.exe.", "report.exe"},
                                                       {"report.exe . .", "report.exe"},
                                                       {"report.e:xe\x07", "report.exe"},
                                                       {"C:\\a/report.exe", "report.exe"},
                                                       {"a.pdf\xA0 \xA0 .exe", "a.pdf .exe"},
                                                       {"a\xAD-b.txt", "a-b.txt"},
                                                       {".profile", "profile"},
                                                       {"aux.c", "_aux.c"},
                                                       {"CON .txt", "_CON .txt"},
                                                       {"com1.log", "_com1.log"},
                                                       {"plan.doc", "plan.doc"}};
  CString mail = "Subject: x\r\nContent-Type: multipart/mixed; boundary=b\r\n\r\n";
  for (const auto& [given, wanted] : cases)
    mail += "--b\r\nContent-Type: text/x-none\r\nContent-Disposition: attachment; filename=\"" +
            CString(given) + "\"\r\n\r\nx\r\n";
  const DWORD source = mailbox.add(inbox, mail + "--b--\r\n");
  DWORD passedOn = 0;
  CString file;
  ASSERT_TRUE(messages.CreateEmptyForwardInFolder(inbox, source, drafts, passedOn));
  ASSERT_TRUE(messages.OpenMessage(drafts, passedOn, file));
  CAttachmentList attachments;
  messages.GetAttachmentsInMessage(drafts, passedOn, attachments);
  // The attachments come in the order of the parts, so the loop below can take them from the head,
  // one for each case. A wrong number would shift them all.
  ASSERT_EQ(attachments.GetCount(), static_cast<int>(std::size(cases)));
  for (const auto& [given, wanted] : cases)
    EXPECT_EQ(attachments.RemoveHead()->GetFileName(), wanted) << given;
  messages.CloseMessage(drafts, passedOn);
}

TEST_F(Messages, AreSavedAsTextInTheWordsOfTheirSender) {
  const DWORD message = mailbox.add(
      inbox,
      "Content-Type: multipart/alternative; boundary=b\r\n\r\n--b\r\n\r\nOne\r\nTwo\r\n"
      "--b\r\nContent-Type: text/html\r\n\r\n<div>One</div><div>Two</div>\r\n--b--\r\n");
  CString path = "C:\\saved.txt";
  ASSERT_TRUE(messages.SaveMessageToFile(inbox, message, path));
  // The sender's plain text is taken instead of one made from the page, and without the line end
  // that belongs to the boundary.
  EXPECT_EQ(contentOf(path), "One\r\nTwo");
  path = "C:\\no such folder\\saved.txt";
  EXPECT_FALSE(messages.SaveMessageToFile(inbox, message, path));
}

TEST_F(Messages, AreSavedAsPagesWithTheirPictures) {
  const DWORD message = mailbox.add(
      inbox,
      "Content-Type: multipart/related; boundary=b\r\n\r\n--b\r\nContent-Type: text/html\r\n\r\n"
      "<p>The sea<img src='cid:sea'></p>\r\n--b\r\nContent-Type: image/gif\r\nContent-ID: <sea>"
      "\r\nContent-Transfer-Encoding: base64\r\n\r\nR0lGODlh\r\n--b--\r\n");
  // The ending of the path decides the form: .htm gives a page, while other tests use .txt for the
  // text and .eml for the mail as it came.
  CString path = "C:\\saved.htm";
  ASSERT_TRUE(messages.SaveMessageToFile(inbox, message, path));
  // The picture is written into the page itself, so the saved file needs no other beside it.
  EXPECT_THAT(contentOf(path), testing::HasSubstr(";base64,R0lGODlh'></p>"));
}

TEST_F(Messages, AreOpenAsLongAsSomebodyReadsThem) {
  const CString mail = mailFrom("a@x.org", "one");
  const DWORD message = mailbox.add(inbox, mail);
  CString file;
  ASSERT_TRUE(messages.OpenMessage(inbox, message, file));
  ASSERT_TRUE(messages.OpenMessage(inbox, message, file));
  // Two opens need two closes. After the first the body must still be there for the other reader.
  messages.CloseMessage(inbox, message);
  EXPECT_STREQ(messages.GetMessageBody(inbox, message, bodyAsText), "Hello\r\n");
  // An unknown kind of body gives an empty text, as does a message that is no longer open.
  EXPECT_STREQ(messages.GetMessageBody(inbox, message, 4), "");
  messages.CloseMessage(inbox, message);
  EXPECT_STREQ(messages.GetMessageBody(inbox, message, bodyAsText), "");
  EXPECT_FALSE(FileExists(file));
  const DWORD page = mailbox.add(inbox, "Content-Type: text/html\r\n\r\n<p>Hi");
  ASSERT_TRUE(messages.OpenMessage(inbox, page, file));
  EXPECT_EQ(contentOf(file), "<p>Hi");
  messages.CloseMessage(inbox, page);
  // For a page, the directory made for its files goes as well, not just the file.
  EXPECT_FALSE(FileExists(file.Left(file.ReverseFind('\\'))));
  CString saved = "C:\\saved.eml";
  EXPECT_TRUE(messages.SaveMessageToFile(inbox, message, saved));
  // Saving works on a message that is closed, and .eml gives back exactly the bytes that were
  // added.
  EXPECT_EQ(contentOf(saved), mail);
}

}  // namespace
