#include "tests/journeys/provider.h"

#include <signal.h>
#include <spawn.h>
#include <sys/wait.h>

#include <filesystem>
#include <fstream>

#include "platform/kernel/files/host_file.h"
#include "tests/suite/setup/programs.h"

// Where tools/start looks for one that plays already, under the lock that it would take itself.
Provider::Provider()
    : folder_(std::getenv("HOME") + std::string("/.local/share/quorvanta-provider")) {
  std::filesystem::create_directories(folder_);
  const std::string command = "exec flock --no-fork " + folder_ + "/lock " PROVIDER " --folder " +
                              folder_ + " --told " + services() +
                              " --medium " MEDIUM "/ACCESS >/dev/null";
  const char* const arguments[] = {"sh", "-c", command.c_str(), nullptr};
  posix_spawnp(&process_, "sh", nullptr, nullptr, const_cast<char**>(arguments), environ);
  EXPECT_TRUE(setup_test::waitFor([&] { return std::filesystem::exists(services()); }))
      << "no provider";
}

Provider::~Provider() {
  ::kill(process_, SIGTERM);
  waitpid(process_, nullptr, 0);
}

std::string Provider::placeOf(const std::string& service) const {
  std::ifstream file(services());
  for (std::string line; std::getline(file, line);)
    if (line.starts_with(service + "=")) return line.substr(service.size() + 1);
  return {};
}

std::string Provider::mailOf(const std::string& mailbox) const {
  std::string all;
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
  std::filesystem::rename(name, name + ".eml");
}
