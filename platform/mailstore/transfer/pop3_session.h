// The commands and replies of POP3. Results are those of POP3_… in pop3.h, or a number of the
// socket library.
#pragma once

#include <deque>
#include <map>
#include <span>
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

  struct Message {
    int number;
    DWORD size;
    int lines = -1;  // of its body; -1: all
    bool operator==(const Message& other) const {
      return number == other.number && lines == other.lines;
    }
  };
  static constexpr DWORD usualHeaderSize = 500;
  // Those that will be retrieved next, in this order. A server that takes several commands at once
  // sends them while their forerunners are still being stored.
  void announce(std::deque<Message> messages) { announced_ = std::move(messages); }
  int retrieve(int number, const LineConnection::Sink& sink) { return fetch({number, 0}, sink); }
  int top(int number, int lines, const LineConnection::Sink& sink) {
    return fetch({number, 0, lines}, sink);
  }
  // While other messages are on their way, only quit() tells of a refusal.
  int remove(int number);
  int removeAll(std::span<const int> numbers);
  // The server is still sending a message, and may never come to its end.
  bool isInterrupted() const;
  // Also when the last command was broken off in the middle of the server's answer: what was
  // marked for deletion until then is deleted.
  int quit();

 private:
  enum class Answer { Line, Text, Deletion };
  struct Command {
    Answer answer;
    Message message{};  // that it retrieves
  };

  void ask(const std::string& line, Command command);
  int sendCommands();
  int fetch(const Message& message, const LineConnection::Sink& sink);
  int askAhead(const Message& wanted);
  // Of the first command that isn't answered yet.
  int readStatus();
  int readText(const LineConnection::Sink& sink);
  int skipAnswer();
  int command(const std::string& line, Answer answer = Answer::Line);
  int text(const std::string& line, const LineConnection::Sink& sink);
  int list(const std::string& name, Numbers& entries);
  int connect(const std::string& server, WORD port);
  int readAbilities();
  bool wantsProof() const;
  int proveToKnow(const std::string& user, const std::string& password);

  const std::function<bool(const std::string&)> onReply_;
  LineConnection connection_;
  std::string reply_;
  std::string abilities_;  // one in each line
  bool takesSeveralCommands_ = false;
  std::deque<Message> announced_;
  std::string unsent_;
  std::deque<Command> unanswered_;
  bool isWithinText_ = false;  // of the first one's answer
  bool isBrokenOff_ = false;   // in the middle of an answer: nothing but quit() makes sense
  bool isAllDeleted_ = true;
};

}  // namespace platform::mail
