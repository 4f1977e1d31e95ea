// Background music: melodies in numbered notation, and how a few instruments play them.
#pragma once

#include <string>

#include "sound.h"

enum class Lead { Zither, Flute, Bells };

// A melody of two halves. Notation: 1 to 7 are the degrees of the key, 0 is a rest, each one beat
// long; "'" lifts by an octave and "," lowers; "_" halves the length; "-" holds the note for
// another beat; "|" stands between the bars of four beats.
struct Tune {
  int key;             // half tones of the degree 1 above the lowest C of the piano
  double beat;         // seconds
  Lead first, second;  // who plays the first half, who the second
  std::string one, two;
  std::string basses;  // degree of the lowest note in each bar of both halves
  uint32_t seed;
  bool drum = false;
};

// Plays an opening, the first half, the second and the first again, or only the halves named
// ("12", "1").
Sound Play(const Tune& tune, const std::string& form = "0121");
