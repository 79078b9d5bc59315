/*
 * Checks how a mail text is split into lines, put together again and kept in a file. The splitting
 * tests go through linesOf, which also checks the way back, and the file tests compare error codes
 * and what happens to the caller's text.
 */
#include "suite/basekit/internet/mail_body.h"

#include "platform/kernel/files/files.h"
#include "tests/suite/basekit/support.h"

namespace {

constexpr char path[] = "C:\\body.txt";

// Each stored line must end in CR LF, and the stream must equal all lines joined. The line ends
// are then cut off to keep the expected lists short.
std::vector<std::string> linesOf(const std::string& text) {
  CMailBody body;
  body.BrakeMailStream(text.c_str());
  CString whole;
  body.MakeMailStream(whole);
  std::string together;
  std::vector<std::string> lines;
  for (std::string line : textsOf(body.GetMailBody())) {
    together += line;
    EXPECT_TRUE(line.ends_with("\r\n")) << line;
    lines.push_back(line.substr(0, line.size() - 2));
  }
  EXPECT_EQ(textOf(whole), together);
  return lines;
}

TEST(MailBody, EndsLinesWhereTheTextDoes) {
  using testing::ElementsAre;
  // Two bare line feeds make one line end, while two CR LF pairs keep the empty line between them.
  EXPECT_THAT(linesOf("a\n\nb"), ElementsAre("a", "b"));
  EXPECT_THAT(linesOf("a\r\n\r\nb"), ElementsAre("a", "", "b"));
  EXPECT_THAT(linesOf("a\rb\r\nc\r"), ElementsAre("a", "b", "c"));
  EXPECT_THAT(linesOf(""), ElementsAre());
}

TEST(MailBody, WrapsLongLinesAtBlanks) {
  std::string line(75, 'x');
  line[20] = line[64] = ' ';
  // The blank at 64 lies too far right, so the break falls at 20. The blank itself opens the next
  // line, whose 55 characters need no further break.
  EXPECT_THAT(linesOf(line), testing::ElementsAre(line.substr(0, 20), line.substr(20)));
  const std::string solid(130, 'y');
  // Without blanks the text is cut after 60 characters: 130 gives 60, 60 and 10.
  EXPECT_THAT(linesOf(solid),
              testing::ElementsAre(solid.substr(70), solid.substr(70), solid.substr(120)));
  line.assign(64, 'z');
  line[60] = ' ';
  EXPECT_THAT(linesOf(line), testing::ElementsAre(line.substr(0, 60), " zzz"));
}

TEST(MailBody, IsWrittenOverAProtectedFileToo) {
  EXPECT_EQ(WriteMailBody(path, "a long first text"), 0);
  SetFileAttributes(path, FILE_ATTRIBUTE_READONLY);
  EXPECT_EQ(WriteMailBody(path, "Dear all\r\n"), 0);
  EXPECT_EQ(readFile(path), "Dear all\r\n");
  CString text;
  EXPECT_EQ(ReadMailBody(path, text), 0);
  EXPECT_STREQ(text, "Dear all\r\n");
  EXPECT_EQ(WriteMailBody("C:\\nowhere\\body.txt", text), 3);
}

TEST(MailBody, TellsWhyNothingWasRead) {
  CString text = "before";
  EXPECT_EQ(ReadMailBody(path, text), 2);
  writeFile(path, "");
  // An empty file is an error of its own, and the caller's text stays.
  EXPECT_EQ(ReadMailBody(path, text), 13);
  EXPECT_STREQ(text, "before");
}

}  // namespace
