// Layer-internal: finds help files and their topics.
#pragma once

#include <optional>
#include <string>

#include "platform/kernel/types.h"

namespace platform::shell {

struct HelpTopic {
  std::string title;
  std::string text;
};

// A name without a folder lies beside the program or in the Windows help folder.
std::string findHelpFile(const std::string& name);
// The topic with this number; 0 is the contents.
std::optional<HelpTopic> readHelpTopic(const std::string& file, DWORD number);

}  // namespace platform::shell
