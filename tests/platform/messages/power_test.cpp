/*
 * Simulates a suspend and a resume and checks that a window which is never shown hears of both, in
 * that order. Its procedure collects the event codes from WM_POWERBROADCAST in a shared list, and
 * the message loop runs until two have arrived.
 */
#include "platform/desktop/power.h"

#include "platform/kernel/modules/modules.h"
#include "platform/messages/messages.h"

namespace {

std::vector<WPARAM> events;

LRESULT record(HWND window, UINT message, WPARAM wParam, LPARAM lParam) {
  // Only the code is kept, and the message still goes on to the default procedure like the others.
  if (message == WM_POWERBROADCAST) events.push_back(wParam);
  return DefWindowProc(window, message, wParam, lParam);
}

TEST(Power, HiddenWindowsHearOfSuspendAndResume) {
  WNDCLASS windowClass{};
  windowClass.lpfnWndProc = record;
  windowClass.lpszClassName = "Connection manager";
  windowClass.hInstance = GetModuleHandle(nullptr);
  ASSERT_TRUE(RegisterClass(&windowClass));
  const HWND window = CreateWindow("Connection manager", "", WS_OVERLAPPED, 0, 0, 10, 10, nullptr,
                                   nullptr, windowClass.hInstance, nullptr);
  ASSERT_TRUE(window);
  platform::simulatePowerEvent(PBT_APMSUSPEND);
  platform::simulatePowerEvent(PBT_APMRESUMESUSPEND);
  MSG message;
  while (events.size() < 2 && GetMessage(&message, nullptr, 0, 0) > 0) DispatchMessage(&message);
  EXPECT_THAT(events, testing::ElementsAre(PBT_APMSUSPEND, PBT_APMRESUMESUSPEND));
}

}  // namespace
