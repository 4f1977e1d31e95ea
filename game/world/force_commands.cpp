/*
 * Keeps the list of commands a force's people are carrying out, and sees each one from its start
 * to its end. Send fills in a command, lists it and starts it; End takes it off the list, lets it
 * finish and tells the listeners. EndOf and EndAimedAt pick commands and pass them to End, while
 * CallHome gives new ones to people who are away with nothing to do. Starting or ending a command
 * can change the list, so the loops that end commands walk a copy.
 */
#include "game/world/force_commands.h"

#include <algorithm>

#include "engine/core/text.h"
#include "framework/core/app_util.h"
#include "framework/data/game_config.h"
#include "framework/storage/secure_prefs.h"
#include "game/core/player.h"
#include "game/core/saved.h"
#include "game/places/place.h"
#include "game/places/place_members.h"
#include "game/roles/role.h"
#include "game/roles/role_command.h"
#include "game/roles/role_location.h"
#include "game/roles/role_team.h"
#include "game/world/force.h"
#include "game/world/force_members.h"
#include "game/world/force_places.h"
#include "game/world/place_cmd.h"
#include "game/world/world_system.h"

ForceCommands::ForceCommands(Force& force) : force_(force) {}
// Defined here because the header only declares PlaceCmd, while destroying the list needs the
// whole type.
ForceCommands::~ForceCommands() = default;

int32_t ForceCommands::RewardPerRole() { return GameConfig::GlobalInt(319); }

// ---- which there are ----

bool ForceCommands::Has(const PlaceCmd& command) const {
  // Compares addresses: another command with the same content doesn't count.
  return std::ranges::find(commands_, &command, &Ref<PlaceCmd>::get) != commands_.end();
}

PlaceCmd* ForceCommands::FindOf(const Role& role) const {
  // Read once, at the first call; a later change of the setting has no effect while the program
  // runs.
  static const bool isTraced = SecurePrefs::GetInt("cmd") == 1;  // for developers
  const auto found = std::ranges::find_if(
      commands_, [&role](const Ref<PlaceCmd>& command) { return command->Has(role); });
  PlaceCmd* command = found == commands_.end() ? nullptr : found->get();
  if (isTraced) Trace(role, command);
  return command;
}

void ForceCommands::Trace(const Role& role, const PlaceCmd* command) const {
  Ids teams;
  for (const Ref<PlaceCmd>& each : commands_) {
    teams.push_back(engine::text::Join(each->roleIds, " "));
  }
  Log::Info("GetCmd: " + role.tid + "." + role.ConfigName() + "=" +
            (command ? command->Text() : "null") + "\n" + force_.tid + ": " +
            engine::text::Join(teams, ","));
}

// The result is a copy that holds its own references, so a caller may end commands while walking
// it.
std::vector<Ref<PlaceCmd>> ForceCommands::All(PlaceCmdType type) const {
  std::vector<Ref<PlaceCmd>> commands = commands_;
  std::erase_if(commands, [type](const Ref<PlaceCmd>& command) { return command->type != type; });
  return commands;
}

// ---- giving and ending them ----

Ref<PlaceCmd> ForceCommands::Send(const Place& home, PlaceCmdType type, const RoleList& roles,
                                  const std::string& target, const std::string& param,
                                  const std::string& giverId) {
  const Ref<PlaceCmd> command = Make<PlaceCmd>();
  command->type = type;
  for (const Role* role : roles) command->roleIds.push_back(role->tid);
  command->param1 = target;
  // For this kind the given param is ignored, and the name of the target role is kept instead.
  command->param2 =
      KindOf(type).second == CmdKind::HisName ? Role::Get(target).ConfigName() : param;
  command->homeId = home.tid;
  command->giverId = giverId;
  command->force_ = &force_;
  // Listed and linked to its force before Start, so that a command which is over at once can be
  // found and removed by End.
  commands_.push_back(command);
  command->Start();
  if (Has(*command)) AppUtil::EmitEvent("cmd_add", {command});  // it may be over by now
  return command;
}

void ForceCommands::End(PlaceCmd& command, const Place* fallen) {
  // The list may hold the last reference; this one keeps the command alive until its event is out.
  const Ref<PlaceCmd> self(&command);
  // A second call for the same command stops here. As it leaves the list before its own End runs,
  // FindOf no longer finds it from there.
  if (std::erase(commands_, self) == 0) return;
  command.End(fallen);
  AppUtil::EmitEvent("cmd_rm", {self});
}

void ForceCommands::EndOf(const Role& role, const Place* fallen) {
  for (const Ref<PlaceCmd>& command : std::vector(commands_)) {
    if (!command->Has(role)) continue;
    // With a fallen place the loss of the man isn't told here.
    if (!fallen) command->TellOfLoss(role.Name());
    End(*command, fallen);
  }
}

void ForceCommands::EndAimedAt(const Force& force) {
  for (const Ref<PlaceCmd>& command : std::vector(commands_)) {
    if (command->IsAimedAt(force)) End(*command);
  }
}

const Place* ForceCommands::FindHome(const Role& role) const {
  const ForcePlaces& places = *force_.places;
  const Place* own = Place::Of(role);
  if (own && places.Has(*own)) return own;
  // Squared distances give the same order as true ones. Without any places the search returns the
  // end, and the role has no home.
  const auto nearest = std::ranges::min_element(places.PlaceIds(), {}, [&](const std::string& id) {
    return World().AirDistance2(id, role.location->PosId());
  });
  return nearest == places.PlaceIds().end() ? nullptr : Place::Find(*nearest);
}

void ForceCommands::CallHome() {
  for (Role* role : force_.members->Roles()) {
    // Prisoners can't go, and those in somebody's team move with it.
    if (role->location->IsInPrison() || role->team->IsMember() || Player::InTeam(*role)) continue;
    const Place* home = FindHome(*role);
    // Being on the spot is not enough: he must also be a member there. One who has lost his place
    // is therefore sent even if he already stands in the new one.
    if (!home || (home->members->Has(*role) && role->location->PosId() == home->tid)) continue;
    if (!role->command->IsBusy()) Send(*home, PlaceCmdType::RoleMove, {role}, home->tid);
  }
}

void ForceCommands::EndAll() {
  // The list is emptied first, so Has and FindOf find none of them while they end. No cmd_rm
  // events are sent.
  for (const Ref<PlaceCmd>& command : std::exchange(commands_, {})) command->End(nullptr);
}

void ForceCommands::Fields(Saved& saved) {
  saved("cmds", commands_);
  // The commands get their link to the force from here, so it has to be set again after loading.
  for (const Ref<PlaceCmd>& command : commands_) command->force_ = &force_;
}
