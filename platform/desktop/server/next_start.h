// A restart of Windows takes place when the last program has ended: what waits for the next start
// is done then.
#pragma once

namespace platform {

// Tests, which look at what waits, switch it off with QUORVANTA_NEXT_START=0.
bool isNextStartWanted();
void beginNextStart();
// After a start that was cut off, no program may meet files that are half replaced.
void goOnWithStart();

}  // namespace platform
