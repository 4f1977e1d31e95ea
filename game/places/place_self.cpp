/*
 * Lets a role stand in for a place and works on that role's money, stock and skills. Everything
 * reaches it through GetRole, which calls Resolve when no live role is at hand; the first time,
 * SetUp fills it from the place's row. Money moves through AddMoney and SpendMoney, which also
 * adjust the contribution of a player who leads the place. Goods leave through Take, at the price
 * in contribution that ThingRequirement sets.
 */
#include "game/places/place_self.h"

#include <algorithm>
#include <cmath>

#include "engine/core/numbers.h"
#include "framework/core/app_util.h"
#include "framework/data/value_convert.h"
#include "game/buildings/building.h"
#include "game/core/saved.h"
#include "game/places/place.h"
#include "game/places/place_member.h"
#include "game/places/place_members.h"
#include "game/places/place_positions.h"
#include "game/places/place_rules.h"
#include "game/places/place_studies.h"
#include "game/roles/role.h"
#include "game/roles/role_body.h"
#include "game/roles/role_location.h"
#include "game/roles/role_power.h"
#include "game/roles/role_rows.h"
#include "game/roles/role_stock.h"
#include "game/roles/role_system.h"
#include "game/roles/role_things.h"
#include "game/things/thing_id.h"

namespace {

constexpr std::string_view kTemplateId = "99995";
constexpr const char* kStockColumns[] = {"skill", "equip", "item"};

// Calls back for each "thing id-count-position key-contribution" of the stock in a place's row.
void ForStock(const Place& place, const EntryFieldsCallback& call) {
  const JsonObject* row = place.Row();
  if (!row) return;
  for (const char* column : kStockColumns) AppUtil::SplitEntries(row->Text(column), call);
}

}  // namespace

int32_t PlaceRequirement::Refusal(const PlaceMember& member) const {
  constexpr int32_t kTooLittleServed = 3670, kTooLittlePutIn = 84710;
  // Position is asked before contribution, so whoever lacks both hears about his position.
  if (member.PositionKey() < minPosition) return 3669;
  if (contri <= static_cast<float>(member.Contri())) return 0;
  return member.IsLeader() ? kTooLittlePutIn : kTooLittleServed;  // he earns it by what it makes
}

Role& PlaceSelf::GetRole() { return role_ ? *role_ : Resolve(); }
const Role& PlaceSelf::GetRole() const { return role_ ? *role_ : Resolve(); }

const std::string& PlaceSelf::RoleId() const {
  // Called for its effect: it fills roleId_ if there is no role yet.
  GetRole();
  return roleId_;
}

// Makes nothing: while roleId_ is still empty, no role with an id matches.
bool PlaceSelf::Is(const Role& role) const { return role.tid == roleId_; }

Role& PlaceSelf::Resolve() const {
  // Noted before the id is set, as only a new role may be set up; one found again by its id
  // already has its stock.
  const bool isNew = roleId_.empty();
  // The row may name a role of its own. For a founded place that column is blank, so the template
  // is copied.
  if (isNew && place_.Row()) roleId_ = place_.Row()->Text("role");
  if (roleId_.empty()) {  // who hears of what it gets, may ask for it while it is being made
    AllRoles().rows->Copy(*Role::RowOf(kTemplateId),
                          [this](const JsonObject& row) { roleId_ = row.Text("id"); });
  }
  Role& role = Role::Get(roleId_);
  // Set before the calls below, so that any of them asking for GetRole gets this role and does not
  // enter Resolve again.
  role_ = &role;
  role.SetScope(RoleScope::Class);
  role.location->SetClassId(place_.tid);
  if (isNew) SetUp(role);
  return role;
}

void PlaceSelf::AfterLoad() {
  // With the id cleared, the next GetRole makes a role and stocks it from the row as for a new
  // place.
  if (!Role::Find(roleId_)) roleId_.clear();  // lost with a damaged save: a new one will do
  if (!roleId_.empty()) GetRole();
}

void PlaceSelf::SetUp(Role& role) const {
  role.SetCount(place_.RowInt("people"));
  ForStock(place_, [&role](const std::vector<std::string>& fields) {
    // An entry that gives only the id means one piece.
    role.things->Add(fields[0], fields.size() > 1 ? ValueConvert::ToInt(fields[1]) : 1);
  });
  for (const Ref<Thing>& thing : role.things->All(ThingKind::Skill)) {
    const auto* skill = dynamic_cast<const UpgradableThing*>(thing.get());
    // Level 3 with half of the next one done becomes 3.5, the form PlaceStudies keeps. Skills at 0
    // are left out and so count as not studied.
    const float progress = static_cast<float>(skill->Level()) + skill->Progress();
    if (progress > 0) place_.studies->SetProgress(skill->tid, progress);
  }
  role.body->SetHpMax(1);
  role.body->SetHp(1);
  role.power->SetChanged();
}

