/*
 * Plays the person in window tests: it answers what opens, moves a mouse, types and takes
 * pictures. A watcher hears of each modal window on the thread that opens it, matches it with the
 * prepared answers and sets a timer where none fits. Mouse and keys become Qt events for the
 * host's widgets, sent on the screen thread, so they pass through the same code as real input.
 * Answers may come before or after their dialog; the watcher's lock guards the lists that both
 * sides use, and is released before an answer's action runs.
 */
#include "platform/windows/manager/test.h"

#include <QCoreApplication>
#include <QKeyEvent>
#include <QMouseEvent>
#include <QWheelEvent>
#include <QWidget>

#include "platform/kernel/files/files.h"
#include "platform/kernel/processes/pace.h"
#include "platform/kernel/processes/threads.h"
#include "platform/windows/manager/dialogs/buttons.h"
#include "platform/windows/manager/dialogs/modal_watch.h"
#include "platform/windows/manager/host/hardware.h"
#include "platform/windows/manager/host/screen.h"
#include "platform/windows/manager/host/screen_views.h"
#include "platform/windows/manager/host/tray.h"
#include "platform/windows/manager/input/held_keys.h"
#include "platform/windows/manager/input/input.h"
#include "platform/windows/manager/input/input_state.h"
#include "platform/windows/manager/input/keyboard.h"
#include "platform/windows/manager/invalid.h"
#include "platform/windows/manager/settings.h"
#include "platform/windows/manager/state.h"
#include "platform/windows/painting/host_text.h"

namespace platform::test {

namespace {

// The limit for wait() and pumpUntil(). Both return as soon as their condition holds, so a large
// value costs time only when a test fails.
constexpr std::chrono::seconds longest{100};  // on a busy machine

struct Answer {
  std::string what;
  int number = 0;  // of a dialog; then `what` doesn't count
  std::function<void(HWND)> action;
  // Given by add(), counting from 1. A late timer finds its answer by this, as positions in the
  // list shift when others are used up.
  int id = 0;

  // A number other than 0 decides alone. With 0 the text is compared, with the title as well as
  // the message, so an answer for dialog number 0 has nothing to tell dialogs apart.
  bool fits(const Opened& opened) const {
    if (number) return opened.number == number;
    return opened.title.find(what) != std::string::npos ||
           opened.text.find(what) != std::string::npos;
  }
};

// Clicks the control if it can be clicked. When it is missing or disabled, the dialog gets the
// WM_COMMAND that a click would have caused, so IDCANCEL also works in a dialog without a Cancel
// button.
void pressButton(HWND dialog, int button) {
  const HWND control = GetDlgItem(dialog, button);
  if (control && IsWindowEnabled(control))
    SendMessage(control, BM_CLICK, 0, 0);
  else
    SendMessage(dialog, WM_COMMAND, MAKEWPARAM(button, BN_CLICKED), control.number());
}

// What a dialog says.
std::string textsIn(HWND dialog) {
  std::string texts;
  // The callback can't capture, so the address of `texts` travels as the LPARAM. That is possible
  // because the enumeration ends before this function returns.
  EnumChildWindows(
      dialog,
      [](HWND control, LPARAM all) -> BOOL {
        *reinterpret_cast<std::string*>(all) += windowText(control) + " ";
        // FALSE would stop after the first control.
        return TRUE;
      },
      reinterpret_cast<LPARAM>(&texts));
  return texts;
}

// Sees everything modal, gives the answers that the test has prepared, and cancels what nobody
// answers.
class Watcher : public ModalWatcher {
 public:
  // Never deleted: threads and timers that still run while the program ends can go on using it.
  static Watcher& instance() {
    static Watcher& watcher = *new Watcher;
    return watcher;
  }

  // Records the window, then takes the oldest answer that fits or starts the patience timer. The
  // ticket it returns is the entry's index, by which closed() finds it again.
  int opened(const ModalOpening& what) override {
    heldWindowNoted();  // the test has seen it
    std::function<void(HWND)> action;
    int ticket;
    {
      std::lock_guard guard(lock_);
      ticket = record(what);
      // Valid only under the lock: another thread's record() may make the vector move its entries.
      Opened& entry = opened_[static_cast<size_t>(ticket)];
      const auto answer = std::find_if(answers_.begin(), answers_.end(),
                                       [&](const Answer& each) { return each.fits(entry); });
      if (answer != answers_.end()) {
        // Moved out and erased before it runs, so an action that opens a second dialog can't be
        // chosen again for that one.
        action = std::move(answer->action);
        answers_.erase(answer);
      } else {
        SetTimer(what.window, patienceTimer, patienceTime(), giveUp);
      }
    }
    // Before the action, so that a thread in wait() learns of the window even if the action takes
    // long.
    changed_.notify_all();
    // Without the lock, which isn't recursive: the action may call answer() or open another
    // dialog, and both come back to this object.
    if (action) action(what.window);
    return ticket;
  }

