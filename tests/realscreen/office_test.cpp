// A small program with a frame, a menu, controls and dialogs, used as a person does: by the mouse
// and the keyboard of a real screen, under a window manager, beside other programs.
#include <gmock/gmock.h>
#include <gtest/gtest.h>
#include <signal.h>

#include <future>

#include "platform/kernel/modules/modules.h"
#include "platform/kernel/system.h"
#include "platform/windows/manager/input/input_state.h"
#include "platform/windows/manager/state.h"
#include "tests/realscreen/person.h"
#include "tests/realscreen/xserver.h"

using platform::heightOf;
using platform::isSame;
using platform::widthOf;
using platform::windowText;
using platform::test::pumpUntil;

namespace {

// Runs a small office program on a real screen and checks that the program, the host and the
// window manager agree on what a person has done. Office creates a frame with its controls; its
// procedure records commands, closing and menu loops in members that the tests read. Helpers find
// points to click and compare a window's rectangle with the one the host reports. Steps that need
// the program to answer while the person acts run inside person::meanwhile; others act first and
// then pump messages until the result shows. Tests generally wait for the frame to be active
// first, as keys would otherwise miss it.
enum Id {
  editId = 1,
  listId,
  comboId,
  buttonId,
  newCommand = 1001,
  account,
  anna,
  ben,
  leave,
  about
};
constexpr UINT askPlace = WM_APP;  // of an item of a menu
// The answer to WM_GETMINMAXINFO, in pixels of the whole frame. The test that asks for 5 by 5
// expects exactly this size.
constexpr POINT smallest{400, 280};

class Office {
 public:
  explicit Office(const char* title = "Quorvanta Office", POINT place = {100, 80}) {
    // Registered once, however many Offices a test creates; a second RegisterClass of the same
    // name would fail.
    static const ATOM kind = [] {
      WNDCLASS windowClass{};
      windowClass.lpfnWndProc = procedure;
      windowClass.hbrBackground = HBRUSH(COLOR_3DFACE + 1);
      windowClass.hCursor = LoadCursor(nullptr, IDC_ARROW);
      windowClass.hIcon = LoadIcon(nullptr, IDI_INFORMATION);
      windowClass.hInstance = GetModuleHandle(nullptr);
      windowClass.lpszClassName = "Office";
      return RegisterClass(&windowClass);
    }();
    // The last argument comes back in WM_NCCREATE, where the procedure stores it with the window.
    frame = CreateWindow("Office", title, WS_OVERLAPPEDWINDOW | WS_CLIPCHILDREN, place.x, place.y,
                         420, 300, nullptr, LoadMenu(GetModuleHandle(nullptr), MAKEINTRESOURCE(10)),
                         GetModuleHandle(nullptr), this);
    static_cast<void>(kind);
    edit = add("Edit", ES_MULTILINE | WS_VSCROLL | WS_TABSTOP, editId, {10, 10, 250, 150});
    list = add("ListBox", LBS_NOTIFY | WS_VSCROLL, listId, {260, 10, 400, 150});
    // The height of 100 includes the list that drops down; closed, the combo box is much lower.
    combo = add("ComboBox", CBS_DROPDOWNLIST | WS_VSCROLL, comboId, {10, 165, 250, 265});
    button = add("Button", BS_PUSHBUTTON, buttonId, {260, 165, 340, 188});
    SetWindowText(button, "&Send");
    // Neither control sorts, so the numbers follow this order: Paris 0, London 1, Lisbon 2. The
    // tests count on them.
    for (const char* city : {"Paris", "London", "Lisbon", "Rome", "Vienna"})
      for (const auto& [control, message] : {std::pair(list, LB_ADDSTRING), {combo, CB_ADDSTRING}})
        SendMessage(control, message, 0, reinterpret_cast<LPARAM>(city));
    // Shown after the controls exist, since activation brings WM_SETFOCUS, which passes the focus
    // to the edit.
    ShowWindow(frame, SW_SHOW);
    SetFocus(edit);
  }
  ~Office() {
    // A test may have closed the frame already.
    if (IsWindow(frame)) DestroyWindow(frame);
  }
  // The window keeps a pointer to this very object, which a copy wouldn't change.
  Office(const Office&) = delete;
  Office& operator=(const Office&) = delete;

  HWND frame, edit, list, combo, button;
  // The ids of clicks and menu choices in the order in which they came.
  std::vector<int> commands;
  std::string accountName;
  // Stays 0 until the message box has been answered.
  int boxResult = 0;
  bool closed = false;
  bool openedMenu = false;

 private:
  // The place is given by its edges within the frame's client area and turned into width and
  // height. Text and list get a sunken edge, which takes two pixels on each side.
  HWND add(const char* kind, DWORD style, int id, RECT place) {
    const HWND control = CreateWindowEx(
        kind == std::string("Edit") || kind == std::string("ListBox") ? WS_EX_CLIENTEDGE : 0, kind,
        "", WS_CHILD | WS_VISIBLE | style, place.left, place.top, place.right - place.left,
        place.bottom - place.top, frame, HMENU(static_cast<UINT>(id)), nullptr, nullptr);
    SendMessage(control, WM_SETFONT, GetStockObject(DEFAULT_GUI_FONT).number(), TRUE);
    return control;
  }

