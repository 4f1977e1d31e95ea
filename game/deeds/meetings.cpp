// A day out, an attack from behind.
#include <algorithm>

#include "engine/core/numbers.h"
#include "framework/core/app_util.h"
#include "framework/data/game_config.h"
#include "game/battle/hide_weapon.h"
#include "game/battle/loot.h"
#include "game/core/game_text.h"
#include "game/core/player.h"
#include "game/core/screen.h"
#include "game/deeds/acts.h"
#include "game/log/news.h"
#include "game/places/place.h"
#include "game/relations/feelings.h"
#include "game/relations/relation_record.h"
#include "game/relations/relation_system.h"
#include "game/roles/role.h"
#include "game/roles/role_growth.h"
#include "game/roles/role_location.h"
#include "game/roles/role_stock.h"
#include "game/roles/role_things.h"
#include "game/roles/role_traits.h"
#include "game/things/equip_thing.h"
#include "game/things/special_skill.h"
#include "game/things/thing_id.h"

namespace {

constexpr int32_t kPlayTitle = 3223, kAttackTitle = 3224;
constexpr int32_t kPlaySound = 5;
constexpr int kPlayCost = 28, kGoodShift = 159;  // rows of the table "global"

// How well somebody teaches a skill that he has raised, by its quality.
float Mastery(const UpgradableThing& skill) {
  // Quality 3 makes 20 the full level: level 10 teaches at 0.5, and from level 24 on it stays at
  // 1.2. A quality of 0 would make it negative, and counts as plain 1.
  const int32_t full = 8 * skill.Quality() - 4;
  if (full < 1) return 1;
  return std::min(static_cast<float>(skill.Level()) / static_cast<float>(full), 1.2f);
}

struct Lesson {
  std::vector<Ref<Thing>> learned;
  // 100 stands for a day on which nothing was learned, and makes it the cheapest.
  float lowest = 100;  // the rarer the skill, the dearer the day
};

// Skills that both have may rub off on the first one.
std::vector<Ref<UpgradableThing>> SharedSkills(const Role& role, const Role& partner) {
  std::vector<Ref<UpgradableThing>> shared;
  for (const Ref<Thing>& thing : partner.things->All(ThingKind::Skill)) {
    auto* skill = dynamic_cast<UpgradableThing*>(thing.get());
    // The partner must have raised the skill and the role must own the same key. What is returned
    // are the partner's things, not the role's.
    const bool isShared = skill && skill->Level() > 0 && role.things->FindByKey(skill->Key());
    if (isShared) shared.emplace_back(skill);
  }
  return shared;
}

Lesson Learn(const Role& role, const Role& partner) {
  Lesson lesson;
  // Only whose feeling is at its height teaches twice as well.
  const int32_t atHeight = Relations().Feel(partner, role) / Feelings::Max();
  float ratio = 1 + static_cast<float>(atHeight);
  for (const Ref<UpgradableThing>& skill : SharedSkills(role, partner)) {
    // A percentage, as the roll below is out of 100; the lowest one among the skills learned sets
    // the price of the day.
    const float drop = Loot::Ratio(partner, skill->tid, true);
    ratio *= Mastery(*skill);
    if (!AppUtil::Chance(drop * ratio, 100)) continue;
    lesson.learned.emplace_back(skill.get());
    lesson.lowest = std::min(lesson.lowest, drop);
  }
  return lesson;
}

int32_t CostOfDay(const Role& partner, float lowest) {
  // Multiplied in 64 bits, so that a great power does not overflow before it is divided.
  const int64_t power = int64_t{partner.Power()} * 10 / Feelings::Max();
  const float price =
      ThingId::PriceFactor * static_cast<float>(power) / GameConfig::GlobalFloat(kPlayCost);
  // Nothing learned leaves the plain price. A skill with a ratio of 20 makes it 1 + 80 * 0.5 = 41
  // times as much.
  return engine::Truncate((1 + (100 - lowest) * 0.5f) * price);
}

std::string NamesOf(const std::vector<Ref<Thing>>& things) {
  Ids names;
  for (const Ref<Thing>& thing : things) {
    names.push_back(GameText::Amount(thing->tid, thing->Count()));
  }
  return GameText::Names(names);
}

// Who attacks the good is bad, who attacks the bad is good.
void Offend(Role& role, Role& target, int32_t feel) {
  Relations().Get(target, role).AddFeel(-feel);
  const int64_t shift = int64_t{target.traits->Good()} * GameConfig::GlobalInt(kGoodShift);
  // Taking away the target's goodness, scaled, moves the role the other way: a target below zero
  // raises him. The result is narrowed only at the end, so it stops at the limit instead of
  // wrapping round.
  role.traits->SetGood(engine::Saturate(role.traits->Good() - shift));
}

void TellAttack(const Thing& thing, const Role& target, int32_t feel) {
  News::Good(3227, {thing.Name(), target.Name(), feel}, kAttackTitle);
}

// What came of it; null: nothing.
Thing* Strike(Role& role, Role& target, Thing& thing) {
  if (auto* skill = dynamic_cast<SpecialSkill*>(&thing)) {
    const int32_t feel = AppUtil::RandomFrom(300, 1000);
    TellAttack(thing, target, feel);
    Offend(role, target, feel);
    // The offence is already done by now, so a skill that misses still costs the target's feeling.
    return skill->RollHit(target) ? skill->UseOn(target) : nullptr;
  }
  if (auto* weapon = dynamic_cast<EquipThing*>(&thing)) {
    const int32_t feel = AppUtil::RandomFrom(200, thing.Quality() * 100 + 250);
    // Told before the weapon is used, since a thrown one is gone afterwards.
    TellAttack(thing, target, feel);
    Thing* state = HideWeapon::Use(role, target, weapon);
    Offend(role, target, feel);
    return state;
  }
  // Any other thing hurts nobody: no feeling is lost, and the caller tells of the failure.
  return nullptr;
}

}  // namespace

