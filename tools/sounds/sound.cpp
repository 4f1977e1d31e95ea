/*
 * Makes single notes as mono buffers at kRate and mixes them into a stereo Sound. The instruments
 * start from zeros and fill them from sines, fading partials or filtered noise; their noise
 * depends on the seed alone, so equal arguments give equal voices. Add places voices in the mix,
 * Reverberate lays a tail over what is there by then, Finish trims and scales, Write stores. The
 * order matters: voices added after Reverberate stay dry, and Write clips what Finish has not
 * brought within -1 to 1.
 */
#include "sound.h"

#include <algorithm>
#include <cmath>
#include <complex>
#include <fstream>
#include <numbers>

namespace {

constexpr double kTurn = 2 * std::numbers::pi;

// Rounds down to whole samples. The length must not be negative, as the cast to size_t would be
// undefined.
std::vector<float> Silence(double seconds) {
  return std::vector<float>(static_cast<size_t>(seconds * kRate));
}

// Passes low frequencies; the corner lies at `hertz`.
class LowPass {
 public:
  // Each sample moves the state by this share of its distance to the input: at 500 Hz, 1 -
  // exp(-0.071), about 0.069.
  explicit LowPass(double hertz) : share_(1 - std::exp(-kTurn * hertz / kRate)) {}
  double operator()(double in) { return state_ += share_ * (in - state_); }

 private:
  double share_, state_ = 0;
};

// Rings at one frequency, like a box of wood, and passes that frequency at its height.
class Resonator {
 public:
  Resonator(double hertz, double seconds) {
    // exp(-6.9) is about 0.001, so the ringing falls to a thousandth after `seconds`; Ring
    // measures its partials the same way. gain_ cancels the rise at the resonance, so a steady
    // tone there comes out about as high as it went in.
    const double radius = std::exp(-6.9 / (seconds * kRate));
    a_ = 2 * radius * std::cos(kTurn * hertz / kRate);
    b_ = -radius * radius;
    gain_ = (1 - radius) * 2 * std::sin(kTurn * hertz / kRate);
  }
  double operator()(double in) {
    const double out = gain_ * in + a_ * last_ + b_ * before_;
    before_ = last_;
    return last_ = out;
  }

 private:
  double a_, b_, gain_, last_ = 0, before_ = 0;
};

// Partials that fade each in its own time: pitch, height, seconds.
struct Partial {
  double ratio, height, seconds;
};

// Each partial is a complex number, turned and shrunk by one multiplication per sample, which
// spares a sine and an exponential. `attack` is the time in which the missing part of the onset
// falls to 1/e.
std::vector<float> Ring(double hertz, double seconds, double loudness,
                        const std::vector<Partial>& partials, double attack) {
  std::vector<float> voice = Silence(seconds);
  const double onset = std::exp(-1 / (attack * kRate));
  for (const Partial& partial : partials) {
    const double step = kTurn * hertz * partial.ratio / kRate;
    if (step > kTurn * 0.45) continue;  // above what the rate can carry
    const std::complex<double> turn = std::polar(std::exp(-6.9 / (partial.seconds * kRate)), step);
    // Starts real, so the imaginary part, which is the sample, begins at zero without a click.
    std::complex<double> swing = loudness * partial.height;
    double missing = 1;  // what the stroke has not set ringing yet
    for (float& value : voice) {
      value += static_cast<float>(swing.imag() * (1 - missing));
      swing *= turn;
      missing *= onset;
    }
  }
  return voice;
}

// One string of a hall: a delay line that feeds back, losing its heights.
class Echo {
 public:
  // keep_ is what one round leaves: 0.0353 s with silence after 2 s gives 0.001^(0.0353/2), about
  // 0.885, and some 57 such rounds leave a thousandth. The line needs at least one cell, as
  // operator() reads it before testing for the end.
  Echo(double seconds, double silentAfter)
      : line_(static_cast<size_t>(seconds * kRate)),
        keep_(std::pow(0.001, seconds / silentAfter)) {}
  double operator()(double in) {
    const double out = line_[at_];
    damped_ += 0.65 * (out - damped_);
    line_[at_] = in + keep_ * damped_;
    if (++at_ == line_.size()) at_ = 0;
    return out;
  }

 private:
  std::vector<double> line_;
  double keep_, damped_ = 0;
  size_t at_ = 0;
};

// Smears sound in time without colouring it.
class Diffuser {
 public:
  explicit Diffuser(double seconds) : line_(static_cast<size_t>(seconds * kRate)) {}
  double operator()(double in) {
    // A single 1 comes out as -0.5 at once, 0.75 after one length of the line and 0.375 after two:
    // it spreads, while each frequency keeps its strength.
    const double delayed = line_[at_];
    const double fresh = in + 0.5 * delayed;
    line_[at_] = fresh;
    if (++at_ == line_.size()) at_ = 0;
    return delayed - 0.5 * fresh;
  }