  // The Office arrives with WM_INITDIALOG and is kept in DWLP_USER for the later messages. Ids
  // above IDCANCEL, such as that of the edit 101, are left alone. Both buttons end the dialog, but
  // Cancel leaves accountName as it was. A name longer than 49 characters is cut.
  static INT_PTR CALLBACK accountDialog(HWND dialog, UINT message, WPARAM wParam, LPARAM lParam) {
    if (message == WM_INITDIALOG) SetWindowLongPtr(dialog, DWLP_USER, lParam);
    if (message != WM_COMMAND || LOWORD(wParam) > IDCANCEL) return message == WM_INITDIALOG;
    char name[50];
    GetDlgItemText(dialog, 101, name, sizeof name);
    if (LOWORD(wParam) == IDOK)
      reinterpret_cast<Office*>(GetWindowLongPtr(dialog, DWLP_USER))->accountName = name;
    EndDialog(dialog, LOWORD(wParam));
    return TRUE;
  }

  void command(int id, int code) {
    // Notifications such as a changed text or selection carry another code and would otherwise
    // fill the list.
    if (code != 0) return;
    // Noted before a dialog opens, because DialogBoxParam and MessageBox return only when the
    // person has answered.
    commands.push_back(id);
    if (id == account)
      DialogBoxParam(GetModuleHandle(nullptr), MAKEINTRESOURCE(20), frame, accountDialog,
                     reinterpret_cast<LPARAM>(this));
    if (id == about)
      boxResult = MessageBox(frame, "Do you want to send this letter now?", "Quorvanta Office",
                             MB_YESNO | MB_ICONQUESTION);
  }

  static LRESULT CALLBACK procedure(HWND window, UINT message, WPARAM wParam, LPARAM lParam) {
    if (message == WM_NCCREATE)
      SetWindowLongPtr(window, GWLP_USERDATA,
                       reinterpret_cast<LONG_PTR>(
                           reinterpret_cast<const CREATESTRUCT*>(lParam)->lpCreateParams));
    // Null for messages that come before WM_NCCREATE, as WM_GETMINMAXINFO does; its branch below
    // needs no object.
    auto* self = reinterpret_cast<Office*>(GetWindowLongPtr(window, GWLP_USERDATA));
    if (message == WM_COMMAND) self->command(LOWORD(wParam), HIWORD(wParam));
    // Whatever activates the frame, be it a click on its caption or the host, the person can write
    // at once.
    if (message == WM_SETFOCUS && self) SetFocus(self->edit);
    // Noted only; DefWindowProc then destroys the window.
    if (message == WM_CLOSE) self->closed = true;
    if (message == WM_ENTERMENULOOP) self->openedMenu = true;
    if (message == WM_GETMINMAXINFO)
      reinterpret_cast<MINMAXINFO*>(lParam)->ptMinTrackSize = smallest;
    // The centre of the item on the screen, x in the low word and y in the high one. The area
    // starts as zero, so an item without a rectangle gives 0.
    if (message == askPlace) {
      RECT area{};
      GetMenuItemRect(window, HMENU(wParam), static_cast<UINT>(lParam), &area);
      return MAKELPARAM((area.left + area.right) / 2, (area.top + area.bottom) / 2);
    }
    return DefWindowProc(window, message, wParam, lParam);
  }
};

// The place of an open menu's item, asked by the person's thread.
POINT placeOf(const Office& office, HMENU menu, int position) {
  // Sent, so the window's own thread works it out, even from within its menu loop. The two words
  // come back without a sign, so the place must not lie left of or above the screen's origin.
  const auto place = static_cast<DWORD>(
      SendMessage(office.frame, askPlace, menu.number(), static_cast<LPARAM>(position)));
  return {LOWORD(place), HIWORD(place)};
}
void pointsAt(const Office& office, HMENU menu, int position) {
  // A submenu opens a while after the pointer has reached its item; until then its items have no
  // place, and x is 0.
  EXPECT_TRUE(person::waits([&] { return placeOf(office, menu, position).x != 0; }));
  person::does(person::at(placeOf(office, menu, position)));
}
// The person and the program work with the same window.
bool isActive(HWND window) {
  // Three views have to agree: the host's title, the foreground window and the active window.
  // GetActiveWindow speaks for the calling thread, so this belongs on the thread of the window.
  return person::activeTitle() == windowText(window) && GetForegroundWindow() == window &&
         GetActiveWindow() == window;
}
RECT areaOf(HWND window) {
  RECT area{};
  GetWindowRect(window, &area);
  return area;
}
// Far enough from the icon on the left and the buttons on the right to take hold of the frame.
POINT captionOf(HWND window) { return {areaOf(window).left + 150, areaOf(window).top + 12}; }
// The host shows the window where the program believes it to be. The borders of a maximised one
// aren't seen.
bool isInPlace(HWND window) {
  RECT area = areaOf(window);
  const RECT screen{0, 0, GetSystemMetrics(SM_CXSCREEN), GetSystemMetrics(SM_CYSCREEN)};
  // A maximised window reaches beyond the screen by its borders; the part that can be seen is
  // compared.
  if (IsZoomed(window)) IntersectRect(&area, &area, &screen);
  // Written as the host's answer is, for instance "100,80 420x300".
  return person::placeOf(windowText(window)) ==
         std::to_string(area.left) + "," + std::to_string(area.top) + " " +
             std::to_string(area.right - area.left) + "x" + std::to_string(area.bottom - area.top);
}

// The person lets go once the window follows, however late the window manager takes hold of it.
void dragsFrame(const std::string& title, POINT from, POINT to) {
  // The pointer stands at its goal from the first step on, so the distance is right whenever the
  // window begins to follow.
  const std::string before = person::placeOf(title);
  person::does(person::at(from) + "mousedown 1 " + person::at(to));
  EXPECT_TRUE(person::waits([&] {
    // One pixel aside and back: a pointer at rest sends no motion, and a window manager that takes
    // hold late needs some to follow.
    person::does(person::at({to.x - 1, to.y - 1}) + person::at(to));
    return person::placeOf(title) != before;
  }));
  // Reached even if the wait has failed, so the button doesn't stay down for the tests to come.
  person::does("mouseup 1");
}

}  // namespace

