// The small language of events: paths such as "r100023.hp" name a value of the world.
#pragma once

#include <string>
#include <string_view>
#include <utility>

class EventVarScript {
 public:
  static std::string GetValue(const std::string& path);

  // "r100023" is "r" and "100023"; what follows a minus sign belongs to the number.
  static std::pair<std::string, std::string> SplitAtNumber(std::string_view name);
};
