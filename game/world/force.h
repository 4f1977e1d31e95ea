// A faction: a leader, the places that he holds, those who serve him, and what he is after.
#pragma once

#include "game/core/kinds.h"
#include "game/core/record.h"

class ForceBudget;
class ForceCommands;
class ForceMembers;
class ForcePlaces;
class ForcePositions;
class ForceStrategy;
class ForceTeams;
class Place;
class Role;

class Force : public Record {
 public:
  Force();
  ~Force() override;

  static Force* Find(std::string_view id);      // made when first asked for; null: none, or no more
  static Force& Get(std::string_view id);       // throws for none
  static Force* FindMade(std::string_view id);  // also one that is gone
  static Ref<Force> MakeSaved(const JsonObject& saved);
  static Force* Of(const Role& role);    // null: serves nobody
  static Force* Of(const Place& place);  // null: belongs to nobody
  static std::string NameOf(std::string_view id);
  static std::string NameOf(const Role& role);
  static std::string NameOf(const Place& place);
  static std::string ColorOf(std::string_view id);  // "#RRGGBB"
  static const JsonObject* RowOf(std::string_view id);
  static bool IsLeader(const Role& role);

  Own<ForcePlaces> places;        // the first is its seat
  Own<ForceMembers> members;      // all who serve it
  Own<ForcePositions> positions;  // its offices, and the adviser
  Own<ForceTeams> teams;
  Own<ForceCommands> commands;  // what its people are under way for
  Own<ForceBudget> budget;      // people, income, wages, food
  Own<ForceStrategy> strategy;  // war and help

  std::string LeaderId() const;
  Role* FindLeader() const;
  void SetLeader(Role& role);
  int32_t Fame() const;
  void SetFame(int32_t fame);
  int64_t TotalPower() const;
  void MergeInto(Force& other);  // all it has goes there, and it is gone
  void SucceedLeader();          // he is gone: his adviser takes the chair, else the strongest

  std::string ConfigName() const override;
  void SetConfigName(const std::string& name) override;
  std::string Name() const override;  // in colour
  JsonObject* Row() const override;
  int32_t GetAttrOr(std::string_view key, int32_t missing) const override;
  std::string GetVar(std::string_view key) const override;

  void UpdateRound();
  void Init() override;
  void Destroy() override;
  void Fields(Saved& saved) override;

 protected:
  std::string TableName() const override { return "force"; }

 private:
  std::string leaderId_;  // empty: the row's
  std::string name_;      // empty: the row's
};
