/*
 * Exchanges lines, and texts that end with a lone dot, over a connection. need fills received_,
 * from which readLine and readText take their bytes by moving used_ on. lineBegins_ serves both
 * directions and carries the place within a line from one piece to the next. patience limits the
 * waits by the timeout and by end_.
 */
#include "platform/mailstore/transfer/line_connection.h"

#include <algorithm>

namespace platform::mail {
namespace {

constexpr std::size_t longestLine = 64 * 1024;
// A server may think for long, but a host that lives answers a call, and then says who it is.
constexpr DWORD longestConnect = 30'000;
constexpr DWORD longestGreeting = 60'000;

}  // namespace

int LineConnection::lookUp(const std::string& host, HostAddress& address) {
  return connection_.lookUp(host, std::min(timeout_, longestConnect), address);
}

int LineConnection::connect(HostAddress address, WORD port) {
  received_.clear();
  used_ = 0;
  lineBegins_ = true;
  hasPeerSpoken_ = false;
  return connection_.connect(address, port, std::min(timeout_, longestConnect));
}

int LineConnection::startTls(const std::string& host, TcpConnection::Check check) {
  // What somebody slipped in before the encryption began is not the peer's.
  received_.clear();
  used_ = 0;
  return connection_.startTls(host, check, patience());
}

int LineConnection::send(std::string_view bytes) { return connection_.write(bytes, patience()); }

int LineConnection::sendText(std::string_view piece) {
  std::string stuffed;
  stuffed.reserve(piece.size() + 1024);
  for (const char character : piece) {
    // A dot that begins a line is doubled, so that it can't pass for the end: .a goes out as ..a.
    // A piece may stop within a line, so lineBegins_ outlives the call.
    if (lineBegins_ && character == '.') stuffed += '.';
    stuffed += character;
    lineBegins_ = character == '\n';
  }
  return send(stuffed);
}

int LineConnection::endText() {
  // A text that stops within a line gets its line end first.
  return send(std::exchange(lineBegins_, true) ? ".\r\n" : "\r\n.\r\n");
}

DWORD LineConnection::patience() const {
  const DWORD longest = hasPeerSpoken_ ? timeout_ : std::min(timeout_, longestGreeting);
  if (end_ == Clock::time_point::max()) return longest;
  const auto left = std::chrono::ceil<std::chrono::milliseconds>(end_ - Clock::now()).count();
  return static_cast<DWORD>(std::clamp<std::int64_t>(left, 0, longest));
}

int LineConnection::need(std::size_t size) {
  while (received_.size() - used_ < size) {
    // Moves the unread bytes to the front, so views of them from before the call are void
    // afterwards.
    received_.erase(0, used_);
    used_ = 0;
    const std::size_t before = received_.size();
    if (Clock::now() >= end_) return WSAETIMEDOUT;
    if (const int result = connection_.read(received_, patience())) return result;
    if (received_.size() == before) return WSAECONNRESET;  // closed in the middle
    hasPeerSpoken_ = true;
  }
  return 0;
}

int LineConnection::readLine(std::string& line) {
  std::size_t searched = 0;
  for (;;) {
    const std::size_t end = ahead().find('\n', searched);
    if (end != std::string_view::npos) {
      line = ahead().substr(0, end);
      // Kept for readText, which takes a dot before a bare line feed as the end only if the last
      // line read had no carriage return.
      hasCleanLines_ = line.ends_with('\r');
      if (hasCleanLines_) line.pop_back();
      used_ += end + 1;
      return 0;
    }
    searched = ahead().size();
    // 65,536 bytes without a line feed still wait for more; with 65,537 the line is refused.
    if (searched > longestLine) return lineTooLong;
    if (const int result = need(searched + 1)) return result;
  }
}

int LineConnection::readText(const Sink& sink) {
  for (;;) {
    if (const int result = need(1)) return result;
    if (lineBegins_ && ahead()[0] == '.') {
      if (const int result = need(2)) return result;
      if (ahead()[1] == '\r') {
        if (const int result = need(3)) return result;
      }
      // Within a letter, a line feed alone is the sender's: whoever wrote it could end the text.
      const bool isAlone = ahead()[1] == '\n';
      if (isAlone ? !hasCleanLines_ : ahead().starts_with(".\r\n")) {
        used_ += isAlone ? 2 : 3;
        return 0;
      }
      // Takes off the doubled dot: ..a reaches the sink as .a.
      if (!isAlone) ++used_;
      lineBegins_ = false;
      if (const int result = need(1)) return result;
    }
    // The piece stops behind the line feed, so that the dot comes first in the next round and is
    // examined there.
    const std::size_t end = ahead().find("\n.");
    const std::string_view piece = ahead().substr(0, end == std::string_view::npos ? end : end + 1);
    lineBegins_ = piece.ends_with('\n');
    used_ += piece.size();
    if (!sink(piece)) return textRefused;
  }
}

}  // namespace platform::mail
