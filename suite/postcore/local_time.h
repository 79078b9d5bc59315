// The store keeps all times in UTC; the person reads them in local time, as it holds today.
#pragma once

#include "platform/classlib/classlib.h"

COleDateTime UtcToLocalDateTime(const COleDateTime& utc);
