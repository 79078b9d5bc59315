#include "platform/mailstore/transfer/smtp_session.h"

#include "platform/internet/host_names.h"
#include "platform/kernel/letters.h"
#include "platform/mailstore/smtp.h"

namespace platform::mail {
namespace {

constexpr WORD encryptedPort = 465;
constexpr std::size_t longestReply = 64 * 1024;
// A server may look through the whole message before it answers, and one that is left alone
// meanwhile delivers it all the same: it would go out twice.
constexpr DWORD timeForDelivery = 600'000;
constexpr DWORD farewellTime = 1000;

// What can be told of a failure of the connection: in its course, or as the failure of a step.
int resultFrom(int socketError, int otherwise) {
  switch (socketError) {
    case 0:
    case WSAECANCELLED:
      return socketError ? SMTP_CANCELLED : 0;
    case lineTooLong:
      return SMTP_BAD_REPLY;
    default:
      return otherwise;
  }
}

// Nothing in an address may end the command.
bool isAddress(std::string_view address) {
  return !address.empty() && std::string_view(address).find_first_of(
                                 std::string_view("<>\r\n\0 ", 6)) == std::string_view::npos;
}

}  // namespace

int SmtpSession::readReply(int expected, int failure) {
  reply_.clear();
  for (std::string line;;) {
    if (const int result = connection_.readLine(line)) return resultFrom(result, SMTP_BAD_REPLY);
    reply_ += line + '\n';
    if (line.size() < 3 || reply_.size() > longestReply) return SMTP_BAD_REPLY;
    if (line.size() > 3 && line[3] == '-') continue;
    return line[0] - '0' == expected ? 0 : failure;
  }
}

int SmtpSession::command(const std::string& line, int expected, int failure) {
  if (const int result = connection_.send(line + "\r\n")) return resultFrom(result, SMTP_BAD_REPLY);
  return readReply(expected, failure);
}

int SmtpSession::open(const std::string& server, WORD port) {
  HostAddress address = 0;
  if (const int result = connection_.lookUp(server, address)) {
    return resultFrom(result, result == WSAETIMEDOUT ? SMTP_LOOKUP_TIMED_OUT : SMTP_HOST_NOT_FOUND);
  }
  if (const int result = connection_.connect(address, port)) {
    return resultFrom(result, result == WSAETIMEDOUT ? SMTP_CONNECT_TIMED_OUT
                              : result == WSAEMFILE  ? SMTP_NO_SOCKET
                                                     : SMTP_NOT_CONNECTED);
  }
  if (port == encryptedPort) {
    if (const int result = connection_.startTls(server, TcpConnection::Check::Peer))
      return resultFrom(result, SMTP_NOT_CONNECTED);
  }
  if (const int result = readReply(2, SMTP_BAD_GREETING)) return result;
  if (const int result = greet()) return result;
  if (port == encryptedPort || upperCase(reply_).find("STARTTLS") == std::string::npos) return 0;
  // As between servers, nobody has to prove who he is: the offer itself could have been left out.
  if (const int result = command("STARTTLS", 2, SMTP_BAD_REPLY)) return result;
  if (const int result = connection_.startTls(server, TcpConnection::Check::Nothing))
    return resultFrom(result, SMTP_NOT_CONNECTED);
  return greet();
}

int SmtpSession::greet() {
  const std::string name = "[" + dottedText(connection_.localAddress()) + "]";
  const int result = command("EHLO " + name, 2, SMTP_BAD_GREETING);
  return result == SMTP_BAD_GREETING ? command("HELO " + name, 2, SMTP_BAD_GREETING) : result;
}

int SmtpSession::announce(const std::string& sender, const std::vector<std::string>& recipients) {
  if (!isAddress(sender)) return SMTP_SENDER_REFUSED;
  if (const int result =
          command("MAIL FROM:<" + mailAddressForNetwork(sender) + ">", 2, SMTP_SENDER_REFUSED))
    return result;
  for (const std::string& recipient : recipients) {
    if (!isAddress(recipient)) return SMTP_RECIPIENT_REFUSED;
    if (const int result = command("RCPT TO:<" + mailAddressForNetwork(recipient) + ">", 2,
                                   SMTP_RECIPIENT_REFUSED))
      return result;
  }
  return recipients.empty() ? SMTP_RECIPIENT_REFUSED : 0;
}

int SmtpSession::sendMessage(const std::function<int(const Piece&)>& write) {
  if (const int result = command("DATA", 3, SMTP_BAD_MESSAGE)) return result;
  isWithinText_ = true;
  const int written = write([&](std::string_view piece) {
    return resultFrom(connection_.sendText(piece), SMTP_BAD_REPLY);
  });
  if (written != 0) return written;
  if (const int result = connection_.endText()) return resultFrom(result, SMTP_BAD_REPLY);
  isWithinText_ = false;
  connection_.setTimeout(timeForDelivery);
  const int result = readReply(2, SMTP_BAD_MESSAGE);
  if (result != SMTP_CANCELLED) return result;
  // Too late to stop it; what counts is whether it was sent.
  connection_.resume();
  connection_.endWithin(farewellTime);
  return readReply(2, SMTP_BAD_MESSAGE) == 0 ? 0 : SMTP_CANCELLED;
}

std::string SmtpSession::lastReply() const {
  const std::string_view lines(reply_.data(), reply_.empty() ? 0 : reply_.size() - 1);
  return std::string(lines.substr(lines.rfind('\n') + 1));
}

// Whatever became of the message is decided, so the server's answer changes nothing. A text that
// was broken off must not be ended: the server would deliver it.
void SmtpSession::quit() {
  if (!isWithinText_) {
    connection_.endWithin(farewellTime);
    command("QUIT", 2, 0);
  }
  connection_.close();
}

}  // namespace platform::mail
