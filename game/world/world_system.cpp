/*
 * Keeps the road network and moves the travellers over it. Init builds lines and neighbours from
 * one table, then adds lengths and map points from a second one that arrives later, and finally
 * copies the lines into the form that the path finder reads. Move and Stop enter and remove
 * travellers by role id, and UpdateRound steps each of them once a round. A mover that is taken
 * off is also marked as removed, because a running round works on its own list of references.
 */
#include "game/world/world_system.h"

#include <algorithm>

#include "engine/core/numbers.h"
#include "engine/core/register.h"
#include "engine/core/spare_time.h"
#include "engine/core/text.h"
#include "framework/core/app.h"
#include "framework/data/config_system.h"
#include "framework/data/value_convert.h"
#include "game/core/game_small.h"
#include "game/core/saved.h"
#include "game/core/screen.h"
#include "game/log/news.h"
#include "game/places/place.h"
#include "game/roles/role.h"
#include "game/roles/role_location.h"
#include "game/roles/role_team.h"
#include "game/world/force_system.h"
#include "game/world/mover.h"
#include "game/world/place_cmd.h"

namespace {
const auto type = engine::Register<WorldSystem, BaseScript>("WorldSystem");
}

WorldSystem::WorldSystem() : GameSystem("world") {}
WorldSystem::~WorldSystem() = default;

// ---- the roads ----

// Their lengths are read on demand; until then the roads have none.
void WorldSystem::Init() {
  GameSystem::Init();
  // The lines must exist before the lengths arrive, because LoadLengths finds each road by its two
  // ends.
  LoadLines();
  App::Config()->GetJson("en_worlddist", {this, [this](const Args& args) {
                                            if (const auto* table = args[0].As<JsonObject>())
                                              LoadLengths(*table);
                                            // Runs even when the table couldn't be read as an
                                            // object; the roads then exist with length 0.
                                            BuildRoads();
                                          }});
}

// Copies the distances, so it has to run after the lengths are set; a later change to lines_
// doesn't reach roads_ until it runs again.
void WorldSystem::BuildRoads() {
  roads_.clear();
  for (const auto& [id, spot] : spots_) {
    std::vector<Road>& roads = roads_[ValueConvert::ToInt(id)];
    for (const std::string& neighbour : spot.neighbours) {
      roads.push_back({ValueConvert::ToInt(neighbour), Distance(id, neighbour)});
    }
  }
}

// A row names a place and those that roads lead to from there.
void WorldSystem::LoadLines() {
  for (const auto& [id, value] : *App::Config()->GetJson("place_path")) {
    const JsonObject* row = value.As<JsonObject>();
    for (int i = 0;; ++i) {
      const std::string number = std::to_string(i), to = row->Text("dest" + number);
      // The numbered columns end at the first that is empty or "0"; later ones aren't read.
      // Example: a row with src 3, dest0 5 and dest1 0 gives one line, from 3 to 5.
      if (to.empty() || to == "0") break;
      const WorldLine& line =
          lines_.emplace_back(WorldLine{row->Text("src"), to, row->Int("param" + number)});
      // The line is entered at both ends. Neighbours and lines grow together, so the same position
      // in both belongs to one road; FindLine depends on that.
      for (const auto& [from, other] : {std::pair(line.a, line.b), std::pair(line.b, line.a)}) {
        spots_[from].neighbours.push_back(other);
        spots_[from].lines.push_back(lines_.size() - 1);
      }
    }
  }
}

void WorldSystem::LoadLengths(const JsonObject& table) {
  if (const JsonObject* lines = table.Child("l")) {
    for (const auto& [number, value] : *lines) {
      const JsonObject* row = value.As<JsonObject>();
      const std::string a = row->Text("a"), b = row->Text("b");
      if (const WorldLine* line = FindLine(a, b)) {
        // FindLine gives a read-only pointer into lines_; its offset from the start is the index
        // through which the line can be changed.
        lines_[line - lines_.data()].distance = row->Float("d");
      } else {
        Log::Warning("why " + a + " and " + b + " isnt neighbor?");
      }
    }
  }
  if (const JsonObject* points = table.Child("p")) {
    for (const auto& [id, value] : *points) {
      // Example: "120 45" puts the place at x 120 and y 45. A value with fewer than two parts is
      // skipped, and the place then has no point.
      const std::vector<std::string> xy = engine::text::Split(ValueConvert::ToString(value), ' ');
      if (xy.size() < 2) continue;
      points_.Set(id.View(), {ValueConvert::ToFloat(xy[0]), ValueConvert::ToFloat(xy[1])});
    }
  }
}

