/*
 * Checks what CSetupCfg makes of a script: single settings with their defaults, tokens, the order
 * of steps, the log's name and the texts that it points to. SetFile reads the script, and the
 * getters then answer from what was read. Some values come from outside the script, namely the
 * registry, the global profile and a second file SETUPMISC.CFG, so the tests prepare these before
 * they bind the script.
 */
#include "suite/installdata/setup_cfg.h"

#include "platform/kernel/kernel.h"
#include "tests/suite/installdata/support.h"

namespace {

// An empty value counts as missing, so Title= gives the default, while a 0 is a value and replaces
// it. The fee 19.95 from the script is read as the whole number 19; the default monthly fee keeps
// its fraction. The lines end in CR LF here and in LF elsewhere, and both are read.
TEST(SetupCfg, ReadsSettingsAndKeepsDefaultsForWhatIsMissing) {
  Script script(
      "[Misc Values]\r\nTitle=\r\nFullInstall=0\r\nSetupFee=19.95\r\nUniqueName=PM\r\n"
      "CreateDomains=isp.example,net.example\r\n[Registration]\r\nGroupTitle=Sign up\r\n");
  EXPECT_STREQ(script.GetTitle(), "Quorvanta 5.0");
  EXPECT_EQ(script.GetFullInstall(), 0);
  EXPECT_EQ(script.GetAutoDial(), 1);
  EXPECT_EQ(script.GetSetupFee(), 19.0f);
  EXPECT_EQ(script.GetMonthlyFee(), 19.95f);
  EXPECT_STREQ(script.GetTheCompany(), "Quorvanta Network");
  EXPECT_STREQ(script.GetRegGroupTitle(), "Sign up");
  EXPECT_EQ(textsOf(script.GetCreateDomains()),
            (std::vector<std::string>{"isp.example", "net.example"}));
  EXPECT_STREQ(script.GetSetupData()->GetComponentRegKey(),
               "SOFTWARE\\Quorvanta Network\\5.0\\Components\\PM");
  EXPECT_EQ(script.SetFile(""), E_INVALIDARG);
}

// Binding another script resets what it doesn't name, such as the title and the subdirectory. The
// domain is the exception, as it is also kept in the global profile.
TEST(SetupCfg, KeepsTheProvidersServersWhenAnotherScriptLacksThem) {
  Script script("[Misc Values]\nTitle=First\nDomain=isp.example\nSubdirectory=sub\n");
  EXPECT_STREQ(CProfile::GetGlobalSTR(CProfile::Domain), "isp.example");
  RewriteFile("C:\\MAIL.CFG", "[Misc Values]\nReqSpace=5\n");
  EXPECT_EQ(script.SetFile("C:\\MAIL.CFG"), 0);
  EXPECT_STREQ(script.GetTitle(), "Quorvanta 5.0");
  EXPECT_STREQ(script.GetDomain(), "isp.example");
  EXPECT_STREQ(script.GetSubdir(), "");
  EXPECT_EQ(script.GetReqSpace(), 5);
}

// A token's value in brackets names a section that points to a registry value, whose %WINDIR% is
// expanded in turn. A token that can't be resolved stays in the text as it was written.
TEST(SetupCfg, ReplacesTokensThatScriptAndRegistryGive) {
  writeValue(suiteKey, "InstallDir", "C:\\Suite");
  writeValue("SOFTWARE\\Other", "Dir", "%WINDIR%\\x");
  Script script(
      "[Misc Values]\nToken1=blue\nToken2=[OtherDir]\nToken3=[Missing]\n"
      "Title={TOKEN1} {TOKEN3} in {INSTALL_DIR}\nIcon={TOKEN2}\n"
      "[OtherDir]\nKey=HKEY_LOCAL_MACHINE\\SOFTWARE\\Other\nValue=Dir\n");
  EXPECT_STREQ(script.GetIcon(), "C:\\Windows\\x");
  EXPECT_STREQ(script.GetTitle(), "blue {TOKEN3} in C:\\Suite");

  // What follows a number that can't be found isn't read.
  RewriteFile("C:\\PM.CFG", "[Misc Values]\nFreeDays=3\nRegNo2=[Missing]\nRegNo1=5\n");
  // The order of reading is that of the code, not of the file: RegNo1 is read although it stands
  // last, and FreeDays keeps its default 7 although it stands first.
  EXPECT_EQ(script.RefreshAllTokens(), E_FAIL);
  EXPECT_STREQ(script.GetRegNo1(), "5");
  EXPECT_EQ(script.GetFreeDays(), 7);
}

TEST(SetupCfg, LetsASecondFileOverrideSingleValuesOnly) {
  writeValue(suiteKey, "InstallDir", "C:\\Suite");
  CreateDirectoryPath("C:\\Suite");
  RewriteFile("C:\\Suite\\SETUPMISC.CFG",
              "[Misc Values]\nTitle=Other\n[InstallOrder]\nB\n[UpdateOrder]\nC\n");
  Script script("[Misc Values]\nTitle=Own\nReqSpace=7\n[InstallOrder]\n;no\nA\n",
                "C:\\Suite\\Setup.cfg");
  EXPECT_STREQ(script.GetTitle(), "Other");
  EXPECT_EQ(script.GetReqSpace(), 7);
  CStringArray steps;
  // [InstallOrder] is in both files and comes whole from the script itself, without B.
  // [UpdateOrder] is only in the second file and is taken from there.
  EXPECT_EQ(script.GetUISteps(IDS_INSTALL_ORDER, steps), 0);
  EXPECT_EQ(textsOf(steps), std::vector<std::string>{"A"});
  EXPECT_EQ(script.GetUISteps(IDS_UPDATE_ORDER, steps), 0);
  EXPECT_EQ(textsOf(steps), std::vector<std::string>{"C"});
  EXPECT_EQ(script.GetUISteps(IDS_CUSTOM_ORDER_1, steps), E_FAIL);
  // An id that stands for no order fails just like an order that neither file has.
  EXPECT_EQ(script.GetUISteps(1, steps), E_FAIL);
}

TEST(SetupCfg, NamesItsInstallLogAfterTheScript) {
  writeValue(suiteKey, "InstallDir", "C:\\Suite");
  EXPECT_STREQ(Script("[Misc Values]\nTitle=x\n").GetLogFile(), "C:\\Suite\\PM.ILG");
  // With PromptForDest=0 the log goes to the script's own default folder, not to the one in the
  // registry. The temporary Script lives until the comparison is over.
  EXPECT_STREQ(
      Script("[Misc Values]\nPromptForDest=0\nDefInstallDir=C:\\Here\n", "C:\\a.CFG").GetLogFile(),
      "C:\\Here\\a.ILG");
  EXPECT_EQ(Script("[Misc Values]\nLogFile=0\n").GetLogFile(), nullptr);
}

TEST(SetupCfg, ReadsTheTextsThatItNames) {
  RewriteFile("C:\\hello.txt", "Hello\r\nyou");
  Script script("[Misc Values]\nWelcome=C:\\hello.txt\n");
  CString text;
  // FALSE asks for the content of the file, TRUE for its path.
  EXPECT_STREQ(script.GetWelcomeText(text, FALSE), "Hello\r\nyou");
  EXPECT_STREQ(script.GetWelcomeText(text, TRUE), "C:\\hello.txt");
  EXPECT_EQ(script.GetLicenseText(text, FALSE), nullptr);
}

TEST(SetupCfg, TitlesTheSuitesMessageBoxes) {
  CString title;
  RewriteFile("C:\\PM.CFG", "[Misc Values]\nTitle=Post\n");
  EXPECT_STREQ(GetApplicationTitle(title, nullptr), "Quorvanta 5.0 Setup");
  EXPECT_STREQ(GetApplicationTitle(title, "C:\\PM.CFG"), "Post Setup");
}

}  // namespace
