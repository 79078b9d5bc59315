// Going to pages, and what the control's host hears of it.
#include "tests/html/browser_host.h"
#include "tests/web_server/web_server.h"

namespace {

// Serves two small pages from a local web server, opens the first in a hosted browser control and
// checks its address, title and heading. It then clicks the link and waits until the second
// document is complete. The events and the server's requests are printed, not compared.
TEST(Navigation, TellsEachStepInOrder) {
  WebServer server;
  server.write("a.htm", "<title>First</title><h1 id=h>Hello</h1><a id=next href=b.htm>Next</a>");
  server.write("b.htm", "<title>Second</title><p id=p>There</p>");
  BrowserHost host;
  ASSERT_TRUE(host.open());
  ASSERT_TRUE(host.show(server.address("/a.htm")));
  for (auto& e : host.events) std::cout << e.id << " " << e.frame << " " << e.text << "\n";
  EXPECT_EQ(host.location(), server.address("/a.htm"));
  EXPECT_EQ(host.title(), "First");
  EXPECT_EQ(host.textOf("h"), "Hello");
  platform::test::pump();
  Sleep(300);
  platform::test::pump();
  platform::test::saveScreenshot(host.m_hWnd, "/tmp/html1.png");
  // Drops the events of the first page, so that those printed below belong to the click.
  host.events.clear();
  host.click("next");
  EXPECT_TRUE(host.waitFor(DISPID_DOCUMENTCOMPLETE));
  for (auto& e : host.events) std::cout << e.id << " " << e.frame << " " << e.text << "\n";
  for (auto& r : server.requests()) std::cout << r.path << r.status << r.agent << "\n";
}

}  // namespace
