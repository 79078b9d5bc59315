// Times as the person's clock showed them. The mail store keeps them in UTC.
#pragma once

#include "platform/classlib/classlib.h"

// By the rule of that day, which may not be today's: winter and summer.
EXPORTED COleDateTime toLocalTime(const COleDateTime& utc);