TEST(Office, TypingClickingAndChoosing) {
  Office office;
  ASSERT_TRUE(pumpUntil([&] { return isActive(office.frame); }));
  person::looks("start");
  person::types("Dear Anna");
  EXPECT_TRUE(pumpUntil([&] { return windowText(office.edit) == "Dear Anna"; }))
      << windowText(office.edit);

  // Three keys but two characters: the accent waits for its letter.
  person::presses("space dead_acute e");  // an accent and its letter
  EXPECT_TRUE(pumpUntil([&] { return windowText(office.edit) == "Dear Anna é"; }))
      << windowText(office.edit);
  person::presses("shift+Tab");  // a key of its own on the host
  EXPECT_TRUE(pumpUntil([&] { return windowText(office.edit) == "Dear Anna é\t"; }))
      << windowText(office.edit);

  // Past the two pixels of the edge and with rows of 13, 20 pixels down is row (20 - 2) / 13 = 1,
  // London.
  person::clicks(POINT{center(office.list).x, areaOf(office.list).top + 20});
  EXPECT_TRUE(pumpUntil([&] { return SendMessage(office.list, LB_GETCURSEL, 0, 0) == 1; }))
      << SendMessage(office.list, LB_GETCURSEL, 0, 0);

  const RECT combo = areaOf(office.combo);
  // Near the right end, on the arrow that opens the list.
  person::clicks(POINT{combo.right - 10, combo.top + 10});
  EXPECT_TRUE(pumpUntil([&] { return SendMessage(office.combo, CB_GETDROPPEDSTATE, 0, 0) != 0; }));
  person::looks("combo");
  // Below the closed box come one pixel of border, two rows of 13 and 6 more, which is the middle
  // of the third row: number 2, Lisbon.
  person::clicks(POINT{combo.left + 30, combo.bottom + 1 + 13 * 2 + 6});
  EXPECT_TRUE(pumpUntil([&] { return SendMessage(office.combo, CB_GETCURSEL, 0, 0) == 2; }))
      << SendMessage(office.combo, CB_GETCURSEL, 0, 0);
  EXPECT_FALSE(SendMessage(office.combo, CB_GETDROPPEDSTATE, 0, 0));
  person::clicks(POINT{combo.right - 10, combo.top + 10});
  EXPECT_TRUE(pumpUntil([&] { return SendMessage(office.combo, CB_GETDROPPEDSTATE, 0, 0) != 0; }));
  // A click elsewhere must close the list and leave the choice at 2.
  person::clicks(POINT{1000, 740});  // beside the program
  EXPECT_TRUE(pumpUntil([&] { return !SendMessage(office.combo, CB_GETDROPPEDSTATE, 0, 0); }));
  EXPECT_EQ(2, SendMessage(office.combo, CB_GETCURSEL, 0, 0));

  // The list and combo box have sent notifications by now; command drops these, so the click
  // stands alone.
  person::clicks(office.button);
  EXPECT_TRUE(pumpUntil([&] { return !office.commands.empty(); }));
  EXPECT_THAT(office.commands, testing::ElementsAre(buttonId));
}

