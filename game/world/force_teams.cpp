/*
 * Keeps the ids of those who lead a team for the force; the members are kept by the leader's own
 * team, so Add and Remove change both, and adding to a known leader enlarges his team.
 */
#include "game/world/force_teams.h"

#include <algorithm>

#include "game/core/saved.h"
#include "game/roles/role.h"
#include "game/roles/role_team.h"

void ForceTeams::Add(const RoleList& roles) {
  if (roles.empty()) return;
  Role& leader = *roles.front();
  if (!IsLeader(leader)) leaders_.push_back(leader.tid);
  for (size_t i = 1; i < roles.size(); ++i) leader.team->Add(*roles[i]);
}

void ForceTeams::Remove(Role& leader) {
  leader.team->Clear();
  std::erase(leaders_, leader.tid);
}

bool ForceTeams::IsLeader(const Role& role) const {
  return std::ranges::find(leaders_, role.tid) != leaders_.end();
}

void ForceTeams::Fields(Saved& saved) { saved("teams", leaders_); }
