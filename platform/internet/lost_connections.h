#pragma once

namespace platform {

// A line that goes takes its address along, and what was connected from there would wait in vain:
// mail, files and pages. Ends such connections of this program, as if the peer had broken them off.
// Returns at once. The host needs a moment to take the address away.
void endLostConnections();

}  // namespace platform
