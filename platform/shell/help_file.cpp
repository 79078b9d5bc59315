#include "platform/shell/help_file.h"

#include <vector>

#include "platform/kernel/ansi.h"
#include "platform/kernel/files/files.h"
#include "platform/kernel/modules/module_object.h"
#include "platform/kernel/profile.h"

namespace platform::shell {

std::string findHelpFile(const std::string& name) {
  if (name.empty()) return {};
  if (name.find('\\') != std::string::npos) return isFile(name) ? name : std::string();
  char windows[MAX_PATH] = "";
  GetWindowsDirectory(windows, sizeof windows);
  for (const std::string& folder :
       {folderOf(programModule()->path()), std::string(windows) + "\\Help", std::string(windows)}) {
    if (isFile(folder + "\\" + name)) return folder + "\\" + name;
  }
  return {};
}

std::optional<HelpTopic> readHelpTopic(const std::string& file, DWORD number) {
  constexpr DWORD longestTopic = 32767;
  const std::string section = number == 0 ? "Contents" : std::to_string(number);
  std::vector<char> lines(longestTopic);
  if (GetPrivateProfileSection(section.c_str(), lines.data(), longestTopic, file.c_str()) == 0)
    return {};
  HelpTopic topic;
  for (const char* line = lines.data(); *line; line += std::strlen(line) + 1) {
    const std::string_view text = line;
    if (equalIgnoringCase(text.substr(0, 6), "Title="))
      topic.title = text.substr(6);
    else
      topic.text += (topic.text.empty() ? "" : "\n") + std::string(text);
  }
  return topic;
}

}  // namespace platform::shell