  // The entry stays in the list with its result for opened(); without `open` it matches no later
  // answer and no wait().
  void closed(int ticket, int result) override {
    std::lock_guard guard(lock_);
    Opened& entry = opened_[static_cast<size_t>(ticket)];
    entry.open = false;
    entry.result = result;
    changed_.notify_all();
  }

  std::optional<MenuChoice> menuChoice(const ModalOpening& what) override {
    std::lock_guard guard(lock_);
    // Marked closed at once, so that neither wait() nor a late answer takes a menu for a dialog.
    // giveUp() relies on this too.
    opened_[static_cast<size_t>(record(what))].open = false;
    if (choices_.empty()) {
      SetTimer(what.window, patienceTimer, patienceTime(), giveUp);
      // No choice prepared: the menu stays open for a person or until the timer ends it.
      return std::nullopt;
    }
    const MenuChoice choice = choices_.front();
    choices_.erase(choices_.begin());
    return choice;
  }

  // Keeps the answer in the list in any case, and also sends a timer to the first open window that
  // it fits. Whoever comes first takes it: that timer through give(), or a new dialog through
  // opened().
  void add(Answer answer) {
    std::lock_guard guard(lock_);
    answer.id = ++lastAnswer_;
    // It may be open already, and waiting. One that closes just now hears no timer any more: then
    // the answer is for the next.
    for (const Opened& each : opened_) {
      if (!each.open || !IsWindow(each.window) || !answer.fits(each)) continue;
      // Posted to the window's own thread, because the timer and later the action have to run
      // there.
      postCall(each.thread, [window = each.window, id = answer.id] {
        // The timer's id carries the answer's number: answer 3 gets 0x7FFE0003, and
        // giveLateAnswer() subtracts the base to get 3 again. Numbers below 65539 stay clear of
        // patienceTimer.
        SetTimer(window, lateAnswer + static_cast<UINT_PTR>(id), 1, giveLateAnswer);
      });
      break;
    }
    answers_.push_back(std::move(answer));
  }
  void add(MenuChoice choice) {
    std::lock_guard guard(lock_);
    choices_.push_back(std::move(choice));
  }

  // Sleeps until opened() or closed() signals a change, and looks through the whole list each
  // time. The wait releases the lock, or no window could be recorded meanwhile. What forget() has
  // passed over still counts while it is open.
  HWND wait(const Answer& wanted) {
    std::unique_lock guard(lock_);
    HWND found;
    changed_.wait_for(guard, longest, [&] {
      // Doesn't stop at the first match, so the newest of several open windows wins.
      for (const Opened& each : opened_)
        if (each.open && wanted.fits(each)) found = each.window;
      return static_cast<bool>(found);
    });
    return found;
  }

  std::vector<Opened> list() {
    std::lock_guard guard(lock_);
    std::vector<Opened> fresh;
    for (size_t i = forgotten_; i < opened_.size(); ++i) fresh.push_back(opened_[i]);
    return fresh;
  }
  void forget() {
    std::lock_guard guard(lock_);
    // Moves a mark instead of erasing: tickets are indexes, and a shorter list would make closed()
    // write to the wrong entry.
    forgotten_ = opened_.size();
  }
  void setPatience(std::chrono::milliseconds limit) {
    std::lock_guard guard(lock_);
    // Read when a timer is set; one that is already running keeps its time.
    patience_ = limit;
  }
  std::vector<std::string> unanswered() {
    std::lock_guard guard(lock_);
    return unanswered_;
  }

 private:
  static constexpr UINT_PTR patienceTimer = 0x7FFF0003;
  static constexpr UINT_PTR lateAnswer = 0x7FFE0000;  // and the answer's number

