// Location Properties: devices, dialing and network settings.
#include "platform/kernel/system.h"
#include "tests/suite/dialprefs/computer.h"

using namespace dialprefs_test;

namespace {

class Properties : public DialPrefs {
 protected:
  // Adds a second location that uses the network card. Atlanta, which is there already, uses a
  // modem, so the tests can take either kind.
  Properties() {
    CLocation office;
    office.m_entry.m_strName = "Office";
    office.SetDevice(device(networkCard, CDevice::typeNetworkAdapter));
    office.Save();
  }
  static std::string deviceOf(const char* location) {
    CDevice device;
    CLocation(location).GetDevice(device);
    return device.Name().GetString();
  }
  static std::vector<std::string> Names() {
    CStringArray names;
    CLocation::GetLocations(names, FALSE);
    return {names.begin(), names.end()};
  }
};

TEST_F(Properties, ThePreviewFollowsEveryKeyAndLeavesNothingBehind) {
  const std::vector<std::string> before = Names();
  work(IDD_LOCATION_PROPERTIES, [&](const Window& window) {
    // Atlanta's area code is that of its first number, so the number shows without it.
    EXPECT_EQ(window.text(IDC_PREVIEW), "555-1212");
    SetFocus(window.control(IDC_LOCAL_PREFIX));
    type("9,123456");
    pump();
    EXPECT_THAT(window.text(IDC_PREVIEW), testing::StartsWith("9,123456"));
    // The preview is made from settings that aren't stored yet. No helper location may appear in
    // the list for it, and the default must stay.
    EXPECT_EQ(Names(), before);
    EXPECT_STREQ(CLocation::GetDefault(), "Atlanta");
    window.type(IDC_AREA_CODE, "");
    answerBox("requires an area (city) code");
    window.press(IDOK);
    // The refused OK leads back to the field that is missing.
    EXPECT_TRUE(window.hasFocus(IDC_AREA_CODE));
    window.type(IDC_AREA_CODE, "213");
    // From 213 the number in 404 is a far call, so its area code appears.
    EXPECT_THAT(window.text(IDC_PREVIEW), HasSubstr("(404) 555-1212"));
    window.press(IDC_PULSE);
    window.press(IDOK);
  });
  EXPECT_EQ(LocationProperties("Atlanta"), IDOK);
  const CLocation changed("Atlanta");
  EXPECT_STREQ(changed.m_entry.m_strAreaCode, "213");
  EXPECT_STREQ(changed.m_entry.m_strOutsideAccess, "9,123456");
  // Pulse dialing is stored as the absence of the tone option.
  EXPECT_FALSE(changed.m_entry.m_dwOptions & CLocation::optionTone);
  EXPECT_EQ(numbersOf("Atlanta").size(), 2u);
}

// None of its numbers is near: calls within the area are local all the same.
TEST_F(Properties, OkAloneMakesNoLongDistanceCalls) {
  // Both numbers of this location are in 404, so none of them shares its new area code.
  CLocation hotel("Atlanta");
  hotel.m_entry.m_strAreaCode = "212";
  ASSERT_EQ(hotel.Save(), 0);
  // Loads the location anew each time, so it tells what is stored and not what a local copy holds.
  const auto dialed = [] {
    CLocation location("Atlanta");
    CPhoneNumber near;
    near.Set("212", "555", "0120", "New York", "NY", 1, 1, 0, FALSE, FALSE);
    CString text;
    GetNumberAsDialed(&location, text, &near);
    return std::string(text);
  };
  EXPECT_EQ(dialed(), "555-0120");
  // OK with nothing changed must not add a rule that makes calls within 212 long distance.
  work(IDD_LOCATION_PROPERTIES, [](const Window& window) { window.press(IDOK); });
  EXPECT_EQ(LocationProperties("Atlanta"), IDOK);
  EXPECT_EQ(dialed(), "555-0120");

  // Where it was wanted when the location was made, it can be taken back.
  CLocation::Rules rules;
  CAreaCodeRule rule;
  rule.m_dwFlags = 7;
  // With this rule a number in 212 is dialed with 1 and the area code, even from 212 itself.
  rule.m_strAreaCodeToCall = "212";
  rule.m_strNumberToDial = "1";
  rules.Add(rule);
  // Loaded again because the window has saved the location meanwhile; the copy from the start may
  // be out of date.
  hotel.Load("Atlanta");
  hotel.SetAreaCodeRules(rules);
  ASSERT_EQ(hotel.Save(), 0);
  EXPECT_EQ(dialed(), "1 (212) 555-0120");
  work(IDD_LOCATION_PROPERTIES, [](const Window& window) {
    window.check("properties-long-distance");
    EXPECT_TRUE(window.isChecked(IDC_LONG_DISTANCE));
    // The mark was set from the stored rule. Taking it off removes the rule, and the number is
    // down to seven digits again.
    window.press(IDC_LONG_DISTANCE);
    window.press(IDOK);
  });
  EXPECT_EQ(LocationProperties("Atlanta"), IDOK);
  EXPECT_EQ(dialed(), "555-0120");
}

TEST_F(Properties, FromNetworkToModemNumbersAreAskedFor) {
  work(IDD_LOCATION_PROPERTIES, [](const Window& window) {
    EXPECT_EQ(window.text(IDC_DEVICES), networkCard);
    window.choose(IDC_DEVICES, modem);
    window.type(IDC_AREA_CODE, "404");
    // OK opens the number list, so the steps in it have to be lined up before the press. Escape
    // leaves the list without a choice, and then OK as a whole stores nothing.
    work(IDD_PHONE_NUMBERS, [](const Window&) {
      pump();
      pressKey(VK_ESCAPE);
    });
    window.press(IDOK);
    EXPECT_EQ(numbersOf("Office").size(), 0u);
    EXPECT_EQ(deviceOf("Office"), networkCard) << "nothing is stored yet";
    work(IDD_PHONE_NUMBERS, [](const Window& numbers) {
      pump();
      numbers.select(IDC_AVAILABLE, 0);
      numbers.press(IDC_ADD_NUMBER);
      // The second press needs no new selection: the list has to select another row itself after
      // the first number has moved.
      numbers.press(IDC_ADD_NUMBER);
      numbers.press(IDOK);
    });
    window.press(IDOK);
  });
  EXPECT_EQ(LocationProperties("Office"), IDOK);
  EXPECT_EQ(numbersOf("Office").size(), 2u);
  // The way back to the network card clears what only a modem needs, the numbers as well as the
  // area code.
  work(IDD_LOCATION_PROPERTIES, [](const Window& window) {
    window.choose(IDC_DEVICES, networkCard);
    window.press(IDOK);
  });
  EXPECT_EQ(LocationProperties("Office"), IDOK);
  EXPECT_EQ(numbersOf("Office").size(), 0u);
  EXPECT_STREQ(CLocation("Office").m_entry.m_strAreaCode, "");
}

TEST_F(Properties, WirelessModemsHaveAPageOfTheirOwn) {
  work(IDD_LOCATION_PROPERTIES, [](const Window& window) {
    window.press(IDC_WIRELESS);
    window.type(IDC_ACCESS_CODE, "4444");
    window.press(IDOK);
  });
  EXPECT_EQ(LocationProperties("Atlanta"), IDOK);
  CLocation::Numbers numbers;
  CLocation("Atlanta").GetPhoneNumbers(numbers);
  // The access code takes the place of both numbers the location had.
  ASSERT_EQ(numbers.GetSize(), 1);
  EXPECT_STREQ(numbers[0].m_strNumber, "4444");
}

TEST_F(Properties, ADeviceThatIsGoneCanStillBeSeen) {
  // Atlanta's modem is no longer among the devices, yet its name has to be shown, not replaced by
  // that of the card.
  platform::setDevices({{platform::DeviceKind::networkCard, networkCard}});
  work(IDD_LOCATION_PROPERTIES, [](const Window& window) {
    EXPECT_EQ(window.text(IDC_DEVICES), modem);
    window.end(IDCANCEL);
  });
  LocationProperties("Atlanta");
  // Now there is no device at all. A message says so, the system's modem window is offered, and
  // when that is cancelled the properties don't open.
  platform::setDevices({});
  answerBox("No connection devices detected.");
  answer("", IDCANCEL);  // the system's modems
  EXPECT_EQ(LocationProperties("Atlanta"), IDCANCEL);
}

// The host makes them; nobody applies others.
TEST_F(Properties, NetworkSettingsAreThoseOfTheComputer) {
  // A card without an address counts as not connected. Office is the location to look at, as it
  // uses this card.
  platform::Device card{.kind = platform::DeviceKind::networkCard, .name = networkCard};
  platform::setDevices({card});
  work(IDD_LOCATION_PROPERTIES, [](const Window& window) {
    EXPECT_EQ(window.text(IDC_IP_ADDRESS), "Not connected");
    window.check("network-not-connected");
    window.press(IDOK);
  });
  EXPECT_EQ(LocationProperties("Office"), IDOK);
  card.address = "10.0.0.7";
  card.mask = "255.255.255.0";
  card.gateway = "10.0.0.1";
  // The devices have to be set again for the address to be known; filling in the local one isn't
  // enough.
  platform::setDevices({card});
  work(IDD_LOCATION_PROPERTIES, [](const Window& window) {
    EXPECT_EQ(window.text(IDC_IP_ADDRESS), "10.0.0.7");
    EXPECT_EQ(window.text(IDC_SUBNET_MASK), "255.255.255.0");
    EXPECT_EQ(window.text(IDC_GATEWAY), "10.0.0.1");
    window.check("network");
    window.press(IDOK);
  });
  EXPECT_EQ(LocationProperties("Office"), IDOK);
}

// What the system's own window changes shows at once; cancelled, everything is as it was stored.
TEST_F(Properties, AdvancedOpensTheSystemsDialingProperties) {
  constexpr int areaCode = 1003;  // the controls of the system's window
  work(IDD_LOCATION_PROPERTIES, [](const Window& window) {
    // Typed but not saved. It has to survive both visits to the system's window and still not be
    // stored.
    window.type(IDC_LOCAL_PREFIX, "9,");
    answer("Dialing Properties", [](HWND dialog) { SendMessage(dialog, WM_COMMAND, IDCANCEL, 0); });
    window.press(IDC_ADVANCED);
    EXPECT_EQ(window.text(IDC_LOCAL_PREFIX), "9,");
    EXPECT_STREQ(CLocation("Atlanta").m_entry.m_strOutsideAccess, "");
    answer("Dialing Properties", [](HWND dialog) {
      SetDlgItemText(dialog, areaCode, "770");
      SendMessage(dialog, WM_COMMAND, IDOK, 0);
    });
    window.press(IDC_ADVANCED);
    // Only what that window has changed is taken over; the prefix typed before stays in its field.
    EXPECT_EQ(window.text(IDC_AREA_CODE), "770");
    EXPECT_EQ(window.text(IDC_LOCAL_PREFIX), "9,");
    window.end(IDCANCEL);
  });
  LocationProperties("Atlanta");
  const CLineLocationEntry entry = CLocation("Atlanta").m_entry;
  // The system's window stores its changes itself, so Cancel here doesn't take the area code back.
  EXPECT_STREQ(entry.m_strAreaCode, "770");
  EXPECT_STREQ(entry.m_strOutsideAccess, "") << "that was cancelled";
}

// The line moved; numbers of the former area are far calls now.
TEST_F(Properties, ARuleOfTheAreaCodeGoesWithIt) {
  // Gives the area codes of the stored rules, read anew on each call.
  const auto rules = [] {
    CLocation::Rules all;
    CLocation("Atlanta").GetAreaCodeRules(all);
    std::vector<std::string> areas;
    for (const CAreaCodeRule& rule : all) areas.emplace_back(rule.m_strAreaCodeToCall);
    return areas;
  };
  CLocation atlanta("Atlanta");
  // The option stands for a rule about the location's own area code, which is why the first OK
  // leaves one for 404.
  atlanta.m_entry.m_dwOptions |= CLocation::optionAlwaysAreaCode;
  ASSERT_EQ(atlanta.Save(), 0);
  work(IDD_LOCATION_PROPERTIES, [](const Window& window) { window.press(IDOK); });
  LocationProperties("Atlanta");
  EXPECT_THAT(rules(), testing::ElementsAre("404"));
  work(IDD_LOCATION_PROPERTIES, [](const Window& window) {
    window.type(IDC_AREA_CODE, "770");
    window.press(IDOK);
  });
  LocationProperties("Atlanta");
  // One rule, not two: the one for 404 has been replaced rather than joined by another.
  EXPECT_THAT(rules(), testing::ElementsAre("770"));

  // The system's window takes it back, and shows so at once.
  work(IDD_LOCATION_PROPERTIES, [](const Window& window) {
    answer("Dialing Properties", [](HWND dialog) {
      constexpr int alwaysAreaCode = 1010;
      platform::test::click(GetDlgItem(dialog, alwaysAreaCode));
      // Waits until the click has really cleared the box. An OK sent earlier could still store it
      // as set.
      platform::test::pumpUntil([=] { return !IsDlgButtonChecked(dialog, alwaysAreaCode); });
      SendMessage(dialog, WM_COMMAND, IDOK, 0);
    });
    window.press(IDC_ADVANCED);
    window.end(IDCANCEL);
  });
  LocationProperties("Atlanta");
  // Gone although the properties were cancelled, as the system's window had stored it already.
  EXPECT_THAT(rules(), testing::IsEmpty());
}

// ---- On Windows 98 ------------------------------------------------------------------------------

struct OnWindows98 {
  OnWindows98() { platform::setWindowsVersion(platform::WindowsVersion::Windows98); }
};
// Bases are constructed in the order they are listed, so the Windows version is set before the
// constructors of Properties and DialPrefs run.
class OlderProperties : OnWindows98, public Properties {};

TEST_F(OlderProperties, HaveAreaCodeRules) {
  work(IDD_LOCATION_PROPERTIES, [](const Window& window) {
    window.check("properties-98");
    // Each window is opened by a press in the one around it, so its steps are lined up just before
    // that press.
    work(IDD_AREA_CODE_RULES, [](const Window& rules) {
      work(IDD_NEW_PREFIX, [](const Window& prefix) {
        prefix.check("new-prefix");
        // The new prefix starts with the area code of the location.
        EXPECT_EQ(prefix.text(IDC_AREA_CODE), "404");
        // Prefixes are kept as numbers: 0213 is found below as 213, without its leading zero.
        prefix.type(IDC_EXCHANGE, "0213");
        prefix.press(IDOK);
      });
      rules.press(IDC_NEW_PREFIX);
      work(IDD_NEW_AREA_CODE, [](const Window& areaCode) {
        areaCode.check("new-area-code");
        areaCode.type(IDC_AREA_CODE, "770");
        areaCode.press(IDOK);
      });
      rules.press(IDC_NEW_AREA_CODE);
      rules.press(IDC_ALWAYS_AREA_CODE);
      rules.check("area-code-rules");
      rules.press(IDOK);
    });
    window.press(IDC_AREA_CODE_RULES);
    window.press(IDOK);
  });
  EXPECT_EQ(LocationProperties("Atlanta"), IDOK);
  const CLineLocationEntry entry = CLocation("Atlanta").m_entry;
  EXPECT_TRUE(entry.m_dwOptions & CLocation::optionAlwaysAreaCode);
  ASSERT_EQ(entry.m_arNoPrefixAreaCodes.GetSize(), 1);
  // The new area code lands in the list of those dialed without a prefix, while the exchange goes
  // to the toll prefixes.
  EXPECT_EQ(entry.m_arNoPrefixAreaCodes[0], 770u);
  EXPECT_NE(std::ranges::find(entry.m_arTollPrefixes, 213u), entry.m_arTollPrefixes.end());
}

}  // namespace
