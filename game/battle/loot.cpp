/*
 * Works out what the winner of a battle gets, or what somebody finds, and hands it over. The
 * constructors do all the rolling and fill one list; what is told and given later reads that list,
 * so both agree. An entry is either the loser's own object, which he still owns, or a new pile
 * without an owner, and Give tells them apart by the owner. ShareExp needs loot made from a
 * battle, as it reads the groups from there.
 */
#include "game/battle/loot.h"

#include <algorithm>
#include <optional>

#include "engine/core/numbers.h"
#include "engine/core/text.h"
#include "framework/core/app_util.h"
#include "framework/data/value_convert.h"
#include "game/battle/battle_record.h"
#include "game/battle/fight_system.h"
#include "game/core/game_text.h"
#include "game/core/player.h"
#include "game/places/place.h"
#include "game/places/place_self.h"
#include "game/relations/relation_system.h"
#include "game/roles/role.h"
#include "game/roles/role_gear.h"
#include "game/roles/role_growth.h"
#include "game/roles/role_stock.h"
#include "game/roles/role_team.h"
#include "game/roles/role_things.h"
#include "game/things/drop_system.h"
#include "game/things/skill_record.h"
#include "game/things/thing_factory.h"
#include "game/things/thing_id.h"

namespace {

std::string DropId(const Role& role) { return role.RowText("drop_id"); }
bool IsNone(const std::string& id) { return id.empty() || id == "0"; }

Loot::List::iterator FindOf(Loot::List& things, std::string_view id) {
  return std::ranges::find_if(things, [id](const Thing* thing) { return thing->tid == id; });
}

Ref<Thing> MakePile(std::string_view id, int32_t count) {
  const Ref<Thing> thing = ThingFactory::Create(id);
  if (thing) thing->SetCount(count);
  return thing;
}

// Piles of one id are merged. The sum is made in 64 bits and cut to the range of the count, so
// that it can't overflow.
void AddTo(Loot::List& things, std::string_view id, int32_t count) {
  if (count < 1) return;
  const auto held = FindOf(things, id);
  if (held != things.end()) {
    (*held)->SetCount(engine::Saturate(int64_t{(*held)->Count()} + count));
  } else if (const Ref<Thing> thing = MakePile(id, count)) {
    things.push_back(thing);
  }
}

// The player learns from what his opponents can do: he may take a skill that isn't far above his.
bool CanLearn(const Role& winner, const SkillRecord& skill) {
  if (skill.Level() < 1) return false;
  if (skill.Type() == SkillType::Basic) return skill.Equipped();
  if (skill.Type() != SkillType::Advance) return false;
  const SkillRecord* own = winner.gear->FindSkill(SkillType::Advance);
  const bool isAlike = own && own->WeaponKind() == skill.WeaponKind();
  // With an own skill for the same kind of weapon at quality 3 he can learn up to 4; without one,
  // or with one for another weapon, the limit is 1 + 1 = 2.
  return skill.Quality() <= (isAlike ? own->Quality() : 1) + 1;
}

// Whoever fights learns more of what he fights with; the less, the more often he does in a round.
void AddOwnSkills(const Role& winner, Loot::List& into) {
  // At least 1, so that nothing is divided by 0. With a count of 3, a ratio of 30 leaves a chance
  // of 10 percent.
  const float fights = static_cast<float>(std::max(Fights().PlayerFightRound(), 1));
  for (const Ref<Thing>& skill : winner.gear->All(ThingKind::Skill)) {
    // The winner takes the loser's part here: the chance comes from his own row, under "drop_old".
    const float ratio = Loot::Ratio(winner, skill->tid, true) / fights;
    if (AppUtil::Chance(ratio, 100) && skill->Count() >= 1) AddTo(into, skill->tid, 1);
  }
}

}  // namespace

// ---- what somebody can lose ----

float Loot::Ratio(const Role& loser, std::string_view id, bool old) {
  // Goes before all rows, whoever has won. It doesn't hold back what Take rolls from the drop id.
  if (Relations().IsParent(Player::Get(), loser)) return 0;
  const char* key = old ? "drop_old" : "drop";
  std::optional<float> own;  // the last one counts
  if (const JsonObject* row = loser.Row()) {
    AppUtil::SplitEntries(row->Text(key), [&](const std::vector<std::string>& fields) {
      if (fields.size() > 1 && fields[0] == id) own = ValueConvert::ToFloat(fields[1]);
    });
  }
  // An entry of 0 in his row counts too and overrules the row of the thing; hence the optional
  // instead of a plain number.
  if (own) return *own;
  const JsonObject* thing = ThingId::Row(id);
  return thing ? thing->Float(key) : 0;
}

