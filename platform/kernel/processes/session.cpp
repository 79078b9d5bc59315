#include "platform/kernel/processes/session.h"

#include <pwd.h>
#include <stdlib.h>
#include <sys/stat.h>
#include <unistd.h>

namespace platform {
namespace {

// `usual` lies below the home folder.
std::string folderOfPerson(const char* variable, const char* usual) {
  const char* const chosen = getenv(variable);
  if (chosen && *chosen == '/') return chosen;
  const char* home = getenv("HOME");
  if (!home || *home != '/') {
    const passwd* user = getpwuid(geteuid());
    home = user && user->pw_dir ? user->pw_dir : "/";
  }
  return std::string(home) + usual;
}

constexpr char usualDesktop[] = "quorvanta/desktop";

// The usual one is no choice: what the desktop program starts is told its place.
std::string choiceOfUser() {
  const char* desktop = getenv("QUORVANTA_DESKTOP");
  return desktop && desktop != hostData(usualDesktop) ? desktop : "";
}

std::string chosenFolder() {
  const std::string choice = choiceOfUser();
  if (choice.starts_with('/')) return choice.substr(0, choice.find_last_not_of('/') + 1);
  // A name is a plain one: it must not lead out of the data folder.
  const bool plain = !choice.empty() && choice.find('/') == std::string::npos && choice[0] != '.';
  return plain ? hostData("quorvanta/") + choice : hostData(usualDesktop);
}

std::string makeSessionFolder() {
  const std::string folder = chosenFolder();
  std::error_code ignored;
  std::filesystem::create_directories(std::filesystem::path(folder).parent_path(), ignored);
  mkdir(folder.c_str(), 0700);
  // Whoever names a shared folder such as /tmp must not close it to others.
  struct stat status;
  const bool own = stat(folder.c_str(), &status) == 0 && status.st_uid == geteuid();
  if (own && !(status.st_mode & S_ISVTX)) chmod(folder.c_str(), 0700);
  for (const char* part : {"/run", "/drives"}) mkdir((folder + part).c_str(), 0700);
  return folder;
}

}  // namespace

const std::string& sessionFolder() {
  // Never destroyed: threads may still ask while the process ends.
  static const std::string& folder = *new std::string(makeSessionFolder());
  return folder;
}

const std::string& desktopsFolder() {
  static const std::string& folder = *new std::string([] {
    const std::filesystem::path own = std::filesystem::canonical(sessionFolder());
    // One that was put elsewhere stands alone.
    return (choiceOfUser().starts_with('/') ? own : own.parent_path()).string();
  }());
  return folder;
}

bool isPersonsDesktop() {
  const char* const wish = getenv("QUORVANTA_HOST_PLACES");
  return wish ? std::string_view(wish) == "1" : choiceOfUser().empty();
}

std::string hostSettings(const std::string& relativePath) {
  return folderOfPerson("XDG_CONFIG_HOME", "/.config") + "/" + relativePath;
}
std::string hostData(const std::string& relativePath) {
  return folderOfPerson("XDG_DATA_HOME", "/.local/share") + "/" + relativePath;
}

std::string sessionFile(const std::string& relativePath) {
  return sessionFolder() + "/" + relativePath;
}

}  // namespace platform
