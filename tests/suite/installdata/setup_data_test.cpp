/*
 * Checks the data that an installation keeps between its steps: tokens, status, mode, installed
 * components and folders. Much of it outlives the object, so several tests write through one
 * CSetupData and read through another. Folders of a component are found by its registry key, which
 * therefore has to be set first.
 */
#include "suite/installdata/setup_data.h"

#include "tests/suite/installdata/support.h"

namespace {

CString expanded(CSetupData& setup, LPCSTR text) {
  // ReplaceTokens changes the text in place, so it works on a copy.
  CString result = text;
  ReplaceTokens(setup.GetTokens(), result);
  return result;
}

TEST(SetupData, GivesTheUsersDataAsTokens) {
  CSetupData setup;
  EXPECT_STREQ(expanded(setup, "{USERNAME} in {WIN_DIR}"), "{USERNAME} in C:\\Windows");
  CProfile profile;
  profile.SetSTR(CProfile::PrimEmailID, "ann");
  profile.SetSTR(CProfile::FName, "Ann", TRUE);
  profile.Save("Ann");
  // The tokens don't follow the profile by themselves; they are read anew here, after Save. A
  // field that is still empty, such as the company, leaves its token unreplaced.
  setup.RefreshTokens();
  EXPECT_STREQ(expanded(setup, "{USERNAME}/{USER_FIRSTNAME}/{USER_COMPANY}"),
               "ann/Ann/{USER_COMPANY}");
}

TEST(SetupData, KeepsTheStageOfAnInstallation) {
  CSetupData setup;
  EXPECT_EQ(setup.GetMajorStatus(), 0);
  EXPECT_TRUE(setup.SetMajorStatus(1));
  EXPECT_TRUE(setup.SetMinorStatus(3));
  WORD major = 0, minor = 0;
  EXPECT_EQ(setup.GetMajorStatus(&major), 1);
  EXPECT_EQ(setup.GetMinorStatus(&minor), 3);
  EXPECT_EQ(major << 16 | minor, 0x10003);
  // A new major status starts its minor status again at 0, so the 3 from before is gone.
  setup.SetMajorStatus(2);
  EXPECT_EQ(setup.GetMinorStatus(), 0);

  // These are the answers before anything was stored: no action, and custom mode on.
  EXPECT_EQ(setup.GetSetupAction(), 0xFFFFFFFF);
  EXPECT_EQ(setup.IsCustomSetupMode(), 1);
  setup.SetSetupAction(IDS_INSTALL_ORDER);
  setup.SetCustomSetupMode(0);
  EXPECT_EQ(CSetupData().GetSetupAction(), 11083u);
  EXPECT_EQ(CSetupData().IsCustomSetupMode(), 0);
}

TEST(SetupData, KnowsWhatIsInstalledAndWhere) {
  CSetupData setup;
  EXPECT_FALSE(setup.SetComponentInstalled("PM", 0));
  EXPECT_FALSE(CSetupData::IsComponentInstalled("PM"));
  EXPECT_TRUE(setup.SetComponentInstalled("PM", 1));
  EXPECT_TRUE(CSetupData::IsComponentInstalled("PM"));
  EXPECT_FALSE(CSetupData::IsComponentInstalled(nullptr));

  setup.SetComponentRegKey("SOFTWARE\\Quorvanta Network\\5.0\\Components\\PM");
  setup.SetUserDir("C:\\Users\\Ann");
  setup.SetInstallDir("C:\\Suite");
  EXPECT_STREQ(setup.GetSetupCfgPath(), "C:\\Suite\\SETUP.CFG");
  CSetupData other;
  other.SetComponentRegKey(setup.GetComponentRegKey());
  EXPECT_STREQ(other.GetUserDir(), "C:\\Users\\Ann");
  other.SetUserDir("");
  // An empty folder is stored as such and doesn't bring back the earlier one.
  EXPECT_STREQ(other.GetUserDir(), "");
}

}  // namespace