TEST(Office, Menus) {
  Office office;
  ASSERT_TRUE(pumpUntil([&] { return isActive(office.frame); }));
  const HMENU bar = GetMenu(office.frame);
  const HMENU file = GetSubMenu(bar, 0);
  const HMENU send = GetSubMenu(file, 3);
  // The click opens the menu, whose loop then runs while the person goes on inside meanwhile.
  person::clicks(placeOf(office, bar, 0));
  person::meanwhile([&] {
    // Resting on item 3 opens its submenu; pointsAt waits for that before it goes to an item in
    // there.
    pointsAt(office, file, 3);
    pointsAt(office, send, 1);
    person::looks("menu");
    person::does("click 1");
  });
  EXPECT_TRUE(pumpUntil([&] { return !office.commands.empty(); }));
  EXPECT_THAT(office.commands, testing::ElementsAre(ben));

  // A click outside closes the menu and still does what it always does.
  office.commands.clear();
  person::clicks(placeOf(office, bar, 0));
  person::meanwhile([&] {
    pointsAt(office, file, 1);
    // The menu is gone while the finger is still down.
    person::does(person::at(center(office.button)) + "mousedown 1 sleep 0.1 mouseup 1");
  });
  EXPECT_TRUE(pumpUntil([&] { return !office.commands.empty(); }));
  EXPECT_THAT(office.commands, testing::ElementsAre(buttonId));

  // So does one beside all windows of the program.
  person::clicks(placeOf(office, bar, 0));
  person::meanwhile([&] {
    pointsAt(office, file, 1);
    person::clicks(POINT{1000, 740});
  });
  // An open menu holds the mouse, so a free capture shows that its loop has ended.
  EXPECT_TRUE(pumpUntil([] { return !GetCapture(); }));
  // Still the one command from before: this click chose nothing.
  EXPECT_EQ(1u, office.commands.size());

  // By the keyboard alone, also by one that has no Latin letters.
  for (const std::string layout : {"us", "gr", "ru"}) {
    office.commands.clear();
    person::run("setxkbmap " + layout);
    // The key's code rather than its letter, so the same key is pressed in each layout, though in
    // two of them it writes no Latin letter.
    constexpr char keyOfF[] = "41";
    person::meanwhile(
        [&] { person::presses("alt+" + std::string(keyOfF) + " Down Down Right Return"); });
    EXPECT_TRUE(pumpUntil([&] { return !office.commands.empty(); })) << layout;
    EXPECT_THAT(office.commands, testing::ElementsAre(anna)) << layout;
  }
}

// The pointer moves and the button comes up while the window manager is held up, so it learns of
// both late. The frame must still end where the person let go.
TEST(Office, QuickDragsArriveWhenTheWindowManagerIsBusy) {
  Office office;
  ASSERT_TRUE(pumpUntil([&] { return isActive(office.frame) && isInPlace(office.frame); }));
  RECT expected = areaOf(office.frame);
  const POINT caption = captionOf(office.frame);
  // Two pixels inside the corner after the first drag: 60 - 2 = 58 to the right and 40 - 2 = 38
  // down. From a frame at 100,80 to 520,380 that is 578,418.
  const POINT corner{expected.right + 58, expected.bottom + 38};  // once it has been moved
  const auto drags = [&](POINT from, POINT to) {
    person::meanwhile([&] {
      person::does(person::at(from) + "mousedown 1");
      // The pointer may move only once the program has taken the press; otherwise there would be
      // no drag yet.
      EXPECT_TRUE(person::waits([] { return platform::captureWindow() != nullptr; }));
      const BusyWindowManager busy;
      person::does(person::at(to));
      // The program lets go of the mouse in order to leave the drag to the window manager, and
      // only then does the button come up.
      EXPECT_TRUE(person::waits([] { return !platform::captureWindow(); }));
      person::does("mouseup 1");
    });
    EXPECT_TRUE(pumpUntil([&] { return isSame(areaOf(office.frame), expected); }));
    EXPECT_TRUE(pumpUntil([&] { return isInPlace(office.frame); }));
  };
  // Changed before each drag, since drags compares with it by reference.
  OffsetRect(&expected, 60, 40);
  drags(caption, {caption.x + 60, caption.y + 40});
  expected.right += 50;
  expected.bottom += 30;
  drags(corner, {corner.x + 50, corner.y + 30});

  // The window is free again, and so is the mouse.
  person::clicks(office.edit);
  person::types("Dear Anna");
  EXPECT_TRUE(pumpUntil([&] { return windowText(office.edit) == "Dear Anna"; }));
  EXPECT_TRUE(isSame(areaOf(office.frame), expected));
}

