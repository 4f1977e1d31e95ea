#include "game/goals/inherit_system.h"

#include <algorithm>
#include <exception>
#include <map>
#include <tuple>

#include "engine/core/numbers.h"
#include "engine/core/text.h"
#include "framework/core/app.h"
#include "framework/core/app_util.h"
#include "framework/data/config_system.h"
#include "framework/data/game_config.h"
#include "framework/storage/data_system.h"
#include "framework/storage/secure_prefs.h"
#include "game/core/game_small.h"
#include "game/core/game_text.h"
#include "game/core/player.h"
#include "game/core/saved.h"
#include "game/events/game_event_system.h"
#include "game/log/news.h"
#include "game/online/net_api.h"
#include "game/relations/relation_system.h"
#include "game/roles/role.h"
#include "game/roles/role_body.h"
#include "game/roles/role_growth.h"
#include "game/roles/role_rows.h"
#include "game/roles/role_stock.h"
#include "game/roles/role_things.h"
#include "game/roles/role_traits.h"
#include "game/things/equip_thing.h"
#include "game/things/item_thing.h"
#include "game/things/talent_thing.h"
#include "game/things/thing_factory.h"
#include "game/things/thing_id.h"

namespace {

const auto type = engine::Register<InheritSystem, BaseScript>("InheritSystem");

constexpr const char* kRecord = "inherit";  // among the preferences
constexpr const char* kAbilities[] = {"force", "wisdom", "cmd", "politics"};

constexpr int32_t kOpening = 7, kLate = 30, kLifetime = 64;  // rounds
// A talent whose heirs have an opening of their own, and the question with which it begins.
constexpr const char *kUnsigned = "8601", *kSameLetter = "23060";

// The number of his face, as an account has it; see Faces::LookOf.
std::string FaceOf(const Role& role) {
  constexpr int32_t kTempers = 10, kTemperSpan = 15, kElements = 5, kFirstWoman = 100;
  const int32_t look = std::max(ValueConvert::ToInt(role.IconName()) - 1, 0) % kFirstWoman;
  const int32_t element = std::min(look / kTempers, kElements - 1);
  const int32_t temper = std::clamp(role.traits->Same() / kTemperSpan, 0, kTempers - 1);
  const int32_t sex = role.traits->Sex() == RoleSex::Female ? kFirstWoman : 0;
  return std::to_string(sex + element * kTempers + temper + 1);
}

// Somebody who lives in no game: his row is kept with him.
void WriteRole(JsonObject& record, const std::string& key, const Role* role) {
  if (!role) return;
  const Ref<JsonObject> saved = Make<JsonObject>();
  role->Write(*saved);
  record.SetItem(key + "_d", Ref<JsonObject>(role->Row()));
  record.SetItem(key, saved);
}

Ref<Role> ReadRole(const JsonObject& record, const std::string& key) {
  JsonObject *row = record.Child(key + "_d"), *saved = record.Child(key);
  if (!row || !saved) return nullptr;
  const Ref<Role> role = Make<Role>();
  role->tid = row->Text("id");
  role->SetRow(row);
  role->Read(*saved);
  return role;
}

Ids ReadIds(const JsonObject& record, const char* key) {
  const std::string text = record.Text(key);
  return text.empty() ? Ids() : engine::text::Split(text, ';');
}

}  // namespace

InheritSystem::InheritSystem() : GameSystem("inherit") {}
InheritSystem::~InheritSystem() = default;

// ---- echoes ----

void InheritSystem::SetWeek(int32_t week) {
  if (week == week_) return;
  week_ = week;
  AppUtil::EmitEvent("inhert_week");
}

// The numbers of people who were made up are given anew in each life.
bool InheritSystem::IsParent(std::string_view roleId) const {
  return !RoleRows::IsRandom(roleId) && std::ranges::find(parents_, roleId) != parents_.end();
}

InheritSystem::Souls InheritSystem::GetSouls(Kind kind, const std::string& param1,
                                             bool onlyOwned) const {
  Souls souls;
  for (const Ref<InheritThing>& soul : souls_) {
    const bool isMeant = (kind == Kind::All || soul->GetKind() == kind) &&
                         (param1.empty() || soul->Param1() == param1);
    if (isMeant && (soul->Owned() || !onlyOwned)) souls.push_back(soul.get());
  }
  return souls;
}

