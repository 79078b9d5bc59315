// Mails as other programs really write them, from the server to the screen.
#include "tests/servers/mail_servers/pop3_server.h"
#include "tests/suite/postview/mailbox_window.h"
#include "tests/suite/postview/message_window.h"

using testing::HasSubstr;

namespace {

constexpr int fromField = 7013;

// One case: the mail the server hands out, and what the reading window must then show. The test
// finds a mail's row by its subject, so each subject must be unique.
struct Letter {
  const char* subject;  // that the person sees
  // Begins with header lines, because the test puts the Subject line directly in front of it.
  std::string mail;     // without it, if it has no special one
  // A sender with the empty address <> is expected as the bare name. A name that itself looks like
  // an address still has the real one after it.
  std::string from;     // as the window shows it
  // Recipients are joined with "; " and lose their quotes, so "Lee, Carl" in the header becomes
  // Lee, Carl here.
  std::string to;
  // A fragment is enough: the newsletter expects "for you", though its page also holds "Ten
  // roses".
  std::string text;        // in the body
  // Left out, it means that the attachment list must be empty. Even four bytes of data count as 1
  // KB.
  std::string files = "";  // "a.txt (1 KB);"
};

// Each part brings its own headers and the blank line after them. A part that starts with "\r\n"
// has no headers and so counts as plain text. No part may hold a line that starts with --x, as
// that would end it early.
std::string inParts(const std::string& kind, std::initializer_list<std::string> parts) {
  std::string mail =
      "MIME-Version: 1.0\r\nContent-Type: multipart/" + kind + "; boundary=x\r\n\r\n";
  for (const std::string& part : parts) mail += "--x\r\n" + part + "\r\n";
  return mail + "--x--\r\n";
}

// Stops after the last header without a blank line, so that a letter can add its Content-Type or
// the result of inParts.
constexpr char bob[] = "From: Bob Miller <bob@example.org>\r\nTo: ann@example.org\r\n";
constexpr char seenBob[] = "Bob Miller <bob@example.org>";
constexpr char seenAnn[] = "ann@example.org";

// Some expectations are easy to miss. The tool.bin part belongs to a frame in the page and must
// not be listed as a file. The nameless first part of the encrypted mail must be listed, as
// ATT00000.TXT. The base64 text has seven characters, not a multiple of four, so it lacks its
// final padding and must still give a file.
std::vector<Letter> letters() {
  // Left open after "charset=", so each letter adds its own character set and the blank line that
  // ends the headers.
  const std::string html = "Content-Type: text/html; charset=";
  // In "Gr\xFC\xDF" the literal is closed before the next e, because a hex escape takes every hex
  // digit that follows and would read \xDFe as one number.
  return {
      {"A newsletter that says it is XHTML",
       bob + html +
           "utf-8\r\n\r\n<?xml version=\"1.0\" encoding=\"iso-8859-1\"?>\r\n"
           "<!DOCTYPE html PUBLIC \"-//W3C//DTD XHTML 1.0 Transitional//EN\" "
           "\"http://www.w3.org/TR/xhtml1/DTD/xhtml1-transitional.dtd\">\r\n"
           "<html xmlns=\"http://www.w3.org/1999/xhtml\"><body><p>Ten&nbsp;roses<br>for you"
           "</body></html>\r\n",
       seenBob, seenAnn, "for you"},
      {"A page that says its letters have two bytes",
       bob + html +
           "us-ascii\r\n\r\n<html><head><meta http-equiv=Content-Type content=\"text/html; "
           "charset=unicode\"></head><body>Sch\xF6ne Gr\xFC\xDF"
           "e</body></html>\r\n",
       seenBob, seenAnn, "Schöne Grüße"},
      {"Telephones of other countries",
       "From: =?iso-2022-jp?B?GyRCQEE1YRsoQg==?= <taro..yamada.@phone.example>\r\n"
       "To: Ann <ann@example.org>, hana.@phone.example; \"Lee, Carl\" <carl@example.org>\r\n\r\n"
       "See you\r\n",
       "請求 <taro..yamada.@phone.example>",
       "Ann <ann@example.org>; hana.@phone.example; Lee, Carl <carl@example.org>", "See you"},
      {"A letter that came back",
       "From: Mail Delivery System <>\r\nTo: ann@example.org\r\n\r\nNobody lives there.\r\n",
       "Mail Delivery System", seenAnn, "Nobody lives there."},
      {"Somebody who calls himself a bank",
       "From: \"service@bank.example\" <eve@evil.example>\r\nTo: ann@example.org\r\n\r\nHi\r\n",
       "service@bank.example <eve@evil.example>", seenAnn, "Hi"},
      {"A report of a job at night",
       bob +
           std::string("Content-Type: text/plain; charset=ANSI_X3.4-1968\r\n\r\nPlatte größer\r\n"),
       seenBob, seenAnn, "Platte größer"},
      {"An old name of a character set",
       bob + std::string(
                 "Content-Type: text/plain; charset=koi8_r\r\n\r\n\xF0\xD2\xC9\xD7\xC5\xD4\r\n"),
       seenBob, seenAnn, "Привет"},
      {"Half a type, and a page that is none",
       bob + std::string(
                 "Content-Type: text\r\n\r\nWrite <HTML> first, then <b>bold</b> & so on\r\n"),
       seenBob, seenAnn, "Write <HTML> first, then <b>bold</b> & so on"},
      {"The end of a file",
       bob + inParts("mixed", {"\r\nHere it is",
                               "Content-Type: text/x-list; name=list.txt\r\n"
                               "Content-Disposition: attachment\r\n"
                               "Content-Transfer-Encoding: base64\r\n\r\nSGVsbG8"}),
       seenBob, seenAnn, "Here it is", "list.txt (1 KB);"},
      {"A frame with an attachment",
       bob +
           inParts("related",
                   {html + "utf-8\r\n\r\n<p>Look below</p><iframe src=cid:tool></iframe>"
                           "<iframe src='mailto:eve@evil.example'></iframe>",
                    "Content-Type: application/x-tool; name=tool.bin\r\nContent-ID: <tool>\r\n\r\n"
                    "data"}),
       seenBob, seenAnn, "Look below"},
      {"A secret",
       bob + inParts("encrypted", {"Content-Type: application/pgp-encrypted\r\n\r\nVersion: 1",
                                   "Content-Type: application/octet-stream; name=secret.asc\r\n\r\n"
                                   "-----BEGIN PGP MESSAGE-----"}),
       seenBob, seenAnn, "is encrypted and can't be read here",
       "ATT00000.TXT (1 KB);secret.asc (1 KB);"},
      {"A secret of another kind",
       bob + std::string("Content-Type: application/pkcs7-mime; name=smime.p7m; "
                         "smime-type=enveloped-data\r\n\r\ndata"),
       seenBob, seenAnn, "is encrypted and can't be read here", "smime.p7m (1 KB);"},
      {"A page with nothing on it",
       bob + inParts("alternative",
                     {"\r\n", html + "utf-8\r\n\r\n<html><body>&nbsp;<br></body></html>"}),
       seenBob, seenAnn, "This message has no text"},
      {"A page that somebody forgot to write",
       bob + inParts("alternative", {"\r\nSee you on Sunday", html + "utf-8\r\n\r\n"}), seenBob,
       seenAnn, "See you on Sunday"}};
}

// Joins the first column of all rows in list order, each with a semicolon after it, to match
// Letter::files. No rows give an empty string.
std::string filesIn(const MessageWindow& window) {
  // FromHandlePermanent finds only a control that the program has already attached to an MFC
  // object, and makes no temporary one. The cast relies on that object being a CListCtrl.
  auto& list = *static_cast<CListCtrl*>(CWnd::FromHandlePermanent(window.find(attachmentList)));
  std::string all;
  for (int row = 0; row < list.GetItemCount(); ++row)
    all += std::string(list.GetItemText(row, 0).GetString()) + ";";
  return all;
}

}  // namespace

