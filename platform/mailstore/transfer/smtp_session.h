// The commands and replies of SMTP. Results are those of SMTP_… in smtp.h.
#pragma once

#include <vector>

#include "platform/mailstore/transfer/line_connection.h"

namespace platform::mail {

class SmtpSession {
 public:
  LineConnection& connection() { return connection_; }

  int open(const std::string& server, WORD port);
  // Until the server has all recipients accepted, nothing is sent.
  int announce(const std::string& sender, const std::vector<std::string>& recipients);
  // Gives the pieces of the message, which has clean line ends, to the function that it is given.
  using Piece = std::function<int(std::string_view)>;
  int sendMessage(const std::function<int(const Piece&)>& write);
  void quit();
  // What the server said to the last command: the last line of it.
  std::string lastReply() const;

 private:
  int greet();
  int command(const std::string& line, int expected, int failure);
  int readReply(int expected, int failure);

  LineConnection connection_;
  std::string reply_;  // all its lines
  bool isWithinText_ = false;
};

}  // namespace platform::mail