void InheritSystem::SetSoulValue(int32_t value) {
  if (value == soul_) return;
  soul_ = value;
  AppUtil::EmitEvent("inherit_soul", {value});
}

int32_t InheritSystem::SoulTotal() const {
  int64_t total = soul_;
  for (const InheritThing* soul : GetSouls(Kind::All, "", true)) total += soul->SoulCost();
  return engine::Saturate(total);
}

void InheritSystem::ResetSoul() {
  const int32_t spent = SoulTotal() - soul_;
  for (InheritThing* soul : GetSouls(Kind::All, "", true)) soul->SetOwned(false);
  SetSoulValue(soul_ + spent / 2);
}

bool InheritSystem::CanBuySoul() const {
  return std::ranges::any_of(souls_, [this](const Ref<InheritThing>& soul) {
    return !soul->Owned() && soul->IsUnlocked() && soul->SoulCost() <= soul_;
  });
}

int32_t InheritSystem::SoulValueOf(const Thing& thing, std::string_view key) const {
  int32_t value = 0;
  for (const InheritThing* soul : GetSouls(Kind::Thing, "", true)) {
    if (soul->AttrKey() != key || !soul->Covers(thing)) continue;
    value = key == InheritThing::LevelKey ? std::max(value, soul->Value()) : value + soul->Value();
  }
  return value;
}

// ---- what comes from outside ----

int32_t InheritSystem::MostToAdd(std::string_view thingId, int32_t count) const {
  const int32_t* limit = limits_.Find(thingId);
  return limit ? std::min(count, *limit - imported_.Get(thingId)) : count;
}

std::string InheritSystem::CheckAdd(const CountList& things) const {
  for (const auto& [id, count] : things) {
    if (ItemThing::ComesTooLate(id)) return GameConfig::Text(77990);
    if (ItemThing::IsOneTooMany(id)) return GameConfig::Text(5415);
    if (MostToAdd(id, count) > 0) continue;
    return GameConfig::Format(3566, {ThingId::Name(id), GameText::BigNumber(limits_.Get(id))});
  }
  return {};
}

std::string InheritSystem::Import(const CountList& things) {
  for (const auto& [id, count] : things) {
    imported_.Set(id, engine::Saturate(int64_t{imported_.Get(id)} + count));
    Player::Get().things->Add(id, count);
  }
  return GameText::Things(things);
}

// ---- the end of a life ----

void InheritSystem::Over(const std::string& reason) {
  GameSystem::Over(reason);
  isOver_ = true;
  ChooseHeir(reason);
}

// Whoever dies of age has put his affairs in order. Otherwise it is the more likely, the older he
// was.
void InheritSystem::ChooseHeir(const std::string& reason) {
  constexpr int32_t kUnsettled = 84803, kWill = 84804;
  const Role& player = Player::Get();
  const Ids heirs = Relations().RoleIds(player, kRelativeHeir);
  const Role* heir = heirs.empty() ? nullptr : Role::Find(heirs.front());
  const JsonObject* row = player.Row();
  if (heir && row && reason != "age") {
    const auto first = static_cast<float>(row->Int("age"));
    const float years = std::max(static_cast<float>(row->Int("life")) - first, 1.f);
    const float lived = (static_cast<float>(player.growth->Age()) - first) / years;
    const float chance = std::clamp(lived + GameConfig::GlobalFloat(79), 0.1f, 0.95f);
    if (!AppUtil::Chance(chance, 1)) {
      News::Bad(kUnsettled, {heir->Name()}, kWill);
      heir = nullptr;
    }
  }
  parents_ = heir ? Relations().RoleIds(*heir, kRelativeChild) : Ids();
  heir_ = heir ? heir->Clone() : nullptr;
  if (heir_ && heir_->Row()) heir_->SetRow(heir_->Row()->Clone());  // the game's own rows end
  if (heir_) {
    const Ref<Role> bag = player.Clone();  // the dead one's own things are still told of
    for (const Ref<Thing>& thing :
         bag->things->AllExcept(ThingKind::Talent | ThingKind::RoleState | ThingKind::Role)) {
      heir_->things->AddObject(*thing, thing->Count());
      // A skill that both know is as good as the better of them knew it.
      const auto* skill = dynamic_cast<const UpgradableThing*>(thing.get());
      auto* his = dynamic_cast<UpgradableThing*>(heir_->things->FindByKey(thing->Key()));
      if (his && his != skill) his->SetGrade(static_cast<float>(skill->Level()), skill->Star());
    }
  }
  Save();
}

