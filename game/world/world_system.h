// The map: which places are neighbours, how far it is, and who is on the road.
#pragma once

#include <string>
#include <unordered_map>
#include <vector>

#include "engine/core/text_map.h"
#include "game/core/game_system.h"
#include "game/core/kinds.h"
#include "game/world/path_finders.h"

class JsonObject;
class Mover;
class Place;
class Role;

// A road between two places; it goes both ways.
struct WorldLine {
  std::string a, b;
  int32_t type = 0;  // how the map draws it
  float distance = 0;
};

class WorldSystem : public GameSystem, public IWorldGraph {
 public:
  static constexpr float kUnreachable = 3.4028235e38f;  // the distance of who aren't neighbours

  WorldSystem();
  ~WorldSystem() override;

  // ---- the roads, in the order of the table ----
  const std::vector<WorldLine>& Lines() const { return lines_; }
  std::vector<WorldLine> LinesOf(std::string_view placeId) const;
  const Ids& NeighbourIds(std::string_view placeId) const;  // twice when two roads lead there
  const WorldLine* FindLine(std::string_view a, std::string_view b) const;
  bool AreLinked(std::string_view a, std::string_view b) const { return FindLine(a, b); }
  float Distance(std::string_view a, std::string_view b) const;      // along one road
  float AirDistance2(std::string_view a, std::string_view b) const;  // squared
  // From the first to the last place, both included; empty: no way leads there.
  Ids FindPath(std::string_view from, std::string_view to) const;
  // How many rounds somebody needs for a way, about, when he has come so far on it; at least 1.
  int32_t RoundsFor(const Role& traveller, std::string_view from, std::string_view to,
                    float progress = 0) const;
  const std::vector<Road>& RoadsFrom(int place) const override;
  size_t PlaceCount() const { return spots_.Count(); }

  // ---- who is on the road ----
  // Sends somebody and his team to a place; he gets there round by round.
  bool Move(Role& role, const Place& target);  // false: no way leads there
  void Stop(const Role& role);
  Mover* FindMover(const Role& role) const;  // null: he isn't travelling
  bool IsLeaving(const Role& role) const;    // he, or whom he follows, has set out from there
  const engine::TextMap<Ref<Mover>>& Movers() const { return movers_; }

  // The player wants to play the next round there.
  void GoToPlace(const Place& place);

  void Init() override;
  void Stop() override;
  Task<> UpdateRound() override;
  void Fields(Saved& saved) override;
  void AfterLoad() override { EndLostJourneys(); }

 private:
  struct Spot {
    Ids neighbours;
    std::vector<size_t> lines;  // the road to each of them
  };
  struct Point {
    float x = 0, y = 0;
  };

  void LoadLines();
  void LoadLengths(const JsonObject& table);
  void BuildRoads();
  void EndLostJourneys();
  bool StepMover(Mover& mover);  // whether a fight has begun, which takes long

  engine::TextMap<Ref<Mover>> movers_;

  // not saved
  std::vector<WorldLine> lines_;
  engine::TextMap<Spot> spots_;
  engine::TextMap<Point> points_;                     // where places lie on the map
  std::unordered_map<int, std::vector<Road>> roads_;  // the same lines for the path finder
};

inline WorldSystem& World() { return GameSystem::Of<WorldSystem>(); }