// An unknown place gets a shared empty list, so the returned reference stays valid.
const Ids& WorldSystem::NeighbourIds(std::string_view placeId) const {
  static const Ids kNone;
  const Spot* spot = spots_.Find(placeId);
  return spot ? spot->neighbours : kNone;
}

std::vector<WorldLine> WorldSystem::LinesOf(std::string_view placeId) const {
  std::vector<WorldLine> lines;
  if (const Spot* spot = spots_.Find(placeId)) {
    for (const size_t index : spot->lines) lines.push_back(lines_[index]);
  }
  return lines;
}

const WorldLine* WorldSystem::FindLine(std::string_view a, std::string_view b) const {
  const Spot* spot = spots_.Find(a);
  if (!spot) return nullptr;
  // The position among the neighbours also picks the line. When two roads lead to the same
  // neighbour, the first one is found.
  const auto found = std::ranges::find(spot->neighbours, b);
  return found == spot->neighbours.end() ? nullptr
                                         : &lines_[spot->lines[found - spot->neighbours.begin()]];
}

float WorldSystem::Distance(std::string_view a, std::string_view b) const {
  if (a == b) return 0;
  const WorldLine* line = FindLine(a, b);
  return line ? line->distance : kUnreachable;
}

// Leaves out the square root, so results may be compared with each other but not added or set
// against road lengths. Example: (0, 0) and (3, 4) give 25.
float WorldSystem::AirDistance2(std::string_view a, std::string_view b) const {
  if (a == b) return 0;
  const Point *from = points_.Find(a), *to = points_.Find(b);
  if (!from || !to) {
    Log::Warning("the map doesn't show where " + std::string(from ? b : a) + " lies");
    return kUnreachable;
  }
  const float x = from->x - to->x, y = from->y - to->y;
  return x * x + y * y;
}

const std::vector<IWorldGraph::Road>& WorldSystem::RoadsFrom(int place) const {
  static const std::vector<Road> kNone;
  const auto roads = roads_.find(place);
  return roads == roads_.end() ? kNone : roads->second;
}

Ids WorldSystem::FindPath(std::string_view from, std::string_view to) const {
  Ids path;
  if (from.empty() || to.empty()) return path;
  for (const int place :
       WorldPathFinder(*this).FindPath(ValueConvert::ToInt(from), ValueConvert::ToInt(to))) {
    path.push_back(std::to_string(place));
  }
  return path;
}

int32_t WorldSystem::RoundsFor(const Role& traveller, std::string_view from, std::string_view to,
                               float progress) const {
  const float speed = traveller.location->TravelSpeed();
  // Also catches a speed that isn't a number, before it is used as a divisor.
  if (!(speed > 0)) return 1;
  // Starts below zero by what is already covered. Example: roads of 10 and 15 with progress 5
  // leave 20, which at speed 8 is 2.5 and so 3 rounds. An empty path gives 1 as well, so the
  // result doesn't tell whether a way exists.
  float way = -progress;
  const Ids path = FindPath(from, to);
  for (size_t i = 1; i < path.size(); ++i) way += Distance(path[i - 1], path[i]);
  return std::max(engine::Ceil(way / speed), 1);
}

// ---- who is on the road ----

bool WorldSystem::Move(Role& role, const Place& target) {
  Ref<Mover>& mover = movers_[role.tid];
  // Somebody who is already on the road keeps his mover and is given a new target, so there is one
  // journey per role.
  if (!mover) mover = Make<Mover>(role.tid);
  // The extra reference keeps the mover alive during the call, even if its entry is taken out of
  // movers_ meanwhile.
  if (Ref(mover)->SetTarget(target.tid)) return true;
  Log::Error("there's no way to for role[" + role.tid + "] to place[" + target.tid + "]");
  return false;
}

