/*
 * Checks that Compress and Decompress undo each other, that the stream has the 13-byte LZMA
 * header, and that damaged input ends in a CompressionError. SomeText makes repeatable input,
 * which the damage tests compress and then alter.
 */
#include "engine/platform/compression.h"

#include <gtest/gtest.h>

#include <random>

using engine::Bytes;
using engine::Compress;
using engine::Decompress;

namespace {

// Like saved games: words that come again, numbers that do so less often.
Bytes SomeText(std::size_t size) {
  std::string text;
  for (std::uint32_t i = 0; text.size() < size; ++i) {
    text += "\"role\":" + std::to_string(i % 5000 * 7919) + ",";
  }
  text.resize(size);
  return engine::CopyBytes(text);
}

}  // namespace

TEST(Compression, ComesBackAtEverySize) {
  // 5 MB is more than the 4 MB dictionary, so the oldest bytes drop out of its reach.
  for (const std::size_t size : {0, 1, 2, 65536, 1 << 20, 5 << 20}) {
    const Bytes plain = SomeText(size);
    EXPECT_EQ(Decompress(Compress(plain)), plain) << size;
  }
}

TEST(Compression, TheHeaderTellsTheLengthAndTheStreamHasNoEndMarker) {
  const Bytes plain = SomeText(300);
  // One byte of properties, four for the dictionary (0x400000, 4 MB) and eight for the length, low
  // byte first: 0x2c + 256 = 300.
  const Bytes header = {0x5d, 0, 0, 0x40, 0, 0x2c, 1, 0, 0, 0, 0, 0, 0};
  const Bytes compressed = Compress(plain);
  EXPECT_EQ(Bytes(compressed.begin(), compressed.begin() + 13), header);

  // Nothing at all is the header and the five bytes that end any stream; a marker needs more.
  EXPECT_EQ(Compress({}).size(), 18u);
}

TEST(Compression, DamagedBytesAreErrors) {
  const Bytes good = Compress(SomeText(100000));
  const auto changed = [&good](std::size_t place, std::uint8_t value) {
    Bytes bytes = good;
    bytes[place] = value;
    return bytes;
  };
  // Places 1 to 4 hold the dictionary size and 5 to 12 the length, so changed(12, 0xff) sets its
  // sign bit.
  const std::pair<const char*, Bytes> cases[] = {
      {"nothing", {}},
      {"header cut off", Bytes(good.begin(), good.begin() + 12)},
      {"only the header", Bytes(good.begin(), good.begin() + 13)},
      {"stream cut off", Bytes(good.begin(), good.end() - 100)},
      {"impossible properties", changed(0, 0xff)},
      {"a dictionary of 2 GB", changed(4, 0x80)},
      {"a byte longer than the stream", changed(5, static_cast<std::uint8_t>(good[5] + 1))},
      {"longer than all memory", changed(11, 0x7f)},
      {"512 MB that never come", changed(8, 0x1f)},
      {"negative length", changed(12, 0xff)},
      {"stream that begins wrongly", changed(13, 0xff)},
      {"plain text", engine::CopyBytes("{\"version\": 1, \"files\": {}}")},
  };
  for (const auto& [what, bytes] : cases) {
    EXPECT_THROW(Decompress(bytes), engine::CompressionError) << what;
  }
  // The limit is one byte under the real length of 100000.
  EXPECT_THROW(Decompress(good, 99999), engine::CompressionError);
}

TEST(Compression, NoiseNeverCrashes) {
  std::mt19937 random(7);
  const Bytes good = Compress(SomeText(3000));
  for (int round = 0; round < 300; ++round) {
    Bytes bytes = good;
    for (int i = 0; i < 3; ++i) {
      bytes[random() % bytes.size()] = static_cast<std::uint8_t>(random());
    }
    try {
      // The limit keeps a damaged length from asking for huge memory; another kind of exception
      // would fail the test.
      Decompress(bytes, 1 << 20);
    } catch (const engine::CompressionError&) {
    }
  }
}
