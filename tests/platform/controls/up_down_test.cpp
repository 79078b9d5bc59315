// Up-downs and the numbers of their buddies.
#include "platform/kernel/processes/threads.h"
#include "tests/platform/controls/common.h"

using namespace platform::test;

TEST(UpDown, MovesTheBuddysNumberAndTellsWhenItIsNone) {
  Board form("Edit", WS_BORDER, {80, 22});
  // The last three numbers are the upper end, the lower end and the start, so one step up leads
  // from 999 to 1,000.
  const HWND arrows =
      CreateUpDownControl(WS_CHILD | WS_VISIBLE | UDS_SETBUDDYINT | UDS_ALIGNRIGHT | UDS_ARROWKEYS,
                          0, 0, 0, 0, form.window, 8, nullptr, form.control, 1005, 0, 999);
  EXPECT_EQ("999", platform::windowText(form.control));
  SetFocus(form.control);
  form.press(VK_UP);
  EXPECT_EQ("1,000", platform::windowText(form.control));
  EXPECT_EQ(1000, SendMessage(arrows, UDM_GETPOS, 0, 0));
  // None of these counts as a position: two aren't numbers, and 2000 lies above 1005. The high
  // word of UDM_GETPOS then tells of the error.
  for (const char* text : {"", "many", "2000"}) {
    SetWindowText(form.control, text);
    EXPECT_NE(0, HIWORD(SendMessage(arrows, UDM_GETPOS, 0, 0))) << text;
  }
  SetWindowText(form.control, "7");
  form.answers[UDN_DELTAPOS] = [](NMHDR& notice) {
    reinterpret_cast<NMUPDOWN&>(notice).iDelta *= 3;
    return 0;
  };
  RECT area;
  GetWindowRect(arrows, &area);
  // Four pixels above the bottom lies the lower arrow. Its step of -1 is tripled by the handler,
  // so 7 becomes 4.
  click(POINT{(area.left + area.right) / 2, area.bottom - 4});
  pump();
  EXPECT_EQ("4", platform::windowText(form.control));
}

TEST(UpDown, AHeldArrowGoesOnUntilItIsLetGo) {
  Board form("Edit", WS_BORDER, {80, 22});
  const HWND arrows =
      CreateUpDownControl(WS_CHILD | WS_VISIBLE | UDS_SETBUDDYINT | UDS_ALIGNRIGHT, 0, 0, 0, 0,
                          form.window, 8, nullptr, form.control, 99, 0, 50);
  const auto value = [&] { return LOWORD(SendMessage(arrows, UDM_GETPOS, 0, 0)); };
  RECT area;
  GetWindowRect(arrows, &area);
  moveMouse({(area.left + area.right) / 2, area.top + 4});
  pressMouse();
  // One step leads from 50 to 51; reaching 54 needs the arrow to repeat by itself.
  EXPECT_TRUE(pumpUntil([&] { return value() >= 54; })) << value();
  releaseMouse();
  pump();
  const int reached = value();
  // Gives a repetition that was still running time to show itself.
  Sleep(100);
  pump();
  EXPECT_EQ(reached, value());
}