 private:
  std::vector<double> line_;
  size_t at_ = 0;
};

// Eight echoes side by side get the same input, then four diffusers follow one another. Their
// lengths differ so that the repeats do not fall together. The result holds the hall alone,
// without the direct sound.
std::vector<double> Hall(const std::vector<double>& in, double seconds, double spread) {
  std::vector<double> out(in.size());
  for (const double length : {0.0353, 0.0367, 0.0338, 0.0322, 0.0290, 0.0307, 0.0437, 0.0411}) {
    Echo echo(length + spread, seconds);
    for (size_t i = 0; i < in.size(); i++) out[i] += echo(in[i]) / 8;
  }
  for (const double length : {0.0126, 0.0100, 0.0077, 0.0051}) {
    Diffuser diffuser(length + spread);
    for (double& value : out) value = diffuser(value);
  }
  return out;
}

}  // namespace

// ---- Sound ----

void Sound::Add(const std::vector<float>& voice, double at, double place) {
  // A start before zero moves to zero, so the voice comes later and is not cut.
  const auto start = static_cast<size_t>(std::max(at, 0.0) * kRate);
  // Both sides must stay equally long, as the other methods index `right` by the length of `left`.
  if (left.size() < start + voice.size()) {
    left.resize(start + voice.size());
    right.resize(start + voice.size());
  }
  // Keeps the summed power equal at every place: the middle gives 0.707 to each ear, and the
  // squares add up to 1.
  const auto toLeft = static_cast<float>(std::cos(place * kTurn / 4));
  const auto toRight = static_cast<float>(std::sin(place * kTurn / 4));
  for (size_t i = 0; i < voice.size(); i++) {
    left[start + i] += voice[i] * toLeft;
    right[start + i] += voice[i] * toRight;
  }
}

void Sound::Reverberate(double amount, double seconds) {
  // Hall returns as many samples as it gets, so without this added silence the tail would be cut
  // off.
  const size_t length = left.size() + static_cast<size_t>(seconds * kRate);
  left.resize(length);
  right.resize(length);
  std::vector<double> both(length);
  for (size_t i = 0; i < length; i++) both[i] = (left[i] + right[i]) / 2;
  // Lines longer by 0.5 ms, about 22 samples, give the right ear other echoes of the same signal.
  const std::vector<double> hallLeft = Hall(both, seconds, 0),
                            hallRight = Hall(both, seconds, 0.0005);
  for (size_t i = 0; i < length; i++) {
    left[i] += static_cast<float>(amount * hallLeft[i]);
    right[i] += static_cast<float>(amount * hallRight[i]);
  }
}

void Sound::Finish(double peak, double mean) {
  // Not zero, because the gain divides by it. A silent sound is then trimmed to no samples at all.
  float highest = 1e-9f;
  for (const auto* side : {&left, &right}) {
    for (const float value : *side) highest = std::max(highest, std::abs(value));
  }
  size_t end = left.size();
  while (end > 0 && std::abs(left[end - 1]) + std::abs(right[end - 1]) < highest * 0.001f) end--;
  left.resize(end);
  right.resize(end);

  const size_t fade = std::min<size_t>(end, kRate / 20);
  double energy = 0;
  for (size_t i = 0; i < end; i++) energy += left[i] * left[i] + right[i] * right[i];
  const double height = std::sqrt(energy / static_cast<double>(2 * end + 1)) + 1e-9;
  // The smaller gain wins. With peak 0.9, mean 0.15, a highest point of 0.5 and a height of 0.1 it
  // is min(1.8, 1.5), so the top ends at 0.75.
  const auto gain = static_cast<float>(std::min(peak / highest, mean / height));
  for (auto* side : {&left, &right}) {
    for (float& value : *side) value *= gain;
    for (size_t i = 0; i < fade; i++) {
      (*side)[end - 1 - i] *= static_cast<float>(i) / static_cast<float>(fade);
    }
  }
}

