// Profiles are removed without loss of anything else.
#include "platform/shell/help.h"
#include "tests/suite/dialprefs/computer.h"

using namespace dialprefs_test;

namespace {

class Profiles : public DialPrefs {
 protected:
  // Gives the profile two files, one of them read-only. Windows doesn't delete such a file until
  // the attribute is cleared, so removing the folder has to deal with that.
  static void MakeFolder(const char* profile) {
    CreateDirectoryPath(GetProfileDir(profile));
    RewriteFile(GetProfileDir(profile) + "\\inbox.txt", "mail");
    RewriteFile(GetProfileDir(profile) + "\\fetched.uidl", "1");
    SetFileAttributes(GetProfileDir(profile) + "\\fetched.uidl", FILE_ATTRIBUTE_READONLY);
  }
};

TEST_F(Profiles, AreRemovedWithTheirFolderAndNothingElse) {
  MakeFolder(ann);
  MakeFolder(bob);
  // Bob may not change settings. Once Ann is gone nobody could, which is why his restriction has
  // to be lifted at the end.
  CProfile restricted(bob);
  restricted.SetBOOL(CProfile::RestrictCfg, TRUE);
  restricted.Save();
  work(IDD_PROFILE_SETTINGS, [](const Window& window) {
    EXPECT_EQ(window.text(IDC_PROFILES), ann);
    EXPECT_FALSE(window.enabled(IDC_RESTRICT)) << "the last one that may change settings";
    // The second button keeps the profile; only the first, further down, removes it.
    answerBox("The mail, the addresses and the favorites", 1);
    window.press(IDC_REMOVE_PROFILE);
    EXPECT_TRUE(isProfile(ann));
    answerBox("remove the selected profile (ann@isp.example)", 0);
    window.press(IDC_REMOVE_PROFILE);
    // The window goes on with the profile that is left and fills its fields from it.
    EXPECT_EQ(window.text(IDC_PROFILES), bob);
    EXPECT_EQ(window.text(IDC_NAME), "Bob Stone");
    window.end(IDOK);
  });
  // Without a name the window opens on Ann's profile.
  ProfileSettings(HWND(), "", FALSE);
  EXPECT_FALSE(isProfile(ann));
  EXPECT_FALSE(PathExists(GetProfileDir(ann)));
  EXPECT_TRUE(FileExists(GetProfileDir(bob) + "\\inbox.txt"));
  // The default has to move on as well, or it would name a profile that is gone.
  EXPECT_STREQ(CProfile::GetDefault(), bob);
  EXPECT_FALSE(CProfile(bob).GetBOOL(CProfile::RestrictCfg)) << "somebody must be able to";
}

// Half of a profile would be neither.
TEST_F(Profiles, OneWhoseMailIsOpenStaysWhole) {
  MakeFolder(ann);
  // While this file is open it can't be deleted, which stands for a mail window still at work.
  CFile mail(GetProfileDir(ann) + "\\inbox.txt", CFile::modeRead);
  work(IDD_PROFILE_SETTINGS, [&](const Window& window) {
    answerBox("remove the selected profile (ann@isp.example)", 0);
    answerBox("The mail of ann@isp.example is open");
    window.press(IDC_REMOVE_PROFILE);
    EXPECT_EQ(window.text(IDC_PROFILES), ann);
    EXPECT_TRUE(isProfile(ann));
    // The other file of the folder is still there too: the refusal comes before anything is
    // deleted.
    EXPECT_TRUE(FileExists(GetProfileDir(ann) + "\\fetched.uidl"));
    // With the file closed the same request succeeds, in the same window.
    mail.Close();
    answerBox("remove the selected profile (ann@isp.example)", 0);
    window.press(IDC_REMOVE_PROFILE);
    EXPECT_EQ(window.text(IDC_PROFILES), bob);
    window.end(IDOK);
  });
  ProfileSettings(HWND(), "", FALSE);
  EXPECT_FALSE(PathExists(GetProfileDir(ann)));
}

TEST_F(Profiles, OneThatIsConnectedGoesButItsConnectionStays) {
  const CComPtr<IConnectoid> entries = [] {
    CComPtr<IConnectoid> found;
    CoCreateInstance(CLSID_Connectoid, CLSCTX_ALL, &found);
    return found;
  }();
  // Both profiles get a phone book entry, but only Ann's is dialed. The difference shows what a
  // live connection changes.
  ASSERT_EQ(entries->Create(nullptr, CComBSTR(ann), CComBSTR("Atlanta")), S_OK);
  ASSERT_EQ(entries->Create(nullptr, CComBSTR(bob), CComBSTR("Atlanta")), S_OK);
  dialtest::serveProgress();
  ASSERT_EQ(dialtest::dial("Quorvanta ann@isp.example"), S_OK);
  ASSERT_EQ(dialtest::waitForEnd()->result, S_OK);
  work(IDD_PROFILE_SETTINGS, [](const Window& window) {
    answerBox("(ann@isp.example)", 0);
    window.press(IDC_REMOVE_PROFILE);
    answerBox("(bob@isp.example)", 0);
    // Bob's is the last profile. The answer to this box also ends the window, so no end follows
    // here.
    answerBox("There aren't any profiles on this computer", 1);
    window.press(IDC_REMOVE_PROFILE);
  });
  ProfileSettings(HWND(), ann, FALSE);
  EXPECT_FALSE(isProfile(ann));
  EXPECT_EQ(dialtest::connection()->IsRasConnectionValid(), S_OK);
  // The entry in use outlives its profile, while the idle one of Bob goes with his.
  EXPECT_EQ(entries->FindByName(CComBSTR("Quorvanta ann@isp.example")), S_OK);
  EXPECT_NE(entries->FindByName(CComBSTR("Quorvanta bob@isp.example")), S_OK);
  // Removing the last profile must not take the folder above the profiles along.
  EXPECT_TRUE(PathExists(installFolder));
}

TEST_F(Profiles, OneThatAnotherWindowHasRemovedDoesntComeBack) {
  work(IDD_PROFILE_SETTINGS, [](const Window& window) {
    // The change makes OK want to save Ann's profile, which is then deleted behind the window's
    // back.
    window.press(IDC_RESTRICT);
    CProfile().Delete(ann);
    answerBox("ann@isp.example was removed or renamed meanwhile");
    // The first OK reports the loss and moves on to Bob's profile instead of closing; the second
    // one closes.
    window.press(IDOK);
    EXPECT_EQ(window.text(IDC_PROFILES), bob);
    window.press(IDOK);
  });
  ProfileSettings(HWND(), ann, FALSE);
  // Saving the pending change would have written the profile back.
  EXPECT_FALSE(isProfile(ann));
}

TEST_F(Profiles, OneThatIsRemovedLeavesNothingToApplyToTheNext) {
  work(IDD_PROFILE_SETTINGS, [](const Window& window) {
    window.press(IDC_RESTRICT);
    // The change is Ann's and not yet saved. It has to vanish with her profile: with Apply still
    // enabled, OK would store it for Bob.
    EXPECT_TRUE(window.enabled(IDC_APPLY));
    answerBox("(ann@isp.example)", 0);
    window.press(IDC_REMOVE_PROFILE);
    EXPECT_EQ(window.text(IDC_PROFILES), bob);
    EXPECT_FALSE(window.enabled(IDC_APPLY));
    window.end(IDOK);
  });
  ProfileSettings(HWND(), ann, FALSE);
  EXPECT_FALSE(CProfile(bob).GetBOOL(CProfile::RestrictCfg));
}

TEST_F(Profiles, WhatAFullDiskDoesntTakeCanBeSavedLater) {
  work(IDD_PROFILE_SETTINGS, [](const Window& window) {
    window.press(IDC_RESTRICT);
    {
      // The disk is full only up to the end of this block, so the second OK finds room again.
      const FullDisk disk;
      answerBox("Some settings of ann@isp.example can't be saved.");
      window.press(IDOK);
    }
    // The failed save must not reset the page; otherwise the second OK would have nothing left to
    // store.
    EXPECT_TRUE(window.isChecked(IDC_RESTRICT));
    window.press(IDOK);
  });
  ProfileSettings(HWND(), ann, FALSE);
  EXPECT_TRUE(CProfile(ann).GetBOOL(CProfile::RestrictCfg));
}

TEST_F(Profiles, TheSignedOnUserSeesOnlyTheOwnOne) {
  CProfile japanese(ann);
  // Any country but the US will do: there the phone number is shown as its bare digits.
  japanese.SetDWORD(CProfile::CountryID, 81);
  japanese.Save();
  work(IDD_PROFILE_SETTINGS, [](const Window& window) {
    EXPECT_EQ(window.text(IDC_PROFILE_NAME), ann);
    // The last argument, TRUE, takes away what reaches other profiles or changes the account. The
    // name stands in a field of its own instead of the list.
    for (const int id : {IDC_PROFILES, IDC_NEW_PROFILE, IDC_REMOVE_PROFILE, IDC_CHANGE_ACCOUNT})
      EXPECT_FALSE(window.visible(id)) << id;
    EXPECT_EQ(window.text(IDC_DAY_PHONE), "2135551212") << "as stored outside of the US";
    window.end(IDCANCEL);
  });
  ProfileSettings(HWND(), ann, TRUE);
}

// Where there is one account alone, the first thing on its page that can be used is its change.
TEST_F(Profiles, EnterIsOkAsSoonAsTheirWindowOpens) {
  for (const bool hasOthers : {true, false}) {
    // The second round leaves Ann's as the only profile.
    if (!hasOthers) CProfile().Delete(bob);
    work(IDD_PROFILE_SETTINGS, [&](const Window& window) {
      // In a dialog Enter presses the button that has the focus, rather than OK. With the focus on
      // this one it would open the change of account.
      EXPECT_FALSE(window.hasFocus(IDC_CHANGE_ACCOUNT));
      pressKey(VK_RETURN);
      EXPECT_TRUE(pumpUntil([&] { return !IsWindowVisible(window); }));
    });
    ProfileSettings(HWND(), ann, FALSE);
  }
}

TEST_F(Profiles, HelpTellsOfTheirWindow) {
  work(IDD_PROFILE_SETTINGS, [](const Window& window) {
    window.press(IDHELP);
    const HWND help = FindWindow("HelpTopic", "Manage Profiles - Help");
    ASSERT_TRUE(help);
    pump();
    savePicture(help, "help-profiles");
    // The same help window turns to another page, so the handle found above still serves for the
    // second picture.
    WinHelp(window, "QUORVANTA.HLP", HELP_CONTENTS, 0);
    pump();
    savePicture(help, "help-contents");
    window.end(IDCANCEL);
  });
  ProfileSettings(HWND(), ann, FALSE);
}

TEST_F(Profiles, GetTheOriginalThemeBackAtOnce) {
  CProfile violet(ann);
  violet.SetSTR(CProfile::Theme, "SK002.DLL");
  // Differs from the default as the theme does, so that restoring can be seen on the page.
  violet.SetBOOL(CProfile::FirsttimeTips, FALSE);
  violet.Save();
  CString theme = "SK002.DLL";
  // The stored theme alone changes nothing on the screen; it is made current and loaded before the
  // window opens.
  SetCurrentTheme(theme);
  ASSERT_TRUE(InitGuiData(theme, themeSwitch, FALSE));
  work(IDD_PROFILE_SETTINGS, [](const Window& window) {
    for (HWND child = GetWindow(window, GW_CHILD); child; child = GetWindow(child, GW_HWNDNEXT)) {
      // FromHandlePermanent gives only objects that are attached already, with their real class,
      // which the cast needs. A temporary one would be a plain CWnd.
      auto* const tabs = dynamic_cast<CETabCtrl*>(CWnd::FromHandlePermanent(child));
      if (tabs && IsWindowVisible(child)) tabs->ActivatePage(2);
    }
    window.check("theme-before");
    EXPECT_FALSE(window.isChecked(IDC_HINTS));
    window.press(IDC_RESTORE_DEFAULTS);
    EXPECT_TRUE(window.isChecked(IDC_HINTS));
    // Apply has to switch the theme while the window is open; the second picture is taken before
    // OK.
    window.press(IDC_APPLY);
    window.check("theme-after");
    window.end(IDOK);
  });
  ProfileSettings(HWND(), ann, FALSE);
  // Both have to change: the theme in use now and the one the profile will ask for next time.
  EXPECT_STREQ(GetCurrentTheme(), "SK001.DLL");
  EXPECT_STREQ(CProfile(ann).GetSTR(CProfile::Theme), "SK001.DLL");
}

TEST_F(Profiles, AskTheirQuestions) {
  work(IDD_PASSWORD, [](const Window& window) {
    EXPECT_FALSE(window.enabled(IDOK));
    // Differs from the right one only in the case of its first letter, which must count.
    window.type(IDC_PASSWORD, "secret2");
    answerBox("The password entered for 'ann@isp.example' is invalid.");
    window.press(IDOK);
    EXPECT_TRUE(window.hasFocus(IDC_PASSWORD));
    window.type(IDC_PASSWORD, "Secret2");
    window.press(IDOK);
  });
  EXPECT_EQ(PromptPassword(HWND(), ann), IDOK);
  // The buttons from left to right, 0 to 2, each with the result that the caller gets for it.
  for (const auto& [button, answer] :
       {std::pair(0, int{IDYES}), {1, int{IDNO}}, {2, int{IDCANCEL}}}) {
    answerBox("(ann@isp.example) must be updated", button);
    EXPECT_EQ(PromptDirtyProfile(HWND(), ann), answer);
  }
  EXPECT_EQ(ManageProfile(manageNewProfile, HWND(), FALSE, nullptr), 0);
  EXPECT_EQ(ManageProfile(manageNewProfile, HWND(), TRUE, nullptr), 1) << "there is no wizard here";
}

}  // namespace
