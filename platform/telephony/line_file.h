// Library-internal: reads "C:\WINDOWS\LINES.INI" (described in lines.h).
#pragma once

#include <string>
#include <utility>
#include <vector>

#include "platform/desktop/telephony_protocol.h"

namespace platform {

inline constexpr char lineFile[] = "LINES.INI";

// The lines "name=value" of a section, without blanks around either.
std::vector<std::pair<std::string, std::string>> lineFileSection(const char* section);
// The parts between commas, without blanks around them.
std::vector<std::string> commaParts(const std::string& text);

// What the line plays for a dialed number.
struct LineScript {
  std::string text;  // tells one script from another
  std::vector<std::vector<LineStep>> outcomes;
};
LineScript lineScriptFor(const std::string& dialedNumber);

}  // namespace platform
