// The clipboard, the notification area and dropped files.
#include "platform/kernel/kernel.h"
#include "platform/windows/manager/host/tray_menu.h"
#include "tests/platform/windows/test_window.h"

using namespace platform::test;

namespace {

// The clipboard wants movable memory. The extra byte is for the closing zero. After
// SetClipboardData the memory belongs to the clipboard, so the test does not free it.
HGLOBAL memoryOf(const std::string& text) {
  const HGLOBAL memory = GlobalAlloc(GMEM_MOVEABLE, text.size() + 1);
  std::strcpy(static_cast<char*>(GlobalLock(memory)), text.c_str());
  GlobalUnlock(memory);
  return memory;
}

}  // namespace

TEST(Clipboard, KeepsTextAndOwnFormats) {
  TestWindow window(WS_OVERLAPPEDWINDOW);
  const UINT links = RegisterClipboardFormat("Quorvanta Links");
  ASSERT_TRUE(OpenClipboard(window));
  // Makes the window the owner of the clipboard, so it has to come after opening and before the
  // first data.
  EmptyClipboard();
  SetClipboardData(CF_TEXT, memoryOf("Grüße\r\nfrom me"));
  SetClipboardData(links, memoryOf("3 links"));
  CloseClipboard();
  EXPECT_TRUE(IsClipboardFormatAvailable(CF_TEXT));
  EXPECT_FALSE(IsClipboardFormatAvailable(CF_BITMAP));
  // Reading needs no window. The handles still belong to the clipboard and are neither freed nor
  // kept after it closes.
  ASSERT_TRUE(OpenClipboard(nullptr));
  const HGLOBAL text(GetClipboardData(CF_TEXT));
  EXPECT_STREQ("Grüße\r\nfrom me", static_cast<const char*>(GlobalLock(text)));
  EXPECT_STREQ("3 links", static_cast<const char*>(GlobalLock(HGLOBAL(GetClipboardData(links)))));
  CloseClipboard();
  EXPECT_FALSE(GetClipboardData(CF_TEXT)) << "only while it is open";
}

TEST(Tray, IconsAnswerAndGoWithTheirWindow) {
  {
    TestWindow window(WS_OVERLAPPEDWINDOW);
    NOTIFYICONDATA icon{sizeof icon, window, 100, NIF_MESSAGE | NIF_TIP, 2035, {}, "Connected"};
    // An icon is known by its window and number. It cannot be changed before it is added, nor
    // added twice.
    EXPECT_FALSE(Shell_NotifyIcon(NIM_MODIFY, &icon));
    EXPECT_TRUE(Shell_NotifyIcon(NIM_ADD, &icon));
    EXPECT_FALSE(Shell_NotifyIcon(NIM_ADD, &icon));
    ASSERT_EQ(1u, trayIcons().size());
    EXPECT_EQ("Connected", trayIcons().front().tip);
    sendTrayMessage(trayIcons().front(), WM_LBUTTONDBLCLK);
    pump();
    // The icon reports through the message it was registered with, 2035, and the mouse message
    // travels in lParam.
    ASSERT_EQ(1, window.count(2035));
    EXPECT_EQ(static_cast<LPARAM>(WM_LBUTTONDBLCLK), window.last(2035)->lParam);
  }
  // NIM_DELETE was never sent. The icon has to go because its window is gone.
  EXPECT_TRUE(trayIcons().empty());
}

// Some do so each time that the icon changes, whatever the person is doing.
TEST(Tray, HostsReadTheMenuWithoutTakingThePersonAway) {
  TestWindow hidden(WS_OVERLAPPEDWINDOW), letter(WS_OVERLAPPEDWINDOW | WS_VISIBLE);
  const HMENU menu = CreatePopupMenu();
  AppendMenu(menu, MF_STRING, 100, "Hang up");
  SetForegroundWindow(letter);
  // Programs bring their window to the front before they open such a menu, as it would not close
  // properly otherwise. That very call would take the person away from the letter.
  const auto open = [&] {
    SetForegroundWindow(hidden);
    return TrackPopupMenu(menu, TPM_RETURNCMD, 0, 0, 0, hidden, nullptr);
  };
  {
    // While this request lives, the menu is read instead of shown. With 0 nothing is chosen, so
    // the program gets 0 back.
    platform::TrayMenuRequest reading(0);
    EXPECT_EQ(open(), 0);
    EXPECT_EQ(reading.items().size(), 1u);
    EXPECT_EQ(GetForegroundWindow(), letter);
  }
  // The same way with a choice: the menu returns 100 as if "Hang up" had been clicked. The first
  // request has ended with its block.
  const platform::TrayMenuRequest choosing(100);
  EXPECT_EQ(open(), 100);
  EXPECT_EQ(GetForegroundWindow(), letter);
  // The request is still alive, but the menu has been answered, so the program may come to the
  // front again.
  SetForegroundWindow(hidden);  // for what was chosen
  EXPECT_EQ(GetForegroundWindow(), hidden);
  DestroyMenu(menu);
}

TEST(Drop, FilesComeByNumber) {
  TestWindow window(WS_OVERLAPPEDWINDOW | WS_VISIBLE);
  platform::dropFiles(window, {5, 6}, {"C:\\Mail\\a.txt", "C:\\Mail\\b.txt"});
  pump();
  ASSERT_EQ(1, window.count(WM_DROPFILES));
  const HDROP drop(window.last(WM_DROPFILES)->wParam);
  // This index asks for the number of files instead of a name.
  EXPECT_EQ(2u, DragQueryFile(drop, 0xFFFFFFFF, nullptr, 0));
  char name[MAX_PATH];
  // The length without the closing zero: 8 characters for "C:\Mail\" and 5 for "b.txt".
  EXPECT_EQ(13u, DragQueryFile(drop, 1, name, sizeof name));
  EXPECT_STREQ("C:\\Mail\\b.txt", name);
  // Gives the handle back, after which it names no files any more.
  DragFinish(drop);
  EXPECT_EQ(0u, DragQueryFile(drop, 0, name, sizeof name));
}
