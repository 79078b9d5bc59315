// This test program again, running one of its disabled tests: on the same desktop, or on that of
// another session's folder.
#pragma once

#include <spawn.h>
#include <sys/wait.h>

#include <filesystem>
#include <string>

#include "platform/kernel/processes/host_environment.h"

class OtherProgram {
 public:
  explicit OtherProgram(const std::string& test,
                        const std::string& session = getenv("QUORVANTA_DESKTOP")) {
    platform::setHostVariable("QUORVANTA_TEST_DESKTOP", session);
    std::string filter = "--gtest_filter=" + test, disabled = "--gtest_also_run_disabled_tests";
    std::string name = std::filesystem::read_symlink("/proc/self/exe");
    char* arguments[] = {name.data(), filter.data(), disabled.data(), nullptr};
    posix_spawn(&process_, name.c_str(), nullptr, nullptr, arguments, environ);
    platform::removeHostVariable("QUORVANTA_TEST_DESKTOP");
  }
  OtherProgram(const OtherProgram&) = delete;
  OtherProgram& operator=(const OtherProgram&) = delete;
  ~OtherProgram() { kill(); }

  int end() {
    int status = -1;
    if (process_ > 0) waitpid(std::exchange(process_, 0), &status, 0);
    return status;
  }
  // As a host does when its session ends.
  void askToEnd() { ::kill(process_, SIGTERM); }
  void kill() {
    if (process_ <= 0) return;
    ::kill(process_, SIGKILL);
    end();
  }

 private:
  pid_t process_ = 0;
};
