// The commands and replies of POP3. Results are those of POP3_… in pop3.h, or a number of the
// socket library.
#pragma once

#include <map>
#include <vector>

#include "platform/mailstore/transfer/line_connection.h"

namespace platform::mail {

class Pop3Session {
 public:
  // Hears each reply of the server and answers whether to go on.
  explicit Pop3Session(std::function<bool(const std::string&)> onReply)
      : onReply_(std::move(onReply)) {}

  LineConnection& connection() { return connection_; }

  int open(const std::string& server, WORD port);
  int logIn(const std::string& account, const std::string& password);
  int status(int& count, DWORD& size);
  using Numbers = std::map<int, std::string>;  // what the server says of each message
  int uniqueIds(Numbers& ids) { return list("UIDL", ids); }
  int sizes(Numbers& sizes) { return list("LIST", sizes); }
  int retrieve(int number, const LineConnection::Sink& sink);
  int top(int number, int lines, const LineConnection::Sink& sink);
  int remove(int number);
  // The server is still at the answer to the last command, and may never come to its end.
  bool isInterrupted() const { return statusIsDue_ || textIsDue_; }
  // Also when the last command was broken off in the middle of the server's answer: what was
  // marked for deletion until then is deleted.
  int quit();

 private:
  enum class Answer { Line, WithText };
  int command(const std::string& line, Answer answer = Answer::Line);
  int readStatus();
  int text(const std::string& line, const LineConnection::Sink& sink);
  int list(const std::string& name, Numbers& entries);
  int upgrade(const std::string& server);

  const std::function<bool(const std::string&)> onReply_;
  LineConnection connection_;
  std::string reply_;
  // What the server still owes for the last command.
  bool statusIsDue_ = false;
  bool textIsDue_ = false;
};

}  // namespace platform::mail
