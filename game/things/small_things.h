// Kinds of things that add little to the thing itself.
#pragma once

#include "game/things/thing.h"

class PetThing : public Thing {};

// Something to wear, one of its kind at a time, with a name and a ratio of its own.
class NamedRatioThing : public Thing {
 public:
  enum class Type { Fp, Property, Money, Equip, MaxValue };  // the sub-kind

  float Ratio() const { return ratio_; }
  void SetRatio(float ratio) { ratio_ = ratio; }

  bool IsEquipable() const override { return true; }
  Thing* UnequipSameSlot() override;
  std::string IconName() const override;
  void Fields(Saved& saved) override;

 private:
  float ratio_ = 1;
};
