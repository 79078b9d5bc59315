#include "platform/shell/help_file.h"

#include "platform/kernel/files/files.h"
#include "platform/kernel/letters.h"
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

namespace {

// The lines of a topic, or of the one that it names with "Same=".
std::vector<std::string> linesOf(const std::string& file, DWORD number) {
  constexpr DWORD longestTopic = 32767;
  const std::string section = number == 0 ? "Contents" : std::to_string(number);
  std::vector<char> text(longestTopic);
  GetPrivateProfileSection(section.c_str(), text.data(), longestTopic, file.c_str());
  std::vector<std::string> lines;
  for (const char* line = text.data(); *line; line += std::strlen(line) + 1)
    if (*line != ';') lines.emplace_back(line);
  return lines;
}

// What stands behind the key, if the line begins with it.
std::optional<std::string> valueOf(const std::string& line, std::string_view key) {
  if (!equalIgnoringCase(std::string_view(line).substr(0, key.size()), key)) return {};
  return line.substr(key.size());
}

DWORD numberOf(const std::string& text) {
  return static_cast<DWORD>(std::strtoul(text.c_str(), nullptr, 10));
}

std::string titleOf(const std::vector<std::string>& lines) {
  for (const std::string& line : lines)
    if (const auto title = valueOf(line, "Title=")) return *title;
  return {};
}

}  // namespace

std::optional<HelpTopic> readHelpTopic(const std::string& file, DWORD number) {
  std::vector<std::string> lines = linesOf(file, number);
  if (lines.size() == 1)
    if (const auto same = valueOf(lines.front(), "Same=")) lines = linesOf(file, numberOf(*same));
  if (lines.empty()) return {};
  HelpTopic topic;
  topic.title = titleOf(lines);
  for (const std::string& line : lines) {
    if (const auto link = valueOf(line, "See=")) {
      const DWORD other = numberOf(*link);
      topic.links.push_back({other, titleOf(linesOf(file, other))});
    } else if (!valueOf(line, "Title=")) {
      topic.paragraphs.push_back(line);
    }
  }
  return topic;
}

}  // namespace platform::shell
