// What a force that no player leads is after: whom it prepares against, whom it attacks, and what
// its places have to do for that.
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
  bool TryHelp(const Force& asking, const Place& place, const Role& envoy, std::string& message);

  float RoleFill() const;  // how many serve it, to what its places could hold
  bool CanFight() const;   // with the places that have no task yet
  bool CanAffordWar() const;

  // The valley begins with some years in which nobody marches, and grows bolder then. So does a
  // house that the player has founded, until it attacks somebody itself.
  static constexpr int32_t kYearsOfPeace = 5;
  void BeginPeace();
  void EndPeace() { founded_ = kNotByPlayer; }
  bool IsInPeace() const;
  // Such a house; and the player, when its lord likes him. Other friends may still quarrel.
  bool Spares(const Force& other) const;

  // Whom it could win over from prisons, the free and other forces, the likeliest first. Drawn up
  // once a round, since it looks at everybody: much may have changed since.
  const Ids& Prospects();
  void ForgetProspects() { prospects_.clear(); }

  // ---- armies that the player was warned of ----
  void Announce(const Place& target);  // one marches on a place of his
  void OnAttack(const Place& target);  // it has come
  void TellWhoStaysAway();             // also those who turn back, and all when the force is gone
  // The player hears of armies on the road and of those that gather. Only after a round's battles:
  // a place that has fallen needs no warning.
  void TellOfWar();
  static bool IsThreatened(const Place& target);  // an army is on its way there, or about to be

  void Fields(Saved& saved) override;

 private:
  enum class Aim { None, Prepare, Fight };
  struct Plan {
    Aim aim;
    Force* enemy;
  };
  struct Troop {  // a place with its power
    Place* place;
    int64_t power;
  };

  struct Threat {
    int64_t power = 0;
    size_t people = 0;
    int32_t rounds = INT32_MAX;  // on the road, for the first of them
  };

  void TellOfMarches();
  void WarnPlayer();
  Args WarningFor(Place& target) const;
  static bool IsForHisLife(const Place& target);
  static Threat ThreatFrom(const std::vector<Place*>& camps, const Place& target);  // about
  std::vector<Place*> Camps(const Place& target) const;  // which march on it in the next round
  bool IsGathering(const Place& target) const { return !Camps(target).empty(); }
  bool IsMarching(const Place& target) const;
  void RunCapitalPlan();
  std::vector<Plan> MakePlans() const;
  float Boldness() const;  // of others, against it
  Aim AimAgainst(const Force& enemy, bool isOnlyNeighbour) const;

  void ResetPlaces();
  void AnswerHelpRequests();
  void Prepare(const Force& enemy);
  void Fight(const Force& enemy);
  bool TakeFree(const Place& place);  // false: it has a task already

  static constexpr int32_t kNotByPlayer = -1;

  Ids help_;                        // places that it promised to attack
  int32_t founded_ = kNotByPlayer;  // in which year
  Ids announced_;                   // places of the player that its armies are after, as he knows

  // not saved
  Force& force_;
  std::vector<Troop> free_;  // the strongest first
  int64_t power_ = 0;        // of the whole force, as the round began
  Ids prospects_;
};
