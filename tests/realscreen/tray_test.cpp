// The program's icon in the notification area of the host.
#include <gmock/gmock.h>
#include <gtest/gtest.h>
#include <signal.h>

#include "platform/windows/manager/announced_icon.h"
#include "platform/windows/manager/host/screen.h"
#include "tests/realscreen/host_notifications.h"
#include "tests/realscreen/person.h"
#include "tests/support/other_program.h"

using person::colorAt, person::menuColor;
using platform::test::pumpUntil;

namespace {

// Shows a red icon in a real notification area, clicks it with the pointer, and checks the
// messages its window gets, its menu, and the notification that takes its place where no tray
// shows it. Client adds the icon and collects in static fields what its window procedure receives;
// HostTray runs the tray for as long as it lives. Whether icon or menu is there is read from the
// color of a pixel, so the tests wait for a color before they click. Mouse events reach the window
// as this message, with the kind of event in lParam.
constexpr UINT trayMessage = WM_APP + 1;
constexpr UINT iconNumber = 1;
constexpr int openCommand = 100;

// A notification area in the lower right corner, as wide as its icons.
class HostTray {
 public:
  // The shell starts the tray in the background and prints its process number. The tray's own
  // output is thrown away, so that std::stoi finds nothing but that number.
  HostTray()
      : process_(
            std::stoi(person::run("trayer --edge bottom --align right --widthtype request"
                                  " --heighttype pixel --height 24 >/dev/null 2>&1 & echo $!"))) {}
  // Only asks the tray to end and doesn't wait for it; a test that needs it gone must watch the
  // icon disappear.
  ~HostTray() { ::kill(process_, SIGTERM); }
  HostTray(const HostTray&) = delete;
  HostTray& operator=(const HostTray&) = delete;

 private:
  pid_t process_;
};
// The middle of a single icon 24 wide and high in the corner of the 1024 by 768 screen: 1024 - 12
// and 768 - 12.
constexpr POINT icon{1012, 756};
constexpr POINT firstItem{950, 726};  // of the menu, which opens above the pointer

struct Client {
  Client()
      : window([] {
          // Runs for each Client. A later one finds the class registered already, and its window
          // is created from that.
          WNDCLASS kind{};
          kind.lpfnWndProc = procedure;
          kind.lpszClassName = "TrayClient";
          RegisterClass(&kind);
          return CreateWindow("TrayClient", "", WS_POPUP, 0, 0, 10, 10, nullptr, nullptr, nullptr,
                              nullptr);
        }()) {
    // The list is static and outlives each Client, so entries of an earlier one must go before the
    // new icon can send any.
    heard.clear();
    NOTIFYICONDATA data{};
    data.cbSize = sizeof data;
    data.hWnd = window;
    // Window and number together name the icon; removeIcon() must give the same pair.
    data.uID = iconNumber;
    data.uFlags = NIF_MESSAGE | NIF_ICON | NIF_TIP;
    data.uCallbackMessage = trayMessage;
    // All of it red.
    const std::vector<BYTE> opaque(32 * 32 / 8, 0);
    std::vector<DWORD> red(32 * 32, 0x00FF0000);
    data.hIcon = CreateIcon(nullptr, 32, 32, 1, 32, opaque.data(),
                            reinterpret_cast<const BYTE*>(red.data()));
    // Also the text that the notification is expected to show.
    std::snprintf(data.szTip, sizeof data.szTip, "Connected");
    EXPECT_TRUE(Shell_NotifyIcon(NIM_ADD, &data));
  }
  ~Client() { DestroyWindow(window); }
  void removeIcon() const {
    NOTIFYICONDATA data{};
    data.cbSize = sizeof data;
    data.hWnd = window;
    data.uID = iconNumber;
    EXPECT_TRUE(Shell_NotifyIcon(NIM_DELETE, &data));
  }
  Client(const Client&) = delete;
  Client& operator=(const Client&) = delete;

  // As programs do: a menu at the pointer for the right button.
  static LRESULT CALLBACK procedure(HWND window, UINT message, WPARAM wParam, LPARAM lParam) {
    if (message == trayMessage) heard.push_back(static_cast<UINT>(lParam));
    // Comes only after the menu has closed, as TrackPopupMenu posts the choice. Hence the tests
    // wait for chosen instead of reading it right after the click.
    if (message == WM_COMMAND) chosen = LOWORD(wParam);
    if (message == trayMessage && lParam == WM_RBUTTONUP) {
      const HMENU menu = CreatePopupMenu();
      AppendMenu(menu, MF_STRING, openCommand, "Open");
      AppendMenu(menu, MF_STRING, openCommand + 1, "Hang up");
      POINT pointer;
      GetCursorPos(&pointer);
      // Without this the menu would not close when the person clicks elsewhere.
      SetForegroundWindow(window);
      // Returns when the menu is closed, so it can be destroyed right after.
      TrackPopupMenu(menu, 0, pointer.x, pointer.y, 0, window, nullptr);
      DestroyMenu(menu);
    }
    return DefWindowProc(window, message, wParam, lParam);
  }

  HWND window;
  // Static because the window procedure gets no Client, only a window handle.
  static inline std::vector<UINT> heard;
  static inline int chosen = 0;
};

}  // namespace

