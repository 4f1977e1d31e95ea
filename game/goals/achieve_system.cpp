/*
 * Turns events of the running game into progress on achievements and pays out their bonuses. The
 * handlers pick a kind and sub-kind and hand CountAll a test; it tries that on the rows still open
 * and passes hits to Count, which raises both this life's tally in counts_ and the lasting count_
 * of the entry. TakeBonus later brings the items in through InheritSystem. Init has to build the
 * entries before Load can fill them. OnSaveCurrent writes their progress to the preferences, while
 * counts_ and hasReset_ go with the saved game.
 */
#include "game/goals/achieve_system.h"

#include <algorithm>
#include <exception>
#include <map>
#include <set>

#include "engine/core/numbers.h"
#include "engine/core/register.h"
#include "engine/core/text.h"
#include "framework/core/app.h"
#include "framework/core/app_util.h"
#include "framework/data/config_system.h"
#include "framework/data/game_config.h"
#include "framework/data/value_convert.h"
#include "framework/storage/data_system.h"
#include "framework/storage/secure_prefs.h"
#include "game/core/player.h"
#include "game/core/saved.h"
#include "game/core/screen.h"
#include "game/goals/inherit_system.h"
#include "game/log/news.h"
#include "game/relations/relation_record.h"
#include "game/relations/relation_system.h"
#include "game/roles/role.h"
#include "game/roles/role_growth.h"
#include "game/roles/role_things.h"
#include "game/things/thing.h"
#include "game/world/force.h"
#include "game/world/force_members.h"
#include "game/world/force_places.h"

namespace {

const auto type = engine::Register<AchieveSystem, BaseScript>("AchieveSystem");

constexpr const char* kRecord = "achieve";  // among the preferences
constexpr const char* kUnread = "achieve_old";

// The values are the sub-kinds that CountAll compares with those of the table, so their order is
// bound to the data: kPower and kRelations are 0, kAge and kForce are 1.
enum SelfAchieve { kPower, kAge };
enum PeopleAchieve { kRelations, kForce };

// Which things can be collected, as the table numbers them; -1: no others.
int32_t SubKindOf(ThingKind kind) {
  switch (kind) {
    case ThingKind::Skill:
      return 0;
    case ThingKind::Equipment:
      return 1;
    case ThingKind::RoleState:
      return 5;
    case ThingKind::Talent:
      return 7;
    default:
      return -1;
  }
}

// How many different ones: "0;3" are those of sub-kind 0 and quality 3, -1 is any.
int64_t CountDifferent(const ThingList& things, const std::string& filter) {
  // "0" alone leaves the quality at -1, so any will do; "-1;3" takes quality 3 of every sub-kind.
  const std::vector<std::string> fields = engine::text::Split(filter, ';');
  const int32_t subKind = fields[0].empty() ? -1 : ValueConvert::ToInt(fields[0]);
  const int32_t quality = fields.size() > 1 ? ValueConvert::ToInt(fields[1]) : -1;
  std::set<std::string> ids;
  for (const Ref<Thing>& thing : things) {
    const bool isMeant = (subKind == -1 || thing->SubKind() == subKind) &&
                         (quality == -1 || thing->Quality() == quality);
    // The set is keyed by tid: two pieces with the same one count once, whatever their number.
    if (isMeant) ids.insert(thing->tid);
  }
  return std::ssize(ids);
}

}  // namespace

// ---- one of them ----

std::string AchieveEntry::Name() const { return GameConfig::TextOrId(row_.Text("name")); }

std::string AchieveEntry::Desc() const {
  return GameConfig::Format(row_.Int("desc"), {Target(), row_.Text("param0"), row_.Text("param1")});
}

void AchieveEntry::TakeBonus() {
  if (!HasReward()) return;
  ++got_;
  // Import does the real work inside the argument: it adds the items to the player's things, notes
  // them against the limits of this life and returns their names for the news.
  News::Good(3251, {Heirs().Import(BonusItems())}, 3237);
  AppUtil::EmitEvent(AchieveSystem::eReward);
}

// ---- all of them ----

AchieveSystem::AchieveSystem() : GameSystem("achieve") {}
AchieveSystem::~AchieveSystem() = default;

// The pointers stay owned by entries_, which is filled in Init only.
std::vector<AchieveEntry*> AchieveSystem::All(AchieveKind kind) const {
  std::vector<AchieveEntry*> entries;
  for (const Ref<AchieveEntry>& entry : entries_) {
    if (entry->Kind() == kind) entries.push_back(entry.get());
  }
  return entries;
}

