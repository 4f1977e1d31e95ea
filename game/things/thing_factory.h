// The one place where things are made from an id.
#pragma once

#include <string>
#include <string_view>

#include "game/things/thing.h"

namespace ThingFactory {

// The last id that a unique thing got: they count down from -1. Saved with the game.
inline int32_t InstanceCounter = 0;
std::string NextInstanceId();

// What a new thing is about, see Thing::Param1.
struct Origin {
  std::string param1, param2;
};

// A person's id gives that person. Null, with a line in the log, for an id that no table knows.
Ref<Thing> Create(std::string_view id, const Origin& origin = {});
Ref<Thing> Create(std::string_view id, JsonObject& row);  // as that row describes it

// One as good as that, down to what was drawn for it, with a key of its own. Nobody wears it.
Ref<Thing> Copy(const Thing& thing);

// Only of the kind that its id tells: it has neither been begun nor does it count as made.
Ref<Thing> MakeBare(std::string_view id, JsonObject* row = nullptr);

std::string WeaponKindName(int32_t weaponKind);

}  // namespace ThingFactory
