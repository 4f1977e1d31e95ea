// A world that is left to itself, and what a round costs at any age.
#include <algorithm>
#include <chrono>
#include <cstdlib>
#include <map>
#include <stdexcept>
#include <string>
#include <vector>

#include "benchmarks/figures.h"
#include "engine/core/text.h"
#include "engine/scene/main_loop.h"
#include "framework/core/app.h"
#include "framework/core/app_util.h"
#include "framework/data/config_system.h"
#include "game/battle/battle_record.h"
#include "game/core/player.h"
#include "game/places/place.h"
#include "game/places/place_people.h"
#include "game/places/place_system.h"
#include "game/relations/loyalty.h"
#include "game/roles/role.h"
#include "game/roles/role_body.h"
#include "game/roles/role_growth.h"
#include "game/roles/role_rows.h"
#include "game/roles/role_stock.h"
#include "game/roles/role_system.h"
#include "game/world/force.h"
#include "game/world/force_budget.h"
#include "game/world/force_members.h"
#include "game/world/force_places.h"
#include "game/world/force_system.h"
#include "tests/support/careful_player.h"
#include "tests/support/shipped_game.h"

namespace {

// Plays seeded games and draws figures from them: the state of a world without a player, the level
// a careful player reaches, and the milliseconds that rounds, a save and a load take. WorldAt,
// LevelAt and Costs each play their games at the first call and keep the results in a static, so
// whichever figure is asked for first pays for its whole group. round_big plays a game of its own,
// in tables that FillWorld has enlarged. Each game starts from SeedOfRun, which is 1 when SEED is
// not set, so two runs can be compared only under the same SEED.
uint32_t SeedOfRun() {
  const char* seed = std::getenv("SEED");
  return seed ? static_cast<uint32_t>(std::strtoul(seed, nullptr, 10)) : 1;
}

// A game that has already reached the round plays nothing more, but its errors are still looked
// at. The first one ends the figure, so that no number comes from a broken world.
void PlayUntil(ShippedGame& game, int32_t round) {
  while (game->Round() < round) game.PlayRound();
  if (!game.errors.empty()) throw std::runtime_error(game.errors[0]);
}

}  // namespace

// ---- what becomes of a world without a player ----

namespace {

// Places are attacked in fights of their own kind, or taken without one when nobody is at home.
struct Attacks {
  int fights = 0, won = 0, taken = 0;

  // The callbacks are declared further down, yet they exist here, since members are initialised
  // before the body of a constructor runs. They hold this, so an Attacks must stay where it was
  // made.
  Attacks() {
    AppUtil::OnEvent("role_battle", onFight);
    AppUtil::OnEvent("force_p_add", onTaken);
  }
  // Must name the same two callbacks as the constructor, for they would otherwise be called with a
  // pointer to an object that is gone.
  ~Attacks() {
    AppUtil::OffEvent("role_battle", onFight);
    AppUtil::OffEvent("force_p_add", onTaken);
  }

  // A won fight is followed by a taken place and would count twice, so it is subtracted once. With
  // 10 fights, 4 of them won, and 6 places taken, this gives 12: 6 lost, 4 won and 2 taken without
  // a fight.
  int All() const { return fights - won + taken; }