// ---- the next life ----

void InheritSystem::OnPlayerInit() {
  Role& player = Player::Get();
  const Ref<Role> heir = std::exchange(heir_, nullptr);
  SetWeek(heir ? week_ + 1 : 0);
  if (!heir) parents_.clear();  // of a life that was given up
  if (heir) {
    backup_ = heir;
    for (const char* key : kAbilities) player.SetAttr(key, heir->GetAttrOr(key, 0));
    Introduce(player, *heir);
  }
  for (const InheritThing* soul : GetSouls(Kind::Property, "", true)) {  // on top of his own
    player.ChangeAttr(soul->AttrKey(), soul->Value());
  }
  if (backup_) {
    PassTalents(player, *backup_, heir);
    PassThings(player, *backup_);
  }
  player.body->SetFp(player.body->FpMax());  // which his abilities have changed
  GiveBonusMoney(player);
  OpenAnew(player);
}

// The next life is his, with his name and face. The server hears of it last: it answers a face of
// the other sex with one more life.
void InheritSystem::Introduce(Role& player, const Role& heir) const {
  DataSystem& data = *App::Data();
  player.traits->SetSex(heir.traits->Sex());
  data.SetUserSex(static_cast<int32_t>(heir.traits->Sex()));
  data.SetUserName(heir.ConfigName());
  data.SetUserIcon(FaceOf(heir));
  if (data.HasLogin()) NetApi::SetInfo(data.UserName(), data.UserIcon());
}

// ---- questions ----

// Few stories are for heirs only, and their children are to hear others. But a slow life is asked
// nearly everything in the end: not all of that can wait.
void InheritSystem::KeepQuestion(const std::string& eventId) {
  const bool isHeir = Player::Get().things->Find(kUnsigned);
  if (Game().Round() < (isHeir ? kLifetime : kOpening)) asked_.push_back(eventId);
}

bool InheritSystem::IsTooEarlyFor(std::string_view eventId) const {
  return Game().Round() < kLate && std::ranges::find(askedBefore_, eventId) != askedBefore_.end();
}

void InheritSystem::OpenAnew(const Role& player) {
  askedBefore_ = std::exchange(asked_, {});
  const bool wasHeir = std::erase(askedBefore_, kSameLetter) > 0;
  if (player.things->Find(kUnsigned) && !wasHeir) askedBefore_.clear();
  if (!askedBefore_.empty()) Events().SetVar("told", 1);  // other stories may begin at once
}

// Without an heir the last one's talents are handed on by chance, and are lost otherwise.
void InheritSystem::PassTalents(Role& player, Role& heir, bool all) const {
  for (const Ref<Thing>& thing : heir.things->All(ThingKind::Talent)) {
    const auto* talent = dynamic_cast<const TalentThing*>(thing.get());
    if (!talent) continue;
    if (all) {
      player.things->AddTalent(*talent);
    } else if (!AppUtil::Chance(talent->Param5Ratio(), 1)) {
      heir.things->RemoveObject(*thing);
    } else if (TalentThing* own = player.things->FindOrAddTalent(talent->tid)) {
      own->SetLevel(talent->Level());  // draws how good it is
    }
  }
}

// Only what echoes cover, and of each kind that can be raised only the best piece.
void InheritSystem::PassThings(Role& player, Role& heir) const {
  const auto rank = [](const Thing& thing) {
    return std::make_tuple(thing.ThingPower(), thing.Price(), thing.Quality());
  };
  std::map<int32_t, Ref<Thing>> chosen;
  for (const Ref<Thing>& thing : heir.things->AllExcept(ThingKind::Talent)) {
    const int32_t most = SoulValueOf(*thing, InheritThing::CountKey);
    if (thing->Count() >= 1 && most >= 1) {
      auto* upgradable = dynamic_cast<UpgradableThing*>(thing.get());
      const int32_t key = upgradable ? ThingId::MakeKindKey(thing->Kind(), thing->SubKind())
                                     : -ValueConvert::ToInt(thing->tid);
      Ref<Thing>& best = chosen[key];
      if (!best || !upgradable || rank(*thing) > rank(*best)) {
        best = thing;
        thing->SetCount(std::min(thing->Count(), most));
      }
    }
  }
  for (const auto& [key, thing] : chosen) PassThing(player, heir, *thing);
  for (const Ref<Thing>& thing : heir.things->AllExcept(ThingKind::Talent)) {
    heir.things->RemoveObject(*thing, thing->Count());
  }
}

