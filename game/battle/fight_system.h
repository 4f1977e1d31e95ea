// Challenges: levels, duels to the death, and the contest for somebody's hand. What they share is
// kept here.
#pragma once

#include <string>
#include <vector>

#include "game/core/game_system.h"
#include "game/core/kinds.h"

class BattleRecord;
class DeathDuels;
class FightLevels;
class JsonObject;
class MarryContest;
class Role;

class FightSystem : public GameSystem {
 public:
  FightSystem();
  ~FightSystem() override;

  Own<FightLevels> levels;
  Own<DeathDuels> duels;
  Own<MarryContest> contest;

  // What a row of the table "fight" is.
  enum class RowType : int32_t { None, Die, Marry, Single, Group };
  static std::vector<const JsonObject*> Rows(RowType type);

  // Whom the player has beaten in single fights, and which places he attacked this round.
  bool HasBeaten(std::string_view roleId) const;
  void SetHasBeaten(const std::string& roleId, bool beaten = true);
  bool HasAttacked(std::string_view placeId) const;
  void SetHasAttacked(const std::string& placeId, bool attacked = true);
  int32_t PlayerFightRound() const { return playerFights_; }  // his fights in this round

  void OnRoleBattle(Role& first, Role& second, int32_t winGroup, const BattleRecord& battle);
  void OnRoleRemove(Role& role);
  void OnNextRound();

  Task<> UpdateRound() override;
  void Fields(Saved& saved) override;

 private:
  Ids beaten_, attacked_;
  int32_t playerFights_ = 0;
};

inline FightSystem& Fights() { return GameSystem::Of<FightSystem>(); }
