// One side of a battle: who is on it, and who stands where. The seats 0 to 5 are the field, front
// row first; who sits behind them waits until one falls.
#pragma once

#include <string>
#include <unordered_set>
#include <vector>

#include "framework/core/types.h"
#include "game/core/kinds.h"

class BattleGroup;
enum class BattleType : int32_t;
using GroupList = std::vector<Ref<BattleGroup>>;

class BattleGroup : public Object {
 public:
  static constexpr int32_t kSeats = 6;

  BattleGroup() = default;
  explicit BattleGroup(const RoleList& roles);

  // All who really fight: with their teams and their people, nobody twice, and numbered. Who stands
  // for several groups makes a group for each.
  static GroupList LineUp(GroupList groups, BattleType type);

  int32_t Key() const { return key_; }  // its number in the battle
  std::string Name() const;             // of the first one
  const std::vector<Ref<Role>>& Roles() const { return roles_; }
  Role* FindFirst() const;
  bool Has(const Role& role) const;
  int64_t Power() const;
  int32_t Speed() const;  // how soon it attacks, on average

  int32_t Seat(const Role& role) const;  // -1: none
  void SetSeat(const Role& role, int32_t seat);
  Role* FindReserve() const;  // the first one who can still stand and has no place in the field

  // Nobody stands any more, or nothing was decided in time.
  bool IsDefeated() const;
  void SetLost() { lost_ = true; }

 private:
  void AddFollowers(size_t i, bool withPeople, const std::unordered_set<const Role*>& named,
                    GroupList& groups);
  void Remove(size_t i);
  void TakeSeats();

  std::vector<Ref<Role>> roles_;
  std::vector<int32_t> seats_;  // of each
  int32_t key_ = 0;
  bool lost_ = false;
};
