// Library-internal: the care of the registry's file. All of it is done with the opening lock held.
#pragma once

#include <sqlite3.h>

#include <string>

#include "platform/kernel/files/host_file.h"

namespace platform::registry {

// Only one program at a time opens, makes, copies or replaces the file.
class OpeningLock {
 public:
  OpeningLock();

 private:
  const HostLock lock_;
};

// Registers this program as a user of the registry until it ends. True when nobody else is one and
// it wasn't yet: the registry begins to be used again.
bool enterAsFirstUser();

// Keeps the registry as it is now, in case that it is damaged before the next start.
void keepCopy(sqlite3* connection);
bool hasCopy();

// False when the file's first page says what no registry file says. SQLite takes some of that for a
// file of another kind, which it reads but won't write, or won't read. True for one that is empty.
bool hasSoundHeader(sqlite3* connection);

// Puts a successor with all that can be saved in the place of a damaged file, which is kept under
// another name. The user is told. Throws when it can't be done; all is as it was then.
void replaceDamaged(const std::string& reason);
// Ends a replacement during which the program died.
void finishReplacing();

void logEvent(const std::string& line);

}  // namespace platform::registry