  const EventCallback onFight{[this](const Args& args) {
    const auto* battle = args.at(3).As<BattleRecord>();
    if (!battle || battle->Type() != BattleType::Class) return;
    ++fights;
    won += battle->WinGroup() == 0;
  }};
  const EventCallback onTaken{[this](const Args&) { ++taken; }};
};

// Two who live for themselves are as strong as the thirty next ones.
bool IsHermit(const JsonObject& row) {
  const int32_t id = row.Int("id");
  return id == 100058 || id == 100059;
}

using Figures = std::map<std::string, double>;

// Entries made by += start from zero, since operator[] of the map creates them so. The counts of
// attacks run from the start of the game, so those of round 300 include those of rounds 50 and
// 100.
Figures Describe(const Attacks& attacks) {
  Figures figures;
  double health = 0, loyalty = 0, wages = 0, unpaid = 0, places = 0;
  for (const std::string& id : AllForces().ForceIds()) {
    const Force& force = Force::Get(id);
    const Role* leader = force.FindLeader();
    const double held = static_cast<double>(force.places->PlaceIds().size());
    // Forces without a leader or a place, and the player's own, stay out of every sum taken from
    // the forces. The people counted further down are not filtered by force.
    if (!leader || leader->IsPlayer() || held == 0) continue;
    figures["forces"] += 1;
    figures["largest"] = std::max(figures["largest"], held);
    for (const Role* role : force.members->Roles()) {
      figures["members"] += 1;
      health += static_cast<double>(role->body->Hp()) / role->body->HpMax();
      loyalty += Loyalty::Of(*role);
    }
    const double pay = force.budget->TotalPay();
    wages += pay;
    // What is left of the pay after the leader's money and the income. Pay of 100 with 30 in hand
    // and 50 coming in leaves 20 unpaid; a surplus counts as zero, so a rich force doesn't hide
    // the debts of a poor one.
    unpaid += std::max(0.0, pay - leader->money->Count() - force.budget->MoneyIncome());
    places += held;
    figures["money"] += leader->money->Count() / 1e3;
    figures["food"] += leader->food->Count() / 1e3;
    figures["soldiers"] += force.budget->Soldier() / 1e3;
  }
  const std::vector<JsonObject*> people = AllRoles().rows->Humans();
  figures["alive"] = static_cast<double>(people.size());
  for (const JsonObject* row : people) {
    // Hermits still count among the living; only the sum of power leaves them out, which they
    // would otherwise dominate.
    if (IsHermit(*row)) continue;
    figures["power"] += AllRoles().rows->PowerOf(*row) / 1e6;
  }
  // An average over all members together, so a large force weighs more than a small one.
  figures["health"] = health / figures["members"];
  figures["loyalty"] = loyalty / figures["members"];
  figures["attacks"] = attacks.All();
  // Takes the places gained, with or without a fight, and not the fights won.
  figures["won"] = attacks.taken;
  figures["unpaid"] = unpaid / wages * 100;
  // Until here the sum over all forces in thousands, from here on thousands for each place held.
  figures["money"] /= places;
  figures["food"] /= places;
  return figures;
}

// By round. The world is played once, for all of them.
const Figures& WorldAt(int32_t round) {
  static const std::map<int32_t, Figures> worlds = [] {
    std::map<int32_t, Figures> seen;
    ShippedGame game(SeedOfRun());
    const Attacks attacks;
    // Must ascend, because one game is played on from each age to the next and PlayUntil cannot go
    // back.
    for (const int32_t at : {50, 100, 300}) {
      PlayUntil(game, at);
      seen[at] = Describe(attacks);
    }
    return seen;
  }();
  // Throws for a round that was not described above.
  return worlds.at(round);
}

}  // namespace