// The window manager takes hold of the window when nobody does any more, and before the program
// looks again.
TEST(Office, WindowLeavesThePointerAfterAQuickDrag) {
  // The screen's thread is held still on purpose, so the program can't notice the released button
  // until the window has already followed the pointer.
  Office office;
  ASSERT_TRUE(pumpUntil([&] { return isActive(office.frame) && isInPlace(office.frame); }));
  RECT expected = areaOf(office.frame);
  const POINT caption = captionOf(office.frame);
  const std::string before = person::placeOf("Quorvanta Office");
  person::meanwhile([&] {
    person::does(person::at(caption) + "mousedown 1");
    EXPECT_TRUE(person::waits([] { return platform::captureWindow() != nullptr; }));
    // Fulfilled once the window has moved; until then the posted function keeps the screen
    // waiting.
    std::promise<void> isFollowed;
    std::atomic<bool> isLooking = true;
    {
      // Lives to the end of this block only, so the window manager goes on right after the button
      // has come up.
      const BusyWindowManager busy;
      person::does(person::at({caption.x + 20, caption.y + 20}));
      EXPECT_TRUE(person::waits([] { return !platform::captureWindow(); }));
      platform::postToScreen([&] {
        isLooking = false;
        isFollowed.get_future().wait();
      });
      // The button must not come up before the screen stands still, or the program would see it in
      // time.
      EXPECT_TRUE(person::waits([&] { return !isLooking; }));
      person::run("xdotool mouseup 1");
    }
    // No button is down any more, yet the window manager, late as it is, still carries the window
    // along.
    person::run("xdotool " + person::at({caption.x + 60, caption.y + 40}));
    EXPECT_TRUE(person::waits([&] { return person::placeOf("Quorvanta Office") != before; }));
    isFollowed.set_value();
    // The posted function refers to two locals of this block; this empty call makes sure that it
    // has ended before they go.
    platform::callScreen([] {});
  });
  // The whole way of the pointer, 20 and then 40 to the right and as much as 40 down in all,
  // counts for the frame.
  OffsetRect(&expected, 60, 40);
  EXPECT_TRUE(pumpUntil([&] { return isSame(areaOf(office.frame), expected); }));
  EXPECT_TRUE(pumpUntil([&] { return isInPlace(office.frame); }));
  person::clicks(office.edit);
  person::types("Dear Anna");
  EXPECT_TRUE(pumpUntil([&] { return windowText(office.edit) == "Dear Anna"; }));
  EXPECT_TRUE(isSame(areaOf(office.frame), expected));
}

TEST(Office, FrameMovesSizesMinimizesAndCloses) {
  Office office;
  ASSERT_TRUE(pumpUntil([&] { return isActive(office.frame) && isInPlace(office.frame); }));
  const RECT first = areaOf(office.frame);
  const POINT caption = captionOf(office.frame);
  person::meanwhile([&] {
    dragsFrame("Quorvanta Office", caption, {caption.x + 60, caption.y + 40});
  });
  EXPECT_TRUE(pumpUntil([&] { return areaOf(office.frame).left == first.left + 60; }));
  EXPECT_TRUE(pumpUntil([&] { return isInPlace(office.frame); }));

  const RECT moved = areaOf(office.frame);
  person::meanwhile([&] {
    // From two pixels inside the corner to 48 and 28 outside: the frame grows by 50 and 30.
    dragsFrame("Quorvanta Office", {moved.right - 2, moved.bottom - 2},
               {moved.right + 48, moved.bottom + 28});
  });
  EXPECT_TRUE(pumpUntil([&] { return areaOf(office.frame).bottom == moved.bottom + 30; }));
  EXPECT_EQ(moved.right + 50, areaOf(office.frame).right);
  EXPECT_TRUE(pumpUntil([&] { return isInPlace(office.frame); }));

  // The host may move and size it too, but not below its smallest size.
  person::does("search --name 'Quorvanta Office' windowmove 30 200 windowsize 500 330");
  // The place 30,200 and the size 500 by 330 give the edges 530 and 530.
  EXPECT_TRUE(pumpUntil([&] { return isSame(areaOf(office.frame), {30, 200, 530, 530}); }));
  person::looks("sized");
  person::does("search --name 'Quorvanta Office' windowsize 5 5");
  EXPECT_TRUE(pumpUntil([&] { return widthOf(areaOf(office.frame)) == smallest.x; }))
      << widthOf(areaOf(office.frame));
  EXPECT_EQ(smallest.y, heightOf(areaOf(office.frame)));
  EXPECT_TRUE(pumpUntil([&] { return isInPlace(office.frame); }));
  // Shows that mouse positions still fit the controls after all the moving.
  person::clicks(office.button);
  EXPECT_TRUE(pumpUntil([&] { return !office.commands.empty(); }));

  const RECT now = areaOf(office.frame);
  // The minimize button; 18 pixels further to the right, below, is the one that maximizes.
  person::clicks(POINT{now.right - 48, now.top + 13});
  // Both sides count: the program knows it is minimized, and the host no longer gives it the
  // keyboard.
  EXPECT_TRUE(pumpUntil(
      [&] { return IsIconic(office.frame) && person::activeTitle() != "Quorvanta Office"; }));
  person::looks("minimized");
  person::does("search --name 'Quorvanta Office' windowactivate");  // as a task bar does
  EXPECT_TRUE(pumpUntil([&] { return !IsIconic(office.frame) && isActive(office.frame); }));
  person::looks("restored");
  // The next window manager, when this one ends, goes by it.
  EXPECT_TRUE(pumpUntil([] {
    // xprop puts the hint's state into words, so "Iconic" must be gone from them after restoring.
    return person::run("xprop -name 'Quorvanta Office' WM_HINTS").find("Iconic") ==
           std::string::npos;
  }));

  // The rectangle from before minimizing still holds, as restoring brings the frame back to it.
  person::clicks(POINT{now.right - 30, now.top + 13});
  EXPECT_TRUE(pumpUntil([&] { return IsZoomed(office.frame) && isInPlace(office.frame); }));
  person::looks("maximized");
  person::presses("alt+F4");  // the window manager's own key for its request
  EXPECT_TRUE(pumpUntil([&] { return !IsWindow(office.frame); }));
  // Kept in the object, so it can be read after the window is gone.
  EXPECT_TRUE(office.closed);
}

