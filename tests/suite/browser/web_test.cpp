// The web browser as a component of the shell.
#include "tests/suite/browser/shell_program.h"

namespace {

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
  constexpr int defaultBrowserQuestion = 3518;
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

}  // namespace
