// The address field: what it proposes, remembers and forgets.
#include "platform/windows/manager/input/mouse_selection.h"
#include "suite/basekit/registry/stored_value.h"
#include "tests/suite/webpane/browser_shell.h"

namespace {

using testing::ElementsAre;
using testing::IsEmpty;

// Storing and reading back both go through this path, so a test looks for a list in the key where
// it was put. The list is a key below the profile's own, for example "URL List" for typed
// addresses and "URL Cache" for visited ones.
CString profileKey(const char* profile, const char* list) {
  return CString(basekit::dialerKey) + "\\Profiles\\" + profile + "\\" + list;
}

// A list is a count in "Num URL" and its entries in "Url0", "Url1" and so on, in the order given.
// Two addresses make a count of 2 with Url0 and Url1. Entries beyond the count stay in the
// registry, but storedAddresses doesn't read them.
void storeAddresses(const char* profile, const char* list, const std::vector<const char*>& all) {
  const CString key = profileKey(profile, list);
  basekit::writeValue(HKEY_LOCAL_MACHINE, key, "Num URL", static_cast<DWORD>(all.size()));
  for (std::size_t i = 0; i < all.size(); ++i)
    basekit::writeValue(HKEY_LOCAL_MACHINE, key, ("Url" + std::to_string(i)).c_str(),
                        CString(all[i]));
}

std::vector<std::string> storedAddresses(const char* profile, const char* list) {
  const CString key = profileKey(profile, list);
  std::vector<std::string> all;
  for (DWORD i = 0; i < basekit::readNumber(key, "Num URL"); ++i)
    all.emplace_back(basekit::readText(HKEY_LOCAL_MACHINE, key, ("Url" + std::to_string(i)).c_str())
                         .GetString());
  return all;
}

// What the field shows, with the proposed part in brackets.
std::string proposal(const BrowserWindow& window) {
  std::string text = window.address();
  DWORD start = 0, end = 0;
  SendMessage(window.addressField(), EM_GETSEL, reinterpret_cast<WPARAM>(&start),
              reinterpret_cast<LPARAM>(&end));
  if (end > start) text = text.substr(0, start) + "[" + text.substr(start, end - start) + "]";
  return text;
}

TEST(AddressField, ProposesTheRestOfVisitedAddresses) {
  BrowserShell shell;
  // This has to come after the shell's constructor, which saves the profile, and before start(),
  // so that the addresses are there whenever the component first looks for them.
  storeAddresses(BrowserShell::profileName, "URL Cache",
                 {"http://www.example.com/news/today.htm", "http://www.example.org/",
                  "ftp://files.example.net/pub/"});
  shell.start();
  // The window opens without a page. One opened with an address would add it to the visited ones,
  // and the proposals below would depend on it.
  shell.entry<decltype(CreateNewBrowser)>("CreateNewBrowser")(nullptr, "-nohome", 0);
  const BrowserWindow window = shell.active();
  for (const auto& [typed, shown] :
       {std::pair("www.ex", "www.ex[ample.com/]"),
        {"http://www.example.com/ne", "http://www.example.com/ne[ws/]"},
        {"HTTP://WWW.EX", "HTTP://WWW.EX[ample.com/]"},
        {"http://", "http://[www.example.com/]"},
        {"ftp://www.ex", "ftp://www.ex"},
        {"files", "files[.example.net/]"},
        {"nothing", "nothing"}}) {
    shell.typeAddress(typed);
    EXPECT_EQ(proposal(window), shown);
  }
  shell.typeAddress("www.ex");
  savePicture(shell.frame(), "proposal");
  platform::test::pressKey(VK_BACK);
  shell.idle();
  EXPECT_EQ(proposal(window), "www.ex") << "who deletes doesn't want it back";
  platform::test::type("a");
  shell.idle();
  EXPECT_EQ(proposal(window), "www.exa[mple.com/]");
}

TEST(AddressField, EnterOpensWhatWasTypedAndAProposalOnlyOnceItIsAccepted) {
  WebServer server;
  server.write("site/index.html", "<title>Start</title>");
  server.write("site/table.html", "<title>Table</title>");
  BrowserShell shell;
  shell.start();
  // Opening this page is what makes its address known to the field. The folder's own address gives
  // index.html, so the titles Start and Table tell whether Enter took the typed part or the whole
  // proposal.
  const BrowserWindow window = shell.open(server.address("/site/table.html"));
  shell.typeAddress(server.address("/site/"));
  EXPECT_EQ(proposal(window), server.address("/site/") + "[table.html]");
  platform::test::pressKey(VK_RETURN);
  EXPECT_TRUE(shell.idleUntil([&] { return window.title() == "Web - Start"; })) << window.title();
  shell.typeAddress(server.address("/site/t"));
  // End takes the mark off the proposed part and so makes it text like any other. Enter alone, as
  // above, would open only "/site/t".
  platform::test::pressKey(VK_END);
  platform::test::pressKey(VK_RETURN);
  EXPECT_TRUE(shell.idleUntil([&] { return window.title() == "Web - Table"; })) << window.title();
}

TEST(AddressField, SearchesForWords) {
  WebServer server;
  server.write("search.htm", "<title>Search</title>");
  server.write("a page.htm", "<title>Page</title>");
  BrowserShell shell;
  shell.start();
  // The search address leads to the test server, so that wasAsked can tell what the field made of
  // the words.
  basekit::noteValue(HKEY_LOCAL_MACHINE,
                     CString(basekit::dialerKey) + "\\Profiles\\" + BrowserShell::profileName,
                     "Search", CString(server.address("/search.htm").c_str()));
  shell.open(server.address("/search.htm"));
  const std::string host = server.address("").substr(std::strlen("http://"));
  // Words become a query with "+" for a space and the UTF-8 bytes of other characters as %XX: "ü"
  // is C3 BC, and a real "+" becomes %2B. A colon doesn't make "define:" a scheme. The last row
  // has a space too, but begins with a host and a slash, so it is opened as an address, with %20
  // for the space. Each request differs from the others, so an earlier one can't satisfy a later
  // row.
  for (const auto& [typed, asked] :
       {std::pair(std::string("weather in berlin"), "/search.htm?q=weather+in+berlin"),
        {"Grüße & C++ 100%", "/search.htm?q=Gr%C3%BC%C3%9Fe+%26+C%2B%2B+100%25"},
        {"define: love", "/search.htm?q=define:+love"},
        {host + "/a page.htm?2", "/a%20page.htm?2"}}) {
    shell.typeAddress(typed);
    platform::test::pressKey(VK_RETURN);
    EXPECT_TRUE(shell.idleUntil([&] { return server.wasAsked(asked); })) << asked;
  }
}

void copyText(const std::string& text) {
  // The clipboard takes only movable memory, and the extra byte is for the terminating zero. Once
  // SetClipboardData has taken the block it belongs to the system, so nothing here frees it.
  const HGLOBAL memory = GlobalAlloc(GMEM_MOVEABLE, text.size() + 1);
  std::strcpy(static_cast<char*>(GlobalLock(memory)), text.c_str());
  GlobalUnlock(memory);
  ASSERT_TRUE(OpenClipboard(HWND()));
  EmptyClipboard();
  SetClipboardData(CF_TEXT, memory);
  CloseClipboard();
}

// Who is told to paste something there has it run in the page that shows.
TEST(AddressField, TakesNoScriptFromTheClipboard) {
  BrowserShell shell;
  shell.start();
  shell.entry<decltype(CreateNewBrowser)>("CreateNewBrowser")(nullptr, "-nohome", 0);
  const BrowserWindow window = shell.active();
  // The whole field is judged after the paste, not just the pasted piece, hence "java" followed by
  // "script:". The prefix is removed as often as it occurs, also with blanks before it or a tab
  // inside. Further back in an ordinary address the word does no harm and stays.
  for (const auto& [typed, pasted, shown] :
       {std::tuple("", "javascript:alert(1)", "alert(1)"),
        {"", " Java\tScript: javascript:alert(1)", "alert(1)"},
        {"java", "script:alert(1)", "alert(1)"},
        {"", "http://www.example.com/?javascript:1", "http://www.example.com/?javascript:1"}}) {
    copyText(pasted);
    // Even an empty text has its effect: typeAddress marks everything in the field, so the paste
    // replaces what the row before left there.
    shell.typeAddress(typed);
    platform::test::pressKey('V', platform::test::control);
    shell.idle();
    EXPECT_EQ(window.address(), shown);
  }
  shell.typeAddress("javascript:alert(2)");
  EXPECT_EQ(window.address(), "javascript:alert(2)") << "who types it knows";
  // What was only marked somewhere comes with the middle button.
  ::SendMessage(window.addressField(), EM_SETSEL, 0, -1);
  // The field has to be empty first, or the text of the middle button would land beside the typed
  // script.
  platform::test::pressKey(VK_DELETE);
  platform::noteSelection("javascript:alert(2)");
  platform::test::click(window.addressField(), platform::test::MouseButton::middle);
  shell.idle();
  EXPECT_EQ(window.address(), "alert(2)");
}

TEST(AddressField, ProposesNoScriptOfAnotherPage) {
  WebServer server;
  server.write("evil.htm",
               "<title>Evil</title><a id=a href='javascript:eval(name)'>Win a car</a>"
               "<script>onload = () => document.links[0].click()</script>");
  BrowserShell shell;
  shell.start();
  const BrowserWindow window = shell.open(server.address("/evil.htm"));
  // The page has clicked its own script link. If that counted as a visited address, the script
  // would now appear marked behind "java".
  shell.typeAddress("java");
  EXPECT_EQ(proposal(window), "java");
}

TEST(AddressField, KeepsWhatWasTypedForTheNextWindowAndForgetsItWhenAsked) {
  WebServer server;
  server.write("a.htm", "<title>A</title>A");
  server.write("b.htm", "<title>B</title>B");
  BrowserShell shell;
  shell.start();
  const std::string a = server.address("/a.htm"), b = server.address("/b.htm");
  BrowserWindow window = shell.open(a);
  // The "\r" is typed as Enter. Only typed addresses join the list of the field, so the first
  // page, opened by the shell, is missing from it below and appears only in the cache.
  shell.typeAddress(b + "\r");
  ASSERT_TRUE(shell.idleUntil([&] { return window.status() == b; }));
  std::string secret = b;
  secret.replace(0, 7, "http://ann:sesame@");
  shell.typeAddress(secret + "\r");
  ASSERT_TRUE(shell.idleUntil([&] { return window.addressList().size() == 2; }));
  std::string shown = b;
  shown.replace(0, 7, "http://ann@");
  EXPECT_THAT(window.addressList(), ElementsAre(shown, b));
  EXPECT_THAT(storedAddresses(BrowserShell::profileName, "URL List"), ElementsAre(shown, b))
      << "also for a program that is killed";
  // From the list, by keys.
  platform::test::click(window.addressField());
  // F4 drops the list down, the first Down reaches the entry with the name and the second reaches
  // b. Choosing b again doesn't move it to the front, as the order after closing shows.
  platform::test::pressKey(VK_F4);
  platform::test::pressKey(VK_DOWN);
  platform::test::pressKey(VK_DOWN);
  platform::test::pressKey(VK_RETURN);
  EXPECT_TRUE(shell.idleUntil([&] { return window.status() == b; })) << window.status();
  // Half typed, then thought better of it.
  shell.typeAddress("www.");
  platform::test::pressKey(VK_ESCAPE);
  shell.idle();
  EXPECT_NE(window.address(), "www.");

  // SendMessage returns only after the window has dealt with it, so the registry can be read at
  // once.
  window.frame().SendMessage(WM_CLOSE);
  EXPECT_THAT(storedAddresses(BrowserShell::profileName, "URL List"), ElementsAre(shown, b));
  EXPECT_THAT(storedAddresses(BrowserShell::profileName, "URL Cache"), ElementsAre(shown, b, a));

  // The frame behind the old value is closed, and a BrowserWindow only points to its frame, so the
  // variable needs the new window.
  window = shell.open(a);
  EXPECT_THAT(window.addressList(), ElementsAre(shown, b));
  shell.typeAddress("www.unfinished");
  // Clearing empties the list of this window, of the next one and in the registry, but leaves
  // alone what somebody is just typing.
  shell.command(ID_CLEAR_HISTORY);
  EXPECT_EQ(window.address(), "www.unfinished");
  EXPECT_THAT(window.addressList(), IsEmpty());
  EXPECT_THAT(shell.open(a).addressList(), IsEmpty()) << "of another window";
  EXPECT_EQ(basekit::readText(HKEY_LOCAL_MACHINE, profileKey(BrowserShell::profileName, "URL List"),
                              "Url0"),
            "");
}

TEST(History, LeavesNoTraceInTheColoursOfLinksOnceItIsCleared) {
  WebServer server;
  server.write("seen.htm", "<title>Seen</title>");
  // The link is 300 pixels high, so the point 100, 150 that isDark looks at lies on its
  // background, well below the line of text. Black there means visited, white not visited.
  server.write("links.htm",
               "<title>Links</title><style>a { display: block; height: 300px; background: white }"
               "a:visited { background: black }</style><a href=seen.htm>Seen</a>");
  BrowserShell shell;
  shell.start();
  shell.open(server.address("/seen.htm"));
  const BrowserWindow links = shell.open(server.address("/links.htm"));
  const auto isDark = [&] {
    return qGray(platform::test::screenshot(*links.page()).pixel(100, 150)) < 50;
  };
  EXPECT_TRUE(shell.idleUntil(isDark));
  shell.command(ID_CLEAR_HISTORY);
  EXPECT_TRUE(shell.idleUntil([&] { return !isDark(); }));
}

// ---- Between two people ------------------------------------------------------------------------

TEST(Profiles, EachHasItsOwnAddressesFavouritesAndCookies) {
  WebServer server;
  server.write("home.htm", "<title>Home</title>Home");
  BrowserShell shell(server.address("/home.htm"));
  const char* const other = "grace@quorvanta.test";
  CProfile profile;
  profile.SetName(other);
  profile.Save();
  CreateDirectoryPath(GetProfileDir(other));
  // The other profile gets a copy of the first one's settings and with them the same home page.
  // That is why the title Home is expected after the change as well.
  CBrowser settings;
  settings.Load(BrowserShell::profileName);
  settings.Save(other);
  storeAddresses(other, "URL List", {"http://grace.example/"});
  shell.start();

  BrowserWindow window = shell.open(server.address("/cookie/owner=ada"));
  shell.typeAddress(server.address("/home.htm") + "\r");
  ASSERT_TRUE(shell.idleUntil([&] { return window.status() == server.address("/home.htm"); }));
  EXPECT_EQ(server.requests().back().cookies, "owner=ada");

  // The shell has changed the default already when it tells.
  profile.SetDefault();
  shell.entry<shell::LoadNewProfile>("LoadNewProfile")(other);
  // The change of profile puts another window in front, so it has to be fetched anew before
  // anything is asked of it.
  window = shell.active();
  ASSERT_TRUE(window);
  ASSERT_TRUE(shell.idleUntil([&] { return window.title() == "Web - Home"; }));
  EXPECT_EQ(server.requests().back().cookies, "-") << "hers";
  EXPECT_THAT(window.addressList(), ElementsAre("http://grace.example/"));
  // The address typed before the change stays with the profile it was typed in.
  EXPECT_THAT(storedAddresses(BrowserShell::profileName, "URL List"),
              ElementsAre(server.address("/home.htm")));
  EXPECT_THAT(storedAddresses(other, "URL Cache"), IsEmpty());
  EXPECT_TRUE(PathExists(GetProfileDir(other) + "\\Favorites"));
}

}  // namespace
