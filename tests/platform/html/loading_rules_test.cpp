// What a control's requests say and ask for, as its host wants it.
#include "tests/platform/html/browser_host.h"
#include "tests/servers/web_server/web_server.h"
#include "tests/support/pictures.h"

namespace {

// Gives a copy of the first listed request whose path matches exactly, or a default-constructed
// one if there is none, so a request that never came fails the field comparisons and not the
// lookup.
WebServer::Request requestFor(const WebServer& server, const std::string& path) {
  for (const auto& request : server.requests())
    if (request.path == path) return request;
  return {};
}

TEST(LoadingRules, TheAgentIsAskedForEachLoadAndTheHeaderIsSentOnce) {
  WebServer server;
  server.write("a.htm", "<img src=a.gif><a id=n href=b.htm>Next</a>");
  server.write("b.htm", "B");
  BrowserHost host;
  ASSERT_TRUE(host.open());
  host.agent = "Suite/1";
  CComVariant address(server.address("/moved/a.htm").c_str());
  CComVariant headers("QVABR50: 0123456789\r");
  host.browser->Navigate2(&address, nullptr, nullptr, nullptr, &headers);
  ASSERT_TRUE(host.waitFor(DISPID_DOCUMENTCOMPLETE));
  EXPECT_EQ(requestFor(server, "/moved/a.htm").clientHeader, "0123456789");
  EXPECT_EQ(requestFor(server, "/a.gif").clientHeader, "-");
  EXPECT_EQ(requestFor(server, "/a.gif").agent, "Suite/1");
  // The name changes between two loads of one control, so a name kept from the first load would
  // fail at /b.htm.
  host.agent = "Suite/2";
  // Drops the first page's completion, which could otherwise satisfy the wait after the click.
  host.events.clear();
  host.click("n");
  ASSERT_TRUE(host.waitFor(DISPID_DOCUMENTCOMPLETE));
  EXPECT_EQ(requestFor(server, "/b.htm").agent, "Suite/2");
  EXPECT_EQ(requestFor(server, "/b.htm").clientHeader, "-");
}

TEST(LoadingRules, WithoutPicturesNoneIsAskedFor) {
  WebServer server;
  server.write("a.htm", "<img src=a.gif>");
  server.write("a.gif", "GIF");
  BrowserHost host;
  ASSERT_TRUE(host.open());
  // The load without pictures has to come first, since the server's list of requests spans both
  // loads and would otherwise hold /a.gif already.
  host.allowed = 0;
  ASSERT_TRUE(host.show(server.address("/a.htm")));
  EXPECT_FALSE(server.wasAsked("/a.gif"));
  host.allowed = DLCTL_DLIMAGES;
  ASSERT_TRUE(host.show(server.address("/a.htm")));
  EXPECT_TRUE(server.wasAsked("/a.gif"));
}

TEST(LoadingRules, DataIsPosted) {
  WebServer server;
  BrowserHost host;
  ASSERT_TRUE(host.open());
  CComVariant address(server.address("/form").c_str()), data;
  data.vt = VT_ARRAY | VT_UI1;
  // Seven is the length of the text without its final zero, which must not be posted. The variant
  // owns the array and destroys it.
  data.parray = platform::newByteArray("a=1&b=2", 7);
  host.browser->Navigate2(&address, nullptr, nullptr, &data, nullptr);
  ASSERT_TRUE(host.waitFor(DISPID_DOCUMENTCOMPLETE));
  EXPECT_EQ(host.textOf("sent"), "a=1&b=2");
}

TEST(LoadingRules, APageThatWantsASignInAsksThePerson) {
  WebServer server;
  server.write("secret/a.htm", "<title>Secret</title>");
  BrowserHost host;
  ASSERT_TRUE(host.open());
  // The answer has to be in place before the load that brings up the dialog. The tab leads from
  // the name to the password.
  platform::test::answer("Enter Network Password", [](HWND dialog) {
    savePicture(dialog, "html-signin");
    EXPECT_TRUE(FindWindowEx(dialog, HWND(), "Static", "Küche"));
    platform::test::type("anne\tsesame\r");
  });
  ASSERT_TRUE(host.show(server.address("/secret/a.htm")));
  EXPECT_EQ(host.title(), "Secret");
}

}  // namespace