// By the window manager, which lets windows lie partly outside.
TEST(Office, FrameLeavesTheScreenInPart) {
  Office office;
  ASSERT_TRUE(pumpUntil([&] { return isActive(office.frame) && isInPlace(office.frame); }));
  const RECT first = areaOf(office.frame);
  const POINT caption = captionOf(office.frame);
  // The pointer goes left by that much, with a rest in which the frame can follow. The caption is
  // held at x 250, so at 200 the pointer is still on the screen, at 50, while the frame's left
  // edge lies at -100.
  const auto goesTo = [&](int by) {
    return person::at({caption.x - by, caption.y}) + "sleep 0.2 ";
  };
  person::meanwhile([&] {
    person::does(goesTo(0) + "mousedown 1 " + goesTo(30) + goesTo(120) + goesTo(200) + "mouseup 1");
  });
  EXPECT_TRUE(pumpUntil([&] { return areaOf(office.frame).left == first.left - 200; }))
      << areaOf(office.frame).left << " " << person::placeOf("Quorvanta Office");
  EXPECT_TRUE(pumpUntil([&] { return isInPlace(office.frame); }));
  // The mouse belongs to the program again.
  person::clicks(office.button);
  EXPECT_TRUE(pumpUntil([&] { return !office.commands.empty(); }));
}

TEST(Office, ARestoredWindowKeepsToTheMonitorThatItWasMovedTo) {
  // Splits the screen of 1024 by 768 in two without other hardware: 640 pixels on the left, 384 on
  // the right.
  person::run(
      "xrandr --setmonitor left 640/200x768/200+0+0 screen;"
      "xrandr --setmonitor right 384/200x768/200+640+0 none");
  const RECT right{640, 0, 1024, 768};
  Office office;
  ASSERT_TRUE(pumpUntil([&] { return isActive(office.frame) && isInPlace(office.frame); }));
  // Wider than the right monitor, so the old size can't simply be taken over there.
  person::does("search --name 'Quorvanta Office' windowsize 600 330");
  ASSERT_TRUE(pumpUntil([&] { return widthOf(areaOf(office.frame)) == 600; }));
  ShowWindow(office.frame, SW_MAXIMIZE);
  ASSERT_TRUE(pumpUntil([&] { return widthOf(areaOf(office.frame)) >= 640; }));
  person::does("search --name 'Quorvanta Office' windowmove 640 0");
  ASSERT_TRUE(pumpUntil([&] { return areaOf(office.frame).left >= 600; }))
      << person::placeOf("Quorvanta Office");
  ShowWindow(office.frame, SW_RESTORE);
  RECT common{};
  EXPECT_TRUE(pumpUntil([&] {
    const RECT now = areaOf(office.frame);
    // The common part equals the window itself only if the window lies wholly within the right
    // monitor.
    return !IsZoomed(office.frame) && IntersectRect(&common, &now, &right) && isSame(common, now);
  })) << person::placeOf("Quorvanta Office");
  person::looks("other-monitor");
}

// As on a portable computer that is taken from its desk.
TEST(Office, ThePanelKeepsItsRoomWhenAMonitorLeaves) {
  const auto workArea = [] {
    RECT area{};
    SystemParametersInfo(SPI_GETWORKAREA, 0, &area, 0);
    return area;
  };
  TestWindow panel(WS_POPUP | WS_VISIBLE, {0, 0, 1024, 30});
  SetWindowText(panel, "Panel");
  ASSERT_TRUE(pumpUntil([] { return person::placeOf("Panel") == "0,0 1024x30"; }));
  // The third number reserves 30 pixels at the top; the 0 and 1023 near the end say from where to
  // where along that edge.
  person::run(
      "xprop -name Panel -f _NET_WM_STRUT_PARTIAL 32c"
      " -set _NET_WM_STRUT_PARTIAL '0, 0, 30, 0, 0, 0, 0, 0, 0, 1023, 0, 0'");
  ASSERT_TRUE(pumpUntil([&] { return workArea().top == 30; }));
  person::run(
      "xrandr --setmonitor left 512/200x768/200+0+0 screen;"
      "xrandr --setmonitor right 512/200x768/200+512+0 none");
  // Awaited, so the program has really seen two monitors before one of them goes.
  ASSERT_TRUE(pumpUntil([] { return GetSystemMetrics(SM_CMONITORS) == 2; }));
  person::run("xrandr --delmonitor right; xrandr --delmonitor left");
  ASSERT_TRUE(pumpUntil([] { return GetSystemMetrics(SM_CMONITORS) == 1; }));
  // The top must be 30 again and the width that of the whole screen: neither the panel's room nor
  // the missing monitor may leave a trace.
  EXPECT_TRUE(pumpUntil([&] {
    return isSame(workArea(), {0, 30, 1024, 768});
  })) << workArea().top
      << " " << workArea().right;
}

