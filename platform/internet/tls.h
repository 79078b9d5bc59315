// Library-internal: the encryption of one connection, on a socket that never blocks.
#pragma once

#include <cstddef>
#include <memory>
#include <string>

struct ssl_st;

namespace platform {

class TlsSession {
 public:
  // Unchecked, it keeps listeners out, but not somebody who stands in for the peer.
  TlsSession(int socket, const std::string& host, bool checked);

  // What an attempt came to: done, or to be made again once the socket is ready for these events
  // of poll, or failed (events 0).
  struct Attempt {
    bool done = false;
    short events = 0;
    std::size_t size = 0;  // of what was read or written; 0 read: the peer has closed
  };
  Attempt shakeHands();
  bool isPeerDistrusted() const;
  Attempt read(char* buffer, std::size_t size);
  Attempt write(const char* bytes, std::size_t size);

 private:
  Attempt attemptFrom(int result) const;

  const std::unique_ptr<ssl_st, void (*)(ssl_st*)> session_;
};

}  // namespace platform
