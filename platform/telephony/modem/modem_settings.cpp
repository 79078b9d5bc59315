/*
 * Loads and stores the settings of one modem as a section of the line file, through the Windows
 * profile functions. Both directions build the section name in the same way and use the same four
 * keys, so a key changed in one has to change in the other.
 */
#include "platform/telephony/modem/modem_settings.h"

#include "platform/kernel/kernel.h"
#include "platform/kernel/profile.h"
#include "platform/telephony/line_file.h"

namespace platform {
namespace {

constexpr DWORD loudest = 3;

std::string sectionOf(const std::string& modem) { return "Modem " + modem; }

}  // namespace

ModemSettings modemSettings(const std::string& modem) {
  const std::string section = sectionOf(modem);
  const auto number = [&section](const char* name, DWORD usual) {
    return GetPrivateProfileInt(section.c_str(), name, static_cast<INT>(usual), lineFile);
  };
  // Its initial values serve as the defaults: what the file lacks stays as the struct has it.
  ModemSettings settings;
  settings.speed = number("Speed", settings.speed);
  // A "Volume=9" written by hand becomes 3.
  settings.volume = std::min(number("Volume", settings.volume), loudest);
  settings.waitsForDialTone = number("DialTone", settings.waitsForDialTone) != 0;
  // Holds 255 characters and the closing zero; a longer text is cut there.
  char commands[256] = "";
  GetPrivateProfileString(section.c_str(), "Commands", "", commands, sizeof commands, lineFile);
  settings.commands = commands;
  return settings;
}

void setModemSettings(const std::string& modem, const ModemSettings& settings) {
  const std::string section = sectionOf(modem);
  const auto put = [&section](const char* name, const std::string& value) {
    WritePrivateProfileString(section.c_str(), name, value.c_str(), lineFile);
  };
  put("Speed", std::to_string(settings.speed));
  put("Volume", std::to_string(settings.volume));
  put("DialTone", settings.waitsForDialTone ? "1" : "0");
  put("Commands", settings.commands);
}

}  // namespace platform
