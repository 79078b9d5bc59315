// What tests need to run a server of the host: programs to start, and free ports of the loopback.
#pragma once

#include <arpa/inet.h>
#include <spawn.h>
#include <sys/socket.h>
#include <unistd.h>

#include <string>
#include <vector>

#include "platform/kernel/files/host_file.h"
#include "platform/kernel/types.h"

// Builds addresses of the loopback, lets the kernel choose ports there, and starts programs by
// their command line. Both port functions bind to port 0 and then ask the socket which port it
// got. One hands back just the number, the other the listening socket as well, which keeps the
// port taken.
inline sockaddr_in loopback(WORD port) {
  sockaddr_in address{};
  address.sin_family = AF_INET;
  address.sin_port = htons(port);
  address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
  return address;
}

inline WORD freePort() {
  const platform::Descriptor socket(::socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0));
  sockaddr_in address = loopback(0);
  socklen_t size = sizeof address;
  ::bind(socket.number(), reinterpret_cast<sockaddr*>(&address), size);
  ::getsockname(socket.number(), reinterpret_cast<sockaddr*>(&address), &size);
  // The caller gets no hold on the port, so the server should take it soon.
  return ntohs(address.sin_port);
}

// At a free port, which it tells.
inline platform::Descriptor listenOnLoopback(int waiting, WORD& port) {
  platform::Descriptor listening(::socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0));
  sockaddr_in address = loopback(0);
  socklen_t size = sizeof address;
  ::bind(listening.number(), reinterpret_cast<sockaddr*>(&address), size);
  ::listen(listening.number(), waiting);
  ::getsockname(listening.number(), reinterpret_cast<sockaddr*>(&address), &size);
  port = ntohs(address.sin_port);
  return listening;
}

// -1 when it can't be started.
inline pid_t startProgram(std::vector<std::string> command) {
  // These point into `command`, a copy that lives until the program has started. It must hold at
  // least the program's name; the null pointer marks the end.
  std::vector<char*> arguments;
  for (std::string& argument : command) arguments.push_back(argument.data());
  arguments.push_back(nullptr);
  pid_t process = -1;
  return posix_spawnp(&process, arguments[0], nullptr, nullptr, arguments.data(), environ) == 0
             ? process
             : -1;
}
