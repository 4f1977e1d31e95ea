// What a skill does in a fight: when, to whom, and which changes it brings them.
#pragma once

#include <vector>

#include "framework/data/config_object.h"
#include "game/core/kinds.h"

class BufferState;
class SkillEffect;
class SkillRecord;

// One of the changes.
class SkillEffectType : public ConfigObject {
 public:
  enum class Type { NormalAttack, SkillAttack, Heal, AddBuffer, Special = 9 };
  enum class SpecialType { AddFp };

  SkillEffectType(const SkillEffect& effect, std::string_view id);

  Type Kind() const;
  int32_t SubType() const;
  bool HasValueInit(int32_t i) const;
  int32_t Param(int32_t i) const;  // of the last one up to i that is given
  int32_t Eff0() const { return ValueAt(0); }
  int32_t Eff1() const { return ValueAt(1); }
  float Eff0Ratio() const;  // in thousandths

  Ref<BufferState> MakeBufferThing() const;  // null: its row names no state

  std::string ConfigDesc() const override;

 protected:
  std::string TableName() const override { return "effect_type"; }

 private:
  int32_t ValueAt(int32_t i) const;
  std::string WithParams(const std::string& words, int32_t first) const;

  const SkillEffect& effect_;
};

class SkillEffect : public ConfigObject {
 public:
  enum class Trigger { Attack, Now };  // together with an attack, or by itself
  enum class Group { Enemy, Self };
  enum class Target { None = -1, Attack, Horizontal, Vertical, All, Back };

  SkillEffect(const SkillRecord& skill, std::string_view id);

  const SkillRecord& GetSkill() const { return skill_; }
  const std::vector<Ref<SkillEffectType>>& Types() const { return types_; }

  Trigger TriggerType() const;
  bool RollTrigger() const;
  Group TargetGroup() const;
  Target TargetType() const;
  int32_t TargetNum() const;  // 0: no limit
  bool IsTargetRandom() const;

  std::string ConfigDesc() const override;

 protected:
  std::string TableName() const override { return "skill_effect"; }

 private:
  std::string TargetDesc() const;

  const SkillRecord& skill_;  // which owns it
  std::vector<Ref<SkillEffectType>> types_;
};
