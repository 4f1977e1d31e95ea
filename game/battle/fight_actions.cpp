// What a fighter does in his turn, and to whom.
#include <algorithm>

#include "engine/core/numbers.h"
#include "framework/core/app_util.h"
#include "framework/data/game_config.h"
#include "game/battle/battle_system.h"
#include "game/battle/damage_calc.h"
#include "game/battle/fight.h"
#include "game/battle/hide_weapon.h"
#include "game/core/game_text.h"
#include "game/core/player.h"
#include "game/roles/role.h"
#include "game/roles/role_body.h"
#include "game/roles/role_buffers.h"
#include "game/roles/role_gear.h"
#include "game/roles/role_power.h"
#include "game/things/buffer_state.h"
#include "game/things/equip_thing.h"
#include "game/things/skill_effect.h"
#include "game/things/skill_record.h"
#include "game/things/special_skill.h"

using Tone = FightWatcher::Tone;

// ---- choosing ----

namespace {

bool IsReady(const SkillRecord& skill) { return skill.IsBattleActive() && skill.CanUse(); }

// Of throws and sore points their owner may have said: less often.
bool ComesToMind(const SkillRecord& skill) {
  // Other skills pass without a roll, and so draw no random number.
  const auto* special = dynamic_cast<const SpecialSkill*>(&skill);
  return !special || !special->NeedsTarget() ||
         AppUtil::Chance(special->UseRatio(), SpecialSkill::kUsualRatio);
}

// Equal attacks count as physical.
DamageType BestType(const Role& role) {
  return role.Atk() >= role.AtkM() ? DamageType::Physic : DamageType::Magic;
}
DamageType TypeOf(const SkillEffectType& change) {
  return change.SubType() == 0 ? DamageType::Physic : DamageType::Magic;
}

}  // namespace

// What a skill comes to: some are another one, done again.
static SkillRecord& StrikesWith(SkillRecord& skill) {
  // Looks one step ahead and no further: a repeated skill isn't asked what it repeats itself.
  // Attack alone goes through here; a skill that was chosen or opens the fight is used as it is.
  const auto* special = dynamic_cast<const SpecialSkill*>(&skill);
  SkillRecord* repeated = special ? special->FindRepeated() : nullptr;
  return repeated ? *repeated : skill;
}

bool Fight::MustChoose(const Fighter& fighter) const {
  const auto isOpening = [&fighter](const Opening& opening) {
    return opening.fighter.get() == &fighter;
  };
  // A waiting opening rules out a choice, because Decide is what takes it off the list; Use would
  // leave it there for a later turn. With no skill ready there is nothing to ask either, and
  // Decide goes on to a blow.
  return !Player::CanAutoAct(fighter.GetRole()) && groups_[fighter.Side()]->Has(Player::Get()) &&
         std::ranges::none_of(openings_, isOpening) &&
         std::ranges::any_of(fighter.Skills(), [](const SkillRecord* s) { return IsReady(*s); });
}

std::vector<Ref<Thing>> Fight::Choices(const Fighter& fighter) const {
  std::vector<Ref<Thing>> choices;
  for (const Ref<SkillRecord>& skill : fighter.Skills()) {
    // Lists skills that can't be used just now as well, whereas MustChoose counts those that are
    // ready.
    if (skill->IsBattleActive()) choices.emplace_back(skill.get());
  }
  Thing* weapon = fighter.GetRole().gear->FindEquip(EquipSlot::HideWeapon);
  if (weapon) choices.emplace_back(weapon);
  return choices;
}

FightAction Fight::Use(Fighter& fighter, Thing* thing) {
  // Even a chosen blow can turn into a triggered skill, as Attack rolls for it.
  if (!thing) return Attack(fighter);
  // A hidden weapon isn't used here but when it lands, through HideWeapon::Use.
  if (thing->Kind() == ThingKind::Skill) thing->Use(fighter.GetRole());  // pays for it
  return {.fighter = &fighter, .thing = thing};
}

