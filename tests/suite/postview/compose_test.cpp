// Writing: nothing that the person wrote is lost unless he says so.
#include <QClipboard>
#include <QGuiApplication>
#include <random>

#include "platform/kernel/files/files.h"
#include "platform/windows/manager/host/screen.h"
#include "platform/windows/manager/input/drop.h"
#include "tests/servers/web_server/web_server.h"
#include "tests/suite/postview/mailbox_window.h"
#include "tests/suite/postview/message_window.h"
#include "tests/support/engine_processes.h"

using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

namespace {

// The enumeration hands out messages that the caller has to delete, so each one goes into a
// unique_ptr as it leaves the list.
std::vector<std::string> subjectsIn(DWORD folder) {
  std::vector<std::string> subjects;
  CList<const CMessageInfo*, const CMessageInfo*> list;
  GetMessageMgr().EnumerateMessagesInFolder(folder, nullptr, list);
  while (!list.IsEmpty()) {
    const std::unique_ptr<const CMessageInfo> info(list.RemoveHead());
    subjects.emplace_back(info->m_strSubject.view());
  }
  return subjects;
}
DWORD drafts() { return GetMailFolderTree().GetDraftsFolderID(); }

// Focus has to settle before the keys are sent, or they would go to the field that had it before.
// Nothing is selected or cleared here, so the text goes in at the caret; "\r" is the Enter key.
void typeInto(const MessageWindow& window, int field, const std::string& text) {
  SetFocus(window.find(field));
  MailShell::idle();
  platform::test::type(text);
  MailShell::idle();
}

// The shell of a person who writes in this format.
class WritingShell : public MailShell {
 public:
  // The values are stored as they are in the mail settings, where 1 means plain text.
  enum Format : DWORD { pages, plainText };
  // prepareFor runs as an argument of the base's constructor, so the format is stored before the
  // shell is built. It has to be static, since there is no object yet at that time.
  explicit WritingShell(Format format) : MailShell(prepareFor(format)) {}

