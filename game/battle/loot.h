// What the winner of a fight takes from those who lost, and what is found at the end of a way.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "framework/core/types.h"
#include "game/core/kinds.h"

class BattleRecord;
class Role;
class Thing;

class Loot {
 public:
  using List = std::vector<Ref<Thing>>;

  // Of a battle that the first group has won.
  explicit Loot(const BattleRecord& battle);
  Loot(std::string_view drops, Role& finder);  // ids with semicolons between them

  const List& Things() const { return things_; }
  std::string Text() const;  // their names and counts
  int32_t Exp() const { return exp_; }
  Role& GetReceiver() const { return receiver_; }  // he, or the place that he fights for
  void GivePieces() const;  // found gear gets its name from who finds it: before it is told
  void Give() const;        // the things; experience apart
  void ShareExp() const;    // may raise levels

  // How likely somebody loses a thing, in percent; `old`: one that the winner has already.
  static float Ratio(const Role& loser, std::string_view id, bool old = false);
  static bool Roll(const Role& loser, std::string_view id, float factor = 1, bool old = false);
  static bool CanDrop(const Thing& thing);

  static void Take(Role& loser, const Role& winner, List& into);
  static List Preview(const Role& loser);  // all that he can lose

 private:
  void SetExpAndMoney(int64_t money);

  const BattleRecord* battle_ = nullptr;
  Role& receiver_;
  List things_;
  int32_t exp_ = 0;
};
