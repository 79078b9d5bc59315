// Layer-internal: finds help files and their topics.
#pragma once

#include <optional>
#include <string>
#include <vector>

#include "platform/kernel/types.h"

namespace platform::shell {

struct HelpLink {
  DWORD topic = 0;
  std::string title;
};

struct HelpTopic {
  std::string title;
  std::vector<std::string> paragraphs;
  std::vector<HelpLink> links;  // to other topics of the file
};

// A name without a folder lies beside the program or in the Windows help folder.
std::string findHelpFile(const std::string& name);
// The topic with this number; 0 is the contents.
std::optional<HelpTopic> readHelpTopic(const std::string& file, DWORD number);

}  // namespace platform::shell
