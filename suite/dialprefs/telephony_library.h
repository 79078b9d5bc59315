// Library-internal: the telephony functions of Windows, looked up when they are first needed. Where
// there is no telephony, all of them give 0x80000049.
#pragma once

#include "platform/telephony/tapi.h"

namespace dialprefs::telephony {

LONG initialize(LPHLINEAPP application, HINSTANCE instance, LINECALLBACK callback, LPCSTR name,
                LPDWORD deviceCount);
LONG shutdown(HLINEAPP application);
LONG translateDialog(HLINEAPP application, DWORD device, DWORD version, HWND owner, LPCSTR address);

}  // namespace dialprefs::telephony
