// All errands that a force can give, under way at the same time while the world changes.

#include <gtest/gtest.h>

#include <vector>

#include "game/core/player.h"
#include "game/places/place_commands.h"
#include "game/places/place_members.h"
#include "game/places/place_prison.h"
#include "game/places/place_system.h"
#include "game/roles/role_location.h"
#include "game/roles/role_system.h"
#include "game/roles/role_team.h"
#include "game/world/cmd_kinds.h"
#include "game/world/force_commands.h"
#include "game/world/force_members.h"
#include "game/world/force_places.h"
#include "game/world/world_system.h"
#include "tests/support/roads.h"
#include "tests/support/test_game.h"

using enum PlaceCmdType;

namespace {

// 900 soldiers are enough for the 300 that the transport takes out of place 1.
constexpr const char* kPlace = R"({"type":1,"support":500,"soldier":900,"durable_max":500})";
// High values in every skill, and the same for each envoy, so that the errands differ by their
// kind and not by who runs them.
constexpr const char* kEnvoy =
    R"({"level":10,"cmd":95,"force":95,"wisdom":95,"politics":95,"speed":60,"life":500})";

// The player holds 1 and 2, somebody else 3 and 4, a third one 5.
struct Errands {
  // The chain from 1 to 5 is 400 long, the direct road 900, so the shorter way to place 5 leads
  // through the others' land.
  TestGame game{Roads("1-2:100 2-3:100 3-4:100 4-5:100 1-5:900")};
  Ids envoys;
  std::string guest, captive;

  // The order matters: places get the ids "1" to "5" and forces "1" to "3" as they are added, and
  // SendAll needs the guest and the captive to be in place already.
  Errands() {
    for (int i = 0; i < 5; ++i) game.AddPlace(kPlace);
    Role &lord = game.Player(), &second = game.AddRole(), &third = game.AddRole();
    game.AddForce(lord, R"({"place":"1;2","money":5000,"food":1000000})");
    game.AddForce(second, R"({"place":"3;4","food":1000000})");
    game.AddForce(third, R"({"place":"5","food":1000000})");
    Settle(lord, "1");
    Settle(second, "3");
    Settle(third, "5");
    // Only ids are kept of the guest, the captive and the envoys. A turn may remove a role or load
    // the game, after which a reference would point to nothing.
    guest = Settle(game.AddRole(R"({"life":500,"speed":60})"), "3").tid;
    Role& prisoner = game.AddRole(R"({"life":500,"speed":60})");
    captive = prisoner.tid;
    // The prisoner is one of the player's own people, held in place 3 of the second force, which
    // is what ForceReturn needs to have somebody to ask for.
    Force::Get("1").members->AddWanderer(prisoner);
    prisoner.location->SetPos("3");
    Place::Get("3").prison->Add(prisoner);
    SendAll();
  }

  // Joins the role to the place and also puts him there; the role comes back so that calls can be
  // chained.
  static Role& Settle(Role& role, const char* placeId) {
    Place::Get(placeId).members->Join(role);
    role.location->SetPos(placeId);
    return role;
  }

  // Each errand gets a fresh envoy from place 1, since a role who is already under way can't be
  // told apart from one who was sent twice. His id is noted for the checks at the end.
  RoleList Next() {
    Role& envoy = Settle(game.AddRole(kEnvoy), "1");
    envoys.push_back(envoy.tid);
    return {&envoy};
  }

