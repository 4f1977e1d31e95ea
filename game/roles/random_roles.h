// People who are made up during the game: children, strangers on the map, and ever stronger ones,
// so that the player finds his match. Each has a row of his own, modelled on somebody else's.
#pragma once

#include <string>
#include <vector>

#include "engine/core/text_map.h"
#include "framework/core/language.h"
#include "framework/data/json.h"
#include "game/core/kinds.h"
#include "game/core/part.h"

class Role;
class RoleSystem;

class RandomRoles : public Part {
 public:
  explicit RandomRoles(RoleSystem& system) : system_(system) {}

  // The row of somebody new, which may be changed until Role::Get makes him. Without a place he
  // lives anywhere. His row can only add to what his model is: nobody comes out weaker.
  JsonObject& Make(int64_t power, std::string_view placeId = {});
  JsonObject& Make(int64_t power, const Role& like);
  // Somebody like another, that many times as strong.
  Role& Make(const Role& like, float factor);

  // The first word of a name; of one without blanks in Chinese its first character.
  static std::string FamilyOf(const std::string& name);
  std::string Name() const;                     // nobody else's
  bool IsTaken(const std::string& name) const;  // also by somebody who has died
  std::string Icon(RoleSex sex) const;

  // Lets people appear who are up to the player, when he has outgrown all others.
  void CheckPlayerPower();
  int64_t MonsterMaxPower() const { return maxPower_; }  // up to which there are people enough

  void Fields(Saved& saved) override;

 private:
  friend class RoleRows;
  friend class RoleSystem;

  struct Names {
    LanguageCode language{};
    Ids families, given, icons;
  };

  const Names& Known() const;
  JsonObject& Make(int64_t power, const std::string& placeId, const Role& source);
  const Role& ChooseSource(int64_t power, const std::string& placeId) const;
  JsonObject* Find(std::string_view id) const;
  JsonObject& Add(const JsonObject& like);  // a copy of the row with an id of its own
  void Remove(std::string_view id);
  int32_t NewId();

  std::vector<Ref<JsonObject>> rows_;
  int64_t maxPower_ = 0;
  int32_t count_ = 0;  // of all ids that were given out

  // not saved
  RoleSystem& system_;
  engine::TextMap<JsonObject*> byId_;
  mutable Names names_;
};
