// Whole files from the web, or none.
#include "platform/internet/downloads.h"

#include <netdb.h>
#include <sys/resource.h>

#include <csignal>

#include "platform/com/module.h"
#include "platform/internet/addresses.h"
#include "platform/internet/cookies.h"
#include "platform/internet/host_names.h"
#include "platform/internet/near_hosts.h"
#include "platform/kernel/kernel.h"
#include "platform/kernel/processes/host_environment.h"
#include "tests/platform/internet/local_server.h"
#include "tests/servers/web_server/web_server.h"
#include "tests/support/other_program.h"

namespace {

// A missing file reads as "none", so one comparison covers both existence and content.
std::string contentOf(const char* path) {
  return platform::readHostFile(platform::hostPath(path)).value_or("none");
}
HRESULT download(const std::string& address, const char* path,
                 IBindStatusCallback* callback = nullptr) {
  return URLDownloadToFile(nullptr, address.c_str(), path, 0, callback);
}
// Counts the regular files, so that a partial download left under another name is noticed.
int filesIn(const char* folder) {
  int count = 0;
  for (const auto& each : std::filesystem::directory_iterator(platform::hostPath(folder)))
    count += each.is_regular_file();
  return count;
}

TEST(Downloads, FollowTheServerAndShareTheCookies) {
  CreateDirectory("C:\\In", nullptr);
  WebServer server;
  server.write("a.gif", "picture");
  InternetSetCookie(server.address().c_str(), "who", "anne");
  EXPECT_EQ(download(server.address("/moved/a.gif"), "C:\\In\\a.gif"), S_OK);
  EXPECT_EQ(contentOf("C:\\In\\a.gif"), "picture");
  // The last request is the one that follows the redirect, and it must carry the cookie too.
  EXPECT_EQ(server.requests().back().cookies, "who=anne");
  // A cookie that arrives with a download must be visible to InternetGetCookie afterwards.
  EXPECT_EQ(download(server.address("/cookie/b=2"), "C:\\In\\b"), S_OK);
  char cookies[100];
  DWORD size = sizeof cookies;
  ASSERT_TRUE(InternetGetCookie(server.address().c_str(), nullptr, cookies, &size));
  EXPECT_STREQ(cookies, "b=2; who=anne");

  EXPECT_EQ(download("C:\\In\\a.gif", "C:\\In\\copy.gif"), S_OK);
  // The coded dot, %2E, has to be decoded to find the file. The copy from the line before is
  // overwritten.
  EXPECT_EQ(download("file:///C:/In/a%2Egif", "C:\\In\\copy.gif"), S_OK);
  EXPECT_EQ(contentOf("C:\\In\\copy.gif"), "picture");
}

// As for the pictures that an answer carries back to the sender of a mail.
TEST(Downloads, ForAStrangerAreWhatAnybodyGets) {
  CreateDirectory("C:\\In", nullptr);
  WebServer server;
  server.joinWeb();
  server.write("a.gif", "picture");
  server.write("secret/plan.gif", "secret");
  InternetSetCookie(server.address().c_str(), "who", "anne");
  EXPECT_EQ(platform::downloadAsNobody(server.address("/moved/a.gif"), "C:\\In\\a.gif", nullptr),
            S_OK);
  EXPECT_EQ(contentOf("C:\\In\\a.gif"), "picture");
  EXPECT_EQ(platform::downloadAsNobody(server.address("/cookie/b=2"), "C:\\In\\b", nullptr), S_OK);
  char cookies[100];
  DWORD size = sizeof cookies;
  ASSERT_TRUE(InternetGetCookie(server.address().c_str(), nullptr, cookies, &size));
  // The cookie that the server sent with the last download was not kept.
  EXPECT_STREQ(cookies, "who=anne");
  const std::string withLogin =
      "http://anne:sesame@" + server.address("/secret/plan.gif").substr(7);
  // Local files, another protocol, a protected page and an address with a login are all refused.
  for (const std::string& address :
       {std::string("C:\\In\\a.gif"), std::string("file:///C:/In/a.gif"),
        std::string("ftp://127.0.0.1/a.gif"), server.address("/secret/plan.gif"), withLogin})
    EXPECT_TRUE(FAILED(platform::downloadAsNobody(address, "C:\\In\\c", nullptr))) << address;
  EXPECT_EQ(contentOf("C:\\In\\c"), "none");
  // The person's cookie must appear in none of the requests, including those before and after the
  // redirect.
  for (const auto& request : server.requests()) EXPECT_EQ(request.cookies, "-") << request.path;
}

TEST(Downloads, ForAStrangerBringNothingOfTheHomeNetwork) {
  const std::pair<const char*, bool> hosts[] = {{"192.168.1.1", true},
                                                {"10.0.0.138", true},
                                                {"172.31.0.1", true},
                                                {"172.32.0.1", false},
                                                {"169.254.7.7", true},
                                                {"100.100.1.1", true},
                                                {"127.0.0.2", true},
                                                {"0.0.0.0", true},
                                                {"93.184.216.34", false},
                                                {"::1", true},
                                                {"::ffff:192.168.1.1", true},
                                                {"::ffff:93.184.216.34", false},
                                                {"64:ff9b::c0a8:101", true},
                                                {"2002:c0a8:101::1", true},
                                                {"fe80::1", true},
                                                {"fd00::1", true},
                                                {"2606:2800:220:1::1", false}};
  for (const auto& [host, isNear] : hosts) {
    addrinfo wishes{}, *found = nullptr;
    // The text is only parsed as a number, so no name server is asked.
    wishes.ai_flags = AI_NUMERICHOST;
    ASSERT_EQ(::getaddrinfo(host, nullptr, &wishes, &found), 0) << host;
    EXPECT_EQ(platform::isNearHost(*found->ai_addr), isNear) << host;
    ::freeaddrinfo(found);
  }
  CreateDirectory("C:\\In", nullptr);
  WebServer camera;
  camera.write("now.jpg", "picture");
  LocalServer shop;  // sends there
  platform::setHostVariable("QUORVANTA_HOSTS",
                            "shop.example:80:127.0.0.1:" + std::to_string(shop.port()));
  // The download blocks the test's thread, so the shop answers from another. Its one answer
  // redirects to the camera.
  std::thread serving([&] {
    shop.accept().send("HTTP/1.1 302 Found\r\nContent-Length: 0\r\nLocation: " +
                       camera.address("/now.jpg") + "\r\n\r\n");
  });
  // The same server under a name: a check of the address text alone would not catch it.
  std::string byName = camera.address("/now.jpg");
  byName.replace(byName.find("127.0.0.1"), 9, "localhost");
  for (const std::string& address :
       {camera.address("/now.jpg"), byName, std::string("http://shop.example/logo.gif")})
    EXPECT_EQ(platform::downloadAsNobody(address, "C:\\In\\a", nullptr), INET_E_CANNOT_CONNECT)
        << address;
  // The thread ends once the shop has had a connection, so the third download did reach it and was
  // stopped at the redirect.
  serving.join();
  // The refusal comes before anything is sent, not after an answer has been read.
  EXPECT_TRUE(camera.requests().empty());
}

TEST(Downloads, ChangeOnlyTheCookiesThatTheServerNames) {
  CreateDirectory("C:\\In", nullptr);
  LocalServer server;
  // The space is there on purpose; the request line below must show it as %20.
  const std::string address = "http://127.0.0.1:" + std::to_string(server.port()) + "/a b.gif";
  const auto set = [&](const char* cookie) { InternetSetCookie(address.c_str(), nullptr, cookie); };
  set("session=1");
  set("old=1");
  set("kept=1");
  std::string asked;
  std::thread serving([&] {
    Peer peer = server.accept();
    // Reading up to the carriage return gives the request line alone. The download is now under
    // way, so the removal below falls between its request and its answer.
    asked = peer.receive('\r');
    set("session=; expires=Sat, 01-Jan-2000 00:00:00 GMT");  // the person signs off meanwhile
    peer.send(
        "HTTP/1.1 200 OK\r\nContent-Length: 1\r\nSet-Cookie: new=2\r\n"
        "Set-Cookie: old=; expires=Sat, 01-Jan-2000 00:00:00 GMT\r\n\r\n!");
  });
  EXPECT_EQ(download(address, "C:\\In\\a.gif"), S_OK);
  // The thread writes to asked, so it must have ended before the text is compared.
  serving.join();
  EXPECT_EQ(asked, "GET /a%20b.gif HTTP/1.1");
  char cookies[100] = "";
  DWORD size = sizeof cookies;
  InternetGetCookie(address.c_str(), nullptr, cookies, &size);
  // The session cookie stays removed, although it still existed when the download began. The
  // answer adds new, expires old and leaves kept untouched.
  EXPECT_STREQ(cookies, "kept=1; new=2");
}

TEST(Downloads, AFailedOneLeavesTheOldFile) {
  CreateDirectory("C:\\In", nullptr);
  WebServer server;
  server.write("a.gif", "picture");
  // The second socket is bound but never listens, so its port is reserved and refuses connections.
  LocalSocket listening(SOCK_STREAM), closed(SOCK_STREAM);
  ::listen(listening.number(), 5);
  // The answer promises 9999 bytes and sends four. The connection then closes as Peer leaves its
  // scope.
  std::thread breaking([&] {
    Peer peer(::accept(listening.number(), nullptr, nullptr));
    peer.receive('\n');
    peer.send("HTTP/1.1 200 OK\r\nContent-Length: 9999\r\n\r\nhalf");
  });
  ASSERT_EQ(download(server.address("/a.gif"), "C:\\In\\a.gif"), S_OK);
  const std::string local = "http://127.0.0.1:";
  EXPECT_EQ(download(local + std::to_string(listening.port()), "C:\\In\\a.gif"),
            INET_E_DOWNLOAD_FAILURE);
  breaking.join();
  EXPECT_EQ(download(local + std::to_string(closed.port()), "C:\\In\\a.gif"),
            INET_E_CANNOT_CONNECT);
  EXPECT_EQ(download(server.address("/none.gif"), "C:\\In\\a.gif"), INET_E_OBJECT_NOT_FOUND);
  // The server's authority is not known yet. The same address succeeds at the end of the test,
  // once SSL_CERT_FILE names it.
  EXPECT_EQ(download(server.secureAddress("/a.gif"), "C:\\In\\a.gif"), INET_E_SECURITY_PROBLEM);
  EXPECT_EQ(download("gopher://localhost/", "C:\\In\\a.gif"), INET_E_UNKNOWN_PROTOCOL);
  EXPECT_EQ(download("C:\\In\\none", "C:\\In\\a.gif"), INET_E_OBJECT_NOT_FOUND);
  EXPECT_EQ(contentOf("C:\\In\\a.gif"), "picture");
  // None of the failed downloads has left a partial file beside the old one.
  EXPECT_EQ(filesIn("C:\\In"), 1);
  platform::setHostVariable("SSL_CERT_FILE", WebServer::authorityFile());
  EXPECT_EQ(download(server.secureAddress("/a.gif"), "C:\\In\\safe.gif"), S_OK);
}

TEST(Downloads, AFullDiskAndAKilledProgramLeaveTheOldFileOrTheNewOne) {
  CreateDirectory("C:\\In", nullptr);
  WebServer server;
  const std::string large(30'000'000, 'x');
  server.write("old.bin", "old");
  server.write("large.bin", large);
  ASSERT_EQ(download(server.address("/old.bin"), "C:\\In\\a.bin"), S_OK);

  // Ignoring the signal turns a write beyond the limit into an error that the download can report.
  std::signal(SIGXFSZ, SIG_IGN);
  rlimit limit{};
  ::getrlimit(RLIMIT_FSIZE, &limit);
  // The limit of 1,000,000 bytes stops the file of 30,000,000 partway. Only the soft limit is
  // lowered, so it can be restored.
  const rlimit full{1'000'000, limit.rlim_max};
  ::setrlimit(RLIMIT_FSIZE, &full);
  EXPECT_EQ(download(server.address("/large.bin"), "C:\\In\\a.bin"), INET_E_DOWNLOAD_FAILURE);
  ::setrlimit(RLIMIT_FSIZE, &limit);
  EXPECT_EQ(contentOf("C:\\In\\a.bin"), "old");
  EXPECT_EQ(filesIn("C:\\In"), 1);

  // The other program gets the address through its environment.
  platform::setHostVariable("QUORVANTA_TEST_SERVER", server.address("/large.bin"));
  // Ten programs are killed after 10, 30 and so on up to 190 milliseconds, to hit different
  // moments of a download.
  for (DWORD life = 10; life < 200; life += 20) {
    OtherProgram other("Downloads.DISABLED_Download");
    Sleep(life);
    other.kill();
    const std::string content = contentOf("C:\\In\\a.bin");
    // Both contents are right, since a program may have finished a download before it was killed.
    // A mixture or a shortened file is not.
    EXPECT_TRUE(content == "old" || content == large) << content.size() << " after " << life;
  }
}
TEST(Downloads, DISABLED_Download) {
  // Runs until it is killed from outside, so a download is under way at nearly every moment.
  for (;;) download(getenv("QUORVANTA_TEST_SERVER"), "C:\\In\\a.bin");
}

TEST(Downloads, TheCallerCanEndThem) {
  class Stop : public CComObjectRoot<IBindStatusCallback> {
   public:
    // The first report of progress already asks for the end, and this result must come back from
    // the download itself.
    HRESULT OnProgress(ULONG, ULONG, ULONG, LPCWSTR) override { return E_ABORT; }
  };
  CreateDirectory("C:\\In", nullptr);
  WebServer server;
  const CComPtr<IBindStatusCallback> stop(new Stop);
  EXPECT_EQ(download(server.address("/hang"), "C:\\In\\a.gif", stop), E_ABORT);
  // An aborted download leaves no partial file.
  EXPECT_EQ(filesIn("C:\\In"), 0);
}

TEST(Addresses, AreDecodedWithoutOverrunningTheBuffer) {
  char text[20];
  DWORD size = sizeof text;
  // The complete code %20 becomes a space; the cut one, %2, is kept as it stands and nothing is
  // read past its end.
  EXPECT_TRUE(InternetCanonicalizeUrl("a%20b%2", text, &size, ICU_DECODE | ICU_NO_ENCODE));
  EXPECT_STREQ(text, "a b%2");
  // On success the size excludes the ending zero: "a b%2" has five characters.
  EXPECT_EQ(size, 5u);
  size = 5;
  EXPECT_FALSE(InternetCanonicalizeUrl("a%20b%2", text, &size, ICU_DECODE | ICU_NO_ENCODE));
  EXPECT_EQ(GetLastError(), ERROR_INSUFFICIENT_BUFFER);
  // On failure the size is what the buffer needs, including the ending zero: 5 + 1.
  EXPECT_EQ(size, 6u);
  size = sizeof text;
  EXPECT_TRUE(InternetCanonicalizeUrl("http://h/a b", text, &size, 0));
  EXPECT_STREQ(text, "http://h/a%20b");
}

TEST(Addresses, HaveCodesForTheNetworkAndLettersForPersons) {
  // Host names are coded as Punycode, paths as the percent codes of their UTF-8 bytes. The last
  // address stays coded even for persons: a mark that reverses the reading direction, a slash that
  // is no separator and a byte that is not UTF-8.
  const struct {
    const char* readable;
    const char* coded;
  } addresses[] = {
      {"http://müller.example/größe?a=%20b", "http://xn--mller-kva.example/gr%C3%B6%C3%9Fe?a=%20b"},
      {"http://пример.рф/日本", "http://xn--e1afmkfd.xn--p1ai/%E6%97%A5%E6%9C%AC"},
      {"http://x.example/%E2%80%AE%2F%FF", "http://x.example/%E2%80%AE%2F%FF"}};
  for (const auto& [readable, coded] : addresses) {
    EXPECT_EQ(platform::encodedAddress(readable), coded);
    EXPECT_EQ(platform::readableAddress(coded), readable);
  }
  // Letters of another script can imitate a Latin name, so this host stays in its code, unlike the
  // Cyrillic one above.
  EXPECT_EQ(platform::readableAddress("http://xn--80ak6aa92e.com/"), "http://xn--80ak6aa92e.com/")
      << "looks like apple.com";
  const std::string bank = "http://www.bank.example", filling(40, 'x');
  EXPECT_EQ(platform::briefAddress(bank + "/login?1"), bank + "/login?1");
  // The host is shortened from the left, because its end tells whose it is. Of its 70 characters
  // the last 50 remain: 37 of the filling and the 13 of ".evil.example".
  EXPECT_EQ(platform::briefAddress(bank + "." + filling + ".evil.example/login"),
            "http://…" + std::string(37, 'x') + ".evil.example/login");
}

TEST(InternetErrors, HaveTheirTexts) {
  char text[100] = {};
  // The text for 12007 comes from the module's own message table, not the system's. A return of 0
  // would mean that none was found.
  EXPECT_GT(FormatMessage(FORMAT_MESSAGE_FROM_HMODULE, LoadLibrary("WININET.DLL"), 12007, 0, text,
                          sizeof text, nullptr),
            0u);
  EXPECT_STREQ(text, "The server name or address could not be resolved\r\n");
}

}  // namespace
