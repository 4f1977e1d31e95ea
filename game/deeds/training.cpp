/*
 * Raises skills, roles and gear for a price. Each deed checks its conditions first and returns
 * false with nothing taken if one fails; then it takes the price, makes the change and tells the
 * gain as the difference between power before and after. What the player offers comes as a list of
 * keys and counts, which the SpareFor functions cut down to what he can really give. TryStar and
 * Awaken may miss: Uses() keeps their failures by tid, a miss adds one and a success clears them.
 */
#include "game/deeds/training.h"

#include <algorithm>
#include <limits>
#include <vector>

#include "engine/core/numbers.h"
#include "engine/core/text.h"
#include "framework/core/app.h"
#include "framework/core/app_util.h"
#include "framework/data/config_system.h"
#include "framework/data/game_config.h"
#include "framework/data/json.h"
#include "framework/data/value_convert.h"
#include "game/core/game_text.h"
#include "game/core/player.h"
#include "game/core/screen.h"
#include "game/deeds/trade.h"
#include "game/log/news.h"
#include "game/roles/role.h"
#include "game/roles/role_growth.h"
#include "game/roles/role_power.h"
#include "game/roles/role_stock.h"
#include "game/roles/role_things.h"
#include "game/things/equip_thing.h"
#include "game/things/skill_record.h"
#include "game/things/thing_system.h"
#include "game/things/thing_values.h"

namespace {

constexpr int32_t kNoLevelAbove = 3136, kNoStarAbove = 3611, kBetter = 3079;
constexpr int32_t kSuccessSound = 9;

// Lets a check tell the reason and leave in one statement; the result is always false.
bool Refuse(int32_t textId, const Args& args = {}) {
  Screen::Tip(textId, args);
  return false;
}

// Of a list by stars: the last entry holds for all stars beyond it.
int32_t ByStar(int setting, int32_t star, int32_t otherwise) {
  // With "4;6;9", star 0 gives 4, star 2 gives 9 and star 7 gives 9 as well. Only an empty setting
  // gives the fallback.
  const std::string list = GameConfig::GlobalText(setting);
  if (list.empty()) return otherwise;
  const std::vector<std::string> entries = engine::text::Split(list, ';');
  const auto last = static_cast<int32_t>(entries.size()) - 1;
  return ValueConvert::ToInt(entries[static_cast<size_t>(std::clamp(star, 0, last))]);
}

// A role without skills comes out at 0.
int32_t BestSkillStar(const Role& role) {
  int32_t best = 0;
  for (const Ref<Thing>& thing : role.things->All(ThingKind::Skill)) {
    const auto* skill = dynamic_cast<const SkillRecord*>(thing.get());
    if (skill) best = std::max(best, skill->Star());
  }
  return best;
}

// The pieces of a list that can go into another, with their number.
using Pieces = std::vector<std::pair<Ref<EquipThing>, int32_t>>;

// Keys are looked up among the player's things, and a key that finds no gear is dropped. FeeFor,
// LevelWith and Improve all go through here, so the preview and the deed count the same pieces.
// The references keep the pieces alive once they have been removed from him.
Pieces Usable(const EquipThing& piece, const CountList& given) {
  Pieces pieces;
  for (const auto& [key, count] : given) {
    const Ref<EquipThing> other = dynamic_cast<EquipThing*>(Player::Get().things->FindByKey(key));
    const int32_t taken = other ? std::min(count, Training::SpareFor(piece, *other)) : 0;
    if (taken > 0) pieces.emplace_back(other, taken);
  }
  return pieces;
}

int32_t PointsOf(const EquipThing& piece, const Pieces& others) {
  int64_t points = 0;
  for (const auto& [other, count] : others) points += piece.PointsOf(*other, count);
  return engine::Saturate(points);
}

// Compares by key: 10 before and 14 after give +4, and equal values give 0 and are not told. The
// caller must take the earlier values before the change, as the piece is altered in place.
void TellChanges(const CountList& before, const EquipThing& piece, bool isBetter) {
  constexpr int32_t kTitle = 3372, kMuchBetter = 5480, kReforging = 5479;
  CountList changes = ThingValues::Of(piece);
  for (const auto& [key, value] : before) changes.Set(key, changes.Get(key) - value);
  const News::Page page;
  if (isBetter) News::Good(kMuchBetter, {}, kReforging);
  for (const auto& [key, change] : changes) {
    if (change == 0) continue;
    const std::string line = GameText::Change(key, change);
    change < 1 ? News::Bad(line, {}, kTitle) : News::Good(line, {}, kTitle);
  }
}

}  // namespace

