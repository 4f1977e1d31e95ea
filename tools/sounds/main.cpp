// Makes all sounds of the game.
//   sounds FOLDER [NAME…]
#include <algorithm>
#include <cmath>
#include <filesystem>
#include <functional>
#include <future>
#include <iostream>
#include <string>
#include <vector>

#include "music.h"
#include "sound.h"

namespace {

// Twelve half tones double the frequency: -9 gives about 261.6, the c below the a, and 12 gives
// 880.
double Hertz(int halfTonesAboveA) { return 440 * std::pow(2, halfTonesAboveA / 12.0); }

// Plucked notes one after the other, in half tones above the a of the tuning fork.
Sound Run(const std::vector<int>& notes, double pause, double loudness, double soft = 0.4) {
  Sound sound;
  // Serves both as the seed of each pluck and as its place in the row. As it starts at 1, the
  // first note comes after one pause and not at 0.
  uint32_t seed = 1;
  for (const int note : notes) {
    sound.Add(Pluck(Hertz(note), loudness, {.ring = 2.2, .soft = soft}, seed), pause * seed, 0.5);
    seed++;
  }
  return sound;
}

// The common end of the short sounds. A hall of 0 leaves the reverberation out; Finish comes last
// so that it works on the sound with its echo.
Sound Done(Sound sound, double hall, double peak) {
  if (hall > 0) sound.Reverberate(hall, 1.4);
  sound.Finish(peak);
  return sound;
}

Sound Click() {
  Sound sound;
  sound.Add(Block(920, 1, 3), 0);
  return Done(sound, 0, 0.5);
}

Sound Page() {  // a brush over silk strings
  // Up the five tones c d e g a to the next c, at 0.045 to 0.27, softer than Run's usual 0.4.
  return Done(Run({-9, -7, -5, -2, 0, 3}, 0.045, 0.5, 0.7), 0.3, 0.5);
}

Sound Time() {  // one calm bell: for an evening together as for the end of a fight
  Sound sound;
  sound.Add(Bell(Hertz(-9), 2.6, 0.8), 0, 0.45);
  // Seven half tones, a fifth, above the first bell, which still rings when this one enters
  // quieter.
  sound.Add(Bell(Hertz(-2), 2.2, 0.5), 0.28, 0.6);
  return Done(sound, 0.4, 0.5);
}

Sound Question() {
  Sound sound;
  sound.Add(Block(620, 0.9, 5), 0, 0.45);
  // About a fourth above the first block, so the knock rises as a question does. The string enters
  // at the same moment.
  sound.Add(Block(830, 0.7, 6), 0.11, 0.55);
  sound.Add(Pluck(Hertz(-5), 0.6, {.ring = 1.8, .soft = 0.6}, 7), 0.11);
  return Done(sound, 0.25, 0.5);
}

Sound Coins() {
  Sound sound;
  // The heights go up and down by turns, so that the coins don't sound like a scale.
  const double heights[] = {2780, 3320, 2960, 3740, 3150};
  double at = 0, loudness = 1;
  for (const double height : heights) {
    sound.Add(Coin(height, loudness), at, 0.4 + at);
    // Uses the loudness of the coin just added, so it must come before the line below. The gaps
    // shrink with it: 0.075, then 0.0714, then about 0.068. The place moves along with the time,
    // from 0.4 to about 0.68.
    at += 0.055 + 0.02 * loudness;
    loudness *= 0.82;
  }
  return Done(sound, 0.15, 0.42);
}

Sound Success() {
  Sound sound = Run({-5, -2, 0, 3, 7}, 0.085, 0.8);
  // Run puts its fifth note at 5 * 0.085 = 0.425, so the bell strikes right after it, at the same
  // pitch.
  sound.Add(Bell(Hertz(7), 2, 0.5), 0.43, 0.6);
  return Done(sound, 0.35, 0.55);
}

Sound Won() {
  Sound sound;
  // The last gap is half as long as the others, which drives the beats towards the gong at 0.6.
  for (const double at : {0.0, 0.2, 0.4, 0.5}) sound.Add(Drum(78, 0.9, 11), at, 0.45);
  sound.Add(Gong(150, 3.5, 0.7, 12), 0.6, 0.5);
  int count = 0;
  for (const int note : {-5, 0, 2, 4, 7, 12}) {
    // The first string sounds together with the gong, and the sixth at 1.1.
    sound.Add(Pluck(Hertz(note), 0.8, {.ring = 2.6, .soft = 0.35}, 13), 0.6 + 0.1 * count++, 0.6);
  }
  return Done(sound, 0.4, 0.6);
}

Sound Lost() {
  Sound sound;
  sound.Add(Drum(55, 0.9, 21), 0, 0.5);
  sound.Add(Gong(92, 4, 0.6, 22), 0.05, 0.5);
  int count = 0;
  // Falls where Won climbs, and more slowly: the strings enter at 0.35, 0.69, 1.03 and 1.37. Slide
  // and tremble make them waver.
  for (const int note : {-2, -5, -7, -12}) {
    sound.Add(Pluck(Hertz(note), 0.6, {.ring = 3, .soft = 0.7, .slide = 1, .tremble = 0.2}, 23),
              0.35 + 0.34 * count++, 0.45);
  }
  return Done(sound, 0.45, 0.55);
}

Sound Draw() {
  Sound sound;
  // Two equal beats, and after the same gap, at 0.64, the two strings together.
  for (const double at : {0.0, 0.32}) sound.Add(Drum(66, 0.8, 31), at, 0.5);
  sound.Add(Pluck(Hertz(-5), 0.6, {.ring = 2.6, .soft = 0.6}, 32), 0.64, 0.4);
  // A fifth below the other string, written as -5 - 7 to show it. The two stand at 0.4 and 0.6,
  // evenly around the middle.
  sound.Add(Pluck(Hertz(-5 - 7), 0.6, {.ring = 2.8, .soft = 0.6}, 33), 0.64, 0.6);
  return Done(sound, 0.4, 0.5);
}

Sound Birth() {
  Sound sound;
  int count = 0;
  for (const int note : {3, 7, 10, 12, 15, 19, 22}) {
    // Each bell is later, louder and further across than the one before: from 0, 0.5 and 0.3 to
    // 0.78, 0.68 and 0.72. Changing the number of notes moves all three ends.
    sound.Add(Bell(Hertz(note), 2.4, 0.5 + 0.03 * count), 0.13 * count, 0.3 + 0.07 * count);
    count++;
  }
  // Enters with the last bell, at 0.78, on the pitch of the first. With more or fewer bells this
  // time has to be changed too.
  sound.Add(Flute(Hertz(3), 1.6, 0.35, 41), 0.78, 0.5);
  return Done(sound, 0.5, 0.5);
}

// ---- Music ----

const Tune kCourtyard{.key = 43,
                      .beat = 0.9,
                      .first = Lead::Zither,
                      .second = Lead::Flute,
                      .one =
                          "5 - 6 1' | 2' - 1' 6 | 5 6_ 5_ 3 5 | 5 - - - |"
                          "3 - 5 6 | 1' - 6 5 | 3 5_ 3_ 2 1 | 2 - - -",
                      .two =
                          "3' - 2' 1' | 2' - 6 - | 1' 6_ 5_ 3 5 | 6 - - - |"
                          "5 - 6 1' | 6 5 3 - | 2 3_ 5_ 2 3 | 1 - - -",
                      .basses = "1651 1625 1266 1651",
                      .seed = 101};

// As in all these tunes, basses holds sixteen degrees, one for each bar: eight under the first
// half and eight under the second. Each half must therefore fill eight bars of four beats, or
// melody and bass drift apart. Key 36 puts degree 1 at about 261.6 hertz.
const Tune kMist{.key = 36,
                 .beat = 1.02,
                 .first = Lead::Flute,
                 .second = Lead::Zither,
                 .one =
                     "6 - - 1'_ 2'_ | 3' - 2' 1' | 6 - 5_ 6_ 1' | 6 - - - |"
                     "3 - 5 6 | 1' - 6_ 5_ 3 | 2 - 3_ 5_ 2 | 3 - - -",
                 .two =
                     "6 1' 2' - | 3' - 5' 3' | 2' - 1'_ 2'_ 6 | 1' - - - |"
                     "6 - 5 3 | 5 6_ 5_ 3 2 | 1 2 3 5 | 6 - - -",
                 .basses = "6126 6126 6121 6216",
                 .seed = 102};

// The quickest beat of all the tunes, with a drum at the start of each bar. The 0 at its end is a
// rest, so the last 5 lasts three beats.
const Tune kMarket{.key = 41,
                   .beat = 0.74,
                   .first = Lead::Zither,
                   .second = Lead::Bells,
                   .one =
                       "5 5_ 6_ 1' 6 | 5 3 5 - | 2' 2'_ 3'_ 2' 1' | 6 - 5 - |"
                       "3 3_ 5_ 6 1' | 6 5 3 - | 2 3 5 3_ 2_ | 5 - - -",
                   .two =
                       "1' 2' 3' 2' | 1' 6 5 - | 6 1'_ 6_ 5 3 | 2 - - - |"
                       "3 5 6 1' | 2' 1' 6 5 | 3 5_ 6_ 2' 1' | 5 - - 0",
                   .basses = "5152 1625 1162 1625",
                   .seed = 103,
                   .drum = true};

// The zither leads both halves, so every note of two beats or more is answered an octave lower.
// The comma in 6, puts that note three half tones below degree 1.
const Tune kPine{.key = 38,
                 .beat = 1.08,
                 .first = Lead::Zither,
                 .second = Lead::Zither,
                 .one =
                     "2 - - 3 | 5 - 6 - | 1' - 6 5 | 6 - - - |"
                     "5 - 3 2 | 3 - 5 - | 2 - 1 6, | 2 - - -",
                 .two =
                     "6 - 1' 2' | 3' - 2' - | 1' - 6_ 1'_ 5 | 6 - - - |"
                     "3 - 5 6 | 5 - 3 - | 2 3 1 6, | 2 - - -",
                 .basses = "2566 2122 6216 2152",
                 .seed = 104};

// With bells leading the first half, it is the flute that joins in when that half comes again.
const Tune kLanterns{.key = 40,
                     .beat = 0.86,
                     .first = Lead::Bells,
                     .second = Lead::Flute,
                     .one =
                         "3 5 6 - | 5 6 1' - | 2' 1' 6 5 | 3 - - - |"
                         "2 3 5 - | 6 5 3 - | 5 3 2 1 | 1 - - -",
                     .two =
                         "1' - 2' 3' | 5' - 3' 2' | 1' 2' 6 1' | 5 - - - |"
                         "6 - 1' 2' | 1' - 6 5 | 3 5 2 3 | 1 - - -",
                     .basses = "1566 2151 1165 6251",
                     .seed = 105};

// The flute's long notes get no answer from below, so the first half is barer than the second,
// which the bells lead.
const Tune kMoon{.key = 34,
                 .beat = 1.0,
                 .first = Lead::Flute,
                 .second = Lead::Bells,
                 .one =
                     "3' - - 2' | 1' - 6 - | 5 - 6 1' | 2' - - - |"
                     "3' - 2' 1' | 6 - 5 3 | 5 - 6_ 1'_ 5 | 6 - - -",
                 .two =
                     "6 1' 3' - | 2' 1' 6 - | 5 6 1' 2' | 3' - - - |"
                     "2' - 3' 2' | 1' - 6 5 | 3 - 5 1' | 6 - - -",
                 .basses = "6125 6156 6256 5166",
                 .seed = 106};

// Played with the form "12", so each half is heard once and no other hands join in.
const Tune kRoad{// a life looked back on
                 .key = 38,
                 .beat = 1.0,
                 .first = Lead::Zither,
                 .second = Lead::Flute,
                 .one =
                     "1 - 2 3 | 5 - 6 5 | 1' - 6 5 | 3 - - - |"
                     "2 - 3 5 | 6 - 5 3 | 2 - 3 2 | 1 - - -",
                 .two =
                     "5 - 6 1' | 3' - 2' 1' | 2' - 1' 6 | 5 - - - |"
                     "6 - 5 3 | 5 - 3 2 | 1 2 3 2 | 1 - - -",
                 .basses = "1161 2521 1625 6251",
                 .seed = 107,
                 .drum = true};

const Tune kRiver{.key = 41,
                  .beat = 1.02,
                  .first = Lead::Flute,
                  .second = Lead::Zither,
                  .one =
                      "3 - 5 6 | 1' - 2' - | 3' 2' 1' 6 | 5 - - - |"
                      "6 - 1' 6 | 5 - 3 - | 2 3 5 2 | 1 - - -",
                  .two =
                      "1' - 2' 3' | 2' - 1' 6 | 5 6 1' 5 | 6 - - - |"
                      "3' - 2' 1' | 6 - 5 3 | 2 3 2 1 | 1 - - -",
                  .basses = "1625 6121 1256 1651",
                  .seed = 108};

// Its form "012" begins with two bars of basses alone, eight beats, before the zither enters.
const Tune kStory{// the opening story: old strings, a far bell
                  .key = 33,
                  .beat = 1.1,
                  .first = Lead::Zither,
                  .second = Lead::Flute,
                  .one =
                      "6, - - 1 | 2 - 3 - | 5 - 3 2 | 3 - - - |"
                      "6 - 5 3 | 2 - 1 - | 2 - 3 1 | 6, - - -",
                  .two =
                      "3 - 5 6 | 1' - 6 - | 5 - 6 3 | 5 - - - |"
                      "6 - 1' 6 | 5 - 3 2 | 1 2 3 1 | 6, - - -",
                  .basses = "6265 6216 1655 6216",
                  .seed = 109,
                  .drum = true};

// The name is both what the command line accepts and the file's name without its ending.
struct Named {
  const char* name;
  std::function<Sound()> make;
};

const std::vector<Named> kSounds{
    {"click", Click},        // every button
    {"page", Page},          // the skill page opens
    {"time", Time},          // time spent together; a battle ends
    {"question", Question},  // a warning or a question opens
    {"coins", Coins},        // the player receives money
    {"success", Success},    // level, star, soul, re-forge
    {"won", Won},            // a battle's result
    {"lost", Lost},
    {"draw", Draw},
    {"birth", Birth},  // a rare or unique child
    {"theme-1", [] { return Play(kCourtyard); }},
    {"theme-2", [] { return Play(kMist); }},
    {"theme-3", [] { return Play(kMarket); }},
    {"theme-4", [] { return Play(kPine); }},
    {"theme-5", [] { return Play(kLanterns); }},
    {"theme-6", [] { return Play(kMoon); }},
    {"ending-1", [] { return Play(kRoad, "12"); }},  // the life ended: a man played, or anyone else
    {"ending-2", [] { return Play(kRiver, "12"); }},
    {"story", [] { return Play(kStory, "012"); }},
};

}  // namespace

