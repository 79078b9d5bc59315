// The thread that a control's window belongs to, as the screen thread reaches it.
#pragma once

#include <functional>
#include <memory>
#include <optional>

#include "platform/kernel/types.h"
#include "platform/messages/messages.h"

namespace platform::html {

class OwnerThread {
 public:
  explicit OwnerThread(DWORD number) : number_(number) {}
  DWORD number() const { return number_; }

  // In order, as part of the thread's message handling.
  void tell(std::function<void()> news) const { postCall(number_, std::move(news)); }

  // Waits for the answer; the screen and everything on it go on meanwhile. Nothing when the thread
  // ends without one. The question owns all that it uses, since the program may end first.
  template <class Answer>
  std::optional<Answer> ask(std::function<Answer()> question) const {
    const auto answer = std::make_shared<std::optional<Answer>>();
    const bool answered = wait([answer, question = std::move(question)] { *answer = question(); });
    return answered ? std::move(*answer) : std::nullopt;
  }

 private:
  bool wait(std::function<void()> question) const;
  DWORD number_;
};

}  // namespace platform::html
