/*
 * Plays the far side of a call and prepares the near side for it. A test first calls
 * prepareNetwork for the routes, the name server and the account, then useModem or useDslLine to
 * point the entry "Home" at a line, and then call. The provider is a pppd, started behind a played
 * modem or by a DslExchange, which runs as a child process in a network of its own. fetch proves
 * that data really passes, by having a ProviderService answer from inside the provider's network.
 * Much here happens in other processes, so waitFor is used wherever a result may come late.
 */
#include "tests/platform/line/other_computer.h"

#include <arpa/inet.h>
#include <fcntl.h>
#include <net/if.h>
#include <netinet/in.h>
#include <sched.h>
#include <sys/socket.h>
#include <sys/stat.h>
#include <sys/wait.h>

#include <fstream>
#include <sstream>

#include "platform/kernel/files/host_file.h"
#include "tests/platform/telephony/phonebook.h"
#include "tests/support/patience.h"

namespace line_test {
namespace {

void write(const std::string& file, const std::string& text, mode_t mode) {
  // The stream is a temporary and closes at the end of this line, so a program that is started
  // next finds the whole text.
  std::ofstream(file, std::ios::trunc) << text;
  chmod(file.c_str(), mode);
}

// The host has to be a numeric address, since inet_pton looks up no names.
sockaddr_in addressOf(const char* host, in_port_t port) {
  sockaddr_in address{};
  address.sin_family = AF_INET;
  address.sin_port = htons(port);
  inet_pton(AF_INET, host, &address.sin_addr);
  return address;
}

// A socket that listens in the provider's network, made there by this thread.
int listenAt(pid_t provider, in_port_t port) {
  const int network = open(("/proc/" + std::to_string(provider) + "/ns/net").c_str(), O_RDONLY);
  // setns moves only the calling thread, and a socket stays in the network in which it was made.
  // The thread doesn't go back, so this belongs on one that does nothing else.
  const bool isThere = setns(network, CLONE_NEWNET) == 0;
  close(network);
  const int socket = isThere ? ::socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0) : -1;
  const sockaddr_in address = addressOf("0.0.0.0", port);
  bind(socket, reinterpret_cast<const sockaddr*>(&address), sizeof address);
  listen(socket, 1);
  return socket;
}

void useDevice(const platform::Device& device, const char* type) {
  platform::setDevices({device});
  RASENTRY entry = modemEntry("555-1212");
  // string::copy writes no terminator, and the names of modemEntry may be longer than the new
  // ones. The zeros end the copied text and remove what was there.
  std::memset(entry.szDeviceName, 0, sizeof entry.szDeviceName);
  std::memset(entry.szDeviceType, 0, sizeof entry.szDeviceType);
  device.name.copy(entry.szDeviceName, RAS_MaxDeviceName);
  std::string(type).copy(entry.szDeviceType, RAS_MaxDeviceType);
  // Replaces all options of modemEntry, so the call becomes the default route and nothing else is
  // switched on.
  entry.dwfOptions = RASEO_RemoteDefaultGateway;
  ASSERT_EQ(RasSetEntryProperties(nullptr, "Home", &entry, sizeof entry, nullptr, 0), 0u);
}

}  // namespace

// Asks at least once, and once more after the last pause before it gives up, so a condition that
// comes true late isn't missed.
bool waitFor(const std::function<bool()>& condition) {
  const auto end = std::chrono::steady_clock::now() + std::chrono::milliseconds(patience);
  while (!condition()) {
    if (std::chrono::steady_clock::now() > end) return false;
    std::this_thread::sleep_for(std::chrono::milliseconds(20));
  }
  return true;
}

void setAccount(const std::string& user, const std::string& password) {
  // The same account goes into both files, because the provider may ask by CHAP or by PAP. The
  // quotes keep a password with a blank in one piece.
  for (const char* const file : {"/etc/ppp/chap-secrets", "/etc/ppp/pap-secrets"})
    write(file, '"' + user + "\" * \"" + password + "\" *\n", 0600);
}

void prepareNetwork(const std::string& user, const std::string& password) {
  setAccount(user, password);
  // Copying stops with an error at a file that is already there, so the package must not contain
  // the two files just written.
  std::filesystem::copy(PACKAGE "/ppp", "/etc/ppp", std::filesystem::copy_options::recursive);
  write("/etc/resolv.conf", "nameserver 192.168.5.1\n", 0644);
  write("/run/network",
        "link add eth0 type veth peer name router\nlink set router up\nlink set eth0 up\n"
        "addr add 192.168.5.2/24 dev eth0\nroute add default via 192.168.5.1\n",
        0600);
  ASSERT_EQ(system("ip -batch /run/network"), 0);
}

std::vector<std::string> providerProgram(const char* check) {
  // With notty pppd speaks through its standard input and output instead of a port. The pair of
  // addresses is the provider's own and then the caller's. /bin/true takes the place of the
  // scripts in /etc/ppp, which are meant for the calling side.
  return {"pppd",      "notty",          "nodetach",          "auth",
          check,       "name",           "provider",          "ms-dns",
          "10.9.0.53", "noipv6",         "10.9.0.1:10.9.0.2", "ip-up-script",
          "/bin/true", "ip-down-script", "/bin/true"};
}

