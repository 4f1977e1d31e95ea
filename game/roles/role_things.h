// All that somebody owns, in the order in which it came: skills, equipment, goods, states, talents,
// buildings, money. What is unique has a key of its own, of all else there is one pile by its id.
#pragma once

#include <string>
#include <vector>

#include "engine/core/text_map.h"
#include "framework/core/types.h"
#include "framework/data/count_list.h"
#include "game/core/kinds.h"
#include "game/core/part.h"

class Role;
class TalentThing;
class Thing;

using ThingList = std::vector<Ref<Thing>>;

class RoleThings : public Part {
 public:
  explicit RoleThings(Role& role);
  ~RoleThings() override;

  // ---- looking ----
  ThingList All(ThingKind kinds = ThingKind::None) const;  // None: everything
  ThingList AllExcept(ThingKind kinds) const;
  ThingList OfId(std::string_view id) const;
  ThingList OfKindKey(int32_t kindKey) const;  // see Thing::KindKey
  const engine::TextMap<Ref<Thing>>& ByKey() const { return things_; }

  bool Has(ThingKind kind) const;          // None: anything
  Thing* Find(std::string_view id) const;  // the first one; null: none
  Thing* FindByKey(std::string_view key) const;
  int32_t Count(std::string_view id) const;  // "5005" is the role's mind
  int32_t Attr(std::string_view key) const;  // what all that it wears adds to an attribute
  void ForgetAttrs() { sums_.Clear(); }      // to be added up anew

  // ---- gaining ----
  // The thing that took the amount, the last one of several unique ones. Null: refused.
  Ref<Thing> Add(std::string_view id, int32_t amount = 1);
  // A list as tables write it: "5001-500;+2003-1-3.5-2" is 500 money, and a 2003 of level 3, half
  // way to the next, with 2 stars, which is put on. Returns what was added.
  CountList AddList(std::string_view list, int32_t times = 1);
  bool AddObject(Thing& thing, int32_t amount = 1, bool mayBeRefused = false);

  // How much of a gain gets through. Who hears "role_add_thing" may block or replace it.
  int32_t Admit(std::string_view id, int32_t amount);
  void BlockGain() { blocked_ = true; }
  void ReplaceGain(int32_t amount) { replacement_ = amount; }

  // ---- losing ----
  void Remove(std::string_view id, int32_t amount = 1);
  void RemoveByKey(std::string_view key, int32_t amount = 1);
  void RemoveObject(Thing& thing, int32_t amount = 1);
  void GiveTo(const CountList& byKey, Role& receiver);  // no more than there is

  // ---- talents ----
  TalentThing* FindTalent(TalentKind kind) const;
  TalentThing* AddTalent(const TalentThing& talent);        // as good as that one, or better
  TalentThing* FindOrAddTalent(std::string_view id);        // null: the id is of something else
  float UseItemRatio(TalentKind kind, bool inverse) const;  // inverse: what is left of a cost

  void Destroy();
  void Fields(Saved& saved) override;
  void Init() override;

 private:
  friend class RoleStock;

  int32_t SumOf(std::string_view key) const;
  bool KeepsInstances(std::string_view id) const;
  Ref<Thing> Take(std::string_view id, int32_t taken);  // what gets through; null: nothing
  Ref<Thing> Pile(std::string_view id);  // what is counted as one; empty when it is new
  Ref<Thing> AddUnique(std::string_view id);
  void Put(Thing& thing);
  void UseAtOnce(Thing& thing);
  void AddEntry(const std::vector<std::string>& fields, int32_t times, CountList& added);
  void DropIfGone(Thing& thing);
  void TellSet(Thing& thing, int32_t amount = 0);

  engine::TextMap<Ref<Thing>> things_;

  // not saved
  Role& role_;
  mutable engine::TextMap<int32_t> sums_;  // attributes that were asked for
  bool blocked_ = false;
  int32_t replacement_ = -1;  // -1: none
};
