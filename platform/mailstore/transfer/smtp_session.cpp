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

// "550-5.1.1 Nobody\n550 5.1.1 is here\n" becomes "550 5.1.1 Nobody\nis here".
std::string wordsOf(std::string_view reply) {
  std::string words;
  std::string_view status;  // that most servers repeat
  while (!reply.empty()) {
    const std::size_t end = std::min(reply.find('\n'), reply.size());
    std::string_view line = reply.substr(0, end);
    line.remove_prefix(std::min<std::size_t>(4, end));
    if (words.empty()) {
      words = std::string(reply.substr(0, 3)) + ' ';
      status = line.substr(0, line.find(' ') + 1);
      if (status.find_first_not_of("0123456789. ") != std::string_view::npos) status = {};
    } else {
      words += '\n';
      if (line.starts_with(status)) line.remove_prefix(status.size());
    }
    words += line;
    reply.remove_prefix(std::min(end + 1, reply.size()));
  }
  return words.substr(0, words.find_last_not_of(" \n") + 1);
}

// Many servers hear out the first recipient before they refuse the sender.
bool isOfSender(const std::string& refusal) {
  const std::string words = upperCase(refusal);
  return words.find("SENDER ADDRESS REJECTED") != std::string::npos ||
         words.find("SENDER VERIFY FAILED") != std::string::npos;
}

}  // namespace

int SmtpSession::failureOf(int socketError) {
  isSilent_ = isSilent_ || socketError == WSAETIMEDOUT;
  return resultFrom(socketError, SMTP_BAD_REPLY);
}

int SmtpSession::readReply(int expected, int failure) {
  reply_.clear();
  for (std::string line;;) {
    if (const int result = connection_.readLine(line)) return failureOf(result);
    reply_ += line + '\n';
    if (line.size() < 3 || reply_.size() > longestReply) return SMTP_BAD_REPLY;
    if (line.size() > 3 && line[3] == '-') continue;
    if (line[0] - '0' == expected) return 0;
    if (line[0] == '4' || line[0] == '5') refusal_ = wordsOf(reply_);
    return failure;
  }
}

int SmtpSession::command(const std::string& line, int expected, int failure) {
  if (const int result = connection_.send(line + "\r\n")) return failureOf(result);
  return readReply(expected, failure);
}

int SmtpSession::open(const std::string& server, WORD port) {
  if (const int result = connect(server, port)) return result;
  if (port == encryptedPort || abilities_.find("\nSTARTTLS") == std::string::npos) return 0;
  // As between servers, nobody has to prove who he is: the offer itself could have been left out.
  if (const int result = command("STARTTLS", 2, SMTP_BAD_GREETING)) {
    refusal_.clear();
    return result == SMTP_BAD_GREETING ? 0 : result;
  }
  switch (connection_.startTls(server, TcpConnection::Check::Nothing)) {
    case 0:
      return greet();
    case WSAECANCELLED:
      return SMTP_CANCELLED;
    default:
      return connect(server, port);  // an offer that fails is none
  }
}

int SmtpSession::connect(const std::string& server, WORD port) {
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
    if (const int result = connection_.startTls(server, TcpConnection::Check::Peer)) {
      return resultFrom(result,
                        connection_.wasPeerDistrusted() ? SMTP_NOT_TRUSTED : SMTP_NOT_ENCRYPTED);
    }
  }
  if (const int result = readReply(2, SMTP_BAD_GREETING)) return result;
  return greet();
}

int SmtpSession::greet() {
  const std::string address = dottedText(connection_.localAddress());
  const std::string name =
      (address.find(':') == std::string::npos ? "[" : "[IPv6:") + address + "]";
  int result = command("EHLO " + name, 2, SMTP_BAD_GREETING);
  abilities_ = result == 0 ? '\n' + upperCase(wordsOf(reply_)) + '\n' : "";
  if (result == SMTP_BAD_GREETING) {
    result = command("HELO " + name, 2, SMTP_BAD_GREETING);
    if (result == 0) refusal_.clear();
  }
  return result;
}

// A server that names no size, or none at all, takes any.
int SmtpSession::announceSender(const std::string& sender, std::uint64_t size) {
  if (!isAddress(sender)) return SMTP_SENDER_REFUSED;
  std::string line = "MAIL FROM:<" + mailAddressForNetwork(sender) + ">";
  constexpr std::string_view ability = "\nSIZE";
  if (const std::size_t place = abilities_.find(ability); place != std::string::npos) {
    const std::uint64_t most =
        std::strtoull(abilities_.c_str() + place + ability.size(), nullptr, 10);
    if (most != 0 && size > most) return SMTP_TOO_LARGE;
    line += " SIZE=" + std::to_string(size);
  }
  const int result = command(line, 2, SMTP_SENDER_REFUSED);
  return result == SMTP_SENDER_REFUSED && refusal_.starts_with("552") ? SMTP_TOO_LARGE : result;
}

// The person learns of all that are wrong at once, and of the server's words for one that is so for
// good.
int SmtpSession::announce(const std::string& sender, const std::vector<std::string>& recipients,
                          std::uint64_t size) {
  if (const int result = announceSender(sender, size)) return result;
  std::string words;
  for (const std::string& recipient : recipients) {
    const int result = isAddress(recipient)
                           ? command("RCPT TO:<" + mailAddressForNetwork(recipient) + ">", 2,
                                     SMTP_RECIPIENT_REFUSED)
                           : SMTP_RECIPIENT_REFUSED;
    if (result == 0) continue;
    if (result != SMTP_RECIPIENT_REFUSED) return result;
    if (isOfSender(refusal_)) return SMTP_SENDER_REFUSED;
    refusedRecipients_.push_back(recipient);
    if (words.empty() || (words[0] == '4' && refusal_.starts_with('5'))) words = refusal_;
    if (refusal_.starts_with("421")) break;  // it is leaving
  }
  refusal_ = words;
  return recipients.empty() || !refusedRecipients_.empty() ? SMTP_RECIPIENT_REFUSED : 0;
}

int SmtpSession::sendMessage(const std::function<int(const Piece&)>& write) {
  if (const int result = command("DATA", 3, SMTP_BAD_MESSAGE)) return result;
  isWithinText_ = true;
  const int written =
      write([&](std::string_view piece) { return failureOf(connection_.sendText(piece)); });
  if (written != 0) return written;
  if (const int result = connection_.endText()) return failureOf(result);
  isWithinText_ = false;
  connection_.setTimeout(timeForDelivery);
  refusal_.clear();
  int result = readReply(2, SMTP_BAD_MESSAGE);
  if (result == SMTP_CANCELLED) {
    // Too late to stop it; what counts is whether it was sent.
    connection_.resume();
    connection_.endWithin(farewellTime);
    result = readReply(2, SMTP_BAD_MESSAGE);
  }
  return result == 0 || !refusal_.empty() ? result : SMTP_MAY_HAVE_GONE;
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
