// The web browser as a component of the shell.
#include "suite/webprefs/browser.h"
#include "tests/suite/browser/shell_program.h"

namespace {

constexpr int defaultBrowserQuestion = 3518;

TEST(WebInTheShell, OpensThePageOfTheCommandLineAndLeavesTheUsersSettingsAsTheyWere) {
  constexpr char folders[] =
      "Software\\Microsoft\\Windows\\CurrentVersion\\Explorer\\Shell Folders";
  Shell::prepare();
  basekit::writeValue(HKEY_CURRENT_USER, folders, "Favorites", CString("C:\\My Favorites"));
  RewriteFile("C:\\page.htm", "<title>Garden</title>In bloom");
  const HMODULE web = LoadLibrary("webpane.dll");
  ASSERT_TRUE(web);
  reinterpret_cast<BOOL (*)()>(GetProcAddress(web, "RegisterDocComponent"))();
  FreeLibrary(web);
  platform::test::answer(defaultBrowserQuestion, IDCANCEL);
  {
    Shell shell("C:\\page.htm");
    ASSERT_TRUE(shell.started);
    CString title;
    EXPECT_TRUE(platform::test::pumpUntil([&] {
      Shell::idle();
      shell.frame().GetActiveFrame()->GetWindowText(title);
      return title == "Web - Garden";
    })) << title;
    savePicture(shell.frame(), "web_in_shell");
    EXPECT_NE(basekit::readText(HKEY_CURRENT_USER, folders, "Favorites"), "C:\\My Favorites");
  }
  EXPECT_EQ(basekit::readText(HKEY_CURRENT_USER, folders, "Favorites"), "C:\\My Favorites");
}

// Buttons that do nothing would look broken.
TEST(WebInTheShell, OffersNoPagesToThoseWhoMayNotBrowse) {
  Shell::prepare();
  CBrowser settings;
  settings.SetRestrictBrowse(TRUE);
  settings.Save(CProfileReg::GetDefaultProfileName());
  const HMODULE web = LoadLibrary("webpane.dll");
  ASSERT_TRUE(web);
  reinterpret_cast<BOOL (*)()>(GetProcAddress(web, "RegisterDocComponent"))();
  platform::test::answer(defaultBrowserQuestion, IDCANCEL);
  Shell shell;
  ASSERT_TRUE(shell.started);
  EXPECT_FALSE(shell.toolBar().IsButtonEnabled(ID_SHELL_SUPPORT));
  shell.frame().SendMessage(WM_COMMAND, ID_SHELL_SIDE_BAR);
  Shell::idle();
  EXPECT_FALSE(shell.toolBar().IsButtonEnabled(ID_SHELL_SIDE_BAR));
  EXPECT_TRUE(shell.toolBar().IsButtonEnabled(ID_SHELL_SIGN_ON));
}

}  // namespace
