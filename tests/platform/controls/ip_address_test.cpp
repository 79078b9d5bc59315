// Addresses of four numbers.
#include "tests/platform/controls/common.h"

using namespace platform::test;

TEST(IPAddress, FieldsFollowEachOtherAsOneTypes) {
  Board address(WC_IPADDRESS, 0, {150, 22});
  EXPECT_TRUE(address.send(IPM_ISBLANK));
  SetFocus(address.control);
  // Three digits fill a field, so 168 needs no point before it, and the point after it must not
  // skip the third field.
  type("192168.0.300");
  pump();
  DWORD value = 0;
  EXPECT_EQ(4, address.send(IPM_GETADDRESS, 0, &value));
  // Leaving the last field brings 300 down to 255, so the value is checked after this.
  SetFocus(address.window);
  EXPECT_EQ(4, address.send(IPM_GETADDRESS, 0, &value));
  EXPECT_EQ(static_cast<DWORD>(MAKEIPADDRESS(192, 168, 0, 255)), value)
      << "no number above 255 stays";
  EXPECT_EQ(4, address.told(IPN_FIELDCHANGED));
  address.send(IPM_CLEARADDRESS);
  EXPECT_EQ(0, address.send(IPM_GETADDRESS, 0, &value));
}