std::vector<Building*> PlaceSelf::Buildings() const {
  std::vector<Building*> buildings;
  for (const auto& [key, thing] : GetRole().things->ByKey()) {
    if (thing->Kind() == ThingKind::Building) {
      buildings.push_back(dynamic_cast<Building*>(thing.get()));
    }
  }
  return buildings;
}

// ---- money ----

void PlaceSelf::AddMoney(int32_t amount) {
  // Amounts below 1 are dropped, so a negative one cannot be used to spend.
  if (amount < 1) return;
  GetRole().money->Add(amount);
  GiveLeaderContri(amount);
}

void PlaceSelf::SpendMoney(int32_t amount) {
  if (amount < 1) return;
  GetRole().money->Spend(amount);
  GiveLeaderContri(-amount);
}

int32_t PlaceSelf::GiveLeaderContri(int32_t money) {
  const int32_t gain = LeaderContriFor(money);
  if (gain != 0) {
    // A gain other than 0 means LeaderContriFor found a leader, so he needs no check here.
    PlaceMember* leader = place_.members->FindLeader();
    leader->SetContri(engine::Saturate(int64_t{leader->Contri()} + gain));
  }
  return gain;
}

// Nobody owes the place anything for having run it.
int32_t PlaceSelf::LeaderContriFor(int32_t money) const {
  const PlaceMember* leader = place_.members->FindLeader();
  if (!leader || leader->RoleId() != kPlayerId) return 0;
  const int32_t gain = engine::Truncate(static_cast<float>(money) / PlaceRules::MoneyRate());
  // A loss stops at what he has: with 30 and a gain of -50, max(-50, -30) takes 30. If he is
  // already below 0 he loses nothing more.
  return std::max(gain, std::min(0, -leader->Contri()));
}

// ---- the stock ----

PlaceRequirement PlaceSelf::ThingRequirement(std::string_view thingId) const {
  PlaceRequirement requirement;
  bool isListed = false;
  ForStock(place_, [&](const std::vector<std::string>& fields) {
    // An entry without position and contribution only stocks the thing; its terms then come from
    // the thing's own row below.
    if (fields[0] != thingId || fields.size() < 4) return;
    requirement = {ValueConvert::ToInt(fields[2]),
                   static_cast<float>(ValueConvert::ToInt(fields[3]))};
    isListed = true;
  });
  const JsonObject* row = ThingId::Row(thingId);
  if (isListed || !row) return requirement;

  const int32_t level = row->Int("level");
  // Level 3 asks for an officer, anything higher for the leader; below that the default position
  // of 100 stays.
  if (level >= 3) {
    requirement.minPosition = level == 3 ? PlacePositions::kOfficer : PlacePositions::kLeader;
  }
  const float contri = static_cast<float>(row->Int("price")) / PlaceRules::MoneyRate();
  // A thing without a price keeps the default of 1, so only an entry in the stock can make it
  // free.
  if (contri > 0) requirement.contri = contri;
  return requirement;
}

int32_t PlaceSelf::MostToTake(const PlaceMember& member, const Thing& thing) const {
  const PlaceRequirement requirement = ThingRequirement(thing.tid);
  if (requirement.Refusal(member) != 0) return 0;
  if (requirement.contri <= 0) return thing.Count();
  // With 10 points at 2.5 apiece he may have 4, or 3 if no more are there.
  return std::min(engine::Truncate(static_cast<float>(member.Contri()) / requirement.contri),
                  thing.Count());
}

bool PlaceSelf::Take(PlaceMember& member, const Thing& thing, int32_t count) {
  if (count < 1 || count > MostToTake(member, thing)) return false;
  // Worked out before GiveTo, since nothing after that call should rely on the thing still being
  // in the stock.
  const float price = ThingRequirement(thing.tid).contri * static_cast<float>(count);
  CountList taken;
  taken.Set(thing.Key(), count);
  GetRole().things->GiveTo(taken, member.GetRole());
  // Rounded up: three at 2.5 come to 7.5 and cost 8.
  member.SpendContri(engine::Truncate(std::ceil(price)));
  return true;
}

std::vector<Ref<Thing>> PlaceSelf::Weapons() const {
  return GetRole().things->OfKindKey(ThingId::MakeKindKey(ThingKind::Equipment, 0));
}

void PlaceSelf::Fields(Saved& saved) { saved("roleId", roleId_); }
