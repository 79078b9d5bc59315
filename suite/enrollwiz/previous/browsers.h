// Browsers of other firms that are set up for a new account.
#pragma once

#include "platform/kernel/types.h"

namespace enrollwiz {

// `kinds`: selectNetscape, selectInternetExplorer. False when there is no install engine.
bool ReconfigureBrowsers(bool ask, DWORD kinds);

}  // namespace enrollwiz
