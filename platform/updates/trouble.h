// Library-internal: how work on a channel ends early. Thrown inside the library only.
#pragma once

#include <string>

#include "platform/updates/update_client.h"

namespace updates {

// The caller hears of it as this notice.
struct Trouble {
  WORD notice;
  std::string text = {};
};
struct StoppedByCaller {};
struct LineTooBusy {};
struct CalledFromCallback {};  // a callback wanted work that its session is in the middle of

}  // namespace updates
