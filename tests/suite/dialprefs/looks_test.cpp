// Every window and page, in both themes: nothing is cut or covered.
#include "tests/suite/dialprefs/computer.h"

using namespace dialprefs_test;

namespace {

// The parameter is the theme's file, which the base class loads before any window opens.
class Looks : public DialPrefs, public testing::WithParamInterface<const char*> {
 protected:
  Looks() : DialPrefs(GetParam()) {}
  // Adds the theme to the picture's name, so that the two runs don't overwrite each other:
  // "locations0" becomes "locations0-SK001".
  static std::string name(const std::string& window) {
    return window + "-" + CString(GetParam()).Left(5).GetString();
  }
  // Defined further down because it uses turnTo, which isn't declared yet.
  static void lookAtLocations(const std::string& picture);
};

// The tabs of a settings window are one button with all labels.
void turnTo(const Window& window, int step) {
  for (HWND child = GetWindow(window, GW_CHILD); child; child = GetWindow(child, GW_HWNDNEXT)) {
    auto* const tabs = dynamic_cast<CETabCtrl*>(CWnd::FromHandlePermanent(child));
    // Pages of several sources can have tabs; those of the hidden ones must not be turned.
    if (tabs && IsWindowVisible(child)) {
      EXPECT_EQ(tabs->ActivatePage(step), 0);
    }
  }
}

TEST_P(Looks, ProfileSettings) {
  // The suite's shell is the mail program.
  const CString shell = CString(installFolder) + "\\BROWSER.EXE";
  FileCopy(dialtest::programFolder() + "\\test-mail-program.exe", shell);
  basekit::writeValue(HKEY_LOCAL_MACHINE, "SOFTWARE\\Classes\\mailto\\shell\\open\\command", "",
                      shell);
  // Registered before the window opens, so that their entries are in its list of sources.
  for (const char* const library : {"postprefs.dll", "webprefs.dll", "siteprefs.dll"})
    reinterpret_cast<BOOL (*)()>(GetProcAddress(LoadLibrary(library), "RegisterCfgComponent"))();
  work(IDD_PROFILE_SETTINGS, [](const Window& window) {
    for (int page = 0; page < 3; ++page) {
      turnTo(window, page);
      window.check(name("account" + std::to_string(page)));
    }
    // Row 0 is the account, whose three pages were looked at above.
    for (int source = 1; source < window.rows(IDC_SOURCES); ++source) {
      window.select(IDC_SOURCES, source);
      window.check(name("source" + std::to_string(source)));
    }
    const std::string caption = window.caption();
    RECT list;
    GetWindowRect(window.control(IDC_SOURCES), &list);
    // A point in the list's first line but right of its text. It must not select the first source:
    // the caption, read before, has to stay that of the last one.
    click(POINT{list.right - 4, list.top + 4});  // beside the names
    turnTo(window, 0);
    EXPECT_EQ(window.caption(), caption);
    window.end(IDCANCEL);
  });
  ProfileSettings(HWND(), ann, FALSE);
  work(IDD_PROFILE_SETTINGS, [](const Window& window) {
    window.check(name("signed-on"));
    turnTo(window, 1);
    window.check(name("signed-on-mailboxes"));
    window.end(IDCANCEL);
  });
  // TRUE opens the window as it is for a user who is signed on, with its own look.
  ProfileSettings(HWND(), ann, TRUE);
}

// Shared by the usual and the long names. The picture's name may be captured by reference, since
// the window runs and closes inside this function.
void Looks::lookAtLocations(const std::string& picture) {
  work(IDD_MANAGE_LOCATIONS, [&](const Window& window) {
    for (int page = 0; page < 3; ++page) {
      turnTo(window, page);
      window.check(name(picture + std::to_string(page)));
    }
    window.end(IDCANCEL);
  });
  ConnectSettings("");
}

TEST_P(Looks, Locations) { lookAtLocations("locations"); }

TEST_P(Looks, PhoneNumbers) {
  work(IDD_PHONE_NUMBERS, [](const Window& window) {
    window.check(name("phone-numbers"));
    // The inner dialog's actions are arranged before the press that opens it; the press returns
    // when that dialog has been cancelled.
    work(IDD_CUSTOM_NUMBER, [](const Window& custom) {
      custom.check(name("custom-number"));
      custom.end(IDCANCEL);
    });
    window.press(IDC_CUSTOM_NUMBER);
    window.end(IDCANCEL);
  });
  AddPhoneNumber("Atlanta");
}

TEST_P(Looks, LocationProperties) {
  work(IDD_LOCATION_PROPERTIES, [](const Window& window) {
    window.check(name("dialing-properties"));
    // The page changes with this box and with the kind of device, so one window gives three
    // pictures.
    window.press(IDC_WIRELESS);
    window.check(name("wireless-properties"));
    window.choose(IDC_DEVICES, networkCard);
    window.check(name("network-properties"));
    window.end(IDCANCEL);
  });
  LocationProperties("Atlanta");
}

TEST_P(Looks, LocationWizard) {
  const auto next = [](const Window& window) {
    Sleep(510);  // pages can't be turned faster
    window.press(ID_WIZNEXT);
  };
  work(IDD_LOCATION_WIZARD, [next](const Window& window) {
    window.check(name("wizard-name"));
    // Each name is that of the page reached by the step before the picture.
    for (const char* const page : {"device", "area-code", "options", "numbers"}) {
      next(window);
      // Filled in before the wizard is turned on from this page. The comparison is with a
      // std::string because two char pointers would compare addresses.
      if (page == std::string("area-code")) window.type(IDC_AREA_CODE, "404");
      window.check(name(std::string("wizard-") + page));
    }
    window.end(IDCANCEL);
  });
  EXPECT_EQ(LocationWizard(0, nullptr, nullptr), IDCANCEL);
  work(IDD_LOCATION_WIZARD, [next](const Window& window) {
    next(window);
    // The devices stand in the order in which the fixture set them: row 0 is the modem, row 1 the
    // network card.
    window.select(IDC_DEVICES, 1);
    next(window);
    window.check(name("wizard-network"));
    // Turning back has to wait as well.
    Sleep(510);
    window.press(ID_WIZBACK);
    // Back to the modem, now as a wireless one: the same step leads to a different page than for
    // the network card.
    window.select(IDC_DEVICES, 0);
    window.press(IDC_WIRELESS);
    next(window);
    window.check(name("wizard-wireless"));
    window.end(IDCANCEL);
  });
  EXPECT_EQ(LocationWizard(wizardIsStep, nullptr, nullptr), IDCANCEL);
}

TEST_P(Looks, Prompts) {
  work(IDD_PASSWORD, [](const Window& window) {
    window.check(name("password"));
    window.end(IDCANCEL);
  });
  PromptPassword(HWND(), ann);
}

// What the wizard shows in the middle of a sign-up: the numbers near the user's own.
TEST_P(Looks, RecommendedNumbers) {
  CopyFile(CString(installFolder) + "\\phones.txt", CString(installFolder) + "\\phonepref.txt",
           FALSE);
  CLocation home("Atlanta");
  // Stored as bare digits and shown in groups: the explanation has to say 404-555-1212.
  home.m_strLocalNumber = "4045551212";
  // Home is changed in memory and not saved; the wizard gets it by pointer.
  home.DeletePhoneNumbers();
  int page = -1;
  work(IDD_LOCATION_WIZARD, [](const Window& window) {
    window.check(name("wizard-recommended"));
    EXPECT_THAT(window.text(IDC_LOCAL_EXPLANATION), HasSubstr("dialing from 404-555-1212 we"));
    window.press(IDC_SWITCH_VIEW);
    window.check(name("wizard-all-numbers"));
    // The label offers the way back, which shows that the view has changed.
    EXPECT_EQ(window.text(IDC_SWITCH_VIEW), "Click here to view local numbers");
    window.end(IDCANCEL);
  });
  LocationWizard(wizardIsStep, &home, &page);
}

// As long as real ones are, and as many as one who travels has.
constexpr char house[] = "Grandmother's house in Llanfairpwllgwyngyll, attic";
constexpr char person[] = "maximilian.hohenfels@quorvanta.example";

// Fills every place that shows a name with a long one: devices, access numbers, a location, an
// account and the journal. It must run before the windows open, as they read what is saved.
void prepareOneWhoTravels() {
  constexpr char faxModem[] = "U.S. Robotics 56K Faxmodem Performance Pro USB #2";
  platform::setDevices({{platform::DeviceKind::modem, faxModem},
                        {platform::DeviceKind::networkCard,
                         "Realtek RTL8111/8168/8411 PCI Express Gigabit Ethernet Controller"}});
  std::string rows;
  std::vector<CPhoneNumber> numbers;
  // Numbers 1200 to 1239 with IDs 20 to 59, clear of the IDs 7 to 13 in the usual list.
  for (int i = 0; i < 40; ++i) {
    const std::string number = std::to_string(1200 + i), id = std::to_string(20 + i);
    rows += "49||MOENCHENGLADBACH-RHEYDT|2166|555|" + number + "|56K V.90, ISDN 128K|1|" + id +
            "|56|0|Y||0|0|0\r\n";
    CPhoneNumber entry;
    // The same number, city and country as in the row, so that the location's entry and the list
    // agree.
    entry.Set("2166", "555", number.c_str(), "MOENCHENGLADBACH-RHEYDT", "", 49, 49, 0, FALSE,
              FALSE);
    entry.m_dwID = static_cast<DWORD>(20 + i);
    numbers.push_back(entry);
  }
  // writeNumbers replaces the fixture's list, so the usual numbers are added again.
  writeNumbers(rows + usualNumbers);
  dialtest::saveLocation(house, numbers);
  // Loaded again after saveLocation to give it the area code, country and device of the long
  // example, and then saved once more.
  CLocation location(house);
  location.m_entry.m_strAreaCode = "2166";
  location.m_entry.m_dwCountryCode = location.m_entry.m_dwCountryID = 49;
  location.SetDevice(device(faxModem, CDevice::typeDialUpDevice));
  EXPECT_EQ(location.Save(), 0);
  saveAccount(person, "Maximilian Ferdinand", "von Hohenfels-Langenburg");
  // saveAccount has filled in a short address and city; these replace them.
  CProfile member(person);
  member.SetSTR(CProfile::Address, "Kapitänsweg 127, Hinterhaus, 3. Stock links bei Hohenfels",
                TRUE);
  member.SetSTR(CProfile::City, "Mönchengladbach-Rheydt", TRUE);
  member.Save();
  CLogEntry attempt;
  attempt.SetUserName(person);
  attempt.SetDialInfo(numbers.front());
  attempt.StartTimer();
  attempt.SetResult(691, 0,
                    "Access was denied because the user name or the password is not valid.");
  // TRUE makes it a dial of its own, so the journal page has a row with a long user name and a
  // long message.
  LogEvent(attempt, TRUE);
}

TEST_P(Looks, LongNamesAndManyNumbers) {
  prepareOneWhoTravels();
  lookAtLocations("long-locations");
  work(IDD_PASSWORD, [](const Window& window) {
    window.check(name("long-password"));
    window.end(IDCANCEL);
  });
  PromptPassword(HWND(), person);
  work(IDD_PROFILE_SETTINGS, [](const Window& window) {
    window.check(name("long-account"));
    turnTo(window, 1);
    window.check(name("long-mailboxes"));
    window.end(IDCANCEL);
  });
  ProfileSettings(HWND(), person, TRUE);
  work(IDD_PHONE_NUMBERS, [](const Window& window) {
    window.check(name("long-phone-numbers"));
    EXPECT_FALSE(GetWindowLong(window.control(IDC_SELECTED), GWL_STYLE) & WS_HSCROLL)
        << "which would take a row's place";
    window.end(IDCANCEL);
  });
  AddPhoneNumber(house);
  work(IDD_LOCATION_PROPERTIES, [](const Window& window) {
    window.check(name("long-dialing-properties"));
    RECT field;
    GetWindowRect(window.control(IDC_DEVICES), &field);
    // The opened list must be wider than the closed field, or the long modem name would be cut.
    EXPECT_GT(SendMessage(window.control(IDC_DEVICES), CB_GETDROPPEDWIDTH, 0, 0),
              field.right - field.left)
        << "the list shows whole names";
    window.end(IDCANCEL);
  });
  LocationProperties(house);
}

// Runs each TEST_P above once for each theme.
INSTANTIATE_TEST_SUITE_P(Themes, Looks, testing::Values("SK001.DLL", "SK002.DLL"));

}  // namespace
