// Errands of people: between the places of their force, to somebody who could join it, or just out
// to look around.
#include <algorithm>
#include <unordered_set>

#include "engine/core/numbers.h"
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
#include "game/roles/role_traits.h"
#include "game/world/force.h"
#include "game/world/force_members.h"
#include "game/world/force_places.h"
#include "ui/screens/places/vm_place_cmd.h"
#include "ui/screens/roles/vm_role_select.h"

using enum PlaceCmdType;

namespace {

const OrderTarget kGuest{.name = 5117, .missing = 5119, .columns = VMRoleSelect::kInvite};

// RoleGet and RoleGive are the two directions of one move, and Send() turns both into RoleMove.
// They differ in what is fixed: RoleGet brings people to this place, RoleGive takes them to a
// chosen one.
class VMPlaceHero : public VMPlaceCmd {
 public:
  VMPlaceHero()
      : VMPlaceCmd({{RoleGet, 5435, 5111, "power", kAll, {kWhere}},
                    {RoleGive, 5436, 5111, "power", kAll, {kWhere}},
                    {RoleInvite, 5437, 5118, "politics", 1, {kGuest}},
                    {RoleExplore, 5438, 5121, "politics", kAll, {kWhere}}}) {}

 protected:
  void OnRestart() override {
    // The target is set here because the player is not asked for it. Send() can then read
    // TargetPlace() in the same way for both directions.
    if (Order().type == RoleGet) SetTarget(0, GetPlace().tid);
  }

  RoleList Candidates() const override {
    if (Order().type != RoleGet) return VMPlaceCmd::Candidates();
    RoleList roles = GetForce().members->Roles();
    // Those who cannot be called are the busy ones, the player and his team, whoever is here
    // already, and prisoners.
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

  // RoleGet falls to the default and offers nothing, since OnRestart() has already fixed its
  // target.
  Ids TargetIds(size_t) const override {
    switch (Order().type) {
      case RoleGive:
        return PlacesByName(OwnPlaces());
      case RoleInvite:
        return Ranked(Guests(), "loyalty", true);
      case RoleExplore:
        return PlacesByName(GetForce().places->PlaceIds());
      default:
        return {};
    }
  }

  std::vector<OrderCard> Cards() override {
    if (Order().type == RoleGet) return {CountCard()};
    if (Order().type == RoleGive) return {CountCard(), TargetCard()};
    return {TargetCard()};
  }

  std::optional<OrderChance> FindChance(const Role& envoy) const override {
    if (Order().type != RoleInvite) return {};
    // The guest must be chosen before this is called.
    const Role& guest = *TargetRole();
    // The simple check goes first, as its refusals hold whatever the ratio would be. The guest's
    // name is put before the reason, so the text reads as a sentence about him.
    const int32_t refusal = Ratios::InviteRoleSimple(envoy, guest).refusal;
    if (refusal) return OrderChance(0, guest.Name() + " " + S(refusal));
    const Ratios::Chance chance = Ratios::InviteRole(envoy, guest);
    if (chance.ratio >= 0.01F) return chance;
    // Below one in a hundred the player is told how much politics it would take instead. The ratio
    // may be negative here: with politics of 60 and a ratio of -0.25 the need is 60 + (1 + 25) =
    // 86. At a ratio of 0 it is 61.
    constexpr int32_t kTakes = 76208, kNobodyCan = 76209, kMostPolitics = 100;
    // Each point of it is one of a hundred.
    const int32_t needed = envoy.traits->Politics() + engine::Ceil(1 - 100 * chance.ratio);
    const auto isEnough = [needed](const Role* role) { return role->traits->Politics() >= needed; };
    // A need of up to 100 counts as within reach even if nobody has it today. Above that, somebody
    // in the force must already have that much, or the text says that nobody can do it.
    const bool canSomebody =
        needed <= kMostPolitics || std::ranges::any_of(GetForce().members->Roles(), isEnough);
    return OrderChance(0, canSomebody ? F(kTakes, {needed}) : F(kNobodyCan, {guest.Name()}));
  }

  void Send(const RoleList& roles) override {
    PlaceCommands& commands = *GetPlace().commands;
    // An order whose target is not a place leaves this empty; RoleInvite does not use it and goes
    // on to the base class.
    const std::string target = TargetPlace() ? TargetPlace()->tid : "";
    switch (Order().type) {
      case RoleGet:
      case RoleGive:
        // People called by RoleGet may stand in different places, so each group gets a RoleMove of
        // its own, all with the same destination.
        for (const RoleList& group : ByPosition(roles)) commands.Send(RoleMove, group, target);
        return;
      case RoleExplore:
        return commands.Send(RoleExplore, roles, target, "1");  // what they find is his
      default:
        return VMPlaceCmd::Send(roles);
    }
  }

 private:
  // Who serves somebody else or nobody, and can be spoken to.
  RoleList Guests() const {
    const Force& force = GetForce();
    const Ids members = force.members->RoleIds();
    // The members are put into a set because the loop below goes over all humans and asks for each
    // whether he is ours.
    const std::unordered_set<std::string> ours(members.begin(), members.end());
    RoleList guests;
    for (const JsonObject* row : AllRoles().rows->Humans()) {
      const std::string id = row->Text("id");
      // Our own people are sorted out before Role::Find() is called for them.
      Role* role = ours.contains(id) ? nullptr : Role::Find(id);
      if (!role || Player::Is(*role) || Force::IsLeader(*role)) continue;
      const RoleLocation& location = *role->location;
      // A prisoner can be spoken to only if the prison lies in a place of our force. Those held
      // elsewhere are left out.
      if (!location.IsInPrison() || force.places->Has(location.PrisonId())) guests.push_back(role);
    }
    return guests;
  }
};
const auto type = engine::Register<VMPlaceHero, VMPlaceCmd>("VMPlaceHero");

}  // namespace
