// Challenges: levels that can be fought again and again, duels to the death by date, and the
// contest for somebody's hand.
#pragma once

#include <string>
#include <vector>

#include "engine/core/text_map.h"
#include "framework/data/json.h"
#include "game/battle/battle_record.h"
#include "game/core/game_system.h"
#include "game/core/kinds.h"

class AppointRecord;

class FightSystem : public GameSystem {
 public:
  FightSystem();
  ~FightSystem() override;

  // ---- levels ----
  static const JsonObject* LevelRow(std::string_view id);
  int32_t LevelTimes(std::string_view id) const;  // tries that are left
  void SetLevelTimes(std::string_view id, int32_t times);
  void GiveBack(std::string_view id);  // a try that came to nothing; "": of no level
  static int32_t LevelNeedStar(std::string_view id);
  static int64_t LevelNeedMind(std::string_view id);
  static Ids LevelRoles(const JsonObject& row);  // whom one meets there

  // `force`: leaves the dungeon that the player is in without asking. The callback is for levels
  // that are one fight.
  void FightLevel(const std::string& id, const BattleCallback& done = {}, bool force = false);
  void SweepLevel(const std::string& id);  // its reward without the fight
  void OnLevelWin(const std::string& id);
  bool IsLevelWin(std::string_view id) const;  // it can be swept
  void AddLevelWin(const std::string& id);
  void RemoveLevelWin(std::string_view id);

  // ---- whom the player has beaten in single fights, and which places he attacked this round ----
  bool HasBeaten(std::string_view roleId) const;
  void SetHasBeaten(const std::string& roleId, bool beaten = true);
  bool HasAttacked(std::string_view placeId) const;
  void SetHasAttacked(const std::string& placeId, bool attacked = true);
  int32_t PlayerFightRound() const { return playerFights_; }  // his fights in this round

  // ---- duels to the death ----
  void OnFightResult(int32_t winGroup, const Role& enemy);
  void NextFight(bool check = false);  // true: it may be due at once
  int32_t CurrentFight() const { return fight_; }

  // ---- the contest for somebody's hand ----
  static std::vector<const JsonObject*> MarryData();  // all that there can be
  void MarryAppoint(bool byPlayer);                   // a challenger steps forward
  bool Marrying() const { return !marryRole_.empty(); }
  bool HasMarryChall() const { return !marryChallenger_.empty(); }
  const std::string& MarryRole() const { return marryRole_; }
  const std::string& MarryChallRole() const { return marryChallenger_; }
  const std::string& MarryWinRole() const { return marryWinner_; }  // who would get it now
  int32_t MarryRemainRound() const { return marryRounds_; }
  bool MarryFighted(std::string_view roleId) const;

  void OnRoleBattle(Role& first, Role& second, int32_t winGroup, const BattleRecord& battle);
  void OnRoleRemove(Role& role);

  Task<> UpdateRound() override;
  void Fields(Saved& saved) override;

 private:
  struct Slot {
    int32_t appointRound = 0, fightRound = 0;
    Ids roles;
  };
  const std::vector<Slot>& Slots() const;
  void CheckSlot();
  void FightDueDuels();
  void PassSlots();
  void RefreshLevels();
  void StartLevelMap(const std::string& id, const std::string& mapId);

  void UpdateMarry();
  void StartMarry();
  void FightForMarry();
  void EndMarry();

  int32_t fight_ = 0;  // the duel that comes next
  int32_t marry_ = 0;  // the contest that comes next
  std::string marryRole_, marryChallenger_, marryWinner_;
  int32_t marryRounds_ = 0;
  Ids marryFought_;
  Ids beaten_, attacked_;
  engine::TextMap<int32_t> levelTimes_;
  int32_t playerFights_ = 0;
  Ids wonLevels_;

  // not saved
  mutable std::vector<Slot> slots_;
  mutable bool slotsRead_ = false;
};

inline FightSystem& Fights() { return GameSystem::Of<FightSystem>(); }
