// What a force that no player leads is after: whom it prepares against, and whom it attacks.
#pragma once

#include <string>
#include <vector>

#include "game/core/kinds.h"
#include "game/core/part.h"

class Force;
class Place;

class ForceStrategy : public Part {
 public:
  explicit ForceStrategy(Force& force) : force_(force) {}

  void UpdateRound();

  // Another force asks it to attack a place. `message`: why it won't.
  bool TryHelp(Force& asking, const Place& place, const Role& envoy, std::string& message);

  float RoleFill() const;  // how many serve it, to what its places could hold
  bool CanFight() const;
  bool CanAffordWar() const;
  static float Aggression();  // of all forces; grows with the years

  void Fields(Saved& saved) override;

 private:
  std::string help_;  // places that it promised to attack

  // not saved
  Force& force_;
};