// The factor scales the percentage: a ratio of 40 becomes 60 with 1.5, and 20 with 0.5.
bool Loot::Roll(const Role& loser, std::string_view id, float factor, bool old) {
  return AppUtil::Chance(Ratio(loser, id, old) * factor, 100);
}

// States are ruled out first, even with DropDelete set. Money, experience and items need no flag;
// all else does.
bool Loot::CanDrop(const Thing& thing) {
  if (thing.Kind() == ThingKind::RoleState) return false;
  return thing.tid == kMoneyId || thing.tid == kExpId || thing.DropDelete() ||
         thing.Kind() == ThingKind::Item;
}

// Only collects; the loser still has everything until Give. A thing gets in if the player learns
// it as a skill, or else if it can drop and a second roll, by "drop", succeeds. A skill that the
// loser has equipped is three times as likely to be learnt as one that he hasn't.
void Loot::Take(Role& loser, const Role& winner, List& into) {
  if (const std::string id = DropId(loser); !IsNone(id)) Drops().RollThings(id, into);
  for (const Ref<Thing>& thing : loser.things->All()) {
    const auto* skill = dynamic_cast<const SkillRecord*>(thing.get());
    const bool isLearnt = winner.IsPlayer() && skill && CanLearn(winner, *skill) &&
                          Roll(loser, skill->tid, skill->Equipped() ? 1.5f : 0.5f, true);
    if (!isLearnt && !(CanDrop(*thing) && Roll(loser, thing->tid))) continue;
    // The object itself goes into the list, and Give will take it from him. Of other things a pile
    // of the same count is made, and he keeps his own.
    if (thing->DropDelete() && thing->Count() > 0) {
      into.push_back(thing);
    } else {
      AddTo(into, thing->tid, thing->Count());
    }
  }
  if (winner.IsPlayer()) AddOwnSkills(winner, into);
}

// Nothing of his belongings is rolled here: whatever has a chance above 0 under "drop" is listed
// in full. Money and experience come from his row, not from what he holds, as the battle pays by
// the row too.
Loot::List Loot::Preview(const Role& loser) {
  const std::string id = DropId(loser);
  List things = IsNone(id) ? List() : Drops().Preview(id);
  for (const Ref<Thing>& thing : loser.things->All()) {
    if (!CanDrop(*thing) || Ratio(loser, thing->tid) <= 0) continue;
    const bool isMoney = thing->tid == kMoneyId, isExp = thing->tid == kExpId;
    const int32_t count =
        isMoney || isExp ? loser.RowInt(isMoney ? "money" : "exp") : thing->Count();
    AddTo(things, thing->tid, count);
  }
  return things;
}

// ---- after a battle ----

namespace {

// It has a name of its own, by which the winner hears of it.
bool IsPiece(const Thing& thing) {
  return thing.Kind() == ThingKind::Equipment && thing.IsUnique() && thing.Count() == 1;
}

// The player keeps everything himself, even if he belongs to a place. Anybody else without a place
// does so too.
Role& ReceiverOf(Role& winner) {
  Place* place = winner.IsPlayer() ? nullptr : Place::Of(winner);
  return place ? place->self->GetRole() : winner;
}

}  // namespace

Loot::Loot(const BattleRecord& battle)
    : battle_(&battle), receiver_(ReceiverOf(battle.GetFirstRole())) {
  // Summed over all losing groups in 64 bits and cut to range only at the end.
  int64_t exp = 0, money = 0;
  for (const auto& [group, ids] : battle.RoleIds()) {
    if (group == 0) continue;
    for (const std::string& id : ids) {
      Role* loser = Role::Find(id);
      if (!loser) continue;
      // Goes by the receiver, not by the first role. The player's own skills are rolled in there
      // as well, so once for each loser.
      Take(*loser, receiver_, things_);
      exp += loser->RowInt("exp");
      money += loser->RowInt("money");
    }
  }
  exp_ = engine::Saturate(exp);
  SetExpAndMoney(money);
}

