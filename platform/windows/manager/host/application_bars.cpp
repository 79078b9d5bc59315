/*
 * Keeps this program's edge bars in step with the desktop program, which grants their places, and
 * takes the reserved places out of the monitors' work areas. SHAppBarMessage and the free
 * functions work through the single Bars object. Its requests go out over the channel, and notices
 * from the desktop come back to hear() on the reading thread. Both sides share the lists under
 * lock_, which is given up before each request. followBars() fetches the first list, and each
 * later notice replaces the list whole.
 */
#include "platform/windows/manager/host/application_bars.h"

#include <set>

#include "platform/desktop/bar_protocol.h"
#include "platform/desktop/channel.h"
#include "platform/desktop/wire.h"
#include "platform/messages/messages.h"
#include "platform/windows/manager/host/host_reservation.h"
#include "platform/windows/manager/settings.h"
#include "platform/windows/manager/state.h"
#include "platform/windows/manager/system.h"

namespace platform {
namespace {

// A strip of screen and the ABE_ edge it belongs to. The edge decides which side of a work area
// the strip pushes in.
struct Place {
  UINT edge = 0;
  RECT area{};
};

// What this program has told the desktop, so that it can tell the next one if that one is lost.
struct OwnBar {
  UINT message = 0;
  std::optional<Place> place;
  // Edges at which the desktop has let this window hide itself, kept so that enterAgain() can
  // claim them anew.
  std::set<UINT> heldEdges;
};

// The verb and the window's number open a request; callers append the further fields of that verb.
WireWriter request(BarVerb verb, HWND window) {
  WireWriter bytes;
  bytes.put(verb).put(static_cast<std::uint32_t>(window.number()));
  return bytes;
}

// Not to be called with lock_ held: hear() takes that lock, and the reading thread would be stuck
// until the call ends.
CallResult ask(const WireWriter& bytes) {
  return Channel::instance().call(desktopProgram, Service::shell, bytes.bytes());
}

// Reads pairs of edge and area up to the end. One broken entry discards the whole list, so that no
// half-read area narrows a screen.
std::vector<Place> getPlaces(WireReader& source) {
  std::vector<Place> places;
  while (!source.atEnd()) {
    const UINT edge = source.get<UINT>();
    places.push_back({edge, getArea(source)});
  }
  return source.ok() ? places : std::vector<Place>();
}

class Bars {
 public:
  static Bars& instance() {
    static Bars& bars = *new Bars;
    return bars;
  }

  // At the program's start: later some callers hold locks that the answer may need.
  void readList() {
    const CallResult answer = ask(request(BarVerb::list, {}));
    WireReader reader(answer.data);
    std::lock_guard guard(lock_);
    if (!heard_) reserved_ = getPlaces(reader);  // else something newer has come
  }

  // A bar must not be pushed aside by its own reservation, so the place of this window is left
  // out. The list names no windows, hence the match by edge and area.
  std::vector<Place> reserved(HWND except) {
    std::lock_guard guard(lock_);
    std::vector<Place> places = reserved_;
    const auto own = own_.find(except);
    if (own == own_.end() || !own->second.place) return places;
    const Place& left = *own->second.place;
    std::erase_if(places, [&left](const Place& place) {
      return place.edge == left.edge && isSame(place.area, left.area);
    });
    return places;
  }

  bool add(HWND window, UINT message) {
    if (!IsWindow(window) || !tellNew(window, message)) return false;
    std::lock_guard guard(lock_);
    // Recorded only after the desktop has agreed, so that a refused window leaves no entry for
    // enterAgain() to repeat.
    own_[window].message = message;
    return true;
  }

  void remove(HWND window) {
    {
      std::lock_guard guard(lock_);
      // Erasing also tells whether there was a bar. For other windows forgetBar() ends here,
      // without a request to the desktop.
      if (own_.erase(window) == 0) return;
    }
    ask(request(BarVerb::remove, window));
    releaseOnHost(window);
  }

