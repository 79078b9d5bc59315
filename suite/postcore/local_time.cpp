/*
 * Turns UTC into local time with the offset in force now.
 */
#include "suite/postcore/local_time.h"

#include "platform/kernel/kernel.h"

COleDateTime UtcToLocalDateTime(const COleDateTime& utc) {
  TIME_ZONE_INFORMATION zone{};
  const BOOL isSummer = GetTimeZoneInformation(&zone) == TIME_ZONE_ID_DAYLIGHT;
  // For -60 and -60 this is -120; subtracting it adds two hours.
  const LONG minutes = zone.Bias + (isSummer ? zone.DaylightBias : 0);
  return utc - COleDateTimeSpan(0, 0, minutes, 0);
}
