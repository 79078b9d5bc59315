// What a page may ask of a person who hasn't touched it since. A hostile one would never end.
#pragma once

namespace platform::html {

class Manners {
 public:
  void touched() { *this = Manners(); }

  bool mayOpenWindow() { return ++windows_ <= most; }
  // A page that was opened has no more than its opener.
  void inherit(const Manners& opener) { windows_ = opener.windows_; }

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
  int windows_ = 0;
  int messages_ = 0;
  bool isSilent_ = false;
};

}  // namespace platform::html
