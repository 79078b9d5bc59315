// Signing on as a person does it, with the real connection manager and a scripted telephone line.
#include <gmock/gmock.h>

#include <thread>

#include "platform/kernel/files/files.h"
#include "platform/kernel/files/origin.h"
#include "platform/telephony/phonebook.h"
#include "suite/signon/app.h"
#include "suite/signon/phone_book_entry.h"
#include "suite/signon/resource.h"
#include "tests/platform/windows/test_window.h"
#include "tests/suite/browser/guest/invitation.h"
#include "tests/suite/prefskit/settings_window.h"
#include "tests/suite/signon/member.h"
#include "tests/support/dialog_layout.h"

using namespace dialtest;
using platform::test::answer;
using testing::ElementsAre;
using testing::IsEmpty;

namespace {

// The Sign On window while it waits for the user.
class Window {
 public:
  // Waits until the box of profiles has entries and the dialog is enabled, then handles the
  // messages that are left. A test that acted earlier would meet a half-filled window.
  explicit Window(HWND dialog) : m_dialog(dialog) {
    // It fills itself once it is idle.
    platform::test::pumpUntil([&] { return count(IDC_PROFILES) > 0 && IsWindowEnabled(dialog); });
    platform::test::pump();
  }
  HWND item(int id) const { return GetDlgItem(m_dialog, id); }
  int count(int box) const { return static_cast<int>(SendMessage(item(box), CB_GETCOUNT, 0, 0)); }
  std::vector<std::string> items(int box) const {
    std::vector<std::string> texts;
    for (int i = 0; i < count(box); ++i) {
      char text[200] = "";
      SendMessage(item(box), CB_GETLBTEXT, static_cast<WPARAM>(i), reinterpret_cast<LPARAM>(text));
      texts.emplace_back(text);
    }
    return texts;
  }
  // Throws when nothing is chosen: CB_GETCURSEL gives -1 then, which becomes the greatest size_t,
  // and at() refuses it.
  std::string chosen(int box) const {
    return items(box).at(static_cast<std::size_t>(SendMessage(item(box), CB_GETCURSEL, 0, 0)));
  }
  // CB_SETCURSEL tells the parent nothing, so the two notices that a person's choice would cause
  // are sent by hand. SendMessage returns only when the dialog has dealt with them, so answers to
  // boxes that the choice opens must be given beforehand.
  void choose(int box, int index) const {
    SendMessage(item(box), CB_SETCURSEL, static_cast<WPARAM>(index), 0);
    for (const int notice : {CBN_CLOSEUP, CBN_SELCHANGE})
      SendMessage(m_dialog, WM_COMMAND, MAKEWPARAM(box, notice), item(box).number());
  }
  // Selects the whole text first, so what is typed replaces the former content instead of being
  // added to it.
  void type(int id, const char* text) const {
    SetFocus(item(id));
    SendMessage(item(id), EM_SETSEL, 0, -1);
    platform::test::type(text);
    platform::test::pump();
  }
  // Boxes that the button opens come up in here. Their answers have to be registered before the
  // call.
  void press(int id) const {
    platform::test::click(item(id));
    platform::test::pump();
  }
  operator HWND() const { return m_dialog; }

 private:
  HWND m_dialog;
};

// Runs Sign On within the test's own process. A test first registers with answer() and answerBox()
// what the person does in each dialog, then calls run(), which works through them, and afterwards
// looks at the exit code, at dialed() and at what was stored.
class SignOn : public Member {
 protected:
  // The whole program; gives its exit code.
  static int run() {
    CWinApp& app = *AfxGetApp();
    AfxWinInit(GetModuleHandle(nullptr), nullptr, const_cast<LPSTR>(""), SW_SHOWNORMAL);
    // The dialogs have come and gone by the time InitInstance returns. FALSE tells MFC that no
    // message loop is to follow, so ExitInstance is next and gives the code.
    EXPECT_FALSE(app.InitInstance());
    const int code = app.ExitInstance();
    // Undoes AfxWinInit, since some tests call run() several times.
    AfxWinTerm();
    return code;
  }
  static std::vector<std::string> dialed() {
    std::vector<std::string> numbers;
    for (const auto& call : platform::dialedCalls()) numbers.push_back(call.number);
    return numbers;
  }
};

}  // namespace

