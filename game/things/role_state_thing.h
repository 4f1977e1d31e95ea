// What somebody is in for some rounds: ill, blessed, out of luck. States that do more than change
// their owner each round are classes of their own: BondState, WatchState and BufferState.
#pragma once

#include "game/things/thing.h"

class RoleStateThing : public Thing {
 public:
  enum class Type {  // the sub-kind
    Property,        // changes its owner each round, and takes all health in the end
    Bond,            // of somebody in the owner's team
    Lasting,         // a change that is taken back in the end
    Watch,           // keeps things away from the player
    Rounds,          // only counts
    Buffer           // runs on the clock of a fight
  };

  bool IsPropertyState() const { return IsOf(Type::Property); }
  bool IsBuffer() const { return IsOf(Type::Buffer); }
  bool IsRepeating() const;
  int32_t RoundLimit() const;  // below 1: without end
  int32_t KindKey() const override;
  Ids Cures() const;  // items that take it away

  void OnRound() override;
  void Expire();  // its time is up; a cure removes it instead

  // Somebody is about to gain something: it may refuse or change that.
  virtual void OnWatchedThingAdded(Role& role, const std::string& id, int32_t count) {}

  std::string Desc() const override;
  void Destroy() override;
  void Fields(Saved& saved) override;

 protected:
  static constexpr int32_t kTitle = 2083;  // of its news

  virtual void Act(bool isFirst);  // once a round
  void OnOwnerChanged() override;

  // Columns of its row. One of effects is "def;-8;1 atk;5": a value, what is added, and 1 for a
  // percentage.
  bool Lists(std::string_view column, std::string_view id) const;
  void ApplyForNow(std::string_view column);  // until it leaves its owner
  std::string Describe(std::string_view column) const;
  std::string Effects(const std::string& often) const;  // after what it does once
  // A sentence that can stand alone: "For four rounds: health -12% each round."
  static std::string Sentence(const std::string& howLong, const std::string& effects);

 private:
  bool IsOf(Type type) const { return SubKind() == static_cast<int32_t>(type); }
  int32_t RoundsLeft() const { return RoundLimit() - rounds_ - 1; }  // after this one
  // What entries have changed, in the words of the news, and by how much the first of them did.
  struct Changes {
    Ids told;
    int32_t first = 0;
    bool isFelt = false;  // also when nothing was left to change
  };
  void Apply(const Ids& entries, bool undoLater, Changes& changes);
  void Tell(const Changes& changes, int32_t textId);

  int32_t rounds_ = 0;  // that it has acted
  std::string undo_;    // takes back what it changed: "atk;-20 def;5"

  // not saved
  Changes last_;  // in its last round, told when it leaves
};
