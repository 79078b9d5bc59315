/*
 * Makes up the codec library's entry point, platformCodecs, and behind it a HostCodecs that passes
 * its calls on to FilmReader, SoundReader and SoundOutput. The one object is static and has no
 * fields, so callers don't own it and can share it.
 */
#include <fstream>
#include <sstream>

#include "platform/media/codecs/film_reader.h"
#include "platform/media/codecs/sound_output.h"
#include "platform/media/codecs/sound_reader.h"

namespace platform::media {

namespace {

class HostCodecs final : public Codecs {
 public:
  std::unique_ptr<Film> openFilm(const std::string& file) override {
    return FilmReader::open(file);
  }
  std::unique_ptr<Sound> openSound(const std::string& file) override {
    return SoundReader::open(std::make_unique<std::ifstream>(file, std::ios::binary));
  }
  std::unique_ptr<Sound> openSound(std::span<const BYTE> bytes) override {
    // The bytes are copied, because the sound goes on reading from them after this call.
    return SoundReader::open(
        std::make_unique<std::istringstream>(std::string(bytes.begin(), bytes.end())));
  }
  // Without the qualifier it would call itself.
  bool hasSoundDevice() override { return media::hasSoundDevice(); }
  std::unique_ptr<Output> play(std::unique_ptr<Sound> sound) override {
    return std::make_unique<SoundOutput>(std::move(sound));
  }
};

}  // namespace

// Found by its name.
extern "C" __attribute__((visibility("default"))) Codecs* platformCodecs() {
  static HostCodecs codecs;
  return &codecs;
}

}  // namespace platform::media