// Sign On is pressed three times: without a number, with one that can't be stored, and with one
// that can. Only the last press may dial.
TEST_F(SignOn, DialsTheNumberThatWasTyped) {
  answer(IDD_SIGN_ON, [](HWND dialog) {
    const Window window(dialog);
    savePicture(dialog, "sign-on");
    EXPECT_THAT(layoutFaults(dialog), IsEmpty());
    EXPECT_THAT(window.items(IDC_PROFILES), ElementsAre("Home", "* New Profile..."));
    EXPECT_THAT(window.items(IDC_LOCATIONS),
                ElementsAre("Atlanta (Area Code: 404)", "Work Offline", "* New Location..."));
    // The button stays disabled as long as there is no password.
    EXPECT_FALSE(IsWindowEnabled(window.item(IDC_SIGN_ON)));
    window.type(IDC_PASSWORD, "Garden7");
    EXPECT_TRUE(IsWindowEnabled(window.item(IDC_SIGN_ON)));
    window.press(IDC_ENTER_NUMBER);
    answerBox("enter a phone number");
    window.press(IDC_SIGN_ON);
    window.type(IDC_OWN_NUMBER, "9,5550199");
    savePicture(dialog, "sign-on-own-number");
    constexpr char locations[] = "SOFTWARE\\Quorvanta Network\\5.0\\Dialer\\Locations";
    // Lets the saving of the typed number fail. The location still holds the old number then, and
    // dialing that one would call somewhere the person didn't ask for.
    platform::setRegistryReadOnly(HKEY_LOCAL_MACHINE, locations, true);
    answerBox("can't be saved");
    window.press(IDC_SIGN_ON);
    EXPECT_THAT(dialed(), IsEmpty()) << "the former number";
    platform::setRegistryReadOnly(HKEY_LOCAL_MACHINE, locations, false);
    window.press(IDC_SIGN_ON);
  });
  EXPECT_EQ(run(), CProfileMgrApp::signedOn);
  ASSERT_EQ(dialed().size(), 1u);
  // Only the end is compared, so it doesn't matter how the "9," in front reaches the line.
  EXPECT_THAT(dialed()[0], testing::EndsWith("5550199"));
  EXPECT_TRUE(IsConnectoidActive("Quorvanta Home"));
  CPhoneBookEntry entry("Quorvanta Home");
  // Fetches what is stored for the entry; HasPassword tells of that.
  entry.GetDialParams();
  EXPECT_FALSE(entry.HasPassword()) << "it wasn't to be saved";
}

// Three runs: the first shows a tip, the second, on the same day, shows none, and the third shows
// one again despite a date in the future and turns the tips off.
TEST_F(SignOn, ShowsATipOnceADayAndLeavesTheKeyboardWithThePassword) {
  CProfile profile("Home");
  profile.SetBOOL(CProfile::StartupTips, TRUE);
  profile.Save();
  std::vector<std::string> keyboard;
  const auto typeAndClose = [&](HWND dialog) {
    const Window window(dialog);
    // Typed without setting the focus, so the "x" arrives in the password field only if the window
    // has put the keyboard there by itself, also after a tip was closed.
    platform::test::type("x");
    platform::test::pump();
    char typed[20] = "";
    GetDlgItemText(dialog, IDC_PASSWORD, typed, sizeof typed);
    keyboard.emplace_back(typed);
    window.press(IDCANCEL);
  };
  answer(IDD_TIP, [](HWND tip) {
    platform::test::pump();
    savePicture(tip, "sign-on-tip");
    SendMessage(tip, WM_COMMAND, IDC_TIP_OK, 0);
  });
  answer(IDD_SIGN_ON, typeAndClose);
  EXPECT_EQ(run(), CProfileMgrApp::cancelled);
  EXPECT_EQ(basekit::readNumber(basekit::dialerKey, "LastTip"), 1u);
  answer(IDD_SIGN_ON, typeAndClose);
  EXPECT_EQ(run(), CProfileMgrApp::cancelled);
  // Still 1 after the second run, so no further tip was taken.
  EXPECT_EQ(basekit::readNumber(basekit::dialerKey, "LastTip"), 1u);
  EXPECT_THAT(keyboard, ElementsAre("x", "x"));

  // A tip noted 400 days ahead would, by a plain "has a day passed", keep the next one away for
  // more than a year. It has to come all the same.
  basekit::noteValue(HKEY_LOCAL_MACHINE, basekit::dialerKey, "TipTime",
                     CTime::GetCurrentTime() + CTimeSpan(400, 0, 0, 0));  // of a wrong clock
  answer(IDD_TIP, [](HWND tip) {
    platform::test::click(GetDlgItem(tip, IDC_TIP_SHOW));
    platform::test::pump();
    SendMessage(tip, WM_COMMAND, IDC_TIP_OK, 0);
  });
  answer(IDD_SIGN_ON, typeAndClose);
  EXPECT_EQ(run(), CProfileMgrApp::cancelled);
  // Read from a new CProfile, so it shows that the click on the check box was stored with the
  // profile.
  EXPECT_FALSE(CProfile("Home").GetBOOL(CProfile::StartupTips));
}

