/*
 * Runs one TCP connection on a non-blocking socket, with poll doing the waiting. A call that can't
 * go on yet goes through waitFor, which watches the socket and an eventfd that stop() makes
 * readable from another thread. A connection begins with startConnect and finishConnect, or with
 * listen and accept; startTls may then put a TlsSession on the same socket, and read and write go
 * through it from then on. Errors of the host leave as Windows socket numbers.
 */
#include "platform/internet/sockets.h"

#include <arpa/inet.h>
#include <netinet/tcp.h>
#include <poll.h>
#include <sys/eventfd.h>
#include <sys/socket.h>

#include <algorithm>
#include <cerrno>

#include "platform/internet/deadline.h"
#include "platform/internet/host_names.h"
#include "platform/internet/ipv6.h"
#include "platform/internet/known_hosts.h"
#include "platform/internet/tls.h"

namespace platform {
namespace {

// The number of the last failed call of the host.
int socketError(int error = errno) {
  // Errors without a pair, such as EACCES, end as WSAENETDOWN. The default argument reads errno
  // where socketError is called, so nothing that may change errno can come between the failed call
  // and this one.
  static constexpr std::pair<int, int> numbers[] = {
      {EMFILE, WSAEMFILE},
      {ENFILE, WSAEMFILE},
      {EADDRNOTAVAIL, WSAEADDRNOTAVAIL},
      {ENETUNREACH, WSAENETUNREACH},
      {ECONNABORTED, WSAECONNABORTED},
      {EPIPE, WSAECONNABORTED},
      {ECONNRESET, WSAECONNRESET},
      {ENOBUFS, WSAENOBUFS},
      {ENOMEM, WSAENOBUFS},
      {ENOTCONN, WSAENOTCONN},
      {ETIMEDOUT, WSAETIMEDOUT},
      {ECONNREFUSED, WSAECONNREFUSED},
      {EHOSTUNREACH, WSAEHOSTUNREACH},
  };
  for (const auto& [host, number] : numbers)
    if (host == error) return number;
  return WSAENETDOWN;
}

bool wouldBlock() { return errno == EAGAIN || errno == EINTR; }

}  // namespace

HostAddress addressOf(const std::string& dotted) {
  in_addr address{};
  return inet_pton(AF_INET, dotted.c_str(), &address) == 1 ? ntohl(address.s_addr) : 0;
}

std::string dottedText(HostAddress address) {
  if (in6_addr newer{}; isStandIn(address, newer)) {
    char text[INET6_ADDRSTRLEN] = "";
    inet_ntop(AF_INET6, &newer, text, sizeof text);
    return text;
  }
  const in_addr network{htonl(address)};
  char text[INET_ADDRSTRLEN] = "";
  inet_ntop(AF_INET, &network, text, sizeof text);
  return text;
}

TcpConnection::TcpConnection() : stop_(eventfd(0, EFD_CLOEXEC | EFD_NONBLOCK)) {}

TcpConnection::~TcpConnection() = default;

void TcpConnection::close() {
  // The session works with the bare number of the socket, so it goes before the system can give
  // that number to something else.
  tls_.reset();
  socket_ = Descriptor();
}

void TcpConnection::stop() {
  stopped_ = true;
  // The event stays readable until resume() takes it, so each later poll wakes at once as well.
  // The flag is set first, so that whoever wakes finds it.
  eventfd_write(stop_.number(), 1);
}

void TcpConnection::resume() {
  eventfd_t ignored = 0;
  eventfd_read(stop_.number(), &ignored);
  stopped_ = false;
}

int TcpConnection::waitFor(short events, const Deadline& deadline) const {
  for (;;) {
    pollfd sources[] = {{stop_.number(), POLLIN, 0}, {socket_.number(), events, 0}};
    const int ready = ::poll(sources, 2, deadline.left());
    if (stopped_) return WSAECANCELLED;
    // poll also reports errors and hang-ups here, so 0 isn't yet success: the caller's next call
    // on the socket finds out.
    if (ready > 0) return 0;
    if (ready < 0 && errno != EINTR) return socketError();
    if (deadline.hasPassed()) return WSAETIMEDOUT;
  }
}

int TcpConnection::connect(HostAddress address, WORD port, DWORD milliseconds) {
  const int result = startConnect(address, port);
  return result != 0 ? result : finishConnect(milliseconds);
}

int TcpConnection::startConnect(HostAddress address, WORD port) {
  close();
  if (stopped_) return WSAECANCELLED;
  if (const std::string place = newPlaceOf(dottedText(address), port); !place.empty()) {
    const std::size_t colon = place.rfind(':');
    address = addressOf(place.substr(0, colon));
    port = static_cast<WORD>(std::atoi(place.c_str() + colon + 1));
  }
  sockaddr_in target{AF_INET, htons(port), {htonl(address)}, {}};
  sockaddr_in6 newerTarget{AF_INET6, htons(port), 0, {}, 0};
  const bool isNewer = isStandIn(address, newerTarget.sin6_addr);
  Descriptor socket(
      ::socket(isNewer ? AF_INET6 : AF_INET, SOCK_STREAM | SOCK_NONBLOCK | SOCK_CLOEXEC, 0));
  if (!socket) return socketError();
  // Short lines go out at once.
  const int on = 1;
  setsockopt(socket.number(), IPPROTO_TCP, TCP_NODELAY, &on, sizeof on);

  socket_ = std::move(socket);
  const int connected =
      isNewer ? ::connect(socket_.number(), reinterpret_cast<sockaddr*>(&newerTarget),
                          sizeof newerTarget)
              : ::connect(socket_.number(), reinterpret_cast<sockaddr*>(&target), sizeof target);
  // EINPROGRESS is the usual answer of a socket that doesn't block, so 0 means begun, not
  // connected.
  if (connected == 0 || errno == EINPROGRESS) return 0;
  // Taken before close(), which may change errno.
  const int result = socketError();
  close();
  return result;
}

int TcpConnection::finishConnect(DWORD milliseconds) {
  int result = waitFor(POLLOUT, Deadline(milliseconds));
  // The socket becomes writable when connecting has ended either way; SO_ERROR tells which.
  // ECONNREFUSED there becomes 10061.
  int error = 0;
  socklen_t size = sizeof error;
  if (result == 0 && getsockopt(socket_.number(), SOL_SOCKET, SO_ERROR, &error, &size) == 0 &&
      error != 0) {
    result = socketError(error);
  }
  if (result != 0) close();
  return result;
}

int TcpConnection::listen(HostAddress local, WORD& port) {
  close();
  Descriptor socket(::socket(AF_INET, SOCK_STREAM | SOCK_NONBLOCK | SOCK_CLOEXEC, 0));
  // The port in `address` is 0, so bind lets the system choose one and getsockname tells which.
  // What `port` held before isn't used.
  sockaddr_in address{};
  address.sin_family = AF_INET;
  address.sin_addr.s_addr = htonl(local);
  socklen_t size = sizeof address;
  auto* const place = reinterpret_cast<sockaddr*>(&address);
  if (!socket || ::bind(socket.number(), place, size) != 0 || ::listen(socket.number(), 1) != 0 ||
      getsockname(socket.number(), place, &size) != 0)
    return socketError();
  port = ntohs(address.sin_port);
  socket_ = std::move(socket);
  return 0;
}

int TcpConnection::accept(HostAddress peer, DWORD milliseconds) {
  const Deadline deadline(milliseconds);
  for (;;) {
    if (const int result = waitFor(POLLIN, deadline)) return result;
    sockaddr_in address{};
    socklen_t size = sizeof address;
    Descriptor caller(::accept4(socket_.number(), reinterpret_cast<sockaddr*>(&address), &size,
                                SOCK_NONBLOCK | SOCK_CLOEXEC));
    if (!caller) {
      if (wouldBlock()) continue;
      return socketError();
    }
    // A caller from elsewhere is dropped as `caller` leaves its scope, and the wait goes on with
    // the time that is left.
    if (ntohl(address.sin_addr.s_addr) != peer) continue;
    socket_ = std::move(caller);
    return 0;
  }
}

void TcpConnection::finishWriting() { ::shutdown(socket_.number(), SHUT_WR); }

HostAddress TcpConnection::localAddress() const {
  sockaddr_storage address{};
  socklen_t size = sizeof address;
  if (getsockname(socket_.number(), reinterpret_cast<sockaddr*>(&address), &size) != 0) return 0;
  if (address.ss_family == AF_INET6)
    return standInFor(reinterpret_cast<const sockaddr_in6&>(address).sin6_addr);
  return ntohl(reinterpret_cast<const sockaddr_in&>(address).sin_addr.s_addr);
}

int TcpConnection::startTls(const std::string& host, Check check, DWORD milliseconds) {
  distrusted_ = false;
  if (!isOpen()) return WSAENOTCONN;
  tls_ = std::make_unique<TlsSession>(socket_.number(), hostForNetwork(host), check == Check::Peer);
  const Deadline deadline(milliseconds);
  for (;;) {
    const TlsSession::Attempt attempt = tls_->shakeHands();
    if (attempt.done) return 0;
    const int result = attempt.events ? waitFor(attempt.events, deadline) : WSAECONNABORTED;
    if (result == 0) continue;
    // Asked before close(), which deletes the session.
    distrusted_ = check == Check::Peer && tls_->isPeerDistrusted();
    close();
    return result;
  }
}

int TcpConnection::write(std::string_view bytes, DWORD milliseconds) {
  if (!isOpen()) return WSAENOTCONN;
  if (stopped_) return WSAECANCELLED;  // a quick peer never makes it wait
  const Deadline deadline(milliseconds);
  // Each round cuts what the session took off the front; the deadline covers all rounds together.
  // Afterwards `bytes` is empty, so the plain loop below is skipped.
  while (tls_ && !bytes.empty()) {
    const TlsSession::Attempt attempt = tls_->write(bytes.data(), bytes.size());
    bytes.remove_prefix(attempt.size);
    if (attempt.done) continue;
    if (!attempt.events) return WSAECONNABORTED;
    if (const int result = waitFor(attempt.events, deadline)) return result;
  }
  while (!bytes.empty()) {
    const ssize_t sent = ::send(socket_.number(), bytes.data(), bytes.size(), MSG_NOSIGNAL);
    if (sent >= 0) {
      bytes.remove_prefix(static_cast<std::size_t>(sent));
    } else if (!wouldBlock()) {
      return socketError();
    } else if (const int result = waitFor(POLLOUT, deadline)) {
      return result;
    }
  }
  return 0;
}

int TcpConnection::read(std::string& received, DWORD milliseconds) {
  char buffer[16384];
  std::size_t size = 0;
  const int result = read(buffer, size, milliseconds);
  received.append(buffer, size);
  return result;
}

// `size` is 0 on each failure; with result 0 it means that the peer has closed. An empty `place`
// could give that same answer, so it needs room for a byte.
int TcpConnection::read(std::span<char> place, std::size_t& size, DWORD milliseconds) {
  size = 0;
  if (!isOpen()) return WSAENOTCONN;
  const Deadline deadline(milliseconds);
  for (;;) {
    if (stopped_) return WSAECANCELLED;
    short events = POLLIN;
    // Reading comes before waiting because the session may hold decrypted bytes that poll on the
    // socket can't show. It may also ask for POLLOUT, as TLS sometimes has to send before it can
    // read on.
    if (tls_) {
      const TlsSession::Attempt attempt = tls_->read(place.data(), place.size());
      size = attempt.size;
      if (attempt.done) return 0;
      if (!attempt.events) return WSAECONNABORTED;
      events = attempt.events;
    } else {
      const ssize_t got = ::recv(socket_.number(), place.data(), place.size(), 0);
      size = static_cast<std::size_t>(std::max<ssize_t>(got, 0));
      if (got >= 0) return 0;
      if (!wouldBlock()) return socketError();
    }
    if (const int result = waitFor(events, deadline)) return result;
  }
}

}  // namespace platform
