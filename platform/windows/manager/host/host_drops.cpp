/*
 * Passes a drag over one top-level window on to the registered window under the pointer, and
 * handles the dragged files itself where there is none. Each move looks for the taker anew and
 * turns a change of it into a leave and an enter, so a taker sees a drag of its own, in its client
 * coordinates. Its answer is copied back into the host's event. The drop goes to the taker of the
 * last move, without another search. One map holds the takers of all windows, and changes to it
 * are posted to the screen thread.
 */
#include "platform/windows/manager/host/host_drops.h"

#include <QCoreApplication>
#include <QDragEnterEvent>
#include <QMimeData>
#include <unordered_map>

#include "platform/windows/manager/host/dragged_data.h"
#include "platform/windows/manager/host/screen.h"
#include "platform/windows/manager/input/drop.h"
#include "platform/windows/manager/state.h"

namespace platform {

namespace {

std::unordered_map<HWND, DragTaker>& takers() {
  // Never deleted, so it can still be used while static objects are destroyed at exit.
  static auto& known = *new std::unordered_map<HWND, DragTaker>;
  return known;
}

// It may go with what it is told.
void tell(HWND window, QEvent& event) {
  const auto known = takers().find(window);
  if (known == takers().end()) return;
  const DragTaker take = known->second;
  take(event);
}

QPoint placeIn(HWND window, POINT screen) {
  ScreenToClient(window, &screen);
  return {screen.x, screen.y};
}

HWND takerAt(HWND topLevel, POINT screen) {
  const HWND window = dropReceiver(
      topLevel, screen, [](const Window& each) { return takers().contains(each.handle); });
  // Checked again, so that the result either has a taker or is null.
  return takers().contains(window) ? window : HWND();
}

}  // namespace

void setDragTaker(HWND window, DragTaker take) {
  postToScreen([window, take = std::move(take)] {
    // An empty function unregisters the window.
    if (take)
      takers()[window] = take;
    else
      takers().erase(window);
  });
}

// Whoever refuses here hears nothing more of the drag, wherever in the window it goes.
void HostDrops::enter(QDragEnterEvent& event) const {
  // A page of this program may still have to look at what it offers.
  if (QObject* const source = event.source())
    QCoreApplication::sendPostedEvents(source, QEvent::MetaCall);
  // One taker anywhere is enough, even in another top-level window: the place counts only in move,
  // which can still refuse.
  if (IsWindowEnabled(topLevel_) && (!takers().empty() || bringsFiles(*event.mimeData())))
    event.acceptProposedAction();
}

void HostDrops::move(QDragMoveEvent& event, POINT screen) {
  const HWND taker = takerAt(topLevel_, screen);
  const QPoint place = placeIn(taker, screen);
  if (taker != taker_) {
    // Must come before taker_ changes, as it tells the window that taker_ names.
    leave();
    taker_ = taker;
    QDragEnterEvent entered(place, event.possibleActions(), event.mimeData(), event.buttons(),
                            event.modifiers());
    tell(taker, entered);
  }
  if (taker) {
    QDragMoveEvent moved(place, event.possibleActions(), event.mimeData(), event.buttons(),
                         event.modifiers());
    tell(taker, moved);
    event.setDropAction(moved.dropAction());
    event.setAccepted(moved.isAccepted());
  } else if (bringsFiles(*event.mimeData()) && acceptsFiles(topLevel_, screen)) {
    event.acceptProposedAction();
  } else {
    event.ignore();
  }
}

void HostDrops::leave() {
  QDragLeaveEvent left;
  // Cleared before the call, so a second leave has no window to tell.
  tell(std::exchange(taker_, HWND()), left);
}

void HostDrops::drop(QDropEvent& event, POINT screen) {
  if (const HWND taker = std::exchange(taker_, HWND())) {
    QDropEvent dropped(placeIn(taker, screen), event.possibleActions(), event.mimeData(),
                       event.buttons(), event.modifiers());
    // A new event picks its action from the modifiers; this puts the host event's action in its
    // place.
    dropped.setDropAction(event.dropAction());
    tell(taker, dropped);
    event.setAccepted(dropped.isAccepted());
  } else if (dropHostFiles(topLevel_, screen, takeFiles(*event.mimeData()))) {
    event.acceptProposedAction();
  }
}

}  // namespace platform
