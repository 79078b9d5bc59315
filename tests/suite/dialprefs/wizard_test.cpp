// The location wizard, as its callers use it.
#include "platform/kernel/processes/pace.h"
#include "suite/installdata/setup_data.h"
#include "tests/suite/dialprefs/computer.h"

using namespace dialprefs_test;

namespace {

// Leads the location wizard through its pages and checks its return code, the location handed back
// and what was stored. Actions and answers are set up before the call that needs them, because the
// wizard returns only when it is finished or left. Turn waits 600 milliseconds before each press,
// and hurryTime keeps that short. A page that refuses its input stays, which the tests see from a
// control that is still visible or has the focus.
class Wizard : public DialPrefs {
 protected:
  Wizard() { platform::hurryTime(20); }
  static void Turn(const Window& window, int button = ID_WIZNEXT) {
    Sleep(600);  // pages can't be turned faster
    window.press(button);
  }
};

TEST_F(Wizard, MakesAModemsLocation) {
  work(IDD_LOCATION_WIZARD, [](const Window& window) {
    EXPECT_FALSE(window.enabled(ID_WIZBACK));
    window.press(IDC_OTHER);
    EXPECT_TRUE(window.hasFocus(IDC_OTHER_NAME));
    EXPECT_FALSE(window.enabled(ID_WIZNEXT));
    // Locations are stored as registry keys, whose names can't contain a backslash.
    window.type(IDC_OTHER_NAME, "\\x");
    answerBox("Please enter a valid location name.");
    Turn(window);
    EXPECT_TRUE(window.hasFocus(IDC_OTHER_NAME));
    // Spaces at the ends are cut off; comma, slash and umlaut must come through as they are.
    window.type(IDC_OTHER_NAME, "  München Hbf, Gleis 1/2 ");
    Turn(window);
    ASSERT_EQ(window.rows(IDC_DEVICES), 2);
    Turn(window);
    answerBox("requires an area (city) code.");
    Turn(window);
    EXPECT_TRUE(window.hasFocus(IDC_AREA_CODE));
    window.choose(IDC_LOCATION_COUNTRY, "Germany");
    SetFocus(window.control(IDC_AREA_CODE));
    // The keys go to the focused field, so a limit on its length would show: all five digits and
    // the leading zero must stay.
    type("07031");
    pump();
    EXPECT_EQ(window.text(IDC_AREA_CODE), "07031");
    window.choose(IDC_LOCATION_COUNTRY, "United States");
    window.type(IDC_AREA_CODE, "800");
    answerBox("Locations with an 800, 888 or 877 Area Code");
    Turn(window);
    window.type(IDC_AREA_CODE, " 404");
    Turn(window);
    EXPECT_EQ(window.text(IDC_OUTSIDE_CODE), "9,");
    window.press(IDC_ALWAYS_AREA_CODE);
    window.press(IDC_LONG_DISTANCE);
    Turn(window);
    EXPECT_EQ(window.text(ID_WIZNEXT), "&Finish");
    window.select(IDC_AVAILABLE, 0);
    window.press(IDC_ADD_NUMBER);
    // After the first number is added the next one is selected, so both get into the location.
    window.press(IDC_ADD_NUMBER);
    Turn(window);
  });
  CLocation made;
  int page = 0;
  EXPECT_EQ(LocationWizard(0, &made, &page), locationWizardFinished);
  // Pages count from 0: name, device, area code, dialling and numbers, so the last one is 4.
  EXPECT_EQ(page, 4);
  constexpr char name[] = "München Hbf, Gleis 1/2";
  EXPECT_STREQ(made.m_entry.m_strName, name);
  EXPECT_STREQ(CLocation::GetDefault(), name);
  EXPECT_THAT(numbersOf(name), testing::ElementsAre("404-555-1212", "404-555-1313"));
  CLocation::Rules rules;
  CLocation(name).GetAreaCodeRules(rules);
  ASSERT_EQ(rules.GetSize(), 1);
  EXPECT_EQ(rules[0].m_dwFlags, 7u);
  EXPECT_STREQ(rules[0].m_strNumberToDial, "1");
  EXPECT_EQ(numbersOf("Atlanta").size(), 2u) << "the one that it began with";
}

TEST_F(Wizard, ANameThatExistsLeadsToThatLocation) {
  work(IDD_LOCATION_WIZARD, [](const Window& window) {
    window.press(IDC_OTHER);
    window.type(IDC_OTHER_NAME, "ATLANTA");
    Turn(window);
    Turn(window);
    EXPECT_EQ(window.text(IDC_AREA_CODE), "404");
    Turn(window, ID_WIZBACK);
    window.select(IDC_DEVICES, 1);
    // With a network card the numbers would go. Answer 1 is no and keeps the device page; below,
    // without that argument, the answer is yes and the wizard goes on.
    answerBox("Would you like to replace these numbers?", 1);
    Turn(window);
    EXPECT_TRUE(window.visible(IDC_DEVICES));
    answerBox("Would you like to replace these numbers?");
    Turn(window);
    EXPECT_EQ(window.text(ID_WIZNEXT), "&Finish");
    EXPECT_THAT(window.text(IDC_EXPLANATION), testing::StartsWith("There is nothing to enter"));
    EXPECT_TRUE(window.hasFocus(ID_WIZNEXT)) << GetDlgCtrlID(GetFocus());
    Turn(window);
  });
  EXPECT_EQ(LocationWizard(0, nullptr, nullptr), locationWizardFinished);
  // ATLANTA and Atlanta are one location, so none is added.
  EXPECT_EQ(CLocation::GetLocationCount(FALSE), 1u);
  CDevice device;
  CLocation("Atlanta").GetDevice(device);
  EXPECT_STREQ(device.Name(), networkCard);
}

TEST_F(Wizard, ANumberOfOnesOwnCityIsALocalCallHoweverTheAreaCodeIsWritten) {
  // The list writes Berlin's area code as 30, without the zero that people put in front; 030 must
  // count as the same city.
  writeNumbers("49||BERLIN|30|23125|018|PPP|1|30|56|0|Y||0|0|0\r\n");
  work(IDD_LOCATION_WIZARD, [](const Window& window) {
    Turn(window);
    Turn(window);
    window.choose(IDC_LOCATION_COUNTRY, "Germany");
    window.type(IDC_AREA_CODE, "030");
    Turn(window);
    Turn(window);
    window.select(IDC_AVAILABLE, 0);
    window.press(IDC_ADD_NUMBER);  // nobody warns of charges
    EXPECT_EQ(window.rows(IDC_SELECTED), 1);
    Turn(window);
  });
  CLocation berlin;
  EXPECT_EQ(LocationWizard(0, &berlin, nullptr), locationWizardFinished);
  work(IDD_LOCATION_PROPERTIES, [](const Window& window) {
    EXPECT_EQ(window.text(IDC_PREVIEW), "23125-018");
    window.type(IDC_AREA_CODE, "030");
    EXPECT_EQ(window.text(IDC_PREVIEW), "23125-018");
    window.end(IDCANCEL);
  });
  LocationProperties(berlin.m_entry.m_strName);
}

// Another account is added, from the same place.
TEST_F(Wizard, NumbersThatAnAccountDialsAreKept) {
  const std::vector<std::string> before = numbersOf("Atlanta");
  // The round that keeps the numbers comes first, since the other one empties the list that is
  // compared with before.
  for (const bool replaces : {false, true}) {
    work(IDD_LOCATION_WIZARD, [=](const Window& window) {
      window.press(IDC_OTHER);
      window.type(IDC_OTHER_NAME, "Atlanta");
      Turn(window);
      Turn(window);
      window.type(IDC_AREA_CODE, "213");
      answerBox("If this is another place", 1);
      Turn(window);
      EXPECT_TRUE(window.visible(IDC_AREA_CODE));
      window.type(IDC_AREA_CODE, "404");
      window.type(IDC_LOCAL_EXCHANGE, replaces ? "666" : "555");
      // As a button number, true is 1, the refusal, and false is 0, the consent.
      answerBox("Your accounts dial the phone numbers of the location 'Atlanta'.", !replaces);
      Turn(window);
      Turn(window);
    });
    CLocation location;
    constexpr int flags = wizardIsStep | wizardWithoutNumbers;
    EXPECT_EQ(LocationWizard(flags, &location, nullptr), locationWizardFinished);
    // With wizardWithoutNumbers no new ones are picked, so the replaced list stays empty.
    EXPECT_EQ(numbersOf("Atlanta"), replaces ? std::vector<std::string>() : before);
    EXPECT_EQ(location.m_bNewLocalNumber != 0, replaces);
  }
}

TEST_F(Wizard, ANewDeviceReplacesNoLocationUnasked) {
  CLocation draft("Atlanta");
  draft.m_entry.m_strName.Empty();
  draft.SetDevice(device(networkCard, CDevice::typeNetworkAdapter));
  draft.ClearExtra();
  work(IDD_LOCATION_WIZARD, [](const Window& window) {
    window.press(IDC_OTHER);
    window.type(IDC_OTHER_NAME, "Atlanta");
    answerBox("There is already a location named 'Atlanta'.", 1);
    Turn(window);
    EXPECT_TRUE(window.visible(IDC_OTHER_NAME));
    window.end(IDCANCEL);
  });
  EXPECT_EQ(LocationWizard(wizardWithLocation, &draft, nullptr), IDCANCEL);
}

TEST_F(Wizard, AWirelessModemGetsItsCode) {
  work(IDD_LOCATION_WIZARD, [](const Window& window) {
    Turn(window);
    window.press(IDC_WIRELESS);
    Turn(window);
    EXPECT_EQ(window.text(IDC_ACCESS_CODE), "3333");
    Turn(window);
  });
  EXPECT_EQ(LocationWizard(wizardWithoutNumbers, nullptr, nullptr), locationWizardFinished);
  // The code is the fourth field of the entry. Home is the name that the location gets when the
  // first page is left as it is.
  EXPECT_EQ(
      basekit::readText(HKEY_LOCAL_MACHINE,
                        "SOFTWARE\\Quorvanta Network\\5.0\\Dialer\\Locations\\Home", "Phone0"),
      "0,,,3333,,,0,0,0,");
}

TEST_F(Wizard, AsAStepOfASignUpItGoesBackAndLeavesSavingToTheCaller) {
  CLocation draft("Atlanta");
  draft.m_entry.m_strName = "Hotel";
  work(IDD_LOCATION_WIZARD, [](const Window& window) {
    // The draft's name is one of those that the first page offers, so its button is set.
    EXPECT_TRUE(window.isChecked(IDC_HOTEL));
    Turn(window);
    EXPECT_EQ(CSetupData().GetMinorStatus(), 1);
    Turn(window, ID_WIZBACK);
    // As a step the wizard has a way back from its first page, too, which ends it with
    // locationWizardBack.
    Turn(window, ID_WIZBACK);
  });
  int page = 0;
  constexpr int flags = wizardIsStep | wizardWithLocation | wizardDoesNotSave;
  EXPECT_EQ(LocationWizard(flags, &draft, &page), locationWizardBack);
  // -1 opens the wizard at its last page, where the numbers are. Its button says Next and not
  // Finish, because the sign-up goes on.
  page = -1;
  work(IDD_LOCATION_WIZARD, [](const Window& window) {
    pump();
    EXPECT_EQ(window.text(ID_WIZNEXT), "&Next >>");
    EXPECT_EQ(window.rows(IDC_SELECTED), 2);
    Turn(window);
  });
  EXPECT_EQ(LocationWizard(flags, &draft, &page), locationWizardFinished);
  // wizardDoesNotSave leaves Hotel to the caller, so Atlanta is still the only location.
  EXPECT_EQ(CLocation::GetLocationCount(FALSE), 1u);
  EXPECT_EQ(CSetupData().GetMinorStatus(), 0);
}

}  // namespace
