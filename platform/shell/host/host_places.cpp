#include "platform/shell/host/host_places.h"

#include "platform/kernel/processes/program_start.h"
#include "platform/kernel/processes/session.h"

namespace platform::shell {

void fillHostPlaces() {
  if (!isPersonsDesktop()) return;
  fillHostMenu();
  fillHostAutostart();
  fillHostDefaults();
}

// Nobody tells of links that are deleted, and of what is written to the registry.
static const bool watches = [] {
  atProgramEnd(fillHostPlaces);
  return true;
}();

}  // namespace platform::shell
