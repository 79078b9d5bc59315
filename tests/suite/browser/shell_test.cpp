// The shell with components of another firm.
#include "platform/windows/manager/host/application_bars.h"
#include "tests/platform/windows/test_window.h"
#include "tests/suite/browser/shell_program.h"
#include "tests/support/dialog_layout.h"

using testing::ElementsAre;

TEST(Shell, HostsAComponentOfAnotherFirm) {
  Shell::prepare();
  // The guest has to be registered before the shell starts, since components are loaded during the
  // start.
  invite("guest", 30);
  Shell shell;
  ASSERT_TRUE(shell.started);
  savePicture(shell.frame(), "shell-empty");

  // The guest's menu item carries the number of its document template, so this command opens a
  // guest document.
  shell.frame().SendMessage(WM_COMMAND, IDR_GUEST);
  shell.idle();
  savePicture(shell.frame(), "shell-guest");
  CString title;
  shell.frame().GetWindowText(title);
  EXPECT_STREQ(title, "Guest Book (Home) - Quorvanta 5.0");

  CEMenu menu;
  menu.Attach(*shell.frame().GetMainMenu());
  // A state of 0 means there and enabled. The ~0u below means that no such item exists: the
  // placeholder must be gone from the finished menu.
  EXPECT_EQ(menu.FindSubMenu("Tools")->GetMenuState(IDR_GUEST, MF_BYCOMMAND), 0u);
  EXPECT_EQ(menu.FindSubMenu("File")->GetMenuState(ID_PLACEHOLDER, MF_BYCOMMAND), ~0u);
  menu.Detach();
  // Drops what was noted during the start, so that the next comparison sees one command only.
  takeCalls();
  shell.frame().SendMessage(WM_COMMAND, ID_GREET + 1);
  EXPECT_THAT(takeCalls(), ElementsAre("guest.ProcessCommandID"));

  tell("guest", "CanExitApplication", "refuses");
  platform::test::answer(IDD_LOGOUT, IDOK);
  shell.frame().SendMessage(WM_CLOSE);
  // The person agreed to leave, but one refusal keeps the window.
  ASSERT_TRUE(shell.frame().m_hWnd);
  EXPECT_THAT(takeCalls(), ElementsAre("guest.CanExitApplication"));
  // Takes the refusal back, so that the shell can close normally at the end of the test.
  tell("guest", "CanExitApplication", "");
}

TEST(Shell, CallsComponentsInTheOrderOfTheirPriority) {
  Shell::prepare();
  invite("late", 30);
  invite("first", 10);
  invite("second", 10);
  // The largest priority as an unsigned number. Read as signed it would be negative and come
  // before all others.
  invite("last", 0x80000000);
  // Registered without a file: the shell has to start all the same and pass over it.
  invite("absent", 20, true);
  // The guest notes the call before it throws, so it still heads the list below. It also stays in
  // use, as the question about the profile shows.
  tell("first", "InitializeDocComponent", "throws");
  for (const LPCSTR guest : {"second", "late", "last"}) {
    // guest is a plain pointer; CString makes this compare the text and not the addresses.
    const DWORD buttons = guest == CString("second") ? 5 : guest == CString("last") ? 3 : 0;
    basekit::writeValue(HKEY_LOCAL_MACHINE, CString("SOFTWARE\\Guests\\") + guest, "Buttons",
                        buttons);
  }
  basekit::writeValue(HKEY_LOCAL_MACHINE, "SOFTWARE\\Guests\\first", "Buttons", DWORD(0));
  Shell shell;
  ASSERT_TRUE(shell.started);
  EXPECT_THAT(takeCalls("InitializeDocComponent"),
              ElementsAre("first.InitializeDocComponent", "second.InitializeDocComponent",
                          "late.InitializeDocComponent", "last.InitializeDocComponent"));
  // Five buttons of "second", none of "late", three of "last" and the shell's own six make 14. The
  // own ones come after the guests', hence the index from 8 on.
  ASSERT_EQ(shell.toolBar().GetButtonCount(), 14);
  const int own[] = {ID_SHELL_CHAT,    ID_SHELL_SIDE_BAR, ID_SHELL_CONFIGURE,
                     ID_SHELL_SIGN_ON, ID_SHELL_SIGN_OFF, ID_SHELL_SUPPORT};
  for (int i = 0; i < 6; ++i) {
    TBBUTTON button{};
    shell.toolBar().GetButton(8 + i, &button);
    EXPECT_EQ(button.idCommand, own[i]);
  }
  EXPECT_FALSE(shell.shows(ID_SHELL_CHAT)) << "none is installed";

  tell("second", "CanChangeProfile", "refuses");
  EXPECT_EQ(shell.send("OHQueryChangeProfile"), FALSE);
  // The first refusal decides: "late" and "last" aren't asked any more. "first" and "second" share
  // priority 10 and keep the order in which they were registered.
  EXPECT_THAT(takeCalls(), ElementsAre("first.CanChangeProfile", "second.CanChangeProfile"));
}

