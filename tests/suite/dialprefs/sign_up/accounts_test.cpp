// Accounts that the sign-up wizard changes take everything with them.
#include "tests/suite/dialprefs/computer.h"

using namespace dialprefs_test;

namespace {

// Presses the change button of the profile window with a wizard whose outcome was ordered
// beforehand, and checks where settings, mail and the default profile end up. The fixture gives
// ann a note in the registry and a file in the mail folder, the two things that must move
// together. Orders are read when the button is pressed, so they have to be stored before; without
// a "NewName" the account keeps its address.
constexpr char newAddress[] = "ann.lee@isp.example";

class ChangedAccounts : public DialPrefs {
 protected:
  ChangedAccounts() {
    reinterpret_cast<BOOL (*)()>(
        GetProcAddress(LoadLibrary("test-notes-settings.dll"), "RegisterCfgComponent"))();
    CreateDirectoryPath(GetProfileDir(ann));
    RewriteFile(GetProfileDir(ann) + "\\inbox.txt", "mail");
    CProfileReg(ann).WriteProfileString("Notes", "Note", "keep me");
  }
  static void Order(const char* name, const char* text) {
    CAppReg("SignUp").WriteProfileString("", name, text);
  }
};

TEST_F(ChangedAccounts, MoveToTheirNewAddress) {
  Order("NewName", newAddress);
  work(IDD_PROFILE_SETTINGS, [](const Window& window) {
    RECT before, after;
    GetWindowRect(window, &before);
    window.press(IDC_CHANGE_ACCOUNT);
    GetWindowRect(window, &after);
    EXPECT_EQ(before.left, after.left) << "it was out of sight only meanwhile";
    EXPECT_EQ(window.text(IDC_PROFILES), newAddress);
    EXPECT_EQ(window.text(IDC_EMAIL_ADDRESS), newAddress);
    window.select(IDC_SOURCES, 1);
    window.end(IDOK);
  });
  ProfileSettings(HWND(), ann, FALSE);
  EXPECT_FALSE(isProfile(ann));
  EXPECT_STREQ(CProfile::GetDefault(), newAddress);
  EXPECT_STREQ(CProfileReg(newAddress).GetProfileString("Notes", "Note", ""), "keep me");
  EXPECT_TRUE(FileExists(GetProfileDir(newAddress) + "\\inbox.txt"));
  EXPECT_FALSE(PathExists(GetProfileDir(ann)));
  EXPECT_FALSE(FileExists(CProfile::GetStdArchiveName()));
}

TEST_F(ChangedAccounts, KeepTheirMailWhereAProgramUsesIt) {
  Order("NewName", newAddress);
  // As long as this file is open Windows refuses to rename the folder around it, though sharing
  // lets others read and write it. It stays open until the test ends.
  const CFile open(GetProfileDir(ann) + "\\inbox.txt", CFile::modeRead | CFile::shareDenyNone);
  work(IDD_PROFILE_SETTINGS, [](const Window& window) {
    answerBox("The mail and settings of ann@isp.example are in use");
    window.press(IDC_CHANGE_ACCOUNT);
    window.end(IDCANCEL);
  });
  ProfileSettings(HWND(), ann, FALSE);
  EXPECT_TRUE(isProfile(newAddress));
  // The new profile exists, but settings and mail stay together under the old address.
  EXPECT_STREQ(CProfileReg(ann).GetProfileString("Notes", "Note", ""), "keep me");
  EXPECT_TRUE(FileExists(GetProfileDir(ann) + "\\inbox.txt"));
}

TEST_F(ChangedAccounts, StayAsTheyWereWhenTheWizardIsCancelled) {
  // Makes the wizard return an error before it loads or saves the profile.
  CAppReg("SignUp").WriteProfileInt("", "Fails", TRUE);
  work(IDD_PROFILE_SETTINGS, [](const Window& window) {
    window.press(IDC_CHANGE_ACCOUNT);
    EXPECT_EQ(window.text(IDC_PROFILES), ann);
    window.end(IDOK);
  });
  ProfileSettings(HWND(), ann, FALSE);
  EXPECT_TRUE(isProfile(ann));
  EXPECT_TRUE(FileExists(GetProfileDir(ann) + "\\inbox.txt"));
}

TEST_F(ChangedAccounts, ThatMustBeUpdatedShowNothingElse) {
  CProfile dirty(bob);
  dirty.SetBOOL(CProfile::Dirty, TRUE);
  dirty.Save();
  work(IDD_PROFILE_SETTINGS, [](const Window& window) {
    // Answer 1 is the second button, which puts the update off.
    answerBox("(bob@isp.example) must be updated", 1);
    window.choose(IDC_PROFILES, bob);
    EXPECT_THAT(window.text(IDC_ADDRESS), HasSubstr("must be updated"));
    EXPECT_EQ(window.text(IDC_CHANGE_ACCOUNT), "&Update...");
    EXPECT_FALSE(window.enabled(IDC_SOURCES));
    window.check("dirty-profile");
    // No new name was ordered, so the wizard saves the account under its old address, with the
    // Dirty mark cleared.
    window.press(IDC_CHANGE_ACCOUNT);
    EXPECT_EQ(window.text(IDC_NAME), "Bob Stone");
    EXPECT_TRUE(window.enabled(IDC_SOURCES));
    window.end(IDCANCEL);
  });
  ProfileSettings(HWND(), ann, FALSE);
  // Cancelling the window doesn't take back what the wizard has saved.
  EXPECT_FALSE(CProfile(bob).GetBOOL(CProfile::Dirty));
}

TEST_F(ChangedAccounts, TheFirstOneIsOffered) {
  CProfile().Delete(ann);
  CProfile().Delete(bob);
  // Declined, the question leads to no window, so no actions are set up for one; accepted below,
  // the wizard runs before the window opens.
  answerBox("There aren't any profiles on this computer", 1);
  ProfileSettings(HWND(), "", FALSE);
  Order("NewName", newAddress);
  answerBox("There aren't any profiles on this computer", 0);
  work(IDD_PROFILE_SETTINGS, [](const Window& window) {
    EXPECT_EQ(window.text(IDC_PROFILES), newAddress);
    window.end(IDCANCEL);
  });
  ProfileSettings(HWND(), "", FALSE);
}

}  // namespace
