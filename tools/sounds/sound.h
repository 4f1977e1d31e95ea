// A piece of stereo sound while it is being made, and the instruments that play into it.
#pragma once

#include <cstdint>
#include <string>
#include <vector>

constexpr int kRate = 44100;

// The same numbers on every machine.
class Noise {
 public:
  explicit Noise(uint32_t seed) : state_(seed * 2654435761u + 1) {}
  double Next() {  // -1 to 1
    state_ = state_ * 1664525u + 1013904223u;
    return static_cast<double>(state_ >> 8) / 8388608.0 - 1;
  }

 private:
  uint32_t state_;
};

struct Sound {
  std::vector<float> left, right;

  // Mixes in a voice from second `at`; place is 0 for the left ear, 1 for the right.
  void Add(const std::vector<float>& voice, double at, double place = 0.5);
  // Lets it ring in a hall: amount 0 to 1, seconds until silence.
  void Reverberate(double amount, double seconds);
  // Takes off the silent end, softens it and sets the loudness: the highest point reaches `peak`,
  // or less when the mean height would exceed `mean`.
  void Finish(double peak, double mean = 1);
  // A WAV file in the mixer's own format: a theme of two minutes loads without holding up a frame,
  // which any compressed one would.
  bool Write(const std::string& path) const;
};

// Instruments. Every one gives a voice of its own length; loudness 0 to 1 also changes the colour.
struct PluckStyle {
  double ring = 4;     // seconds until a low string falls silent
  double soft = 0.5;   // 0 a bare nail, 1 the flesh of the finger
  double slide = 0;    // begins so many half tones off and glides to its pitch
  double tremble = 0;  // half tones of the left hand's vibrato once the string rings
};
std::vector<float> Pluck(double hertz, double loudness, const PluckStyle& style, uint32_t seed);
std::vector<float> Flute(double hertz, double seconds, double loudness, uint32_t seed);
std::vector<float> Bell(double hertz, double seconds, double loudness);
std::vector<float> Gong(double hertz, double seconds, double loudness, uint32_t seed);
std::vector<float> Drum(double hertz, double loudness, uint32_t seed);
std::vector<float> Block(double hertz, double loudness, uint32_t seed);
std::vector<float> Coin(double hertz, double loudness);
