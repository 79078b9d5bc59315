// Programs that the host has asked to end need a moment for it. What a person opens meanwhile would
// find them there, leave its work to them and end: then nothing is open.
#pragma once

namespace platform {

// From noteOwnEnd on this program is on its way out, until its process is gone. A signal's handler
// may say so once all is prepared.
void prepareOwnEnd();
void noteOwnEnd();
// Not for what such a program starts itself.
void waitForEndingPrograms();

}  // namespace platform
