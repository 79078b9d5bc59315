/*
 * Passes bytes between a client and a loopback server and holds each piece back for a fixed time,
 * so that answers come later but throughput has no set limit. One thread accepts a client and
 * stays in carry() until that connection ends, so the next client waits in the listening queue.
 * The destructor stops both loops through ends_.
 */
#include "tests/servers/mail_servers/distant_line.h"

#include <poll.h>

#include <deque>
#include <string>

#include "tests/support/host_server.h"

using platform::Descriptor;
using Clock = std::chrono::steady_clock;

static constexpr int lookAgain = 20;  // milliseconds

// port_ must stay declared before listening_: in the other order its initial 0 would be set after
// the call that is handed port_.
DistantLine::DistantLine(WORD server, std::chrono::milliseconds eachWay)
    : server_(server),
      eachWay_(eachWay),
      listening_(listenOnLoopback(5, port_)) {
  thread_ = std::thread([this] {
    while (!ends_) {
      pollfd waiting{listening_.number(), POLLIN, 0};
      if (::poll(&waiting, 1, lookAgain) > 0)
        carry(::accept4(listening_.number(), nullptr, nullptr, SOCK_CLOEXEC));
    }
  });
}

DistantLine::~DistantLine() {
  ends_ = true;
  thread_.join();
}

void DistantLine::carry(int clientNumber) const {
  struct Packet {
    Clock::time_point arrival;
    int to;
    std::string bytes;  // none: the end
  };
  const Descriptor client(clientNumber), server(::socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0));
  const sockaddr_in address = loopback(server_);
  ::connect(server.number(), reinterpret_cast<const sockaddr*>(&address), sizeof address);
  pollfd ends[] = {{client.number(), POLLIN, 0}, {server.number(), POLLIN, 0}};
  std::deque<Packet> onTheWay;
  while (!ends_) {
    // Rounded up, since 0.4 ms cut to 0 would make the loop spin until the piece is due. An
    // overdue piece gives a negative number, which poll would take as no time limit, hence the max
    // with 0.
    const auto wait = onTheWay.empty() ? std::chrono::milliseconds(lookAgain)
                                       : std::chrono::ceil<std::chrono::milliseconds>(
                                             onTheWay.front().arrival - Clock::now());
    ::poll(ends, 2, std::max(0, static_cast<int>(wait.count())));
    for (const int from : {0, 1}) {
      if (!ends[from].revents) continue;
      std::string bytes(65536, '\0');
      const ssize_t got = ::recv(ends[from].fd, bytes.data(), bytes.size(), 0);
      bytes.resize(got > 0 ? static_cast<std::size_t>(got) : 0);
      if (bytes.empty()) ends[from].fd = -1;  // poll leaves it out
      // One queue serves both ways: the delay is the same, so the front is the next one due. The
      // empty packet of a closed end queues behind its data, which is therefore sent before
      // carry() returns.
      onTheWay.push_back({Clock::now() + eachWay_, 1 - from, bytes});
    }
    while (!onTheWay.empty() && onTheWay.front().arrival <= Clock::now()) {
      const Packet packet = std::move(onTheWay.front());
      onTheWay.pop_front();
      const int target = (packet.to == 0 ? client : server).number();
      if (packet.bytes.empty()) return;
      ::send(target, packet.bytes.data(), packet.bytes.size(), MSG_NOSIGNAL);
    }
  }
}