  // The host's time counts, however fast that of the desktop runs.
  UINT patienceTime() const {
    // Timers count the desktop's time, so the limit is multiplied by its pace. If 1,000,000 ms
    // there are 100,000 ms of the host, the pace is 10 and a patience of 10,000 becomes a timer of
    // 100,000. The max() prevents a division by zero. Call it with the lock held, for patience_.
    constexpr DWORD sample = 1'000'000;
    const auto pace = sample / std::max<DWORD>(hostTimeOf(sample), 1);
    return static_cast<UINT>(patience_.count()) * pace;
  }

  static void CALLBACK giveLateAnswer(HWND window, UINT, UINT_PTR timer, DWORD) {
    // Timers repeat until they are killed, and this one has a single answer to give.
    KillTimer(window, timer);
    instance().give(window, static_cast<int>(timer - lateAnswer));
  }

  void give(HWND window, int answer) {
    std::function<void(HWND)> action;
    {
      std::lock_guard guard(lock_);
      const auto found = std::ranges::find(answers_, answer, &Answer::id);
      // A dialog that opened in the meantime has taken this answer.
      if (found == answers_.end()) return;
      action = std::move(found->action);
      answers_.erase(found);
    }
    action(window);
  }

  // Call it with the lock held and on the thread that opens the window, since that thread is noted
  // for late answers.
  int record(const ModalOpening& what) {
    Opened entry;
    entry.kind = what.kind == ModalOpening::Kind::menu         ? Opened::Kind::menu
                 : what.kind == ModalOpening::Kind::messageBox ? Opened::Kind::messageBox
                                                               : Opened::Kind::dialog;
    entry.window = what.window;
    entry.owner = what.owner;
    entry.thread = GetCurrentThreadId();
    entry.number = what.number;
    entry.title = what.title;
    entry.text = what.text;
    entry.type = what.type;
    opened_.push_back(entry);
    return static_cast<int>(opened_.size()) - 1;
  }

  // Ends what has waited too long, on the window's own thread. An open menu goes first; otherwise
  // the dialog is reported and then cancelled. The report comes before the cancelling because the
  // texts of the controls are gone afterwards.
  static void CALLBACK giveUp(HWND window, UINT, UINT_PTR id, DWORD) {
    KillTimer(window, id);
    Watcher& self = instance();
    if (EndMenu()) {
      std::lock_guard guard(self.lock_);
      self.unanswered_.push_back("a menu of \"" + windowText(window) + "\"");
      return;
    }
    {
      std::lock_guard guard(self.lock_);
      const auto open =
          std::find_if(self.opened_.begin(), self.opened_.end(),
                       [&](const Opened& each) { return each.open && each.window == window; });
      if (open == self.opened_.end()) return;  // a menu that has closed since
      self.unanswered_.push_back(open->title + ": " +
                                 (open->text.empty() ? textsIn(window) : open->text));
    }
    // Outside the lock, since closing leads to closed(), which takes it. Cancel is tried first so
    // that the dialog can clean up as it does for a person.
    SendMessage(window, WM_COMMAND, IDCANCEL, 0);
    // For a dialog that ignores IDCANCEL; otherwise the test would hang in its modal loop.
    if (IsWindow(window)) EndDialog(window, IDCANCEL);
  }