  // Gives 17 errands, each to one envoy. Some aim at a place, some at a role and some at a force,
  // so that every turn of events below pulls the ground from under several of them at once.
  void SendAll() {
    PlaceCommands& commands = *Place::Get("1").commands;
    CountList gift;
    gift.Set(kMoneyId, 400);
    commands.Send(RoleInvite, Next(), guest);
    commands.Send(RoleExplore, Next(), "2");
    commands.Send(RoleMove, Next(), "2");
    commands.FightPlace(Next(), Place::Get("3"));
    commands.FightTransport(Next(), 300, Place::Get("2"));
    commands.ForceGive(Next(), Force::Get("2"), gift);
    // Here the first "3" is the place that is asked and the second the one the help is for.
    commands.Send(ForceHelp, Next(), "3", "3");
    commands.Send(ForceReturn, Next(), captive);
    commands.Send(ForceSurrender, Next(), "2");
    commands.Send(SkillAlienate, Next(), guest);
    commands.Send(SkillWords, Next(), "2", "3");
    commands.Send(SkillBurn, Next(), "3");
    commands.Send(SkillRob, Next(), "3");
    commands.Send(SkillLie, Next(), Force::Get("2").LeaderId());
    commands.Send(SkillInspire, Next(), guest);
    commands.Send(SkillHelp, Next(), guest);
    commands.Send(SkillDisturb, Next(), guest);
  }
};

// Joining a place to a force also takes it from the one that held it; a force that loses its last
// place this way is gone.
void Hand(const char* placeId, const char* forceId) {
  Force::Get(forceId).places->Join(Place::Get(placeId));
}

}  // namespace

TEST(Errands, EndAtHomeWhateverHappensMeanwhile) {
  // Each turn strikes once, after the first round. The functions capture nothing, so plain
  // function pointers can hold them, and what they need comes in through Errands.
  const struct {
    const char* name;
    void (*happen)(Errands&);
  } turns[] = {
      {"nothing", [](Errands&) {}},
      {"the game is loaded", [](Errands& errands) { errands.game.Reload(); }},
      {"the target changes hands", [](Errands&) { Hand("3", "3"); }},
      {"the target is ours by now", [](Errands&) { Hand("3", "1"); }},
      {"the enemy falls", [](Errands&) { Hand("3", "3"), Hand("4", "3"); }},
      {"the target is gone", [](Errands&) { AllPlaces().Remove(Place::Get("3")); }},
      {"an own place is lost", [](Errands&) { Hand("2", "3"); }},
      {"he whom they seek dies", [](Errands& errands) { AllRoles().Remove(errands.guest); }},
      {"the captive dies", [](Errands& errands) { AllRoles().Remove(errands.captive); }},
  };
  for (const auto& turn : turns) {
    SCOPED_TRACE(turn.name);
    // A new world for each turn, so that no turn sees what an earlier one has done.
    Errands errands;
    // Every Send must have made a command. Without this check an errand that was refused at once
    // would pass as one that ended well.
    ASSERT_EQ(Force::Get("1").commands->All().size(), errands.envoys.size());
    errands.game.PlayRound();
    turn.happen(errands);
    // The force is looked up anew at each call, because a load replaces the objects.
    const auto areAway = [] { return !Force::Get("1").commands->All().empty(); };
    // The bound keeps an errand that never ends from hanging the test; it then fails at the check
    // that nobody is away.
    for (int i = 0; i < 60 && areAway(); ++i) errands.game.PlayRound();
    errands.game.PlayRound();  // who is left somewhere sets out again
    for (int i = 0; i < 20 && areAway(); ++i) errands.game.PlayRound();

    EXPECT_FALSE(areAway());
    for (const std::string& id : errands.envoys) {
      const Role* envoy = Role::Find(id);
      // An envoy who has died or has changed sides has no home with force 1 that could be checked.
      if (!envoy || Force::Of(*envoy) != &Force::Get("1")) continue;  // he may serve a new lord
      // Any place of the force will do, as his own may have been lost meanwhile.
      EXPECT_TRUE(Force::Get("1").places->Has(envoy->location->PosId())) << id;
      EXPECT_FALSE(World().FindMover(*envoy)) << id;
      // Just himself: nobody he picked up or set out with may still hang on to his team.
      EXPECT_EQ(envoy->team->Roles().size(), 1u) << id;
    }
  }
}
