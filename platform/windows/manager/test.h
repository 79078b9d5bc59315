// What a test needs to use windows as a person does: see and answer what opens, move the mouse,
// type, look at pictures. All of it works from any thread. Input takes the same way as that of
// the screen; what a test waits for is a condition, never a time.
#pragma once

#include <QImage>
#include <chrono>
#include <functional>
#include <string>
#include <vector>

#include "platform/windows/manager/dialogs/dialogs.h"
#include "platform/windows/manager/menus/menus.h"
#include "platform/windows/manager/system.h"

namespace platform::test {

// Something modal that opened: a dialog, a message box or a popup menu.
struct Opened {
  enum class Kind { dialog, messageBox, menu } kind = Kind::dialog;
  HWND window;
  HWND owner;
  DWORD thread = 0;
  int number = 0;  // of the dialog's template, 0 if unknown
  std::string title;
  std::string text;  // of a message box
  UINT type = 0;     // MB_* of a message box
  int result = 0;    // once it has closed
  bool open = true;
};

// Begins to watch; the main program of window tests does it.
void watch();

// Answers given beforehand, used once each, oldest first. `what` is a part of the title or text;
// an empty one fits everything. The button is pressed as a person would press it; a dialog
// without that button gets the command.
void answer(const std::string& what, int button);
void answer(int dialogNumber, int button);
// `action` runs on the dialog's own thread as soon as the dialog waits for input.
void answer(const std::string& what, std::function<void(HWND dialog)> action);
void answer(int dialogNumber, std::function<void(HWND dialog)> action);
// The next popup menu: an item by its command or its text (without "&"; "File|New" opens a
// submenu). An empty text or 0 closes it without a choice.
void chooseFromMenu(UINT command);
void chooseFromMenu(const std::string& item);

std::vector<Opened> opened();  // everything so far, oldest first
void forgetOpened();
// Waits until such a window is open; null after ten seconds. Not for the thread that opens it.
HWND waitForDialog(const std::string& titleOrText);
HWND waitForDialog(int dialogNumber);
// What nobody answers within this time is cancelled and reported here (and fails the test).
void setPatience(std::chrono::milliseconds limit);
std::vector<std::string> unanswered();

// Takes and dispatches this thread's messages until the condition holds; false when it never does.
bool pumpUntil(const std::function<bool()>& condition);
void pump();  // all that is waiting now: input, posted messages, painting

enum class MouseButton { left, right, middle };
void moveMouse(POINT screen);
void pressMouse(MouseButton button = MouseButton::left);
void releaseMouse(MouseButton button = MouseButton::left);
void click(POINT screen, MouseButton button = MouseButton::left);
void doubleClick(POINT screen, MouseButton button = MouseButton::left);
void click(HWND window, MouseButton button = MouseButton::left);  // its middle
void turnWheel(int steps);
enum Modifier : int { shift = 1, control = 2, alt = 4 };
void pressKey(int virtualKey, int modifiers = 0);  // down and up
void holdKey(int virtualKey);
void releaseKey(int virtualKey);
void type(const std::string& text);  // "\r" is Enter, "\t" Tab

// The picture of a window with its frame, after all painting; a child's part of its top-level
// window. saveScreenshot writes a PNG file of the host, with the dots that people
// see on a screen that is scaled.
QImage screenshot(HWND window);
bool saveScreenshot(HWND window, const std::string& hostPath);
// What a person sees of a top-level window at this moment.
QImage seenNow(HWND window);

void setMetric(int index, int value);  // for GetSystemMetrics and everything drawn by it
void setScreen(int width, int height);

// Notification area, sounds.
struct TrayIcon {
  HWND window;
  UINT id = 0;
  UINT message = 0;
  HICON icon;
  std::string tip;
};
std::vector<TrayIcon> trayIcons();
void sendTrayMessage(const TrayIcon& icon, UINT mouseMessage);
std::vector<UINT> beeps();

}  // namespace platform::test
