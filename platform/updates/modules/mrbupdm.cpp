// The managed mode, as programs switch it.
#include "platform/updates/managed_line.h"

int mrbManagedStart(const ManagedUpdates* mode) {
  if (!mode) return updateFailed;
  updates::ManagedLine::shared().start(*mode);
  return 0;
}

void mrbManagedStop() { updates::ManagedLine::shared().stop(); }
