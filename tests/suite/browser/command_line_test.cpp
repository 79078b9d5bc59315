// The shell's command line, and how it reaches the program that signs on.
#include "suite/browser/command_line.h"

#include <gtest/gtest.h>

TEST(CommandLine, NamesAKindOfDocument) {
  struct Case {
    LPCSTR line;
    UINT number;
    LPCSTR name;
  };
  // Only a slash or dash at the start of a word opens a switch, so the /o:b inside the address is
  // ignored. "600" becomes a number, while "0" is kept as a name, since number 0 means that none
  // was given.
  for (const Case& each : {Case{"/o:600", 600, ""}, Case{"-x /O:MAILBOX /checkmail", 0, "MAILBOX"},
                           Case{"/o:0", 0, "0"}, Case{"/o:", 0, ""}, Case{"http://a/o:b", 0, ""}}) {
    const TemplateWish wish = findTemplateWish(each.line);
    EXPECT_EQ(wish.number, each.number) << each.line;
    EXPECT_STREQ(wish.name, each.name) << each.line;
  }
}

TEST(CommandLine, SwitchesOfTheStart) {
  CCmdLineInfo info;
  // The second argument says whether the word came with a switch sign. An address that ends in
  // debug is none, nor is a longer word such as Files that merely begins with f.
  info.ParseParam("http://x/debug", FALSE, FALSE);
  info.ParseParam("Files", TRUE, FALSE);
  EXPECT_FALSE(info.m_bDebug || info.m_bForSettings || info.m_bTemplate);
  info.ParseParam("f", TRUE, FALSE);
  info.ParseParam("debug", FALSE, FALSE);
  info.ParseParam("o:mailbox", TRUE, TRUE);
  EXPECT_TRUE(info.m_bDebug && info.m_bForSettings && info.m_bTemplate);
  EXPECT_STREQ(info.m_strTemplate, "mailbox");
}

// What remains keeps its spelling, even the two spaces inside the quotes.
TEST(CommandLine, OnlyWholeWordsAreSwitches) {
  for (const auto& [line, rest] : {std::pair{"http://h/Files/a.htm", "http://h/Files/a.htm"},
                                   {"/F http://h/Files/a.htm", "http://h/Files/a.htm"},
                                   {"/f \"C:\\my  debug.eml\"", "\"C:\\my  debug.eml\""},
                                   {"debug", ""},
                                   {"-debug /o:550", "/o:550"}})
    EXPECT_STREQ(withoutStartSwitches(line), rest) << line;
}

TEST(CommandLine, GoesOnAsOneArgument) {
  for (const auto& [line, quoted] :
       {std::pair{"", ""},
        {"http://x/", "\"http://x/\""},
        {"\"C:\\a b.eml\"", "\"C:\\a b.eml\""},
        {"C:\\mail\\", "\"C:\\mail\\\\\""},
        {"\"http://x/\" /Ucalc.exe", "\"\\\"http://x/\\\" /Ucalc.exe\""}})
    EXPECT_STREQ(quoteCommandLine(line), quoted) << line;
}
