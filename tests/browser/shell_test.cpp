// The shell with components of another firm.
#include "tests/browser/shell_program.h"

using testing::ElementsAre;

// Opens a guest component in the shell's frame by its menu command and checks the title, the menus
// and the calls that reach the component. At the end the guest refuses to let the program exit,
// and the frame has to survive WM_CLOSE.
TEST(Shell, HostsAComponentOfAnotherFirm) {
  Shell::prepare();
  invite("guest", 30);
  Shell shell;
  ASSERT_TRUE(shell.started);
  keepPicture(shell.frame(), "shell-empty");

  shell.frame().SendMessage(WM_COMMAND, IDR_GUEST);
  shell.idle();
  keepPicture(shell.frame(), "shell-guest");
  CString title;
  shell.frame().GetWindowText(title);
  EXPECT_STREQ(title, "Guest Book (Home) - Quorvanta 5.0");

  CEMenu menu;
  menu.Attach(*shell.frame().GetMainMenu());
  EXPECT_EQ(menu.FindSubMenu("Tools")->GetMenuState(IDR_GUEST, MF_BYCOMMAND), 0u);
  // GetMenuState gives ~0u for an item that isn't there, so the placeholder must be gone.
  EXPECT_EQ(menu.FindSubMenu("File")->GetMenuState(ID_PLACEHOLDER, MF_BYCOMMAND), ~0u);
  menu.Detach();
  // Drops the calls made so far, so that the next list holds the greeting's alone.
  takeCalls();
  shell.frame().SendMessage(WM_COMMAND, ID_GREET + 1);
  EXPECT_THAT(takeCalls(), ElementsAre("guest.ProcessCommandID"));

  tell("guest", "CanExitApplication", "refuses");
  platform::test::answer(IDD_LOGOUT, IDOK);
  shell.frame().SendMessage(WM_CLOSE);
  ASSERT_TRUE(shell.frame().m_hWnd);
  EXPECT_THAT(takeCalls(), ElementsAre("guest.CanExitApplication"));
  tell("guest", "CanExitApplication", "");
}
