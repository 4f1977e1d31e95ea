/*
 * Gives the figures that rule places, mostly read from the "global" table by number or by name at
 * each call, with nothing kept in between. Some pass through Divisor or Around on the way, which
 * keep a rate above 0 or scatter a figure at random.
 */
#include "game/places/place_rules.h"

#include <algorithm>

#include "framework/core/app_util.h"
#include "framework/data/game_config.h"

namespace PlaceRules {

namespace {
// A rate that others divide by: a table without it must not stop the game.
float Divisor(const char* name) { return std::max(GameConfig::GlobalFloat(name), 1e-9f); }

// One of 201 whole numbers starting at value - 100: for 300 that is 200 to 400. A figure below 100
// can come out negative, which turns the shift round.
int32_t Around(int32_t value) { return AppUtil::RandomFrom(201, value - 100); }
}  // namespace

int32_t SupportMax() { return 1000; }
int32_t PeopleMax() { return GameConfig::GlobalInt(330); }
float PeopleGrowth() { return GameConfig::GlobalFloat(333); }
float ServingShare() { return GameConfig::GlobalFloat(314); }

int32_t CmdCostPerRole() { return GameConfig::GlobalInt(305); }
float PatrolRate() { return GameConfig::GlobalFloat(306); }
float CommerceRate() { return GameConfig::GlobalFloat(307); }
float FarmRate() { return GameConfig::GlobalFloat(308); }
float BuildRate() { return GameConfig::GlobalFloat(309); }
float TrainRate() { return GameConfig::GlobalFloat(310); }
float ConscriptCost() { return GameConfig::GlobalFloat(312); }
float ConscriptRate() { return GameConfig::GlobalFloat(313); }

int32_t AttackDurableLoss() { return GameConfig::GlobalInt(326); }
int32_t AttackSupportLoss() { return GameConfig::GlobalInt(327); }
int32_t AttackMoneyLoss() { return GameConfig::GlobalInt(328); }
int32_t AttackFoodLoss() { return GameConfig::GlobalInt(329); }

// Two calls can differ, so whoever needs the same shift twice must keep the result.
int32_t KillFeelShift() { return Around(GameConfig::GlobalInt(336)); }
int32_t ReleaseFeelShift() { return Around(GameConfig::GlobalInt(337)); }
int32_t InvitePercent() { return Around(GameConfig::GlobalInt(338)); }
int32_t CmdFeelShift() { return Around(GameConfig::GlobalInt(339)); }

float MoneyRate() { return Divisor("place_money_rate"); }
float StandardRate() { return Divisor("place_standard_rate"); }
float BuildCenterRate() { return GameConfig::GlobalFloat("place_center_rate"); }

std::string AttitudeText(PlaceAttitude attitude) {
  // The texts stand in the order of the enum from 3658 on, so a value put in between moves those
  // after it.
  return GameConfig::Text(3658 + static_cast<int32_t>(attitude));
}

}  // namespace PlaceRules
