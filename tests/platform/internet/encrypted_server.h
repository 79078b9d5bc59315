// A server that encrypts, whose side a test plays.
#pragma once

#include <openssl/ssl.h>

#include <cstdlib>

#include "platform/kernel/kernel.h"
#include "tests/platform/internet/local_server.h"

// What the host's tool for certificates makes, and a server that shows it.
class EncryptedServer {
 public:
  // Makes a new key and a self-signed certificate for localhost with the openssl tool, which must
  // be on the host. The key has no password, so the context can load it unattended.
  explicit EncryptedServer(const sockaddr_in& place = loopback(0)) : server_(place) {
    const std::string folder = platform::hostPath("C:\\");
    key_ = folder + "/key.pem";
    EXPECT_EQ(std::system(("openssl req -x509 -newkey rsa:2048 -nodes -days 2 -subj /CN=localhost "
                           "-addext subjectAltName=DNS:localhost -keyout " +
                           key_ + " -out " + key_ + ".crt 2>/dev/null")
                              .c_str()),
              0);
    context_ = SSL_CTX_new(TLS_server_method());
    EXPECT_EQ(SSL_CTX_use_certificate_file(context_, (key_ + ".crt").c_str(), SSL_FILETYPE_PEM), 1);
    EXPECT_EQ(SSL_CTX_use_PrivateKey_file(context_, key_.c_str(), SSL_FILETYPE_PEM), 1);
  }
  ~EncryptedServer() { SSL_CTX_free(context_); }
  // The context is freed in the destructor, so a copy would free it twice.
  EncryptedServer(const EncryptedServer&) = delete;
  EncryptedServer& operator=(const EncryptedServer&) = delete;

  WORD port() const { return server_.port(); }
  void speakOnlyTheOldestWay() {
    // OpenSSL's higher security levels can rule out TLS 1.0, so the level is lowered first. Equal
    // lowest and highest versions then leave no other.
    SSL_CTX_set_security_level(context_, 0);
    SSL_CTX_set_min_proto_version(context_, TLS1_VERSION);
    SSL_CTX_set_max_proto_version(context_, TLS1_VERSION);
  }
  // Sends back one piece of what it gets.
  void echo() {
    // The peer is declared before the session and so outlives it; it closes the socket, which
    // SSL_set_fd does not take over.
    const Peer peer = server_.accept();
    SSL* const session = SSL_new(context_);
    SSL_set_fd(session, peer.number());
    char buffer[100];
    // A failed handshake counts as nothing received, and nothing is sent back. One read takes at
    // most 100 bytes.
    const int size = SSL_accept(session) == 1 ? SSL_read(session, buffer, sizeof buffer) : 0;
    if (size > 0) SSL_write(session, buffer, size);
    SSL_shutdown(session);
    SSL_free(session);
  }

 private:
  LocalServer server_;
  std::string key_;
  SSL_CTX* context_ = nullptr;
};
