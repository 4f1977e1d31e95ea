/*
 * Keeps the forces of a game, makes them from the "force" table on demand, and tells which force a
 * role or a place belongs to. A force that ends stays in forces_ and its id goes into gone_, so
 * loops that want only the living ones ask IsGone. Lookups by role or place use an index that is
 * built on the first question after SetChanged; whatever changes leaders, wanderers, held places
 * or forces_ has to call that. A round updates the forces one after the other with pauses between
 * them, and may end with a gift to the player.
 */
#include "game/world/force_system.h"

#include <algorithm>
#include <stdexcept>

#include "engine/core/numbers.h"
#include "engine/core/register.h"
#include "engine/core/spare_time.h"
#include "framework/core/app.h"
#include "framework/core/app_util.h"
#include "framework/data/config_system.h"
#include "framework/data/config_text.h"
#include "framework/storage/data_system.h"
#include "game/ai/force_strategy.h"
#include "game/core/game_small.h"
#include "game/core/player.h"
#include "game/core/saved.h"
#include "game/log/news.h"
#include "game/places/place.h"
#include "game/places/place_members.h"
#include "game/roles/role.h"
#include "game/roles/role_location.h"
#include "game/roles/role_things.h"
#include "game/things/thing.h"
#include "game/things/thing_id.h"
#include "game/world/force.h"
#include "game/world/force_budget.h"
#include "game/world/force_commands.h"
#include "game/world/force_members.h"
#include "game/world/force_places.h"
#include "game/world/force_positions.h"
#include "game/world/force_teams.h"
#include "game/world/mover.h"
#include "game/world/place_cmd.h"
#include "game/world/world_system.h"

namespace {
const auto type = engine::Register<ForceSystem, BaseScript>("ForceSystem");

constexpr int32_t kGiftRounds = 10;  // a parcel comes that often
}  // namespace

ForceSystem::ForceSystem() : GameSystem("force") {}
// Defined here because the header only declares Force, while destroying forces_ needs the whole
// type.
ForceSystem::~ForceSystem() = default;

// ---- finding one ----

Force* Force::FindMade(std::string_view id) {
  // Also finds a force that is gone, since forces_ keeps it.
  const Ref<Force>* made = AllForces().forces_.Find(id);
  return made ? made->get() : nullptr;
}

Force* Force::Find(std::string_view id) {
  ForceSystem& forces = AllForces();
  // Must come before the table is asked: the row of a gone force is still there and would bring it
  // back to life.
  if (forces.IsGone(id)) return nullptr;
  if (Force* made = FindMade(id)) return made;
  if (!RowOf(id)) return nullptr;
  const Ref<Force> force = Make<Force>();
  force->tid = id;
  // Stored before Init runs, so that a lookup of the same id from within Init finds this force and
  // does not make a second one.
  forces.forces_.Set(id, force);
  forces.SetChanged();
  if (std::ranges::find(forces.ids_, id) == forces.ids_.end()) forces.ids_.emplace_back(id);
  force->Init();
  return force;
}

Force& Force::Get(std::string_view id) {
  if (Force* force = Find(id)) return *force;
  throw std::invalid_argument("there is no force " + std::string(id));
}

Ref<Force> Force::MakeSaved(const JsonObject& saved) {
  // Sets only the id: it neither enters the force in forces_ nor calls Init.
  const Ref<Force> force = Make<Force>();
  force->tid = saved.Text("tid");
  return force;
}

Force* Force::Of(const Role& role) { return AllForces().FindOf(role); }
Force* Force::Of(const Place& place) { return AllForces().FindOf(place); }

// Who serves two forces, serves the first one: the player may lead his own and live with another.
void ForceSystem::BuildIndex() const {
  byRole_.Clear();
  byPlace_.Clear();
  for (size_t i = 0; i < forces_.Count(); ++i) {
    const Force& force = *forces_.At(i).value;
    if (IsGone(force.tid)) continue;
    const auto add = [i](engine::TextMap<size_t>& index, const std::string& id) {
      // The first entry stays, so a role or place named by two forces belongs to the one that is
      // earlier in forces_.
      if (!id.empty() && !index.Contains(id)) index.Set(id, i);
    };
    add(byRole_, force.LeaderId());
    for (const std::string& id : force.members->WandererIds()) add(byRole_, id);
    for (const std::string& id : force.places->PlaceIds()) add(byPlace_, id);
  }
  indexed_ = true;
}

Force* ForceSystem::FindOf(const Place& place) const {
  if (!indexed_) BuildIndex();
  const size_t* index = byPlace_.Find(place.tid);
  return index ? forces_.At(*index).value.get() : nullptr;
}

