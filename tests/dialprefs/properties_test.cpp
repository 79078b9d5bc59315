// Location Properties: devices, dialing and network settings.
#include "tests/dialprefs/computer.h"

using namespace dialprefs_test;

namespace {

// Works the Location Properties dialog as a person would and then reads back what was stored. work
// says beforehand what to do once a dialog opens, and LocationProperties then opens it and returns
// when it's closed. The tests use two locations: Atlanta, which dials by modem, and Office, which
// the constructor saves with a network card. Results are read from the saved location, its phone
// numbers or the network adapter's registry values.
class Properties : public DialPrefs {
 protected:
  Properties() {
    CLocation office;
    office.m_entry.m_strName = "Office";
    office.SetDevice(device(networkCard, CDevice::typeNetworkAdapter));
    office.Save();
  }
  static void SetAddress(const Window& window, int id, DWORD address) {
    SendMessage(window.control(id), IPM_SETADDRESS, 0, address);
  }
  static std::vector<std::string> Names() {
    CStringArray names;
    CLocation::GetLocations(names, FALSE);
    return {names.begin(), names.end()};
  }
};

// The first part goes to the highest byte: address(10, 0, 0, 7) is 0x0A000007.
constexpr DWORD address(DWORD a, DWORD b, DWORD c, DWORD d) {
  return a << 24 | b << 16 | c << 8 | d;
}

TEST_F(Properties, ThePreviewFollowsEveryKeyAndLeavesNothingBehind) {
  const std::vector<std::string> before = Names();
  work(IDD_LOCATION_PROPERTIES, [&](const Window& window) {
    EXPECT_EQ(window.text(IDC_PREVIEW), "555-1212");
    SetFocus(window.control(IDC_LOCAL_PREFIX));
    type("9,123456");
    pump();
    EXPECT_THAT(window.text(IDC_PREVIEW), testing::StartsWith("9,123456"));
    // A location saved just to work out the preview would show up here.
    EXPECT_EQ(Names(), before);
    EXPECT_STREQ(CLocation::GetDefault(), "Atlanta");
    window.type(IDC_AREA_CODE, "");
    // Said before the press, because the message box opens during it.
    answerBox("requires an area (city) code");
    window.press(IDOK);
    EXPECT_TRUE(window.hasFocus(IDC_AREA_CODE));
    window.type(IDC_AREA_CODE, "213");
    // With the location now in 213, the number in 404 is no longer local, so the area code
    // appears.
    EXPECT_THAT(window.text(IDC_PREVIEW), HasSubstr("(404) 555-1212"));
    window.press(IDC_PULSE);
    window.press(IDOK);
  });
  EXPECT_EQ(LocationProperties("Atlanta"), IDOK);
  const CLocation changed("Atlanta");
  EXPECT_STREQ(changed.m_entry.m_strAreaCode, "213");
  EXPECT_STREQ(changed.m_entry.m_strOutsideAccess, "9,123456");
  // Pulse dialing is stored as the absence of the tone bit.
  EXPECT_FALSE(changed.m_entry.m_dwOptions & CLocation::optionTone);
  EXPECT_EQ(numbersOf("Atlanta").size(), 2u);
}

TEST_F(Properties, FromNetworkToModemNumbersAreAskedFor) {
  work(IDD_LOCATION_PROPERTIES, [](const Window& window) {
    EXPECT_EQ(window.text(IDC_DEVICES), networkCard);
    window.choose(IDC_DEVICES, modem);
    window.type(IDC_AREA_CODE, "404");
    // The phone numbers dialog opens when OK is pressed below, so its steps have to be prepared
    // before that.
    work(IDD_PHONE_NUMBERS, [](const Window& numbers) {
      pump();
      numbers.select(IDC_AVAILABLE, 0);
      numbers.press(IDC_ADD_NUMBER);
      // The second press adds another number without a new selection; two must be stored.
      numbers.press(IDC_ADD_NUMBER);
      numbers.press(IDOK);
    });
    window.press(IDOK);
  });
  EXPECT_EQ(LocationProperties("Office"), IDOK);
  EXPECT_EQ(numbersOf("Office").size(), 2u);
  work(IDD_LOCATION_PROPERTIES, [](const Window& window) {
    window.choose(IDC_DEVICES, networkCard);
    window.press(IDOK);
  });
  EXPECT_EQ(LocationProperties("Office"), IDOK);
  // Back on the network card, the location loses its numbers and its area code.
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
  ASSERT_EQ(numbers.GetSize(), 1);
  // The access code is stored as the location's only phone number.
  EXPECT_STREQ(numbers[0].m_strNumber, "4444");
}

TEST_F(Properties, ADeviceThatIsGoneCanStillBeSeen) {
  platform::setDevices({{platform::DeviceKind::networkCard, networkCard}});
  work(IDD_LOCATION_PROPERTIES, [](const Window& window) {
    // The saved device is shown although the computer no longer reports it.
    EXPECT_EQ(window.text(IDC_DEVICES), modem);
    window.end(IDCANCEL);
  });
  LocationProperties("Atlanta");
  // Without any device, a message and then the system's modem dialog come up; cancelling that
  // cancels the whole call.
  platform::setDevices({});
  answerBox("No connection devices detected.");
  answer("", IDCANCEL);  // the system's modems
  EXPECT_EQ(LocationProperties("Atlanta"), IDCANCEL);
}

TEST_F(Properties, NetworkSettingsAreCheckedAndWritten) {
  work(IDD_LOCATION_PROPERTIES, [](const Window& window) {
    window.press(IDC_FIXED_ADDRESS);
    const struct {
      int id;
      DWORD wrong, right;
      const char* message;
    } cases[] = {
        {IDC_IP_ADDRESS, address(10, 0, 0, 0), address(10, 0, 0, 7), "valid Internet Protocol"},
        {IDC_SUBNET_MASK, 0, address(255, 255, 255, 255), "enter a valid subnet mask"},
        {IDC_SUBNET_MASK, address(255, 255, 0, 255), address(255, 255, 255, 0),
         "subnet mask you entered is invalid"},
        {IDC_GATEWAY, address(0, 1, 2, 3), address(0, 0, 0, 0), "address you entered is invalid"}};
    for (const auto& [id, wrong, right, message] : cases) {
      SetAddress(window, id, wrong);
      answerBox(message);
      window.press(IDOK);
      EXPECT_TRUE(window.hasFocus(id)) << message;
      SetAddress(window, id, right);
    }
    window.press(IDC_ENABLE_DNS);
    answerBox("Please enter a host name");
    window.press(IDOK);
    window.type(IDC_HOST, "ann");
    for (DWORD server = 1; server <= 3; ++server) {
      SetAddress(window, IDC_NAME_SERVER, address(10, 0, 0, server));
      window.press(IDC_ADD_NAME_SERVER);
    }
    // Three name servers are the most that the page takes.
    EXPECT_FALSE(window.enabled(IDC_ADD_NAME_SERVER));
    window.check("network-filled");
    window.press(IDOK);
  });
  EXPECT_EQ(LocationProperties("Office"), IDOK);
  COHEnumDevData devices;
  ASSERT_TRUE(devices.Load(CLSID_AccessDevices));
  while (devices.Next() && devices.GetName() != std::string(networkCard))
    ;
  const CString adapter = devices.GetNetKey();
  ASSERT_FALSE(adapter.IsEmpty());
  EXPECT_EQ(basekit::readText(HKEY_LOCAL_MACHINE, adapter, "NameServer"),
            "10.0.0.1,10.0.0.2,10.0.0.3");
  CStringArray addresses;
  basekit::readValue(HKEY_LOCAL_MACHINE, adapter, "IPAddress", addresses);
  ASSERT_EQ(addresses.GetSize(), 1);
  EXPECT_STREQ(addresses[0], "10.0.0.7");
  // 9 is the answer for a value that isn't there, so a missing one can't pass for 0.
  EXPECT_EQ(basekit::readNumber(adapter, "EnableDHCP", 9), 0u);

  work(IDD_LOCATION_PROPERTIES, [](const Window& window) {
    EXPECT_EQ(window.text(IDC_HOST), "ann");
    window.press(IDC_SERVER_ASSIGNED);
    window.press(IDOK);
  });
  LocationProperties("Office");
  EXPECT_EQ(basekit::readNumber(adapter, "EnableDHCP", 9), 1u);
}

}  // namespace
