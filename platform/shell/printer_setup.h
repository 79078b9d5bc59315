// Where the host's printers are added and changed.
#pragma once

namespace platform {

// Opens the host's own window for it; false when the host has none.
bool openPrinterSetup();

}  // namespace platform
