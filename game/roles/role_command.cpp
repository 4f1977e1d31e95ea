/*
 * Keeps the command that somebody was given for himself and, when there is none, falls back on the
 * one his force has under way.
 */
#include "game/roles/role_command.h"

#include "framework/core/app_util.h"
#include "game/core/saved.h"
#include "game/places/place_commands.h"
#include "game/roles/role.h"
#include "game/world/force.h"
#include "game/world/force_commands.h"
#include "game/world/place_cmd.h"

namespace {
const PlaceCmd* FindUnderWay(const Role& role) {
  const Force* force = Force::Of(role);
  return force ? force->commands->FindOf(role) : nullptr;
}
}  // namespace

void RoleCommand::Set(PlaceCmdType type) {
  if (type == type_) return;
  type_ = type;
  AppUtil::EmitEvent("role_cmd", {&role_});
}

PlaceCmdType RoleCommand::Type() const {
  if (HasOwn()) return type_;
  const PlaceCmd* command = FindUnderWay(role_);
  return command ? command->type : PlaceCmdType::None;
}

// Asks for the command itself, not for its type, so a command under way of type None would still
// count as busy.
bool RoleCommand::IsBusy() const { return HasOwn() || FindUnderWay(role_); }

std::string RoleCommand::Name() const { return PlaceCommands::NameOf(Type()); }

void RoleCommand::Fields(Saved& saved) { saved("cmded", type_, PlaceCmdType::None); }
