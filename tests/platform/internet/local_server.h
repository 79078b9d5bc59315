// A server on this computer that a test plays by hand.
#pragma once

#include <unistd.h>

#include <string>

#include "tests/support/host_server.h"

class LocalSocket {
 public:
  explicit LocalSocket(int type, sockaddr_in address = loopback(0))
      : socket_(::socket(AF_INET, type | SOCK_CLOEXEC, 0)) {
    auto* const place = reinterpret_cast<sockaddr*>(&address);
    socklen_t size = sizeof address;
    if (::bind(socket_.number(), place, size) == 0 &&
        ::getsockname(socket_.number(), place, &size) == 0) {
      port_ = ntohs(address.sin_port);
    }
  }
  int number() const { return socket_.number(); }
  WORD port() const { return port_; }

 private:
  platform::Descriptor socket_;
  WORD port_ = 0;
};

// One end of a connection; it closes at the end of its scope.
class Peer {
 public:
  explicit Peer(int socket) : socket_(socket) {}
  void send(std::string_view bytes) {
    while (!bytes.empty()) {
      const ssize_t sent = ::send(socket_.number(), bytes.data(), bytes.size(), MSG_NOSIGNAL);
      if (sent <= 0) return;
      bytes.remove_prefix(static_cast<std::size_t>(sent));
    }
  }
  // Up to and without the next `end`; what was there at the end of the connection.
  std::string receive(char end) {
    std::size_t length = 0;
    while ((length = received_.find(end, length)) == std::string::npos) {
      length = received_.size();
      char buffer[65536];
      ++waits_;
      const ssize_t size = ::recv(socket_.number(), buffer, sizeof buffer, 0);
      if (size <= 0) return std::exchange(received_, {});
      received_.append(buffer, static_cast<std::size_t>(size));
    }
    const std::string text = received_.substr(0, length);
    received_.erase(0, length + 1);
    return text;
  }
  int number() const { return socket_.number(); }
  int waits() const { return waits_; }  // how often it has waited for more
  // The connection breaks off instead of ending.
  void reset() {
    const linger hard{1, 0};
    setsockopt(socket_.number(), SOL_SOCKET, SO_LINGER, &hard, sizeof hard);
    socket_ = platform::Descriptor();
  }

 private:
  platform::Descriptor socket_;
  std::string received_;
  int waits_ = 0;
};

class LocalServer {
 public:
  explicit LocalServer(const sockaddr_in& place = loopback(0)) : socket_(SOCK_STREAM, place) {
    ::listen(socket_.number(), 16);
  }
  WORD port() const { return socket_.port(); }
  Peer accept() { return Peer(::accept(socket_.number(), nullptr, nullptr)); }
  // Those who wait for a connection get none any more.
  void close() { ::shutdown(socket_.number(), SHUT_RDWR); }

 private:
  LocalSocket socket_;
};