// ---- a skill's next level ----

Training::Price Training::PriceOfLevel(const SkillRecord& skill) {
  // Progress is a float, so 0.7 of a level leaves slightly more than 30 of 100, and rounding up
  // alone would ask 31. The tolerance brings it back to 30. Each part costs at least 1, however
  // little is left.
  constexpr double kTolerance = 1e-4;  // keeps 0.6 from costing 61 of 100
  const double rest = 1 - static_cast<double>(skill.Progress());
  const auto part = [rest](int32_t whole) {
    return std::max(1, engine::Ceil(whole * rest - kTolerance));
  };
  return {.coin = part(skill.MoneyCost()), .mind = part(skill.ItemCost())};
}

bool Training::Practise(SkillRecord& skill) {
  constexpr int32_t kStarFirst = 4206;
  // Holds the skill while the payment and the event run code that might let go of it.
  const Ref<SkillRecord> self(&skill);
  if (!skill.CanLevelUp()) return Refuse(kNoLevelAbove);
  if (skill.Level() >= skill.LevelCap()) return Refuse(kStarFirst);
  if (!skill.CheckConditions()) {
    skill.LogUnmetConditions();
    return false;
  }
  const Price price = PriceOfLevel(skill);
  if (!Trade::Pay(Player::Get(), price.coin, price.mind)) return false;
  // Progress runs from 0 to 1, so this fills just the rest that PriceOfLevel has charged for.
  skill.SetProgress(1);
  AppUtil::EmitEvent("equip_up", {&skill});
  Screen::Tip(kBetter);
  Screen::PlaySound(kSuccessSound);
  return true;
}

// ---- its next star ----

int32_t Training::SpareFor(const SkillRecord& skill, const SkillRecord& other) {
  // Three copies of a skill in use leave 2 to give, and a single one leaves 0. The skill to be
  // raised is held back in the same way, so its own further copies can feed it.
  if (other.SubKind() != skill.SubKind()) return 0;
  const bool isNeeded = other.Equipped() || &other == &skill;
  return other.Count() - (isNeeded ? 1 : 0);
}

// Copies of the same skill are multiplied by a setting, those of the same weapon kind count in
// full, and others count half. Three skills of cost 5 make 15, or 7 at half since the division
// drops the rest, but never less than 1 there.
int64_t Training::WorthFor(const SkillRecord& skill, const SkillRecord& other, int64_t count) {
  const int64_t worth = count * other.QualityStarCost();
  if (other.tid == skill.tid) return worth * GameConfig::GlobalInt(144);
  if (other.WeaponKind() == skill.WeaponKind()) return worth;
  return std::max<int64_t>(worth / 2, 1);
}

// The first list sets the limit of failures that CanFail judges by; if that setting is empty, the
// limit is the largest integer. When failure is ruled out, the chance is 100 whatever the second
// list says.
int32_t Training::StarChance(const SkillRecord& skill) {
  constexpr int32_t kNever = std::numeric_limits<int32_t>::max();
  const bool canFail = Uses().CanFail(skill.tid, ByStar(202, skill.Star(), kNever));
  return canFail ? ByStar(145, skill.Star(), 0) : 100;
}

