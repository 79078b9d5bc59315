#include "tests/realscreen/xserver.h"

#include <fcntl.h>
#include <poll.h>
#include <signal.h>
#include <stdlib.h>
#include <sys/prctl.h>
#include <sys/wait.h>
#include <unistd.h>

#include <chrono>
#include <thread>

#include "platform/kernel/processes/host_environment.h"
#include "tests/support/patience.h"

namespace {
pid_t windowManager = 0;

std::string missingProgram() {
  for (const std::string program : {"Xvfb", "openbox", "xdotool", "setxkbmap"})
    if (::system(("command -v " + program + " >/dev/null").c_str()) != 0) return program;
  return {};
}
}  // namespace

BusyWindowManager::BusyWindowManager() { ::kill(windowManager, SIGSTOP); }
BusyWindowManager::~BusyWindowManager() { ::kill(windowManager, SIGCONT); }

XServer::XServer() {
  if (const std::string program = missingProgram(); !program.empty()) {
    trouble_ = program + " is missing; ./check installs it";
    return;
  }
  int ends[2];
  if (::pipe(ends) != 0) {
    trouble_ = "no pipe";
    return;
  }
  ::fcntl(ends[0], F_SETFD, FD_CLOEXEC);
  start({"Xvfb", "-displayfd", std::to_string(ends[1]), "-screen", "0", "1024x768x24", "-nolisten",
         "tcp", "-noreset"},
        ends[1]);
  ::close(ends[1]);
  std::string number;
  pollfd waiting{ends[0], POLLIN, 0};
  char letter = 0;
  while (::poll(&waiting, 1, patience) > 0 && ::read(ends[0], &letter, 1) == 1 && letter != '\n')
    number += letter;
  ::close(ends[0]);
  if (number.empty()) {
    trouble_ = "Xvfb doesn't start";
    return;
  }
  platform::setHostVariable("DISPLAY", ":" + number);
  platform::setHostVariable("QT_QPA_PLATFORM", "xcb");
  // Else the toolkit would start a bus for this screen, and wait for it as long as any program runs
  // that the test has started meanwhile. Nobody answers there until a test wants it.
  platform::setHostVariable("DBUS_SESSION_BUS_ADDRESS",
                            "unix:abstract=quorvanta-test-" + std::to_string(::getpid()));
  platform::setHostVariable("LC_ALL", "C.UTF-8");  // accents are put together by the locale's rules
  if (start({"openbox", "--sm-disable"})) windowManager = processes_.back();
  const auto end = std::chrono::steady_clock::now() + std::chrono::milliseconds(patience);
  while (std::chrono::steady_clock::now() < end) {
    // A keyboard with dead keys, so that none has to be remapped while the program reads it.
    if (::system("xdotool get_num_desktops >/dev/null 2>&1 && setxkbmap us -variant intl") == 0)
      return;
    std::this_thread::sleep_for(std::chrono::milliseconds(25));
  }
  trouble_ = "openbox doesn't start";
}

XServer::~XServer() {
  for (auto process = processes_.rbegin(); process != processes_.rend(); ++process) {
    ::kill(*process, SIGTERM);
    ::waitpid(*process, nullptr, 0);
  }
}

bool XServer::start(const std::vector<std::string>& command, int keptFile) {
  std::vector<char*> words;
  for (const std::string& word : command) words.push_back(const_cast<char*>(word.c_str()));
  words.push_back(nullptr);
  const pid_t parent = ::getpid();
  const pid_t process = ::fork();
  if (process < 0) return false;
  if (process == 0) {
    ::prctl(PR_SET_PDEATHSIG, SIGTERM);  // also when the test crashes
    if (::getppid() != parent) ::_exit(1);
    const int nothing = ::open("/dev/null", O_RDWR);
    for (const int file : {0, 1, 2}) ::dup2(nothing, file);
    for (int file = 3; file < 256; ++file)
      if (file != keptFile) ::close(file);
    ::execvp(words[0], words.data());
    ::_exit(127);
  }
  processes_.push_back(process);
  return true;
}
