// Library-internal: operations on a key and all that is below it. Results are system error codes.
#pragma once

#include "platform/registry/registry.h"

// Adds the values and keys of `source` to `target`, in their order. Stops at the first failure.
[[nodiscard]] LONG copyRegistryTree(HKEY source, HKEY target);
// Deletes all values and keys below the key.
[[nodiscard]] LONG emptyRegistryKey(HKEY key);
