// Ports that ask for encryption: nothing goes without it, or to somebody that nobody vouches for.
#include "platform/mailstore/pop3.h"
#include "platform/mailstore/smtp.h"
#include "tests/platform/internet/encrypted_server.h"

namespace {

// The ports are fixed, so each test has an address of this computer for itself.
sockaddr_in ownPlace(WORD port) {
  sockaddr_in place = loopback(port);
  place.sin_addr.s_addr = htonl(0x7F800000u + static_cast<DWORD>(getpid()) % 0x7FFFFFu);
  return place;
}

std::string textOf(const sockaddr_in& place) {
  char text[INET_ADDRSTRLEN] = "";
  return inet_ntop(AF_INET, &place.sin_addr, text, sizeof text);
}

int sendTo(const std::string& server) {
  MAILSTORE_ADDRESS to{"Ann", "ann@example.org", MAILSTORE_TO, nullptr};
  const MAILSTORE_BIN message{&to, nullptr, nullptr, "Hello", nullptr, "Hi", {}, nullptr};
  SmtpClient client;
  client.SetServer(server.c_str(), 465);
  client.SetSenderAddress("bob@example.org");
  client.SetMessage(&message);
  return client.Send();
}

// The result is kept before the client is destroyed, so a refused connection leaves no client
// behind.
int openMailboxAt(const std::string& server) {
  const int client = POP3_Create();
  const int result = POP3_OpenConnection(client, server.c_str(), 995);
  POP3_Destroy(client);
  return result;
}

TEST(EncryptedMail, NeedsAServerThatCanProveWhoseItIs) {
  if (geteuid() != 0) GTEST_SKIP() << "only root has these ports";
  for (const WORD port : {WORD{465}, WORD{995}}) {
    const sockaddr_in place = ownPlace(port);
    EncryptedServer server(place);
    // The server needs a thread of its own, because the client's call below blocks until the
    // handshake has been decided.
    std::thread peer([&] { server.echo(); });
    // Port 465 is tried with the SMTP client and 995 with the POP3 client, each with its own error
    // for the same refusal.
    EXPECT_EQ(port == 465 ? sendTo(textOf(place)) : openMailboxAt(textOf(place)),
              port == 465 ? SMTP_NOT_TRUSTED : POP3_NOT_TRUSTED);
    peer.join();
  }
}

TEST(EncryptedMail, IsNeverSentInTheClear) {
  if (geteuid() != 0) GTEST_SKIP() << "only root has these ports";
  for (const WORD port : {WORD{465}, WORD{995}}) {
    const sockaddr_in place = ownPlace(port);
    LocalServer server(place);
    // One greeting has the marks of both protocols, SMTP's 220 and POP3's +OK. It is plain text
    // where a client expects a handshake, so the client must give up rather than talk on.
    std::thread peer([&] { server.accept().send("220 +OK hello\r\n"); });
    EXPECT_EQ(port == 465 ? sendTo(textOf(place)) : openMailboxAt(textOf(place)),
              port == 465 ? SMTP_NOT_ENCRYPTED : POP3_NOT_ENCRYPTED);
    peer.join();
  }
}

}  // namespace
