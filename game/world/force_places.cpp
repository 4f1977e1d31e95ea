/*
 * Holds the ids of a force's places and carries out what follows when one is won or lost. Join
 * first makes the former owner give the place up, then lists it. Leave moves the leader to another
 * place, strips those left behind of commands and offices, and ends the force when nothing
 * remains. The order of the ids matters, since the first is the seat and the leader's refuge.
 */
#include "game/world/force_places.h"

#include <algorithm>

#include "engine/core/text.h"
#include "framework/core/app_util.h"
#include "framework/data/game_config.h"
#include "game/ai/place_ai.h"
#include "game/core/game_small.h"
#include "game/core/player.h"
#include "game/core/saved.h"
#include "game/log/news.h"
#include "game/places/place.h"
#include "game/places/place_members.h"
#include "game/places/place_prison.h"
#include "game/places/place_system.h"
#include "game/roles/role.h"
#include "game/world/force.h"
#include "game/world/force_commands.h"
#include "game/world/force_positions.h"
#include "game/world/force_system.h"
#include "game/world/world_system.h"

namespace {
void AddOnce(Ids& ids, const std::string& id) {
  if (std::ranges::find(ids, id) == ids.end()) ids.push_back(id);
}
}  // namespace

bool ForcePlaces::Has(std::string_view placeId) const {
  return std::ranges::find(ids_, placeId) != ids_.end();
}
bool ForcePlaces::Has(const Place& place) const { return Has(place.tid); }

// ---- winning and losing them ----

void ForcePlaces::Join(Place& place) {
  if (Has(place)) return;
  // The old owner may perish in this call if it was his last place. Meanwhile the place is on
  // neither list.
  if (Force* before = Force::Of(place)) before->places->Leave(place, &force_);
  ids_.push_back(place.tid);
  AllForces().SetChanged();
  AppUtil::EmitEvent("force_p_add", {&force_, place.tid});
}

void ForcePlaces::Leave(Place& place, Force* by) {
  // Lose may remove the force, so this reference keeps it alive until the method returns.
  const Ref<Force> self(&force_);
  if (std::erase(ids_, place.tid) == 0) return;
  if (by && force_.LeaderId() == kPlayerId) {
    // The id is already erased, so an empty list means that this was the last place, and the news
    // says so.
    const std::string last = ids_.empty() ? GameConfig::Text(85514) : "";
    News::Great(EventLogKind::Bad, 85513, {place.Name(), last}, 3785);
  }
  AllForces().SetChanged();
  place.ai->Clear();
  AppUtil::EmitEvent("force_p_remove", {&force_, place.tid});
  // Before the loop, so that the leader has his new home when those of the lost place are stripped
  // of their offices.
  if (!ids_.empty()) MoveLeaderFrom(place);
  for (Role* role : place.members->Roles()) {  // they serve somebody else from now on
    force_.commands->EndOf(*role);
    force_.positions->Set(ForcePositions::kNone, role->tid);
  }
  // Comes last, because the force may be gone afterwards.
  if (ids_.empty()) Lose(by);
}

// Whoever leads a force lives in one of its places.
void ForcePlaces::MoveLeaderFrom(const Place& place) {
  Role* leader = force_.FindLeader();
  if (!leader) return;
  const Place* home = Place::Of(*leader);
  // Needs at least one place left, which Leave checks. A leader who lives in another place stays
  // where he is.
  if (!home || home == &place) Place::Get(ids_.front()).members->Join(*leader);
}

void ForcePlaces::Lose(Force* by) {
  const bool isPlayers = force_.LeaderId() == kPlayerId;
  // He may begin again, also when nobody has taken it: the place is no more.
  if (isPlayers && (GameSmall::IsEasyMode() || !by)) return;
  if (isPlayers && by) {
    Player::Get().SetLastOpponent(by->FindLeader());
  } else if (by && by->LeaderId() == kPlayerId) {
    Game().AddStat("killClass");
  }
  AllForces().Remove(force_, by);
}

// ---- around them ----

Ids ForcePlaces::BorderIds() const {
  Ids border;
  for (const std::string& id : ids_) {
    for (const std::string& neighbour : World().NeighbourIds(id)) {
      // A place that touches two of ours, say C beside both A and B, is listed once.
      if (!Has(neighbour) && !AllPlaces().IsGone(neighbour)) AddOnce(border, neighbour);
    }
  }
  return border;
}

Ids ForcePlaces::NeighbourForceIds() const {
  Ids forces;
  for (const std::string& id : BorderIds()) {
    const Place* place = Place::Find(id);
    // Border places that belong to nobody add no force.
    const Force* force = place ? Force::Of(*place) : nullptr;
    if (force && force != &force_) AddOnce(forces, force->tid);
  }
  return forces;
}

// ---- prisoners ----

Ids ForcePlaces::PrisonerIds() const {
  Ids prisoners;
  for (const std::string& id : ids_) {
    const Place* place = Place::FindMade(id);
    if (!place) continue;
    const Ids& held = place->prison->RoleIds();
    prisoners.insert(prisoners.end(), held.begin(), held.end());
  }
  return prisoners;
}

void ForcePlaces::ReleasePrisoner(Role& role) {
  // Doesn't ask who holds him but tries every place. It walks a copy, so the list may change
  // meanwhile.
  for (const std::string& id : Ids(ids_)) {
    if (Place* place = Place::FindMade(id)) place->prison->Remove(role);
  }
}

// ---- its life ----

// Entries are "place-…": what stands behind the id is for others.
void ForcePlaces::Init() {
  const JsonObject* row = force_.Row();
  const std::string entries = row ? row->Text("place") : "";
  if (entries.empty()) return;
  for (const std::string& entry : engine::text::Split(entries, ';')) {
    // Only the part before the first dash is kept: "a-1;b-2" gives a and b, and a becomes the
    // seat.
    ids_.push_back(engine::text::Split(entry, '-').front());
  }
  AllForces().SetChanged();
  // A second pass, so that all places are listed before lords are chosen and listeners hear of the
  // first one.
  for (const std::string& id : Ids(ids_)) {
    if (Place* place = Place::FindMade(id)) {  // made without a lord
      place->members->SetLeader(place->members->ChooseLeader());
    }
    AppUtil::EmitEvent("force_p_add", {&force_, id});
  }
}

void ForcePlaces::Fields(Saved& saved) { saved("places", ids_); }
