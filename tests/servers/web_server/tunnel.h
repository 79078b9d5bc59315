// A line between a program and a test's web server that can be cut or fall silent in the middle.
#pragma once

#include <atomic>
#include <mutex>
#include <string>
#include <thread>
#include <vector>

#include "platform/kernel/files/host_file.h"
#include "tests/servers/web_server/web_server.h"

class Tunnel {
 public:
  explicit Tunnel(const WebServer& server);
  ~Tunnel();
  Tunnel(const Tunnel&) = delete;
  Tunnel& operator=(const Tunnel&) = delete;

  std::string address(const std::string& path = "/") const;  // https://localhost:…

  // What happens once the server has sent so many more bytes.
  enum class Then { Cut, Silence };
  void breakAfter(std::int64_t bytes, Then then);
  void mend() { left_ = endless; }
  bool isBroken() const { return left_ <= 0; }

 private:
  static constexpr std::int64_t endless = INT64_MAX;

  void accept();
  void carry(int client);

  const WORD target_;
  WORD port_ = 0;
  platform::Descriptor listening_;
  std::atomic<std::int64_t> left_ = endless;
  std::atomic<Then> then_ = Then::Cut;
  std::atomic<bool> ends_ = false;
  std::mutex lock_;
  std::vector<std::thread> lines_;
  std::thread accepting_;
};