bool Training::TryStar(SkillRecord& skill, const CountList& given) {
  constexpr int32_t kLevelFirst = 3923, kTooLittle = 3641, kRisen = 3642, kMissed = 3643,
                    kTitle = 3624;
  const Ref<SkillRecord> self(&skill);
  Role& player = Player::Get();
  std::vector<std::pair<Ref<SkillRecord>, int32_t>> others;
  int64_t worth = 0;
  // Only gathers and values what is offered. Nothing leaves the player until the conditions and
  // the payment below have passed.
  for (const auto& [key, count] : given) {
    const Ref<SkillRecord> other = dynamic_cast<SkillRecord*>(player.things->FindByKey(key));
    const int32_t taken = other ? std::min(count, SpareFor(skill, *other)) : 0;
    if (taken < 1) continue;
    others.emplace_back(other, taken);
    worth += WorthFor(skill, *other, taken);
  }
  if (skill.Star() >= skill.MaxStar()) return Refuse(kNoStarAbove);
  if (skill.Level() < skill.LevelCap()) return Refuse(kLevelFirst, {skill.LevelCap()});
  if (worth < skill.StarUpCost()) return Refuse(kTooLittle);
  if (!Trade::Pay(player, skill.StarMoneyCost(), skill.StarItemCost())) return false;

  // Happens before the roll, so a miss uses up the skills too.
  for (const auto& [other, count] : others) player.things->RemoveObject(*other, count);
  // A chance of 100 skips the roll. The chance is read before AddFail, so a miss counts from the
  // next attempt on.
  if (const int32_t chance = StarChance(skill); chance < 100 && !AppUtil::ChanceInt(chance, 100)) {
    News::Bad(kMissed, {}, skill.Name());
    Uses().AddFail(skill.tid);
    // True although it missed: the caller learns that the price is gone, not that the star has
    // risen.
    return true;
  }
  const int32_t power = skill.Power();
  skill.SetStar(skill.Star() + 1);
  AppUtil::EmitEvent("equip_up", {&skill});
  News::Good(kRisen,
             {skill.Name(), GameText::Stars(skill.Star()), GameText::Signed(skill.Power() - power)},
             kTitle);
  Screen::PlaySound(kSuccessSound);
  Uses().ClearFails(skill.tid);
  return true;
}

// ---- somebody's next star ----

Training::Awakening Training::NextAwakening(const Role& role) {
  // The cost stands in the row of the star to be reached: from star 2 it reads row "3". Without
  // such a row, or at the last star, the defaults come back, with a potential and a number of
  // things of 0.
  const int32_t star = role.growth->Star();
  const std::string next = std::to_string(star + 1);
  if (star >= RoleGrowth::MaxStar() || !App::Config()->HasRow("role_star", next)) return {};
  const JsonObject& row = *App::Config()->GetJson("role_star", next);
  return {row.Int("potential"), row.Int("wake_num"), row.Text("wake_id"), row.Int("chance"),
          row.Int("fail")};
}

bool Training::Awaken(Role& role) {
  constexpr int32_t kLevel = 4013, kSkillStar = 3922, kPower = 3921, kTooLittle = 3608,
                    kMissed = 3609, kRisen = 3610;
  // Refers to the role's own growth and not to a copy, so Star() gives the new star once SetStar
  // has run.
  const RoleGrowth& growth = *role.growth;
  if (growth.Star() >= RoleGrowth::MaxStar()) return Refuse(kNoStarAbove);
  if (growth.Level() < RoleGrowth::MaxLevel()) return Refuse(kLevel, {RoleGrowth::MaxLevel()});
  if (BestSkillStar(role) < growth.StarSkillMax()) {
    return Refuse(kSkillStar, {GameText::Stars(growth.StarSkillMax())});
  }
  if (role.Power() < growth.StarPower()) {
    return Refuse(kPower, {GameText::BigNumber(growth.StarPower())});
  }
  const Awakening cost = NextAwakening(role);
  // Potential and things are both checked before either is spent, and both come from the role
  // himself, not from the player.
  if (role.pot->Count() < cost.potential || role.things->Count(cost.thingId) < cost.things) {
    return Refuse(kTooLittle);
  }
  role.pot->Spend(cost.potential);
  role.things->Remove(cost.thingId, cost.things);
  // When CanFail says no, the chance is not rolled at all and the attempt succeeds.
  if (Uses().CanFail(role.tid, cost.failMax) && !AppUtil::ChanceInt(cost.chance, 100)) {
    Uses().AddFail(role.tid);
    Screen::Tip(kMissed);
    return true;
  }
  const int64_t before = role.Power();
  role.growth->SetStar(growth.Star() + 1);
  Screen::Tip(kRisen, {GameText::Stars(growth.Star()), GameText::Signed(role.Power() - before)});
  Screen::PlaySound(kSuccessSound);
  Uses().ClearFails(role.tid);
  return true;
}

// ---- gear ----