 private:
  static const char* prepareFor(Format format) {
    prepare();
    CMail mail;
    mail.Load(profileName);
    mail.SetWriteMessgeFormat(format);
    mail.Save();
    return "";
  }
};

TEST(Drafts, AreKeptUntilThePersonThrowsThemAway) {
  WritingShell shell(WritingShell::plainText);
  {
    const MessageWindow unchanged = writeMail();
    // A new letter has a draft at once, with an empty subject. Closed without a change, it goes
    // without a question and takes the draft along.
    EXPECT_THAT(subjectsIn(drafts()), ElementsAre(""));
    unchanged.frame->SendMessage(WM_CLOSE);
    EXPECT_FALSE(unchanged.isOpen());
    EXPECT_THAT(subjectsIn(drafts()), IsEmpty());
  }
  const MessageWindow window = writeMail();
  typeInto(window, subjectField, "Sunday");
  typeInto(window, writtenText, "Dear Bob,\rwe shall come.");
  // The timer's message is sent directly, so the test needn't wait for the real timer.
  window.frame->SendMessage(WM_TIMER, 670);  // it saves by itself
  EXPECT_THAT(subjectsIn(drafts()), ElementsAre("Sunday"));
  // The question must bring the minimized main window back, or the person would see neither the
  // letter nor why it doesn't close.
  AfxGetMainWnd()->ShowWindow(SW_MINIMIZE);
  // Of the three buttons, 2 leaves the letter open, 0 keeps the draft and 1 throws it away. The
  // rest of the test goes through them in this order.
  answerBox("Subject: Sunday", 2);
  window.frame->SendMessage(WM_CLOSE);
  ASSERT_TRUE(window.isOpen());
  EXPECT_FALSE(AfxGetMainWnd()->IsIconic()) << "the letter is behind the question";
  answerBox("save this message to your Drafts", 0);
  window.frame->SendMessage(WM_CLOSE);
  EXPECT_FALSE(window.isOpen());
  EXPECT_THAT(subjectsIn(drafts()), ElementsAre("Sunday"));

  const MessageWindow other = writeMail();
  typeInto(other, writtenText, "No.");
  // Saved before it is thrown away, so that closing has to delete a stored draft. The kept draft
  // "Sunday" must not go with it.
  other.frame->SendMessage(WM_TIMER, 670);
  answerBox("save this message to your Drafts", 1);
  other.frame->SendMessage(WM_CLOSE);
  EXPECT_THAT(subjectsIn(drafts()), ElementsAre("Sunday"));
  EXPECT_THAT(platform::test::unanswered(), IsEmpty());
}

TEST(Drafts, HaveWhatWasWrittenOnceThePersonPauses) {
  // Two minutes in milliseconds. No timer message is sent by hand in this test: the pause after
  // typing has to bring about the saving, and sooner than that.
  constexpr DWORD formerInterval = 120'000;
  WritingShell shell(WritingShell::plainText);
  const MessageWindow window = writeMail();
  const DWORD begin = GetTickCount();
  typeInto(window, subjectField, "Sunday");
  EXPECT_TRUE(MailShell::idleUntil([] { return subjectsIn(drafts()).front() == "Sunday"; }));
  EXPECT_LT(GetTickCount() - begin, formerInterval);
  answerBox("save this message to your Drafts");
  window.frame->SendMessage(WM_CLOSE);
}

TEST(Drafts, HaveWhatIsWrittenWithoutAPause) {
  constexpr int second = 1000, longest = 20;
  WritingShell shell(WritingShell::plainText);
  const MessageWindow window = writeMail();
  SetFocus(window.find(subjectField));
  int written = 0;
  // One letter is typed per second of the moved clock, so there is never a pause. The loop ends as
  // soon as the draft's subject is no longer empty, or gives up after 20 letters.
  for (; written < longest && subjectsIn(drafts()) == std::vector<std::string>{""}; ++written) {
    platform::test::type("a");
    MailShell::idle();
    // Clock and timers are moved by the same second; code that compares tick counts and code that
    // waits for a timer then agree on the time.
    platform::setTickCount(GetTickCount() + second);
    platform::advanceTimers(second);
    MailShell::idle();
  }
  // Saving is due after 15 seconds of steady writing at the latest. One more round is allowed,
  // because the save may fall into the next step.
  EXPECT_LE(written, 15 + 1);
  answerBox("save this message to your Drafts");
  window.frame->SendMessage(WM_CLOSE);
}

TEST(Drafts, HaveWhatWasWrittenWhenTheWebEngineDies) {
  WritingShell shell(WritingShell::pages);
  const MessageWindow window = writeMail();
  typeInto(window, writtenPage, "We shall come on Sunday.");
  // Gives the text of the last message in Drafts, or nothing if there is none or it can't be
  // opened. A message that was opened is closed again, so that the lambda can be called over and
  // over.
  const auto stored = [] {
    CList<DWORD, DWORD> messages;
    GetMailFolderTree().GetMessageIDs(drafts(), messages);
    CString file, text;
    if (messages.IsEmpty() || !GetMessageMgr().OpenMessage(drafts(), messages.GetTail(), file))
      return std::string();
    text = GetMessageMgr().GetMessageBody(drafts(), messages.GetTail(), bodyAsText);
    GetMessageMgr().CloseMessage(drafts(), messages.GetTail());
    return std::string(text.view());
  };
  // Saves again in each round, because the page takes in what was typed only after a while and the
  // first save may come too early.
  EXPECT_TRUE(MailShell::idleUntil([&] {
    window.command(ID_FILE_SAVE);
    return stored().find("on Sunday.") != std::string::npos;
  }));
  answerBox("Nothing is lost");
  // SIGKILL can't be caught, so the engine has no chance to hand over anything. What is saved
  // below must come from what the program itself still holds.
  for (const EngineProcess& process : engineProcesses()) ::kill(process.number, SIGKILL);
  // Waits until the box announced above has come and been answered, which shows that the loss of
  // the engine was noticed.
  EXPECT_TRUE(MailShell::idleUntil([] { return platform::test::unanswered().empty(); }));
  window.command(ID_FILE_SAVE);
  EXPECT_THAT(stored(), HasSubstr("We shall come on Sunday."));
  window.frame->SendMessage(WM_CLOSE);
  EXPECT_FALSE(window.isOpen());

  const MessageWindow next = writeMail();
  // The shell is set to write pages, but after the engine's end the next letter is written in the
  // plain text field, and it must be saved from there.
  typeInto(next, writtenText, "Bring the children.");
  next.command(ID_FILE_SAVE);
  EXPECT_THAT(stored(), HasSubstr("Bring the children."));
}

TEST(WrittenText, IsTakenBackWordByWord) {
  WritingShell shell(WritingShell::plainText);
  const MessageWindow window = writeMail();
  typeInto(window, writtenText, "Dear Bob,\rwe shall come");
  const auto press = [&](int key) {
    platform::test::pressKey(key, platform::test::control);
    MailShell::idle();
    return window.text(writtenText);
  };
  // Each step takes back one word, not one letter and not the whole text: first "come", then
  // "shall ", and Y brings "shall " back.
  EXPECT_EQ(press('Z'), "Dear Bob,\r\nwe shall ");
  EXPECT_EQ(press('Z'), "Dear Bob,\r\nwe ");
  EXPECT_EQ(press('Y'), "Dear Bob,\r\nwe shall ");
  answerBox("save this message to your Drafts", 1);
}

// As in other programs: dragged, taken by three clicks, pasted by the middle button.
TEST(WrittenText, IsPutInOrderByTheMouse) {
  WritingShell shell(WritingShell::plainText);
  const MessageWindow window = writeMail();
  typeInto(window, writtenText, "one two three\rfour");
  auto& text = *static_cast<CRichEditCtrl*>(CWnd::FromHandlePermanent(window.find(writtenText)));
  // Gives a point on the screen slightly inside the letter, since a point exactly on the border
  // between two letters could count for either.
  const auto at = [&](LONG letters) {
    CPoint place = text.GetCharPos(letters);
    place += CPoint(2, 5);
    text.ClientToScreen(&place);
    return place;
  };
  // Letters 4 to 8 are "two ", the selection that is to be dragged. The button goes down at 5,
  // inside it; the first move leaves the selection and the second goes to the drop place at the
  // very beginning.
  text.SetSel(4, 8);
  platform::test::moveMouse(at(5));
  platform::test::pressMouse();
  platform::test::moveMouse(at(9));
  platform::test::moveMouse(at(0));
  platform::test::releaseMouse();
  MailShell::idle();
  EXPECT_EQ(window.text(writtenText), "two one three\r\nfour");
  // Moving text is one step for the person, so one undo has to put it back, not first the
  // insertion and then the removal.
  platform::test::pressKey('Z', platform::test::control);
  MailShell::idle();
  EXPECT_EQ(window.text(writtenText), "one two three\r\nfour");
  // A double click with another click at the same place makes three, which select the whole line.
  platform::test::doubleClick(at(10));
  platform::test::click(at(10));
  MailShell::idle();
  EXPECT_EQ(text.GetSelText(), "one two three");
  // The middle button pastes the selected line where it is clicked, in front of "four", although
  // nothing was copied by a command.
  platform::test::click(at(15), platform::test::MouseButton::middle);
  MailShell::idle();
  EXPECT_EQ(window.text(writtenText), "one two three\r\none two threefour");
  answerBox("save this message to your Drafts", 1);
}

// A look at another window, or a question, and the person writes on where the caret was.
TEST(Writing, GoesOnInTheFieldThatWasLeft) {
  WritingShell shell(WritingShell::plainText);
  const MessageWindow window = writeMail();
  CWnd other;
  // A window of its own beside the shell. Activating it takes the focus away from the letter, as
  // another program would.
  other.CreateEx(0, "Static", "Other", WS_POPUP | WS_VISIBLE, CRect(0, 0, 50, 50), nullptr, 0);
  for (const int field : {toField, subjectField, writtenText}) {
    typeInto(window, field, "a");
    const HWND focus = GetFocus();
    other.SetActiveWindow();
    MailShell::idle();
    EXPECT_NE(GetFocus(), focus);
    // The frame is activated, not the field. It has to remember by itself which field had the
    // focus, and the same holds below after a message box has closed.
    shell.frame().SetActiveWindow();
    MailShell::idle();
    EXPECT_EQ(GetFocus(), focus) << field;
    platform::test::answer("Well?", IDOK);
    window.frame->MessageBox("Well?");
    MailShell::idle();
    EXPECT_EQ(GetFocus(), focus) << field;
  }
  other.DestroyWindow();
  answerBox("save this message to your Drafts", 1);
}

// What isn't sent is in Drafts when the program ends although mail waits in the Outbox.
TEST(Drafts, OutlastTheEndOfTheProgram) {
  WritingShell shell(WritingShell::plainText);
  const DWORD outbox = GetMailFolderTree().GetOutboxFolderID();
  // A waiting letter makes the end of the program ask about sending. The person declines; that is
  // the only question, and the open letter goes to Drafts without one of its own.
  const DWORD waiting = MailShell::add(outbox, mailOf("Subject: Waits\r\n", "Hi"));
  const MessageWindow window = writeMail();
  typeInto(window, subjectField, "Half");
  answerBox("Would you like to send these messages now?", 1);
  EXPECT_TRUE(MailShell::entry<BOOL()>("CanExitApplication")());
  MailShell::idle();
  EXPECT_FALSE(window.isOpen());
  EXPECT_THAT(subjectsIn(drafts()), ElementsAre("Half"));
  // Empties the Outbox again, so the letter doesn't go on waiting after this test.
  GetMessageMgr().PermanentlyDeleteMessage(outbox, waiting);
}

// Whoever ends the program by the answer to a question that came by itself may not have read it.
TEST(Drafts, KeepLettersWithoutAQuestion) {
  WritingShell shell(WritingShell::plainText);
  const MessageWindow window = writeMail();
  typeInto(window, subjectField, "Half");
  // Closes the letter and keeps its draft. No answer is set up here, because no question may come.
  MailShell::entry<void()>("KeepUnfinishedWork")();
  MailShell::idle();
  EXPECT_FALSE(window.isOpen());
  EXPECT_THAT(subjectsIn(drafts()), ElementsAre("Half"));
  EXPECT_THAT(platform::test::unanswered(), IsEmpty());
}

// The person throws it away, but then something else keeps the program open.
TEST(Drafts, AreSavedAndAskedAboutAgainWhenTheProgramGoesOn) {
  WritingShell shell(WritingShell::plainText);
  const MessageWindow window = writeMail();
  typeInto(window, subjectField, "Half");
  window.frame->SendMessage(WM_TIMER, 670);  // it saves by itself
  answerBox("save this message to your Drafts", 1);
  // Asks the document as the end of the program does, without closing anything. The person has
  // chosen to throw the letter away, but that must wait until the window really closes.
  EXPECT_TRUE(window.frame->GetActiveDocument()->CanCloseFrame(window.frame));
  EXPECT_THAT(subjectsIn(drafts()), ElementsAre("Half")) << "as long as it is open";
  // The caret is still behind "Half", so this makes "Halfway". The answer given before must
  // neither stop the saving nor spare the next question.
  typeInto(window, subjectField, "way");
  window.frame->SendMessage(WM_TIMER, 670);
  EXPECT_THAT(subjectsIn(drafts()), ElementsAre("Halfway"));
  answerBox("save this message to your Drafts", 1);
  window.frame->SendMessage(WM_CLOSE);
  EXPECT_THAT(subjectsIn(drafts()), IsEmpty());
  // One box for each of the two attempts to close.
  EXPECT_EQ(platform::test::opened().size(), 2u);
}

// Somebody corrects a letter that waits to be sent.
TEST(LettersOfTheOutbox, StayAsTheyAreUntilTheirCorrectionIsSent) {
  WritingShell shell(WritingShell::plainText);
  const DWORD outbox = GetMailFolderTree().GetOutboxFolderID();
  CMessageInfo header;
  header.m_lstTo.Add({"Bob", "bob@example.org"});
  header.m_strSubject = "Price";
  CString text = "The price is 100.", html;
  CAttachmentList none;
  DWORD id = 0;
  // Put into the Outbox directly, so that the test begins with a letter that waits, without
  // writing and sending it first.
  ASSERT_TRUE(GetMessageMgr().CreateDraftInFolder(&header, text, html, none, outbox, id, nullptr));
  MailboxWindow mailbox;
  mailbox.open("Outbox (1)");
  const auto open = [&] {
    mailbox.command(ID_MAIL_READ);
    return MessageWindow(IDR_WRITE_MAIL);
  };
  // Marks what the Outbox would send, counts it and takes the marks off again. So it can be asked
  // at any time without sending anything, and is true when exactly one letter would go.
  const auto isReadyToSend = [&] {
    CDWordArray waiting;
    EXPECT_TRUE(GetMessageMgr().MarkAllDraftsInOutboxAsReadyToSend(FALSE));
    GetMessageMgr().GetMessageCollection(waiting);
    GetMessageMgr().MarkAllReadyToSendInOutboxAsDrafts();
    return waiting.GetSize() == 1;
  };
  {
    const MessageWindow window = open();
    typeInto(window, writtenText, "1");
    window.frame->SendMessage(WM_TIMER, 670);  // it saves by itself
    // While the correction is open the waiting letter is held back, since otherwise the
    // uncorrected text could go out. The correction itself is saved as a copy in Drafts.
    EXPECT_FALSE(isReadyToSend());
    EXPECT_THAT(subjectsIn(drafts()), ElementsAre("Price"));
    // Dropping the changes has to remove the copy from Drafts and release the waiting letter
    // again, with its text as it was before the "1".
    answerBox("save your changes", 1);
    window.frame->SendMessage(WM_CLOSE);
  }
  EXPECT_THAT(subjectsIn(drafts()), IsEmpty());
  EXPECT_TRUE(isReadyToSend());
  const MessageWindow window = open();
  EXPECT_EQ(window.text(writtenText), "The price is 100.");
  typeInto(window, writtenText, "Now: ");
  // Without a connection the sent correction stays in the Outbox, where it can be looked at.
  GetMailCommunicator().SetConnectedState(FALSE);
  answerBox("check the spelling", 1);
  answerBox("can't be sent now");
  window.command(ID_MESSAGE_SEND);
  EXPECT_FALSE(window.isOpen());
  EXPECT_TRUE(isReadyToSend());
  // A single letter: the correction has taken the place of the one that waited, and did not join
  // it.
  EXPECT_THAT(subjectsIn(outbox), ElementsAre("Price"));
  GetMessageMgr().MoveAllMessages(outbox, drafts());
}

TEST(Drafts, OutlastAChangeOfTheProfile) {
  WritingShell shell(WritingShell::plainText);
  const MessageWindow window = writeMail();
  typeInto(window, subjectField, "Half");
  // Loading a profile, even the same one, closes open letters. Their text has to be in Drafts by
  // then, without a question.
  MailShell::entry<int(const char*)>("LoadNewProfile")(profileName);
  MailShell::idle();
  EXPECT_FALSE(window.isOpen());
  EXPECT_THAT(subjectsIn(drafts()), ElementsAre("Half"));
}

TEST(Drafts, AskAboutFilesThatWereDroppedOnThemAndTakeNoFolders) {
  WritingShell shell(WritingShell::plainText);
  RewriteFile("C:\\plan.txt", "Plan");
  // Of 150 letters, which is nothing special, and of 400 bytes.
  std::string place = "C:\\", name;
  // Each of these letters takes three bytes in UTF-8, so a name has 210 bytes. The whole path
  // comes to 148 letters but 428 bytes, more than MAX_PATH allows if bytes are counted.
  for (int i = 0; i < 70; ++i) name += "来";
  CreateDirectory((place += name).c_str(), nullptr);
  const std::string longNamed = place + "\\" + name + ".txt";
  RewriteFile(longNamed.c_str(), "Plan");
  CreateDirectory("C:\\Pictures", nullptr);
  for (const bool isOnText : {false, true}) {
    const MessageWindow window = writeMail();
    typeInto(window, subjectField, "Sunday");
    // Saved before the drop, so that the dropped file is the only change when the window is
    // closed. If files didn't count as a change, no question would come and the file would be
    // lost.
    window.command(ID_FILE_SAVE);
    answerBox("cannot be opened");
    const HWND target = window.find(isOnText ? writtenText : attachmentList);
    // Files dropped on the text are handled by the window around it, so the drop goes to its
    // parent; the list of attachments takes them itself.
    platform::dropFiles(isOnText ? GetParent(target) : target, {5, 5}, {"C:\\Pictures", longNamed});
    MailShell::idle();
    // The folder was refused with the box above, and the file beside it in the same drop was still
    // taken.
    EXPECT_EQ(SendMessage(window.find(attachmentList), LVM_GETITEMCOUNT, 0, 0), 1);
    answerBox("save this message to your Drafts");
    window.frame->SendMessage(WM_CLOSE);
    EXPECT_FALSE(window.isOpen());
  }
  const MessageWindow window = writeMail();
  platform::dropFiles(window.find(attachmentList), {5, 5}, {"C:\\plan.txt"});
  MailShell::idle();
  window.command(ID_FILE_SAVE);
  SetFocus(window.find(attachmentList));
  MailShell::idle();
  LVITEM item{};
  // The Delete key works on the selected item, so the one file is selected and focused first.
  item.state = item.stateMask = LVIS_SELECTED | LVIS_FOCUSED;
  SendMessage(window.find(attachmentList), LVM_SETITEMSTATE, 0, reinterpret_cast<LPARAM>(&item));
  platform::test::pressKey(VK_DELETE);
  MailShell::idle();
  EXPECT_EQ(SendMessage(window.find(attachmentList), LVM_GETITEMCOUNT, 0, 0), 0);
  BOOL isAsked = FALSE;  // a file that is gone is a change too
  platform::test::answer(IDD_MESSAGE_BOX, [&](HWND box) {
    isAsked = TRUE;
    // Presses the second button, which doesn't save. The draft then keeps the file that was taken
    // out of the open letter only.
    SendMessage(box, WM_COMMAND, IDC_MESSAGE_BUTTON + 1, 0);
  });
  window.frame->SendMessage(WM_CLOSE);
  EXPECT_TRUE(isAsked);

  CList<const CMessageInfo*, const CMessageInfo*> saved;
  GetMessageMgr().EnumerateMessagesInFolder(drafts(), nullptr, saved);
  // Two letters of the loop and the last one. Each must still have its file, the last one because
  // its removal was not saved.
  EXPECT_EQ(saved.GetCount(), 3);
  while (!saved.IsEmpty()) {
    const std::unique_ptr<const CMessageInfo> draft(saved.RemoveHead());
    EXPECT_TRUE(draft->m_bHasAttachments);
  }
}

TEST(Drafts, OutlastAnEndWithoutAQuestion) {
  WritingShell shell(WritingShell::plainText);
  // An untouched letter beside the one with a subject: at the end its empty draft has to go, while
  // "Half" is kept.
  writeMail();  // and nothing in it
  const MessageWindow window = writeMail();
  typeInto(window, subjectField, "Half");
  MailShell::entry<void()>("PrepareToExitApplication")();
  EXPECT_THAT(subjectsIn(drafts()), ElementsAre("Half"));
}

// Pictures go into the text, from the clipboard as well; other files go with the message.
TEST(WrittenPages, TakePicturesAndFiles) {
  WritingShell shell(WritingShell::pages);
  const MessageWindow window = writeMail();
  // Waiting for the empty text means waiting for the page to be loaded; before that it can take
  // neither keys nor files.
  ASSERT_TRUE(window.waitForText(writtenPage, ""));
  // Counts the pictures in the page, and gives 0 as long as there is no page. Pictures get into it
  // with a delay, so callers wait for the number.
  const auto pictures = [&] {
    CComPtr<IHTMLElementCollection> images;
    LONG count = 0;
    if (const auto page = window.page(writtenPage); page && SUCCEEDED(page->get_images(&images)))
      images->get_length(&count);
    return count;
  };
  QImage picture(80, 60, QImage::Format_RGB32);
  picture.fill(Qt::red);
  ASSERT_TRUE(picture.save(QString::fromStdString(platform::hostPath("C:\\sea.png"))));
  RewriteFile("C:\\plan.txt", "Plan");
  RECT area{};
  GetWindowRect(window.find(writtenPage), &area);
  // One drop with two kinds of file, at a point inside the page: the picture must appear in the
  // text, and the plan as the only item in the list of attachments.
  EXPECT_TRUE(platform::dropHostFiles(
      shell.frame(), {area.left + 50, area.top + 50},
      {platform::hostPath("C:\\sea.png"), platform::hostPath("C:\\plan.txt")}));
  EXPECT_TRUE(MailShell::idleUntil([&] { return pictures() == 1; }));
  EXPECT_EQ(SendMessage(window.find(attachmentList), LVM_GETITEMCOUNT, 0, 0), 1);

  picture.fill(Qt::blue);
  // Qt allows its clipboard to be used only from the thread of its user interface, so the call is
  // passed over to that.
  platform::callScreen([&] { QGuiApplication::clipboard()->setImage(picture); });
  SetFocus(window.find(writtenPage));
  MailShell::idle();
  window.command(ID_EDIT_PASTE);
  EXPECT_TRUE(MailShell::idleUntil([&] { return pictures() == 2; }));
  savePicture(shell.frame(), "write-pictures");
  window.command(ID_FILE_SAVE);
  CList<const CMessageInfo*, const CMessageInfo*> saved;
  GetMessageMgr().EnumerateMessagesInFolder(drafts(), nullptr, saved);
  ASSERT_EQ(saved.GetCount(), 1);
  const std::unique_ptr<const CMessageInfo> draft(saved.RemoveHead());
  window.frame->SendMessage(WM_CLOSE);
  EXPECT_FALSE(window.isOpen());
  CString body;
  ASSERT_TRUE(GetMessageMgr().OpenMessage(drafts(), draft->m_dwMessageID, body));
  // A dropped picture keeps the name of its file; a pasted one has none and is called picture.png.
  // The page must refer to them by these names, not by where they lay on the disk.
  EXPECT_THAT(readFileContent(body).GetString(), HasSubstr("src=\"sea.png\""));
  EXPECT_THAT(readFileContent(body).GetString(), HasSubstr("src=\"picture.png\""));
  EXPECT_THAT(readFileContent(body).GetString(), HasSubstr("max-width: 100%"));
  GetMessageMgr().CloseMessage(drafts(), draft->m_dwMessageID);
}

// A photo is dropped, and another one pasted.
TEST(WrittenPages, TellOfPicturesThatTakeLongToSend) {
  WritingShell shell(WritingShell::pages);
  QImage photo(500, 500, QImage::Format_RGB32);
  // Random colours can hardly be compressed: 500 by 500 points of three bytes are about 750,000
  // bytes, which stays above the limit of 500 Kilobytes even as PNG. The generator starts from its
  // fixed seed, so the picture is the same in each run.
  std::minstd_rand color;
  for (int y = 0; y < photo.height(); ++y)
    for (int x = 0; x < photo.width(); ++x) photo.setPixel(x, y, static_cast<uint>(color()));
  ASSERT_TRUE(photo.save(QString::fromStdString(platform::hostPath("C:\\sea.png"))));
  {
    const MessageWindow window = writeMail();
    ASSERT_TRUE(window.waitForText(writtenPage, ""));
    answerBox("more than 500 Kilobytes");
    platform::dropFiles(GetParent(window.find(writtenPage)), {5, 5}, {"C:\\sea.png"});
    MailShell::idle();
    // The warning has come with the drop itself, before any attempt to send.
    EXPECT_THAT(platform::test::unanswered(), IsEmpty());
    answerBox("save this message to your Drafts", 1);
    window.frame->SendMessage(WM_CLOSE);
  }
  const MessageWindow window = writeMail();
  ASSERT_TRUE(window.waitForText(writtenPage, ""));
  typeInto(window, toField, "bob@example.org");
  typeInto(window, subjectField, "Sea");
  platform::callScreen([&] { QGuiApplication::clipboard()->setImage(photo); });
  SetFocus(window.find(writtenPage));
  MailShell::idle();
  window.command(ID_EDIT_PASTE);
  // The pasted photo is in the page only after a while, and sending before that would not find it.
  EXPECT_TRUE(MailShell::idleUntil([&] {
    CComPtr<IHTMLElementCollection> images;
    LONG count = 0;
    window.page(writtenPage)->get_images(&images);
    return images && SUCCEEDED(images->get_length(&count)) && count == 1;
  }));
  // A pasted picture is asked about when the letter is sent. The answer 1 declines, so the window
  // has to stay open with the letter in it.
  answerBox("send it anyway", 1);
  window.command(ID_MESSAGE_SEND);
  EXPECT_TRUE(window.isOpen());
  answerBox("save this message to your Drafts", 1);
}

TEST(WrittenPages, TakeTheirPicturesOfTheWebAlong) {
  WritingShell shell(WritingShell::pages);
  EXPECT_TRUE(GetMailCommunicator().DisableCommunication());  // it stays in the Outbox
  WebServer server;
  server.joinWeb();
  // Only this file is written. The page below also names gone.gif, which the server doesn't have.
  server.write("sea.gif", "GIF89a");
  const MessageWindow window = writeMail();
  ASSERT_TRUE(window.waitForText(writtenPage, ""));
  // Sets the whole page through the edit control, which is the simplest way to get pictures with
  // web addresses into it.
  CComQIPtr<IDHTMLEdit>(CWnd::FromHandlePermanent(window.find(writtenPage))->GetControlUnknown())
      ->put_DocumentHTML(CComBSTR(("<p>The sea<img src='" + server.address("/sea.gif") +
                                   "'><img src='" + server.address("/gone.gif") + "'></p>")
                                      .c_str()));
  typeInto(window, toField, "bob@example.org");
  typeInto(window, subjectField, "Sea");
  answerBox("check the spelling", 1);
  window.command(ID_MESSAGE_SEND);
  EXPECT_FALSE(window.isOpen());
  const DWORD outbox = GetMailFolderTree().GetOutboxFolderID();
  CMessageIDs sent;
  GetMailFolderTree().GetMessageIDs(outbox, sent);
  ASSERT_EQ(sent.GetCount(), 1);
  CString body;
  ASSERT_TRUE(GetMessageMgr().OpenMessage(outbox, sent.GetHead(), body));
  // The picture that could be fetched travels with the letter and is named by its file. The other
  // keeps its web address, and its failure must not stop the letter.
  EXPECT_THAT(readFileContent(body).GetString(), HasSubstr("src=\"sea.gif\""));
  EXPECT_THAT(readFileContent(body).GetString(), HasSubstr(server.address("/gone.gif")));
  const CString source = GetMessageMgr().GetCompleteMessageSourceFile(outbox, sent.GetHead());
  EXPECT_THAT(readFileContent(source).GetString(), HasSubstr("Content-Type: image/gif"));
  GetMessageMgr().CloseMessage(outbox, sent.GetHead());
  GetMessageMgr().MoveAllMessages(outbox, drafts());
}

// Nothing that stands in the field when the letter goes is left out of it.
TEST(Letters, GoToRecipientsAsTheyWereCopied) {
  WritingShell shell(WritingShell::plainText);
  EXPECT_TRUE(GetMailCommunicator().DisableCommunication());  // they stay in the Outbox
  const DWORD outbox = GetMailFolderTree().GetOutboxFolderID();
  const MessageWindow window = writeMail();
  // Selects everything in the field first, so that what is pasted takes the place of the
  // recipients before it.
  const auto paste = [&](const char* recipients) {
    SetFocus(window.find(toField));
    MailShell::idle();
    platform::test::pressKey('A', platform::test::control);
    platform::callScreen(
        [&] { QGuiApplication::clipboard()->setText(QString::fromUtf8(recipients)); });
    platform::test::pressKey('V', platform::test::control);
    MailShell::idle();
  };
  typeInto(window, subjectField, "Plans");
  typeInto(window, writtenText, "Hello");
  paste("bob@example");
  // An address that can't be right stops the sending, and the letter stays open to be corrected.
  answerBox("Mail can't be sent to \"bob@example\"");
  window.command(ID_MESSAGE_SEND);
  ASSERT_TRUE(window.isOpen());
  // The recipients are parted by a comma, a blank or a semicolon, and one name has no blank before
  // its bracket. The comma within quotation marks belongs to Carl's name and must not part it.
  paste(
      "Bob Miller <bob@example.org>, <jane@example.org> ann@example.org;Joe<joe@example.org>, "
      "\"Miller, Carl\" <carl@example.org>");
  answerBox("check the spelling", 1);
  window.command(ID_MESSAGE_SEND);
  EXPECT_FALSE(window.isOpen());
  CList<const CMessageInfo*, const CMessageInfo*> sent;
  GetMessageMgr().EnumerateMessagesInFolder(outbox, nullptr, sent);
  ASSERT_EQ(sent.GetCount(), 1);
  const std::unique_ptr<const CMessageInfo> letter(sent.RemoveHead());
  std::vector<std::string> recipients;
  // Reads the addresses in the order of the list, which has to be that of the pasted text.
  for (POSITION position = letter->m_lstTo.GetHeadPosition(); position;)
    recipients.emplace_back(letter->m_lstTo.GetNext(position)->m_strAddress.view());
  EXPECT_THAT(recipients, ElementsAre("bob@example.org", "jane@example.org", "ann@example.org",
                                      "joe@example.org", "carl@example.org"));
  GetMessageMgr().MoveAllMessages(outbox, drafts());
}

TEST(WrittenPages, LeaveAListAtTheSecondEnter) {
  // The settings have to be prepared and changed before the shell is built, so that the new letter
  // starts with this signature.
  MailShell::prepare();
  CMail mail;
  mail.Load(profileName);
  mail.SetSignature("Ann Lee");  // with empty lines above it
  mail.Save();
  MailShell shell;
  const MessageWindow window = writeMail();
  ASSERT_TRUE(window.waitForText(writtenPage, ""));
  SetFocus(window.find(writtenPage));
  MailShell::idle();
  window.command(ID_FORMAT_BULLETS);
  // The first Enter begins a second item, the next one leaves the list. The text after it must
  // stand outside, and the empty item must be gone.
  platform::test::type("milk\r\rThanks");
  ASSERT_TRUE(window.waitForText(writtenPage, "Thanks"));
  CComBSTR html;
  CComQIPtr<IDHTMLEdit>(CWnd::FromHandlePermanent(window.find(writtenPage))->GetControlUnknown())
      ->get_DocumentHTML(&html);
  EXPECT_THAT(html.text(), HasSubstr("<ul><li>milk</li></ul>"));
  answerBox("save this message to your Drafts", 1);
}

// Two clicks at one place are a double one only if they follow each other at once.
TEST(WrittenPages, KeepTheirWordsWhenTheyAreClickedAgainLater) {
  WritingShell shell(WritingShell::pages);
  const MessageWindow window = writeMail();
  ASSERT_TRUE(window.waitForText(writtenPage, ""));
  std::string written;
  for (const std::string word : {"milk", " bread", " tea"}) {
    // Clicks at the same place as in the round before. Taken as a double click it would select a
    // word, and the typing would then replace it.
    platform::test::click(window.find(writtenPage));
    MailShell::idle();
    platform::test::type(word);
    written += word;
    ASSERT_TRUE(window.waitForText(writtenPage, written));
    const DWORD begin = GetTickCount();
    // Waits more than twice the time of a double click, so that the next click can't belong to
    // this one.
    MailShell::idleUntil([&] { return GetTickCount() - begin > 2 * GetDoubleClickTime(); });
  }
  answerBox("save this message to your Drafts", 1);
}

TEST(WrittenPages, KeepTheCaretWhenTheyBecomeTextAndPagesAgain) {
  WritingShell shell(WritingShell::pages);
  const MessageWindow window = writeMail();
  ASSERT_TRUE(window.waitForText(writtenPage, ""));
  SetFocus(window.find(writtenPage));
  MailShell::idle();
  platform::test::type("Dear Bob,\r\rwe come ");
  ASSERT_TRUE(window.waitForText(writtenPage, "we come"));
  answerBox("Plain text has no fonts");
  window.command(ID_FORMAT_PLAIN_TEXT);
  // Typed without setting the focus or the caret. Both have to move from the page to the text
  // field by themselves, to the place behind "we come ".
  platform::test::type("at six");
  MailShell::idle();
  EXPECT_EQ(window.text(writtenText), "Dear Bob,\r\n\r\nwe come at six");
  window.command(ID_FORMAT_HTML);
  ASSERT_TRUE(window.waitForText(writtenPage, "at six"));
  MailShell::idle();
  // The same on the way back: the words have to go on behind "at six".
  platform::test::type(" or so");
  EXPECT_TRUE(window.waitForText(writtenPage, "we come at six or so"));
  answerBox("save this message to your Drafts", 1);
}

TEST(WrittenPages, BecomeTextAndPagesAgain) {
  WritingShell shell(WritingShell::pages);
  const MessageWindow window = writeMail();
  ASSERT_TRUE(window.waitForText(writtenPage, ""));
  SetFocus(window.find(writtenPage));
  MailShell::idle();
  platform::test::type("First line\rSecond line");
  ASSERT_TRUE(window.waitForText(writtenPage, "Second line"));
  answerBox("Plain text has no fonts");
  window.command(ID_FORMAT_PLAIN_TEXT);
  EXPECT_EQ(window.text(writtenText), "First line\r\nSecond line");
  // One change after the conversion, so that undo has two steps to take back: first this letter,
  // then the conversion itself.
  typeInto(window, writtenText, "x");
  const auto undo = [] {
    platform::test::pressKey('Z', platform::test::control);
    MailShell::idle();
  };
  undo();
  EXPECT_EQ(window.text(writtenText), "First line\r\nSecond line");
  undo();
  // The second undo brings back the page with its text, in place of the plain text field.
  EXPECT_TRUE(IsWindowVisible(window.find(writtenPage)));
  EXPECT_THAT(window.pageText(writtenPage), HasSubstr("Second line"));
  answerBox("save this message to your Drafts", 1);
}

// Names of the address book complete themselves, and what is left in a field is put in order.
TEST(AddressFields, KnowThePersonsOfTheAddressBook) {
  WritingShell shell(WritingShell::plainText);
  unsigned int id = 0;
  for (const auto& [name, address] : {std::pair{"John Smith", "john@example.org"},
                                      {"Bob", "bob@example.org"},
                                      {"Bobby", "bobby@example.org"}})
    GetMailEngine().GetAddressBook().AddPerson(name, address, id);
  const MessageWindow window = writeMail();
  CRichEditCtrl& field =
      *static_cast<CRichEditCtrl*>(CWnd::FromHandlePermanent(window.find(toField)));
  const auto leave = [&] {
    SetFocus(window.find(subjectField));
    MailShell::idle();
    return window.text(toField);
  };
  typeInto(window, toField, "jo");
  // The typed letters stay as they are, and the rest of the name is added and selected. Typing on
  // would replace it, so a wrong proposal does no harm.
  EXPECT_EQ(window.text(toField), "john Smith");
  EXPECT_EQ(field.GetSelText(), "hn Smith");
  // Enter takes the proposal and starts the next recipient. The small first letter is put right
  // only when the field is left.
  platform::test::type("\r");
  MailShell::idle();
  EXPECT_EQ(window.text(toField), "john Smith; ");
  EXPECT_EQ(leave(), "John Smith; ");
  field.SetFocus();
  // "John Smith; " has 12 letters, so this is its end. The first two steps delete the blank and
  // the semicolon; the third takes the whole name, because a known person is one piece.
  field.SetSel(12, 12);
  platform::test::pressKey(VK_BACK);
  platform::test::pressKey(VK_BACK);
  platform::test::pressKey(VK_BACK);  // the whole name
  MailShell::idle();
  EXPECT_EQ(window.text(toField), "");

  const struct {
    const char* typed;
    const char* left;
  } cases[] = {{"zed , smith,,jane", "zed ; smith;; jane"},
               {"zed   q  smith", "zed q smith"},
               {"anne@x.org;bob", "anne@x.org; bob"}};
  for (const auto& each : cases) {
    field.SetSel(0, -1);
    field.SetFocus();
    platform::test::pressKey(VK_DELETE);
    for (const char letter : std::string(each.typed)) {
      SendMessage(field, WM_CHAR, static_cast<WPARAM>(letter), 1);
      // A proposal is selected behind the caret after many a letter: the j of "jane" already
      // brings up John Smith. Deleting it after each letter leaves just what was typed.
      if (field.GetSelText().GetLength() > 0) SendMessage(field, WM_KEYDOWN, VK_DELETE, 1);
    }
    // On leaving the field commas become semicolons and runs of blanks become one. The doubled
    // separator stays, so "smith,,jane" turns into "smith;; jane".
    EXPECT_EQ(leave(), each.left);
  }

  using namespace platform::test;
  field.SetSel(0, -1);
  typeInto(window, toField, "zed q smith");
  // The caret goes to the start of "smith", and the next key deletes the word before it, "q ".
  pressKey(VK_LEFT, control);
  pressKey(VK_BACK, control);
  MailShell::idle();
  EXPECT_EQ(window.text(toField), "zed smith");
  pressKey(VK_RIGHT, control | shift);
  pressKey(VK_DELETE);
  MailShell::idle();
  EXPECT_EQ(window.text(toField), "zed ");
  // The clipboard's other keys; what is cut comes back, and known people stay whole.
  pressKey('A', control);
  // Shift with Delete cuts, so "zed " is on the clipboard until it is pasted further down with
  // Shift and Insert.
  pressKey(VK_DELETE, shift);
  MailShell::idle();
  EXPECT_EQ(window.text(toField), "");
  typeInto(window, toField, "john smith");
  EXPECT_EQ(leave(), "John Smith");
  field.SetFocus();
  pressKey(VK_HOME);
  pressKey(VK_INSERT, shift);
  MailShell::idle();
  EXPECT_EQ(window.text(toField), "zed John Smith");
  // The caret stands behind the pasted "zed ", right before the known person, whom one Delete
  // removes as a whole.
  pressKey(VK_DELETE);
  MailShell::idle();
  EXPECT_EQ(window.text(toField), "zed ");
  answerBox("save this message to your Drafts", 1);
}

TEST(AddressFields, KeepEverybodyWhomAnAnswerGoesTo) {
  WritingShell shell(WritingShell::pages);
  constexpr int count = 2000;
  CString people = "Cc: ";
  for (int i = 0; i < count; ++i) {
    CString person;
    // Each person ends with a comma and a folded line, which the header allows; the address added
    // behind the loop closes the list.
    person.Format("Person Number %d <p%d@example.org>,\r\n ", i, i);
    people += person;
  }
  openMail(mailOf(people + "z@example.org\r\n", "Hello")).command(ID_MESSAGE_REPLY_ALL);
  MessageWindow(IDR_WRITE_MAIL).command(ID_FILE_SAVE);
  std::vector<std::unique_ptr<CMessageInfo>> saved;
  GetMessageMgr().ReadMessages(drafts(), 0, 2, saved);
  ASSERT_EQ(saved.size(), 1u);
  EXPECT_EQ(saved[0]->m_lstCc.GetCount(), count + 1);
}

TEST(AddressBook, IsReachedAndUsedByTheKeyboard) {
  WritingShell shell(WritingShell::plainText);
  unsigned int id = 0;
  GetMailEngine().GetAddressBook().AddPerson("Bob", "bob@example.org", id);
  const MessageWindow window = writeMail();
  const auto press = [](WORD key, int held = 0) {
    platform::test::pressKey(key, held);
    MailShell::idle();
  };
  SetFocus(window.find(toField));
  // Shift and Tab lead backwards from the recipients over the accounts to the address book, whose
  // control has to have the focus in the end.
  press(VK_TAB, platform::test::shift);  // the accounts
  press(VK_TAB, platform::test::shift);
  EXPECT_EQ(GetDlgCtrlID(GetFocus()), addressBookList);
  press(VK_RETURN);
  answerBox("delete this Address Book entry?", 1);
  // In this list Delete is about the address book, not about the letter. The question lets the
  // person find out, and the answer 1 keeps Bob in the book.
  press(VK_DELETE);  // to take him out of the letter
  EXPECT_TRUE(GetAddressBook().AddressIsInList("bob@example.org"));
  press(VK_TAB);
  EXPECT_EQ(GetFocus(), window.find(toField));
  EXPECT_EQ(window.text(toField), "Bob");
  answerBox("save this message to your Drafts", 1);
}

TEST(Spelling, IsCheckedWordByWord) {
  WritingShell shell(WritingShell::plainText);
  const MessageWindow window = writeMail();
  typeInto(window, writtenText, "The the cta sat on /teh mat.");
  std::vector<std::string> seen;
  // The dialog stays open from one problem to the next: the command is handled before SendMessage
  // returns, so the controls already show the next problem when they are read the second time.
  platform::test::answer(IDD_CHECK_SPELLING, [&](HWND dialog) {
    const auto textOf = [&](int id) {
      char text[200] = "";
      GetDlgItemText(dialog, id, text, sizeof text);
      return std::string(text);
    };
    savePicture(dialog, "spelling");
    seen.push_back(textOf(IDC_PROBLEM_LABEL) + " " + textOf(IDC_PROBLEM_WORD) + " " +
                   textOf(IDC_CHANGE));
    SendMessage(dialog, WM_COMMAND, IDC_CHANGE, 0);
    seen.push_back(textOf(IDC_PROBLEM_LABEL) + " " + textOf(IDC_PROBLEM_WORD) + " " +
                   textOf(IDC_CHANGE));
    SetFocus(GetDlgItem(dialog, IDC_CHANGE_TO));
    platform::test::type("cat");  // in place of what is suggested
    platform::test::pump();
    SendMessage(dialog, WM_COMMAND, IDC_CHANGE, 0);
  });
  window.command(ID_CHECK_SPELLING);
  // For a double word the button is called Delete, otherwise Change. The word "/teh" isn't among
  // the problems, as the slash before it sets it apart.
  EXPECT_THAT(seen, ElementsAre("Double word: the Delete", "Not in dictionary: cta &Change"));
  EXPECT_EQ(window.text(writtenText), "The cat sat on /teh mat.");
  // A second check finds nothing more, since both problems were really changed in the text.
  answerBox("No spelling problems");
  window.command(ID_CHECK_SPELLING);
  answerBox("save this message to your Drafts", 1);
}

TEST(Spelling, AsksOnceAboutAWordThatIsToBeIgnored) {
  WritingShell shell(WritingShell::plainText);
  const MessageWindow window = writeMail();
  typeInto(window, writtenText, "The cta saw a cta on teh mat.");
  platform::test::answer(IDD_CHECK_SPELLING, [](HWND dialog) {
    // Ignores "cta" everywhere. The next problem has to be "teh", although another "cta" comes
    // before it.
    SendMessage(dialog, WM_COMMAND, IDC_IGNORE_ALL, 0);
    char word[200] = "";
    GetDlgItemText(dialog, IDC_PROBLEM_WORD, word, sizeof word);
    EXPECT_STREQ(word, "teh");
    SendMessage(dialog, WM_COMMAND, IDCANCEL, 0);
  });
  window.command(ID_CHECK_SPELLING);
  answerBox("save this message to your Drafts", 1);
}

TEST(Spelling, TellsWhenAWordCantBeAdded) {
  WritingShell shell(WritingShell::plainText);
  const CString dictionary = GetMailEngine().GetUserDictionaryPath();
  DeleteFile(dictionary);
  // A folder in the place of the dictionary makes it impossible to write the file.
  CreateDirectory(dictionary, nullptr);
  const MessageWindow window = writeMail();
  typeInto(window, writtenText, "The cta sat.");
  platform::test::answer(IDD_CHECK_SPELLING, [](HWND dialog) {
    // Set up from within the dialog's answer, because the box appears while the next command is
    // handled.
    answerBox("could not be saved in your dictionary");
    SendMessage(dialog, WM_COMMAND, IDC_ADD_TO_DICTIONARY, 0);
  });
  window.command(ID_CHECK_SPELLING);
  answerBox("save this message to your Drafts", 1);
}

// Who answers a letter in another language isn't asked about each of its words.
TEST(Spelling, IsNotCheckedInWhatOthersWrote) {
  WritingShell shell(WritingShell::pages);
  const MessageWindow window = writeMail();
  ASSERT_TRUE(window.waitForText(writtenPage, ""));
  // The quoted part is marked as a citation and holds words that the dictionary doesn't know. Were
  // it checked, the spelling dialog would come instead of the box that is expected.
  CComQIPtr<IDHTMLEdit>(CWnd::FromHandlePermanent(window.find(writtenPage))->GetControlUnknown())
      ->put_DocumentHTML(CComBSTR("<p>Yes.</p><blockquote type=cite>Kommst du?</blockquote>"));
  answerBox("No spelling problems");
  window.command(ID_CHECK_SPELLING);
  answerBox("Plain text has no fonts");
  window.command(ID_FORMAT_PLAIN_TEXT);
  // In plain text the citation is known only by the "> " in front of its line, and the second
  // check must skip it just the same.
  EXPECT_EQ(window.text(writtenText), "Yes.\r\n\r\n> Kommst du?");
  answerBox("No spelling problems");
  window.command(ID_CHECK_SPELLING);
  answerBox("save this message to your Drafts", 1);
}

TEST(Spelling, IsCheckedInPages) {
  WritingShell shell(WritingShell::pages);
  const MessageWindow window = writeMail();
  ASSERT_TRUE(window.waitForText(writtenPage, ""));
  // The first wrong word is in bold type and others are in later paragraphs, so the check has to
  // work across tags and paragraphs.
  CComQIPtr<IDHTMLEdit>(CWnd::FromHandlePermanent(window.find(writtenPage))->GetControlUnknown())
      ->put_DocumentHTML(CComBSTR(
          "<p>The <b>cta</b> and the the cta</p><p>Another cta.</p><p>On the teh mat</p>"));
  platform::test::answer(IDD_CHECK_SPELLING, [&](HWND dialog) {
    SetDlgItemText(dialog, IDC_CHANGE_TO, "cat");
    SendMessage(dialog, WM_COMMAND, IDC_CHANGE, 0);
    SendMessage(dialog, WM_COMMAND, IDC_CHANGE, 0);  // the double word goes
    SetDlgItemText(dialog, IDC_CHANGE_TO, "dog");
    // Changes both words that are left, the one in this paragraph and the one in "Another cta.".
    // The first "cta" is already "cat", because it was changed alone.
    SendMessage(dialog, WM_COMMAND, IDC_CHANGE_ALL, 0);
    SetDlgItemText(dialog, IDC_CHANGE_TO, "the");
    // Turning "teh" into "the" makes "the the", which the check has to notice after its own
    // change. The last command then deletes the repeated word.
    SendMessage(dialog, WM_COMMAND, IDC_CHANGE, 0);
    SendMessage(dialog, WM_COMMAND, IDC_CHANGE, 0);  // that repeats the word before it
  });
  answerBox("spelling check is complete");
  window.command(ID_CHECK_SPELLING);
  EXPECT_THAT(window.pageText(writtenPage), HasSubstr("The cat and the dog"));
  EXPECT_THAT(window.pageText(writtenPage), HasSubstr("Another dog."));
  EXPECT_THAT(window.pageText(writtenPage), HasSubstr("On the mat"));
  answerBox("save this message to your Drafts", 1);
}

}  // namespace
