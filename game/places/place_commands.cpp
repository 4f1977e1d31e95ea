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

std::string PlaceCommands::NameOf(PlaceCmdType type) {
  static const std::map<PlaceCmdType, int32_t> kTexts{
      {PlaceCmdType::Patrol, 5077},        {PlaceCmdType::Commerce, 5078},
      {PlaceCmdType::Farm, 5079},          {PlaceCmdType::Conscript, 5080},
      {PlaceCmdType::Train, 5082},         {PlaceCmdType::Build, 5081},
      {PlaceCmdType::RoleGet, 5107},       {PlaceCmdType::RoleGive, 5108},
      {PlaceCmdType::RoleInvite, 5109},    {PlaceCmdType::RoleExplore, 5110},
      {PlaceCmdType::FightPlace, 5123},    {PlaceCmdType::FightTransport, 5122},
      {PlaceCmdType::Appoint, 5138},       {PlaceCmdType::Adviser, 5133},
      {PlaceCmdType::Nobility, 5134},      {PlaceCmdType::Award, 5135},
      {PlaceCmdType::PrisonKill, 5136},    {PlaceCmdType::Release, 5137},
      {PlaceCmdType::ForceGive, 3109},     {PlaceCmdType::ForceHelp, 5146},
      {PlaceCmdType::ForceReturn, 5147},   {PlaceCmdType::ForceSurrender, 5148},
      {PlaceCmdType::SkillAlienate, 5161}, {PlaceCmdType::SkillWords, 5162},
      {PlaceCmdType::SkillBurn, 5165},     {PlaceCmdType::SkillRob, 5166},
      {PlaceCmdType::SkillLie, 5167},      {PlaceCmdType::RoleMove, 5108}};
  const auto text = kTexts.find(type);
  return GameConfig::Text(text == kTexts.end() ? 0 : text->second);
}

// ---- sending them out ----

void PlaceCommands::Send(PlaceCmdType type, const RoleList& roles, const std::string& target,
                         const std::string& param) {
  Force* force = Force::Of(place_);
  if (force && !roles.empty()) force->commands->Send(place_, type, roles, target, param);
}

void PlaceCommands::End(PlaceCmd& command) {
  if (Force* force = Force::Of(place_)) force->commands->End(command);
}

void PlaceCommands::RoleInvite(Role& role, const Role& target) {
  Send(PlaceCmdType::RoleInvite, {&role}, target.tid, target.ConfigName());
}

void PlaceCommands::RoleExplore(const RoleList& roles, const Place& target, bool forPlayer) {
  Send(PlaceCmdType::RoleExplore, roles, target.tid, forPlayer ? "1" : "");
}

void PlaceCommands::RoleMove(const RoleList& roles, const Place& target) {
  Send(PlaceCmdType::RoleMove, roles, target.tid);
}

void PlaceCommands::FightPlace(const RoleList& roles, const Place& target) {
  if (roles.empty()) return;
  Role& leader = *roles.front();
  if (leader.tid == editTeam_) {
    editTeam_.clear();
  } else {
    leader.team->Clear();
    for (size_t i = 1; i < roles.size(); ++i) leader.team->Add(*roles[i]);
  }
  Send(PlaceCmdType::FightPlace, roles, target.tid);
}

void PlaceCommands::FightTransport(const RoleList& roles, int32_t soldiers, const Place& target) {
  if (!Force::Of(place_) || roles.empty()) return;  // they would leave with nobody
  place_.people->SetSoldier(place_.people->Soldier() - soldiers);
  Send(PlaceCmdType::FightTransport, roles, target.tid, std::to_string(soldiers));
}

void PlaceCommands::ForceGive(const RoleList& roles, const Force& target, const CountList& things) {
  const Force* force = Force::Of(place_);
  Role* giver = force ? force->FindLeader() : nullptr;
  if (!giver || roles.empty()) return;
  CountList given;  // what is there: more would be made out of nothing when they come home
  for (const auto& [key, count] : things) {
    const Thing* thing = giver->things->FindByKey(key);
    given.Set(key, thing ? std::min(count, thing->Count()) : 0);
  }
  giver->things->GiveTo(given, *roles.front());
  Send(PlaceCmdType::ForceGive, roles, target.tid, FormatCountList(given));
}

void PlaceCommands::ForceHelp(const RoleList& roles, const Force& target, const Place& against) {
  Send(PlaceCmdType::ForceHelp, roles, target.tid, against.tid);
}

void PlaceCommands::ForceReturn(const RoleList& roles, const Role& prisoner) {
  Send(PlaceCmdType::ForceReturn, roles, prisoner.tid);
}

void PlaceCommands::ForceSurrender(const RoleList& roles, const Force& target) {
  Send(PlaceCmdType::ForceSurrender, roles, target.tid);
}

void PlaceCommands::SkillAlienate(const RoleList& roles, const Role& target) {
  Send(PlaceCmdType::SkillAlienate, roles, target.tid);
}

void PlaceCommands::SkillWords(const RoleList& roles, const Force& target, const Force& against) {
  Send(PlaceCmdType::SkillWords, roles, target.tid, against.tid);
}

void PlaceCommands::SkillBurn(const RoleList& roles, const Place& target) {
  Send(PlaceCmdType::SkillBurn, roles, target.tid);
}

void PlaceCommands::SkillRob(const RoleList& roles, const Place& target) {
  Send(PlaceCmdType::SkillRob, roles, target.tid);
}

void PlaceCommands::SkillLie(const RoleList& roles, const Role& target) {
  Send(PlaceCmdType::SkillLie, roles, target.tid);
}

void PlaceCommands::SkillInspire(const RoleList& roles, const Role& target) {
  Send(PlaceCmdType::SkillInspire, roles, target.tid);
}

void PlaceCommands::SkillHelp(const RoleList& roles, const Role& target) {
  Send(PlaceCmdType::SkillHelp, roles, target.tid);
}

void PlaceCommands::SkillDisturb(const RoleList& roles, const Role& target) {
  Send(PlaceCmdType::SkillDisturb, roles, target.tid);
}

// ---- once a round ----

bool PlaceCommands::IsUsed(PlaceCmdType type) const {
  return std::ranges::find(used_, type) != used_.end();
}

void PlaceCommands::SetUsed(PlaceCmdType type, bool used) {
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
  if (Role* before = Role::Find(editTeam_)) before->team->Clear();
  editTeam_ = roleId;
}

void PlaceCommands::DropEditTeam() {
  Role* leader = Role::Find(editTeam_);
  const Force* force = Force::Of(place_);
  if (leader && !(force && force->teams->IsLeader(*leader))) leader->team->Clear();
  editTeam_.clear();
}

void PlaceCommands::Fields(Saved& saved) {
  saved("cmd", used_);
  saved("editTeam", editTeam_);
}
