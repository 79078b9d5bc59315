#include "platform/mailstore/transfer/pop3_session.h"

#include <algorithm>
#include <charconv>

#include "platform/kernel/ansi.h"
#include "platform/mailstore/pop3.h"

namespace platform::mail {
namespace {

constexpr WORD encryptedPort = 995;
constexpr std::size_t longestList = 64 * 1024 * 1024;

// The number in front of the text, which loses it.
template <class Number>
bool takeNumber(std::string_view& text, Number& number) {
  text.remove_prefix(std::min(text.find_first_not_of(' '), text.size()));
  const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
  text.remove_prefix(static_cast<std::size_t>(end - text.data()));
  return error == std::errc();
}

bool isOneLine(std::string_view text) {
  return text.find_first_of(std::string_view("\r\n\0", 3)) == std::string_view::npos;
}

}  // namespace

int Pop3Session::open(const std::string& server, WORD port) {
  HostAddress address = 0;
  if (const int result = connection_.lookUp(server, address)) return result;
  if (const int result = connection_.connect(address, port)) return result;
  if (port == encryptedPort) {
    if (const int result = connection_.startTls(server, TcpConnection::Check::Peer)) return result;
    return readStatus();
  }
  if (const int result = readStatus()) return result;
  return upgrade(server);
}

// Whoever could forge a certificate here could as well leave the offer out, so none is asked for;
// but nobody who only listens learns the password.
int Pop3Session::upgrade(const std::string& server) {
  bool offered = false;
  const int result = text("CAPA\r\n", [&, lines = std::string()](std::string_view piece) mutable {
    lines += piece;
    offered = offered || upperCase("\n" + lines).find("\nSTLS") != std::string::npos;
    return lines.size() < 65536;
  });
  if (result == POP3_REFUSED) return 0;
  if (result == textRefused) return POP3_BAD_REPLY;
  if (result != 0 || !offered) return result;
  const int answer = command("STLS\r\n");
  if (answer == POP3_REFUSED) return 0;
  return answer ? answer : connection_.startTls(server, TcpConnection::Check::Nothing);
}

int Pop3Session::logIn(const std::string& account, const std::string& password) {
  if (!isOneLine(account) || !isOneLine(password)) return POP3_REFUSED;
  const int result = command("USER " + account + "\r\n");
  return result ? result : command("PASS " + password + "\r\n");
}

int Pop3Session::readStatus() {
  statusIsDue_ = true;
  const int result = connection_.readLine(reply_);
  if (result == lineTooLong) return POP3_BAD_REPLY;
  if (result != 0) return result;
  statusIsDue_ = false;
  const bool isDone = reply_.starts_with("+OK");
  if (!isDone) textIsDue_ = false;
  if (!onReply_(reply_)) return POP3_CANCELLED;
  return isDone ? 0 : reply_.starts_with("-ERR") ? POP3_REFUSED : POP3_BAD_REPLY;
}

int Pop3Session::command(const std::string& line, Answer answer) {
  if (statusIsDue_ || textIsDue_) return POP3_BAD_REPLY;  // an answer was broken off
  textIsDue_ = answer == Answer::WithText;
  if (const int result = connection_.send(line)) return result;
  return readStatus();
}

int Pop3Session::text(const std::string& line, const LineConnection::Sink& sink) {
  if (const int result = command(line, Answer::WithText)) return result;
  const int result = connection_.readText(sink);
  textIsDue_ = result != 0;
  return result;
}

int Pop3Session::status(int& count, DWORD& size) {
  if (const int result = command("STAT\r\n")) return result;
  std::string_view numbers = std::string_view(reply_).substr(3);
  return takeNumber(numbers, count) && count >= 0 && takeNumber(numbers, size) ? 0 : POP3_BAD_REPLY;
}

int Pop3Session::list(const std::string& name, Numbers& entries) {
  entries.clear();
  std::string waiting;
  std::size_t received = 0;
  const int result = text(name + "\r\n", [&](std::string_view piece) {
    waiting += piece;
    received += piece.size();
    std::string_view lines = waiting;
    for (std::size_t end; (end = lines.find('\n')) != std::string_view::npos;) {
      std::string_view entry = lines.substr(0, end);
      lines.remove_prefix(end + 1);
      if (entry.ends_with('\r')) entry.remove_suffix(1);
      int number = 0;
      if (!takeNumber(entry, number) || !entry.starts_with(' ')) continue;
      entries[number] = entry.substr(std::min(entry.find_first_not_of(' '), entry.size()));
    }
    waiting.erase(0, waiting.size() - lines.size());
    return received < longestList && waiting.size() < 65536;
  });
  return result == textRefused ? POP3_BAD_REPLY : result;
}

int Pop3Session::retrieve(int number, const LineConnection::Sink& sink) {
  return text("RETR " + std::to_string(number) + "\r\n", sink);
}

int Pop3Session::top(int number, int lines, const LineConnection::Sink& sink) {
  return text("TOP " + std::to_string(number) + " " + std::to_string(lines) + "\r\n", sink);
}

int Pop3Session::remove(int number) { return command("DELE " + std::to_string(number) + "\r\n"); }

int Pop3Session::quit() {
  if (!connection_.isOpen()) return WSAENOTCONN;
  if (const int result = connection_.send("QUIT\r\n")) return result;
  if (statusIsDue_) {
    const int result = readStatus();
    if (statusIsDue_) return result;
  }
  if (textIsDue_) {
    if (const int result = connection_.readText([](std::string_view) { return true; }))
      return result;
    textIsDue_ = false;
  }
  const int result = readStatus();
  connection_.close();
  return result;
}

}  // namespace platform::mail
