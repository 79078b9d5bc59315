// Library-internal: how one modem calls, and where it is plugged in.
#pragma once

#include "platform/telephony/devices.h"
#include "platform/telephony/modem/modem_settings.h"

namespace platform {

// False when they stay as they are.
bool showModemSettings(HWND owner, Device& modem, ModemSettings& settings);

// A choice of this computer's ports, with one that is named already.
void fillPorts(HWND combo, const std::vector<std::string>& ports, const std::string& chosen);

}  // namespace platform
