// The provider's registration server (tools/registration_server) as a program beside the test.
#pragma once

#include <signal.h>
#include <sys/wait.h>
#include <unistd.h>

#include <filesystem>
#include <fstream>
#include <sstream>

#include "platform/kernel/processes/session.h"
#include "suite/basekit/registry/stored_value.h"

class RegistrationServer {
 public:
  explicit RegistrationServer(std::vector<std::string> options = {})
      : folder_(platform::sessionFile("registration")) {
    std::filesystem::remove_all(folder_);
    options.insert(options.begin(), {REGISTRATION_SERVER, "--folder", folder_});
    std::vector<char*> arguments;
    for (std::string& option : options) arguments.push_back(option.data());
    arguments.push_back(nullptr);
    int ends[2];
    if (::pipe(ends) != 0) return;
    process_ = ::fork();
    if (process_ == 0) {
      ::dup2(ends[1], STDOUT_FILENO);
      ::close(ends[0]);
      ::close(ends[1]);
      ::execv(arguments[0], arguments.data());
      ::_exit(127);
    }
    ::close(ends[1]);
    // The whole line: the server may write it in pieces.
    FILE* const output = ::fdopen(ends[0], "r");
    char text[300] = "";
    if (std::fgets(text, sizeof text, output)) {
      std::string key;
      std::istringstream(text) >> port_ >> key;
      // As tools/start tells the suite.
      basekit::noteValue(HKEY_LOCAL_MACHINE, basekit::dialerKey, "AltRegServerKey", CString(key));
    }
    std::fclose(output);
  }
  ~RegistrationServer() {
    if (process_ <= 0) return;
    ::kill(process_, SIGTERM);
    ::waitpid(process_, nullptr, 0);
  }
  RegistrationServer(const RegistrationServer&) = delete;
  RegistrationServer& operator=(const RegistrationServer&) = delete;

  WORD port() const { return port_; }
  // A whole session, once the server is done with it; empty after ten seconds.
  std::string endedSession(int number) const {
    for (int tries = 0; tries < 1000; ++tries) {
      const std::string text = session(number);
      if (text.ends_with("- end\n")) return text;
      ::usleep(10'000);
    }
    return {};
  }
  // What was said in a session so far, the first is 1.
  std::string session(int number) const {
    char name[20];
    std::snprintf(name, sizeof name, "%04d.txt", number);
    return fileText("sessions/" + std::string(name));
  }
  std::string fileText(const std::string& name) const {
    std::ostringstream text;
    text << std::ifstream(folder_ + "/" + name).rdbuf();
    return text.str();
  }

 private:
  const std::string folder_;
  pid_t process_ = 0;
  WORD port_ = 0;
};
