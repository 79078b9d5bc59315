// Letters in ten scripts on their way from one person to another and back.
#include "tests/support/languages.h"

#include <cstdio>

#include "tests/servers/mail_servers/pop3_server.h"
#include "tests/servers/mail_servers/smtp_server.h"
#include "tests/suite/postview/mailbox_window.h"
#include "tests/suite/postview/message_window.h"

using testing::HasSubstr;
using testing::UnorderedElementsAreArray;

namespace {

// What another mail program finds: subject, text, the names of its people and files.
constexpr char reader[] = R"(
import email, email.policy, sys
for place in sys.argv[1:]:
    mail = email.message_from_binary_file(open(place, 'rb'), policy=email.policy.default)
    text = mail.get_body(('plain',)).get_content().split('\n')[0].strip()
    names = [part.get_filename() for part in mail.iter_attachments()]
    sys.stdout.buffer.write('|'.join([mail['subject'], mail['to'].addresses[0].display_name, text,
                                      *names]).encode() + b'\n')
)";

// All at once: on a busy machine the interpreter takes seconds to start.
std::vector<std::string> readElsewhere(const std::vector<std::string>& mails) {
  // One run of Python reads all the mails and prints a line for each, in the order of the
  // arguments.
  RewriteFile("C:\\reader.py", reader);
  std::string command = "python3 '" + platform::hostPath("C:\\reader.py") + "'";
  for (std::size_t i = 0; i < mails.size(); ++i) {
    const std::string file = "C:\\arrived" + std::to_string(i) + ".eml";
    RewriteFile(file.c_str(), CString(mails[i]));
    command += " '" + platform::hostPath(file) + "'";
  }
  FILE* const output = popen((command + " 2>&1").c_str(), "r");
  // There is always a last string to add to. Each line end opens a new one, so "a\nb\n" gives "a",
  // "b" and an empty string, which is taken off at the end. No output at all gives an empty list.
  std::vector<std::string> found{""};
  for (int letter; (letter = std::fgetc(output)) != EOF;)
    letter == '\n' ? void(found.emplace_back()) : found.back().push_back(static_cast<char>(letter));
  pclose(output);
  found.pop_back();
  return found;
}

class Languages : public testing::Test {
 protected:
  // The order matters: a skip here keeps the test body from running, the server is made only where
  // it can run, the profile needs its port, and the settings must be saved before the shell
  // starts. With this format letters are written in writtenText, not in the page of HTML.
  void SetUp() override {
    if (!SmtpServer::canRun()) GTEST_SKIP() << "the server needs root";
    sending.emplace();
    MailShell::prepare(post.port(), sending->port());
    CMail settings;
    settings.Load(profileName);
    settings.SetDontWarnSpellCheck(TRUE);
    settings.SetSpellCheck(FALSE);
    settings.SetAutoAddToAddressBookOnSend(FALSE);
    settings.SetWriteMessgeFormat(1);
    settings.Save();
    shell.emplace();
  }

