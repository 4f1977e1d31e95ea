// A sect, a settlement or a house where people belong: who lives there, what it is like, what it
// plans. What it owns lies with a role of its own.
#pragma once

#include <span>
#include <vector>

#include "game/core/kinds.h"
#include "game/core/record.h"

class PlaceAi;
class PlaceCommands;
class PlaceLand;
class PlaceMembers;
class PlacePeople;
class PlacePositions;
class PlacePrison;
class PlaceSelf;
class PlaceStudies;
class PlaceVisitors;
class Role;

class Place : public Record {
 public:
  Place();
  ~Place() override;

  static Place* Find(std::string_view id);  // made when first asked for; null: none, or no more
  static Place& Get(std::string_view id);   // throws for none
  static Place* FindMade(std::string_view id);
  static Place* OfSelf(const Role& role);  // whose own role it is
  static Place* Of(const Role& role);      // where somebody belongs; null: nowhere
  static std::string NameOf(std::string_view id);
  static const JsonObject* RowOf(std::string_view id);
  static PlaceKind KindOf(const JsonObject* row);
  static bool IsClassId(std::string_view id);

  Own<PlaceSelf> self;            // the role that stands for it, with all that it owns
  Own<PlacePeople> people;        // inhabitants, servants, soldiers
  Own<PlaceLand> land;            // walls, trust, income and the work on them
  Own<PlacePositions> positions;  // ranks, titles and pay
  Own<PlaceMembers> members;      // who belongs to it
  Own<PlaceStudies> studies;      // skills that it has worked out
  Own<PlacePrison> prison;        // whom it holds
  Own<PlaceVisitors> visitors;    // who can be met there in this round
  Own<PlaceCommands> commands;    // what it had done in this round
  Own<PlaceAi> ai;                // what it plans by itself

  PlaceKind Kind() const;
  PlaceAttitude Attitude() const { return attitude_; }
  void SetAttitude(PlaceAttitude attitude) { attitude_ = attitude; }
  int32_t Fame() const;
  std::vector<std::string> Levels() const;  // its own dungeon levels
  static std::vector<std::string> LevelsOf(const JsonObject& row);
  std::string State() const;  // its region, a row of the table "place_state"
  static std::string StateColorOf(std::string_view id);  // of that region; empty: none

  std::string ConfigName() const override;
  void SetConfigName(const std::string& name) override;
  std::string Name() const override;  // in colour
  std::string ConfigDesc() const override;
  JsonObject* Row() const override;
  int32_t GetAttrOr(std::string_view key, int32_t missing) const override;

  void UpdateRound();
  void Fields(Saved& saved) override;

 protected:
  std::string TableName() const override { return "place"; }
  std::span<const std::string_view> RowAttrs() const override;

 private:
  PlaceAttitude attitude_ = PlaceAttitude::Good;
  std::string name_;  // empty: the row's
};
