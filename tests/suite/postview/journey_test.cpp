// A mail comes, is read and answered with pictures and a file; at the other end another program
// finds them.
#include <QClipboard>
#include <QGuiApplication>
#include <QMimeData>
#include <cstdio>

#include "platform/windows/manager/host/screen.h"
#include "tests/servers/mail_servers/pop3_server.h"
#include "tests/servers/mail_servers/smtp_server.h"
#include "tests/suite/postview/mailbox_window.h"
#include "tests/suite/postview/message_window.h"

namespace {

// What Python's own mail parser finds: the text, and each file with its size and place.
constexpr char parser[] = R"(
import email, email.policy, sys
mail = email.message_from_binary_file(open(sys.argv[1], 'rb'), policy=email.policy.default)
print(mail['subject'], '|', mail['to'])
page = mail.get_body(('html',)).get_content()
print('page', 'Yes, on Sunday' in page, 'The Garden Weekly' in page)
for part in mail.walk():
    if part.get_filename():
        shown = 'cid:' + str(part['content-id']).strip('<>') in page
        print(part.get_filename(), len(part.get_content()), part.get_content_disposition(), shown)
)";

// Writes the script and the mail to drive C, then runs the host's Python with the host's names for
// both files. Errors of Python are led into the same output, so they turn up in the failed
// comparison instead of being lost.
std::string parse(const std::string& mail) {
  const std::string folder = platform::hostPath("C:\\");
  RewriteFile("C:\\parser.py", parser);
  RewriteFile("C:\\arrived.eml", CString(mail));
  const std::string command = "python3 '" + platform::hostPath("C:\\parser.py") + "' '" +
                              platform::hostPath("C:\\arrived.eml") + "' 2>&1";
  FILE* const output = popen(command.c_str(), "r");
  std::string text;
  // The letter is an int because EOF has to differ from every byte, also from 0xFF.
  for (int letter; (letter = std::fgetc(output)) != EOF;) text += static_cast<char>(letter);
  pclose(output);
  return text;
}

// Has to be called after MailShell::prepare, which sets up the profile, and before a MailShell is
// made, which starts with it. With these settings sending asks about neither spelling nor new
// addresses.
void sendWithoutQuestions() {
  CMail settings;
  settings.Load(profileName);
  settings.SetDontWarnSpellCheck(TRUE);
  settings.SetSpellCheck(FALSE);
  settings.SetAutoAddToAddressBookOnSend(FALSE);
  settings.Save();
}

// The letter's sheet and one of its elements name a picture each.
CString newsletterWithStyledPictures() {
  CString mail = newsletter();
  // "leaf" is named in the style sheet and "tree" in an attribute, two places in which a reply has
  // to find and keep references to pictures.
  mail.Replace("h1 {", "table { background: url(cid:leaf) } h1 {");
  mail.Replace("<h1>", "<h1 style=\"background-image: url('cid:tree')\">");
  // Each part is put in front of the closing boundary, so leaf comes before tree. "GIF89a-leaf"
  // and "GIF89a-tree" are 11 bytes each, the size that is expected at the other end.
  for (const CString name : {"leaf", "tree"})
    mail.Replace("\r\n--x--", "\r\n--x\r\nContent-Type: image/gif; name=" + name +
                                  ".gif\r\nContent-ID: <" + name + ">\r\n\r\nGIF89a-" + name +
                                  "\r\n--x--");
  return mail;
}