TEST(Office, AltBelongsToTheHostWhileItMovesAWindow) {
  Office office;
  ASSERT_TRUE(pumpUntil([&] { return isActive(office.frame) && isInPlace(office.frame); }));
  const RECT first = areaOf(office.frame);
  const POINT hold = center(office.edit);
  const std::string place = person::placeOf("Quorvanta Office");
  person::does("keydown alt " + person::at(hold) + "mousedown 1");
  // On a busy computer the host takes its time to begin, and has the keyboard until it has ended.
  person::meanwhile([&] {
    // Goes through 10, 20 up to 90 and starts again at 10, so there is motion until the window
    // manager begins. As it is never 0, the frame ends to the right of where it was.
    EXPECT_TRUE(person::waits([&, by = 0]() mutable {
      by = by % 90 + 10;
      person::does(person::at({hold.x + by, hold.y + by}));
      return person::placeOf("Quorvanta Office") != place;
    }));
    person::does("mouseup 1 keyup alt");
    EXPECT_TRUE(person::waits([&] { return areaOf(office.frame).left > first.left; }));
    EXPECT_TRUE(person::waits([&] {
      // Pressed again and again, for the first ones may still go to the window manager; hence the
      // text need only start with an "f".
      person::does("key f");
      return windowText(office.edit).starts_with("f");
    }));
  });
  // Alt pressed and released by itself opens the menu bar, and that must not happen when the host
  // has used the key.
  EXPECT_FALSE(office.openedMenu);
}

TEST(Office, TheWheelTurnsWhatThePersonPointsAt) {
  Office office;
  ASSERT_TRUE(pumpUntil([&] { return isActive(office.frame); }));
  // More rows than fit, so that the list has something to scroll.
  for (int i = 0; i < 100; ++i)
    SendMessage(office.list, LB_ADDSTRING, 0, reinterpret_cast<LPARAM>("Oslo"));
  SendMessage(office.combo, CB_SETCURSEL, 1, 0);
  // Buttons 4 and 5 are the wheel, up and down. The combo box hasn't got the focus, so this turn
  // must not change its choice.
  person::does(person::at(center(office.combo)) + "click 5");
  person::does(person::at(center(office.list)) + "click 5");
  EXPECT_TRUE(pumpUntil([&] { return SendMessage(office.list, LB_GETTOPINDEX, 0, 0) > 0; }));
  // Now the focus is on the combo box while the pointer still rests on the list: the list must
  // turn, and the choice stay 1.
  SetFocus(office.combo);
  person::does("click 4");
  EXPECT_TRUE(pumpUntil([&] { return SendMessage(office.list, LB_GETTOPINDEX, 0, 0) == 0; }));
  EXPECT_EQ(SendMessage(office.combo, CB_GETCURSEL, 0, 0), 1);
  // Pointed at and with the focus, the combo box does take the turn.
  person::does(person::at(center(office.combo)) + "click 5");
  EXPECT_TRUE(pumpUntil([&] { return SendMessage(office.combo, CB_GETCURSEL, 0, 0) == 2; }));
}

TEST(Office, TwoWindowsTakeTurns) {
  Office letters("Letters", {60, 60});
  Office addresses("Addresses", {260, 160});
  ASSERT_TRUE(pumpUntil([&] { return isActive(addresses.frame); }));
  // At 210,72, a spot that the other window, beginning at 260,160, doesn't cover.
  person::clicks(captionOf(letters.frame));
  EXPECT_TRUE(pumpUntil([&] { return isActive(letters.frame); }));
  person::types("one");
  EXPECT_TRUE(pumpUntil([&] { return windowText(letters.edit) == "one"; }))
      << GetFocus().number() << " has the focus, " << letters.edit.number() << " should";
  person::does("search --name Addresses windowactivate");
  EXPECT_TRUE(pumpUntil([&] { return isActive(addresses.frame); }));
  person::types("two");
  EXPECT_TRUE(pumpUntil([&] { return windowText(addresses.edit) == "two"; }))
      << windowText(addresses.edit) << ", " << windowText(letters.edit);
  EXPECT_EQ("one", windowText(letters.edit));
  person::looks("two");
}

