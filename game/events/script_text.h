// The small language of events. Paths such as "r100023.hp" name a value of the world, in braces
// they are tags of a text: "{vr2.name} has died."
//
//   r100023.hp   a person; "r" alone is whom the present event is about
//   f12.fame     a force               t3001.name  a thing
//   v3  v.told   what events remember  vr2.name    the person whose id is remembered as "2"
//   .place       the running game      s2001       a text        gv72   a constant
//   d6           0 to 5 by chance      wt3         0 to 2, by the weights remembered as 1 to 3
//
// Setting one of these remembers the result of a small sum: "add5=told" adds 5 to "told".
#pragma once

#include <string>
#include <string_view>
#include <utility>

#include "framework/core/types.h"

class EventVarScript {
 public:
  // What is no path stands for itself.
  static std::string GetValue(std::string_view path);
  static void SetValue(std::string_view path, const std::string& value);
  static bool IsMemory(std::string_view path);  // setting it changes nobody in the world
  static bool IsVarName(std::string_view name) { return name.starts_with('v') || name[0] == '$'; }

  // With its tags filled in, and numbers among them as they are always written.
  static std::string FormatText(std::string_view text);
  static std::string FormatText(int32_t textId, const Args& args = {});

  // "r100023" is "r" and "100023"; what follows a minus sign belongs to the number.
  static std::pair<std::string, std::string> SplitAtNumber(std::string_view name);
};