TEST(Journey, AnAnswerArrivesWithItsPictureAndItsFile) {
  if (!SmtpServer::canRun()) GTEST_SKIP() << "the server needs root";
  // The servers come first because the profile needs their ports.
  Pop3Server post;
  const SmtpServer sending;
  post.deliver("ann", std::string(newsletterWithStyledPictures().view()));
  MailShell::prepare(post.port(), sending.port());
  sendWithoutQuestions();
  MailShell shell;
  GetMailCommunicator().ReceiveNow(FALSE, TRUE);
  ASSERT_TRUE(MailShell::idleUntil([] { return !GetMailCommunicator().IsCommunicating(); }));

  MailboxWindow mailbox;
  ASSERT_TRUE(MailShell::idleUntil([&] { return mailbox.count() > 0; }));
  // The row is looked up by its subject, as the welcome is in the Inbox too and the order isn't
  // fixed.
  for (int row = 0; row < mailbox.count(); ++row)
    if (mailbox.text(row, 1) == "Ten roses for a small garden")
      static_cast<CListCtrl*>(CWnd::FromHandle(mailbox.list))
          ->SetItemState(row, LVIS_SELECTED, LVIS_SELECTED);
  mailbox.command(ID_MAIL_REPLY);
  const MessageWindow answer(IDR_WRITE_MAIL);
  ASSERT_TRUE(answer.waitForText(writtenPage, "The Garden Weekly"));
  SetFocus(answer.find(writtenPage));
  // Keys that come before the page takes them are lost, so the sentence is typed again at each try
  // until it shows. It may therefore stand there more than once; the parser asks merely whether it
  // is there.
  ASSERT_TRUE(MailShell::idleUntil([&] {
    platform::test::type("Yes, on Sunday. ");
    return answer.pageText(writtenPage).find("Yes, on Sunday") != std::string::npos;
  }));
  // The sizes identify the files in the result: "GIF89a-sea" has 10 bytes, and the text with its
  // line end has 13.
  RewriteFile("C:\\sea.gif", CString(std::string("GIF89a-sea")));
  RewriteFile("C:\\plan.txt", "Ten o'clock\r\n");
  platform::test::answer("Insert Picture", [](HWND dialog) {
    SetDlgItemText(dialog, 0x480, "C:\\sea.gif");
    SendMessage(dialog, WM_COMMAND, IDOK, 0);
  });
  answer.command(ID_INSERT_PICTURE);
  platform::dropFiles(answer.find(attachmentList), {5, 5}, {"C:\\plan.txt"});
  MailShell::idle();
  // Deleted before the letter is sent, so the letter must have taken in their contents and not
  // just their paths.
  DeleteFile("C:\\sea.gif");
  DeleteFile("C:\\plan.txt");
  savePicture(shell.frame(), "journey");
  answer.command(ID_MESSAGE_SEND);
  EXPECT_FALSE(answer.isOpen());

  const std::vector<std::string> arrived = sending.mails(1);
  ASSERT_EQ(arrived.size(), 1u);
  // For each file: name, size, disposition and whether the page refers to its Content-ID. The
  // pictures must be inline and named in the page; the dropped text file is a plain attachment
  // that the page doesn't mention.
  EXPECT_EQ(parse(arrived[0]),
            "RE: Ten roses for a small garden | Bob Miller <bob@example.org>\n"
            "page True True\n"
            "2-leaf.gif 11 inline True\n"
            "sea.gif 10 inline True\n"
            "3-tree.gif 11 inline True\n"
            "1-picture.gif 43 inline True\n"
            "plan.txt 13 attachment False\n");
}

// Qt's clipboard has to be used on the thread of the GUI, so the reading is handed to the screen,
// and the result comes back through the captured string. An empty clipboard gives an empty string.
std::string copied() {
  std::string html;
  platform::callScreen([&] {
    const QMimeData* const data = QGuiApplication::clipboard()->mimeData();
    if (data) html = data->html().toStdString();
  });
  return html;
}
// The child window is brought to the front before one of its controls gets the focus, as keys go
// to the control that has it. Going idle lets the activation finish before the next key.
void goTo(const MessageWindow& window, int page) {
  window.frame->MDIActivate();
  SetFocus(window.find(page));
  MailShell::idle();
}
// All that a page shows. Some of it is named, to know when the clipboard has it.
void take(const MessageWindow& from, int page, UINT command, const char* part) {
  goTo(from, page);
  platform::test::pressKey('A', platform::test::control);
  platform::test::pressKey(command, platform::test::control);
  EXPECT_TRUE(MailShell::idleUntil([&] { return copied().find(part) != std::string::npos; }))
      << copied();
}
void pasteInto(const MessageWindow& letter, const char* text) {
  goTo(letter, writtenPage);
  // Moves the caret behind all that is there, so that the paste adds to the letter and its
  // pictures keep their order.
  platform::test::pressKey(VK_END, platform::test::control);
  platform::test::pressKey('V', platform::test::control);
  letter.waitForText(writtenPage, text);
}
void addPicture(const MessageWindow& letter, const char* name, int size) {
  // Spaces after the picture's data bring it to the wanted size, which lets it be recognised later
  // even under another name. The size must not be less than that of the picture itself.
  QByteArray picture = QByteArray::fromBase64(redPicture);
  picture.append(size - picture.size(), ' ');
  const CString path = CString("C:\\") + name;
  RewriteFile(path, CString(picture.toStdString()));
  platform::dropFiles(GetParent(letter.find(writtenPage)), {5, 5}, {std::string(path.view())});
  MailShell::idle();
  DeleteFile(path);
}

