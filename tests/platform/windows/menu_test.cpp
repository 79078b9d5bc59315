// Menus as data and on the screen.
#include "tests/platform/windows/test_window.h"

using namespace platform::test;

namespace {

// Builds small menus and drives them as a user would, by mouse, letters, arrows and accelerators.
// An open menu keeps the program in a loop until it closes. Input for it is therefore queued
// before the call that opens it, or comes from a timer that runs inside that loop. The outcome is
// read from the return value of TrackPopupMenu or from the messages that the owner window has
// collected.
constexpr UINT newMessage = 501, closeFile = 502, copyText = 503, pasteText = 504;

// The bar holds both popups, so destroying it destroys them too unless another menu holds them.
// The order of the items matters: a test below finds Close at position 2, after the separator.
// Paste is grayed so that tests can show that it gives no command.
struct Menus {
  HMENU bar = CreateMenu();
  HMENU file = CreatePopupMenu();
  HMENU edit = CreatePopupMenu();
  Menus() {
    AppendMenu(file, MF_STRING, newMessage, "&New Message\tCtrl+N");
    AppendMenu(file, MF_SEPARATOR, 0, nullptr);
    AppendMenu(file, MF_STRING, closeFile, "&Close");
    AppendMenu(edit, MF_STRING | MF_CHECKED, copyText, "&Copy\tCtrl+C");
    AppendMenu(edit, MF_STRING | MF_GRAYED, pasteText, "&Paste\tCtrl+V");
    // For MF_POPUP the place of the identifier takes the handle of the submenu as a number.
    AppendMenu(bar, MF_POPUP, file.number(), "&File");
    AppendMenu(bar, MF_POPUP, edit.number(), "&Edit");
  }
};

}  // namespace

TEST(Menu, SharedPopupGoesWithTheLastMenuThatHoldsIt) {
  Menus menus;
  const HMENU other = CreateMenu();
  AppendMenu(other, MF_POPUP, menus.file.number(), "File");
  // Takes the popup out of the bar without destroying it; DeleteMenu would destroy it.
  ASSERT_TRUE(RemoveMenu(menus.bar, 0, MF_BYPOSITION));
  EXPECT_TRUE(IsMenu(menus.file));
  AppendMenu(menus.bar, MF_POPUP, menus.file.number(), "File");
  // The file popup now hangs in two menus and outlives the first of them. The edit popup hangs in
  // this one alone and goes with it.
  DestroyMenu(menus.bar);
  EXPECT_TRUE(IsMenu(menus.file));
  EXPECT_FALSE(IsMenu(menus.edit));
  DestroyMenu(other);
  EXPECT_FALSE(IsMenu(menus.file));
}

TEST(Menu, PopupReturnsTheChoiceOrPostsIt) {
  Menus menus;
  TestWindow owner(WS_OVERLAPPEDWINDOW | WS_VISIBLE);
  // Has to be arranged first, because TrackPopupMenu returns when the menu has closed.
  chooseFromMenu(closeFile);
  // With TPM_RETURNCMD the choice is the result, and TPM_NONOTIFY keeps the owner from being told
  // of the menu.
  EXPECT_EQ(static_cast<BOOL>(closeFile),
            TrackPopupMenu(menus.file, TPM_RETURNCMD | TPM_NONOTIFY, 200, 200, 0, owner, nullptr));
  EXPECT_EQ(0, owner.count(WM_INITMENUPOPUP));
  chooseFromMenu("New Message");
  // Without TPM_RETURNCMD the result just tells success, and the choice is posted as WM_COMMAND.
  EXPECT_TRUE(TrackPopupMenu(menus.file, TPM_LEFTALIGN, 200, 200, 0, owner, nullptr));
  EXPECT_EQ(0, owner.count(WM_COMMAND)) << "it comes after the menu has closed";
  pump();
  ASSERT_EQ(1, owner.count(WM_COMMAND));
  EXPECT_EQ(newMessage, owner.last(WM_COMMAND)->wParam);
  EXPECT_EQ(1, owner.count(WM_INITMENUPOPUP));
  chooseFromMenu(pasteText);
  // A grayed item cannot be chosen, so the result is 0, the same as for a menu closed without a
  // choice.
  EXPECT_EQ(0, TrackPopupMenu(menus.edit, TPM_RETURNCMD, 200, 200, 0, owner, nullptr));
  DestroyMenu(menus.bar);
}

