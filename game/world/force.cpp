/*
 * Runs a force through its parts, such as places, members, budget and strategy, which are built
 * with a reference to it and work on it together. Money and food are the leader's own stocks, so
 * questions about them go through FindLeader. Leader and name are taken from the config row until
 * play sets others. Each round settles wages and food before the strategy gets its turn. When a
 * leader is to be replaced and nobody can follow, the force is removed.
 */
#include "game/world/force.h"

#include <stdexcept>

#include "engine/core/numbers.h"
#include "framework/core/app.h"
#include "framework/core/app_util.h"
#include "framework/data/config_system.h"
#include "framework/data/config_text.h"
#include "game/ai/force_strategy.h"
#include "game/ai/place_ai.h"
#include "game/core/game_text.h"
#include "game/core/player.h"
#include "game/core/saved.h"
#include "game/places/place.h"
#include "game/places/place_members.h"
#include "game/relations/relation_system.h"
#include "game/roles/role.h"
#include "game/roles/role_body.h"
#include "game/roles/role_location.h"
#include "game/roles/role_stock.h"
#include "game/roles/role_traits.h"
#include "game/world/force_budget.h"
#include "game/world/force_commands.h"
#include "game/world/force_members.h"
#include "game/world/force_places.h"
#include "game/world/force_positions.h"
#include "game/world/force_system.h"
#include "game/world/force_teams.h"

Force::Force()
    : places(*this),
      members(*this),
      positions(*this),
      teams(*this),
      commands(*this),
      budget(*this),
      strategy(*this) {}

Force::~Force() = default;

// ---- questions about somebody's force ----

std::string Force::NameOf(std::string_view id) {
  // A force that exists may have been renamed in play, so it is asked before the row.
  const Force* made = FindMade(id);
  return made ? made->Name() : GameText::PlaceName(ConfigText::Name(RowOf(id)));
}

std::string Force::NameOf(const Role& role) {
  const Force* force = Of(role);
  return force ? force->Name() : "";
}

std::string Force::NameOf(const Place& place) {
  const Force* force = Of(place);
  return force ? force->Name() : "";
}

std::string Force::ColorOf(std::string_view id) {
  const JsonObject* row = RowOf(id);
  return row ? row->Text("color") : "";
}

const JsonObject* Force::RowOf(std::string_view id) {
  return App::Config()->HasRow("force", id) ? App::Config()->GetJson("force", id) : nullptr;
}

bool Force::IsLeader(const Role& role) {
  const Force* force = Of(role);
  return force && force->LeaderId() == role.tid;
}

// ---- who leads ----

std::string Force::LeaderId() const {
  // A leader set in play goes before the one in the row. Without either the id is empty.
  if (!leaderId_.empty()) return leaderId_;
  const JsonObject* row = Row();
  return row ? row->Text("leader") : "";
}

Role* Force::FindLeader() const { return Role::Find(LeaderId()); }

void Force::SetLeader(Role& role) {
  // Set first, so that whatever asks for the leader during the steps below already gets the new
  // one.
  leaderId_ = role.tid;
  AllForces().SetChanged();
  // A leader cannot be his own adviser, so that seat is emptied.
  if (positions->AdviserId() == role.tid) positions->SetAdviser("");
  for (const std::string& id : places->PlaceIds()) {
    Place* place = Place::Find(id);
    if (!place) continue;
    place->members->Reseat(&role);
    if (role.IsPlayer()) place->ai->Clear();  // they wait for his orders
  }
}

void Force::SucceedLeader() {
  // Removing the force below may drop the last other reference to it.
  const Ref<Force> self(this);
  Role* before = FindLeader();
  // The adviser comes first. If there is none, or he is the leader being replaced, the most
  // powerful other member follows; between equals the first in the list stays.
  Role* heir = positions->FindAdviser();
  if (!heir || heir == before) {
    heir = nullptr;
    for (const std::string& id : members->RoleIds()) {
      Role* role = Role::Find(id);
      if (role && role != before && (!heir || role->Power() > heir->Power())) heir = role;
    }
  }
  if (!heir) return AllForces().Remove(*this);
  // The leader's rank is read while the old leader still holds it, and given to the heir after the
  // change.
  const int32_t rank = positions->OfLeader();
  SetLeader(*heir);
  positions->Set(rank, heir->tid);
  // Without a former leader there are no stocks to inherit.
  if (!before) return;
  heir->money->SetCount(engine::Saturate(int64_t{heir->money->Count()} + before->money->Count()));
  heir->food->SetCount(engine::Saturate(int64_t{heir->food->Count()} + before->food->Count()));
}

// ---- what it is worth ----

int32_t Force::Fame() const {
  const Role* leader = FindLeader();
  // Only the first of the three parts is stored here. It is read from Record directly, because
  // this class's own GetAttrOr answers "fame" with the whole sum.
  return engine::Saturate(int64_t{Record::GetAttrOr("fame", 0)} + budget->PlacesFame() +
                          (leader ? leader->traits->Fame() : 0));
}

void Force::SetFame(int32_t fame) {
  // The wish is for the total, so only the difference goes into the stored part. With 10 stored,
  // 30 from places and 5 from the leader, SetFame(50) stores 15. The stored part may fall below 0
  // when the others already exceed the wish.
  const int64_t change = int64_t{fame} - Fame();
  if (change == 0) return;
  SetAttr("fame", engine::Saturate(Record::GetAttrOr("fame", 0) + change));
  AppUtil::EmitEvent("force_fame", {this});
  if (LeaderId() == kPlayerId) AppUtil::EmitEvent("player_fame");
}