  // The area goes in as a wish and comes out as granted; on failure it stays as it was. The
  // granted area is what own_ keeps, because reserved() looks for it in the desktop's list.
  bool place(HWND window, Place& place) {
    WireWriter wanted = request(BarVerb::place, window);
    const CallResult answer = ask(putArea(wanted.put(place.edge), place.area));
    WireReader reader(answer.data);
    const RECT granted = getArea(reader);
    if (!answer || !reader.ok()) return false;
    place.area = granted;
    {
      std::lock_guard guard(lock_);
      own_[window].place = place;
    }
    // Called after the block above has released lock_: moved() takes it again, and a std::mutex
    // cannot be locked twice by one thread.
    moved(window);
    return true;
  }

  // The host learns of the place once the window is on the screen.
  void moved(HWND window) {
    std::lock_guard guard(lock_);
    const auto bar = own_.find(window);
    if (bar == own_.end() || !bar->second.place) return;
    reserveOnHost(window, bar->second.place->edge, bar->second.place->area);
  }

  bool holdEdge(HWND window, UINT edge, bool hold) {
    const CallResult answer =
        ask(request(BarVerb::holdEdge, window).put(edge).put(std::uint8_t{hold}));
    // After a refusal heldEdges stays as it was, whether the edge was to be claimed or released.
    if (!WireReader(answer.data).get<bool>()) return false;
    std::lock_guard guard(lock_);
    if (hold) {
      own_[window].heldEdges.insert(edge);
    } else if (const auto bar = own_.find(window); bar != own_.end()) {
      bar->second.heldEdges.erase(edge);
    }
    return true;
  }

  void screensChanged() {
    std::lock_guard guard(lock_);
    for (const auto& [window, bar] : own_) PostMessage(window, bar.message, ABN_POSCHANGED, 0);
  }

  // covering_ holds what the desktop was last told, so only changes are sent: a window moved three
  // times while it covers a screen causes one notice.
  void noteCoverage(HWND window, bool covers) {
    {
      std::lock_guard guard(lock_);
      if (covers == covering_.contains(window)) return;
      if (covers) {
        covering_.insert(window);
      } else {
        covering_.erase(window);
      }
    }
    Channel::instance().notify(
        desktopProgram, Service::shell,
        request(BarVerb::coversScreen, window).put(std::uint8_t{covers}).bytes());
  }

 private:
  Bars() {
    Channel& channel = Channel::instance();
    channel.serve(Service::shell, [this](ProgramNumber sender, std::string_view bytes, Answer) {
      // Only the desktop may replace the list or have messages posted to windows here.
      if (sender == desktopProgram) hear(bytes);
    });
    channel.onNextDesktop([this] { enterAgain(); });
  }

  // On the channel's reading thread.
  void hear(std::string_view bytes) {
    WireReader message(bytes);
    const auto verb = message.get<BarVerb>();
    if (verb == BarVerb::reserved) {
      {
        std::lock_guard guard(lock_);
        reserved_ = getPlaces(message);
        heard_ = true;
      }
      // The lock is released first, since whoever asks for the reserved places needs it.
      workAreasChanged();
    } else if (verb == BarVerb::tell) {
      const HWND window(message.get<std::uint32_t>());
      const UINT callback = message.get<UINT>();
      const UINT notification = message.get<UINT>();
      const UINT data = message.get<UINT>();
      if (message.ok()) PostMessage(window, callback, notification, data);
    }
  }

  static bool tellNew(HWND window, UINT message) {
    return WireReader(ask(request(BarVerb::add, window).put(message)).data).get<bool>();
  }