// Leaves battle_ null, by which Give knows that experience in the list is to be added like any
// other thing.
Loot::Loot(std::string_view drops, Role& finder) : receiver_(finder) {
  for (const std::string& drop : engine::text::Split(drops, ';')) Drops().RollThings(drop, things_);
}

// Replaces the rolled counts by the totals of the battle. Experience is put in even if none was
// rolled, behind the money or else in front; money is paid only if some is in the list.
void Loot::SetExpAndMoney(int64_t money) {
  const auto purse = FindOf(things_, kMoneyId);
  if (const auto exp = FindOf(things_, kExpId); exp != things_.end()) {
    (*exp)->SetCount(exp_);
  } else if (exp_ > 0) {
    // This makes the iterator to the money invalid, so it is looked up again below.
    things_.insert(purse == things_.end() ? things_.begin() : purse + 1, MakePile(kExpId, exp_));
  }
  if (!receiver_.IsPlayer()) return;
  if (const auto held = FindOf(things_, kMoneyId); held != things_.end()) {
    // With 200 money and a ratio of 0.25 he gets 200 + 50 = 250.
    const float more = receiver_.things->UseItemRatio(TalentKind::BattleMoney, false);
    (*held)->SetCount(
        engine::Saturate(money + engine::TruncateLong(more * static_cast<float>(money))));
  }
}

// Pieces are named one by one and come first; the rest is added up by id, so several stacks of one
// thing show as one count.
std::string Loot::Text() const {
  CountList counts;
  Ids parts;
  for (const Ref<Thing>& thing : things_) {
    if (IsPiece(*thing)) {
      parts.push_back(GameText::Piece(*thing));
    } else {
      counts.Set(thing->tid, engine::Saturate(int64_t{counts.Get(thing->tid)} + thing->Count()));
    }
  }
  if (const std::string others = GameText::Things(counts); !others.empty()) parts.push_back(others);
  return GameText::Names(parts);
}

void Loot::GivePieces() const {
  if (!receiver_.IsPlayer()) return;
  for (const Ref<Thing>& thing : things_) {
    // Pieces that still belong to a loser are left to Give, which in turn passes over what the
    // receiver owns by then.
    if (IsPiece(*thing) && !thing->FindOwner()) receiver_.things->AddObject(*thing, 1, true);
  }
}

void Loot::Give() const {
  for (const Ref<Thing>& thing : things_) {
    const bool isShared = battle_ && thing->tid == kExpId;
    if (isShared || thing->FindOwner() == &receiver_) continue;
    if (Role* loser = thing->FindOwner()) {  // the piece itself
      CountList piece;
      piece.Set(thing->Key(), thing->Count());
      loser->things->GiveTo(piece, receiver_);
    } else {
      receiver_.things->Add(thing->tid, thing->Count());
    }
  }
}

// In a team those get most who are furthest behind. Who fights beside it is paid by his level.
void Loot::ShareExp() const {
  // If the highest level were 50, team members at 10 and 30 would weigh 40 and 20, and a helper at
  // level 4 would weigh 40. Of 1000 experience they would get 400, 200 and 400.
  std::vector<std::pair<Role*, int32_t>> shares;
  const RoleList team = battle_->GetFirstRole().team->Roles();
  for (Role* role : team) {
    shares.emplace_back(role, std::max(RoleGrowth::MaxLevel() - role->growth->Level(), 0));
  }
  for (const std::string& id : battle_->RoleIds().at(0)) {
    Role* role = Role::Find(id);
    if (!role || std::ranges::find(team, role) != team.end()) continue;
    shares.emplace_back(role, role->growth->Level() * 10);
  }
  int64_t total = 0;
  for (const auto& [role, weight] : shares) total += weight;
  // Also keeps the division below from a total of 0, as when the whole team is at the highest
  // level and nobody helps.
  if (total < 1 || exp_ < 1) return;
  for (const auto& [role, weight] : shares) {
    // The product may need 64 bits. Even a weight of 0 brings 1 point; what the limit of two
    // levels cuts off goes to nobody else.
    const int64_t share = std::max<int64_t>(int64_t{exp_} * weight / total, 1);
    role->exp->Add(static_cast<int32_t>(std::min<int64_t>(share, role->growth->ExpTwoLevels())));
  }
}
