// The numbers of the table "global" that rule places.
#pragma once

#include <cstdint>
#include <string>

#include "game/core/kinds.h"

namespace PlaceRules {

inline constexpr const char* DefenceSkillId = "1021";  // a besieged place fights with it

int32_t SupportMax();
int32_t PeopleMax();   // in the whole world
float PeopleGrowth();  // share of the people, each round
float ServingShare();  // of the people, who may serve or be soldiers

int32_t CmdCostPerRole();  // money for each who is sent
float PatrolRate();        // points of trust for one of wisdom; and so on
float CommerceRate();
float FarmRate();
float BuildRate();
float TrainRate();
float ConscriptCost();  // money for a soldier
float ConscriptRate();

int32_t AttackDurableLoss();  // at most, after an attack
int32_t AttackSupportLoss();
int32_t AttackMoneyLoss();
int32_t AttackFoodLoss();

// How far feelings shift: drawn each time, the table's figure give or take 100.
int32_t KillFeelShift();
int32_t ReleaseFeelShift();
int32_t CmdFeelShift();
int32_t InvitePercent();  // through slander

float MoneyRate();        // money for a unit of value; above 0
float StandardRate();     // usual pay of a house: power x this x people; above 0
float BuildCenterRate();  // the centre's fee for invited members

std::string AttitudeText(PlaceAttitude attitude);

}  // namespace PlaceRules
