// A gift of nature that raises what its owner does. Its one value is drawn when it is made and with
// each new level.
#pragma once

#include "game/things/upgradable_thing.h"

class TalentThing : public UpgradableThing {
 public:
  int32_t Value() const;
  void SetValue(int32_t value);
  float ValueRatio() const;  // in thousandths
  std::string ValueText() const;
  float Param5Ratio() const;
  float RemainRatio() const;

  void SetLevel(int32_t level) override;
  std::string ConfigDesc() const override;
  void Init() override;

 private:
  int32_t ValueAt(float luck) const;  // 1 is the usual one
  void RollValue();
};
