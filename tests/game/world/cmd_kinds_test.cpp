/*
 * Checks the table behind KindOf in two ways. The first test walks the numbers 0 to 149 at compile
 * time and asks for a row exactly where the enum has a name. The second builds a world of three
 * forces, fills one PlaceCmd after another from a list of cases, and compares its text without
 * tags and its TouchesPlayer answer with what is written there. Places are named in the cases by
 * ids that follow the order in which they were added.
 */
#include "game/world/cmd_kinds.h"

#include <gtest/gtest.h>

#include <stdexcept>
#include <utility>

#include "engine/core/register.h"
#include "engine/core/text.h"
#include "game/places/place_members.h"
#include "game/places/place_prison.h"
#include "game/roles/role_location.h"
#include "game/world/force_members.h"
#include "game/world/place_cmd.h"
#include "tests/support/test_game.h"

using enum PlaceCmdType;

namespace {

// The compiler writes a number that is no order's as "(PlaceCmdType)28".
template <int number>
void ExpectRow() {
  // Type and name have to be constants, because NameOf takes the value as a template argument;
  // hence the number is a template parameter as well.
  constexpr auto type = static_cast<PlaceCmdType>(number);
  constexpr std::string_view name = engine::NameOf<type>();
  if (name.ends_with(std::to_string(number))) {
    // A gap in the enum must throw, not give some neighbour's row. For 28 without a name the text
    // ends with "28" and this branch is taken; a named order lands in the other one.
    EXPECT_THROW(KindOf(type), std::out_of_range) << name;
  } else {
    EXPECT_NO_THROW(KindOf(type)) << name;
  }
}

// The sequence only carries its numbers in its type. The fold over the comma calls ExpectRow once
// for each, in rising order.
template <int... numbers>
void ExpectRows(std::integer_sequence<int, numbers...>) {
  (ExpectRow<numbers>(), ...);
}

}  // namespace

// An order numbered 150 or more would not be looked at, so the bound has to grow with the enum.
TEST(CmdKinds, EachOrderHasARow) { ExpectRows(std::make_integer_sequence<int, 150>()); }

// Somebody from Oakley is under way. The player rules Thornby, a third one Mill End.
TEST(CmdKinds, SayWhomAnOrderIsAboutAndWhetherItHarmsThePlayer) {
  TestGame game;
  // The ids "1", "2" and "3" come from this order, and the forces and cases below rely on them.
  Place &oakley = game.AddPlace(R"({"name":"Oakley"})"),
        &thornby = game.AddPlace(R"({"name":"Thornby"})"),
        &millEnd = game.AddPlace(R"({"name":"Mill End"})");
  Role &lord = game.AddRole(R"({"name":"Lord"})"), &third = game.AddRole(R"({"name":"Third"})"),
       &servant = game.AddRole(R"({"name":"Servant"})"),
       &captive = game.AddRole(R"({"name":"Captive"})");
  game.Player().SetName("Player");
  Force& ours = game.AddForce(lord, R"({"place":"1"})");
  game.AddForce(game.Player(), R"({"place":"2"})");
  game.AddForce(third, R"({"place":"3"})");
  // Belonging to a place and standing in it are kept apart, so both are set.
  const auto settle = [](Role& role, Place& place) {
    place.members->Join(role);
    role.location->SetPos(place);
  };
  settle(lord, oakley);
  settle(game.Player(), thornby);
  settle(servant, thornby);
  settle(third, millEnd);
  // The captive serves the lord's force but sits in Mill End's prison, so his ransom names Mill
  // End as the target.
  ours.members->AddWanderer(captive);
  captive.location->SetPos(millEnd);
  millEnd.prison->Add(captive);

  // With SkillWords the harm falls on the second place's ruler: "3" with "2" turns Mill End
  // against the player and touches him, while "2" with "3" does not, though it is aimed at his
  // town. Attacks on his place count as false here too.
  const struct {
    PlaceCmdType type;
    std::string target, second, text;
    bool touchesPlayer;
  } cases[] = {
      {RoleMove, "2", "", "Move: Oakley → Thornby", false},
      {RoleInvite, servant.tid, "Servant", "Invite: Oakley → Thornby, Servant", true},
      {FightPlace, "2", "", "Attack: Oakley → Thornby", false},
      {FightTransport, "3", "300", "Send soldiers: Oakley (soldiers: 300) → Mill End", false},
      {ForceGive, "3", "", "Gift: Oakley → Mill End, Third", false},
      {ForceHelp, "3", "2", "Ask for help: Oakley → Mill End (Thornby)", false},
      {ForceReturn, captive.tid, "", "Ransom: Oakley → Mill End, Captive", false},
      {SkillAlienate, servant.tid, "", "Sow doubt: Oakley → Thornby, Servant", true},
      {SkillWords, "3", "2", "Set at odds: Oakley → Mill End (Player)", true},
      {SkillWords, "2", "3", "Set at odds: Oakley → Thornby (Third)", false},
      {SkillBurn, "2", "", "Burn: Oakley → Thornby", true},
      {SkillRob, "3", "", "Rob: Oakley → Mill End", false},
      {SkillLie, servant.tid, "", "Spread lies: Oakley → Thornby, Servant", true},
  };
  for (const auto& [type, target, second, text, touchesPlayer] : cases) {
    const Ref<PlaceCmd> command = Make<PlaceCmd>();
    command->type = type;
    command->roleIds = {lord.tid};
    command->param1 = target;
    command->param2 = second;
    // The text carries markup for the page, which the expected strings leave out.
    EXPECT_EQ(engine::text::WithoutTags(command->Text()), text);
    EXPECT_EQ(command->TouchesPlayer(), touchesPlayer) << text;
  }
}
