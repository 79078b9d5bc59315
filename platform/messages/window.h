// The record behind every HWND of this program, and the seam to the layer that shows windows.
// This module owns records, classes, queues, geometry and messages and knows no screen: a
// program without a user interface uses it alone. platform/windows installs a WindowSystem
// that adds painting, input, focus and the default look.
#pragma once

#include <any>
#include <map>
#include <memory>
#include <mutex>
#include <string>
#include <vector>

#include "platform/kernel/types.h"
#include "platform/messages/messages.h"

namespace platform {

class ThreadQueue;

struct WindowClass {
  std::string name;
  ATOM atom = 0;
  UINT style = 0;
  WNDPROC procedure = nullptr;
  int classExtra = 0;
  int windowExtra = 0;
  HINSTANCE instance;
  HICON icon;
  HICON smallIcon;
  HCURSOR cursor;
  HBRUSH background;  // a brush, or a system colour's number plus 1
  std::string menuName;
  int menuNumber = 0;
};

// Fields are read and written with windowLock() held; no message is sent and no procedure is
// called while it is held. A record stays alive while somebody holds its pointer, but after
// WM_NCDESTROY `destroyed` is set and its handle leads nowhere.
struct Window {
  HWND handle;
  std::shared_ptr<WindowClass> windowClass;
  WNDPROC procedure = nullptr;
  HINSTANCE instance;
  DWORD style = 0;
  DWORD exStyle = 0;
  UINT_PTR id = 0;  // a child's control number
  HMENU menu;       // a top-level window's menu
  LONG_PTR userData = 0;
  std::vector<BYTE> extra;
  std::string text;                               // bytes, as set
  RECT window{};                                  // screen coordinates
  RECT client{};                                  // screen coordinates
  std::shared_ptr<Window> parent;                 // child windows only; null: the desktop
  std::shared_ptr<Window> owner;                  // top-level windows only
  HWND foreignOwner;                              // the same, when another program's window owns it
  std::vector<std::shared_ptr<Window>> children;  // topmost first
  std::shared_ptr<ThreadQueue> queue;             // of the thread that made the window
  std::map<std::string, HANDLE> properties;       // names in lower case
  RECT normal{};              // place while neither minimised nor maximised, as in `window`
  POINT minimizedAt{-1, -1};  // -1: where the system puts it
  bool restoreToMaximized = false;
  bool hiddenWithOwner = false;
  bool messageOnly = false;  // made under HWND_MESSAGE: never seen, never found from outside
  HWND lastActivePopup;      // kept by the WindowSystem; null: the window itself
  bool ending = false;       // WM_DESTROY was sent
  bool destroyed = false;
  std::any screen;  // belongs to the installed WindowSystem
};
using WindowPointer = std::shared_ptr<Window>;

std::recursive_mutex& windowLock();
WindowPointer findWindow(HWND handle);         // null when unknown, destroyed or of another program
std::vector<WindowPointer> topLevelWindows();  // of this program, topmost first

// One piece of input, as the screen reports it. It becomes a message only when its thread asks.
struct InputEvent {
  enum class Kind { mouse, key, character, wheel } kind = Kind::mouse;
  HWND topLevel;       // the window whose surface got it
  UINT message = 0;    // WM_MOUSEMOVE, WM_LBUTTONDOWN, WM_KEYDOWN, WM_CHAR …
  POINT screen{};      // for mouse events
  WPARAM wParam = 0;   // key code, character or wheel distance
  LPARAM lParam = 0;   // repeat count and key flags
  DWORD keyState = 0;  // MK_* at the time of the event
  DWORD time = 0;      // GetTickCount at the time of the event
};

// What the user-interface module adds. All calls come on the thread that owns the window,
// without windowLock() held, unless a comment says otherwise.
struct SentMessage;
class WindowSystem {
 public:
  virtual ~WindowSystem() = default;
  virtual void created(const WindowPointer& window) = 0;     // before WM_NCCREATE
  virtual void destroying(const WindowPointer& window) = 0;  // after WM_NCDESTROY
  // After the rectangles or the z-order changed. `flags` are the SWP_* that took effect, with
  // SWP_SHOWWINDOW or SWP_HIDEWINDOW for a change of visibility. Without SWP_NOACTIVATE a
  // top-level window is to be activated now; WM_WINDOWPOSCHANGED follows this call.
  virtual void positionChanged(const WindowPointer& window, const RECT& oldWindow,
                               const RECT& oldClient, UINT flags) = 0;
  virtual void styleChanged(const WindowPointer& window, DWORD oldStyle, DWORD oldExStyle) = 0;
  virtual void textChanged(const WindowPointer& window) = 0;
  virtual void enabledChanged(const WindowPointer& window) = 0;
  // The message layer's own default procedure handles text, timers, closing and geometry;
  // it asks here first. False: not handled.
  virtual bool defaultProcedure(const WindowPointer& window, UINT message, WPARAM wParam,
                                LPARAM lParam, LRESULT& result) = 0;
  // Turns a queued input event into the message that its thread gets: target by hit test and
  // capture, client coordinates, double clicks, WM_NC* forms. False: swallowed.
  virtual bool translateInput(const InputEvent& event, MSG& message) = 0;
  // The next window of this thread that wants WM_PAINT, of all or of one and those inside it;
  // null when none does.
  virtual HWND nextToPaint(ThreadQueue& queue, HWND within) = 0;
  // TranslateMessage: posts the characters that a key message means. False: it means none.
  virtual bool translateKey(const MSG& /*message*/) { return false; }
  // A command is on its way to a window. True: it comes later.
  virtual bool postponeCommand(const SentMessage& /*command*/) { return false; }
  // SetForegroundWindow, asked by another program.
  virtual void activate(const WindowPointer& /*window*/) {}
  // All other programs are to be asked something. What they show for it has to come after, and so
  // above, what this program has just shown. Serves what is sent meanwhile.
  virtual void beforeAskingAll() {}
  // The primary screen, and the part that maximised windows cover on the screen next to a point.
  virtual RECT screenArea() { return {0, 0, 1024, 768}; }
  virtual RECT workArea(POINT /*near*/ = {}) { return screenArea(); }
  // How far the client area lies inside the window rectangle; what maximising adds on each side.
  virtual RECT frameWidths(const WindowPointer& /*window*/) { return {}; }
  virtual SIZE smallestWindow() { return {112, 27}; }   // that a user can size a frame to
  virtual SIZE minimizedWindow() { return {160, 24}; }  // of a child that is minimised
};
void installWindowSystem(std::unique_ptr<WindowSystem> system);
WindowSystem* windowSystem();  // null in programs without a user interface
// After the work areas have changed: maximised windows of this program fill them again.
void fitMaximizedWindows();

// Called by the user-interface module from any thread.
void queueInput(const InputEvent& event);
void paintWanted(HWND window);  // wakes the owner: nextToPaint has something for it

// Calls the thread's hooks of one kind; 0 when there are none. Queued mouse and keyboard
// messages, window creation and destruction ask them by themselves.
LRESULT callHooks(int kind, int code, WPARAM wParam, LPARAM lParam);

// Runs a job on the thread that owns the window and waits for it, as SendMessage would.
// False when the window or its thread is gone.
bool runOnOwner(const WindowPointer& window, const std::function<void()>& job);
// SetForegroundWindow for a window of another program. False: it has gone.
bool activateForeign(HWND window);

}  // namespace platform
