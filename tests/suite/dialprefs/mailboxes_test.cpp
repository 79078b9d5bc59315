// The Mailboxes page with the provider's registration server.
#include "tests/suite/dialprefs/subscriber.h"

using namespace dialprefs_test;

namespace {

using Mailboxes = SubscriberTest;

TEST_F(Mailboxes, AreFetchedWhileConnected) {
  // This only lines up what is to be done in the window. It runs once ProfileSettings, further
  // down, has opened it.
  work(IDD_PROFILE_SETTINGS, [](const Window& window) {
    ShowMailboxes(window);
    // Refreshing needs a connection, so the button is off until IDC_CONNECT has been pressed. The
    // order of the two presses matters.
    EXPECT_FALSE(window.enabled(IDC_REFRESH_MAILBOXES));
    window.press(IDC_CONNECT);
    EXPECT_FALSE(window.enabled(IDC_CONNECT));
    window.press(IDC_REFRESH_MAILBOXES);
    EXPECT_EQ(window.rows(IDC_MAILBOXES), 2);
    window.check("mailboxes");
    EXPECT_TRUE(window.enabled(IDC_ADD_AS_PROFILE));
    window.end(IDCANCEL);
  });
  ProfileSettings(HWND(), account, FALSE);
  // The window was left with Cancel, yet both mailboxes are in the profile: fetching them stores
  // them without OK.
  EXPECT_EQ(CProfile(account).m_mailboxes.GetCount(), 2) << server_.session(1);
  EXPECT_FALSE(FileExists(CProfile::GetStdArchiveName()));
}

TEST_F(Mailboxes, OneBecomesAProfileOfThisComputer) {
  constexpr char mailbox[] = "tim@quorvanta.example";
  AddMailbox(mailbox, "football");
  work(IDD_PROFILE_SETTINGS, [&](const Window& window) {
    ShowMailboxes(window);
    window.press(IDC_CONNECT);
    // Both answers have to be waiting before the press, because the boxes come up while it is
    // handled.
    answerBox("A profile was successfully created for tim@quorvanta.example.");
    // Asked where the install engine is there to do it.
    platform::test::answer("Would you like to configure", IDNO);
    window.press(IDC_ADD_AS_PROFILE);
    EXPECT_EQ(window.text(IDC_PROFILES), account) << "it is still the one that is edited";
    window.choose(IDC_PROFILES, mailbox);
    window.end(IDCANCEL);
  });
  ProfileSettings(HWND(), account, FALSE);
  // Cancel doesn't undo this either; the profile exists from the moment it was added.
  EXPECT_TRUE(isProfile(mailbox)) << server_.session(1);
  EXPECT_FALSE(FileExists(CProfile::GetStdArchiveName()));
}

}  // namespace
