/*
 * Installs an invented set of devices with setDevices() and checks which part of it the RAS, setup
 * and IP helper functions show. The helpers turn their answers into plain strings, with words of
 * their own for a missing device or property. The set is shared state: a second call to
 * setDevices() replaces the first, and the lists become empty. Two smaller tests cover the name
 * servers read from a host file and the switch for the host's network.
 */
#include "platform/telephony/devices.h"

#include <fstream>

#include "platform/kernel/errors.h"
#include "platform/kernel/system.h"
#include "platform/telephony/name_servers.h"
#include "platform/telephony/ras.h"

namespace {

using platform::DeviceKind;

// Answers "no device" past the end of the list and "none" where the device lacks the property, so
// the two failures can be told apart.
std::string property(HDEVINFO list, DWORD index, DWORD number) {
  SP_DEVINFO_DATA device{};
  device.cbSize = sizeof device;
  char text[300];
  if (!SetupDiEnumDeviceInfo(list, index, &device)) return "no device";
  return SetupDiGetDeviceRegistryProperty(list, &device, number, nullptr,
                                          reinterpret_cast<BYTE*>(text), sizeof text, nullptr)
             ? text
             : "none";
}

std::vector<std::string> dialUpDevices() {
  std::array<RASDEVINFO, 10> list{};
  // The size in the first element tells RAS which version of the structure the caller uses; the
  // other elements don't need it.
  list[0].dwSize = sizeof list[0];
  DWORD size = sizeof list;
  DWORD count = 0;
  EXPECT_EQ(RasEnumDevices(list.data(), &size, &count), 0u);
  std::vector<std::string> names;
  for (DWORD i = 0; i < count; ++i)
    names.push_back(std::string(list[i].szDeviceType) + ": " + list[i].szDeviceName);
  return names;
}

TEST(Devices, EveryListShowsItsPartOfTheComputer) {
  platform::setDevices({{.kind = DeviceKind::modem, .name = "Modem A"},
                        {.kind = DeviceKind::cableModem, .name = "Cable"},
                        {.kind = DeviceKind::isdn, .name = "ISDN"},
                        {.kind = DeviceKind::pppoe, .name = "iVasion PoET"},
                        {.kind = DeviceKind::networkCard, .name = "Card", .address = "10.0.0.7"},
                        {.kind = DeviceKind::dialUpAdapter, .name = "Dial-Up Adapter"}});
  // The cable modem, the network card and the dial-up adapter are not for dialing and must be
  // missing. The PPPoE device appears under the type SERIAL.
  EXPECT_THAT(dialUpDevices(),
              testing::ElementsAre("modem: Modem A", "isdn: ISDN", "SERIAL: iVasion PoET"));

  const HDEVINFO modems = SetupDiGetClassDevs(&GUID_DEVCLASS_MODEM, nullptr, HWND(), DIGCF_PRESENT);
  EXPECT_EQ(property(modems, 0, SPDRP_FRIENDLYNAME), "Modem A");
  EXPECT_EQ(property(modems, 0, SPDRP_DEVICE_TYPE), "1");
  EXPECT_EQ(property(modems, 0, SPDRP_IS_CABLE_MODEM), "0");
  // Both kinds of modem share this class and differ by this property, "0" for the first and "1"
  // for the second. Index 2 is then already past the end.
  EXPECT_EQ(property(modems, 1, SPDRP_IS_CABLE_MODEM), "1");
  EXPECT_EQ(property(modems, 2, SPDRP_DEVICEDESC), "no device");
  EXPECT_TRUE(SetupDiDestroyDeviceInfoList(modems));

  const HDEVINFO adapters = SetupDiGetClassDevs(&GUID_DEVCLASS_NET, nullptr, HWND(), DIGCF_PRESENT);
  EXPECT_EQ(property(adapters, 0, SPDRP_DEVICEDESC), "Card");
  EXPECT_EQ(property(adapters, 0, SPDRP_HAS_TCPIP), "1");
  EXPECT_NE(property(adapters, 0, SPDRP_NET_KEY), property(adapters, 0, SPDRP_NET_TRANS_KEY));
  EXPECT_EQ(property(adapters, 1, SPDRP_DEVICE_ID), "*PNP8387");

  IP_ADAPTER_INFO adapter{};
  // Room for a single adapter is enough, so the dial-up adapter isn't counted beside the card
  // while no call is up.
  DWORD size = sizeof adapter;
  EXPECT_EQ(GetAdaptersInfo(&adapter, &size), 0u);
  EXPECT_STREQ(adapter.IpAddressList.IpAddress.String, "10.0.0.7");

  platform::setDevices({});
  EXPECT_THAT(dialUpDevices(), testing::IsEmpty());
  EXPECT_EQ(GetAdaptersInfo(&adapter, &size), ERROR_NO_DATA);
}

TEST(Devices, NameServersStandInTheHostsList) {
  const std::string file = ::testing::TempDir() + "resolv.conf";
  // Covers a comment line, another keyword, indentation, a tab as separator, a comment behind the
  // address, and a nameserver line without an address, which adds nothing.
  std::ofstream(file) << "# of the router\nsearch example.org\nnameserver 10.0.0.1\n"
                         "  nameserver\t10.0.0.2 # spare\nnameserver\n";
  EXPECT_THAT(platform::nameServersIn(file), testing::ElementsAre("10.0.0.1", "10.0.0.2"));
  EXPECT_THAT(platform::nameServersIn(file + ".none"), testing::IsEmpty());
}

TEST(Devices, TheHostsNetworkCountsOnlyWhereItIsWanted) {
  // The switch is off at first. This holds only while nothing else in the process has turned it
  // on.
  EXPECT_FALSE(platform::usesHostNetwork());
  platform::setHostNetwork(true);
  EXPECT_TRUE(platform::usesHostNetwork());
}

}  // namespace
