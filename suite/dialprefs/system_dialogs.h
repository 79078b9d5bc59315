// Library-internal: settings that belong to Windows.
#pragma once

#include "platform/windows/framework/framework.h"

namespace dialprefs {

// The system's dialing properties for the current location and a number in canonical form. 0, or a
// telephony error.
LONG showDialingProperties(CWnd& owner, const CString& number);

}  // namespace dialprefs
