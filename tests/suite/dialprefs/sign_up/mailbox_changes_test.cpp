// Mailboxes that the sign-up wizard changes.
#include "tests/suite/dialprefs/subscriber.h"

using namespace dialprefs_test;

namespace {

// Changes one mailbox twice, first with a wizard that fails and then with one that succeeds, and
// checks that the profile made for the change is gone both times.
constexpr char tim[] = "tim@quorvanta.example";
using ChangedMailboxes = SubscriberTest;

TEST_F(ChangedMailboxes, LeaveNoProfileBehindAndTheDefaultOneAsItWas) {
  AddMailbox(tim, "football");
  work(IDD_PROFILE_SETTINGS, [](const Window& window) {
    ShowMailboxes(window);
    window.press(IDC_CONNECT);
    for (const BOOL cancelled : {TRUE, FALSE}) {
      CAppReg("SignUp").WriteProfileInt("", "Fails", static_cast<DWORD>(cancelled));
      CAppReg("SignUp").WriteProfileString("", "NewName", "timothy@quorvanta.example");
      window.press(IDC_CHANGE_MAILBOX);
      EXPECT_FALSE(isProfile(tim)) << cancelled;
      EXPECT_FALSE(isProfile("timothy@quorvanta.example"));
      // A wizard that succeeds makes the mailbox the default profile, so the old default has to be
      // set again afterwards.
      EXPECT_STREQ(CProfile::GetDefault(), account) << cancelled;
      EXPECT_FALSE(FileExists(CProfile::GetStdArchiveName()));
    }
    EXPECT_EQ(window.row(IDC_MAILBOXES, 0), "timothy@quorvanta.example");
    window.end(IDCANCEL);
  });
  ProfileSettings(HWND(), account, FALSE);
  EXPECT_EQ(CAppReg("SignUp").GetProfileInt("", "Mode", 0), DWORD{manageMailbox});
  // 9 would mean that nothing was stored, so 0 proves that the call was made.
  EXPECT_EQ(CAppReg("SignUp").GetProfileInt("", "Prepared", 9), 0u);
}

}  // namespace
