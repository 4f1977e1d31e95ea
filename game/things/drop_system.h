// What fights, dungeons and some items leave to be found. A drop has rows, of which each may give
// one thing, and turns into a better one when it has been rolled often enough.
#pragma once

#include <vector>

#include "engine/core/text_map.h"
#include "framework/data/count_list.h"
#include "game/core/game_system.h"
#include "game/core/kinds.h"

class JsonObject;
class Thing;

class DropSystem : public GameSystem {
 public:
  DropSystem();
  ~DropSystem() override;

  CountList Roll(std::string_view dropId);
  void RollThings(std::string_view dropId, std::vector<Ref<Thing>>& into);  // adds to the list
  CountList RollGroup(std::string_view group);                              // of one thing at most

  // All that it can give, with the least count of each.
  std::vector<Ref<Thing>> Preview(std::string_view dropId) const;

  void Fields(Saved& saved) override;

 private:
  struct Tables {
    engine::TextMap<Ids> rows;                               // by drop id
    engine::TextMap<std::vector<const JsonObject*>> groups;  // by the row that rolls them
  };
  const Tables& GetTables() const;
  std::string Upgraded(const std::string& row);

  engine::TextMap<int32_t> counters_;  // rolls since the last upgrade

  // not saved
  mutable Tables tables_;
};

inline DropSystem& Drops() { return GameSystem::Of<DropSystem>(); }
