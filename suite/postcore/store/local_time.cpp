/*
 * Turns UTC into local time through a count of seconds since 1970; invalid times come back as they
 * are.
 */
#include "suite/postcore/store/local_time.h"

#include <cmath>

COleDateTime toLocalTime(const COleDateTime& utc) {
  if (utc.GetStatus() != COleDateTime::valid) return utc;
  const COleDateTime begin(1970, 1, 1, 0, 0, 0);
  return COleDateTime(static_cast<std::time_t>(std::llround((utc - begin).GetTotalSeconds())));
}
