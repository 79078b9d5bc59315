// Files whose latest additions the host may still hold in memory only. Waiting for the disk takes
// milliseconds, so nobody waits for each message: all additions are settled together before
// anything is taken away that they may be a copy of, here or on a mail server.
#pragma once

namespace platform::mail {

// The file is open under this number; it may be closed meanwhile.
void noteAddition(int file);
// False: the disk refused some of it.
bool settleAdditions();

}  // namespace platform::mail
