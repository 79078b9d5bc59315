#include "platform/windows/manager/host/host_activation.h"

#include <QApplication>
#include <QTimer>
#include <QWindow>
#include <deque>
#include <optional>

#include "platform/kernel/processes/threads.h"
#include "platform/messages/queue.h"
#include "platform/messages/send.h"
#include "platform/windows/manager/host/host_events.h"
#include "platform/windows/manager/host/screen.h"
#include "platform/windows/manager/host/screen_view.h"
#include "platform/windows/manager/host/screen_views.h"
#include "platform/windows/manager/input/held_keys.h"
#include "platform/windows/manager/input/input.h"
#include "platform/windows/manager/input/input_state.h"
#include "platform/windows/manager/input/writing.h"
#include "platform/windows/manager/state.h"

namespace platform {

namespace {

constexpr int longestAnswer = 1000;  // milliseconds that a host gets for an answer
constexpr int mostWaits = 10;
constexpr int mostTries = 3;  // to agree with a host that goes on refusing

std::atomic<unsigned> wishes{0};    // of all threads, also those that the screen hasn't heard yet
std::atomic<DWORD> hostsChoice{0};  // the view that is active now
thread_local HWND followed;         // while the program does as the host did
// While the program does as the person or another one asked: how many messages it had taken then.
// A dialog that it opens for that goes on with others, whose wishes are its own.
thread_local std::optional<std::uint64_t> called;
std::atomic<bool> leaving{false};  // while the windows say whether the person may log out

// Qt 6.4 says that the program has left before it forgets which window was active.
QWidget* activeView() {
  const bool here = QGuiApplication::applicationState() == Qt::ApplicationActive;
  return here ? QApplication::activeWindow() : nullptr;
}

// Hosts leave a window behind those that the person has used since its program last heard of one.
// Another program that asks for it was used just now, as the host's log-out: that counts as the
// person's own wish.
void activateForPerson(QWidget& view) {
  if (!hostSupports("_NET_ACTIVE_WINDOW")) return view.activateWindow();
  constexpr std::uint32_t fromPerson = 2;
  askHost(static_cast<std::uint32_t>(view.winId()), "_NET_ACTIVE_WINDOW", fromPerson);
}

// A window that nobody sees has the keyboard for its menu, as those of notification areas. The host
// knows nothing of it.
bool isMenuOfHiddenWindowOpen() {
  const HWND window = GetForegroundWindow();
  if (!IsWindow(window) || IsWindowVisible(window)) return false;
  return !findWindow(window) || captureWindow() == window;
}

// The program's wishes and what became of them.
class Activation {
 public:
  static Activation& instance() {
    static Activation& one = *new Activation;
    return one;
  }

  void wish(HWND window, bool forOther) {
    ++heard_;
    forOther_ = forOther;
    ask(window);
  }
  void shown(HWND window) {
    if (unseen_ == window)
      ask(window);
    else
      look();  // the dialog that the active window waits for may have come
  }
  void ask(HWND window) {
    QWidget* const view = widgetOf(window);
    const bool seen = view && view->isVisible();
    unseen_ = seen ? HWND() : window;
    if (!seen) return;
    view->raise();
    const bool expected = asked_.empty() ? activeView() == view : asked_.back() == window;
    if (!expected) {
      asked_.push_back(window);
      // Where the person works in this program already, too. Some hosts would call for attention.
      // Others leave the keyboard where it was, unless the person wants it for a docked bar.
      if (forOther_ || activeView() || view->testAttribute(Qt::WA_X11NetWmWindowTypeDock))
        activateForPerson(*view);
      else
        view->activateWindow();
    }
    lookLater();
  }

  void activated(HWND window) {
    tries_ = 0;
    hostsChoice = window.number();
    const auto answered = std::find(asked_.begin(), asked_.end(), window);
    if (answered != asked_.end()) asked_.erase(asked_.begin(), answered + 1);
    look();
  }
  void left() {
    noteOtherDeed();
    hostsChoice = 0;
    left_ = true;
    look();
  }
  // The host has no doubt whose keys these are, whatever is still to be answered.
  static void typed(HWND window) {
    if (!ownForegroundWindow()) follow(window);
  }
  void lookLater() { timer_.start(longestAnswer); }
  void whenAnswered(std::function<void()> call) {
    waiting_.push_back(std::move(call));
    look();
  }

