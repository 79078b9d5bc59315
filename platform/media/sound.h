// Sounds of files and among a module's resources (type WAVE).
#pragma once

#include "platform/kernel/types.h"

namespace platform {

// Without a device sounds take their time and end, but nobody hears them.
enum class SoundDevice {
  host,    // whatever the computer has
  silent,  // there is one, but it makes no noise: tests have this
  none,
  busy,  // another program has it
};
// For this process and those that it starts, as the environment variable QUORVANTA_SOUND.
void setSoundDevice(SoundDevice device);
SoundDevice soundDevice();

}  // namespace platform

inline constexpr DWORD SND_SYNC = 0;
inline constexpr DWORD SND_ASYNC = 0x1;
inline constexpr DWORD SND_NOSTOP = 0x10;
inline constexpr DWORD SND_PURGE = 0x40;
inline constexpr DWORD SND_FILENAME = 0x20000;
inline constexpr DWORD SND_RESOURCE = 0x40004;

UINT waveOutGetNumDevs();
// One sound at a time in a program: a new one ends the old one, null only that. Without SND_ASYNC
// it returns at the sound's end. FALSE when there is no such sound.
BOOL PlaySound(LPCSTR sound, HINSTANCE module, DWORD flags);
