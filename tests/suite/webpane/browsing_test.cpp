// Pages in the shell's browser windows: what the window says about them at each moment.
#include <fstream>

#include "platform/html/html_view.h"
#include "platform/kernel/processes/host_environment.h"
#include "tests/suite/webpane/browser_shell.h"
#include "tests/support/dialog_layout.h"
#include "tests/support/message_box.h"

namespace {

using testing::ElementsAre;
using testing::HasSubstr;

// ---- One page after another --------------------------------------------------------------------

TEST(Browsing, AWindowTellsTheTruthAboutItsPageAfterEachStep) {
  WebServer server;
  server.trustAuthority();
  // The server never answers /hang, so this page gets its title but never finishes loading.
  server.write("home.htm", "<title>Home</title>Welcome<iframe src=/hang></iframe>");
  server.write("next.htm", "<title>Next</title>Here");
  server.write("other.htm", "<title>Other</title>There");
  // The shell is given a home page, but the window below opens with an address of its own.
  BrowserShell shell(server.address("/next.htm"));
  shell.start();
  const BrowserWindow window = shell.open(server.address("/next.htm"));
  EXPECT_EQ(window.title(), "Web - Next");
  EXPECT_EQ(window.address(), server.address("/next.htm"));
  EXPECT_FALSE(window.isLocked());
  EXPECT_FALSE(window.isEnabled(ID_GO_BACK));

  // The server's authority was trusted above, so this page counts as secure and the padlock may
  // close.
  const std::string safe = server.secureAddress("/other.htm");
  shell.typeAddress(safe + "\r");
  ASSERT_TRUE(shell.idleUntil([&] { return window.status() == safe; })) << window.status();
  EXPECT_EQ(window.title(), "Web - Other");
  EXPECT_EQ(window.address(), safe);
  EXPECT_TRUE(window.isLocked());
  // Only the typed address is in the list, not the one the window was opened with.
  EXPECT_THAT(window.addressList(), ElementsAre(safe));
  savePicture(shell.frame(), "browsing");

  // A frame in this page never arrives; leaving it meanwhile leaves nothing of it behind.
  const std::string slow = server.address("/home.htm");
  shell.typeAddress(slow + "\r");
  // The title is awaited here and not the status, which names the address only once a page is
  // complete, and this one never is.
  ASSERT_TRUE(shell.idleUntil([&] { return window.title() == "Web - Home"; }));
  EXPECT_EQ(window.address(), slow);
  EXPECT_FALSE(window.isLocked()) << "as soon as the address is another one";
  savePicture(shell.frame(), "loading");
  // Going back in the middle of loading has to bring back title, padlock and address together and
  // set the progress to 0. Both directions are open afterwards: the first page lies behind, the
  // unfinished one ahead.
  shell.command(ID_GO_BACK);
  ASSERT_TRUE(shell.idleUntil([&] { return window.status() == safe; })) << window.status();
  EXPECT_EQ(window.title(), "Web - Other");
  EXPECT_TRUE(window.isLocked());
  EXPECT_EQ(window.progress(), 0);
  EXPECT_TRUE(window.isEnabled(ID_GO_BACK));
  EXPECT_TRUE(window.isEnabled(ID_GO_FORWARD));
}

TEST(Browsing, AStoppedOrFailedPageLeavesTheAddressOfTheOneThatShows) {
  WebServer server;
  server.write("page.htm", "<title>Page</title>Here");
  BrowserShell shell;
  shell.start();
  const std::string page = server.address("/page.htm");
  const BrowserWindow window = shell.open(page);
  shell.typeAddress(server.address("/hang") + "\r");
  // Stopping makes sense only once the browser is really under way, so the test waits for the
  // control to be busy. Until then the window would look the same as after the stop, and the
  // checks would prove nothing.
  ASSERT_TRUE(
      shell.idleUntil([&] { return dynamic_cast<CHtmlView*>(window.page())->GetBusy() != 0; }));
  EXPECT_TRUE(shell.idleUntil([&] { return window.status() == "Waiting for the page..."; }))
      << window.status();
  shell.command(ID_STOP);
  shell.idle();
  // The typed address never became a page, so the field returns to the address of the page that
  // still shows.
  EXPECT_EQ(window.address(), page);
  EXPECT_EQ(window.title(), "Web - Page");
  EXPECT_EQ(window.status(), page);

  // Names ending in ".invalid" are reserved and never resolve. Here, unlike after a stop, the
  // error page replaces the old one, so the failed address stays in the field and Back leads to
  // the page before.
  shell.typeAddress("http://nowhere.invalid/\r");
  ASSERT_TRUE(shell.idleUntil([&] { return window.status() == "http://nowhere.invalid/"; }));
  savePicture(shell.frame(), "error");
  EXPECT_EQ(window.address(), "http://nowhere.invalid/");
  EXPECT_FALSE(window.isLocked());
  shell.command(ID_GO_BACK);
  EXPECT_TRUE(shell.idleUntil([&] { return window.status() == page; })) << window.status();
  EXPECT_EQ(window.address(), page);
}

TEST(Browsing, ARefusedCertificateNeitherLocksNorBlamesTheSpelling) {
  WebServer server;
  server.write("page.htm", "<title>Page</title>Here");
  BrowserShell shell;
  shell.start();
  const BrowserWindow window = shell.open(server.address("/page.htm"));
  // The server's authority isn't trusted in this test, so its certificate is refused. The address
  // begins with https all the same, which must not be enough for a closed padlock.
  const std::string refused = server.secureAddress("/page.htm");
  shell.typeAddress(refused + "\r");
  ASSERT_TRUE(shell.idleUntil([&] { return window.status() == refused; })) << window.status();
  savePicture(shell.frame(), "certificate");
  EXPECT_EQ(window.title(), "Web - The site cannot be trusted");
  EXPECT_FALSE(window.isLocked());
}

TEST(Browsing, TheStatusBarTellsTheAddressAgainAfterAMenu) {
  WebServer server;
  // The name isn't ASCII, so the status text has to come back after the menu in just the
  // characters it had before.
  server.write("日本.htm", "<title>Page</title>Here");
  BrowserShell shell;
  shell.start();
  const BrowserWindow window = shell.open(server.address("/日本.htm"));
  shell.frame().SendMessage(WM_MENUSELECT, MAKEWPARAM(ID_GO_BACK, MF_HILITE),
                            shell.frame().GetMainMenu()->m_hMenu.number());
  EXPECT_NE(window.status(), server.address("/日本.htm"));
  // The flags 0xFFFF without a menu are how Windows tells that the menu has closed. SendMessage
  // has done its work when it returns, so no waiting is needed before the status is read.
  shell.frame().SendMessage(WM_MENUSELECT, MAKEWPARAM(0, 0xFFFF), 0);
  EXPECT_EQ(window.status(), server.address("/日本.htm"));
}

// The shell's tools tell their texts in the window in front, which a click on one can change.
TEST(Browsing, TheStatusBarKeepsNoHintOfAToolThatOpenedAnotherWindow) {
  WebServer server;
  server.write("one.htm", "<title>One</title>Here");
  server.write("two.htm", "<title>Two</title>There");
  BrowserShell shell;
  shell.start();
  const std::string one = server.address("/one.htm"), two = server.address("/two.htm");
  const BrowserWindow first = shell.open(one);
  // The hint goes to the first window because it is in front. The shell takes it back only when
  // the second is in front, so that call alone would leave the hint standing in the first.
  shell.frame().SendMessage(WM_SETMESSAGESTRING, ID_GO_BACK);
  EXPECT_NE(first.status(), one);
  const BrowserWindow second = shell.open(two);
  shell.frame().SendMessage(WM_POPMESSAGESTRING, AFX_IDS_IDLEMESSAGE);
  EXPECT_EQ(first.status(), one);
  EXPECT_EQ(second.status(), two);
}

TEST(Browsing, RealPagesAreShownAndLeftAgain) {
  WebServer server;
  const std::string folder = "/usr/share/doc/sqlite3/";  // of the package sqlite3-doc
  const std::vector<std::pair<std::string, std::string>> pages = {
      {"index.html", "SQLite Home Page"},
      {"faq.html", "SQLite Frequently Asked Questions"},
      {"lang_select.html", "SELECT"},  // one and a half megabytes
      {"fileformat2.html", "Database File Format"},
      {"whentouse.html", "Appropriate Uses For SQLite"}};
  for (const auto& [file, title] : pages) {
    // The pages come from the computer that runs the test. If the package is missing, the test
    // fails here with the path of the file.
    std::ifstream page(folder + file);
    ASSERT_TRUE(page) << folder << file;
    server.write(file, std::string(std::istreambuf_iterator<char>(page), {}));
  }
  BrowserShell shell;
  shell.start();
  const BrowserWindow window = shell.open(server.address("/index.html"));
  // The status is awaited because it changes last. After that, address, title and progress have to
  // be right at once.
  const auto expect = [&](const std::string& file, const std::string& title) {
    const std::string address = server.address("/" + file);
    EXPECT_TRUE(shell.idleUntil([&] { return window.status() == address; })) << window.status();
    EXPECT_EQ(window.address(), address);
    EXPECT_EQ(window.title(), "Web - " + title);
    EXPECT_EQ(window.progress(), 0);
  };
  for (const auto& [file, title] : pages) {
    shell.typeAddress(server.address("/" + file) + "\r");
    expect(file, title);
  }
  // The last page is showing, so the first step back leads to the one before it, which is why the
  // loop starts one further. Five pages make four steps, and they end at index.html.
  for (auto page = pages.rbegin() + 1; page != pages.rend(); ++page) {
    shell.command(ID_GO_BACK);
    expect(page->first, page->second);
  }
  EXPECT_TRUE(window.isEnabled(ID_GO_FORWARD));
}

// ---- Where a window begins ---------------------------------------------------------------------

TEST(Browsing, ANewWindowShowsTheHomePageOnceTheComputerIsOnLine) {
  WebServer server;
  server.write("home.htm", "<title>Start</title>Home");
  BrowserShell shell(server.address("/home.htm"));
  // The shell starts without a connection. A window without an address then shows a page of the
  // browser's own, and only the news of a connection makes it load the home page, without anyone
  // asking.
  shell.start(false);
  EXPECT_TRUE(shell.entry<decltype(CreateNewBrowser)>("CreateNewBrowser")(nullptr, nullptr, 0));
  const BrowserWindow window = shell.active();
  ASSERT_TRUE(shell.idleUntil([&] { return window.title() == "Web - Quorvanta Search"; }));
  savePicture(shell.frame(), "not_connected");
  shell.entry<shell::ConnectionEstablished>("ConnectionEstablished")();
  ASSERT_TRUE(shell.idleUntil([&] { return window.title() == "Web - Start"; })) << window.title();
  ASSERT_TRUE(shell.idleUntil([&] { return server.wasAsked("/home.htm"); })) << "noted a bit later";
  // The list is kept in a variable because the search returns an iterator into it. The search goes
  // by path, since the last request may be the one for the icon.
  const auto requests = server.requests();  // also for the page's icon
  const WebServer::Request request =
      *std::ranges::find(requests, "/home.htm", &WebServer::Request::path);
  // The header has 48 characters, and the eight from position 32 begin with "0506".
  EXPECT_EQ(request.clientHeader.size(), 48u) << request.clientHeader;
  EXPECT_THAT(request.clientHeader.substr(32, 8), testing::StartsWith("0506")) << "the version";
  EXPECT_THAT(request.agent, HasSubstr("::QVABR50::"));
}

TEST(Browsing, AnAddressFromOutsideOpensInAWindowButScriptDoesNot) {
  WebServer server;
  server.write("page.htm", "<title>Page</title>Here");
  server.write("mail.htm", "<title>From mail</title>Here");
  BrowserShell shell;
  shell.start();
  const auto navigate = shell.entry<decltype(NavigateTo)>("NavigateTo");
  // A refusal must have no effect, so there is still no window after it.
  EXPECT_FALSE(navigate("mailto:grace@quorvanta.test"));
  EXPECT_EQ(shell.windowCount(), 0);
  EXPECT_TRUE(navigate(server.address("/page.htm").c_str()));
  const BrowserWindow window = shell.active();
  ASSERT_TRUE(shell.idleUntil([&] { return window.title() == "Web - Page"; }));
  EXPECT_FALSE(navigate("javascript:document.title='Ran'"));
  // A blank in front and a tab inside don't hide the scheme.
  EXPECT_FALSE(navigate(" java\tscript:document.title='Ran'"));
  // A DDE command is text such as [open("address")]. The page opens in the window that is already
  // there, so the count below stays at 1.
  std::string command = "[open(\"" + server.address("/mail.htm") + "\")]";
  EXPECT_TRUE(shell.entry<shell::HandleDDECommand>("HandleDDECommand")(command.data()));
  ASSERT_TRUE(shell.idleUntil([&] { return window.title() == "Web - From mail"; }));
  EXPECT_EQ(shell.windowCount(), 1);
  char argument[] = "-nohome";
  EXPECT_FALSE(
      shell.entry<shell::ProcessCommandLineArgument>("ProcessCommandLineArgument")(argument));
}

// In a frame, as many sites have their comments, or in the page itself.
TEST(Browsing, ALinkOfAnotherProgramLeavesWhatIsBeingWritten) {
  constexpr char field[] = "<textarea autofocus style='width: 100%; height: 90vh'></textarea>";
  WebServer server;
  // The page reports through the title of its parent: a click gives Ready, and each input gives
  // the text written so far. So the test can see that the keyboard is in the field, and later that
  // nothing was lost.
  server.write("field.htm", std::string(field) +
                                "<script>onclick = () => parent.document.title ="
                                " 'Ready'; oninput = () => parent.document.title ="
                                " document.querySelector('textarea').value</script>");
  server.write("comments.htm",
               "<title>Comments</title><iframe src=field.htm style='width: 95%; height: 90vh'>");
  server.write("news.htm", "<title>News</title>Here");
  BrowserShell shell;
  shell.start();
  const auto navigate = shell.entry<decltype(NavigateTo)>("NavigateTo");
  const BrowserWindow window = shell.open(server.address("/comments.htm"));
  platform::test::click(window.page()->m_hWnd);
  ASSERT_TRUE(shell.idleUntil([&] { return window.title() == "Web - Ready"; }));
  platform::test::type("Roses");
  ASSERT_TRUE(shell.idleUntil([&] { return window.title() == "Web - Roses"; }));
  // The window in front holds text, so the address has to open in another one, and the text stays
  // in the title of the first.
  EXPECT_TRUE(navigate(server.address("/news.htm").c_str()));
  EXPECT_TRUE(shell.idleUntil([&] { return shell.active().title() == "Web - News"; }));
  EXPECT_EQ(window.title(), "Web - Roses");
  // Nothing has been written in the window with the news, so this address may replace its page.
  // That is why there are two windows at the end and not three.
  EXPECT_TRUE(navigate(server.address("/news.htm?again").c_str()));
  EXPECT_TRUE(shell.idleUntil(
      [&] { return shell.active().address() == server.address("/news.htm?again"); }));
  EXPECT_EQ(shell.windowCount(), 2);
}

// ---- Windows of pages --------------------------------------------------------------------------

TEST(Browsing, APageOpensWindowsAsItAsksForThem) {
  WebServer server;
  server.write("pop.htm", "<title>Small</title>Pop");
  server.write("opener.htm",
               "<title>Opener</title><body onclick=\"window.small=window.open('pop.htm','ad',"
               "'width=300,height=150')\">Click");
  // The name of the window asks for it to be hidden. This page comes from no provider, so the
  // window has to show nevertheless.
  server.write("hider.htm",
               "<title>Hider</title><body onclick=\"window.small=window.open('pop.htm',"
               "'hiddenwindow7')\">Click");
  BrowserShell shell;
  shell.start();
  const BrowserWindow opener = shell.open(server.address("/opener.htm"));
  // The popup can't keep its size while the windows are maximized, so they are restored for it.
  // When it closes, the opener has to be maximized again.
  opener.frame().MDIMaximize();
  platform::test::click(opener.page()->m_hWnd);
  ASSERT_TRUE(shell.idleUntil(
      [&] { return shell.windowCount() == 2 && shell.active().title() == "Web - Small"; }));
  const BrowserWindow popup = shell.active();
  savePicture(shell.frame(), "popup");
  CRect area;
  popup.page()->GetClientRect(area);
  // The wish of 300 by 150 is for the page itself. The address field and the status bar come on
  // top of it.
  EXPECT_EQ(area.Size(), CSize(300, 150)) << area.Width() << "x" << area.Height();
  EXPECT_EQ(popup.address(), server.address("/pop.htm"));
  EXPECT_FALSE(popup.tools().IsWindowVisible());
  EXPECT_TRUE(IsWindowVisible(popup.addressField())) << "whoever opens it, the address shows";
  EXPECT_TRUE(popup.frame().GetMessageBar()->IsWindowVisible()) << "and the padlock";

  popup.frame().SendMessage(WM_CLOSE);
  EXPECT_TRUE(shell.idleUntil([&] { return opener.frame().IsZoomed(); }));
  const BrowserWindow hider = shell.open(server.address("/hider.htm"));
  platform::test::click(hider.page()->m_hWnd);
  EXPECT_TRUE(shell.idleUntil([&] { return shell.active().title() == "Web - Small"; }))
      << "a stranger's page can't work unseen";
  // The opener, the hider and its popup. The first popup has been closed.
  EXPECT_EQ(shell.windowCount(), 3);
}

// Anybody on the line may have written what comes in the clear.
void openHidden(WebServer& server, const std::string& shown, const std::string& next = "") {
  platform::setHostVariable("QTWEBENGINE_CHROMIUM_FLAGS",
                            "--allow-pre-commit-input --host-resolver-rules=\"MAP "
                            "start.quorvanta.example " +
                                server.address("").substr(7) + "\"");
  server.write("ad.htm", "<title>Ad</title><script>onload = () => fetch('/shown')</script>Buy");
  // The popup either reports with a request for /shown or moves on to the next page, which then
  // does. The request arrives whether or not the window can be seen.
  server.write("pop.htm", "<title>Small</title><script>onload = () => " +
                              (next.empty() ? "fetch('/shown')" : "location = '" + next + "'") +
                              "</script>Pop");
  server.write("news.htm",
               "<title>Start</title><body onclick=\"window.open('pop.htm','HiddenWindow')\">Click");
  BrowserShell shell;
  shell.start();
  const BrowserWindow start = shell.open("http://start.quorvanta.example/news.htm");
  platform::test::click(start.page()->m_hWnd);
  // The opener is in front from the beginning, so "Web - Start" would be found too early. Only
  // after this request is it certain that the popup has run its script, and the title in front
  // tells whether it stayed hidden.
  ASSERT_TRUE(shell.idleUntil([&] { return server.wasAsked("/shown"); }));
  shell.idle();
  EXPECT_TRUE(shell.idleUntil([&] { return shell.active().title() == shown; }))
      << shell.active().title();
}
TEST(Browsing, APageInTheClearHidesNoWindowEvenWithTheProvidersAddress) {
  WebServer server;
  openHidden(server, "Web - Small");
}
// The pages are those of the test before. What differs is joinWeb(), and with it the window stays
// hidden, so the opener is still in front.
TEST(Browsing, AProviderOnThisComputerMayHideWindows) {
  WebServer server;
  server.joinWeb();
  openHidden(server, "Web - Start");
}
// Whose frame may have opened it.
TEST(Browsing, AHiddenWindowAppearsWithAStrangersPage) {
  WebServer server;
  server.joinWeb();
  // The popup begins at the provider and moves to the server's plain address, which is another
  // origin. With that it loses the right to be hidden.
  openHidden(server, "Web - Ad", server.address("/ad.htm"));
}

// Its server never answers, and the page that opens it has something run there meanwhile.
TEST(Browsing, NoWindowOfAPageWorksUnseen) {
  WebServer server;
  // The opener starts a timer inside the new window while that is still empty, and the timer
  // writes Works into the opener's title. If the browser refuses, the title holds the error
  // instead, and the failed test prints it.
  server.write("opener.htm",
               "<title>Opener</title><script>const work = () => { const w = open('hang');"
               " try { w.eval(`setInterval(() => opener.document.title = 'Works', 100)`) }"
               " catch (e) { document.title = e } }</script><body onclick=work()>Click");
  BrowserShell shell;
  shell.start();
  const BrowserWindow opener = shell.open(server.address("/opener.htm"));
  platform::test::click(opener.page()->m_hWnd);
  ASSERT_TRUE(shell.idleUntil([&] { return opener.title() == "Web - Works"; })) << opener.title();
  // The work has been seen, so the window must show too, although its page has sent nothing. Its
  // address stays empty, because what it contains comes from the opener.
  EXPECT_TRUE(shell.idleUntil([&] { return &shell.active().frame() != &opener.frame(); }));
  EXPECT_EQ(shell.active().address(), "") << "that isn't the server's";
}

TEST(Browsing, OnlyThePageInFrontAsks) {
  WebServer server;
  server.write("evil.htm",
               "<title>Evil</title><script>onstorage = () => document.title ="
               " confirm('Your password?') ? 'Asked' : 'Declined'</script>");
  // Both pages come from one server and share their storage. What the second writes there wakes
  // the first, which is behind it by then and asks its question.
  server.write("bank.htm", "<title>Bank</title><script>localStorage.now = Date.now()</script>");
  BrowserShell shell;
  shell.start();
  const BrowserWindow evil = shell.open(server.address("/evil.htm"));
  shell.open(server.address("/bank.htm"));
  // The question of a page in the background counts as declined, and no box may have appeared for
  // it.
  EXPECT_TRUE(shell.idleUntil([&] { return evil.title() == "Web - Declined"; })) << evil.title();
  EXPECT_TRUE(platform::test::opened().empty());
}

TEST(Browsing, ANewWindowOfAPageHasTheKeyboard) {
  WebServer server;
  server.write("new.htm",
               "<title>New</title><button onclick=\"document.title='Pressed'\">Press</button>");
  server.write("opener.htm", "<title>Opener</title><body onclick=\"window.open('new.htm')\">Click");
  BrowserShell shell;
  shell.start();
  const BrowserWindow opener = shell.open(server.address("/opener.htm"));
  platform::test::click(opener.page()->m_hWnd);
  ASSERT_TRUE(shell.idleUntil([&] { return shell.active().title() == "Web - New"; }));
  shell.idle();
  // The focus may lie on the control or on a window inside it, so both are accepted.
  EXPECT_TRUE(shell.idleUntil([&] {
    return GetFocus() == shell.active().page()->m_hWnd ||
           IsChild(shell.active().page()->m_hWnd, GetFocus());
  }));
  // Tab reaches the button and Enter presses it, so the new title proves that the keys arrive in
  // the page without a click.
  platform::test::pressKey(VK_TAB);
  platform::test::pressKey(VK_RETURN);
  EXPECT_TRUE(shell.idleUntil([&] { return shell.active().title() == "Web - Pressed"; }));
}

TEST(Browsing, UnsavedWordsAreLostOnlyWithThePersonsWill) {
  WebServer server;
  // The page objects to being left only while its field has text, and its title repeats that text.
  // So the test knows when the words have arrived and the question is due.
  server.write("mail.htm",
               "<title>Mail</title><textarea id=t autofocus style='width:100%;height:90vh'>"
               "</textarea><script>onbeforeunload = (e) => { if (t.value) e.returnValue = 'x'; };"
               "oninput = () => document.title = t.value</script>");
  BrowserShell shell;
  shell.start();
  const BrowserWindow window = shell.open(server.address("/mail.htm"));
  platform::test::click(window.page()->m_hWnd);
  platform::test::type("Dear Ann");
  ASSERT_TRUE(shell.idleUntil([&] { return window.title() == "Web - Dear Ann"; }));
  // The answer is prepared beforehand, because the question holds up everything until somebody
  // answers it.
  platform::test::answer("Are you sure you want to leave", IDCANCEL);
  shell.typeAddress(server.address("/other.htm") + "\r");
  const std::string page = server.address("/mail.htm");
  // After the refusal the address typed meanwhile has to make way for that of the page that stays.
  EXPECT_TRUE(shell.idleUntil([&] {
    return platform::test::unanswered().empty() && window.address() == page &&
           window.status() == page;
  })) << window.address()
      << ", " << window.status();
  platform::test::answer("Are you sure you want to leave", IDCANCEL);
  // The call returns only after the question is answered, so the windows can be counted at once: 1
  // after Cancel, 0 after OK.
  window.frame().SendMessage(WM_CLOSE);
  EXPECT_EQ(shell.windowCount(), 1);
  platform::test::answer("Are you sure you want to leave", IDOK);
  window.frame().SendMessage(WM_CLOSE);
  EXPECT_EQ(shell.windowCount(), 0);
  EXPECT_THAT(platform::test::unanswered(), testing::IsEmpty());
}

// It can't be asked whether it has any. Whoever waits for its end presses again.
TEST(Browsing, AWindowWhosePageNeverRestsCloses) {
  WebServer server;
  // The timer lets the page finish loading before its script begins to run forever.
  server.write("a.htm",
               "<title>A</title><script>onload = () => setTimeout(() => { document.title = 'Busy';"
               " for (;;); })</script>");
  BrowserShell shell;
  shell.start();
  const BrowserWindow window = shell.open(server.address("/a.htm"));
  ASSERT_TRUE(shell.idleUntil([&] { return window.title() == "Web - Busy"; }));
  // The messages are posted and not sent, so the second and third can already be waiting while the
  // first is dealt with.
  for (int i = 0; i < 3; ++i) window.frame().PostMessage(WM_CLOSE);
  EXPECT_TRUE(shell.idleUntil([&] { return shell.windowCount() == 0; }));
}

TEST(Browsing, ALargePopupStaysWithinTheShell) {
  // The first wish is larger than the whole shell, which starts with 780 by 560. The second would
  // fit by itself, but has a tool bar added and is opened from windows that lie ever further down.
  for (const char* const wishes : {"width=2000,height=1500", "width=600,height=300,toolbar=yes"}) {
    WebServer server;
    server.write("pop.htm", "<title>Large</title>Pop");
    server.write("opener.htm", "<title>Opener</title><body onclick=\"open('pop.htm','ad','" +
                                   std::string(wishes) + "')\">Click");
    BrowserShell shell;
    shell.start();
    for (int i = 0; i < 3; ++i) {  // each new window lies further down and to the right
      const BrowserWindow opener = shell.open(server.address("/opener.htm"));
      opener.frame().MDIRestore();
      platform::test::click(opener.page()->m_hWnd);
      ASSERT_TRUE(shell.idleUntil([&] { return shell.active().title() == "Web - Large"; }));
      shell.idle();
      CRect popup, room, both;
      shell.active().frame().GetWindowRect(popup);
      shell.active().frame().GetParent()->GetWindowRect(room);
      // The part that popup and surroundings have in common is as large as the popup only if the
      // popup lies wholly inside. If it stuck out by 20 pixels, the common part would be 20
      // smaller.
      both.IntersectRect(popup, room);
      EXPECT_EQ(both.Size(), popup.Size()) << wishes << " " << i;
      savePicture(shell.frame(), "large-popup");
      // Only the popup closes. The openers stay, so the next one takes the next position.
      shell.active().frame().SendMessage(WM_CLOSE);
    }
  }
}

// Leaves a download running. The answer to the dialog has to be arranged before the address is
// typed, and the function returns as soon as the download has its window, long before the file is
// complete.
void downloadFilm(BrowserShell& shell, const WebServer& server) {
  platform::test::answer("Save As", [](HWND dialog) {
    SetDlgItemText(dialog, edt1, "C:\\film.bin");
    platform::test::pressKey(VK_RETURN);
  });
  shell.typeAddress(server.address("/slow/film.bin") + "\r");
  ASSERT_TRUE(
      shell.idleUntil([] { return static_cast<bool>(FindWindow(nullptr, "File Download")); }));
}

TEST(Browsing, AFileOnItsWayIsNotGivenUpWithoutAQuestion) {
  WebServer server;
  server.write("slow/film.bin", std::string(3'000'000, 'x'));
  server.write("page.htm", "<title>Page</title>Here");
  BrowserShell shell;
  shell.start();
  const std::string page = server.address("/page.htm");
  const BrowserWindow window = shell.open(page);
  downloadFilm(shell, server);
  // A download shows no page, so the field goes back to the address of the one that is still
  // there.
  EXPECT_EQ(window.address(), page);
  const auto mayExit = shell.entry<shell::CanExitApplication>("CanExitApplication");
  // The same question is answered twice. The first answer keeps the download and forbids leaving,
  // the second gives it up, and its window goes with it.
  answerBox("still being downloaded", 1);
  EXPECT_FALSE(mayExit());
  answerBox("still being downloaded");
  EXPECT_TRUE(mayExit());
  EXPECT_FALSE(FindWindow(nullptr, "File Download"));

  // The first film was given up, so the loss of the connection needs a new one on its way.
  downloadFilm(shell, server);
  shell.entry<shell::ConnectionTerminated>("ConnectionTerminated")();
  // The window stays after the loss, since it has to tell what happened. Its first child holds the
  // sentence.
  const HWND lost = FindWindow(nullptr, "File Download");
  savePicture(lost, "download-lost");
  char said[200] = "";
  GetWindowText(GetWindow(lost, GW_CHILD), said, sizeof said);
  EXPECT_STREQ(said, "\"film.bin\" could not be downloaded, because the connection was lost.");
  EXPECT_THAT(layoutFaults(lost), testing::IsEmpty());
  // No answer is arranged here, because a lost download must not lead to a question any more.
  EXPECT_TRUE(mayExit()) << "nothing is left to ask about";
}

TEST(Browsing, AFileThatIsSavedLeavesNoEmptyWindow) {
  WebServer server;
  server.write("download/prices.zip", "PK");
  server.write("files.htm",
               "<title>Files</title><body onclick=\"window.open('/download/prices.zip')\">Click");
  BrowserShell shell;
  shell.start();
  const BrowserWindow window = shell.open(server.address("/files.htm"));
  bool asked = false;
  platform::test::answer("Save", [&asked](HWND dialog) {
    asked = true;
    // The message is posted, so this function has returned before the dialog begins to close.
    PostMessage(dialog, WM_COMMAND, IDCANCEL, 0);
  });
  platform::test::click(window.page()->m_hWnd);
  ASSERT_TRUE(shell.idleUntil([&] { return server.wasAsked("/download/prices.zip"); }));
  // There is one window before the click too, so the count says something only after the server
  // was asked and the dialog has appeared. Then the window opened for the file has to be gone
  // again.
  EXPECT_TRUE(shell.idleUntil([&] { return asked; }));
  EXPECT_TRUE(shell.idleUntil([&] { return shell.windowCount() == 1; }));
  EXPECT_EQ(window.title(), "Web - Files");
}

// One red page.
constexpr char redDocument[] =
    "%PDF-1.4\n1 0 obj <</Type/Catalog/Pages 2 0 R>> endobj\n"
    "2 0 obj <</Type/Pages/Kids[3 0 R]/Count 1>> endobj\n"
    "3 0 obj <</Type/Page/Parent 2 0 R/MediaBox[0 0 600 800]/Contents 4 0 R>> endobj\n"
    "4 0 obj <</Length 27>> stream\n1 0 0 rg 0 0 600 800 re f \nendstream endobj\n"
    "trailer <</Root 1 0 R>>\n%%EOF\n";

bool isRedAtTheRight(HWND window) {
  const QImage picture = platform::test::screenshot(window);
  // The point lies at nine tenths of the width and half the height, for instance 720, 300 in a
  // picture of 800 by 600. So the page has to fill the window nearly to its right edge and not
  // just appear somewhere.
  return picture.pixelColor(picture.width() * 9 / 10, picture.height() / 2) == QColor(255, 0, 0);
}

TEST(Browsing, APdfDocumentIsShownAndCanBeSaved) {
  WebServer server;
  server.write("bills/May 2027.pdf", redDocument);
  BrowserShell shell;
  shell.start();
  // The file has a blank in its name, which is %20 in the address. The field keeps that spelling,
  // but the dialog has to propose the name with the blank.
  const BrowserWindow window = shell.open(server.address("/bills/May%202027.pdf"));
  EXPECT_TRUE(shell.idleUntil([&] { return isRedAtTheRight(window.page()->m_hWnd); }));
  savePicture(shell.frame(), "pdf");
  EXPECT_EQ(window.address(), server.address("/bills/May%202027.pdf"));
  std::string proposed;
  platform::test::answer("Save As", [&](HWND dialog) {
    // The proposed name is read before another one replaces it, and it is compared only after the
    // dialog has gone.
    char name[MAX_PATH] = "";
    GetDlgItemText(dialog, edt1, name, sizeof name);
    proposed = name;
    SetDlgItemText(dialog, edt1, "C:\\bill.pdf");
    platform::test::pressKey(VK_RETURN);
  });
  shell.command(ID_FILE_SAVE_AS);
  EXPECT_TRUE(shell.idleUntil([] { return FileExists("C:\\bill.pdf"); }));
  EXPECT_EQ(proposed, "May 2027.pdf");
  // The file can exist before all of it is written, so its content is awaited separately.
  EXPECT_TRUE(shell.idleUntil([] { return readFileContent("C:\\bill.pdf") == redDocument; }));
}

}  // namespace
