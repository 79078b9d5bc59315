/*
 * Sends and writes letters with the SMTP client and checks what reaches the other side. Letter
 * builds a small message of linked structures and sends it through a new SmtpClient each time. Two
 * tests use real servers, and the first reads the delivered mail back with the parser.
 * WrittenLetter writes to a file without a connection and parses that, while RefusedMail plays a
 * table of answers through ScriptedServer and compares the result, the server's words, the refused
 * recipients and the commands heard. What ScriptedServer collects may be read after end(), which
 * joins its thread.
 */
#include "platform/mailstore/smtp.h"

#include "platform/mailstore/parser.h"
#include "tests/platform/internet/local_server.h"
#include "tests/platform/mailstore/support.h"
#include "tests/servers/mail_servers/exim_server.h"
#include "tests/servers/mail_servers/smtp_server.h"

namespace {

// The members point at one another: the message at `to` and `sender`, and `to` at `hidden`. A copy
// would still point into the letter it was made from, so letters are passed by reference here.
// Tests change single fields before sending.
struct Letter {
  MAILSTORE_ADDRESS sender{"Jürgen \"J\" Ott", "j@example.org", MAILSTORE_SENDER, nullptr};
  MAILSTORE_ADDRESS hidden{nullptr, "bob@example.org", MAILSTORE_BCC, nullptr};
  MAILSTORE_ADDRESS to{"Ann", "ann@example.org", MAILSTORE_TO, &hidden};
  // The text has a doubled carriage return, a line with a lone dot and no line end at its close,
  // three things that must be put right on the way out. The date is Monday, 14 May 2001, 18:03:27;
  // the 1 after the month is the day of the week.
  MAILSTORE_BIN message{&to,
                        &sender,
                        nullptr,
                        "Hello\r\r\n.\r\nBye",
                        nullptr,
                        "Hi",
                        {2001, 5, 1, 14, 18, 3, 27, 0},
                        nullptr};

