// Programs that are killed while they rename or remove a profile.
#include "tests/suite/dialprefs/computer.h"
#include "tests/support/other_program.h"

using namespace dialprefs_test;

namespace {

// Lets a second process change or remove a profile, kills it at various moments and checks that no
// profile is left in halves. The disabled tests are what that process runs; an ordinary run passes
// over them. Kill waits for the note under noteKey, lets some milliseconds pass, ends the process
// and calls InitdialprefsDLL, which must finish or undo the change and clear the note. MakeProfile
// comes before each round, since the last one may have renamed or removed the account.
constexpr char newAddress[] = "ann.lee@isp.example";
constexpr char noteKey[] = "SOFTWARE\\Quorvanta Network\\5.0\\Dialer\\ProfileChange";

// ---- In a program of its own -------------------------------------------------------------------

void useSettings(const std::function<void(const Window&)>& actions) {
  const SkinnedProgram program("SK001.DLL");
  InitdialprefsDLL();
  work(IDD_PROFILE_SETTINGS, actions);
  ProfileSettings(HWND(), ann, FALSE);
}

TEST(InAnotherProgram, DISABLED_TheAddressChanges) {
  useSettings([](const Window& window) { window.press(IDC_CHANGE_ACCOUNT); });
}

TEST(InAnotherProgram, DISABLED_TheProfileIsRemoved) {
  useSettings([](const Window& window) {
    answerBox("remove the selected profile (ann@isp.example)", 0);
    window.press(IDC_REMOVE_PROFILE);
  });
}

// ---- Afterwards --------------------------------------------------------------------------------

class KilledPrograms : public DialPrefs {
 protected:
  static void MakeProfile() {
    // Either name can be left from the round before.
    for (const char* const name : {ann, newAddress}) CProfile().Delete(name);
    saveAccount(ann, "Ann", "Lee");
    CProfile::SetDefault(ann);
    CProfileReg(ann).WriteProfileString("Notes", "Note", "keep me");
    CreateDirectoryPath(GetProfileDir(ann) + "\\Mail");
    for (int mail = 0; mail < 200; ++mail)
      RewriteFile(GetProfileDir(ann) + "\\Mail\\" + std::to_string(mail).c_str(), "mail");
  }
  static bool IsChanging() {
    return !basekit::readText(HKEY_LOCAL_MACHINE, noteKey, "From").IsEmpty();
  }
  // So many milliseconds after it was seen to change the profile. On a busy machine it may be done
  // before anybody looks.
  static void Kill(const char* test, DWORD later) {
    OtherProgram program(test);
    const DWORD start = GetTickCount();
    for (int look = 1; !IsChanging(); ++look) {
      // A change that ends between two looks leaves no note to see. Without this way out the loop
      // would run until patience is used up.
      if (look % 100 == 0 && !isProfile(ann)) break;
      ASSERT_LT(GetTickCount() - start, patience);
    }
    Sleep(later);
    program.kill();
    InitdialprefsDLL();
    EXPECT_FALSE(IsChanging());
  }
};

TEST_F(KilledPrograms, LeaveTheMailWithItsProfile) {
  CAppReg("SignUp").WriteProfileString("", "NewName", newAddress);
  for (const DWORD later : {0u, 1u, 3u, 6u, 10u, 20u}) {
    MakeProfile();
    Kill("InAnotherProgram.DISABLED_TheAddressChanges", later);
    // Both outcomes are right, as long as note and mail are found with the same owner.
    const char* const owner = isProfile(ann) ? ann : newAddress;
    EXPECT_STREQ(CProfileReg(owner).GetProfileString("Notes", "Note", ""), "keep me") << later;
    EXPECT_TRUE(FileExists(GetProfileDir(owner) + "\\Mail\\199")) << owner << " after " << later;
    EXPECT_FALSE(PathExists(GetProfileDir(newAddress) + ".new"));
  }
}

TEST_F(KilledPrograms, LeaveNoHalfProfile) {
  for (const DWORD later : {0u, 2u, 10u}) {
    MakeProfile();
    Kill("InAnotherProgram.DISABLED_TheProfileIsRemoved", later);
    // Folder and profile must both be there or both be gone.
    EXPECT_EQ(FileExists(GetProfileDir(ann) + "\\Mail\\0"), isProfile(ann)) << later;
    EXPECT_EQ(PathExists(GetProfileDir(ann)), isProfile(ann)) << later;
  }
}

// Who opens the mail next, before anybody has looked after the profile, gets an empty mailbox.
TEST_F(KilledPrograms, LeaveTheMailOfAProfileThatWasAboutToGo) {
  MakeProfile();
  const CString folder = GetProfileDir(ann);
  // Builds by hand what a kill can leave: the note is written and the folder moved aside. After
  // the repair the old mail and the new must lie in one folder.
  ASSERT_TRUE(basekit::writeValue(HKEY_LOCAL_MACHINE, noteKey, "From", ann));
  ASSERT_TRUE(MoveFile(folder, folder + ".removed"));
  CreateDirectoryPath(folder + "\\Mail");
  RewriteFile(folder + "\\Mail\\new", "mail");
  InitdialprefsDLL();
  EXPECT_TRUE(FileExists(folder + "\\Mail\\199"));
  EXPECT_TRUE(FileExists(folder + "\\Mail\\new"));
  EXPECT_FALSE(IsChanging());
}

}  // namespace
