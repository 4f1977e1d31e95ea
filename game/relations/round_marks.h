// What the player did to whom in this round: most things can be done once.
#pragma once

#include <array>

#include "engine/core/text_map.h"
#include "game/core/kinds.h"
#include "game/core/part.h"

class Place;
class RelationSystem;
class Role;

enum class RoundMark : int32_t {
  Relation,  // asked for a bond
  Team,      // taken into a team
  Class,     // tried to enter a sect: marks the place
  Play,
  Attack,
  MakeLove,
  InviteClass,   // invited into a sect, or dismissed from one
  PromoteClass,  // given a higher position
  Count
};

class RoundMarks : public Part {
 public:
  explicit RoundMarks(RelationSystem& system) {}

  bool Has(RoundMark mark, const Role& role) const;
  bool Has(RoundMark mark, const Place& place) const;
  // False when it was there already.
  bool Add(RoundMark mark, const Role& role);
  bool Add(RoundMark mark, const Place& place);

  int32_t TalksLeft(const Role& role) const;
  void AddTalk(const Role& role);
  int32_t GiftFeelLeft(const Role& receiver) const;  // how much gifts can still gain
  void AddGiftFeel(const Role& receiver, int32_t feel);

  bool WasTended(const Role& role) const;  // talked with, given to, or taken out
  void Clear();                            // a new round
  void Fields(Saved& saved) override;

 private:
  const Ids& Of(RoundMark mark) const;
  Ids& Of(RoundMark mark);

  std::array<Ids, static_cast<size_t>(RoundMark::Count)> ids_;
  engine::TextMap<int32_t> talks_, giftFeels_;
};
