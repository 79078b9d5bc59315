/*
 * Feeds hand-written mails, both well-formed and broken, to the Parse822 functions and compares
 * what they return with what a reader of the mail would expect. ParsedFile carries a mail through
 * this path: it writes the bytes to disk, has them parsed, and keeps the parser alive for as long
 * as the test looks at the message. Helpers flatten the linked lists of parts and addresses into
 * one string, so a single comparison covers order, number and content. Tables of samples drive the
 * loops and the parameterised suite, while some tests use huge or deeply nested input, where
 * coming to an end at all is the main point.
 */
#include "platform/mailstore/parser.h"

#include "tests/platform/mailstore/support.h"

namespace {

// A null pointer becomes "-", so that in the flattened strings a missing value differs from an
// empty one. Building a std::string from null directly would be undefined.
std::string textFrom(const char* text) { return text ? text : "-"; }

// Owns the parser, and nothing here releases message or body separately, so pointers taken from
// them are used only while this object lives. A copy would destroy the same parser twice, hence
// the deleted copy operations.
class ParsedFile {
 public:
  explicit ParsedFile(const std::string& mail) {
    writeFile("C:\\mail.eml", mail);
    // The member initialisers below have already run when this body starts, so parser exists and
    // message is null. A fatal ASSERT cannot stand in a constructor, because it returns a
    // value-less return from a void function; EXPECT records the failure and goes on.
    EXPECT_EQ(Parse822_ParseMessage(parser, "C:\\mail.eml", &message), 0);
    DeleteFile("C:\\mail.eml");  // parts are read all the same
  }
  ~ParsedFile() { Parse822_Destroy(parser); }
  ParsedFile(const ParsedFile&) = delete;
  ParsedFile& operator=(const ParsedFile&) = delete;

  static std::string decoded(const PARSE822_PART* part) {
    // One byte more than the part's size leaves room for the closing zero. The filling of '?'
    // makes the check of the last byte meaningful: for "GIF" the buffer has four bytes, and the
    // fourth is '\0' only if Parse822_Decode wrote it. A part that decodes to less than its size
    // would show up as well, by wrong bytes left in the text.
    std::string text(part->size + 1, '?');
    EXPECT_EQ(Parse822_Decode(part, text.data()), 0);
    EXPECT_EQ(text.back(), '\0');
    text.pop_back();
    return text;
  }
  // Each part as "type/subtype flags name=content".
  std::string parts() const {
    std::string all;
    for (const PARSE822_PART* part = message->parts; part; part = part->next) {
      char flags[16];
      // Two hexadecimal digits, so a value of 10 is written as "0A" in the expected strings.
      std::snprintf(flags, sizeof flags, "%02X", part->flags);
      all += textFrom(part->type) + "/" + textFrom(part->subtype) + " " + flags + " " +
             textFrom(part->fileName ? part->fileName : part->secondName) + "=" + decoded(part) +
             "\n";
    }
    return all;
  }
  // Gives the content of the file that Parse822_GetBody names, or the result code as text, so a
  // table can expect either one with the same comparison. It fills the body member, which is why
  // it is not const and why tests that read mail.body must call it first.
  std::string htmlBody() {
    const int result = Parse822_GetBody(parser, message, &body);
    return result == 0 ? contentOf(body->file) : "result " + std::to_string(result);
  }

