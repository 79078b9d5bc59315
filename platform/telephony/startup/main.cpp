// quorvanta-line: holds one real line for the desktop, which starts it for each call. It reads an
// order (order.h) and tells how the call goes; the line is free as soon as nobody listens any more.
#include <signal.h>

#include "platform/telephony/line/line_call.h"

namespace {

constexpr std::uint32_t longestOrder = 0x10000;

bool readAll(char* bytes, std::size_t size) {
  while (size > 0) {
    const ssize_t count = ::read(STDIN_FILENO, bytes, size);
    if (count <= 0) return false;
    bytes += count;
    size -= static_cast<std::size_t>(count);
  }
  return true;
}

std::optional<platform::LineOrder> readOrder() {
  std::uint32_t size = 0;
  if (!readAll(reinterpret_cast<char*>(&size), sizeof size) || size > longestOrder) return {};
  std::string bytes(size, '\0');
  return readAll(bytes.data(), size) ? platform::LineOrder::unpack(bytes) : std::nullopt;
}

}  // namespace

int main() {
  ::signal(SIGPIPE, SIG_IGN);
  auto order = readOrder();
  if (!order) return 1;
  platform::LineCall(std::move(*order), STDIN_FILENO, [](const platform::LineReport& report) {
    if (::write(STDOUT_FILENO, &report, sizeof report) < 0) return;  // it is about to be stopped
  }).run();
  return 0;
}
