// Pages from the temporary folder came from somebody else.
#include <filesystem>
#include <fstream>
#include <regex>

#include "platform/kernel/kernel.h"
#include "platform/kernel/processes/host_environment.h"
#include "tests/platform/html/browser_host.h"
#include "tests/platform/html/played_server.h"
#include "tests/servers/web_server/web_server.h"

namespace {

// GetTempPath ends the folder with a backslash, so the name follows directly. A name such as
// "M1\\own.gif" needs its subfolder to be created first.
std::string temporaryPath(const std::string& name) {
  char folder[MAX_PATH];
  GetTempPath(MAX_PATH, folder);
  return folder + name;
}
// Binary mode keeps the bytes of pictures unchanged. The stream is a temporary, so the file is
// closed, and its content handed over, when the statement ends.
void write(const std::string& path, const std::string& content) {
  std::ofstream(platform::hostPath(path), std::ios::binary) << content;
}
// A picture that the page could load has a width.
constexpr char pixel[] = "GIF89a\1\0\1\0\x80\0\0\0\0\0\xff\xff\xff,\0\0\0\0\1\0\1\0\0\2\2D\1\0;";
// The length is given because the data holds zero bytes: made from the pointer alone, the string
// would end after the 7 characters "GIF89a\1". The subtracted 1 is the literal's own final zero.
std::string picture() { return std::string(pixel, sizeof pixel - 1); }

TEST(MailPages, RunNoScriptAndSeeOnlyTheirOwnFiles) {
  CreateDirectory(temporaryPath("M1").c_str(), nullptr);
  CreateDirectory(temporaryPath("M2").c_str(), nullptr);
  write(temporaryPath("M1\\own.gif"), picture());
  write(temporaryPath("M2\\other.gif"), picture());
  write("C:\\secret.gif", picture());
  const auto image = [](const std::string& id, const std::string& source) {
    return "<img id=" + id + " src=\"" + source + "\">";
  };
  // "own" and "path" name the same file, once relative and once in full with other capitals, so
  // both must load. The other three lead out of the mail's folder by a relative path, a drive path
  // and a file address. The title turns to "ran" if the script, the onload handler or the link's
  // script runs.
  write(temporaryPath("M1\\body.htm"),
        "<title>Mail</title><body "
        "onload=\"document.title='ran'\"><script>document.title='ran'</script>" +
            image("own", "own.gif") + image("path", temporaryPath("M1\\OWN.GIF")) +
            image("other", "../M2/other.gif") + image("drive", "C:\\secret.gif") +
            image("address", "file:///C:/secret.gif") +
            "<a id=out href='file:///C:/secret.gif'>Out</a>"
            "<a id=run href=\"javascript:document.title='ran'\">Run</a>");
  BrowserHost host;
  ASSERT_TRUE(host.open());
  host.go(temporaryPath("M1\\body.htm"));
  ASSERT_TRUE(host.waitFor(DISPID_DOCUMENTCOMPLETE));
  EXPECT_EQ(host.title(), "Mail");
  // The picture is one pixel high, so a height of exactly 1 tells that it was loaded.
  const auto isLoaded = [&](const char* id) { return host.heightOf(id) == 1; };
  EXPECT_TRUE(isLoaded("own"));
  EXPECT_TRUE(isLoaded("path"));
  EXPECT_FALSE(isLoaded("other"));
  EXPECT_FALSE(isLoaded("drive"));
  EXPECT_FALSE(isLoaded("address"));
  // The script link is clicked first, so that waiting for the second link's event and pumping once
  // more give it time to act before the title is read.
  host.click("run");
  host.click("out");
  ASSERT_TRUE(host.waitFor(DISPID_BEFORENAVIGATE2, "file:///C:/secret.gif"));
  platform::test::pump();
  EXPECT_EQ(host.title(), "Mail");
}

// A link of a mail is the host's matter, also one for a new window.
TEST(MailPages, OpenNoWindows) {
  write(temporaryPath("links.htm"),
        "<a id=here href='http://a.example/'>Here</a><p>"
        "<a id=new target=_blank href='http://b.example/'>New</a>");
  BrowserHost host;
  ASSERT_TRUE(host.open());
  // Refuses web addresses only. The mail itself is opened by its path, which doesn't start with
  // "http", and so still loads.
  host.refuses = [](IDispatch*, const std::string& to) { return to.starts_with("http"); };
  host.go(temporaryPath("links.htm"));
  ASSERT_TRUE(host.waitFor(DISPID_DOCUMENTCOMPLETE));
  host.click("here");
  EXPECT_TRUE(host.waitFor(DISPID_BEFORENAVIGATE2, "http://a.example/"));
  host.click("new");
  EXPECT_TRUE(host.waitFor(DISPID_BEFORENAVIGATE2, "http://b.example/"));
  // The link with target=_blank must arrive as an ordinary BeforeNavigate2, like the one before
  // it, and not as a request for a window.
  EXPECT_EQ(host.count(DISPID_NEWWINDOW2), 0u);
}

// Whoever sends a mail would like to know a password.
TEST(MailPages, ShowPicturesOfTheWebButAskForNoSignIn) {
  WebServer server;
  server.joinWeb();
  server.write("a.gif", picture());
  // The two addresses below /secret/ ask for a sign-in in a picture and in a frame. This test sets
  // no answer for a dialog, unlike the one that signs in.
  write(temporaryPath("web.htm"), "<img id=a src='" + server.address("/a.gif") + "'><img src='" +
                                      server.address("/secret/b.gif") + "'><iframe src='" +
                                      server.address("/secret/c.htm") + "'></iframe>");
  BrowserHost host;
  ASSERT_TRUE(host.open());
  host.go(temporaryPath("web.htm"));
  ASSERT_TRUE(host.waitFor(DISPID_DOCUMENTCOMPLETE));
  EXPECT_EQ(host.heightOf("a"), 1);
  // Both must really have been asked for, or the absence of a dialog would show nothing. The
  // requests may come after the document is complete, hence the pumping.
  EXPECT_TRUE(platform::test::pumpUntil(
      [&] { return server.wasAsked("/secret/b.gif") && server.wasAsked("/secret/c.htm"); }));
}

// What a mail can do with an address, which is "*", by being shown.
constexpr const char* uses[] = {
    "<img src='*'>",
    "<iframe src='*'></iframe>",
    "<iframe srcdoc=\"<meta http-equiv=refresh content='0; url=*'>\"></iframe>",
    "<object data='*'></object>",
    "<embed src='*'>",
    "<input type=image src='*'>",
    "<video autoplay poster='*' src='*'></video>",
    "<link rel=stylesheet href='*'>",
    "<link rel=prefetch href='*'>",
    "<link rel=preload as=image href='*'>",
    "<link rel=icon href='*'>",
    "<style>@font-face { font-family: a; src: url(*) } b { font-family: a }</style><b>Sale</b>",
    "<p style='background: url(*)'>Sale</p>",
    "<svg><image href='*'/></svg>"};

// A router is set by an address alone, whoever asks for it. Names lead there, too, and so do other
// servers.
TEST(MailPages, GiveNoOrdersToDevicesAtHome) {
  // Only the shop joins the web. The router stays outside, and the test fails for each request
  // that reaches it.
  WebServer router, shop;
  shop.joinWeb();
  const std::string port = router.address("").substr(16), set = "/apply.cgi?dns=6.6.6.6";
  // The engine reads its flags when it starts, so this precedes the opening of the host. The rule
  // leads a.stranger.example to this computer without a name server.
  platform::setHostVariable("QTWEBENGINE_CHROMIUM_FLAGS",
                            "--host-resolver-rules=\"MAP *.stranger.example 127.0.0.1\"");
  // Answers with a redirect to the router, so the picture's first address is harmless and only the
  // second one is an order. The captured strings are declared earlier and so outlive the server.
  PlayedServer moved([&](Peer& peer, const std::string&) {
    peer.send("HTTP/1.1 302 Moved\r\nContent-Length: 0\r\nLocation: http://a.stranger.example" +
              port + set + "\r\n\r\n");
  });
  shop.write("a.gif", picture());
  std::string orders = "<img src='" + moved.address("/a.gif") + "'>";
  // All of these spell this computer: by address, by name, by the mapped name, as IPv4 within
  // IPv6, as the unspecified address and in the short form of 127.0.0.1. With 14 uses for each of
  // the 6 hosts, 84 orders are added to the redirected picture.
  for (const char* const host :
       {"127.0.0.1", "localhost", "a.stranger.example", "[::ffff:127.0.0.1]", "0.0.0.0", "127.1"}) {
    const std::string order = std::string("http://") + host + port + set;
    // The expression replaces every star, as the video has two. A "$" would have a special meaning
    // in the replacement, but the order contains none.
    for (const std::string use : uses) orders += std::regex_replace(use, std::regex("\\*"), order);
  }
  // The same orders are also given by a page of the shop, so a frame from the web inside the mail
  // is held to the same rule.
  shop.write("frame.htm", orders);
  write(temporaryPath("sale.htm"), "<img id=a src='" + shop.address("/a.gif") + "'><iframe src='" +
                                       shop.address("/frame.htm") + "'></iframe>" + orders);
  BrowserHost host;
  ASSERT_TRUE(host.open());
  host.go(temporaryPath("sale.htm"));
  ASSERT_TRUE(host.waitFor(DISPID_DOCUMENTCOMPLETE));
  // The shop's picture and frame must arrive, which shows that the router's silence isn't due to a
  // mail that loads nothing at all.
  EXPECT_EQ(host.heightOf("a"), 1);
  EXPECT_TRUE(platform::test::pumpUntil([&] { return shop.wasAsked("/frame.htm"); }));
  // One more complete load gives late requests time to reach the router before its list is read.
  ASSERT_TRUE(host.show(shop.address("/a.gif")));
  for (const auto& request : router.requests()) ADD_FAILURE() << request.path;
}

// Linux takes "0.0.0.0" and "::" for this computer, and a name server may say that a name is there.
TEST(MailPages, FindNothingHereByNamesThatLeadNowhere) {
  const WebServer here;
  here.write("a.gif", picture());
  write("C:\\hosts", "127.0.0.1 near.example\n0.0.0.0 older.example\n:: newer.example\n");
  // The second process can't see this one's objects, so it gets what it needs through the
  // environment. The program's path is resolved here because /proc/self/exe would mean the shell
  // once a shell reads it.
  for (const auto& [name, value] :
       {std::pair("QUORVANTA_TEST_DESKTOP", std::string(getenv("QUORVANTA_DESKTOP"))),
        std::pair("PORT", here.address("").substr(16)),
        std::pair("NAMES", platform::hostPath("C:\\hosts")),
        std::pair("PROGRAM", std::filesystem::read_symlink("/proc/self/exe").string())})
    platform::setHostVariable(name, value);
  // A trial of the mount alone, in user and mount namespaces of its own, so it needs no rights and
  // leaves the real /etc/hosts as it is. Where the system forbids this, the test is skipped and
  // doesn't fail.
  if (std::system("unshare -rm mount --bind \"$NAMES\" /etc/hosts") != 0)
    GTEST_SKIP() << "names can't be led elsewhere here";
  // The single quotes leave the variables to the inner shell. Its exec puts the test program in
  // its place, so the status checked here is that of the disabled test, which runs only because of
  // the extra flag.
  EXPECT_EQ(std::system("unshare -rm sh -c 'mount --bind \"$NAMES\" /etc/hosts && "
                        "exec \"$PROGRAM\" --gtest_also_run_disabled_tests "
                        "--gtest_filter=MailPages.DISABLED_WithNamesThatLeadNowhere'"),
            0);
  // Shows that the replaced hosts file was in force, as near.example led to this server. Without
  // this, the check below would also pass if no name were found.
  EXPECT_TRUE(here.wasAsked("/a.gif"));
  for (const auto& request : here.requests())
    EXPECT_FALSE(request.path.ends_with(".example")) << request.path;
}
// Runs in the process started by the test above and relies on its PORT variable, which begins with
// the colon, and on the replaced hosts file.
TEST(MailPages, DISABLED_WithNamesThatLeadNowhere) {
  const std::string port = getenv("PORT");
  std::string pictures;
  for (const std::string name : {"older.example", "newer.example"})
    pictures += "<img src='http://" + name + port + "/" + name + "'>";
  write(temporaryPath("sale.htm"), pictures);
  BrowserHost host;
  ASSERT_TRUE(host.open());
  host.go(temporaryPath("sale.htm"));
  ASSERT_TRUE(host.waitFor(DISPID_DOCUMENTCOMPLETE));
  // Opened by the host and not by the mail, this address must work. It also comes last, so that
  // requests of the mail have had time to arrive.
  ASSERT_TRUE(host.show("http://near.example" + port + "/a.gif"));
}

// While the engine fetched them, nobody could answer the mail.
TEST(MailPages, ShowNoneOfManyThousandPictures) {
  const WebServer server;
  server.joinWeb();
  server.write("a.gif", picture());
  std::string text = "<p id=p>The sea</p>";
  // All 3000 pictures share one address that the server does have, so a single request for any of
  // them would be noticed.
  for (int i = 0; i < 3000; ++i) text += "<img src='" + server.address("/a.gif") + "'>";
  write(temporaryPath("many.htm"), text);
  BrowserHost host;
  ASSERT_TRUE(host.open());
  host.go(temporaryPath("many.htm"));
  ASSERT_TRUE(host.waitFor(DISPID_DOCUMENTCOMPLETE));
  EXPECT_EQ(host.textOf("p"), "The sea");
  EXPECT_FALSE(server.wasAsked("/a.gif"));
}

// A page that the person has saved somewhere may run its scripts, but shows nobody else's files.
TEST(LocalPages, ShowOnlyTheFilesBelowThemInFrames) {
  CreateDirectory("C:\\Saved", nullptr);
  CreateDirectory("C:\\Saved\\Parts", nullptr);
  write("C:\\secret.htm", "<script>parent.postMessage('secret', '*')</script>");
  write("C:\\Saved\\Parts\\own.htm", "<script>parent.postMessage('own', '*')</script>");
  // Each frame that loads reports by a message, and the page appends it to its text. The handler
  // is set before the frames are parsed, so no message is missed. Were both shown, the text would
  // hold both words.
  write("C:\\Saved\\page.htm",
        "<p id=p></p><script>onmessage = (event) => p.innerText += event.data</script>"
        "<iframe src='../secret.htm'></iframe><iframe src=Parts/own.htm></iframe>");
  BrowserHost host;
  ASSERT_TRUE(host.open());
  host.go("C:\\Saved\\page.htm");
  ASSERT_TRUE(host.waitFor(DISPID_DOCUMENTCOMPLETE));
  // Messages can arrive after the document is complete, so the test waits for the first before
  // comparing.
  EXPECT_TRUE(platform::test::pumpUntil([&] { return !host.textOf("p").empty(); }));
  EXPECT_EQ(host.textOf("p"), "own");
}

// The page that was shown before must not come to life when the next one may run scripts.
TEST(MailPages, GiveWayToOrdinaryOnesWithoutRunning) {
  WebServer server;
  server.write("a.htm", "<script>document.title='Scripts'</script>");
  server.write("slow.htm", "Slow");
  // The refresh without delay would leave for /leak? as soon as it was obeyed. The host refuses
  // that address, and the server's list shows whether it was fetched all the same.
  write(temporaryPath("body.htm"), "<title>Mail</title><meta http-equiv=refresh content='0;url=" +
                                       server.address("/leak?") + "'><p id=p>Text</p>");
  BrowserHost host;
  ASSERT_TRUE(host.open());
  host.refuses = [](IDispatch*, const std::string& to) {
    return to.find("leak") != std::string::npos;
  };
  host.go(temporaryPath("body.htm"));
  ASSERT_TRUE(host.waitFor(DISPID_DOCUMENTCOMPLETE));
  EXPECT_EQ(host.textOf("p"), "Text");
  // The new page must run its script, as its title proves, while the mail it replaces must still
  // not have sent its request.
  ASSERT_TRUE(host.show(server.address("/a.htm")));
  EXPECT_EQ(host.title(), "Scripts");
  EXPECT_FALSE(server.wasAsked("/leak?"));
}

// The engine asks nobody before it goes to an empty page or shows the same one again.
TEST(MailPages, StayWhileTheyAreRead) {
  write("C:\\next.htm", "<p id=p>Next</p>");
  write("C:\\first.htm", "<meta http-equiv=refresh content='0;url=next.htm'>");
  // The second order names no address and so reloads the page itself. In the third, the characters
  // after "me" are an ISO-2022-JP escape sequence that vanishes in decoding, so the tag reads
  // "meta" only in the charset declared outside the comment. The last two need a click.
  for (const std::string order : {"<meta http-equiv=refresh content='0;url=about:blank'>",
                                  "<meta/http-equiv=refresh content=0>",
                                  "<!--<meta charset=utf-8>--><meta charset=iso-2022-jp>"
                                  "<me\x1B(Bta http-equiv=refresh content='0;url=about:blank'>",
                                  "<a id=link href=about:blank>a</a>",
                                  "<form action=about:blank><button id=link>a</button></form>"}) {
    write(temporaryPath("letter.htm"), order + "<p id=p>Dear Ann</p>");
    // The letter must stay, while the ordinary page must follow its refresh. As that page is
    // opened later, its arrival at "Next" shows that refreshes work and that the letter had time
    // to leave.
    BrowserHost letter, page;
    ASSERT_TRUE(letter.open());
    letter.go(temporaryPath("letter.htm"));
    ASSERT_TRUE(letter.waitFor(DISPID_DOCUMENTCOMPLETE));
    if (order.find("id=link") != std::string::npos) letter.click("link");
    ASSERT_TRUE(page.open());
    page.go("C:\\first.htm");  // which is shown later, and leaves
    EXPECT_TRUE(platform::test::pumpUntil([&] { return page.textOf("p") == "Next"; }));
    EXPECT_EQ(letter.textOf("p"), "Dear Ann") << order;
    // A reload would show the same text again, so only a second completion would give it away.
    EXPECT_EQ(letter.count(DISPID_DOCUMENTCOMPLETE), 1u) << order;
  }
}

// A mail is told to be whole some time after it was shown, when the next page may be on its way.
TEST(MailPages, DontEndTheNextPage) {
  WebServer server;
  // The picture at /hang is there to keep this page from becoming complete, so a completion seen
  // during the wait would belong to the mail before it.
  server.write("a.htm", "<img src=/hang>");
  write(temporaryPath("body.htm"), "Text");
  BrowserHost host;
  ASSERT_TRUE(host.open());
  host.go(temporaryPath("body.htm"));
  ASSERT_TRUE(host.waitFor(DISPID_DOCUMENTCOMPLETE));
  // The mail's own completion is already recorded and would be counted at the end.
  host.events.clear();
  host.go(server.address("/a.htm"));
  ASSERT_TRUE(host.waitFor(DISPID_NAVIGATECOMPLETE2));
  constexpr DWORD enough = 500;  // milliseconds
  const DWORD start = GetTickCount();
  // The condition only lets time pass while messages are handled. The difference of unsigned
  // values stays right even if the tick count wraps to zero in between.
  EXPECT_TRUE(platform::test::pumpUntil([&] { return GetTickCount() - start > enough; }));
  EXPECT_EQ(host.count(DISPID_DOCUMENTCOMPLETE), 0u);
}

TEST(MailPages, AskForNoFilesAndOpenNoPrograms) {
  WebServer server;
  server.joinWeb();
  server.write("download/file.bin", "data");
  std::string frames;
  // Three frames that can't simply be shown: a download from the web, a file beside the mail and
  // an address for another program.
  for (const std::string& source :
       {server.address("/download/file.bin"), std::string("tool.bin"), std::string("mailto:a@b.c")})
    frames += "<iframe src='" + source + "'></iframe>";
  write(temporaryPath("tool.bin"), "data");
  write(temporaryPath("frames.htm"), "<p id=p>Text</p>" + frames);
  BrowserHost host;
  ASSERT_TRUE(host.open());
  host.go(temporaryPath("frames.htm"));
  ASSERT_TRUE(host.waitFor(DISPID_DOCUMENTCOMPLETE));
  host.click("p");
  EXPECT_TRUE(platform::test::pumpUntil([&] { return server.wasAsked("/download/file.bin"); }));
  ASSERT_TRUE(host.show(server.address("/download/")));  // whatever was asked for has come by now
  // This test sets no answer for a dialog, so a question raised by one of the frames would be left
  // over here.
  EXPECT_THAT(platform::test::unanswered(), testing::IsEmpty());
}

TEST(MailPages, ShowTheirTextWhileTheServerOfTheirStylesIsSilent) {
  WebServer server;
  server.joinWeb();
  const std::string silent = server.address("/hang");
  // The silent address is used before the text, inside the page's own style and after the first
  // paragraph. The endings "?2" and "?3" make three different addresses, so that no two share a
  // request.
  write(temporaryPath("styled.htm"),
        "<link rel=stylesheet href='" + silent + "'><style>@import url(" + silent +
            "?2); p { background: black }</style><p id=p>Text</p><link rel=stylesheet href='" +
            silent + "?3'><p id=end>End</p>");
  BrowserHost host;
  ASSERT_TRUE(host.open());
  host.go(temporaryPath("styled.htm"));
  // There is no wait for the completed document, which the silent server may hold up. A gray value
  // below 50 of 255 means that the paragraph's black background is painted, although its rule
  // follows the hanging import. The height of "end" shows that the text behind the last stylesheet
  // is laid out, too.
  EXPECT_TRUE(platform::test::pumpUntil([&] {
    return qGray(platform::test::screenshot(host.m_hWnd).pixel(100, 20)) < 50 &&
           host.heightOf("end") > 0;
  }));
}

TEST(MailPages, SayWhereTheirLinksLead) {
  // The link's text and title name bank.example, but in its address everything before the "@" is a
  // user name, and the host is evil.example.
  write(temporaryPath("false.htm"),
        "<a id=a title='https://bank.example/' href='https://bank.example@evil.example/login'>"
        "https://bank.example/</a>");
  BrowserHost host;
  ASSERT_TRUE(host.open());
  host.go(temporaryPath("false.htm"));
  ASSERT_TRUE(host.waitFor(DISPID_DOCUMENTCOMPLETE));
  platform::test::moveMouse(host.placeOf("a"));
  // The status text must give the real host, without the user name that looks like one.
  EXPECT_TRUE(host.waitFor(DISPID_STATUSTEXTCHANGE, "https://evil.example/login"));
}

}  // namespace
