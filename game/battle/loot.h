// What the winner of a fight takes from the loser.
#pragma once

#include <string_view>

class Role;

class Loot {
 public:
  // How likely somebody loses a thing, in percent; `old`: one that the winner has already.
  static float Ratio(const Role& loser, std::string_view id, bool old = false);
};
