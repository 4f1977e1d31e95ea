/*
 * Runs the states that a role carries for some rounds. When one gets its owner it acts at once,
 * then again in each OnRound, which counts in rounds_ and calls Expire at the limit. Act applies
 * the row's effects through Apply, which gathers what really changed for Tell to report. Changes
 * that must not outlast the state are noted in undo_, and Destroy applies that text to turn them
 * back. Since rounds_ goes up only after Act, code inside Act sees the number of rounds already
 * done.
 */
#include "game/things/role_state_thing.h"

#include <algorithm>
#include <utility>

#include "engine/core/text.h"
#include "framework/core/app.h"
#include "framework/core/app_util.h"
#include "framework/data/config_system.h"
#include "framework/data/game_config.h"
#include "framework/data/value_convert.h"
#include "game/core/game_small.h"
#include "game/core/game_text.h"
#include "game/core/player.h"
#include "game/core/saved.h"
#include "game/log/news.h"
#include "game/relations/relation_kind.h"
#include "game/relations/relation_system.h"
#include "game/roles/role.h"
#include "game/roles/role_body.h"
#include "game/roles/role_power.h"
#include "game/roles/role_system.h"
#include "game/roles/role_things.h"
#include "game/things/thing_id.h"

namespace {

constexpr int32_t kActs = 3012, kGoesOn = 86206, kSickens = 2082, kLeaves = 3022;  // texts
constexpr int32_t kCaught = 84900;  // an illness, by the player
constexpr int32_t kRounds = 86205;

// "hp;-10;1": a value, what is added, and whether that is a percentage.
struct Effect {
  // Fields after the first may be missing: "atk;5" adds a plain 5, "hp;-10;1" takes ten percent.
  // The entry must not be empty, so callers drop blank ones first.
  explicit Effect(const std::string& entry) {
    const std::vector<std::string> fields = engine::text::Split(entry, ';');
    key = fields[0];
    if (fields.size() > 1) amount = ValueConvert::ToInt(fields[1]);
    percent = fields.size() > 2 && fields[2] == "1";
  }
  std::string Describe() const { return GameText::Change(percent ? key + "_p" : key, amount); }

  std::string key;
  int32_t amount = 0;
  bool percent = false;
};

bool IsNothing(const std::string& text) { return text.empty() || text == "0"; }

// The entries of an effect text: "def;-8;1 atk;5".
Ids EntriesOf(const std::string& text) {
  Ids entries;
  for (const std::string& entry : engine::text::Split(text, ' ')) {
    if (!IsNothing(entry)) entries.push_back(entry);
  }
  return entries;
}

bool IsAttr(const std::string& key) {
  const auto holds = [&key](const auto& keys) {
    return std::ranges::find(keys, key) != keys.end();
  };
  return holds(VarObject::MainAttrs()) || holds(VarObject::SubAttrs());
}

}  // namespace

// ---- its row ----

bool RoleStateThing::Lists(std::string_view column, std::string_view id) const {
  const Ids ids = engine::text::Split(RowText(column), ';');
  return std::ranges::find(ids, id) != ids.end();
}

bool RoleStateThing::IsRepeating() const { return RowInt("param5") == 1; }
int32_t RoleStateThing::RoundLimit() const { return RowInt("param4"); }
// Moves repeating states ten higher, which keeps them apart from others of the same base key.
int32_t RoleStateThing::KindKey() const { return Thing::KindKey() + (IsRepeating() ? 10 : 0); }

Ids RoleStateThing::Cures() const {
  Ids cures;
  for (const auto& [id, value] : *App::Config()->GetJson("thing")) {
    const JsonObject* row = value.As<JsonObject>();
    if (ThingId::Kind(id.View()) != ThingKind::Item || !row || row->Int("param0") != 1) continue;
    if (row->Text("param1").find(tid + "=-") != std::string::npos) cures.emplace_back(id.View());
  }
  return cures;
}

// ---- its time ----

void RoleStateThing::OnOwnerChanged() {
  // A state that has already acted does not start over when its owner changes.
  if (rounds_ == 0) OnRound();
}

void RoleStateThing::OnRound() {
  // Expire can drop the last reference to this state, so one is held until the end.
  const Ref<Thing> self(this);
  Act(rounds_ == 0);
  ++rounds_;
  // With a limit of 3 it acts at counts 0, 1 and 2, and that third call ends it.
  if (RoundLimit() >= 1 && rounds_ >= RoundLimit()) Expire();
}

void RoleStateThing::Act(bool isFirst) {
  if (IsOf(Type::Rounds)) return;
  Changes changes;
  Apply({RowText("param1"), RowText("param2"), RowText("param3")}, false, changes);
  // Only the first round applies param6, and with undo, since it is a change to hold and not one
  // to repeat.
  if (isFirst && IsOf(Type::Lasting)) Apply(EntriesOf(RowText("param6")), true, changes);
  if (IsPropertyState() && RoundsLeft() > 0) return Tell(changes, kSickens);
  const bool leaves = !isFirst && IsOf(Type::Lasting) && RoundLimit() >= 1 && RoundsLeft() < 1;
  // The news of the last round waits: last_ keeps the changes, and Destroy adds the reversal so
  // that both are told together. Without an undo text Destroy stays silent, so it is told below.
  if (leaves && !undo_.empty()) return std::swap(last_, changes);
  Tell(changes, isFirst ? kActs : leaves ? kLeaves : kGoesOn);
}

