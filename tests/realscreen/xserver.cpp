#include "tests/realscreen/xserver.h"

#include <fcntl.h>
#include <poll.h>
#include <signal.h>
#include <stdlib.h>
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
  programs_.emplace_back(
      std::vector<std::string>{"Xvfb", "-displayfd", std::to_string(ends[1]), "-screen", "0",
                               "1024x768x24", "-nolisten", "tcp", "-noreset"},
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
  programs_.emplace_back(std::vector<std::string>{"openbox", "--sm-disable"});
  windowManager = programs_.back().number();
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
  while (!programs_.empty()) programs_.pop_back();
}
