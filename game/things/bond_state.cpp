/*
 * Gives a state its worth from the role named in its first text. When it first acts, it turns that
 * role's level and the grade in the second text into an attribute of its own, and is worn if the
 * two share a team. The same first text picks which attribute that is, and also supplies the
 * description and the icon.
 */
#include "game/things/bond_state.h"

#include <algorithm>
#include <array>

#include "engine/core/numbers.h"
#include "framework/core/app_util.h"
#include "framework/data/config_text.h"
#include "framework/data/game_config.h"
#include "framework/data/value_convert.h"
#include "game/core/game_text.h"
#include "game/core/player.h"
#include "game/log/news.h"
#include "game/roles/role.h"
#include "game/roles/role_growth.h"
#include "game/roles/role_power.h"
#include "game/roles/role_team.h"

void BondState::Act(bool isFirst) {
  RoleStateThing::Act(isFirst);
  // Tie adds to the attribute, so running it at later acts would pile the bonus up.
  if (isFirst && !Param1().empty()) Tie();
}

// The stronger somebody is, the more it is worth to have him in the team.
void BondState::Tie() {
  const Ref<Role> owner(FindOwner());
  const Role* bound = Role::Find(Param1());
  if (!owner || !bound) return;
  constexpr std::array kLuck{0.3f, 0.0f, 0.4f, 0.0f, 0.0f, 0.0f, 0.5f};  // from grade 2 on
  // A grade below 2 wraps round to a huge index, so the one comparison in the next line catches
  // both ends: grade 1 has no luck, grade 8 has 0.5.
  const size_t grade = static_cast<size_t>(ValueConvert::ToInt(Param2()) - 2);
  const float luck = grade < kLuck.size() ? kLuck[grade] : 0;
  // The level as a share of the highest one, on a scale of 20: level 30 of 60 is worth 10.
  const float level = static_cast<float>(bound->growth->Level()) * 20 /
                      static_cast<float>(std::max(1, RoleGrowth::MaxLevel()));
  const float value = std::max(level, 0.1f) * (1 + AppUtil::RandomFromF(luck / 2, luck / 2));

  owner->power->SetChanged();
  const std::string key = ParamAttrKey();
  // Kept in tenths of a percent: 10.5 becomes 105, which Bonus divides by 10 again. The floor of
  // 0.1 above makes this at least 1.
  const int32_t amount = engine::Truncate(value * 10);
  AddAttr(key, amount);
  SetEquipped(owner->team->Has(*bound));
  if (!Player::InForce(*owner)) return;  // strangers think of each other without our knowing
  News::Tell(owner->IsPlayer() ? EventLogKind::Good : EventLogKind::Bad, 4017,
             {Name(), owner->Name(), Bonus()}, kTitle);
}

std::string BondState::ParamAttrKey() const {
  constexpr std::array kKeys{"atk",        "atk_m",        "def",     "def_m",
                             "crit_times", "crit_times_m", "dmg_add", "dmg_add_m"};
  if (!Role::RowOf(Param1())) return {};
  // The id alone decides, so a bond to the same person raises the same attribute each time: 1003
  // leaves 3 when divided by 8, which gives "def_m_p". The unsigned cast keeps the index in range.
  return kKeys[static_cast<uint32_t>(ValueConvert::ToInt(Param1())) % kKeys.size()] +
         std::string("_p");
}

// Such attributes count thousandths of a main one. Those of others count for nothing.
std::string BondState::Bonus() const {
  // Cuts at the last "_p" only: "def_m_p" becomes "def_m".
  const std::string key = ParamAttrKey(), attribute = key.substr(0, key.rfind("_p"));
  if (std::ranges::find(MainAttrs(), attribute) == MainAttrs().end()) return {};
  const std::string percent = GameText::Tenths(GetAttrOr(key, 0) / 10.0);
  return GameText::Figure(AttrDisplayName(attribute), "+" + percent + "%");
}

std::string BondState::ConfigDesc() const {
  const std::string text = Thing::ConfigDesc();
  // Without a bound role there is nothing to put into the text, and it is returned as it stands.
  if (Param1().empty()) return text;
  return GameConfig::FormatText(text, {ConfigText::Desc(Role::RowOf(Param1()))});
}

std::string BondState::IconName() const {
  return Param1().empty() ? Thing::IconName() : ConfigText::IconName(Role::RowOf(Param1()));
}
