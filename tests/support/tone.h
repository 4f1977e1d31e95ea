// A WAV file of a quiet tone: one channel, 16 bits, 8000 frames a second.
#pragma once

#include <string_view>

#include "engine/core/bytes.h"

// Writes the header and then the samples, each number in little-endian order and as wide as its
// type, so the types of the arguments set the layout. Half a second gives 4000 frames and 8000
// bytes of samples, and the first size is 8036, as it counts the 36 header bytes behind it. The
// samples change between 0 and 200 every 10 frames, which makes a square wave of 400 Hz.
inline engine::Bytes Tone(double seconds) {
  constexpr std::uint32_t kRate = 8000;
  const auto frames = static_cast<std::uint32_t>(seconds * kRate);
  engine::Bytes file;
  const auto text = [&file](std::string_view part) {
    file.insert(file.end(), part.begin(), part.end());
  };
  const auto number = [&file](auto value) {
    const engine::Bytes bytes = engine::IntToBytes(value, engine::ByteOrder::LittleEndian);
    file.insert(file.end(), bytes.begin(), bytes.end());
  };
  text("RIFF");
  number(36 + frames * 2);
  text("WAVEfmt ");
  number(std::uint32_t{16});
  number(std::uint16_t{1});
  number(std::uint16_t{1});
  number(kRate);
  number(kRate * 2);
  number(std::uint16_t{2});
  number(std::uint16_t{16});
  text("data");
  number(frames * 2);
  for (std::uint32_t i = 0; i < frames; ++i) number(static_cast<std::int16_t>(i / 10 % 2 * 200));
  return file;
}