FightAction Fight::Decide(Fighter& fighter) {
  for (size_t i = 0; i < openings_.size(); ++i) {
    if (openings_[i].fighter != &fighter) continue;
    // Needs its own reference, since the erase destroys the opening that holds the skill. Openings
    // are returned without Use, so they cost nothing.
    const Ref<SkillRecord> skill = openings_[i].skill;
    openings_.erase(openings_.begin() + static_cast<ptrdiff_t>(i));
    return {.fighter = &fighter, .thing = skill.get()};
  }
  for (const Ref<SkillRecord>& skill : fighter.Skills()) {
    // The order of the fighter's skills is their priority: the first that is ready and comes to
    // mind is taken, and later ones aren't rolled for.
    if (IsReady(*skill) && ComesToMind(*skill)) return Use(fighter, skill.get());
  }
  return Attack(fighter);
}

// A blow, unless a skill comes to his mind. That one is free, and others may join in.
FightAction Fight::Attack(Fighter& fighter) {
  Role& role = fighter.GetRole();
  for (const Ref<SkillRecord>& skill : fighter.Skills()) {
    // CanUse is asked of the triggered skill itself, even where StrikesWith then puts another in
    // its place.
    if (!skill->IsBattleTriggered() || !skill->CanUse()) continue;
    // One roll for each usable skill until one succeeds, so those further back get their chance
    // when the earlier ones have failed. The seat counts towards the ratio.
    if (!AppUtil::Chance(role.gear->SkillAutoRatio(skill->Key(), fighter.Seat()), 1)) continue;
    FightAction action{.fighter = &fighter, .thing = &StrikesWith(*skill)};
    for (const Ref<Fighter>& other : fighters_) {
      // A joiner has to be alive, but needn't be able to act. Joining doesn't touch turns_, so he
      // keeps his own turn.
      if (other == &fighter || other->Side() != fighter.Side() || !other->IsAlive()) continue;
      const float ratio = other->GetRole().gear->SkillLinkRatio(*skill, other->Seat());
      if (AppUtil::Chance(ratio, 1)) action.joiners.push_back(other);
    }
    if (!action.joiners.empty()) {
      // The attacker counts as well: two joiners give 3.
      role.body->SetLinkRatio(static_cast<float>(action.joiners.size() + 1));
    }
    for (const Ref<Fighter>& joiner : action.joiners) TellText(*joiner, Tone::Heal, 5043);
    return action;
  }
  return {.fighter = &fighter};
}

// ---- whom it hits ----

Fighter* Fight::FindEnemy(const Fighter& fighter) const {
  if (aim_ == Aim::Nearest) return FindNearestEnemy(fighter);
  // As fighters_ is sorted by interval, this finds the fastest living enemy, wherever he stands.
  for (const Ref<Fighter>& other : fighters_) {
    if (other->Side() != fighter.Side() && other->IsAlive()) return other.get();
  }
  return nullptr;
}

Fighter* Fight::FindNearestEnemy(const Fighter& fighter) const {
  Fighter* best = nullptr;
  int32_t bestDistance = INT32_MAX;
  for (int32_t seat = 0; seat < BattleGroup::kSeats; ++seat) {
    Fighter* other = FindFighter(1 - fighter.Side(), seat);
    if (!other || !other->IsAlive()) continue;
    const int32_t x = other->Column() - fighter.Column(), y = other->Row() - fighter.Row();
    // The 9 puts any front enemy before any in the back. From column 1, a back enemy in the same
    // row is at 4 and a front one two rows off at 1 + 4 = 5; with the 9 it is 13 against 5. On a
    // tie the lower seat wins.
    const int32_t distance = x * x + y * y + (other->IsInBack() ? 9 : 0);
    if (distance < bestDistance) {
      best = other;
      bestDistance = distance;
    }
  }
  return best;
}