int64_t Force::TotalPower() const {
  int64_t power = 0;
  for (const std::string& id : places->PlaceIds()) {
    if (const Place* place = Place::Find(id)) power += place->members->Power();
  }
  for (const std::string& id : members->WandererIds()) {
    const Role* role = Role::Find(id);
    // Wanderers count only while they are alive and free; people in places are summed up by the
    // place.
    if (role && role->body->Hp() > 0 && !role->location->IsInPrison()) power += role->Power();
  }
  return power;
}

// Money first: the force is gone with its last place.
void Force::MergeInto(Force& other) {
  // Merged into itself, the force would be removed at the end with all it has.
  if (&other == this) return;
  const Ref<Force> self(this);
  Role *leader = FindLeader(), *lord = other.FindLeader();
  if (leader && lord) {
    lord->money->SetCount(engine::Saturate(int64_t{lord->money->Count()} + leader->money->Count()));
    leader->money->SetCount(0);
  }
  // Goes through a copy, because RemoveWanderer changes the list that is being read.
  for (const std::string& id : Ids(members->WandererIds())) {
    Role* role = Role::Find(id);
    if (!role) continue;
    members->RemoveWanderer(*role);
    other.members->AddWanderer(*role);
  }
  // Also a copy: each Join takes a place away from this force while the loop still needs the ids.
  const Ids held = places->PlaceIds();
  for (size_t i = held.size(); i-- > 0;) other.places->Join(Place::Get(held[i]));
  // Needed for a force that held no place at all, for which the loop above does nothing.
  AllForces().Remove(*this);
}

// ---- as a record ----

JsonObject* Force::Row() const { return RowOf(tid) ? Record::Row() : nullptr; }

std::string Force::ConfigName() const {
  // The name given in play comes first, then the row's, then the leader's own.
  if (!name_.empty()) return name_;
  if (const std::string name = ConfigText::Name(Row()); !name.empty()) return name;
  const Role* leader = FindLeader();
  return leader ? leader->ConfigName() : "";
}

void Force::SetConfigName(const std::string& name) {
  // Compared with the name in effect, so setting the one it already gets from its row or leader
  // stores nothing and sends no event.
  if (name == ConfigName()) return;
  name_ = name;
  AppUtil::EmitEvent("force_name", {this});
}

std::string Force::Name() const { return GameText::PlaceName(ConfigName()); }

int32_t Force::GetAttrOr(std::string_view key, int32_t missing) const {
  // The member pointer chooses between the leader's money and food; a force without a leader has 0
  // of both.
  const auto stock = [this](Own<RoleStock> Role::*part) {
    const Role* leader = FindLeader();
    return leader ? (leader->*part)->Count() : 0;
  };
  if (key == "fame") return Fame();
  if (key == "member") return engine::Saturate(std::ssize(members->RoleIds()));
  if (key == "place") return engine::Saturate(std::ssize(places->PlaceIds()));
  if (key == "people") return budget->People();
  if (key == "server") return budget->Server();
  if (key == "soldier") return budget->Soldier();
  if (key == "soldiera") return budget->SoldierTotal();
  if (key == "support") return budget->Support();
  if (key == "money") return stock(&Role::money);
  if (key == "moneyAdd") return budget->MoneyIncome();
  if (key == "moneySub") return budget->TotalPay();
  if (key == "food") return stock(&Role::food);
  if (key == "foodAdd") return budget->FoodIncome();
  if (key == "foodSub") return budget->FoodNeed();
  if (key == "p" || key == "power") return engine::Saturate(TotalPower());
  if (key == "feel") {
    // The player's own force has no feeling towards him, so it gives 0, as does one without a
    // leader.
    const Role *leader = FindLeader(), *player = Player::Find();
    return leader && player && leader != player ? Relations().Feel(*leader, *player) : 0;
  }
  return Record::GetAttrOr(key, missing);
}

// "own" with an id tells whether it has that person or holds that place.
std::string Force::GetVar(std::string_view key) const {
  if (key == "adv") return positions->AdviserId();
  if (key == "adv_w") {
    const Role* adviser = positions->FindAdviser();
    return adviser ? std::to_string(adviser->traits->Wisdom()) : "";
  }
  if (key.starts_with("own")) {
    // "own100001" asks for person 100001 and gives "1" or "0". An id that is neither a person nor
    // a place gives an empty text, not "0".
    const std::string_view id = key.substr(3);
    const int64_t number = engine::ParseLong(id).value_or(0);
    if (IsPersonId(number)) return members->Has(id) ? "1" : "0";
    return IsPlaceId(number) ? places->Has(id) ? "1" : "0" : "";
  }
  return Record::GetVar(key);
}

// ---- its life ----

void Force::UpdateRound() {
  const Ref<Force> self(this);
  budget->PayWages();
  budget->FeedArmy();
  commands->CallHome();
  // Forgotten before planning, so that the strategy does not build on last round's prospects. The
  // player's force forgets them too but makes no plans.
  strategy->ForgetProspects();
  if (LeaderId() != kPlayerId) strategy->UpdateRound();
}

void Force::Init() {
  Record::Init();
  const JsonObject* row = Row();
  if (!row) return;
  // The row states the total fame. With 100 there, 30 from places and 20 from the leader, 50 is
  // stored.
  SetFame(row->Int("fame"));
  Role* leader = FindLeader();
  if (!leader) return;
  // Added to what the leader already owns. Without a leader these starting stocks go to nobody.
  leader->money->Add(row->Int("money"));
  leader->food->Add(row->Int("food"));
}

void Force::Destroy() {
  // Orders are ended while the record is still whole, since they belong to this force.
  commands->EndAll();
  Record::Destroy();
}

void Force::Fields(Saved& saved) {
  // Both are empty until play changes them, and an empty one leaves the choice to the row after
  // loading.
  saved("leader", leaderId_);
  saved("name", name_);
  Record::Fields(saved);
}
