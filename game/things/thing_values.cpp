#include "game/things/thing_values.h"

#include <algorithm>

#include "game/things/upgradable_thing.h"

namespace {

bool IsIn(const Ids& keys, const std::string& key) {
  return std::ranges::find(keys, key) != keys.end();
}
// What a thing can give, in the order in which it is told.
const Ids& TellingAttrs() {
  static const Ids keys = [] {
    Ids all = VarObject::MainAttrs();
    const Ids& rates = VarObject::SubAttrs();
    all.insert(all.end(), rates.begin(), rates.end());
    for (const char* key : {"asp", "critdef", "iq", "force", "wisdom", "cmd", "politics", "speed",
                            "luck", "fpmax", "morale", "pt_hit", "pt_sub_def", "hw_hit"}) {
      all.emplace_back(key);
    }
    return all;
  }();
  return keys;
}

}  // namespace

// What is its own, with what its level adds; then what it has by its level alone. Of that the main
// values are told by its strength, and an effect's by the effect's text.
CountList ThingValues::Of(const Thing& thing) {
  CountList values;
  const auto add = [&](const std::string& key) {
    const int32_t value = thing.GetAttrOr(key, 0);
    if (value != 0) values.Set(key, value);
  };
  const auto* upgradable = dynamic_cast<const UpgradableThing*>(&thing);
  for (const std::string& key : TellingAttrs()) {
    if (!upgradable || upgradable->BaseAttrOr(key, 0) != 0) add(key);
  }
  if (!upgradable) return values;
  for (const auto& formula : upgradable->PropFormulas()) {
    const std::string& key = formula->name;
    if (!IsIn(VarObject::MainAttrs(), key) && !key.starts_with("eff")) add(key);
  }
  return values;
}