TEST(Office, DialogsHoldTheirOwner) {
  Office office;
  ASSERT_TRUE(pumpUntil([&] { return isActive(office.frame); }));
  // Posted, not sent: the command returns only when the dialog is closed, and the person has yet
  // to answer it.
  PostMessage(office.frame, WM_COMMAND, account, 0);
  person::meanwhile([&] {
    EXPECT_TRUE(person::waits([] { return person::activeTitle() == "Account"; }));
    // The owner is disabled while the dialog is open, so these clicks must do nothing; the list of
    // commands below shows that.
    person::clicks(office.button);
    person::clicks(captionOf(office.frame));
    person::types("Anna");
    // It has one size only, whatever the host may want.
    const std::string place = person::placeOf("Account");
    person::does("search --name '^Account$' windowsize 600 500");
    // The host may change the size for a moment; what counts is that it goes back.
    EXPECT_TRUE(person::waits([&] { return person::placeOf("Account") == place; }))
        << person::placeOf("Account") << " after " << place;
    person::looks("dialog");
    EXPECT_EQ("Account", person::activeTitle());
    EXPECT_TRUE(person::isAbove("Account", "Quorvanta Office"));
    // What the window manager goes by to keep a dialog above its owner: whose it is, and of which
    // type.
    const std::string known =
        person::run("xprop -name Account WM_TRANSIENT_FOR _NET_WM_WINDOW_TYPE");
    EXPECT_THAT(known, testing::HasSubstr("window id")) << "no owner";
    EXPECT_THAT(known, testing::HasSubstr("_DIALOG"));
    EXPECT_THAT(person::run("xprop -name 'Quorvanta Office' _NET_WM_ICON"),
                testing::HasSubstr("Icon"));
    person::presses("Return");
  });
  EXPECT_TRUE(pumpUntil([&] { return isActive(office.frame); }));
  EXPECT_EQ("Anna", office.accountName);
  EXPECT_THAT(office.commands, testing::ElementsAre(account));

  // Renamed, so that "Quorvanta Office" can mean only the message box in the wait below.
  SetWindowText(office.frame, "Letters");
  PostMessage(office.frame, WM_COMMAND, about, 0);
  person::meanwhile([&] {
    EXPECT_TRUE(person::waits([] { return person::activeTitle() == "Quorvanta Office"; }));
    person::looks("box");
    person::presses("n");
  });
  EXPECT_TRUE(pumpUntil([&] { return isActive(office.frame); }));
  EXPECT_EQ(IDNO, office.boxResult);
}

TEST(Office, CopiesToAndPastesFromOtherPrograms) {
  Office office;
  ASSERT_TRUE(pumpUntil([&] { return isActive(office.frame); }));
  SetWindowText(office.edit, "Grüße\r\naus Wien");
  person::presses("ctrl+Home ctrl+shift+End ctrl+c");
  std::string copied;
  // The other program gets the text from this one, which therefore has to handle messages while
  // xclip runs. If xclip waits in vain, it is stopped after two seconds and asked again.
  const auto othersSee = [&](const std::string& text) {
    return pumpUntil([&] {
      person::meanwhile([&] { copied = person::run("timeout 2 xclip -selection clipboard -o"); });
      return copied == text;
    });
  };
  // Line ends are two characters in the program's text and one for others; pasting below turns
  // them back.
  EXPECT_TRUE(othersSee("Gr\u00FC\u00DFe\naus Wien")) << copied;

  person::run("printf 'Caf\u00E9\nBern' | xclip -selection clipboard -i >/dev/null 2>&1");
  EXPECT_TRUE(othersSee("Caf\u00E9\nBern")) << copied;  // it ends before it holds the clipboard
  person::presses("ctrl+v");
  EXPECT_TRUE(pumpUntil([&] { return windowText(office.edit) == "Café\r\nBern"; }))
      << windowText(office.edit);
}

// Menus and toolbars look again and again whether there is something to paste.
TEST(Office, GoesOnWhileTheProgramThatCopiedHangs) {
  // With -quiet, xclip stays in the foreground of its shell job, so the number printed is that of
  // the process that holds the text.
  const pid_t other = std::stoi(
      person::run("printf Bern | xclip -selection clipboard -i -quiet >/dev/null 2>&1 & echo $!"));
  // It must own the clipboard before it is stopped, or the looks below would find no hanging
  // owner.
  EXPECT_TRUE(person::waits(
      [] { return person::run("timeout 2 xclip -selection clipboard -o 2>/dev/null") == "Bern"; }));
  ::kill(other, SIGSTOP);
  // In milliseconds: 20 looks leave 500 for each.
  constexpr DWORD noticeable = 10'000;  // for so many looks, also on a busy computer
  const DWORD began = GetTickCount();
  for (int look = 0; look < 20; ++look) EXPECT_FALSE(IsClipboardFormatAvailable(CF_TEXT));
  // The difference is unsigned and so right even when the counter starts again at zero in between.
  EXPECT_LT(GetTickCount() - began, noticeable);
  ::kill(other, SIGCONT);
  // Once the other program goes on, its text must be found again, so the failed looks may not be
  // remembered for good.
  EXPECT_TRUE(pumpUntil([] { return IsClipboardFormatAvailable(CF_TEXT); }));
  ::kill(other, SIGTERM);
}