  // A new desktop knows none of these bars, so each is announced first, then given its place and
  // edges. The loop runs over a copy, because place() and holdEdge() lock and change own_
  // themselves.
  void enterAgain() {
    std::map<HWND, OwnBar> bars;
    {
      std::lock_guard guard(lock_);
      bars = own_;
    }
    for (auto& [window, bar] : bars) {
      tellNew(window, bar.message);
      if (bar.place) place(window, *bar.place);
      for (const UINT edge : bar.heldEdges) holdEdge(window, edge, true);
    }
  }

  std::mutex lock_;
  // Set by the first notice and never cleared. If that notice overtakes the answer to readList(),
  // the answer is the older of the two and is dropped.
  bool heard_ = false;
  std::vector<Place> reserved_;
  std::map<HWND, OwnBar> own_;
  std::set<HWND> covering_;
};

// Only ever narrows, so bars may overlap and come in any order: with left bars ending at 40 and
// 30, work.left goes from 0 to 40 and stays there. An unknown edge changes nothing.
void shrink(RECT& work, const Place& bar) {
  switch (bar.edge) {
    case ABE_LEFT:
      work.left = std::max(work.left, bar.area.right);
      break;
    case ABE_TOP:
      work.top = std::max(work.top, bar.area.bottom);
      break;
    case ABE_RIGHT:
      work.right = std::min(work.right, bar.area.left);
      break;
    case ABE_BOTTOM:
      work.bottom = std::min(work.bottom, bar.area.top);
      break;
    default:
      break;
  }
}

}  // namespace

void followBars() { Bars::instance().readList(); }

void leaveRoomForBars(std::vector<Monitor>& monitors, HWND except) {
  for (const Place& bar : Bars::instance().reserved(except)) {
    for (Monitor& monitor : monitors) {
      RECT common;
      // Tested against the whole screen, because the work area may already have been narrowed by
      // earlier bars.
      if (IntersectRect(&common, &monitor.area, &bar.area)) shrink(monitor.workArea, bar);
    }
  }
}

void screensChanged() { Bars::instance().screensChanged(); }
void noteCoverage(HWND window, bool covers) { Bars::instance().noteCoverage(window, covers); }

void forgetBar(HWND window) {
  // Withdrawn for windows without a bar too, as any window can cover a screen.
  Bars::instance().noteCoverage(window, false);
  Bars::instance().remove(window);
}

}  // namespace platform

using namespace platform;

UINT_PTR SHAppBarMessage(DWORD message, APPBARDATA* data) {
  if (!data) return FALSE;
  Bars& bars = Bars::instance();
  switch (message) {
    case ABM_NEW:
      return bars.add(data->hWnd, data->uCallbackMessage);
    case ABM_REMOVE:
      bars.remove(data->hWnd);
      return TRUE;
    case ABM_QUERYPOS: {
      // Copied because the loop writes to data->rc. With a work area from y 40 to 1080, a wish
      // from 0 to 60 becomes 40 to 60. A wish that lies on no screen comes back unchanged; one
      // that misses the work area of its screen comes back empty.
      const RECT wish = data->rc;
      for (const Monitor& monitor : monitors(data->hWnd))
        if (RECT common; IntersectRect(&common, &monitor.area, &wish))
          IntersectRect(&data->rc, &monitor.workArea, &wish);
      return TRUE;
    }
    case ABM_SETPOS: {
      Place place{data->uEdge, data->rc};
      if (!bars.place(data->hWnd, place)) return FALSE;
      data->rc = place.area;
      return TRUE;
    }
    case ABM_GETAUTOHIDEBAR: {
      // Names no window: the holder of the edge may belong to another program.
      const CallResult answer = ask(request(BarVerb::edgeOwner, {}).put(data->uEdge));
      return WireReader(answer.data).get<std::uint32_t>();
    }
    case ABM_SETAUTOHIDEBAR:
      return bars.holdEdge(data->hWnd, data->uEdge, data->lParam != 0);
    case ABM_WINDOWPOSCHANGED:
      bars.moved(data->hWnd);
      return TRUE;
    default:
      return FALSE;
  }
}
