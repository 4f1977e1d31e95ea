/*
 * Works out what a skill costs, whether it can be used now and what it does, from its row, its
 * attributes and its owner. A use is CanUse first, then Use, which takes the fp from the owner and
 * starts the cooldown. Nothing here counts the cooldown down; that is done from outside through
 * SetCooldownLeft. The effects are made when first asked for and then kept.
 */
#include "game/things/skill_record.h"

#include <algorithm>

#include "engine/core/numbers.h"
#include "engine/core/text.h"
#include "framework/data/game_config.h"
#include "game/core/game_text.h"
#include "game/roles/role.h"
#include "game/roles/role_body.h"
#include "game/roles/role_gear.h"
#include "game/roles/role_things.h"
#include "game/things/buffer_state.h"
#include "game/things/skill_effect.h"

SkillRecord::SkillRecord() = default;
// Stands here because destroying the effects needs the whole SkillEffect, which the header only
// declares.
SkillRecord::~SkillRecord() = default;

int32_t SkillRecord::WeaponKind() const { return RowInt("param4"); }
int32_t SkillRecord::FpCost() const { return RowInt("use_fp") + GetAttr("use_fp"); }
int32_t SkillRecord::SubDef() const { return GetAttr("pt_sub_def"); }

float SkillRecord::AutoRatio() const { return static_cast<float>(RowInt("auto_ratio")) / 1000; }
float SkillRecord::Cooldown() const {
  // The attribute shortens the wait, while the one for fp is added to the cost. A row with 5000
  // and an attribute of 1500 give 3.5 seconds.
  return static_cast<float>(RowInt("use_cd") - GetAttr("use_cd")) / 1000;
}

// ---- using it ----

bool SkillRecord::CanUse() const {
  return cooldownLeft_ <= 0 && FindOwner() && FindOwner()->body->Fp() >= FpCost();
}

// The owner pays, whatever role is passed in. The fp isn't checked again here, so CanUse has to
// come first.
void SkillRecord::Use(Role&) {
  if (FindOwner()) FindOwner()->body->SetFp(FindOwner()->body->Fp() - FpCost());
  if (Cooldown() > 0) cooldownLeft_ = Cooldown();
}

void SkillRecord::ApplyToState(BufferState& state) const { state.AddAttr("def", -SubDef()); }

Thing* SkillRecord::UnequipSameSlot() {
  Thing* worn = FindOwner() ? FindOwner()->gear->Find(Kind(), SubKind()) : nullptr;
  if (worn) TakeOff(*worn);
  return worn;
}

// ---- what it costs to raise ----

// A talent for skills of its type saves a part.
int32_t SkillRecord::WithTalent(int32_t cost) const {
  if (!FindOwner()) return cost;
  const auto talent = static_cast<TalentKind>(SubKind());
  const float left = FindOwner()->things->UseItemRatio(talent, true);
  // What is left is rounded up: 90 at 0.85 is 76.5 and costs 77. With an owner the cost is at
  // least 1, even if it was 0. The cast above needs skill types and talent kinds to share their
  // numbers.
  return std::max(1, engine::Ceil(static_cast<float>(cost) * left));
}

int32_t SkillRecord::ItemCost() const { return WithTalent(UpgradableThing::ItemCost()); }
int32_t SkillRecord::MoneyCost() const { return WithTalent(UpgradableThing::MoneyCost()); }
int32_t SkillRecord::StarUpCost() const { return WithTalent(UpgradableThing::StarUpCost()); }

// ---- what it does ----

const std::vector<Ref<SkillEffect>>& SkillRecord::Effects() const {
  if (effectsMade_) return effects_;
  // A flag of its own, because an empty list is a valid result and would otherwise be read from
  // the row again at each call.
  effectsMade_ = true;
  const std::string ids = RowText("use_effect");
  if (ids.empty() || ids == "0") return effects_;
  for (const std::string& id : engine::text::Split(ids, ';')) {
    effects_.push_back(Make<SkillEffect>(*this, id));
  }
  return effects_;
}

std::string SkillRecord::EffectText() const {
  Ids lines;
  for (const Ref<SkillEffect>& effect : Effects()) lines.push_back(effect->ConfigDesc());
  // A skill without effects lists the attributes that it gives instead.
  if (lines.empty()) {
    for (const auto& formula : PropFormulas()) {
      const std::string value = GameText::Signed(GetAttr(formula->name));
      lines.push_back(GameConfig::Format(5063, {AttrDisplayName(formula->name) + value}));
    }
  }
  return engine::text::Join(lines, "\n");
}
