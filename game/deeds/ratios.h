// How likely an envoy is to succeed, and what it changes if he does. Nothing happens here.
#pragma once

#include <string>
#include <vector>

#include "game/core/kinds.h"

class Force;
class Place;

namespace Ratios {

struct Chance {
  float ratio = 0;      // sure from 1 on
  int32_t refusal = 0;  // the text that says why it is out of the question
};
struct Effect {
  float ratio = 0;
  int32_t amount = 0;
};

// ---- winning somebody over ----
Chance InviteRole(const Role& inviter, const Role& target);
Chance InviteRoleSimple(const Role& inviter, const Role& target);  // with short refusals
std::vector<float> InviteRatios(const Role& inviter, const RoleList& targets);  // of many at once
void InviteRoleOK(Force& force, Role& role);                                    // he comes
void InviteRoleFail(Force& force, Role& role);  // he doesn't, but was flattered

// ---- what cleverness does to people: `amount` is lost, or won ----
// By the difference of an attribute; the target's may be another one.
float Skill(const Role& role, const Role& target, std::string_view key,
            std::string_view targetKey = {});
Effect Alienate(const Role& role, const Role& target);  // loyalty
Effect Inspire(const Role& role, const Role& target);   // morale
float Lie(const Role& role, const Role& target);
Effect Words(const Role& role, const Force& target);  // feeling between two leaders
float WordsRatio(const Role& role, const Force& target);

// ---- raids ----
float Raid(const Role& role, const Place& target);  // of either kind
struct Fire {
  float ratio = 0;
  int32_t durable = 0, food = 0;
};
Fire Burn(const Role& role, const Place& target);
struct Loss {
  float ratio = 0;
  float share = 0;  // the chance of more
  int32_t money = 0;
};
Loss Rob(const Role& role, const Place& target);

// ---- between forces ----
Chance ReturnRole(const Role& envoy, const Force& target);
Chance Surrender(const Role& envoy, const Force& target);
struct Standing {
  int32_t fame, politics;  // of a force, and of its envoy
};
Standing LeastForSurrender(const Force& target);
Chance ForceHelp(const Force& asking, const Force& asked, const Role& envoy);

}  // namespace Ratios