int32_t Training::SpareFor(const EquipThing& piece, const EquipThing& other) {
  const bool isFit = piece.MaxLevel() > 0 && other.MaterialAmount(piece.Material()) > 0 &&
                     other.Power() > 0;  // what is thrown would only be used up
  // Unlike skills, a worn piece gives none, and the piece to be improved can't feed itself.
  return isFit && &other != &piece && !other.Equipped() ? other.Count() : 0;
}

int32_t Training::FeeFor(const EquipThing& piece, const CountList& given) {
  return piece.FeeFor(PointsOf(piece, Usable(piece, given)));
}

int32_t Training::LevelWith(const EquipThing& piece, const CountList& given) {
  return piece.LevelWith(PointsOf(piece, Usable(piece, given)));
}

bool Training::Improve(EquipThing& piece, const CountList& given) {
  constexpr int32_t kRoleCap = 4014, kChoose = 3080, kStronger = 2025;
  const Ref<EquipThing> self(&piece);
  if (piece.IsAtRoleCap()) return Refuse(kRoleCap);
  if (!piece.CanLevelUp()) return Refuse(kNoLevelAbove);
  const Pieces others = Usable(piece, given);
  if (others.empty()) return Refuse(kChoose);
  // Points are counted while the pieces are still the player's, and the fee follows from them.
  const int32_t points = PointsOf(piece, others);
  Role& player = Player::Get();
  if (!Trade::Pay(player, piece.FeeFor(points))) return false;
  for (const auto& [other, count] : others) player.things->RemoveByKey(other->Key(), count);

  const int32_t power = piece.Power(), level = piece.Level();
  piece.AddPoints(points);
  const int32_t gain = piece.Power() - power;
  // The pieces and the fee are gone even if the power has not risen, so this still counts as done,
  // but without event, tip or sound.
  if (gain <= 0) return true;
  AppUtil::EmitEvent("equip_up", {&piece});
  // Points may strengthen a piece within its level; only a change of level earns the sound.
  if (piece.Level() == level) {
    Screen::Tip(kStronger, {GameText::Signed(gain)});
  } else {
    Screen::Tip(kBetter, {gain});
    Screen::PlaySound(kSuccessSound);
  }
  return true;
}

// The level must have reached the general maximum, and the piece must still be able to rise beyond
// it.
std::string Training::WhyNotReforged(const EquipThing& piece) {
  constexpr int32_t kLevelFirst = 5252, kBest = 5255;
  if (piece.Level() < RoleGrowth::MaxLevel()) {
    return GameConfig::Format(kLevelFirst, {RoleGrowth::MaxLevel()});
  }
  return piece.CanLevelUp() ? "" : GameConfig::Text(kBest);
}

bool Training::Reforge(EquipThing& piece, const Ids& kept, bool withFavour) {
  constexpr int32_t kForged = 5254, kForgedAndWorn = 5478;
  const Ref<EquipThing> self(&piece);
  const Ref<Role> owner(piece.FindOwner());
  if (!owner) return false;  // it has gone while he was asked
  if (const std::string refusal = WhyNotReforged(piece); !refusal.empty()) {
    Screen::Tip(refusal);
    return false;
  }
  Role& player = Player::Get();
  if (!Trade::Pay(player, piece.ReforgeCost())) return false;
  // A favour that the player doesn't have is quietly left out, and the reforging goes on without
  // it.
  withFavour = withFavour && player.things->Count(Trade::kFavourId) > 0;
  if (withFavour) player.things->Remove(Trade::kFavourId, 1);
  // Values and powers are noted before Reforge overwrites them in place; the differences told
  // below rest on them.
  const CountList before = ThingValues::Of(piece);
  const int32_t strength = piece.ThingPower(), power = owner->Power();

  const bool isBetter = piece.Reforge(kept, withFavour);
  // Must come before the owner's power is read again below, so that the new values are counted in
  // it.
  if (piece.Equipped()) owner->power->SetChanged();

  TellChanges(before, piece, isBetter);
  AppUtil::EmitEvent("equip_up", {&piece});
  // For a worn piece he hears what its owner has gained, for any other what the piece itself has.
  if (piece.Equipped()) {
    Screen::Tip(kForgedAndWorn, {GameText::Signed(owner->Power() - power)});
  } else {
    Screen::Tip(kForged, {GameText::Signed(piece.ThingPower() - strength)});
  }
  Screen::PlaySound(kSuccessSound);
  return true;
}
