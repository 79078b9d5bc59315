// Which ports a computer has, and which of them are modems.
#include "platform/telephony/modem/host_ports.h"

#include "platform/kernel/files/host_file.h"
#include "platform/telephony/devices.h"
#include "tests/platform/line/played_modem.h"

namespace {

namespace fs = std::filesystem;

// The host's description of a computer.
class Description {
 public:
  // A folder of the test's own, laid out like /sys, which the functions under test are given
  // instead of the real one.
  Description() : folder_(fs::path(getenv("HOME")) / "sys") {}
  const fs::path& folder() const { return folder_; }
  void file(const std::string& name, const std::string& text) const {
    fs::create_directories((folder_ / name).parent_path());
    // The kernel ends such files with a line break, so the reader has to cope with one.
    platform::createHostFile(folder_ / name, text + '\n', 0644);
  }
  void usbDevice(const std::string& port, const std::string& protocol,
                 const std::string& product) const {
    const std::string device = "devices/usb-" + port;
    // The product name belongs to the whole device, while the class numbers belong to its control
    // interface. The link "device" leads to the interface, so the name is found one level above
    // it.
    file(device + "/product", product);
    file(device + "/control/bInterfaceClass", "02");
    file(device + "/control/bInterfaceSubClass", "02");
    file(device + "/control/bInterfaceProtocol", protocol);
    fs::create_directories(folder_ / "class/tty" / port);
    fs::create_directory_symlink(folder_ / device / "control",
                                 folder_ / "class/tty" / port / "device");
  }

 private:
  const fs::path folder_;
};

TEST(HostPorts, TellModemsFromWhatIsNone) {
  const Description computer;
  // ttyS1 is a console of the system, which is why it is listed below but left alone.
  computer.file("class/tty/console/active", "tty0 ttyS1");
  for (const char* const port : {"ttyS0", "ttyS1", "ttyS2"}) {
    // Type 0 means that there is no hardware behind the port, so ttyS2 is missing from the result;
    // 4 is a real one.
    computer.file(std::string("class/tty/") + port + "/type", port[4] == '2' ? "0" : "4");
    fs::create_directory(computer.folder() / "class/tty" / port / "device");
  }
  // Both devices have the same class, and only the protocol tells them apart: 01 stands for AT
  // commands, 00 for none.
  computer.usbDevice("ttyACM0", "01", "USRobotics 56K USB Modem");
  computer.usbDevice("ttyACM1", "00", "Weather Station");
  std::vector<std::string> ports;
  for (const auto& port : platform::serialPorts(computer.folder()))
    ports.push_back(port.device + ' ' + port.name + (port.isModem ? " is a modem" : "") +
                    (port.mayBeAsked ? "" : " is left alone"));
  // A port without a name still gets the blank after its device, hence "/dev/ttyS0 " and the two
  // blanks after ttyS1.
  EXPECT_THAT(ports, testing::ElementsAre("/dev/ttyS0 ", "/dev/ttyS1  is left alone",
                                          "/dev/ttyACM0 USRobotics 56K USB Modem is a modem",
                                          "/dev/ttyACM1 Weather Station is left alone"));

  computer.file("class/net/enp3s0/type", "1");
  computer.file("class/net/enp3s0/device/vendor", "0x8086");
  // Also of type 1 and with a device behind it, so only phy80211 shows that this one is wireless.
  // lo has another type and no device.
  computer.file("class/net/wlan0/type", "1");
  computer.file("class/net/wlan0/device/vendor", "0x8086");
  computer.file("class/net/wlan0/phy80211/name", "phy0");
  computer.file("class/net/lo/type", "772");
  EXPECT_THAT(platform::networkCards(computer.folder()), testing::ElementsAre("enp3s0"));
}

TEST(HostPorts, MayBeCalledAsTheyLike) {
  // Blanks, dots and commas in a port must survive being stored and read back, since they could be
  // taken for separators.
  constexpr char port[] = "/dev/serial/by-id/usb-U.S. Robotics, Inc., 56K";
  platform::setDevices({{.kind = platform::DeviceKind::modem, .name = "Courier", .port = port},
                        {.kind = platform::DeviceKind::modem, .name = "Played"}});
  const auto devices = platform::devices();
  ASSERT_EQ(devices.size(), 2u);
  EXPECT_EQ(devices[0].port, port);
  EXPECT_EQ(devices[1].port, "");
}

// A device that shows no modem's signals may be anything.
TEST(HostPorts, ASearchSaysNothingToWhatShowsNoSignals) {
  PlayedModem other;
  // Starts as true, so that the check below proves that the search itself sets it to false.
  bool isDenied = true;
  EXPECT_TRUE(platform::searchModems({{.device = other.port()}}, isDenied).empty());
  EXPECT_FALSE(isDenied);
  // Not even an AT may be sent to such a device.
  EXPECT_THAT(other.heard(), testing::IsEmpty());
}

}  // namespace