AchieveEntry* AchieveSystem::Find(std::string_view id) const {
  const auto found = std::ranges::find(entries_, id, [](const auto& entry) { return entry->Id(); });
  return found == entries_.end() ? nullptr : found->get();
}

// An id that no entry has counts as not reached, so what depends on it stays locked.
bool AchieveSystem::IsReached(std::string_view id) const {
  const AchieveEntry* entry = Find(id);
  return entry && entry->IsReached();
}

bool AchieveSystem::HasReward() const {
  // CheckAdd answers with the reason against it, so an empty text means that this life may still
  // take all the items. A reward over the limits is passed over here.
  return std::ranges::any_of(entries_, [](const Ref<AchieveEntry>& entry) {
    return entry->HasReward() && Heirs().CheckAdd(entry->BonusItems()).empty();
  });
}

void AchieveSystem::Count(AchieveEntry& entry, int32_t count) {
  // The tally of this life goes up even for an entry that is already reached; only the lasting
  // progress stops there.
  counts_[entry.Id()] += count;
  if (entry.IsReached()) return;
  // Added in 64 bits and then cut to the range of 32, since an overflow would turn long progress
  // negative.
  entry.count_ = engine::Saturate(int64_t{entry.count_} + count);
  // Reached now but not at the check above: this is the step that got there, so the tip comes
  // once. Later calls leave at the first check.
  if (!entry.IsReached()) return;
  Screen::AchieveTip(3246, {entry.Name()});
  AppUtil::EmitEvent(eReward);
}

void AchieveSystem::Reset() {
  if (hasReset_) return;
  hasReset_ = true;
  // Without this, entries that had used up their game_count could not start again in the same
  // life.
  counts_.Clear();
  for (const Ref<AchieveEntry>& entry : entries_) entry->count_ = entry->got_ = 0;
  AppUtil::EmitEvent(eReward);
}

// ---- what counts ----

// Each as often as it may in one life.
void AchieveSystem::CountAll(AchieveKind kind, int32_t subKind, const Test& test) {
  if (!Started()) return;
  for (const Ref<AchieveEntry>& entry : entries_) {
    const JsonObject& row = entry->Row();
    // The cheap comparisons come first, so a test that has to gather things or relations runs only
    // for rows that can still count. With a game_count of 2, tallies of 0 and 1 let a hit through
    // and 2 does not.
    const bool isOpen = entry->Kind() == kind && entry->SubKind() == subKind &&
                        !entry->IsReached() && counts_.Get(entry->Id()) < row.Int("game_count");
    if (isOpen && test(row)) Count(*entry);
  }
}

// He may be in the middle of a change, or of a fight: it is looked at afterwards.
void AchieveSystem::OnRoleSetPower(const Role& role) { isPowerNew_ |= role.IsPlayer(); }

void AchieveSystem::Update() {
  // The flag is cleared before counting, so a change of power made meanwhile is looked at in the
  // next update and not lost.
  if (!std::exchange(isPowerNew_, false)) return;
  // The condition stays true once the power is high enough, and every later change would count
  // again; game_count is what stops it.
  CountAll(AchieveKind::Self, kPower,
           [](const JsonObject& row) { return row.Long("param0") <= Player::Get().Power(); });
}

void AchieveSystem::OnRoleSetAge(const Role& role) {
  if (!role.IsPlayer()) return;
  CountAll(AchieveKind::Self, kAge,
           [&role](const JsonObject& row) { return row.Long("param0") <= role.growth->Age(); });
}

void AchieveSystem::OnRoleSetThing(const Role& role, const Thing& thing) {
  // Other roles get -1 as well, and so leave by the same way as kinds that nobody collects.
  const int32_t subKind = role.IsPlayer() ? SubKindOf(thing.Kind()) : -1;
  if (subKind == -1) return;
  ThingList things;  // only looked at when something waits for it
  CountAll(AchieveKind::Things, subKind, [&](const JsonObject& row) {
    // Fetched by the first row that is tested and shared by the rest. The list holds the whole
    // kind; each row's own filter narrows it down.
    if (things.empty()) things = role.things->All(thing.Kind());
    return CountDifferent(things, row.Text("param1")) >= row.Long("param0");
  });
}

