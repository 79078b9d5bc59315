/*
 * Keeps a program's window and its view on the host in agreement about place and state. ask()
 * records what the program wants and passes it to the view; heard() takes in what the host
 * reports; once the answers are in or time is up, look() compares the two. A difference is either
 * followed, by changing the program's window on its own thread, or met by asking once more. While
 * follow() is under way look() does nothing, until followed() comes back.
 */
#include "platform/windows/manager/hostplace.h"

#include <xcb/xcb.h>

#include <QGuiApplication>
#include <QMoveEvent>
#include <QWidget>
#include <QWindow>

#include "platform/windows/manager/screen.h"
#include "platform/windows/manager/screenview.h"
#include "platform/windows/manager/state.h"

namespace platform {

namespace {

constexpr int longestAnswer = 1000;  // milliseconds that a host gets for an answer
constexpr int togetherness = 15;     // milliseconds in which the parts of one change arrive
constexpr Qt::WindowStates known = Qt::WindowMinimized | Qt::WindowMaximized;

struct Followed {
  HWND window;
  RECT area{};
};
thread_local Followed followedNow;

// While SetWindowPos runs, followedNow lets isFollowing() tell this change, on this thread, from
// one that the program makes itself. A window that is not sizable is only moved.
void followHost(HWND window, const QRect& area, bool sizable) {
  followedNow = {window, toRect(area)};
  SetWindowPos(window, nullptr, area.x(), area.y(), area.width(), area.height(),
               SWP_NOZORDER | SWP_NOACTIVATE | (sizable ? 0 : SWP_NOSIZE));
  followedNow = {};
}

// Minimized wins over maximized. From minimized to maximized is SC_RESTORE; only a window that was
// not minimized gets SC_MAXIMIZE.
UINT commandFor(Qt::WindowStates before, Qt::WindowStates now) {
  if (now & Qt::WindowMinimized) return SC_MINIMIZE;
  return !(before & Qt::WindowMinimized) && (now & Qt::WindowMaximized) ? SC_MAXIMIZE : SC_RESTORE;
}

}  // namespace

HostPlace::HostPlace(HWND window, QWidget& view) : window_(window), view_(view) {
  timer_.setSingleShot(true);
  timer_.callOnTimeout([this] {
    asked_.clear();
    stateAsked_ = false;
    look();
  });
}

bool HostPlace::isFollowing(HWND window, const RECT& area) {
  return followedNow.window == window && isSame(followedNow.area, area);
}

void HostPlace::ask(const QRect& area, const ViewPlace& place) {
  // Compared before place_ and wanted_ take the new values.
  const bool othersSizes = place.sizable != place_.sizable || area.size() != wanted_.size();
  place_ = place;
  wanted_ = area;
  insisted_ = false;
  changeState(place.maximized ? Qt::WindowMaximized : Qt::WindowNoState);
  // Where the host has put it, the window may be even further by now.
  if (!place.byHost && (view_.geometry() != area || !asked_.empty())) {
    // Reached also when the view stands right but earlier requests are open, as those may still
    // move it.
    const bool seen = hasDesktop() && view_.isVisible();
    if (!place.maximized || !seen) view_.setGeometry(area);  // hosts know how to maximise
    if (seen) {
      asked_.push_back(area);
      awaitAnswer();
    }
  }
  if (othersSizes || !place.byHost) tellSizes();
}

void HostPlace::askMinimized() { changeState(wantedState_ | Qt::WindowMinimized); }

void HostPlace::changeState(Qt::WindowStates state) {
  wantedState_ = state;
  if (!hasDesktop() || (view_.windowState() & known) == state) return;
  view_.setWindowState((view_.windowState() & ~known) | state);
  if (!view_.isVisible()) return;
  stateAsked_ = true;
  awaitAnswer();
}

void HostPlace::awaitAnswer() { timer_.start(longestAnswer); }

void HostPlace::heard(bool state) {
  const QWindow* const shown = view_.windowHandle();
  if (!hasDesktop() || !shown || !view_.isVisible() || believing_) return;
  const auto answered = std::find(asked_.begin(), asked_.end(), shown->geometry());
  // An answer settles the requests before it too: with A, B and C asked, hearing B leaves only C.
  if (answered != asked_.end()) asked_.erase(asked_.begin(), answered + 1);
  if (state && (shown->windowStates() & known) == wantedState_) stateAsked_ = false;
  if (!asked_.empty() || stateAsked_) return;
  // Shortens a long wait to 15 ms, but does not restart one that is already so short, so a stream
  // of events can't put look() off.
  if (!timer_.isActive() || timer_.remainingTime() > togetherness) timer_.start(togetherness);
}

void HostPlace::look() {
  const QWindow* const shown = view_.windowHandle();
  if (!shown || !view_.isVisible() || following_) return;
  const QRect area = shown->geometry();
  const Qt::WindowStates state = shown->windowStates() & known;
  believe(area);
  const bool sameState = state == wantedState_;
  const bool samePlace = area == wanted_ || (state & Qt::WindowMinimized);
  if (sameState && samePlace) {
    refused_ = {};
    refusedState_ = {};
    return;
  }
  const bool fillsHost = sameState && state == Qt::WindowMaximized;
  // A new difference is followed once. If the same area and state turn up again while the program
  // still wants something else, the wanted ones are asked for once more; insisted_ then keeps the
  // two sides from pulling without end until the next ask().
  if (!fillsHost && (area != refused_ || state != refusedState_)) {
    refused_ = area;
    refusedState_ = state;
    follow(area, state);
  } else if (!insisted_) {
    insisted_ = true;
    if (!sameState) changeState(wantedState_);
    if (!samePlace) view_.setGeometry(wanted_);
  }
}

// Where the host has refused a place, the toolkit believes that the view is there all the same.
void HostPlace::believe(const QRect& area) {
  if (view_.geometry() == area) return;
  // Keeps heard() from taking the two events made here for news from the host.
  believing_ = true;
  QMoveEvent moved(area.topLeft(), view_.pos());
  QResizeEvent sized(area.size(), view_.size());
  QCoreApplication::sendEvent(view_.windowHandle(), &moved);
  QCoreApplication::sendEvent(view_.windowHandle(), &sized);
  believing_ = false;
}

void HostPlace::follow(const QRect& area, Qt::WindowStates state) {
  following_ = true;
  const UINT command = state == wantedState_ ? 0 : commandFor(wantedState_, state);
  postCall(threadOf(window_), [window = window_, area, command, sizable = place_.sizable] {
    if (!command)
      followHost(window, area, sizable);
    else if (command != SC_MAXIMIZE || sizable)
      SendMessage(window, WM_SYSCOMMAND, command, 0);
    // The view may be gone by then, so it is looked up again by its window.
    postToScreen([window] {
      if (auto* view = dynamic_cast<ScreenView*>(widgetOf(window))) view->hostPlace().followed();
    });
  });
}

void HostPlace::followed() {
  following_ = false;
  // Catches up with what look() passed over meanwhile; with answers still open, that is left to
  // the timer.
  if (asked_.empty() && !stateAsked_) look();
}

// The toolkit would size the window anew with every hint, where it stood before.
void HostPlace::tellSizes() {
  const auto* const host = qGuiApp->nativeInterface<QNativeInterface::QX11Application>();
  if (!host || !host->connection() || !view_.windowHandle() || place_.popup) return;
  enum Known : std::uint32_t { position = 1, size = 2, least = 16, most = 32, gravity = 512 };
  constexpr std::uint32_t anySize = 32767, staticGravity = 10;
  const auto number = [](int value) { return static_cast<std::uint32_t>(value); };
  const std::uint32_t width = number(wanted_.width()), height = number(wanted_.height());
  const bool free = place_.sizable;
  // The fields follow the order of WM_SIZE_HINTS. A fixed window gets its wanted size as both
  // least and most, say 300 x 200; a sizable one may have at least 1 x 1, or smallest_ if larger,
  // and at most 32767 each way. Static gravity makes the position that of the window itself, not
  // of the host's frame.
  const std::uint32_t hints[18] = {position | size | least | most | gravity,
                                   number(wanted_.x()),
                                   number(wanted_.y()),
                                   width,
                                   height,
                                   free ? number(std::max(1, smallest_.cx)) : width,
                                   free ? number(std::max(1, smallest_.cy)) : height,
                                   free ? anySize : width,
                                   free ? anySize : height,
                                   0,
                                   0,
                                   0,
                                   0,
                                   0,
                                   0,
                                   0,
                                   0,
                                   staticGravity};
  xcb_change_property(host->connection(), XCB_PROP_MODE_REPLACE,
                      static_cast<xcb_window_t>(view_.winId()), XCB_ATOM_WM_NORMAL_HINTS,
                      XCB_ATOM_WM_SIZE_HINTS, 32, 18, hints);
  // xcb may hold requests in its buffer until a flush.
  xcb_flush(host->connection());
}

}  // namespace platform