TEST(Menu, BarOpensByMouseAndByKeys) {
  Menus menus;
  TestWindow frame(WS_OVERLAPPEDWINDOW | WS_VISIBLE);
  SetMenu(frame, menus.bar);
  pump();
  RECT file;
  ASSERT_TRUE(GetMenuItemRect(frame, menus.bar, 0, &file));
  moveMouse({file.left + 5, file.top + 5});
  pressMouse();
  releaseMouse();
  // The rectangle of the bar's item is in screen coordinates. A point 12 pixels below it meets the
  // first line of the popup.
  moveMouse({file.left + 30, file.bottom + 12});
  pressMouse();
  releaseMouse();
  pump();
  ASSERT_TRUE(frame.last(WM_COMMAND));
  EXPECT_EQ(newMessage, frame.last(WM_COMMAND)->wParam);

  // Alt+E opens the popup by its marked letter, and C then chooses in it at once.
  pressKey('E', alt);
  pressKey('C');
  pump();
  EXPECT_EQ(copyText, frame.last(WM_COMMAND)->wParam);
  // One loop for the mouse and one for the keys, both ended.
  EXPECT_EQ(2, frame.count(WM_EXITMENULOOP));
}

TEST(Menu, LettersChooseOrGoRoundAmongTheItemsThatShareThem) {
  const HMENU menu = CreatePopupMenu();
  AppendMenu(menu, MF_STRING, 1, "&Mail");
  AppendMenu(menu, MF_STRING, 2, "&Modem");
  AppendMenu(menu, MF_STRING, 3, "Other");
  TestWindow owner(WS_OVERLAPPEDWINDOW | WS_VISIBLE);
  const auto choose = [&] {
    return TrackPopupMenu(menu, TPM_RETURNCMD, 200, 200, 0, owner, nullptr);
  };
  // Two items share M, so the letter just moves on: first to Mail, then to Modem, and Enter takes
  // it. A letter with a single match, like O below, chooses at once.
  pressKey('M');
  pressKey('M');
  pressKey(VK_RETURN);
  EXPECT_EQ(2, choose());
  pressKey('O');
  EXPECT_EQ(3, choose()) << "without a letter of its own the first one counts";
  DestroyMenu(menu);
}

TEST(Menu, AcceleratorsAskTheMenuFirst) {
  Menus menus;
  TestWindow frame(WS_OVERLAPPEDWINDOW | WS_VISIBLE);
  SetMenu(frame, menus.bar);
  pump();
  const ACCEL keys[] = {{FVIRTKEY | FCONTROL, 'C', copyText},
                        {FVIRTKEY | FCONTROL, 'V', pasteText}};
  const HACCEL table = CreateAcceleratorTable(keys, 2);
  // Paste is grayed in the frame's menu. Its key is still used up, which makes two, but gives no
  // command, which leaves one WM_COMMAND.
  pressKey('C', control);
  pressKey('V', control);
  MSG message;
  int used = 0;
  while (PeekMessage(&message, nullptr, 0, 0, PM_REMOVE))
    if (TranslateAccelerator(frame, table, &message))
      ++used;
    else
      DispatchMessage(&message);
  EXPECT_EQ(2, used);
  ASSERT_EQ(1, frame.count(WM_COMMAND));
  // The 1 in the high word marks a command from an accelerator; one from a menu has 0 there.
  EXPECT_EQ(MAKEWPARAM(copyText, 1), frame.last(WM_COMMAND)->wParam);
  DestroyAcceleratorTable(table);
}

