/*
 * Drives OpenSSL as a client over a socket that belongs to the caller. Sessions share one context
 * and use a socket transport whose writes raise no signal. Nothing here waits: the handshake, read
 * and write each make one attempt and turn OpenSSL's answer into an Attempt, and the caller polls
 * for its events and calls again.
 */
#include "platform/internet/tls.h"

#include <openssl/err.h>
#include <openssl/ssl.h>
#include <openssl/x509v3.h>
#include <poll.h>
#include <sys/socket.h>

#include <algorithm>
#include <climits>

#include "platform/internet/sockets.h"

namespace platform {
namespace {

SSL_CTX* context() {
  static SSL_CTX* const shared = [] {
    SSL_CTX* const made = SSL_CTX_new(TLS_client_method());
    SSL_CTX_set_default_verify_paths(made);
    // SSL_write may come back after part of the data, and a repeated call may pass another
    // pointer, as long as the bytes are the same.
    SSL_CTX_set_mode(made, SSL_MODE_ENABLE_PARTIAL_WRITE | SSL_MODE_ACCEPT_MOVING_WRITE_BUFFER);
    // Many servers end without a word.
    SSL_CTX_set_options(made, SSL_OP_IGNORE_UNEXPECTED_EOF);
    return made;
  }();
  return shared;
}

// Like the usual one, but a peer who has gone doesn't end the program with a signal.
int sendQuietly(BIO* socket, const char* bytes, int size) {
  BIO_clear_retry_flags(socket);
  const ssize_t sent = ::send(static_cast<int>(BIO_get_fd(socket, nullptr)), bytes,
                              static_cast<std::size_t>(size), MSG_NOSIGNAL);
  // The flag makes SSL_get_error answer WANT_WRITE; without it a full send buffer would count as a
  // failure.
  if (sent < 0 && BIO_sock_should_retry(-1)) BIO_set_retry_write(socket);
  return static_cast<int>(sent);
}

BIO_METHOD* socketMethod() {
  static BIO_METHOD* const method = [] {
    const BIO_METHOD* const usual = BIO_s_socket();
    BIO_METHOD* const made = BIO_meth_new(BIO_TYPE_SOCKET, "socket");
    BIO_meth_set_write(made, sendQuietly);
    BIO_meth_set_read(made, BIO_meth_get_read(usual));
    BIO_meth_set_ctrl(made, BIO_meth_get_ctrl(usual));
    BIO_meth_set_create(made, BIO_meth_get_create(usual));
    BIO_meth_set_destroy(made, BIO_meth_get_destroy(usual));
    return made;
  }();
  return method;
}

}  // namespace

TlsSession::TlsSession(int socket, const std::string& host, bool checked)
    : session_(SSL_new(context()), SSL_free) {
  BIO* const transport = BIO_new(socketMethod());
  // The session frees the BIO, but BIO_NOCLOSE leaves the socket to its owner.
  BIO_set_fd(transport, socket, BIO_NOCLOSE);
  SSL_set_bio(session_.get(), transport, transport);
  const bool isName = addressOf(host) == 0 && host.find(':') == std::string::npos;
  if (isName) SSL_set_tlsext_host_name(session_.get(), host.c_str());
  if (!checked) {
    // Old servers know only old ways, and the next best is to talk in the clear.
    SSL_set_security_level(session_.get(), 0);
    SSL_set_min_proto_version(session_.get(), TLS1_VERSION);
    return;
  }
  // Verification alone accepts a valid certificate of any host; the name or address set below ties
  // it to this one.
  SSL_set_verify(session_.get(), SSL_VERIFY_PEER, nullptr);
  if (isName) {
    SSL_set1_host(session_.get(), host.c_str());
  } else {
    X509_VERIFY_PARAM_set1_ip_asc(SSL_get0_param(session_.get()), host.c_str());
  }
}

TlsSession::Attempt TlsSession::attemptFrom(int result) const {
  Attempt attempt;
  switch (SSL_get_error(session_.get(), result)) {
    case SSL_ERROR_NONE:
      attempt.done = true;
      attempt.size = static_cast<std::size_t>(result);
      break;
    // The peer has closed: done with size 0, which a read passes on as the end.
    case SSL_ERROR_ZERO_RETURN:
      attempt.done = true;
      break;
    case SSL_ERROR_WANT_READ:
      attempt.events = POLLIN;
      break;
    case SSL_ERROR_WANT_WRITE:
      attempt.events = POLLOUT;
      break;
    default:
      break;
  }
  return attempt;
}

TlsSession::Attempt TlsSession::shakeHands() {
  // SSL_get_error also looks at this thread's error queue, so an old entry could make a good
  // attempt look failed.
  ERR_clear_error();
  const int result = SSL_connect(session_.get());
  Attempt attempt = attemptFrom(result);
  attempt.done = result == 1;  // a peer that closes now hasn't shaken hands
  return attempt;
}

bool TlsSession::isPeerDistrusted() const {
  // OpenSSL also says X509_V_OK when no certificate came, so a connection that broke before that
  // doesn't count as distrust.
  return SSL_get_verify_result(session_.get()) != X509_V_OK;
}

TlsSession::Attempt TlsSession::read(char* buffer, std::size_t size) {
  ERR_clear_error();
  return attemptFrom(
      SSL_read(session_.get(), buffer, static_cast<int>(std::min<std::size_t>(size, INT_MAX))));
}

TlsSession::Attempt TlsSession::write(const char* bytes, std::size_t size) {
  ERR_clear_error();
  return attemptFrom(
      SSL_write(session_.get(), bytes, static_cast<int>(std::min<std::size_t>(size, INT_MAX))));
}

}  // namespace platform
