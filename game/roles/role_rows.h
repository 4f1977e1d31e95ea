// All people as their rows tell of them, made or not: who lives where, and how strong they are.
// Questions by id are answered without making somebody.
#pragma once

#include <functional>
#include <vector>

#include "framework/data/json.h"
#include "game/core/kinds.h"
#include "game/core/part.h"

class Place;
class Role;
class RoleSystem;

class RoleRows : public Part {
 public:
  using Test = std::function<bool(const JsonObject& row)>;

  explicit RoleRows(RoleSystem& system) : system_(system) {}

  static bool IsRandom(std::string_view id);  // made up during the game

  JsonObject* Find(std::string_view id) const;  // also of the dead; null: nobody
  bool Has(std::string_view id) const;          // he is among those who live
  const std::vector<JsonObject*>& All() const;  // who lives: the weakest first, the new ones last
  std::vector<JsonObject*> Humans() const;      // without those who stand for several
  static std::string NameOf(const JsonObject& row);
  int32_t PowerOf(std::string_view id) const;    // as it is now, or as the row says
  int32_t PowerOf(const JsonObject& row) const;  // the same
  Ids Select(int32_t minPower, int32_t maxPower, const Test& test) const;

  Ids HoldersOf(std::string_view thingId) const;  // who owns one

  // Who lives at a place or stands there, and what roams it: the strongest first. Of a person's id
  // that person.
  Ids IdsAt(std::string_view placeId) const;
  // Whom a sect could win over, drawn among those of a power by their rows. -1: all of them.
  RoleList ForClass(const Place& place, int32_t count, int32_t minPower, int32_t maxPower) const;
  // Whom the player can meet at a place in this round: some who are there, and some who match him.
  // All may fight again, and are free of their place's commands.
  RoleList DrawVisitors(const Place& place) const;

  // Somebody new with the same row, which `change` may alter before he is made.
  Role& Copy(const JsonObject& row, const std::function<void(JsonObject& row)>& change = {});

 private:
  friend class RandomRoles;
  friend class RoleSystem;

  void Add(JsonObject& row);
  void Remove(const JsonObject& row);
  void Forget();

  // not saved
  RoleSystem& system_;
  mutable std::vector<JsonObject*> all_;
};