  // Guards the lists, numbers and patience below. Don't hold it while an action runs.
  std::mutex lock_;
  std::condition_variable changed_;
  // Grows only; a ticket is an index into it.
  std::vector<Opened> opened_;
  std::vector<Answer> answers_;
  int lastAnswer_ = 0;
  std::vector<MenuChoice> choices_;
  std::vector<std::string> unanswered_;
  std::chrono::milliseconds patience_{10000};
  // How many entries at the front list() leaves out.
  size_t forgotten_ = 0;
};

}  // namespace

void watch() {
  setModalWatcher(&Watcher::instance());
  // Pictures for people show what people see.
  if (getenv("QUORVANTA_PICTURES")) smoothText(true);
}

void answer(const std::string& what, int button) {
  // The button is captured by value, because the action may run long after this call has returned.
  answer(what, [button](HWND dialog) { pressButton(dialog, button); });
}
void answer(int dialogNumber, int button) {
  answer(dialogNumber, [button](HWND dialog) { pressButton(dialog, button); });
}
void answer(const std::string& what, std::function<void(HWND)> action) {
  Watcher::instance().add(Answer{what, 0, std::move(action)});
}
void answer(int dialogNumber, std::function<void(HWND)> action) {
  Watcher::instance().add(Answer{{}, dialogNumber, std::move(action)});
}
void chooseFromMenu(UINT command) { Watcher::instance().add(MenuChoice{{}, command}); }
void chooseFromMenu(const std::string& item) { Watcher::instance().add(MenuChoice{item, 0}); }

std::vector<Opened> opened() { return Watcher::instance().list(); }
void forgetOpened() { Watcher::instance().forget(); }
HWND waitForDialog(const std::string& titleOrText) {
  // Without an action: wait() uses such an Answer just to compare.
  return Watcher::instance().wait(Answer{titleOrText, 0, {}});
}
HWND waitForDialog(int dialogNumber) {
  return Watcher::instance().wait(Answer{{}, dialogNumber, {}});
}
void setPatience(std::chrono::milliseconds limit) { Watcher::instance().setPatience(limit); }
std::vector<std::string> unanswered() { return Watcher::instance().unanswered(); }

void pump() {
  MSG message;
  while (PeekMessage(&message, nullptr, 0, 0, PM_REMOVE)) {
    if (message.message == WM_QUIT) {
      // Taken out of the queue here, so it is posted again for the loop outside, which has to end
      // as well.
      PostQuitMessage(static_cast<int>(message.wParam));
      return;
    }
    // Messages to the thread itself have no window.
    const HWND root = message.hwnd ? GetAncestor(message.hwnd, GA_ROOT) : HWND();
    const WindowPointer record = findWindow(root);
    // Dialogs get their keys as in a modal loop, with Tab, Enter and Escape. IsDialogMessage has
    // then dispatched the message itself; doing it again below would handle it twice.
    if (record && screenPart(*record).dialog && IsDialogMessage(root, &message)) continue;
    TranslateMessage(&message);
    DispatchMessage(&message);
  }
}

bool pumpUntil(const std::function<bool()>& condition) {
  const auto end = std::chrono::steady_clock::now() + longest;
  for (;;) {
    pump();
    // Asked before the clock, so a condition that the last pump() fulfilled counts even after the
    // time is up.
    if (condition()) return true;
    if (std::chrono::steady_clock::now() > end) return false;
    // Sleeps for 5 ms at most: a condition that another thread fulfils need not wake this one with
    // a message.
    MsgWaitForMultipleObjects(0, nullptr, FALSE, 5, QS_ALLINPUT);
  }
}

// --- the mouse ---

namespace {

// The state that a host keeps for its mouse. It is used just within callScreen(), and so needs no
// lock of its own.
struct Hand {
  Qt::MouseButtons down;
  HWND pressedIn;  // a host sends all to this window until the release
  HWND over;       // and tells it when the pointer leaves it
};
Hand& hand() {
  static Hand& one = *new Hand;
  return one;
}

// Finds the window that a host would tell: the one that holds the pressed button, else the
// frontmost visible one at this point. Where there is none, the window just left gets one more
// event, so that it notices the pointer's leaving; after that the result is null.
HWND viewAt(POINT screen) {
  if (hand().pressedIn && IsWindow(hand().pressedIn)) return hand().pressedIn;
  std::lock_guard guard(windowLock());
  for (const WindowPointer& window : topLevelWindows())
    if ((window->style & WS_VISIBLE) && contains(window->window, screen))
      return hand().over = window->handle;
  return std::exchange(hand().over, HWND());
}

Qt::KeyboardModifiers modifiersNow() {
  Qt::KeyboardModifiers held;
  if (isKeyDownNow(VK_SHIFT)) held |= Qt::ShiftModifier;
  if (isKeyDownNow(VK_CONTROL)) held |= Qt::ControlModifier;
  if (isKeyDownNow(VK_MENU)) held |= Qt::AltModifier;
  return held;
}

// Moves the pointer, finds the window and sends its widget a Qt event. `place` counts from the
// window's corner: the point (130, 60) in a window at (100, 50) becomes (30, 10).
void sendMouse(QEvent::Type type, POINT screen, Qt::MouseButton button, int wheel = 0) {
  callScreen([=] {
    setPointerPosition(screen);
    const HWND window = viewAt(screen);
    QWidget* view = widgetOf(window);
    if (!view) return;
    RECT area{};
    GetWindowRect(window, &area);
    const QPointF place(screen.x - area.left, screen.y - area.top);
    const QPointF global(screen.x, screen.y);
    if (type == QEvent::Wheel) {
      QWheelEvent event(place, global, {}, {0, wheel}, hand().down, modifiersNow(),
                        Qt::NoScrollPhase, false);
      QCoreApplication::sendEvent(view, &event);
      return;
    }
    if (type == QEvent::MouseButtonPress) {
      // Changed before the event is made: Qt's buttons() includes the button of a press but no
      // longer that of a release.
      hand().down |= button;
      hand().pressedIn = window;
    }
    if (type == QEvent::MouseButtonRelease) hand().down &= ~Qt::MouseButtons(button);
    QMouseEvent event(type, place, global, button, hand().down, modifiersNow());
    QCoreApplication::sendEvent(view, &event);
    // After the event, so that the release still reaches the pressed window; and not before the
    // last button is up, so that a drag with two buttons stays there.
    if (!hand().down) hand().pressedIn = nullptr;
  });
}

Qt::MouseButton hostButton(MouseButton button) {
  return button == MouseButton::left    ? Qt::LeftButton
         : button == MouseButton::right ? Qt::RightButton
                                        : Qt::MiddleButton;
}

}  // namespace

void moveMouse(POINT screen) { sendMouse(QEvent::MouseMove, screen, Qt::NoButton); }
void pressMouse(MouseButton button) {
  sendMouse(QEvent::MouseButtonPress, pointerPosition(), hostButton(button));
}
void releaseMouse(MouseButton button) {
  sendMouse(QEvent::MouseButtonRelease, pointerPosition(), hostButton(button));
}
void click(POINT screen, MouseButton button) {
  // First, because a press and a release take the place where the pointer is.
  moveMouse(screen);
  pressMouse(button);
  releaseMouse(button);
}
void doubleClick(POINT screen, MouseButton button) {
  click(screen, button);
  // An ordinary press, not Qt's double-click event: whether two clicks make a double click is left
  // to the receiving side.
  pressMouse(button);
  releaseMouse(button);
}
void click(HWND window, MouseButton button) {
  RECT area{};
  GetWindowRect(window, &area);
  click(POINT{(area.left + area.right) / 2, (area.top + area.bottom) / 2}, button);
}
void turnWheel(int steps) {
  // One step is a WHEEL_DELTA of 120, so -2 sends -240; negative steps turn towards the user.
  sendMouse(QEvent::Wheel, pointerPosition(), Qt::NoButton, steps * WHEEL_DELTA);
}

// --- the keyboard ---

namespace {

void sendKey(int virtualKey, bool down, const QString& text) {
  callScreen([=] {
    const HWND window = ownForegroundWindow();
    QWidget* view = window ? widgetOf(window) : nullptr;
    // With no window of ours in front there is no widget to receive the event, and the key goes
    // directly to the input code.
    if (!view) {
      keyInput(virtualKey, down, false, text);
      return;
    }
    // Key 0 stands for text that no key types; type() sends it and just the text counts.
    QKeyEvent event(down ? QEvent::KeyPress : QEvent::KeyRelease,
                    virtualKey ? hostKeyOf(virtualKey) : Qt::Key_unknown, modifiersNow(), text);
    QCoreApplication::sendEvent(view, &event);
  });
}

// What hosts say that a key types, also where it types nothing.
QString givenFor(int virtualKey) {
  BYTE states[256]{};
  // Control is left out on purpose: `plain` has to be the character without it, from which the
  // lines below derive what Control makes of it.
  for (const int key : {VK_SHIFT, VK_MENU}) states[key] = isKeyDownNow(key) ? 0x80 : 0;
  const BYTE plain = characterOf(virtualKey, states);
  if (virtualKey == VK_DELETE) return QChar(0x7F);
  if (!plain) return {};
  if (!isKeyDownNow(VK_CONTROL)) return QChar(plain);
  constexpr char controls[] = "\x1B\x1C\x1D\x1E\x1F\x7F";  // of 3 to 8
  // Compares the key, not its character, so Shift makes no difference. Ctrl+3 gives the first
  // entry, 0x1B, and Ctrl+8 the last, 0x7F.
  if (virtualKey >= '3' && virtualKey <= '8') return QChar(BYTE(controls[virtualKey - '3']));
  // Control keeps the low five bits of letters: 'c' is 0x63 and becomes 3. Characters below '@',
  // such as '1', stay as they are.
  return QChar(plain >= '@' ? plain & 0x1F : plain);
}

}  // namespace

void holdKey(int virtualKey) { sendKey(virtualKey, true, givenFor(virtualKey)); }
void releaseKey(int virtualKey) { sendKey(virtualKey, false, {}); }

// Holds the modifiers around the key and lets go of them in the same order. One that the test held
// before is up afterwards too: after holdKey(VK_SHIFT), pressKey(key, shift) leaves Shift
// released.
void pressKey(int virtualKey, int modifiers) {
  constexpr std::pair<int, int> keys[] = {{control, VK_CONTROL}, {alt, VK_MENU}, {shift, VK_SHIFT}};
  for (const auto& [modifier, key] : keys)
    if (modifiers & modifier) holdKey(key);
  holdKey(virtualKey);
  releaseKey(virtualKey);
  for (const auto& [modifier, key] : keys)
    if (modifiers & modifier) releaseKey(key);
}

void type(const std::string& text) {
  for (std::size_t at = 0; at < text.size();) {
    // nextCode() moves `at` past the character, so its beginning is kept to cut out its bytes: a
    // character of two bytes at 0 leaves `at` at 2 and gives substr(0, 2).
    const std::size_t start = at;
    const char32_t code = nextCode(text, at);
    bool shifted = false;
    const KeyPlace* const key =
        code < 0x80 ? findKeyTyping(static_cast<char>(code), shifted) : nullptr;
    if (key)
      pressKey(key->virtualKey, shifted ? shift : 0);
    else
      sendKey(0, true, hostText(std::string_view(text).substr(start, at - start)));
  }
}

// --- pictures and settings ---

static QImage pictureOf(HWND window, bool inDots) {
  const WindowPointer record = findWindow(window);
  if (!record) return {};
  const WindowPointer root = findWindow(GetAncestor(window, GA_ROOT));
  // Painting runs window procedures, which belong to the owner's thread. The whole top-level
  // window is painted, because a child has no picture of its own.
  runOnOwner(root, [&] { paintNow(root, true); });
  std::shared_ptr<Surface> surface;
  QRect area;
  {
    std::lock_guard guard(windowLock());
    surface = surfaceFor(*record);
    // The surface begins at the frame's corner, so screen coordinates are shifted by the root's
    // position.
    area = toQRect(record->window).translated(-root->window.left, -root->window.top);
  }
  // Taken after windowLock() is released; the shared pointer keeps the surface alive in between.
  std::lock_guard guard(surface->lock);
  if (!inDots || surface->fine.isNull()) return surface->image.copy(area);
  const int dots = dotsPerPixel();
  // The fine picture has `dots` dots for each pixel in both directions: with 2, the area (10, 20)
  // of 100 x 50 is cut out at (20, 40) with 200 x 100.
  return surface->fine.copy(QRect(area.topLeft() * dots, area.size() * dots));
}

QImage screenshot(HWND window) { return pictureOf(window, false); }

bool saveScreenshot(HWND window, const std::string& hostPath) {
  const QImage image = pictureOf(window, true);
  // False both for a window that doesn't exist and for a file that can't be written.
  return !image.isNull() && image.save(QString::fromStdString(hostPath), "PNG");
}

QImage seenNow(HWND window) {
  QImage seen;
  callScreen([&] {
    // Grabs the widget as it is and asks nothing to paint first, unlike screenshot(). Without a
    // view the picture is null.
    if (QWidget* const view = widgetOf(window)) seen = view->grab().toImage();
  });
  return seen;
}

void setMetric(int index, int value) { replaceMetric(index, value); }
void setScreen(int width, int height) {
  // One monitor replaces all, with the same rectangle for its area and its work area, so no bar
  // takes space.
  setMonitors({{{0, 0, width, height}, {0, 0, width, height}}});
}

std::vector<TrayIcon> trayIcons() {
  std::vector<TrayIcon> icons;
  for (const TrayEntry& entry : trayEntries())
    icons.push_back({entry.window, entry.id, entry.message, entry.icon, entry.tip});
  return icons;
}
void sendTrayMessage(const TrayIcon& icon, UINT mouseMessage) {
  // Filled by position: the order has to match the fields of the tray's own structure.
  sendTrayMouse({icon.window, icon.id, icon.message, icon.icon, icon.tip}, mouseMessage);
}
std::vector<UINT> beeps() { return systemSettings().beeps; }

}  // namespace platform::test