Fight::Targets Fight::FindTargets(Fighter& fighter, const SkillEffect& effect) const {
  using enum SkillEffect::Target;
  const bool isOwn = effect.TargetGroup() == SkillEffect::Group::Self;
  const SkillEffect::Target type = effect.TargetType();
  // This one fixes the side, and for lines and rows also the place around which the others are
  // picked.
  Fighter* const first = isOwn ? &fighter : FindEnemy(fighter);
  if (type == None || !first) return {};
  if (type == Attack) return {first};

  Targets side;
  // Going by seats puts the front line first, which decides who is kept when the number is cut
  // below.
  for (int32_t seat = 0; seat < BattleGroup::kSeats; ++seat) {
    Fighter* other = FindFighter(first->Side(), seat);
    if (other && other->IsAlive()) side.emplace_back(other);
  }
  // If nobody is left in the back, Back falls on the front line instead of hitting no one.
  const bool hasBack =
      std::ranges::any_of(side, [](const Fighter* other) { return other->IsInBack(); });
  std::erase_if(side, [&](const Fighter* other) {
    switch (type) {
      case Horizontal:
        // Horizontal is a line of the formation, up to three abreast; Vertical is a row, with one
        // in front and one behind him.
        return other->Column() != first->Column();
      case Vertical:
        return other->Row() != first->Row();
      case Back:
        return other->IsInBack() != hasBack;
      default:
        // A type that isn't known here keeps nobody.
        return type != All;
    }
  });
  const auto most = static_cast<size_t>(std::max(effect.TargetNum(), 0));
  // 0 or less means no limit. When the limit takes in everybody, no random number is drawn.
  if (most == 0 || most >= side.size()) return side;
  if (!effect.IsTargetRandom()) {
    side.resize(most);
    return side;
  }
  Targets drawn;
  for (const int i : AppUtil::DrawIndices(static_cast<int>(side.size()), static_cast<int>(most))) {
    drawn.push_back(side[static_cast<size_t>(i)]);
  }
  return drawn;
}

// ---- doing it ----

void Fight::Begin(FightAction& action) {
  Fighter& fighter = *action.fighter;
  const auto* skill = dynamic_cast<const SkillRecord*>(action.thing.get());
  if (!skill || skill->Effects().empty()) {
    // A blow, a hidden weapon or a skill without effects has one target, found the same way.
    if (Fighter* enemy = FindEnemy(fighter)) action.targets = {enemy};
    return;
  }
  bool isAimed = false;
  for (const Ref<SkillEffect>& effect : skill->Effects()) {
    // These work at once, before any blow lands, and look for their own targets. Whoever falls to
    // one is passed over when a later effect picks.
    if (effect->TriggerType() == SkillEffect::Trigger::Now) {
      for (const Ref<Fighter>& target : FindTargets(fighter, *effect)) {
        Take(fighter, *effect, *target);
      }
    } else if (!isAimed) {  // all that comes with the attack hits the same
      isAimed = true;
      // The first effect that isn't immediate decides; the target settings of those after it
      // aren't read.
      action.targets = FindTargets(fighter, *effect);
    }
  }
}

void Fight::Land(const FightAction& action, Fighter& target) {
  // Targets were fixed in Begin, so one of them may have fallen since, or the fight may have
  // ended.
  if (over_ || !target.IsAlive()) return;
  Fighter& fighter = *action.fighter;
  if (!action.thing) return Strike(fighter, target, true, 1, BestType(fighter.GetRole()));
  if (auto* skill = dynamic_cast<SkillRecord*>(action.thing.get())) {
    return LandSkill(fighter, *skill, target);
  }
  auto* weapon = dynamic_cast<EquipThing*>(action.thing.get());
  ShowState(target,
            weapon ? HideWeapon::Use(fighter.GetRole(), target.GetRole(), weapon) : nullptr);
}

void Fight::LandSkill(Fighter& fighter, SkillRecord& skill, Fighter& target) {
  if (skill.Effects().empty()) {
    Role& role = target.GetRole();
    // Without effects one roll decides for the whole skill, and a miss is passed on as null, which
    // ShowState tells as evaded.
    return ShowState(target, skill.RollHit(role) ? skill.UseOn(role) : nullptr);
  }
  bool hasFailed = false;
  for (const Ref<SkillEffect>& effect : skill.Effects()) {
    // Immediate effects are left out because Begin has already done them.
    if (effect->TriggerType() != SkillEffect::Trigger::Attack) continue;
    if (effect->RollTrigger()) {
      Take(fighter, *effect, target);
    } else {
      hasFailed = true;
    }
  }
  // Told once for each target, however many effects failed, and even if others worked.
  if (hasFailed) TellText(target, Tone::Evd, 5061);
}

