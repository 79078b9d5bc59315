/*
 * Runs TcpConnection against peers on this computer: plain, redirected, silent, resetting and
 * encrypted ones. A test connects to a local listener, takes the other end with accept() and
 * compares the error code that each call returns, 0 being success. Calls that depend on the peer
 * acting at the same time get a second thread, which is joined before the test ends. Name servers
 * that never answer stand behind the look-ups that have to be stopped or to time out.
 */
#include "platform/internet/sockets.h"

#include "platform/kernel/kernel.h"
#include "platform/kernel/processes/host_environment.h"
#include "platform/kernel/processes/session.h"
#include "tests/platform/internet/encrypted_server.h"

namespace {

using platform::HostAddress;
using platform::TcpConnection;

constexpr HostAddress thisComputer = 0x7F000001;

TEST(Sockets, CarryBytesBothWaysUntilThePeerCloses) {
  LocalServer server;
  TcpConnection connection;
  HostAddress address = 0;
  ASSERT_EQ(connection.lookUp("localhost", 5000, address), 0);
  EXPECT_EQ(platform::dottedText(address), "127.0.0.1");
  ASSERT_EQ(connection.connect(address, server.port(), 5000), 0);
  EXPECT_EQ(connection.localAddress(), thisComputer);

  // Starts with text to show that read() appends to what is there.
  std::string received = "so far: ";
  {
    // The peer lives until the end of this block. The read after it returns 0 and adds nothing,
    // which is how a caller recognizes the end of a connection.
    Peer peer = server.accept();
    const std::string much(3'000'000, 'x');  // more than the host keeps for a peer that sleeps
    // Has to read while write() is still running, since the write can't finish before somebody
    // makes room. The size compared is without the newline that ends the message.
    std::thread reader([&] { EXPECT_EQ(peer.receive('\n').size(), much.size()); });
    EXPECT_EQ(connection.write(much + "\n", 5000), 0);
    reader.join();
    peer.send("hello");
    EXPECT_EQ(connection.read(received, 5000), 0);
    EXPECT_EQ(received, "so far: hello");
    // Running out of time leaves the connection usable: the next read still sees the orderly end.
    EXPECT_EQ(connection.read(received, 10), WSAETIMEDOUT);
  }
  EXPECT_EQ(connection.read(received, 5000), 0);
  EXPECT_EQ(received, "so far: hello");
}

TEST(Sockets, ReachAHostThatHasOnlyAnAddressOfIPv6) {
  const platform::Descriptor listener(::socket(AF_INET6, SOCK_STREAM | SOCK_CLOEXEC, 0));
  // Port 0 lets the host choose a free one, which getsockname() fetches below.
  sockaddr_in6 place{AF_INET6, 0, 0, IN6ADDR_LOOPBACK_INIT, 0};
  auto* const address = reinterpret_cast<sockaddr*>(&place);
  socklen_t size = sizeof place;
  if (::bind(listener.number(), address, size) != 0) GTEST_SKIP() << "this computer has no IPv6";
  ASSERT_EQ(::listen(listener.number(), 1), 0);
  ASSERT_EQ(::getsockname(listener.number(), address, &size), 0);
  TcpConnection connection;
  HostAddress host = 0;
  ASSERT_EQ(connection.lookUp("::1", 5000, host), 0);
  // The address handed out for an IPv6 host turns back into its text, and connect() takes it like
  // any other.
  EXPECT_EQ(platform::dottedText(host), "::1");
  ASSERT_EQ(connection.connect(host, ntohs(place.sin6_port), 5000), 0);
  EXPECT_EQ(platform::dottedText(connection.localAddress()), "::1");
  Peer(::accept(listener.number(), nullptr, nullptr)).send("hello");
  std::string received;
  EXPECT_EQ(connection.read(received, 5000), 0);
  EXPECT_EQ(received, "hello");
}

void goWhereAPlaceHasMoved(const std::function<void(const std::string&)>& tell) {
  LocalServer stranger, server;
  const auto placeOf = [](const LocalServer& one) {
    return "127.0.0.1:" + std::to_string(one.port());
  };
  tell(placeOf(stranger) + ":" + placeOf(server));
  TcpConnection connection;
  ASSERT_EQ(connection.connect(thisComputer, stranger.port(), 5000), 0);
  server.accept().send("hello");
  std::string received;
  EXPECT_EQ(connection.read(received, 5000), 0);
  EXPECT_EQ(received, "hello");
}
TEST(Sockets, GoWhereAPlaceHasMoved) {
  goWhereAPlaceHasMoved(
      [](const std::string& hosts) { platform::setHostVariable("QUORVANTA_HOSTS", hosts); });
}
TEST(Sockets, GoWhereAPlaceHasMovedAlsoInProgramsThatNobodyTold) {
  goWhereAPlaceHasMoved([](const std::string& hosts) {
    // Goes through a file of the session, which programs can read without having been given the
    // variable.
    EXPECT_TRUE(platform::replaceHostFile(platform::sessionFile("hosts"), hosts + "\n", 0600));
  });
}

TEST(Sockets, TellWhyThereIsNoConnection) {
  TcpConnection connection;
  // Holds a port without listening on it, so the connection is refused.
  const LocalSocket notListening(SOCK_STREAM);
  EXPECT_EQ(connection.connect(thisComputer, notListening.port(), 5000), WSAECONNREFUSED);
  EXPECT_FALSE(connection.isOpen());

  LocalServer server;
  ASSERT_EQ(connection.connect(thisComputer, server.port(), 5000), 0);
  // A reset is reported as an error, unlike an orderly close, where read() returns 0.
  server.accept().reset();
  std::string received;
  EXPECT_EQ(connection.read(received, 5000), WSAECONNRESET);
}

// The parameter names the call that is waiting when another thread stops the connection.
class StoppedCall : public testing::TestWithParam<const char*> {};

TEST_P(StoppedCall, EndsAtOnce) {
  const std::string call = GetParam();
  // Takes questions and never answers, which keeps the look-up waiting.
  const LocalSocket silentNameServer(SOCK_DGRAM);
  platform::setNameServer("127.0.0.1:" + std::to_string(silentNameServer.port()));
  LocalServer server;
  TcpConnection connection;
  // Nobody accepts or reads on the other side, so the read finds nothing and the write of
  // 20,000,000 bytes gets stuck once the host's buffers are full.
  ASSERT_EQ(connection.connect(thisComputer, server.port(), 5000), 0);

  std::thread stopper([&] {
    // Gives the call below time to start waiting.
    Sleep(30);
    connection.stop();
  });
  const DWORD start = GetTickCount();
  HostAddress address = 0;
  std::string received;
  EXPECT_EQ(call == "look-up" ? connection.lookUp("server.example", 60'000, address)
            : call == "write" ? connection.write(std::string(20'000'000, 'x'), 60'000)
                              : connection.read(received, INFINITE),
            WSAECANCELLED);
  EXPECT_LT(GetTickCount() - start, 20'000u);  // and not after a minute
  stopper.join();
  // A stop is lasting: it also refuses what is begun afterwards.
  EXPECT_EQ(connection.connect(thisComputer, server.port(), 5000), WSAECANCELLED);
}

INSTANTIATE_TEST_SUITE_P(Sockets, StoppedCall, testing::Values("look-up", "read", "write"),
                         [](const auto& call) {
                           // Names of tests can't contain a hyphen, so "look-up" needs another
                           // spelling.
                           return call.param[0] == 'l' ? "LookUp" : std::string(call.param);
                         });

TEST(Sockets, ALookUpWithoutAnswerEndsInTime) {
  const LocalSocket silentNameServer(SOCK_DGRAM);
  platform::setNameServer("127.0.0.1:" + std::to_string(silentNameServer.port()));
  TcpConnection connection;
  HostAddress address = 0;
  // The 50 milliseconds bound the look-up as a whole, and running out of them is told apart from
  // being stopped.
  EXPECT_EQ(connection.lookUp("server.example", 50, address), WSAETIMEDOUT);
}

TEST(Sockets, EncryptAndKnowWhomTheyTalkTo) {
  EncryptedServer server;
  TcpConnection connection;
  // The same connection object serves both rounds, so it must be able to connect again after
  // close(), even after a refused handshake.
  for (const auto check : {TcpConnection::Check::Nothing, TcpConnection::Check::Peer}) {
    // The handshake needs both sides at once, so the server runs in its own thread.
    std::thread peer([&] { server.echo(); });
    ASSERT_EQ(connection.connect(thisComputer, server.port(), 5000), 0);
    // Nobody vouches for this certificate.
    const bool isTrusted = check == TcpConnection::Check::Nothing;
    EXPECT_EQ(connection.startTls("localhost", check, 5000), isTrusted ? 0 : WSAECONNABORTED);
    EXPECT_EQ(connection.isOpen(), isTrusted);
    // Lets a caller tell a certificate that was refused from other reasons for WSAECONNABORTED.
    EXPECT_EQ(connection.wasPeerDistrusted(), !isTrusted);
    std::string received;
    if (isTrusted) {
      EXPECT_EQ(connection.write("hello", 5000), 0);
      EXPECT_EQ(connection.read(received, 5000), 0);
      EXPECT_EQ(received, "hello");
      EXPECT_EQ(connection.read(received, 5000), 0);  // the peer has closed
      EXPECT_EQ(received, "hello");
    }
    // Comes before the join, so that the server's thread doesn't wait for a connection that this
    // side still holds.
    connection.close();
    peer.join();
  }
}

// Nobody relies on encryption that is only offered, so an old way is better than none.
TEST(Sockets, EncryptInOldWaysWhereNothingIsChecked) {
  EncryptedServer server;
  // With Check::Nothing even the oldest way the server knows has to lead to a working connection.
  server.speakOnlyTheOldestWay();
  TcpConnection connection;
  std::thread peer([&] { server.echo(); });
  ASSERT_EQ(connection.connect(thisComputer, server.port(), 5000), 0);
  EXPECT_EQ(connection.startTls("localhost", TcpConnection::Check::Nothing, 5000), 0);
  EXPECT_EQ(connection.write("hello", 5000), 0);
  std::string received;
  EXPECT_EQ(connection.read(received, 5000), 0);
  EXPECT_EQ(received, "hello");
  connection.close();
  peer.join();
}

TEST(Sockets, DontTakeAPeerThatHangsUpForAnEncryptedOne) {
  LocalServer server;
  TcpConnection connection;
  ASSERT_EQ(connection.connect(thisComputer, server.port(), 5000), 0);
  // Stays alive to the end of the test, so that the peer ends just its sending direction and the
  // handshake meets an end of data instead of an answer.
  const Peer peer = server.accept();
  ::shutdown(peer.number(), SHUT_WR);
  // Checking nothing spares the certificate, not the encryption: without a handshake the
  // connection must not go on as plain text.
  EXPECT_EQ(connection.startTls("localhost", TcpConnection::Check::Nothing, 5000), WSAECONNABORTED);
  EXPECT_FALSE(connection.isOpen());
}

}  // namespace
