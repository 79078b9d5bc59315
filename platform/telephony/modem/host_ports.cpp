/*
 * Walks the sysfs tree for serial ports and wired network cards, and finds out behind which ports
 * a modem answers. The listings read files and folders without opening a device; each port they
 * yield carries a flag, mayBeAsked, by which searchModems later decides whether to open it. The
 * search then opens the port, looks at its signals and has Modem put the questions, so whatever is
 * ruled out earlier receives no bytes.
 */
#include "platform/telephony/modem/host_ports.h"

#include <sys/ioctl.h>

#include <fstream>

#include "platform/kernel/characters.h"
#include "platform/telephony/modem/modem.h"
#include "platform/telephony/ras.h"

namespace platform {
namespace {

namespace fs = std::filesystem;

constexpr DWORD askedSpeed = 115200;  // modems find it out by themselves

// A file that can't be read gives an empty line, so a missing attribute simply fails the
// comparisons for equality made with it.
std::string lineOf(const fs::path& file) {
  std::string line;
  std::ifstream stream(file);
  std::getline(stream, line);
  return line;
}

std::vector<fs::path> entriesOf(const fs::path& folder) {
  std::error_code ignored;
  std::vector<fs::path> entries;
  for (const auto& entry : fs::directory_iterator(folder, ignored)) entries.push_back(entry.path());
  // Shorter names come first, so that numbers follow by value: "ttyS2" stands before "ttyS10",
  // which plain text order would turn round.
  std::ranges::sort(entries, [](const fs::path& a, const fs::path& b) {
    const std::string first = a.filename(), second = b.filename();
    return first.size() != second.size() ? first.size() < second.size() : first < second;
  });
  return entries;
}

// The classes by which a device on USB tells what it is: communications, abstract control, and a
// protocol of "AT" commands.
struct UsbInterface {
  explicit UsbInterface(const fs::path& folder)
      : isControlled(lineOf(folder / "bInterfaceClass") == "02" &&
                     lineOf(folder / "bInterfaceSubClass") == "02"),
        isModem(isControlled && isAtProtocol(lineOf(folder / "bInterfaceProtocol"))) {}
  static bool isAtProtocol(const std::string& protocol) {
    // Compared as text, which for two digits is the order of the numbers. An empty line sorts
    // below "01" and "ff" above "06", so both fail.
    return protocol >= "01" && protocol <= "06";
  }
  // Must be declared before isModem: members are initialized in this order, and isModem reads it.
  bool isControlled;
  bool isModem;
};

// Names stand in a file of lines "name=…", and in records with an end. Room is left for the port.
std::string cleaned(std::string name) {
  constexpr std::size_t longest = 80;
  // strchr also finds the zero at the end of its list, so zero bytes go too. Bytes beyond ASCII
  // stay, negative or not.
  std::erase_if(name, [](char c) { return std::strchr("=;[]\x7f", c) || (c >= 0 && c < ' '); });
  name = cutToSize(name, longest);
  const auto first = name.find_first_not_of(' ');
  // Trimming follows the cut, so a blank left at the cut goes as well. For "  USB Modem " first is
  // 2 and the last letter 10, hence a length of 10 + 1 - 2 = 9.
  return first == name.npos ? "" : name.substr(first, name.find_last_not_of(' ') + 1 - first);
}

std::optional<SerialPortEntry> portOf(const fs::path& entry, const std::string& consoles) {
  std::error_code missing;
  const fs::path device = fs::canonical(entry / "device", missing);
  const std::string name = entry.filename();
  if (missing || lineOf(entry / "type") == "0") return std::nullopt;  // no hardware behind it
  SerialPortEntry port{.device = "/dev/" + name};
  // The blanks on both sides make whole words of the names: "ttyS1" isn't found in "ttyS10".
  port.mayBeAsked = (" " + consoles + " ").find(" " + name + " ") == std::string::npos;
  if (!name.starts_with("ttyACM")) return port;
  const UsbInterface usb(device);
  // The link leads to the folder of the USB interface; the product's name stands one above, with
  // the USB device.
  port.name = cleaned(lineOf(device.parent_path() / "product"));
  if (port.name.empty()) port.name = "USB Modem";
  port.isModem = usb.isModem;
  port.mayBeAsked = port.mayBeAsked && usb.isModem;
  return port;
}

bool isCommunicative(const SerialPort& port) {
  const auto signals = port.signals();
  return signals && (*signals & TIOCM_DSR);
}

}  // namespace

std::vector<SerialPortEntry> serialPorts(const fs::path& system) {
  std::vector<SerialPortEntry> ports;
  const std::string consoles = lineOf(system / "class/tty/console/active");
  for (const fs::path& entry : entriesOf(system / "class/tty")) {
    const std::string name = entry.filename();
    if (!name.starts_with("ttyS") && !name.starts_with("ttyUSB") && !name.starts_with("ttyACM"))
      continue;
    if (auto port = portOf(entry, consoles)) ports.push_back(std::move(*port));
  }
  return ports;
}

std::vector<std::string> networkCards(const fs::path& system) {
  // Radio cards report this type too, hence the checks for their two folders below. An interface
  // without "device" has no hardware behind it.
  constexpr char ethernet[] = "1";
  std::vector<std::string> cards;
  for (const fs::path& entry : entriesOf(system / "class/net"))
    if (lineOf(entry / "type") == ethernet && fs::exists(entry / "device") &&
        !fs::exists(entry / "wireless") && !fs::exists(entry / "phy80211"))
      cards.push_back(entry.filename());
  return cards;
}

std::vector<FoundModem> searchModems(const std::vector<SerialPortEntry>& ports, bool& isDenied) {
  std::vector<FoundModem> found;
  isDenied = false;
  for (const SerialPortEntry& entry : ports) {
    if (!entry.mayBeAsked) continue;
    // Lives for one round, so that a port is given back before the next is opened.
    SerialPort port;
    const DWORD error = port.open(entry.device, askedSpeed);
    // Remembered while the search goes on: it can be true although modems were found.
    isDenied = isDenied || error == ERROR_ACCESS_DENIED;
    if (error != 0 || !isCommunicative(port)) continue;
    const auto name = Modem(port).name();
    if (!name) continue;
    const std::string own = cleaned(entry.name.empty() ? *name : entry.name);
    found.push_back({entry.device, own.empty() ? "Modem" : own});
  }
  return found;
}

}  // namespace platform
