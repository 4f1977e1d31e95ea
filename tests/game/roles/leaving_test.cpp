// People leave the world at any moment of a game on the shipped tables: amid a round, a journey or
// a battle, whatever they are to others. For a longer run:
//   ROUNDS=300 SEED=7 build/quick/unit_tests --gtest_filter=Leaving.*
#include <gtest/gtest.h>

#include <cstdlib>
#include <set>

#include "framework/core/app.h"
#include "framework/core/app_util.h"
#include "framework/data/json.h"
#include "framework/storage/data_system.h"
#include "game/battle/battle_system.h"
#include "game/battle/duel.h"
#include "game/core/player.h"
#include "game/deeds/acts.h"
#include "game/places/place.h"
#include "game/places/place_commands.h"
#include "game/places/place_members.h"
#include "game/places/place_prison.h"
#include "game/places/place_system.h"
#include "game/relations/relation_record.h"
#include "game/relations/relation_system.h"
#include "game/roles/random_roles.h"
#include "game/roles/role.h"
#include "game/roles/role_appoints.h"
#include "game/roles/role_body.h"
#include "game/roles/role_system.h"
#include "game/roles/role_team.h"
#include "game/world/force.h"
#include "game/world/force_commands.h"
#include "game/world/force_system.h"
#include "game/world/place_cmd.h"
#include "tests/support/shipped_game.h"

namespace {

// Calls the visitor with each force there is, found by its id.
template <class Visitor>
void ForForces(Visitor visit) {
  for (const std::string& id : AllForces().ForceIds()) visit(Force::Get(id));
}
template <class Visitor>
void ForPlaces(Visitor visit) {
  for (const std::string& id : AllPlaces().PlaceIds()) visit(Place::Get(id));
}
void Append(RoleList& list, const RoleList& more) {
  list.insert(list.end(), more.begin(), more.end());
}

// Those who matter to others, each for a reason of their own.
using Group = void (*)(RoleList& list);
// A plain function for each group, filled anew at every draw because the world changes all the
// time. The first has to be everybody: it is what a draw falls back on and what the bonds are tied
// from. A group may hold nulls and people who must stay, since the draw sorts them out.
const Group kGroups[] = {
    [](RoleList& all) { all = AllRoles().All(); },
    [](RoleList& lords) {
      ForForces([&](const Force& force) { lords.push_back(force.FindLeader()); });
    },
    [](RoleList& travellers) {
      ForForces([&](const Force& force) {
        for (const auto& command : force.commands->All()) Append(travellers, command->Roles());
      });
    },
    [](RoleList& heads) {
      ForPlaces([&](const Place& place) {
        if (const RoleList members = place.members->Roles(); !members.empty())
          heads.push_back(members.front());
      });
    },
    [](RoleList& prisoners) {
      ForPlaces([&](const Place& place) { Append(prisoners, place.prison->Roles()); });
    },
    [](RoleList& team) { team = Player::Get().team->Roles(); },
    [](RoleList& family) {
      for (const std::string& id : Relations().RoleIds(Player::Get(), kAllRelations)) {
        family.push_back(Role::Find(id));
      }
    },
    [](RoleList& leaders) {
      // Finds those who have followers of their own, whose death leaves a team without its head.
      for (Role* role : AllRoles().All()) {
        if (!role->team->MemberIds().empty()) leaders.push_back(role);
      }
    },
};

// Decides when somebody dies and who it is. It has a random source of its own, started from the
// seed, so its choices don't draw on the numbers of the game.
class Fate {
 public:
  explicit Fate(uint32_t seed) : whim_(seed) {}

  // The upper end isn't included, so this is true once in twenty times.
  bool Strikes() { return whim_.Range(0, 20) == 0; }

  Role& Draw() { return Draw(kGroups[whim_.Range(0, std::size(kGroups))]); }
  // Draws from one group, after leaving out nulls, the player, class roles and those whose row has
  // a place below 0. If nobody remains, it draws from everybody. That call ends only if somebody
  // there can be drawn, so the world must keep such people.
  Role& Draw(Group group) {
    RoleList list;
    group(list);
    std::erase_if(list, [](const Role* role) {
      return !role || role->IsPlayer() || role->IsClass() || role->Row()->Int("place") < 0;
    });
    return list.empty() ? Draw(kGroups[0]) : *list[whim_.Range(0, static_cast<int>(list.size()))];
  }