TEST(Menu, StaysClosedWhenAltWasHeldForAnotherKeyOrAClick) {
  Menus menus;
  // As a combo box does, the window keeps Alt+Down for itself.
  const auto keepArrow = [](UINT message, WPARAM wParam, LPARAM) -> std::optional<LRESULT> {
    // Answered here, the key does not reach the default handling, which must still notice that Alt
    // was not pressed alone.
    if (message == WM_SYSKEYDOWN && wParam == VK_DOWN) return 0;
    return {};
  };
  TestWindow frame(WS_OVERLAPPEDWINDOW | WS_VISIBLE, {100, 100, 400, 300}, nullptr, keepArrow);
  SetMenu(frame, menus.bar);
  pump();
  const ACCEL key{FVIRTKEY | FALT, 'S', newMessage};
  const HACCEL table = CreateAcceleratorTable(&key, 1);
  const auto work = [&] {
    MSG message;
    while (PeekMessage(&message, nullptr, 0, 0, PM_REMOVE)) {
      // A used key must not be dispatched as well, or the frame would also see it as an ordinary
      // Alt key.
      if (TranslateAccelerator(frame, table, &message)) continue;
      TranslateMessage(&message);
      DispatchMessage(&message);
    }
  };
  // S is taken by the accelerator, the arrow by the window itself, and 0 stands for a click while
  // Alt is down.
  for (const int other : {int{'S'}, int{VK_DOWN}, 0}) {
    holdKey(VK_MENU);
    if (other)
      holdKey(other);
    else
      click(HWND(frame));
    // Alt goes up before the other key does, so its release is the next thing the frame hears
    // about Alt.
    releaseKey(VK_MENU);
    if (other) releaseKey(other);
    work();
    EXPECT_EQ(0, frame.count(WM_ENTERMENULOOP)) << other;
  }
  // The accelerator of the first round gave it.
  EXPECT_EQ(1, frame.count(WM_COMMAND));
  pressKey(VK_MENU);
  // Alt alone does open the menu loop, and Escape must already be waiting to end it.
  pressKey(VK_ESCAPE);
  work();
  EXPECT_EQ(1, frame.count(WM_ENTERMENULOOP));
  DestroyAcceleratorTable(table);
}

TEST(Menu, ScrollsWhenItIsLongerThanTheScreen) {
  setScreen(800, 600);
  const HMENU menu = CreatePopupMenu();
  for (int i = 1; i <= 100; ++i)
    AppendMenu(menu, MF_STRING, static_cast<UINT_PTR>(i),
               ("Bookmark " + std::to_string(i)).c_str());
  TestWindow owner(WS_OVERLAPPEDWINDOW | WS_VISIBLE);
  HWND popup;
  const auto lowest = [&] {  // below the pointer, which rests on the arrow at the lower edge
    RECT area{}, last{};
    GetWindowRect(popup, &area);
    EXPECT_LE(area.bottom, 600);
    GetMenuItemRect(owner, menu, 99, &last);
    // Index 99 is the hundredth item. As long as it lies below the popup's edge, the list has not
    // been scrolled to its end.
    return last.bottom < area.bottom;
  };
  const auto choose = [&](const std::function<bool()>& work) {
    // Runs inside the menu's loop.
    static std::function<bool()> step;
    // The timer takes a plain function that cannot capture anything, so the work goes through a
    // static variable. It is repeated each 10 milliseconds until it returns true.
    step = work;
    SetTimer(owner, 1, 10, [](HWND window, UINT, UINT_PTR, DWORD) {
      if (step()) KillTimer(window, 1);
    });
    return TrackPopupMenu(menu, TPM_RETURNCMD, 100, 100, 0, owner, nullptr);
  };

  // End goes to item 100, Up to 99, and Enter takes that.
  pressKey(VK_END);
  pressKey(VK_UP);
  pressKey(VK_RETURN);
  EXPECT_EQ(99, choose([] { return true; }));

  bool onArrow = false;
  EXPECT_EQ(100, choose([&] {
              popup = FindWindow("#32768", nullptr);
              RECT area{}, last{};
              if (!GetWindowRect(popup, &area)) return false;
              // Done once, as soon as the popup exists. The pointer then rests 8 pixels above the
              // lower edge, and later rounds just wait for the scrolling.
              if (!std::exchange(onArrow, true)) {
                savePicture(popup, "long-menu");
                moveMouse({area.left + 40, area.bottom - 8});
              }
              if (!lowest()) return false;
              // Read after the scrolling, since the item's place changes with it.
              GetMenuItemRect(owner, menu, 99, &last);
              click(POINT{last.left + 20, last.top + 5});
              return true;
            }));
  DestroyMenu(menu);
}

