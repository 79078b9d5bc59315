// The desktop's own windows for what the host sets.
#pragma once

namespace platform {

// They are false where the desktop has none.
bool openPrinterSetup();
bool openNetworkSetup();

}  // namespace platform
