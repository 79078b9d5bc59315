// Whole windows as the person sees them.
#include "tests/platform/windows/test_window.h"

using namespace platform;
using namespace platform::test;

TEST(Picture, FrameWithMenuAndScrollBars) {
  // The area is given as corners, so {40, 40, 440, 300} makes a window 400 wide and 260 high.
  TestWindow frame(WS_OVERLAPPEDWINDOW | WS_VSCROLL | WS_HSCROLL, {40, 40, 440, 300}, nullptr, {},
                   WS_EX_CLIENTEDGE);
  const HMENU bar = CreateMenu();
  const HMENU file = CreatePopupMenu();
  AppendMenu(file, MF_STRING, 1, "&New Message\tCtrl+N");
  AppendMenu(file, MF_STRING | MF_CHECKED, 2, "&Status Bar");
  AppendMenu(file, MF_STRING | MF_GRAYED, 3, "&Print...\tCtrl+P");
  AppendMenu(file, MF_SEPARATOR, 0, nullptr);
  const HMENU send = CreatePopupMenu();
  AppendMenu(send, MF_STRING, 4, "Now");
  // A popup goes into its parent menu as the number of its handle, in the place where a plain item
  // has its command.
  AppendMenu(file, MF_POPUP, send.number(), "Sen&d");
  AppendMenu(bar, MF_POPUP, file.number(), "&File");
  AppendMenu(bar, MF_STRING, 9, "&Edit");
  AppendMenu(bar, MF_STRING, 10, "&Help");
  SetMenu(frame, bar);
  SetScrollRange(frame, SB_VERT, 0, 100, FALSE);
  SetScrollPos(frame, SB_VERT, 30, FALSE);
  ShowWindow(frame, SW_SHOW);
  pump();
  savePicture(frame, "frame");
  // The caption's blue begins at the left end.
  EXPECT_EQ(GetSysColor(COLOR_ACTIVECAPTION) >> 16 & 0xFF,
            static_cast<DWORD>(screenshot(frame).pixelColor(5, 5).blue()));

  HWND popup;
  // TrackPopupMenu runs its own loop and comes back once the menu has closed, so the keys must
  // come from a second thread. It starts before the menu opens and spins until a window of the
  // menu class #32768 exists.
  std::thread hand([&] {
    while (!(popup = FindWindow("#32768", nullptr))) std::this_thread::yield();
    pressKey(VK_DOWN);
    savePicture(popup, "menu");
    // The first Down chose New Message; two more pass Status Bar and reach Print, which is grayed
    // but can still be selected.
    for (int i = 0; i < 2; ++i) pressKey(VK_DOWN);
    savePicture(popup, "menu-disabled-item");
    pressKey(VK_ESCAPE);
    pressKey(VK_ESCAPE);
  });
  TrackPopupMenu(file, TPM_RETURNCMD, 100, 100, 0, frame, nullptr);
  hand.join();
}

TEST(Picture, MessageBox) {
  // This has to be set up before the call below, which blocks until the box ends. The number given
  // to EndDialog becomes the result of MessageBox.
  answer("Transfer", [](HWND box) {
    savePicture(box, "messagebox");
    EndDialog(box, IDNO);
  });
  EXPECT_EQ(IDNO, MessageBox(nullptr,
                             "The file \"index.htm\" is on the server already.\n"
                             "Do you want to replace it?",
                             "Transfer", MB_YESNOCANCEL | MB_ICONQUESTION | MB_DEFBUTTON2));
}
