// An application that brought this system along for itself takes it away again: the programs of the
// system, the registry with the person's accounts, and the key to their passwords.
#pragma once

namespace platform {

// It goes when the last program has ended, unless another application is installed by then.
void giveUpSystem();
// For who installs one after all.
void keepSystem();
// The desktop program's last act.
void removeGivenUpSystem();

}  // namespace platform
