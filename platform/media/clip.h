// A sound or a film that is open. It runs by the clock, and what is heard follows: so it ends also
// where there is no loudspeaker.
#pragma once

#include "platform/media/codecs.h"

namespace platform::media {

// Belongs to one thread. Places are counted in frames of a film, in milliseconds of a sound; at the
// end it stands at length().
class Clip {
 public:
  // Null for a file that is none.
  static std::unique_ptr<Clip> open(const std::string& file);

  int length() const { return length_; }
  int position() const;
  bool isRunning() const { return isRunning_; }
  Film* film() const { return film_.get(); }
  // Until the place changes by one; for a sound, until its end.
  DWORD nextChange() const;

  void start();
  void stop();  // it stays where it is
  void seek(int position);

 private:
  Clip() = default;

  std::string file_;
  std::unique_ptr<Film> film_;
  std::unique_ptr<Output> output_;
  bool hasSound_ = false;
  double rate_ = 1000;  // places in a second
  int length_ = 0;
  int from_ = 0;  // where it stands, or began to run
  bool isRunning_ = false;
  DWORD started_ = 0;
};

}  // namespace platform::media
