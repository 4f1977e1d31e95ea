#include "game/things/role_state_thing.h"

#include <algorithm>
#include <array>
#include <cmath>

#include "engine/core/numbers.h"
#include "engine/core/text.h"
#include "framework/core/app.h"
#include "framework/core/app_util.h"
#include "framework/data/config_system.h"
#include "framework/data/config_text.h"
#include "framework/data/game_config.h"
#include "framework/data/value_convert.h"
#include "game/core/game_text.h"
#include "game/core/player.h"
#include "game/core/saved.h"
#include "game/log/news.h"
#include "game/roles/role.h"
#include "game/roles/role_body.h"
#include "game/roles/role_growth.h"
#include "game/roles/role_power.h"
#include "game/roles/role_system.h"
#include "game/roles/role_team.h"
#include "game/roles/role_things.h"
#include "game/things/thing_factory.h"
#include "game/things/thing_id.h"

namespace {

constexpr int32_t kTitle = 2083;
constexpr int32_t kActs = 3012, kLeaves = 3022;  // the texts that tell so

// "hp;-10;1": a value, what is added, and whether that is a percentage.
struct Effect {
  explicit Effect(const std::string& entry) {
    const std::vector<std::string> fields = engine::text::Split(entry, ';');
    key = fields[0];
    if (fields.size() > 1) amount = ValueConvert::ToInt(fields[1]);
    percent = fields.size() > 2 && fields[2] == "1";
  }
  std::string Describe() const { return GameText::Change(key, amount) + (percent ? "%" : ""); }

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

std::string Describe(const Ids& entries) {
  Ids texts;
  for (const std::string& entry : entries) texts.push_back(Effect(entry).Describe());
  return GameText::List(texts);
}

std::string LimitText(int32_t limit) {
  return limit < 1 ? GameConfig::Text(4087) : std::to_string(limit);
}

bool IsAttr(const std::string& key) {
  const auto holds = [&key](const auto& keys) {
    return std::ranges::find(keys, key) != keys.end();
  };
  return holds(VarObject::MainAttrs()) || holds(VarObject::SubAttrs());
}

EventLogKind KindFor(const Role& owner) {
  return owner.IsPlayer() ? EventLogKind::Good : EventLogKind::Bad;
}

}  // namespace

// ---- the row ----

std::string RoleStateThing::RowText(std::string_view column) const {
  return Row() ? Row()->Text(column) : std::string();
}
int32_t RoleStateThing::RowInt(std::string_view column) const {
  return Row() ? Row()->Int(column) : 0;
}

int32_t RoleStateThing::Mode() const { return RowInt("param1"); }
bool RoleStateThing::IsRepeating() const { return RowInt("param5") == 1; }
int32_t RoleStateThing::RoundLimit() const { return RowInt("param4"); }

const RoleStateThing::Clock& RoleStateThing::GetClock() const {
  if (!clock_) {
    const Ids times = engine::text::Split(RowText("param2"), ';');
    clock_ = {ValueConvert::ToFloat(times[0]),
              times.size() > 1 ? ValueConvert::ToFloat(times[1]) : 0};
  }
  return *clock_;
}
float RoleStateThing::Duration() const { return GetClock().duration; }
float RoleStateThing::Period() const { return GetClock().period; }

int32_t RoleStateThing::KindKey() const {
  return Thing::KindKey() + (IsRepeating() ? 10 : 0) + (IsBuffer() ? Mode() : 0);
}

// ---- its time ----

bool RoleStateThing::Advance(float seconds) {
  const Ref<Thing> self(this);
  const float before = elapsed_, now = elapsed_ + seconds, period = Period();
  const auto turns = [period](float time) { return period > 0 ? std::floor(time / period) : 0; };
  if (!IsBlocking() && period >= 0 && (before == 0 || turns(now) > turns(before))) {
    Apply(EntriesOf(RowText("param3")), kActs, true);
  }
  elapsed_ = now;
  if (Duration() <= 0 || now < Duration()) return false;
  Expire();
  return true;
}

void RoleStateThing::OnOwnerChanged() {
  if (rounds_ != 0) return;
  const Ref<Thing> self(this);
  OnRound();
  if (IsBlocking()) LoseBlocked();
}

void RoleStateThing::OnRound() {
  const Ref<Thing> self(this);
  const bool isFirst = rounds_ == 0;
  switch (static_cast<Type>(SubKind())) {
    case Type::Property:
      ApplyRow(2082);
      break;
    case Type::Bond:
      ApplyRow(kActs);
      if (isFirst && !Param1().empty()) ApplyBond();
      break;
    case Type::Lasting:
      ApplyRow(kActs);
      if (isFirst) Apply(EntriesOf(RowText("param6")), kActs, true);
      break;
    case Type::Buffer:
      if (isFirst && !IsBlocking()) Apply(EntriesOf(RowText("param6")), kActs, true);
      break;
    default:
      break;
  }
  ++rounds_;
  if (RoundLimit() >= 1 && rounds_ >= RoundLimit()) Expire();
}

void RoleStateThing::Expire() {
  const Ref<Thing> self(this);
  const Ref<Role> owner(FindOwner());
  if (!owner) return;
  owner->power->SetChanged();
  owner->things->RemoveByKey(Key(), 1);  // takes back what it changed
  if (IsPropertyState()) {
    owner->body->SetHp(0);
    News::Bad(2085, {ConfigDesc(), rounds_}, kTitle);
  }
  AppUtil::EmitEvent("role_state_die", {this});
}

// Whatever takes it from its owner: its time, a cure, a sale.
void RoleStateThing::Destroy() {
  Thing::Destroy();
  const RoleSystem* people = GameSystem::Find<RoleSystem>();
  const bool isUndone = IsOf(Type::Lasting) || IsBuffer();
  if (!isUndone || undo_.empty() || !people || !people->Started()) return;
  const Ids undo = EntriesOf(undo_);
  undo_.clear();
  Apply(undo, kLeaves, false);
}

// ---- what it does ----

void RoleStateThing::ApplyRow(int32_t textId) {
  Apply({RowText("param1"), RowText("param2"), RowText("param3")}, textId, false);
}

void RoleStateThing::Apply(const Ids& entries, int32_t textId, bool undoLater) {
  const Ref<Role> owner(FindOwner());
  if (!owner) return;
  Ids told;
  int32_t first = 0;
  for (const std::string& entry : entries) {
    if (IsNothing(entry)) continue;
    const Effect effect(entry);
    const int32_t change = owner->ChangeAttr(effect.key, effect.amount, effect.percent);
    if (change != 0 && IsAttr(effect.key)) owner->power->SetChanged();
    const bool isSpent = effect.key == "hp" || effect.key == "sp" || effect.key == "fp";
    if (undoLater && change != 0 && !isSpent) {
      if (!undo_.empty()) undo_ += ' ';
      undo_ += effect.key + ";" + std::to_string(-change);
    }
    if (told.empty()) first = change;
    told.push_back(GameText::Change(effect.key, change));
  }
  if (told.empty()) return;
  for (const std::string& text : told) AppUtil::EmitEvent("role_state_prop", {this, text});
  const bool isBad = RowInt("param5") > 9 && first < 0;
  News::Tell(isBad ? EventLogKind::Bad : KindFor(*owner), textId,
             {Name(), owner->Name(), GameText::List(told), RoundLimit() - rounds_ - 1}, kTitle);
}

// The stronger somebody is, the more it is worth to have him in the team.
void RoleStateThing::ApplyBond() {
  const Ref<Role> owner(FindOwner());
  const Role* bound = Role::Find(Param1());
  if (!owner || !bound) return;
  constexpr std::array kLuck{0.3f, 0.0f, 0.4f, 0.0f, 0.0f, 0.0f, 0.5f};  // from grade 2 on
  const size_t grade = static_cast<size_t>(ValueConvert::ToInt(Param2()) - 2);
  const float luck = grade < kLuck.size() ? kLuck[grade] : 0;
  const float level = static_cast<float>(bound->growth->Level()) * 20 /
                      static_cast<float>(std::max(1, RoleGrowth::MaxLevel()));
  const float value = std::max(level, 0.1f) * (1 + AppUtil::RandomFromF(luck / 2, luck / 2));

  owner->power->SetChanged();
  const std::string key = ParamAttrKey();
  const int32_t amount = engine::Truncate(value * 10);
  AddAttr(key, amount);
  SetEquipped(owner->team->Has(*bound));
  if (!Player::InForce(*owner)) return;  // strangers think of each other without our knowing
  News::Tell(KindFor(*owner), 4017, {Name(), owner->Name(), GameText::Change(key, amount)}, kTitle);
}

std::string RoleStateThing::ParamAttrKey() const {
  constexpr std::array kKeys{"atk",        "atk_m",        "def",     "def_m",
                             "crit_times", "crit_times_m", "dmg_add", "dmg_add_m"};
  if (!IsOf(Type::Bond) || !Role::RowOf(Param1())) return {};
  return kKeys[static_cast<uint32_t>(ValueConvert::ToInt(Param1())) % kKeys.size()] +
         std::string("_p");
}

// ---- what it keeps away ----

bool RoleStateThing::Watches(std::string_view id) const {
  const Ids ids = engine::text::Split(RowText(IsBuffer() ? "param6" : "param2"), ';');
  return std::ranges::find(ids, id) != ids.end();
}

bool RoleStateThing::Blocks(std::string_view id) const {
  if (Watches(id)) return true;
  const std::string range = RowText("param3");
  if (IsNothing(range)) return false;
  const Ref<Thing> thing = ThingFactory::MakeBare(id);
  const Ids bounds = engine::text::Split(range, ';');
  const int32_t key = thing ? thing->KindKey() : -1;
  return key >= ValueConvert::ToInt(bounds.front()) && key <= ValueConvert::ToInt(bounds.back());
}

void RoleStateThing::LoseBlocked() {
  const Ref<Role> owner(FindOwner());
  if (!owner) return;
  for (const Ref<Thing>& thing : owner->things->All()) {
    if (thing == this || !Blocks(thing->tid)) continue;
    const int32_t count = thing->Count();
    owner->things->RemoveByKey(thing->Key(), count);
    AppUtil::EmitEvent("role_state_dontadd", {this, thing->tid, count});
  }
}

void RoleStateThing::OnWatchedThingAdded(Role& role, const std::string& id, int32_t count) {
  if (IsOf(Type::Watch)) return Absorb(role, id, count);
  if (!IsBlocking() || &role != FindOwner() || !Blocks(id)) return;
  AppUtil::EmitEvent("role_state_dontadd", {this, id, count});
  role.things->BlockGain();
}

void RoleStateThing::Absorb(Role& role, const std::string& id, int32_t count) {
  const JsonObject* row = ThingId::Row(id);
  if (!role.IsPlayer() || !row) return;
  const uint32_t type = 1u << ((row->Int("type") - 1) & 31);
  if (!Watches(id) && (static_cast<uint32_t>(RowInt("param1")) & type) == 0) return;

  const Ref<Thing> self(this);
  const int32_t capacity = RowInt("param3");
  const int32_t kept = capacity == 0 ? count : std::min(count, capacity);
  const bool isUsedUp = capacity >= 1 && capacity <= count;
  if (isUsedUp) role.things->RemoveByKey(Key(), 1);
  News::Good(3087,
             {Name(), GameText::Amount(id, kept), kept, isUsedUp ? GameConfig::Text(3088) : ""},
             kTitle);
  AppUtil::EmitEvent("role_state_dontadd", {this, id, count});
  if (capacity != 0 && capacity < count) {
    role.things->ReplaceGain(count - capacity);
  } else {
    role.things->BlockGain();
  }
}

Ids RoleStateThing::Cures() const {
  Ids cures;
  for (const auto& [id, value] : *App::Config()->GetJson("thing")) {
    const JsonObject* row = value.As<JsonObject>();
    if (ThingId::Kind(id.View()) != ThingKind::Item || !row || row->Int("param0") != 1) continue;
    if (row->Text("param1").find(tid + "=-") != std::string::npos) cures.emplace_back(id.View());
  }
  return cures;
}

// ---- how it is described ----

std::string RoleStateThing::BuffEffects() const {
  Ids parts;
  if (const Ids once = EntriesOf(RowText("param6")); !once.empty()) {
    parts.push_back(GameConfig::Format(3985, {Describe(once)}));
  }
  if (const Ids often = EntriesOf(RowText("param3")); !often.empty()) {
    parts.push_back(GameConfig::Format(3984, {Period(), Describe(often)}));
  }
  return GameText::List(parts);
}

std::string RoleStateThing::BuffDesc() const {
  Ids parts{GameConfig::Format(3989, {engine::GeneralText(Duration())})};
  if (IsBlocking()) {
    parts.push_back(Thing::ConfigDesc());
  } else {
    if (IsStun()) parts.push_back(GameConfig::Text(3986));
    if (const std::string effects = BuffEffects(); !effects.empty()) parts.push_back(effects);
  }
  return GameText::List(parts);
}

std::string RoleStateThing::RoundEffects() const {
  Ids parts;
  if (const Ids once = EntriesOf(RowText("param6")); !once.empty()) {
    parts.push_back(GameConfig::Format(3985, {Describe(once)}));
  }
  Ids often;
  for (const char* column : {"param1", "param2", "param3"}) {
    const Ids entries = EntriesOf(RowText(column));
    if (entries.empty()) break;
    often.insert(often.end(), entries.begin(), entries.end());
  }
  if (!often.empty()) parts.push_back(GameConfig::Format(4107, {Describe(often)}));
  return GameText::List(parts);
}

std::string RoleStateThing::ConfigDesc() const {
  if (IsBuffer()) return BuffDesc();
  const std::string text = Thing::ConfigDesc();
  if (!IsOf(Type::Bond) || Param1().empty()) return text;
  return GameConfig::FormatText(text, {ConfigText::Desc(Role::RowOf(Param1()))});
}

std::string RoleStateThing::Desc() const {
  const std::string limit = LimitText(RoundLimit());
  if (IsOf(Type::Watch)) {
    const std::string first = engine::text::Split(RowText("param2"), ';').front();
    const std::string watched = first.empty() ? "" : ThingId::Name(first) + GameConfig::Text(4088);
    return GameConfig::Format(4086, {limit, watched, LimitText(RowInt("param3"))});
  }
  if (SubKind() > static_cast<int32_t>(Type::Lasting)) return Thing::Desc();
  const std::string effects = RoundEffects();
  Ids parts{GameConfig::Format(4108, {limit})};
  if (!effects.empty()) parts.push_back(effects);
  return GameText::List(parts);
}

std::string RoleStateThing::IconName() const {
  if (IsOf(Type::Bond) && !Param1().empty()) return ConfigText::IconName(Role::RowOf(Param1()));
  return Thing::IconName();
}

void RoleStateThing::Fields(Saved& saved) {
  if (elapsed_ > 0) SetParam1(engine::GeneralText(elapsed_));  // only the number runs in a fight
  Thing::Fields(saved);
  saved("round", rounds_);
  saved("param3", undo_);
  elapsed_ = IsBuffer() ? ValueConvert::ToFloat(Param1()) : 0;
}