std::string wayToInternet() {
  std::ifstream table("/proc/net/route");
  for (std::string line; std::getline(table, line);) {
    std::istringstream columns(line);
    std::string interface, target;
    columns >> interface >> target;
    // The second column is the target in hexadecimal, and all zeros mean the default route. The
    // first such line counts, and the heading can't match.
    if (target == "00000000") return interface;
  }
  return "";
}

std::string nameServer() {
  std::ifstream file("/etc/resolv.conf");
  std::string word, server;
  // Looks only at the first two words, so a name server counts only if it stands at the top of the
  // file.
  file >> word >> server;
  return server;
}

ProviderService::ProviderService(pid_t provider, in_port_t port, std::function<void(int)> serve)
    : thread_([this, provider, port, serve = std::move(serve)] {
        const int socket = listenAt(provider, port);
        // The constructor waits for this, so whoever has a ProviderService can connect at once.
        // The thread uses listens_ as soon as it starts, so that member has to be initialised
        // before thread_.
        listens_ = true;
        const int connection = accept(socket, nullptr, nullptr);
        serve(connection);
        close(connection);
        close(socket);
      }) {
  waitFor([this] { return listens_.load(); });
}

std::size_t fetch(pid_t provider, std::size_t size) {
  constexpr in_port_t port = 80;
  const ProviderService server(provider, port, [size](int connection) {
    const std::string text(size, 'x');
    // MSG_NOSIGNAL turns a broken connection into an error; otherwise SIGPIPE would end the whole
    // test program.
    send(connection, text.data(), text.size(), MSG_NOSIGNAL);
  });
  const int line = socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0);
  const sockaddr_in address = addressOf(providerAddress, port);
  std::size_t arrived = 0;
  char part[4096];
  // Reads until the service closes the connection. A line that breaks midway gives the bytes so
  // far, and one that can't be connected gives 0.
  if (connect(line, reinterpret_cast<const sockaddr*>(&address), sizeof address) == 0)
    for (ssize_t count; (count = read(line, part, sizeof part)) > 0;)
      arrived += static_cast<std::size_t>(count);
  close(line);
  return arrived;
}

DslExchange::DslExchange() {
  write("/run/exchange", "auth\n+chap\nname provider\nnoipv6\nms-dns 10.9.0.53\n", 0600);
  // Through this pipe the child reports that it has left the common network. Without it the parent
  // could move the card while the child still shares its network, and the card would stay where it
  // is.
  int ends[2];
  pipe2(ends, O_CLOEXEC);
  process_ = fork();
  if (process_ == 0) {
    setpgid(0, 0);
    unshare(CLONE_NEWNET);
    ::write(ends[1], "", 1);
    while (if_nametoindex("exchange") == 0) usleep(1000);
    // Its program must be a child of the one that has made the network.
    execlp("sh", "sh", "-c",
           "ip link set exchange up; exec pppoe-server -F -I exchange -L 10.9.0.1 -R 10.9.0.2 "
           "-O /run/exchange -q /usr/sbin/pppd -Q /usr/sbin/pppoe >/dev/null 2>&1",
           nullptr);
    // Reached only if the shell couldn't be started. _exit keeps the child from running the exit
    // handlers of the test program it was copied from.
    _exit(127);
  }
  char isReady;
  read(ends[0], &isReady, 1);
  for (const int end : ends) close(end);
  const std::string process = std::to_string(process_);
  // The two ends of a veth act as the line: dsl stays here and exchange goes into the network of
  // the child, which waits until it sees the card there.
  write("/run/dsl",
        "link add dsl type veth peer name exchange\nlink set dsl up\nlink set exchange netns " +
            process + "\n",
        0600);
  EXPECT_EQ(system("ip -batch /run/dsl"), 0);
  // There is a carrier only when both ends are up, and the far one is set up by the child's shell.
  EXPECT_TRUE(waitFor([] { return platform::readHostFile("/sys/class/net/dsl/carrier") == "1\n"; }))
      << "the line never reached the exchange";
}

void DslExchange::goesAway() {
  // Makes a second call harmless and covers a failed fork. With 0, kill would hit the whole
  // process group of the test, and with -1 almost every process.
  if (process_ <= 0) return;
  kill(process_, SIGTERM);
  // Waits for the end, so no zombie remains. Once the last process in that network is gone, the
  // kernel removes its end of the veth, and dsl goes with it.
  waitpid(process_, nullptr, 0);
  process_ = 0;
}

void useModem(const std::string& modemPort) {
  useDevice({.kind = platform::DeviceKind::modem, .name = "Courier", .port = modemPort},
            RASDT_Modem);
}

void useDslLine(const std::string& card) {
  // The name of the network card takes the place of the port. It isn't checked here, so a test can
  // name a card that doesn't exist yet.
  useDevice({.kind = platform::DeviceKind::pppoe, .name = "iVasion PPPoE Adapter", .port = card},
            RASDT_Serial);
}

DWORD call(HRASCONN& connection, const std::string& password) {
  RASDIALPARAMS parameters = dialParameters("Home", "ann", password);
  // Without a function to notify, RasDial returns only when the call stands or has failed, so its
  // result is the outcome of the whole call.
  return RasDial(nullptr, nullptr, &parameters, 0, static_cast<LPVOID>(nullptr), &connection);
}

bool stands(HRASCONN connection) { return statusOf(connection) == 0; }

}  // namespace line_test
