// The commands and replies of SMTP. Results are those of SMTP_… in smtp.h.
#pragma once

#include <cstdint>
#include <vector>

#include "platform/mailstore/transfer/line_connection.h"

namespace platform::mail {

class SmtpSession {
 public:
  LineConnection& connection() { return connection_; }

  int open(const std::string& server, WORD port);
  // Until the server has all recipients accepted, nothing is sent. `size`: of the message.
  int announce(const std::string& sender, const std::vector<std::string>& recipients,
               std::uint64_t size);
  // Gives the pieces of the message, which has clean line ends, to the function that it is given.
  using Piece = std::function<int(std::string_view)>;
  int sendMessage(const std::function<int(const Piece&)>& write);
  void quit();
  // What the server said when it refused something: its number, and all lines without it.
  const std::string& refusal() const { return refusal_; }
  const std::vector<std::string>& refusedRecipients() const { return refusedRecipients_; }
  bool hasFallenSilent() const { return isSilent_; }

 private:
  int connect(const std::string& server, WORD port);
  int greet();
  int announceSender(const std::string& sender, std::uint64_t size);
  int command(const std::string& line, int expected, int failure);
  int readReply(int expected, int failure);
  int failureOf(int socketError);  // within the conversation

  LineConnection connection_;
  std::string reply_;      // all its lines
  std::string abilities_;  // one in each line
  std::string refusal_;
  std::vector<std::string> refusedRecipients_;
  bool isWithinText_ = false;
  bool isSilent_ = false;
};

}  // namespace platform::mail
