// Finding a host by its name.
#include <ares.h>
#include <netdb.h>
#include <netinet/in.h>
#include <poll.h>

#include <mutex>
#include <vector>

#include "platform/internet/deadline.h"
#include "platform/internet/host_names.h"
#include "platform/internet/ipv6.h"
#include "platform/internet/sockets.h"

namespace platform {
namespace {

// Held while the name server is set or read, as look-ups begin in several threads.
std::mutex nameServerLock;
std::string& nameServer = *new std::string;  // look-ups outlive static objects

// One question. It keeps no thread and no file beyond its end, answered or not.
class LookUp {
 public:
  // If the library can't start, the question is left as done and without an address, and the
  // caller takes it for a name that wasn't found.
  LookUp(const std::string& host, int family) {
    static const int ready = ares_library_init(ARES_LIB_INIT_ALL);
    if (ready != ARES_SUCCESS || ares_init(&channel_) != ARES_SUCCESS) return;
    {
      const std::lock_guard guard(nameServerLock);
      if (!nameServer.empty()) ares_set_servers_ports_csv(channel_, nameServer.c_str());
    }
    // Before the call, since c-ares may answer within it, for instance when the host is a number.
    // Set afterwards, this would wipe out the answer.
    done_ = false;
    ares_gethostbyname(channel_, host.c_str(), family, answered, this);
  }
  // An open question is ended here with a call of `answered`, which still finds the members alive.
  ~LookUp() {
    if (channel_) ares_destroy(channel_);
  }
  // c-ares holds a pointer to this object, and the channel may be destroyed only once.
  LookUp(const LookUp&) = delete;
  LookUp& operator=(const LookUp&) = delete;

  bool isDone() const { return done_; }
  HostAddress address() const { return address_; }

  // Until something has happened, or `stop` can be read.
  void goOn(int stop, int milliseconds) {
    ares_socket_t sockets[ARES_GETSOCK_MAXNUM];
    const int wanted = ares_getsock(channel_, sockets, ARES_GETSOCK_MAXNUM);
    std::vector<pollfd> sources{{stop, POLLIN, 0}};
    for (int i = 0; i < ARES_GETSOCK_MAXNUM; ++i) {
      const int events = (ARES_GETSOCK_READABLE(wanted, i) ? POLLIN : 0) |
                         (ARES_GETSOCK_WRITABLE(wanted, i) ? POLLOUT : 0);
      if (events) sources.push_back({sockets[i], static_cast<short>(events), 0});
    }
    ::poll(sources.data(), sources.size(), untilRepeat(milliseconds));
    // Without a ready socket this only looks at the time.
    ares_process_fd(channel_, ARES_SOCKET_BAD, ARES_SOCKET_BAD);
    // Place 0 is `stop`, which the caller looks at.
    for (std::size_t i = 1; i < sources.size() && !done_; ++i) {
      const auto& [socket, events, ready] = sources[i];
      // Errors and hang-ups count as readable, so that c-ares reads the socket and learns of them.
      // Ignored, they would wake poll again at once.
      ares_process_fd(channel_, ready & ~POLLOUT ? socket : ARES_SOCKET_BAD,
                      ready & POLLOUT ? socket : ARES_SOCKET_BAD);
    }
  }

 private:
  static void answered(void* self, int status, int, hostent* host) {
    auto& lookUp = *static_cast<LookUp*>(self);
    lookUp.done_ = true;
    // On failure `host` may be null, so the status comes first. Of several addresses the first is
    // taken.
    if (status != ARES_SUCCESS || !host->h_addr_list[0]) return;
    if (host->h_addrtype == AF_INET6) {
      in6_addr newer{};
      std::memcpy(&newer, host->h_addr_list[0], sizeof newer);
      lookUp.address_ = standInFor(newer);
      return;
    }
    in_addr address{};
    std::memcpy(&address, host->h_addr_list[0], sizeof address);
    // The network's byte order becomes that of the computer, which HostAddress uses.
    lookUp.address_ = ntohl(address.s_addr);
  }

  // Unanswered questions are sent again after a while.
  int untilRepeat(int milliseconds) {
    // 1500 milliseconds become 1 second and 500000 microseconds. A negative number means no limit,
    // and then only the next repeat counts.
    timeval limit{milliseconds / 1000, milliseconds % 1000 * 1000};
    timeval buffer{};
    const timeval* next = ares_timeout(channel_, milliseconds < 0 ? nullptr : &limit, &buffer);
    // Rounded up: with 300 microseconds left, 0 would make poll return at once, over and over,
    // until the time has come. Without any limit -1 waits for a socket.
    return next ? static_cast<int>(next->tv_sec * 1000 + (next->tv_usec + 999) / 1000) : -1;
  }

  ares_channel channel_ = nullptr;
  bool done_ = true;
  HostAddress address_ = 0;
};

}  // namespace

int TcpConnection::lookUp(const std::string& host, DWORD milliseconds, HostAddress& address) {
  const Deadline deadline(milliseconds);
  for (const int family : {AF_INET, AF_INET6}) {
    LookUp question(hostForNetwork(host), family);
    while (!question.isDone() && !stopped_ && !deadline.hasPassed())
      question.goOn(stop_.number(), deadline.left());
    // Looked at before the answer, so a stop wins even if both came together. A question that ran
    // out of time ends the search without trying the other family.
    if (stopped_) return WSAECANCELLED;
    if (!question.isDone()) return WSAETIMEDOUT;
    address = question.address();
    if (address) return 0;
  }
  return WSAHOST_NOT_FOUND;
}

// Holds for questions that begin later; those under way keep their servers. An empty text leaves
// c-ares with the system's.
void setNameServer(const std::string& addressAndPort) {
  const std::lock_guard guard(nameServerLock);
  nameServer = addressAndPort;
}

}  // namespace platform