// Any of several events. With a value it has to bring that much, or cost that much.
void AchieveSystem::OnGameEvent(const std::string& id, const JsonObject&, int64_t value) {
  CountAll(AchieveKind::Events, 0, [&](const JsonObject& row) {
    const std::vector<std::string> ids = engine::text::Split(row.Text("param1"), ';');
    if (std::ranges::find(ids, id) == ids.end()) return false;
    const int64_t wanted = row.Long("param0");
    // With a param0 of 100 a value of 100 or more counts, with -100 one of -100 or less; 0 takes
    // any value.
    return wanted == 0 || (wanted > 0 ? value >= wanted : value <= wanted);
  });
}

void AchieveSystem::OnPlayerRelation(const RelationRecord& relation) {
  // Number of related people by the kinds asked for, so that rows with the same param1 share one
  // lookup within this event.
  std::map<int32_t, size_t> known;
  CountAll(AchieveKind::People, kRelations, [&](const JsonObject& row) {
    const int32_t kinds = row.Int("param1");
    // A row counts only if the relation at hand is of its kinds, even when the player has enough
    // others.
    if (!relation.Has(kinds)) return false;
    const auto [count, isNew] = known.emplace(kinds, 0);
    if (isNew) count->second = Relations().RoleIds(Player::Get(), kinds).size();
    return std::cmp_greater_equal(count->second, row.Long("param0"));
  });
}

// Who serves the player, or which places he holds.
void AchieveSystem::CountForce(bool isPlaces) {
  const Force* force = Player::FindForce();
  // Only the leader gets credit; a player who merely belongs to a force, or has none, counts
  // nothing.
  if (!force || force->LeaderId() != kPlayerId) return;
  CountAll(AchieveKind::People, kForce, [&](const JsonObject& row) {
    // A param1 of 1 asks for places, anything else for members. Each call serves one sort, and
    // rows of the other are left alone.
    if ((row.Int("param1") == 1) != isPlaces) return false;
    const size_t count =
        isPlaces ? force->places->PlaceIds().size() : force->members->RoleIds().size();
    return std::cmp_greater_equal(count, row.Long("param0"));
  });
}

void AchieveSystem::OnPlayerRole() { CountForce(false); }

void AchieveSystem::OnForceAddPlace() {
  CountForce(false);
  CountForce(true);
}

// ---- its own record ----

void AchieveSystem::Init() {
  GameSystem::Init();
  for (const auto& [id, value] : *App::Config()->GetJson("achieve")) {
    const JsonObject* row = value.As<JsonObject>();
    // Rows with a negative type are left out, and so are never counted, shown or saved.
    if (row && row->Int("type") >= 0) entries_.push_back(Make<AchieveEntry>(*row));
  }
  engine::Guarded("the achievements", [this] { Load(); });
}

void AchieveSystem::Load() {
  const std::string text = SecurePrefs::GetString(kRecord);
  if (text.empty()) return;
  const Ref<JsonObject> record = JsonParser::ParseAs<JsonObject>(text);
  if (!record || !App::Data()->CheckAchieveVersion(record->Int("version"))) {
    SecurePrefs::SetString(kUnread, text);  // the next save takes its place
    return Screen::Tip(3601);
  }
  for (const Ref<AchieveEntry>& entry : entries_) {
    const JsonObject* saved = record->Child(entry->Id());
    // An entry without a record keeps its zeros, which is also how OnSaveCurrent leaves out those
    // not begun.
    if (!saved) continue;
    entry->count_ = saved->Int("count");
    entry->got_ = saved->Int("got");
  }
}

void AchieveSystem::OnSaveCurrent() {
  const Ref<JsonObject> record = Make<JsonObject>();
  record->SetItem("version", App::Data()->achieveVersion);
  for (const Ref<AchieveEntry>& entry : entries_) {
    // Ids are taken from entries_, so progress of a row that has left the table is dropped with
    // this save.
    if (entry->count_ < 1) continue;
    const Ref<JsonObject> saved = Make<JsonObject>();
    saved->SetItem("count", entry->count_);
    if (entry->got_ != 0) saved->SetItem("got", entry->got_);
    record->SetItem(entry->Id(), saved);
  }
  SecurePrefs::SetString(kRecord, record->ToText());
}

void AchieveSystem::Fields(Saved& saved) {
  GameSystem::Fields(saved);
  // Kept with the game, so that loading it does not allow the limits per life, or the one reset,
  // anew.
  saved("count", counts_);
  saved("reset", hasReset_);
}
