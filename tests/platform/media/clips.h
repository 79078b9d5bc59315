// Makes sounds and films: a tone, and pictures of one colour each.
#pragma once

#include <cmath>
#include <fstream>
#include <string>
#include <vector>

#include "platform/kernel/files/files.h"
#include "platform/kernel/types.h"

namespace clips {

// Writes the lowest byte first, as RIFF files need it: number(8000) is 40 1F 00 00. More than 4
// bytes would shift a DWORD by its full width, which is undefined.
inline std::string number(DWORD value, int bytes = 4) {
  std::string text;
  for (int i = 0; i < bytes; ++i) text += static_cast<char>(value >> (8 * i));
  return text;
}
// The length leaves out the zero byte that pads an odd body: 3 bytes are stored with length 3 but
// take up 12 with name, length and padding. The name must have four characters.
inline std::string chunk(const std::string& name, const std::string& body) {
  return name + number(static_cast<DWORD>(body.size())) + body + std::string(body.size() % 2, '\0');
}

inline constexpr DWORD rate = 8000;  // samples, one byte each
inline std::string format() {
  return number(1, 2) + number(1, 2) + number(rate) + number(rate) + number(1, 2) + number(8, 2);
}
// Samples of 8 bits are unsigned with silence at 128, so the tone swings between 28 and 228. The
// product is a DWORD and wraps above 536,870 milliseconds.
inline std::string tone(DWORD milliseconds) {
  std::string samples;
  for (DWORD i = 0; i < rate * milliseconds / 1000; ++i)
    samples += static_cast<char>(128 + std::lround(100 * std::sin(i * 0.345)));
  return samples;
}

inline void write(const std::string& path, const std::string& bytes) {
  std::ofstream(platform::hostPath(path), std::ios::binary) << bytes;
}
inline std::string wave(DWORD milliseconds) {
  return chunk("RIFF", "WAVE" + chunk("fmt ", format()) + chunk("data", tone(milliseconds)));
}

// Frame i is RGB(i, 0, 200); 20 frames a second.
inline constexpr int width = 32, height = 24;
inline constexpr DWORD framePeriod = 50;  // milliseconds
inline std::string film(DWORD frames, bool withSound = false) {
  // A row takes 96 bytes. Rows of a bitmap must fill a multiple of 4, so a width that doesn't
  // would need padding here and in the pixels.
  const DWORD size = width * height * 3;
  // The rate is 20 over a scale of 1. A period that doesn't divide 1000 would be rounded here and
  // no longer agree with the microseconds in the main header.
  const std::string videoHeader = "vids" + number(0) + number(0) + number(0) + number(0) +
                                  number(1) + number(1000 / framePeriod) + number(0) +
                                  number(frames) + number(size) + number(0) + number(0) +
                                  number(0) + number(width, 2) + number(height, 2);
  const std::string picture = number(40) + number(width) + number(height) + number(1, 2) +
                              number(24, 2) + number(0) + number(size) + std::string(16, '\0');
  const DWORD length = frames * framePeriod;
  // The length counts samples, not frames: 20 frames last 1000 milliseconds and have 8000 samples.
  const std::string soundHeader = "auds" + std::string(16, '\0') + number(1) + number(rate) +
                                  number(0) + number(rate * length / 1000) + number(0) + number(0) +
                                  number(1) + std::string(8, '\0');
  const auto stream = [](const std::string& header, const std::string& body) {
    return chunk("LIST", "strl" + chunk("strh", header) + chunk("strf", body));
  };
  const std::string main = number(framePeriod * 1000) + number(0) + number(0) + number(0x10) +
                           number(frames) + number(0) + number(withSound ? 2 : 1) + number(size) +
                           number(width) + number(height) + std::string(16, '\0');
  std::string pieces = "movi", places;
  const auto add = [&](const std::string& name, const std::string& body) {
    // The place is noted before the piece is appended and counts from "movi": the first piece is
    // at 4, and the next at 4 + 8 + 2304 = 2316.
    places += name + number(0x10) + number(static_cast<DWORD>(pieces.size())) +
              number(static_cast<DWORD>(body.size()));
    pieces += chunk(name, body);
  };
  for (DWORD i = 0; i < frames; ++i) {
    std::string pixels;
    // Bytes go blue, green, red. The red one is the frame's number, so colours repeat after 256
    // frames.
    for (int pixel = 0; pixel < width * height; ++pixel)
      pixels += {static_cast<char>(200), '\0', static_cast<char>(i)};
    add("00db", pixels);
    // Each picture is followed by its own 50 milliseconds of sound, 400 samples, so both streams
    // end together.
    if (withSound) add("01wb", tone(framePeriod));
  }
  return chunk("RIFF",
               "AVI " +
                   chunk("LIST", "hdrl" + chunk("avih", main) + stream(videoHeader, picture) +
                                     (withSound ? stream(soundHeader, format()) : "")) +
                   chunk("LIST", pieces) + chunk("idx1", places));
}

}  // namespace clips
