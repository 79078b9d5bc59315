// The pages of mail settings in a settings window.
#include "platform/shell/shell.h"
#include "suite/postprefs/mail.h"
#include "suite/postprefs/resource.h"
#include "tests/suite/prefskit/settings_window.h"
#include "tests/suite/prefskit/stand_in_program.h"

using namespace platform::test;

namespace {

constexpr char profile[] = "ann@isp.example";
// The values serve as indexes of the tabs, from 0 for general to 4 for servers. Loops run from one
// name to another, so the order here must be that of the pages in the window.
enum Page { general, reading, sending, accountInfo, servers };

class MailPages : public SettingsWindowTest {
 protected:
  // Runs before each test. The profile has to be saved before CMail loads it, because the mail
  // settings of a new profile are derived from its names and addresses. Client 0 is then stored,
  // so that a test starts from the same choice whatever programs are installed.
  MailPages() {
    CProfile ann;
    ann.SetSTR(CProfile::FName, "Ann", TRUE);
    ann.SetSTR(CProfile::LName, "Lee", TRUE);
    ann.SetSTR(CProfile::PrimEmailID, "ann");
    ann.SetSTR(CProfile::EmailAddress, profile);
    ann.Save(profile);
    basekit::writeValue(HKEY_LOCAL_MACHINE, basekit::versionKey, "InstallDir",
                        CString("C:\\My Programs"));
    installStandIn("BROWSER.EXE");
    installStandIn("MSIMN.EXE");
    CMail mail;
    mail.Load(profile);
    mail.SetClient(0);
    mail.Save();
  }
  // The window is a temporary that lives for this one statement: work runs while it is open, and
  // when Open returns it is gone. What a test checks afterwards with Stored is therefore what was
  // really saved.
  static void Open(std::function<void(SettingsWindow&)> work, bool signedOn = true) {
    SettingsWindow("postprefs.dll", profile, std::move(work), signedOn);
  }
  // Loads anew at each call, so it shows stored values and nothing of what is merely typed in an
  // open window.
  static CMail Stored() {
    CMail mail;
    mail.Load(profile);
    return mail;
  }
};

TEST_F(MailPages, ShowAllSettingsAndKeepThemWhenNothingIsChanged) {
  // Taken before the window opens, as the state that a visit to all pages must not alter.
  const CMail before = Stored();
  Open([&](SettingsWindow& window) {
    EXPECT_STREQ(window.ComponentName(), "Mail");
    for (int page = general; page <= servers; ++page) {
      EXPECT_EQ(window.Tabs().ActivatePage(page), 0) << page;
      // Filling the controls of a page on its first activation must not count as a change by the
      // person.
      EXPECT_FALSE(window.IsModified()) << page;
      window.SavePicture("mail-settings-" + std::to_string(page));
    }
    // The loop ended on the page of servers, so its title is the one that remains.
    EXPECT_STREQ(window.m_pageTitle, "Additional Servers");
    EXPECT_TRUE(window.Applies());
  });
  const CMail after = Stored();
  EXPECT_STREQ(after.GetSignature(), before.GetSignature());
  EXPECT_EQ(after.GetMarkAsReadSeconds(), before.GetMarkAsReadSeconds());
  EXPECT_STREQ(after.GetOutServer(), before.GetOutServer());
  EXPECT_EQ(after.GetPlaySound(), before.GetPlaySound());
}

TEST_F(MailPages, AnotherClientLeavesOnlyTheChoiceOfTheClient) {
  Open(
      [&](SettingsWindow& window) {
        window.Choose(IDC_CLIENT, "Outlook Express");
        // With another program chosen, the pages from reading to servers have nothing to set. The
        // general page stays enabled, since the choice itself is made there.
        for (int page = reading; page <= servers; ++page)
          EXPECT_FALSE(window.Tabs().GetPage(page)->IsPageEnabled());
        EXPECT_FALSE(window.Control(IDC_CHECK).IsWindowEnabled());
        EXPECT_TRUE(window.IsModified());
        window.SavePicture("mail-settings-other-client");
        answerBox("will not take effect until the next time you sign on");
        EXPECT_TRUE(window.Applies());
        // This choice needs a path, and none has been entered. Applies must refuse and lead the
        // person to the field; the focus is looked at only after pump has let the waiting messages
        // through.
        window.Choose(IDC_CLIENT, "* Other Mail Client");
        answerBox("Please enter a valid path for the mail client.");
        EXPECT_FALSE(window.Applies());
        pump();
        EXPECT_EQ(GetFocus(), window.Control(IDC_OTHER_CLIENT).m_hWnd);
        // Going back to the suite's own client enables the pages at once, without applying
        // anything.
        window.Choose(IDC_CLIENT, "Quorvanta MailBox");
        EXPECT_TRUE(window.Tabs().GetPage(servers)->IsPageEnabled());
      },
      false);
  // Only the first Applies succeeded. Neither the refused choice nor the last one, which was never
  // applied, may reach the stored settings.
  EXPECT_STREQ(Stored().GetClient(), "Outlook Express");
}

TEST_F(MailPages, TakeAProgramOfTheHostWhichThenOpensMail) {
  const StandInOfHost evolution;
  Open([&](SettingsWindow& window) {
    window.Choose(IDC_CLIENT, "* Other Mail Client");
    // The handler is registered before the click, because the dialog opens and is closed again
    // while Click runs.
    platform::test::answer("Open", [](HWND dialog) {
      savePicture(dialog, "mail-settings-browse-client");
      SetDlgItemText(dialog, edt1, "env");
      SendMessage(dialog, WM_COMMAND, IDOK, 0);
    });
    window.Click(IDC_BROWSE_CLIENT);
    // A bare name typed into the dialog comes back as a full path. Just its end is compared, so
    // the drive letter may be any.
    EXPECT_THAT(window.Text(IDC_OTHER_CLIENT).GetString(), testing::EndsWith(":\\usr\\bin\\env"));
    window.Type(IDC_OTHER_CLIENT, evolution.GetPath().c_str());
    EXPECT_TRUE(window.Applies());
  });
  // Applying also made the program the system's handler of mailto links, so a link opened by the
  // shell reaches it with the whole address. The launch without an argument below must reach the
  // same program.
  ShellExecute(HWND(), "open", "mailto:bob@x.org", nullptr, nullptr, SW_SHOWNORMAL);
  EXPECT_EQ(evolution.TakeArguments(), "mailto:bob@x.org");
  EXPECT_TRUE(Stored().LaunchDefaultMail(""));
  EXPECT_EQ(evolution.TakeArguments(), "");
}

// Those who could shut him out are gone.
TEST_F(MailPages, LetTheLastProfileInAgain) {
  CMail mail = Stored();
  mail.SetRestrictEmail(TRUE);
  ASSERT_EQ(mail.Save(), 0);
  Open([&](SettingsWindow& window) {
    // The click takes away the restriction that was stored before the window opened.
    window.Click(IDC_RESTRICT);
    EXPECT_TRUE(window.Applies());
  });
  EXPECT_FALSE(Stored().GetRestrictEmail());
  Open([&](SettingsWindow& window) {
    // Once the restriction is off, the control is disabled for this only profile: it could be
    // cleared, but it can't be set again.
    EXPECT_FALSE(window.Control(IDC_RESTRICT).IsWindowEnabled());
  });
}

TEST_F(MailPages, RefuseWhatCanNotBe) {
  Open([&](SettingsWindow& window) {
    window.Type(IDC_CHECK_MINUTES, "0");
    // Zero lies just below the allowed range of 1 to 99. Two answers are needed in all, because
    // both applying and leaving the page check the field, each with its own box.
    answerBox("between 1 and 99");
    EXPECT_FALSE(window.Applies());
    answerBox("between 1 and 99");
    // ActivatePage returns 0 on success, so any other value means that the page was kept in front.
    EXPECT_NE(window.Tabs().ActivatePage(reading), 0) << "the page must not be left";
    window.Click(IDC_CHECK);
    EXPECT_TRUE(window.Applies()) << "without periodic checks the minutes don't count";

    window.Click(IDC_SOUND_FROM_FILE);
    window.Type(IDC_SOUND_FILE, "C:\\none.wav");
    answerBox("sound file does not exist");
    EXPECT_FALSE(window.Applies());
    // Takes the missing file out of play; otherwise it would block each Applies that follows.
    window.Click(IDC_OWN_SOUND);

    EXPECT_EQ(window.Tabs().ActivatePage(accountInfo), 0);
    // Spaces alone count as no server. The name typed next has a space at either end, which must
    // be gone from what is stored.
    window.Type(IDC_OUT_SERVER, "  ");
    answerBox("You must enter an outgoing mail server.");
    EXPECT_FALSE(window.Applies());
    window.Type(IDC_OUT_SERVER, " smtp.isp.example ");
    window.Type(IDC_IN_PORT, "0");
    answerBox("incoming mail port must be nonzero");
    EXPECT_FALSE(window.Applies());
    // The refused port is still in the field, so it has to be replaced before Applies can succeed
    // and store server and port together.
    window.Type(IDC_IN_PORT, "995");
    EXPECT_TRUE(window.Applies());
  });
  EXPECT_STREQ(Stored().GetOutServer(), "smtp.isp.example");
  EXPECT_EQ(Stored().GetInServerPort(), 995u);
}

TEST_F(MailPages, KeepWhatIsTyped) {
  Open([&](SettingsWindow& window) {
    // 99 is the upper end of the range that the message box of the minutes names, so it must be
    // accepted.
    window.Type(IDC_CHECK_MINUTES, "99");
    window.Tabs().ActivatePage(reading);
    window.Type(IDC_REMOVE_DAYS, "999");
    window.Type(IDC_MARK_SECONDS, "60");
    // Removing from the server can be chosen only while mail is left there. The click is made just
    // when the control is disabled, so the test works with either default.
    if (!window.Control(IDC_REMOVE_FROM_SERVER).IsWindowEnabled())
      window.Click(IDC_LEAVE_ON_SERVER);
    answerBox("", 1);  // not on all servers
    window.Click(IDC_REMOVE_FROM_SERVER);
    window.Tabs().ActivatePage(sending);
    window.Type(IDC_SEND_NAME, "Aunt Ann");
    window.Type(IDC_SIGNATURE, "Ann\r\nAtlanta");
    window.Choose(IDC_MESSAGE_FORMAT, "Plain Text");
    EXPECT_TRUE(window.Applies());
  });
  const CMail mail = Stored();
  EXPECT_EQ(mail.GetCheckMinutes(), 99u);
  EXPECT_EQ(mail.GetRemoveReadMailDays(), 999u);
  EXPECT_EQ(mail.GetMarkAsReadSeconds(), 60u);
  EXPECT_FALSE(mail.GetRemoveFromServerWhenDeleted());
  EXPECT_STREQ(mail.GetSendName(), "Aunt Ann");
  // Only the beginning is compared, because a signature gets a line end if its last line has none.
  EXPECT_THAT(mail.GetSignature().GetString(), testing::StartsWith("Ann\r\nAtlanta"));
  // "Plain Text" in the list is stored as 1.
  EXPECT_EQ(mail.GetWriteMessgeFormat(), 1u);
}

TEST_F(MailPages, RestoreTheDefaults) {
  CMail mail = Stored();
  mail.SetSendName("Somebody");
  mail.SetSpellCheck(FALSE);
  mail.Save();
  Open([&](SettingsWindow& window) {
    window.Tabs().ActivatePage(sending);
    EXPECT_STREQ(window.Text(IDC_SEND_NAME), "Somebody");
    window.Click(IDC_RESTORE_DEFAULTS);
    // The default is made from the first and last name of the profile, not from what was stored
    // before. It appears in the field at once, but reaches the stored settings only with Applies.
    EXPECT_STREQ(window.Text(IDC_SEND_NAME), "Ann Lee");
    EXPECT_TRUE(window.Applies());
  });
  EXPECT_TRUE(Stored().GetSpellCheck());
}

TEST_F(MailPages, AccountsAreAddedChangedAndRemoved) {
  // Fills in a new account. A fresh dialog has OK disabled, which is checked before any field is
  // set; the password is the only thing in which two calls could differ.
  const auto enter = [](HWND dialog, LPCSTR password) {
    EXPECT_FALSE(IsWindowEnabled(GetDlgItem(dialog, IDOK)));
    SetDlgItemText(dialog, IDC_SERVER_ACCOUNT, "ann.lee");
    SetDlgItemText(dialog, IDC_SERVER_PASSWORD, password);
    SetDlgItemText(dialog, IDC_SERVER_ADDRESS, "ann@club.example");
    SetDlgItemText(dialog, IDC_SERVER_IN, "pop.club.example");
    SetDlgItemText(dialog, IDC_SERVER_OUT, "smtp.club.example");
    SendMessage(dialog, WM_COMMAND, IDOK, 0);
  };
  Open([&](SettingsWindow& window) {
    window.Tabs().ActivatePage(servers);
    const auto rows = [&] { return window.Control(IDC_SERVER_LIST).SendMessage(LVM_GETITEMCOUNT); };
    // With an empty list there is no account to edit.
    EXPECT_FALSE(window.Control(IDC_EDIT_SERVER).IsWindowEnabled());
    answer("New Server", [&](HWND dialog) { enter(dialog, "secret"); });
    window.Click(IDC_NEW_SERVER);
    EXPECT_EQ(rows(), 1);
    EXPECT_TRUE(window.IsModified());

    // Three answers are lined up in the order in which they are used: the same account again, the
    // box that refuses it, and the dialog that returns.
    answer("New Server", [&](HWND dialog) { enter(dialog, "secret"); });
    answerBox("Server already exists.");
    answer("New Server", [&](HWND dialog) {
      // OK is enabled without any typing, so the dialog has kept the entries. Another password is
      // enough to make this a different account, which means that the password takes part in the
      // comparison.
      EXPECT_TRUE(IsWindowEnabled(GetDlgItem(dialog, IDOK)));
      SetDlgItemText(dialog, IDC_SERVER_PASSWORD, "another");
      SendMessage(dialog, WM_COMMAND, IDOK, 0);
    });
    window.Click(IDC_NEW_SERVER);
    EXPECT_EQ(rows(), 2);
    window.SavePicture("mail-settings-servers");
    EXPECT_TRUE(window.Applies());

    // Pressing OK without a change must not mark the window as modified. The Applies above has
    // cleared the mark, so the check after the click means something.
    answer("Edit Server", [&](HWND dialog) {
      savePicture(dialog, "mail-server");
      SendMessage(dialog, WM_COMMAND, IDOK, 0);
    });
    window.Click(IDC_EDIT_SERVER);
    EXPECT_FALSE(window.IsModified()) << "nothing was changed";
    answerBox("You are about to delete the configuration for the 'ann.lee' mail server");
    window.Click(IDC_REMOVE_SERVER);
    EXPECT_EQ(rows(), 1);
    EXPECT_TRUE(window.Applies());
  });
  // Asserted, not just expected, because the next line reads the first element. The password
  // "secret" shows that the account with "another" was the one removed.
  ASSERT_EQ(Stored().GetServers().GetSize(), 1);
  EXPECT_STREQ(Stored().GetServers()[0].GetAccountPassword(), "secret");
}

TEST_F(MailPages, AttachmentFiltersKeepTheirBytes) {
  const CString file = GetProfileDir(profile) + "\\Attachment_Filters.dat";
  // The window belongs to ann's profile while the default is somebody else's. The filters must be
  // read and written in the folder of the window's profile.
  CProfile::SetDefault("other@isp.example");  // whose list is another one
  CreateDirectoryPath(GetProfileDir(profile));
  // The line ends are mixed on purpose: "\r\n" after the first entry and a bare "\n" after the
  // second. Writing the list back from an edit field would show up as a difference, so OK without
  // a change must leave the file alone.
  constexpr char list[] = "*.vbs\r\nsetup.*\n*.exe";
  RewriteFile(file, list);
  Open([&](SettingsWindow& window) {
    window.Tabs().ActivatePage(reading);
    const auto confirm = [](HWND dialog) {
      savePicture(dialog, "attachment-filters");
      SendMessage(dialog, WM_COMMAND, IDOK, 0);
    };
    answer("Attachment Filters List", confirm);
    window.Click(IDC_ATTACHMENT_FILTERS);
    EXPECT_STREQ(readFileContent(file), list);

    // While another program has the list, it must not be lost.
    CFile open(file, CFile::modeRead | CFile::shareExclusive);
    // First the box that tells of the failure, then the dialog without the list. OK in that dialog
    // must not replace the file by what little it shows.
    answerBox("cannot be read");
    answer("Attachment Filters List", confirm);
    window.Click(IDC_ATTACHMENT_FILTERS);
    // The file is held exclusively, so it has to be closed before it can be read for the
    // comparison.
    open.Close();
    EXPECT_STREQ(readFileContent(file), list);

    // Opens the dialog, restores the defaults in it and then ends it in the given way. The two
    // calls below show that restoring is only a proposal: Cancel keeps the file, and OK replaces
    // the three entries by "*.vbs".
    const auto restore = [&](const std::function<void(HWND)>& end) {
      answer("Attachment Filters List", [=](HWND dialog) {
        SendMessage(dialog, WM_COMMAND, IDC_RESTORE_DEFAULTS, 0);
        end(dialog);
      });
      window.Click(IDC_ATTACHMENT_FILTERS);
    };
    restore([](HWND dialog) { SendMessage(dialog, WM_COMMAND, IDCANCEL, 0); });
    EXPECT_STREQ(readFileContent(file), list);
    restore(confirm);
    EXPECT_STREQ(readFileContent(file), "*.vbs");
  });
}

}  // namespace
