// Mail that was written to break whoever reads it: each goes the whole way of a mail in time.
#include <sys/resource.h>

#include "tests/suite/postcore/mailbox.h"
#include "tests/support/patience.h"

namespace {

// Reserving the full length first keeps long texts from being copied again and again as they grow.
std::string times(std::size_t count, const std::string& piece) {
  std::string text;
  text.reserve(count * piece.size());
  for (std::size_t i = 0; i < count; ++i) text += piece;
  return text;
}

// The header's lines each bring their own line end, and the test puts the empty line between
// header and body. The name only tells in messages which mail it was.
struct THostileMail {
  const char* name;
  std::string header;
  std::string body;
};

// Everything grows with n, so that work which rises faster than the length shows up as lost time.
// Costlier pieces are repeated less: for n = 1000 there are 250 header pieces, 62 Received lines,
// 15 parts and 3 nested levels.
std::vector<THostileMail> hostileMails(std::size_t n) {
  // The empty text serves as a header with no lines at all: such a mail begins with the empty
  // line.
  const std::string html = "Content-Type: text/html\r\n", text;
  const std::string mixed = "Content-Type: multipart/mixed; boundary=b\r\n";
  std::vector<THostileMail> mails;
  // Tags, comments, quotes and entities that are opened n times and mostly never closed make a
  // parser nest deeply or search to the end again and again.
  for (const char* piece : {"<div>",
                            "<a href=x>",
                            "<table><tr><td>",
                            "&",
                            "&#9;",
                            "&#x1F600;",
                            "<!--",
                            "<style>",
                            "<style></style",
                            "<script",
                            "<img src='",
                            "<img src=cid:a>",
                            "<p title=\"src='\">",
                            "<",
                            ">",
                            "</p>",
                            "<svg><title>",
                            "<textarea>",
                            "\"",
                            "=\r\n",
                            "<br>",
                            "<base href='C:\\'>",
                            "<b/src=x/>"})
    mails.push_back({piece, html, times(n, piece)});
  // Without a content type these go the way of plain text: pieces of addresses and links, odd line
  // ends, broken UTF-8, and beginnings of parts or encoded files that never follow.
  for (const char* piece :
       {"@", "a@b.c ", "www.", "http://", "http://a ", " ", "\t", "\r\n", "\n", "\r", ".\r\n", "> ",
        "<HTML>", "--b\r\n", "\xD0\x96", "\xFF", "begin 644 x\r\n", "a.", "ftp.@"})
    mails.push_back({piece, text, times(n, piece)});
  mails.push_back({"zeros", text, std::string(n, '\0')});
  // Each of the 14 fields meets each of the 17 pieces, even where the two don't belong together.
  // The piece ending in a line break and a space makes one field folded over many lines.
  for (const char* name :
       {"To: ", "From: ", "Cc: ", "Reply-To: ", "Subject: ", "Date: ", "Message-ID: ",
        "References: ", "Content-Type: ", "Content-Disposition: ", "Received: ", "X-Loop: ",
        "Auto-Submitted: ", "Content-ID: "})
    for (const char* piece :
         {"a@b.c, ", "a <a@b.c>,\r\n ", "\"", "(", "<", "=?utf-8?Q?a?= ", "=?utf-8?B?", "a:", "a:;",
          "\\", ";a=b", "; name*0*=utf-8''a", "[", "x", ",", "<a@b> ", "@a,"})
      mails.push_back({piece, name + times(n / 4, piece) + "\r\n", "Hello"});
  mails.push_back({"header lines", times(n / 4, "X-a: b\r\n"), "Hello"});
  mails.push_back({"received",
                   times(n / 16, "Received: from a by b; Mon, 14 May 2001 18:03:27 +0000\r\n"),
                   "Hello"});
  // The closing boundary is missing in this and the following mails with parts, so the last part
  // ends only with the mail.
  mails.push_back(
      {"parts", mixed,
       times(n / 64, "--b\r\nContent-Disposition: attachment; filename=a.txt\r\n\r\nx\r\n")});
  mails.push_back({"texts", mixed, times(n / 64, "--b\r\n\r\nx\r\n")});
  mails.push_back(
      {"pages", mixed, times(n / 64, "--b\r\nContent-Type: text/html\r\n\r\n<p>x\r\n")});
  // All pictures share one Content-ID, so the single reference in the page fits every one of them.
  mails.push_back(
      {"pictures", "Content-Type: multipart/related; boundary=b\r\n",
       "--b\r\nContent-Type: text/html\r\n\r\n<img src=cid:a>\r\n" +
           times(n / 256, "--b\r\nContent-Type: image/gif\r\nContent-ID: <a>\r\n\r\nGIF\r\n")});
  std::string nested = "Hello", letters = "Hello";
  // Both are built from the inside out: each turn wraps what is there in another level. With n =
  // 1000 the boundaries are 2, 1 and 0, from the outside in.
  for (std::size_t i = 0; i < n / 256; ++i) {
    const std::string boundary = std::to_string(i);
    nested = "Content-Type: multipart/alternative; boundary=" + boundary + "\r\n\r\n--" + boundary +
             "\r\n" + nested;
    letters = "Content-Type: message/rfc822\r\n\r\n" + letters;
  }
  // The outermost header is cut off at the first empty line. The + 2 keeps the line end of its
  // last line, and the + 4 skips the empty line, which the test adds again.
  mails.push_back({"nested", nested.substr(0, nested.find("\r\n\r\n") + 2),
                   nested.substr(nested.find("\r\n\r\n") + 4)});
  mails.push_back({"letters", "Content-Type: message/rfc822\r\n", letters});
  // The text holds something for several sets at once: a plus sign that begins encoded text in
  // UTF-7, an escape that switches ISO-2022-JP to two bytes, and a byte above 127. Unknown and
  // empty names of sets come too.
  for (const char* set : {"utf-7", "utf-16", "utf-32", "iso-2022-jp", "x", "big5", "", "\"\""})
    mails.push_back({set, std::string("Content-Type: text/plain; charset=") + set + "\r\n",
                     times(n / 4, "+AG\x1B$B\xE4")});
  // The same text is broken in a different way for each encoding. In quoted-printable it has an
  // escaped equals sign and a soft line break.
  for (const char* encoding : {"base64", "quoted-printable", "x-uuencode", "8bit", "binary", "x"})
    mails.push_back({encoding, std::string("Content-Transfer-Encoding: ") + encoding + "\r\n",
                     times(n / 4, "=3D=\r\nM#@")});
  return mails;
}

// How often this thread has waited for something, such as the disk.
std::int64_t waits() {
  // Counts voluntary context switches: the times this thread gave up the processor by itself, not
  // those when its time was up. Only this thread's waits are seen.
  rusage usage{};
  getrusage(RUSAGE_THREAD, &usage);
  return usage.ru_nvcsw;
}

// Each is a file while the mail is open. To wait for the disk with each would take many seconds.
TEST(HostileMail, WithThousandsOfPicturesOpensInTime) {
  constexpr int count = 20'000;
  std::string mail =
                  "Content-Type: multipart/related; boundary=b\r\n\r\n--b\r\n"
                  "Content-Type: text/html\r\n\r\n",
              parts;
  for (int i = 0; i < count; ++i) {
    const std::string id = std::to_string(i);
    // The page refers to every picture by its Content-ID, so none can be passed over when the mail
    // is opened.
    mail += "<img src=cid:" + id + ">\r\n";
    parts += "--b\r\nContent-Type: image/gif\r\nContent-ID: <" + id + ">\r\n\r\nGIF\r\n";
  }
  Mailbox mailbox;
  const DWORD message = mailbox.add(1, CString(mail + parts));
  const std::int64_t before = waits();
  CString file;
  ASSERT_TRUE(mailbox.engine.GetMessageMgr().OpenMessage(1, message, file));
  // 19999 is the ID of the last picture, so the page has been worked through to its end. Find
  // gives -1 if the text is missing.
  EXPECT_GE(contentOf(file).Find("19999-"), 0);
  mailbox.engine.GetMessageMgr().CloseMessage(1, message);
  // The count is taken after closing, so removing the files is included. 20000 pictures may cost
  // fewer than 5000 waits, less than one for every four.
  EXPECT_LT(waits() - before, count / 4);
}

TEST(HostileMail, IsStoredReadAndAnsweredInTime) {
  Mailbox mailbox;
  CMessageMgr& messages = mailbox.engine.GetMessageMgr();
  RewriteFile("C:\\away.txt", "I am away.");
  CFilterRules rules;
  // No mail here contains "granny", so both rules apply to each one, and their conditions make the
  // filter search body and headers in full. As neither rule stops the others, every mail is both
  // forwarded and answered.
  for (const CFilterAction& action : {CFilterAction(filterForward, 0, "bob@x.org"),
                                      CFilterAction(filterReply, 0, "C:\\away.txt")}) {
    rules.GetRules().AddTail(new CFilterRule);
    rules.GetRules().GetTail()->AddCondition(
        {filterUserTest, filterBody, filterDoesNotContain, "granny"});
    rules.GetRules().GetTail()->AddCondition(
        {filterUserTest, filterHeaders, filterDoesNotContain, "granny"});
    rules.GetRules().GetTail()->SetAction(action);
    rules.GetRules().GetTail()->SetStopIfActionTaken(FALSE);
  }
  ASSERT_TRUE(mailbox.engine.SaveFilterRules(&rules));
  const char* const wanted = getenv("QUORVANTA_TEST_HOSTILE");
  int count = 0, slow = 0;
  // The environment variable sets the n for hostileMails(). The default of 1000 keeps the usual
  // run short.
  for (const auto& [name, header, body] :
       hostileMails(wanted ? std::strtoul(wanted, nullptr, 10) : 1000)) {
    ++count;
    // Printed before the work begins, so that the last line names the mail if the program hangs or
    // crashes.
    if (wanted) fprintf(stderr, "%s%.20s...\n", name, header.c_str());
    const DWORD begin = GetTickCount();
    const CString mail(header + "\r\n" + body);
    mailbox.receive(mail);
    CMessageIDs all;
    mailbox.engine.GetMailFolderTree().GetMessageIDs(1, all);
    // The folder is emptied after each mail, so the last message in it is the one just received.
    const DWORD message = all.GetTail();
    CMessageInfo* info = nullptr;
    CString file;
    ASSERT_TRUE(messages.GetRawMessageInfo(1, message, info, file)) << name;
    // What is stored must come back byte for byte, however broken the mail is.
    EXPECT_TRUE(contentOf(file) == mail) << name;
    DeleteFile(file);
    delete info;
    DWORD answer = 0;
    EXPECT_TRUE(
        messages.CreateAutoReplyInFolder(1, message, 2, FALSE, CString("C:\\away.txt"), answer))
        << name;
    CString path = "C:\\saved.txt", page = "C:\\saved.htm";
    EXPECT_TRUE(messages.SaveMessageToFile(1, message, path)) << name;
    EXPECT_TRUE(messages.SaveMessageToFile(1, message, page)) << name;
    // The time covers the whole way: receiving with both rules, reading back, answering and saving
    // twice. A slow mail is only counted here, so one run lists them all.
    const DWORD taken = GetTickCount() - begin;
    if (taken > 3000) {
      ++slow;
      printf("slow: %u ms for %s %.20s\n", taken, name, header.c_str());
    }
    // Folder 2 has gathered the answers. Without this clearing both folders would grow, and later
    // mails would be timed with the burden of earlier ones.
    for (const DWORD folder : {1, 2}) {
      CMessageIDs old;
      mailbox.engine.GetMailFolderTree().GetMessageIDs(folder, old);
      while (!old.IsEmpty()) messages.PermanentlyDeleteMessage(folder, old.RemoveHead());
    }
  }
  printf("%d hostile mails, %d slow\n", count, slow);
  EXPECT_EQ(slow, 0);
}

}  // namespace
