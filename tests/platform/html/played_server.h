// A server of web pages that a test plays by hand.
#pragma once

#include <atomic>
#include <functional>
#include <memory>
#include <string>
#include <thread>
#include <vector>

#include "tests/platform/internet/local_server.h"

// Answers each request with what the test says; for as long as it takes.
class PlayedServer {
 public:
  using Play = std::function<void(Peer& peer, const std::string& path)>;
  explicit PlayedServer(Play play) : play_(std::move(play)), thread_([this] { serve(); }) {}
  ~PlayedServer() {
    ended = true;
    server_.close();
    thread_.join();
  }
  std::string address(const std::string& path = "/") const {
    return "http://127.0.0.1:" + std::to_string(server_.port()) + path;
  }
  std::atomic<bool> ended = false;
  std::atomic<int> requests = 0;

 private:
  void serve() {
    std::vector<std::jthread> calls;
    std::vector<std::weak_ptr<Peer>> peers;
    while (!ended) {
      auto peer = std::make_shared<Peer>(server_.accept());
      peers.push_back(peer);
      if (ended) break;
      calls.emplace_back([this, peer] {
        const std::string first = peer->receive('\n');
        while (peer->receive('\n').size() > 1) {
        }
        ++requests;
        const std::size_t start = first.find(' ') + 1;
        play_(*peer, first.substr(start, first.find(' ', start) - start));
      });
    }
    // A browser also opens connections that it doesn't use.
    for (const auto& each : peers)
      if (const auto peer = each.lock()) ::shutdown(peer->number(), SHUT_RDWR);
  }
  const Play play_;
  LocalServer server_;
  std::thread thread_;
};

inline std::string reply(const std::string& headers, const std::string& body = {}) {
  return "HTTP/1.1 200 OK\r\nConnection: close\r\n" + headers + "\r\n" + body;
}
inline constexpr char html[] = "Content-Type: text/html\r\n";