TEST(Journey, PicturesArriveThatWereMovedFromOneTextToAnother) {
  if (!SmtpServer::canRun()) GTEST_SKIP() << "the server needs root";
  const SmtpServer sending;
  // No mail is fetched in this test, so no Pop3Server stands behind the first port.
  MailShell::prepare(9, sending.port());
  sendWithoutQuestions();
  MailShell shell;
  const MessageWindow letter = writeMail();
  ASSERT_TRUE(letter.waitForText(writtenPage, ""));
  addPicture(letter, "sea.gif", 50);
  {
    // The received mail is closed right after its content was pasted. Its picture must by then
    // belong to the letter, not to the window it came from.
    const MessageWindow received = openMail(newsletter());
    ASSERT_TRUE(received.waitForText(readBody, "The Garden Weekly"));
    take(received, readBody, 'C', "The end");
    pasteInto(letter, "The Garden Weekly");
    received.frame->SendMessage(WM_CLOSE);
  }
  {
    const MessageWindow other = writeMail();
    ASSERT_TRUE(other.waitForText(writtenPage, ""));
    addPicture(other, "mill.gif", 60);
    SetFocus(other.find(writtenPage));
    MailShell::idle();
    platform::test::type("The old mill");
    ASSERT_TRUE(other.waitForText(writtenPage, "The old mill"));
    take(other, writtenPage, 'C', "The old mill");
    pasteInto(letter, "The old mill");
    // Answered with 1, the other letter leaves no draft behind; the count of one draft below
    // relies on this.
    answerBox("save this message to your Drafts", 1);
    other.frame->SendMessage(WM_CLOSE);
  }
  // The letter's whole content is cut and put back. The wait makes sure that the page has really
  // been emptied, as otherwise the text looked for after the paste would be the old one.
  take(letter, writtenPage, 'X', "sea.gif");
  ASSERT_TRUE(MailShell::idleUntil(
      [&] { return letter.pageText(writtenPage).find("mill") == std::string::npos; }));
  pasteInto(letter, "The old mill");

  letter.command(ID_FILE_SAVE);
  CMessageIDs saved;
  const DWORD drafts = GetMailFolderTree().GetDraftsFolderID();
  GetMailFolderTree().GetMessageIDs(drafts, saved);
  ASSERT_EQ(saved.GetCount(), 1);
  // The first False is for the sentence that isn't typed in this test. Sizes tell the pictures
  // apart: 50 is the sea, 43 the newsletter's, and 60 the mill, which arrives under a new name
  // because of its way over the clipboard.
  const char pictures[] =
      "page False True\n"
      "sea.gif 50 inline True\n"
      "picture.gif 43 inline True\n"
      "1-picture.gif 60 inline True\n";
  goTo(letter, toField);
  platform::test::type("bob@example.org");
  MailShell::idle();
  // The letter was never given a subject, so sending asks about it; this answer lets it go on.
  answerBox("no Subject", 0);
  letter.command(ID_MESSAGE_SEND);
  EXPECT_FALSE(letter.isOpen());
  const std::vector<std::string> arrived = sending.mails(1);
  ASSERT_EQ(arrived.size(), 1u);
  EXPECT_THAT(parse(arrived[0]), testing::HasSubstr(pictures));
}

}  // namespace
