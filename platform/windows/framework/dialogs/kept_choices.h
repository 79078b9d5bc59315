// What the common dialogs remember for the next time, of each person.
#pragma once

#include <string>

namespace platform {

std::string keptChoice(const std::string& name);  // empty: none yet
void keepChoice(const std::string& name, const std::string& value);

}  // namespace platform
