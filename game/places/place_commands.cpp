/*
 * Turns the orders of a place into commands of its force. An order first prepares what goes along,
 * a team, soldiers or things, and then passes through Send to the force, which keeps it. Apart
 * from that it remembers two things, both saved: the kinds used in this round, which
 * Place::UpdateRound empties, and whose team is being put together.
 */
#include "game/places/place_commands.h"

#include <algorithm>

#include "framework/data/game_config.h"
#include "game/core/saved.h"
#include "game/places/place.h"
#include "game/places/place_people.h"
#include "game/roles/role.h"
#include "game/roles/role_team.h"
#include "game/roles/role_things.h"
#include "game/things/thing.h"
#include "game/world/force.h"
#include "game/world/force_commands.h"
#include "game/world/force_teams.h"
#include "game/world/place_cmd.h"

std::string PlaceCommands::NameOf(PlaceCmdType type) { return GameConfig::Text(KindOf(type).name); }

// ---- sending them out ----

void PlaceCommands::Send(PlaceCmdType type, const RoleList& roles, const std::string& target,
                         const std::string& second, const std::string& giverId) {
  // Without a force or without people the order is dropped in silence. Who takes something away
  // beforehand has to check both first, as FightTransport does.
  Force* force = Force::Of(place_);
  if (force && !roles.empty()) force->commands->Send(place_, type, roles, target, second, giverId);
}

void PlaceCommands::End(PlaceCmd& command) {
  if (Force* force = Force::Of(place_)) force->commands->End(command);
}

void PlaceCommands::FightPlace(const RoleList& roles, const Place& target) {
  if (roles.empty()) return;
  Role& leader = *roles.front();
  // The edited team leaves as it is. Forgetting the mark keeps a later SetEditTeam from breaking
  // it up on its way.
  if (leader.tid == editTeam_) {
    editTeam_.clear();
  } else {
    leader.team->Clear();
    // From 1 on: the first one leads and isn't added to his own team.
    for (size_t i = 1; i < roles.size(); ++i) leader.team->Add(*roles[i]);
  }
  Send(PlaceCmdType::FightPlace, roles, target.tid);
}

void PlaceCommands::FightTransport(const RoleList& roles, int32_t soldiers, const Place& target) {
  if (!Force::Of(place_) || roles.empty()) return;  // they would leave with nobody
  // The soldiers leave the garrison at once; their number travels along as text.
  place_.people->SetSoldier(place_.people->Soldier() - soldiers);
  Send(PlaceCmdType::FightTransport, roles, target.tid, std::to_string(soldiers));
}

void PlaceCommands::ForceGive(const RoleList& roles, const Force& target, const CountList& things,
                              Role* giver) {
  const Force* force = Force::Of(place_);
  Role* owner = giver ? giver : force ? force->FindLeader() : nullptr;
  if (!owner || roles.empty()) return;
  CountList given;  // what is there: more would be made out of nothing when they come home
  for (const auto& [key, count] : things) {
    const Thing* thing = owner->things->FindByKey(key);
    // Asked for 10 with 4 in store, 4 go; what he doesn't have goes in as 0.
    given.Set(key, thing ? std::min(count, thing->Count()) : 0);
  }
  owner->things->GiveTo(given, *roles.front());
  Send(PlaceCmdType::ForceGive, roles, target.tid, FormatCountList(given), giver ? giver->tid : "");
}

// ---- once a round ----

bool PlaceCommands::IsUsed(PlaceCmdType type) const {
  return std::ranges::find(used_, type) != used_.end();
}

void PlaceCommands::SetUsed(PlaceCmdType type, bool used) {
  // Keeps a kind from being listed twice.
  if (used == IsUsed(type)) return;
  if (used) {
    used_.push_back(type);
  } else {
    std::erase(used_, type);
  }
}

// ---- the team that is being put together ----

void PlaceCommands::SetEditTeam(const std::string& roleId) {
  if (roleId == editTeam_) return;
  // The same id has returned above, so choosing the leader again doesn't cost him his team. An
  // empty id breaks the old one up and starts none.
  if (Role* before = Role::Find(editTeam_)) before->team->Clear();
  editTeam_ = roleId;
}

void PlaceCommands::DropEditTeam() {
  Role* leader = Role::Find(editTeam_);
  const Force* force = Force::Of(place_);
  // Whom the force's teams know as a leader keeps his people. Without a force nothing can have
  // been sent, so the team breaks up.
  if (leader && !(force && force->teams->IsLeader(*leader))) leader->team->Clear();
  editTeam_.clear();
}

void PlaceCommands::Fields(Saved& saved) {
  saved("cmd", used_);
  saved("editTeam", editTeam_);
}
