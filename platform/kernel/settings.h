// What all programs of the desktop share: drives, shown folders, the Windows version. One small
// INI file on the host; each program reads it again when another has changed it.
#pragma once

#include <functional>
#include <memory>

#include "platform/kernel/initialization_text.h"

namespace platform {

// Never null. The same object as long as nothing changed, so that callers can keep what they
// made of it.
std::shared_ptr<const IniText> desktopSettings();
bool changeDesktopSettings(const std::function<void(IniText&)>& change);

}  // namespace platform
