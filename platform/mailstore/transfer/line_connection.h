// The bytes of a protocol that speaks in lines: POP3 and SMTP. Results are 0 or a number of the
// socket library; after a failure the connection is of no more use.
#pragma once

#include <algorithm>
#include <chrono>
#include <functional>
#include <string>
#include <string_view>

#include "platform/internet/sockets.h"

namespace platform::mail {

// A peer that sends a longer line doesn't speak the protocol.
inline constexpr int lineTooLong = -1;
inline constexpr int textRefused = -2;

class LineConnection {
 public:
  void setTimeout(DWORD milliseconds) {
    timeout_ = milliseconds;
  }  // how long the peer may be silent

  // From now on, all together may take no longer than this, however busily the peer talks. Another
  // call can only make it shorter.
  void endWithin(DWORD milliseconds) {
    end_ = std::min(end_, Clock::now() + std::chrono::milliseconds(milliseconds));
  }

  int lookUp(const std::string& host, HostAddress& address);
  int connect(HostAddress address, WORD port);
  int startTls(const std::string& host, TcpConnection::Check check);
  bool wasPeerDistrusted() const { return connection_.wasPeerDistrusted(); }
  bool isOpen() const { return connection_.isOpen(); }
  void close() { connection_.close(); }
  HostAddress localAddress() const { return connection_.localAddress(); }

  int send(std::string_view bytes);
  // A piece of a text with clean line ends; lines that begin with a full stop get another one.
  int sendText(std::string_view piece);
  int endText();
  int readLine(std::string& line);  // without its end
  // Lines up to one that holds only a full stop, as they were before the sender put another one in
  // front of those that begin with one. When it is broken off, another call reads the rest.
  using Sink = std::function<bool(std::string_view)>;  // false: enough, ends with textRefused
  int readText(const Sink& sink);

  // From any thread: ends the call that waits, and all later ones until resume().
  void stop() { connection_.stop(); }
  void resume() { connection_.resume(); }

 private:
  int need(std::size_t size);  // so many bytes ahead
  std::string_view ahead() const { return std::string_view(received_).substr(used_); }

  using Clock = std::chrono::steady_clock;
  DWORD patience() const;  // for the next answer

  TcpConnection connection_;
  DWORD timeout_ = 60'000;
  Clock::time_point end_ = Clock::time_point::max();
  std::string received_;
  std::size_t used_ = 0;
  bool hasPeerSpoken_ = false;
  bool hasCleanLines_ = false;  // the peer, which ends them as the protocol wants it
  bool lineBegins_ = true;      // within a text, which goes one way at a time
};

}  // namespace platform::mail
