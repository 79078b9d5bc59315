#include "platform/windows/manager/host/host_place.h"

#include <xcb/xcb.h>

#include <QGuiApplication>
#include <QMoveEvent>
#include <QWidget>
#include <QWindow>
#include <algorithm>
#include <memory>

#include "platform/windows/manager/host/host_events.h"
#include "platform/windows/manager/host/host_scale.h"
#include "platform/windows/manager/host/screen.h"
#include "platform/windows/manager/host/screen_view.h"
#include "platform/windows/manager/input/input_state.h"
#include "platform/windows/manager/state.h"
#include "platform/windows/manager/system.h"

namespace platform {

namespace {

constexpr int longestAnswer = 2000;  // milliseconds that a host gets for an answer
constexpr int togetherness = 15;     // milliseconds in which the parts of one change arrive
constexpr int maximizing = 200;      // milliseconds from the state to the place that goes with it
constexpr Qt::WindowStates known = Qt::WindowMinimized | Qt::WindowMaximized;

struct Followed {
  HWND window;
  RECT area{};
};
thread_local Followed followedNow;

void minimizeOnHost(xcb_window_t window, bool minimized) {
  xcb_connection_t* const connection = hostConnection();
  if (!minimized) {
    xcb_map_window(connection, window);
  } else {
    constexpr std::uint32_t iconic = 3;
    askHost(window, "WM_CHANGE_STATE", iconic);
  }
  xcb_flush(connection);
}

// Qt 6.4 notes in the window's hints that it is minimised, and leaves it at that when the host
// brings it back. The next window manager would minimise it again.
void hintRestored(xcb_window_t window) {
  constexpr int hasState = 2, normal = 1;
  constexpr std::size_t flags = 0, state = 2, size = 9;
  xcb_connection_t* const connection = hostConnection();
  if (!connection) return;
  std::vector<int> hints = hostProperty(window, "WM_HINTS", XCB_ATOM_WM_HINTS);
  if (hints.size() != size || !(hints[flags] & hasState) || hints[state] == normal) return;
  hints[state] = normal;
  xcb_change_property(connection, XCB_PROP_MODE_REPLACE, window, XCB_ATOM_WM_HINTS,
                      XCB_ATOM_WM_HINTS, 32, size, hints.data());
  xcb_flush(connection);
}

// Most hosts do, and take a place that is asked for besides as the wish for something else.
bool hostMaximizes() { return hostSupports("_NET_WM_STATE_MAXIMIZED_VERT"); }

// Qt 6.4 may have asked while the host was still placing the window, and hosts don't tell of a
// place that was taken as wanted.
QRect areaOnHost(const QWindow& window) {
  const QRect told = window.geometry();
  if (window.devicePixelRatio() != 1) return told;
  const QRect area = areaOnServer(static_cast<std::uint32_t>(window.winId()));
  return area.isEmpty() ? told : area;
}

// Qt 6.4 believes what the host says itself, also of a place that it has misheard before.
void repeatPlace(const QWindow& window, const QRect& area) {
  xcb_connection_t* const connection = hostConnection();
  const QRect place = inHostDots(area);
  xcb_configure_notify_event_t told{};
  told.response_type = XCB_CONFIGURE_NOTIFY;
  told.event = told.window = static_cast<xcb_window_t>(window.winId());
  told.x = static_cast<std::int16_t>(place.x());
  told.y = static_cast<std::int16_t>(place.y());
  told.width = static_cast<std::uint16_t>(place.width());
  told.height = static_cast<std::uint16_t>(place.height());
  std::array<char, 32> event{};  // all are sent with this size
  std::memcpy(event.data(), &told, sizeof told);
  xcb_send_event(connection, 0, told.window, XCB_EVENT_MASK_NO_EVENT, event.data());  // to itself
  xcb_flush(connection);
}

MONITORINFO monitorAt(const RECT& area) {
  MONITORINFO monitor{};
  monitor.cbSize = sizeof monitor;
  GetMonitorInfo(MonitorFromRect(&area, MONITOR_DEFAULTTONEAREST), &monitor);
  return monitor;
}

// Restored, it is to stay on the monitor that the person has moved it to.
void takeNormalPlaceAlong(HWND window, const RECT& area) {
  const WindowPointer moved = findWindow(window);
  if (!moved || !(moved->style & WS_MAXIMIZE)) return;
  const MONITORINFO from = monitorAt(moved->normal), to = monitorAt(area);
  if (isSame(from.rcMonitor, to.rcMonitor)) return;
  std::lock_guard guard(windowLock());
  RECT& normal = moved->normal;
  OffsetRect(&normal, to.rcMonitor.left - from.rcMonitor.left,
             to.rcMonitor.top - from.rcMonitor.top);
  // The other one may be smaller, also than the window.
  const RECT& free = to.rcWork;
  OffsetRect(&normal, std::max(std::min(free.right - normal.right, 0), free.left - normal.left),
             std::max(std::min(free.bottom - normal.bottom, 0), free.top - normal.top));
  IntersectRect(&normal, &normal, &free);
}

void followHost(HWND window, const QRect& area, bool sizable) {
  changeMenuKey(0);  // an Alt that is held was for the host
  followedNow = {window, toRect(area)};
  takeNormalPlaceAlong(window, followedNow.area);
  SetWindowPos(window, nullptr, area.x(), area.y(), area.width(), area.height(),
               SWP_NOZORDER | SWP_NOACTIVATE | (sizable ? 0 : SWP_NOSIZE));
  followedNow = {};
}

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
  const bool othersSizes = place.sizable != place_.sizable || area.size() != wanted_.size();
  place_ = place;
  wanted_ = area;
  insisted_ = false;
  if (place.maximized) tellSizes();
  // The host may have restored the window just now: only a new wish is for its ears.
  const Qt::WindowStates state = place.maximized ? Qt::WindowMaximized : Qt::WindowNoState;
  // Nor does a window appear again as the host had it when it was hidden.
  if (state != wantedState_ || !view_.isVisible()) {
    refused_ = {};
    changeState(state);
  }
  // Where the host has put it, the window may be even further by now.
  if (!place.byHost && (view_.geometry() != area || !asked_.empty())) {
    const bool seen = hasDesktop() && view_.isVisible();
    if (!place.maximized || !seen || !hostMaximizes()) view_.setGeometry(area);
    if (seen) {
      asked_.push_back(area);
      timer_.start(place.maximized && !stateAsked_ ? maximizing : longestAnswer);
    }
  }
  if (othersSizes || !place.byHost) tellSizes();
}

void HostPlace::askMinimized() { changeState(wantedState_ | Qt::WindowMinimized); }

void HostPlace::changeState(Qt::WindowStates state) {
  wantedState_ = state;
  // Done after the host's example. It may have gone on since, and would hear a wish.
  if (following_ && state == hostsState_) return;
  const Qt::WindowStates now = view_.windowState() & known;
  if (!hasDesktop() || (now == state && !stateAsked_)) return;
  // Qt 6.4 would restore a maximised window before and maximise it again afterwards, and hosts
  // show a window that is maximised.
  if (hostConnection() && view_.isVisible() && ((now ^ state) & Qt::WindowMaximized) == 0 &&
      (state & Qt::WindowMaximized))
    minimizeOnHost(static_cast<xcb_window_t>(view_.winId()), state & Qt::WindowMinimized);
  else
    view_.setWindowState((view_.windowState() & ~known) | state);
  if (!view_.isVisible()) return;
  stateAsked_ = true;
  timer_.start(longestAnswer);
}

void HostPlace::heard(bool state) {
  const QWindow* const shown = view_.windowHandle();
  if (!hasDesktop() || !shown || !view_.isVisible() || believing_) return;
  if (state && !(shown->windowStates() & Qt::WindowMinimized))
    hintRestored(static_cast<xcb_window_t>(view_.winId()));
  const auto answered = std::find(asked_.begin(), asked_.end(), shown->geometry());
  if (answered != asked_.end()) asked_.erase(asked_.begin(), answered + 1);
  if (state && (shown->windowStates() & known) == wantedState_) stateAsked_ = false;
  if (stateAsked_) return;
  if (!asked_.empty()) {
    if (wantedState_ == Qt::WindowMaximized && state) timer_.start(maximizing);
    return;
  }
  // Some hosts restore the width and the height one after the other, or say for a moment that a
  // window isn't maximised that appears so.
  const int soon = wantedState_ == Qt::WindowMaximized ? maximizing : togetherness;
  if (!timer_.isActive() || timer_.remainingTime() > soon) timer_.start(soon);
}

void HostPlace::exposed() {
  if (std::exchange(isExpected_, false)) heard(false);
}

void HostPlace::look() {
  const QWindow* const shown = view_.windowHandle();
  if (!shown || !view_.isVisible() || following_) return;
  const Qt::WindowStates state = shown->windowStates() & known;
  // Hosts minimise owned windows with their owner and bring them back with it.
  if ((state & Qt::WindowMinimized) && GetWindow(window_, GW_OWNER)) return;
  // Some hosts size and maximise a window only just before they show it.
  isExpected_ = !shown->isExposed() && !(state & Qt::WindowMinimized);
  if (isExpected_) return;
  const QRect area = areaOnHost(*shown);
  believe(area);
  const bool sameState = state == wantedState_;
  const bool samePlace = area == wanted_ || (state & Qt::WindowMinimized);
  if (sameState && samePlace) {
    refused_ = {};
    refusedState_ = {};
    return;
  }
  if (area != refused_ || state != refusedState_) {
    refused_ = area;
    refusedState_ = state;
    follow(area, state);
  } else if (!insisted_) {
    insisted_ = true;
    if (!sameState) changeState(wantedState_);
    if (!samePlace && state == Qt::WindowNoState) view_.setGeometry(wanted_);
  }
}

// Where the host has refused a place, the toolkit believes that the view is there all the same.
void HostPlace::believe(const QRect& area) {
  if (view_.windowHandle()->geometry() != area) repeatPlace(*view_.windowHandle(), area);
  if (view_.geometry() == area) return;
  believing_ = true;
  QMoveEvent moved(area.topLeft(), view_.pos());
  QResizeEvent sized(area.size(), view_.size());
  QCoreApplication::sendEvent(view_.windowHandle(), &moved);
  QCoreApplication::sendEvent(view_.windowHandle(), &sized);
  believing_ = false;
}

void HostPlace::follow(const QRect& area, Qt::WindowStates state) {
  following_ = true;
  hostsArea_ = area;
  hostsState_ = state;
  const UINT command = state == wantedState_ ? 0 : commandFor(wantedState_, state);
  const bool sizable = place_.sizable || place_.maximized;
  // The host knows only of the part that is seen.
  const QRect whole = toQRect(place_.area);
  const QRect place =
      area.adjusted(whole.left() - wanted_.left(), whole.top() - wanted_.top(),
                    whole.right() - wanted_.right(), whole.bottom() - wanted_.bottom());
  postCall(threadOf(window_), [window = window_, place, command, sizable] {
    if (!command)
      followHost(window, place, sizable);
    else if (command != SC_MAXIMIZE || sizable)
      SendMessage(window, WM_SYSCOMMAND, command, 0);
    postToScreen([window] {
      if (auto* view = dynamic_cast<ScreenView*>(widgetOf(window))) view->hostPlace().followed();
    });
  });
}

void HostPlace::followed() {
  following_ = false;
  if (asked_.empty() && !stateAsked_) look();
}

// Qt 6.4 would size the window anew with every hint, where it stood before.
void HostPlace::tellSizes() {
  xcb_connection_t* const connection = hostConnection();
  if (!connection || !view_.windowHandle() || place_.popup) return;
  enum Known : std::uint32_t { position = 1, size = 2, minimum = 16, maximum = 32, gravity = 512 };
  constexpr std::uint32_t anySize = 32767, staticGravity = 10;
  const auto number = [](int value) { return static_cast<std::uint32_t>(value); };
  const QRect place = inHostDots(wanted_);
  const QSize least = inHostDots({wanted_.topLeft(), QSize(smallest_.cx, smallest_.cy)}).size();
  const std::uint32_t width = number(place.width()), height = number(place.height());
  const bool free = place_.sizable || place_.maximized;
  const std::uint32_t hints[18] = {position | size | minimum | maximum | gravity,
                                   number(place.x()),
                                   number(place.y()),
                                   width,
                                   height,
                                   free ? number(std::max(1, least.width())) : width,
                                   free ? number(std::max(1, least.height())) : height,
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
  xcb_change_property(connection, XCB_PROP_MODE_REPLACE, static_cast<xcb_window_t>(view_.winId()),
                      XCB_ATOM_WM_NORMAL_HINTS, XCB_ATOM_WM_SIZE_HINTS, 32, 18, hints);
  xcb_flush(connection);
}

}  // namespace platform
