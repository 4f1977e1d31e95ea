// Levels: somebody to fight, or a dungeon, with a number of tries that come back after some rounds.
#pragma once

#include <string>

#include "engine/core/text_map.h"
#include "game/battle/battle_record.h"
#include "game/core/kinds.h"
#include "game/core/part.h"

class FightSystem;
class JsonObject;

class FightLevels : public Part {
 public:
  explicit FightLevels(FightSystem& system) : system_(system) {}

  static const JsonObject* Row(std::string_view id);
  static int32_t NeedStar(std::string_view id);
  static int64_t NeedMind(std::string_view id);
  static Ids Roles(const JsonObject& row);      // whom one meets there
  static int32_t Power(const JsonObject& row);  // of the strongest of them

  int32_t Times(std::string_view id) const;          // tries that are left
  static int32_t RoundsToMore(std::string_view id);  // until there are new ones; 0: never
  void SetTimes(std::string_view id, int32_t times);
  void GiveBack(std::string_view id);  // a try that came to nothing; "": of no level

  // `force`: leaves the dungeon that the player is in without asking. The callback is for levels
  // that are one fight.
  void Fight(const std::string& id, const BattleCallback& done = {}, bool force = false);
  void Sweep(const std::string& id);  // its reward without the fight
  void OnWin(const std::string& id);
  bool IsWon(std::string_view id) const;  // it can be swept
  void AddWon(const std::string& id);
  void RemoveWon(std::string_view id);

  void UpdateRound();
  void Fields(Saved& saved) override;

 private:
  void StartMap(const std::string& id, const std::string& mapId);

  engine::TextMap<int32_t> times_;
  Ids won_;

  // not saved
  FightSystem& system_;
};
