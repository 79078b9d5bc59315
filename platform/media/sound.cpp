/*
 * Plays one sound at a time for the whole process and says which sound device it should act as
 * having. The choice lives in an environment variable, which soundDevice() reads anew at each
 * call. PlaySound() keeps the running output and its expected end in one Playing record under a
 * lock.
 */
#include "platform/media/sound.h"

#include <array>
#include <cstdlib>

#include "platform/kernel/files/files.h"
#include "platform/kernel/kernel.h"
#include "platform/kernel/modules/resources.h"
#include "platform/kernel/system.h"
#include "platform/media/codecs.h"

namespace platform {

namespace {

// In the order of SoundDevice, whose values are the indices here.
constexpr std::array<std::string_view, 4> deviceNames = {"host", "silent", "none", "busy"};

// What PlaySound let begin last.
struct Playing {
  std::mutex lock;
  std::unique_ptr<media::Output> output;
  DWORD end = 0;
};
Playing& playing() {
  static Playing& current = *new Playing;  // threads may still ask while the program ends
  return current;
}

std::unique_ptr<media::Sound> findSound(LPCSTR name, HINSTANCE module, DWORD flags) {
  media::Codecs* const codecs = media::codecs();
  if (!codecs) return nullptr;
  // SND_RESOURCE has two bits, so both must be set; one alone still means a file.
  return (flags & SND_RESOURCE) == SND_RESOURCE
             ? codecs->openSound(loadResourceFile(module, "WAVE", name))
             : codecs->openSound(hostPath(name));
}

}  // namespace

void setSoundDevice(SoundDevice device) {
  const std::string_view name = deviceNames[static_cast<std::size_t>(device)];
  SetEnvironmentVariable("QUORVANTA_SOUND", std::string(name).c_str());
}

SoundDevice soundDevice() {
  const char* const name = std::getenv("QUORVANTA_SOUND");
  // A variable that is missing or has an unknown name counts as host.
  const auto known = std::ranges::find(deviceNames, std::string_view(name ? name : ""));
  return known == deviceNames.end() ? SoundDevice::host
                                    : static_cast<SoundDevice>(known - deviceNames.begin());
}

}  // namespace platform

using namespace platform;

UINT waveOutGetNumDevs() {
  const SoundDevice device = soundDevice();
  // One device for silent and busy, zero for none.
  if (device != SoundDevice::host) return device != SoundDevice::none;
  return media::codecs() && media::codecs()->hasSoundDevice();
}

BOOL PlaySound(LPCSTR name, HINSTANCE module, DWORD flags) {
  Playing& current = playing();
  std::unique_ptr<media::Sound> sound;
  if (name && !(flags & SND_PURGE)) {
    sound = findSound(name, module, flags);
    // Leaves before the running sound is touched, so a name that isn't found doesn't end it.
    if (!sound) return FALSE;
  }
  const DWORD length = sound ? sound->length() : 0;
  {
    const std::lock_guard guard(current.lock);
    // The signed difference holds when the tick count wraps: an end of 100 and a present of
    // 0xFFFFFF9C give 200 ms left.
    const bool isBusy = current.output && static_cast<LONG>(current.end - GetTickCount()) > 0;
    if (isBusy && (flags & SND_NOSTOP)) return FALSE;
    current.output.reset();
    if (sound && soundDevice() == SoundDevice::host)
      current.output = media::codecs()->play(std::move(sound));
    current.end = GetTickCount() + length;
  }
  // Waits without the lock, so another thread can start or end a sound meanwhile.
  if (!(flags & SND_ASYNC)) Sleep(length);
  return TRUE;
}