Force* ForceSystem::FindOf(const Role& role) const {
  if (!indexed_) BuildIndex();
  const size_t* index = byRole_.Find(role.tid);
  const Place* home = Place::FindMade(role.location->ClassId());
  if (home && home->members->Has(role)) {
    // He may be known both as leader or wanderer and through the place he lives in; the force
    // earlier in forces_ wins. With 4 from byRole_ and 2 from byPlace_, he serves the force at 2.
    const size_t* lord = byPlace_.Find(home->tid);
    if (lord && (!index || *lord < *index)) index = lord;
  }
  return index ? forces_.At(*index).value.get() : nullptr;
}

bool ForceSystem::IsGone(std::string_view id) const {
  return std::ranges::find(gone_, id) != gone_.end();
}

std::string ForceSystem::LeaderIdOf(std::string_view id) const {
  // A force that is made answers with its present leader; the row counts only until then.
  if (const Force* made = Force::FindMade(id)) return made->LeaderId();
  const JsonObject* row = Force::RowOf(id);
  return row ? row->Text("leader") : "";
}

bool ForceSystem::IsLeaderInTable(std::string_view roleId) const {
  for (const auto& [id, row] : *App::Config()->GetJson("force")) {
    if (row.As<JsonObject>()->Text("leader") == roleId) return true;
  }
  return false;
}

// ---- sums ----

int32_t ForceSystem::Value(std::string_view id, std::string_view key) const {
  if (const Force* made = Force::FindMade(id)) return made->GetAttr(key);
  const JsonObject* row = Force::RowOf(id);
  return row ? row->Int(key) : 0;
}

int64_t ForceSystem::Sum(int32_t (ForceBudget::*value)() const) const {
  // Added up in 64 bits, since the 32-bit values of many forces together could overflow.
  int64_t sum = 0;
  for (const auto& [id, force] : forces_) {
    if (!IsGone(id)) sum += ((*force->budget).*value)();
  }
  return sum;
}

int64_t ForceSystem::People() const { return Sum(&ForceBudget::People); }
int64_t ForceSystem::Soldier() const { return Sum(&ForceBudget::Soldier); }
int64_t ForceSystem::Support() const { return Sum(&ForceBudget::Support); }
int64_t ForceSystem::Server() const { return Sum(&ForceBudget::Server); }

// ---- between them ----

RoleList ForceSystem::TeamLeadersNear(std::string_view placeId) const {
  Ids area = World().NeighbourIds(placeId);
  area.emplace_back(placeId);
  RoleList leaders;
  for (const auto& [id, force] : forces_) {
    for (const std::string& leaderId : force->teams->LeaderIds()) {
      Role* leader = Role::Find(leaderId);
      if (leader && std::ranges::find(area, leader->location->PosId()) != area.end()) {
        leaders.push_back(leader);
      }
    }
  }
  return leaders;
}

std::vector<WorldLine> ForceSystem::BorderLines(const Force& from, const Force& to) const {
  std::vector<WorldLine> lines;
  for (const std::string& a : from.places->PlaceIds()) {
    for (const std::string& b : to.places->PlaceIds()) {
      // The ends are written anew as a and b, so each line runs from `from` to `to`, whichever way
      // round the world keeps it.
      if (const WorldLine* line = World().FindLine(a, b)) lines.push_back({a, b, line->type});
    }
  }
  return lines;
}

// ---- the end of one ----

void ForceSystem::Remove(Force& force, const Force* by) {
  if (IsGone(force.tid)) return;
  // The player's force is not taken apart: the game ends with all its data still in place.
  if (force.LeaderId() == kPlayerId) return Game().GameOver("force");
  // Holds the force until this method returns, as it is still used after Destroy.
  const Ref<Force> self(&force);
  const std::string name = force.Name();
  force.Destroy();
  gone_.push_back(force.tid);
  std::erase(ids_, force.tid);
  SetChanged();
  AppUtil::EmitEvent("force_remove", {&force});
  // Without the test of `by`, a force that nobody took would count as the player's doing whenever
  // he has no force, as both pointers would be null.
  const News::PlayerMode mode(by && by == Player::FindForce());
  if (by) {
    News::Good(5316, {name, by->Name()}, 5150);
  } else {
    News::Good(5244, {name}, 5150);
  }
  force.strategy->TellWhoStaysAway();
}

// ---- what happens to its people ----

