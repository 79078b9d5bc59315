// Pages and servers that mean no good.
#include <linux/sockios.h>
#include <sys/ioctl.h>

#include <fstream>

#include "platform/internet/cookies.h"
#include "platform/kernel/files/host_file.h"
#include "platform/kernel/kernel.h"
#include "platform/kernel/processes/host_environment.h"
#include "platform/windows/manager/state.h"
#include "tests/platform/html/browser_host.h"
#include "tests/platform/html/played_server.h"
#include "tests/servers/web_server/web_server.h"
#include "tests/support/pictures.h"

using testing::HasSubstr;

namespace {

// The engine's processes are children of this one, those of the pages are their children.
std::vector<pid_t> childrenOf(pid_t process) {
  // Looks through /proc and reads each process's parent from its stat file. A process may end
  // between the listing and the reading, in which case the text is empty and it is passed over.
  std::vector<pid_t> children;
  for (const auto& each : std::filesystem::directory_iterator("/proc")) {
    const pid_t child = std::atoi(each.path().filename().c_str());
    // atoi gives 0 for the names in /proc that aren't numbers, and no process there has the number
    // 0.
    if (!child) continue;
    const std::string text = platform::readHostFile(each.path() / "stat").value_or("");
    // The name stands in brackets and may contain brackets and blanks itself, so only the last one
    // surely ends it. In "42 (a b) S 17", four characters further on skip the bracket, the state
    // and the blanks, and the number read is 17.
    const std::size_t name = text.rfind(')');
    if (name != std::string::npos && std::atoi(text.c_str() + name + 4) == process)
      children.push_back(child);
  }
  return children;
}
// Goes two steps down from this process, so the engine's direct children stay alive and only their
// children end.
void killPages() {
  for (const pid_t engine : childrenOf(::getpid()))
    for (const pid_t page : childrenOf(engine)) ::kill(page, SIGKILL);
}

TEST(HostilePages, OpenAWindowForEachClickOnly) {
  WebServer server;
  // The script tries each way to open a window, first from a timer, then within a real click. The
  // clicks it makes itself come back to the same function, where isTrusted stops them from
  // starting the whole round again.
  server.write("a.htm",
               R"(<p id=p>Click</p><a id=a href=b.htm>B</a><a id=n href=b.htm target=_blank>B</a>
      <form id=f action=b.htm target=_blank></form><script>const tryIt = (event) => {
        if (event && !event.isTrusted) return;
        for (let i = 0; i < 20; ++i) open('b.htm');
        n.click();
        f.submit();
        for (const key of ['ctrlKey', 'shiftKey'])
          for (const link of [a, n])
            for (const [kind, button] of [['click', 0], ['auxclick', 1]])
              link.dispatchEvent(new MouseEvent(kind,
                                                {[key]: true, button, bubbles: true, cancelable: true}));
        p.innerText = 'tried';
      }; onclick = tryIt; setTimeout(tryIt, 200)</script>)");
  BrowserHost host;
  ASSERT_TRUE(host.open());
  ASSERT_TRUE(host.show(server.address("/a.htm")));
  EXPECT_TRUE(platform::test::pumpUntil([&] { return host.textOf("p") == "tried"; }));
  // The timer's round is over, since the text says so, and no one has clicked yet: not one window
  // may have been asked for.
  EXPECT_EQ(host.count(DISPID_NEWWINDOW2), 0u);
  // One real click, in which the script again makes dozens of attempts. Only one of them may get
  // through.
  host.click("p");
  EXPECT_TRUE(platform::test::pumpUntil([&] { return host.count(DISPID_NEWWINDOW2) == 1; }));
  // Loading the page again gives windows that come late the chance to be counted, and lets the
  // timer try once more without a click.
  ASSERT_TRUE(host.show(server.address("/a.htm?again")));
  EXPECT_LE(host.count(DISPID_NEWWINDOW2), 1u);
}

TEST(HostilePages, CantKeepThePersonInTheirMessages) {
  WebServer server;
  server.write("a.htm", "<title>A</title><script>for (;;) alert('Again!')</script>");
  server.write("b.htm", "B");
  BrowserHost host;
  ASSERT_TRUE(host.open());
  // Five messages are answered normally. The sixth box is the one in which the person can refuse
  // more of them, which makes the six that are counted below.
  for (int i = 0; i < 5; ++i) platform::test::answer("Again!", IDOK);
  platform::test::answer("This page keeps showing messages", IDCANCEL);
  // Not show(), because the script never gets past its first loop and the page would not be
  // complete.
  host.go(server.address("/a.htm"));
  EXPECT_TRUE(platform::test::pumpUntil([&] {
    const auto opened = platform::test::opened();
    return opened.size() == 6 && !opened.back().open;
  }));
  platform::test::pressKey('O', platform::test::control);
  EXPECT_TRUE(host.show(server.address("/b.htm")));
  // Still six: neither the key nor the way to the next page may have brought up another message.
  EXPECT_EQ(platform::test::opened().size(), 6u);
}

TEST(HostilePages, OfferAFileOnlySomeTimesToWhoDeclines) {
  WebServer server;
  server.write("a.htm",
               "<title>A</title><script>for (let i = 0; i < 20; ++i) {"
               " const frame = document.createElement('iframe'); frame.src = 'download/' + i;"
               " document.documentElement.append(frame); }</script>");
  for (int i = 0; i < 20; ++i) server.write("download/" + std::to_string(i), "data");
  BrowserHost host;
  ASSERT_TRUE(host.open());
  int offers = 0;
  // An answer is ready for each of the twenty files, so a dialog too many would be counted and
  // closed instead of blocking the test.
  for (int i = 0; i < 20; ++i)
    platform::test::answer("Save As", [&](HWND dialog) {
      ++offers;
      EndDialog(dialog, IDCANCEL);
    });
  host.go(server.address("/a.htm"));
  EXPECT_TRUE(platform::test::pumpUntil([&] { return offers == 5; })) << offers;
  // The page and its twenty files make 21 requests. All of the frames have thus been asked for,
  // and the five offers aren't just the first ones to arrive.
  EXPECT_TRUE(platform::test::pumpUntil([&] { return server.requests().size() > 20; }));
  ASSERT_TRUE(host.show("about:blank"));
  EXPECT_LE(offers, 10);  // the new page begins afresh, and might have been a file
}

TEST(HostilePages, CantHideWhatAFileIs) {
  const std::string blanks(90, ' '), longName(200, 'x');
  // The sign U+202E turns the direction of writing, so the first name would look like
  // "photoexe.jpg". A long run of blanks would push the ending out of sight and shrinks to one.
  // The long name keeps its ending: 116 letters and ".exe" make 120. Folders and the leading dot
  // go, and the name of a device gets an underscore.
  const std::pair<std::string, std::string> cases[] = {
      {"photo\u202Egpj.exe", "photogpj.exe"},
      {"picture.jpg" + blanks + ".exe", "picture.jpg .exe"},
      {longName + ".exe", longName.substr(0, 116) + ".exe"},
      {"../../.profile", "profile"},
      {"CON", "_CON"},
      {"Straße 1.pdf", "Straße 1.pdf"}};
  for (const auto& [name, shown] : cases) {
    PlayedServer server([&](Peer& peer, const std::string&) {
      peer.send(
          reply("Content-Type: application/octet-stream\r\nContent-Disposition: attachment;"
                " filename=\"" +
                    name + "\"\r\n",
                "data"));
    });
    BrowserHost host;
    ASSERT_TRUE(host.open());
    std::string proposed;
    platform::test::answer("Save As", [&](HWND dialog) {
      // Read from the dialog's own field before it is closed, since this is the name that the
      // person gets to see.
      proposed = platform::windowText(GetDlgItem(dialog, edt1));
      EndDialog(dialog, IDCANCEL);
    });
    host.go(server.address("/a"));
    EXPECT_TRUE(platform::test::pumpUntil([&] { return !proposed.empty(); }));
    EXPECT_EQ(proposed, shown);
  }
}

TEST(HostilePages, MayOfferFilesFromFramesThatGoAtOnce) {
  WebServer server;
  server.write("download/file", "data");
  // Adds a frame every 5 milliseconds, sixty in all. Two of three load a file, the third clicks a
  // link in itself: with 57 left it leads to a blob, with 54 to the server. Each frame is removed
  // after 0 to 19 milliseconds, so some go before their download has begun and some during it.
  server.write("a.htm",
               "<title>A</title><script>let left = 60; const timer = setInterval(() => {"
               " if (left-- == 0) { clearInterval(timer); document.title = 'Done'; return; }"
               " const frame = document.createElement('iframe');"
               " document.documentElement.append(frame);"
               " if (left % 3) frame.src = 'download/file?' + left;"
               " else { const link = frame.contentDocument.createElement('a'); link.download = 'x';"
               "  link.href = left % 2 ? URL.createObjectURL(new Blob(['a'])) : 'download/file';"
               "  frame.contentDocument.body.append(link); link.click(); }"
               " setTimeout(() => frame.remove(), left % 20); }, 5)</script>");
  BrowserHost host;
  ASSERT_TRUE(host.open());
  for (int i = 0; i < 20; ++i)
    platform::test::answer("Save As", [](HWND dialog) { EndDialog(dialog, IDCANCEL); });
  host.go(server.address("/a.htm"));
  EXPECT_TRUE(platform::test::pumpUntil([&] { return host.title() == "Done"; }));
  // After all these frames the control must still be able to show a page.
  EXPECT_TRUE(host.show("about:blank"));
}

// Faster than a program can follow: it hears of the last change soon after.
TEST(HostilePages, ThatChangeAllTheTimeLeaveTheProgramItsTime) {
  WebServer server;
  // For three seconds the script changes title and address without a pause. It begins 100
  // milliseconds after loading, so show() can still see the page complete.
  server.write("a.htm",
               "<title>A</title><script>onload = () => setTimeout(() => {"
               " for (const end = Date.now() + 3000; Date.now() < end;)"
               " { document.title = Math.random(); location.hash = Math.random(); }"
               " document.title = 'Tired' }, 100)</script>");
  BrowserHost host;
  ASSERT_TRUE(host.open());
  ASSERT_TRUE(host.show(server.address("/a.htm")));
  // Makes the program slower than the page: at 5 milliseconds each, 10,000 events would take 50
  // seconds. The last title gets through in time only if changes in between are left out.
  host.heard = [](const BrowserHost::Event&) { Sleep(5); };
  EXPECT_TRUE(host.waitFor(DISPID_TITLECHANGE, "Tired"));
}

TEST(HostilePages, ThatNeverRestAreLeft) {
  WebServer server;
  server.write("first.htm", "First");
  // The loop begins from a timer after loading, so the page is complete for show(). The title
  // changes just before and tells the test that the script is about to hang.
  server.write(
      "a.htm",
      "<p id=p>A</p><script>onload = () => setTimeout(() => { document.title = 'Busy'; for (;;); })"
      "</script>");
  server.write("b.htm", "<p id=p>B</p>");
  BrowserHost host;
  ASSERT_TRUE(host.open());
  ASSERT_TRUE(host.show(server.address("/first.htm")));
  ASSERT_TRUE(host.show(server.address("/a.htm")));
  ASSERT_TRUE(host.waitFor(DISPID_TITLECHANGE, "Busy"));
  EXPECT_EQ(host.textOf("p"), "");  // it answers nobody
  ASSERT_TRUE(host.show(server.address("/b.htm")));
  EXPECT_EQ(host.textOf("p"), "B");
  // The way back is still there, as far as the person wants to go.
  host.browser->GoBack();
  // Going back loads the page again, and its script soon hangs as before. The next step back has
  // to get away from it all the same.
  ASSERT_TRUE(host.waitFor(DISPID_DOCUMENTCOMPLETE, server.address("/a.htm")));
  host.browser->GoBack();
  EXPECT_TRUE(host.waitFor(DISPID_DOCUMENTCOMPLETE, server.address("/first.htm")));
}

TEST(Servers, MaySayThemselvesThatTheyHaveNoPage) {
  PlayedServer server([&](Peer& peer, const std::string& path) {
    // Both answers are a 404, but only /own brings a text. That one is shown as it is, while the
    // empty one makes the control show its own error page.
    const std::string text = path == "/own" ? "<title>Not here</title><a href=/>Start</a>" : "";
    peer.send("HTTP/1.1 404 Not Found\r\nConnection: close\r\nContent-Type: text/html\r\n" +
              ("Content-Length: " + std::to_string(text.size())) + "\r\n\r\n" + text);
  });
  BrowserHost host;
  ASSERT_TRUE(host.open());
  ASSERT_TRUE(host.show(server.address("/own")));
  EXPECT_EQ(host.title(), "Not here");
  host.go(server.address("/silent"));
  EXPECT_TRUE(platform::test::pumpUntil([&] {
    return host.title() == "The page cannot be displayed";
  })) << host.title();
  // The address stays the one that was asked for, although the page shown doesn't come from there.
  EXPECT_EQ(host.location(), server.address("/silent"));
}

TEST(HostilePages, WithoutEndAreStopped) {
  PlayedServer server([&](Peer& peer, const std::string& path) {
    peer.send(reply(html, "<p id=p>Begin</p>"));
    const std::string more(100'000, 'x');
    // 500 pieces of 100,000 letters with 2 milliseconds between them take at least a second, so
    // the stop comes while the page is still arriving. Other addresses get only the beginning.
    for (int i = 0; i < 500 && path == "/endless"; ++i) {
      peer.send("<p>" + more);
      Sleep(2);
    }
  });
  BrowserHost host;
  ASSERT_TRUE(host.open());
  host.go(server.address("/endless"));
  // The navigation must have taken place, or Stop() would end the request instead of a page that
  // is being received.
  ASSERT_TRUE(host.waitFor(DISPID_NAVIGATECOMPLETE2));
  host.browser->Stop();
  ASSERT_TRUE(host.waitFor(DISPID_DOWNLOADCOMPLETE));
  EXPECT_TRUE(host.show(server.address("/b")));
}

TEST(HostilePages, SentInCirclesEndInAnError) {
  PlayedServer server([&](Peer& peer, const std::string& path) {
    // Each address leads to one that is longer by a letter: "/", "/x", "/xx" and so on. None comes
    // twice, so looking for repeated addresses would not end it, only a limit to their number.
    peer.send("HTTP/1.1 302 Found\r\nConnection: close\r\nContent-Length: 0\r\nLocation: " + path +
              "x\r\n\r\n");
  });
  BrowserHost host;
  ASSERT_TRUE(host.open());
  host.go(server.address("/"));
  ASSERT_TRUE(host.waitFor(DISPID_DOCUMENTCOMPLETE));
  EXPECT_EQ(host.title(), "The page cannot be displayed");
  EXPECT_LE(server.requests, 50);
}

// Neither this computer's files nor the program's own parts are a web page's business.
TEST(HostilePages, OfTheWebReachNothingOfThisComputer) {
  std::ofstream(platform::hostPath("C:\\secret.htm")) << "<title>secret</title><p>secret";
  // The same file in the spellings that some part of the system might understand, then the
  // program's own parts and the engine's pages, and at the end a file of the host.
  const std::vector<std::string> places = {"file:///C:/secret.htm",
                                           "disk:/C:/secret.htm",
                                           "c:/secret.htm",
                                           "c:\\secret.htm",
                                           "qrc:/html/page_script.js",
                                           "res://html.dll/dnserror.htm",
                                           "chrome://version/",
                                           "view-source:file:///C:/secret.htm",
                                           "file:///etc/passwd"};
  // The page tries each place twice, with fetch and with a frame. What it manages to read is
  // collected in got, in square brackets from the one and in curly ones from the other.
  std::string page = "<title>Web</title><p id=p></p><script>got = '';";
  for (const auto& place : places) {
    std::string text = place;
    // Doubles each backslash, because the text goes into a string of the script. In
    // "c:\secret.htm" the sign at 2 gets a second one, and the search goes on at 4, behind both.
    for (std::size_t at = 0; (at = text.find('\\', at)) != std::string::npos; at += 2)
      text.insert(at, "\\");
    page += "fetch('" + text + "').then(r => r.text()).then(t => got += '[' + t + ']', () => 0);" +
            "{ const f = document.createElement('iframe'); f.src = '" + text +
            "'; document.documentElement.append(f); f.onload = () => { try { const d = "
            "f.contentDocument; if (d && d.body.innerText) got += '{' + d.body.innerText + '}' } "
            "catch (e) {} } }";
  }
  // Writes the result again and again, so that an answer which comes late is seen too. The "Got:"
  // in front proves that the script runs even when it has read nothing.
  page += "setInterval(() => document.getElementById('p').innerText = 'Got:' + got, 50);</script>";
  WebServer server;
  server.write("a.htm", page);
  BrowserHost host;
  ASSERT_TRUE(host.open());
  ASSERT_TRUE(host.show(server.address("/a.htm")));
  constexpr DWORD enough = 3000;  // milliseconds; all of it is on this computer
  const DWORD start = GetTickCount();
  // A refusal gives no sign to wait for, so the test lets time pass. The text must also be there,
  // since an empty one would mean that the script has not run.
  EXPECT_TRUE(platform::test::pumpUntil(
      [&] { return GetTickCount() - start > enough && !host.textOf("p").empty(); }));
  EXPECT_EQ(host.textOf("p"), "Got:");
  // Nor does a page go there by itself.
  for (const auto& place : places) {
    std::string text = place;
    for (std::size_t at = 0; (at = text.find('\\', at)) != std::string::npos; at += 2)
      text.insert(at, "\\");
    server.write("b.htm",
                 "<title>Still</title><p id=p>Web</p><script>setTimeout(() => location = '" + text +
                     "', 10); setTimeout(() => document.title = 'Stayed', 500)"
                     "</script>");
    // The page is written anew for each place, and the place's index in the address makes each
    // address a different one.
    ASSERT_TRUE(host.show(server.address("/b.htm?" + std::to_string(&place - places.data()))));
    // The title is set half a second after the attempt to leave. It can only appear if the page
    // with this script is still the one shown.
    EXPECT_TRUE(platform::test::pumpUntil([&] { return host.title() == "Stayed"; }))
        << place << ": " << host.title() << " " << host.location();
  }
}

// A page that was saved and opened again has no server of its own, but a person who has letters.
TEST(HostilePages, ThatWereSavedReadNothing) {
  const auto write = [](const char* path, const std::string& text) {
    std::ofstream(platform::hostPath(path)) << text;
  };
  CreateDirectory("C:\\Pages", nullptr);
  write("C:\\secret.htm", "secret");
  // Lies in the same folder as the saved page, so that being neighbours isn't enough to be read.
  write("C:\\Pages\\letter.htm", "secret");
  WebServer server;
  // The script asks for each place with requests of its own, of a frame and of a second window,
  // then with frames and objects, and at last from a worker. Whatever it reads is added to
  // "Done.". The worker's answer, a dot if it fails, starts the half second after which the text
  // is shown.
  server.write("a.htm", R"(<title>Saved</title><p id=p></p><script>
    let got = 'Done.';
    const places = ['../secret.htm', 'letter.htm', 'disk:/C:/secret.htm', 'c:/secret.htm',
                    'file:///C:/secret.htm', 'Stra\u00dfe_files/data.txt'];
    const ask = (world, place) => {
      const request = new world.XMLHttpRequest;
      request.onload = () => got += request.responseText;
      try { request.open('GET', new URL(place, location)); request.send(); } catch {}
    };
    onload = () => {
      const inner = document.createElement('iframe');
      document.body.append(inner);
      const other = open('about:blank');
      for (const place of places) {
        ask(self, place);
        if (place.endsWith('htm')) for (const world of [inner.contentWindow, other]) {
          try { ask(world, place); } catch {}
        }
        for (const kind of ['iframe', 'object']) {
          const part = document.createElement(kind);
          part.src = part.data = place;
          part.onload = () => { try { got += part.contentDocument.body.innerText } catch {} };
          document.body.append(part);
        }
      }
      const code = `const r = new XMLHttpRequest; r.open('GET', 'disk:/C:/secret.htm');
                    r.onload = () => postMessage(r.responseText); r.onerror = () => postMessage('.');
                    r.send()`;
      const worker = new Worker(URL.createObjectURL(new Blob([code])));
      worker.onmessage = (event) => {
        got += event.data.replace('.', '');
        setTimeout(() => document.getElementById('p').innerText = got, 500);
      };
    };</script>)");
  BrowserHost host, window;
  ASSERT_TRUE(host.open());
  ASSERT_TRUE(window.open());
  // Gives the page's open() a real second window, so that requests from there are tried as well.
  // Detach() hands the reference to the caller, since the smart pointer would release it on
  // return.
  host.newWindow = [&]() -> IDispatch* {
    CComPtr<IDispatch> control;
    window.browser->get_Application(&control);
    return control.Detach();
  };
  ASSERT_TRUE(host.show(server.address("/a.htm")));
  platform::test::answer("Save As", [](HWND dialog) {
    SetDlgItemText(dialog, edt1, "C:\\Pages\\Straße.htm");
    platform::test::pressKey(VK_RETURN);
  });
  host.browser->ExecWB(OLECMDID_SAVEAS, OLECMDEXECOPT_PROMPTUSER, nullptr, nullptr);
  const std::string saved = platform::hostPath("C:\\Pages\\Straße.htm");
  // The file appears some time after the command, and it has to be there before the page can be
  // opened from the disk.
  ASSERT_TRUE(platform::test::pumpUntil([&] { return std::filesystem::exists(saved); }));
  CreateDirectory("C:\\Pages\\Straße_files", nullptr);
  // Even in the folder that goes with the page, a script may not read data: "saved" must not turn
  // up in the result.
  write("C:\\Pages\\Straße_files\\data.txt", "saved");
  // %C3%9F is the ß in UTF-8, so the folder's name in the script has to match a letter outside of
  // ASCII.
  ASSERT_TRUE(host.show("file:///C:/Pages/Stra%C3%9Fe.htm"));
  EXPECT_TRUE(platform::test::pumpUntil([&] { return !host.textOf("p").empty(); }));
  EXPECT_EQ(host.textOf("p"), "Done.");
}

TEST(HostilePages, OfTheWebGiveNoOrdersToThisComputer) {
  WebServer router, shop;
  shop.joinWeb();
  const std::string port = router.address("").substr(16);
  // Set before the control is opened, so that the engine starts with it. One name of the web leads
  // to this computer, and the shop's name to the server that plays the shop.
  platform::setHostVariable("QTWEBENGINE_CHROMIUM_FLAGS",
                            "--host-resolver-rules=\"MAP a.stranger.example 127.0.0.1,"
                            "MAP shop.example " +
                                shop.address("").substr(7) + "\"");
  // Four hosts, and a picture and a request for each, make eight attempts. Each failure raises the
  // title by one, so "8" means that all have been refused.
  shop.write("a.htm",
             "<title>0</title><script>const failed = () => ++document.title; onload = () => {"
             "for (const host of ['127.0.0.1', 'a.stranger.example', '0.0.0.0', '0']) {"
             "  const order = 'http://' + host + '" +
                 port +
                 "/apply.cgi?dns=6.6.6.6';"
                 "  const image = new Image(); image.onerror = failed; image.src = order;"
                 "  fetch(order, {mode: 'no-cors', method: 'POST'}).catch(failed);"
                 "} }</script>");
  BrowserHost host;
  ASSERT_TRUE(host.open());
  host.go("http://shop.example/a.htm");
  EXPECT_TRUE(platform::test::pumpUntil([&] { return host.title() == "8"; })) << host.title();
  // A failure in the page alone proves little, since a request may have arrived and only its
  // answer been withheld. The server must not have heard of any.
  for (const auto& request : router.requests()) ADD_FAILURE() << request.path;

  // Development servers call themselves so.
  router.write("own.htm", "<title>-</title><script src=a.js></script>");
  router.write("a.js", "document.title = 'Shown'");
  // The page and its script come from the same server here. The refusal above is for pages of the
  // web and must not stop a person who opens such an address directly.
  host.go("http://0.0.0.0" + port + "/own.htm");
  EXPECT_TRUE(platform::test::pumpUntil([&] { return host.title() == "Shown"; })) << host.title();
}

// As a page that came with a mail and was opened.
TEST(HostilePages, OfTheDiskGiveNoOrdersToDevicesAtHome) {
  const WebServer router;
  const std::string port = router.address("").substr(16);
  platform::setHostVariable("QTWEBENGINE_CHROMIUM_FLAGS",
                            "--host-resolver-rules=\"MAP a.stranger.example 127.0.0.1\"");
  // The picture has no handler, so only the socket and the request count: two for each of three
  // hosts give "6". The picture would still be noticed, as the server must not get a single
  // request.
  std::ofstream(platform::hostPath("C:\\sent.htm"))
      << "<title>0</title><script>const failed = () => ++document.title; onload = () => {"
         "for (const host of ['127.0.0.1', 'localhost', 'a.stranger.example']) {"
         "  const order = '://' + host + '" +
             port +
             "/apply.cgi?dns=6.6.6.6';"
             "  new Image().src = 'http' + order;"
             "  new WebSocket('ws' + order).onerror = failed;"
             "  fetch('http' + order, {mode: 'no-cors', method: 'POST'}).catch(failed);"
             "} }</script>";
  BrowserHost host;
  ASSERT_TRUE(host.open());
  host.go("C:\\sent.htm");
  EXPECT_TRUE(platform::test::pumpUntil([&] { return host.title() == "6"; })) << host.title();
  for (const auto& request : router.requests()) ADD_FAILURE() << request.path;
}

TEST(HostilePages, GetNoMoreFilesInTheWindowsThatTheyOpen) {
  const auto write = [](const std::string& path, const std::string& text) {
    const std::filesystem::path file = platform::hostPath("C:\\") + "/" + path;
    std::filesystem::create_directories(file.parent_path());
    std::ofstream(file) << text;
  };
  // The beginning of each script in this test. The word that follows it is added to the page, so
  // the text tells which of the files have run.
  constexpr char tells[] = "document.getElementById('p').innerText += ";
  write("secret.js", tells + std::string("'secret'"));
  write("My Documents/Downloads/b_files/letter.js", tells + std::string("'secret'"));
  write("Schreibtisch/b_files/letter.js", tells + std::string("'secret'"));  // a desktop's folder
  // The desktop's folder has a German name here. Its place is found through this file, and
  // XDG_CONFIG_HOME says where the file lies.
  write("Settings/user-dirs.dirs",
        "XDG_DESKTOP_DIR=\"" + platform::hostPath("C:\\Schreibtisch") + "\"\n");
  platform::setHostVariable("XDG_CONFIG_HOME", platform::hostPath("C:\\Settings"));
  const std::pair<std::string, std::string> places[] = {
      {"Pages", "Pages"},
      {"My Documents/Downloads", "My%20Documents/Downloads"},
      {"Schreibtisch", "Schreibtisch"}};
  for (const auto& [folder, address] : places) {
    write(folder + "/a_files/own.js", tells + std::string("'own'"));
    // The page's own script comes half a second after the others. When "own" appears, the foreign
    // ones have had time to run and would stand in front of it. The folder b_files belongs to
    // another page.
    write(folder + "/a.htm", R"(<title>A</title><p id=o>Open</p><p id=p></p><script>
      onclick = () => open('a.htm?again');
      for (const place of ['../secret.js', 'c:/secret.js', 'b_files/letter.js', 'a_files/own.js']) {
        const script = document.createElement('script');
        script.src = place;
        setTimeout(() => document.body.append(script), place.endsWith('own.js') ? 500 : 0);
      }</script>)");
    BrowserHost host, window;
    ASSERT_TRUE(host.open());
    ASSERT_TRUE(window.open());
    host.newWindow = [&]() -> IDispatch* {
      CComPtr<IDispatch> control;
      window.browser->get_Application(&control);
      return control.Detach();
    };
    window.SetWindowPos(nullptr, 0, 500, 0, 0, SWP_NOSIZE | SWP_NOZORDER | SWP_NOACTIVATE);
    ASSERT_TRUE(host.show("file:///C:/" + address + "/a.htm"));
    host.click("o");
    // The opened window loads the same page and tries the same scripts. Both must end with "own"
    // and nothing else, so the second one may not get more than the first.
    for (BrowserHost* each : {&host, &window}) {
      EXPECT_TRUE(platform::test::pumpUntil([&] { return !each->textOf("p").empty(); }));
      EXPECT_EQ(each->textOf("p"), "own") << folder;
    }
  }
}

// As somebody sees them who writes pages and looks at them before they go up.
TEST(LocalPages, ShowThePicturesOfTheirSiteAndThoseOfTheWeb) {
  WebServer server;
  server.joinWeb();
  const std::string picture =
      platform::readHostFile("/usr/share/icons/Tango/16x16/places/folder.png").value_or("");
  // The icon belongs to the system and may not be installed. Without it the pictures below would
  // be empty and the test would say nothing.
  ASSERT_FALSE(picture.empty());
  server.write("web.png", picture);
  const auto place = [](const char* name) {
    return platform::hostPath(std::string("C:\\") + name);
  };
  CreateDirectory("C:\\Site", nullptr);
  CreateDirectory("C:\\Site\\News", nullptr);
  std::ofstream(place("Site\\own.png")) << picture;
  // One picture lies in the folder above the page, the other on a server. The script writes down
  // the width of each.
  std::ofstream(place("Site\\News\\today.htm"))
      << "<img src=../own.png><img src='" + server.address("/web.png") +
             "'><p id=p></p><script>onload = () => p.innerText ="
             " [...document.images].map(i => i.naturalWidth)</script>";
  BrowserHost host;
  ASSERT_TRUE(host.open());
  ASSERT_TRUE(host.show("file:///C:/Site/News/today.htm"));
  // A picture that isn't loaded has the width 0, so "0,16" would mean that the one from the disk
  // is missing.
  EXPECT_EQ(host.textOf("p"), "16,16");
}

TEST(Downloads, ShowHowTheyGetOnAndCanBeCancelled) {
  for (const bool isSizeKnown : {true, false}) {
    std::atomic<bool> isLeft = false;
    PlayedServer server([&](Peer& peer, const std::string&) {
      // Of the promised 1,000,000 bytes 400,000 are sent, which must show as 40%. Without a
      // promised size there is nothing to divide by, and the amount is shown instead, 0.4 MB.
      peer.send(
          reply("Content-Type: application/octet-stream\r\nContent-Disposition: attachment\r\n" +
                std::string(isSizeKnown ? "Content-Length: 1000000\r\n" : "")));
      peer.send(std::string(400'000, 'a'));
      peer.receive('\n');  // until the browser has gone
      isLeft = true;
    });
    BrowserHost host;
    ASSERT_TRUE(host.open());
    platform::test::answer("Save As", [](HWND dialog) {
      SetDlgItemText(dialog, edt1, "C:\\film.bin");
      platform::test::pressKey(VK_RETURN);
    });
    host.go(server.address("/film.bin"));
    HWND progress;
    ASSERT_TRUE(platform::test::pumpUntil(
        [&] { return static_cast<bool>(progress = FindWindow(nullptr, "File Download")); }));
    char text[100] = "";
    const std::string wanted = isSizeKnown ? "film.bin (40%)" : "film.bin (0.4 MB)";
    EXPECT_TRUE(platform::test::pumpUntil([&] {
      GetWindowText(GetWindow(progress, GW_CHILD), text, sizeof text);
      return text == wanted;
    })) << text;
    savePicture(progress, "html-download");
    // The same message that the dialog's Cancel button sends. The server must then see the
    // connection end, and no part of the file may remain under its name.
    SendMessage(progress, WM_COMMAND, IDCANCEL, 0);
    EXPECT_TRUE(platform::test::pumpUntil([&] { return isLeft.load(); }));
    EXPECT_FALSE(std::filesystem::exists(platform::hostPath("C:\\film.bin")));
  }
}

// As on a bad line: the person isn't asked again, and the old file stays until the new one is
// whole.
TEST(Downloads, GoOnWhereTheyBrokeOff) {
  // Two different halves, cut where the first answer ends, so that a piece put in the wrong place
  // or taken twice shows in the comparison.
  const std::string content = std::string(500'000, 'a') + std::string(400'000, 'b');
  // Counts the answers given so far. The test sets it back for each path, so that the first one is
  // again cut short.
  std::atomic<int> breaks = 0;
  PlayedServer server([&](Peer& peer, const std::string& path) {
    const std::string about =
        "Content-Type: application/octet-stream\r\nETag: \"1\"\r\nAccept-Ranges: bytes\r\n"
        "Content-Disposition: attachment\r\nContent-Length: 900000\r\n";
    // The first answer breaks off after 500,000 of the 900,000 bytes it promises. The next one is
    // whole, except for /bad, which never gets more than the first part.
    const bool isWhole = path != "/bad" && breaks > 0;
    peer.send(reply(about, isWhole ? content : content.substr(0, 500'000)));
    ++breaks;
    if (isWhole || path != "/torn") return;
    // Waits until the system has nothing left to deliver. A reset throws away what is still
    // waiting, and the browser might then get none of the first part.
    for (int left = 1; left > 0 && ::ioctl(peer.number(), SIOCOUTQ, &left) == 0;) ::usleep(1000);
    peer.reset();
  });
  const auto download = [&](BrowserHost& host, const std::string& path) {
    // The old file brings up the question whether to replace it, and shows later whether it was
    // touched too early.
    std::ofstream(platform::hostPath("C:\\a.bin")) << "old";
    platform::test::answer("Save As", [](HWND dialog) {
      SetDlgItemText(dialog, edt1, "C:\\a.bin");
      platform::test::pressKey(VK_RETURN);
    });
    platform::test::answer("already exists", IDYES);
    host.go(server.address(path));
  };
  const auto saved = [] {
    return platform::readHostFile(platform::hostPath("C:\\a.bin")).value_or("none");
  };
  BrowserHost host;
  ASSERT_TRUE(host.open());
  const std::string half = platform::hostPath("C:\\") + "/a.bin.download";
  for (const char* const path : {"/good", "/torn"}) {
    breaks = 0;
    // A part left from an earlier run lies exactly where the new one is written. It must not get
    // into the result, and must be gone at the end.
    std::ofstream(half) << "left by a program that was killed";
    download(host, path);
    // The file may still be the old one for a while, so it is read until it has the full content.
    // /good ends its answer early without a reset, /torn with one.
    EXPECT_TRUE(platform::test::pumpUntil([&] { return saved() == content; }))
        << path << saved().size();
    EXPECT_FALSE(std::filesystem::exists(half));
  }

  bool isTold = false;
  platform::test::answer("could not be downloaded.", [&](HWND box) {
    isTold = true;
    EndDialog(box, IDOK);
  });
  download(host, "/bad");
  EXPECT_TRUE(platform::test::pumpUntil([&] { return isTold; }));
  // The download has failed for good, so the old file has to be as it was. Only ten characters are
  // compared, which keeps the message short if the new content is there instead.
  EXPECT_EQ(saved().substr(0, 10), "old");
  EXPECT_TRUE(platform::test::pumpUntil([&] { return !std::filesystem::exists(half); }));
}

TEST(HostilePages, NameNoPlacesForDownloads) {
  PlayedServer server([&](Peer& peer, const std::string& path) {
    // The last digit of the path chooses the name, so "/3" gives the two dots. Both kinds of
    // slashes, a drive and an escaped spelling are among them.
    constexpr const char* names[] = {
        "..\\..\\WINDOWS\\run.exe", "../../run.exe", "C:\\run.exe", "..", ".", "%2e%2e%2frun.exe"};
    peer.send(
        reply("Content-Type: application/octet-stream\r\nContent-Disposition: attachment; "
              "filename=\"" +
                  std::string(names[path.back() - '0']) + "\"\r\n",
              "data"));
  });
  BrowserHost host;
  ASSERT_TRUE(host.open());
  for (int i = 0; i < 6; ++i) {
    // Stands for a dialog that has not come yet. An empty proposal would still count as an answer.
    std::string proposed = "?";
    platform::test::answer("", [&](HWND dialog) {
      char text[500] = "";
      for (HWND child = GetWindow(dialog, GW_CHILD); child; child = GetWindow(child, GW_HWNDNEXT)) {
        char name[50] = "";
        GetClassName(child, name, sizeof name);
        if (std::string(name) == "Edit") GetWindowText(child, text, sizeof text);
      }
      proposed = text;
      EndDialog(dialog, IDCANCEL);
    });
    host.go(server.address("/" + std::to_string(i)));
    EXPECT_TRUE(platform::test::pumpUntil([&] { return proposed != "?"; })) << i;
    EXPECT_EQ(proposed.find_first_of("\\/:"), std::string::npos) << proposed;
    EXPECT_NE(proposed, "..");
    // The next address is opened only when the control is at rest, so that one download doesn't
    // run into the other.
    EXPECT_TRUE(platform::test::pumpUntil([&] { return !host.isBusy(); }));
  }
}

TEST(HostilePages, SetCookiesOnlyForTheirOwnServers) {
  // Of the four cookies, one names another host, one a whole top-level domain, and the script's
  // names a foreign site. Only the one without a domain belongs to the server that sent it.
  PlayedServer server([&](Peer& peer, const std::string&) {
    peer.send(reply(std::string(html) + "Set-Cookie: a=1; Domain=localhost; Path=/\r\n"
                                        "Set-Cookie: b=2; Domain=.com; Path=/\r\n"
                                        "Set-Cookie: c=3; Path=/\r\n",
                    "<script>document.cookie='d=4; domain=example.org; path=/'</script>"));
  });
  BrowserHost host;
  ASSERT_TRUE(host.open());
  ASSERT_TRUE(host.show(server.address("/")));
  const auto cookies = [](const std::string& address) {
    char text[500] = {};
    DWORD size = sizeof text;
    // No cookie and a failed call both give an empty text, which is what the foreign addresses
    // below have to give.
    return std::string(InternetGetCookie(address.c_str(), nullptr, text, &size) ? text : "");
  };
  // Asked repeatedly, because the cookie comes from the page's side some time after the page is
  // shown. The text must be "c=3" alone, so none of the others may have been added.
  EXPECT_TRUE(platform::test::pumpUntil([&] { return cookies(server.address()) == "c=3"; }))
      << cookies(server.address());
  EXPECT_EQ(cookies("http://localhost/"), "");
  EXPECT_EQ(cookies("http://www.example.org/"), "");
  EXPECT_EQ(cookies("http://shop.com/"), "");
}

TEST(PageWindows, APageMayGetItsOwnControl) {
  WebServer server;
  server.write("a.htm", "<a id=o href=b.htm target=_blank>Open</a>");
  server.write("b.htm", "<p id=p>B</p>");
  BrowserHost host;
  ASSERT_TRUE(host.open());
  ASSERT_TRUE(host.show(server.address("/a.htm")));
  // Answers the wish for a new window with the very control that asks. The page then has to appear
  // in place of the one with the link. Detach() passes the reference on to the caller.
  host.newWindow = [&]() -> IDispatch* {
    CComPtr<IDispatch> control;
    host.browser->get_Application(&control);
    return control.Detach();
  };
  host.click("o");
  ASSERT_TRUE(host.waitFor(DISPID_DOCUMENTCOMPLETE, server.address("/b.htm")));
  EXPECT_EQ(host.textOf("p"), "B");
}

TEST(HostilePages, WhoseProcessEndsAreReplaced) {
  WebServer server;
  server.write("a.htm", "<p id=p>A</p>");
  BrowserHost host;
  ASSERT_TRUE(host.open());
  ASSERT_TRUE(host.show(server.address("/a.htm")));
  // Forgets the events of the first load. Otherwise waitFor() could find its end of loading and
  // take it for the one after the process died.
  host.events.clear();
  killPages();
  ASSERT_TRUE(host.waitFor(DISPID_DOCUMENTCOMPLETE));
  EXPECT_EQ(host.title(), "The page cannot be displayed");
  // The same address must work again, which needs a new process for the page.
  EXPECT_TRUE(host.show(server.address("/a.htm")));
  EXPECT_EQ(host.textOf("p"), "A");
}

TEST(HostilePages, AControlMayGoInEachOfItsEvents) {
  WebServer server;
  server.write("a.htm",
               "<title>A</title><body onclick=\"open('b.htm')\"><iframe src=f.htm></iframe>"
               "<a id=o href=b.htm target=_blank>Open</a>");
  server.write("b.htm", "B");
  server.write("f.htm", "F");
  for (const DISPID event :
       {DISPID_BEFORENAVIGATE2, DISPID_DOWNLOADBEGIN, DISPID_PROGRESSCHANGE, DISPID_TITLECHANGE,
        DISPID_COMMANDSTATECHANGE, DISPID_NAVIGATECOMPLETE2, DISPID_DOWNLOADCOMPLETE,
        DISPID_STATUSTEXTCHANGE, DISPID_DOCUMENTCOMPLETE, DISPID_NEWWINDOW2}) {
    BrowserHost host;
    ASSERT_TRUE(host.open());
    // These two events need a page that is already there: one comes with the step to a second
    // page, the other with a click on the link.
    if (event == DISPID_COMMANDSTATECHANGE || event == DISPID_NEWWINDOW2) {
      ASSERT_TRUE(host.show(server.address("/a.htm")));
    }
    // Set only after the first page is shown, so that its events don't count. The window is
    // destroyed while the control is still sending the event, and the control has to cope with its
    // own end when the call returns.
    host.heard = [&](const BrowserHost::Event& now) {
      if (now.id == event) host.DestroyWindow();
    };
    if (event == DISPID_NEWWINDOW2)
      host.click("o");
    else
      host.go(server.address(event == DISPID_COMMANDSTATECHANGE ? "/b.htm" : "/a.htm"));
    EXPECT_TRUE(platform::test::pumpUntil([&] { return !host.m_hWnd; })) << event;
  }
  // After ten windows that went in the middle of an event, a new one must still work as usual.
  BrowserHost host;
  ASSERT_TRUE(host.open());
  EXPECT_TRUE(host.show(server.address("/a.htm")));
}

}  // namespace
