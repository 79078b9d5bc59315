// A session manager of the host, for programs that start while it lives. It asks one at a time
// whether the session may end.
#pragma once

#include <X11/SM/SMlib.h>

#include <atomic>
#include <optional>
#include <string>
#include <thread>

class SessionManager {
 public:
  SessionManager();
  ~SessionManager();
  SessionManager(const SessionManager&) = delete;
  SessionManager& operator=(const SessionManager&) = delete;

  bool hasProgram() const { return client_ != nullptr; }
  void asksToEnd();
  std::optional<bool> answer() const;    // true: the program agrees
  void goesOn() { wish_ = Wish::goOn; }  // whatever the program would answer
  void ends() { wish_ = Wish::end; }
  void crashes() { wish_ = Wish::crash; }

 private:
  enum class Wish { none, ask, goOn, end, crash };
  enum class Answer { none, agreed, refused };

  static Status welcome(SmsConn client, SmPointer self, unsigned long* mask,
                        SmsCallbacks* callbacks, char** reason);
  void serve();
  void accept();
  void close();

  int count_ = 0;
  IceListenObj* listeners_ = nullptr;
  IceConn connection_ = nullptr;  // only its thread uses it
  std::atomic<SmsConn> client_ = nullptr;
  std::atomic<Wish> wish_ = Wish::none;
  std::atomic<Answer> answer_ = Answer::none;
  std::atomic<bool> over_ = false;
  std::thread thread_;
};