void ForceSystem::OnRoleRemove(Role& role) {
  for (const Ref<Force>& force : Made()) {
    if (IsGone(force->tid)) continue;
    force->members->RemoveWanderer(role);
    force->members->Clear(role);
    if (force->positions->AdviserId() == role.tid) force->positions->SetAdviser("");
    // Comes last, when he is no longer a wanderer or the adviser of this force. The player is not
    // succeeded here.
    if (force->LeaderId() == role.tid && !role.IsPlayer()) force->SucceedLeader();
  }
}

void ForceSystem::OnMoveToPlace(Mover& mover, const std::string& placeId) {
  const Role* role = mover.FindRole();
  if (!role) return;
  for (const Ref<Force>& force : Made()) {
    PlaceCmd* command = force->commands->FindOf(*role);
    // Only the leader of a command reports its arrival; others who travel under it change nothing,
    // and the first match ends the search.
    if (command && command->FindLeader() == role) return command->OnMover(mover);
  }
}

void ForceSystem::OnForceRemove(Force& gone) {
  for (const Ref<Force>& force : Made()) force->commands->EndAimedAt(gone);
}

// ---- a round ----

std::vector<Ref<Force>> ForceSystem::Made() const {
  // A copy with its own references: callers can loop over it while forces are made or removed, and
  // each one in it stays alive.
  std::vector<Ref<Force>> forces;
  for (const auto& [id, force] : forces_) forces.push_back(force);
  return forces;
}

Task<> ForceSystem::UpdateRound() {
  const News::Page page;
  const std::vector<Ref<Force>> forces = Made();
  // Started() is asked again after each pause, because the game may have been stopped meanwhile.
  // IsGone is asked for each force in turn, because an earlier one may have ended it in this same
  // round.
  for (size_t i = 0; i < forces.size() && Started(); ++i) {
    if (!IsGone(forces[i]->tid)) {
      engine::Guarded("the round of force " + forces[i]->tid, [&] { forces[i]->UpdateRound(); });
    }
    // Gone forces count as well, so the progress reaches 1 at the last one: with four forces it
    // goes 0.25, 0.5, 0.75, 1.
    ReportProgress(static_cast<float>(i + 1) / static_cast<float>(forces.size()));
    co_await engine::SpareTime();
  }
  if (Started()) GiveGift();
}

void ForceSystem::TellOfRound() const {
  for (const Ref<Force>& force : Made()) {
    if (IsGone(force->tid)) continue;
    engine::Guarded("the news of force " + force->tid, [&force] {
      force->strategy->TellOfWar();
      force->budget->WarnOfHunger();
    });
  }
}

// In the easy mode somebody sends the player a thing now and then.
void ForceSystem::GiveGift() const {
  constexpr int32_t kFirstSteps = 1;
  Role* player = Player::Find();
  if (!player || !GameSmall::IsEasyMode() || App::Data()->GuideStep() == kFirstSteps) return;
  // Lets through rounds that divide evenly by kGiftRounds, such as 10, 20 and 30.
  if (Game().Round() % kGiftRounds != 0) return;
  std::vector<const JsonObject*> givers;
  std::vector<int> weights;
  // Givers are drawn from the table and not from forces_, so a force that is gone can still send
  // something. givers and weights grow together, which lets the drawn index serve for both.
  for (const auto& [id, value] : *App::Config()->GetJson("force")) {
    const JsonObject* row = value.As<JsonObject>();
    if (row->Int("weight") < 1) continue;
    givers.push_back(row);
    weights.push_back(row->Int("weight"));
  }
  if (givers.empty()) return;
  const JsonObject& giver = *givers.at(AppUtil::WeightedIndex(weights));
  const std::string thing = giver.Text("item");
  player->things->Add(thing, 1);
  News::Good(5498, {ConfigText::Name(&giver), ThingId::Name(thing)}, 5150);
}

// ---- a game ----

void ForceSystem::Start() {
  GameSystem::Start();
  // Find is called for what it does, not for its result: it makes each force that isn't made yet
  // and passes over those that are gone.
  for (const auto& [id, row] : *App::Config()->GetJson("force")) Force::Find(id.View());
}

void ForceSystem::Stop() {
  for (const Ref<Force>& force : Made()) force->Destroy();
  GameSystem::Stop();
}

void ForceSystem::Fields(Saved& saved) {
  GameSystem::Fields(saved);
  saved("forces", forces_);
  saved("rm", gone_);
  saved("ids", ids_);
  // The index holds positions in forces_, which may just have been replaced, so it has to be built
  // anew.
  SetChanged();
}

// A leader whom the tables no longer have has left his chair.
void ForceSystem::AfterLoad() {
  for (const Ref<Force>& force : Made()) {
    if (!IsGone(force->tid) && !force->FindLeader()) force->SucceedLeader();
  }
}