// Each starts a shell, which leaves that to the sign-on.
TEST_F(SignOn, OpensAllThatWasChosenMeanwhile) {
  CreateDirectoryPath("C:\\Quorvanta");
  invite("guest", 1);
  std::vector<std::string> expected;
  answer(IDD_SIGN_ON, [&](HWND dialog) {
    const Window window(dialog);
    // Keeps the programs until their exit codes are read below.
    std::vector<std::unique_ptr<Program>> shells;
    for (const char* const name : {"anna", "ben", "carla", "david"}) {
      const CString line = CString("/greet ") + name;
      // For "ben" this gives "guest.ProcessCommandLineArgument(/greet ben)", the call that has to
      // arrive at the guest after the sign-on.
      expected.push_back("guest.ProcessCommandLineArgument(" + std::string(line) + ")");
      // One has found no sign-on yet.
      const CString start =
          CString(name) == "anna" ? "Quorvanta.exe \"/B" + line + '"' : "browser.exe " + line;
      // The command of "anna" is Quorvanta.exe "/B/greet anna", in quotes because of the blank;
      // that of "ben" is browser.exe /greet ben.
      shells.push_back(std::make_unique<Program>(start));
    }
    // Waited for before the button is pressed, so that all four requests are handed over while the
    // dialog is still open.
    for (const auto& shell : shells) EXPECT_NE(shell->exitCode(), 0xFFFFFFFF);
    window.type(IDC_PASSWORD, "Garden7");
    window.press(IDC_SIGN_ON);
  });
  EXPECT_EQ(run(), CProfileMgrApp::signedOn);
  // The calls may come in any order and among others, and some time after run() has returned, so
  // they are polled for.
  EXPECT_TRUE(waitFor([&] { return testing::Value(seeCalls(), testing::IsSupersetOf(expected)); }))
      << testing::PrintToString(seeCalls());
  // The browser runs on after the sign-on. It is closed here and its end awaited, or it would
  // reach into the next test.
  SendMessage(FindWindow("QuorvantaBrowserMainframe", nullptr),
              RegisterWindowMessage(shell::message::exitShell), shell::message::exitClose, 0);
  EXPECT_TRUE(waitFor([] { return !IsBrambleRunning(); }));
}

TEST_F(SignOn, ExplainsItself) {
  answer(IDD_SIGN_ON, [](HWND dialog) {
    const Window window(dialog);
    window.press(IDHELP);
    const HWND help = FindWindow("HelpTopic", "Sign On - Help");
    EXPECT_TRUE(help);
    platform::test::pump();
    // A failed EXPECT_TRUE doesn't end the test, so the window is checked once more before its
    // picture is taken.
    if (help) savePicture(help, "sign-on-help");
    DestroyWindow(help);
    window.press(IDCANCEL);
  });
  run();
}

TEST_F(SignOn, AWrongPasswordIsFoundBeforeTheDial) {
  answer(IDD_SIGN_ON, [](HWND dialog) {
    const Window window(dialog);
    // Differs from the stored "Garden7" only in its first letter, so the comparison has to heed
    // upper and lower case.
    window.type(IDC_PASSWORD, "garden7");
    answer(IDD_INVALID_PASSWORD, [](HWND box) {
      savePicture(box, "sign-on-invalid-password");
      EXPECT_THAT(layoutFaults(box), IsEmpty());
      EXPECT_EQ(GetFocus(), GetDlgItem(box, IDCANCEL));
      SendMessage(box, WM_COMMAND, IDCANCEL, 0);
    });
    // Moves the focus away from the password, so the check after the press shows that the program
    // itself has put it back there.
    SetFocus(window.item(IDC_SIGN_ON));
    window.press(IDC_SIGN_ON);
    EXPECT_TRUE(IsWindowEnabled(window.item(IDC_SIGN_ON)));
    EXPECT_EQ(GetFocus(), window.item(IDC_PASSWORD)) << "it is typed once more";
    window.press(IDCANCEL);
  });
  EXPECT_EQ(run(), CProfileMgrApp::cancelled);
  EXPECT_THAT(dialed(), IsEmpty());
}

// Who stops an automatic sign-on doesn't get into the profiles of others.
TEST_F(SignOn, AfterAStoppedSignOnThePasswordCounts) {
  for (const char* const name : {"Home", "Work"}) {
    saveProfile(name);
    CProfile profile(name);
    profile.SetSTR(CProfile::PW2, "Garden7", TRUE);
    // Both profiles have the same password, but only "Home" keeps it saved and can sign on without
    // being asked. "Work" must still demand it.
    profile.SetBOOL(CProfile::SavePW, CString(name) == "Home");
    profile.SetBOOL(CProfile::StartupTips, FALSE);
    profile.Save();
  }
  CDialup options;
  options.m_bPromptBit0Clear = FALSE;  // it dials without a question
  options.Save(nullptr);
  bool isAsked = false;
  // The test can't know when the window appears, and its own thread is busy in run(). So a second
  // thread presses Shift every 50 ms, which stops the automatic sign-on, until the dialog's answer
  // tells it to end.
  std::jthread person([](const std::stop_token& isHeard) {
    for (; !isHeard.stop_requested(); Sleep(50))
      PostMessage(FindWindow(nullptr, CProfileMgrDlg::windowTitle), WM_KEYDOWN, VK_SHIFT, 0);
  });
  answer(IDD_SIGN_ON, [&](HWND dialog) {
    const Window window(dialog);
    // Comes before anything is typed, so that no further Shift gets in between.
    person.request_stop();
    EXPECT_THAT(dialed(), IsEmpty());
    // The entry after "Home", which is "Work".
    window.choose(IDC_PROFILES, 1);
    window.type(IDC_PASSWORD, "guess");
    answer(IDD_INVALID_PASSWORD, [&](HWND box) {
      isAsked = true;
      SendMessage(box, WM_COMMAND, IDCANCEL, 0);
    });
    window.press(IDC_SIGN_ON);
    window.press(IDCANCEL);
  });
  EXPECT_EQ(run(), CProfileMgrApp::cancelled);
  // The exit code alone would only tell that the window was cancelled, not that the password was
  // checked.
  EXPECT_TRUE(isAsked);
}