  // Idle before typing, so that the focus has arrived, and after it, so that the field has taken
  // the keys before anybody reads it.
  static void typeInto(const MessageWindow& window, int field, const std::string& text) {
    SetFocus(window.find(field));
    MailShell::idle();
    platform::test::type(text);
    MailShell::idle();
  }
  // To a person of the address book, with a file of the same name.
  static void write(const std::string& text) {
    unsigned int id = 0;
    // Only the name is typed into the letter, so the address has to come from the address book.
    // The name is "Ann " and the text, which the other end must find as display name.
    ASSERT_TRUE(GetAddressBook().AddPerson(("Ann " + text).c_str(), "ann@example.org", id));
    const std::string file = "C:\\" + text + ".txt";
    RewriteFile(file.c_str(), text.c_str());
    const MessageWindow letter = writeMail();
    typeInto(letter, toField, "Ann " + text);
    typeInto(letter, subjectField, text);
    typeInto(letter, writtenText, text);
    EXPECT_EQ(letter.text(subjectField), text);
    // The same text thus travels in four places: the name of a person, the subject, the body and
    // the name of a file.
    platform::dropFiles(letter.find(attachmentList), {5, 5}, {file});
    MailShell::idle();
    letter.command(ID_MESSAGE_SEND);
    EXPECT_FALSE(letter.isOpen()) << text;
  }
  // Puts a copy of each letter with the word into a folder that is named after the text.
  static void fileCopies() {
    // Must run before the mail is received, since the rules act on what arrives. They copy and
    // don't move, so the Inbox keeps all the letters for the later checks.
    CFilterRules rules;
    for (const Greeting& each : greetings) {
      TFolderInfo* folder = nullptr;
      CMailFolderTree& folders = GetMailFolderTree();
      ASSERT_TRUE(folders.CreateNewFolder(folders.GetRootFolderID(), each.text, folder));
      auto* const rule = new CFilterRule;
      rule->SetRuleName(each.text);
      // The condition looks for the greeting's word in the subject, not for the whole text; the
      // word must therefore fit no other greeting, or a folder would get more than one copy.
      rule->AddCondition({filterUserTest, filterSubject, filterContains, each.word});
      rule->SetAction({filterCopy, folder->m_dwFolderID, CString()});
      rules.GetRules().AddTail(rule);
    }
    ASSERT_TRUE(GetMailEngine().SaveFilterRules(&rules));
  }
  static std::vector<std::string> texts() {
    std::vector<std::string> all;
    for (const Greeting& each : greetings) all.emplace_back(each.text);
    return all;
  }
  // The title's place is relative to the header control, so it is turned into a place on the
  // screen, where the click is made.
  static void sortBySubject(const MailboxWindow& mailbox) {
    auto& list = *dynamic_cast<CListCtrl*>(CWnd::FromHandlePermanent(mailbox.list));
    CRect title;
    list.GetHeaderCtrl()->GetItemRect(1, title);
    CPoint place = title.CenterPoint();
    ::ClientToScreen(list.GetHeaderCtrl()->m_hWnd, &place);
    platform::test::click(place);
    MailShell::idle();
  }
  // The answer is registered before the command opens the dialog. It keeps the bare pointer, so
  // the text has to live until the dialog has been answered.
  static void findText(MailboxWindow& mailbox, const char* text) {
    platform::test::answer(IDD_FIND_MESSAGE, [text](HWND dialog) {
      SetDlgItemText(dialog, IDC_TEXT_TO_FIND, text);
      SendMessage(dialog, WM_COMMAND, IDOK, 0);
    });
    mailbox.command(ID_EDIT_FIND);
  }
  // Gives the number of rows if the subject isn't there, which is no valid row.
  static int rowOf(const MailboxWindow& mailbox, const std::string& subject) {
    const std::vector<std::string> all = mailbox.subjects();
    return static_cast<int>(std::ranges::find(all, subject) - all.begin());
  }

  // The shell is declared last and so is destroyed first, while both servers it talks to still
  // exist. The optionals stay empty when SetUp skips.
  Pop3Server post;
  std::optional<SmtpServer> sending;
  std::optional<MailShell> shell;
};

}  // namespace