// Delivers all letters in one go, fetches them once, then opens them one by one. The ASSERT lines
// stop the test if the mail doesn't arrive, as the rows couldn't be found then. The EXPECT lines
// let the remaining letters run after one has failed.
TEST(DifficultMails, AreReadAsTheyWereMeant) {
  // Must exist before prepare, which needs its port. Being declared first, it also outlives the
  // shell.
  Pop3Server post;
  MailShell::prepare(post.port());
  MailShell shell;
  for (const Letter& each : letters())
    post.deliver("ann", std::string("Subject: ") + each.subject + "\r\n" + each.mail);
  GetMailCommunicator().ReceiveNow(FALSE, TRUE);
  ASSERT_TRUE(MailShell::idleUntil([] { return !GetMailCommunicator().IsCommunicating(); }));
  MailboxWindow mailbox;
  // The count must exceed the number of letters: with 14 of them, it waits for at least 15 rows.
  ASSERT_TRUE(
      MailShell::idleUntil([&] { return mailbox.count() > static_cast<int>(letters().size()); }));
  for (const Letter& each : letters()) {
    SCOPED_TRACE(each.subject);
    const std::vector<std::string> subjects = mailbox.subjects();
    // The row is looked up by subject, so the order of the mailbox needn't be that of delivery.
    mailbox.select(
        {static_cast<int>(std::ranges::find(subjects, each.subject) - subjects.begin())});
    mailbox.command(ID_MAIL_READ);
    const MessageWindow window(IDR_READ_MAIL);
    EXPECT_EQ(window.text(fromField), each.from);
    EXPECT_EQ(window.text(toField), each.to);
    EXPECT_EQ(window.text(subjectField), each.subject);
    EXPECT_TRUE(window.waitForText(readBody, each.text));
    EXPECT_EQ(filesIn(window), each.files);
    // SendMessage returns only after the close has been handled, before the next letter is opened.
    window.frame->SendMessage(WM_CLOSE);
  }
  EXPECT_THAT(platform::test::unanswered(), testing::IsEmpty());
  // One of the frames above points to a mailto address. Showing that letter must not leave a
  // window for writing mail open.
  EXPECT_EQ(MailShell::windowOf(IDR_WRITE_MAIL), nullptr);
}
