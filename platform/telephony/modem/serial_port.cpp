/*
 * Opens a serial port for one owner and carries its bytes and modem signals. open goes from the
 * lock file, which other programs of the host can see, to the device itself and the kernel's own
 * locks. The descriptor doesn't block, so read and write do their waiting in poll with a limit of
 * time. A second descriptor, set by stopAt, can break off a read but not a write.
 */
#include "platform/telephony/modem/serial_port.h"

#include <fcntl.h>
#include <poll.h>
#include <signal.h>
#include <sys/file.h>
#include <sys/ioctl.h>
#include <termios.h>

#include "platform/telephony/ras.h"

namespace platform {
namespace {

constexpr char lockFolder[] = "/run/lock/";
constexpr auto writePatience = std::chrono::seconds(5);
constexpr auto readyPause = std::chrono::milliseconds(400);

struct Speed {
  DWORD bitsPerSecond;
  speed_t code;
};
constexpr Speed speeds[] = {{2400, B2400},     {9600, B9600},     {19200, B19200},
                            {38400, B38400},   {57600, B57600},   {115200, B115200},
                            {230400, B230400}, {460800, B460800}, {921600, B921600}};

speed_t codeOf(DWORD bitsPerSecond) {
  const auto found = std::ranges::find(speeds, bitsPerSecond, &Speed::bitsPerSecond);
  // A speed that isn't in the table, such as 14400, becomes 115200 without an error.
  return found == std::end(speeds) ? B115200 : found->code;
}

// As every program of the host names it: "/dev/ttyS0" is "LCK..ttyS0", also by way of a link.
std::string lockNameOf(const std::string& device) {
  std::error_code ignored;
  std::string name = std::filesystem::canonical(device, ignored).string();
  if (name.starts_with("/dev/")) name.erase(0, sizeof "/dev/" - 1);
  // A lock must be one file in the folder, so "/dev/pts/3" becomes "LCK..pts_3".
  std::ranges::replace(name, '/', '_');
  return "LCK.." + name;
}

bool isHeldByAnother(const std::string& file) {
  const auto holder = static_cast<pid_t>(std::atoi(readHostFile(file).value_or("").c_str()));
  // Signal 0 sends nothing and merely checks that the process exists; EPERM means it does, under
  // another user. A text without a number gives 0, which must not reach kill: there it would mean
  // the own process group.
  return holder > 0 && (::kill(holder, 0) == 0 || errno == EPERM);
}

}  // namespace

bool PortLock::take(const std::string& device) {
  release();
  const std::string file = lockFolder + lockNameOf(device);
  char process[16];
  // Ten columns, a line end and the closing zero take 12 of the 16 bytes.
  std::snprintf(process, sizeof process, "%10d\n", ::getpid());
  // The first round may find a dead program's file and remove it, the second then creates its own.
  // If another program was quicker, the second round finds that one's file and checks its holder
  // again.
  for (int i = 0; i < 2; ++i) {
    if (createHostFile(file, process, 0644)) {
      file_ = file;
      return true;
    }
    if (errno != EEXIST) break;
    if (isHeldByAnother(file)) return false;
    ::unlink(file.c_str());  // of one that died
  }
  return true;  // a host without such a folder, or with what another user has left there
}

void PortLock::release() {
  // file_ is set just when take has created the file, so a lock of somebody else isn't removed.
  // Emptying it makes a second call harmless.
  if (!file_.empty()) ::unlink(std::exchange(file_, {}).c_str());
}

// The members go after this body in reverse order: the descriptor first, the lock file last, so
// the port isn't announced as free while still open.
SerialPort::~SerialPort() {
  if (!file_) return;
  ::ioctl(file_.number(), TIOCNXCL);
  ::tcflush(file_.number(), TCIOFLUSH);  // else closing waits until a dead modem has read it all
}

DWORD SerialPort::open(const std::string& device, DWORD bitsPerSecond) {
  if (!lock_.take(device)) return ERROR_PORT_NOT_AVAILABLE;
  // Not waiting: a port may else open only once it has a carrier.
  file_ = Descriptor(::open(device.c_str(), O_RDWR | O_NOCTTY | O_NONBLOCK | O_CLOEXEC));
  if (!file_) {
    if (errno == EACCES || errno == EPERM) return ERROR_ACCESS_DENIED;
    return errno == EBUSY ? ERROR_PORT_NOT_AVAILABLE : ERROR_PORT_NOT_FOUND;
  }
  termios settings;
  // Also sorts out what can be opened but is no terminal.
  if (::tcgetattr(file_.number(), &settings) != 0) return ERROR_PORT_NOT_FOUND;
  if (::flock(file_.number(), LOCK_EX | LOCK_NB) != 0) return ERROR_PORT_NOT_AVAILABLE;
  ::ioctl(file_.number(), TIOCEXCL);
  ::cfmakeraw(&settings);
  // With CLOCAL a lost carrier doesn't cut off the port; HUPCL lowers the ready signal at the last
  // close, at which a modem hangs up. CRTSCTS lets the two sides hold each other back by wire.
  settings.c_cflag |= CLOCAL | CREAD | HUPCL | CRTSCTS;
  ::cfsetspeed(&settings, codeOf(bitsPerSecond));
  ::tcsetattr(file_.number(), TCSANOW, &settings);
  ::tcflush(file_.number(), TCIOFLUSH);
  return 0;
}

SerialPort::Arrival SerialPort::read(std::string& bytes, std::chrono::milliseconds patience) {
  // While stop_ is -1, poll passes over the second entry and leaves its result 0.
  pollfd files[] = {{file_.number(), POLLIN, 0}, {stop_, POLLIN, 0}};
  const int ready = ::poll(files, 2, static_cast<int>(std::max<long>(patience.count(), 0)));
  // Looked at first, so a stop wins over bytes that are waiting.
  if (files[1].revents) return Arrival::stopped;
  if (ready <= 0) return Arrival::nothing;
  char part[512];
  const ssize_t count = ::read(file_.number(), part, sizeof part);
  if (count < 0 && (errno == EAGAIN || errno == EINTR)) return Arrival::nothing;
  // Zero bytes after poll reported something mean that the port has hung up or was unplugged.
  if (count <= 0) return Arrival::gone;
  bytes.append(part, static_cast<std::size_t>(count));
  return Arrival::bytes;
}

bool SerialPort::write(std::string_view bytes) {
  const auto end = std::chrono::steady_clock::now() + writePatience;
  while (!bytes.empty() && std::chrono::steady_clock::now() < end) {
    const ssize_t count = ::write(file_.number(), bytes.data(), bytes.size());
    if (count > 0) {
      bytes.remove_prefix(static_cast<std::size_t>(count));
    } else if (errno == EAGAIN) {
      // The output buffer is full. Waiting in steps of 100 ms lets the loop look at its limit of
      // five seconds again.
      pollfd file{file_.number(), POLLOUT, 0};
      ::poll(&file, 1, 100);
    } else if (errno != EINTR) {
      return false;
    }
  }
  // False may also mean that a part was sent before the time ran out.
  return bytes.empty();
}

std::optional<int> SerialPort::signals() const {
  int bits = 0;
  if (::ioctl(file_.number(), TIOCMGET, &bits) != 0) return std::nullopt;
  return bits;
}

void SerialPort::dropReady() {
  // "&D2", which Modem::prepare sets, makes a modem hang up when this signal falls. It is raised
  // again after 400 ms, so the modem can take the next call.
  const int ready = TIOCM_DTR;
  if (::ioctl(file_.number(), TIOCMBIC, &ready) != 0) return;
  std::this_thread::sleep_for(readyPause);
  ::ioctl(file_.number(), TIOCMBIS, &ready);
}

}  // namespace platform