TEST(Tray, IconComesWithEveryTrayAndOpensItsMenu) {
  // The icon is added before there is a tray, and must appear when one comes.
  const Client client;
  {
    const HostTray ended;
    ASSERT_TRUE(pumpUntil([] { return colorAt(icon) == "#ff0000"; })) << colorAt(icon);
  }
  // The old icon must be gone first, else its last pixels could pass for the new tray's icon.
  ASSERT_TRUE(pumpUntil([] { return colorAt(icon) != "#ff0000"; }));
  const HostTray tray;
  ASSERT_TRUE(pumpUntil([] { return colorAt(icon) == "#ff0000"; })) << colorAt(icon);
  person::clicks(icon);
  // Waits for at least two entries, then compares exactly, so a surplus message fails too.
  EXPECT_TRUE(pumpUntil([] { return Client::heard.size() >= 2; }));
  EXPECT_THAT(Client::heard, testing::ElementsAre(WM_LBUTTONDOWN, WM_LBUTTONUP));

  person::does(person::at(icon) + "click 3");
  person::meanwhile([&] {
    EXPECT_TRUE(person::waits([] { return colorAt(firstItem) == menuColor; }));
    person::looks("traymenu");
    // Closes the menu without a choice, so chosen must still be 0 from the start.
    person::clicks(POINT{300, 300});  // elsewhere
    EXPECT_TRUE(person::waits([] { return colorAt(firstItem) != menuColor; }));
    EXPECT_EQ(0, Client::chosen);

    person::does(person::at(icon) + "click 3");
    EXPECT_TRUE(person::waits([] { return colorAt(firstItem) == menuColor; }));
    person::clicks(firstItem);
  });
  EXPECT_TRUE(pumpUntil([] { return Client::chosen != 0; }));
  EXPECT_EQ(openCommand, Client::chosen);

  client.removeIcon();
  EXPECT_TRUE(pumpUntil([] { return colorAt(icon) != "#ff0000"; }));
}

// A person reads it first, whichever program's window has the keyboard.
TEST(Tray, MenuStaysOpenBesideActiveWindows) {
  const HostTray tray;
  const Client client;
  ASSERT_TRUE(pumpUntil([] { return colorAt(icon) == "#ff0000"; })) << colorAt(icon);
  const auto choosesSlowly = [] {
    // Static as well, so the choice of the round before must be cleared, or the wait below would
    // be met at once.
    Client::chosen = 0;
    person::does(person::at(icon) + "click 3");
    person::meanwhile([] {
      EXPECT_TRUE(person::waits([] { return colorAt(firstItem) == menuColor; }));
      // Long enough for a menu that another active window closes to be gone when the color is read
      // again.
      person::run("sleep 2.5");
      EXPECT_EQ(colorAt(firstItem), menuColor) << person::activeTitle();
      person::clicks(firstItem);
    });
    EXPECT_TRUE(pumpUntil([] { return Client::chosen == openCommand; })) << person::activeTitle();
  };
  TestWindow letter(WS_OVERLAPPEDWINDOW | WS_VISIBLE, {100, 100, 400, 250});
  SetWindowText(letter, "Letter");
  ASSERT_TRUE(pumpUntil([] { return person::activeTitle() == "Letter"; }));
  choosesSlowly();
  OtherProgram calculator("Switching.DISABLED_AnotherFirmsProgram");
  ASSERT_TRUE(pumpUntil([] { return person::activeTitle() == "Calculator"; }));
  choosesSlowly();
  PostMessage(FindWindow("TestWindow", "Calculator"), WM_CLOSE, 0, 0);
  EXPECT_EQ(calculator.end(), 0);
}

TEST(Tray, NewsComesAsANotificationWhereNoTrayShowsIt) {
  HostNotifications host;
  const Client client;
  // The host must hang before the icon is announced, so that the announcement meets a host that
  // doesn't answer.
  host.hang(true);
  platform::announceIcon(client.window, iconNumber);
  std::atomic<bool> isScreenAlive = false;
  // This task runs only if the screen's work isn't held up by the hanging host.
  platform::postToScreen([&] { isScreenAlive = true; });
  EXPECT_TRUE(pumpUntil([&] { return isScreenAlive.load(); }));
  host.hang(false);
  // The announcement was only delayed: it must show once the host answers again.
  ASSERT_TRUE(pumpUntil([&] { return host.shown() == "Connected"; }));
  host.click();
  EXPECT_TRUE(pumpUntil([] { return Client::heard.size() >= 2; }));
  // A click on the notification must look to the program like a click on the icon itself.
  EXPECT_THAT(Client::heard, testing::ElementsAre(WM_LBUTTONDOWN, WM_LBUTTONUP));
  client.removeIcon();
  EXPECT_TRUE(pumpUntil([&] { return host.shown().empty(); })) << "read elsewhere";

  const HostTray tray;
  const Client other;
  ASSERT_TRUE(pumpUntil([] { return colorAt(icon) == "#ff0000"; })) << colorAt(icon);
  platform::announceIcon(other.window, iconNumber);
  // An empty text would satisfy a wait at once, so the screen is given a turn before the check
  // that nothing is shown.
  platform::callScreen([] {});
  EXPECT_EQ(host.shown(), "");
}

// The toolkit alone would wait for it without end.
TEST(Tray, ProgramsStartWhileTheHostsBusHangs) {
  const HostNotifications host;
  host.hang(true);
  const OtherProgram calculator("Switching.DISABLED_AnotherFirmsProgram");
  EXPECT_TRUE(pumpUntil([] { return person::activeTitle() == "Calculator"; }));
  // Let go before the helper program and then the host are destroyed, in that order.
  host.hang(false);
}
