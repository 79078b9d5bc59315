/*
 * Keeps a table of the calls this program has dialed, by connection number, and makes messages of
 * the standing ones for a new desktop program. A connection enters with dialed, gets its time from
 * stands and leaves with hungUp. Channel asks for the messages through the callback the
 * constructor registers, so lock_ guards the table in all of these.
 */
#include "platform/telephony/own_lines.h"

#include "platform/desktop/channel.h"
#include "platform/desktop/telephony_protocol.h"
#include "platform/desktop/wire.h"

namespace platform {

OwnLines& OwnLines::instance() {
  // Left on the heap for good, so that the registered callback still finds its object while the
  // program ends.
  static OwnLines& lines = *new OwnLines;
  return lines;
}

OwnLines::OwnLines() {
  Channel::instance().tellNextDesktopFirst(Service::telephony, [this] { return notices(); });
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

bool OwnLines::hungUp(DWORD connection) {
  std::lock_guard guard(lock_);
  return lines_.erase(connection) != 0;
}

std::vector<std::string> OwnLines::notices() {
  std::lock_guard guard(lock_);
  // Calls still being dialed are forgotten here; hungUp then returns false for them. It also
  // ensures that connectedAt has a value below.
  std::erase_if(lines_, [](const auto& line) { return !line.second.connectedAt; });
  std::vector<std::string> notices;
  for (const auto& [number, line] : lines_) {
    // Sent as an age, so the receiver needn't share this clock. Its 32 bits of milliseconds last
    // for about 49 days.
    const auto age =
        std::chrono::duration_cast<std::chrono::milliseconds>(Clock::now() - *line.connectedAt);
    notices.push_back(WireWriter()
                          .put(LineRequest::bringBack)
                          .put(number)
                          .append(line.call)
                          .put(static_cast<std::uint32_t>(age.count()))
                          .take());
  }
  return notices;
}

}  // namespace platform