TEST(Shell, TellsComponentsOfTheConnectionAndAsksOnlyWhenItIsLost) {
  Shell::prepare();
  invite("guest", 1);
  Shell shell;
  takeCalls();
  // Reports a state to the shell as the connection manager would, and returns only the calls that
  // this caused, since takeCalls empties the list.
  const auto tellState = [&](LPARAM state) {
    shell.send("QuorvantaConnectionManager", noticeState, state);
    return takeCalls();
  };
  EXPECT_THAT(tellState(stateConnected), ElementsAre("guest.ConnectionEstablished"));
  EXPECT_TRUE(shell.shows(ID_SHELL_SIGN_OFF));
  // A pause isn't a loss: the components hear nothing and the button to sign off stays.
  EXPECT_THAT(tellState(stateSuspended), ElementsAre());
  EXPECT_TRUE(shell.shows(ID_SHELL_SIGN_OFF));
  EXPECT_THAT(tellState(stateResumed), ElementsAre("guest.ConnectionVerified"));
  EXPECT_EQ(shell.send("QuorvantaConnectionManager", noticeMayDisconnect), 0);
  tell("guest", "CanDisconnectFromNetwork", "refuses");
  // The guest's refusal becomes the answer to the broadcast, which stops the disconnection.
  EXPECT_EQ(shell.send("QuorvantaConnectionManager", noticeMayDisconnect), BROADCAST_QUERY_DENY);
  takeCalls();

  // A network card may connect the computer again, if only for a moment.
  platform::test::answer(IDD_NOT_CONNECTED, [&](HWND dialog) {
    savePicture(dialog, "shell-not-connected");
    EXPECT_THAT(layoutFaults(dialog), testing::IsEmpty());
    EXPECT_FALSE(IsWindowEnabled(GetDlgItem(dialog, IDC_CONNECT))) << "no modem was in use";
    EXPECT_TRUE(IsDlgButtonChecked(dialog, IDC_STAY_OFFLINE)) << "never the end of the suite";
    shell.send("QuorvantaConnectionManager", noticeState, stateConnected);
    shell.send("QuorvantaConnectionManager", noticeState, stateDisconnected);
  });
  platform::test::answer(IDD_NOT_CONNECTED, [&](HWND dialog) {
    CheckRadioButton(dialog, IDC_CONNECT, IDC_STAY_OFFLINE, IDC_STAY_OFFLINE);
    SendMessage(dialog, WM_COMMAND, IDOK, 0);
  });
  // Nothing empties the list during the dialogs, so the calls made inside the first one are found
  // here too, in the order they happened.
  EXPECT_THAT(tellState(stateDisconnected),
              ElementsAre("guest.ConnectionTerminated", "guest.ConnectionEstablished",
                          "guest.ConnectionTerminated"));
  EXPECT_TRUE(shell.shows(ID_SHELL_SIGN_ON));
  EXPECT_EQ(platform::test::opened().size(), 2u);
}

