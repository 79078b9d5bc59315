// Times as the person reads them. The mail store keeps them in UTC.
#pragma once

#include "platform/classlib/classlib.h"

// By the person's own settings; "None" for an invalid one.
CString FormatDateTime(const COleDateTime& time, BOOL withDate, BOOL withTime);
CString FormatDateTimeAsLocal(const COleDateTime& utc, BOOL withDate, BOOL withTime);

// By the rule that holds today, not at the time itself.
COleDateTime ToLocalTime(const COleDateTime& utc);
COleDateTime ToUtcTime(const COleDateTime& local);
