/*
 * Opens a film or a sound through codecs() and works out from GetTickCount where it stands,
 * without asking what was shown or heard. While it stands still from_ is the place itself; while
 * it runs, the place at started_. Each start opens the sound anew from file_, because play takes
 * it over.
 */
#include "platform/media/clip.h"

#include <algorithm>
#include <cmath>

#include "platform/kernel/kernel.h"
#include "platform/media/sound.h"

namespace platform::media {

std::unique_ptr<Clip> Clip::open(const std::string& file) {
  Codecs* const all = codecs();
  if (!all) return nullptr;
  std::unique_ptr<Clip> clip(new Clip);
  clip->file_ = file;
  clip->film_ = all->openFilm(file);
  const std::unique_ptr<Sound> sound = all->openSound(file);
  if (clip->film_) {
    clip->rate_ = clip->film_->rate();
    clip->length_ = clip->film_->length();
  } else if (sound) {
    clip->length_ = static_cast<int>(sound->length());
  } else {
    return nullptr;
  }
  clip->hasSound_ = sound != nullptr;
  return clip;
}

int Clip::position() const {
  if (!isRunning_) return from_;
  const double seconds = (GetTickCount() - started_) / 1000.0;
  // From place 10 at 25 frames a second, 2500 ms lead to 10 + 62 = 72.
  return static_cast<int>(std::min<double>(length_, from_ + std::floor(seconds * rate_)));
}

DWORD Clip::nextChange() const {
  const int next = film_ ? position() + 1 : length_;
  // Rounded up, so that the place has really changed by then: at 30 frames a second the first
  // change is due after 34 ms, not 33.
  const double due = std::ceil((next - from_) * 1000 / rate_);
  const double passed = GetTickCount() - started_;
  return static_cast<DWORD>(std::max(due - passed, 1.0));
}

void Clip::start() {
  if (isRunning_) return;
  isRunning_ = true;
  started_ = GetTickCount();
  if (!hasSound_ || soundDevice() != SoundDevice::host || from_ >= length_) return;
  std::unique_ptr<Sound> sound = codecs()->openSound(file_);
  if (!sound) return;  // the file has gone meanwhile
  if (from_ > 0) sound->seek(static_cast<DWORD>(from_ * 1000 / rate_));
  output_ = codecs()->play(std::move(sound));
}

void Clip::stop() {
  from_ = position();
  isRunning_ = false;
  output_.reset();
}

void Clip::seek(int position) {
  // First, as it sets from_ itself. The clip stands still afterwards, even if it ran.
  stop();
  from_ = std::clamp(position, 0, length_);
}

}  // namespace platform::media
