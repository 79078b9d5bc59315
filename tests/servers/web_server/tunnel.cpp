/*
 * Relays connections to the web server's secure port without decrypting them, each on a thread of
 * its own. All of them share left_, the bytes the server may still send, and then_, what happens
 * when these are used up.
 */
#include "tests/servers/web_server/tunnel.h"

#include <poll.h>

#include "tests/support/host_server.h"

using platform::Descriptor;

static constexpr int lookAgain = 20;  // milliseconds

Tunnel::Tunnel(const WebServer& server)
    : target_(server.securePort()), listening_(listenOnLoopback(50, port_)) {
  accepting_ = std::thread([this] { accept(); });
}

// The accepting thread must end first, since it adds to lines_.
Tunnel::~Tunnel() {
  ends_ = true;
  accepting_.join();
  for (std::thread& line : lines_) line.join();
}

std::string Tunnel::address(const std::string& path) const {
  return "https://localhost:" + std::to_string(port_) + path;
}

// then_ is set first, because carry() reads it as soon as left_ has run out.
void Tunnel::breakAfter(std::int64_t bytes, Then then) {
  then_ = then;
  left_ = bytes;
}

void Tunnel::accept() {
  while (!ends_) {
    pollfd waiting{listening_.number(), POLLIN, 0};
    if (::poll(&waiting, 1, lookAgain) <= 0) continue;
    const int client = ::accept4(listening_.number(), nullptr, nullptr, SOCK_CLOEXEC);
    if (client >= 0) lines_.emplace_back([this, client] { carry(client); });
  }
}

void Tunnel::carry(int clientNumber) {
  const Descriptor client(clientNumber);
  const Descriptor server(::socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0));
  const sockaddr_in address = loopback(target_);
  if (::connect(server.number(), reinterpret_cast<const sockaddr*>(&address), sizeof address) != 0)
    return;
  pollfd ends[] = {{client.number(), POLLIN, 0}, {server.number(), POLLIN, 0}};
  std::vector<char> buffer(4096);
  while (!ends_) {
    // In silence nothing is read but both connections stay open, so they go on after mend().
    if (left_ <= 0) {
      if (then_ == Then::Cut) return;
      ::poll(nullptr, 0, lookAgain);
      continue;
    }
    if (::poll(ends, 2, lookAgain) <= 0) continue;
    for (const int from : {0, 1}) {
      if (!ends[from].revents) continue;
      const ssize_t got = ::recv(ends[from].fd, buffer.data(), buffer.size(), 0);
      if (got <= 0) return;
      if (::send(ends[1 - from].fd, buffer.data(), static_cast<std::size_t>(got), MSG_NOSIGNAL) < 0)
        return;
      // A piece is passed on whole before it is counted: with 5000 allowed, two pieces of 4096 go
      // through and leave -3192, so the break can come up to 4095 bytes late.
      if (from == 1 && left_ != endless) left_ -= got;
    }
  }
}
