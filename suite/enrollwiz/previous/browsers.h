// Browsers of other firms that are set up for a new account.
#pragma once

#include "platform/kernel/types.h"

namespace enrollwiz {

// `kinds`: selectNetscape, selectInternetExplorer. 1, or E_FAIL when there is no install engine.
LONG ReconfigureBrowsers(bool ask, DWORD kinds);

}  // namespace enrollwiz
