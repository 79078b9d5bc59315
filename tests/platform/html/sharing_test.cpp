// Several programs of one user show pages, and some of them are killed.
#include "platform/internet/cookies.h"
#include "platform/kernel/kernel.h"
#include "platform/kernel/processes/host_environment.h"
#include "tests/platform/html/browser_host.h"
#include "tests/servers/web_server/web_server.h"
#include "tests/support/other_program.h"

namespace {

// Kills programs in the middle of showing pages and checks that a later browser of the same user
// still works and still has its cookie. The first test runs the server and starts the disabled one
// twice at a time as separate programs, which learn the server's address from this environment
// variable.
constexpr char serverName[] = "QUORVANTA_TEST_SERVER";

TEST(SharedPages, OutliveProgramsThatAreKilled) {
  WebServer server;
  server.write("a.htm",
               "<p id=p>There</p><script>document.cookie = 'script=' + Math.random() + "
               "'; path=/; max-age=9999'</script>");
  platform::setHostVariable(serverName, server.address());
  InternetSetCookie(server.address().c_str(), "kept",
                    "1; path=/; expires=Fri, 01-Jan-2100 00:00:00 GMT");
  // The second program outlives the first by a third of its life: they are killed after about 300
  // and 400 ms, then 900 and 1200, then 1700 and 2266.
  for (const DWORD life : {300u, 900u, 1700u}) {
    OtherProgram first("SharedPages.DISABLED_Browse"), second("SharedPages.DISABLED_Browse");
    Sleep(life);
    first.kill();
    Sleep(life / 3);
    second.kill();
  }
  BrowserHost host;
  ASSERT_TRUE(host.open());
  ASSERT_TRUE(host.show(server.address("/a.htm?last")));
  EXPECT_EQ(host.textOf("p"), "There");
  for (const auto& request : server.requests())
    if (request.path == "/a.htm?last") {
      EXPECT_NE(request.cookies.find("kept=1"), std::string::npos) << request.cookies;
    }
}
TEST(SharedPages, DISABLED_Browse) {
  BrowserHost host;
  ASSERT_TRUE(host.open());
  // Far more pages than the time allows, so that the kill falls into a load.
  for (int i = 0; i < 1000; ++i)
    ASSERT_TRUE(host.show(getenv(serverName) + std::string("a.htm?") + std::to_string(i)));
}

}  // namespace
