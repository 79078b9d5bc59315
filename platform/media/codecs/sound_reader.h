// A sound, brought to the form that the suite plays.
#pragma once

extern "C" {
#include <libswresample/swresample.h>
}

#include "platform/media/codecs.h"
#include "platform/media/codecs/stream.h"

namespace platform::media {

// A Stream decodes, converter_ brings the pieces to stereo at soundRate, and read hands them out
// in portions of whatever size is asked for.
class SoundReader final : public Sound {
 public:
  static std::unique_ptr<Sound> open(std::unique_ptr<std::istream> source);

  DWORD length() const override { return length_; }
  void seek(DWORD milliseconds) override;
  std::size_t read(std::span<std::int16_t> samples) override;

 private:
  SoundReader() = default;
  bool prepare();
  bool decodeMore();

  std::unique_ptr<Stream> stream_;
  std::unique_ptr<SwrContext, Free<swr_free>> converter_;
  // Left and right in turn, already converted; what lies before taken_ has been handed out.
  std::vector<std::int16_t> decoded_;
  std::size_t taken_ = 0;  // of those
  DWORD length_ = 0;
};

}  // namespace platform::media
