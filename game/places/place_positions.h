// The ranks of a place: workers, officers and one leader. What they are called, what they ask for
// and what they bring.
//
// A position has a key: 100 for workers, 200 and on for officers in rising order, 300 for the
// leader.
#pragma once

#include <map>
#include <string>
#include <vector>

#include "game/core/kinds.h"
#include "game/core/part.h"

class Place;
class PlaceMember;

enum class AppointCheck : int32_t { Ok, PosLower, Condition, LeaderRela };

struct PositionTerms {
  int32_t power = 0;     // asked of who takes it
  int32_t fame = 0;      // which it costs
  int32_t people = 0;    // whom he commands
  int64_t strength = 0;  // theirs, and that of the members below
  int32_t pay = 0;
};

class PlacePositions : public Part {
 public:
  explicit PlacePositions(Place& place) : place_(place) {}

  static constexpr int32_t kWorker = 100, kOfficer = 200, kLeader = 300;

  // In the order of the titles: the workers' key first, the leader's last.
  static int32_t KeyAt(int32_t index, int32_t count);
  int32_t BelowLeader() const;  // the key of the highest position under his

  // ---- titles ----
  std::string Name(int32_t key) const;
  std::string Name(const PlaceMember& member) const;
  std::map<int32_t, std::string> Names() const;  // of all positions, by key
  static std::string DefaultName(int32_t key);
  // The player's own titles by key, in place of a set's.
  void SetNames(std::map<int32_t, std::string> names) { names_ = std::move(names); }
  int32_t TitleSet() const { return titleSet_; }  // -1: none
  void SetTitleSet(int32_t index) { titleSet_ = index; }
  static std::vector<std::string> TitleSets();            // their names
  static std::vector<std::string> TitlesOf(int32_t set);  // the worker's first, the leader's last
  int32_t Max() const { return max_; }                    // how many positions there are
  void SetMax(int32_t max);                               // who was above the last one, is that

  // ---- what they ask for and bring ----
  PositionTerms Terms(int32_t key) const;
  // By those who have it, else between its neighbours; never more than the ones above it ask for.
  int32_t Power(int32_t key) const;
  int32_t People(int32_t key, int32_t power = 0) const;  // 0: the power that it asks for
  float Share(int32_t key) const;                        // of the people
  int32_t IndexOf(int32_t key) const;  // -1 for workers, 0 and on for officers, then the leader
  int32_t Pay(int32_t key, int32_t power) const;
  int32_t MemberValue(int32_t key, float rate) const;
  int32_t MemberValue(const PlaceMember& member, float rate) const;
  static int32_t ValueAtRate(int64_t amount, float rate);  // -1: the usual rate

  // ---- giving them ----
  AppointCheck Check(const PlaceMember& member, int32_t key) const;
  bool Appoint(PlaceMember& member, int32_t key, bool check);  // tells why not

  void Init() override;
  void Fields(Saved& saved) override;

 private:
  int32_t ValueOf(int32_t power, int32_t people, float rate) const;
  void ReportFail(AppointCheck result, int32_t key, const Role& role) const;

  std::map<int32_t, std::string> names_;
  int32_t max_ = 1;
  int32_t titleSet_ = -1;

  // not saved
  Place& place_;
};