// A network card connects the computer again as soon as the line is down.
TEST(Shell, WorksOfflineUntilThePersonSignsOn) {
  Shell::prepare();
  invite("guest", 1);
  Shell shell;
  const auto tellState = [&](LPARAM state) {
    shell.send("QuorvantaConnectionManager", noticeState, state);
    return takeCalls();
  };
  tellState(stateConnected);
  // Presses no button. The dialog has to close by itself on the news of the connection, or the
  // test would stay in it.
  platform::test::answer(IDD_NOT_CONNECTED, [&](HWND) {
    shell.send("QuorvantaConnectionManager", noticeState, stateConnected);
  });
  EXPECT_THAT(tellState(stateDisconnected),
              ElementsAre("guest.ConnectionTerminated", "guest.ConnectionEstablished"))
      << "the question ends when it is moot";
  EXPECT_FALSE(GetOfflineMode());
  platform::test::answer(IDD_NOT_CONNECTED, [](HWND dialog) {
    CheckRadioButton(dialog, IDC_CONNECT, IDC_STAY_OFFLINE, IDC_STAY_OFFLINE);
    SendMessage(dialog, WM_COMMAND, IDOK, 0);
  });
  tellState(stateDisconnected);
  // The person has chosen to stay offline, so a new connection isn't passed on to the components.
  EXPECT_THAT(tellState(stateConnected), ElementsAre());
  EXPECT_TRUE(GetOfflineMode());
  shell.idle();
  EXPECT_TRUE(shell.shows(ID_SHELL_SIGN_ON));
  EXPECT_TRUE(shell.toolBar().IsButtonEnabled(ID_SHELL_SIGN_ON));
  EXPECT_THAT(tellState(stateDisconnected), ElementsAre()) << "and nobody is asked what now";
  tellState(stateConnected);
  // The line has been up since the step before. Signing on therefore needs no new connection: it
  // ends offline mode, and the components are told at once.
  shell.frame().SendMessage(WM_COMMAND, ID_SHELL_SIGN_ON);
  EXPECT_THAT(takeCalls(), ElementsAre("guest.ConnectionEstablished"));
  EXPECT_FALSE(GetOfflineMode());
  EXPECT_TRUE(shell.shows(ID_SHELL_SIGN_OFF));
}

TEST(Shell, LearnsOfALossAlsoWhenTheConnectionManagerIsKilled) {
  Shell::prepare();
  invite("guest", 1);
  Shell shell;
  // The connection manager is a process of its own and its news takes time, so this keeps the
  // shell running until the guest has noted it. Each look takes the notes away, so other calls
  // made meanwhile are lost to later checks.
  const auto isTold = [&](const char* news) {
    return waitFor([&] {
      shell.idle();
      return testing::Value(takeCalls(), testing::Contains(std::string("guest.") + news));
    });
  };
  platform::Device card{platform::DeviceKind::networkCard, "Card"};
  card.address = "192.168.0.7";
  platform::setDevices({card});
  ASSERT_TRUE(isTold("ConnectionEstablished"));
  DWORD manager = 0;
  // The window's title leads to the process, which is then ended without a chance to announce
  // anything.
  GetWindowThreadProcessId(FindWindow(nullptr, "Connection Manager"), &manager);
  const HANDLE process = OpenProcess(PROCESS_TERMINATE, FALSE, manager);
  ASSERT_TRUE(TerminateProcess(process, 9));
  CloseHandle(process);
  // Without the card there is no connection left that could be found again.
  platform::setDevices({});
  platform::test::answer(IDD_NOT_CONNECTED, [](HWND dialog) {
    CheckRadioButton(dialog, IDC_CONNECT, IDC_STAY_OFFLINE, IDC_STAY_OFFLINE);
    SendMessage(dialog, WM_COMMAND, IDOK, 0);
  });
  EXPECT_TRUE(isTold("ConnectionTerminated"));
}

