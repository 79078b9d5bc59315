#include "platform/internet/lost_connections.h"

#include <netinet/in.h>
#include <sys/socket.h>

#include <cerrno>
#include <chrono>
#include <filesystem>
#include <thread>

#include "platform/kernel/files/host_file.h"

namespace platform {
namespace {

bool hasLostItsAddress(int connection) {
  int type = 0;
  socklen_t size = sizeof type;
  if (getsockopt(connection, SOL_SOCKET, SO_TYPE, &type, &size) != 0 || type != SOCK_STREAM)
    return false;
  sockaddr_in6 address{};  // that of IPv4 has its port at the same place
  size = sizeof address;
  auto* const place = reinterpret_cast<sockaddr*>(&address);
  if (getsockname(connection, place, &size) != 0 ||
      (address.sin6_family != AF_INET && address.sin6_family != AF_INET6))
    return false;
  address.sin6_port = 0;
  const Descriptor trial(::socket(address.sin6_family, SOCK_DGRAM | SOCK_CLOEXEC, 0));
  return trial && ::bind(trial.number(), place, size) != 0 && errno == EADDRNOTAVAIL;
}

// Without copies of the descriptors: to close that of a file would end the locks that the program
// has on it, such as those of SQLite.
void look() {
  constexpr sockaddr nobody{AF_UNSPEC, ""};
  std::error_code ignored;
  for (const auto& file : std::filesystem::directory_iterator("/proc/self/fd", ignored)) {
    const int number = std::atoi(file.path().filename().c_str());
    if (hasLostItsAddress(number)) ::connect(number, &nobody, sizeof nobody);
  }
}

}  // namespace

void endLostConnections() {
  std::thread([] {
    constexpr int looks = 20;
    for (int i = 0; i < looks; ++i) {
      look();
      std::this_thread::sleep_for(std::chrono::milliseconds(500));
    }
  }).detach();
}

}  // namespace platform
