// The map: which places are neighbours, how far it is, and who is on the road.
#pragma once

#include "game/core/game_system.h"
#include "game/core/kinds.h"

class Mover;
class Place;
class Role;

class WorldSystem : public GameSystem {
 public:
  WorldSystem();
  ~WorldSystem() override;

  // Sends somebody and his team to a place; he gets there round by round.
  void Move(Role& role, Place& target);
  void Stop(Role& role);
  Mover* FindMover(const Role& role) const;

  const Ids& NeighbourIds(std::string_view placeId) const;
  bool AreLinked(std::string_view a, std::string_view b) const;
  float Distance(std::string_view a, std::string_view b) const;

  void Stop() override;
  Task<> UpdateRound() override;
  void Fields(Saved& saved) override;
};

inline WorldSystem& World() { return GameSystem::Of<WorldSystem>(); }
