#include "suite/postview/widgets/date_text.h"

#include "platform/kernel/kernel.h"
#include "suite/postview/resource.h"

CString FormatDateTime(const COleDateTime& time, BOOL withDate, BOOL withTime) {
  if (!withDate && !withTime) return CString();
  if (time.GetStatus() != COleDateTime::valid) {
    CString none;
    none.LoadString(IDS_NO_DATE);
    return none;
  }
  return time.Format((withDate ? 0 : VAR_TIMEVALUEONLY) | (withTime ? 0 : VAR_DATEVALUEONLY));
}

CString FormatDateTimeAsLocal(const COleDateTime& utc, BOOL withDate, BOOL withTime) {
  return FormatDateTime(ToLocalTime(utc), withDate, withTime);
}

static COleDateTimeSpan GetTimeBias() {
  TIME_ZONE_INFORMATION zone{};
  const BOOL isSummer = GetTimeZoneInformation(&zone) == TIME_ZONE_ID_DAYLIGHT;
  return {0, 0, zone.Bias + (isSummer ? zone.DaylightBias : 0), 0};
}

COleDateTime ToLocalTime(const COleDateTime& utc) { return utc - GetTimeBias(); }
COleDateTime ToUtcTime(const COleDateTime& local) { return local + GetTimeBias(); }
