#include "platform/telephony/own_lines.h"

#include "platform/desktop/channel.h"
#include "platform/desktop/telephony_protocol.h"
#include "platform/desktop/wire.h"

namespace platform {

OwnLines& OwnLines::instance() {
  static OwnLines& lines = *new OwnLines;
  return lines;
}

OwnLines::OwnLines() {
  Channel& channel = Channel::instance();
  channel.onProgramGone([this](ProgramNumber program) {
    if (program == desktopProgram) desktopLost();
  });
  channel.onNextDesktop([this] { bringBack(); });
}

void OwnLines::dialed(DWORD connection, const std::string& call) {
  std::lock_guard guard(lock_);
  lines_[connection] = {call, std::nullopt};
}

void OwnLines::stands(DWORD connection) {
  std::lock_guard guard(lock_);
  if (const auto line = lines_.find(connection); line != lines_.end())
    line->second.connectedAt = Clock::now();
}

void OwnLines::hungUp(DWORD connection) {
  std::lock_guard guard(lock_);
  lines_.erase(connection);
}

// Whoever asks meanwhile waits for the lock, and finds them.
void OwnLines::bringBack() {
  std::lock_guard guard(lock_);
  if (!isLost_.exchange(false)) return;
  std::erase_if(lines_, [](const auto& line) { return !line.second.connectedAt; });
  for (const auto& [number, line] : lines_) {
    const auto age =
        std::chrono::duration_cast<std::chrono::milliseconds>(Clock::now() - *line.connectedAt);
    Channel::instance().call(desktopProgram, Service::telephony,
                             WireWriter()
                                 .put(LineRequest::bringBack)
                                 .put(number)
                                 .append(line.call)
                                 .put(static_cast<std::uint32_t>(age.count()))
                                 .bytes());
  }
}

}  // namespace platform
