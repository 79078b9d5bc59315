// A sound on its way to the host's loudspeaker.
#pragma once

#include "platform/media/codecs.h"

namespace platform::media {

// The device lives on the screen thread, which the host calls for more; without a screen nothing is
// heard.
class SoundOutput final : public Output {
 public:
  explicit SoundOutput(std::unique_ptr<Sound> sound);
  ~SoundOutput() override;
  SoundOutput(const SoundOutput&) = delete;
  SoundOutput& operator=(const SoundOutput&) = delete;

 private:
  struct Device;
  const std::shared_ptr<Device> device_;
};

bool hasSoundDevice();

}  // namespace platform::media
