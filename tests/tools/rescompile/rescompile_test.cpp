/*
 * Feeds small resource scripts to the parser and compares what comes out as text. A fixture writes
 * the scripts and the files they name into the session's folder, then returns either the numbers
 * of the resources or the error message. So good and faulty scripts are checked through the same
 * function.
 */
#include <gmock/gmock.h>

#include <fstream>

#include "platform/kernel/processes/session.h"
#include "tools/rescompile/parser.h"

using namespace rescompile;

namespace {

class ResourceCompiler : public testing::Test {
 protected:
  void write(const std::string& name, const std::string& text) {
    std::ofstream(folder_ + name) << text;
  }
  // The resources' numbers, or the error behind the folder's name.
  std::string compile(const std::string& text) {
    // Every call overwrites main.rc, while files written before by a test stay and can be
    // included.
    write("main.rc", text);
    try {
      Source source({});
      ResourceParser parser(source, Tokens(source.read(folder_ + "main.rc")));
      parser.parse();
      std::string numbers;
      // A blank follows each number, the last one too, hence "10 11 13 " in the test.
      for (const auto& resource : parser.resources())
        numbers += std::to_string(resource.item.name) + " ";
      return numbers;
    } catch (const SourceError& error) {
      // The message begins with the file's full path. Cutting off the folder leaves "main.rc:2:
      // ...", which doesn't depend on where the session lies.
      return std::string(error.what()).substr(folder_.size());
    }
  }
  std::string folder_ = platform::sessionFolder() + "/";
};

}  // namespace

// SECOND comes to 10 + 1 = 11. THIRD is not defined, so 12 is skipped, and FIRST == 10 then takes
// 13 and leaves out 14. The header is included twice and holds a C declaration, and neither may
// disturb the result.
TEST_F(ResourceCompiler, ReadsHeadersAndConditions) {
  write("numbers.h",
        "#pragma once\n#define FIRST 10\n#define SECOND (FIRST + 1) /* next */\nint x;\n");
  EXPECT_EQ("10 11 13 ", compile(R"(
#include "numbers.h"
#include "numbers.h"
STRINGTABLE BEGIN
  FIRST "a" // a comment "with quotes"
  SECOND "b"
#if defined(THIRD) && THIRD > 2
  12 "c"
#elif FIRST == 10
  13 "d"
#else
  14 "e"
#endif
END)"));
}

TEST_F(ResourceCompiler, SaysWhereATextIsWrong) {
  // Includes itself, so the error must name loop.h and not the main.rc that began the chain.
  write("loop.h", "#include \"loop.h\"\n");
  write("text.bmp", "no picture");
  const struct {
    const char* text;
    const char* error;
  } cases[] = {
      {"STRINGTABLE BEGIN\n 5 \"open\n END", "main.rc:2: the text has no closing quote"},
      {"STRINGTABLE BEGIN\n 5 \"a\"\n 5 \"b\" END",
       "main.rc:3: string 5 of this type is there already"},
      {"STRINGTABLE BEGIN 5 \"a\"", "main.rc:1: here belongs END, not the end of the file"},
      {"\n\n1 DIALOG 0, 0, 10, 10 STYLE WS_POPUPP BEGIN END",
       "main.rc:3: nobody defined WS_POPUPP"},
      {"1 DIALOG 0, 0, 10, 10\nBEGIN\n  PUSHBUTON \"OK\", 1, 2, 3, 4, 5\nEND",
       "main.rc:3: here belongs a control or END, not \"PUSHBUTON\""},
      {"1 BITMAP text.bmp", "main.rc:1: text.bmp is no bitmap"},
      {"1 ICON \"gone.ico\"", "main.rc:1: there is no file gone.ico"},
      {"#include \"loop.h\"", "loop.h:1: files include each other"},
      {"#ifdef A\n", "main.rc:1: an #if has no #endif"},
      {"70000 RCDATA { 1 }", "main.rc:1: 70000 is no number from 1 to 65535"},
      {"1 MENU { MENUITEM \"a\" }", "main.rc:1: here belongs \",\", not \"}\""}};
  // A script wrongly accepted gives a list of numbers here, which can't equal the message.
  for (const auto& [text, error] : cases) EXPECT_EQ(error, compile(text)) << text;
}
