// Going to pages, and what the control's host hears of it.
#include <fstream>
#include <future>

#include "platform/kernel/kernel.h"
#include "platform/registry/registry.h"
#include "platform/shell/opening.h"
#include "tests/platform/html/browser_host.h"
#include "tests/platform/html/played_server.h"
#include "tests/servers/web_server/web_server.h"
#include "tests/support/pictures.h"

using testing::Contains;
using testing::ElementsAre;
using testing::HasSubstr;

namespace {

// Follows one link and one step back, and fixes the sequence in which the host hears of them as
// well as which events name the browser as their sender.
TEST(Navigation, TellsEachStepInOrder) {
  WebServer server;
  server.write("a.htm", "<title>First</title><a id=next href=b.htm>Next</a>");
  server.write("b.htm", "<title>Second</title>There");
  BrowserHost host;
  ASSERT_TRUE(host.open());
  ASSERT_TRUE(host.show(server.address("/a.htm")));
  EXPECT_EQ(host.location(), server.address("/a.htm"));
  EXPECT_EQ(host.title(), "First");

  // The first page left its own events in the list. They are dropped so that the sequence below
  // holds the click's events alone.
  host.events.clear();
  host.click("next");
  ASSERT_TRUE(host.waitFor(DISPID_DOCUMENTCOMPLETE));
  std::vector<DISPID> steps;
  for (const auto& event : host.events) {
    // These three may come in between in varying number, and the list is compared as a whole, so
    // one of them would already spoil the match.
    if (event.id == DISPID_STATUSTEXTCHANGE || event.id == DISPID_TITLECHANGE ||
        event.id == DISPID_PROGRESSCHANGE)
      continue;
    steps.push_back(event.id);
    // Some events carry no sender. Those that do must name the browser itself, as the page has no
    // frames.
    if (event.frame) {
      EXPECT_EQ(event.frame, host.browser.p);
    }
  }
  EXPECT_THAT(steps, ElementsAre(DISPID_BEFORENAVIGATE2, DISPID_DOWNLOADBEGIN,
                                 DISPID_COMMANDSTATECHANGE, DISPID_NAVIGATECOMPLETE2,
                                 DISPID_DOWNLOADCOMPLETE, DISPID_DOCUMENTCOMPLETE));
  // The new page is the newest in the history, so only the way back opens, and it is told once.
  EXPECT_THAT(host.texts(DISPID_COMMANDSTATECHANGE), ElementsAre("back on"));

  host.events.clear();
  host.browser->GoBack();
  ASSERT_TRUE(host.waitFor(DISPID_DOCUMENTCOMPLETE, server.address("/a.htm")));
  // Now b.htm lies ahead. Contains is used because other command changes may be told in the same
  // step.
  EXPECT_THAT(host.texts(DISPID_COMMANDSTATECHANGE), Contains("forward on"));
}

// The outer page stays while a link changes only the frame named text, yet the browser's own Back
// and Forward must step through what that frame showed.
TEST(Navigation, GoesBackAndForwardInFrames) {
  WebServer server;
  server.write("book.htm",
               "<a id=next href=two.htm target=text>Next</a><iframe name=text src=one.htm>");
  server.write("one.htm", "One");
  server.write("two.htm", "Two");
  BrowserHost host;
  ASSERT_TRUE(host.open());
  ASSERT_TRUE(host.show(server.address("/book.htm")));
  // Looks through the events recorded so far and pumps until the text is among them. An event that
  // came before the call counts too, so old ones have to be cleared where they could be mistaken
  // for new ones.
  const auto hears = [&](DISPID event, const std::string& text) {
    return platform::test::pumpUntil([&] {
      const auto told = host.texts(event);
      return std::ranges::find(told, text) != told.end();
    });
  };
  const auto showsChapter = [&](const char* file) {
    return hears(DISPID_DOCUMENTCOMPLETE, server.address(file));
  };
  host.click("next");
  ASSERT_TRUE(showsChapter("/two.htm"));
  EXPECT_TRUE(hears(DISPID_COMMANDSTATECHANGE, "back on"));
  // one.htm was already completed when the book was first shown, and that event would satisfy the
  // next wait at once. Before GoForward no clearing is needed: two.htm can enter the emptied list
  // only by going forward.
  host.events.clear();
  host.browser->GoBack();
  ASSERT_TRUE(showsChapter("/one.htm"));
  EXPECT_TRUE(hears(DISPID_COMMANDSTATECHANGE, "forward on"));
  host.browser->GoForward();
  EXPECT_TRUE(showsChapter("/two.htm"));
}

// Tries a refusal for a clicked link and for an address given by the host. In both cases the host
// is asked, and then neither the page nor the server may notice anything.
TEST(Navigation, ARefusedOneLeavesThePage) {
  WebServer server;
  server.write("a.htm", "<title>First</title><a id=next href=b.htm>Next</a>");
  BrowserHost host;
  ASSERT_TRUE(host.open());
  ASSERT_TRUE(host.show(server.address("/a.htm")));
  host.refuses = [](IDispatch*, const std::string&) { return true; };
  host.events.clear();
  host.click("next");
  ASSERT_TRUE(host.waitFor(DISPID_BEFORENAVIGATE2, server.address("/b.htm")));
  host.go(server.address("/c.htm"));
  ASSERT_TRUE(host.waitFor(DISPID_BEFORENAVIGATE2, server.address("/c.htm")));
  host.refuses = nullptr;
  // The next page's events are all that comes after them.
  host.browser->Refresh();
  // Serves as an end mark: once the refresh is through, late events of the two refused navigations
  // would already be in the list.
  ASSERT_TRUE(host.waitFor(DISPID_DOWNLOADCOMPLETE));
  // The list also covers the refresh, so this holds for that as well: loading the same page again
  // tells of a download but of no navigation.
  EXPECT_EQ(host.count(DISPID_NAVIGATECOMPLETE2), 0u);
  EXPECT_EQ(host.count(DISPID_DOCUMENTCOMPLETE), 0u);
  EXPECT_EQ(host.location(), server.address("/a.htm"));
  // The question has to come before the request. A refusal that only threw away the answer would
  // show up here.
  EXPECT_FALSE(server.wasAsked("/b.htm"));
  EXPECT_FALSE(server.wasAsked("/c.htm"));
}

// A jump to an anchor is told like a navigation and gets its own step in the history, but must not
// fetch the page again.
TEST(Navigation, WithinAPageTheAddressFollows) {
  WebServer server;
  server.write("a.htm", "<a id=next href='#end'>End</a><p id=end>There</p>");
  BrowserHost host;
  ASSERT_TRUE(host.open());
  const std::string page = server.address("/a.htm");
  ASSERT_TRUE(host.show(page));
  host.click("next");
  ASSERT_TRUE(host.waitFor(DISPID_DOCUMENTCOMPLETE, page + "#end"));
  EXPECT_EQ(host.location(), page + "#end");
  host.browser->GoBack();
  // The address is polled here, rather than an event awaited, and it must have lost its #end
  // again.
  EXPECT_TRUE(platform::test::pumpUntil([&] { return host.location() == page; }));
  EXPECT_EQ(host.textOf("end"), "There");
  // One request in total: neither the jump nor the way back may ask the server a second time.
  EXPECT_EQ(std::ranges::count(server.requests(), "/a.htm", &WebServer::Request::path), 1);
}

// The host is asked once, about the address it gave. Where the server sends the browser from there
// is no new question, but the location afterwards is the final address.
TEST(Navigation, AServerMaySendItOnWithoutAnotherQuestion) {
  WebServer server;
  server.write("a.htm", "Here");
  BrowserHost host;
  ASSERT_TRUE(host.open());
  host.go(server.address("/moved/a.htm"));
  ASSERT_TRUE(host.waitFor(DISPID_DOCUMENTCOMPLETE));
  EXPECT_THAT(host.texts(DISPID_BEFORENAVIGATE2), ElementsAre(server.address("/moved/a.htm")));
  EXPECT_EQ(host.location(), server.address("/a.htm"));
}

TEST(Navigation, EachFrameHasItsOwnSenderAndThePageEndsLast) {
  WebServer server;
  server.write("page.htm",
               "<frameset cols='50%,50%'><frame name=left src=left.htm>"
               "<frame name=right src=right.htm></frameset>");
  server.write("left.htm", "<a id=l href=other.htm target=right>Right</a>");
  server.write("right.htm", "Right");
  server.write("other.htm", "Other");
  BrowserHost host;
  ASSERT_TRUE(host.open());
  ASSERT_TRUE(host.show(server.address("/page.htm")));
  // Both map an address to the sender that named it, once for the question and once for the
  // completion. If they are equal, each address was completed by the same frame that had asked for
  // it.
  std::map<std::string, IDispatch*> asked, completed;
  for (const auto& event : host.events) {
    if (event.id == DISPID_BEFORENAVIGATE2) asked[event.text] = event.frame;
    if (event.id == DISPID_DOCUMENTCOMPLETE) completed[event.text] = event.frame;
  }
  // The frameset and its two frames. The size is checked before operator[] is used below, as that
  // would add an address that is missing with a null sender.
  EXPECT_EQ(asked.size(), 3u);
  EXPECT_EQ(asked, completed);
  EXPECT_NE(asked[server.address("/left.htm")], asked[server.address("/right.htm")]);
  // The outer page is complete only when its frames are, so the last event of all comes from the
  // browser itself.
  EXPECT_EQ(host.events.back().frame, host.browser.p);

  // A link from one frame into the other is that frame's matter.
  host.events.clear();
  // The frame's sender outlives its document: the same pointer is expected again when other.htm
  // takes the place of right.htm.
  IDispatch* const right = asked[server.address("/right.htm")];
  // A point in the left half, on the link at the top of left.htm. It is given relative to the
  // browser's window and turned into screen coordinates for the click.
  POINT place{20, 15};
  host.browserWindow.ClientToScreen(&place);
  platform::test::click(place);
  ASSERT_TRUE(platform::test::pumpUntil([&] { return host.count(DISPID_DOCUMENTCOMPLETE) > 0; }));
  EXPECT_EQ(host.texts(DISPID_BEFORENAVIGATE2), std::vector{server.address("/other.htm")});
  for (const auto& event : host.events)
    if (event.frame) {
      // The browser itself must not appear as sender, as the outer page neither navigates nor
      // completes anew.
      EXPECT_EQ(event.frame, right);
    }
}

TEST(Navigation, AddressesAreCompletedAndFilesAreShown) {
  CreateDirectory("C:\\Pages", nullptr);
  // Both the space and the # need escaping in a file address. Left as it is, the # would begin a
  // fragment and the name would end at \"A page\".
  const HANDLE file = CreateFile("C:\\Pages\\A page#1.htm", GENERIC_WRITE, 0, nullptr, CREATE_NEW,
                                 FILE_ATTRIBUTE_NORMAL, HANDLE());
  const std::string text =
      "<title>Local</title><img id=i src='PICTURE.gif'><a id=a href='other.htm'>Other</a>"
      "<script>document.title += ' ran'</script>";
  DWORD written;
  WriteFile(file, text.data(), static_cast<DWORD>(text.size()), &written, nullptr);
  CloseHandle(file);
  BrowserHost host;
  ASSERT_TRUE(host.open());
  // Written in other case than the file was created with, since file names on Windows don't depend
  // on it.
  host.go("c:\\PAGES\\a PAGE#1.htm");
  ASSERT_TRUE(host.waitFor(DISPID_DOCUMENTCOMPLETE));
  // The question carries the text just as it was given. Only the location shows the completed
  // address, with %20 and %23 but still in the case that was typed.
  EXPECT_THAT(host.texts(DISPID_BEFORENAVIGATE2), ElementsAre("c:\\PAGES\\a PAGE#1.htm"));
  EXPECT_EQ(host.location(), "file:///c:/PAGES/a%20PAGE%231.htm");
  EXPECT_EQ(host.title(), "Local ran");
  host.events.clear();
  host.refuses = [](IDispatch*, const std::string&) { return true; };
  host.click("a");
  // The relative link is resolved against the completed address, so the folder keeps its typed
  // spelling. The refusal keeps the browser from going there.
  EXPECT_TRUE(host.waitFor(DISPID_BEFORENAVIGATE2, "file:///c:/PAGES/other.htm"));
}

TEST(Navigation, AFailureHasAPageOfItsOwnThatTheHostMayRefuse) {
  LocalSocket closed(SOCK_STREAM);  // nobody listens there
  const std::string address = "http://127.0.0.1:" + std::to_string(closed.port()) + "/x";
  BrowserHost host;
  ASSERT_TRUE(host.open());
  ASSERT_TRUE(host.show(address));
  // Two questions for one wish: first the address itself, then the error page, which carries the
  // failed address behind its #.
  EXPECT_THAT(host.texts(DISPID_BEFORENAVIGATE2),
              ElementsAre(address, HasSubstr("/dnserror.htm#http://127.0.0.1")));
  // The host goes on seeing the address that was asked for, while the document's own URL, read
  // below, names the error page.
  EXPECT_EQ(host.location(), address);
  CComBSTR own;
  host.document()->get_URL(&own);
  EXPECT_THAT(own.text(), HasSubstr("/dnserror.htm#" + address));
  EXPECT_EQ(host.title(), "The page cannot be displayed");
  savePicture(host.m_hWnd, "html-error");

  // Refuses the error page alone. The failing address doesn't contain this text, so it is let
  // through and can fail again.
  host.refuses = [](IDispatch*, const std::string& to) {
    return to.find("/dnserror.htm#http://") != std::string::npos;
  };
  host.events.clear();
  host.browser->Refresh();
  // The second question is the one about the error page. With that refused there is no document
  // left to complete.
  ASSERT_TRUE(platform::test::pumpUntil([&] { return host.count(DISPID_BEFORENAVIGATE2) == 2; }));
  EXPECT_EQ(host.count(DISPID_DOCUMENTCOMPLETE), 0u);
}

// As a start page that can't be had while the person already says where to go.
TEST(Navigation, AFailureDoesntTakeThePlaceOfTheNextPage) {
  LocalSocket closed(SOCK_STREAM);
  WebServer server;
  server.write("a.htm", "Here");
  BrowserHost host;
  ASSERT_TRUE(host.open());
  ASSERT_TRUE(host.show(server.address("/a.htm")));
  // The round is also the pause in milliseconds, so the next page is asked for at different points
  // of the failure: at once in round 0, after 39 ms in the last.
  for (int round = 0; round < 40; ++round) {
    const std::string number = std::to_string(round);
    host.go("http://127.0.0.1:" + std::to_string(closed.port()) + "/" + number);
    const DWORD start = GetTickCount(), pause = static_cast<DWORD>(round);
    while (GetTickCount() - start < pause) platform::test::pump();
    // The number makes the address differ in each round, so that the page of an earlier round
    // can't pass for this one. An error page arriving late would take its place and fail the test.
    ASSERT_TRUE(host.show(server.address("/a.htm?" + number))) << round;
  }
}

// Whether that page comes or fails at this moment.
TEST(Navigation, BackCountsAlsoWhileThePageAfterItComes) {
  std::atomic<int> asked = 0;
  PlayedServer server([&](Peer& peer, const std::string& path) {
    // Addresses under /fails get no reply. The others get a page whose title is its own path,
    // which is compared further down. The count rises after sending, so a count above zero means
    // that the reply has gone out.
    if (!path.starts_with("/fails")) peer.send(reply(html, "<title>" + path + "</title>"));
    ++asked;
  });
  BrowserHost host;
  ASSERT_TRUE(host.open());
  for (int round = 0; round < 60; ++round) {
    ASSERT_TRUE(host.show(server.address("/a")));
    ASSERT_TRUE(host.show(server.address("/b")));
    // The requests for /a and /b were counted as well and would end the wait below too early.
    asked = 0;
    // Even rounds fail and odd ones succeed: round 10 asks for /fails10 and goes back 3 ms after
    // the request, round 11 asks for /comes11 and waits 3.3 ms.
    host.go(server.address((round % 2 ? "/comes" : "/fails") + std::to_string(round)));
    ASSERT_TRUE(platform::test::pumpUntil([&] { return asked > 0; }));
    const auto end = std::chrono::steady_clock::now() + std::chrono::microseconds(round * 300);
    while (std::chrono::steady_clock::now() < end) platform::test::pump();
    host.events.clear();
    host.browser->GoBack();
    ASSERT_TRUE(platform::test::pumpUntil([&] {
      // Both are right. If the third page isn't in the history yet, Back leads from /b to /a; if
      // it has just got there, Back leads to /b.
      return std::ranges::any_of(host.texts(DISPID_DOCUMENTCOMPLETE), [&](const auto& shown) {
        return shown == server.address("/a") || shown == server.address("/b");
      });
    })) << host.location();
    // The event alone isn't enough: the document on show must be one of the two as well, and not
    // the page that was coming.
    ASSERT_TRUE(platform::test::pumpUntil([&] {
      return host.title() == "/a" || host.title() == "/b";
    })) << host.title();
  }
}

// The failed address and its error page count as one step. If Back led only from the one to the
// other, the failure would come up again and the person could not get out.
TEST(Navigation, BackLeadsOutOfAFailure) {
  LocalSocket closed(SOCK_STREAM);
  WebServer server;
  server.write("a.htm", "Here");
  BrowserHost host;
  ASSERT_TRUE(host.open());
  ASSERT_TRUE(host.show(server.address("/a.htm")));
  ASSERT_TRUE(host.show("http://127.0.0.1:" + std::to_string(closed.port()) + "/x"));
  host.browser->GoBack();
  EXPECT_TRUE(
      platform::test::pumpUntil([&] { return host.location() == server.address("/a.htm"); }));
}

TEST(Navigation, ARefusedFirstPageSaysSo) {
  BrowserHost host;
  ASSERT_TRUE(host.open());
  // With no earlier page to stay on, a page about the cancelling is shown, with the refused
  // address behind its #. It appears although the host goes on refusing.
  host.refuses = [](IDispatch*, const std::string&) { return true; };
  host.go("http://localhost/");
  ASSERT_TRUE(host.waitFor(DISPID_DOCUMENTCOMPLETE));
  CComBSTR own;
  host.document()->get_URL(&own);
  EXPECT_THAT(own.text(), HasSubstr("/navcancl.htm#http://localhost/"));
}

TEST(Navigation, EndsWhenItIsStopped) {
  WebServer server;
  server.write("a.htm", "<p id=p>Here");
  BrowserHost host;
  ASSERT_TRUE(host.open());
  ASSERT_TRUE(host.show(server.address("/a.htm")));
  // Puts the focus into the page, so that the Escape key of the second round arrives there.
  platform::test::click(host.placeOf("p"));
  for (const bool byKey : {false, true}) {
    host.events.clear();
    host.go(server.address("/hang"));
    // Waits until the load is under way, as otherwise there would be nothing to stop.
    ASSERT_TRUE(host.waitFor(DISPID_DOWNLOADBEGIN));
    EXPECT_TRUE(host.isBusy());
    if (byKey)
      platform::test::pressKey(VK_ESCAPE);
    else
      host.browser->Stop();
    ASSERT_TRUE(host.waitFor(DISPID_DOWNLOADCOMPLETE)) << byKey;
    EXPECT_FALSE(host.isBusy());
    // Stopping ends the download, but it must not pass for a page that was completed.
    EXPECT_EQ(host.count(DISPID_DOCUMENTCOMPLETE), 0u);
  }
  EXPECT_TRUE(host.show(server.address("/a.htm")));
}

// What is loaded again is no navigation, but what the person does meanwhile is one.
TEST(Navigation, DuringARefreshTheHostIsAskedAndToldOfAllElse) {
  WebServer server;
  // The picture never arrives, so a load of this page stays unfinished and leaves time to do
  // something during the refresh.
  const std::string page = "<img src=/hang><a id=next href=b.htm>";
  server.write("a.htm", page + "Next</a>");
  server.write("b.htm", "B");
  BrowserHost host;
  ASSERT_TRUE(host.open());
  host.go(server.address("/a.htm"));
  // The page is there at this point, but its completion can't be awaited while the picture hangs.
  ASSERT_TRUE(host.waitFor(DISPID_NAVIGATECOMPLETE2));
  host.browser->Stop();
  ASSERT_TRUE(host.waitFor(DISPID_DOWNLOADCOMPLETE));

  host.events.clear();
  // The changed text tells the page loaded again from the old one, so the click below surely falls
  // into the refresh.
  server.write("a.htm", page + "Again</a>");
  host.browser->Refresh();
  ASSERT_TRUE(platform::test::pumpUntil([&] { return host.textOf("next") == "Again"; }));
  // The question is all that matters here. Refused, the link leaves the page where it is for the
  // rounds below.
  host.refuses = [](IDispatch*, const std::string&) { return true; };
  host.click("next");
  EXPECT_TRUE(host.waitFor(DISPID_BEFORENAVIGATE2, server.address("/b.htm")));
  host.refuses = nullptr;

  // Whether the refresh is stopped or gives way.
  for (const bool isStopped : {true, false}) {
    host.browser->Refresh();
    if (isStopped) host.browser->Stop();
    ASSERT_TRUE(host.show(server.address("/b.htm?" + std::to_string(isStopped))));
    // The new page must be told as a navigation of its own, not be taken for a part of the refresh
    // that it interrupts.
    EXPECT_EQ(host.texts(DISPID_NAVIGATECOMPLETE2).back(), host.location());
    ASSERT_TRUE(host.waitFor(DISPID_DOWNLOADCOMPLETE));
  }
}

// As sites do that change their page by script.
TEST(Navigation, AScriptMayChangeTheAddressWithoutALoad) {
  WebServer server;
  server.write("a.htm",
               "<p id=p onclick=\"history.pushState({}, '', 'shop/list?page=2')\">More</p>");
  BrowserHost host;
  ASSERT_TRUE(host.open());
  ASSERT_TRUE(host.show(server.address("/a.htm")));
  host.click("p");
  // Told like any navigation, though nothing is loaded: the relative address is only completed
  // against that of the page.
  ASSERT_TRUE(host.waitFor(DISPID_NAVIGATECOMPLETE2, server.address("/shop/list?page=2")));
  EXPECT_EQ(host.location(), server.address("/shop/list?page=2"));
  host.browser->GoBack();
  ASSERT_TRUE(host.waitFor(DISPID_DOCUMENTCOMPLETE, server.address("/a.htm")));
  EXPECT_EQ(host.textOf("p"), "More");
  EXPECT_EQ(std::ranges::count(server.requests(), "/a.htm", &WebServer::Request::path), 1);
}

// Mail addresses, and what else the registry knows.
TEST(Navigation, AddressesOfOtherProgramsOpenThereOnceThePersonWantsIt) {
  // Static, so that the opener and the conditions below can use it without capturing anything.
  static std::vector<std::string> opened;
  platform::setHostOpener([](const std::string& what) {
    opened.push_back(what);
    return true;
  });
  WebServer server;
  server.write("a.htm",
               "<title>A</title><a id=m href='mailto:anne@example.org?subject=Hi'>Write</a>"
               "<script>setTimeout(() => { location = 'mailto:nobody@example.org';"
               " setTimeout(() => document.title = 'Tried', 300) })</script>");
  BrowserHost host;
  ASSERT_TRUE(host.open());
  ASSERT_TRUE(host.show(server.address("/a.htm")));
  // The script sets this title 300 ms after its own attempt, so by now a mail program would have
  // been called if a page could do that by itself.
  ASSERT_TRUE(host.waitFor(DISPID_TITLECHANGE, "Tried"));
  EXPECT_THAT(opened, testing::IsEmpty());
  host.click("m");
  EXPECT_TRUE(platform::test::pumpUntil([] { return !opened.empty(); }));
  EXPECT_THAT(opened, ElementsAre("mailto:anne@example.org?subject=Hi"));
  // An address given by the host counts as a wish as much as the click does. In both cases the
  // page stays, and the browser must not remain busy with a load that never comes.
  host.go("mailto:bert@example.org");
  EXPECT_TRUE(platform::test::pumpUntil([] { return opened.size() > 1; }));
  EXPECT_EQ(opened.back(), "mailto:bert@example.org");
  EXPECT_EQ(host.location(), server.address("/a.htm"));
  EXPECT_TRUE(platform::test::pumpUntil([&] { return !host.isBusy(); }));
}

// The suite has programs that a link may start, such as its setup.
TEST(Navigation, NoPageStartsAProgramWithoutAQuestion) {
  constexpr char program[] = "C:\\helperapp.exe";
  std::ofstream(platform::hostPath(program)) << "It never starts.";
  HKEY key;
  RegCreateKeyEx(HKEY_CLASSES_ROOT, "qvahelper", 0, nullptr, 0, KEY_ALL_ACCESS, nullptr, &key,
                 nullptr);
  // On Windows a value of this name marks a key as an address scheme, and the command set below
  // says which program opens it.
  RegSetValueEx(key, "URL Protocol", 0, REG_SZ, reinterpret_cast<const BYTE*>(""), 1);
  RegCloseKey(key);
  RegSetValue(HKEY_CLASSES_ROOT, "qvahelper\\shell\\open\\command", REG_SZ, program, 0);
  WebServer server;
  // The script tries it without a click in two ways, by its own location and by a new frame, and
  // changes the title when both have had 300 ms.
  server.write("a.htm",
               "<title>A</title><a id=s href='qvahelper:setup'>Win a car</a><script>"
               "setTimeout(() => { location = 'qvahelper:uninstall'; const frame ="
               " document.createElement('iframe'); frame.src = 'qvahelper:uninstall';"
               " document.body.append(frame); setTimeout(() => document.title = 'Tried', 300) })"
               "</script>");
  BrowserHost host;
  ASSERT_TRUE(host.open());
  ASSERT_TRUE(host.show(server.address("/a.htm")));
  ASSERT_TRUE(host.waitFor(DISPID_TITLECHANGE, "Tried"));
  EXPECT_THAT(platform::test::opened(), testing::IsEmpty()) << "not even a question";
  // The answer is laid ready before the click, as the question comes up while events are being
  // pumped.
  platform::test::answer("qvahelper:setup", IDNO);
  host.click("s");
  EXPECT_TRUE(platform::test::pumpUntil([] {
    const auto opened = platform::test::opened();
    return !opened.empty() && !opened.back().open;
  }));
  // One question and nothing after it: a No isn't followed by a second message.
  EXPECT_EQ(platform::test::opened().size(), 1u);
}

// As maps do while they are moved.
TEST(Navigation, LeavesAPageThatChangesItsAddressAllTheTime) {
  WebServer server;
  server.write("map.htm",
               "<title>Map</title><script>let i = 0; setInterval(() => {"
               " history.replaceState(0, '', '?' + i++); }, 5)</script>");
  server.write("b.htm", "<title>B</title><p id=p>B</p>");
  BrowserHost host;
  ASSERT_TRUE(host.open());
  for (int i = 0; i < 10; ++i) {
    host.go(server.address("/map.htm"));
    // Waits for the title, as the address no longer is the one asked for: the script replaces it
    // every 5 ms with ?0, ?1 and so on. Such a change must not cancel the host's next navigation.
    ASSERT_TRUE(platform::test::pumpUntil([&] { return host.title() == "Map"; })) << i;
    host.go(server.address("/b.htm"));
    ASSERT_TRUE(platform::test::pumpUntil([&] { return host.textOf("p") == "B"; }))
        << i << " " << host.title();
  }
}

// As somebody who pages through mails and sites faster than they load.
TEST(Navigation, TheLastWishCountsHoweverFastTheyCome) {
  WebServer server;
  // 3.htm consists of this and never finishes by itself, so it has to be abandoned while still
  // loading.
  const std::string picture = "<img src=/hang><img src=a.gif>";
  for (const char* const name : {"0.htm", "1.htm", "2.htm"})
    server.write(name, "<title>" + std::string(name) + "</title><p id=p>" + name + "</p>");
  server.write("3.htm", picture);
  std::ofstream(platform::hostPath("C:\\mail.htm")) << "<p id=p>mail</p>";
  char folder[MAX_PATH];
  GetTempPath(MAX_PATH, folder);
  // GetTempPath ends its result with a backslash, so the name can follow directly.
  const std::string mail = std::string(folder) + "body.htm";
  std::ofstream(platform::hostPath(mail)) << "<p id=p>body</p>";
  // Web pages and local files alternate, as the two arrive in different ways and at different
  // speed.
  const std::vector<std::string> places = {
      server.address("/0.htm"), server.address("/3.htm"), mail,
      server.address("/1.htm"), "C:\\mail.htm",           server.address("/2.htm")};
  BrowserHost host;
  ASSERT_TRUE(host.open());
  for (int round = 0; round < 20; ++round) {
    for (int i = 0; i < 4; ++i) {
      // Steps of 5 through 6 places never repeat one within a round. Round 1 takes places 1, 0, 5
      // and 4.
      host.go(places[static_cast<std::size_t>(round * 7 + i * 5) % places.size()]);
      // Pauses from 0 to 49 ms, so that the pages are interrupted at ever other moments. Round 10
      // waits 0, 30, 10 and 40 ms.
      const DWORD start = GetTickCount(), pause = static_cast<DWORD>(round * i * 3 % 50);
      while (GetTickCount() - start < pause) platform::test::pump();
    }
    const std::string last = std::to_string(round % 3) + ".htm";
    ASSERT_TRUE(host.show(server.address("/" + last + "?" + std::to_string(round)))) << round;
    ASSERT_EQ(host.textOf("p"), last) << round;
    // None of the loads given up on the way may still keep the browser busy.
    ASSERT_FALSE(host.isBusy()) << round;
  }
}

TEST(Navigation, APageThatBreaksOffIsShownAsFarAsItCame) {
  LocalSocket listening(SOCK_STREAM);
  ::listen(listening.number(), 5);
  // Keeps the connection open until the beginning of the page has been seen.
  std::promise<void> isShown;
  std::thread server([&] {
    Peer peer(::accept(listening.number(), nullptr, nullptr));
    // Reads the request up to the blank line that ends its headers.
    while (peer.receive('\n').size() > 1) {
    }
    // Announces 9999 bytes and sends far fewer, so the end of the connection is a break in the
    // middle of the page and not its regular end.
    peer.send(
        "HTTP/1.1 200 OK\r\nContent-Type: text/html; charset=utf-8\r\nContent-Length: 9999\r\n\r\n"
        "<p id=p>Begun</p><title>Half</title>");
    isShown.get_future().wait();
  });
  BrowserHost host;
  ASSERT_TRUE(host.open());
  const std::string address = "http://127.0.0.1:" + std::to_string(listening.port()) + "/";
  host.go(address);
  // An EXPECT, so that the test goes on if the title doesn't come: the server's thread waits for
  // the promise and must be joined.
  EXPECT_TRUE(host.waitFor(DISPID_TITLECHANGE, "Half"));
  isShown.set_value();
  EXPECT_TRUE(host.waitFor(DISPID_DOCUMENTCOMPLETE, address));
  server.join();
  EXPECT_EQ(host.textOf("p"), "Begun");
}

TEST(Navigation, OnlyCertificatesOfKnownAuthoritiesAreTrusted) {
  WebServer server;
  server.write("a.htm", "<title>Safe</title>");
  BrowserHost host;
  ASSERT_TRUE(host.open());
  ASSERT_TRUE(host.show(server.secureAddress("/a.htm")));
  EXPECT_EQ(host.title(), "The site cannot be trusted");
  // The connection has to end at the certificate, before the request with its path goes out.
  EXPECT_FALSE(server.wasAsked("/a.htm"));
  savePicture(host.m_hWnd, "html-certificate");
}
TEST(Navigation, AKnownAuthoritysPagesAreShown) {
  WebServer server;
  // The one difference from the test before: the same page at the same kind of address is shown
  // once its authority is known.
  server.trustAuthority();
  server.write("a.htm", "<title>Safe</title>");
  BrowserHost host;
  ASSERT_TRUE(host.open());
  ASSERT_TRUE(host.show(server.secureAddress("/a.htm")));
  EXPECT_EQ(host.title(), "Safe");
}

TEST(Navigation, LinksToFileServersSayThatTheyLeadNowhere) {
  WebServer server;
  server.write("a.htm", "<a id=f href='ftp://127.0.0.1/pub/a.zip'>File</a>");
  BrowserHost host;
  ASSERT_TRUE(host.open());
  ASSERT_TRUE(host.show(server.address("/a.htm")));
  host.events.clear();
  // Without a screen the toolkit complains when it is to start another program.
  static std::atomic<bool> isPassedOn = false;
  const auto before =
      qInstallMessageHandler([](QtMsgType, const QMessageLogContext&, const QString& text) {
        if (text.contains("openUrl")) isPassedOn = true;
      });
  host.click("f");
  ASSERT_TRUE(host.waitFor(DISPID_DOCUMENTCOMPLETE));
  qInstallMessageHandler(before);
  EXPECT_FALSE(isPassedOn) << "to the desktop's other browser";
  EXPECT_EQ(host.title(), "The page cannot be displayed");
  // As with other failures, the location names the address that was wanted, and Back leads to the
  // page with the link.
  EXPECT_EQ(host.location(), "ftp://127.0.0.1/pub/a.zip");
  host.browser->GoBack();
  EXPECT_TRUE(
      platform::test::pumpUntil([&] { return host.location() == server.address("/a.htm"); }));
}

TEST(Navigation, ATitleStaysAsItIs) {
  WebServer server;
  BrowserHost host;
  ASSERT_TRUE(host.open());
  // The last two begin like a path with a drive letter and must not be shortened or changed as
  // one.
  for (const std::string title : {"A", "C: the language", "D:"}) {
    server.write("page.htm", "<title>" + title + "</title>Text");
    // The page is rewritten under the same name, and the title's length, 1, 15 or 2, gives each
    // version an address of its own.
    ASSERT_TRUE(host.show(server.address("/page.htm?" + std::to_string(title.size()))));
    EXPECT_EQ(host.title(), title);
  }
}

}  // namespace
