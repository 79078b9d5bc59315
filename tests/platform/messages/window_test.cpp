#include "platform/kernel/modules/modules.h"
#include "tests/platform/messages/support.h"

namespace {

const std::map<UINT, std::string> names = {{WM_NCCREATE, "nccreate"},
                                           {WM_NCCALCSIZE, "nccalcsize"},
                                           {WM_CREATE, "create"},
                                           {WM_SIZE, "size"},
                                           {WM_MOVE, "move"},
                                           {WM_SHOWWINDOW, "show"},
                                           {WM_DESTROY, "destroy"},
                                           {WM_NCDESTROY, "ncdestroy"},
                                           {WM_WINDOWPOSCHANGING, "changing"},
                                           {WM_WINDOWPOSCHANGED, "changed"}};

// Writes down the messages of a window as "who:what".
Handler record(std::vector<std::string>& log, const std::string& who = "") {
  return [&log, who](HWND, UINT message, WPARAM, LPARAM) -> std::optional<LRESULT> {
    const auto name = names.find(message);
    if (name != names.end()) log.push_back(who.empty() ? name->second : who + ":" + name->second);
    return {};
  };
}

Handler answer(UINT wanted, LRESULT value) {
  return [=](HWND, UINT message, WPARAM, LPARAM) -> std::optional<LRESULT> {
    if (message == wanted) return value;
    return {};
  };
}

RECT windowRect(HWND window) {
  RECT rect{};
  GetWindowRect(window, &rect);
  return rect;
}

std::string place(HWND window) {
  const RECT rect = windowRect(window);
  RECT client{};
  GetClientRect(window, &client);
  return std::to_string(rect.left) + "," + std::to_string(rect.top) + " " +
         std::to_string(rect.right - rect.left) + "x" + std::to_string(rect.bottom - rect.top) +
         " client " + std::to_string(client.right) + "x" + std::to_string(client.bottom);
}

TEST(Window, TellsItsWindowOfEveryStepOfItsLife) {
  std::vector<std::string> log;
  {
    TestWindow window(record(log), WS_OVERLAPPEDWINDOW | WS_VISIBLE, {}, {10, 20, 300, 200});
    EXPECT_THAT(log, testing::ElementsAre("nccreate", "nccalcsize", "create", "size", "move",
                                          "show", "changing", "changed"));
    EXPECT_TRUE(IsWindowVisible(window));
    log.clear();
  }
  EXPECT_THAT(log, testing::ElementsAre("changing", "changed", "destroy", "ncdestroy"));
}

TEST(Window, IsNotMadeWhenSomebodyRefuses) {
  EXPECT_FALSE(HWND(TestWindow(answer(WM_NCCREATE, 0))));
  EXPECT_FALSE(HWND(TestWindow(answer(WM_CREATE, -1))));
  EXPECT_FALSE(HWND(TestWindow({}, WS_CHILD)));
  EXPECT_FALSE(CreateWindow("no such class", "", WS_POPUP, 0, 0, 1, 1, {}, {}, {}, nullptr));
  EXPECT_EQ(GetLastError(), ERROR_CANNOT_FIND_WND_CLASS);
  EXPECT_FALSE(FindWindow("TestWindow", nullptr)) << "a refused window is still listed";
}

TEST(Window, DiesFromTheOutsideInAndItsRecordFromTheInsideOut) {
  std::vector<std::string> log;
  TestWindow parent(record(log, "parent"));
  TestWindow child(record(log, "child"), WS_CHILD, parent);
  TestWindow grandchild(record(log, "grandchild"), WS_CHILD, child);
  TestWindow owned(record(log, "owned"), WS_POPUP, child);
  EXPECT_EQ(GetWindow(owned, GW_OWNER), parent);
  log.clear();
  DestroyWindow(parent);
  EXPECT_THAT(log,
              testing::ElementsAre("owned:destroy", "owned:ncdestroy", "parent:destroy",
                                   "child:destroy", "grandchild:destroy", "grandchild:ncdestroy",
                                   "child:ncdestroy", "parent:ncdestroy"));
  EXPECT_FALSE(IsWindow(grandchild));
  EXPECT_FALSE(PostMessage(child, WM_USER, 0, 0));
  EXPECT_NE(TestWindow(), HWND(parent)) << "a handle was used again at once";
}

TEST(Window, MovesWithItsContentsAndAsksForItsClientArea) {
  // A frame of 4 pixels with a caption of 18 more.
  const Handler framed = [](HWND, UINT message, WPARAM, LPARAM lParam) -> std::optional<LRESULT> {
    if (message != WM_NCCALCSIZE) return {};
    RECT& area = *reinterpret_cast<RECT*>(lParam);
    InflateRect(&area, -4, -4);
    area.top += 18;
    return 0;
  };
  TestWindow window(framed, WS_POPUP, {}, {100, 100, 200, 150});
  TestWindow child({}, WS_CHILD, window, {10, 10, 50, 20});
  EXPECT_EQ(place(window), "100,100 200x150 client 192x124");
  EXPECT_EQ(place(child), "114,132 50x20 client 50x20");

  MoveWindow(window, 0, 0, 100, 100, TRUE);
  EXPECT_EQ(place(window), "0,0 100x100 client 92x74");
  EXPECT_EQ(place(child), "14,32 50x20 client 50x20");

  SetWindowPos(child, {}, 1, 2, 0, 0, SWP_NOSIZE | SWP_NOZORDER);
  POINT corner{0, 0};
  MapWindowPoints(child, window, &corner, 1);
  EXPECT_EQ(std::pair(corner.x, corner.y), std::pair(1, 2));
}

TEST(Window, LetsItsProcedureChangeANewPlace) {
  int asked = 0;
  const Handler keepSmallest = [&](HWND window, UINT message, WPARAM,
                                   LPARAM lParam) -> std::optional<LRESULT> {
    if (message != WM_WINDOWPOSCHANGING) return {};
    ++asked;
    auto& position = *reinterpret_cast<WINDOWPOS*>(lParam);
    if (!(position.flags & SWP_NOSIZE)) position.cx = std::max(position.cx, 80);
    // A window may place itself again meanwhile, without being asked once more.
    if (position.x == 500)
      SetWindowPos(window, {}, 7, 7, 0, 0, SWP_NOSIZE | SWP_NOZORDER | SWP_NOSENDCHANGING);
    return 0;
  };
  TestWindow window(keepSmallest);
  asked = 0;
  MoveWindow(window, 1, 1, 20, 20, TRUE);
  EXPECT_EQ(place(window), "1,1 80x20 client 80x20");
  SetWindowPos(window, {}, 500, 5, 0, 0, SWP_NOSIZE | SWP_NOZORDER);
  EXPECT_EQ(place(window), "500,5 80x20 client 80x20");
  EXPECT_EQ(asked, 2);
  SetWindowPos(window, {}, 0, 0, 20, 20, SWP_NOSENDCHANGING | SWP_NOZORDER);
  EXPECT_EQ(place(window), "0,0 20x20 client 20x20");
}

TEST(Window, KeepsSiblingsInTheOrderOfTheirMakingUntilMoved) {
  TestWindow parent;
  TestWindow first({}, WS_CHILD, parent, {}, "TestWindow", "first", 11);
  TestWindow second({}, WS_CHILD, parent, {}, "TestWindow", "second", 12);
  TestWindow third({}, WS_CHILD, parent, {}, "TestWindow", "third", -1);
  const auto order = [&] {
    std::vector<HWND> windows;
    for (HWND each = GetTopWindow(parent); each; each = GetWindow(each, GW_HWNDNEXT))
      windows.push_back(each);
    return windows;
  };
  EXPECT_THAT(order(), testing::ElementsAre(HWND(first), HWND(second), HWND(third)));
  constexpr UINT orderOnly = SWP_NOMOVE | SWP_NOSIZE | SWP_NOACTIVATE;
  SetWindowPos(first, second, 0, 0, 0, 0, orderOnly);
  EXPECT_THAT(order(), testing::ElementsAre(HWND(second), HWND(first), HWND(third)));
  SetWindowPos(third, HWND_TOP, 0, 0, 0, 0, orderOnly);
  SetWindowPos(second, HWND_BOTTOM, 0, 0, 0, 0, orderOnly);
  EXPECT_THAT(order(), testing::ElementsAre(HWND(third), HWND(first), HWND(second)));
  EXPECT_EQ(GetDlgItem(parent, -1), third);
  EXPECT_EQ(FindWindowEx(parent, third, "testwindow", nullptr), first);
  EXPECT_EQ(FindWindowEx(parent, {}, nullptr, "second"), second);
}

TEST(Window, StaysBelowTopmostOnesAndAboveItsOwner) {
  TestWindow main;
  TestWindow dialog({}, WS_POPUP, main);
  TestWindow other;
  TestWindow bar;
  constexpr UINT orderOnly = SWP_NOMOVE | SWP_NOSIZE | SWP_NOACTIVATE;
  const auto order = [] {
    std::vector<HWND> windows;
    for (const auto& window : platform::topLevelWindows()) windows.push_back(window->handle);
    return windows;
  };
  SetWindowPos(bar, HWND_TOPMOST, 0, 0, 0, 0, orderOnly);
  SetWindowPos(main, HWND_TOP, 0, 0, 0, 0, orderOnly);
  const std::vector<HWND> expected{bar, dialog, main, other};
  EXPECT_EQ(order(), expected);
  std::vector<HWND> everywhere;
  EnumWindows(
      [](HWND window, LPARAM list) -> BOOL {
        reinterpret_cast<std::vector<HWND>*>(list)->push_back(window);
        return TRUE;
      },
      reinterpret_cast<LPARAM>(&everywhere));
  EXPECT_EQ(everywhere, expected) << "the desktop knows another order";

  ShowWindow(dialog, SW_SHOW);
  EXPECT_EQ(GetLastActivePopup(main), main);
  EnableWindow(main, FALSE);
  EXPECT_EQ(GetLastActivePopup(main), dialog);
}

TEST(Window, RemembersItsNormalPlaceWhileMaximisedOrMinimised) {
  std::vector<int> sizes;
  const Handler watch = [&](HWND, UINT message, WPARAM wParam, LPARAM) -> std::optional<LRESULT> {
    if (message == WM_SIZE) sizes.push_back(static_cast<int>(wParam));
    return {};
  };
  TestWindow window(watch, WS_OVERLAPPEDWINDOW | WS_VISIBLE, {}, {50, 60, 300, 200});
  sizes.clear();
  ShowWindow(window, SW_MAXIMIZE);
  EXPECT_EQ(place(window), "0,0 1024x768 client 1024x768");
  ShowWindow(window, SW_MINIMIZE);
  EXPECT_TRUE(IsIconic(window) && IsWindowVisible(window));
  WINDOWPLACEMENT placement{};
  GetWindowPlacement(window, &placement);
  EXPECT_EQ(placement.showCmd, SW_SHOWMINIMIZED);
  EXPECT_EQ(placement.flags, WPF_RESTORETOMAXIMIZED);
  EXPECT_EQ(placement.rcNormalPosition.left, 50);
  ShowWindow(window, SW_RESTORE);
  EXPECT_TRUE(IsZoomed(window));
  ShowWindow(window, SW_RESTORE);
  EXPECT_EQ(place(window), "50,60 300x200 client 300x200");
  EXPECT_THAT(sizes,
              testing::ElementsAre(SIZE_MAXIMIZED, SIZE_MINIMIZED, SIZE_MAXIMIZED, SIZE_RESTORED));
}

TEST(Window, TreatsStyleBitsAsData) {
  TestWindow window({}, WS_POPUP | WS_VISIBLE);
  std::vector<std::string> log;
  SetWindowLong(window, GWL_STYLE,
                GetWindowLong(window, GWL_STYLE) & ~static_cast<LONG>(WS_VISIBLE));
  EXPECT_FALSE(IsWindowVisible(window));
  SetWindowLong(window, GWL_STYLE, static_cast<LONG>(WS_POPUP | WS_VISIBLE));
  EXPECT_TRUE(IsWindowVisible(window));
}

WNDPROC below = nullptr;

TEST(Window, CarriesWhatItsUsersKeepInIt) {
  TestWindow window({}, WS_POPUP, {}, {}, "TestWindow", "Sign On");
  char text[5];
  EXPECT_EQ(GetWindowText(window, text, sizeof text), 4);
  EXPECT_STREQ(text, "Sign");

  int local = 0;
  SetWindowLongPtr(window, 8, reinterpret_cast<LONG_PTR>(&local));
  EXPECT_EQ(GetWindowLongPtr(window, 8), reinterpret_cast<LONG_PTR>(&local));
  EXPECT_EQ(SetWindowLong(window, 13, 1), 0);
  EXPECT_EQ(GetLastError(), ERROR_INVALID_INDEX) << "four bytes from 13 pass the end";

  SetProp(window, "Owner", HANDLE(77));
  EXPECT_EQ(GetProp(window, "OWNER").number(), 77u);
  EXPECT_EQ(RemoveProp(window, "owner").number(), 77u);
  EXPECT_FALSE(GetProp(window, "Owner"));

  below = reinterpret_cast<WNDPROC>(GetWindowLongPtr(window, GWLP_WNDPROC));
  const WNDPROC doubled = [](HWND target, UINT message, WPARAM wParam, LPARAM lParam) {
    const LRESULT result = CallWindowProc(below, target, message, wParam, lParam);
    return message == WM_GETTEXTLENGTH ? result * 2 : result;
  };
  SetWindowLongPtr(window, GWLP_WNDPROC, reinterpret_cast<LONG_PTR>(doubled));
  EXPECT_EQ(GetWindowTextLength(window), 14);
}

TEST(WindowClass, GoesWithItsModule) {
  const HMODULE module = LoadLibrary("test-paint.dll");
  ASSERT_TRUE(module);
  WNDCLASS ofModule{};
  ofModule.lpszClassName = "PaintFrame";
  ofModule.lpfnWndProc = DefWindowProc;
  ofModule.hInstance = module;
  WNDCLASS ofProgram = ofModule;  // but its code is the module's
  ofProgram.lpszClassName = "PaintTool";
  ofProgram.lpfnWndProc = reinterpret_cast<WNDPROC>(GetProcAddress(module, "CountAttached"));
  ofProgram.hInstance = {};
  WNDCLASS stays = ofProgram;
  stays.lpszClassName = "Stays";
  stays.lpfnWndProc = DefWindowProc;
  for (const WNDCLASS& each : {ofModule, ofProgram, stays}) EXPECT_TRUE(RegisterClass(&each));
  FreeLibrary(module);
  WNDCLASS found;
  EXPECT_FALSE(GetClassInfo(module, "PaintFrame", &found));
  EXPECT_FALSE(GetClassInfo({}, "PaintTool", &found));
  EXPECT_TRUE(GetClassInfo({}, "Stays", &found));
}

TEST(Window, IsFoundUnderAPoint) {
  TestWindow parent({}, WS_POPUP | WS_VISIBLE, {}, {100, 100, 200, 100});
  TestWindow hidden({}, WS_CHILD, parent, {0, 0, 200, 100});
  TestWindow disabled({}, WS_CHILD | WS_VISIBLE | WS_DISABLED, parent, {0, 0, 100, 100});
  TestWindow button({}, WS_CHILD | WS_VISIBLE, parent, {0, 0, 50, 50});
  struct {
    POINT point;
    UINT flags;
    HWND found;
  } const cases[] = {
      {{10, 10}, CWP_ALL, hidden},
      {{10, 10}, CWP_SKIPINVISIBLE, disabled},
      {{10, 10}, CWP_SKIPINVISIBLE | CWP_SKIPDISABLED, button},
      {{150, 10}, CWP_SKIPINVISIBLE, parent},
      {{250, 10}, CWP_ALL, {}},
  };
  for (const auto& each : cases)
    EXPECT_EQ(ChildWindowFromPointEx(parent, each.point, each.flags), each.found)
        << each.point.x << " " << each.flags;
  EXPECT_EQ(WindowFromPoint({110, 110}), disabled);
}

bool refused = false;

TEST(Window, AsksHooksBeforeItIsMade) {
  const HHOOK hook = SetWindowsHookEx(
      WH_CBT,
      [](int code, WPARAM wParam, LPARAM lParam) -> LRESULT {
        if (code == HCBT_CREATEWND) reinterpret_cast<CBT_CREATEWND*>(lParam)->lpcs->cx = 321;
        return refused ? 1 : CallNextHookEx({}, code, wParam, lParam);
      },
      {}, GetCurrentThreadId());
  TestWindow changed;
  EXPECT_EQ(windowRect(changed).right, 321);
  refused = true;
  EXPECT_FALSE(HWND(TestWindow()));
  UnhookWindowsHookEx(hook);
  EXPECT_TRUE(HWND(TestWindow()));
}

}  // namespace
