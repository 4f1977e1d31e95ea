/*
 * Turns tunes written in digits into sound. Play goes through the form one character at a time and
 * lets a Player lay bars of bass and halves of melody onto one shared Sound. Read turns the
 * notation into notes counted in beats, and Put turns beats into time. Chance comes from the
 * tune's seed and is drawn in the order of the calls, so reordering them changes the notes that
 * follow.
 */
#include "music.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <sstream>

namespace {

struct Note {
  double at, length;  // beats
  int pitch;          // half tones above the key's degree 1
};

constexpr int kDegrees[] = {0, 2, 4, 5, 7, 9, 11};
constexpr int kFiveTones[] = {0, 2, 4, 7, 9};
constexpr int kBeatsPerBar = 4;

// Bar lines are only for the eye. The word 1'_ becomes pitch 12 with half a beat, and 0 lets time
// pass without a note.
std::vector<Note> Read(std::string notation) {
  std::replace(notation.begin(), notation.end(), '|', ' ');
  std::vector<Note> notes;
  double at = 0;
  std::istringstream words(notation);
  for (std::string word; words >> word;) {
    if (word == "-") {
      // Lengthens the last note only if it reaches up to here; in "5 0 -" the dash prolongs the
      // rest instead.
      if (!notes.empty() && notes.back().at + notes.back().length >= at) notes.back().length++;
      at++;
      continue;
    }
    double length = 1;
    int octave = 0;
    for (const char mark : word.substr(1)) {
      if (mark == '_') length /= 2;
      if (mark == '\'') octave++;
      if (mark == ',') octave--;
    }
    if (word[0] != '0') notes.push_back({at, length, kDegrees[word[0] - '1'] + 12 * octave});
    at += length;
  }
  return notes;
}

// 32.703 hertz is the c three octaves below middle c, so key 36 with pitch 0 gives about 261.6.
double Hertz(int key, int pitch) { return 32.703 * std::pow(2, (key + pitch) / 12.0); }

// The note so many steps above a degree, on the scale of five tones.
int StepsAbove(int degree, int steps) {
  // The degree must be 1, 2, 3, 5 or 6, as 4 and 7 aren't among the five tones. Three steps above
  // 5: index 3 + 3 = 6, which gives 2 + 12 = 14 half tones.
  const auto* found = std::find(std::begin(kFiveTones), std::end(kFiveTones), kDegrees[degree - 1]);
  const int at = static_cast<int>(found - std::begin(kFiveTones)) + steps;
  return kFiveTones[at % 5] + 12 * (at / 5);
}

class Player {
 public:
  Player(const Tune& tune, Sound& sound) : tune_(tune), sound_(sound), hand_(tune.seed) {}

  // A half of the tune from a beat on. When it comes again, other hands join in.
  void Half(const std::string& notation, Lead lead, double from, bool again) {
    for (const Note& note : Read(notation)) {
      // Runs from 0 to 1 over four bars, so the sine swells from 0.62 to 0.87 in their middle and
      // fades again. The first beat of a bar gets 0.08 more.
      const double phrase = std::fmod(note.at, 4 * kBeatsPerBar) / (4 * kBeatsPerBar);
      const double loudness = 0.62 + 0.25 * std::sin(phrase * std::numbers::pi) +
                              (std::fmod(note.at, kBeatsPerBar) == 0 ? 0.08 : 0) +
                              0.05 * hand_.Next();
      Voice(lead, note, from, loudness);
      if (lead != Lead::Flute && note.length >= 2) {  // a long note is answered from below
        Voice(Lead::Zither, {note.at + 1, 1, note.pitch - 12}, from, loudness * 0.45);
      }
      // Only notes that begin a bar are doubled.
      if (again && note.at == std::floor(note.at) &&
          static_cast<int>(note.at) % kBeatsPerBar == 0) {
        Voice(lead == Lead::Bells ? Lead::Flute : Lead::Bells, {note.at, 3, note.pitch}, from,
              loudness * 0.3);
      }
    }
  }

  void Bar(int degree, double from) {
    constexpr struct {
      double at;
      int steps;
      double loudness;
    } kPattern[] = {{0, 0, 0.5}, {1, 3, 0.3}, {2, 5, 0.34}, {3, 7, 0.26}};
    // Over degree 1 the steps 0, 3, 5 and 7 give 0, 7, 12 and 16 half tones: a broken chord, two
    // octaves below the tune's key.
    for (const auto& [at, steps, loudness] : kPattern) {
      const double hertz = Hertz(tune_.key - 24, StepsAbove(degree, steps));
      Put(Pluck(hertz, loudness, {.ring = 4.5, .soft = 0.85}, Seed()), from + at, 0.38);
    }
    if (tune_.drum) Put(Drum(62, 0.3, Seed()), from, 0.55);
  }

 private:
  void Voice(Lead lead, const Note& note, double from, double loudness) {
    const double hertz = Hertz(tune_.key, note.pitch), at = from + note.at;
    switch (lead) {
      case Lead::Zither: {
        PluckStyle style{.ring = 3.6, .soft = 0.5};
        if (note.length >= 2) style.tremble = 0.12;
        if (note.length >= 2 && hand_.Next() > 0.2) style.slide = -2;
        Put(Pluck(hertz, loudness, style, Seed()), at, 0.56);
        break;
      }
      case Lead::Flute:
        // The flute needs its length in time rather than beats; the 0.96 leaves a little breath
        // before the next note.
        Put(Flute(hertz, note.length * tune_.beat * 0.96, loudness * 0.75, Seed()), at, 0.62);
        break;
      case Lead::Bells:
        Put(Bell(hertz * 2, 3.2, loudness * 0.9), at, 0.7);
        break;
    }
  }

  // No hand is a clock.
  void Put(const std::vector<float>& voice, double beats, double place) {
    // The 0.02 keeps the first note from starting before 0, as long as Next() stays within -1 and
    // 1.
    sound_.Add(voice, beats * tune_.beat + 0.02 + 0.012 * hand_.Next(), place);
  }
  // Tunes with different seeds share none of these numbers while each uses fewer than a thousand.
  uint32_t Seed() { return tune_.seed * 1000 + count_++; }

  const Tune& tune_;
  Sound& sound_;
  Noise hand_;
  uint32_t count_ = 0;
};

}  // namespace

Sound Play(const Tune& tune, const std::string& form) {
  std::vector<int> basses;
  for (const char degree : tune.basses) {
    if (degree != ' ') basses.push_back(degree - '0');
  }
  const size_t half = basses.size() / 2;

  Sound sound;
  Player player(tune, sound);
  double at = 0;
  bool again = false;
  const auto bars = [&](size_t first, size_t count) {
    for (size_t i = 0; i < count; i++) {
      player.Bar(basses[first + i], at + static_cast<double>(i) * kBeatsPerBar);
    }
  };
  for (const char part : form) {
    const size_t count = part == '0' ? 2 : half;
    bars(part == '2' ? half : 0, count);
    // again changes only after Half has received it: the first '1' is plain, later ones are joined
    // by other hands.
    if (part == '1') player.Half(tune.one, tune.first, at, again), again = true;
    if (part == '2') player.Half(tune.two, tune.second, at, false);
    at += static_cast<double>(count) * kBeatsPerBar;
  }
  // One more bar on the last bass, without melody.
  player.Bar(basses.back(), at);  // comes to rest
  sound.Reverberate(0.5, 2.6);
  sound.Finish(0.8, 0.05);
  return sound;
}
