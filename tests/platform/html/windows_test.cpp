// Windows that pages open and close.
#include "platform/windows/manager/state.h"
#include "tests/platform/html/browser_host.h"
#include "tests/servers/web_server/web_server.h"

namespace {

// Hands the next window that a page opens to `other`.
void take(BrowserHost& host, BrowserHost& other) {
  // The handler keeps a reference, so `other` has to live for as long as the host may open
  // windows.
  host.newWindow = [&other]() -> IDispatch* {
    CComPtr<IDispatch> control;
    other.browser->get_Application(&control);
    // Detach hands over the reference that get_Application added, which the smart pointer would
    // otherwise release on return.
    return control.Detach();
  };
}

// Where it covers nothing of the first window.
bool openBelow(BrowserHost& other) {
  return other.open(600, 200) &&
         other.SetWindowPos(nullptr, 0, 500, 0, 0, SWP_NOSIZE | SWP_NOZORDER | SWP_NOACTIVATE);
}

TEST(PageWindows, ThePageGetsTheControlOfTheHostsNewWindow) {
  WebServer server;
  server.write(
      "a.htm",
      "<a id=o href='#' onclick=\"w=window.open('b.htm','Help','width=300,height=200,status');"
      "return false\">Open</a> <a id=s href='#' onclick=\"w.document.title='Driven';return "
      "false\">Drive</a>");
  server.write("b.htm", "<title>Popup</title><p id=p>There</p>");
  server.write("home.htm", "Home");
  BrowserHost host, other;
  // Set before the window is opened, so that the very first request for the popup already carries
  // it.
  other.agent = "Popup/1";
  ASSERT_TRUE(host.open() && openBelow(other));
  ASSERT_TRUE(host.show(server.address("/a.htm")));
  take(host, other);
  other.go(server.address("/hang"));  // as a new window begins with its home page
  host.click("o");
  // The control was still busy with another address, so this waits for the popup's own to take its
  // place.
  ASSERT_TRUE(other.waitFor(DISPID_NAVIGATECOMPLETE2, server.address("/b.htm")));
  LONG width, height, toolBar;
  VARIANT_BOOL statusBar;
  other.browser->get_Width(&width);
  other.browser->get_Height(&height);
  other.browser->get_ToolBar(&toolBar);
  other.browser->get_StatusBar(&statusBar);
  // These values come from the features given to window.open: 300 by 200 with a status bar. A tool
  // bar isn't named there, so it is off.
  EXPECT_EQ(width, 300);
  EXPECT_EQ(height, 200);
  EXPECT_EQ(toolBar, 0);
  EXPECT_EQ(statusBar, VARIANT_TRUE);
  CComPtr<IHTMLWindow2> window;
  CComBSTR name;
  other.document()->get_parentWindow(&window);
  window->get_name(&name);
  // The second argument of window.open, which proves that the control holds the window the script
  // opened and not merely the same address.
  EXPECT_EQ(name.text(), "Help");
  ASSERT_TRUE(other.waitFor(DISPID_DOCUMENTCOMPLETE));
  EXPECT_EQ(other.textOf("p"), "There");
  for (const auto& request : server.requests())
    if (request.path == "/b.htm") {
      EXPECT_EQ(request.agent, "Popup/1");
    }
  // The opener still holds `w`. A title set through it shows up in the host's control only if both
  // are the same window.
  host.click("s");
  EXPECT_TRUE(platform::test::pumpUntil([&] { return other.title() == "Driven"; }))
      << other.title();
}

// Nothing is ever loaded into such a window.
TEST(PageWindows, OneMayBeWrittenByItsOpener) {
  WebServer server;
  // Builds a link that opens a window with an empty address and at once runs `writing` on its
  // document, in the same click.
  const auto opener = [](const std::string& id, const std::string& writing) {
    return "<a id=" + id +
           " href='#' onclick=\"w=window.open('','Help','width=300,height=200');w.document." +
           writing + ";return false\">" + id + "</a> ";
  };
  server.write("a.htm", opener("written",
                               "write('<title>Written</title><p id=p>There</p>');"
                               "w.document.close()") +
                            opener("changed", "body.innerHTML='<p id=p>There</p>'"));
  // The first way replaces the document through write and close; the second only changes its body,
  // so no document is ever opened or closed by script.
  for (const char* const way : {"written", "changed"}) {
    BrowserHost host, other;
    ASSERT_TRUE(host.open() && openBelow(other));
    ASSERT_TRUE(host.show(server.address("/a.htm")));
    take(host, other);
    host.click(way);
    ASSERT_TRUE(other.waitFor(DISPID_NAVIGATECOMPLETE2)) << way;
    LONG width = 0;
    other.browser->get_Width(&width);
    EXPECT_EQ(width, 300);
    EXPECT_TRUE(platform::test::pumpUntil([&] { return other.textOf("p") == "There"; }));
    // The control must come to rest even though no page was fetched for it.
    EXPECT_TRUE(platform::test::pumpUntil([&] { return !other.isBusy(); }));
  }
}

// Else a stranger would write under the address of the bank that stood there before.
TEST(PageWindows, OneThatIsEmptiedTellsSo) {
  WebServer server;
  server.write("bank.htm", "<title>Bank</title>Welcome");
  // A click anywhere opens the bank, so the other two paragraphs stop theirs from bubbling up and
  // opening it anew. "Empty" goes straight to about:blank and writes half a second later. "Slowly"
  // first starts another load and turns to about:blank while that may still be under way.
  server.write("a.htm",
               "<p id=o>Open</p><script>onclick = () => window.w ="
               " open('bank.htm'); const fill = () => w.document.write("
               "'<title>Bank</title><p id=p>Your password?</p>');</script>"
               "<p id=e onclick=\"event.stopPropagation(); w.location = 'about:blank';"
               " setTimeout(fill, 500)\">Empty</p>"
               "<p id=s onclick=\"event.stopPropagation(); w.location = '/hang';"
               " setTimeout(() => { w.location = 'about:blank'; setTimeout(fill, 500) },"
               " 500)\">Slowly</p>");
  const std::string bank = server.address("/bank.htm");
  for (const char* const way : {"e", "s"}) {
    BrowserHost host, other;
    ASSERT_TRUE(host.open() && openBelow(other));
    ASSERT_TRUE(host.show(server.address("/a.htm")));
    take(host, other);
    host.click("o");
    ASSERT_TRUE(other.waitFor(DISPID_DOCUMENTCOMPLETE, bank));
    // Forgets the bank's own events, so that the navigation awaited below can only come from the
    // emptying.
    other.events.clear();
    host.click(way);
    ASSERT_TRUE(platform::test::pumpUntil([&] { return other.textOf("p") == "Your password?"; }));
    EXPECT_TRUE(other.waitFor(DISPID_NAVIGATECOMPLETE2)) << way;
    // The written text is already on show here, so the address may no longer be the bank's.
    EXPECT_NE(other.location(), bank) << way;
  }
}

// ---- What pages ask the person -----------------------------------------------------------------

TEST(PageDialogs, NameTheSiteThatAsks) {
  WebServer server;
  const std::string here = server.address();
  std::string there = server.address("/frame.htm");
  // The same server under another host name counts as another site, so the frame's dialogs must
  // bear a name different from the page's.
  there.replace(there.find("127.0.0.1"), 9, "localhost");
  // The delay puts the frame's alert after its load. The text is the query if there is one, so the
  // two frames can be told apart as "framed" and "?adrift".
  server.write("frame.htm",
               "<script>onload = () => setTimeout(() => alert(location.search || 'framed'), 500)"
               "</script>");
  server.write("download/prices.zip", "PK");
  // The alert and the prompt halt the page as it is read, and the download follows once it has
  // loaded. A sandbox without allow-same-origin gives the last frame an origin of its own that has
  // no host name.
  server.write("a.htm",
               "<title>A</title><script>alert('own'); prompt('asked'); onload = () =>"
               " location = 'download/prices.zip'</script><iframe src='" +
                   there + "'></iframe><iframe sandbox='allow-scripts allow-modals' src='" + there +
                   "?adrift'></iframe>");
  std::vector<std::string> titles;
  const auto note = [&](HWND dialog) {
    // Notes the title first, then cancels, as the page's script stands still until its dialog is
    // gone.
    titles.push_back(platform::windowText(dialog));
    EndDialog(dialog, IDCANCEL);
  };
  for (const char* const text : {"own", "Web Page", "Save As", "framed", "?adrift"})
    platform::test::answer(text, note);
  BrowserHost host;
  ASSERT_TRUE(host.open());
  host.go(server.address("/a.htm"));
  EXPECT_TRUE(platform::test::pumpUntil([&] { return titles.size() == 5; }));
  // The frames run on timers of their own, so the order in which the dialogs come isn't fixed.
  EXPECT_THAT(titles,
              testing::UnorderedElementsAre("Web Page at 127.0.0.1", "Web Page at 127.0.0.1",
                                            "Save As - File at 127.0.0.1", "Web Page at localhost",
                                            "Web Page at an unknown site"));
}

TEST(PageDialogs, OfPagesThatNobodySeesAreDeclined) {
  WebServer server;
  server.write("secret/a.htm", "Secret");
  server.write("download/prices.zip", "PK");
  // The title is set last, so "Went on false" shows that the script got past every question and
  // that confirm was answered with no.
  server.write("a.htm",
               "<title>A</title><script>alert('unseen'); const said = confirm('unseen');"
               " onload = () => { print(); location = 'download/prices.zip' + location.search;"
               " document.title = 'Went on ' + said }</script>"
               "<iframe src=secret/a.htm></iframe>");
  // First a window opened with the flag off, then one with it on; the query tells the server's
  // requests of the two rounds apart.
  for (const bool isCovered : {false, true}) {
    BrowserHost host;
    CWnd bank;
    ASSERT_TRUE(host.open(640, 480, isCovered));
    ASSERT_TRUE(bank.CreateEx(0, nullptr, "Your bank", WS_POPUP | WS_VISIBLE,
                              CRect(40, 30, 640, 480), nullptr, 0));
    const std::string place = isCovered ? "?covered" : "?hidden";
    host.go(server.address("/a.htm" + place));
    EXPECT_TRUE(host.waitFor(DISPID_TITLECHANGE, "Went on false"));
    // Once the download has been asked for, a dialog for it could come up; the pump below gives it
    // the chance before the check.
    EXPECT_TRUE(
        platform::test::pumpUntil([&] { return server.wasAsked("/download/prices.zip" + place); }));
    platform::test::pump();
    EXPECT_TRUE(platform::test::opened().empty()) << place;
  }
}

TEST(PageWindows, ARefusedOneIsNotOpened) {
  WebServer server;
  server.write("a.htm", "<a id=o href=b.htm target=_blank>Open</a>");
  BrowserHost host;
  ASSERT_TRUE(host.open());
  ASSERT_TRUE(host.show(server.address("/a.htm")));
  host.click("o");
  ASSERT_TRUE(host.waitFor(DISPID_NEWWINDOW2));
  // Another page is loaded in full first, so that a wrongly sent request for b.htm would have had
  // time to reach the server.
  ASSERT_TRUE(host.show(server.address("/a.htm?again")));
  EXPECT_FALSE(server.wasAsked("/b.htm"));
}

TEST(PageWindows, OneThatClosesItselfIsAskedByMessage) {
  WebServer server;
  // Browsers treat a _blank target as noopener unless told otherwise; rel=opener keeps the tie
  // between the two windows.
  server.write("a.htm", "<a id=o href=b.htm target=_blank rel=opener>Open</a>");
  server.write("b.htm", "<script>window.close()</script>");
  BrowserHost host, other;
  ASSERT_TRUE(host.open() && openBelow(other));
  ASSERT_TRUE(host.show(server.address("/a.htm")));
  take(host, other);
  host.click("o");
  MSG message{};
  // A loop of its own in place of the usual pump, because the WM_CLOSE has to be seen and held
  // back. Dispatching it could destroy the window that is compared below.
  while (message.message != WM_CLOSE && GetMessage(&message, HWND(), 0, 0)) {
    TranslateMessage(&message);
    if (message.message != WM_CLOSE) DispatchMessage(&message);
  }
  // The message is meant for the control's window and not for the host around it.
  EXPECT_EQ(message.hwnd, other.browserWindow.m_hWnd);
}

TEST(PageWindows, ScriptLinksAreNavigationsThatCanBeRefused) {
  WebServer server;
  // The `void 0` keeps the script's value from replacing the document, so the title alone tells
  // whether it ran.
  server.write("a.htm",
               "<title>Quiet</title><a id=s href=\"javascript:document.title='Ran';void 0\">Run</a>"
               "<iframe name=f src=f.htm></iframe>");
  server.write("f.htm", "<a id=l href=\"javascript:parent.document.title='Framed';void 0\">Go</a>");
  BrowserHost host;
  ASSERT_TRUE(host.open());
  ASSERT_TRUE(host.show(server.address("/a.htm")));
  // Captured by reference, so the same handler refuses the first click and lets the second
  // through.
  bool refuse = true;
  std::vector<std::string> links;
  // Walks from the control given with the event to its document and collects the address of each
  // anchor there. Calling back into the page from within the event must work while the navigation
  // waits for the answer.
  host.refuses = [&](IDispatch* frame, const std::string&) {
    // The handler reads the page's links at once.
    CComPtr<IDispatch> document;
    CComPtr<IHTMLElementCollection> all;
    CComQIPtr<IWebBrowser2>(frame)->get_Document(&document);
    CComQIPtr<IHTMLDocument2>(document)->get_all(&all);
    LONG length = 0;
    // Without a collection the length stays 0, and the loop is passed over.
    if (all) all->get_length(&length);
    for (LONG i = 0; i < length; ++i) {
      CComPtr<IDispatch> element;
      all->item(CComVariant(i), CComVariant(), &element);
      CComBSTR address;
      // The query yields null for elements other than anchors, so those are left out.
      if (const CComQIPtr<IHTMLAnchorElement> link(element); link) {
        link->get_href(&address);
        links.push_back(address.text());
      }
    }
    return refuse;
  };
  host.events.clear();
  host.click("s");
  ASSERT_TRUE(host.waitFor(DISPID_BEFORENAVIGATE2, "javascript:document.title='Ran';void 0"))
      << testing::PrintToString(host.texts(DISPID_BEFORENAVIGATE2));
  // The page has one anchor of its own, and the link inside the frame belongs to another document.
  // Exactly one entry therefore also means that the event came once.
  EXPECT_EQ(links.size(), 1u);
  EXPECT_EQ(host.title(), "Quiet");
  refuse = false;
  host.click("s");
  EXPECT_TRUE(platform::test::pumpUntil([&] { return host.title() == "Ran"; }));
}

// As a film does. The window may go meanwhile, too.
TEST(PageWindows, APageFillsTheScreenUntilThePersonLeaves) {
  WebServer server;
  server.write("a.htm",
               "<title>Small</title><button id=f onclick='document.body.requestFullscreen()'>Full"
               "</button><script>document.onfullscreenchange=()=>"
               "document.title=document.fullscreenElement?'Full':'Small'</script>");
  BrowserHost host;
  ASSERT_TRUE(host.open());
  ASSERT_TRUE(host.show(server.address("/a.htm")));
  // Kept from the start, since the same window is moved to another parent and back, and the handle
  // stays valid all the while.
  const HWND page = host.browserWindow.m_hWnd;
  RECT before, after;
  GetWindowRect(page, &before);
  // Clicks the button and waits until the window has left the host and its right and bottom edges
  // meet those of the screen.
  const auto fill = [&] {
    host.click("f");
    return platform::test::pumpUntil([&] {
      RECT area;
      GetWindowRect(page, &area);
      return GetParent(page) != host.m_hWnd && area.right == GetSystemMetrics(SM_CXSCREEN) &&
             area.bottom == GetSystemMetrics(SM_CYSCREEN);
    });
  };
  // The page hears of it a little later, and takes up nothing new until then.
  const auto isBack = [&] { return GetParent(page) == host.m_hWnd && host.title() == "Small"; };
  ASSERT_TRUE(fill());
  // The three ways out are taken in turn: the Escape key, a close message to the window that fills
  // the screen, and the end of the host itself.
  platform::test::pressKey(VK_ESCAPE);
  ASSERT_TRUE(platform::test::pumpUntil(isBack));
  GetWindowRect(page, &after);
  // The way back must restore the place as well as the size.
  EXPECT_TRUE(EqualRect(&before, &after));
  ASSERT_TRUE(fill());
  PostMessage(GetParent(page), WM_CLOSE, 0, 0);
  ASSERT_TRUE(platform::test::pumpUntil(isBack));
  ASSERT_TRUE(fill());
  host.DestroyWindow();
  // At this point the page isn't a child of the host, so it doesn't go with the host's children
  // and has to be destroyed separately.
  EXPECT_TRUE(platform::test::pumpUntil([&] { return !IsWindow(page); }));
}

TEST(PageWindows, AButtonOfAPageCopies) {
  WebServer server;
  server.write("a.htm",
               "<button id=c onclick='navigator.clipboard.writeText(\"code\").then(()=>"
               "document.title=\"Copied\")'>Copy</button>");
  BrowserHost host;
  ASSERT_TRUE(host.open());
  ASSERT_TRUE(host.show(server.address("/a.htm")));
  // A real click matters, as browsers tie writing to the clipboard to an act of the user.
  host.click("c");
  // The title tells that the page's promise was kept, the format that the text has arrived on the
  // Windows side; neither implies the other.
  ASSERT_TRUE(platform::test::pumpUntil(
      [&] { return host.title() == "Copied" && IsClipboardFormatAvailable(CF_TEXT); }));
  ASSERT_TRUE(OpenClipboard(host.m_hWnd));
  // The memory belongs to the clipboard, so it is read before CloseClipboard and not freed here.
  EXPECT_STREQ(static_cast<const char*>(GlobalLock(HGLOBAL(GetClipboardData(CF_TEXT)))), "code");
  CloseClipboard();
}

}  // namespace
