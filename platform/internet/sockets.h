// Connections over TCP. Each call waits for as long as the caller wants, and another thread can end
// it at any moment. Results are 0 or the error numbers of the Windows socket library.
#pragma once

#include <atomic>
#include <memory>
#include <span>
#include <string>
#include <string_view>

#include "platform/kernel/files/host_file.h"
#include "platform/kernel/types.h"

inline constexpr int WSAEMFILE = 10024;
inline constexpr int WSAENOTSOCK = 10038;
inline constexpr int WSAEADDRNOTAVAIL = 10049;
inline constexpr int WSAENETDOWN = 10050;
inline constexpr int WSAENETUNREACH = 10051;
inline constexpr int WSAECONNABORTED = 10053;
inline constexpr int WSAECONNRESET = 10054;
inline constexpr int WSAENOBUFS = 10055;
inline constexpr int WSAENOTCONN = 10057;
inline constexpr int WSAETIMEDOUT = 10060;
inline constexpr int WSAECONNREFUSED = 10061;
inline constexpr int WSAEHOSTUNREACH = 10065;
inline constexpr int WSAECANCELLED = 10103;
inline constexpr int WSAHOST_NOT_FOUND = 11001;

namespace platform {

class Deadline;
class TlsSession;

// First octet in the high byte. Where a host has none but an address of IPv6, lookUp gives a number
// that stands for it in this program.
using HostAddress = DWORD;
// 0 when the text is no address in dotted form.
HostAddress addressOf(const std::string& dotted);
std::string dottedText(HostAddress address);

// One connection at a time, used by one thread; only stop() and isStopped() are for others too.
class TcpConnection {
 public:
  TcpConnection();
  ~TcpConnection();

  // Ends the call that is at work and each later one that would have to wait: WSAECANCELLED. A
  // last word can still be written.
  void stop();
  void resume();  // later calls wait again
  bool isStopped() const { return stopped_; }

  int lookUp(const std::string& host, DWORD milliseconds, HostAddress& address);
  int connect(HostAddress address, WORD port, DWORD milliseconds);
  // The same in two steps, for a caller that has something else to say meanwhile.
  int startConnect(HostAddress address, WORD port);
  int finishConnect(DWORD milliseconds);
  // For a peer that connects to this side: a port is open from now on, and becomes the connection
  // once that address has called. Others are sent away.
  int listen(HostAddress local, WORD& port);
  int accept(HostAddress peer, DWORD milliseconds);
  // From here on all is encrypted. With `Check::Peer` the peer must prove that it is the host;
  // without, only listeners are kept out. A refusal closes the connection: WSAECONNABORTED.
  enum class Check { Peer, Nothing };
  int startTls(const std::string& host, Check check, DWORD milliseconds);
  bool wasPeerDistrusted() const { return distrusted_; }  // that was why the last startTls failed
  void close();
  bool isOpen() const { return static_cast<bool>(socket_); }
  HostAddress localAddress() const;

  int write(std::string_view bytes, DWORD milliseconds);
  // Appends what has arrived, at least a byte; nothing when the peer has closed.
  int read(std::string& received, DWORD milliseconds);
  // The same for long transfers: puts up to all of `place` there.
  int read(std::span<char> place, std::size_t& size, DWORD milliseconds);
  // Says that no more will be written; the peer may go on.
  void finishWriting();

 private:
  // 0 when the socket is ready for one of the events.
  int waitFor(short events, const Deadline& deadline) const;

  Descriptor socket_;
  std::unique_ptr<TlsSession> tls_;
  bool distrusted_ = false;
  const Descriptor stop_;
  std::atomic<bool> stopped_ = false;
};

// For tests: the name server that all look-ups of this process ask, such as "127.0.0.1:5353".
void setNameServer(const std::string& addressAndPort);

}  // namespace platform