  MailParser* const parser = Parse822_Create();
  PARSE822_MESSAGE* message = nullptr;
  PARSE822_BODY* body = nullptr;
};

TEST(MailParser, ReadsAPlainMessage) {
  const ParsedFile mail(
      "From: \"Smith, John\" <js@example.org>\r\nReply-To: desk@example.org\r\n"
      "Message-ID: <1.2@example.org>\r\nSubject: =?koi8-r?B?8NLJ18XU?= there\r\n"
      "Date: Sat, 1 Jan 2000 10:20:30 -0330\r\n"
      "Content-Type: text/plain; charset=utf-8\r\n\r\nGrüße € 5\r\n");
  EXPECT_STREQ(mail.message->from->name, "Smith, John");
  EXPECT_STREQ(mail.message->from->address, "js@example.org");
  EXPECT_STREQ(mail.message->replyTo->address, "desk@example.org");
  // An address without a name has a null name, not an empty one.
  EXPECT_EQ(mail.message->replyTo->name, nullptr);
  EXPECT_STREQ(mail.message->messageId, "<1.2@example.org>");
  EXPECT_STREQ(mail.message->subject, "Привет there");
  // The date keeps the hour as the sender wrote it. In UTC it would be 13:50, so an expectation of
  // 13 here would mean that the zone had been applied.
  EXPECT_EQ(mail.message->date.wHour, 10);
  // The zone is the written number with its sign, hours times 100 plus minutes: -0330 gives -330,
  // not the -210 minutes that it amounts to.
  EXPECT_EQ(mail.message->zone, -330);
  EXPECT_STREQ(mail.message->body, "Grüße € 5\r\n");
  // Plain text arrives in body and leaves the list of parts null. The RealMail test relies on this
  // to choose which of the two it compares.
  EXPECT_EQ(mail.message->parts, nullptr);
  // The header text keeps the line end of its last field but not the empty line that follows.
  EXPECT_THAT(mail.message->headers, testing::EndsWith("charset=utf-8\r\n"));
}

// A comma normally separates two senders, but here the piece before it has no address, so it
// belongs to the name. The comma comes outside the encoded word, in plain text, and inside the
// encoded word as =2C. In the three cases next must be null, or the surname would have become a
// person of its own.
TEST(MailParser, KnowsASenderWhoseCommaHasNoQuotationMarks) {
  for (const char* const from :
       {"=?ISO-8859-1?Q?M=FCller?=, Hans <h@x.org>", "Müller, Hans <h@x.org>",
        "=?UTF-8?Q?M=C3=BCller=2C_Hans?= <h@x.org>"}) {
    const ParsedFile mail("From: " + std::string(from) + "\r\n\r\nHello");
    EXPECT_STREQ(mail.message->from->name, "Müller, Hans") << from;
    EXPECT_STREQ(mail.message->from->address, "h@x.org") << from;
    EXPECT_EQ(mail.message->from->next, nullptr) << from;
  }
}

// Each as "name <address>".
std::string peopleIn(const PARSE822_ADDRESS* first) {
  std::string all;
  for (const PARSE822_ADDRESS* each = first; each; each = each->next)
    all += textFrom(each->name) + " <" + textFrom(each->address) + "> ";
  // Each entry ends in a space, the last one too, and an empty list gives "". The expected strings
  // in the table below follow this.
  return all;
}

TEST(MailParser, LosesNobodyWhoIsNamed) {
  const std::pair<const char*, const char*> lines[] = {
      {"taro..yamada@phone.example, Bob <bob@example.org>",
       "- <taro..yamada@phone.example> Bob <bob@example.org> "},
      {"Taro <.taro.@phone.example>, \"Lee, Ann\" <ann@example.org>",
       "Taro <.taro.@phone.example> Lee, Ann <ann@example.org> "},
      {"Mail Delivery System <>", "Mail Delivery System <-> "},
      {"MAILER-DAEMON (Mail Delivery (mx1))", "Mail Delivery (mx1) <MAILER-DAEMON> "},
      {"Bob Miller bob@example.org", "Bob Miller <bob@example.org> "},
      {"\"Bob Miller\" bob@example.org", "Bob Miller <bob@example.org> "},
      {"Bob [SMTP:bob@example.org]; Ann <mailto:ann@example.org>",
       "Bob <bob@example.org> Ann <ann@example.org> "},
      {"Bob \"The Cat\" Miller <bob@example.org", "Bob The Cat Miller <bob@example.org> "},
      {"\"bob@bank.example\" <eve@example.org>", "bob@bank.example <eve@example.org> "},
      {"\"bob miller\"@example.org", "- <\"bob miller\"@example.org> "},
      {"Team: a@x.org, Bob <b@x.org>;, c@x.org", "- <a@x.org> Bob <b@x.org> - <c@x.org> "},
      {"Ann <a@x.org> Bob <b@x.org>", "Ann <a@x.org> Bob <b@x.org> "},
      {"bob at example.org (Bob Miller)", "Bob Miller <bob@example.org> "},
      {"van der Berg, Jan <jan@example.org>", "van der Berg, Jan <jan@example.org> "},
      {"undisclosed-recipients:;", ""},
      {"<>", ""}};
  // The temporary ParsedFile lives until the end of the full expression, long enough for peopleIn
  // to copy the list into a string. Storing the from pointer in a variable first would leave it
  // pointing into a destroyed parser.
  for (const auto& [written, meant] : lines)
    EXPECT_EQ(peopleIn(ParsedFile(std::string("From: ") + written + "\r\n\r\nHi").message->from),
              meant);
}

TEST(MailParser, KnowsCharacterSetsByTheNamesThatBrowsersKnow) {
  // The bytes may overrule the label: text marked iso-2022-jp is also read as Shift_JIS or UTF-8
  // when it is really that, and cp819 gives the curly quotation marks that windows-1252 has at
  // 0x93 and 0x94. Texts with zero bytes carry their length, 6, since a plain literal would end at
  // the first zero. The literal for "größer" is split after \xDF, because the "e" that follows
  // would otherwise be read as a further hexadecimal digit.
  const std::tuple<const char*, std::string, const char*> texts[] = {
      {"koi8_r", "\xF0\xD2", "Пр"},
      {"X-CP1251", "\xCF\xF0", "Пр"},
      {"x-gbk", "\xE9\x46", "镕"},
      {"ksc5601", "\xC7\xD1", "한"},
      {"x-euc-jp", "\xC0\xC1", "請"},
      {"ms_kanji", "\x87\x40", "①"},
      {"iso-2022-jp", "\x90\xBF\x8B\x81\x8F\x91", "請求書"},
      {"iso-2022-jp", "請求書", "請求書"},
      {"shift_jis", "\x1B$B@A5a=q\x1B(B", "請求書"},
      {"x-x-big5", "\xA4\xA4", "中"},
      {"sun_eu_greek", "\xE1", "α"},
      {"logical", "\xF9", "ש"},
      {"dos-874", "\xA1", "ก"},
      {"x-mac-roman", "\x8A", "ä"},
      {"ANSI_X3.4-1968", "größer", "größer"},
      {"cp819", "\x93Hi\x94", "“Hi”"},
      {"\"utf-8", "größer", "größer"},
      {"csUnicode", std::string("H\0i\0\n\0", 6), "Hi\r\n"},
      {"utf-16", std::string("\xFE\xFF\0H\0i", 6), "Hi"},
      {"ucs-2", "one byte a letter\n", "one byte a letter\r\n"},
      {"x-unknown",
       "gr\xF6\xDF"
       "er",
       "größer"}};
  for (const auto& [charset, written, meant] : texts) {
    const std::string header = std::string("Content-Type: text/plain; charset=") + charset;
    EXPECT_STREQ(ParsedFile(header + "\r\n\r\n" + written).message->body, meant) << charset;
  }
}

TEST(MailParser, ReadsHeadersAsOtherProgramsWriteThem) {
  // The row of raw bytes at the end of the table names no set of its own, so it can only be read
  // by the one given in this header.
  constexpr char inKoi8[] = "Content-Type: text/plain; charset=koi8-r\r\n";
  // Neighbouring encoded words in one set have to be joined as bytes before they are decoded. In
  // the first row the one word ends with E8 and the next begins with AB 8B, and only the three
  // together make 請. In the ISO-2022-JP row the first word switches to two-byte letters and the
  // second switches back, so the state must carry over too.
  const std::pair<std::string, const char*> subjects[] = {
      {"=?utf-8?B?0J/RgNC40LLQtdGC6A==?=\r\n =?utf-8?B?q4vmsYLmm7g=?=", "Привет請求書"},
      {"=?UTF-8*ru?Q?=D0?= =?utf-8?Q?=9F?= =?koi8-r?Q?=D2?=", "Пр"},
      {"=?ISO-2022-JP?B?GyRCQEE1YQ==?= =?ISO-2022-JP?B?PXEbKEI=?=", "請求書"},
      {"\x1B$B@A5a=q-!\x1B(I1\x1B(B", "請求書①ｱ"},
      {"=?windows-1255?Q?=F9=EC=E5=ED?=", "שלום"},
      {"=?gb2312?B?6UY=?=", "镕"},
      {"=?iso-8859-1?Q?=93Hi=94?=", "“Hi”"},
      {"=?iso-8859-1?Q?=C3=A9?=", "é"},
      {"=?utf-8?Q?=E9t=E9?=", "été"},
      {"=?utf-8?B?0J8?=", "П"},
      {"\xF0\xD2\xC9\xD7\xC5\xD4", "Привет"}};
  for (const auto& [written, meant] : subjects) {
    // The same text stands in From and in Subject, so that the reading of names and of plain text
    // must agree.
    const ParsedFile mail(inKoi8 + ("From: " + written + " <a@x.org>\r\nSubject: ") + written +
                          "\r\n\r\nHello");
    EXPECT_STREQ(mail.message->subject, meant) << written;
    EXPECT_STREQ(mail.message->from->name, meant) << written;
  }
}

TEST(MailParser, NamesFilesAsOtherProgramsNameThem) {
  // The letter р is D1 80 in UTF-8, and two of these rows cut it in half, once between numbered
  // pieces and once between encoded words. The pieces must therefore be joined before the bytes
  // are decoded. Where both forms are present, filename* wins over the plain "__.txt".
  for (const char* const name : {"filename*0*=utf-8''%D0%9F%D1;\r\n filename*1*=%80.txt",
                                 "filename=\"__.txt\"; filename*=utf-8''%D0%9F%D1%80.txt",
                                 "filename=\"=?utf-8?B?0J/R?=\r\n =?utf-8?B?gC50eHQ=?=\"",
                                 "filename=\"\x1B$B'1'b\x1B(B.txt\""}) {
    const ParsedFile mail(std::string("Content-Type: text/plain\r\nContent-Disposition: "
                                      "attachment; ") +
                          name + "\r\n\r\nHello");
    // The space and the "=" are the marks that parts() puts around a name, so the whole name has
    // to match and not just its end.
    EXPECT_THAT(mail.parts(), testing::HasSubstr(" Пр.txt=")) << name;
  }
}

// The bytes of "表計算.txt" (whose second one is a backslash) and "Привет.txt", in their old sets.
constexpr char tableInShiftJis[] = "\x95\x5C\x8C\x76\x8E\x5A.txt";
constexpr char greetingInWindows1251[] = "\xCF\xF0\xE8\xE2\xE5\xF2.txt";

// Each name is tried in Content-Type and in Content-Disposition of a second part, while the first
// part gives the set of the letter's text. A label is believed only as far as the bytes allow:
// %D0%9F is П even when called iso-8859-1, because it is valid UTF-8, but %93Hi%94 is not and so
// becomes “Hi”. With no label, as in *=''%CF%F0%E8.txt, the letter's own set decides. In Shift_JIS
// the backslash byte inside 表 must be taken neither for an escape nor for the end of a folder.
TEST(MailParser, ReadsNamesOfFilesInTheSetThatTheyAreReallyIn) {
  struct Name {
    std::string charset;  // of the letter's text
    // All that follows the parameter's name, starting with its "=" or "*=". A "{}" stands for the
    // same name again, for values that come in numbered pieces.
    std::string written;
    const char* meant;
  };
  const Name names[] = {
      {"shift_jis", std::string("=\"") + tableInShiftJis + '"', "表計算.txt"},
      {"iso-2022-jp", std::string("=\"") + tableInShiftJis + '"', "表計算.txt"},
      {"windows-1251", std::string("=\"") + greetingInWindows1251 + '"', "Привет.txt"},
      {"iso-8859-2", "=\"\xBFuraw.txt\"", "żuraw.txt"},
      {"utf-8", "=\"\xE9t\xE9.txt\"", "été.txt"},
      {"utf-8", "=\"=?iso-8859-1?Q?=D0=9F.txt?=\"", "П.txt"},
      {"utf-8", "*=iso-8859-1''%D0%9F.txt", "П.txt"},
      {"utf-8", "*=us-ascii'en'%D0%9F.txt", "П.txt"},
      {"utf-8", "*=utf-8''%E9t%E9.txt", "été.txt"},
      {"utf-8", "*=iso-8859-1''%93Hi%94.txt", "“Hi”.txt"},
      {"utf-8", "*=gb2312''%E9F.txt", "镕.txt"},
      {"utf-8", "*=Shift_JIS''%87%40.txt", "①.txt"},
      {"utf-8", "*0*=iso-8859-1''%D0;\r\n {}*1*=%9F.txt", "П.txt"},
      {"windows-1251", "*=''%CF%F0%E8.txt", "При.txt"},
      {"utf-8", "*=%D0%9F.txt", "П.txt"}};
  for (const auto& [charset, written, meant] : names) {
    // The binding is captured through a new reference because C++17 does not let a lambda capture
    // a structured binding by name.
    const auto parameter = [&written = written](const std::string& name) {
      std::string text = name + written;
      // For "filename" the row "*0*=iso-8859-1''%D0;\r\n {}*1*=%9F.txt" becomes
      // "filename*0*=iso-8859-1''%D0;\r\n filename*1*=%9F.txt". Only the first "{}" is replaced.
      if (const std::size_t again = text.find("{}"); again != std::string::npos)
        text.replace(again, 2, name);
      return text;
    };
    const std::string begin =
        "Content-Type: multipart/mixed; boundary=b\r\n\r\n--b\r\n"
        "Content-Type: text/plain; charset=" +
        charset + "\r\n\r\nHi\r\n--b\r\n";
    const ParsedFile mail(begin + "Content-Type: application/x; " + parameter("name") +
                          "\r\nContent-Disposition: attachment; " + parameter("filename") +
                          "\r\n\r\nx\r\n--b--\r\n");
    const PARSE822_PART* const file = mail.message->parts->next;
    EXPECT_STREQ(file->fileName, meant) << charset << " " << written;
    EXPECT_STREQ(file->secondName, meant) << charset << " " << written;
  }
}

// One row of the RealMail suite. The name becomes part of the test's name, so it must be unique
// and consist of letters and digits. The default for html is what htmlBody() returns when
// Parse822_GetBody gives 255, so rows without a page to show leave it out.
struct Sample {
  const char* name;
  std::string mail;
  std::string parts;  // or the body of a message without parts
  std::string html = "result 255";
};
// GoogleTest finds this by its argument's type and prints the short name instead of the whole
// mail.
void PrintTo(const Sample& sample, std::ostream* out) { *out << sample.name; }

class RealMail : public testing::TestWithParam<Sample> {};

TEST_P(RealMail, IsReadAsFarAsItCanBe) {
  ParsedFile mail(GetParam().mail);
  EXPECT_EQ(mail.message->body ? mail.message->body : mail.parts(), GetParam().parts);
  EXPECT_EQ(mail.htmlBody(), GetParam().html);
}

// The boundary "=b" needs its quotation marks, since "=" may not stand in a bare parameter value.
// The samples separate their parts with "--=b" accordingly.
std::string multipart(const std::string& subtype, const std::string& parts) {
  return "Content-Type: multipart/" + subtype + "; boundary=\"=b\"\r\n\r\n" + parts;
}

// Opens one multipart inside another and closes none. Each level has its own boundary, b0, b1 and
// so on, so that no line can be taken for the boundary of an outer level. The text "deep" follows
// an empty header in the innermost one.
std::string nested(int depth) {
  std::string mail;
  for (int i = 0; i < depth; ++i) {
    const std::string boundary = "b" + std::to_string(i);
    mail +=
        "Content-Type: multipart/mixed; boundary=" + boundary + "\r\n\r\n--" + boundary + "\r\n";
  }
  return mail + "\r\ndeep\r\n";
}

// Line ends are unified after decoding: YQpiDWMNCmQ= holds a\nb\rc\r\nd and comes out with \r\n
// three times. Text added behind a page is escaped only once it is decoded, since the two bytes
// "<&" between ISO-2022-JP signs are the one letter 痔. The charset that a page names is rewritten
// to utf-8, as the output is in UTF-8. Local addresses become about:blank only in the written
// page, never in the part, and "src=" inside quotes, comments, scripts or plain text is left
// alone.
INSTANTIATE_TEST_SUITE_P(
    MailParser, RealMail,
    testing::Values(
        Sample{"Nothing", "", ""}, Sample{"HeaderWithoutEnd", "Subject: x\r\nFrom: a@b.c", ""},
        Sample{"TextInAnUnknownCharset",
               "Content-Type: text/plain; charset=klingon\r\n\r\n\xE9t\xE9\r\n", "été\r\n"},
        Sample{"Utf8ThatSaysItIsLatin", "Content-Type: text/plain; charset=iso-8859-1\r\n\r\né\r\n",
               "é\r\n"},
        Sample{"BoundaryThatNeverEnds",
               multipart("mixed",
                         "--=b\r\n\r\nHi\r\n--=b\r\nContent-Type: image/gif; name=a.gif\r\n"
                         "Content-Transfer-Encoding: base64\r\n\r\nR0lG"),
               "text/plain 01 -=Hi\nimage/gif 02 a.gif=GIF\n"},
        Sample{"Utf8WithALatinLineOfTheServer",
               "Content-Type: text/plain; charset=utf-8\r\n\r\nüß\r\n\xFC\r\n", "üß\r\nü\r\n"},
        Sample{"LineEndsOfOtherSystems",
               "Content-Transfer-Encoding: base64\r\n\r\nYQpiDWMNCmQ=\r\n", "a\r\nb\r\nc\r\nd"},
        // Some programs show them so, and an answer marks each line that it quotes.
        Sample{"LineEndsThatFewKnow",
               "Content-Type: text/plain; charset=utf-8\r\n\r\na\u2028b\u2029c\u0085d\ve\ff",
               "a\r\nb\r\nc\r\nd\r\ne\r\nf"},
        Sample{"PathWrittenAsItIs",
               multipart("mixed",
                         "--=b\r\nContent-Type: text/x; name=\"D:\\my plans\\a b.txt\"\r\n"
                         "Content-Disposition: attachment; filename=\"C:\\Plans\\new\\a b.txt\"; "
                         "size=1\r\n\r\nx\r\n--=b--\r\n"),
               "text/x 03 a b.txt=x\n"},
        Sample{"ZerosEndNoText", std::string("\r\na\0b\r\n", 7), "ab\r\n"},
        Sample{"BoundaryThatNeverComes", multipart("mixed", "just text\r\n"),
               "text/plain 01 -=just text\r\n\n"},
        Sample{"AnotherBoundaryThanTheHeaderSays",
               multipart("mixed",
                         "In parts\r\n--=c\r\nContent-Type: text/plain\r\n\r\nHi\r\n--=c\r\n"
                         "Content-Type: image/gif; name=a.gif\r\n\r\nGIF\r\n--=c--\r\n"),
               "text/plain 01 -=Hi\nimage/gif 02 a.gif=GIF\n"},
        Sample{"PageThatNamesItsCharsetItself",
               "Content-Type: text/html\r\n\r\n<meta content='text/html; charset=koi8-r'>\xF0",
               "text/html 11 -=<meta content='text/html; charset=utf-8'>П\n",
               "<meta content='text/html; charset=utf-8'>П"},
        Sample{"PageThatOnlySaysItsLettersHaveTwoBytes",
               "Content-Type: text/html; charset=iso-8859-1\r\n\r\n<meta charset=unicode>\xFC",
               "text/html 11 -=<meta charset=utf-8>ü\n", "<meta charset=utf-8>ü"},
        Sample{"TextWithAnEmptyDisposition",
               multipart("mixed",
                         "--=b\r\nContent-Disposition:\r\n\r\nHi\r\n--=b\r\nContent-Disposition: ;"
                         " filename=a.txt\r\n\r\nx\r\n--=b--\r\n"),
               "text/plain 01 -=Hi\ntext/plain 03 a.txt=x\n"},
        Sample{"Base64WithoutItsEnd", "Content-Transfer-Encoding: base64\r\n\r\nSGVsbG8\r\n",
               "Hello"},
        Sample{"PartWithoutAnEmptyLineBeforeItsText",
               multipart("mixed",
                         "--=b\r\nContent-Type: text/plain;\r\ncharset=utf-8\r\nTired of it?\r\n"
                         "\r\nCall us\r\n--=b\r\nContent-Type: text/x; name=a.txt\r\n\r\n"
                         "-- \r\nBob: a\r\nb\r\n--=b--\r\n"),
               "text/plain 01 -=Tired of it?\r\n\r\nCall us\ntext/x 01 a.txt=-- \r\nBob: "
               "a\r\nb\n"},
        Sample{"TypeWithoutItsSecondHalf", "Content-Type: text; charset=koi8-r\r\n\r\n\xF0\r\n",
               "П\r\n"},
        Sample{"TypeWithoutASemicolon", "Content-Type: text/html charset=koi8-r\r\n\r\n\xF0\r\n",
               "text/html 11 -=П\r\n\n", "П\r\n"},
        Sample{"AttachedPageIsNoBody",
               multipart("mixed",
                         "--=b\r\n\r\nHi\r\n--=b\r\nContent-Type: text/html; charset=utf-8\r\n"
                         "Content-Disposition: attachment; filename=\"..\\\\..\\\\a.htm\"\r\n\r\n"
                         "\xC3\xA9\r\n--=b--\r\n"),
               "text/plain 01 -=Hi\ntext/html 03 ..\\..\\a.htm=\xC3\xA9\n"},
        Sample{"EnclosedMessageIsOnePart",
               multipart("mixed",
                         "--=b\r\n\r\nSee below\r\n--=b\r\nContent-Type: message/rfc822\r\n\r\n"
                         "Subject: inner\r\n\r\nHello\r\n--=b--\r\n"),
               "text/plain 01 -=See below\nmessage/rfc822 0A -=Subject: inner\r\n\r\nHello\n"},
        Sample{
            "HtmlIsTheBetterForm",
            multipart("alternative",
                      "--=b\r\n\r\nplain\r\n--=b\r\nContent-Type: text/html; charset=utf-8\r\n\r\n"
                      "<meta http-equiv=x content=\"text/html; charset=utf-8\">éЖ\r\n"
                      "--=b--\r\n"),
            "text/plain 01 -=plain\n"
            "text/html 31 -=<meta http-equiv=x content=\"text/html; charset=utf-8\">éЖ\n",
            "<meta http-equiv=x content=\"text/html; charset=utf-8\">éЖ"},
        Sample{"InvitationIsAFileForACalendar",
               multipart("alternative",
                         "--=b\r\nContent-Type: text/html\r\n\r\n<p>Come!</p>\r\n--=b\r\n"
                         "Content-Type: text/calendar; method=REQUEST\r\n\r\n"
                         "BEGIN:VCALENDAR\r\n--=b--\r\n"),
               "text/html 11 -=<p>Come!</p>\ntext/calendar 03 -=BEGIN:VCALENDAR\n", "<p>Come!</p>"},
        Sample{"TextBehindTheHtmlIsShownToo",
               multipart("mixed",
                         "--=b\r\nContent-Type: text/html\r\n\r\n<p>a</p>\r\n--=b\r\n\r\n"
                         "a < b & c\r\n--=b--\r\n"),
               "text/html 11 -=<p>a</p>\ntext/plain 01 -=a < b & c\n",
               "<p>a</p><PRE>a &lt; b &amp; c</PRE>"},
        // Between the signs of ISO-2022-JP there are bytes that mean "<" and "&" elsewhere.
        Sample{"AndInItsOwnLetters",
               multipart("mixed",
                         "--=b\r\nContent-Type: text/html\r\n\r\n<p>a</p>\r\n--=b\r\n"
                         "Content-Type: text/plain; charset=iso-2022-jp\r\n\r\n"
                         "<\x1B$B<&\x1B(B>\r\n--=b--\r\n"),
               "text/html 11 -=<p>a</p>\ntext/plain 01 -=<痔>\n", "<p>a</p><PRE>&lt;痔></PRE>"},
        Sample{"NoFilesOfThisComputer",
               "Content-Type: text/html\r\n\r\n<img src=\"C:\\a.gif\"><img src='file:///C:/b.gif'>"
               "<img src=http://x.org/c.gif>",
               "text/html 11 -=<img src=\"C:\\a.gif\"><img src='file:///C:/b.gif'>"
               "<img src=http://x.org/c.gif>\n",
               "<img src=\"about:blank\"><img src='about:blank'><img src=http://x.org/c.gif>"},
        Sample{
            "NorThoseThatHideBehindQuotes",
            "Content-Type: text/html\r\n\r\n<p title=\"src='\">src='<!-- src=' --><script>'<a src='"
            "</script></p><img alt=' src=b' src=C:\\a.gif>",
            "text/html 11 -=<p title=\"src='\">src='<!-- src=' --><script>'<a src='"
            "</script></p><img alt=' src=b' src=C:\\a.gif>\n",
            "<p title=\"src='\">src='<!-- src=' --><script>'<a src='"
            "</script></p><img alt=' src=b' src=about:blank>"}),
    [](const auto& sample) { return sample.param.name; });

// Of a hundred references the first and the last twenty stay, and the message's own ID is added
// behind them: <0@x>, then <80@x> to <99@x>, then <me@x>. Without References the ID in In-Reply-To
// is used, and with no Message-ID nothing is added.
TEST(MailParser, KnowsWhatAMessageAnswers) {
  std::string many;
  for (int i = 0; i < 100; ++i) many += "<" + std::to_string(i) + "@x>\r\n ";
  const ParsedFile mail("Message-ID: <me@x>\r\nReferences: " + many + "\r\n\r\n");
  EXPECT_THAT(mail.message->references, testing::StartsWith("<0@x> <80@x> <81@x>"));
  EXPECT_THAT(mail.message->references, testing::EndsWith("<99@x> <me@x>"));
  const ParsedFile first("In-Reply-To: <a@x>\r\n\r\n");
  EXPECT_STREQ(first.message->references, "<a@x>");
}

// A call per level would use up the stack at these depths, in parsing or in destroying the result,
// and both happen here. For the first two mails the check is the zero result in the ParsedFile
// constructor.
TEST(MailParser, SurvivesMailThatIsAllHeaderOrAllDepth) {
  const ParsedFile deep(nested(20'000));
  std::string letters;
  for (int i = 0; i < 200'000; ++i) letters += "Content-Type: message/rfc822\r\n\r\n";
  const ParsedFile enclosed(letters);
  const ParsedFile wide("To: " + std::string(3'000'000, ',') +
                        "\r\nSubject: " + std::string(3'000'000, 'x') + "\r\n\r\n");
  // A long subject must come through whole, not cut at some limit.
  EXPECT_EQ(std::string(wide.message->subject).size(), 3'000'000u);
}

// Each group of addresses may hold others.
TEST(MailParser, SurvivesGroupsWithinGroups) {
  std::string groups;
  for (int i = 0; i < 500'000; ++i) groups += "a:";
  // The nested groups come closed by one semicolon, then unclosed in a folded field with a space
  // before its colon, then in the header of an enclosed message. The Subject stands before them,
  // so it shows that the rest of the mail is still read.
  for (const std::string& mail :
       {"Subject: x\r\nTo: " + groups + ";\r\n\r\nHello",
        "Subject: x\r\nTO :" + groups.substr(0, 2'000) + "\r\n\t" + groups + "\r\n\r\nHello",
        "Subject: x\r\nContent-Type: message/rfc822\r\n\r\nFrom: " + groups + "\r\n\r\nHello"}) {
    EXPECT_STREQ(ParsedFile(mail).message->subject, "x");
    Store store;
    // The three mails differ in size, so each one gets a folder of its own.
    store.open(store.addFolder("Qvnt\\" + std::to_string(mail.size())));
    const DWORD message = store.add(mail);
    EXPECT_EQ(store.extract(message), mail);
    EXPECT_EQ(store.subjectOf(message), "x");
  }
  // The same long run of colons as a style: a page without pictures has to come back unchanged.
  const std::string page = "<p style='" + groups + "'>";
  ParsedFile mail("Content-Type: text/html\r\n\r\n" + page);
  EXPECT_EQ(mail.htmlBody(), page);
}

// Whoever goes through the page anew for each of them is at it for minutes.
TEST(MailParser, TakesMillionsOfPicturesAsTheyCome) {
  // The pieces are addresses outside a tag, tags that never close, and bare words that only look
  // like the start of an address. "src" alone is repeated 200,000 times. The part with Content-ID
  // <a> makes "cid:a" a picture that really exists.
  for (const char* piece : {"src=a ", "<img src=\"cid:a\"", "src", "cid:a ", "<a src='x'"}) {
    std::string page;
    while (page.size() < 600'000) page += piece;
    ParsedFile mail(multipart("related", "--=b\r\nContent-Type: text/html\r\n\r\n" + page +
                                             "\r\n--=b\r\nContent-Type: image/gif\r\n"
                                             "Content-ID: <a>\r\n\r\nGIF\r\n--=b--\r\n"));
    // Replacing addresses changes the length, so only a lower bound is checked. No time limit is
    // asserted; a slow search shows itself by the length of the run.
    EXPECT_GT(mail.htmlBody().size(), 200'000u) << piece;
  }
}

// None of the 400,000 opening brackets is ever closed. Looking for the end anew at each one would
// pass over about a million characters on average, some 400 thousand million steps in all.
TEST(MailParser, LooksForTheEndOfACommentOnlyNowAndThen) {
  std::string values;
  for (int i = 0; i < 400'000; ++i) values += "; a=(";
  EXPECT_STREQ(ParsedFile("Subject: x\r\nContent-Disposition: inline" + values + "\r\n\r\nHello")
                   .message->subject,
               "x");
}

TEST(MailParser, WritesAPageWithItsPictures) {
  ParsedFile mail(multipart(
      "related",
      "--=b\r\nContent-Type: text/html\r\n\r\n<img src=\"cid:1@x\"><img src=\"cid:2@x\">\r\n"
      "--=b\r\nContent-Type: image/gif\r\nContent-ID: <1@x>\r\n"
      "Content-Disposition: inline; filename=\"..\\\\a b.gif\"\r\n\r\none\r\n"
      "--=b\r\nContent-Type: image/gif\r\nContent-ID: <2@x>\r\n\r\ntwo\r\n"
      "--=b\r\nContent-Type: image/gif\r\nContent-ID: <3@x>\r\n\r\nnot shown\r\n--=b--\r\n"));
  // The pictures are numbered in the order of the page. Of the sender's name only the last piece
  // is used, with the space made an underscore, so "..\a b.gif" becomes "1-a_b.gif"; a picture
  // without a name is called "picture".
  EXPECT_EQ(mail.htmlBody(), "<img src=\"1-a_b.gif\"><img src=\"2-picture.gif\">");
  // The third picture is named nowhere in the page, so after the page is written it must still be
  // listed as a file with its flag 02.
  EXPECT_THAT(mail.parts(), testing::HasSubstr("image/gif 02 -=not shown"));
  const std::string file = mail.body->file;
  const std::string folder = file.substr(0, file.rfind('\\'));
  EXPECT_EQ(contentOf(folder + "\\1-a_b.gif"), "one");
  char temporary[MAX_PATH] = "";
  GetTempPath(sizeof temporary, temporary);
  // GetTempPath ends its path with a backslash, hence the +1 that keeps it here. The folder has to
  // lie directly in the temporary one.
  EXPECT_EQ(folder.substr(0, folder.rfind('\\') + 1), temporary);
  EXPECT_EQ(folder.find(".TMP"), std::string::npos);
}

TEST(MailParser, FindsPicturesByTheAddressesThatTheyCameFrom) {
  const auto picture = [](const std::string& location, const std::string& content) {
    return "--=b\r\nContent-Type: image/gif\r\nContent-Location: " + location + "\r\n\r\n" +
           content + "\r\n";
  };
  ParsedFile mail(multipart(
      "related",
      "--=b\r\nContent-Type: text/html\r\n\r\n<img src=\"http://x.org/a.gif?b=1&amp;c=2\">"
      "<td background=pics/b.gif><img src='file:///C:/page/c.gif'><img src=d.gif>\r\n" +
          picture("http://x.org/\r\n a.gif?b=1&c=2", "one") +
          picture("http://x.org/pics/b.gif", "two") + picture("file:///C:/page/c.gif", "three") +
          picture("other.gif", "four") + "--=b--\r\n"));
  // An address is compared after &amp; is decoded and the fold in Content-Location is removed. The
  // relative pics/b.gif finds its picture although the page gives no address of its own, and a
  // file: address that belongs to a part is replaced by that picture and not by about:blank. The
  // quotation marks stay as the page had them, and d.gif, which matches no part, is left alone.
  EXPECT_EQ(mail.htmlBody(),
            "<img src=\"1-picture.gif\"><td background=2-picture.gif><img src='3-picture.gif'>"
            "<img src=d.gif>");
  EXPECT_THAT(mail.parts(), testing::HasSubstr("image/gif 02 -=four"));
  const std::string file = mail.body->file;
  EXPECT_EQ(contentOf(file.substr(0, file.rfind('\\')) + "\\2-picture.gif"), "two");
}

TEST(MailParser, SavesPartsDecodedAndAsTheyCame) {
  const ParsedFile mail(
      "Content-Type: application/x-tool\r\nContent-Transfer-Encoding: base64\r\n\r\nAAEC/w==\r\n");
  EXPECT_EQ(Parse822_SaveDecodedPart(mail.message->parts, "C:\\decoded"), 0);
  // The length is given because the content begins with a zero byte, at which a plain literal
  // would end.
  EXPECT_EQ(contentOf("C:\\decoded"), std::string("\0\1\2\xFF", 4));
  EXPECT_EQ(Parse822_SavePart(mail.message->parts, "C:\\raw"), 0);
  // SavePart writes the base64 text as it stood in the mail, with its line end, where
  // SaveDecodedPart wrote the four bytes.
  EXPECT_EQ(contentOf("C:\\raw"), "AAEC/w==\r\n");
  EXPECT_EQ(Parse822_SavePart(mail.message->parts, "C:\\no such folder\\raw"), PARSE822_FAILED);
}

}  // namespace
