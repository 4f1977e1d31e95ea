/*
 * Takes a role and his team along the roads to a target, one round per Step. Only the next place
 * is kept, not the whole path: FindNext searches again from where he stands after SetTarget and
 * after each place he reaches. progress_ is the distance covered on the present road.
 */
#include "game/world/mover.h"

#include <algorithm>
#include <cmath>

#include "framework/core/app_util.h"
#include "game/core/saved.h"
#include "game/places/place.h"
#include "game/roles/role.h"
#include "game/roles/role_location.h"
#include "game/roles/role_mind.h"
#include "game/roles/role_team.h"
#include "game/world/force.h"
#include "game/world/force_commands.h"
#include "game/world/world_system.h"

Role* Mover::FindRole() const { return Role::Find(roleId_); }

PlaceCmd* Mover::FindCmd() const {
  const Role* role = FindRole();
  const Force* force = role ? Force::Of(*role) : nullptr;
  return force ? force->commands->FindOf(*role) : nullptr;
}

bool Mover::IsAtTarget() const {
  const Role* role = FindRole();
  return role && role->location->PosId() == target_;
}

float Mover::Progress() const {
  const Role* role = FindRole();
  const float road = role ? World().Distance(role->location->PosId(), next_) : 0;
  // With 3 covered on a road of 12 this is 0.25; a road of no length gives 0 and is not divided
  // by.
  return road > 0 ? std::clamp(progress_ / road, 0.0f, 1.0f) : 0;
}

int32_t Mover::RoundsLeft() const {
  const Role* role = FindRole();
  return role ? World().RoundsFor(*role, role->location->PosId(), target_, progress_) : 1;
}

bool Mover::SetTarget(const std::string& placeId) {
  target_ = placeId;
  isSentOn_ = true;
  const Role* role = FindRole();
  return role && FindNext(*role);
}

bool Mover::FindNext(const Role& role) {
  const std::string from = role.location->PosId();
  const Ids path = World().FindPath(from, target_);
  if (path.empty()) {
    Log::Error("FindPath failed: " + from + "->" + target_);
    return false;
  }
  // The path begins with the place where he stands, so the next one is at 1. A path of one place
  // means that he is already there.
  next_ = path[path.size() > 1 ? 1 : 0];
  return true;
}

bool Mover::Step() {
  Role* role = FindRole();
  if (!role) return false;
  const float speed = role->location->TravelSpeed();
  float budget = role->mind->Ratio();
  // Written as a negation so that a speed that is not a number is refused too.
  if (!(speed > 0) || !std::isfinite(budget)) return false;

  // Roads of no length cost nothing: whoever comes by a place twice is going in circles.
  bool hasMoved = false;
  // The budget is a share of a round. At speed 10 with a budget of 1, a road of 4 leaves 0.6; on a
  // following road of 8 that covers 6, and he stops there with progress_ at 6.
  for (size_t hops = 0; budget > 0 && hops <= World().PlaceCount(); ++hops) {
    const float road = World().Distance(role->location->PosId(), next_);
    if (road >= WorldSystem::kUnreachable) {  // somebody has carried him off
      progress_ = 0;
      if (!FindNext(*role)) break;
      continue;
    }
    const float left = std::max(road - progress_, 0.0f);
    if (budget * speed < left) {
      progress_ += budget * speed;
      budget = 0;
      break;
    }
    budget -= left / speed;
    progress_ = 0;
    if (Place* place = Place::Find(next_)) {
      role->team->MoveTo(*place);
    } else {  // nobody lives there any more, but the road goes on
      for (Role* traveller : role->team->Roles()) traveller->location->SetPos(next_);
    }
    hasMoved = true;
    if (next_ == target_ || !FindNext(*role)) break;
  }
  role->mind->SetRatio(std::max(budget, 0.0f));
  // Cleared before the event, so that a SetTarget called by a listener still counts.
  isSentOn_ = false;
  // Sent once a round, with the last place reached, however many he passed.
  if (hasMoved) AppUtil::EmitEvent("eMoveToPlace", {this, role->location->PosId()});
  return hasMoved;
}

void Mover::Fields(Saved& saved) {
  saved("role", roleId_);
  saved("place", target_);
  saved("next", next_);
  saved("d", progress_);
}