bool Sound::Write(const std::string& path) const {
  const auto size = static_cast<uint32_t>(left.size() * 2 * sizeof(int16_t));
  const auto little = [](uint32_t value, int count) {
    std::string bytes;
    for (int i = 0; i < count; i++) bytes += static_cast<char>(value >> (8 * i));
    return bytes;
  };
  std::ofstream file(path, std::ios::binary);
  // The first size counts what follows it: 36 more bytes of header, then the samples.
  file << "RIFF" << little(size + 36, 4) << "WAVEfmt " << little(16, 4)  // then: plain samples,
       << little(1, 2) << little(2, 2) << little(kRate, 4)               // two channels, the rate,
       << little(kRate * 4, 4) << little(4, 2) << little(16, 2)  // bytes a second and a step
       << "data" << little(size, 4);

  std::string samples;
  samples.reserve(size);
  for (size_t i = 0; i < left.size(); i++) {
    for (const float value : {left[i], right[i]}) {
      // Clamped first, since values beyond 1 would wrap round in 16 bits. 0.5 gives 16383.5,
      // rounded to 16384, stored as the bytes 0x00 and 0x40.
      const auto height = static_cast<int>(std::lround(std::clamp(value, -1.0f, 1.0f) * 32767));
      samples += static_cast<char>(height);
      samples += static_cast<char>(height >> 8);
    }
  }
  file << samples;
  // Closing writes out what is still buffered, so the state is asked afterwards. A path that could
  // not be opened shows here too.
  file.close();
  return !file.fail();
}

// ---- Instruments ----

// A plucked string after Karplus and Strong: a burst of noise runs round a delay line as long as
// one period, and loses a little of its heights each time.
std::vector<float> Pluck(double hertz, double loudness, const PluckStyle& style, uint32_t seed) {
  // Higher strings fade sooner: with a ring of 4 s, 220 Hz lasts 4 s and 880 Hz about 2.5 s.
  const double ring = style.ring * std::pow(220 / hertz, 0.35);
  const double period = kRate / hertz;
  // High strings run round more often, so each time they may lose less of their heights.
  const double damping = (1 - std::sqrt(1 - std::min(1.0, std::pow(160 / hertz, 0.7)))) / 2;
  const auto whole = static_cast<size_t>(period - damping);  // which also takes that much time
  const double rest = period - damping - static_cast<double>(whole);
  const double keep = std::pow(0.001, 1 / (hertz * ring));

  std::vector<double> line(whole);
  Noise noise(seed);
  LowPass finger(900 + 7000 * (1 - style.soft) * (0.4 + 0.6 * loudness));
  for (double& value : line) value = finger(noise.Next());
  // A copy, because the loop overwrites cells that later steps still need as they were.
  const std::vector<double> burst = line;
  const auto pluckedAt = static_cast<size_t>(static_cast<double>(whole) * 0.17);
  double mean = 0;
  for (size_t i = 0; i < whole; i++) {
    line[i] -= burst[(i + whole - pluckedAt) % whole];  // no harmonic has its belly at the finger
    mean += line[i] / static_cast<double>(whole);
  }
  double energy = 1e-9;
  // The averaging lets a constant offset through, so it would linger as long as the note. `energy`
  // later evens out the loudness of different seeds and fingers.
  for (double& value : line) value -= mean, energy += value * value / static_cast<double>(whole);

  // Longer than the voice, because a string bent upwards is read faster than it was written.
  std::vector<float> straight = Silence(ring * 1.1 + 0.2);
  const double allpass = (1 - rest) / (1 + rest);
  double last = 0, tunedIn = 0, tuned = 0;
  size_t cell = 0;
  for (float& value : straight) {
    const double in = line[cell];
    value = static_cast<float>(in);
    const double damped = keep * ((1 - damping) * in + damping * last);
    last = in;
    // Needs the previous output and input, so tunedIn may change only afterwards.
    tuned = allpass * (damped - tuned) + tunedIn;
    tunedIn = damped;
    line[cell] = tuned;
    if (++cell == whole) cell = 0;
  }

  // The box of the instrument, and the left hand, which plays the string faster or slower.
  Resonator low(190, 0.05), high(410, 0.03);
  std::vector<float> voice = Silence(ring + 0.2);
  const double gain = loudness * 0.25 / std::sqrt(energy);
  double at = 0;
  for (size_t i = 0; i < voice.size(); i++) {
    const double t = static_cast<double>(i) / kRate;
    const auto index = static_cast<size_t>(at);
    if (index + 1 >= straight.size()) break;
    const double between = at - static_cast<double>(index);
    const double value = straight[index] * (1 - between) + straight[index + 1] * between;
    const double fadeOut = std::min(1.0, (ring + 0.2 - t) / 0.2);
    voice[i] = static_cast<float>(gain * fadeOut * (value + 1.2 * low(value) + 0.8 * high(value)));
    if (style.slide == 0 && style.tremble == 0) {
      at++;
      continue;
    }
    // In half tones: a slide of -1 starts at 2^(-1/12), 0.944 of the speed, and shrinks to 1/e
    // every 0.06 s. The tremble is at full width after 2/3 s.
    const double bend = style.slide * std::exp(-t / 0.06) +
                        style.tremble * std::min(1.0, t * 1.5) * std::sin(kTurn * 5.2 * t);
    at += std::pow(2, bend / 12);
  }
  return voice;
}