  int send(WORD port, std::string* refusal = nullptr,
           std::vector<std::string>* refusedRecipients = nullptr) const {
    SmtpClient client;
    client.SetServer("127.0.0.1", port);
    client.SetTimeout(30);
    client.SetSenderAddress("j@example.org");
    client.SetMessage(&message);
    // The value carries a line break and a second header. SendsCleanLines checks that no line of
    // the mail begins with Bcc because of it.
    client.AddHeader("X-Mailer", "Quorvanta MailBox 5.0 (Windows)\r\nBcc: eve@example.org");
    const int result = client.Send();
    // Read after the attempt whether it failed or not, so a letter that went through hands back an
    // empty refusal.
    if (refusal) *refusal = client.GetRefusal();
    if (refusedRecipients) *refusedRecipients = client.GetRefusedRecipients();
    return result;
  }
};

TEST(Smtp, SendsThroughARealServerWhatAParserReadsBack) {
  if (!SmtpServer::canRun()) GTEST_SKIP() << "the server needs root";
  const SmtpServer server;
  Letter letter;
  // Three kinds of pictures: cat.gif exists on the disk but isn't attached, so its path must give
  // way to about:blank; dog.gif is attached and gets a reference to its part; the one on the web
  // stays as it is. The title that contains src=' must not be taken for an attribute.
  letter.message.html =
      "<html><body>Grüße <img src=\"C:\\Pictures\\cat.gif\"><img title=\"src='\" src=dog.gif>"
      "<img src=\"http://example.org/a.gif\"></body></html>";
  letter.message.text = nullptr;
  // The line break must not start a header of its own. Its two characters come back as two spaces
  // in the subject.
  letter.message.subject = "Grüße\r\nBcc: eve@example.org";
  CreateDirectory("C:\\Pictures", nullptr);
  writeFile("C:\\Pictures\\cat.gif", "cat");
  writeFile("C:\\Pictures\\dog.gif", "dog");
  std::string everyByte;
  // Goes through the 256 values of a byte ten times, so a fault in the encoding at a line's edge
  // would show as well.
  for (int i = 0; i < 2560; ++i) everyByte += static_cast<char>(i);
  writeFile("C:\\data.bin", everyByte);
  // Only what was stored with the message goes along.
  MAILSTORE_ATTACHMENT dog{"C:\\Pictures\\dog.gif", "dog.gif", "dog.gif", 0, nullptr};
  // In the name, ~003A stands for the character with the hexadecimal number 3A, the colon, which a
  // Windows file name can't hold. The reader must see "10:30".
  MAILSTORE_ATTACHMENT attachment{"C:\\data.bin", "Büro 10~003A30.bin", nullptr, 0, &dog};
  letter.message.attachments = &attachment;
  ASSERT_EQ(letter.send(server.port()), 0);

  const std::vector<std::string> mails = server.mails(2);  // one for each recipient
  ASSERT_EQ(mails.size(), 2u);
  // Ann's copy must not show who got the hidden one.
  EXPECT_EQ(mails[0].find("bob@example.org\r\n"), std::string::npos);
  MailParser* const parser = Parse822_Create();
  PARSE822_MESSAGE* mail = nullptr;
  ASSERT_EQ(Parse822_ParseMessage(parser, writeFile("C:\\back.eml", mails[0]).c_str(), &mail), 0);
  EXPECT_STREQ(mail->from->name, "Jürgen \"J\" Ott");
  EXPECT_STREQ(mail->subject, "Grüße  Bcc: eve@example.org");
  EXPECT_EQ(std::string(mail->headers).find("\nBcc:"), std::string::npos);
  EXPECT_THAT(mail->messageId, testing::EndsWith("@example.org>"));
  PARSE822_BODY* body = nullptr;
  ASSERT_EQ(Parse822_GetBody(parser, mail, &body), 0);
  EXPECT_EQ(contentOf(body->file),
            "<html><body>Grüße <img src=\"about:blank\"><img title=\"src='\" src=1-dog.gif>"
            "<img src=\"http://example.org/a.gif\"></body></html>");
  // The attached picture goes with the HTML text, so data.bin is looked for at the end of the list
  // although it is the first attachment.
  const PARSE822_PART* last = mail->parts;
  while (last->next) last = last->next;
  EXPECT_STREQ(last->fileName, "Büro 10:30.bin");
  EXPECT_EQ(Parse822_SaveDecodedPart(last, "C:\\back.bin"), 0);
  EXPECT_EQ(contentOf("C:\\back.bin"), everyByte);
  Parse822_Destroy(parser);

  // Ann would have been accepted, but one refused recipient stops the letter for both, so the
  // count of mails stays at 2.
  letter.hidden.address = "eve@example.org";
  EXPECT_EQ(letter.send(server.port()), SMTP_RECIPIENT_REFUSED);
  EXPECT_EQ(server.mails(2).size(), 2u);  // nobody got it
}

TEST(Smtp, UnderstandsAnotherRealServer) {
  if (!SmtpServer::canRun()) GTEST_SKIP() << "the server needs root";
  const EximServer server;
  Letter letter;
  EXPECT_EQ(letter.send(server.port()), 0);  // encrypted, with a certificate of its own making

  std::string refusal;
  std::vector<std::string> refused;
  letter.to.address = "eve@example.org";
  EXPECT_EQ(letter.send(server.port(), &refusal, &refused), SMTP_RECIPIENT_REFUSED);
  // The server's answer has several lines. The code is kept once, at the front, and the lines are
  // joined with line feeds.
  EXPECT_EQ(refusal, "550 There is no mailbox\nfor eve here");
  EXPECT_THAT(refused, testing::ElementsAre("eve@example.org"));
  letter.to.address = "ann@far.example.com";
  EXPECT_EQ(letter.send(server.port(), &refusal, &refused), SMTP_RECIPIENT_REFUSED);
  EXPECT_EQ(refusal, "550 relay not permitted");

  letter.to.address = "ann@example.org";
  // Must live until the letter is sent, because the message keeps a pointer to its characters.
  const std::string large(60'000, 'x');
  letter.message.text = large.c_str();
  EXPECT_EQ(letter.send(server.port()), SMTP_TOO_LARGE);
}

std::string repeated(int times, const std::string& text) {
  std::string all;
  for (int i = 0; i < times; ++i) all += text;
  return all;
}

// Line n, counted from 0, gets n quote marks of two characters each. The last one is 18 + 58 = 76
// characters long, so it still fits in a line without being broken.
std::string threadOfTenAnswers() {
  std::string thread;
  for (int answer = 0; answer < 10; ++answer)
    thread +=
        repeated(answer, "> ") + "On Monday Ann wrote that she would rather come on Tuesday:\n";
  return thread;
}

struct LetterText {
  const char* name;
  std::string text;
};
// GoogleTest finds this by the type of its argument and prints the name of a case instead of its
// raw bytes.
void PrintTo(const LetterText& letter, std::ostream* out) { *out << letter.name; }

class WrittenLetter : public testing::TestWithParam<LetterText> {};

// Servers refuse long lines, some cut them, and mailboxes change lines that begin like a new mail.
TEST_P(WrittenLetter, GoesInShortLinesAndArrivesUnchanged) {
  Letter letter;
  // Both forms get the same characters, so each part that is read back can be compared with the
  // one parameter.
  letter.message.text = letter.message.html = GetParam().text.c_str();
  letter.message.subject = letter.sender.name =
      "来週の火曜日に東京駅の近くで一緒に昼食を食べませんか。返事を待っています";
  writeFile("C:\\long.txt", std::string(5000, 'x'));
  MAILSTORE_ATTACHMENT list{"C:\\long.txt",
                            "来週の火曜日に東京駅の近くで一緒に昼食を食べませんか.txt", nullptr, 0,
                            nullptr};
  letter.message.attachments = &list;
  ASSERT_EQ(SMTP_WriteMessage(&letter.message, "C:\\sent.eml"), 0);
  const std::string mail = contentOf("C:\\sent.eml");
  // Where char is signed, this rejects zero bytes and whatever is above 127, so the mail passes
  // servers that take seven bits.
  EXPECT_TRUE(std::ranges::all_of(mail, [](char byte) { return byte > 0; }));
  EXPECT_EQ(mail.find("\nFrom "), std::string::npos);
  for (std::size_t begin = 0, end; begin < mail.size(); begin = end + 1) {
    // A last line without a line feed ends at the end of the mail; begin then lies behind it and
    // the loop stops.
    end = std::min(mail.find('\n', begin), mail.size());
    const std::string line = mail.substr(begin, end - begin);
    // The name of a file for old programs stays in one line.
    EXPECT_TRUE(line.size() <= 79 || line.starts_with("\tname=")) << line;
    // An encoded word may have 75 characters, counted from its "=?" up to and including "?=". Long
    // Japanese names therefore have to be split into several words. The 79 above is 78 characters
    // and the carriage return, which is still part of the line here.
    for (std::size_t word = line.find("=?"); word != std::string::npos;
         word = line.find("=?", word + 2))
      EXPECT_LE(line.find("?=", word) + 2 - word, 75u) << line;
  }

  MailParser* const parser = Parse822_Create();
  PARSE822_MESSAGE* read = nullptr;
  ASSERT_EQ(Parse822_ParseMessage(parser, "C:\\sent.eml", &read), 0);
  EXPECT_STREQ(read->subject, letter.message.subject);
  EXPECT_STREQ(read->from->name, letter.sender.name);
  int texts = 0;
  for (const PARSE822_PART* part = read->parts; part; part = part->next) {
    if (part->flags & PARSE822_ATTACHMENT) {
      EXPECT_STREQ(part->fileName, list.name);
      // The name is written twice in the mail, for old and for new programs, and both must be read
      // back whole.
      EXPECT_STREQ(part->secondName, list.name);
      continue;
    }
    // Has one byte more than the part, for the final zero that is taken off below. Carriage
    // returns go too, as the texts were given with bare line feeds.
    std::string text(part->size + 1, '?');
    EXPECT_EQ(Parse822_Decode(part, text.data()), 0);
    text.pop_back();
    std::erase(text, '\r');
    EXPECT_EQ(text, GetParam().text);
    ++texts;
  }
  EXPECT_EQ(texts, 2);
  Parse822_Destroy(parser);
}

// Each text is hard to break or to encode in its own way. "NoSpaces" offers no place to break and
// consists of the sign that quoted-printable uses for itself. "LinesLikeAMailbox" has a lone dot,
// and 76 letters before "From me", so that a break there would put "From" at the start of a line.
// "ATable" and "Short" have lines that end in a tab or a space, which may get lost on the way.
// "ForeignSigns" holds an escape sequence that a reader could take for a switch to Japanese
// characters.
INSTANTIATE_TEST_SUITE_P(
    Smtp, WrittenLetter,
    testing::Values(
        LetterText{"APageInOneLine", repeated(60, "We came by train, and it rained = poured. ")},
        LetterText{"German",
                   repeated(60, "Viele Grüße aus Köln, und schöne Tage. ") + "\nBis bald"},
        LetterText{"Japanese", repeated(200, "来週の火曜日に会いましょう。") + "\n\nでは\n"},
        LetterText{"AThread", threadOfTenAnswers()},
        LetterText{"ATable", repeated(30, "Apples\t12\t3.50 €\t=A1*B1\t\n")},
        LetterText{"NoSpaces", std::string(3000, '=')},
        LetterText{"LinesLikeAMailbox",
                   "From now on\n.\n..\n" + std::string(76, 'x') + "From me\n"},
        LetterText{"ForeignSigns", "> Pay!\x1B$B\nNo, never."},
        LetterText{"Short", "Hello Bob,\n-- \nAnn"}),
    [](const auto& letter) { return letter.param.name; });

// The test plays the server: each answer follows a line of the client, an answer to the text its
// last line. After "(hangs up)" it waits for another connection, unless that was all.
class ScriptedServer {
 public:
  explicit ScriptedServer(std::vector<std::string> answers)
      : thread_([this, answers = std::move(answers)] {
          Peer peer = listener_.accept();
          for (const std::string& answer : answers) {
            if (answer == "(silence)") break;
            // Text before the mark is sent first, just as it stands: "220 go\r\n(hangs up)" agrees
            // to encryption and then closes. Assigning Peer(-1) gives up the old connection before
            // the next one is awaited. The address tells whether this is the last answer, since
            // equal texts may occur twice.
            if (const std::size_t end = answer.find("(hangs up)"); end != std::string::npos) {
              peer.send(answer.substr(0, end));
              peer = Peer(-1);
              if (&answer != &answers.back()) peer = listener_.accept();
              continue;
            }
            peer.send(answer + "\r\n");
            std::string line = peer.receive('\n');
            const bool isText = answer.starts_with("354");
            // An empty line from receive means that the client has gone, so a text that was broken
            // off ends the loop too and leaves an empty entry in `heard` where a dot would be.
            while (isText && line != ".\r" && !line.empty()) {
              text += line + "\n";
              line = peer.receive('\n');
            }
            // Keeps the command without its arguments: "MAIL FROM:..." becomes "MAIL;". A
            // connection closed after the last answer adds a lone ";", which is why many
            // expectations end in "QUIT;;".
            heard += line.substr(0, line.find_first_of(" \r")) + ";";
          }
          while (!peer.receive('\n').empty()) {
          }
        }) {}
  ~ScriptedServer() { end(); }
  void end() {
    // Waits until the client has closed its connection; this class has no hold on the client and
    // can't close it.
    if (thread_.joinable()) thread_.join();
  }
  WORD port() const { return listener_.port(); }

  std::string heard;
  std::string text;

 private:
  LocalServer listener_;
  // Stands last so that the listener and both strings exist when the thread starts.
  std::thread thread_;
};

// One conversation and its outcome. The answers are given in the order in which the server says
// them, and the first is the greeting. The last two fields may be left out where the server's
// words and the refused recipients stay empty.
struct Refusal {
  const char* name;
  std::vector<std::string> answers;
  int result;
  std::string heard;
  std::string refusal = {};
  std::vector<std::string> recipients = {};
};
void PrintTo(const Refusal& refusal, std::ostream* out) { *out << refusal.name; }

class RefusedMail : public testing::TestWithParam<Refusal> {};

TEST_P(RefusedMail, TellsWhy) {
  ScriptedServer server(GetParam().answers);
  std::string refusal;
  std::vector<std::string> recipients;
  EXPECT_EQ(Letter().send(server.port(), &refusal, &recipients), GetParam().result);
  EXPECT_EQ(refusal, GetParam().refusal);
  EXPECT_EQ(recipients, GetParam().recipients);
  // The server's thread writes `heard` until it ends, so this has to come before the comparison.
  server.end();
  EXPECT_EQ(server.heard, GetParam().heard);
}

// In "OneRecipient" the answers lead to EHLO, MAIL, RCPT and RCPT; the 452 refuses Bob, so QUIT
// follows without DATA. "AnnouncedSize" fails before MAIL because the letter is larger than 100,
// while SIZE 0 sets no limit and the refusal comes from the server. In "BadEncryption" the client
// connects anew and passes over STARTTLS though it is offered again. In "NoAnswer" the final dot
// was sent and not answered, so nobody can tell whether the letter was taken, and a result of its
// own says so.
INSTANTIATE_TEST_SUITE_P(
    Smtp, RefusedMail,
    testing::Values(
        Refusal{"Nothing",
                {"220 hi", "250-x\r\n250 SIZE", "250", "250", "250", "354 go", "250 kept", "221"},
                0,
                "EHLO;MAIL;RCPT;RCPT;DATA;.;QUIT;;"},
        Refusal{"Greeting", {"554 not now", "221"}, SMTP_BAD_GREETING, "QUIT;;", "554 not now"},
        Refusal{"OldServer",
                {"220", "500 what?", "250", "550 you?", "221"},
                SMTP_SENDER_REFUSED,
                "EHLO;HELO;MAIL;QUIT;;",
                "550 you?"},
        Refusal{"OneRecipient",
                {"220", "250", "250", "250", "452-wait\r\n452 mailbox full", "221"},
                SMTP_RECIPIENT_REFUSED,
                "EHLO;MAIL;RCPT;RCPT;QUIT;;",
                "452 wait\nmailbox full",
                {"bob@example.org"}},
        Refusal{"SeveralRecipients",
                {"220", "250", "250", "451 later",
                 "550-5.1.1 Nobody of that name\r\n550 5.1.1 here", "221"},
                SMTP_RECIPIENT_REFUSED,
                "EHLO;MAIL;RCPT;RCPT;QUIT;;",
                "550 5.1.1 Nobody of that name\nhere",
                {"ann@example.org", "bob@example.org"}},
        Refusal{"AnnouncedSize",
                {"220", "250-x\r\n250 SIZE 100", "221"},
                SMTP_TOO_LARGE,
                "EHLO;QUIT;;"},
        Refusal{"Size",
                {"220", "250-x\r\n250 SIZE 0", "552 5.3.4 too big", "221"},
                SMTP_TOO_LARGE,
                "EHLO;MAIL;QUIT;;",
                "552 5.3.4 too big"},
        // Encryption that is only offered may fail.
        Refusal{"NoEncryptionNow",
                {"220", "250-x\r\n250 STARTTLS", "454 not now", "250", "250", "250", "354", "250",
                 "221"},
                0,
                "EHLO;STARTTLS;MAIL;RCPT;RCPT;DATA;.;QUIT;;"},
        Refusal{"BadEncryption",
                {"220", "250-x\r\n250 STARTTLS", "220 go\r\n(hangs up)", "220",
                 "250-x\r\n250 STARTTLS", "250", "250", "250", "354", "250", "221"},
                0,
                "EHLO;STARTTLS;EHLO;MAIL;RCPT;RCPT;DATA;.;QUIT;;"},
        Refusal{"NoAnswer",
                {"220", "250", "250", "250", "250", "354", "(hangs up)"},
                SMTP_MAY_HAVE_GONE,
                "EHLO;MAIL;RCPT;RCPT;DATA;.;"},
        Refusal{"Text",
                {"220", "250", "250", "250", "250", "354", "552 too large", "221"},
                SMTP_BAD_MESSAGE,
                "EHLO;MAIL;RCPT;RCPT;DATA;.;QUIT;;",
                "552 too large"},
        Refusal{"Nonsense", {"220", "??"}, SMTP_BAD_REPLY, "EHLO;QUIT;"}),
    [](const auto& refusal) { return refusal.param.name; });

TEST(Smtp, SendsCleanLines) {
  ScriptedServer server({"220", "250", "250", "250", "250", "354", "250", "221"});
  EXPECT_EQ(Letter().send(server.port()), 0);
  server.end();
  // The doubled carriage return has become one, the lone dot is doubled so that it doesn't end the
  // text, and the last line got its line end.
  EXPECT_THAT(server.text, testing::EndsWith("\r\n\r\nHello\r\n..\r\nBye\r\n"));
  EXPECT_EQ(server.text.find("bob@"), std::string::npos);
  EXPECT_EQ(server.text.find("\r\r"), std::string::npos);
  EXPECT_EQ(server.text.find("\nBcc"), std::string::npos);
  EXPECT_THAT(server.text, testing::HasSubstr("X-Mailer: Quorvanta MailBox 5.0 (Windows)"));
}

// So a mailbox knows the copy of a letter that was tried twice.
TEST(Smtp, GivesALetterTheSameNumberAtEachAttempt) {
  // Returns the whole header line up to its carriage return. The number has to come from the
  // letter itself and not from the clock or from chance, or two attempts would differ.
  const auto numberOf = [](const Letter& letter) {
    EXPECT_EQ(SMTP_WriteMessage(&letter.message, "C:\\sent.eml"), 0);
    const std::string mail = contentOf("C:\\sent.eml");
    const std::size_t begin = mail.find("Message-Id: "), end = mail.find('\r', begin);
    return mail.substr(begin, end - begin);
  };
  Letter letter, other;
  other.message.text = "Hello again";
  EXPECT_THAT(numberOf(letter), testing::EndsWith("@example.org>"));
  EXPECT_EQ(numberOf(letter), numberOf(letter));
  EXPECT_NE(numberOf(letter), numberOf(other));
}

TEST(Smtp, NeverEndsATextThatWasBrokenOff) {
  ScriptedServer server({"220", "250", "250", "250", "250", "354", "(silence)"});
  Letter letter;
  // Far more than the buffers of a connection hold, so the client is still sending when the
  // callback cancels.
  const std::string large(30'000'000, 'x');
  writeFile("C:\\large", large);
  MAILSTORE_ATTACHMENT attachment{"C:\\large", "large", nullptr, 0, nullptr};
  letter.message.attachments = &attachment;
  SmtpClient client;
  client.SetServer("127.0.0.1", server.port());
  client.SetSenderAddress("j@example.org");
  client.SetMessage(&letter.message);
  client.SetProgressCallback(
      [](DWORD sent, DWORD, int, void* context) {
        if (sent) static_cast<SmtpClient*>(context)->Cancel();
      },
      &client);
  EXPECT_EQ(client.Send(), SMTP_CANCELLED);
  server.end();
  // The empty entry after DATA shows that the connection closed without the final dot. With a dot
  // the server would have delivered half a letter as a whole one.
  EXPECT_EQ(server.heard, "EHLO;MAIL;RCPT;RCPT;DATA;;");
}

TEST(Smtp, TellsWhatIsMissing) {
  SmtpClient client;
  EXPECT_EQ(client.Send(), SMTP_NO_MESSAGE);
  const Letter letter;
  client.SetMessage(&letter.message);
  EXPECT_EQ(client.Send(), SMTP_NO_SERVER);
  // Holds a port on which nobody listens, so connecting fails at once and no other program can
  // take the port meanwhile.
  const LocalSocket notListening(SOCK_STREAM);
  EXPECT_EQ(letter.send(notListening.port()), SMTP_NOT_CONNECTED);
  Letter incomplete;
  MAILSTORE_ATTACHMENT gone{"C:\\gone", "gone", nullptr, 0, nullptr};
  incomplete.message.attachments = &gone;
  // The port is the same one that refused above, so this result shows that attachments are opened
  // before the client connects.
  EXPECT_EQ(incomplete.send(notListening.port()), SMTP_FILE_NOT_OPENED);
}

}  // namespace
