#include "game/world/force_commands.h"

#include <algorithm>

#include "framework/core/app_util.h"
#include "framework/data/game_config.h"
#include "game/core/saved.h"
#include "game/places/place.h"
#include "game/roles/role.h"
#include "game/world/force.h"
#include "game/world/place_cmd.h"

ForceCommands::ForceCommands(Force& force) : force_(force) {}
ForceCommands::~ForceCommands() = default;

int32_t ForceCommands::MaxRoles() { return GameConfig::GlobalInt(318); }
int32_t ForceCommands::CostPerRole() { return GameConfig::GlobalInt(319); }

// ---- which there are ----

bool ForceCommands::Has(const PlaceCmd& command) const {
  return std::ranges::find(commands_, &command, &Ref<PlaceCmd>::get) != commands_.end();
}

PlaceCmd* ForceCommands::FindOf(const Role& role) const {
  const auto found = std::ranges::find_if(
      commands_, [&role](const Ref<PlaceCmd>& command) { return command->Has(role); });
  return found == commands_.end() ? nullptr : found->get();
}

std::vector<Ref<PlaceCmd>> ForceCommands::All(PlaceCmdType type) const {
  std::vector<Ref<PlaceCmd>> commands = commands_;
  std::erase_if(commands, [type](const Ref<PlaceCmd>& command) { return command->type != type; });
  return commands;
}

// ---- giving and ending them ----

Ref<PlaceCmd> ForceCommands::Send(const Place& home, PlaceCmdType type, const RoleList& roles,
                                  const std::string& target, const std::string& param) {
  const Ref<PlaceCmd> command = Make<PlaceCmd>();
  command->type = type;
  for (const Role* role : roles) command->roleIds.push_back(role->tid);
  command->param1 = target;
  command->param2 = param;
  command->homeId = home.tid;
  command->force_ = &force_;
  commands_.push_back(command);
  command->Start();
  if (Has(*command)) AppUtil::EmitEvent("cmd_add", {command});  // it may be over by now
  return command;
}

void ForceCommands::End(PlaceCmd& command) {
  const Ref<PlaceCmd> self(&command);
  if (std::erase(commands_, self) == 0) return;
  command.End();
  AppUtil::EmitEvent("cmd_rm", {self});
}

void ForceCommands::EndOf(const Role& role) {
  for (const Ref<PlaceCmd>& command : std::vector(commands_)) {
    if (command->Has(role)) End(*command);
  }
}

void ForceCommands::EndAimedAt(const Force& force) {
  for (const Ref<PlaceCmd>& command : std::vector(commands_)) {
    if (command->IsAimedAt(force)) End(*command);
  }
}

void ForceCommands::EndAll() {
  for (const Ref<PlaceCmd>& command : std::exchange(commands_, {})) command->End();
}

void ForceCommands::Fields(Saved& saved) {
  saved("cmds", commands_);
  for (const Ref<PlaceCmd>& command : commands_) command->force_ = &force_;
}
