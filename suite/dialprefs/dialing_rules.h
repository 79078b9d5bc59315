// Library-internal: what the pages about dialing share.
#pragma once

#include "suite/dialprefs/location_page.h"

namespace dialprefs {

// The usual codes that turn off call waiting, and those of all locations.
void fillCallWaitingCodes(CComboBox& box);

// Of a location that wants area codes to be dialed always.
CAreaCodeRule alwaysDialRule(const CString& areaCode);
// Of one whose calls to the access numbers are long-distance calls.
CAreaCodeRule longDistanceRule(const CString& areaCode);

}  // namespace dialprefs
