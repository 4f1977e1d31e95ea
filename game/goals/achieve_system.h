// What the player has achieved, in this life and in all. The progress outlives the games, so it has
// a record of its own among the preferences.
#pragma once

#include <functional>
#include <vector>

#include "engine/core/text_map.h"
#include "game/core/game_system.h"
#include "game/core/kinds.h"
#include "game/goals/achieve_entry.h"

class Force;
class RelationRecord;
class Role;
class Thing;

class AchieveSystem : public GameSystem {
 public:
  static constexpr const char* eReward = "achieve_reward";  // there is one more to take, or less

  AchieveSystem();
  ~AchieveSystem() override;

  std::vector<AchieveEntry*> All(AchieveKind kind) const;
  AchieveEntry* Find(std::string_view id) const;
  bool IsReached(std::string_view id) const;
  bool HasReward() const;  // somewhere, and this life may take it
  void Count(AchieveEntry& entry, int32_t count = 1);

  // Everything begins anew, once in a life.
  void Reset();
  bool HasReset() const { return hasReset_; }

  void OnRoleSetPower(const Role& role);
  void OnRoleSetAge(const Role& role);
  void OnRoleSetThing(const Role& role, const Thing& thing);
  void OnGameEvent(const std::string& id, const JsonObject& row, int64_t value);
  void OnPlayerRelation(const RelationRecord& relation);
  void OnPlayerRole();
  void OnForceAddPlace();
  void OnSaveCurrent();

  void Init() override;
  void Update() override;
  void Fields(Saved& saved) override;

 private:
  using Test = std::function<bool(const JsonObject& row)>;

  void CountAll(AchieveKind kind, int32_t subKind, const Test& test);
  void CountForce(bool isPlaces);
  void Load();

  engine::TextMap<int32_t> counts_;  // of this life
  bool hasReset_ = false;

  // not saved: they have a record of their own
  std::vector<Ref<AchieveEntry>> entries_;
  bool isPowerNew_ = false;  // the player's
};

inline AchieveSystem& Achievements() { return GameSystem::Of<AchieveSystem>(); }