void Fight::Take(Fighter& fighter, const SkillEffect& effect, Fighter& target) {
  for (const Ref<SkillEffectType>& change : effect.Types()) {
    // One change can end the fight, and the rest must then do nothing.
    if (!over_) TakeChange(fighter, *change, target);
  }
}

void Fight::TakeChange(Fighter& fighter, const SkillEffectType& change, Fighter& target) {
  // Has a meaning for attacks and healing; Special reads the same subtype as a SpecialType.
  const DamageType type = TypeOf(change);
  switch (change.Kind()) {
    case SkillEffectType::Type::NormalAttack:
      return Strike(fighter, target, true, 1, type);
    case SkillEffectType::Type::SkillAttack:
      // Skips the hit roll, so it can be neither blocked nor evaded.
      return Strike(fighter, target, false, change.Eff0Ratio(), type);
    case SkillEffectType::Type::Heal: {
      const Role& role = fighter.GetRole();
      const int32_t strength = type == DamageType::Physic ? role.Atk() : role.AtkM();
      // Healing grows with the healer's attack, not with the target: a ratio of 1.5 and an attack
      // of 200 heal 300.
      return Heal(target, engine::Truncate(change.Eff0Ratio() * static_cast<float>(strength)));
    }
    case SkillEffectType::Type::AddBuffer: {
      const Ref<BufferState> state = change.MakeBufferThing();
      // A state that isn't taken on passes without a text, unlike a miss.
      if (!state || !target.GetRole().buffers->Add(*state)) return;
      target.GetRole().power->SetChanged();
      return ShowState(target, state.get());
    }
    case SkillEffectType::Type::Special:
      if (change.SubType() == static_cast<int32_t>(SkillEffectType::SpecialType::AddFp)) {
        StealFp(fighter, change, target);
      }
  }
}

void Fight::Strike(Fighter& fighter, Fighter& target, bool canMiss, float rate, DamageType type) {
  // An earlier change of the same skill may have felled him.
  if (!target.IsAlive()) return;
  Role &attacker = fighter.GetRole(), &defender = target.GetRole();
  const HitResult result = canMiss ? DamageCalc::RollHit(attacker, defender, type) : HitResult::Hit;
  if (result == HitResult::Blk) return TellText(target, Tone::Blk, 3358);
  if (result == HitResult::Evd) return TellText(target, Tone::Evd, 3357);

  const Damage damage = DamageCalc::Calc(attacker, defender, result, rate, type);
  // What is shown is measured on the body, not taken from the damage: from 500 down to 380 shows
  // 120. Damage thrown back is subtracted the other way round, so its text carries a minus.
  const int32_t before = defender.body->Sp();
  DamageCalc::Apply(attacker, defender, damage);
  Tell(target, damage.critFactor > 1 ? Tone::Crit : Tone::Hit, before - defender.body->Sp());
  if (damage.back >= 1) {
    const int32_t own = attacker.body->Sp();
    DamageCalc::Hurt(defender, attacker, damage.back);
    TellText(fighter, Tone::Hit, 3995, attacker.body->Sp() - own);
  }
  if (damage.hp > 0) TellText(fighter, Tone::Heal, 5008, damage.hp);
  if (damage.fp > 0) TellText(fighter, Tone::Magic, 5009, damage.fp);
  // Deaths come after the numbers, so that the watcher sees the blow before the fall. The attacker
  // is checked too, as he may die of what was thrown back.
  CheckDeath(target);
  CheckDeath(fighter);
}

