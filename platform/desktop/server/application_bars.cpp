/*
 * Keeps the bars that programs dock at the screen edges, who holds each edge, and which windows
 * cover a screen. Requests arrive in call and are answered there, while covering is reported
 * through notice without an answer. A change of places goes to all programs as a list of reserved
 * areas, and to the other bars as a notification. Bars stay in the order they were added, and that
 * order decides who makes way for whom.
 */
#include "platform/desktop/server/application_bars.h"

namespace platform {
namespace {

// The numbers come from the requests and also index edges_, so their order is fixed.
enum Edge : std::uint32_t { left, top, right, bottom };
enum Notification : std::uint32_t { placesChanged = 1, fullScreen = 2 };  // ABN_*

// Rectangles that only touch don't overlap: one ending at 40 and one starting at 40 can lie side
// by side.
bool overlap(const RECT& a, const RECT& b) {
  return a.left < b.right && b.left < a.right && a.top < b.bottom && b.top < a.bottom;
}

// At the same edge a bar moves inwards as it is; at another one it becomes shorter.
void makeWay(RECT& area, std::uint32_t edge, std::uint32_t otherEdge, const RECT& other) {
  if (!overlap(area, other)) return;
  const LONG width = area.right - area.left;
  const LONG height = area.bottom - area.top;
  // Say the other bar fills 0 to 40 at the top. A second top bar wanting 0 to 30 moves to 40 to
  // 70. A left bar from 0 to 1080 starts at 40 instead and keeps its end at 1080.
  const bool inwards = edge == otherEdge;
  switch (otherEdge) {
    case left:
      area.left = other.right;
      if (inwards) area.right = area.left + width;
      break;
    case top:
      area.top = other.bottom;
      if (inwards) area.bottom = area.top + height;
      break;
    case right:
      area.right = other.left;
      if (inwards) area.left = area.right - width;
      break;
    case bottom:
      area.bottom = other.top;
      if (inwards) area.top = area.bottom - height;
      break;
    default:
      break;
  }
}

bool isSame(const RECT& a, const RECT& b) {
  return a.left == b.left && a.top == b.top && a.right == b.right && a.bottom == b.bottom;
}

const ServiceEntry entry(Service::shell, [](Desktop& desktop) -> std::unique_ptr<DesktopService> {
  return std::make_unique<ApplicationBars>(desktop);
});

}  // namespace

std::vector<ApplicationBars::Bar>::iterator ApplicationBars::find(const Owner& owner) {
  return std::ranges::find(bars_, owner, &Bar::owner);
}

void ApplicationBars::call(ProgramNumber caller, std::string_view bytes, Reply reply) {
  WireReader request(bytes);
  // Reading goes on past a short request and ok is asked afterwards, before anything is changed.
  // Malformed requests and unknown verbs get no reply at all.
  const auto verb = request.get<BarVerb>();
  const Owner owner{caller, request.get<std::uint32_t>()};
  WireWriter answer;
  switch (verb) {
    case BarVerb::add: {
      const auto message = request.get<std::uint32_t>();
      if (request.ok()) answer.put(add(owner, message));
      break;
    }
    case BarVerb::remove:
      if (request.ok()) remove(owner);
      break;
    case BarVerb::place: {
      const auto edge = request.get<std::uint32_t>();
      const RECT area = getArea(request);
      const auto bar = find(owner);
      if (!request.ok() || edge >= edgeCount || bar == bars_.end()) return;
      putArea(answer, place(*bar, {edge, area}));
      break;
    }
    case BarVerb::holdEdge: {
      const auto edge = request.get<std::uint32_t>();
      const bool hold = request.get<std::uint8_t>() != 0;
      if (!request.ok() || edge >= edgeCount) return;
      answer.put(holdEdge(owner, edge, hold));
      break;
    }
    case BarVerb::edgeOwner: {
      const auto edge = request.get<std::uint32_t>();
      if (!request.ok() || edge >= edgeCount) return;
      // Window 0 stands for an edge that nobody holds.
      answer.put(edges_[edge] ? edges_[edge]->window : 0u);
      break;
    }
    case BarVerb::list:
      listPlaces(answer);
      break;
    default:
      return;
  }
  if (request.ok()) reply(answer.bytes());
}

void ApplicationBars::notice(ProgramNumber caller, std::string_view bytes) {
  WireReader message(bytes);
  const auto verb = message.get<BarVerb>();
  const Owner window{caller, message.get<std::uint32_t>()};
  const bool covers = message.get<std::uint8_t>() != 0;
  if (verb == BarVerb::coversScreen && message.ok()) coversScreen(window, covers);
}

// A new bar has no place yet, so it is left out of the list of places until it asks for one. A
// second add for the same window is refused.
bool ApplicationBars::add(const Owner& owner, std::uint32_t message) {
  if (find(owner) != bars_.end()) return false;
  bars_.push_back({owner, message, {}});
  return true;
}

void ApplicationBars::remove(const Owner& owner) {
  // Edges are given up first, even if the window turns out to have no bar.
  for (auto& holder : edges_) {
    if (holder == owner) holder.reset();
  }
  const auto bar = find(owner);
  if (bar == bars_.end()) return;
  const bool hadPlace = bar->place.has_value();
  // Erased before the others are told, so that the list sent out no longer contains it. The owner
  // is used after this, so it must not refer into bars_.
  bars_.erase(bar);
  if (hadPlace) barsMoved(owner);
}

RECT ApplicationBars::place(Bar& bar, Place wanted) {
  for (const Bar& earlier : bars_) {
    // Only bars added earlier are respected. Later ones are told by barsMoved and can ask again.
    if (&earlier == &bar) break;
    if (earlier.place) {
      makeWay(wanted.area, wanted.edge, earlier.place->edge, earlier.place->area);
    }
  }
  // Compared with the old place before it is overwritten. A bar that asks again and gets the same
  // area causes no messages, so the bars don't keep waking each other.
  const bool stays =
      bar.place && bar.place->edge == wanted.edge && isSame(bar.place->area, wanted.area);
  bar.place = wanted;
  if (!stays) barsMoved(bar.owner);
  return wanted.area;
}

bool ApplicationBars::holdEdge(const Owner& owner, std::uint32_t edge, bool hold) {
  std::optional<Owner>& holder = edges_[edge];
  // Only a window with a bar can hold an edge, and nobody can take or free one that another holds.
  // Repeating a hold, or freeing a free edge, succeeds.
  if (find(owner) == bars_.end() || (holder && *holder != owner)) return false;
  holder = hold ? std::optional(owner) : std::nullopt;
  return true;
}

// Told when the first window covers a screen and when none does any more.
void ApplicationBars::coversScreen(const Owner& window, bool covers) {
  const bool before = !covering_.empty();
  if (covers) {
    covering_.insert(window);
  } else {
    covering_.erase(window);
  }
  // Only a change between none and some counts. If two windows cover a screen and one stops, the
  // set is still not empty and no bar is told.
  if (before == !covering_.empty()) return;
  // The data is 1 when the first window begins to cover and 0 when the last one has stopped.
  for (const Bar& bar : bars_) tell(bar, fullScreen, !before);
}

// Who moved is never told: it would ask for its place again, and so on for ever.
void ApplicationBars::barsMoved(const Owner& mover) {
  WireWriter places;
  places.put(BarVerb::reserved);
  desktop_.notifyAll(Service::shell, listPlaces(places).bytes());
  for (const Bar& bar : bars_) {
    if (bar.owner != mover) tell(bar, placesChanged, 0);
  }
}

void ApplicationBars::tell(const Bar& bar, std::uint32_t notification, std::uint32_t data) {
  WireWriter message;
  message.put(BarVerb::tell).put(bar.owner.window).put(bar.message).put(notification).put(data);
  desktop_.notify(bar.owner.program, Service::shell, message.bytes());
}

// Writes an edge and an area for each placed bar, with no count in front. The target comes back so
// that the call can be chained.
WireWriter& ApplicationBars::listPlaces(WireWriter& target) const {
  for (const Bar& bar : bars_) {
    if (bar.place) putArea(target.put(bar.place->edge), bar.place->area);
  }
  return target;
}

void ApplicationBars::programGone(ProgramNumber program) {
  for (auto& holder : edges_) {
    if (holder && holder->program == program) holder.reset();
  }
  // Walks over a copy, because remove erases from bars_ and still uses the owner it was given
  // afterwards.
  for (const Bar& bar : std::vector<Bar>(bars_)) {
    if (bar.owner.program == program) remove(bar.owner);
  }
  // Goes through coversScreen, so that the bars left hear of it if the last covering window went
  // with its program. The copy is needed as that call erases from the set.
  for (const Owner& window : std::set<Owner>(covering_)) {
    if (window.program == program) coversScreen(window, false);
  }
}

}  // namespace platform
