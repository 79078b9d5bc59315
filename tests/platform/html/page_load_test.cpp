// Pages that are wished for while others are still on their way.
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <chrono>

#include "tests/platform/html/browser_host.h"
#include "tests/platform/html/played_server.h"

using testing::ElementsAre;

namespace {

// Checks how overlapping page loads affect one another. A PlayedServer runs the test's lambda on a
// thread for each request, while the test drives a BrowserHost on its own thread and reads the
// events that the host recorded. Atomic values shared by both sides tell one how far the other has
// got. A page built here carries its own path as title and paragraph, so a test can tell which
// page it is looking at.
std::string pageOf(const std::string& path) {
  return "<title>" + path + "</title><p id=p>" + path + "</p><a id=next href=/next>Next</a>";
}

// Whatever the former one does at this very moment.
TEST(PageLoad, TheNextPageComesAndIsToldOfOnce) {
  // Counted on the server's threads but reset and polled on this one. It stands before the server
  // so that it outlives the calls, which the server's destructor waits for.
  std::atomic<int> asked = 0;
  PlayedServer server([&](Peer& peer, const std::string& path) {
    const bool isFormer = !path.starts_with("/next");
    if (isFormer) ++asked;
    if (path.starts_with("/moved"))
      peer.send("HTTP/1.1 302 Found\r\nConnection: close\r\nLocation: /page\r\n\r\n");
    else if (path.starts_with("/breaks"))
      peer.send(reply(std::string(html) + "Content-Length: 9999\r\n", pageOf(path)));
    else if (path.starts_with("/empty"))
      peer.send("HTTP/1.1 204 No Content\r\nConnection: close\r\n\r\n");
    else if (!path.starts_with("/fails"))
      peer.send(reply(html, pageOf(path)));
  });
  // Taken in turn, so that 60 rounds give each of the five 12 turns: round 7 asks for /breaks?7,
  // whose body is far shorter than its stated length.
  const std::vector<std::string> formers = {"/page", "/moved", "/breaks", "/empty", "/fails"};
  BrowserHost host;
  ASSERT_TRUE(host.open());
  ASSERT_TRUE(host.show(server.address("/next")));
  for (int round = 0; round < 60; ++round) {
    // The number makes each round's addresses unique, so no text or event of an earlier round can
    // pass for this one's.
    const std::string number = "?" + std::to_string(round), next = "/next" + number;
    const std::string former = formers[static_cast<std::size_t>(round) % formers.size()] + number;
    // Reset before the navigation, or the count of the former round would end the wait below at
    // once.
    asked = 0;
    host.go(server.address(former));
    ASSERT_TRUE(platform::test::pumpUntil([&] { return asked > 0; })) << former;
    // The pause grows from nothing to 23.6 ms in round 59, so the next page is asked for at many
    // different stages of the former load.
    const auto end = std::chrono::steady_clock::now() + std::chrono::microseconds(round * 400);
    while (std::chrono::steady_clock::now() < end) platform::test::pump();
    ASSERT_TRUE(host.show(server.address(next))) << former;
    EXPECT_EQ(host.textOf("p"), next) << former;
    ASSERT_EQ(host.location(), server.address(next)) << former;
    ASSERT_FALSE(host.isBusy()) << former;
    const auto asks = host.texts(DISPID_BEFORENAVIGATE2);
    ASSERT_EQ(std::ranges::count(asks, server.address(next)), 1) << former;
  }
}

TEST(PageLoad, ATypedPlaceInThePageEndsAndLinksAreAskedForAfterIt) {
  PlayedServer server(
      [&](Peer& peer, const std::string& path) { peer.send(reply(html, pageOf(path))); });
  BrowserHost host;
  ASSERT_TRUE(host.open());
  ASSERT_TRUE(host.show(server.address("/a")));
  // Only the fragment differs from the page on show, so this is a move within the same document.
  ASSERT_TRUE(host.show(server.address("/a#next")));
  EXPECT_FALSE(host.isBusy());
  EXPECT_EQ(host.location(), server.address("/a#next"));
  host.events.clear();
  host.click("next");
  ASSERT_TRUE(host.waitFor(DISPID_DOCUMENTCOMPLETE, server.address("/next")));
  EXPECT_THAT(host.texts(DISPID_BEFORENAVIGATE2), ElementsAre(server.address("/next")));
}

// The rest of a page may come, or fail, for as long as the next one's server thinks.
TEST(PageLoad, AFormerPageThatBreaksOffLeavesTheNextOneAlone) {
  // These fix the order: the former page breaks off only once the next is asked for, and the next
  // is answered only after that.
  std::atomic<bool> isNextAsked = false, hasBrokenOff = false;
  PlayedServer server([&](Peer& peer, const std::string& path) {
    const auto until = [](const std::atomic<bool>& condition) {
      while (!condition) std::this_thread::sleep_for(std::chrono::milliseconds(1));
    };
    if (path == "/former") {
      // The stated length keeps the load unfinished although the title and text have already
      // arrived.
      peer.send(reply(std::string(html) + "Content-Length: 9999\r\n", pageOf(path)));
      until(isNextAsked);
      const linger atOnce{1, 0};  // the connection is reset
      setsockopt(peer.number(), SOL_SOCKET, SO_LINGER, &atOnce, sizeof atOnce);
      hasBrokenOff = true;
    } else {
      isNextAsked = true;
      until(hasBrokenOff);
      // The flag is set just before the former call ends, so this leaves the reset time to reach
      // the browser first.
      std::this_thread::sleep_for(std::chrono::milliseconds(300));
      peer.send(reply(html, pageOf(path)));
    }
  });
  BrowserHost host;
  ASSERT_TRUE(host.open());
  host.go(server.address("/former"));
  // The title proves that the former page is already on show, so its own events are over before
  // the list is cleared.
  ASSERT_TRUE(host.waitFor(DISPID_TITLECHANGE, "/former"));
  host.events.clear();
  host.go(server.address("/next"));
  ASSERT_TRUE(platform::test::pumpUntil([&] { return hasBrokenOff.load(); }));
  ASSERT_TRUE(platform::test::pumpUntil([&] { return host.title() == "/next"; })) << host.title();
  EXPECT_TRUE(host.waitFor(DISPID_DOCUMENTCOMPLETE, server.address("/next")));
  EXPECT_THAT(host.texts(DISPID_DOCUMENTCOMPLETE), ElementsAre(server.address("/next")));
  EXPECT_THAT(host.texts(DISPID_BEFORENAVIGATE2), ElementsAre(server.address("/next")));
}

}  // namespace