void RoleStateThing::Expire() {
  const Ref<Thing> self(this);
  // Held across the removal, since the owner's health is still set after it.
  const Ref<Role> owner(FindOwner());
  if (!owner) return;
  owner->power->SetChanged();
  owner->things->RemoveByKey(Key(), 1);  // takes back what it changed
  if (IsPropertyState()) {
    owner->body->SetHp(0);
    News::Bad(2085, {ConfigDesc(), GameText::Several(kRounds, rounds_)}, kTitle);
  }
  AppUtil::EmitEvent("role_state_die", {this});
}

// Whatever takes it from its owner: its time, a cure, a sale.
void RoleStateThing::Destroy() {
  Thing::Destroy();
  const RoleSystem* people = GameSystem::Find<RoleSystem>();
  if (undo_.empty() || !people || !people->Started()) return;
  if (Game().Ending()) return;  // nobody gets over anything any more
  // Both members are emptied as they are read, so a second call finds nothing to take back. The
  // reversal passes false, otherwise it would note an undo of itself.
  Changes changes = std::exchange(last_, {});
  Apply(EntriesOf(std::exchange(undo_, "")), false, changes);
  Tell(changes, kLeaves);
}

// ---- what it does ----

void RoleStateThing::ApplyForNow(std::string_view column) {
  Changes changes;
  Apply(EntriesOf(RowText(column)), true, changes);
  Tell(changes, kActs);
}

void RoleStateThing::Apply(const Ids& entries, bool undoLater, Changes& changes) {
  const Ref<Role> owner(FindOwner());
  if (!owner) return;
  for (const std::string& entry : entries) {
    if (IsNothing(entry)) continue;
    const Effect effect(entry);
    const int32_t change = owner->ChangeAttr(effect.key, effect.amount, effect.percent);
    if (change != 0 && IsAttr(effect.key)) owner->power->SetChanged();
    const bool isSpent = effect.key == "hp" || effect.key == "sp" || effect.key == "fp";
    // Notes the reported change and not the requested one: if "def;-8;1" took 12, undo_ gets
    // "def;12", a plain amount that no longer depends on a percentage. What is spent, such as hp,
    // is left out and stays as it is.
    if (undoLater && change != 0 && !isSpent) {
      if (!undo_.empty()) undo_ += ' ';
      undo_ += effect.key + ";" + std::to_string(-change);
    }
    changes.isFelt = true;
    if (change == 0) continue;
    if (changes.told.empty()) changes.first = change;
    changes.told.push_back(GameText::Change(effect.key, change));
  }
}

void RoleStateThing::Tell(const Changes& changes, int32_t textId) {
  const Ref<Role> owner(FindOwner());
  if (!owner || !changes.isFelt) return;
  for (const std::string& text : changes.told) AppUtil::EmitEvent("role_state_prop", {this, text});
  const Args words{Name(), owner->Name(), GameText::List(changes.told),
                   GameText::Several(kRounds, RoundsLeft())};
  // Act tells before rounds_ is raised, so 0 here means the first round.
  if (textId == kSickens && rounds_ == 0 && owner->IsPlayer()) {
    return News::Great(EventLogKind::Bad, kCaught, words, kTitle);
  }
  // On the player's side a loss counts as bad only when param5 is above 9; for anybody else the
  // news is bad in any case.
  const bool isBad = RowInt("param5") > 9 && changes.first < 0;
  const bool isOurs = owner->IsPlayer() || Player::InForce(*owner) ||
                      RelationKindText::IsGood(Relations().KindOf(Player::Get(), *owner));
  News::Tell(isOurs && !isBad ? EventLogKind::Good : EventLogKind::Bad, textId, words, kTitle);
}

// ---- how it is described ----

std::string RoleStateThing::Describe(std::string_view column) const {
  Ids texts;
  for (const std::string& entry : EntriesOf(RowText(column))) {
    texts.push_back(Effect(entry).Describe());
  }
  return GameText::List(texts);
}

std::string RoleStateThing::Effects(const std::string& often) const {
  Ids parts{Describe("param6"), often};
  std::erase(parts, "");
  return engine::text::Lower(GameText::List(parts));
}

std::string RoleStateThing::Sentence(const std::string& howLong, const std::string& effects) {
  constexpr int32_t kFor = 4108;
  return GameConfig::Format(kFor, {howLong, effects});
}

std::string RoleStateThing::Desc() const {
  constexpr int32_t kEachRound = 4107;
  if (IsOf(Type::Rounds)) return Thing::Desc();
  Ids often;
  for (const char* column : {"param1", "param2", "param3"}) {
    const std::string text = Describe(column);
    // The first blank column ends the list, so a row has to fill them from param1 on to be
    // described fully.
    if (text.empty()) break;
    often.push_back(text);
  }
  const std::string effects =
      Effects(often.empty() ? "" : GameConfig::Format(kEachRound, {GameText::List(often)}));
  if (effects.empty()) return ConfigDesc();  // bonds help in another way
  const int32_t limit = RoundLimit();
  return Sentence(limit < 1 ? "" : GameText::Several(kRounds, limit), effects);
}

void RoleStateThing::Fields(Saved& saved) {
  Thing::Fields(saved);
  saved("round", rounds_);
  // The key "param3" holds the undo text here, not the row's column of that name. Without it a
  // loaded state could not take back its change.
  saved("param3", undo_);
}