void InheritSystem::PassThing(Role& player, Role& heir, Thing& thing) const {
  const int32_t level = SoulValueOf(thing, InheritThing::LevelKey), count = thing.Count();
  Ref<Thing> own(&thing);
  if (thing.IsUnique()) {  // the very piece
    heir.things->RemoveObject(thing, count);
    thing.SetKey(ThingFactory::NextInstanceId());
    player.things->AddObject(thing, count);
  } else {
    own = player.things->Add(thing.tid, count);
  }
  if (auto* upgradable = dynamic_cast<UpgradableThing*>(own.get())) {
    upgradable->SetStar(level / 4);
    upgradable->SetLevel(level);
    // What it was forged to be for a master would make a child one.
    if (auto* piece = dynamic_cast<EquipThing*>(upgradable)) piece->Make(true);
  }
}

void InheritSystem::GiveBonusMoney(Role& player) {
  const int32_t money = std::exchange(bonusMoney_, 0);
  if (money < 1) return;
  News::Good(3593, {money}, 3585);
  player.money->Add(money);
}

// ---- its own record ----

void InheritSystem::Init() {
  GameSystem::Init();
  LoadLimits();
  for (const auto& [id, value] : *App::Config()->GetJson("soul")) {
    const JsonObject* row = value.As<JsonObject>();
    if (row && row->Int("type") >= 0) souls_.push_back(Make<InheritThing>(*row));
  }
  try {
    Load();
  } catch (const std::exception&) {
    Log::CurrentException("what was left to this life");
  }
}

void InheritSystem::LoadLimits() {
  limits_ = ParseCountList(GameConfig::GlobalText(341));
  limits_.Set(kMoneyId, GameConfig::GlobalInt(88));
  limits_.Set("3303", GameConfig::GlobalInt(89));
  limits_.Set("3304", GameConfig::GlobalInt(89));
}

void InheritSystem::OnSaveCurrent() { Save(); }

void InheritSystem::Save() const {
  const Ref<JsonObject> record = Make<JsonObject>();
  record->SetItem("version", App::Data()->achieveVersion);
  record->SetItem("week", week_);
  WriteRole(*record, "baby", heir_);
  WriteRole(*record, "backup", backup_);
  if (bonusMoney_ > 0) record->SetItem("bonusMoney", bonusMoney_);
  const Ref<JsonObject> owned = Make<JsonObject>();
  for (const InheritThing* soul : GetSouls(Kind::All, "", true)) owned->SetItem(soul->Id(), 1);
  record->SetItem("souls", owned);
  record->SetItem("asked", engine::text::Join(asked_, ";"));
  record->SetItem("askedBefore", engine::text::Join(askedBefore_, ";"));
  record->SetItem("parents", engine::text::Join(parents_, ";"));
  record->SetItem("soul", soul_);
  SecurePrefs::SetString(kRecord, record->ToText());
}

void InheritSystem::Load() {
  const std::string text = SecurePrefs::GetString(kRecord);
  if (text.empty()) return;
  const Ref<JsonObject> record = JsonParser::ParseAs<JsonObject>(text);
  if (!record || !App::Data()->CheckAchieveVersion(record->Int("version"))) return;
  week_ = record->Int("week");
  soul_ = record->Int("soul");
  bonusMoney_ = record->Int("bonusMoney");
  if (const JsonObject* owned = record->Child("souls")) {
    for (const Ref<InheritThing>& soul : souls_) soul->owned_ = owned->Int(soul->Id()) == 1;
  }
  asked_ = ReadIds(*record, "asked");
  askedBefore_ = ReadIds(*record, "askedBefore");
  parents_ = ReadIds(*record, "parents");
  heir_ = ReadRole(*record, "baby");
  backup_ = ReadRole(*record, "backup");
}

// ---- the running game ----

// Who gives up a life before its end breaks the line.
void InheritSystem::Stop() {
  const bool wasRunning = Started();
  GameSystem::Stop();
  if (!std::exchange(isOver_, false) && wasRunning) SetWeek(0);
}

void InheritSystem::Fields(Saved& saved) {
  GameSystem::Fields(saved);
  saved("import", imported_);
  saved("loginBonus", loginBonus_);
}
