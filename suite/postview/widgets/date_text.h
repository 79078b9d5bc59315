// Times as the person reads them. The mail store keeps them in UTC.
#pragma once

#include "platform/classlib/classlib.h"

// By the person's own settings; "None" for an invalid one.
CString FormatDateTime(const COleDateTime& time, BOOL withDate, BOOL withTime);
CString FormatDateTimeAsLocal(const COleDateTime& utc, BOOL withDate, BOOL withTime);
