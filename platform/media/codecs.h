// What reads films and sounds and lets sounds be heard. It stands on large libraries of the host,
// so it is a library of its own that is loaded with the first clip.
#pragma once

#include <cstdint>
#include <memory>
#include <span>
#include <string>
#include <vector>

#include "platform/kernel/types.h"

namespace platform::media {

struct Picture {
  int width = 0;
  int height = 0;
  std::vector<BYTE> pixels;  // 32 bits each, blue first; the upper row first
};

class Film {
 public:
  virtual ~Film() = default;
  virtual int width() const = 0;
  virtual int height() const = 0;
  virtual int length() const = 0;   // in frames
  virtual double rate() const = 0;  // frames in a second
  // The picture that shows then. Where the file is damaged it is the last good one, at first black.
  virtual const Picture& frame(int number) = 0;
};

// Left and right samples in turn, `soundRate` of each in a second.
inline constexpr int soundRate = 44100;
class Sound {
 public:
  virtual ~Sound() = default;
  virtual DWORD length() const = 0;  // in milliseconds
  virtual void seek(DWORD milliseconds) = 0;
  virtual std::size_t read(std::span<std::int16_t> samples) = 0;  // 0: the end
};

// A sound that is heard as long as the object lives and the sound lasts.
class Output {
 public:
  virtual ~Output() = default;
};

class Codecs {
 public:
  // Null for what isn't one. Files by their host path; any thread may open and use one.
  virtual std::unique_ptr<Film> openFilm(const std::string& file) = 0;
  virtual std::unique_ptr<Sound> openSound(const std::string& file) = 0;
  virtual std::unique_ptr<Sound> openSound(std::span<const BYTE> bytes) = 0;
  virtual bool hasSoundDevice() = 0;
  virtual std::unique_ptr<Output> play(std::unique_ptr<Sound> sound) = 0;

 protected:
  ~Codecs() = default;
};

// Null when the library is missing.
Codecs* codecs();

inline constexpr char findCodecsName[] = "platformCodecs";
using FindCodecs = Codecs* (*)();

}  // namespace platform::media