// The name becomes part of the figure's name and also the key into Figures, so it has to be one
// that Describe writes. WORLD_FIGURE(alive, "people") makes world_alive_50, world_alive_100 and
// world_alive_300.
#define WORLD_FIGURE(name, unit)                                      \
  FIGURE(world_##name##_50, unit) { return WorldAt(50).at(#name); }   \
  FIGURE(world_##name##_100, unit) { return WorldAt(100).at(#name); } \
  FIGURE(world_##name##_300, unit) { return WorldAt(300).at(#name); }

WORLD_FIGURE(alive, "people")
WORLD_FIGURE(forces, "forces")
WORLD_FIGURE(largest, "places")
WORLD_FIGURE(members, "people")
WORLD_FIGURE(health, "")
WORLD_FIGURE(loyalty, "points")
WORLD_FIGURE(attacks, "attacks")
WORLD_FIGURE(won, "attacks")
WORLD_FIGURE(unpaid, "%")
WORLD_FIGURE(money, "thousand")
WORLD_FIGURE(food, "thousand")
WORLD_FIGURE(power, "million")
WORLD_FIGURE(soldiers, "thousand")

// ---- what becomes of a careful player ----

namespace {

// The median of his levels in several lives; who has died by then counts with his last one.
double LevelAt(int32_t round) {
  // Keyed by the number of rounds played, each entry with one level from each of the five lives,
  // whose seeds follow one another. The median is therefore the third highest.
  static const std::map<int32_t, std::vector<double>> levels = [] {
    constexpr uint32_t kLives = 5;
    std::map<int32_t, std::vector<double>> seen;
    for (uint32_t life = 0; life < kLives; ++life) {
      ShippedGame game(SeedOfRun() + life);
      double level = 1;
      for (int32_t at = 1; at <= 64; ++at) {
        if (!game->Over()) {
          CarefulPlayer::Act();
          game.PlayRound(game->PlaceId());
        }
        // Asked again, because the round just played may have ended the life. If that happens in
        // round 20, the level after round 19 is entered for round 20 and all later ones.
        if (!game->Over()) level = Player::Get().growth->Level();
        seen[at].push_back(level);
      }
    }
    return seen;
  }();
  return Median(levels.at(round));
}

}  // namespace

FIGURE(life_level_10, "") { return LevelAt(10); }
FIGURE(life_level_20, "") { return LevelAt(20); }
FIGURE(life_level_40, "") { return LevelAt(40); }
FIGURE(life_level_64, "") { return LevelAt(64); }

// ---- what a round costs ----

namespace {

struct RoundCosts {
  std::map<int32_t, double> median;  // ms, by the age of the world
  double slice = 0, save = 0, load = 0;
};

// One game serves all ages, so the figure for round 10 also waits until the world has passed round
// 1000.
const RoundCosts& Costs() {
  static const RoundCosts costs = [] {
    RoundCosts costs;
    ShippedGame game(SeedOfRun());
    for (const int32_t at : {10, 300, 1000}) {
      // Starting five rounds early puts the age in the middle of the eleven timed rounds: for 300
      // they begin at 295 and end at about 305.
      PlayUntil(game, at - 5);
      std::vector<double> times;
      for (int i = 0; i < 11; ++i) {
        game.SparePlayer();
        game.PlayRound(game->PlaceId());
        times.push_back(game.work);
      }
      costs.median[at] = Median(times);
      if (at != 300) continue;
      std::string saved;
      costs.save = MillisecondsOf([&] { saved = game->Save(0, true); });
      // The saved text has to be in place before the game is started again. Stopping is not timed,
      // and the rounds up to 1000 are then played in the restarted game.
      GameSmall::SetRecord("rec_loading", saved);
      game->StopGame();
      costs.load = MillisecondsOf([&] { game->StartGame(); });
    }
    costs.slice = game.longestFrame;
    return costs;
  }();
  return costs;
}

}  // namespace

FIGURE(round_10, "ms") { return Costs().median.at(10); }
FIGURE(round_300, "ms") { return Costs().median.at(300); }
FIGURE(round_1000, "ms") { return Costs().median.at(1000); }
FIGURE(round_slice, "ms") { return Costs().slice; }
FIGURE(round_save, "ms") { return Costs().save; }
FIGURE(round_load, "ms") { return Costs().load; }

// ---- a world three times as full ----

namespace {

// The row with the old id must exist. The new one is fetched from the table again, so that what
// the caller sets on it lands in the table.
JsonObject& CopyRow(const char* table, const std::string& id, int32_t newId) {
  JsonObject& rows = *App::Config()->GetJson(table);
  const Ref<JsonObject> row = rows.Child(id)->Clone();
  row->SetItem("id", newId);
  rows.SetItem(std::to_string(newId), row);
  return *rows.Child(std::to_string(newId));
}

// Each new place lies beside one of the old ones and belongs to the same force.
void AddPlaceBeside(const std::string& old, int32_t place, const std::string& members) {
  CopyRow("place", old, place).SetItem("mem", members);
  JsonObject& ways = CopyRow("place_path", old, place);
  ways.SetItem("src", place);
  // Only the first way is turned back to the old place; whatever else the copied row holds stays
  // as it was.
  ways.SetItem("dest0", old);
  const JsonObject& map = *App::Config()->GetJson("en_worlddist");
  map.Child("p")->SetItem(std::to_string(place), map.Child("p")->Item(old));
  JsonObject& roads = *map.Child("l");
  const Ref<JsonObject> road = Make<JsonObject>();
  road->SetItem("a", place);
  road->SetItem("b", old);
  road->SetItem("d", 50);
  roads.SetItem("new" + std::to_string(place), road);
  for (const auto& [id, value] : *App::Config()->GetJson("force")) {
    JsonObject& force = *value.As<JsonObject>();
    // Split before comparing, because a search in the text would find place 1 in "11;21". A force
    // with "1;5" that gets place 43 beside 1 ends with "1;5;43".
    const std::vector<std::string> held = engine::text::Split(force.Text("place"), ';');
    if (std::ranges::count(held, old) == 0) continue;
    force.SetItem("place", force.Text("place") + ";" + std::to_string(place));
  }
}

void FillWorld() {
  // The callback refers to this local variable, so the function must not go on before it has been
  // called.
  bool isRead = false;  // the lengths of the roads come when they are asked for
  App::Config()->GetJson("en_worlddist", [&isRead](const Args&) { isRead = true; });
  while (!isRead) engine::MainLoop::RunFrame(0.01f);
  constexpr int32_t kPlaces = 99, kOldPlaces = 42, kPeople = 1000, kOldPeople = 300;
  constexpr int32_t kFirstPlace = 43, kFirstPerson = 120'001;
  constexpr int32_t kNewPlaces = kPlaces - kOldPlaces;
  std::vector<std::string> members(kNewPlaces);
  for (int32_t i = 0; i < kPeople - kOldPeople; ++i) {
    const int32_t id = kFirstPerson + i, home = i % kNewPlaces;
    // Goes through 250 ids again and again, so person 251 is modelled on the first one. Ids
    // without a row are skipped, and fewer than 700 people may be added.
    const std::string like = std::to_string(100'001 + i % 250);
    if (!App::Config()->HasRow("role", like)) continue;
    CopyRow("role", like, id).SetItem("place", kFirstPlace + home);
    members[home] += (members[home].empty() ? "" : ";") + std::to_string(id);
  }
  // Comes after the people, since each place is given its finished list of members. The 57 new
  // places go round the 42 old ones: 43 lies beside 1, and so does 85.
  for (int32_t i = 0; i < kNewPlaces; ++i) {
    AddPlaceBeside(std::to_string(1 + i % kOldPlaces), kFirstPlace + i, members[i]);
  }
}

}  // namespace

FIGURE(round_big, "ms") {
  ShippedGame game(SeedOfRun(), FillWorld);
  PlayUntil(game, 10);
  std::vector<double> times;
  for (int i = 0; i < 11; ++i) {
    game.PlayRound();
    times.push_back(game.work);
  }
  return Median(times);
}