TEST_F(Languages, StayAsTheyWereWrittenOnAllWaysOfMail) {
  for (const Greeting& each : greetings) write(each.text);
  // The letters go to the server of incoming mail just as they were sent, so what is read
  // afterwards has been through the client's writing and its reading.
  const std::vector<std::string> sent = sending->mails(std::size(greetings));
  for (const std::string& mail : sent) post.deliver("ann", mail);
  std::vector<std::string> expected;
  for (const std::string& text : texts())
    expected.push_back(text + "|Ann " + text + "|" + text + "|" + text + ".txt");
  EXPECT_THAT(readElsewhere(sent), UnorderedElementsAreArray(expected));

  fileCopies();
  GetMailCommunicator().ReceiveNow(FALSE, TRUE);
  ASSERT_TRUE(MailShell::idleUntil([] { return !GetMailCommunicator().IsCommunicating(); }));
  MailboxWindow mailbox;
  // More than the greetings, because the welcome is in the Inbox as well; it is taken out of the
  // subjects before they are compared.
  ASSERT_TRUE(MailShell::idleUntil([&] { return mailbox.count() > int{std::size(greetings)}; }));
  sortBySubject(mailbox);
  std::vector<std::string> sorted = mailbox.subjects();
  std::erase_if(sorted, [](const std::string& text) { return text.starts_with("Welcome"); });
  // The greetings are expected in the order in which the list sorts them, so a new one has to be
  // put at its sorted place in the table.
  EXPECT_EQ(sorted, texts());
  savePicture(shell->frame(), "languages-mailbox");

  for (const Greeting& each : greetings) {
    // The one unread copy shows that the rule for this word matched its own letter and no other.
    EXPECT_TRUE(mailbox.showsFolder(std::string(each.text) + " (1)")) << each.language;
    const int row = rowOf(mailbox, each.text);
    // The search goes on from the selected row, so the row before the wanted one is selected: row
    // 2 to find row 3. For row 0 it is the last row, and the search has to pass the end, which
    // brings up a question.
    if (row == 0) answerBox("continue searching from the beginning");
    mailbox.select({row == 0 ? mailbox.count() - 1 : row - 1});
    findText(mailbox, each.word);
    EXPECT_TRUE(MailShell::idleUntil([&] {
      return mailbox.selected() == std::vector<std::string>{each.text};
    })) << each.language;
  }

  for (const Greeting& each : greetings) {
    const std::string text = each.text;
    mailbox.select({rowOf(mailbox, text)});
    mailbox.command(ID_MAIL_REPLY);
    const MessageWindow answer(IDR_WRITE_MAIL);
    EXPECT_EQ(answer.text(subjectField), "RE: " + text);
    // The text must stand on a line of its own behind the quotation mark, with nothing lost or
    // added around it.
    EXPECT_THAT(answer.text(writtenText), HasSubstr("\r\n> " + text + "\r\n"));
    if (text.starts_with("Zażółć")) savePicture(shell->frame(), "languages-answer");
    answer.frame->SendMessage(WM_CLOSE);

    mailbox.command(ID_MAIL_FORWARD);
    const MessageWindow forwarded(IDR_WRITE_MAIL);
    typeInto(forwarded, toField, "bob@example.org");
    forwarded.command(ID_MESSAGE_SEND);
    EXPECT_FALSE(forwarded.isOpen()) << text;
  }
  // The two empty fields are the display name, as a bare address was typed, and the first line of
  // the text. The file must have been passed on under its old name.
  for (const std::string& text : texts()) expected.push_back("FW: " + text + "|||" + text + ".txt");
  // The server is asked for everything since the start, so the list holds the first letters as
  // well as the forwarded ones.
  EXPECT_THAT(readElsewhere(sending->mails(expected.size())), UnorderedElementsAreArray(expected));
}

TEST_F(Languages, AreSavedWithTheirMail) {
  const Greeting& each = greetings[3];
  // The subject is encoded in the header while the body is raw UTF-8, so both ways of writing the
  // language are read.
  const DWORD message =
      MailShell::add(MailShell::inbox(), mailOf("Subject: =?UTF-8?B?zprOsc67zrfOvM6tz4HOsQ==?=\r\n"
                                                "Content-Type: text/plain; charset=utf-8\r\n",
                                                each.text));
  CString file;
  ASSERT_TRUE(GetMessageMgr().OpenMessage(MailShell::inbox(), message, file));
  // The names of the files are Greek too. The three endings stand for different forms of the saved
  // mail, and each must contain the text in a form that can be found again.
  for (const char* const name : {"C:\\Ελλάδα.txt", "C:\\Ελλάδα.htm", "C:\\Ελλάδα.eml"}) {
    CString path = name;
    EXPECT_TRUE(GetMessageMgr().SaveMessageToFile(MailShell::inbox(), message, path));
    EXPECT_THAT(std::string(contentOf(name)), HasSubstr(each.text)) << name;
  }
  // Ends what OpenMessage began; the message has to be open while it is saved.
  GetMessageMgr().CloseMessage(MailShell::inbox(), message);
}
