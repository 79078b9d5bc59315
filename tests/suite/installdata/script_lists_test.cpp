/*
 * Checks how the lists in an install script become entries: files, programs, shortcuts, media,
 * registration commands and messages. Each test writes a script through Script, which binds it at
 * once, then calls a getter and compares entries and result codes. Values that a script refers to
 * in the registry are written before the script is bound. The last test reads a list of 20,000
 * lines and reports the time.
 */
#include "platform/windows/manager/dialogs/dialogs.h"
#include "tests/bench/speed.h"
#include "tests/suite/installdata/support.h"

namespace {

// Blanks before an item go, those after it stay, and text between a closing quote and the next
// separator is dropped. A separator at the end opens one more empty item, so "," gives two items
// and an empty text gives one.
TEST(ScriptLists, SplitItemsAtSeparatorsOutsideQuotes) {
  const struct {
    LPCSTR text;
    std::vector<std::string> items;
  } cases[] = {{"\"a,b\"zz, c ,", {"a,b", "c ", ""}}, {"", {""}}, {" a", {"a"}}, {",", {"", ""}}};
  for (const auto& [text, expected] : cases) {
    CStringArray items;
    EXPECT_EQ(Script::SeparateItems(items, text, ','), 0);
    EXPECT_EQ(textsOf(items), expected) << text;
  }
  CStringArray items;
  // A quote that is never closed makes the whole text invalid, rather than running to the end of
  // it.
  EXPECT_EQ(Script::SeparateItems(items, "a, \"b", ','), E_INVALIDARG);
}

TEST(ScriptLists, TellWhichFilesToInstallAndWhere) {
  writeValue(suiteKey, "InstallDir", "C:\\Suite");
  Script script(
      "[Files]\n;comment\nmail.dl_=Disk 1,1234,{INSTALL_DIR},{SRC_DIR},mail.dll,pck opt\n"
      "bare.txt=,5\nbad.txt=Disk 1,none\nnever.txt=,7\n");
  CEntryList<CFileEntry> files;
  // The size "none" isn't a number, so reading stops at bad.txt with an error. The two entries
  // before it stay in the list, and never.txt isn't reached.
  EXPECT_EQ(script.GetSetupFiles(files), E_INVALIDARG);
  // The count goes by lines and doesn't check them: mail, bare, bad and never make 4, and the
  // comment line is left out.
  EXPECT_EQ(script.GetSetupFileCount(), 4u);
  ASSERT_EQ(files.GetCount(), 2);  // up to the bad line
  const CFileEntry& mail = files.GetHead();
  EXPECT_STREQ(mail.GetSourceFile(), "mail.dl_");
  EXPECT_STREQ(mail.GetDestPath(), "C:\\Suite");
  EXPECT_STREQ(mail.GetDestFile(), "mail.dll");
  EXPECT_EQ(mail.GetSize(), 1234u);
  EXPECT_EQ(mail.GetFlags(), 0x6u);
  EXPECT_EQ(files.GetTail().GetFlags(), 0u);
}

// The sections are numbered, and reading doesn't depend on a first one: here they begin with 2.
// Numbers out of range fall back to 1, as the 9 for GetWhen and the 7 for GetFailureExitCode show,
// while the 4 and the 2 are kept.
TEST(ScriptLists, TellWhichProgramsToRun) {
  Script script(
      "[Run Program2]\na.exe=C:\\,/x,4,3,Title,,7,Check\n"
      "[Run Program3]\nb.dll=C:\\,,9,N,,Install,2,\n"
      "[Check]\nc.exe=C:\\,,1,,,3\n[Two]\nc.exe=,,,,,\nd.exe=,,,,,\n");
  CEntryList<CRunProgramEntry> programs;
  ASSERT_EQ(script.GetRunPrograms(programs), 0);
  ASSERT_EQ(programs.GetCount(), 2);
  const CRunProgramEntry& program = programs.GetHead();
  EXPECT_EQ(program.GetWhen(), 4);
  EXPECT_EQ(program.GetExitCode(), 3);
  EXPECT_TRUE(program.GetWaitForExit());
  EXPECT_EQ(program.GetFailureExitCode(), 1);
  const CRunProgramEntry& function = programs.GetTail();
  EXPECT_EQ(function.GetWhen(), 1);
  EXPECT_FALSE(function.GetWaitForExit());
  EXPECT_EQ(function.GetFailureExitCode(), 2);
  EXPECT_STREQ(function.GetEntryPoint(), "Install");

  CConditionalEntry condition;
  EXPECT_EQ(script.GetConditional(program.GetConditional(), condition), 0);
  EXPECT_STREQ(condition.GetFile(), "c.exe");
  EXPECT_EQ(condition.GetFailureExitCode(), 3);
  // A condition must be a single line, and [Two] has two of them.
  EXPECT_EQ(script.GetConditional("Two", condition), E_INVALIDARG);
}

TEST(ScriptLists, ReadTheOtherKindsOfLines) {
  Script script(
      "[ShortCuts]\nmail.exe=C:\\S,Mail,C:\\L,,2,a,,b\n[Media]\nWelcome = \"C:\\M\\hello, "
      "you.avi\",\"1\"\nBad=x\n"
      "[StopProgram]\nQ50_Mutex=Mutex,\n[Registry]\na.reg=C:\\S,Mail\n"
      "[Menu Buttons]\n1=0,2,1\n[Capsules]\nMail\n[Mail]\nScript=PM.CFG\nCheckState=3\n"
      "[Login Scripts]\n2=login\n");
  CEntryList<CShortCutEntry> shortcuts;
  ASSERT_EQ(script.GetShortCuts(shortcuts), 0);
  // The end of the line, "a,,b", comes back as "a,b".
  EXPECT_STREQ(shortcuts.GetHead().GetArguments(), "a,b");
  CMediaEntry clip;
  EXPECT_EQ(script.GetMediaEntry("Welcome", clip), 0);
  EXPECT_STREQ(clip.GetPlace(), "Welcome");
  EXPECT_STREQ(clip.GetFile(), "C:\\M\\hello, you.avi");
  EXPECT_TRUE(clip.GetSoundRequired());
  // The two failures differ: a line with too few items gives E_INVALIDARG, a name without a line
  // gives E_FAIL.
  EXPECT_EQ(script.GetMediaEntry("Bad", clip), E_INVALIDARG);
  EXPECT_EQ(script.GetMediaEntry("None", clip), E_FAIL);
  CEntryList<CFileEntry> stopped;
  ASSERT_EQ(script.GetStopPrograms(stopped), 0);
  EXPECT_EQ(stopped.GetHead().GetFlags(), CFileEntry::stopByMutex);
  CEntryList<CRegistryEntry> scripts;
  ASSERT_EQ(script.GetRegistryFiles(scripts), 0);
  EXPECT_STREQ(scripts.GetHead().GetCapsule(), "Mail");
  CMenuButtonEntry button;
  EXPECT_EQ(script.GetMenuButton(1, button), 0);
  EXPECT_EQ(button.stateInstalled, 2u);
  // Unlike a missing clip, a missing button gives E_INVALIDARG.
  EXPECT_EQ(script.GetMenuButton(5, button), E_INVALIDARG);
  CEntryList<CCapsuleEntry> capsules;
  ASSERT_EQ(script.GetCapsules(capsules), 0);
  // The line in [Capsules] is only a name; the script and the check state come from the section
  // called by that name.
  EXPECT_STREQ(capsules.GetHead().GetScript(), "PM.CFG");
  EXPECT_EQ(capsules.GetHead().GetCheckState(), 3);
  CString login;
  EXPECT_EQ(script.GetLoginScript(2, login), 0);
  EXPECT_STREQ(login, "login");
  CEntryList<CRunProgramEntry> none;
  // A script without programs to run is no error; the list just stays empty.
  EXPECT_EQ(script.GetRunPrograms(none), 0);
}

// The second item holds words divided by "|", with blanks around them ignored. Without a word such
// as reg5 the command's own number selects the registration value: RegCmd2 gives RegNo2, while
// RegCmd3 is sent to RegNo5.
TEST(ScriptLists, TellWhatTheRegistrationServerWants) {
  Script script(
      "[Registration]\nGroupTitle=x\nRegCmd2=SERIAL, hardcoded | opt ,123, \n"
      "RegCmd3=CODE,userentered|reg5,,Your code\n");
  EXPECT_TRUE(script.IsNewRegistrationScheme());
  CRegCmdArray commands;
  ASSERT_EQ(script.GetRegCommands(commands), 0);
  const CRegCmdEntry serial = commands.GetRegCmd(2);
  EXPECT_STREQ(serial.command, "SERIAL");
  EXPECT_STREQ(serial.value, "123");
  EXPECT_TRUE(serial.hardcoded && serial.optional && !serial.redirected);
  EXPECT_EQ(serial.GetRegEnum(), CProfile::RegNo2);
  EXPECT_EQ(commands.GetRegCmd(3).target, CProfile::RegNo5);
  // A command that the script lacks comes back as an entry with the number -1, so callers can test
  // for it without a separate result.
  EXPECT_EQ(commands.GetRegCmd(4).number, -1);
}

// The first item is the moment, the second the wanted outcome of the condition. Messages a and b
// name the same file, yet only a, which wants 1, is shown; c and d differ likewise over [Three].
// Message e belongs to moment 3, and f is left out for its unknown icon without failing the call.
// The line Named takes its items from a section, where <ann> matches the stored Ann whatever the
// case.
TEST(ScriptLists, ShowMessagesWhoseConditionsHold) {
  writeValue("SOFTWARE\\Other", "Name", "Ann");
  writeValue("SOFTWARE\\Other", "Count", 3);
  Script script(
      "[Misc Values]\nTitle=Own\n[Messages]\n"
      "a=2,1,C:\\PM.CFG,,There,,YES_NO,ICON_?\n"
      "b=2,0,C:\\PM.CFG,,Not there,,,\n"
      "c=2,1,,[Three],Three,Count,,\n"
      "d=2,0,,Three,Not three,,,\n"
      "e=3,,,,Later,,,\n"
      "f=2,,,,Bad icon,,,icon_s\n"
      "Named\n"
      "[Three]\nKey=HKEY_LOCAL_MACHINE\\SOFTWARE\\Other\nValue=Count\nData=3\n"
      "[Named]\nWhen=2\nCondition=1\nKey=HKEY_LOCAL_MACHINE\\SOFTWARE\\Other\nValue=Name\n"
      "Data=<ann>\nText=Ann is here\n");
  CEntryList<CMessageEntry> messages;
  ASSERT_EQ(script.GetMessages(messages, 2), 0);
  std::vector<std::string> texts;
  // GetNext returns the entry at place and moves place on, to null after the last entry.
  for (POSITION place = messages.GetHeadPosition(); place;) {
    texts.emplace_back(messages.GetNext(place).GetText());
  }
  EXPECT_EQ(texts, (std::vector<std::string>{"There", "Three", "Ann is here"}));
  EXPECT_STREQ(messages.GetHead().GetTitle(), "Own");
  EXPECT_EQ(messages.GetHead().GetFlags(), MB_YESNO | MB_ICONQUESTION);
}

// A long list comes whole.
TEST(ScriptLists, ReadTwentyThousandLines) {
  writeValue(suiteKey, "InstallDir", "C:\\Suite");
  std::string content = "[Misc Values]\nTitle=Large\n[Files]\n";
  for (int i = 0; i < 20000; ++i) {
    content += "file" + std::to_string(i) +
               ".dl_=Disk 1,1234,{INSTALL_DIR}\\Lib,{SRC_DIR}\\Files,file.dll,PCK SHR\n";
  }
  RewriteFile("C:\\LARGE.CFG", CString(content));
  CEntryList<CFileEntry> files;
  // A fatal assertion leaves only the lambda, so the count is checked again below. The list is
  // shared by the runs, and a repeated read has to start it afresh to end with 20,000.
  speed::reportWait("an install script of 20,000 lines read", speed::bestOf(3, [&] {
                      CSetupCfg script;
                      script.SetFile("C:\\LARGE.CFG");
                      ASSERT_EQ(script.GetSetupFiles(files), 0);
                    }));
  ASSERT_EQ(files.GetCount(), 20000);
  EXPECT_STREQ(files.GetTail().GetSourceFile(), "file19999.dl_");
  EXPECT_STREQ(files.GetTail().GetDestPath(), "C:\\Suite\\Lib");
}

}  // namespace
