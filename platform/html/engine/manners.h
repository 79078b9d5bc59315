// What a page may ask of a person who hasn't touched it since. A hostile one would never end.
#pragma once

#include <algorithm>
#include <utility>

namespace platform::html {

class Manners {
 public:
  void touched() {
    const bool isSilent = isSilent_;  // whoever leaves a page touches it, too
    *this = Manners();
    isSilent_ = isSilent;
    isTouched_ = true;
  }
  // The program goes somewhere, where it may find a file or a server that wants a sign-in. The old
  // page may still have more of them.
  void leaving() { asked_ = std::min(asked_, most - 1); }
  // Another page is there; whether the program wanted it.
  void pageBegins(bool isWanted) {
    if (isWanted) *this = Manners();
    isTouched_ = false;
  }

  // What was declined so often, as a file or a sign-in, isn't asked again.
  bool mayAsk() { return ++asked_ <= most; }
  void accepted() { asked_ = 0; }
  // As for a mail address: one each time, and none before the person has done something.
  bool mayOpenProgram() { return std::exchange(isTouched_, false); }
  // A page that was opened has no more than its opener.
  void inherit(const Manners& opener) { isTouched_ = opener.isTouched_; }

  enum class Messages { shown, tooMany, unwanted };
  Messages nextMessage() {
    if (isSilent_) return Messages::unwanted;
    return ++messages_ > most ? Messages::tooMany : Messages::shown;
  }
  void answerTooMany(bool goesOn) {
    isSilent_ = !goesOn;
    messages_ = 1;
  }

 private:
  static constexpr int most = 5;
  int messages_ = 0;
  int asked_ = 0;
  bool isSilent_ = false;
  bool isTouched_ = false;
};

}  // namespace platform::html
