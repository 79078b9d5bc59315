// What the browser changes on the computer, and what its settings change in it.
#include "platform/internet/page_cache.h"
#include "suite/basekit/registry/stored_value.h"
#include "tests/suite/webpane/browser_shell.h"
#include "tests/support/message_box.h"

namespace {

using testing::_;
using testing::Contains;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::Not;

constexpr char foldersKey[] =
    "Software\\Microsoft\\Windows\\CurrentVersion\\Explorer\\Shell Folders";
constexpr char userFoldersKey[] =
    "Software\\Microsoft\\Windows\\CurrentVersion\\Explorer\\User Shell Folders";
constexpr char internetKey[] = "Software\\Microsoft\\Windows\\CurrentVersion\\Internet Settings";
// Lies under HKEY_LOCAL_MACHINE, unlike the three keys above, which the tests use for the current
// user. The user's former values are kept here while the browser's own are in force.
constexpr char savedKey[] = "SOFTWARE\\Quorvanta Network\\5.0\\Browser\\System";

// The text is copied into the result before the temporary CString goes.
std::string userText(const char* key, const char* name) {
  return basekit::readText(HKEY_CURRENT_USER, key, name).GetString();
}
DWORD userNumber(const char* key, const char* name) {
  // 99 is a number no test expects, so a value that was not read doesn't pass for 0 or 1.
  DWORD number = 99;
  basekit::readValue(HKEY_CURRENT_USER, key, name, number);
  return number;
}

// ---- The user's own settings -------------------------------------------------------------------

TEST(UsersSettings, ComeBackAtTheEndAlsoAfterACrash) {
  // Only the first of the two folder keys gets a value for the cookies. Both are checked
  // afterwards, since the browser changes both and has to put the old path into each.
  basekit::writeValue(HKEY_CURRENT_USER, foldersKey, "Cookies", CString("C:\\My Cookies"));
  basekit::writeValue(HKEY_CURRENT_USER, internetKey, "WarnonZoneCrossing", DWORD{1});
  // While the browser runs, cookies belong in a folder of the profile, below the shell's own
  // folder.
  const CString cookies =
      CString(BrowserShell::folder) + "\\" + BrowserShell::profileName + "\\Cookies";
  {
    BrowserShell shell;
    // A run that crashed has left them so.
    shell.entry<shell::InitializeDocComponent>("InitializeDocComponent")(0);
    EXPECT_EQ(userText(foldersKey, "Cookies"), cookies.GetString());
    EXPECT_EQ(userText(userFoldersKey, "Cookies"), cookies.GetString());
    EXPECT_EQ(userNumber(internetKey, "WarnonZoneCrossing"), 0u);
    // The second start finds the browser's own folder in the user's keys. It must not save that as
    // the user's value, or "C:\My Cookies" would be lost for good; the next check reads the saved
    // copy to make sure.
    shell.entry<shell::InitializeDocComponent>("InitializeDocComponent")(0);
    EXPECT_EQ(basekit::readText(HKEY_LOCAL_MACHINE, savedKey, "Cookies"), "C:\\My Cookies");
    // The user's values are looked at only after both calls and the end of the shell's scope.
    shell.entry<shell::PrepareToExitApplication>("PrepareToExitApplication")();
    shell.entry<shell::ShutdownDocComponent>("ShutdownDocComponent")();
  }
  EXPECT_EQ(userText(foldersKey, "Cookies"), "C:\\My Cookies");
  EXPECT_EQ(userText(userFoldersKey, "Cookies"), "C:\\My Cookies");
  EXPECT_EQ(userNumber(internetKey, "WarnonZoneCrossing"), 1u);
  // The saved copy is gone once it has been put back, so a later start can't take it for the
  // remains of a crash.
  EXPECT_EQ(basekit::readText(HKEY_LOCAL_MACHINE, savedKey, "Cookies"), "");
}

TEST(UsersSettings, AnotherUsersLeftoversAreNotTakenForHis) {
  basekit::writeValue(HKEY_CURRENT_USER, foldersKey, "Favorites", CString("C:\\Mine"));
  // What is saved here carries the name of another user. Restoring it would give this user the
  // path "C:\Hers", so his own "C:\Mine" has to survive both the start and the end.
  basekit::writeValue(HKEY_LOCAL_MACHINE, savedKey, "Favorites", CString("C:\\Hers"));
  basekit::writeValue(HKEY_LOCAL_MACHINE, savedKey, "User", CString("somebody else"));
  BrowserShell shell;
  shell.entry<shell::InitializeDocComponent>("InitializeDocComponent")(0);
  shell.entry<shell::PrepareToExitApplication>("PrepareToExitApplication")();
  EXPECT_EQ(userText(foldersKey, "Favorites"), "C:\\Mine");
}

TEST(DefaultBrowser, IsOfferedAtTheStart) {
  BrowserShell shell;
  CBrowser settings;
  settings.Load(BrowserShell::profileName);
  settings.SetCheckDefaultBrowser(TRUE);
  settings.Save();
  // Saving alone only writes the profile; this call tells the shell that it has changed.
  shell.entry<shell::NotifyCfgChange>("NotifyCfgChange")(BrowserShell::profileName);
  const auto isDefault =
      shell.entry<decltype(IsQuorvantaDefaultBrowser)>("IsQuorvantaDefaultBrowser");
  EXPECT_FALSE(isDefault());
  // Laid ready before start(), during which the dialog appears.
  platform::test::answer(IDD_DEFAULT_BROWSER, [](HWND dialog) {
    savePicture(dialog, "default_browser");
    EXPECT_EQ(IsDlgButtonChecked(dialog, IDC_ALWAYS_CHECK), BST_CHECKED);
    // The box was checked, so this click clears it. OK then both makes the browser the default and
    // stores that the question is not to be asked again.
    platform::test::click(GetDlgItem(dialog, IDC_ALWAYS_CHECK));
    platform::test::click(GetDlgItem(dialog, IDOK));
  });
  shell.start();
  EXPECT_TRUE(isDefault());
  const CString command = basekit::readText(
      HKEY_CLASSES_ROOT, "QuorvantaBrowser.Application\\shell\\open\\command", "");
  // The quotes keep an address with blanks together as one argument.
  EXPECT_THAT(command.GetString(), HasSubstr("\"%1\""));
  EXPECT_EQ(basekit::readText(HKEY_CLASSES_ROOT, ".html", ""), "QuorvantaBrowser.Application");
  // Loaded again because the dialog has changed the stored profile, not this object, which still
  // says TRUE.
  settings.Load(BrowserShell::profileName);
  EXPECT_FALSE(settings.GetCheckDefaultBrowser());
}

// ---- The browser's settings --------------------------------------------------------------------

// Letters and side panes follow before anybody opens a page.
TEST(BrowserSettings, GiveTheTextItsSizeFromTheStart) {
  BrowserShell shell;
  // No start() and no window here: the size must be right as soon as the shell is there, and
  // follow a change just as early.
  EXPECT_EQ(platform::html::textSize(), CBrowser::fontMedium);
  CBrowser settings;
  settings.Load(BrowserShell::profileName);
  settings.SetFontSize(CBrowser::fontLarge);
  settings.Save();
  shell.entry<shell::NotifyCfgChange>("NotifyCfgChange")(BrowserShell::profileName);
  EXPECT_EQ(platform::html::textSize(), CBrowser::fontLarge);
}

TEST(BrowserSettings, ApplyToOpenWindows) {
  WebServer server;
  server.write("page.htm", "<title>Page</title><img src=picture.gif>Text");
  BrowserShell shell;
  shell.start();
  const BrowserWindow window = shell.open(server.address("/page.htm"));
  // The picture is asked for only after the page has been read, so from here on the first load is
  // counted and pictures are known to be shown.
  EXPECT_TRUE(shell.idleUntil([&] { return server.wasAsked("/picture.gif"); }));
  // Loads the profile afresh each time, so one change is added to those before it. The notice has
  // to return 0 every time.
  const auto apply = [&shell](auto change) {
    CBrowser settings;
    settings.Load(BrowserShell::profileName);
    change(settings);
    settings.Save();
    EXPECT_EQ(shell.entry<shell::NotifyCfgChange>("NotifyCfgChange")(BrowserShell::profileName), 0);
  };
  // Counts how often the page itself was asked for, which shows whether a change has loaded it
  // again.
  const auto pages = [&server] {
    return std::ranges::count(server.requests(), "/page.htm", &WebServer::Request::path);
  };
  EXPECT_EQ(pages(), 1);
  apply([](CBrowser& settings) { settings.SetFontSize(CBrowser::fontLarge); });
  // Gives a needless reload the time to show up before the requests are counted.
  shell.idle();
  EXPECT_EQ(pages(), 1) << "a text size needs no new page";
  // Leaving out pictures changes what is loaded, so here the page must be fetched a second time.
  apply([](CBrowser& settings) { settings.SetShowPictures(FALSE); });
  EXPECT_TRUE(shell.idleUntil([&] { return pages() == 2; }));

  // The tool bar follows within the call itself; nothing idles between the notice and the check.
  apply([](CBrowser& settings) { settings.SetShowToolbar(FALSE); });
  EXPECT_FALSE(window.tools().IsWindowVisible());
  apply([](CBrowser& settings) { settings.SetShowToolbar(TRUE); });

  // The box comes up while the change is applied, so its answer must be ready before.
  answerBox("You are restricted");
  apply([](CBrowser& settings) { settings.SetRestrictBrowse(TRUE); });
  EXPECT_EQ(shell.windowCount(), 0);
  // With browsing restricted, the open window has been closed, and a call from outside neither
  // succeeds nor opens another.
  EXPECT_FALSE(shell.entry<decltype(NavigateTo)>("NavigateTo")(server.address().c_str()));
  EXPECT_EQ(shell.windowCount(), 0);
}

TEST(ToolBar, IsLargeOrSmallWithOrWithoutTexts) {
  BrowserShell shell;
  shell.start();
  shell.entry<decltype(CreateNewBrowser)>("CreateNewBrowser")(nullptr, "-nohome", 0);
  const BrowserWindow window = shell.active();
  std::vector<int> heights;
  // Each command builds on the state the one before has left. The command for the texts switches
  // them off at the large size and on again at the small one, so the four pictures cover every
  // combination.
  for (const auto& [command, name] : {std::pair(ID_LARGE_TOOLBAR, "tools_large_text"),
                                      {ID_TEXT_LABELS, "tools_large"},
                                      {ID_SMALL_TOOLBAR, "tools_small"},
                                      {ID_TEXT_LABELS, "tools_small_text"}}) {
    shell.command(command);
    shell.idle();
    savePicture(window.frame(), name);
    CRect area;
    window.tools().GetWindowRect(area);
    heights.push_back(area.Height());
  }
  // Heights 0 to 3 are large with texts, large, small, small with texts. Texts add height at
  // either size, and without them the large bar is taller than the small one.
  EXPECT_GT(heights[0], heights[1]);
  EXPECT_GT(heights[1], heights[2]);
  EXPECT_GT(heights[3], heights[2]);
  // 9 would come back if nothing had been stored, so 1 shows that the size was written.
  EXPECT_EQ(CProfileReg().GetProfileInt("Positions", "Web Small ToolBar", 9), 1u);

  platform::test::chooseFromMenu("View Toolbar");
  // Sent the way Windows does it, with the window's own handle as the first parameter and the
  // screen position (100, 100) packed into the second.
  window.frame().GetDescendantWindow(59396)->SendMessage(
      WM_CONTEXTMENU, window.frame().GetDescendantWindow(59396)->m_hWnd.number(),
      MAKELPARAM(100, 100));
  shell.idle();
  EXPECT_FALSE(window.tools().IsWindowVisible());
  // Hiding the bar from its menu must reach the profile too, not only this window.
  CBrowser settings;
  settings.Load(BrowserShell::profileName);
  EXPECT_FALSE(settings.GetShowToolbar());
}

// ---- Menus and traces --------------------------------------------------------------------------

TEST(ShellMenus, HaveTheBrowsersItemsWhileItIsInFront) {
  BrowserShell shell;
  shell.start();
  // Looks the menu up by name at each call, so the texts are those of the moment and can be
  // compared before and after.
  const auto texts = [&shell](const char* name) { return menuTexts(popupOf(shell.frame(), name)); };
  // Taken before a browser window is open, as the state that has to come back when it closes.
  const auto file = texts("File"), view = texts("View"), tools = texts("Tools");
  shell.entry<decltype(CreateNewBrowser)>("CreateNewBrowser")(nullptr, "-nohome", 0);
  // The first item may have any text, and separators appear as empty texts.
  EXPECT_THAT(texts("View"), ElementsAre(_, "&Refresh\tF5", "Sto&p", "", "Sour&ce"));
  EXPECT_THAT(texts("Tools"), ElementsAre("&Configure...", "", "Clear &History",
                                          "&Delete Temporary Internet Files", "&Web"));
  EXPECT_EQ(texts("File").size(), file.size() + 2);
  EXPECT_EQ(texts("Go").size(), 5u);
  // SendMessage returns only when the window has handled the closing, so the menus can be compared
  // right away.
  shell.active().frame().SendMessage(WM_CLOSE);
  EXPECT_EQ(texts("File"), file);
  EXPECT_EQ(texts("View").size(), view.size());
  EXPECT_EQ(texts("Tools"), tools);
  EXPECT_FALSE(popupOf(shell.frame(), "Go"));
}

TEST(Traces, TemporaryFilesGoButCookiesStay) {
  WebServer server;
  server.write("page.htm", "<title>Page</title>Text");
  BrowserShell shell;
  shell.start();
  shell.open(server.address("/cookie/fruit=apple"));
  shell.open(server.address("/page.htm"));
  // Lists the addresses of everything in the temporary files, by walking the cache from its first
  // entry to the last.
  const auto entries = [] {
    std::vector<std::string> names;
    // An entry varies in length, because its texts lie in the same buffer behind the structure
    // that points to them. The names are therefore copied before the next entry overwrites them.
    std::vector<char> buffer(64'000);
    auto size = static_cast<DWORD>(buffer.size());
    auto* const entry = reinterpret_cast<INTERNET_CACHE_ENTRY_INFO*>(buffer.data());
    HANDLE walk = FindFirstUrlCacheEntry(nullptr, entry, &size);
    // An empty cache gives no handle; the loop is then skipped and there is nothing to close.
    for (BOOL found = static_cast<bool>(walk); found;
         found = FindNextUrlCacheEntry(walk, entry, &size)) {
      names.emplace_back(entry->lpszSourceUrlName);
      // Each call puts the length of the entry into size. Without the full length set back here, a
      // longer entry after a short one would not fit and would end the walk early.
      size = static_cast<DWORD>(buffer.size());
    }
    if (walk) FindCloseUrlCache(walk);
    return names;
  };
  const auto page = Contains(HasSubstr("page.htm"));
  EXPECT_TRUE(shell.idleUntil([&] { return testing::Matches(page)(entries()); }));
  // With this answer the question is declined and the page has to stay. The plain answerBox
  // further down agrees to it.
  answerBox("Are you sure", 1);
  shell.command(ID_DELETE_TEMPORARY_FILES);
  EXPECT_THAT(entries(), page);
  answerBox("Are you sure");
  shell.command(ID_DELETE_TEMPORARY_FILES);
  EXPECT_THAT(entries(), Not(page));
  shell.open(server.address("/page.htm"));
  EXPECT_THAT(server.requests(),
              Contains(testing::Field(&WebServer::Request::cookies, HasSubstr("fruit=apple"))));
}

}  // namespace
