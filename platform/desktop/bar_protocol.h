// What programs and the desktop say to each other about application bars (Service::shell).
#pragma once

#include "platform/desktop/wire.h"

namespace platform {

// Requests begin with the verb and the bar's window.
enum class BarVerb : std::uint8_t {
  add = 1,    // callback message -> whether it is new
  remove,     // -> nothing
  place,      // edge, area -> the area that it got
  holdEdge,   // edge, hold or let go -> whether the edge is the bar's, or free again
  edgeOwner,  // edge; no window -> the window that hides at it
  list,       // no window -> as in `reserved`
  // A notice: the window covers a whole screen, or no longer does.
  coversScreen,
  // Notices from the desktop
  reserved,  // for each bar with a place: edge, area
  tell,      // window, callback message, notification, its data
};

inline constexpr std::uint32_t edgeCount = 4;  // left, top, right, bottom

inline WireWriter& putArea(WireWriter& target, const RECT& area) {
  return target.put(area.left).put(area.top).put(area.right).put(area.bottom);
}

inline RECT getArea(WireReader& source) {
  RECT area{};
  for (LONG* side : {&area.left, &area.top, &area.right, &area.bottom}) *side = source.get<LONG>();
  return area;
}

}  // namespace platform
