// Pages whose scripts begin to run without end just when the person wants something else.
#include "tests/platform/html/browser_host.h"
#include "tests/platform/html/played_server.h"

namespace {

// Once armed, it answers the next request only when the trap is busy, which was at rest until then.
class TrapServer {
 public:
  // Set by the test once the trap page stands. Until then each page is answered at once and waits
  // quietly for /spring.
  std::atomic<bool> isArmed = false;
  std::string address(const std::string& path) const { return server_.address(path); }

 private:
  void play(Peer& peer, const std::string& path) {
    // The two requests of the script itself don't count as the person's wish, or they would wait
    // for each other.
    const bool isWish = isArmed && path != "/spring" && path != "/busy";
    // Held back until the wish arrives. The order is then: the wish springs the trap, the script
    // asks for /busy and loops, and only this lets the wish have its answer.
    if (path == "/spring") waitUntil(isSprung_);
    if (path == "/busy") isBusy_ = true;
    if (isWish) {
      isSprung_ = true;
      waitUntil(isBusy_);
    }
    const std::string script =
        "<script>fetch('/spring').then(() => { fetch('/busy'); for (;;); })</script>";
    // Without no-store, going back could show a kept copy: the server would get no request and "
    // at last" would never appear.
    peer.send(reply(std::string(html) + "Cache-Control: no-store\r\n",
                    "<p id=p>" + path + (isWish ? " at last</p>" : "</p>" + script)));
  }
  void waitUntil(const std::atomic<bool>& sign) const {
    while (!sign && !server_.ended) Sleep(1);
  }

  std::atomic<bool> isSprung_ = false;
  std::atomic<bool> isBusy_ = false;
  // Declared last so that it is destroyed first: its requests use the two flags above.
  PlayedServer server_{[this](Peer& peer, const std::string& path) { play(peer, path); }};
};

TEST(EndlessPages, AreLeftAlsoWhenTheyBeginJustAfterThePersonsWish) {
  struct Wish {
    std::function<void(BrowserHost&, const TrapServer&)> make;
    const char* leadsTo;
  };
  const Wish wishes[] = {
      {[](BrowserHost& host, const TrapServer&) { host.browser->GoBack(); }, "/first"},
      {[](BrowserHost& host, const TrapServer&) { host.browser->GoForward(); }, "/last"},
      {[](BrowserHost& host, const TrapServer&) { host.browser->Refresh(); }, "/trap"},
      {[](BrowserHost& host, const TrapServer& server) { host.go(server.address("/typed")); },
       "/typed"}};
  for (const Wish& wish : wishes) {
    TrapServer server;
    BrowserHost host;
    ASSERT_TRUE(host.open());
    for (const char* const path : {"/first", "/trap", "/last"})
      ASSERT_TRUE(host.show(server.address(path)));
    // From /last back to the trap, so that a page lies on either side and both directions can be
    // tried.
    host.browser->GoBack();
    ASSERT_TRUE(host.waitFor(DISPID_DOCUMENTCOMPLETE, server.address("/trap")));
    server.isArmed = true;
    wish.make(host, server);
    const std::string wanted = std::string(wish.leadsTo) + " at last";
    EXPECT_TRUE(platform::test::pumpUntil([&] { return host.textOf("p") == wanted; })) << wanted;
  }
}

// Which needs no other page, but this one can't go there any more.
TEST(EndlessPages, AreLeftForAnotherPlaceInThem) {
  PlayedServer server([](Peer& peer, const std::string&) {
    // The link changes only the part after the #, so going back would normally stay in the page,
    // whose script is stuck by then.
    peer.send(reply(html,
                    "<a id=next href='#end'>End</a><script>onhashchange = () => {"
                    " document.title = 'Busy'; for (;;); }</script>"));
  });
  BrowserHost host;
  ASSERT_TRUE(host.open());
  ASSERT_TRUE(host.show(server.address("/")));
  host.click("next");
  ASSERT_TRUE(host.waitFor(DISPID_TITLECHANGE, "Busy"));
  host.browser->GoBack();
  EXPECT_TRUE(platform::test::pumpUntil([&] { return host.textOf("next") == "End"; }));
  EXPECT_EQ(host.location(), server.address("/"));
}

}  // namespace