TEST(Menu, KeepsASubmenuOpenForAPointerThatTakesTheStraightWayToIt) {
  Menus menus;
  TestWindow owner(WS_OVERLAPPEDWINDOW | WS_VISIBLE);
  const HMENU context = CreatePopupMenu();
  AppendMenu(context, MF_POPUP, menus.file.number(), "&File");
  AppendMenu(context, MF_STRING, 600, "&Properties");
  const auto place = [&](HMENU menu, UINT item) {
    RECT area{};
    GetMenuItemRect(owner, menu, item, &area);
    return POINT{area.left + 20, area.top + 5};
  };
  // For a closed menu the rectangle stays zero and place() gives x = 20. These menus open further
  // to the right.
  const auto isOpen = [&](HMENU menu) { return place(menu, 0).x > 20; };
  const auto choose = [&](std::vector<std::function<bool()>> steps) {
    static std::vector<std::function<bool()>> left;
    left = std::move(steps);
    SetTimer(owner, 1, 10, [](HWND window, UINT, UINT_PTR, DWORD) {
      // One step for a tick of the timer, repeated until it returns true; then the next one has
      // its turn.
      if (left.front()()) left.erase(left.begin());
      if (left.empty()) KillTimer(window, 1);
    });
    return TrackPopupMenu(context, TPM_RETURNCMD, 100, 100, 0, owner, nullptr);
  };
  const auto openSubmenu = [&] {
    if (!isOpen(context)) return false;
    moveMouse(place(context, 0));
    return isOpen(menus.file);
  };
  EXPECT_EQ(BOOL(closeFile), choose({openSubmenu, [&] {
                                       // Crosses Properties and goes on into the submenu within
                                       // one step, so the pointer does not rest on the way. Had
                                       // the submenu closed, Close could not be chosen.
                                       moveMouse(place(context, 1));
                                       moveMouse(place(menus.file, 2));
                                       click(place(menus.file, 2));
                                       return true;
                                     }}));
  // Who stays there means it.
  EXPECT_EQ(600, choose({openSubmenu,
                         [&] {
                           // Here the pointer stays on Properties until the submenu has closed,
                           // and Enter then takes that item.
                           moveMouse(place(context, 1));
                           return !isOpen(menus.file);
                         },
                         [&] {
                           pressKey(VK_RETURN);
                           return true;
                         }}));
  DestroyMenu(context);
  DestroyMenu(menus.bar);
}

// The release of the click that opens it would choose what it finds there.
TEST(Menu, NoItemLiesUnderThePointerAtTheEdgeOfTheScreen) {
  setScreen(800, 600);
  Menus menus;
  TestWindow owner(WS_OVERLAPPEDWINDOW | WS_VISIBLE);
  for (const POINT pointer : {POINT{300, 300}, POINT{300, 590}, POINT{790, 590}}) {
    moveMouse(pointer);
    static RECT area;
    // Emptied for each round, so that the popup of the round before cannot pass for this one.
    area = {};
    SetTimer(owner, 1, 10, [](HWND window, UINT, UINT_PTR, DWORD) {
      // The popup is not there yet; the next tick looks again.
      if (!GetWindowRect(FindWindow("#32768", nullptr), &area)) return;
      KillTimer(window, 1);
      pressKey(VK_ESCAPE);
    });
    TrackPopupMenu(menus.file, TPM_RIGHTBUTTON, pointer.x, pointer.y, 0, owner, nullptr);
    // The row of the pointer must lie outside the popup. At 590 there are 10 rows left below, too
    // few for the menu, so it has to open upwards and end at 590 or higher.
    EXPECT_TRUE(area.top >= pointer.y || area.bottom <= pointer.y) << area.top << " " << pointer.y;
    EXPECT_TRUE(area.right > area.left && area.right <= 800 && area.bottom <= 600);
  }
  DestroyMenu(menus.bar);
}

TEST(Menu, OwnerDrawnItemsBeginWithTheMenuFont) {
  HFONT font;
  const auto note = [&](UINT message, WPARAM, LPARAM lParam) -> std::optional<LRESULT> {
    // Notes the font that is already chosen in the context when the owner is asked to draw.
    if (message == WM_DRAWITEM)
      font =
          HFONT(GetCurrentObject(reinterpret_cast<const DRAWITEMSTRUCT*>(lParam)->hDC, OBJ_FONT));
    return {};
  };
  TestWindow owner(WS_OVERLAPPEDWINDOW | WS_VISIBLE, {100, 100, 400, 300}, nullptr, note);
  const HMENU menu = CreatePopupMenu();
  AppendMenu(menu, MF_OWNERDRAW, 1, nullptr);
  chooseFromMenu(0u);
  TrackPopupMenu(menu, TPM_RETURNCMD, 100, 100, 0, owner, nullptr);
  LOGFONT used{};
  ASSERT_TRUE(GetObject(font, sizeof used, &used));
  NONCLIENTMETRICS metrics{};
  // The call reads the size first to know which form of the structure it is given.
  metrics.cbSize = sizeof metrics;
  SystemParametersInfo(SPI_GETNONCLIENTMETRICS, sizeof metrics, &metrics, 0);
  EXPECT_EQ(metrics.lfMenuFont.lfWeight, used.lfWeight);
  EXPECT_STREQ(metrics.lfMenuFont.lfFaceName, used.lfFaceName);
  DestroyMenu(menu);
}