int32_t Acts::WhyLockedIn(const Role& prisoner) {
  constexpr int32_t kOurs = 84203, kTheirs = 84814;
  const Place* prison = Place::Find(prisoner.location->PrisonId());
  // A prison that can't be found counts as somebody else's.
  return prison && Player::Has(*prison) ? kOurs : kTheirs;
}

// The first price is for a day without a lesson, the second for one that teaches the rarest shared
// skill. It reads the same ratios as Learn but rolls nothing, so the real cost is one that lies
// within these two.
Acts::DayPrice Acts::PriceOfDay(const Role& role, const Role& partner) {
  constexpr float kNothing = 100;
  float lowest = kNothing;
  for (const Ref<UpgradableThing>& skill : SharedSkills(role, partner)) {
    lowest = std::min(lowest, Loot::Ratio(partner, skill->tid, true));
  }
  return {CostOfDay(partner, kNothing), CostOfDay(partner, lowest)};
}

void Acts::PlayWith(Role& role, Role& partner) {
  const News::Page page;
  Screen::PlaySound(kPlaySound);
  const int32_t feel = AppUtil::RandomFrom(101, 50);  // a word brings 50
  // A child teaches nothing, so its day has the plain price.
  const Lesson lesson = partner.growth->IsChild() ? Lesson() : Learn(role, partner);
  const int32_t cost = CostOfDay(partner, lesson.lowest);
  role.money->Spend(cost);
  if (partner.growth->IsChild()) {
    News::Good(86261, {partner.Name(), feel, cost}, kPlayTitle);
  } else {
    News::Good(77605, {partner.Name(), feel, cost, NamesOf(lesson.learned)}, kPlayTitle);
  }
  const Ref<engine::List> learned = Make<engine::List>();
  for (const Ref<Thing>& thing : lesson.learned) {
    // The role gets things of his own by id and count, while the event below carries the
    // partner's, which stay where they are.
    role.things->Add(thing->tid, thing->Count());
    learned->items.push_back(thing);
  }
  Relations().Get(partner, role).AddFeel(feel);
  AppUtil::EmitEvent("player_play_with", {partner.tid, learned});
}

void Acts::Attack(Role& role, Role& target, Thing& thing) {
  const Ref<Thing> used(&thing);  // a thrown weapon is gone
  const News::Page page;
  // Null also comes from an attack that was made but left no state behind, so the failure may be
  // told after the attack itself.
  if (const Ref<Thing> state = Strike(role, target, thing)) {
    AppUtil::EmitEvent("role_attack", {&role, &target, &thing, state});
  } else {
    News::Bad(3232, {}, kAttackTitle);
  }
}
