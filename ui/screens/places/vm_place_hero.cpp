// Errands of people: between the places of their force, to somebody who could join it, or just out
// to look around.
#include <algorithm>
#include <unordered_set>

#include "engine/core/register.h"
#include "framework/data/json.h"
#include "game/core/player.h"
#include "game/places/place.h"
#include "game/places/place_commands.h"
#include "game/roles/role.h"
#include "game/roles/role_command.h"
#include "game/roles/role_location.h"
#include "game/roles/role_rows.h"
#include "game/roles/role_system.h"
#include "game/world/force.h"
#include "game/world/force_members.h"
#include "game/world/force_places.h"
#include "ui/screens/places/vm_place_cmd.h"
#include "ui/screens/roles/vm_role_select.h"

using enum PlaceCmdType;

namespace {

const OrderTarget kGuest{
    .kind = OrderTarget::kRole, .name = 5117, .missing = 5119, .columns = VMRoleSelect::kInvite};

class VMPlaceHero : public VMPlaceCmd {
 public:
  VMPlaceHero()
      : VMPlaceCmd({{RoleGet, 5435, "power"},
                    {RoleGive, 5436, "power", kAll, {kWhere}},
                    {RoleInvite, 5437, "politics", 1, {kGuest}},
                    {RoleExplore, 5438, "politics", kAll, {kWhere}}}) {}

 protected:
  RoleList Candidates() const override {
    if (Order().type != RoleGet) return VMPlaceCmd::Candidates();
    RoleList roles = GetForce().members->Roles();
    std::erase_if(roles, [this](const Role* role) {
      return role->command->IsBusy() || Player::Is(*role) || Player::InTeam(*role) ||
             role->location->PosId() == GetPlace().tid || role->location->IsInPrison();
    });
    return roles;
  }
  int32_t WhyNobody() const override {
    constexpr int32_t kNobodyIsAway = 76203;
    return Order().type == RoleGet ? kNobodyIsAway : VMPlaceCmd::WhyNobody();
  }

  Ids TargetIds(size_t) const override {
    if (Order().type == RoleInvite) return Ranked(Guests(), "loyalty", true);
    return PlacesByName(Order().type == RoleGive ? OwnPlaces() : GetForce().places->PlaceIds());
  }

  std::vector<OrderCard> Cards() override {
    if (Order().type == RoleGet) return {CountCard()};
    if (Order().type == RoleGive) return {CountCard(), TargetCard()};
    return {TargetCard()};
  }

  std::optional<OrderChance> FindChance(const Role& envoy) const override {
    const Role& guest = *TargetRole();
    const int32_t refusal = Ratios::InviteRoleSimple(envoy, guest).refusal;
    if (refusal) return OrderChance(0, guest.Name() + " " + S(refusal));
    return Ratios::InviteRole(envoy, guest);
  }

  void Give(const RoleList& roles) override {
    PlaceCommands& commands = *GetPlace().commands;
    const std::string first = roles.front()->Name();
    switch (Order().type) {
      case RoleGet:
        for (const RoleList& group : ByPosition(roles)) commands.RoleMove(group, GetPlace());
        return Tell(5111, {GetPlace().Name(), first});
      case RoleGive:
        commands.RoleMove(roles, *TargetPlace());
        return Tell(5111, {TargetPlace()->Name(), first});
      case RoleInvite:
        commands.RoleInvite(*roles.front(), *TargetRole());
        return Tell(5118, {first, TargetRole()->Name()});
      default:
        commands.RoleExplore(roles, *TargetPlace(), true);
        return Tell(5121, {TargetPlace()->Name(), first});
    }
  }

 private:
  // Who serves somebody else or nobody, and can be spoken to.
  RoleList Guests() const {
    const Force& force = GetForce();
    const Ids members = force.members->RoleIds();
    const std::unordered_set<std::string> ours(members.begin(), members.end());
    RoleList guests;
    for (const JsonObject* row : AllRoles().rows->Humans()) {
      const std::string id = row->Text("id");
      Role* role = ours.contains(id) ? nullptr : Role::Find(id);
      if (!role || Player::Is(*role) || Force::IsLeader(*role)) continue;
      const RoleLocation& location = *role->location;
      if (!location.IsInPrison() || force.places->Has(location.PrisonId())) guests.push_back(role);
    }
    return guests;
  }

  // Who stands together travels together.
  static std::vector<RoleList> ByPosition(const RoleList& roles) {
    std::vector<RoleList> groups;
    for (Role* role : roles) {
      const auto group = std::ranges::find_if(groups, [role](const RoleList& others) {
        return others.front()->location->PosId() == role->location->PosId();
      });
      if (group == groups.end()) {
        groups.push_back({role});
      } else {
        group->push_back(role);
      }
    }
    return groups;
  }
};
const auto type = engine::Register<VMPlaceHero, VMPlaceCmd>("VMPlaceHero");

}  // namespace
