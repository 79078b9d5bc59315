// Library-internal: fetches from a web server, by TLS only and from nobody who merely says that he
// is the server. Redirections aren't followed.
#pragma once

#include <cstdint>
#include <exception>
#include <functional>
#include <memory>
#include <string>
#include <string_view>

#include "platform/updates/callbacks.h"
#include "platform/updates/trust.h"

using CURL = void;

namespace updates {

class Transfer {
 public:
  // Hears how many bytes have arrived, at least once a second. May throw to end the transfer.
  using Arrived = std::function<void(std::size_t)>;

  Transfer(const Callbacks& callbacks, Arrived arrived);
  ~Transfer();
  Transfer(const Transfer&) = delete;
  Transfer& operator=(const Transfer&) = delete;

  // `login` says who is asking; it goes to hosts that may know the account, to others nothing.
  std::string fetchText(const std::string& address, std::size_t limit, std::string_view login = {});
  // Goes on where the file ends.
  void fetchFile(const std::string& address, const std::string& path, std::int64_t size);

 private:
  void perform(const std::string& address);
  bool logOn(const std::string& address);
  int status() const;

  static std::size_t onBytes(const char* bytes, std::size_t size, std::size_t count, void* self);
  static int onProgress(void* self, std::int64_t, std::int64_t, std::int64_t, std::int64_t);

  const Callbacks& callbacks_;
  const Arrived arrived_;
  const Trust trust_ = currentTrust();
  const std::unique_ptr<CURL, void (*)(CURL*)> curl_;
  std::function<void(std::string_view)> take_;
  std::exception_ptr fault_;
  bool isLoggedOn_ = false;
};

}  // namespace updates