void Fight::Heal(Fighter& target, int32_t amount) {
  RoleBody& body = *target.GetRole().body;
  // Healing doesn't raise the fallen.
  if (amount <= 0 || body.Sp() >= body.Hp() || body.IsSpEmpty()) return;
  // Added in 64 bits and then saturated, so that a huge heal can't overflow. The number told is
  // the full amount, even if less was missing.
  body.SetSp(engine::Saturate(int64_t{body.Sp()} + amount));
  Tell(target, Tone::Heal, amount);
}

// ---- force points ----

void Fight::StealFp(Fighter& fighter, const SkillEffectType& change, Fighter& target) {
  RoleBody &own = *fighter.GetRole().body, &other = *target.GetRole().body;
  const float gain = change.Eff0Ratio();
  const bool isHeld =
      DamageCalc::RollLowerShare(fighter.GetRole(), target.GetRole()) ||
      !BattleSystem::CompareFp(own.Fp(), int64_t{other.Fp()} * 2, gain > 0 ? 0.4f : 0.6f);
  if (isHeld) return TellText(target, Tone::Evd, 3357);

  const auto shareOf = [&other](float share) {
    // Reads the target's points at the moment of the call, so the second share is taken of what
    // the first has left: of 1000, a gain of 0.25 moves 250, and a share of 0.5 then 375 of the
    // remaining 750.
    return engine::Truncate(share * static_cast<float>(other.Fp()));
  };
  if (gain > 0) {  // he learns to hold more, up to a limit
    // With an Eff1 of 50, a limit of 1000 and a maximum of 980 there is room for 70. Beyond that
    // the room is negative and nothing is raised.
    const int64_t room = int64_t{change.Eff1()} + own.FpLimit() - own.FpMax();
    const auto raised = static_cast<int32_t>(std::min<int64_t>(shareOf(gain), room));
    if (raised > 0) {
      // Has to come before the move, because MoveFp gives no more than fits below the maximum.
      own.SetFpMax(engine::Saturate(int64_t{own.FpMax()} + raised));
      MoveFp(fighter, target, raised, "fpmax");
    }
  }
  // In thousandths: 500 is a half. An effect without this value takes no second share.
  const float share = change.HasValueInit(2) ? static_cast<float>(change.Param(2)) / 1000 : 0;
  if (share > 0) MoveFp(fighter, target, shareOf(share), "fp");
}

void Fight::MoveFp(Fighter& fighter, Fighter& target, int32_t amount, const char* gained) {
  RoleBody &own = *fighter.GetRole().body, &other = *target.GetRole().body;
  // Bounded by his free room and by what the other has: of 80, with room for 50 and 60 to take, 50
  // move. `gained` merely chooses the winner's text; force points move either way.
  amount = std::min({amount, own.FpMax() - own.Fp(), other.Fp()});
  if (amount < 1) return;
  other.SetFp(other.Fp() - amount);
  own.SetFp(own.Fp() + amount);
  if (!watcher_) return;
  watcher_->OnText(fighter, Tone::Heal, GameText::Change(gained, amount));
  watcher_->OnText(target, Tone::Hit, GameText::Change("fp", -amount));
}

// ---- telling who looks on ----

void Fight::ShowState(Fighter& target, Thing* thing) {
  auto* state = dynamic_cast<BufferState*>(thing);
  if (!state) return TellText(target, Tone::Evd, 3357);
  // Must come before the watcher is asked for, since a death counts in an unwatched fight too.
  CheckDeath(target);
  if (!watcher_) return;
  watcher_->OnText(target, state->IsRepeating() ? Tone::Hit : Tone::Heal, state->Name());
  watcher_->OnState(target, *state);
}

void Fight::Tell(Fighter& fighter, Tone tone, int64_t amount) const {
  if (watcher_) watcher_->OnNumber(fighter, tone, amount);
}

void Fight::TellText(Fighter& fighter, Tone tone, int32_t textId, int64_t amount) const {
  if (!watcher_) return;
  // 0 stands for a text without a number.
  const std::string change = amount == 0 ? "" : GameText::Signed(amount);
  watcher_->OnText(fighter, tone, GameConfig::Text(textId) + change);
}
