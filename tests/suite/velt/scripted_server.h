// A registration server that says "OK" wherever a client waits for an answer, except where the
// test's script has something else. It remembers every line.
#pragma once

#include <atomic>
#include <thread>

#include "tests/platform/internet/local_server.h"

class ScriptedServer {
 public:
  struct Answer {
    std::string line;   // the beginning of a client's line
    std::string reply;  // sent as it is; "<close>" and "<reset>" end the connection behind it
  };

  ScriptedServer() : thread_([this] { serve(); }) {}
  template <std::size_t Count>
  explicit ScriptedServer(const Answer (&answers)[Count])
      : answers_(answers, answers + Count), thread_([this] { serve(); }) {}
  ~ScriptedServer() { stop(); }
  WORD port() const { return server_.port(); }

  // All lines of the clients, one after another; no more come then.
  const std::vector<std::string>& lines() {
    stop();
    return lines_;
  }
  // Until a client has sent such a line.
  bool hasSeen(const std::string& line) const {
    const std::lock_guard guard(lock_);
    return std::ranges::find(lines_, line) != lines_.end();
  }
  int connections() const { return connections_; }

 private:
  void stop() {
    if (!thread_.joinable()) return;
    stopping_ = true;
    server_.close();
    thread_.join();
  }

  void serve() {
    for (;;) {
      Peer client = server_.accept();
      if (stopping_) return;
      ++connections_;
      if (!answer(client, "<connected>", "SID=SESSION42\r\n")) continue;
      for (std::string line; !(line = client.receive('\r')).empty();) {
        const std::string usual = expectsAnswer(line) ? "OK\r\n" : "";
        {
          const std::lock_guard guard(lock_);
          lines_.push_back(line);
        }
        if (!answer(client, line, usual)) break;
      }
    }
  }

  // Fields and orders are answered at the end of an order only.
  bool expectsAnswer(const std::string& line) {
    if (line.starts_with("ORDER=")) ordering_ = true;
    if (line == "CEND") return std::exchange(ordering_, false);
    return !line.starts_with("SETMANYFIELDS") && !line.starts_with("ORDER=") &&
           !line.starts_with("RESULT");
  }

  // False: the connection has ended. Each answer is given once, but the last one of its kind.
  bool answer(Peer& client, const std::string& line, const std::string& usual) {
    const auto fits = [&](const Answer& answer) { return line.starts_with(answer.line); };
    const auto found = std::ranges::find_if(answers_, fits);
    std::string reply = usual;
    if (found != answers_.end()) {
      reply = found->reply;
      if (std::find_if(found + 1, answers_.end(), fits) != answers_.end()) answers_.erase(found);
    }
    const auto end = reply.find('<');
    client.send(std::string_view(reply).substr(0, end));
    if (end == std::string::npos) return true;
    if (reply.ends_with("<reset>")) client.reset();
    return false;
  }

  LocalServer server_;
  std::vector<Answer> answers_;
  mutable std::mutex lock_;
  std::vector<std::string> lines_;
  bool ordering_ = false;
  std::atomic<int> connections_ = 0;
  std::atomic<bool> stopping_ = false;
  std::thread thread_;
};