void WorldSystem::Stop(const Role& role) {
  // Marked before it is removed: the list in UpdateRound may still hold this mover and passes over
  // those that are marked.
  if (Mover* mover = FindMover(role)) mover->removed_ = true;
  movers_.Remove(role.tid);
}

Mover* WorldSystem::FindMover(const Role& role) const {
  const Ref<Mover>* mover = movers_.Find(role.tid);
  return mover ? mover->get() : nullptr;
}

bool WorldSystem::IsLeaving(const Role& role) const {
  // The mover is entered under the leader, so a follower's journey is found through his team.
  const Mover* journey = FindMover(role.team->GetLeader());
  return journey && !journey->IsAtTarget();
}

void WorldSystem::GoToPlace(const Place& place) {
  if (place.tid == Game().PlaceId() || AreLinked(Game().PlaceId(), place.tid)) {
    Screen::Show("UIUpdateRound", {place.tid});
  } else {
    Screen::Tip(5007, {place.Name()});
  }
}

// ---- a round ----

// True when a fight has begun, which takes long.
bool WorldSystem::StepMover(Mover& mover) {
  // Read before the step, because the step may end the command, and with it the knowledge that
  // this was an attack.
  const PlaceCmd* command = mover.FindCmd();
  const bool isAttack = command && command->type == PlaceCmdType::FightPlace;
  const bool hasMoved = mover.Step();
  if (mover.IsRemoved()) return isAttack;
  // Somebody who has been sent on, or is still under way, keeps his mover for the next round.
  if (!hasMoved || mover.IsSentOn() || !mover.IsAtTarget()) return false;
  if (const Role* role = mover.FindRole()) Stop(*role);
  return isAttack;
}

Task<> WorldSystem::UpdateRound() {
  constexpr int kPerFrame = 5;
  const News::Page page;
  News::Report report;
  std::vector<Ref<Mover>> movers;
  // A copy, because steps add and remove entries of movers_ while the round runs.
  for (const auto& [roleId, mover] : movers_) movers.push_back(mover);
  // Stable, so the order within both groups is kept. Example: attack A, lie B, move C, lie D
  // become B, D, A, C.
  std::ranges::stable_partition(movers, [](const Ref<Mover>& mover) {  // lies run ahead of armies
    const PlaceCmd* command = mover->FindCmd();
    return command && command->type == PlaceCmdType::SkillLie;
  });
  int done = 0;
  for (size_t i = 0; i < movers.size() && Started(); ++i) {
    if (!movers[i]->IsRemoved()) {
      // A fight counts for a whole frame's work. Five quiet journeys bring done to 5 and cause a
      // pause; a single fight brings it to at least 6 and does so at once.
      engine::Guarded("a journey", [&] { done += StepMover(*movers[i]) ? kPerFrame : 0; });
    }
    ReportProgress(static_cast<float>(i + 1) / static_cast<float>(movers.size()));
    if (++done < kPerFrame) continue;
    done = 0;
    co_await engine::SpareTime();
  }
  // When the system was stopped during a pause, the round ends without its report.
  if (!Started()) co_return;
  AllForces().TellOfRound();
  report.Tell();
}

void WorldSystem::Stop() {
  // Marks them without removing them, so that a round waiting in a pause finds them removed too.
  for (const auto& [roleId, mover] : movers_) mover->removed_ = true;
  GameSystem::Stop();
}

void WorldSystem::Fields(Saved& saved) {
  GameSystem::Fields(saved);
  saved("movers", movers_);
}

// Those of people, to places and by places that the tables no longer have.
void WorldSystem::EndLostJourneys() {
  std::vector<Ref<Mover>> movers;
  // A copy, since both ways of ending a journey below can change movers_.
  for (const auto& [roleId, mover] : movers_) movers.push_back(mover);
  for (const Ref<Mover>& mover : movers) {
    const Role* role = mover->FindRole();
    if (role && Place::RowOf(mover->Target()) && Place::RowOf(mover->Next())) continue;
    if (PlaceCmd* command = mover->FindCmd()) {
      // Turns them back by a new command from a home that their force still has. A mover without a
      // command is just dropped.
      command->ReturnHome();
    } else {
      movers_.Remove(mover->roleId_);
    }
  }
}
