// Tricks: one goes out to do harm to somebody, and comes home if he can.
#include "engine/core/register.h"
#include "framework/data/json.h"
#include "game/places/place.h"
#include "game/roles/role.h"
#include "game/roles/role_rows.h"
#include "game/roles/role_system.h"
#include "game/world/force.h"
#include "game/world/force_system.h"
#include "ui/screens/places/vm_place_cmd.h"

using enum PlaceCmdType;

namespace {

const OrderTarget kServant{.name = 5117, .missing = 5119, .fields = {"loyalty", "force_name"}};
const OrderTarget kOtherForce{.name = 5171, .missing = 5172};
const OrderTarget kTeamLeader{
    .name = 5173, .missing = 5174, .fields = {"hp", "morale", "force_name"}};

class VMPlaceSkill : public VMPlaceCmd {
 public:
  // The braces at the end of each row list the order's targets, and their position is the index
  // that TargetIds and TargetCard take. SkillWords is the one order here with two: kWhichForce is
  // 0 and kOtherForce is 1.
  VMPlaceSkill()
      : VMPlaceCmd({{SkillAlienate, 5448, 5169, "wisdom", 1, {kServant}},
                    {SkillWords, 5449, 5170, "wisdom", 1, {kWhichForce, kOtherForce}},
                    {SkillBurn, 5450, 5177, "force", 1, {kWhere}},
                    {SkillRob, 5451, 5178, "force", 1, {kWhere}},
                    {SkillLie, 5452, 5179, "wisdom", 1, {kTeamLeader}}}) {}

 protected:
  // Who or what can be picked depends on the order's type; the index matters to SkillWords alone.
  Ids TargetIds(size_t target) const override {
    switch (Order().type) {
      case SkillAlienate:
        return Ranked(Servants(), "loyalty");
      case SkillWords: {  // nobody is set at odds with himself
        // 1 - target turns 0 into 1 and 1 into 0, so each card leaves out the force that is chosen
        // on the other one. As long as nothing is chosen there, the id is empty.
        const Force* other = TargetForce(1 - target);
        return OtherForces(other ? other->tid : "");
      }
      case SkillLie:
        return Ranked(Enemies(), "loyalty");
      case SkillBurn:
      case SkillRob:
        return PlacesByName(ForeignNeighbours());
      default:
        return {};
    }
  }

  std::vector<OrderCard> Cards() override {
    if (Order().type == SkillWords) return {TargetCard(), TargetCard(1)};
    return {TargetCard()};
  }

  // The targets are dereferenced unchecked, so this may be asked only once the order's target is
  // chosen. An order of another type has no chance to show and gets an empty optional.
  std::optional<OrderChance> FindChance(const Role& envoy) const override {
    switch (Order().type) {
      case SkillAlienate:
        return Ratios::Skill(envoy, *TargetRole(), "wisdom");
      case SkillWords:
        return Ratios::WordsRatio(envoy, *TargetForce());
      case SkillLie:
        return Ratios::Lie(envoy, *TargetRole());
      case SkillBurn:
      case SkillRob:
        return Ratios::Raid(envoy, *TargetPlace());
      default:
        return {};
    }
  }

 private:
  // Who serves another force.
  RoleList Servants() const {
    // Goes through the rows and makes a role of each id; whoever yields no role or belongs to no
    // force is left out. Forces are compared by address, which needs one object per force.
    RoleList roles;
    for (const JsonObject* row : AllRoles().rows->Humans()) {
      Role* role = Role::Find(row->Text("id"));
      const Force* force = role ? Force::Of(*role) : nullptr;
      if (force && force != &GetForce()) roles.push_back(role);
    }
    return roles;
  }

  // Who leads a team of another force nearby.
  RoleList Enemies() const {
    RoleList roles = AllForces().TeamLeadersNear(GetPlace().tid);
    // The system's list holds the leaders of one's own force too, and they have to go before the
    // list is ranked.
    std::erase_if(roles, [this](const Role* role) { return Force::Of(*role) == &GetForce(); });
    return roles;
  }
};
// Nobody reads this constant: its initialiser enters the class under its name while the program
// starts.
const auto type = engine::Register<VMPlaceSkill, VMPlaceCmd>("VMPlaceSkill");

}  // namespace
