// Mail is hostile: what a message can do in its window, and what the person can do with it.
#include "platform/shell/shell.h"
#include "tests/suite/postview/message_window.h"

using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

namespace {

// What was opened outside of the program.
std::vector<std::string>& openedOutside() {
  // Replaces the host's opener by one that only notes what it gets and reports success, so nothing
  // really opens. The list is static, so the opener can use it without a capture and after this
  // function has returned.
  static std::vector<std::string> opened;
  platform::setHostOpener([](const std::string& what) {
    opened.push_back(what);
    return true;
  });
  return opened;
}

TEST(ReadWindow, LinksLeaveItByAClickOnlyAndOnlyForSafePlaces) {
  MailShell::prepare();
  MailShell shell;
  std::vector<std::string>& outside = openedOutside();
  RewriteFile("C:\\secret.txt", "secret");
  CString mail = newsletter();
  // Adds two more ways to leave the message without a click, a refresh and a frame, in front of
  // the script that the newsletter has already.
  mail.Replace("<script>",
               "<meta http-equiv=refresh content='0;url=http://garden.example/seen'>"
               "<iframe src='http://127.0.0.1:1/frame' height=20></iframe><script>");
  const MessageWindow window = openMail(mail);
  ASSERT_TRUE(window.waitForText(readBody, "The Garden Weekly"));
  EXPECT_THAT(window.pageText(readBody), HasSubstr("Café Rosé – most of them"));
  // The script and the onload handler of the newsletter would both set the title to "ran".
  EXPECT_EQ(window.frame->GetActiveDocument()->GetTitle(),
            "Ten roses for a small garden - Mail Message");

  // The link to the file is clicked first. Were it opened, it would stand in the list before the
  // web address, and the exact comparison below would fail.
  window.click(readBody, "Open a file");
  window.click(readBody, "Read on");
  ASSERT_TRUE(MailShell::idleUntil([&] { return !outside.empty(); }));
  EXPECT_THAT(outside, ElementsAre("http://garden.example/roses"));
  // A mail address opens a window of the program itself; the list of things opened outside must
  // not grow, which the last line checks.
  window.click(readBody, "Write to us");
  ASSERT_TRUE(MailShell::idleUntil([] { return MailShell::windowOf(IDR_WRITE_MAIL) != nullptr; }));
  const MessageWindow letter(IDR_WRITE_MAIL);
  EXPECT_EQ(letter.text(toField), "editor@garden.example");
  // The link also proposes the subject "Roses", which is not taken over.
  EXPECT_EQ(letter.text(subjectField), "");
  // The message is still in its window, so neither the links nor the refresh have put another page
  // in its place.
  EXPECT_THAT(window.pageText(readBody), HasSubstr("The Garden Weekly"));
  EXPECT_THAT(outside, testing::SizeIs(1));
}

// What a tip says on the screen now.
std::string shownTip() {
  std::string text;
  for (HWND tips; text.empty() && (tips = FindWindowEx(nullptr, tips, TOOLTIPS_CLASS, nullptr));) {
    if (!IsWindowVisible(tips)) continue;
    char buffer[80]{};
    TOOLINFO tool{};
    // The control tells versions of this structure apart by its size, so it is set before the
    // first message.
    tool.cbSize = sizeof tool;
    // A tip that belongs to no tool at the moment has nothing to say, so the search goes on.
    if (!SendMessage(tips, TTM_GETCURRENTTOOL, 0, reinterpret_cast<LPARAM>(&tool))) continue;
    // Set only after the call above, which fills in the structure. The buffer holds 79 characters
    // and the end.
    tool.lpszText = buffer;
    SendMessage(tips, TTM_GETTEXT, 0, reinterpret_cast<LPARAM>(&tool));
    text = buffer;
  }
  return text;
}

// Anybody can call himself a bank.
TEST(ReadWindow, ATipSaysFromWhichAddressTheMessageCame) {
  MailShell::prepare();
  MailShell shell;
  const MessageWindow window = openMail(mailWithAttachments(1));
  for (const int field : {7013, static_cast<int>(toField)}) {
    POINT place{8, 6};
    ClientToScreen(window.find(field), &place);
    platform::test::moveMouse(place);
    const std::string person = field == toField ? "Ann Lee <ann@" : "Bob Miller <bob@";
    EXPECT_TRUE(MailShell::idleUntil([&] { return shownTip() == person + "example.org>"; }))
        << shownTip();
  }
}

TEST(ReadWindow, TheKeyboardLeadsToAllItsParts) {
  MailShell::prepare();
  MailShell shell;
  const MessageWindow window = openMail(mailWithAttachments(2));
  ASSERT_TRUE(window.waitForText(readBody, "here they are"));
  // The round begins in the body of the message and has to end there too.
  SetFocus(window.find(readBody));
  constexpr int dateField = 7017, fromField = 7013;
  // Shift and Tab go backwards, so this is the reverse of the tab order. Each step starts from
  // where the last one ended, so the first wrong one ends the test.
  for (const int part : {subjectField, dateField, toField, fromField, attachmentList, readBody}) {
    platform::test::pressKey(VK_TAB, platform::test::shift);
    ASSERT_TRUE(MailShell::idleUntil([&] { return GetFocus() == window.find(part); })) << part;
  }
}

TEST(ReadWindow, OtherLettersStayInTheAnswer) {
  MailShell::prepare();
  MailShell shell;
  // The message is plain text, so "<b>" has to appear as it was typed. The address holds "&reg",
  // which HTML would turn into a sign of its own if the text were put into a page without
  // escaping.
  const MessageWindow window = openMail(
      mailOf("Subject: =?UTF-8?B?0J/RgNC40LLQtdGC?=\r\nContent-Type: text/plain; charset=utf-8\r\n",
             "Как <b>http://shop.example/?a=1&region=2 now\r\n"));
  EXPECT_TRUE(window.waitForText(readBody, "Как <b>http://shop.example/?a=1&region=2"));
  window.waitForPicture(readBody);
  savePicture(window.frame->m_hWnd, "read-other-letters");
  EXPECT_EQ(window.frame->GetActiveDocument()->GetTitle(), "Привет - Mail Message");
  window.command(ID_MESSAGE_REPLY);
  const MessageWindow answer(IDR_WRITE_MAIL);
  EXPECT_EQ(answer.text(subjectField), "RE: Привет");
  // The answer quotes the letters and the angle brackets unchanged.
  EXPECT_THAT(answer.text(writtenText), HasSubstr("> Как <b>http"));
}

TEST(ReadWindow, AttachmentsOpenInViewersAndNeverRun) {
  MailShell::prepare();
  MailShell shell;
  std::vector<std::string>& outside = openedOutside();
  const MessageWindow window = openMail(mailWithAttachments(4));
  CListCtrl& list =
      *static_cast<CListCtrl*>(CWnd::FromHandlePermanent(window.find(attachmentList)));
  ASSERT_EQ(list.GetItemCount(), 4);
  // The file is much smaller than a kilobyte, so its size is rounded up.
  EXPECT_EQ(list.GetItemText(0, 0), "sea.gif (1 KB)");
  const auto open = [&](int row) {
    // Row -1 stands for all rows: the old selection goes first, so that just one file is opened.
    list.SetItemState(-1, 0, LVIS_SELECTED);
    list.SetItemState(row, LVIS_SELECTED, LVIS_SELECTED);
    list.SendMessage(WM_COMMAND, ID_ATTACHMENT_OPEN);
  };
  open(0);
  ASSERT_THAT(outside, testing::SizeIs(1));
  EXPECT_THAT(outside[0], testing::EndsWith("sea.gif"));

  // The warning is refused the first time and accepted the second. Even then the script does not
  // reach the host: a message says that no application is associated, and the list keeps its
  // single entry.
  platform::test::answer(IDD_ATTACHMENT_WARNING, IDCANCEL);
  open(3);  // run.vbs
  platform::test::answer(IDD_ATTACHMENT_WARNING, IDOK);
  answerBox("no application associated", 1);
  open(3);
  EXPECT_THAT(outside, testing::SizeIs(1));

  platform::test::answer("Save Message As", [](HWND dialog) {
    SetDlgItemText(dialog, edt1, "C:\\whole.txt");
    SendMessage(dialog, WM_COMMAND, IDOK, 0);
  });
  window.command(ID_FILE_SAVE_AS);
  EXPECT_THAT(readFileContent("C:\\whole.txt").GetString(), testing::HasSubstr("here they are"));
  // The folder does not exist, so OK brings up a message and leaves the dialog open. The first
  // SendMessage returns when that message has been answered; then Cancel ends the dialog.
  platform::test::answer("Save Message As", [](HWND dialog) {
    SetDlgItemText(dialog, edt1, "C:\\missing\\whole.txt");
    SendMessage(dialog, WM_COMMAND, IDOK, 0);
    SendMessage(dialog, WM_COMMAND, IDCANCEL, 0);
  });
  // The message has the same title as the dialog, so the order counts: the first answer is for the
  // dialog, this one for the message.
  platform::test::answer("Save Message As", IDOK);  // it says that there is no such folder
  window.command(ID_FILE_SAVE_AS);

  CreateDirectory("C:\\Saved", nullptr);
  // A file of the person's own is in the way of the second attachment.
  RewriteFile("C:\\Saved\\report 2001.pdf", "mine");
  CProfileReg().WriteProfileString("Mail", "Attachments Directory", "C:\\Saved\\");
  platform::test::answer(IDD_SAVE_ATTACHMENTS, IDOK);
  // The answer stops the saving as a whole: sea.gif, which comes before, is there, the person's
  // file is unchanged, and the document after it is not written.
  answerBox("report 2001.pdf\" already exist", 2);
  window.command(ID_SAVE_ATTACHMENTS);
  EXPECT_TRUE(FileExists("C:\\Saved\\sea.gif"));
  EXPECT_EQ(readFileContent("C:\\Saved\\report 2001.pdf"), "mine");
  EXPECT_FALSE(FileExists("C:\\Saved\\holiday plans.doc"));
}

// Telephones and mail programs give all their pictures one name.
TEST(ReadWindow, SavesAllFilesOfOneName) {
  MailShell::prepare();
  MailShell shell;
  CString parts;
  // The contents differ, so that each file can be recognized whatever name it gets.
  for (const char* const content : {"sea", "sun", "sand"})
    parts += "--x\r\nContent-Type: image/png; name=image.png\r\n\r\n" + CString(content) + "\r\n";
  const MessageWindow window = openMail(mailOf(
      "Subject: The beach\r\nContent-Type: multipart/mixed; boundary=x\r\n", parts + "--x--\r\n"));
  // The first file keeps its name, and the following ones are numbered from 2 in the order of the
  // message.
  const auto expectAll = [](const CString& folder) {
    EXPECT_EQ(readFileContent(folder + "\\image.png"), "sea");
    EXPECT_EQ(readFileContent(folder + "\\image (2).png"), "sun");
    EXPECT_EQ(readFileContent(folder + "\\image (3).png"), "sand");
  };
  CreateDirectory("C:\\All", nullptr);
  // This folder is given without a backslash at the end, the one in the test above with it; both
  // have to work.
  CProfileReg().WriteProfileString("Mail", "Attachments Directory", "C:\\All");
  platform::test::answer(IDD_SAVE_ATTACHMENTS, IDOK);
  window.command(ID_SAVE_ATTACHMENTS);
  expectAll("C:\\All");

  CreateDirectory("C:\\Each", nullptr);
  // One answer for each dialog, prepared in the order in which the files are saved. Each keeps its
  // own copy of the expected name.
  for (const char* const proposed : {"image.png", "image (2).png", "image (3).png"}) {
    platform::test::answer("Save Attachment As", [=](HWND dialog) {
      char name[100] = "";
      GetDlgItemText(dialog, edt1, name, sizeof name);
      EXPECT_STREQ(name, proposed);
      // The whole path is entered, so the file lands here whichever folder the dialog shows.
      SetDlgItemText(dialog, edt1, "C:\\Each\\" + CString(name));
      SendMessage(dialog, WM_COMMAND, IDOK, 0);
    });
  }
  const HWND files = window.find(attachmentList);
  // Row -1 selects all three files, so one command leads to three dialogs.
  static_cast<CListCtrl*>(CWnd::FromHandlePermanent(files))
      ->SetItemState(-1, LVIS_SELECTED, LVIS_SELECTED);
  SendMessage(files, WM_COMMAND, ID_ATTACHMENT_SAVE_AS, 0);
  expectAll("C:\\Each");
}

TEST(ReadWindow, ForwardsTheMessageWithItsFiles) {
  MailShell::prepare();
  MailShell shell;
  const MessageWindow window = openMail(mailWithAttachments(2));
  window.command(ID_MESSAGE_FORWARD);
  const MessageWindow letter(IDR_WRITE_MAIL);
  // A forwarded message has no receiver yet, unlike an answer.
  EXPECT_EQ(letter.text(toField), "");
  EXPECT_EQ(letter.text(subjectField), "FW: The pictures");
  EXPECT_THAT(letter.text(writtenText), HasSubstr("here they are"));
  EXPECT_EQ(SendMessage(letter.find(attachmentList), LVM_GETITEMCOUNT, 0, 0), 2);
  savePicture(shell.frame(), "forward");
}

// An answer opens beside the message, with its text to write into.
TEST(ReadWindow, AnswersInTheFormOfTheMessage) {
  MailShell::prepare();
  MailShell shell;
  const MessageWindow page = openMail(newsletter());
  page.command(ID_MESSAGE_REPLY);
  // The newsletter is HTML, so its answer is written in a page; the plain message below gets a
  // text field with "> " before the quoted lines.
  const MessageWindow htmlAnswer(IDR_WRITE_MAIL);
  EXPECT_EQ(htmlAnswer.text(toField), "Bob Miller <bob@example.org>");
  EXPECT_EQ(htmlAnswer.text(subjectField), "RE: Ten roses for a small garden");
  ASSERT_TRUE(htmlAnswer.waitForText(writtenPage, "The Garden Weekly"));
  htmlAnswer.waitForPicture(writtenPage);
  savePicture(shell.frame(), "answer-html");
  // Only the message is closed. Its answer stays open, so the check of the quoted text also shows
  // that the second answer was found and not the first.
  page.frame->SendMessage(WM_CLOSE);

  const MessageWindow plain = openMail(mailOf("Subject: Sunday\r\n", "Will you come?\r\n"));
  plain.command(ID_MESSAGE_REPLY);
  const MessageWindow answer(IDR_WRITE_MAIL);
  EXPECT_THAT(answer.text(writtenText), HasSubstr("> Will you come?"));
  savePicture(shell.frame(), "answer-text");
  EXPECT_THAT(platform::test::unanswered(), IsEmpty());
}

}  // namespace