TEST_F(SignOn, AFailedDialLeavesEverythingAsItWas) {
  // Every number is busy until the line is set anew below.
  platform::setLine("*", "busy");
  basekit::writeValue(HKEY_LOCAL_MACHINE, basekit::dialerKey, "Redial", DWORD(0));
  saveLocation("Office", {accessNumber("555", "1414", 9)});
  // Comes after the saving of "Office", so that "Atlanta" is the default whatever the saving has
  // done to it.
  CLocation::SetDefault("Atlanta");
  answer(IDD_SIGN_ON, [](HWND dialog) {
    const Window window(dialog);
    window.choose(IDC_LOCATIONS, 1);
    window.type(IDC_PASSWORD, "Garden7");
    answerBox("busy");
    window.press(IDC_SIGN_ON);
    // The button is disabled while it dials, so its return marks the end of the failed attempt.
    EXPECT_TRUE(
        platform::test::pumpUntil([&] { return IsWindowEnabled(window.item(IDC_SIGN_ON)) != 0; }));
    RECT place{};
    GetWindowRect(dialog, &place);
    // During the dial the window lies out of sight, far to the right. A left edge below 2000 means
    // that it was brought back.
    EXPECT_LT(place.left, 2000) << "the window is back";
    // "Office" was chosen for this dial, but a dial that failed mustn't make it the default.
    EXPECT_EQ(CLocation::GetDefault(), "Atlanta");
    platform::setLine("*", "");
    window.press(IDC_SIGN_ON);
  });
  EXPECT_EQ(run(), CProfileMgrApp::signedOn);
}

