/*
 * Runs the provider as a child process and exchanges addresses and mail with it through files in
 * one folder. The constructor waits for the file of services, from which placeOf then reads.
 * Letters are written to and read from a mailbox folder directly, without asking the process. The
 * destructor ends the child and waits for it.
 */
#include "tests/journeys/provider.h"

#include <fcntl.h>
#include <signal.h>
#include <spawn.h>
#include <sys/wait.h>

#include <filesystem>
#include <fstream>
#include <stdexcept>

#include "platform/kernel/files/host_file.h"
#include "tests/suite/setup/programs.h"

// Where tools/start looks for one that plays already, under the lock that it would take itself.
Provider::Provider()
    : folder_(std::getenv("HOME") + std::string("/.local/share/quorvanta-provider")) {
  std::filesystem::create_directories(folder_);
  const std::string lock = folder_ + "/lock", told = services();
  // With --no-fork, flock turns into the provider instead of starting it, so process_ is the
  // provider's own id and the destructor's SIGTERM reaches it.
  const char* const arguments[] = {"flock",    "--no-fork",      lock.c_str(), PROVIDER,
                                   "--folder", folder_.c_str(),  "--told",     told.c_str(),
                                   "--medium", MEDIUM "/ACCESS", nullptr};
  posix_spawn_file_actions_t silence;
  posix_spawn_file_actions_init(&silence);
  posix_spawn_file_actions_addopen(&silence, STDOUT_FILENO, "/dev/null", O_WRONLY, 0);
  posix_spawnp(&process_, "flock", &silence, nullptr, const_cast<char**>(arguments), environ);
  posix_spawn_file_actions_destroy(&silence);
  const auto hasEnded = [&] { return waitpid(process_, nullptr, WNOHANG) == process_; };
  bool ended = false;
  setup_test::waitFor([&] { return std::filesystem::exists(services()) || (ended = hasEnded()); });
  // The child has been reaped by now. A constructor that throws runs no destructor, so its old id
  // isn't signalled again.
  if (ended) throw std::runtime_error("the provider doesn't start; it has said why");
}

Provider::~Provider() {
  ::kill(process_, SIGTERM);
  waitpid(process_, nullptr, 0);
}

std::string Provider::placeOf(const std::string& service) const {
  // The "=" belongs to the comparison: without it, REGISTRATION would also match a line that
  // begins with REGISTRATION_KEY.
  std::ifstream file(services());
  for (std::string line; std::getline(file, line);)
    if (line.starts_with(service + "=")) return line.substr(service.size() + 1);
  return {};
}

std::string Provider::mailOf(const std::string& mailbox) const {
  std::string all;
  // For a mailbox that has no folder yet this takes the error instead of an exception, and the
  // result is empty text.
  std::error_code missing;
  for (const auto& entry :
       std::filesystem::directory_iterator(folder_ + "/mail/" + mailbox, missing))
    if (entry.path().extension() == ".eml")
      all += platform::readHostFile(entry.path()).value_or("");
  return all;
}

void Provider::deliver(const std::string& mailbox, const std::string& from,
                       const std::string& subject, const std::string& text) {
  const std::string place = folder_ + "/mail/" + mailbox;
  std::filesystem::create_directories(place);
  const std::string name = place + "/" + std::to_string(++count_);
  std::ofstream(name) << "From: " << from << "@quorvanta.example\r\nTo: " << mailbox
                      << "@quorvanta.example\r\nSubject: " << subject
                      << "\r\nDate: Fri, 1 Jan 2027 10:00:00 +0000\r\nMessage-ID: <" << count_
                      << "@quorvanta.example>\r\n\r\n"
                      << text << "\r\n";
  // The letter gets its ending once it is completely written and closed, so mailOf, which looks
  // for .eml, doesn't meet half a letter.
  std::filesystem::rename(name, name + ".eml");
}