// The extra 0.25 s hold the release, which is down to exp(-5), below a hundredth, at the end.
std::vector<float> Flute(double hertz, double seconds, double loudness, uint32_t seed) {
  std::vector<float> voice = Silence(seconds + 0.25);
  Noise noise(seed);
  Resonator breath(hertz * 2, 0.01);
  double phase = 0;
  for (size_t i = 0; i < voice.size(); i++) {
    const double t = static_cast<double>(i) / kRate;
    const double rise = 1 - std::exp(-t / 0.07);
    const double fall = t < seconds ? 1 : std::exp(-(t - seconds) / 0.05);
    const double vibrato = std::min(1.0, std::max(0.0, t - 0.35) * 2) * std::sin(kTurn * 4.6 * t);
    // Summing the phase lets the pitch waver without jumps in the wave. The note begins 1.2 %
    // flat, and the vibrato waits 0.35 s, so short notes stay straight.
    phase += kTurn * hertz * (1 + 0.004 * vibrato - 0.012 * std::exp(-t / 0.04)) / kRate;
    const double tone = std::sin(phase) + 0.22 * std::sin(2 * phase) + 0.1 * std::sin(3 * phase);
    const double air = breath(noise.Next()) * (0.5 + 1.5 * std::exp(-t / 0.05));
    voice[i] =
        static_cast<float>(0.2 * loudness * rise * fall * (1 + 0.12 * vibrato) * (tone + air));
  }
  return voice;
}

std::vector<float> Bell(double hertz, double seconds, double loudness) {
  return Ring(hertz, seconds, 0.22 * loudness,
              {{1, 1, seconds},
               {2.003, 0.5, seconds * 0.7},
               {2.76, 0.35, seconds * 0.5},
               {4.07, 0.18, seconds * 0.3},
               {5.43, 0.12, seconds * 0.18}},
              0.002);
}

std::vector<float> Gong(double hertz, double seconds, double loudness, uint32_t seed) {
  std::vector<Partial> partials;
  Noise noise(seed);
  for (int i = 1; i <= 22; i++) {
    // Neighbours lie 0.43 apart and each moves by 0.09 at most, so they keep their order. The
    // draws from `noise` follow a fixed sequence; another one would change the gong of every seed.
    const double ratio = 1 + 0.43 * (i - 1) + 0.09 * noise.Next();
    partials.push_back(
        {ratio, (0.6 + 0.4 * noise.Next()) / std::pow(i, 0.85), seconds / std::pow(i, 0.45)});
  }
  return Ring(hertz, seconds, 0.16 * loudness, partials, 0.03);
}

std::vector<float> Drum(double hertz, double loudness, uint32_t seed) {
  std::vector<float> voice = Silence(1.1);
  Noise noise(seed);
  LowPass skin(500);
  double phase = 0;
  for (size_t i = 0; i < voice.size(); i++) {
    const double t = static_cast<double>(i) / kRate;
    // The pitch falls from 1.7 times `hertz` towards `hertz`, and the overtone follows, as it is
    // taken from the same phase.
    phase += kTurn * hertz * (1 + 0.7 * std::exp(-t / 0.025)) / kRate;
    const double body =
        std::sin(phase) * std::exp(-t / 0.2) + 0.3 * std::sin(1.59 * phase) * std::exp(-t / 0.09);
    voice[i] = static_cast<float>(0.5 * loudness * (1 - std::exp(-t / 0.002)) *
                                  (body + 1.2 * skin(noise.Next()) * std::exp(-t / 0.02)));
  }
  return voice;
}

std::vector<float> Block(double hertz, double loudness, uint32_t seed) {
  std::vector<float> voice = Silence(0.25);
  Noise noise(seed);
  // The strike is over in a few milliseconds, and these two carry the sound. Their gain contains 1
  // - radius, about 0.002 at 0.07 s, which the factor 20 below makes up for.
  Resonator first(hertz, 0.07), second(hertz * 2.42, 0.035);
  for (size_t i = 0; i < voice.size(); i++) {
    const double strike = noise.Next() * std::exp(-static_cast<double>(i) / kRate / 0.0012);
    voice[i] = static_cast<float>(20 * loudness * (first(strike) + 0.7 * second(strike)));
  }
  return voice;
}

std::vector<float> Coin(double hertz, double loudness) {
  return Ring(hertz, 0.5, 0.2 * loudness,
              {{1, 1, 0.45}, {1.516, 0.8, 0.35}, {2.31, 0.6, 0.25}, {3.42, 0.4, 0.15}}, 0.0006);
}