 private:
  Activation() {
    timer_.setSingleShot(true);
    timer_.callOnTimeout([this] {
      const QWidget* const newest = asked_.empty() ? nullptr : widgetOf(asked_.back());
      const bool stillComes =
          newest && newest->windowHandle() && !newest->windowHandle()->isExposed();
      if (!stillComes || ++waits_ > mostWaits) {
        asked_.clear();
        waits_ = 0;
      }
      look();
    });
  }

  // While the host has still to answer, what it says is about the past.
  void look() {
    std::erase_if(asked_, [](HWND window) {
      const QWidget* const view = widgetOf(window);
      return !view || !view->isVisible();
    });
    if (!asked_.empty() || heard_ != wishes || isMenuOfHiddenWindowOpen()) {
      lookLater();
      return;
    }
    const QWidget* const active = activeView();
    const bool left = std::exchange(left_, false);
    if (const auto* view = dynamic_cast<const ScreenView*>(active)) {
      if (ownForegroundWindow() == view->window())
        tries_ = 0;
      else if (++tries_ <= mostTries)
        return follow(view->window());
    } else if (left && !active) {
      programLeftForeground();
    }
    for (const auto& call : std::exchange(waiting_, {})) call();
  }

  static void follow(HWND view) {
    postCall(threadOf(view), [view, known = wishes.load()] {
      // The program or the host may have gone on to another window since.
      if (known != wishes || hostsChoice != view.number()) return;
      const HWND window = IsWindowEnabled(view) ? view : GetLastActivePopup(view);
      if (!IsWindowEnabled(window)) return;
      followed = view;
      activateWindow(window, WA_ACTIVE);
      followed = nullptr;
    });
  }

  std::deque<HWND> asked_;  // not answered yet, oldest first
  HWND unseen_;             // the newest wish, for a window that is still to be shown
  unsigned heard_ = 0;      // of the wishes
  bool forOther_ = false;   // the newest wish is another program's
  int waits_ = 0;           // for a window that the host has still to show
  int tries_ = 0;
  bool left_ = false;
  std::vector<std::function<void()>> waiting_;  // until program and host agree
  QTimer timer_;
};

}  // namespace

void activateView(HWND window) {
  if (!hasDesktop() || window == followed) return;
  ++wishes;
  const bool isCalled = called && *called == ThreadQueue::current()->taken;
  const bool forOther = isCalled || leaving || isFromOtherProgram();
  postToScreen([window, forOther] { Activation::instance().wish(window, forOther); });
}

void noteLeaving(bool asked) { leaving = asked; }

void actForPerson(const std::function<void()>& action) {
  const auto before = std::exchange(called, ThreadQueue::current()->taken);
  action();
  called = before;
}

void activateForOther(HWND window) {
  actForPerson([window] { activateWindow(window, WA_ACTIVE); });
}

void viewActivated(HWND view) {
  if (hasDesktop()) Activation::instance().activated(view);
}

void viewShown(HWND view) {
  heldWindowShown();
  if (hasDesktop()) Activation::instance().shown(view);
}
void viewTyped(HWND view) {
  if (hasDesktop()) Activation::typed(view);
}

bool isForPerson(HWND window) {
  return window == followed || leaving || (called && *called == ThreadQueue::current()->taken);
}

HWND hostsActiveView() { return HWND(hostsChoice.load()); }

void awaitActivation() {
  if (!hasDesktop()) return;
  const auto answered = std::make_shared<std::atomic<bool>>(false);
  postToScreen([answered, thread = GetCurrentThreadId()] {
    Activation::instance().whenAnswered([=] {
      *answered = true;
      wakeThread(thread);
    });
  });
  serveUntil([&] { return answered->load(); }, longestAnswer);
}

void compareActivation() {
  if (hasDesktop()) postToScreen([] { Activation::instance().lookLater(); });
}

void watchHostActivation() {
  if (!hasDesktop()) return;
  QObject::connect(qGuiApp, &QGuiApplication::applicationStateChanged,
                   [](Qt::ApplicationState state) {
                     if (state == Qt::ApplicationInactive) Activation::instance().left();
                   });
}

}  // namespace platform
