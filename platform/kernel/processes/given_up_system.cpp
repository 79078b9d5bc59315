/*
 * Takes the system's files away once an application has given it up. giveUpSystem leaves a mark,
 * keepSystem withdraws it, and removeGivenUpSystem acts on it when no program is installed any
 * more.
 */
#include "platform/kernel/processes/given_up_system.h"

#include <unistd.h>

#include <algorithm>
#include <filesystem>

#include "platform/kernel/files/host_file.h"
#include "platform/kernel/processes/session.h"

namespace platform {
namespace {

namespace fs = std::filesystem;

std::string markFile() { return sessionFile("given-up"); }

bool hasFiles(const fs::path& folder) {
  std::error_code error;
  const fs::recursive_directory_iterator files(folder, error);
  // A missing folder has no files. Any other error counts as having some, so that what can't be
  // read isn't deleted.
  if (error) return error != std::errc::no_such_file_or_directory;
  return std::any_of(begin(files), end(files),
                     [](const fs::directory_entry& entry) { return !entry.is_directory(); });
}

// What the person keeps on the drive stays.
constexpr const char* partsOfDrive[] = {"Windows",
                                        "Temp",
                                        "Program Files",
                                        "Documents and Settings/All Users/Start Menu",
                                        "Documents and Settings/User/Application Data",
                                        "Documents and Settings/User/Cookies",
                                        "Documents and Settings/User/Local Settings"};

}  // namespace

// The file is empty because its existence is the whole message.
void giveUpSystem() { replaceHostFile(markFile(), "", 0600); }

void keepSystem() { ::unlink(markFile().c_str()); }

void removeGivenUpSystem() {
  std::error_code error;
  const fs::path drive = sessionFile("drives/c");
  // Removing the mark is also the test for it. It goes even if installed files then keep the
  // system, so a later removal needs a new mark.
  if (!fs::remove(markFile(), error) || hasFiles(drive / "Program Files")) return;
  for (const char* part : partsOfDrive) fs::remove_all(drive / part, error);
  std::vector<fs::path> files = {sessionFile("secrets.key"), sessionFile("launcher"),
                                 sessionFile("hosts")};
  // Names are collected first and removed afterwards, so the folder doesn't change while it is
  // being read.
  for (const auto& file : fs::directory_iterator(sessionFolder(), error))
    if (file.path().filename().string().starts_with("registry")) files.push_back(file.path());
  for (const fs::path& file : files) fs::remove(file, error);
  // The web engine makes folders there that stay empty.
  const fs::path empty = hostData("Quorvanta");
  if (!hasFiles(empty)) fs::remove_all(empty, error);
}

}  // namespace platform
