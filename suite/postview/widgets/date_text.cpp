/*
 * Turns times into display text, moving UTC to local time first where asked.
 */
#include "suite/postview/widgets/date_text.h"

#include "suite/postcore/store/local_time.h"
#include "suite/postview/resource.h"

CString FormatDateTime(const COleDateTime& time, BOOL withDate, BOOL withTime) {
  // Comes before the validity check, so even an invalid time gives an empty text here.
  if (!withDate && !withTime) return CString();
  if (time.GetStatus() != COleDateTime::valid) {
    CString none;
    none.LoadString(IDS_NO_DATE);
    return none;
  }
  return time.Format((withDate ? 0 : VAR_TIMEVALUEONLY) | (withTime ? 0 : VAR_DATEVALUEONLY));
}

CString FormatDateTimeAsLocal(const COleDateTime& utc, BOOL withDate, BOOL withTime) {
  return FormatDateTime(toLocalTime(utc), withDate, withTime);
}
