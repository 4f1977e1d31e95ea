// All attributes added up, and one number that says how strong somebody is. The number is kept
// until something changes that it depends on.
#pragma once

#include "engine/core/text_map.h"
#include "game/core/kinds.h"
#include "game/core/part.h"

class Role;

class RolePower : public Part {
 public:
  explicit RolePower(Role& role) : role_(role) {}

  int32_t Score() const;  // also Role::Power()
  void SetChanged();      // what its things add too
  void SetScoreChanged();
  int32_t Scaled() const;
  std::string Word() const;

  // The score that it began with, taken when first asked for.
  int32_t Initial() const;
  void SetInit(int32_t score);

  // How much better or worse than usual it is: drawn when its first score is set, and each round
  // while it is somebody else's thing.
  void RollVariation();
  int32_t Variation(std::string_view key) const { return variation_.Get(key); }

  int32_t TotalAttr(std::string_view key) const;  // from all sources, without the variation
  int64_t WithRate(std::string_view key, int64_t amount) const;  // what becomes of so much in it
  int32_t AbilityAttr(std::string_view key) const;  // from health, abilities and morale
  float CmdRatio() const;                           // how well it leads: with its head,
  float ForceCmdRatio() const;                      // or with its arm

  void Fields(Saved& saved) override;

 private:
  mutable int32_t initial_ = -1;  // -1: not taken yet
  engine::TextMap<int32_t> variation_;

  // not saved
  Role& role_;
  mutable int32_t score_ = 0;
  mutable bool changed_ = true;
};