// Whoever hangs up and signs on at once meets the former sign-on, which takes its time to end.
TEST(Shell, WaitsForItsOwnSignOn) {
  Shell::prepare();
  invite("guest", 1);
  Shell shell;
  takeCalls();
  // The mutex and the titled window make it look as if an earlier sign-on were still running. The
  // test holds the mutex to the end.
  const HANDLE former = CreateMutex(nullptr, TRUE, "Q50_ProfileMgr_Mutex");
  const TestWindow dialog(WS_POPUP | WS_VISIBLE);
  SetWindowText(dialog, "Quorvanta 5.0 - Sign On");
  shell.frame().SendMessage(WM_COMMAND, ID_SHELL_SIGN_ON);
  shell.send("OHReconnect", TRUE);
  // The frame is locked while the sign-on is awaited and freed by the news of the connection,
  // although the earlier sign-on still hasn't gone.
  EXPECT_FALSE(shell.frame().IsWindowEnabled());
  shell.send("QuorvantaConnectionManager", noticeState, stateConnected);
  EXPECT_TRUE(shell.frame().IsWindowEnabled());
  EXPECT_THAT(takeCalls(), ElementsAre("guest.ConnectionEstablished"));
  CloseHandle(former);
}

TEST(Shell, FollowsTheProfile) {
  Shell::prepare();
  saveProfile("Work");
  // Differs from the later "Home" only in case, which counts as the same profile: the guest
  // mustn't be told to load it again.
  CProfile::SetDefault("HOME");
  CProfileReg().WriteProfileInt("", "SavePW", TRUE);  // else it would ask who signs on
  invite("guest", 1);
  Shell shell;
  ASSERT_TRUE(shell.started);
  takeCalls();
  CProfile::SetDefault("Home");
  shell.send("OHChangeProfile");
  EXPECT_THAT(takeCalls(), ElementsAre());
  CProfile::SetDefault("Work");
  shell.send("OHChangeProfile");
  EXPECT_THAT(takeCalls(), ElementsAre("guest.LoadNewProfile(Work)"));
}

TEST(Shell, LeavesWhenNobodyObjects) {
  Shell::prepare();
  invite("guest", 1);
  Shell shell;
  takeCalls();
  // With 3 the shell agrees without a question. Without a value, as below, it asks, and the answer
  // lined up here makes it deny. The guest isn't consulted in either case.
  EXPECT_EQ(shell.send("OHExitNow", 3), 1);
  answerBox("quit the application now", 1);
  EXPECT_EQ(shell.send("OHExitNow"), BROADCAST_QUERY_DENY);
  EXPECT_THAT(takeCalls(), ElementsAre());

  CProfileReg().WriteProfileInt("Settings", "Logout", 3);
  platform::test::answer(IDD_LOGOUT, [](HWND dialog) {
    savePicture(dialog, "shell-exit");
    EXPECT_THAT(layoutFaults(dialog), testing::IsEmpty());
    // No connection has been reported in this test, so the two choices that concern one are
    // disabled and the plain exit is selected instead.
    for (const int choice : {IDC_EXIT_DISCONNECT, IDC_WORK_OFFLINE})
      EXPECT_FALSE(IsWindowEnabled(GetDlgItem(dialog, choice))) << choice;
    EXPECT_TRUE(IsDlgButtonChecked(dialog, IDC_EXIT));
    SendMessage(dialog, WM_COMMAND, IDOK, 0);
  });
  // The handle is kept because shell.frame() can't be used once the frame is gone.
  const HWND frame = shell.frame();
  shell.frame().SendMessage(WM_COMMAND, ID_APP_EXIT);
  EXPECT_FALSE(IsWindow(frame));
  // Permission comes first, then the notice to prepare; a guest must not tidy up for an exit that
  // another may still stop.
  EXPECT_THAT(takeCalls(),
              ElementsAre("guest.CanExitApplication", "guest.PrepareToExitApplication"));
}

