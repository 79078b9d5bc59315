// How long tests wait for what must come, in milliseconds: long enough for a busy machine under a
// checker, so only a fault uses it up.
#pragma once

#include "platform/kernel/types.h"

#ifdef __SANITIZE_THREAD__
inline constexpr DWORD patience = 250'000;
#else
inline constexpr DWORD patience = 100'000;
#endif
