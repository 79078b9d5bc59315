// The provider's pages in the side bar, and how their links reach the browser windows.
#include "platform/html/html.h"
#include "tests/suite/webpane/browser_shell.h"
#include "tests/support/engine_processes.h"

namespace {

using testing::ElementsAre;

// Gives the labels from left to right as the tab control numbers them. GetTabInfo fills four
// variables at once, and only the label is kept, copied into a string of its own.
std::vector<std::string> tabsOf(ShellFrame& frame) {
  std::vector<std::string> names;
  CCustom3DTabWnd& tabs = *frame.sideBar.GetTabControl();
  for (int i = 0; i < tabs.GetTabCount(); ++i) {
    LPCSTR label = nullptr;
    BOOL selected = FALSE;
    CWnd* window = nullptr;
    void* extra = nullptr;
    tabs.GetTabInfo(i, label, selected, window, extra);
    names.emplace_back(label);
  }
  return names;
}

// Clicks on the nth line of a pane's page: each link stands in a line of 30 pixels.
void clickLine(CWnd& pane, int line) {
  POINT at{20, 15 + 30 * line};
  pane.ClientToScreen(&at);
  platform::test::click(at);
}
// The engine takes no click on what it has only just drawn.
testing::AssertionResult clickUntil(BrowserShell& shell, const std::function<bool()>& hasWorked,
                                    const std::function<void()>& click) {
  constexpr DWORD again = 5000;  // milliseconds
  // Set back by the whole interval, so the first pass clicks at once. The subtraction is unsigned
  // and also comes out right if the tick count is still below 5000 or wraps around.
  DWORD last = GetTickCount() - again;
  return shell.idleUntil([&] {
    // Asked before each click, so that a click that has worked is not followed by another one.
    if (hasWorked()) return true;
    if (GetTickCount() - last < again) return false;
    last = GetTickCount();
    click();
    // What the click brings about is seen on a later pass, after the shell has had time to handle
    // messages.
    return false;
  });
}
// Makes each link a block of exactly 30 pixels with no margins around it, which is what clickLine
// counts on. Change one and the other must follow.
constexpr char style[] = "<style>body{margin:0}a,form{display:block;height:30px;margin:0}</style>";

TEST(SidePanes, StandInTheirOrder) {
  BrowserShell shell;
  shell.start();
  EXPECT_THAT(tabsOf(shell.frame()), ElementsAre("Outrider", "Search", "Favorites"));
  const BrowserWindow window = shell.open("about:blank");
  // The same button shows and hides its pane.
  shell.command(ID_SEARCH);
  // The button's state is looked at only after idling, here and after the commands below.
  shell.idle();
  EXPECT_TRUE(window.isPressed(ID_SEARCH));
  savePicture(shell.frame(), "search_offline");
  // Going from one pane to the other leaves the side bar open and only moves the pressed state to
  // the other button.
  shell.command(ID_FAVORITES);
  shell.idle();
  EXPECT_FALSE(window.isPressed(ID_SEARCH));
  EXPECT_TRUE(window.isPressed(ID_FAVORITES));
  // The second command for the pane already in front hides the whole side bar, not just this tab.
  shell.command(ID_FAVORITES);
  shell.idle();
  EXPECT_FALSE(shell.frame().sideBar.IsWindowVisible());
  EXPECT_FALSE(window.isPressed(ID_FAVORITES));
}

TEST(SidePanes, SearchResultsStayWhileTheirPagesOpenOutside) {
  WebServer server;
  // Two links without a target, one for _blank and one for _self. The first three must leave the
  // pane alone, and only the last one may change its page.
  server.write("search.htm", std::string("<title>Results</title>") + style +
                                 "<a href=one.htm>One</a><a href=two.htm>Two</a>"
                                 "<a href=three.htm target=_blank>Three</a>"
                                 "<a href=more.htm target=_self>More</a>");
  for (const char* const page : {"one", "two", "three", "more"})
    server.write(std::string(page) + ".htm", "<title>" + std::string(page) + "</title>");
  BrowserShell shell;
  // Stands in the profile before the shell starts, so the pane finds this server's page whenever
  // it reads the address.
  CProfileReg().WriteProfileString("", "Search", server.address("/search.htm").c_str());
  shell.start();
  const BrowserWindow window = shell.open("about:blank");
  shell.command(ID_SEARCH);
  CWnd* pane = nullptr;
  // The command above has brought the search pane to the front, so the active tab is the one
  // wanted here.
  shell.frame().sideBar.GetTabControl()->GetActiveTab(pane);
  CWnd* const control = pane->GetDlgItem(59748);
  // Reads the title of the page inside the pane, as opposed to window.title(), which is the
  // browser window's. The control is asked anew at each call, so the answer follows the pane's
  // navigation.
  const auto shown = [control] {
    CComBSTR title;
    CComQIPtr<IWebBrowser2>(control->GetControlUnknown())->get_LocationName(&title);
    return title.text();
  };
  ASSERT_TRUE(shell.idleUntil([&] { return shown() == "Results"; })) << shown();
  savePicture(shell.frame(), "search");
  // Repeating this click does no harm: it loads the same page into the same window again.
  EXPECT_TRUE(clickUntil(
      shell, [&] { return window.title() == "Web - one"; }, [&] { clickLine(*pane, 0); }));
  // The page takes clicks now. Each may open a window, so none is repeated.
  const auto follow = [&](int line, const std::function<bool()>& isThere) {
    clickLine(*pane, line);
    EXPECT_TRUE(shell.idleUntil(isThere)) << line;
  };
  follow(1, [&] { return window.title() == "Web - two"; });
  // A link without a target uses the browser window that is there, so two links have still led to
  // one window.
  EXPECT_EQ(shell.windowCount(), 1);
  // The new window comes to the front, so its title is read from the active one; "window" still
  // stands for the first.
  follow(2, [&] { return shell.active().title() == "Web - three"; });
  EXPECT_EQ(shell.windowCount(), 2);
  EXPECT_EQ(shown(), "Results");
  follow(3, [&] { return shown() == "more"; });

  // The choice is laid ready before the right click that brings up the menu.
  platform::test::chooseFromMenu("Reset Pane");
  EXPECT_TRUE(clickUntil(
      shell, [&] { return shown() == "Results"; },
      [&] { platform::test::click(pane->m_hWnd, platform::test::MouseButton::right); }));
}

// Somebody may be writing in the window that would come to the front.
TEST(SidePanes, WhoseProcessEndsOpenNoWindow) {
  WebServer server;
  server.write("rider.htm", "<title>Rider</title><body style='background: black'>");
  BrowserShell shell;
  CProfileReg().WriteProfileString("", "Outrider", server.address("/rider.htm").c_str());
  shell.start();
  CWnd* pane = nullptr;
  shell.frame().sideBar.GetTabControl()->GetActiveTab(pane);
  // The page is black all over, so a light pixel means that the page is no longer drawn. The
  // threshold of 50 out of 255 leaves room for small differences in colour.
  const auto isDark = [&] {
    return qGray(platform::test::screenshot(pane->m_hWnd).pixel(20, 20)) < 50;
  };
  // The page must have been painted before the kill. Otherwise a pane that is still blank would
  // pass for one that has lost its process.
  ASSERT_TRUE(shell.idleUntil(isDark));
  for (const EngineProcess& each : engineProcesses())
    if (each.drawsPages) ::kill(each.number, SIGKILL);
  // Also stops waiting when a window opens, so that the unwanted case is found at once. Which of
  // the two happened is decided by the count below.
  EXPECT_TRUE(shell.idleUntil([&] { return !isDark() || shell.windowCount() > 0; }));
  EXPECT_EQ(shell.windowCount(), 0);
}

TEST(SidePanes, WhatIsWrittenInThemCanBeCutAndPasted) {
  WebServer server;
  // Each input puts the field's text and a dot into the title. The dot tells an emptied field,
  // ".", from a page on which nothing was typed yet, "Search".
  server.write("search.htm",
               "<title>Search</title><input autofocus id=word style='width:150px'"
               " oninput=\"document.title=value+'.'\">");
  BrowserShell shell;
  CProfileReg().WriteProfileString("", "Search", server.address("/search.htm").c_str());
  shell.start();
  shell.open("about:blank");
  shell.command(ID_SEARCH);
  CWnd* pane = nullptr;
  shell.frame().sideBar.GetTabControl()->GetActiveTab(pane);
  CWnd* const control = pane->GetDlgItem(59748);
  const auto shows = [&](const std::string& wanted) {
    return shell.idleUntil([&] {
      CComBSTR title;
      CComQIPtr<IWebBrowser2>(control->GetControlUnknown())->get_LocationName(&title);
      return title.text() == wanted;
    });
  };
  ASSERT_TRUE(shows("Search"));
  // Typing goes to the window with the focus, so the click is repeated until the focus lies in
  // some child window of the pane.
  EXPECT_TRUE(clickUntil(
      shell, [&] { return ::IsChild(*pane, ::GetFocus()) != FALSE; },
      [&] { clickLine(*pane, 0); }));
  platform::test::type("roses");
  EXPECT_TRUE(shows("roses."));
  // Selecting all and cutting leaves ".". Pasting twice then gives "rosesroses.", so the text
  // outlasts the first paste.
  platform::test::pressKey('A', platform::test::control);
  platform::test::pressKey('X', platform::test::control);
  EXPECT_TRUE(shows("."));
  platform::test::pressKey('V', platform::test::control);
  platform::test::pressKey('V', platform::test::control);
  EXPECT_TRUE(shows("rosesroses."));
}

TEST(SidePanes, TheOutriderPageIsNeverWaitedFor) {
  WebServer server;
  server.write("rider.htm", std::string("<title>Rider</title>") + style +
                                "<a href=\"javascript:gotohref('" + server.address("/one.htm") +
                                "')\">One</a><a href=two.htm>Two</a>"
                                "<a href=HTTP://Connect-Me.invalid/now>Connect</a>"
                                "<a href=\"javascript:window.open('three.htm');void 0\">Three</a>"
                                "<a href=\"javascript:for(;;);\">Hang</a>");
  for (const char* const page : {"one", "two", "three"})
    server.write(std::string(page) + ".htm", "<title>" + std::string(page) + "</title>");
  BrowserShell shell;
  CProfileReg().WriteProfileString("", "Outrider", server.address("/rider.htm").c_str());
  shell.start();
  CWnd* pane = nullptr;
  shell.frame().sideBar.GetTabControl()->GetActiveTab(pane);
  // Tells only that the page was asked for, not that it is drawn, which is why follow clicks
  // repeatedly.
  ASSERT_TRUE(shell.idleUntil([&] { return server.wasAsked("/rider.htm"); }));
  // Clicks, then gives the title up to 50 rounds of 10 milliseconds, about half a second, before
  // it clicks again. No browser window is open at first, so active() is tested before its title is
  // read.
  const auto follow = [&](int line, const std::string& title) {
    EXPECT_TRUE(shell.idleUntil([&] {
      clickLine(*pane, line);
      for (int i = 0; i < 50; ++i) {
        shell.idle();
        if (shell.active() && shell.active().title() == title) return true;
        Sleep(10);
      }
      return false;
    })) << title;
  };
  follow(0, "Web - one");
  follow(1, "Web - two");
  EXPECT_EQ(shell.windowCount(), 1);
  // Clicked just once, since each click could add a request and exactly one is expected. The
  // address is recorded by the frame as a wish to connect.
  clickLine(*pane, 2);
  EXPECT_TRUE(shell.idleUntil([&] { return shell.frame().connectRequests.size() == 1; }));
  follow(3, "Web - three");
  savePicture(shell.frame(), "outrider");
  // News of the connection arrive while links are followed.
  for (int i = 0; i < 40; ++i) {
    // Clicks at rounds 0, 10, 20 and 30, so that the forty notices fall before, during and after
    // the loading of a page.
    if (i % 10 == 0) clickLine(*pane, 1);
    shell.entry<shell::ConnectionEstablished>("ConnectionEstablished")();
    shell.idle();
  }
  // Comes last, because the page's endless script leaves it unable to answer any further click.
  clickLine(*pane, 4);
  const DWORD begin = GetTickCount();
  shell.entry<shell::ConnectionTerminated>("ConnectionTerminated")();
  // The call has to return within a second although the page's script is still running, so it
  // can't wait for an answer from the page.
  EXPECT_LT(GetTickCount() - begin, 1000u);
}

}  // namespace
