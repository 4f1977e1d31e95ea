// A skill that does something of its own: it strikes a point, throws a hidden weapon, strikes back.
#pragma once

#include "game/things/skill_record.h"

class SpecialSkill : public SkillRecord {
 public:
  static constexpr const char* StateId = "6501";  // that a point strike causes

  enum class Special { None, AnotherSkillAtk, AtkBack, ClickPoint, HideWeapon };
  Special SpecialKind() const;
  bool NeedsTarget() const;
  // The skill of its owner that it strikes with; null: none was chosen.
  SkillRecord* FindRepeated() const;
  void SetRepeated(const std::string& skillId) { SetParam1(skillId); }

  float DmgAddRatio() const { return AttrRatio("dmg_add"); }
  float DmgBackRatio() const { return AttrRatio("dmg_back"); }
  float DmgSubRatio() const { return AttrRatio("dmg_sub"); }
  float UseRatio() const { return AttrRatio("use_ratio"); }
  static constexpr float kUsualRatio = 0.5f;  // of a new one: used whenever it fits
  void SetUseRatio(float ratio);
  int32_t PointHit() const { return GetAttr("pt_hit"); }
  int32_t HitValue() const;  // of a throw, with the weapon's own

  int32_t GetAttr(std::string_view key) const override;  // without what the level adds
  int32_t KindKey() const override;
  bool CanUse() const override;
  bool RollHit(const Role& target) override;
  Thing* UseOn(Role& target) override;
  void Init() override;

 private:
  float AttrRatio(std::string_view key) const;
};
