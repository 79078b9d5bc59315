/*
 * Checks how version texts compare and how a script's [Version] section decides on installing over
 * a version that is already there. The second test puts a version in the registry, binds a script,
 * and asks CCfgVersionInfo for the prompt and for what an answer to it means. The stored setup
 * mode selects which prompt type applies, so it is set before the prompt is asked for.
 */
#include "suite/installdata/cfg_version.h"

#include "platform/windows/manager/dialogs/dialogs.h"
#include "tests/suite/installdata/support.h"

namespace {

// In 5.9 against 5.10 the first digits 9 and 1 decide, so 5.9 is greater. The order of the
// operands counts: 5.1 against 5.10 gives 0, but 5.10 against 5.1 gives 1.
TEST(CfgVersion, ComparesPartsLikeDigitsBehindAPoint) {
  const struct {
    LPCSTR first;
    LPCSTR second;
    int order;
  } cases[] = {
      {"5.9", "5.10", 1},        {"5.06", "5.6", -1}, {"5.1", "5.10", 0}, {"5.10", "5.1", 1},
      {"5.06.10", "5.06.9", -1}, {"5", "5.0", -1},    {"none", "0", -1},  {"none", "", 0}};
  for (const auto& [first, second, order] : cases) {
    const CCfgVersion one(first), other(second);
    EXPECT_EQ((one > other) - (one < other), order) << first << " and " << second;
    EXPECT_EQ(one == other, order == 0);
  }
}

TEST(CfgVersion, AsksBeforeInstallingOverTheSameVersion) {
  writeValue("SOFTWARE\\Other", "Version", "5.2");
  writeValue("SOFTWARE\\Other\\6.1", "x", 1);
  Script script(
      "[Version]\nVersion=5.1\nRegistry=HKEY_LOCAL_MACHINE\\SOFTWARE\\Other\\Version\n"
      "PromptType=Ask\nPromptTypeSetup=Warn\nAskMsg=Again?\nWarnMsg=Newer\n");
  CSetupData().SetCustomSetupMode(0);
  CCfgVersionInfo info;
  ASSERT_EQ(script.GetCfgVersionInfo(info), 0);
  EXPECT_TRUE(info.GetVersionAlreadyInstalled() >= info.GetCapsuleVersion());
  CString text;
  int style = 0;
  EXPECT_TRUE(info.GetPrompt(text, style));
  EXPECT_STREQ(text, "Again?");
  // 292 is 4 + 32 + 256: MB_YESNO, MB_ICONQUESTION and MB_DEFBUTTON2, so Enter alone means No.
  EXPECT_EQ(style, 292);
  EXPECT_TRUE(info.ShouldInstall(IDYES));
  EXPECT_FALSE(info.ShouldInstall(IDNO));

  // A key without a version of its own: the first key below is named after it.
  EXPECT_TRUE(info.SetVersionAlreadyInstalled("HKEY_LOCAL_MACHINE\\SOFTWARE\\Other"));
  EXPECT_STREQ(info.GetVersionAlreadyInstalled().Dump(), "6.1");
  EXPECT_FALSE(info.SetVersionAlreadyInstalled("HKEY_LOCAL_MACHINE\\SOFTWARE\\Missing\\Version"));

  CSetupData().SetCustomSetupMode(1);
  CCfgVersionInfo inSetup;
  script.GetCfgVersionInfo(inSetup);
  EXPECT_TRUE(inSetup.GetPrompt(text, style));
  EXPECT_STREQ(text, "Newer");
  EXPECT_FALSE(inSetup.ShouldInstall(IDOK));
}

}  // namespace