TEST(Shell, AsksItsComponentsWhetherTheHostMayEnd) {
  Shell::prepare();
  invite("guest", 1);
  Shell shell;
  takeCalls();
  tell("guest", "CanExitApplication", "refuses");
  EXPECT_FALSE(shell.frame().SendMessage(WM_QUERYENDSESSION));
  // FALSE means that the session goes on after all, so nobody may be told to prepare for the end.
  shell.frame().SendMessage(WM_ENDSESSION, FALSE);
  EXPECT_THAT(takeCalls(), ElementsAre("guest.CanExitApplication"));
  // TRUE is final: the components aren't asked again, even though the guest would still refuse.
  shell.frame().SendMessage(WM_ENDSESSION, TRUE);
  EXPECT_THAT(takeCalls(), ElementsAre("guest.PrepareToExitApplication"));
  // The connection manager ends, too. Nobody is asked whether to sign on again.
  shell.send("QuorvantaConnectionManager", noticeState, stateDisconnected);
  EXPECT_THAT(takeCalls(), ElementsAre());
  tell("guest", "CanExitApplication", "");
}

TEST(Shell, TellsItsVersionInItsHelpMenu) {
  Shell::prepare();
  invite("guest", 1);
  Shell shell;
  // Both answers are lined up beforehand, since an open menu or dialog keeps control until it is
  // closed.
  platform::test::chooseFromMenu("About Quorvanta...");
  platform::test::answer("About Quorvanta", [](HWND dialog) {
    savePicture(dialog, "shell-about");
    SendMessage(dialog, WM_COMMAND, IDOK, 0);
  });
  // Has the effect of Alt+H, which opens the Help menu.
  shell.frame().SendMessage(WM_SYSCOMMAND, SC_KEYMENU, 'h');
  // The chosen command is still waiting in the queue; this lets it run and open the dialog.
  platform::test::pump();
}

TEST(Shell, KeepsItsLayout) {
  Shell::prepare();
  // The bar takes the top 32 pixels, so the work area begins below it. A top edge of 40 on the
  // screen is then 8 within the work area, and mixing up the two when saving and restoring would
  // move the window.
  const TestWindow panel(WS_POPUP,
                         {0, 0, 1024, 32});  // at the upper edge, as many desktops have it
  APPBARDATA bar{};
  bar.cbSize = sizeof bar;
  bar.hWnd = panel;
  // Registering alone reserves no room; the bar also has to set its position.
  SHAppBarMessage(ABM_NEW, &bar);
  bar.uEdge = ABE_TOP;
  bar.rc = {0, 0, 1024, 32};
  SHAppBarMessage(ABM_SETPOS, &bar);
  // Left, top, right and bottom: the window is 670 wide and 460 high.
  CRect place(30, 40, 700, 500);
  {
    // The braces end this shell, as the layout has to be stored before the next frame reads it.
    Shell shell;
    shell.frame().SetWindowPos(nullptr, place.left, place.top, place.Width(), place.Height(),
                               SWP_NOZORDER);
    for (const int command : {ID_SHELL_TEXT_LABELS, ID_SHELL_LARGE_TOOL_BAR, ID_SHELL_TAB_BAR})
      shell.frame().SendMessage(WM_COMMAND, static_cast<WPARAM>(command));
    shell.idle();
    savePicture(shell.frame(), "shell-large-buttons");
  }
  CMainFrame next;
  CREATESTRUCT wish{};
  // Fills in the stored place without making a window, so no second shell is needed.
  next.PreCreateWindow(wish);
  EXPECT_EQ(CRect(wish.x, wish.y, wish.x + wish.cx, wish.y + wish.cy), place);
  // The default of 9 would come back if nothing had been stored, so 0 proves that the switched
  // setting was written.
  EXPECT_EQ(CProfileReg().GetProfileInt("Positions", "Quorvanta 5.0 Text Labels", 9), 0u);
  EXPECT_EQ(CProfileReg().GetProfileInt("Positions", "Quorvanta 5.0 Small ToolBar", 9), 0u);
}
