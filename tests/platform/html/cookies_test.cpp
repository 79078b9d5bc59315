// What pages keep is the user's, whoever shows them.
#include "platform/internet/cookies.h"

#include "platform/internet/cookie_store.h"
#include "platform/internet/page_index.h"
#include "platform/kernel/processes/host_environment.h"
#include "platform/registry/registry.h"
#include "tests/platform/html/browser_host.h"
#include "tests/servers/web_server/web_server.h"
#include "tests/support/other_program.h"

namespace {

std::string cookiesFor(const std::string& address) {
  char text[500] = {};
  DWORD size = sizeof text;
  return InternetGetCookie(address.c_str(), nullptr, text, &size) ? text : "";
}

TEST(PageCookies, AreSharedWithPrograms) {
  WebServer server;
  server.write("a.htm", "<script>document.cookie='script=3; path=/'</script>");
  constexpr char nextYear[] = "; path=/; expires=Fri, 01-Jan-2100 00:00:00 GMT";
  InternetSetCookie(server.address().c_str(), "before", ("1" + std::string(nextYear)).c_str());
  BrowserHost host;
  ASSERT_TRUE(host.open());
  ASSERT_TRUE(host.show(server.address("/cookie/server=2")));
  EXPECT_EQ(server.requests().front().cookies, "before=1");
  ASSERT_TRUE(host.show(server.address("/a.htm")));
  EXPECT_TRUE(platform::test::pumpUntil([&] {
    return cookiesFor(server.address()) == "before=1; script=3; server=2";
  })) << cookiesFor(server.address());

  InternetSetCookie(server.address().c_str(), "before",
                    "; path=/; expires=Sat, 01-Jan-2000 00:00:00 GMT");
  InternetSetCookie(server.address().c_str(), "server", ("4" + std::string(nextYear)).c_str());
  ASSERT_TRUE(host.show(server.address("/a.htm?again")));
  for (const auto& request : server.requests())
    if (request.path == "/a.htm?again") {
      EXPECT_THAT(request.cookies, testing::AnyOf("script=3; server=4", "server=4; script=3"));
    }
}

TEST(PageCookies, FollowTheUsersFolderWithTheNextPage) {
  WebServer server;
  server.write("a.htm", "A");
  BrowserHost host;
  ASSERT_TRUE(host.open());
  ASSERT_TRUE(host.show(server.address("/cookie/who=anne")));
  HKEY folders;
  RegOpenKeyEx(HKEY_CURRENT_USER,
               "Software\\Microsoft\\Windows\\CurrentVersion\\Explorer\\Shell Folders", 0,
               KEY_ALL_ACCESS, &folders);
  constexpr char other[] = "C:\\Bert";
  RegSetValueEx(folders, "Cookies", 0, REG_SZ, reinterpret_cast<const BYTE*>(other), sizeof other);
  RegCloseKey(folders);
  ASSERT_TRUE(host.show(server.address("/a.htm")));
  EXPECT_EQ(server.requests().back().cookies, "-");
}

// A stranger's page sends a form and a link to the server that knows the person.
TEST(PageCookies, StayAwayFromStrangersTheNextDayToo) {
  WebServer server;
  platform::setHostVariable("QUORVANTA_TEST_SERVER", server.address(""));
  OtherProgram dayBefore("PageCookies.DISABLED_TheDayBefore");
  ASSERT_EQ(dayBefore.end(), 0);
  server.write("evil.htm", "<title>Evil</title><form id=f method=post action='" +
                               server.address("/form") + "'><button id=b>Send</button></form>" +
                               "<a id=l href='" + server.address("/link") + "'>Link</a>" +
                               "<script>if (location.search) f.submit()</script>");
  std::string evil = server.address("/evil.htm");
  evil.replace(evil.find("127.0.0.1"), 9, "localhost");
  BrowserHost host;
  ASSERT_TRUE(host.open());
  host.go(evil + "?send");
  ASSERT_TRUE(host.waitFor(DISPID_DOCUMENTCOMPLETE, server.address("/form")));
  ASSERT_TRUE(host.show(evil));
  host.click("l");
  ASSERT_TRUE(host.waitFor(DISPID_NAVIGATECOMPLETE2, server.address("/link")));
  ASSERT_TRUE(host.show(server.address("/own")));
  std::map<std::string, std::string> sent;
  for (const auto& request : server.requests()) sent[request.path] = request.cookies;
  EXPECT_EQ(sent["/form"], "-");
  EXPECT_THAT(sent["/link"], testing::Not(testing::HasSubstr("strict")));
  EXPECT_THAT(sent["/link"], testing::HasSubstr("lax"));
  for (const char* const each : {"strict", "lax", "plain"})
    EXPECT_THAT(sent["/own"], testing::HasSubstr(each));
}
TEST(PageCookies, DISABLED_TheDayBefore) {
  const std::string server = getenv("QUORVANTA_TEST_SERVER");
  BrowserHost host;
  ASSERT_TRUE(host.open());
  for (const char* const cookie :
       {"strict=1%3B%20SameSite=Strict", "lax=1%3B%20SameSite=Lax", "plain=1"})
    ASSERT_TRUE(host.show(server + "/cookie/" + cookie + "%3B%20max-age=9999"));
  ASSERT_TRUE(platform::test::pumpUntil(
      [&] { return platform::CookieStore::current()->all().size() == 3; }));
}

// Else somebody's pages on another host of a bank's domain would put theirs in its place.
TEST(PageCookies, OfAHostAndOfItsDomainAreTwo) {
  platform::setHostVariable("QTWEBENGINE_CHROMIUM_FLAGS",
                            "--host-resolver-rules=\"MAP *.bank.example 127.0.0.1\"");
  WebServer server;
  BrowserHost host;
  ASSERT_TRUE(host.open());
  const std::string port = server.address("").substr(16);
  constexpr char lasting[] = "%3B%20max-age=9999";
  ASSERT_TRUE(host.show("http://www.bank.example" + port + "/cookie/sid=own" + lasting));
  ASSERT_TRUE(host.show("http://eve.bank.example" + port +
                        "/cookie/sid=eve%3B%20domain=bank.example" + lasting));
  std::vector<std::string> kept;
  EXPECT_TRUE(platform::test::pumpUntil([&] {
    kept.clear();
    for (const auto& each : platform::CookieStore::current()->all())
      kept.push_back((each.isForAll ? "." : "") + each.domain + " " + each.value);
    return kept.size() == 2;
  })) << testing::PrintToString(kept);
  EXPECT_THAT(kept, testing::UnorderedElementsAre("www.bank.example own", ".bank.example eve"));
}

bool liesOnTheDisk(const std::string& text) {
  const std::string folder = platform::CookieStore::current()->folder();
  for (const auto& each : std::filesystem::recursive_directory_iterator(folder))
    if (each.is_regular_file() &&
        platform::readHostFile(each.path()).value_or("").find(text) != std::string::npos)
      return true;
  return false;
}

TEST(PageCache, ListsWhatPagesFetchedAndIsEmptiedByItsEntries) {
  const std::string picture = "GIF89a, or something like it";
  WebServer server;
  server.write("a.htm", "<img src=b.gif>");
  server.write("b.gif", picture);
  BrowserHost host;
  ASSERT_TRUE(host.open());
  ASSERT_TRUE(host.show(server.address("/a.htm")));
  const auto index = platform::PageIndex::current();
  ASSERT_TRUE(platform::test::pumpUntil([&] { return index->all().size() >= 2; }));
  EXPECT_EQ(index->all()[0].address, server.address("/a.htm"));
  EXPECT_TRUE(platform::test::pumpUntil([&] { return liesOnTheDisk(picture); }));
  for (const auto& page : index->all()) index->remove(page.address);
  // Another page in between, so that nothing is left of the picture in the first one's memory.
  ASSERT_TRUE(host.show("about:blank"));
  EXPECT_TRUE(platform::test::pumpUntil([&] { return !liesOnTheDisk(picture); }));
  ASSERT_TRUE(host.show(server.address("/a.htm")));
  EXPECT_EQ(std::ranges::count(server.requests(), "/b.gif", &WebServer::Request::path), 2);
}

TEST(PageCache, KeepsNoPasswordsOfAddresses) {
  WebServer server;
  server.write("secret/a.htm", "<title>Secret</title><img src=b.gif>");
  BrowserHost host;
  ASSERT_TRUE(host.open());
  std::string address = server.address("/secret/a.htm");
  address.insert(7, "anne:sesame@");
  host.go(address);
  ASSERT_TRUE(host.waitFor(DISPID_TITLECHANGE, "Secret"));
  const auto index = platform::PageIndex::current();
  ASSERT_TRUE(platform::test::pumpUntil([&] { return index->all().size() >= 2; }));
  EXPECT_FALSE(liesOnTheDisk("sesame"));
  EXPECT_EQ(host.location(), server.address("/secret/a.htm")) << "this goes into favorites";
}

}  // namespace
