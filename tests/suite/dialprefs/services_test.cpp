// What sign-on and the sign-up wizard ask without a window.
#include "tests/suite/dialprefs/computer.h"

using namespace dialprefs_test;

namespace {

using Services = DialPrefs;

// Calls the library's functions directly, with no dialog to answer, and compares what they return,
// what they write into the arguments and what they leave stored.
TEST_F(Services, ANumberIsTranslatedForItsLocation) {
  dialtest::saveLocation("Savannah", {dialtest::accessNumber("555", "1212", 7)});
  CLocation savannah("Savannah");
  savannah.m_entry.m_strAreaCode = "912";
  savannah.Save();
  CLocation::SetDefault("Atlanta");
  CPhoneNumber number = dialtest::accessNumber("555", "1212", 7);
  CString text = "unchanged";
  EXPECT_EQ(GetNumberAsDialed(&savannah, text, nullptr), 1);
  EXPECT_STREQ(text, "unchanged");
  EXPECT_EQ(GetNumberAsDialed(&savannah, text, &number), 0);
  EXPECT_STREQ(text, "1 (404) 555-1212");
  EXPECT_STREQ(CLocation::GetDefault(), "Atlanta");
  // For a location in the number's own area only the seven digits are dialled; from area 912 the
  // same number got "1 (404)" in front.
  CLocation atlanta("Atlanta");
  GetNumberAsDialed(&atlanta, text, &number);
  EXPECT_STREQ(text, "555-1212");
}

TEST_F(Services, DevicesThatReachTheServiceAreListed) {
  platform::setDevices({{platform::DeviceKind::modem, modem},
                        {platform::DeviceKind::networkCard, networkCard},
                        {platform::DeviceKind::dialUpAdapter, "Dial-Up Adapter"}});
  CArray<CDevice, CDevice&> devices;
  GetAvailableDevices(devices);
  // Called twice on one array to show that it is refilled and not added to: two devices are
  // expected, not four.
  GetAvailableDevices(devices);
  ASSERT_EQ(devices.GetSize(), 2);
  EXPECT_STREQ(devices[0].Name(), modem);
  EXPECT_STREQ(devices[1].Name(), networkCard);
}

TEST_F(Services, RememberWhenTheNumbersWereUpdated) {
  CTime updated(1999, 12, 31, 12, 0, 0);
  // Nothing is stored yet, so the time that was passed in must survive.
  GetPhoneListUpdateTime(updated);
  EXPECT_EQ(updated.GetYear(), 1999);
  SetPhoneListUpdateTime();
  GetPhoneListUpdateTime(updated);
  EXPECT_LT((CTime::GetCurrentTime() - updated).GetTotalSeconds(), 60);
}

}  // namespace
