/*
 * Checks the settings of profiles and of the application, which are kept in the registry. Values
 * are written through CProfileReg or CAppReg and read back, in places through CRegistry to prove
 * where they lie. The tests about the default profile need a registry without profiles at their
 * start, although other tests here make some.
 */
#include "suite/basekit/registry/profile_settings.h"

#include "suite/basekit/registry/registry.h"
#include "tests/suite/basekit/support.h"

namespace {

constexpr char profiles[] = "SOFTWARE\\Quorvanta Network\\5.0\\Dialer\\Profiles";

TEST(ProfileSettings, AreKeptByProfileSectionAndEntry) {
  CProfileReg ann("Ann");
  EXPECT_EQ(ann.GetProfileInt("Mail", "Port", 110), 110u);
  EXPECT_STREQ(ann.GetProfileString("Mail", "Server", "none"), "none");
  EXPECT_TRUE(ann.WriteProfileInt("Mail", "Port", 995));
  // An empty section puts the value directly into the profile's own key, where the registry is
  // read below.
  EXPECT_TRUE(ann.WriteProfileString("", "Location", "Home"));
  EXPECT_EQ(ann.GetProfileInt("Mail", "Port", 110), 995u);
  // The section is there now, so its missing entries are empty.
  EXPECT_STREQ(ann.GetProfileString("Mail", "Server", "none"), "");
  // Location holds the text "Home", so asking for a number gives the default.
  EXPECT_EQ(ann.GetProfileInt("", "Location", 3), 3u);

  CRegistry registry;
  CString location;
  ASSERT_TRUE(registry.Connect(HKEY_LOCAL_MACHINE));
  ASSERT_TRUE(registry.OpenKey(CString(profiles) + "\\Ann"));
  EXPECT_TRUE(registry.GetValue("Location", location));
  EXPECT_STREQ(location, "Home");

  CByteArray written, read;
  written.SetSize(3000);
  EXPECT_TRUE(ann.WriteProfileBinary("Mail", "Columns", written));
  ann.GetProfileBinary("Mail", "Columns", read);
  // The array was not sized beforehand; reading sets it to the 3000 bytes stored.
  EXPECT_EQ(read.GetSize(), 3000);
}

TEST(ProfileSettings, TakeTheFirstProfileAsDefaultAndRememberIt) {
  EXPECT_STREQ(CProfileReg::GetDefaultProfileName(), "");
  CProfileReg("B").WriteProfileInt("", "Made", 1);
  CProfileReg("A").WriteProfileInt("", "Made", 2);
  // B was made first and wins, though A comes first in the alphabet.
  EXPECT_STREQ(CProfileReg::GetDefaultProfileName(), "B");
  // An object without a name works on the default profile, so it reads B's 1 and not A's 2.
  EXPECT_EQ(CProfileReg().GetProfileInt("", "Made", 0), 1u);

  CRegistry registry;
  CString stored;
  ASSERT_TRUE(registry.Connect(HKEY_LOCAL_MACHINE) && registry.OpenKey(profiles));
  EXPECT_TRUE(registry.GetValue("Default", stored));
  EXPECT_STREQ(stored, "B");
}

TEST(ProfileSettings, OfNoProfileNeverBecomeAProfile) {
  CProfileReg nobody;
  EXPECT_FALSE(nobody.WriteProfileInt("Mail", "Port", 1));
  EXPECT_EQ(nobody.GetProfileInt("Mail", "Port", 110), 110u);
  // Neither the refused write nor the read may leave a key behind, as it would turn up here as the
  // default profile.
  EXPECT_STREQ(CProfileReg::GetDefaultProfileName(), "");
}

TEST(ApplicationSettings, LieBelowTheSuitesKey) {
  EXPECT_TRUE(CAppReg("ToolBar").WriteProfileInt("Position", "Left", 40));
  // Without a name of its own the object starts at the suite's key, so its section "ToolBar" is
  // the key that CAppReg("ToolBar") names.
  EXPECT_TRUE(CAppReg(nullptr).WriteProfileString("ToolBar", "Side", "top"));
  EXPECT_EQ(CAppReg("ToolBar").GetProfileInt("Position", "Left", 0), 40u);
  EXPECT_STREQ(CAppReg("ToolBar").GetProfileString("", "Side", ""), "top");
}

}  // namespace