int main(int count, char** arguments) {
  if (count < 2) {
    std::cerr << "usage: sounds FOLDER [NAME...]\n";
    return 2;
  }
  const std::string folder = arguments[1];
  // Empty when only the folder is given, which then means all sounds.
  const std::vector<std::string> wanted(arguments + 2, arguments + count);
  // Does nothing if the folder is there already, and throws if it can't be made.
  std::filesystem::create_directories(folder);

  std::vector<std::future<bool>> writing;
  for (const Named& sound : kSounds) {
    if (!wanted.empty() && std::find(wanted.begin(), wanted.end(), sound.name) == wanted.end()) {
      continue;
    }
    // Each sound is made on a thread of its own. The references hold because kSounds lasts as long
    // as the program, and folder outlives the futures, whose destructors wait for their threads.
    writing.push_back(std::async(std::launch::async, [&folder, &sound] {
      return sound.make().Write(folder + "/" + sound.name + ".wav");
    }));
  }
  // get() waits for the file and may be called only once per future, so this one pass does both
  // the waiting and the counting.
  const auto failed =
      std::count_if(writing.begin(), writing.end(), [](auto& one) { return !one.get(); });
  if (failed) {
    std::cerr << "sounds: " << failed << " files could not be written to " << folder << "\n";
  }
  // Names that match no sound leave writing empty, and that counts as a failure as well.
  return failed || writing.empty();
}