 private:
  engine::Random whim_;
};

// Everything that somebody can be to others, and a duel that the player looks on.
void TieBonds(Fate& fate) {
  const auto anybody = [&fate]() -> Role& { return fate.Draw(kGroups[0]); };
  Role& player = Player::Get();
  Acts::AddTeamMember(player, anybody());
  Relations().Get(player, anybody()).AddKind(kLover);
  Relations().Get(anybody(), player).SetFeel(3000);
  // One appointment far beyond the length of the run and one standing, so that deaths meet both
  // while they are still open.
  player.appoints->Make(anybody(), 100000);
  player.appoints->Make(anybody(), AppointRecord::kStanding);
  Role& prisoner = anybody();
  // Somebody who is in no place can't be put into a prison, so he is passed over.
  if (Place* place = Place::Of(prisoner)) {
    place->prison->Add(prisoner);
    place->commands->SetEditTeam(anybody().tid);
  }
  Duel::Fight(anybody(), anybody(), {}, BattleCallback([](int32_t) {}));
}

// What may go on speaking of the dead: the list of them, stories and tasks, the archive of fallen
// forces, the aim of who is under way to them, and a contest that ends in the next round.
void LeaveOutMemories(JsonObject& systems) {
  systems.Remove("event");
  systems.Remove("task");
  systems.Child("role")->Remove("rm");
  for (const char* key : {"marryRole", "marryFighted"}) systems.Child("fight")->Remove(key);
  JsonObject& forces = *systems.Child("force")->Child("forces");
  // Fallen forces lie among the living ones, and this list tells which they are. They go first, so
  // the loop below sees just those that still exist.
  if (const JsonArray* fallen = systems.Child("force")->Array("rm")) {
    for (const Value& id : fallen->items) forces.Remove(id.AsText());
  }
  for (const auto& [id, force] : forces) {
    const JsonArray* commands = force.As<JsonObject>()->Array("cmds");
    if (!commands) continue;
    for (const Value& command : commands->items) command.As<JsonObject>()->Remove("param1");
  }
}

// Walks through the whole record and reports each text or key that equals the id of somebody gone.
// The path is built from the keys, so a failure tells where to look; the items of a list share the
// path of their list.
void ExpectNone(const std::set<std::string>& gone, const Value& value, const std::string& path) {
  const auto look = [&](const std::string& text) {
    if (gone.contains(text)) ADD_FAILURE() << path << " still names " << text;
  };
  if (value.IsText()) look(std::string(value.AsText()));
  if (const auto* object = value.As<JsonObject>()) {
    for (const auto& [key, child] : *object) {
      look(std::string(key.View()));
      ExpectNone(gone, child, path + "/" + std::string(key.View()));
    }
  } else if (const auto* array = value.As<JsonArray>()) {
    for (const Value& child : array->items) ExpectNone(gone, child, path);
  }
}

TEST(Leaving, NobodyKeepsAnythingOfTheDead) {
  // The game and the deaths get the same seed, so a failing run can be repeated with the SEED it
  // was started with.
  const auto seed = static_cast<uint32_t>(Setting("SEED", 2));
  ShippedGame game(seed);
  App::Data()->SetShowBattle(true);
  Fate fate(seed);
  std::set<std::string> gone;
  // Notes the id before the removal, since the save is searched for it later, and lets a newcomer
  // of the same power take his place.
  const auto remove = [&](const Role& role) {
    gone.insert(role.tid);
    AllRoles().Remove(role);
    AllRoles().random->Make(role.Power(), "");  // the world doesn't empty
  };
  // In the middle of a round, whoever's turn it is.
  const EventCallback strike([&](const Args&) {
    if (fate.Strikes()) remove(fate.Draw());
  });
  AppUtil::OnEvent(GameSystem::eUpdateRoundUpdate, strike);
  // Stops after the first round with a failure, while the report is still close to its cause.
  for (int i = 0; i < Setting("ROUNDS", 25) && !HasFailure(); ++i) {
    game.SparePlayer();
    TieBonds(fate);
    game->NextRoundAsync("-1");
    // The round runs over many frames. Battles are closed at random moments in between, since a
    // shown one could otherwise go on for long.
    while (game->IsInRound()) {
      if (fate.Strikes()) Battles().Close();
      game.Frame();
    }
    // Closes what is still open and gives the world two frames to let go of the dead before the
    // save is searched.
    Battles().Close();
    for (int frame = 0; frame < 2; ++frame) game.Frame();
    ASSERT_FALSE(game->Over());

    const std::string save = game->Save(0, false);
    const Ref<JsonObject> record = JsonParser::ParseAs<JsonObject>(save);
    LeaveOutMemories(*record->Child("system"));
    ExpectNone(gone, record, "");
    // Every tenth round, so after rounds 9 and 19 of the usual 25, the game is also loaded and
    // compared.
    if (i % 10 != 9) continue;
    // A load drops these teams, so they have to go before the save, or the two texts would differ
    // for that reason alone.
    ForPlaces([](Place& place) { place.commands->DropEditTeam(); });  // as a load does
    const std::string whole = game->Save(0, false);
    GameSmall::SetRecord("rec_loading", whole);
    game->RestartGame();
    // Saving, loading and saving again must give the same text down to the last character.
    EXPECT_TRUE(game->Save(0, false) == whole) << "a load changes something in round " << i;
  }
  AppUtil::OffEvent(GameSystem::eUpdateRoundUpdate, strike);
  EXPECT_EQ(game.errors, std::vector<std::string>());
  // Makes sure that the run put something to the test: with hardly any deaths the search above
  // would find nothing and still pass.
  EXPECT_GT(gone.size(), 20u);
}

}  // namespace