TEST_F(SignOn, TellsOfTheFullDiskThatKeepsItFromDialing) {
  // With 0 bytes the phone book in the registry can't be written either; with any other number it
  // can again. Only drive C is changed, and its size is set along with the free bytes so that
  // these never exceed it: 1'000'000'000 of 2'000'000'000.
  const auto leaveOnDisk = [](ULONGLONG bytes) {
    platform::setRegistryReadOnly(HKEY_CURRENT_USER, platform::phoneBookKey, bytes == 0);
    for (platform::Drive drive : platform::drives()) {
      if (drive.letter != 'C') continue;
      drive.totalBytes = 2'000'000'000;
      drive.freeBytes = bytes;
      EXPECT_TRUE(platform::defineDrive(drive));
    }
  };
  // Makes sure that the key exists before it is set to read-only.
  basekit::writeValue(HKEY_CURRENT_USER, platform::phoneBookKey, "Last", DWORD(1));
  answer(IDD_SIGN_ON, [&](HWND dialog) {
    const Window window(dialog);
    window.type(IDC_PASSWORD, "Garden7");
    leaveOnDisk(0);
    answerBox("your disk is full");
    window.press(IDC_SIGN_ON);
    EXPECT_TRUE(
        platform::test::pumpUntil([&] { return IsWindowEnabled(window.item(IDC_SIGN_ON)) != 0; }));
    leaveOnDisk(1'000'000'000);
    window.press(IDC_SIGN_ON);
  });
  EXPECT_EQ(run(), CProfileMgrApp::signedOn);
}

// A link for one account has started the program; what the person chooses counts from then on.
TEST_F(SignOn, StaysWithTheChosenProfileAndTheNewDefaultLocation) {
  saveProfile("Work");
  saveLocation("Office", {accessNumber("555", "1414", 9)});
  CLocation::SetDefault("Atlanta");
  CProfile home("Home");
  home.SetBOOL(CProfile::SavePW, TRUE);
  home.Save();
  CDialup options;
  options.m_bPromptBit0Clear = FALSE;  // it dials without a question
  options.Save(nullptr);
  // Presses Shift until the dialog is there, which stops the automatic sign-on of "Home"; without
  // that the person would get no window to choose in.
  std::jthread person([](const std::stop_token& isHeard) {
    for (; !isHeard.stop_requested(); Sleep(50))
      PostMessage(FindWindow(nullptr, CProfileMgrDlg::windowTitle), WM_KEYDOWN, VK_SHIFT, 0);
  });
  answer(IDD_SIGN_ON, [&](HWND dialog) {
    const Window window(dialog);
    person.request_stop();
    // Goes through Configure once: "part" is the button pressed in the choice, "number" the window
    // that it opens, and "work" what is done there before it is closed. Both answers are
    // registered before the press, because the press returns only after the two windows are gone.
    const auto configure = [&](int part, int number, const std::function<void(HWND)>& work) {
      answer(IDD_CONFIGURATION,
             [=](HWND choice) { SendMessage(choice, WM_COMMAND, static_cast<WPARAM>(part), 0); });
      answer(number, [=](HWND settings) {
        work(settings);
        SendMessage(settings, WM_COMMAND, IDCANCEL, 0);
      });
      window.press(IDC_CONFIGURE);
    };
    constexpr int manageProfiles = 12015, manageLocations = 12027;
    window.choose(IDC_PROFILES, 1);
    // Nothing is changed there, so the list is filled anew but "Work" must stay chosen rather than
    // the default "Home".
    configure(IDC_MANAGE_PROFILES, manageProfiles, [](HWND) {});
    EXPECT_EQ(window.chosen(IDC_PROFILES), "Work");
    configure(IDC_MANAGE_PROFILES, manageProfiles, [](HWND) { saveProfile("Study"); });
    EXPECT_EQ(window.chosen(IDC_PROFILES), "Study") << "it was made there";
    configure(IDC_MANAGE_LOCATIONS, manageLocations, [](HWND) {});
    EXPECT_THAT(window.chosen(IDC_LOCATIONS), testing::StartsWith("Atlanta"));
    // The choice follows the default only because that was changed in the window; the visit
    // before, without a change, left "Atlanta".
    configure(IDC_MANAGE_LOCATIONS, manageLocations, [](HWND) { CLocation::SetDefault("Office"); });
    EXPECT_THAT(window.chosen(IDC_LOCATIONS), testing::StartsWith("Office"));
    window.press(IDCANCEL);
  });
  EXPECT_EQ(run(), CProfileMgrApp::cancelled);
  // What was chosen in a window that is then cancelled doesn't become the default.
  EXPECT_EQ(CProfile::GetDefault(), "Home");
}

TEST_F(SignOn, WorksOfflineWithoutADial) {
  answer(IDD_SIGN_ON, [](HWND dialog) {
    const Window window(dialog);
    window.type(IDC_PASSWORD, "Garden7");
    // The entries are "Atlanta", "Work Offline" and "* New Location...", so 1 is the offline one.
    window.choose(IDC_LOCATIONS, 1);
    window.choose(IDC_PROFILES, 0);  // that is another question
    // Replaces the whole text, so it doesn't matter whether the choice of the profile has kept the
    // first password.
    window.type(IDC_PASSWORD, "Garden7");
    window.press(IDC_SAVE_PASSWORD);
    window.press(IDC_SIGN_ON);
  });
  // Working offline counts as signed on, and the check box for the password is stored although no
  // call was made.
  EXPECT_EQ(run(), CProfileMgrApp::signedOn);
  EXPECT_THAT(dialed(), IsEmpty());
  EXPECT_TRUE(GetOfflineMode());
  EXPECT_TRUE(CProfile("Home").GetBOOL(CProfile::SavePW));
}

TEST_F(SignOn, StaysWithTheDefaultLocationWhenItGetsAnotherName) {
  saveLocation("Work", {accessNumber("555", "1414", 9)});
  answer(IDD_SIGN_ON, [](HWND dialog) {
    const Window window(dialog);
    answer(IDD_CONFIGURATION, [](HWND choice) {
      // Works the button by keyboard: Enter has to press the one that has the focus.
      SetFocus(GetDlgItem(choice, IDC_MANAGE_LOCATIONS));
      platform::test::pressKey(VK_RETURN);
    });
    constexpr int manageLocations = 12027;
    answer(manageLocations, [](HWND locations) {
      // To the Sign On window a new name looks like this: the old location is gone and another one
      // is there. It must not fall back to "Atlanta".
      CLocation().Delete("Work");
      saveLocation("Office", {accessNumber("555", "1414", 9)});
      SendMessage(locations, WM_COMMAND, IDCANCEL, 0);
    });
    window.press(IDC_CONFIGURE);
    EXPECT_THAT(window.chosen(IDC_LOCATIONS), testing::StartsWith("Office"));
    window.press(IDCANCEL);
  });
  run();
}

// The number decides what a call costs, and a list that came in the clear may be anybody's.
TEST_F(SignOn, AsksBeforeItDialsOtherDigitsThanThePersonHasChosen) {
  Program manager("dialhub.exe");
  waitFor(managerRuns);
  const CString folder = "C:\\Quorvanta", list = folder + "\\phones.txt";
  basekit::writeValue(HKEY_LOCAL_MACHINE, basekit::versionKey, "InstallDir", folder);
  constexpr int yes = 0, no = 1;
  // Each row starts with country code, region, city, area code and the two parts of the number.
  // The saved number is +1 (404) 555-1212. "other" changes its last two parts, "abroad" only the
  // country code, and "hidden" leaves the area code empty and puts the foreign digits before the
  // familiar 404-555-1212, so the question has to show all of them.
  const std::string other = "1|GA|ATLANTA|404|900|6666", abroad = "44|GA|ATLANTA|404|555|1212",
                    hidden = "1|GA|ATLANTA||900555|404-555-1212";
  struct Case {
    std::string row;
    const char* question;  // none: the list was protected on its way
    int answer;
    const char* dialed;
  };
  // "No" keeps 1212 and "yes" takes 6666. The last case takes 6666 without a question, although it
  // is the same row.
  for (const auto& [row, question, decision, expected] :
       {Case{other, "Atlanta: +1 (404) 900-6666 in place of +1 (404) 555-1212", no, "1212"},
        Case{abroad, "Atlanta: +44 (404) 555-1212 in place of", no, "1212"},
        Case{hidden, "Atlanta: +1 900555-404-555-1212 in place of", no, "1212"},
        Case{other, "Atlanta: +1 (404) 900-6666", yes, "6666"}, Case{other, nullptr, no, "6666"}}) {
    // Saved anew for each case, because a case that takes the new number would change the start of
    // the next.
    saveLocation("Atlanta", {accessNumber("555", "1212", 7), accessNumber("555", "1313", 8)});
    // The second row repeats the saved 1313, so only the first one can lead to a question.
    RewriteFile(list, CString(row) + "|||7|||Y||||\n1|GA|ATLANTA|404|555|1313|||8|||Y||||\n");
    // The mark decides whether the person is asked. Without it the list is taken over silently.
    if (question) platform::markFileFromOutside(list.GetString());
    // Set back to the beginning of time, so that the list counts as new in each round.
    basekit::writeValue(HKEY_LOCAL_MACHINE, basekit::dialerKey, "PhoneListTime", CTime(0));
    if (question) answerBox(question, decision);
    answer(IDD_SIGN_ON, [](HWND dialog) { Window(dialog).press(IDCANCEL); });
    EXPECT_EQ(run(), CProfileMgrApp::cancelled);
    EXPECT_THAT(platform::test::unanswered(), IsEmpty());
    CLocation::Numbers numbers;
    CLocation("Atlanta").GetPhoneNumbers(numbers);
    EXPECT_STREQ(numbers[0].m_strNumber, expected) << row;
    // The country code stays 1 in all cases, also after the refused 44.
    EXPECT_EQ(numbers[0].m_dwCountryCode, 1u) << row;
  }
}

constexpr int passwordQuestion = 12398;

// On a computer with a restricted profile others need their password.
TEST_F(SignOn, LetsNoRestrictedProfileConfigure) {
  saveProfile("Kids");
  CProfile kids("Kids");
  kids.SetBOOL(CProfile::RestrictCfg, TRUE);
  ASSERT_EQ(kids.Save(), 0);
  saveProfile("Work");
  CProfile work("Work");
  // Marks "Work" as out of date, so that choosing it brings up the box "must be updated".
  work.SetBOOL(CProfile::Dirty, TRUE);
  ASSERT_EQ(work.Save(), 0);
  answer(IDD_SIGN_ON, [](HWND dialog) {
    const Window window(dialog);
    ASSERT_THAT(window.items(IDC_PROFILES),
                ElementsAre("Home", "Kids", "Work", "* New Profile..."));
    window.choose(IDC_PROFILES, 1);
    // One for each attempt as "Kids": Configure, "* New Location...", the button for the number,
    // and "* New Profile...".
    for (int i = 0; i < 4; ++i) answerBox("(Kids) is not authorized");
    window.press(IDC_CONFIGURE);
    window.choose(IDC_LOCATIONS, 2);  // "* New Location..."
    // A refused choice falls back to the entry that was chosen before.
    EXPECT_THAT(window.chosen(IDC_LOCATIONS), testing::StartsWith("Atlanta"));
    window.press(IDC_NUMBER);
    window.choose(IDC_PROFILES, 3);  // "* New Profile..."
    EXPECT_EQ(window.chosen(IDC_PROFILES), "Kids");
    EXPECT_FALSE(IsWindowEnabled(window.item(IDC_ENTER_NUMBER)));
    answerBox("must be updated", 2);  // it is to be removed
    answerBox("(Kids) is not authorized");
    window.choose(IDC_PROFILES, 2);
    window.choose(IDC_PROFILES, 0);
    // One for Configure and one for "* New Profile...". Both are cancelled, so neither opens and
    // "Home" stays chosen.
    for (int i = 0; i < 2; ++i) answer(passwordQuestion, IDCANCEL);
    window.press(IDC_CONFIGURE);
    // Still the fourth entry: "Work" wasn't removed, because "Kids" isn't authorized to do that
    // either.
    window.choose(IDC_PROFILES, 3);
    EXPECT_EQ(window.chosen(IDC_PROFILES), "Home");
    window.press(IDCANCEL);
  });
  EXPECT_EQ(run(), CProfileMgrApp::cancelled);
  EXPECT_THAT(platform::test::unanswered(), IsEmpty());
}

// What changed at the computer is for those to settle who may: a location's device is gone, and the
// modem is a new one.
class ChangedDevices : public SignOn {
 protected:
  void SetUp() override {
    SignOn::SetUp();
    saveProfile("Kids");
    CProfile kids("Kids");
    kids.SetBOOL(CProfile::RestrictCfg, TRUE);
    kids.SetBOOL(CProfile::StartupTips, FALSE);
    ASSERT_EQ(kids.Save(), 0);
    CLocation hotel("Atlanta");
    hotel.m_entry.m_strName = "Hotel";
    // The copy gives up the permanent id of "Atlanta", so that the two locations aren't saved
    // under the same one.
    hotel.m_entry.m_dwPermanentLocationID = 0;
    CDevice gone;
    gone.SetName("Modem of the hotel");
    gone.SetType(CDevice::typeDialUpDevice);
    hotel.SetDevice(gone);
    ASSERT_EQ(hotel.Save(), 0);
    CStringArray known;
    known.Add(gone.Name());
    // Replaces the list that Member::SetUp has made. The only known device is now the one that no
    // longer exists, and the modem in the computer is unknown.
    SetKnownDeviceNames(known);
  }
};

TEST_F(ChangedDevices, AreNoMatterOfARestrictedProfile) {
  CProfile("Kids").SetDefault();
  // Only the Sign On window is provided for: with "Kids" as the default, neither the lost device
  // nor the new modem may lead to a question.
  answer(IDD_SIGN_ON, [](HWND dialog) { Window(dialog).press(IDCANCEL); });
  run();
  EXPECT_THAT(platform::test::unanswered(), IsEmpty());
  CStringArray known;
  GetKnownDeviceNames(known);
  EXPECT_EQ(known.GetSize(), 1) << "the next one is asked";
}

TEST_F(ChangedDevices, AreSettledWithThePassword) {
  answer(IDD_SIGN_ON, [](HWND dialog) { Window(dialog).press(IDCANCEL); });
  constexpr int remove = 1, cancel = 2;
  // The answers are in the order of the program. The removal of "Hotel" needs the password, and as
  // that is cancelled, the same box comes back and is cancelled too; then the new modem has its
  // turn, again without a password.
  answerBox("The device used by your 'Hotel' location no longer exists", remove);
  answer(passwordQuestion, IDCANCEL);
  answerBox("The device used by your 'Hotel' location no longer exists", cancel);
  answerBox("found a new device");
  answer(passwordQuestion, IDCANCEL);
  run();
  EXPECT_THAT(platform::test::unanswered(), IsEmpty());
  // 0 means that it could be loaded, so "Hotel" is still there after the removal without a
  // password.
  EXPECT_EQ(CLocation().Load("Hotel"), 0);
}

TEST_F(SignOn, AsksTheOtherProgramsFirst) {
  const UINT question = RegisterWindowMessage("OHQueryChangeProfile");
  // The window below reads it at each question, so the same window refuses the first attempt and
  // allows the second.
  LRESULT consent = FALSE;
  // Plays another program. The registered message has the same number in all programs; for other
  // messages nullopt leaves the reply to the window's usual handling.
  const TestWindow shell(WS_POPUP, {0, 0, 10, 10}, nullptr,
                         [&](UINT message, WPARAM, LPARAM) -> std::optional<LRESULT> {
                           if (message != question) return std::nullopt;
                           return consent;
                         });
  answer(IDD_SIGN_ON, [&](HWND dialog) {
    const Window window(dialog);
    window.type(IDC_PASSWORD, "Garden7");
    window.press(IDC_SIGN_ON);
    EXPECT_THAT(dialed(), IsEmpty());
    EXPECT_TRUE(IsWindowEnabled(window.item(IDC_SIGN_ON)));
    consent = TRUE;
    window.press(IDC_SIGN_ON);
  });
  EXPECT_EQ(run(), CProfileMgrApp::signedOn);
  // Only the second attempt has dialed.
  EXPECT_EQ(dialed().size(), 1u);
}

// Of two profiles that are removed because they are out of date, one is connected.
TEST_F(SignOn, ARemovedProfileLeavesItsConnectionAlone) {
  Program manager("dialhub.exe");
  waitFor(managerRuns);
  CoInitialize(nullptr);
  CComPtr<IConnectoid> connectoid;
  ASSERT_EQ(CoCreateInstance(CLSID_Connectoid, CLSCTX_ALL, &connectoid), S_OK);
  for (const char* const name : {"Old", "Work"}) {
    saveProfile(name);
    CProfile profile(name);
    profile.SetBOOL(CProfile::Dirty, TRUE);
    ASSERT_EQ(profile.Save(), 0);
    // Makes the entries "Quorvanta Old" and "Quorvanta Work", the names under which the profiles
    // are dialed.
    const CComBSTR entry(CPhoneBookEntry::profilePrefix + CString(name));
    ASSERT_EQ(connectoid->Create(entry, CComBSTR(name), CComBSTR("Atlanta")), S_OK);
    // Gives each profile a folder with something in it, so that its removal has a tree to delete.
    ASSERT_TRUE(CreateDirectoryPath(GetProfileDir(name) + "\\mailbox"));
  }
  RASDIALPARAMS parameters{};
  parameters.dwSize = sizeof parameters;
  std::strcpy(parameters.szEntryName, "Quorvanta Work");
  HRASCONN line;
  // Without a notifier RasDial returns only when the connection stands or has failed, so "Work" is
  // connected before the window opens.
  ASSERT_EQ(RasDial(nullptr, nullptr, &parameters, 0, static_cast<LPVOID>(nullptr), &line), 0u);
  answer(IDD_SIGN_ON, [](HWND dialog) {
    const Window window(dialog);
    for (const char* const name : {"Old", "Work"}) {
      // Looked up anew in each round, since the removal of "Old" moves the entries after it.
      const auto profiles = window.items(IDC_PROFILES);
      const auto place = std::ranges::find(profiles, name);
      ASSERT_NE(place, profiles.end()) << name;
      answerBox("must be updated", 2);
      answerBox("", 0);  // it is to be removed
      window.choose(IDC_PROFILES, static_cast<int>(place - profiles.begin()));
    }
    // The entry of "Old" has gone with its profile. That of "Work" carries a live connection and
    // stays, now listed by its full name because no profile belongs to it any more.
    EXPECT_THAT(window.items(IDC_PROFILES),
                ElementsAre("Quorvanta Work", "Home", "* New Profile..."));
    window.press(IDCANCEL);
  });
  EXPECT_EQ(run(), CProfileMgrApp::cancelled);
  EXPECT_TRUE(IsConnectoidActive("Quorvanta Work"));
  // The connection spares only the entry: the folders of both profiles are deleted.
  for (const char* const name : {"Old", "Work"}) EXPECT_FALSE(PathExists(GetProfileDir(name)));
  RasHangUp(line);
}

TEST_F(SignOn, OffersTheSystemsPhoneBookToo) {
  CComPtr<IConnectoid> connectoid;
  Program manager("dialhub.exe");
  waitFor(managerRuns);
  CoInitialize(nullptr);
  ASSERT_EQ(CoCreateInstance(CLSID_Connectoid, CLSCTX_ALL, &connectoid), S_OK);
  saveProfile("Work");
  saveProfile("Shop");
  // Home was dialed last.
  for (const char* const name : {"Quorvanta Work", "Quorvanta Old", "Office", "Quorvanta Home"})
    ASSERT_EQ(connectoid->Create(CComBSTR(name), CComBSTR("Home"), CComBSTR("Atlanta")), S_OK);
  answer(IDD_SIGN_ON, [](HWND dialog) {
    const Window window(dialog);
    // Entries that belong to a profile aren't listed twice: "Quorvanta Work" and "Quorvanta Home"
    // appear only as "Work" and "Home". "Quorvanta Old" has no profile and keeps its full name,
    // and "Shop" is listed although it has no entry yet.
    EXPECT_THAT(window.items(IDC_PROFILES),
                ElementsAre("Home", "Quorvanta Old", "Office", "Work", "Shop", "* New Profile..."));
    // Chooses "Office", which belongs to no profile. It shows a field for the user, can't be
    // configured, and offers neither offline work nor a new location.
    window.choose(IDC_PROFILES, 2);
    savePicture(dialog, "sign-on-phone-book");
    EXPECT_THAT(layoutFaults(dialog), IsEmpty());
    EXPECT_TRUE(IsWindowVisible(window.item(IDC_USER)));
    EXPECT_FALSE(IsWindowEnabled(window.item(IDC_CONFIGURE)));
    EXPECT_THAT(window.items(IDC_LOCATIONS), ElementsAre("Atlanta"));
    // Back to a profile, which brings its own user, so the field has to vanish again.
    window.choose(IDC_PROFILES, 0);
    EXPECT_FALSE(IsWindowVisible(window.item(IDC_USER)));
    answer(IDD_CONFIGURATION, [](HWND choice) {
      savePicture(choice, "sign-on-configuration");
      SendMessage(choice, WM_COMMAND, IDCANCEL, 0);
    });
    window.press(IDC_CONFIGURE);
    window.press(IDCANCEL);
  });
  EXPECT_EQ(run(), CProfileMgrApp::cancelled);
}
