// How a modem is to call. Kept for each modem by its name, in "C:\WINDOWS\LINES.INI" (see lines.h).
#pragma once

#include <string>

#include "platform/kernel/types.h"

namespace platform {

struct ModemSettings {
  DWORD speed = 115200;  // between the computer and the modem, in bits per second
  DWORD volume = 1;      // of its speaker, until the call stands: 0 is silent, 3 loud
  bool waitsForDialTone = true;
  std::string commands = {};  // further ones of the person's own, sent before each call
};
ModemSettings modemSettings(const std::string& modem);
void setModemSettings(const std::string& modem, const ModemSettings& settings);

}  // namespace platform
