// The web browser as a component of the shell.
#include "suite/webprefs/browser.h"
#include "tests/suite/browser/shell_program.h"

namespace {

// Runs the web component in the shell and watches the user's shell folders in the registry, which
// differ while the shell runs and must be back afterwards, but not too early when a page stops the
// exit. The last test checks the buttons of a profile that may not browse. Each test first writes
// its pages or settings, registers webpane.dll and prepares the answer to the default browser
// question, and only then makes the Shell. Results are read from the active window's title, the
// registry and the tool bar.
constexpr int defaultBrowserQuestion = 3518;

constexpr char shellFolders[] =
    "Software\\Microsoft\\Windows\\CurrentVersion\\Explorer\\Shell Folders";

TEST(WebInTheShell, OpensThePageOfTheCommandLineAndLeavesTheUsersSettingsAsTheyWere) {
  Shell::prepare();
  // A known value, so that the end of the test can tell whether just this one came back.
  basekit::writeValue(HKEY_CURRENT_USER, shellFolders, "Favorites", CString("C:\\My Favorites"));
  RewriteFile("C:\\page.htm", "<title>Garden</title>In bloom");
  const HMODULE web = LoadLibrary("webpane.dll");
  ASSERT_TRUE(web);
  reinterpret_cast<BOOL (*)()>(GetProcAddress(web, "RegisterDocComponent"))();
  FreeLibrary(web);
  platform::test::answer(defaultBrowserQuestion, IDCANCEL);
  {
    // Lives in a block of its own: its end closes the shell, and the registry is read again after
    // that.
    Shell shell("C:\\page.htm");
    ASSERT_TRUE(shell.started);
    CString title;
    // The title is declared outside, so that a failure prints the last one seen.
    EXPECT_TRUE(platform::test::pumpUntil([&] {
      Shell::idle();
      shell.frame().GetActiveFrame()->GetWindowText(title);
      return title == "Web - Garden";
    })) << title;
    savePicture(shell.frame(), "web_in_shell");
    // Without this the last check would also pass if the shell never touched the value.
    EXPECT_NE(basekit::readText(HKEY_CURRENT_USER, shellFolders, "Favorites"), "C:\\My Favorites");
  }
  EXPECT_EQ(basekit::readText(HKEY_CURRENT_USER, shellFolders, "Favorites"), "C:\\My Favorites");
}

// Else the person is logged out everywhere, and the favorites are another's. Many sites have the
// field in a frame.
TEST(WebInTheShell, KeepsItsPlacesWhenAPageStopsTheExit) {
  Shell::prepare();
  // The title is what the test can read, so the frame posts its state up and the page makes it the
  // title. The "-" at the start matches none of the awaited titles.
  RewriteFile("C:\\page.htm",
              "<title>-</title><iframe src='field.htm' style='width: 100%; height: 90vh'></iframe>"
              "<script>onmessage = ({data}) => document.title = data</script>");
  // Loading reports "Poem" and the first input "Written". The beforeunload handler then makes the
  // browser ask before the page is left.
  RewriteFile("C:\\field.htm",
              "<textarea style='width: 100%; height: 90vh'></textarea>"
              "<script>const tell = (state) => parent.postMessage(state, '*');"
              "onload = () => tell('Poem'); oninput = () => tell('Written');"
              "onbeforeunload = (event) => event.returnValue = 'x'</script>");
  RewriteFile("C:\\news.htm", "<title>News</title>Fair");
  const HMODULE web = LoadLibrary("webpane.dll");
  ASSERT_TRUE(web);
  reinterpret_cast<BOOL (*)()>(GetProcAddress(web, "RegisterDocComponent"))();
  platform::test::answer(defaultBrowserQuestion, IDCANCEL);
  Shell shell("C:\\page.htm");
  ASSERT_TRUE(shell.started);
  const auto isTitle = [&](const char* wanted) {
    return platform::test::pumpUntil([&] {
      Shell::idle();
      CString title;
      shell.frame().GetActiveFrame()->GetWindowText(title);
      return title == wanted;
    });
  };
  ASSERT_TRUE(isTitle("Web - Poem"));
  // A real click and real keys: browsers ask before leaving only if the person has done something
  // in the page.
  platform::test::click(shell.frame().GetActiveFrame()->m_hWnd);
  platform::test::type("Roses");
  ASSERT_TRUE(isTitle("Web - Written"));
  // A second window that closes without a question, next to the one that objects. The library
  // stays loaded for this call.
  const auto openWindow =
      reinterpret_cast<shell::CreateNewBrowser*>(GetProcAddress(web, "CreateNewBrowser"));
  ASSERT_TRUE(openWindow(nullptr, "C:\\news.htm", 0));
  ASSERT_TRUE(isTitle("Web - News"));
  const auto places = [] {
    return std::pair(basekit::readText(HKEY_CURRENT_USER, shellFolders, "Favorites"),
                     basekit::readText(HKEY_CURRENT_USER, shellFolders, "Cookies"));
  };
  const auto before = places();
  // Answers the shell's own question with "exit" and the page's with the given button. Both
  // answers are prepared anew for each attempt, before the close is sent.
  const auto exits = [&](int leaves) {
    platform::test::answer(IDD_LOGOUT, [](HWND dialog) {
      CheckRadioButton(dialog, IDC_EXIT_DISCONNECT, IDC_WORK_OFFLINE, IDC_EXIT);
      SendMessage(dialog, WM_COMMAND, IDOK, 0);
    });
    platform::test::answer("leave this page", leaves);
    shell.frame().SendMessage(WM_CLOSE);
  };
  // Twice, as a refused exit must leave the shell able to ask again and the places still
  // untouched.
  for (int i = 0; i < 2; ++i) {
    exits(IDCANCEL);
    // Nothing left over means that both questions were really asked; otherwise the equal places
    // would prove little.
    ASSERT_TRUE(platform::test::unanswered().empty());
    EXPECT_EQ(places(), before);
  }
  // This time the page lets go, so that the shell can end with the test.
  exits(IDOK);
}

// Buttons that do nothing would look broken.
TEST(WebInTheShell, OffersNoPagesToThoseWhoMayNotBrowse) {
  Shell::prepare();
  CBrowser settings;
  // Saved to the default profile before the shell starts, like the settings of any user.
  settings.SetRestrictBrowse(TRUE);
  settings.Save(CProfileReg::GetDefaultProfileName());
  const HMODULE web = LoadLibrary("webpane.dll");
  ASSERT_TRUE(web);
  reinterpret_cast<BOOL (*)()>(GetProcAddress(web, "RegisterDocComponent"))();
  platform::test::answer(defaultBrowserQuestion, IDCANCEL);
  Shell shell;
  ASSERT_TRUE(shell.started);
  EXPECT_FALSE(shell.toolBar().IsButtonEnabled(ID_SHELL_SUPPORT));
  // Sends the command although the person may not browse: the button must be disabled after it as
  // well.
  shell.frame().SendMessage(WM_COMMAND, ID_SHELL_SIDE_BAR);
  Shell::idle();
  EXPECT_FALSE(shell.toolBar().IsButtonEnabled(ID_SHELL_SIDE_BAR));
  // The counterpart: the tool bar as a whole is not disabled.
  EXPECT_TRUE(shell.toolBar().IsButtonEnabled(ID_SHELL_SIGN_ON));
}

}  // namespace
