/*
 * Describes each order type in one row: its text, what its two parameters mean and whom it harms.
 * KindOf searches the rows by type, so neither their order nor gaps between the numbers matter.
 */
#include "game/world/cmd_kinds.h"

#include <algorithm>
#include <stdexcept>
#include <string>

namespace {

using enum PlaceCmdType;
using enum CmdKind::About;
using enum CmdKind::Harm;

// Columns left out mean Nothing and ToNobody. A trick without a second parameter still writes
// Nothing, to reach the harm column behind it.
constexpr CmdKind kKinds[] = {
    {None, 0},
    // work at home
    {Patrol, 5077},
    {Commerce, 5078},
    {Farm, 5079},
    {Conscript, 5080},
    {Train, 5082},
    {Build, 5081},
    // errands of people
    {RoleGet, 5107, APlace},
    {RoleGive, 5108, APlace},
    {RoleMove, 5108, APlace},
    {RoleInvite, 5109, APerson, HisName, ToTarget},
    {RoleExplore, 5110, APlace, ForPlayer},
    // war
    {FightPlace, 5123, APlace},
    {FightTransport, 5122, APlace, Soldiers},
    // the household
    {Appoint, 5138, AForce, APlace},
    {Adviser, 5133},
    {Nobility, 5134},
    {Award, 5135},
    {PrisonKill, 5136},
    {Release, 5137},
    {Position, 0},
    // envoys
    {ForceGive, 3109, AForce, Things},
    {ForceHelp, 5146, AForce, APlace},
    {ForceReturn, 5147, APrisoner, Coin},
    {ForceSurrender, 5148, AForce},
    // tricks
    {SkillAlienate, 5161, APerson, Nothing, ToTarget},
    {SkillWords, 5162, AForce, AForce, ToSecond},
    {SkillBurn, 5165, APlace, Nothing, ToTarget},
    {SkillRob, 5166, APlace, Nothing, ToTarget},
    {SkillLie, 5167, APerson, Nothing, ToTarget},
    {SkillInspire, 0, APerson},
    {SkillHelp, 0, APerson},
    {SkillDisturb, 0, APerson},
};

}  // namespace

const CmdKind& KindOf(PlaceCmdType type) {
  // The reference handed out points into the constant table and stays valid for the whole run.
  const auto* kind = std::ranges::find(kKinds, type, &CmdKind::type);
  if (kind != std::end(kKinds)) return *kind;
  // A type added to the enum without a row compiles and ends here when first looked up, as does an
  // unknown number cast from stored data.
  throw std::out_of_range("no order has the number " + std::to_string(static_cast<int>(type)));
}
