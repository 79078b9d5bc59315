#include "platform/shell/host/host_entry.h"

#include <QImage>
#include <algorithm>
#include <cctype>
#include <cstring>

#include "platform/kernel/files/host_file.h"
#include "platform/kernel/processes/session.h"
#include "platform/windows/painting/icons.h"
#include "platform/windows/painting/surface.h"

namespace platform::shell {
namespace {

std::string escaped(const std::string& text, std::string_view special) {
  std::string result;
  for (const char letter : text) {
    if (special.find(letter) != special.npos) result += '\\';
    result += letter;
  }
  return result;
}

bool isPlain(const std::string& word) {
  return !word.empty() && std::ranges::all_of(word, [](char letter) {
    return std::isalnum(static_cast<unsigned char>(letter)) || std::strchr("/._-+", letter);
  });
}

// What is within quotes has its own escapes, and the line has them once more.
std::string commandLineOf(const std::vector<std::string>& command) {
  std::string line;
  for (const std::string& word : command) {
    if (!line.empty()) line += ' ';
    if (word == addressWord || word == filesWord || isPlain(word)) {
      line += word;
      continue;
    }
    std::string quoted = escaped(word, "\"`$\\");
    for (std::size_t at = quoted.find('%'); at != quoted.npos; at = quoted.find('%', at + 2))
      quoted.insert(at, "%");
    line += '"' + quoted + '"';
  }
  return line;
}

}  // namespace

std::string HostEntry::text() const {
  std::string text = "[Desktop Entry]\nType=Application\nVersion=1.0\n";
  const auto add = [&text](const std::string& key, std::string value) {
    std::erase(value, '\n');
    if (!value.empty()) text += key + "=" + escaped(value, "\\") + "\n";
  };
  add("Name", name);
  add("Exec", commandLineOf(starter.empty() ? launched(command)
                                            : std::vector<std::string>{starter, addressWord}));
  add("TryExec", launched(command).front());  // else it is no entry
  add("Path", folder);
  add("Icon", icon);
  for (const auto& [key, value] : more) add(key, value);
  return text;
}

std::vector<std::string> launched(std::vector<std::string> command) {
  std::error_code error;
  const std::string launcher = sessionFile("launcher");
  // Also where it leads nowhere any more, since the host has removed what it belongs to.
  if (std::filesystem::exists(std::filesystem::symlink_status(launcher, error)))
    command.insert(command.begin(), launcher);
  return command;
}

std::string scriptLine(const std::vector<std::string>& command) {
  std::string text;
  for (const std::string& word : launched(command)) {
    std::string quoted = word;
    for (std::size_t at = quoted.find('\''); at != quoted.npos; at = quoted.find('\'', at + 4))
      quoted.replace(at, 1, "'\\''");
    text += word == addressWord || word == filesWord ? "\"$@\" " : "'" + quoted + "' ";
  }
  return text + "\n";
}

std::string makeStarter(const std::string& name, const std::vector<std::string>& command,
                        const std::string& before) {
  const std::string text = "#!/bin/sh\n" + before + scriptLine(command) +
                           "[ $? -lt 126 ]  # else it could not be started\n";
  const std::string file = sessionFile(name);
  return readHostFile(file) == text || replaceHostFile(file, text, 0700) ? file : std::string();
}

std::string hostIcon(const std::string& file, int index, const std::string& name) {
  const std::string folder = sessionFile("icons"), path = folder + "/" + name + ".png";
  HICON icon;
  if (ExtractIconEx(file.c_str(), index, &icon, nullptr, 1) == 0 || !icon) return {};
  const QImage picture = imageOf(icon, hostIconSize);
  DestroyIcon(icon);
  std::error_code ignored;
  std::filesystem::create_directory(folder, ignored);
  return picture.save(QString::fromStdString(path)) ? path : std::string();
}

}  // namespace platform::shell
